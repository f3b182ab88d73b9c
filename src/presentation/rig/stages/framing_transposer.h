// The body that moves the camera, without turning it, until the follow target shows at its place on the
// screen and at its distance. Following a target group, it also dollies and zooms until the group fills its
// part of the screen. It reads and writes the main camera's lens; only without a graphics manager, the
// virtual camera's. It rests while the rig has a look-at target.
#pragma once

#include "presentation/rig/stages/guided_stage.h"
#include "presentation/rig/target_group.h"

namespace TolvekAmbrel::Graphic {

class FramingTransposer : public GuidedStage, public IVisualCameraBodyComponent {
 public:
  enum class FramingMode : int { Horizontal, Vertical, HorizontalAndVertical, None };
  enum class AdjustmentMode : int { ZoomOnly, DollyOnly, DollyThenZoom };
  static constexpr float kMinimumCameraDistance = .01f;

  float m_XDamping = 1, m_YDamping = 1, m_ZDamping = 1;  // seconds, along the camera's axes
  float m_CameraDistance = 10;
  float m_DeadZoneDepth = 0;
  bool m_UnlimitedSoftZone = false;

  // Only for target groups.
  FramingMode m_GroupFramingMode = FramingMode::HorizontalAndVertical;
  AdjustmentMode m_AdjustmentMode = AdjustmentMode::DollyThenZoom;
  float m_GroupFramingSize = .8f;
  float m_MaxDollyIn = 5000, m_MaxDollyOut = 5000;
  float m_MinimumDistance = 1, m_MaximumDistance = 5000;
  float m_MinimumFOV = 3, m_MaximumFOV = 60;
  float m_MinimumOrthoSize = 1, m_MaximumOrthoSize = 100;

  // For inspection: the group as last framed, and the frame in which it was measured.
  platform::Box m_LastBounds{{}, {}};
  platform::Matrix m_lastBoundsMatrix{{}, {}, {}, {}};

  platform::Ref<VCETargetGroup> TargetGroup();  // of the follow target; may be null

  bool IsValid() override { return Enabled() && FollowTarget() && !LookAtTarget(); }
  void MutateCameraState(float deltaTime) override;

  // Converts fractions of the screen to units in a plane of which `orthoSize` units show above and below the
  // centre.
  static Area ScreenToOrtho(Area rScreen, float orthoSize, float aspect);
  static Vec3 OrthoOffsetToScreenBounds(Vec3 targetPos2D, Area screenRect);  // the move that brings it inside
  float GetTargetHeight(const platform::Box& bounds);  // the height of a view that frames `bounds`

  void OnCreate() override { OnAnimated(); }
  void OnAnimated() override;

 private:
  platform::Camera& Lens();
  float DepthMove(float targetZ, float deltaTime);
  float AdjustCameraDepthAndLensForGroupFraming(VCETargetGroup& group, float targetZ, float deltaTime);
  Vec3 Move(Vec3 target, float depthMove, float deltaTime);

  Vec3 m_PreviousCameraPosition;
  float m_prevTargetHeight = 0;
};

}  // namespace TolvekAmbrel::Graphic
