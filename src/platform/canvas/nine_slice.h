// A framed sprite laid over a rectangle: the lines that cut both into three by three parts. The border keeps
// its size, and shrinks only where its two sides would meet.
#pragma once

#include "platform/gpu/sprite.h"

namespace platform {

struct NineSlice {
  float x[4], y[4];  // in the rectangle
  float u[4], v[4];  // in the texture

  // `stretch`: a factor on the border, for a rectangle that was moved to whole pixels.
  NineSlice(const Sprite& sprite, const Area& area, float pixelsPerUnit, Vec2 stretch = {1, 1});

  Area Part(int column, int row) const {
    return AreaBetween({x[column], y[row]}, {x[column + 1], y[row + 1]});
  }
  Area Uv(int column, int row) const { return AreaBetween({u[column], v[row]}, {u[column + 1], v[row + 1]}); }
};

}  // namespace platform
