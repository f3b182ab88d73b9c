/*
 * Lets callers read pixels of a drawn frame. Living ScreenCopy objects stand in one shared list;
 * TakeAll reads the frame once from the driver and gives each of them the whole picture, from
 * which Read later cuts a part.
 */
#include "platform/gpu/screen_copy.h"

#include <cmath>

#include "base/type.h"
#include "platform/gpu/driver.h"
#include "platform/gpu/screen.h"

namespace platform {

static std::vector<ScreenCopy*> waiting;

ScreenCopy::ScreenCopy() { waiting.push_back(this); }
ScreenCopy::~ScreenCopy() { std::erase(waiting, this); }

void ScreenCopy::TakeAll(const Shared<Texture>& drawn) {
  // Reading back is slow, so frames for which no copy waits skip it.
  if (waiting.empty() || !HasScreen()) return;
  const int width = int(ScreenSize().x), height = int(ScreenSize().y);
  const Bitmap picture{width, height, Driver::Read(drawn.Get(), width, height)};
  for (ScreenCopy* copy : waiting) copy->picture_ = picture;
}

Bitmap ScreenCopy::Read(const Area& area) const {
  // Applied after rounding: a width of 0.4 becomes 0, which lies below the smallest size.
  constexpr Range kPlaces{-1e6, 1e6}, kSizes{1, 8192};
  const auto whole = [](float pixels, Range range, const char* name) {
    return int(InRange(std::round(pixels), range, name));
  };
  if (picture_.pixels.empty()) throw std::runtime_error("no picture has been drawn");
  const int left = whole(area.x, kPlaces, "x"), bottom = whole(area.y, kPlaces, "y");
  Bitmap part{whole(area.width, kSizes, "width"), whole(area.height, kSizes, "height"), {}};
  part.pixels.reserve(std::size_t(part.width) * std::size_t(part.height));
  for (int y = bottom; y < bottom + part.height; ++y) {
    for (int x = left; x < left + part.width; ++x) {
      const bool inside = x >= 0 && x < picture_.width && y >= 0 && y < picture_.height;
      // Rows follow each other from the bottom: in a picture 100 wide, x 5 and y 2 is pixel 205.
      part.pixels.push_back(inside ? picture_.pixels[std::size_t(y * picture_.width + x)]
                                   : Color32{0, 0, 0, 255});
    }
  }
  return part;
}

}  // namespace platform
