// Headings on the ground, in radians from +y towards +x.
#pragma once

#include "base/vector.h"

namespace Project::BattleNew {

struct BattleTools {
  static double GetYRadians(platform::Vec2 target, platform::Vec2 self);  // from `self` to `target`
  static platform::Vec2 RotatePosByRadians(float x, float y, double radians);  // clockwise
};

}  // namespace Project::BattleNew
