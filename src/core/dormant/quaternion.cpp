/*
 * Builds, blends and applies rotations held as quaternions. Axes and matrices both go through
 * FromColumns, while FromToRotation falls back on FromAngleAxis for half turns. The formulas for
 * axes, angles and turned vectors expect length 1 and don't check it, so call Normalised after
 * steps that let the length drift.
 */
#include "core/dormant/quaternion.h"

#include <functional>
#include <numbers>
#include <stdexcept>

#include "core/math.h"

namespace TolvekCore {
namespace {

// From the columns of a rotation matrix. The square root is rounded to single precision when the trace is
// positive.
template <class T>
QNQuaternion FromColumns(const T (&m)[3][3]) {
  const T trace = m[0][0] + m[1][1] + m[2][2];
  // The trace is 4w² - 1, so `root` is 2w. No rotation at all has trace 3, which gives root 2 and
  // w = 1.
  if (trace > 0) {
    const T root = float(std::sqrt(trace + 1)), s = T(0.5) / root;
    return {s * (m[2][1] - m[1][2]), s * (m[0][2] - m[2][0]), s * (m[1][0] - m[0][1]), root * T(0.5)};
  }
  // With w small, the largest diagonal element marks the largest of x, y and z. Dividing by that
  // one keeps the divisor away from zero.
  int i = m[1][1] > m[0][0];
  if (m[2][2] > m[i][i]) i = 2;
  const int j = (i + 1) % 3, k = (i + 2) % 3;
  // The order of the sums differs by type and affects the rounding, so keep both forms.
  const T square =
      std::is_same_v<T, float> ? m[i][i] + 1 - m[j][j] - m[k][k] : m[i][i] - m[j][j] - m[k][k] + 1;
  const T root = std::sqrt(square), s = T(0.5) / root;
  QNVector3d axis;
  axis[i] = root * T(0.5);
  axis[j] = s * (m[j][i] + m[i][j]);
  axis[k] = s * (m[k][i] + m[i][k]);
  return {axis.x, axis.y, axis.z, s * (m[k][j] - m[j][k])};
}

}  // namespace

float& QNMatrix4X4::operator[](int index) {
  using M = QNMatrix4X4;
  // Column after column: index 6 is row 2 of column 1, m21.
  static constexpr float M::* kStored[] = {&M::m00, &M::m10, &M::m20, &M::m30, &M::m01, &M::m11,
                                           &M::m21, &M::m31, &M::m02, &M::m12, &M::m22, &M::m32,
                                           &M::m03, &M::m13, &M::m23, &M::m33};
  if (index < 0 || index > 15) throw std::out_of_range("Invalid matrix index!");
  return this->*kStored[index];
}

QNQuaternion QNQuaternion::FromAngleAxis(QNVector3d axis, double radAngle) {
  const double half = radAngle * 0.5;
  const QNVector3d scaled = axis * QNMath::Sin(half);
  return {scaled.x, scaled.y, scaled.z, QNMath::Cos(half)};
}

QNQuaternion QNQuaternion::FromToRotation(QNVector3d from, QNVector3d to) {
  const QNVector3d a = from.Normalized(), b = to.Normalized();
  const double cosine = a.Dot(b);
  // Rounding can push the cosine slightly above 1.
  if (cosine >= 1) return Identity;
  if (cosine < -0.999999) {  // half a turn, about any axis perpendicular to `from`
    QNVector3d axis = QNVector3d::Cross(QNVector3d::UnitX, from);
    // `from` lies along x, so its cross product with x is about zero and y has to serve.
    if (axis.SqrMagnitude() < QNVector3d::equalNum) axis = QNVector3d::Cross(QNVector3d::UnitY, from);
    return FromAngleAxis(axis.Normalized(), std::numbers::pi);
  }
  // This is twice the cosine of half the angle. A quarter turn gives 1.414, hence w = 0.707 and an
  // axis of length 0.707.
  const float s = float(std::sqrt((cosine + 1) * 2));
  const QNVector3d axis = QNVector3d::Cross(a, b) * (1 / s);
  return QNQuaternion(axis.x, axis.y, axis.z, s * 0.5f).Normalised();
}

// The axes must be perpendicular, right-handed and of length 1.
QNQuaternion QNQuaternion::FromAxes(QNVector3d xaxis, QNVector3d yaxis, QNVector3d zaxis) {
  return FromColumns<double>(
      {{xaxis.x, yaxis.x, zaxis.x}, {xaxis.y, yaxis.y, zaxis.y}, {xaxis.z, yaxis.z, zaxis.z}});
}

QNQuaternion QNQuaternion::FromRotationMatrix(const QNMatrix4X4& src) {
  return FromColumns<float>(
      {{src.m00, src.m01, src.m02}, {src.m10, src.m11, src.m12}, {src.m20, src.m21, src.m22}});
}

QNQuaternion QNQuaternion::Lerp(QNQuaternion from, QNQuaternion to, double frac, bool isShortest) {
  // `to` and -`to` are the same rotation; the sign decides which way round the blend goes.
  if (isShortest && from.Dot(to) < 0) to = -to;
  return (from + (to - from) * frac).Normalised();
}

QNQuaternion QNQuaternion::Slerp(QNQuaternion from, QNQuaternion to, double frac, bool isShortest) {
  double cosine = from.Dot(to);
  if (isShortest && cosine < 0) {
    cosine = -cosine;
    to = -to;
  }
  // Nearly parallel or opposite inputs would make the division by `sine` below useless, so they
  // are blended linearly.
  if (std::abs(cosine) >= 0.99999) return (from * (1 - frac) + to * frac).Normalised();

  const double sine = float(std::sqrt(1 - cosine * cosine));
  const double angle = float(QNMath::Atan2(sine, cosine)), scale = 1 / sine;
  // The weights are sines of partial angles: halfway through 90 degrees both are 0.707. The result
  // isn't normalised.
  return from * (scale * QNMath::Sin((1 - frac) * angle)) + to * (scale * QNMath::Sin(angle * frac));
}

QNQuaternion QNQuaternion::Normalised() const {
  const double square = SqrMagnitude();
  return square == 0 ? *this : *this * (1 / std::sqrt(square));
}

QNQuaternion QNQuaternion::Inversed() const {
  const double square = SqrMagnitude();
  return square == 0 ? Zero : Conjugated() * (1 / square);
}

// The three angles are read from different turned axes, this one from AxisX, so together they
// don't in general rebuild the rotation.
double QNQuaternion::Roll() const {
  return QNMath::Atan2((z + z) * w + (y + y) * x, 1 - (y * (y + y) + z * (z + z)));
}
double QNQuaternion::Pitch() const {
  return QNMath::Atan2((x + x) * w + (z + z) * y, 1 - (x * (x + x) + z * (z + z)));
}
double QNQuaternion::Yaw() const {
  return QNMath::Atan2(x * (z + z) + (y + y) * w, 1 - (x * (x + x) + y * (y + y)));
}

// The columns of the rotation matrix, as FromAxes takes them.
QNVector3d QNQuaternion::AxisX() const {
  return {1 - (y * (y + y) + z * (z + z)), (z + z) * w + (y + y) * x, (z + z) * x - (y + y) * w};
}
QNVector3d QNQuaternion::AxisY() const {
  return {x * (y + y) - (z + z) * w, 1 - (x * (x + x) + z * (z + z)), y * (z + z) + (x + x) * w};
}
QNVector3d QNQuaternion::AxisZ() const {
  return {x * (z + z) + (y + y) * w, y * (z + z) - (x + x) * w, 1 - (x * (x + x) + y * (y + y))};
}

QNQuaternion operator*(const QNQuaternion& q, const QNQuaternion& p) {
  return {p.x * q.w + p.w * q.x + p.z * q.y - p.y * q.z, p.y * q.w + p.w * q.y + p.x * q.z - p.z * q.x,
          p.z * q.w + p.w * q.z + p.y * q.x - p.x * q.y, p.w * q.w - p.x * q.x - p.y * q.y - p.z * q.z};
}

// Two cross products replace the full product with the conjugate. A quarter turn about z takes (1,
// 0, 0) to (1, 0, 0) + (0, 1, 0) - (1, 0, 0) = (0, 1, 0).
QNVector3d operator*(const QNQuaternion& rotate, QNVector3d src) {
  const QNVector3d axis{rotate.x, rotate.y, rotate.z};
  const QNVector3d across = QNVector3d::Cross(axis, src), inward = QNVector3d::Cross(axis, across);
  return src + across * (rotate.w + rotate.w) + (inward + inward);
}

bool QNQuaternion::Equals(const QNQuaternion& other) const {
  return x == other.x && y == other.y && z == other.z && w == other.w;
}

// Goes with Equals, not with ==, since values within the tolerance of == can hash differently.
std::int32_t QNQuaternion::GetHashCode() const {
  const std::hash<double> hash;
  return std::int32_t(hash(x) ^ hash(y) << 1 ^ hash(z) << 2 ^ hash(w) << 3);
}

}  // namespace TolvekCore
