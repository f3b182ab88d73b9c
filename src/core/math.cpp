#include "core/math.h"

#include <array>
#include <bit>
#include <cmath>
#include <cstddef>
#include <cstdint>

// Between taking a double apart and putting the result together everything is integer arithmetic, which no
// compiler, processor or library rounds in a way of its own.

namespace TolvekCore::QNMath {
namespace {

using U64 = std::uint64_t;
using U128 = unsigned __int128;

constexpr U64 Times(U64 a, U64 b) { return U64(U128(a) * b >> 64); }  // of fractions in units of 2^-64

constexpr U64 kQuarterPi = 0xC90FDAA22168C234, kLn2 = 0xB17217F7D1CF79AB, kHalfLog2E = 0xB8AA3B295C17F0BB,
              kRootOfHalf = 0xB504F333F9DE6484;

// mantissa * 2^(exponent - 64). The mantissa has at least 62 binary digits.
struct Wide {
  U64 mantissa = 0;
  int exponent = -64;

  U64 Fraction() const { return exponent > -64 ? mantissa >> -exponent : 0; }  // for values below 1
  double Rounded() const { return std::ldexp(double(mantissa), exponent - 64); }
};

Wide Split(double positive) {
  int exponent;
  const double mantissa = std::frexp(positive, &exponent);
  return {U64(mantissa * 0x1p64), exponent};
}

Wide Normal(U128 fraction) {  // in units of 2^-128
  if (!fraction) return {};
  const U64 high = U64(fraction >> 64);
  const int zeros = high ? std::countl_zero(high) : 64 + std::countl_zero(U64(fraction));
  return {U64(fraction << zeros >> 64), -zeros};
}

Wide Quotient(U64 a, U64 b) {
  if (!a) return {};
  const int up = std::countl_zero(a), down = std::countl_zero(b);
  const bool whole = a << up >= b << down;
  return {U64((U128(a << up) << (64 - whole)) / (b << down)), down - up + whole};
}

// Power series. Factors gives the factors after the leading 1; Sum and Alternating add up f0 + z f1 + z^2 f2
// + ... with equal or alternating signs.
template <int kTerms, class Divisor>
constexpr auto Factors(Divisor divisor) {
  std::array<U64, kTerms> factors;
  for (unsigned i = 0; i < kTerms; ++i) factors[i] = U64((U128(1) << 64) / divisor(i));
  return factors;
}
constexpr U128 Factorial(unsigned n) { return n < 2 ? 1 : n * Factorial(n - 1); }
constexpr auto kSine = Factors<10>([](unsigned i) { return Factorial(2 * i + 3); });
constexpr auto kCosine = Factors<10>([](unsigned i) { return Factorial(2 * i + 2); });
constexpr auto kExponential = Factors<19>([](unsigned i) { return Factorial(i + 2); });
constexpr auto kTangent = Factors<13>([](unsigned i) { return 2 * i + 3; });

template <int kTerms>
U64 Sum(const U64* factors, U64 z) {
  U64 sum = 0;
  for (int i = kTerms; i-- > 0;) sum = factors[i] + Times(z, sum);
  return sum;
}
template <int kTerms>
U64 Alternating(const U64* factors, U64 z) {
  U64 sum = 0;
  for (int i = kTerms; i-- > 0;) sum = factors[i] - Times(z, sum);
  return sum;
}

// An angle as quarter turns and a rest of at most an eighth of a turn, which is subtracted if `back`.
struct Turned {
  int quarters;
  bool back;
  Wide rest;
};

Turned Reduce(double positive) {
  const Wide x = Split(positive);
  if (positive <= 0.785) return {0, false, x};

  // The binary digits of 2/pi, after 64 zeros. Digits that only add whole turns are skipped. Of the next 192
  // at least 64 are left when an angle comes as close to a quarter turn as a double can.
  static constexpr U64 kQuartersOfRadian[] = {
      0x0000000000000000, 0xA2F9836E4E441529, 0xFC2757D1F534DDC0, 0xDB6295993C439041, 0xFE5163ABDEBBC561,
      0xB7246E3A424DD2E0, 0x06492EEA09D1921C, 0xFE1DEB1CB129A73E, 0xE88235F52EBB4484, 0xE99C7026B45F7E41,
      0x3991D639835339F4, 0x9C845F8BBDF9283B, 0x1FF897FFDE05980F, 0xEF2F118B5A0A6D1F, 0x6D367ECF27CB09B7,
      0x4F463F669E5FEA2D, 0x7527BAC7EBE5F17B, 0x3D0739F78A5292EA, 0x6BFB5FB11F8D5D08};
  const auto digits = [](int from) {
    const U64* at = kQuartersOfRadian + from / 64;
    return from % 64 ? at[0] << from % 64 | at[1] >> (64 - from % 64) : at[0];
  };
  const U128 low = U128(x.mantissa) * digits(x.exponent + 64) + Times(x.mantissa, digits(x.exponent + 128));
  const U128 high = U128(x.mantissa) * digits(x.exponent) + U64(low >> 64);

  U128 fraction = high << 64 | U64(low);
  const bool back = fraction >> 127;
  if (back) fraction = -fraction;
  const Wide rest = Normal(fraction);
  return {int(high >> 64 & 3) + back, back, {Times(rest.mantissa, kQuarterPi), rest.exponent + 1}};
}

// The sine of an angle plus `quarters` quarter turns.
double Sine(double positive, int quarters) {
  const auto [turned, back, rest] = Reduce(positive);
  quarters += turned;
  const U64 x = rest.Fraction(), square = Times(x, x);
  double sine;
  if (quarters & 1) {
    const U64 missing = Times(square, Alternating<10>(kCosine.data(), square));
    sine = missing ? Wide{-missing, 0}.Rounded() : 1;
  } else {
    const U64 missing = Times(square, Alternating<10>(kSine.data(), square));
    sine = Wide{rest.mantissa - Times(rest.mantissa, missing), rest.exponent}.Rounded();
    if (back) sine = -sine;
  }
  return quarters & 2 ? -sine : sine;
}

// Arc tangents of 0/16 to 16/16, by Euler's series.
constexpr auto kArcs = [] {
  std::array<U64, 17> arcs{};
  for (unsigned k = 1; k <= 16; ++k) {
    U128 sum = 0, term = (U128(16 * k) << 104) / (256 + k * k);
    for (unsigned n = 1; term; ++n) {
      sum += term;
      term = term * (2 * n * k * k) / ((2 * n + 1) * (256 + k * k));
    }
    arcs[k] = U64(sum >> 40);
  }
  return arcs;
}();

// Arc tangent of small / big, which is at most 1: that of the nearest sixteenth, plus or minus the rest.
Wide ArcTangent(double small, double big) {
  if (std::isinf(big)) {
    small = std::isinf(small);
    big = 1;
  }
  if (small == 0) return {};
  const int sixteenths = int(small / big * 16 + 0.5);
  const Wide a = Split(small), b = Split(big);
  Wide rest;
  bool back = false;
  if (sixteenths == 0) {
    rest = Quotient(a.mantissa, b.mantissa);
    rest.exponent += a.exponent - b.exponent;
  } else {  // the shifts lose nothing: a double leaves 11 bits free
    const U64 y = a.mantissa >> (5 + b.exponent - a.exponent), x = b.mantissa >> 5, k = U64(sixteenths);
    back = 16 * y < k * x;
    rest = Quotient(back ? k * x - 16 * y : 16 * y - k * x, 16 * x + k * y);
  }

  const U64 tangent = rest.Fraction(), square = Times(tangent, tangent);
  rest.mantissa -= Times(rest.mantissa, Times(square, Alternating<6>(kTangent.data(), square)));
  if (sixteenths == 0) return rest;
  const U64 arc = kArcs[std::size_t(sixteenths)];
  return {back ? arc - rest.Fraction() : arc + rest.Fraction(), 0};
}

struct Logarithm {
  bool negative;
  Wide size;
};

Logarithm Log2(double positive) {
  auto [mantissa, exponent] = Split(positive);
  // Half the logarithm of m is the artanh of (m - 1) / (m + 1); m lies between the roots of 1/2 and 2.
  const bool above = mantissa < kRootOfHalf;
  const U64 one = U64(1) << (above ? 62 : 63), m = mantissa >> 1;
  exponent -= above;
  const Wide x = Quotient(above ? m - one : one - m, m + one);
  const U64 tangent = x.Fraction(), square = Times(tangent, tangent);
  const U64 more = Times(square, Sum<13>(kTangent.data(), square));
  const Wide part{Times(x.mantissa, kHalfLog2E + Times(kHalfLog2E, more)), x.exponent + 2};
  if (exponent == 0) return {!above, part};

  const bool negative = exponent < 0;
  const U128 whole = U128(unsigned(negative ? -exponent : exponent)) << 64;
  Wide size = Normal(negative == above ? whole - part.Fraction() : whole + part.Fraction());
  size.exponent += 64;
  return {negative, size};
}

}  // namespace

double Sin(double radians) {
  if (!std::isfinite(radians)) return radians - radians;
  return std::copysign(1, radians) * Sine(std::abs(radians), 0);
}

double Cos(double radians) {
  if (!std::isfinite(radians)) return radians - radians;
  return Sine(std::abs(radians), 1);
}

double Atan2(double y, double x) {
  if (std::isnan(y) || std::isnan(x)) return y + x;
  const double up = std::abs(y), side = std::abs(x);
  const bool steep = up > side, left = std::signbit(x);
  Wide angle = steep ? ArcTangent(side, up) : ArcTangent(up, side);  // from the nearest axis
  if (steep || left) {  // in units of 2^-62
    const U64 axis = steep ? kQuarterPi >> 1 : kQuarterPi, part = angle.Fraction() >> 2;
    angle = {steep == left ? axis + part : axis - part, 2};
  }
  return std::copysign(angle.Rounded(), y);
}

double Acos(double cosine) { return Atan2(std::sqrt((1 - cosine) * (1 + cosine)), cosine); }

double Ln(double a) {
  if (!(a > 0) || std::isinf(a)) return std::log(a);  // NaN or infinite with every library
  const auto [negative, size] = Log2(a);
  const double result = Wide{Times(size.mantissa, kLn2), size.exponent}.Rounded();
  return negative ? -result : result;
}

float Ln(float a) { return float(Ln(double(a))); }

double Pow(double base, double exponent) {
  const bool finite = std::isfinite(base) && std::isfinite(exponent);
  if (finite && base < 0 && std::trunc(exponent) == exponent) {
    const double size = Pow(-base, exponent);
    return std::fmod(exponent, 2) == 0 ? size : -size;
  }
  if (!finite || !(base > 0) || base == 1) return std::pow(base, exponent);  // exact with every library

  const Wide factor = Split(std::abs(exponent));
  const auto [below, log] = Log2(base);
  const bool negative = below != (exponent < 0);
  const Wide product{Times(factor.mantissa, log.mantissa), factor.exponent + log.exponent};
  if (product.exponent > 12) return negative ? 0 : HUGE_VAL;

  // 2^product, from whole and fraction.
  __int128 power = product.exponent > 0 ? __int128(product.mantissa) << product.exponent : product.Fraction();
  if (negative) power = -power;
  const U64 x = Times(U64(power), kLn2);
  const U64 more = x + Times(Times(x, x), Sum<19>(kExponential.data(), x));
  return Wide{(U64(1) << 63) + (more >> 1), int(power >> 64) + 1}.Rounded();
}

float Repeat(float t, float length) { return t - std::floor(t / length) * length; }

float LerpAngle(float a, float b, float t) {
  float way = Repeat(b - a, 360);
  if (way > 180) way -= 360;
  return Clamp01(t) * way + a;
}

}  // namespace TolvekCore::QNMath
