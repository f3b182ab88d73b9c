/*
 * Holds the longer methods of the vector templates: angles, movement, hashes and text. Since the
 * bodies are here and not in the header, they exist for other files only through the explicit
 * instantiations near the end; another vector type needs its own line there. Hashes follow Equals,
 * not the tolerant `==`, so two vectors that are `==` may still hash differently.
 */
#include "core/vector.h"

#include <fmt/format.h>

#include <charconv>
#include <functional>
#include <stdexcept>

#include "base/type.h"
#include "core/math.h"

namespace TolvekCore {
namespace {

template <class T>
std::int32_t HashOf(T number) {  // one for both zeros, and one for all NaN
  return number == number ? std::int32_t(std::hash<T>()(number)) : -1;
}

}  // namespace

template <class V, class T>
T Vector2<V, T>::Angle(V b) const {
  // The direction of the way, not the angle between two vectors as in Vector3: from (0, 0) to (0,
  // 2) it is 90. MoveForward takes radians, so this result must be converted first.
  return T(QNMath::Atan2(b.y - y, b.x - x)) * 180 / T(3.141592653589793);
}

template <class V, class T>
void Vector2<V, T>::MoveForward(T angle, T speed) {
  Set(T(QNMath::Cos(angle)) * speed + x, T(QNMath::Sin(angle)) * speed + y);
}

template <class V, class T>
std::int32_t Vector2<V, T>::GetHashCode() const {
  // Shifts bind tighter than `^`. Shifting y keeps (1, 2) and (2, 1) from sharing a hash merely by
  // the order of their numbers.
  return HashOf(x) ^ HashOf(y) << 2;
}

template <class V, class T>
std::string Vector2<V, T>::ToString() const {
  return fmt::format("SimpleVector2({:.4f}, {:.4f})", x, y);
}

template <class V, class T>
V Vector2<V, T>::FromPair(std::span<const T> pair) {
  if (pair.size() < 2) throw std::out_of_range("a vector needs two numbers");
  return {pair[0], pair[1]};
}

template <class V, class T>
T& Vector3<V, T>::operator[](int index) {
  switch (index) {
    case 0:
      return x;
    case 1:
      return y;
    case 2:
      return z;
    default:
      throw std::out_of_range("Invalid Vector3 index!");
  }
}

template <class V, class T>
T Vector3<V, T>::Angle(V from, V to) {
  // Rounding can carry the product of two unit vectors just past 1, where the arc cosine is NaN. A
  // vector too short to have a direction normalizes to zero, which makes the cosine 0 and the
  // angle 90.
  const T cosine = QNMath::Clamp(Dot(from.Normalized(), to.Normalized()), -1, 1);
  return T(QNMath::Acos(cosine) * T(57.29578));
}

template <class V, class T>
V Vector3<V, T>::Project(V vector, V onNormal) {
  const T square = onNormal.SqrMagnitude();
  // A zero normal gives the zero vector instead of 0 / 0. For (3, 4, 0) on (2, 0, 0) the product
  // is 6 and the square 4, which gives (3, 0, 0).
  return square == 0 ? V() : onNormal * Dot(vector, onNormal) / square;
}

template <class V, class T>
V Vector3<V, T>::Lerp(V from, V to, T t) {
  return from + (to - from) * QNMath::Clamp(t, 0, 1);
}

template <class V, class T>
V Vector3<V, T>::MoveTowards(V current, V target, T maxDistanceDelta) {
  const V way = target - current;
  const T length = way.Magnitude();
  // Returns the target itself once the step reaches it, so no rounding error remains. A negative
  // step moves away from it.
  return length != 0 && maxDistanceDelta < length ? current + way / length * maxDistanceDelta : target;
}

template <class V, class T>
V Vector3<V, T>::ClampMagnitude(V vector, T maxLength) {
  return vector.SqrMagnitude() > maxLength * maxLength ? vector.Normalized() * maxLength : vector;
}

template <class V, class T>
V Vector3<V, T>::SmoothDamp(V current, V target, V& currentVelocity, T smoothTime, T maxSpeed, T deltaTime) {
  smoothTime = Larger(T(0.0001), smoothTime);
  const T omega = 2 / smoothTime, k = omega * deltaTime;
  // Close to e^-k without calling an exponential: for k = 1 it is 1 / 2.715, about 0.368.
  const T fading = 1 / (k + 1 + k * (k * T(0.48)) + k * (k * (k * T(0.235))));
  // The pull is limited to a distance of maxSpeed * smoothTime; below, `current - change` stands
  // in for a target farther away than that.
  const V change = ClampMagnitude(current - target, maxSpeed * smoothTime);
  const V step = (currentVelocity + change * omega) * deltaTime;
  currentVelocity = (currentVelocity - step * omega) * fading;
  const V reached = (current - change) + (change + step) * fading;
  // The product is positive only when the new place lies beyond the target as seen from the start.
  // Written with `!`, the test also returns early on NaN.
  if (!(Dot(target - current, reached - target) > 0)) return reached;

  // Past the target: it stops there, with a speed of 0, or NaN when no time has passed.
  currentVelocity = (target - target) / deltaTime;
  return target;
}

template <class V, class T>
bool Vector3<V, T>::Equals(V other) const {
  const auto same = [](T a, T b) { return a == b || (a != a && b != b); };
  return same(x, other.x) && same(y, other.y) && same(z, other.z);
}

template <class V, class T>
std::int32_t Vector3<V, T>::GetHashCode() const {
  return HashOf(x) ^ HashOf(y) << 2 ^ HashOf(z) >> 2;
}

template <class V, class T>
std::string Vector3<V, T>::ToString(std::string_view format) const {
  int decimals = 2;
  const char* end = format.data() + format.size();
  const bool fixed = !format.empty() && (format[0] | 32) == 'f';
  // "F" alone keeps 2 decimals and "F4" sets 4; "F4x" throws, because the digits must run to the
  // end.
  if (!fixed || (format.size() > 1 && std::from_chars(format.data() + 1, end, decimals).ptr != end))
    throw std::invalid_argument("not a format of numbers: " + std::string(format));
  return fmt::format("({:.{}f}, {:.{}f}, {:.{}f})", x, decimals, y, decimals, z, decimals);
}

template struct Vector2<QNVector2d, double>;
template struct Vector2<QNVector2f, float>;
template struct Vector3<QNVector3d, double>;
template struct Vector3<QNVector3f, float>;

DESCRIBE(QNVector2d) { FIELDS(x, y); }
DESCRIBE(QNVector2f) { FIELDS(x, y); }
DESCRIBE(QNVector3d) { FIELDS(x, y, z); }
DESCRIBE(QNVector3f) { FIELDS(x, y, z); }
DESCRIBE(QNAABB2d) { FIELDS(Max, Min); }

}  // namespace TolvekCore
