/*
 * Checks QNMath against fixed results, for the most part bit for bit. Hexadecimal literals state
 * the expected doubles exactly, and EXPECT_EQ allows no rounding difference, so a change in the
 * last digit of a result fails. The remaining tests cover conversion to integers, ranges and
 * angles, including NaN and infinities.
 */
#include "core/math.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstdint>

namespace TolvekCore {
namespace {

constexpr double kInfinity = std::numeric_limits<double>::infinity(),
                 kNaN = std::numeric_limits<double>::quiet_NaN();

// The nearest doubles to the true values, worked out with 2000 digits.
TEST(Math, SineAndCosine) {
  const struct {
    double angle, sine, cosine;
  } cases[] = {
      {0, 0, 1},
      {1e-300, 1e-300, 1},
      {0.5, 0x1.eaee8744b05f0p-2, 0x1.c1528065b7d50p-1},
      {2, 0x1.d18f6ead1b446p-1, -0x1.aa22657537205p-2},
      {3.141592653589793, 0x1.1a62633145c07p-53, -1},
      {-7.25, -0x1.a56adb62a27b9p-1, 0x1.22c6f50dc3fbep-1},
      {1e22, -0x1.b453ab76bf397p-1, 0x1.0be2cef01c8f4p-1},
      {0x1.6ac5b262ca1ffp+849, 1, -0x1.14ae72e6ba22fp-61},  // nearest to a multiple of a quarter turn
      {0x1.fffffffffffffp+1023, 0x1.452fc98b34e97p-8, -0x1.fffe62ecfab75p-1},
  };
  // The sine of 3.141592653589793 is not 0 but about 1.2e-16, the distance between that double and
  // pi. The huge angles test the reduction to one turn, where a rounded pi would leave no correct
  // digit.
  for (const auto& c : cases) {
    EXPECT_EQ(QNMath::Sin(c.angle), c.sine) << c.angle;
    EXPECT_EQ(QNMath::Cos(c.angle), c.cosine) << c.angle;
  }
  EXPECT_TRUE(std::isnan(QNMath::Sin(kInfinity)) && std::isnan(QNMath::Cos(kNaN)));
}

TEST(Math, ArcTangent) {
  const struct {
    double y, x, angle;
  } cases[] = {
      {0, 1, 0},
      {1, 1, 0x1.921fb54442d18p-1},
      {1, 0, 0x1.921fb54442d18p+0},
      {0, -1, 0x1.921fb54442d18p+1},
      {-0., -1, -0x1.921fb54442d18p+1},
      {-2, -3, -0x1.46dc09ec29433p+1},
      {0.3, 0.7, 0x1.9e9bf3d20dc71p-2},
      {1e-5, 7, 0x1.7f7aae5961cddp-20},
      {3, -1e-9, 0x1.921fb545b1528p+0},
      {kInfinity, kInfinity, 0x1.921fb54442d18p-1},
      {1e300, -kInfinity, 0x1.921fb54442d18p+1},
  };
  // The sign of a zero y picks the side: 0 over -1 gives pi, -0. gives -pi. Two infinities count
  // as equal, giving a quarter of pi, and an infinite negative x outweighs 1e300.
  for (const auto& c : cases) EXPECT_EQ(QNMath::Atan2(c.y, c.x), c.angle) << c.y << ' ' << c.x;
  EXPECT_EQ(QNMath::Acos(-1), 0x1.921fb54442d18p+1);
  // Compared within a few units in the last place, unlike the exact checks above.
  EXPECT_DOUBLE_EQ(QNMath::Acos(0.5), 1.0471975511965979);
}

TEST(Math, LogarithmsAndPowers) {
  const struct {
    double a, logarithm;
  } logarithms[] = {{1, 0},
                    {10, 0x1.26bb1bbb55516p+1},
                    {0.3, -0x1.34378fcbda721p+0},
                    {1.0000001, 0x1.ad7f2847b6492p-24},
                    {5e-324, -0x1.74385446d71c3p+9},
                    {0, -kInfinity},
                    {kInfinity, kInfinity}};
  // 1.0000001 lies so near 1 that its logarithm is almost all rounding error unless computed with
  // care; 5e-324 is the smallest positive double.
  for (const auto& c : logarithms) EXPECT_EQ(QNMath::Ln(c.a), c.logarithm) << c.a;
  EXPECT_TRUE(std::isnan(QNMath::Ln(-1.)));

  const struct {
    double base, exponent, power;
  } powers[] = {{10, 0.35, 0x1.1e8e6a0d81e85p+1},
                {10, -1.235, 0x1.dcdbe48a4fac8p-5},
                {0.97, 12.5, 0x1.5de0c4d199319p-1},
                {10, 20, 1e20},
                {-2, 3, -8},
                {-2, -2, 0.25},
                {0, 0, 1},
                {1, 1e300, 1},
                {0.5, 1e300, 0},
                {10, 400, kInfinity}};
  // A negative base needs a whole exponent and takes its sign from it: -2 to the 3 is -8, while an
  // exponent of 0.5 gives NaN. Results too large become infinity and those too small become 0.
  for (const auto& c : powers)
    EXPECT_EQ(QNMath::Pow(c.base, c.exponent), c.power) << c.base << ' ' << c.exponent;
  EXPECT_TRUE(std::isnan(QNMath::Pow(-2, 0.5)));
}

TEST(Math, ToIntegerStaysInRange) {
  const struct {
    double value;
    std::int32_t narrow;
    std::int64_t wide;
    std::uint32_t natural;
  } cases[] = {
      {-1.9, -1, -1, 0},
      {2147483647.5, 2147483647, 2147483647, 2147483647},
      {-2147483648.5, INT32_MIN, -2147483648, 0},
      {4e9, INT32_MAX, 4000000000, 4000000000},
      {1e19, INT32_MAX, INT64_MAX, UINT32_MAX},
      {-0x1p63, INT32_MIN, INT64_MIN, 0},
      {kNaN, 0, 0, 0},
  };
  // The fraction is cut off toward zero, values outside the type stop at its nearest end, and NaN
  // becomes 0. So 4e9 stops at INT32_MAX in the narrow type but fits the unsigned one, and -1.9
  // gives -1 or, unsigned, 0.
  for (const auto& c : cases) {
    EXPECT_EQ(QNMath::ToInteger<std::int32_t>(c.value), c.narrow) << c.value;
    EXPECT_EQ(QNMath::ToInteger<std::int64_t>(c.value), c.wide) << c.value;
    EXPECT_EQ(QNMath::ToInteger<std::uint32_t>(c.value), c.natural) << c.value;
  }
}

TEST(Math, RangesAndAngles) {
  const float nan = float(kNaN);
  EXPECT_EQ(QNMath::Clamp(7, 1, 5), 5);
  EXPECT_TRUE(std::isnan(QNMath::Clamp01(nan)));
  // NaN is neither below nor above the bounds, and it counts as inside.
  EXPECT_TRUE(QNMath::IsRange(nan, 0, 1));
  EXPECT_FALSE(QNMath::IsRange(1.5f, 0, 1));
  // The weight 3 is limited to 1, so the result stops at the end value.
  EXPECT_EQ(QNMath::Lerp(2, 4, 3), 4);
  EXPECT_EQ(QNMath::Repeat(-1, 360), 359);
  // Turns the short way and does not wrap the result: from 350 to 10 is +20, and half of that
  // gives 360, not 0. The other way, 10 - 10 gives 0.
  EXPECT_EQ(QNMath::LerpAngle(350, 10, 0.5f), 360);
  EXPECT_EQ(QNMath::LerpAngle(10, 350, 0.5f), 0);
}

}  // namespace
}  // namespace TolvekCore
