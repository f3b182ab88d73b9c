/*
 * Converts Euler angles to quaternions and back, builds and inverts affine matrices, and lists the
 * members of these types in DESCRIBE blocks. FromEuler and ToEuler share one turning order, so a
 * change to either needs the other. Inverse gets its columns from InversePoint.
 */
#include "base/vector.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/methods.h"

namespace platform {
namespace {

constexpr double kRadians = std::numbers::pi / 180;

// `axis` must have length 1, or the result is no unit quaternion.
Quat About(Vec3 axis, float degrees) {
  const double half = degrees * kRadians / 2;
  const float sine = float(std::sin(half));
  return {axis.x * sine, axis.y * sine, axis.z * sine, float(std::cos(half))};
}

}  // namespace

Quat FromEuler(Vec3 degrees) {
  return About({0, 1, 0}, degrees.y) * About({1, 0, 0}, degrees.x) * About({0, 0, 1}, degrees.z);
}

Vec3 ToEuler(Quat q) {
  // Rounding can push the sine just past 1, where asin gives NaN.
  const float sineX = std::clamp(2 * (q.w * q.x - q.y * q.z), -1.f, 1.f);
  Vec3 angles;
  if (std::abs(sineX) > 0.999999f) {  // straight up or down: y and z turn about one axis, so z is 0
    angles = {std::copysign(90.f, sineX), float(2 * std::atan2(q.y, q.w) / kRadians), 0};
  } else {
    angles = {float(std::asin(sineX) / kRadians),
              float(std::atan2(2 * (q.w * q.y + q.x * q.z), 1 - 2 * (q.x * q.x + q.y * q.y)) / kRadians),
              float(std::atan2(2 * (q.w * q.z + q.x * q.y), 1 - 2 * (q.x * q.x + q.z * q.z)) / kRadians)};
  }
  // asin and atan2 give negative angles too: -90 becomes 270.
  const auto wrap = [](float angle) { return angle < 0 ? angle + 360 : angle; };
  return {wrap(angles.x), wrap(angles.y), wrap(angles.z)};
}

Matrix Placed(const Matrix& m, Vec3 p, Quat q, Vec3 s) {
  const auto column = [&](float x, float y, float z) { return m.x * x + m.y * y + m.z * z; };
  const float xx = 2 * q.x * q.x, yy = 2 * q.y * q.y, zz = 2 * q.z * q.z;
  const float xy = 2 * q.x * q.y, xz = 2 * q.x * q.z, yz = 2 * q.y * q.z;
  const float wx = 2 * q.w * q.x, wy = 2 * q.w * q.y, wz = 2 * q.w * q.z;
  // `column` leaves out m's origin, so only the position adds it.
  return {column((1 - yy - zz) * s.x, (xy + wz) * s.x, (xz - wy) * s.x),
          column((xy - wz) * s.y, (1 - xx - zz) * s.y, (yz + wx) * s.y),
          column((xz + wy) * s.z, (yz - wx) * s.z, (1 - xx - yy) * s.z), column(p.x, p.y, p.z) + m.origin};
}

// Cramer's rule, so scaled and skewed axes work too: with x = (2, 0, 0) and y and z of length 1 at
// right angles, a distance of 4 along x gives 4 / 2 = 2.
Vec3 InversePoint(const Matrix& m, Vec3 world) {
  const Vec3 x{m.x[0], m.x[1], m.x[2]}, y{m.y[0], m.y[1], m.y[2]}, z{m.z[0], m.z[1], m.z[2]};
  const Vec3 d = world - m.Origin();
  const float determinant = Dot(x, Cross(y, z));
  if (determinant == 0) return {};
  return Vec3{Dot(d, Cross(y, z)), Dot(d, Cross(z, x)), Dot(d, Cross(x, y))} * (1 / determinant);
}

Matrix Inverse(const Matrix& m) {
  const auto back = [&](Vec3 world) {
    const Vec3 p = InversePoint(m, world);
    return Float4{p.x, p.y, p.z, 0};
  };
  const Vec3 o = m.Origin();
  // InversePoint takes the origin off again, so adding `o` first leaves the pure axis directions.
  Matrix inverse{back(o + Vec3{1, 0, 0}), back(o + Vec3{0, 1, 0}), back(o + Vec3{0, 0, 1}), {0, 0, 0, 1}};
  // Shifts the origin so that `o` maps to zero; its w stays 1, as the columns' w is 0.
  inverse.origin -= inverse.x * o.x + inverse.y * o.y + inverse.z * o.z;
  return inverse;
}

DESCRIBE(Matrix) {
  HIDDEN(x, y, z, origin);
  METHODS(Direction, Origin);
  METHOD("MultiplyPoint", [](const Matrix& self, Vec3 point) { return self * point; });
}
DESCRIBE(Vec2) {
  FIELDS(x, y);
  CONSTRUCTORS((), (float, float));
}
DESCRIBE(Vec3) {
  FIELDS(x, y, z);
  CONSTRUCTORS((), (float, float), (float, float, float));
}
DESCRIBE(Vec4) {
  FIELDS(x, y, z, w);
  CONSTRUCTORS((), (float, float, float, float));
}
DESCRIBE(Quat) {
  FIELDS(x, y, z, w);
  CONSTRUCTORS((), (float, float, float, float));
}

}  // namespace platform
