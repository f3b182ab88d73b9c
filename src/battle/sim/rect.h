// An upright rectangle on the battlefield: the bounds of scene objects.
#pragma once

#include "core/vector.h"

namespace BattleSystem {

struct QNRect {
  double x = 0, y = 0;  // the lower corner
  double xMax = 0, yMax = 0, width = 0, height = 0;
  static const QNRect Zero;

  constexpr QNRect() = default;
  constexpr QNRect(double left, double down, double width, double height)
      : x(left), y(down), xMax(left + width), yMax(down + height), width(width), height(height) {}
  void Set(double left, double down, double width, double height) { *this = {left, down, width, height}; }

  friend bool operator==(const QNRect& a, const QNRect& b) {
    return a.x == b.x && a.y == b.y && a.width == b.width && a.height == b.height;
  }
};
inline constexpr QNRect QNRect::Zero;

}  // namespace BattleSystem
