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
  // Returns `lookAt` with the offset, but without the look ahead.
  virtual Vec3 GetLookAtPointAndSetTrackedPoint(Vec3 lookAt);

  // Converts fractions of the screen to fractions of the angles that it shows, `fov` high and `fovH` wide.
  static Area ScreenToFOV(Area rScreen, float fov, float fovH, float aspect);
  // Shrinks the rectangle where it would ask for a view past the pole; returns whether it did.
  static bool ClampVerticalBounds(Area& r, Vec3 dir, Vec3 up, float fov);

 private:
  // The zones as fractions of the angles, cached while zones and lens stay the same.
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
