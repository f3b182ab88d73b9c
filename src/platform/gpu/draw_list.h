// The list of all draws of a frame. Renderers, canvases and map drawers add to it, in any order; cameras pick
// from it.
#pragma once

#include "platform/gpu/commands.h"

namespace platform {

class Camera;

enum class ShadowCasting : int {
  Off,
  On,
  TwoSided,  // both sides of each face cast: for thin things without a back
  ShadowsOnly  // casts without being seen
};

// When and to whom a draw is shown.
struct Showing {
  int order = 0;  // lower ones are drawn first; within one order the material's queue and the distance decide
  int layer = 0;  // see Camera::cullingMask
  Ref<Camera> only = {};  // null: to all cameras
  ShadowCasting casting = ShadowCasting::Off;  // draws that write no depth never cast
  friend bool operator==(const Showing&, const Showing&) = default;
};

class DrawList {
 public:
  void Add(const Draw& draw, std::span<const Place> places, std::span<const Look> looks,
           const Showing& showing);
  void Add(const Draw& draw, std::span<const Matrix> places, const Showing& showing = {});
  void Add(const Draw& draw, const Matrix& place = {}, const Showing& showing = {}) {
    Add(draw, std::span(&place, 1), showing);
  }
  void Reset();

  struct Item {
    Draw draw;
    Showing showing;
    std::uint32_t first, count, firstLook;
    bool hasLooks;
  };
  std::span<const Item> Items() const { return items_; }  // valid until the next change
  std::span<const Place> Places(const Item& item) const { return {&places_[item.first], item.count}; }
  std::span<const Look> Looks(const Item& item) const {
    return item.hasLooks ? std::span(&looks_[item.firstLook], item.count) : std::span<const Look>();
  }

 private:
  std::vector<Item> items_;
  std::vector<Place> places_;
  std::vector<Look> looks_;
};

}  // namespace platform
