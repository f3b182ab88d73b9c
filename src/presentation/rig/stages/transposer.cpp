/*
 * Places the camera at an offset in a frame that follows the target with damping. Each step first
 * notes a change of target or a restart, then TrackTarget moves the remembered frame part of the
 * way, and MutateCameraState adds the turned offset and gives the rig the frame's up. The
 * remembered position and orientation are the damped ones, so a step continues from where the last
 * one ended. A negative step skips the damping and puts the frame on the target at once.
 */
#include "presentation/rig/stages/transposer.h"

#include <cmath>

#include "presentation/rig/rig_math.h"

namespace TolvekAmbrel::Graphic {

using namespace platform;
using namespace Utility;
using AmbrelVectorExtensions::AlmostZero;
using enum Transposer::BindingMode;

Vec3 Transposer::EffectiveOffset() const {
  // This mode's frame already looks from the camera to the target, so the sideways part is dropped
  // and the camera is kept behind: {3, 2, 5} becomes {0, 2, -5}.
  return FollowsSimply() ? Vec3{0, m_FollowOffset.y, -std::abs(m_FollowOffset.z)} : m_FollowOffset;
}

Vec3 Transposer::AngularDamping() const {
  switch (m_BindingMode) {
    case LockToTargetWithWorldUp:
      return {0, m_YawDamping, 0};
    case LockToTargetNoRoll:
      return {m_PitchDamping, m_YawDamping, 0};
    case LockToTarget:
      return {m_PitchDamping, m_YawDamping, m_RollDamping};
    default:
      return {};
  }
}

// The smallest turn that brings q's own up onto `up` is applied after q, so only the tilt is taken
// out.
Quat Transposer::Uppify(Quat q, Vec3 up) { return FromToRotation(q * kWorldUp, up) * q; }

Quat Transposer::GetReferenceOrientation(Vec3 worldUp) {
  const Ref<SceneObject> target = FollowTarget();
  if (!target) return {};
  switch (m_BindingMode) {
    case LockToTargetOnAssign:
      return m_targetOrientationOnAssign;
    case LockToTargetWithWorldUp:
      return Uppify(target->Rotation(), worldUp);
    case LockToTargetNoRoll:
      return LookRotation(target->Rotation() * kWorldForward, worldUp);
    case LockToTarget:
      return target->Rotation();
    case SimpleFollowWithWorldUp: {
      const Vec3 towards = target->Position() - extension()->RawPosition;
      return AlmostZero(towards) ? Quat{} : Uppify(LookRotation(towards, worldUp), worldUp);
    }
    default:
      return {};
  }
}

Vec3 Transposer::GeTargetCameraPosition(Vec3 worldUp) {
  return IsValid() ? FollowTarget()->Position() + GetReferenceOrientation(worldUp) * EffectiveOffset()
                   : Vec3{};
}

Vec3 Transposer::FrameUp() {
  return m_BindingMode == LockToTargetNoRoll ? extension()->UntiltedUp() : extension()->ReferenceUp;
}

void Transposer::MutateCameraState(float deltaTime) {
  // Runs before the validity check, so that losing the target is noted too and a target that comes
  // back has its orientation taken anew.
  InitPrevFrameStateInfo(deltaTime);
  if (!IsValid()) return;
  VisualCameraExtension& rig = *extension();
  const Vec3 offset = EffectiveOffset();
  const auto [position, orientation] = TrackTarget(deltaTime, FrameUp(), offset);
  rig.RawPosition = position + orientation * offset;
  rig.TiltUp(orientation * kWorldUp);
}

void Transposer::InitPrevFrameStateInfo(float deltaTime) {
  if (const Ref<SceneObject> target = FollowTarget(); target != m_previousTarget || deltaTime < 0) {
    m_previousTarget = target;
    m_targetOrientationOnAssign = target ? target->Rotation() : Quat{};
  }
  if (deltaTime < 0) {
    m_PreviousTargetPosition = object->Position();
    m_PreviousReferenceOrientation = GetReferenceOrientation(FrameUp());
  }
}

Transposer::Frame Transposer::TrackTarget(float deltaTime, Vec3 up, Vec3 desiredCameraOffset) {
  Quat orientation = GetReferenceOrientation(up);
  Vec3 way = FollowTarget()->Position() - m_PreviousTargetPosition;
  if (deltaTime >= 0) {
    orientation =
        Damper::DampRotation(m_PreviousReferenceOrientation, orientation, AngularDamping(), deltaTime);
    // The damping's z runs along the line between target and camera.
    const Quat axes = AlmostZero(desiredCameraOffset) ? extension()->RawOrientation
                                                      : LookRotation(orientation * desiredCameraOffset, up);
    // The way is turned into those axes, damped along each and turned back. If 3 of 4 units are
    // covered, the stored position stays 1 unit short and the next step's way includes it.
    way = axes * Damper::Damp(Inverse(axes) * way, Damping(), deltaTime);
  }
  m_PreviousReferenceOrientation = orientation;
  m_PreviousTargetPosition = m_PreviousTargetPosition + way;
  return {m_PreviousTargetPosition, orientation};
}

DESCRIBE_ENUM(Transposer::BindingMode, LockToTargetOnAssign, LockToTargetWithWorldUp, LockToTargetNoRoll,
              LockToTarget, WorldSpace, SimpleFollowWithWorldUp)
DESCRIBE(Transposer, VisualCameraComponentBase) {
  FIELDS(m_BindingMode, m_FollowOffset, m_XDamping, m_YDamping, m_ZDamping, m_PitchDamping, m_YawDamping,
         m_RollDamping);
}

}  // namespace TolvekAmbrel::Graphic
