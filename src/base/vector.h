// Single-precision vectors, turns and places of the shown world. x right, y up, z forward, left-handed; Euler
// angles are in degrees and turn about z, then x, then y. The battle computes with the double-precision types
// of core.
#pragma once

namespace platform {

inline bool IsFinite(float f) { return f * 0 == 0; }

struct Vec2 {
  float x = 0, y = 0;
  friend bool operator==(Vec2, Vec2) = default;
};
inline Vec2 operator+(Vec2 a, Vec2 b) { return {a.x + b.x, a.y + b.y}; }
inline Vec2 operator-(Vec2 a, Vec2 b) { return {a.x - b.x, a.y - b.y}; }
inline Vec2 operator*(Vec2 a, Vec2 b) { return {a.x * b.x, a.y * b.y}; }
inline Vec2 operator*(Vec2 a, float f) { return {a.x * f, a.y * f}; }
inline bool IsFinite(Vec2 a) { return IsFinite(a.x * 0 + a.y * 0); }

struct Vec3 {
  float x = 0, y = 0, z = 0;
  friend bool operator==(Vec3, Vec3) = default;
};
inline Vec3 operator+(Vec3 a, Vec3 b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
inline Vec3 operator-(Vec3 a, Vec3 b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
inline Vec3 operator-(Vec3 a) { return {-a.x, -a.y, -a.z}; }
inline Vec3 operator*(Vec3 a, float f) { return {a.x * f, a.y * f, a.z * f}; }
inline float Dot(Vec3 a, Vec3 b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
inline Vec3 Cross(Vec3 a, Vec3 b) {
  return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
inline float Length(Vec3 a) { return __builtin_sqrtf(Dot(a, a)); }
inline bool IsFinite(Vec3 a) { return IsFinite(a.x * 0 + a.y * 0 + a.z * 0); }

struct Vec4 {
  float x = 0, y = 0, z = 0, w = 0;
  friend bool operator==(Vec4, Vec4) = default;
};

struct Quat {
  float x = 0, y = 0, z = 0, w = 1;
  friend bool operator==(Quat, Quat) = default;
};
inline Quat operator*(Quat a, Quat b) {  // first b, then a
  return {a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y, a.w * b.y + a.y * b.w + a.z * b.x - a.x * b.z,
          a.w * b.z + a.z * b.w + a.x * b.y - a.y * b.x, a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z};
}
inline bool IsFinite(Quat q) { return IsFinite(q.x * 0 + q.y * 0 + q.z * 0 + q.w * 0); }
inline Quat Inverse(Quat q) { return {-q.x, -q.y, -q.z, q.w}; }  // of a unit quaternion
inline Vec3 operator*(Quat q, Vec3 v) {
  const Vec3 axis{q.x, q.y, q.z}, turned = Cross(axis, v) * 2;
  return v + turned * q.w + Cross(axis, turned);
}
Quat FromEuler(Vec3 degrees);
Vec3 ToEuler(Quat);  // each in [0, 360)

// Columns of an affine matrix; one cache line.
using Float4 = float __attribute__((vector_size(16)));
struct Matrix {
  Float4 x{1, 0, 0, 0}, y{0, 1, 0, 0}, z{0, 0, 1, 0}, origin{0, 0, 0, 1};

  Vec3 operator*(Vec3 p) const {
    const Float4 r = x * p.x + y * p.y + z * p.z + origin;
    return {r[0], r[1], r[2]};
  }
  Vec3 Direction(Vec3 d) const {
    const Float4 r = x * d.x + y * d.y + z * d.z;
    return {r[0], r[1], r[2]};
  }
  Vec3 Origin() const { return {origin[0], origin[1], origin[2]}; }
};
inline Matrix operator*(const Matrix& a, const Matrix& b) {  // first b, then a; projections too
  const auto column = [&](Float4 c) { return a.x * c[0] + a.y * c[1] + a.z * c[2] + a.origin * c[3]; };
  return {column(b.x), column(b.y), column(b.z), column(b.origin)};
}
// parent * translate * rotate * scale
Matrix Placed(const Matrix& parent, Vec3 position, Quat rotation, Vec3 scale);
Vec3 InversePoint(const Matrix&, Vec3 world);  // zero when the matrix is flat
Matrix Inverse(const Matrix&);  // all zero when the matrix is flat

}  // namespace platform
