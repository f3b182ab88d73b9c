/*
 * Makes quaternions from angles, axes and directions, and blends between them. Directions are
 * normalised before use; one that is too short becomes zero, and callers test for that before they
 * build on it. Turns between two directions go through Angle, AxisBetween and AngleAxis, while
 * LookRotation builds three perpendicular axes for FromAxes.
 */
#include "base/rotation.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace platform {
namespace {

constexpr float kRadians = std::numbers::pi_v<float> / 180;
constexpr float kShortest = 1e-5f;

Quat Mixed(Quat a, float ofA, Quat b, float ofB) {
  return {a.x * ofA + b.x * ofB, a.y * ofA + b.y * ofB, a.z * ofA + b.z * ofB, a.w * ofA + b.w * ofB};
}

// The axis about which one unit vector turns into the other. Between opposites any perpendicular serves; an
// upright one is preferred.
Vec3 AxisBetween(Vec3 from, Vec3 to) {
  // Parallel vectors have no cross product. World up less its part along `from` is then
  // perpendicular to `from`, unless that is vertical: this leaves zero too, and the right axis
  // serves.
  for (const Vec3 axis : {Cross(from, to), kWorldUp - from * from.y})
    if (const Vec3 unit = Normalized(axis); unit != Vec3{}) return unit;
  return kWorldRight;
}

Quat FromAxes(Vec3 x, Vec3 y, Vec3 z) {  // starts from its largest component, which keeps it exact
  // Each case lists the quaternion multiplied by four times one of its components: here 1 + trace
  // is 4ww and y.z - z.y is 4xw. Normalizing removes that factor, which is why it must not be near
  // zero. The axes must be perpendicular and of length one.
  if (const float trace = x.x + y.y + z.z; trace > 0)
    return Normalized(Quat{y.z - z.y, z.x - x.z, x.y - y.x, 1 + trace});
  if (x.x >= y.y && x.x >= z.z) return Normalized(Quat{1 + x.x - y.y - z.z, x.y + y.x, x.z + z.x, y.z - z.y});
  if (y.y > z.z) return Normalized(Quat{x.y + y.x, 1 + y.y - x.x - z.z, y.z + z.y, z.x - x.z});
  return Normalized(Quat{x.z + z.x, y.z + z.y, 1 + z.z - x.x - y.y, x.y - y.x});
}

}  // namespace

Vec3 Normalized(Vec3 v) {
  const float length = Length(v);
  return length > kShortest ? Vec3{v.x / length, v.y / length, v.z / length} : Vec3{};
}

Quat Normalized(Quat q) {
  const float length = std::sqrt(Dot(q, q));
  return length > 0 ? Quat{q.x / length, q.y / length, q.z / length, q.w / length} : Quat{};
}

float Angle(Vec3 a, Vec3 b) {
  // Both values grow with the product of the lengths, which cancels in atan2, so the vectors need
  // not be normalised. Unlike acos, this stays precise near 0 and 180 degrees.
  const float sine = Length(Cross(a, b)), cosine = Dot(a, b);
  return sine == 0 && cosine == 0 ? 0 : std::atan2(sine, cosine) / kRadians;
}

float Angle(Quat a, Quat b) {
  const Quat between = Inverse(a) * b;
  // A quaternion and its negative are the same rotation, so the sign of w is dropped: a turn of
  // 350 degrees counts as 10.
  return 2 * std::atan2(Length({between.x, between.y, between.z}), std::abs(between.w)) / kRadians;
}

Quat LookRotation(Vec3 forward, Vec3 up) {
  const Vec3 z = Normalized(forward);
  if (z == Vec3{}) return {};
  up = Normalized(up);
  const Vec3 x = Normalized(Cross(up == Vec3{} ? kWorldUp : up, z));
  // When `up` is parallel to `forward` there is no sideways axis, and the shortest turn to
  // `forward` is used.
  return x == Vec3{} ? FromToRotation(kWorldForward, z) : FromAxes(x, Cross(z, x), z);
}

Quat FromToRotation(Vec3 from, Vec3 to) {
  from = Normalized(from);
  to = Normalized(to);
  if (from == Vec3{} || to == Vec3{}) return {};
  return AngleAxis(Angle(from, to), AxisBetween(from, to));
}

Quat AngleAxis(float degrees, Vec3 axis) {
  axis = Normalized(axis);
  const float half = degrees * kRadians / 2;
  const Vec3 part = (axis == Vec3{} ? kWorldUp : axis) * std::sin(half);
  return {part.x, part.y, part.z, std::cos(half)};
}

Vec3 Lerp(Vec3 a, Vec3 b, float t) { return a + (b - a) * std::clamp(t, 0.f, 1.f); }

Quat Nlerp(Quat a, Quat b, float t) {
  t = std::clamp(t, 0.f, 1.f);
  // A negative dot product means that b lies on the longer arc; its negative is the same rotation
  // on the shorter one.
  return Normalized(Mixed(a, 1 - t, b, Dot(a, b) < 0 ? -t : t));
}

Quat Slerp(Quat a, Quat b, float t) { return SlerpUnclamped(a, b, std::clamp(t, 0.f, 1.f)); }

Quat SlerpUnclamped(Quat a, Quat b, float t) {
  const float cosine = Dot(a, b), side = cosine < 0 ? -1 : 1;
  // At an arc of 0 both sine weights below would be 0 and the result the identity, and a cosine
  // rounded above 1 would make acos give NaN. So close together, a straight mix serves.
  if (cosine * side > .9999f) return Normalized(Mixed(a, 1 - t, b, side * t));
  const float arc = std::acos(cosine * side);
  // The usual division by the sine of the arc is left to Normalized.
  return Normalized(Mixed(a, std::sin((1 - t) * arc), b, side * std::sin(t * arc)));
}

Vec3 Slerp(Vec3 a, Vec3 b, float t) {
  const Vec3 from = Normalized(a), to = Normalized(b);
  if (from == Vec3{} || to == Vec3{}) return Lerp(a, b, t);
  t = std::clamp(t, 0.f, 1.f);
  // Direction and length change apart: halfway from (2, 0, 0) to (0, 4, 0) the result points 45
  // degrees up and is 3 long.
  return AngleAxis(Angle(from, to) * t, AxisBetween(from, to)) * from * std::lerp(Length(a), Length(b), t);
}

}  // namespace platform
