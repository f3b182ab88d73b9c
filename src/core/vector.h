// Points, directions and boxes. The battle lives on a plane of QNVector2d and must come out the same on every
// phone: each operation is rounded on its own, in the order written here. The single-precision types are for
// data and display.
// `==` allows a distance of about 1e-5, Equals none. A vector with a NaN is neither == nor != to any other.
#pragma once

#include <cmath>
#include <cstdint>
#include <limits>
#include <span>
#include <string>
#include <string_view>

namespace TolvekCore {

template <class T>
constexpr T Smaller(T a, T b) {  // NaN if either is, as in Larger
  return a < b || a != a ? a : b;
}
template <class T>
constexpr T Larger(T a, T b) {
  return a > b || a != a ? a : b;
}

// V is the class derived from this one, T the type of its numbers.
template <class V, class T>
struct Vector2 {
  T x = 0, y = 0;

  static constexpr double kEpsilon = 1e-05;  // vectors up to this length have no direction
  static constexpr double equalNum = 9.999999e-11;  // the squared distance from which two differ
  static const V Zero, One, Max, UnitX, UnitY;

  constexpr Vector2() = default;
  constexpr Vector2(T x, T y) : x(x), y(y) {}
  static constexpr V Filled(T value) { return {value, value}; }

  T SqrMagnitude() const { return x * x + y * y; }
  T Magnitude() const { return std::sqrt(SqrMagnitude()); }
  V Normalized() const {
    const T length = Magnitude();
    return length <= kEpsilon ? V() : V(x / length, y / length);
  }
  V Inversed() const { return {-x, -y}; }
  T Dot(V v) const { return v.x * x + v.y * y; }
  T DistanceSquared(V b) const { return (x - b.x) * (x - b.x) + (y - b.y) * (y - b.y); }
  T Distance(V b) const { return std::sqrt(DistanceSquared(b)); }
  T Angle(V b) const;  // of the way from here to b, in degrees

  static V Lerp(V from, V to, T t) { return {from.x + (to.x - from.x) * t, from.y + (to.y - from.y) * t}; }
  static T Distance(V a, V b) { return a.Distance(b); }
  static T Angle(V from, V to) { return from.Angle(to); }

  void Set(T _x, T _y) { x = _x, y = _y; }
  void Add(V a) { Add(a.x, a.y); }
  void Add(T _x, T _y) { Set(x + _x, y + _y); }
  void Sub(V a) { Sub(a.x, a.y); }
  void Sub(T _x, T _y) { Set(x - _x, y - _y); }
  void Mul(V v) { Set(x * v.x, y * v.y); }
  void Mul(float _x, float _y) { Set(x * _x, y * _y); }
  void Normalize() { static_cast<V&>(*this) = Normalized(); }
  void Inverse() { Set(-x, -y); }
  void MoveForward(T angle, T speed);  // radians

  friend V operator+(V a, V b) { return {a.x + b.x, a.y + b.y}; }
  friend V operator-(V a, V b) { return {a.x - b.x, a.y - b.y}; }
  friend V operator+(V a, std::span<const T> b) { return a + FromPair(b); }
  friend V operator-(V a, std::span<const T> b) { return a - FromPair(b); }
  friend V operator*(V a, T b) { return {a.x * b, a.y * b}; }
  friend V operator/(V a, T b) { return {a.x / b, a.y / b}; }
  friend V Smaller(V a, V b) { return {Smaller(a.x, b.x), Smaller(a.y, b.y)}; }
  friend V Larger(V a, V b) { return {Larger(a.x, b.x), Larger(a.y, b.y)}; }

  friend bool operator==(V a, V b) { return a.DistanceSquared(b) < equalNum; }
  friend bool operator!=(V a, V b) { return a.DistanceSquared(b) >= equalNum; }
  bool Equals(V other) const { return x == other.x && y == other.y; }
  std::int32_t GetHashCode() const;
  std::string ToString() const;

 private:
  static V FromPair(std::span<const T> pair);  // throws when it has fewer than two
};

template <class V, class T>
struct Vector3 {
  T x = 0, y = 0, z = 0;

  static constexpr T kEpsilon = T(1e-05);
  static constexpr T equalNum = T(9.999999e-11);
  static const V Zero, One, UnitX, UnitY, UnitZ;

  constexpr Vector3() = default;
  constexpr Vector3(T x, T y, T z = 0) : x(x), y(y), z(z) {}
  static constexpr V Filled(T value) { return {value, value, value}; }

  T& operator[](int index);  // throws unless 0, 1 or 2
  T operator[](int index) const { return const_cast<Vector3&>(*this)[index]; }

  T SqrMagnitude() const { return x * x + y * y + z * z; }
  T Magnitude() const { return std::sqrt(SqrMagnitude()); }
  V Normalized() const {
    const T length = Magnitude();
    return length > kEpsilon ? V(x / length, y / length, z / length) : V();
  }
  V Inversed() const { return {-x, -y, -z}; }
  T Dot(V rhs) const { return rhs.x * x + rhs.y * y + rhs.z * z; }
  T DistanceSquared(V b) const { return (Self() - b).SqrMagnitude(); }
  T Distance(V b) const { return std::sqrt(DistanceSquared(b)); }

  static T Dot(V lhs, V rhs) { return lhs.Dot(rhs); }
  static T Distance(V a, V b) { return a.Distance(b); }
  static T Angle(V from, V to);  // 0 to 180 degrees
  static V Scale(V a, V b) { return {a.x * b.x, a.y * b.y, a.z * b.z}; }
  static V Cross(V lhs, V rhs) {
    return {lhs.y * rhs.z - lhs.z * rhs.y, lhs.z * rhs.x - lhs.x * rhs.z, lhs.x * rhs.y - lhs.y * rhs.x};
  }
  static V Project(V vector, V onNormal);
  static V Exclude(V excludeThis, V fromThat) { return fromThat - Project(fromThat, excludeThis); }
  static V Min(V lhs, V rhs) { return Smaller(lhs, rhs); }
  static V Max(V lhs, V rhs) { return Larger(lhs, rhs); }

