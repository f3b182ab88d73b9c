// Base of the stages that hold a target at a place on the screen: Composer by turning the camera,
// FramingTransposer by moving it. In the dead zone round that place the target moves freely; in the soft zone
// the camera follows with damping; beyond it, at once. All is in fractions of the screen, from its top left.
#pragma once

#include "platform/gpu/shapes.h"
#include "presentation/rig/position_predictor.h"
#include "presentation/rig/rig.h"

namespace TolvekAmbrel::Graphic {

class GuidedStage : public VisualCameraComponentBase {
 public:
  using Vec3 = platform::Vec3;
  using Area = platform::Area;

  platform::Delegate<void()> OnGUICallback;  // for tools
  float m_LookaheadTime = 0;  // seconds: it frames where the target will be by then
  float m_LookaheadSmoothing = Utility::PositionPredictor::kSmoothingDefault;
  float m_ScreenX = .5f, m_ScreenY = .5f;
  float m_DeadZoneWidth = .1f, m_DeadZoneHeight = .1f;
  float m_SoftZoneWidth = .8f, m_SoftZoneHeight = .8f;
  // -0.5 to 0.5: shifts the soft zone by a fraction of its room round the dead zone.
  float m_BiasX = 0, m_BiasY = 0;

  Area SoftGuideRect() const;  // the dead zone; beyond, the camera follows softly
  Area HardGuideRect() const;  // the soft zone
  void SetSoftGuideRect(Area rect);  // the soft zone grows to hold the dead zone
  void SetHardGuideRect(Area rect);  // the dead zone shrinks to fit
  Vec3 TrackedPoint() const { return trackedPoint_; }  // of the last step, with the look ahead

 protected:
  void Track(Vec3 point);  // call it once a step
  static Area CenterOf(Area rect) { return platform::AreaBetween(rect.Center(), rect.Center()); }

  Utility::PositionPredictor m_Predictor;

 private:
  Vec3 trackedPoint_;
};

}  // namespace TolvekAmbrel::Graphic
