/*
 * Pins the vector, quaternion and box arithmetic, down to the last bit where battles depend on it.
 * A digest over many chained operations catches a difference in any step, while smaller tests fix
 * thresholds, clamping and the treatment of NaN. The 2D and 3D suites run for both double and
 * float, and the two families differ in places, such as whether Lerp clamps.
 */
#include "core/vector.h"

#include <gtest/gtest.h>

#include <bit>
#include <vector>

#include "core/dormant/quaternion.h"
#include "core/math.h"
#include "core/random.h"

namespace TolvekCore {
namespace {

constexpr double kNaN = std::numeric_limits<double>::quiet_NaN();

// The operations that a battle computes with, over and over; one differing bit changes the result.
std::uint64_t DigestOfOperations(int rounds) {
  std::uint64_t digest = 1;
  // Takes the bits of each number rather than its value, so even 0 and -0 differ, and multiplies
  // after each one, so the order counts as well.
  const auto add = [&](auto... numbers) {
    ((digest = (digest ^ std::bit_cast<std::uint64_t>(double(numbers))) * 0x100000001B3), ...);
  };
  // The fixed seed makes every run draw the same numbers. Adding, dropping or reordering a draw
  // changes the digest.
  QNRandom random(20240229);
  QNVector2d at, way = QNVector2d::UnitX;
  QNVector3d place, speed;
  QNQuaternion turn = QNQuaternion::Identity;
  // Each round starts from the position, direction, speed and rotation of the last, so a deviation
  // in one bit spreads to later rounds.
  for (int i = 0; i < rounds; ++i) {
    const QNVector2d aim{random.randomValue(-50., 50.), random.randomValue(-50.f, 50.f)};
    way = (QNVector2d::Lerp(at + way, aim, random.randomDouble()) - at).Normalized();
    at.MoveForward(QNMath::Atan2(way.y, way.x), at.Distance(aim) / 3);
    const double dot = way.Dot(aim), angle = at.Angle(aim);
    add(at.x, at.y, way.x, way.y, dot, angle, QNMath::Pow(10, dot / -200), QNMath::ToInteger<int>(dot * 1e8));

    const QNVector3d target = QNMath::ToVector3(aim, dot);
    place = QNVector3d::SmoothDamp(place, target, speed, 0.3, 90, 1 / 30.);
    turn = QNQuaternion::Slerp(turn, QNQuaternion::FromToRotation(place, target), 0.25, true).Normalised();
    const QNVector3d turned = turn * speed;
    add(place.x, place.y, place.z, turned.x, turned.y, turned.z, QNVector3d::Angle(place, turned));

    QNVector2f small(float(at.x), float(at.y));
    small.MoveForward(float(angle), 2);
    add(small.Normalized().x, small.Magnitude(), small.Angle({1, 2}));
  }
  return digest;
}

TEST(Vector, SameOnEveryProcessor) {
  EXPECT_EQ(DigestOfOperations(10000), 5573584832166597204u) << "recorded battles would end differently";
}

template <class V>
class Vector2Test : public testing::Test {};
using Vectors2 = testing::Types<QNVector2d, QNVector2f>;
TYPED_TEST_SUITE(Vector2Test, Vectors2);

TYPED_TEST(Vector2Test, ShortAndNear) {
  using V = TypeParam;
  // A vector must be longer than 1e-05 to get a direction; at that length it becomes zero.
  EXPECT_TRUE(V(1e-05, 0).Normalized().Equals({0, 0}));
  EXPECT_TRUE(V(1.0001e-05, 0).Normalized().Equals({1, 0}));

  // The operators allow a difference below 1e-05, while Equals compares exactly.
  EXPECT_TRUE(V(0, 0) == V(9e-06, 0));
  EXPECT_FALSE(V(0, 0).Equals({9e-06, 0}));
  EXPECT_FALSE(V(0, 0) == V(1e-05, 0));
  EXPECT_TRUE(V(0, 0) != V(1e-05, 0));
  const V nowhere(0, kNaN);
  // With NaN both operators are false, so != can't be written as the negation of ==.
  EXPECT_FALSE(nowhere == nowhere || nowhere != nowhere);
}

TYPED_TEST(Vector2Test, WaysAndAngles) {
  using V = TypeParam;
  // The angle is that of the way from the first point to the second, in degrees from the x axis,
  // negative below it.
  EXPECT_EQ(V::Angle({0, 0}, {0, 1}), 90);
  EXPECT_EQ(V::Angle({0, 0}, {-1, 0}), 180);
  EXPECT_EQ(V::Angle({0, 0}, {0, -1}), -90);
  V at(1, 1);
  at.MoveForward(0, 2);
  EXPECT_TRUE(at.Equals({3, 1}));
  // 1 + 2 * (2 - 1) = 3 and 1 + 2 * (3 - 1) = 5, so a factor of 2 runs past the end.
  EXPECT_TRUE(V::Lerp({1, 1}, {2, 3}, 2).Equals({3, 5})) << "not clamped";
  at.Mul(0.5f, 2);
  EXPECT_EQ(at.ToString(), "SimpleVector2(1.5000, 2.0000)");

  // Only the first two numbers are used, but fewer than two throw.
  const std::vector<decltype(at.x)> offset{1, 2, 3};
  EXPECT_TRUE((V(1, 1) + offset).Equals({2, 3}));
  EXPECT_THROW(V(1, 1) - std::span(offset).first(1), std::out_of_range);
}

TYPED_TEST(Vector2Test, Boxes) {
  using V = TypeParam;
  std::conditional_t<std::is_same_v<V, QNVector2d>, QNAABB2d, QNAABB2f> box;
  // A box without points has no centre, which shows as NaN. The first point then becomes both
  // corners.
  EXPECT_TRUE(std::isnan(box.Reset().Center().x));
  EXPECT_TRUE(box.AddPoint({2, 3}).Center().Equals({2, 3}));
  box.AddPoint({-1, 5});
  EXPECT_TRUE(box.Min.Equals({-1, 3}) && box.Max.Equals({2, 5}) && box.Center().Equals({0.5, 4}));
  // NaN spoils only its own axis; the x range stays usable.
  box.AddPoint({0, kNaN});
  EXPECT_TRUE(std::isnan(box.Min.y) && std::isnan(box.Max.y) && box.Max.x == 2);
}

template <class V>
class Vector3Test : public testing::Test {};
using Vectors3 = testing::Types<QNVector3d, QNVector3f>;
TYPED_TEST_SUITE(Vector3Test, Vectors3);

TYPED_TEST(Vector3Test, Arithmetic) {
  using V = TypeParam;
  V v(1, 2, 3);
  v[2] = 4;
  EXPECT_EQ(v[2] + v[0], 5);
  EXPECT_THROW(v[3], std::out_of_range);
  EXPECT_EQ(v.ToString(), "(1.00, 2.00, 4.00)");
  EXPECT_EQ(v.ToString("f1"), "(1.0, 2.0, 4.0)");
  EXPECT_TRUE(V::Cross(V::UnitX, V::UnitY).Equals(V::UnitZ));
  // Projection onto the zero vector gives zero instead of the NaN of a division by zero.
  EXPECT_TRUE(V::Project(v, V::Zero).Equals(V::Zero));
  EXPECT_TRUE(V::Exclude({0, 2, 0}, v).Equals({1, 0, 4}));
  EXPECT_NEAR(V::Angle(V::UnitX, V::Zero), 90, 1e-5);
  EXPECT_TRUE(V(0, 0, 0) == V(9.5e-06, 0, 0));
  EXPECT_FALSE(V(0, 0, 0) == V(1e-05, 0, 0));
  // Unlike the operators, Equals takes NaN as equal to NaN and -0 as equal to 0. Equal vectors
  // must have equal hashes, hence the check below.
  EXPECT_TRUE(V(0, 0, kNaN).Equals({-0., 0, kNaN}));
  EXPECT_EQ(V(0, 0, kNaN).GetHashCode(), V(-0., 0, -kNaN).GetHashCode());
}

TYPED_TEST(Vector3Test, Steps) {
  using V = TypeParam;
  const V from(1, 2, 3), to(1, 5, 7);  // 5 apart
  // In 3D the factor is clamped to the range 0 to 1, unlike in 2D.
  EXPECT_TRUE(V::Lerp(from, to, 2).Equals(to));
  EXPECT_TRUE(V::Lerp(from, to, -1).Equals(from));
  EXPECT_TRUE(V::MoveTowards(from, to, 5).Equals(to));
  EXPECT_TRUE(V::MoveTowards(to, to, -1).Equals(to));
  // 2.5 is half of the distance 5, so the result is the midpoint.
  EXPECT_TRUE(V::MoveTowards(from, to, 2.5).Equals({1, 3.5, 5}));
  EXPECT_NEAR(V::ClampMagnitude(to, 2).Magnitude(), 2, 1e-6);

  V at = from, speed;
  // speed is both input and output and must be kept between calls. The 60 steps make two seconds,
  // ten times the smoothing time.
  for (int i = 0; i < 60; ++i) at = V::SmoothDamp(at, to, speed, 0.2, 100, 1 / 30.);
  EXPECT_NEAR(at.Distance(to), 0, 1e-4);
  // Only 0.1 short of the target at speed 50, the step would fly past it. It must stop exactly
  // there and clear the speed.
  at = V::SmoothDamp(to - V(0, 0.1, 0), to, speed = {0, 50, 0}, 0.2, 100, 1 / 30.);
  EXPECT_TRUE(at.Equals(to) && speed.Equals(V::Zero)) << "doesn't overshoot";
}

}  // namespace
}  // namespace TolvekCore
