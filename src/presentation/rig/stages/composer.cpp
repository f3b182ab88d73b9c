#include "presentation/rig/stages/composer.h"

#include <algorithm>
#include <cmath>

#include "presentation/rig/rig_math.h"

namespace TolvekAmbrel::Graphic {

using namespace platform;
using namespace Utility;
using namespace Utility::AmbrelQuaternionExtensions;

void Composer::MutateCameraState(float deltaTime) {
  if (deltaTime < 0) m_Predictor.Reset();
  if (!IsValid() || !extension()->HasLookAt()) return;
  VisualCameraExtension& rig = *extension();
  rig.ReferenceLookAt = GetLookAtPointAndSetTrackedPoint(rig.ReferenceLookAt);
  const Vec3 towards = TrackedPoint() - rig.CorrectedPosition();
  const float distance = Length(towards);
  if (distance == 0) {
    if (deltaTime >= 0) rig.RawOrientation = m_CameraOrientationPrevFrame;
    return;
  }

  UpdateView(*rig.Lens(), distance);
  Quat orientation = deltaTime < 0 ? rig.RawOrientation : LastView(rig);
  RotateToScreenBounds(deltaTime < 0 ? CenterOf(view_.soft) : view_.hard, orientation, view_.fov, view_.fovH,
                       -1);
  if (deltaTime >= 0) RotateToScreenBounds(view_.soft, orientation, view_.fov, view_.fovH, deltaTime);

  m_CameraPosPrevFrame = rig.CorrectedPosition();
  m_LookAtPrevFrame = TrackedPoint();
  rig.RawOrientation = m_CameraOrientationPrevFrame = QuaternionExtends::Normalized(orientation);
  m_ScreenOffsetPrevFrame = GetCameraRotationToTarget(rig.RawOrientation, towards, rig.ReferenceUp);
}

Vec3 Composer::GetLookAtPointAndSetTrackedPoint(Vec3 lookAt) {
  if (const Ref<SceneObject> target = LookAtTarget())
    lookAt = lookAt + target->Rotation() * m_TrackedObjectOffset;
  Track(lookAt);
  return lookAt;
}

// The last step's rotation, adapted to the present up and to an orbit of the body.
Quat Composer::LastView(const VisualCameraExtension& rig) const {
  const Vec3 towards = m_LookAtPrevFrame - (m_CameraPosPrevFrame + rig.PositionDampingBypass);
  if (AmbrelVectorExtensions::AlmostZero(towards))
    return LookRotation(m_CameraOrientationPrevFrame * kWorldForward, rig.ReferenceUp);
  return ApplyCameraRotation(LookRotation(towards, rig.ReferenceUp), m_ScreenOffsetPrevFrame * -1,
                             rig.ReferenceUp);
}

void Composer::UpdateView(const Camera& lens, float distance) {
  const float fov = lens.orthographic ? FieldOfView(lens.orthographicSize / distance) : lens.fieldOfView;
  const float aspect = lens.Aspect();
  const Area soft = SoftGuideRect(), hard = HardGuideRect();
  if (fov == view_.fov && aspect == view_.aspect && soft == view_.softGuide && hard == view_.hardGuide)
    return;
  const float fovH = FieldOfView(HalfHeight(fov) * aspect);
  view_ = {soft,
           hard,
           fov,
           aspect,
           fovH,
           ScreenToFOV(soft, fov, fovH, aspect),
           ScreenToFOV(hard, fov, fovH, aspect)};
}

Area Composer::ScreenToFOV(Area rScreen, float fov, float fovH, float aspect) {
  const float half = HalfHeight(fov);
  const auto corner = [&](Vec2 screen) {
    return Vec2{.5f + FieldOfView((2 * screen.x - 1) * half * aspect) / (2 * fovH),
                .5f + FieldOfView((2 * screen.y - 1) * half) / (2 * fov)};
  };
  return AreaBetween(corner(rScreen.Min()), corner(rScreen.Max()));
}

void Composer::RotateToScreenBounds(Area screenRect, Quat& rigOrientation, float fov, float fovH,
                                    float deltaTime) {
  const VisualCameraExtension& rig = *extension();
  const Vec3 towards = TrackedPoint() - rig.CorrectedPosition();
  const Vec2 whole = GetCameraRotationToTarget(rigOrientation, towards, rig.ReferenceUp);
  ClampVerticalBounds(screenRect, towards, rig.ReferenceUp == Vec3{} ? kWorldUp : rig.ReferenceUp, fov);
  Vec2 turn{Excess(whole.x, (screenRect.y - .5f) * fov, (screenRect.MaxY() - .5f) * fov),
            Excess(whole.y, (screenRect.x - .5f) * fovH, (screenRect.MaxX() - .5f) * fovH)};
  if (deltaTime >= 0)
    turn = {Damper::Damp(turn.x, m_VerticalDamping, deltaTime),
            Damper::Damp(turn.y, m_HorizontalDamping, deltaTime)};
  rigOrientation = ApplyCameraRotation(rigOrientation, turn, rig.ReferenceUp);
}

bool Composer::ClampVerticalBounds(Area& r, Vec3 dir, Vec3 up, float fov) {
  const float angle = Angle(dir, up), half = fov / 2 + 1;
  float top = r.y, bottom = r.MaxY();
  if (angle < half) {
    const float lowest = 1 - (half - angle) / fov;
    if (bottom <= lowest) return false;
    top = std::min(top, bottom = lowest);
  } else if (angle > 180 - half) {
    const float highest = (angle - (180 - half)) / fov;
    if (top >= highest) return false;
    bottom = std::max(bottom, top = highest);
  } else {
    return false;
  }
  r.y = top;
  r.height = bottom - top;
  return true;
}

DESCRIBE(Composer, GuidedStage) { FIELDS(m_TrackedObjectOffset, m_HorizontalDamping, m_VerticalDamping); }

}  // namespace TolvekAmbrel::Graphic
