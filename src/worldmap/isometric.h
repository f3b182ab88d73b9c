// The one mapping between a square grid and the plane on which its cells are diamonds: a turn by 45 degrees,
// then a stretch to the tile's size. A step along the grid's x goes right and up, one along its y left and
// up.
#pragma once

#include "base/vector.h"

struct Isometric {
  platform::Vec2 tile;  // width and height of one diamond; without a size everything maps to the origin

  platform::Vec2 ToPlane(platform::Vec2 grid) const {
    return {tile.x * .5f * (grid.x - grid.y), tile.y * .5f * (grid.x + grid.y)};
  }
  platform::Vec2 ToGrid(platform::Vec2 plane) const {
    if (tile.x == 0 || tile.y == 0) return {};
    const float across = plane.x / tile.x, up = plane.y / tile.y;
    return {up + across, up - across};
  }
  platform::Matrix AsMatrix() const {  // ToPlane as a matrix
    return {.x = {tile.x * .5f, tile.y * .5f, 0, 0}, .y = {tile.x * -.5f, tile.y * .5f, 0, 0}};
  }
};
