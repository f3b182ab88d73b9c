// A transposer whose offset the player turns round the target. Left alone for a while, the camera drifts back
// behind the target. The heading is the value of m_XAxis, in degrees; times are game time.
#pragma once

#include <limits>
#include <optional>

#include "platform/scene/rigid_body.h"
#include "presentation/rig/stages/heading.h"
#include "presentation/rig/stages/transposer.h"

namespace TolvekAmbrel::Graphic {

class OrbitalTransposer : public Transposer {
 public:
  // What counts as the target's front.
  struct Heading {
    enum class HeadingDefinition : int { PositionDelta, Velocity, TargetForward, WorldForward };
    HeadingDefinition m_HeadingDefinition = HeadingDefinition::TargetForward;
    int m_VelocityFilterStrength = 4;  // times 5: steps of history kept
    float m_HeadingBias = 0;
  };
  struct Recentering {
    bool m_enabled = true;
    float m_RecenterWaitTime = 1, m_RecenteringTime = 2;
    int m_LegacyHeadingDefinition = -1, m_LegacyVelocityFilterStrength = -1;

    void Validate();
    bool LegacyUpgrade(Heading::HeadingDefinition& heading, int& filterStrength);  // false: no old settings
  };
  using UpdateHeadingDelegate =
      platform::Delegate<float(OrbitalTransposer& orbital, float deltaTime, Vec3 up)>;
  static constexpr float kNoLegacy = std::numeric_limits<float>::max();

  Heading m_Heading;
  Recentering m_RecenterToTargetHeading;
  AxisState m_XAxis{300, 2, 1, 0, "Mouse X", true};
  // Older templates give these three in place of m_FollowOffset and m_HeadingBias; loading converts them.
  float m_LegacyRadius = kNoLegacy, m_LegacyHeightOffset = kNoLegacy, m_LegacyHeadingBias = kNoLegacy;
  bool m_HeadingIsSlave = false;
  UpdateHeadingDelegate HeadingUpdater = [](OrbitalTransposer& orbital, float deltaTime, Vec3 up) {
    return orbital.UpdateHeading(deltaTime, up, orbital.m_XAxis);
  };

  float UpdateHeading(float deltaTime, Vec3 up, AxisState& axis);
  float GetTargetHeading(float currentHeading, Quat targetOrientation, float deltaTime);
  static std::string GetFullName(platform::Ref<platform::SceneObject> sceneObject);  // "/Parent/Child"

  void MutateCameraState(float deltaTime) override;
  void OnEnable() override;
  void OnAnimated() override;

 private:
  void NoticeNewTarget();
  void Recenter(float& heading, float target, float deltaTime);
  std::optional<Vec3> TargetDirection(platform::SceneObject& target);  // empty: the world's forward
  void UpgradeLegacy();

  double mLastHeadingAxisInputTime = 0;
  float mHeadingRecenteringVelocity = 0;  // degrees a step
  Vec3 mLastTargetPosition;
  std::optional<HeadingTracker> mHeadingTracker;
  platform::Ref<platform::RigidBody> mTargetRigidBody;
  platform::Ref<platform::SceneObject> PreviousTarget;
  Quat mHeadingPrevFrame;
  Vec3 mOffsetPrevFrame;
};

}  // namespace TolvekAmbrel::Graphic
