#include "presentation/rig/stages/orbital_transposer.h"

#include <algorithm>
#include <cmath>

#include "base/log.h"
#include "platform/scene/time.h"
#include "presentation/rig/rig_math.h"

namespace TolvekAmbrel::Graphic {

using namespace platform;
using Utility::AmbrelVectorExtensions::AlmostZero;
using Utility::AmbrelVectorExtensions::ProjectOntoPlane;
using Utility::AmbrelVectorExtensions::SignedAngle;
using Definition = OrbitalTransposer::Heading::HeadingDefinition;

void OrbitalTransposer::MutateCameraState(float deltaTime) {
  InitPrevFrameStateInfo(deltaTime);
  NoticeNewTarget();
  const Ref<OrbitalTransposer> self = this;
  float heading = HeadingUpdater(*this, deltaTime, FrameUp());
  if (!self || !IsValid()) return;

  VisualCameraExtension& rig = *extension();
  mLastTargetPosition = FollowTarget()->Position();
  if (!FollowsSimply()) heading += m_Heading.m_HeadingBias;
  const Quat turn = AngleAxis(heading, FrameUp());
  const Vec3 rawOffset = EffectiveOffset(), offset = turn * rawOffset;
  const auto [position, orientation] = TrackTarget(deltaTime, FrameUp(), offset);

  rig.TiltUp(orientation * kWorldUp);
  if (deltaTime >= 0)
    rig.PositionDampingBypass = orientation * (offset - mHeadingPrevFrame * mOffsetPrevFrame);
  rig.RawPosition = position + orientation * offset;
  mHeadingPrevFrame = FollowsSimply() ? Quat{} : turn;
  mOffsetPrevFrame = rawOffset;
}

void OrbitalTransposer::NoticeNewTarget() {
  const Ref<SceneObject> target = FollowTarget();
  if (target == PreviousTarget) return;
  PreviousTarget = target;
  mTargetRigidBody = target ? target->Get<RigidBody>() : nullptr;
  mLastTargetPosition = target ? target->Position() : Vec3{};
  mHeadingTracker.reset();
}

// ---- the heading ----

float OrbitalTransposer::UpdateHeading(float deltaTime, Vec3 up, AxisState& axis) {
  if (deltaTime >= 0 && axis.Update(deltaTime)) {
    mLastHeadingAxisInputTime = Time::Now();
    mHeadingRecenteringVelocity = 0;
  }
  const float target = GetTargetHeading(axis.Value, GetReferenceOrientation(up), deltaTime);
  const Recentering& recentering = m_RecenterToTargetHeading;
  if (deltaTime < 0) {
    mHeadingRecenteringVelocity = 0;
    if (recentering.m_enabled) axis.Value = target;
  } else if (!FollowsSimply() && recentering.m_enabled &&
             Time::Now() > mLastHeadingAxisInputTime + recentering.m_RecenterWaitTime) {
    Recenter(axis.Value, target, deltaTime);
  }
  // A simple follower's frame turns with the camera, so it already holds the turns of earlier steps.
  return FollowsSimply() ? std::exchange(axis.Value, 0) : axis.Value;
}

void OrbitalTransposer::Recenter(float& heading, float target, float deltaTime) {
  const float time = m_RecenterToTargetHeading.m_RecenteringTime / 3;
  if (deltaTime >= time) {
    heading = target;
    return;
  }
  float error = target - heading;
  error -= std::floor(error / 360) * 360;
  if (error > 180) error -= 360;

  float& velocity = mHeadingRecenteringVelocity;
  if (error == 0) {
    heading = target;
    velocity = 0;
    return;
  }
  const float part = deltaTime / time, wanted = error * part;
  const bool speedsUp = (wanted > 0 && wanted > velocity) || (wanted < 0 && wanted < velocity);
  velocity = speedsUp ? velocity + wanted * part : wanted;
  heading += velocity;
}

float OrbitalTransposer::GetTargetHeading(float currentHeading, Quat targetOrientation, float /*deltaTime*/) {
  if (FollowsSimply()) return 0;
  if (!FollowTarget()) return currentHeading;
  const std::optional<Vec3> direction = TargetDirection(*FollowTarget());
  if (!direction) return 0;

  const int size = 5 * m_Heading.m_VelocityFilterStrength;
  if (!mHeadingTracker || mHeadingTracker->FilterSize() != size) mHeadingTracker.emplace(size);
  mHeadingTracker->DecayHistory();
  const Vec3 up = targetOrientation * kWorldUp;
  if (const Vec3 level = ProjectOntoPlane(*direction, up); !AlmostZero(level)) mHeadingTracker->Add(level);
  const Vec3 reliable = mHeadingTracker->GetReliableHeading();
  return AlmostZero(reliable) ? currentHeading : SignedAngle(targetOrientation * kWorldForward, reliable, up);
}

std::optional<Vec3> OrbitalTransposer::TargetDirection(SceneObject& target) {
  Definition& definition = m_Heading.m_HeadingDefinition;
  if (definition == Definition::Velocity && !mTargetRigidBody) {
    definition = Definition::PositionDelta;
    LogInfo("Attempted to use HeadingDerivationMode.Velocity to calculate heading for " + object->name +
            ". No RigidBody was present on '" + target.name + "'. Defaulting to position delta");
  }
  switch (definition) {
    case Definition::Velocity:
      return mTargetRigidBody->velocity;
    case Definition::PositionDelta:
      return target.Position() - mLastTargetPosition;
    case Definition::TargetForward:
      return target.Rotation() * kWorldForward;
    default:
      return {};
  }
}

// ---- settings ----

void OrbitalTransposer::OnEnable() {
  m_XAxis.SetThresholds(0, 360, true);
  PreviousTarget = nullptr;
  mLastTargetPosition = {};
}

void OrbitalTransposer::OnAnimated() {
  if (m_LegacyRadius != kNoLegacy && m_LegacyHeightOffset != kNoLegacy && m_LegacyHeadingBias != kNoLegacy)
    UpgradeLegacy();
  m_XAxis.Validate();
  m_RecenterToTargetHeading.Validate();
  Transposer::OnAnimated();
}

void OrbitalTransposer::UpgradeLegacy() {
  m_FollowOffset = {0, m_LegacyHeightOffset, -m_LegacyRadius};
  m_Heading.m_HeadingBias = m_LegacyHeadingBias;
  m_LegacyRadius = m_LegacyHeightOffset = m_LegacyHeadingBias = kNoLegacy;
  for (float* setting : {&m_XAxis.m_MaxSpeed, &m_XAxis.m_AccelTime, &m_XAxis.m_DecelTime}) *setting /= 10;
  m_RecenterToTargetHeading.LegacyUpgrade(m_Heading.m_HeadingDefinition, m_Heading.m_VelocityFilterStrength);
}

void OrbitalTransposer::Recentering::Validate() {
  m_RecenterWaitTime = std::max(0.f, m_RecenterWaitTime);
  m_RecenteringTime = std::max(0.f, m_RecenteringTime);
}

bool OrbitalTransposer::Recentering::LegacyUpgrade(Definition& heading, int& filterStrength) {
  if (m_LegacyHeadingDefinition == -1 || m_LegacyVelocityFilterStrength == -1) return false;
  heading = Definition(std::exchange(m_LegacyHeadingDefinition, -1));
  filterStrength = std::exchange(m_LegacyVelocityFilterStrength, -1);
  return true;
}

std::string OrbitalTransposer::GetFullName(Ref<SceneObject> sceneObject) {
  return sceneObject ? GetFullName(sceneObject->Parent()) + "/" + sceneObject->name : "";
}

DESCRIBE_ENUM(Definition, PositionDelta, Velocity, TargetForward, WorldForward)
DESCRIBE(OrbitalTransposer::Heading) {
  FIELDS(m_HeadingDefinition, m_VelocityFilterStrength, m_HeadingBias);
  RANGE(m_VelocityFilterStrength, 0, 1000);
}
DESCRIBE(OrbitalTransposer::Recentering) {
  FIELDS(m_enabled, m_RecenterWaitTime, m_RecenteringTime, m_LegacyHeadingDefinition,
         m_LegacyVelocityFilterStrength);
  RANGE(m_LegacyVelocityFilterStrength, -1, 1000);
}
DESCRIBE(OrbitalTransposer, Transposer) {
  FIELDS(m_Heading, m_RecenterToTargetHeading, m_XAxis, m_LegacyRadius, m_LegacyHeightOffset,
         m_LegacyHeadingBias, m_HeadingIsSlave);
  LOCALS(HeadingUpdater);
}

}  // namespace TolvekAmbrel::Graphic
