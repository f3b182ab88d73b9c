// Values over time, drawn by hand: smooth curves and colours between keys.
#pragma once

#include <cstdint>
#include <vector>

#include "base/color.h"

namespace platform {

// What happens outside the keys. Scripts pass these numbers; the default is played once.
enum class WrapMode : std::uint8_t { Default = 0, Once = 1, Loop = 2, PingPong = 4, ClampForever = 8 };
inline bool PlaysOnce(WrapMode mode) { return mode <= WrapMode::Once; }

struct CurveKey {
  float time = 0, value = 0;
  float inTangent = 0, outTangent = 0;  // slopes; infinite: the value holds until the next key
};

class AnimationCurve {
 public:
  std::vector<CurveKey> keys;  // by time
  WrapMode before = WrapMode::ClampForever, after = WrapMode::ClampForever;

  static AnimationCurve Linear(float fromTime, float from, float toTime, float to);
  static AnimationCurve EaseInOut(float fromTime, float from, float toTime, float to);

  float Evaluate(double time) const;  // 0 without keys
  float Length() const { return keys.empty() ? 0 : keys.back().time; }
};

struct ColorKey {
  float time = 0;
  Color color;
};

class ColorGradient {
 public:
  std::vector<ColorKey> keys;  // by time
  Color Evaluate(float time) const;  // white without keys
};

// Maps any time into [0, length]. The time is a double: as a float, one that goes on for days would slow down
// and stop.
double WrapTime(double time, double length, WrapMode mode);

}  // namespace platform
