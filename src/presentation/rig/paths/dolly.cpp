/*
 * Places a virtual camera or a cart on a path. The camera's path position is chosen, damped along
 * the path and turned into a pose, which is damped again across the path and in its angles. The
 * results are written to the rig and also remembered, since the next call damps from them. A
 * negative deltaTime skips the damping and starts afresh. The cart remembers only its position,
 * which it advances and confines to the path.
 */
#include "presentation/rig/paths/dolly.h"

#include <cmath>

#include "base/methods.h"
#include "platform/scene/time.h"
#include "presentation/rig/rig_math.h"

namespace TolvekAmbrel::Graphic {

using namespace platform;
using namespace Utility::Damper;

void TrackedDolly::MutateCameraState(float deltaTime) {
  const bool snaps = deltaTime < 0;
  // Comes before the validity test, so a snap refreshes these two even while there is no path.
  if (snaps) {
    m_PreviousPathPosition = m_PathPosition;
    m_PreviousCameraPosition = extension()->RawPosition;
  }
  if (!IsValid()) return;
  VisualCameraExtension& rig = *extension();
  // Overwrites m_PathPosition, so a value set by hand lasts only while there is no target or
  // m_Enabled is off.
  if (m_AutoDolly.m_Enabled && FollowTarget())
    m_PathPosition = PositionNearest(FollowTarget()->Position(), snaps) + m_AutoDolly.m_PositionOffset;
  m_PreviousPathPosition = snaps ? m_PathPosition : DampAlongPath(deltaTime);

  // The pose is taken at the damped position, not at the wanted one.
  const float at = m_Path->ToPathUnits(m_PreviousPathPosition, m_PositionUnits);
  const Quat axes = m_Path->EvaluateOrientation(at);
  Vec3 position = m_Path->EvaluatePosition(at) + axes * m_PathOffset;
  Quat orientation = GetTargetOrientationAtPathPoint(axes, rig.UntiltedUp());
  if (!snaps) {
    position = DampAcrossPath(position, axes * kWorldUp, deltaTime);
    orientation = DampRotation(m_PreviousOrientation, orientation, AngularDamping(), deltaTime);
  }
  rig.RawPosition = m_PreviousCameraPosition = position;
  rig.RawOrientation = m_PreviousOrientation = orientation;
  rig.TiltUp(orientation * kWorldUp);
}

float TrackedDolly::PositionNearest(Vec3 target, bool anywhere) const {
  constexpr float kFarthest = 1e6f;  // fits an int; fmax also drops NaN
  // Position 2.7 lies in segment 2; with a radius of 2 the search then covers 0 to 5 on a long
  // enough path.
  const float last = std::floor(m_Path->ToPathUnits(m_PreviousPathPosition, m_PositionUnits));
  const int segment = int(std::fmin(std::fmax(last, -kFarthest), kFarthest));
  // FindClosestPoint takes 0 as this one segment and a negative radius as everywhere, so the
  // setting's 0 has to become -1.
  const int radius = anywhere || m_AutoDolly.m_SearchRadius <= 0 ? -1 : m_AutoDolly.m_SearchRadius;
  return m_Path->FromPathUnits(
      m_Path->FindClosestPoint(target, segment, radius, m_AutoDolly.m_SearchResolution), m_PositionUnits);
}

// On a loop of 10, going from 9.5 to .5 is a gap of -9, more than half a lap, so `from` becomes
// -.5 and the camera goes 1 forward instead of 9 back. The result can lie outside the lap; the
// next call wraps it again.
float TrackedDolly::DampAlongPath(float deltaTime) const {
  float from = m_PreviousPathPosition, to = m_PathPosition;
  if (const float lap = m_Path->MaxUnit(m_PositionUnits); lap > 0) {
    from = m_Path->NormalizeUnit(from, m_PositionUnits);
    to = m_Path->NormalizeUnit(to, m_PositionUnits);
    if (m_Path->Looped() && std::abs(to - from) > lap / 2)
      from += to > from ? lap : -lap;  // the shorter way round
  }
  return from + Damp(to - from, m_ZDamping, deltaTime);
}

// Splits the way into its part along `up`, which must have length 1, and the rest: (3, 2, 0) with
// up (0, 1, 0) gives a rise of 2 and a rest of 3. The rest includes any gap along the path, so
// m_XDamping slows that too.
Vec3 TrackedDolly::DampAcrossPath(Vec3 wanted, Vec3 up, float deltaTime) const {
  const Vec3 way = wanted - m_PreviousCameraPosition, rise = up * Dot(way, up);
  return m_PreviousCameraPosition + Damp(way - rise, m_XDamping, deltaTime) +
         Damp(rise, m_YDamping, deltaTime);
}

Vec3 TrackedDolly::AngularDamping() const {
  if (m_CameraUp == CameraUpMode::Default) return {};
  const bool rolls = m_CameraUp == CameraUpMode::Path || m_CameraUp == CameraUpMode::FollowTarget;
  return {m_PitchDamping, m_YawDamping, rolls ? m_RollDamping : 0};
}

// Both follow modes fall through to the last line when there is no target, and then act like
// Default. `upright` keeps only the forward direction of a rotation and rebuilds it round `up`, so
// roll is lost.
Quat TrackedDolly::GetTargetOrientationAtPathPoint(Quat pathOrientation, Vec3 up) {
  const auto upright = [&](Quat turn) { return LookRotation(turn * kWorldForward, up); };
  const Ref<SceneObject> target = FollowTarget();
  if (m_CameraUp == CameraUpMode::Path) return pathOrientation;
  if (m_CameraUp == CameraUpMode::PathNoRoll) return upright(pathOrientation);
  if (m_CameraUp == CameraUpMode::FollowTarget && target) return target->Rotation();
  if (m_CameraUp == CameraUpMode::FollowTargetNoRoll && target) return upright(target->Rotation());
  return upright(object->Rotation());
}

// ---- the cart ----

void DollyCart::SetCartPosition(float distanceAlongPath) {
  if (!m_Path) return;
  // Stored after confining, so the position doesn't grow without end: at 103 on a path 100 long, a
  // loop goes on from 3 and an open path stays at 100.
  m_Position = m_Path->NormalizeUnit(distanceAlongPath, m_PositionUnits);
  object->SetPosition(m_Path->EvaluatePositionAtUnit(m_Position, m_PositionUnits));
  object->SetRotation(m_Path->EvaluateOrientationAtUnit(m_Position, m_PositionUnits));
}

// Both the frame and the fixed step call this; the test lets one of them through, or the cart
// would advance twice.
void DollyCart::RollIn(UpdateMethod now) {
  if (m_UpdateMethod == now) SetCartPosition(m_Position += m_Speed * Time::Delta());
}

DESCRIBE_ENUM(TrackedDolly::CameraUpMode, Default, Path, PathNoRoll, FollowTarget, FollowTargetNoRoll)
DESCRIBE(TrackedDolly::AutoDolly) {
  FIELDS(m_Enabled, m_PositionOffset, m_SearchRadius, m_SearchResolution);
  CONSTRUCTORS((), (bool, float, int, int));
}
DESCRIBE(TrackedDolly, VisualCameraComponentBase) {
  FIELDS(m_Path, m_PathPosition, m_PositionUnits, m_PathOffset, m_XDamping, m_YDamping, m_ZDamping,
         m_CameraUp, m_PitchDamping, m_YawDamping, m_RollDamping, m_AutoDolly);
}
DESCRIBE_ENUM(DollyCart::UpdateMethod, Update, FixedUpdate)
DESCRIBE(DollyCart, Component) {
  FIELDS(m_Path, m_UpdateMethod, m_PositionUnits, m_Speed, m_Position);
  METHODS(SetCartPosition);
}

}  // namespace TolvekAmbrel::Graphic
