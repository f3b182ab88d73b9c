/*
 * Overwrites the rig's raw position or orientation from a target on each step and keeps nothing
 * between steps; without a valid target the state stays as it was.
 */
#include "presentation/rig/stages/simple_stages.h"

#include "base/rotation.h"

namespace TolvekAmbrel::Graphic {

using namespace platform;

void HardLockToTarget::MutateCameraState(float) {
  if (IsValid()) extension()->RawPosition = FollowTarget()->Position();
}

void SameAsFollowObject::MutateCameraState(float) {
  if (IsValid()) extension()->RawOrientation = FollowTarget()->Rotation();
}

void HardLookAt::MutateCameraState(float) {
  if (!IsValid() || !extension()->HasLookAt()) return;
  VisualCameraExtension& rig = *extension();
  const Vec3 dir = rig.ReferenceLookAt - rig.CorrectedPosition();
  if (Length(dir) == 0) return;
  // Looking straight along the up vector makes the cross product zero and leaves the roll open, so
  // the shortest turn from the world's forward serves instead.
  const bool upTellsRoll = Length(Cross(Normalized(dir), rig.ReferenceUp)) > 0;
  rig.RawOrientation = upTellsRoll ? LookRotation(dir, rig.ReferenceUp) : FromToRotation(kWorldForward, dir);
}

DESCRIBE(HardLockToTarget, VisualCameraComponentBase) {}
DESCRIBE(SameAsFollowObject, VisualCameraComponentBase) {}
DESCRIBE(HardLookAt, VisualCameraComponentBase) {}

}  // namespace TolvekAmbrel::Graphic
