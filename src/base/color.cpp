#include "base/color.h"

#include <algorithm>

#include "base/methods.h"

namespace platform {

Color32 ToColor32(Color color) {
  const auto byte = [](float part) { return std::uint8_t(std::clamp(part, 0.f, 1.f) * 255 + .5f); };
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
