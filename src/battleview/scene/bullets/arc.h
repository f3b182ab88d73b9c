// The parabola on which things are seen to fly. Progress is the flown part of the way, 0 to 1.
#pragma once

#include <cmath>
#include <numbers>

namespace BattleNew::Views {

struct Arc {
  double slope = 0;  // at the launch: height gained for each unit of ground
  double startHeight = 0, endHeight = 0;
  double length = 0;  // on the ground; without any, the arc lies level at its end height

  static double SlopeOf(double degrees) { return std::tan(degrees * std::numbers::pi / 180); }

  double Height(double progress) const {
    return length > 0 ? (startHeight / length + (slope + Bend() * progress) * progress) * length : endHeight;
  }
  double SlopeAt(double progress) const { return length > 0 ? slope + 2 * Bend() * progress : 0; }

 private:
  double Bend() const { return (endHeight - startHeight) / length - slope; }
};

}  // namespace BattleNew::Views
