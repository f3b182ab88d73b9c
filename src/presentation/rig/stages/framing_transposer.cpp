#include "presentation/rig/stages/framing_transposer.h"

#include <algorithm>

#include "application/application.h"
#include "core/math.h"
#include "presentation/graphics/graphics_manager.h"
#include "presentation/rig/rig_math.h"

namespace TolvekAmbrel::Graphic {

using namespace platform;
using namespace Utility;

using TolvekCore::QNMath::Clamp;  // unlike std::clamp, allows crossed limits

Ref<VCETargetGroup> FramingTransposer::TargetGroup() {
  return FollowTarget() ? FollowTarget()->Get<VCETargetGroup>() : nullptr;
}

Camera& FramingTransposer::Lens() {
  if (App::QNApplication::Exists()) {
    const auto manager = App::QNApplication::Instance()->GetManager<Graphics::GraphicsManager>();
    if (manager && manager->MainCamera()) return *manager->MainCamera();
  }
  return *extension()->Lens();
}

void FramingTransposer::MutateCameraState(float deltaTime) {
  if (deltaTime < 0) {
    m_Predictor.Reset();
    m_PreviousCameraPosition =
        extension()->RawPosition - extension()->RawOrientation * kWorldForward * m_CameraDistance;
  }
  if (!IsValid()) return;
  VisualCameraExtension& rig = *extension();
  rig.ReferenceLookAt = FollowTarget()->Position();
  Track(rig.ReferenceLookAt);

  const Vec3 target = Inverse(rig.RawOrientation) * (TrackedPoint() - m_PreviousCameraPosition);
  const Vec3 move = Move(target, DepthMove(target.z, deltaTime), deltaTime);
  rig.RawPosition = m_PreviousCameraPosition = m_PreviousCameraPosition + rig.RawOrientation * move;
}

float FramingTransposer::DepthMove(float targetZ, float deltaTime) {
  const float near = std::max(kMinimumCameraDistance, m_CameraDistance - m_DeadZoneDepth / 2);
  const float move = Excess(targetZ, near, std::max(near, m_CameraDistance + m_DeadZoneDepth / 2));
  const Ref<VCETargetGroup> group = TargetGroup();
  if (!group || m_GroupFramingMode == FramingMode::None) return move;
  return move + AdjustCameraDepthAndLensForGroupFraming(*group, targetZ - move, deltaTime);
}

// This step's move in the camera's axes. The zones are measured as they will be once the depth is right.
Vec3 FramingTransposer::Move(Vec3 target, float depthMove, float deltaTime) {
  const Camera& lens = Lens();
  const float size =
      lens.orthographic ? lens.orthographicSize : HalfHeight(lens.fieldOfView) * (target.z - depthMove);
  const auto moveInto = [&](Area zone) {
    return OrthoOffsetToScreenBounds(target, ScreenToOrtho(zone, size, lens.Aspect()));
  };
  if (deltaTime < 0) return moveInto(CenterOf(SoftGuideRect())) + Vec3{0, 0, depthMove};

  const Vec3 whole = moveInto(SoftGuideRect()) + Vec3{0, 0, depthMove};
  Vec3 atOnce;
  if (!m_UnlimitedSoftZone) {
    const Vec3 needed = moveInto(HardGuideRect());
    const auto part = [](float some, float all) { return all != 0 ? some / all : 0; };
    atOnce = whole * std::max(part(needed.x, whole.x), part(needed.y, whole.y));
  }
  return atOnce + Damper::Damp(whole - atOnce, {m_XDamping, m_YDamping, m_ZDamping}, deltaTime);
}

Area FramingTransposer::ScreenToOrtho(Area rScreen, float orthoSize, float aspect) {
  const Vec2 seen{2 * orthoSize * aspect, 2 * orthoSize};
  return AreaBetween(seen * Vec2{rScreen.x - .5f, .5f - rScreen.MaxY()},
                     seen * Vec2{rScreen.MaxX() - .5f, .5f - rScreen.y});
}

Vec3 FramingTransposer::OrthoOffsetToScreenBounds(Vec3 targetPos2D, Area screenRect) {
  return {Excess(targetPos2D.x, screenRect.x, screenRect.MaxX()),
          Excess(targetPos2D.y, screenRect.y, screenRect.MaxY()), 0};
}

// ---- groups ----

float FramingTransposer::GetTargetHeight(const Box& bounds) {
  const float filled = std::max(1e-6f, m_GroupFramingSize);  // an endless height could not be damped
  const float forWidth = bounds.Size().x / (filled * Lens().Aspect()), forHeight = bounds.Size().y / filled;
  if (m_GroupFramingMode == FramingMode::Horizontal) return forWidth;
  return m_GroupFramingMode == FramingMode::Vertical ? forHeight : std::max(forWidth, forHeight);
}

// Returns how much farther to move towards the group.
float FramingTransposer::AdjustCameraDepthAndLensForGroupFraming(VCETargetGroup& group, float targetZ,
                                                                 float deltaTime) {
  const Box box = group.BoundingBox();
  const Quat view = extension()->RawOrientation;
  m_lastBoundsMatrix =
      Placed({}, box.Center() - view * kWorldForward * (Length(box.Size()) / 2), view, {1, 1, 1});
  m_LastBounds = group.GetViewSpaceBoundingBox(m_lastBoundsMatrix);
  const float halfDepth = m_LastBounds.Size().z / 2;

  float height = GetTargetHeight(m_LastBounds);
  if (deltaTime >= 0)
    height = m_prevTargetHeight + Damper::Damp(height - m_prevTargetHeight, m_ZDamping, deltaTime);
  m_prevTargetHeight = height;

  Camera& lens = Lens();
  float distance = targetZ;
  if (!lens.orthographic && m_AdjustmentMode != AdjustmentMode::ZoomOnly) {
    distance = height / (2 * HalfHeight(lens.fieldOfView)) + halfDepth;
    distance = Clamp(distance, targetZ - m_MaxDollyIn, targetZ + m_MaxDollyOut);
    distance = Clamp(distance, m_MinimumDistance, m_MaximumDistance);
  }
  if (lens.orthographic || m_AdjustmentMode != AdjustmentMode::DollyOnly) {
    const float front = distance - halfDepth;
    lens.fieldOfView = Clamp(front > 0 ? FieldOfView(height / (2 * front)) : 179, m_MinimumFOV, m_MaximumFOV);
    lens.orthographicSize = Clamp(height / 2, m_MinimumOrthoSize, m_MaximumOrthoSize);
  }
  return targetZ - distance;
}

void FramingTransposer::OnAnimated() {
  const auto atLeast = [](float& setting, float least) { setting = std::max(least, setting); };
  atLeast(m_CameraDistance, kMinimumCameraDistance);
  atLeast(m_DeadZoneDepth, 0);
  atLeast(m_GroupFramingSize, Epsilon);
  atLeast(m_MaxDollyIn, 0);
  atLeast(m_MaxDollyOut, 0);
  atLeast(m_MinimumDistance, 0);
  atLeast(m_MaximumDistance, m_MinimumDistance);
  atLeast(m_MinimumFOV, 1);
  m_MaximumFOV = Clamp(m_MaximumFOV, m_MinimumFOV, 179);
  atLeast(m_MinimumOrthoSize, .01f);
  atLeast(m_MaximumOrthoSize, m_MinimumOrthoSize);
}

DESCRIBE_ENUM(FramingTransposer::FramingMode, Horizontal, Vertical, HorizontalAndVertical, None)
DESCRIBE_ENUM(FramingTransposer::AdjustmentMode, ZoomOnly, DollyOnly, DollyThenZoom)
DESCRIBE(FramingTransposer, GuidedStage) {
  FIELDS(m_XDamping, m_YDamping, m_ZDamping, m_CameraDistance, m_DeadZoneDepth, m_UnlimitedSoftZone,
         m_GroupFramingMode, m_AdjustmentMode, m_GroupFramingSize, m_MaxDollyIn, m_MaxDollyOut,
         m_MinimumDistance, m_MaximumDistance, m_MinimumFOV, m_MaximumFOV, m_MinimumOrthoSize,
         m_MaximumOrthoSize);
}

}  // namespace TolvekAmbrel::Graphic