  static V Lerp(V from, V to, T t);  // t is clamped to [0, 1]
  static V MoveTowards(V current, V target, T maxDistanceDelta);
  static V ClampMagnitude(V vector, T maxLength);
  // One step of a spring that reaches the target in about smoothTime without swinging past it.
  static V SmoothDamp(V current, V target, V& currentVelocity, T smoothTime, T maxSpeed, T deltaTime);

  void Set(T new_x, T new_y, T new_z) { x = new_x, y = new_y, z = new_z; }
  void Add(V v) { Set(x + v.x, y + v.y, z + v.z); }
  void Sub(V v) { Set(x - v.x, y - v.y, z - v.z); }
  void Mul(V v) { Set(x * v.x, y * v.y, z * v.z); }
  void Scale(V scale) { Mul(scale); }
  void Scale(T v) { Set(x * v, y * v, z * v); }
  void Normalize() { static_cast<V&>(*this) = Normalized(); }
  void Inverse() { Set(-x, -y, -z); }

  friend V operator+(V a, V b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
  friend V operator-(V a, V b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
  friend V operator-(V a) { return a.Inversed(); }
  friend V operator+(V a, T d) { return {a.x + d, a.y + d, a.z + d}; }
  friend V operator*(V a, T d) { return {a.x * d, a.y * d, a.z * d}; }
  friend V operator*(T d, V a) { return a * d; }
  friend V operator/(V a, T d) { return {a.x / d, a.y / d, a.z / d}; }
  friend V Smaller(V a, V b) { return {Smaller(a.x, b.x), Smaller(a.y, b.y), Smaller(a.z, b.z)}; }
  friend V Larger(V a, V b) { return {Larger(a.x, b.x), Larger(a.y, b.y), Larger(a.z, b.z)}; }

  friend bool operator==(V a, V b) { return a.DistanceSquared(b) < equalNum; }
  friend bool operator!=(V a, V b) { return a.DistanceSquared(b) >= equalNum; }
  bool Equals(V other) const;  // here NaN equals NaN
  std::int32_t GetHashCode() const;
  std::string ToString(std::string_view format = "F") const;  // format of each number: "F", "F4"

 private:
  const V& Self() const { return static_cast<const V&>(*this); }
};

// A box around points: call Reset, then AddPoint for each. Both return the box so far.
template <class Box, class V>
struct BoxOf {
  V Max, Min;

  constexpr BoxOf() = default;
  constexpr BoxOf(V min, V max) : Max(max), Min(min) {}

  Box Reset() {
    constexpr auto kInfinity = std::numeric_limits<decltype(V::x)>::infinity();
    Max = V::Filled(-kInfinity);
    Min = V::Filled(kInfinity);
    return {Min, Max};
  }
  Box AddPoint(V v) {
    Max = Larger(Max, v);
    Min = Smaller(Min, v);
    return {Min, Max};
  }
  V Center() const { return (Min + Max) * 0.5f; }  // NaN when there was no point
};

struct QNVector2d : Vector2<QNVector2d, double> {
  using Vector2::Vector2;
};
struct QNVector2f : Vector2<QNVector2f, float> {
  using Vector2::Vector2;
};
struct QNVector3d : Vector3<QNVector3d, double> {
  using Vector3::Vector3;
};
struct QNVector3f : Vector3<QNVector3f, float> {
  using Vector3::Vector3;
};
struct QNAABB2d : BoxOf<QNAABB2d, QNVector2d> {
  using BoxOf::BoxOf;
};
struct QNAABB2f : BoxOf<QNAABB2f, QNVector2f> {
  using BoxOf::BoxOf;
};
struct QNAABB3d : BoxOf<QNAABB3d, QNVector3d> {
  using BoxOf::BoxOf;
};

template <class V, class T>
constexpr V Vector2<V, T>::Zero{0, 0};
template <class V, class T>
constexpr V Vector2<V, T>::One{1, 1};
template <class V, class T>
constexpr V Vector2<V, T>::Max{std::numeric_limits<T>::max(), std::numeric_limits<T>::max()};
template <class V, class T>
constexpr V Vector2<V, T>::UnitX{1, 0};
template <class V, class T>
constexpr V Vector2<V, T>::UnitY{0, 1};
template <class V, class T>
constexpr V Vector3<V, T>::Zero{0, 0, 0};
template <class V, class T>
constexpr V Vector3<V, T>::One{1, 1, 1};
template <class V, class T>
constexpr V Vector3<V, T>::UnitX{1, 0, 0};
template <class V, class T>
constexpr V Vector3<V, T>::UnitY{0, 1, 0};
template <class V, class T>
constexpr V Vector3<V, T>::UnitZ{0, 0, 1};

// Convert between the battle's plane and the world, in which y points up.
namespace QNMath {
inline QNVector2d ToVector2(QNVector3d v) { return {v.x, v.z}; }
inline QNVector2f ToVector2(QNVector3f v) { return {v.x, v.z}; }
inline QNVector3d ToVector3(QNVector2d v, double y) { return {v.x, y, v.y}; }
inline QNVector3f ToVector3(QNVector2f v, float y) { return {v.x, y, v.y}; }
}  // namespace QNMath

struct QNCollision {
  struct Sphere {
    QNVector2f Center;
    float Radius = 0;
  };
};

}  // namespace TolvekCore
