// The aim that turns the camera until the look-at point shows at its place on the screen, as seen through the
// virtual camera's own lens. It keeps up with an orbiting body without damping.
#pragma once

#include "presentation/rig/stages/guided_stage.h"

namespace TolvekAmbrel::Graphic {

class Composer : public GuidedStage, public IVisualCameraAimComponent {
 public:
  Vec3 m_TrackedObjectOffset;  // in the target's own axes
  float m_HorizontalDamping = .5f, m_VerticalDamping = .5f;  // seconds

  bool IsValid() override { return Enabled() && LookAtTarget(); }
  void MutateCameraState(float deltaTime) override;
  virtual Vec3 GetLookAtPointAndSetTrackedPoint(Vec3 lookAt);  // with the offset, without the look ahead

  // From parts of the screen to parts of the angles that it spans, `fov` high and `fovH` wide.
  static Area ScreenToFOV(Area rScreen, float fov, float fovH, float aspect);
  // Pulls the rectangle in where it would ask for a view past the pole; whether it did.
  static bool ClampVerticalBounds(Area& r, Vec3 dir, Vec3 up, float fov);

 private:
  // The zones in parts of the angles, kept while what they follow from stays the same.
  struct View {
    Area softGuide, hardGuide;
    float fov = -1, aspect = 0;
    float fovH = 0;
    Area soft, hard;
  };
  void UpdateView(const platform::Camera& lens, float distance);
  platform::Quat LastView(const VisualCameraExtension& rig) const;
  void RotateToScreenBounds(Area screenRect, platform::Quat& rigOrientation, float fov, float fovH,
                            float deltaTime);

  View view_;
  Vec3 m_CameraPosPrevFrame, m_LookAtPrevFrame;
  platform::Vec2 m_ScreenOffsetPrevFrame;  // pitch and yaw from the view's axis to the point
  platform::Quat m_CameraOrientationPrevFrame;
};

}  // namespace TolvekAmbrel::Graphic
