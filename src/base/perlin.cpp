/*
 * Gradient noise: the grid cell around the point is found, each corner picks a slope by hashing
 * its grid position, and the corner heights are blended first along x, then along y. No state is
 * kept, so equal arguments give equal results.
 */
#include "base/perlin.h"

#include <cmath>
#include <cstdint>

#include "base/vector.h"

namespace platform {
namespace {

// The height of a grid point's own slope at the distance `away` from that point.
float Slope(std::uint32_t column, std::uint32_t row, Vec2 away) {
  static constexpr Vec2 kGradients[] = {{1, 1}, {-1, 1}, {1, -1},  {-1, -1},
                                        {1, 0}, {-1, 0}, {.5f, 1}, {-.5f, -1}};
  std::uint32_t hash = column * 0x9E3779B1u + row * 0x85EBCA77u;
  hash = (hash ^ hash >> 15) * 0x2C1B3C6Du;
  hash = (hash ^ hash >> 12) * 0x297A2D39u;
  const Vec2 gradient = kGradients[hash >> 29];
  return gradient.x * away.x + gradient.y * away.y;
}

float Blend(float a, float b, float t) { return a + (b - a) * t * t * t * (t * (t * 6 - 15) + 10); }

}  // namespace

float PerlinNoise(double x, float y) {
  // Written as a negated test so that NaN fails it too. The bound keeps both floors within int for
  // the casts below.
  if (!(std::abs(x) < 1e9 && std::abs(y) < 1e9f)) return .5f;
  const double left = std::floor(x);
  const float bottom = std::floor(y), u = float(x - left), v = y - bottom;
  // Through int first, as a negative floating value has no defined conversion to unsigned. Column
  // -1 becomes 0xFFFFFFFF, and column + 1 wraps to 0, its right neighbour.
  const auto column = std::uint32_t(int(left)), row = std::uint32_t(int(bottom));
  const auto along = [&](std::uint32_t line, float above) {
    return Blend(Slope(column, line, {u, above}), Slope(column + 1, line, {u - 1, above}), u);
  };
  const float near = along(row, v);
  return .5f + .5f * (v == 0 ? near : Blend(near, along(row + 1, v - 1), v));
}

}  // namespace platform
