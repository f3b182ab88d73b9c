// The parabola on which bullets are seen to fly. `progress` is the flown fraction of the way, 0 to 1.
#pragma once

#include <cmath>
#include <numbers>

namespace BattleNew::Views {

struct Arc {
  double slope = 0;  // at the launch: height gained for each unit of ground
  double startHeight = 0, endHeight = 0;
  double length = 0;  // distance on the ground; at 0 the height is always endHeight

  static double SlopeOf(double degrees) { return std::tan(degrees * std::numbers::pi / 180); }

  double Height(double progress) const {
    return length > 0 ? (startHeight / length + (slope + Bend() * progress) * progress) * length : endHeight;
  }
  double SlopeAt(double progress) const { return length > 0 ? slope + 2 * Bend() * progress : 0; }

 private:
  double Bend() const { return (endHeight - startHeight) / length - slope; }
};

}  // namespace BattleNew::Views
