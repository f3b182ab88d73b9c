// Arithmetic that comes out the same, to the last bit, on every processor and phone. Battles use these in
// place of std::sin and its like, whose last digit depends on the C library, and of plain conversions to
// integers, whose result outside the range depends on the processor. std::sqrt, floor and ceil are exact
// everywhere.
#pragma once

#include <concepts>
#include <limits>
#include <type_traits>

namespace TolvekCore::QNMath {

// The double nearest to the true value, or in about one case of a thousand the one next to it.
double Sin(double radians);
double Cos(double radians);
double Atan2(double y, double x);
double Ln(double a);
float Ln(float a);

double Pow(double base, double exponent);  // up to 3 ulp off where results get huge or tiny
double Acos(double cosine);  // up to 2 ulp off

// Rounds toward zero. A value outside T's range gives the nearest end of it, NaN gives 0.
template <std::integral T>
constexpr T ToInteger(double value) {
  constexpr T lowest = std::numeric_limits<T>::min(), highest = std::numeric_limits<T>::max();
  constexpr double end = (highest / 2 + 1) * 2.0;
  if (value > lowest - 1.0 && value < end) return T(value);
  return value < 0 ? lowest : value > 0 ? highest : 0;
}

// Clamp leaves NaN as it is, and IsRange is true for it.
template <class T>
constexpr T Clamp(T v, std::type_identity_t<T> min, std::type_identity_t<T> max) {
  return v < min ? min : v > max ? max : v;
}
constexpr float Clamp01(float v) { return Clamp(v, 0.f, 1.f); }
constexpr double Clamp02(double v) { return Clamp(v, 0., 1.); }
constexpr bool IsRange(float value, float min, float max) { return !(value < min || value > max); }

// Both clamp t to [0, 1].
constexpr float Lerp(float from, float to, float t) { return (to - from) * Clamp01(t) + from; }
float LerpAngle(float a, float b, float t);  // degrees, the short way round

constexpr float Distance(float a, float b) { return a < b ? b - a : a - b; }
float Repeat(float t, float length);  // t modulo length, in [0, length)

}  // namespace TolvekCore::QNMath
