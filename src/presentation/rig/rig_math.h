// The arithmetic that the stages of a camera rig share: the law of damping, and angles as a camera sees them.
// Angles are in degrees.
#pragma once

#include <limits>

#include "base/rotation.h"

namespace TolvekAmbrel::Graphic::Utility {

using platform::Quat;
using platform::Vec2;
using platform::Vec3;

namespace Damper {

constexpr float Epsilon = std::numeric_limits<float>::denorm_min();
constexpr float kNegligibleResidual = .01f;  // what is left of an offset after its damping time

// Returns how much of the offset `initial` to cover in this step, whatever the frame rate; all of it if
// `dampTime` is 0.
float Damp(float initial, float dampTime, float deltaTime);
Vec3 Damp(Vec3 initial, float dampTime, float deltaTime);
Vec3 Damp(Vec3 initial, Vec3 dampTime, float deltaTime);
// Where a step takes `from` on its way to `to`, with damping times for pitch, yaw and roll.
Quat DampRotation(Quat from, Quat to, Vec3 dampTime, float deltaTime);

float DecayConstant(float time, float residual);
float Decay(float initial, float decayConstant, float deltaTime);

}  // namespace Damper

namespace AmbrelVectorExtensions {

constexpr float Epsilon = .0001f;

inline bool AlmostZero(Vec3 v) { return Dot(v, v) < Epsilon * Epsilon; }
inline Vec3 ProjectOntoPlane(Vec3 v, Vec3 planeNormal) { return v - planeNormal * Dot(v, planeNormal); }
float ClosestPointOnSegment(Vec3 p, Vec3 s0, Vec3 s1);  // 0 at s0, 1 at s1
float SignedAngle(Vec3 from, Vec3 to, Vec3 refNormal);

}  // namespace AmbrelVectorExtensions

// A camera's turn is a pair: x pitches it down about its own right, then y yaws it about `worldUp`. A zero
// `worldUp` is the world's.
namespace AmbrelQuaternionExtensions {

Vec2 GetCameraRotationToTarget(Quat orient, Vec3 lookAtDir, Vec3 worldUp);
Quat ApplyCameraRotation(Quat orient, Vec2 rot, Vec3 worldUp);

}  // namespace AmbrelQuaternionExtensions

// Half the height that a field of view shows at distance 1, and the inverse.
float HalfHeight(float fieldOfView);
float FieldOfView(float halfHeight);

// How far `value` lies below `least` (negative) or above `most`; 0 between them.
inline float Excess(float value, float least, float most) {
  return value < least ? value - least : value > most ? value - most : 0;
}

}  // namespace TolvekAmbrel::Graphic::Utility

namespace QuaternionExtends {
platform::Quat Normalized(platform::Quat q);  // all zero when `q` has next to no length
}
