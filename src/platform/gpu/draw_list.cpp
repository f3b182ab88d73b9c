/*
 * Collects draws as items that hold ranges into shared arrays of places and looks, so an item
 * stays small however many instances it has.
 */
#include "platform/gpu/draw_list.h"

namespace platform {

void DrawList::Add(const Draw& draw, std::span<const Place> places, std::span<const Look> looks,
                   const Showing& showing) {
  if (!draw.mesh || !draw.material || places.empty()) return;
  if (!looks.empty() && looks.size() != places.size()) throw std::invalid_argument("one look for each place");
  // Runs before the inserts, while the sizes are still the start of the new ranges: with 4 places
  // stored, 2 more give first 4 and count 2.
  items_.push_back({draw, showing, std::uint32_t(places_.size()), std::uint32_t(places.size()),
                    std::uint32_t(looks_.size()), !looks.empty()});
  places_.insert(places_.end(), places.begin(), places.end());
  looks_.insert(looks_.end(), looks.begin(), looks.end());
}

void DrawList::Add(const Draw& draw, std::span<const Matrix> places, const Showing& showing) {
  if (!draw.mesh || !draw.material || places.empty()) return;
  // Without looks the 0 is unused, since Looks checks hasLooks first.
  items_.push_back({draw, showing, std::uint32_t(places_.size()), std::uint32_t(places.size()), 0, false});
  places_.insert(places_.end(), places.begin(), places.end());
}

void DrawList::Reset() {
  items_.clear();
  places_.clear();
  looks_.clear();
}

}  // namespace platform
