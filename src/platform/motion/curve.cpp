#include "platform/motion/curve.h"

#include <algorithm>
#include <cmath>

#include "base/methods.h"

namespace platform {
namespace {

float Between(const CurveKey& a, const CurveKey& b, float time) {
  if (std::isinf(a.outTangent) || std::isinf(b.inTangent)) return a.value;
  const float span = b.time - a.time, t = (time - a.time) / span, t2 = t * t, t3 = t2 * t;
  return (2 * t3 - 3 * t2 + 1) * a.value + (t3 - 2 * t2 + t) * a.outTangent * span +  //
         (3 * t2 - 2 * t3) * b.value + (t3 - t2) * b.inTangent * span;
}

}  // namespace

double WrapTime(double time, double length, WrapMode mode) {
  if (length <= 0) return 0;
  if (mode == WrapMode::Loop) {
    const double rest = std::fmod(time, length);
    return rest < 0 ? rest + length : rest;
  }
  if (mode == WrapMode::PingPong) {
    const double rest = std::abs(std::fmod(time, 2 * length));
    return rest > length ? 2 * length - rest : rest;
  }
  return std::clamp(time, 0., length);
}

AnimationCurve AnimationCurve::Linear(float fromTime, float from, float toTime, float to) {
  const float slope = toTime == fromTime ? 0 : (to - from) / (toTime - fromTime);
  return {{{fromTime, from, slope, slope}, {toTime, to, slope, slope}}};
}

AnimationCurve AnimationCurve::EaseInOut(float fromTime, float from, float toTime, float to) {
  return {{{fromTime, from}, {toTime, to}}};
}

float AnimationCurve::Evaluate(double time) const {
  if (keys.empty()) return 0;
  const double first = keys.front().time, last = keys.back().time;
  if (time < first) time = first + WrapTime(time - first, last - first, before);
  if (time > last) time = first + WrapTime(time - first, last - first, after);
  const auto next = std::ranges::upper_bound(keys, time, {}, &CurveKey::time);
  if (next == keys.begin()) return keys.front().value;
  if (next == keys.end()) return keys.back().value;
  return Between(next[-1], *next, float(time));
}

Color ColorGradient::Evaluate(float time) const {
  if (keys.empty()) return {};
  const auto next = std::ranges::upper_bound(keys, time, {}, &ColorKey::time);
  if (next == keys.begin()) return keys.front().color;
  if (next == keys.end()) return keys.back().color;
  const ColorKey& from = next[-1];
  return from.color + (next->color - from.color) * ((time - from.time) / (next->time - from.time));
}

DESCRIBE_ENUM(WrapMode, Default, Once, Loop, PingPong, ClampForever)
DESCRIBE(CurveKey) {
  FIELDS(time, value, inTangent, outTangent);
  CONSTRUCTORS((), (float, float, float, float));
}
DESCRIBE(AnimationCurve) {
  FIELDS(keys, before, after);
  METHODS(Linear, EaseInOut, Evaluate, Length);
  CONSTRUCTORS(());
}
DESCRIBE(ColorKey) {
  FIELDS(time, color);
  CONSTRUCTORS((), (float, Color));
}
DESCRIBE(ColorGradient) {
  FIELDS(keys);
  METHODS(Evaluate);
  CONSTRUCTORS((), (std::vector<ColorKey>));
}

}  // namespace platform
