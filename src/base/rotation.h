// Directions and rotations: making one from the other, and interpolating. Angles are in degrees. Vectors
// without length never lead to NaN.
#pragma once

#include "base/vector.h"

namespace platform {

constexpr Vec3 kWorldRight{1, 0, 0}, kWorldUp{0, 1, 0}, kWorldForward{0, 0, 1};

inline float Dot(Quat a, Quat b) { return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w; }
Vec3 Normalized(Vec3 v);  // zero when it is shorter than 1e-5
Quat Normalized(Quat q);  // the identity for zero
float Angle(Vec3 a, Vec3 b);  // 0 to 180; 0 when one has no length
float Angle(Quat a, Quat b);  // of the shortest turn between them

// Turns z to `forward`, and y as near to `up` as it can. A zero `up` is the world's; a zero `forward` gives
// the identity.
Quat LookRotation(Vec3 forward, Vec3 up = kWorldUp);
Quat FromToRotation(Vec3 from, Vec3 to);  // the shortest; the identity when one is zero
Quat AngleAxis(float degrees, Vec3 axis);  // a zero axis is the world's up

// `t` is clamped to 0..1, except where the name says otherwise. Turns take the shorter arc.
Vec3 Lerp(Vec3 a, Vec3 b, float t);
Quat Nlerp(Quat a, Quat b, float t);
Quat Slerp(Quat a, Quat b, float t);
Quat SlerpUnclamped(Quat a, Quat b, float t);
Vec3 Slerp(Vec3 a, Vec3 b, float t);  // the direction turns evenly, and the length changes evenly

}  // namespace platform
