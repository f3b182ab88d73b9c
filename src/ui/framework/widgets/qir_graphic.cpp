/*
 * Turns float colours into vertex bytes in two ways and writes the quads of nine-slice frames.
 */
#include "ui/framework/widgets/qir_graphic.h"

#include <cmath>

using namespace platform;

Color32 QirMesh::Truncated(Color color) {
  const auto byte = [](float channel) {
    // Cutting off gives 127 for .5, and 2 wraps from 510 to 254. The limit keeps the product
    // within int; NaN fails the test and gives 0.
    return std::uint8_t(std::fabs(channel) < 1e6f ? int(channel * 255) : 0);
  };
  return {byte(color.r), byte(color.g), byte(color.b), byte(color.a)};
}

Color32 QirMesh::RoundedToEven(Color color) {
  const auto byte = [](float channel) {
    return std::uint8_t(channel > 0 ? std::nearbyint(std::min(channel, 1.f) * 255) : 0);
  };
  return {byte(color.r), byte(color.g), byte(color.b), byte(color.a)};
}

Color QirMesh::WithAlpha(Color color, float alpha) {
  return {color.r, color.g, color.b, std::clamp(alpha, 0.f, 1.f)};
}

void QirMesh::WriteFrame(UiVertex* corners, const NineSlice& frame, bool center, Color32 color) {
  for (int i = 0; i < 3; ++i) {
    for (int j = 0; j < 3; ++j) {
      // Skipped before `corners` moves on, so eight quads fill 32 vertices without a gap.
      if (!center && i == 1 && j == 1) continue;
      WriteQuad(corners, {frame.x[i], frame.y[j]}, {frame.x[i + 1], frame.y[j + 1]}, {frame.u[i], frame.v[j]},
                {frame.u[i + 1], frame.v[j + 1]}, color);
      corners += 4;
    }
  }
}
