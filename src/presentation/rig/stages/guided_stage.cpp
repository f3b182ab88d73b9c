#include "presentation/rig/stages/guided_stage.h"

#include <algorithm>

#include "base/methods.h"

namespace TolvekAmbrel::Graphic {

using namespace platform;

Area GuidedStage::SoftGuideRect() const {
  return {m_ScreenX - m_DeadZoneWidth / 2, m_ScreenY - m_DeadZoneHeight / 2, m_DeadZoneWidth,
          m_DeadZoneHeight};
}

Area GuidedStage::HardGuideRect() const {
  return {m_ScreenX - m_SoftZoneWidth / 2 + m_BiasX * (m_SoftZoneWidth - m_DeadZoneWidth),
          m_ScreenY - m_SoftZoneHeight / 2 + m_BiasY * (m_SoftZoneHeight - m_DeadZoneHeight), m_SoftZoneWidth,
          m_SoftZoneHeight};
}

void GuidedStage::SetSoftGuideRect(Area rect) {
  m_DeadZoneWidth = std::clamp(rect.width, 0.f, 1.f);
  m_DeadZoneHeight = std::clamp(rect.height, 0.f, 1.f);
  m_ScreenX = std::clamp(rect.x + m_DeadZoneWidth / 2, 0.f, 1.f);
  m_ScreenY = std::clamp(rect.y + m_DeadZoneHeight / 2, 0.f, 1.f);
  m_SoftZoneWidth = std::max(m_SoftZoneWidth, m_DeadZoneWidth);
  m_SoftZoneHeight = std::max(m_SoftZoneHeight, m_DeadZoneHeight);
}

void GuidedStage::SetHardGuideRect(Area rect) {
  m_SoftZoneWidth = std::clamp(rect.width, 0.f, 2.f);
  m_SoftZoneHeight = std::clamp(rect.height, 0.f, 2.f);
  m_DeadZoneWidth = std::min(m_DeadZoneWidth, m_SoftZoneWidth);
  m_DeadZoneHeight = std::min(m_DeadZoneHeight, m_SoftZoneHeight);
  const auto bias = [](float shift, float room) {
    return room > 0 ? std::clamp(shift / room, -.5f, .5f) : 0;
  };
  m_BiasX = bias(rect.Center().x - m_ScreenX, m_SoftZoneWidth - m_DeadZoneWidth);
  m_BiasY = bias(rect.Center().y - m_ScreenY, m_SoftZoneHeight - m_DeadZoneHeight);
}

void GuidedStage::Track(Vec3 point) {
  m_Predictor.SetSmoothing(m_LookaheadSmoothing);
  m_Predictor.AddPosition(point);
  trackedPoint_ = m_LookaheadTime > 0 ? m_Predictor.PredictPosition(m_LookaheadTime) : point;
}

DESCRIBE(GuidedStage, VisualCameraComponentBase) {
  FIELDS(m_LookaheadTime, m_LookaheadSmoothing, m_ScreenX, m_ScreenY, m_DeadZoneWidth, m_DeadZoneHeight,
         m_SoftZoneWidth, m_SoftZoneHeight, m_BiasX, m_BiasY);
  RANGE(m_LookaheadSmoothing, 0, 1000);
  LOCALS(OnGUICallback);
  PROPERTY(SoftGuideRect, SoftGuideRect, SetSoftGuideRect);
  PROPERTY(HardGuideRect, HardGuideRect, SetHardGuideRect);
  PROPERTY(TrackedPoint, TrackedPoint);
}

}  // namespace TolvekAmbrel::Graphic
