#include "battleview/scene/units/battle_tools.h"

#include <cmath>

#include "base/methods.h"

namespace Project::BattleNew {

double BattleTools::GetYRadians(platform::Vec2 target, platform::Vec2 self) {
  return std::atan2(double(target.x - self.x), double(target.y - self.y));
}

platform::Vec2 BattleTools::RotatePosByRadians(float x, float y, double radians) {
  const double cos = std::cos(radians), sin = std::sin(radians);
  return {float(cos * x + sin * y), float(cos * y - sin * x)};
}

DESCRIBE(BattleTools) { METHODS(GetYRadians, RotatePosByRadians); }

}  // namespace Project::BattleNew
