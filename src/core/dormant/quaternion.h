// Rotations in double precision, and the matrix that they are read from. (p * q) turns by q first, then by p.
// Angles are in radians; the world of platform::Quat counts in degrees.
#pragma once

#include <cstdint>

#include "core/vector.h"

namespace TolvekCore {

// By rows and columns, stored column after column.
struct QNMatrix4X4 {
  float m00 = 0, m10 = 0, m20 = 0, m30 = 0;
  float m01 = 0, m11 = 0, m21 = 0, m31 = 0;
  float m02 = 0, m12 = 0, m22 = 0, m32 = 0;
  float m03 = 0, m13 = 0, m23 = 0, m33 = 0;

  // In stored order, 0 to 15; others throw.
  float& operator[](int index);
  float operator[](int index) const { return const_cast<QNMatrix4X4&>(*this)[index]; }
  float& operator()(int row, int column) { return (*this)[row + column * 4]; }
  float operator()(int row, int column) const { return (*this)[row + column * 4]; }
};

struct QNQuaternion {
  double x = 0, y = 0, z = 0, w = 0;

  static constexpr double equalNum = 9.999999e-11;  // the squared distance from which two differ
  static const QNQuaternion Identity, Zero;

  constexpr QNQuaternion() = default;
  constexpr QNQuaternion(double x, double y, double z, double w) : x(x), y(y), z(z), w(w) {}

  static QNQuaternion FromAngleAxis(QNVector3d axis, double radAngle);  // `axis` must have length 1
  static QNQuaternion FromToRotation(QNVector3d from, QNVector3d to);  // the shortest way
  static QNQuaternion FromAxes(QNVector3d xaxis, QNVector3d yaxis, QNVector3d zaxis);
  static QNQuaternion FromRotationMatrix(const QNMatrix4X4& src);

  // Neither clamps frac. `isShortest` goes the other way round when that is nearer.
  static QNQuaternion Lerp(QNQuaternion from, QNQuaternion to, double frac, bool isShortest);
  static QNQuaternion Slerp(QNQuaternion from, QNQuaternion to, double frac, bool isShortest);

  double Dot(const QNQuaternion& p) const { return w * p.w + x * p.x + y * p.y + z * p.z; }
  double SqrMagnitude() const { return Dot(*this); }
  double Magnitude() const { return std::sqrt(SqrMagnitude()); }
  // For Zero, both return Zero.
  QNQuaternion Normalised() const;
  QNQuaternion Inversed() const;
  QNQuaternion Conjugated() const { return {-x, -y, -z, w}; }

  double Roll() const;  // about z
  double Pitch() const;  // about x
  double Yaw() const;  // about y
  QNVector3d AxisX() const;  // where the x axis is turned to
  QNVector3d AxisY() const;
  QNVector3d AxisZ() const;

  void Set(double newX, double newY, double newZ, double newW) { *this = {newX, newY, newZ, newW}; }
  void Normalise() { *this = Normalised(); }
  void Inverse() { *this = SqrMagnitude() == 0 ? *this : Inversed(); }
  void Conjugate() { *this = Conjugated(); }
  void Scale(double value) { *this = *this * value; }
  void Mul(const QNQuaternion& p) { *this = *this * p; }

  friend QNQuaternion operator+(const QNQuaternion& a, const QNQuaternion& b) {
    return {a.x + b.x, a.y + b.y, a.z + b.z, a.w + b.w};
  }
  friend QNQuaternion operator-(const QNQuaternion& a, const QNQuaternion& b) {
    return {a.x - b.x, a.y - b.y, a.z - b.z, a.w - b.w};
  }
  friend QNQuaternion operator-(const QNQuaternion& a) { return {-a.x, -a.y, -a.z, -a.w}; }
  friend QNQuaternion operator*(const QNQuaternion& a, double d) {
    return {a.x * d, a.y * d, a.z * d, a.w * d};
  }
  friend QNQuaternion operator*(double d, const QNQuaternion& a) { return a * d; }
  friend QNQuaternion operator*(const QNQuaternion& q, const QNQuaternion& p);
  friend QNVector3d operator*(const QNQuaternion& rotate, QNVector3d src);

  friend bool operator==(const QNQuaternion& a, const QNQuaternion& b) {
    return (a - b).SqrMagnitude() < equalNum;
  }
  friend bool operator!=(const QNQuaternion& a, const QNQuaternion& b) {
    return (a - b).SqrMagnitude() >= equalNum;
  }
  bool Equals(const QNQuaternion& other) const;  // exactly
  std::int32_t GetHashCode() const;
};

inline constexpr QNQuaternion QNQuaternion::Identity{0, 0, 0, 1};
inline constexpr QNQuaternion QNQuaternion::Zero{0, 0, 0, 0};

}  // namespace TolvekCore
