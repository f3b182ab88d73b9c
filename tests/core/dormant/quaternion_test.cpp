/*
 * Checks quaternion arithmetic against turns whose results are known by hand, and the matrix
 * layout it relies on. Components are given in the order x, y, z, w, and a product applies its
 * right operand first. Rotations built from axes, matrices or direction pairs are compared by
 * their effect on vectors or by dot product, since q and -q are the same rotation.
 */
#include "core/dormant/quaternion.h"

#include <gtest/gtest.h>

#include <numbers>

namespace TolvekCore {
namespace {

using Q = QNQuaternion;
// 0.7071 is both the sine and the cosine of 45 degrees, half of the quarter turn that the
// constants below describe.
constexpr double kPi = std::numbers::pi, kHalfRoot = 0.7071067811865476;
const Q kAboutX(kHalfRoot, 0, 0, kHalfRoot), kAboutZ(0, 0, kHalfRoot, kHalfRoot);  // quarter turns

TEST(Quaternion, Products) {
  EXPECT_TRUE((Q::Identity * kAboutX).Equals(kAboutX) && (kAboutX * Q::Identity).Equals(kAboutX));
  // The y part comes from the cross product of the axes, z × x = +y here and x × z = -y in the
  // swapped product, so this pair pins the multiplication order.
  EXPECT_EQ(kAboutZ * kAboutX, Q(0.5, 0.5, 0.5, 0.5));
  EXPECT_EQ(kAboutX * kAboutZ, Q(0.5, -0.5, 0.5, 0.5));
  EXPECT_EQ(kAboutZ * QNVector3d::UnitX, QNVector3d::UnitY);
  EXPECT_EQ(kAboutZ * kAboutZ.Inversed(), Q::Identity);
  // Zero has no length to divide by, so both calls must give it back instead of NaN.
  EXPECT_TRUE(Q::Zero.Inversed().Equals(Q::Zero) && Q::Zero.Normalised().Equals(Q::Zero));
  EXPECT_TRUE(Q::Zero != Q::Identity);
}

TEST(Quaternion, TurnsOneDirectionToAnother) {
  EXPECT_TRUE(Q::FromToRotation({1, 0, 0}, {1, 0, 0}).Equals(Q::Identity));
  // The list holds exactly opposite pairs, whose cross product is zero and yields no axis, and
  // vectors that are not of unit length.
  const QNVector3d directions[] = {{1, 0, 0}, {-1, 0, 0}, {0, 3, 0}, {1, 2, -3}, {-1, -2, 3}, {0.1, 0, 7}};
  for (const QNVector3d& from : directions)
    for (const QNVector3d& to : directions)
      EXPECT_LT((Q::FromToRotation(from, to) * from.Normalized()).Distance(to.Normalized()), 1e-6);
  // For opposite directions many axes would do; this pins the half turn about -z.
  EXPECT_EQ(Q::FromToRotation({1, 0, 0}, {-1, 0, 0}), Q(0, 0, -1, 0));
}

TEST(Quaternion, AxesMatricesAndAnglesAgree) {
  const QNVector3d axis = QNVector3d(1, -2, 0.5).Normalized();
  for (const double angle : {0.3, 1.5, 3., -2.5, 3.1}) {  // each component of `q` is the largest once
    for (const QNVector3d& about :
         {axis, QNVector3d(axis.y, axis.z, axis.x), QNVector3d(axis.z, axis.x, axis.y)}) {
      const Q q = Q::FromAngleAxis(about, angle);
      const QNVector3d x = q.AxisX(), y = q.AxisY(), z = q.AxisZ();
      EXPECT_EQ(x, q * QNVector3d::UnitX);
      EXPECT_EQ(y, q * QNVector3d::UnitY);
      EXPECT_EQ(z, q * QNVector3d::UnitZ);

      QNMatrix4X4 matrix;
      for (int row = 0; row < 3; ++row) {
        // The axes are the columns of the matrix. Its elements are floats, hence the tolerance of
        // 1e-6 below.
        matrix(row, 0) = float(x[row]);
        matrix(row, 1) = float(y[row]);
        matrix(row, 2) = float(z[row]);
      }
      for (const Q& back : {Q::FromAxes(x, y, z), Q::FromRotationMatrix(matrix)})
        EXPECT_NEAR(std::abs(back.Dot(q)), 1, 1e-6) << angle;
    }
  }
  EXPECT_DOUBLE_EQ(Q::FromAngleAxis(QNVector3d::UnitX, 0.5).Pitch(), 0.5);
  EXPECT_DOUBLE_EQ(Q::FromAngleAxis(QNVector3d::UnitY, 0.5).Yaw(), 0.5);
  EXPECT_DOUBLE_EQ(Q::FromAngleAxis(QNVector3d::UnitZ, 0.5).Roll(), 0.5);
}

TEST(Quaternion, InBetween) {
  const Q half = Q::FromAngleAxis(QNVector3d::UnitZ, kPi / 4);
  EXPECT_EQ(Q::Slerp(Q::Identity, kAboutZ, 0.5, false), half);
  EXPECT_EQ(Q::Slerp(Q::Identity, kAboutZ, 0, false), Q::Identity);
  EXPECT_EQ(Q::Slerp(Q::Identity, kAboutZ, 1, false), kAboutZ);
  // `-kAboutZ` has a negative dot product with Identity, so the last argument must flip its sign
  // to take the shorter way.
  EXPECT_EQ(Q::Slerp(Q::Identity, -kAboutZ, 0.5, true), half);
  EXPECT_EQ(Q::Lerp(Q::Identity, -kAboutZ, 0.5, true), half);
  EXPECT_NE(Q::Lerp(Q::Identity, -kAboutZ, 0.5, false), half);
}

TEST(Matrix, IsStoredByColumns) {
  QNMatrix4X4 matrix;
  matrix(1, 2) = 7;
  EXPECT_EQ(matrix.m12, 7);
  // Index = column * 4 + row, so row 1 of column 2 is 2 * 4 + 1 = 9.
  EXPECT_EQ(matrix[9], 7);
  // Only the combined index is held to 0..15: row 4 of column 0 runs on into column 1, while
  // column -1 gives -4 and throws.
  EXPECT_EQ(&matrix(4, 0), &matrix.m01);
  EXPECT_THROW(matrix[16], std::out_of_range);
  EXPECT_THROW(matrix(0, -1), std::out_of_range);
}

}  // namespace
}  // namespace TolvekCore
