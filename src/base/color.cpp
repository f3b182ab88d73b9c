#include "base/color.h"

#include <algorithm>

#include "base/methods.h"

namespace platform {

Color32 ToColor32(Color color) {
  // In this order NaN gives 0.
  const auto byte = [](float part) { return std::uint8_t(std::min(std::max(0.f, part), 1.f) * 255 + .5f); };
  return {byte(color.r), byte(color.g), byte(color.b), byte(color.a)};
}

DESCRIBE(Color) {
  FIELDS(r, g, b, a);
  CONSTRUCTORS((), (float, float, float), (float, float, float, float));
}
DESCRIBE(Color32) {
  FIELDS(r, g, b, a);
  CONSTRUCTORS((), (std::uint8_t, std::uint8_t, std::uint8_t, std::uint8_t));
}

}  // namespace platform
