/*
 * Supplies damping that doesn't depend on the frame rate, and the yaw and pitch that turn a camera
 * towards a target. Damping divides an offset by an exponential of the elapsed time, so two half
 * steps shrink it as much as one whole step. Rotations are damped as the three angles of their
 * difference. The functions share no state.
 */
#include "presentation/rig/rig_math.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace TolvekAmbrel::Graphic::Utility {

using namespace platform;

namespace Damper {
namespace {

// The divisor by which a step shrinks an offset.
float Shrinking(float dampTime, float deltaTime) {
  constexpr float kLogResidual = 4.6051702f;  // ln(1 / kNegligibleResidual)
  if (dampTime <= 0) return std::numeric_limits<float>::infinity();
  // With a damping time of 1, half a second divides by 10: an offset of 10 has 1 left, and .1
  // after a full second. With a positive damping time a negative step covers nothing, so it
  // doesn't snap by itself.
  return deltaTime <= 0 ? 1 : std::exp(kLogResidual / dampTime * deltaTime);
}

}  // namespace

float Damp(float initial, float dampTime, float deltaTime) {
  return initial == 0 ? 0 : initial - initial / Shrinking(dampTime, deltaTime);
}

Vec3 Damp(Vec3 initial, float dampTime, float deltaTime) {
  const float shrinking = Shrinking(dampTime, deltaTime);
  return initial - Vec3{initial.x / shrinking, initial.y / shrinking, initial.z / shrinking};
}

Vec3 Damp(Vec3 initial, Vec3 dampTime, float deltaTime) {
  return {Damp(initial.x, dampTime.x, deltaTime), Damp(initial.y, dampTime.y, deltaTime),
          Damp(initial.z, dampTime.z, deltaTime)};
}

Quat DampRotation(Quat from, Quat to, Vec3 dampTime, float deltaTime) {
  if (dampTime == Vec3{}) return to;
  Vec3 angles = ToEuler(Inverse(from) * to);
  // Takes the short way round: 350 degrees is damped as -10.
  for (float* angle : {&angles.x, &angles.y, &angles.z})
    if (*angle > 180) *angle -= 360;
  return Normalized(from * FromEuler(Damp(angles, dampTime, deltaTime)));  // else errors add up over steps
}

float DecayConstant(float time, float residual) { return std::log(1 / residual) / time; }

float Decay(float initial, float decayConstant, float deltaTime) {
  // Gives what remains of the value, whereas Damp gives the part to cover.
  return initial / std::exp(decayConstant * deltaTime);
}

}  // namespace Damper

namespace AmbrelVectorExtensions {

float ClosestPointOnSegment(Vec3 p, Vec3 s0, Vec3 s1) {
  const Vec3 segment = s1 - s0;
  const float squared = Dot(segment, segment);
  return squared < Epsilon ? 0 : std::clamp(Dot(p - s0, segment) / squared, 0.f, 1.f);
}

float SignedAngle(Vec3 from, Vec3 to, Vec3 refNormal) {
  constexpr float kShortestSquared = 1e-10f;
  if (Dot(from, from) <= kShortestSquared || Dot(to, to) <= kShortestSquared) return 0;
  const float angle = Angle(from, to);
  // Exactly opposite vectors have a zero cross product and so no side; they count as 180, not
  // -180.
  return Dot(Cross(from, to), refNormal) < 0 ? -angle : angle;
}

}  // namespace AmbrelVectorExtensions

namespace AmbrelQuaternionExtensions {

using namespace AmbrelVectorExtensions;

Vec2 GetCameraRotationToTarget(Quat orient, Vec3 lookAtDir, Vec3 worldUp) {
  if (AlmostZero(lookAtDir)) return {};
  const Vec3 up = Inverse(orient) * (worldUp == Vec3{} ? kWorldUp : worldUp),
             dir = Inverse(orient) * lookAtDir;

  float yaw = 0;
  // A target right above or below has no heading: the yaw stays 0 and the pitch does all the work.
  if (const Vec3 wanted = ProjectOntoPlane(dir, up); !AlmostZero(wanted)) {
    Vec3 heading = ProjectOntoPlane(kWorldForward, up);
    if (AlmostZero(heading))  // it looks at a pole: its top or bottom edge tells the heading
      heading = ProjectOntoPlane(Dot(heading, up) > 0 ? -kWorldUp : kWorldUp, up);
    yaw = SignedAngle(heading, wanted, up);
  }
  const Quat yawed = AngleAxis(yaw, up);
  return {SignedAngle(yawed * kWorldForward, dir, yawed * kWorldRight), yaw};
}

Quat ApplyCameraRotation(Quat orient, Vec2 rot, Vec3 worldUp) {
  // Multiplying on the left turns about an axis of the world, and on the right, below, about the
  // camera's own right, which matches how GetCameraRotationToTarget measures the pair.
  if (rot.y != 0) orient = AngleAxis(rot.y, worldUp) * orient;
  return rot.x != 0 ? orient * AngleAxis(rot.x, kWorldRight) : orient;
}

}  // namespace AmbrelQuaternionExtensions

// The factor halves the angle and turns it into radians: 90 degrees gives tan 45 = 1.
float HalfHeight(float fieldOfView) { return float(std::tan(fieldOfView * std::numbers::pi / 360)); }
float FieldOfView(float halfHeight) { return float(std::atan(double(halfHeight)) * 360 / std::numbers::pi); }

}  // namespace TolvekAmbrel::Graphic::Utility

platform::Quat QuaternionExtends::Normalized(platform::Quat q) {
  const float length = std::sqrt(q.x * q.x + q.y * q.y + q.z * q.z + q.w * q.w);
  // The negated test also catches NaN. The zero result is not a rotation, so a caller has to check
  // for it.
  if (!(length > 1e-05f)) return {0, 0, 0, 0};
  return {q.x / length, q.y / length, q.z / length, q.w / length};
}
