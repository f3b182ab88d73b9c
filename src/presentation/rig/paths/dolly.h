// Riders on a camera path: TrackedDolly moves a virtual camera, as a part of its rig, and DollyCart any
// object.
#pragma once

#include "presentation/rig/paths/path_base.h"
#include "presentation/rig/rig.h"

namespace TolvekAmbrel::Graphic {

// The body that keeps the camera on a path, at a given position or nearest to the follow target, and turns
// it.
class TrackedDolly : public VisualCameraComponentBase, public IVisualCameraBodyComponent {
 public:
  using Vec3 = platform::Vec3;
  using Quat = platform::Quat;
  // Whose rotation the camera takes; by default it keeps its own forward.
  enum class CameraUpMode : int { Default, Path, PathNoRoll, FollowTarget, FollowTargetNoRoll };
  struct AutoDolly {  // goes to the point nearest to the follow target
    bool m_Enabled = false;
    float m_PositionOffset = 0;
    int m_SearchRadius = 2;  // segments to either side of the last position; 0: the whole path
    int m_SearchResolution = 5;
  };

  platform::Ref<KzvPathBase> m_Path;
  float m_PathPosition = 0;
  KzvPathBase::PositionUnits m_PositionUnits = KzvPathBase::PositionUnits::PathUnits;
  Vec3 m_PathOffset;  // in the path's axes at that point
  float m_XDamping = 0, m_YDamping = 0, m_ZDamping = 1;  // seconds: across the path, along its up, along it
  CameraUpMode m_CameraUp = CameraUpMode::Default;
  float m_PitchDamping = 0, m_YawDamping = 0, m_RollDamping = 0;
  AutoDolly m_AutoDolly;

  Vec3 AngularDamping() const;  // 0 for angles that m_CameraUp doesn't damp
  Quat GetTargetOrientationAtPathPoint(Quat pathOrientation, Vec3 up);

  bool IsValid() override { return Enabled() && m_Path; }
  void MutateCameraState(float deltaTime) override;

 private:
  float PositionNearest(Vec3 target, bool anywhere) const;
  float DampAlongPath(float deltaTime) const;
  Vec3 DampAcrossPath(Vec3 wanted, Vec3 up, float deltaTime) const;

  float m_PreviousPathPosition = 0;
  Quat m_PreviousOrientation;
  Vec3 m_PreviousCameraPosition;
};

// Moves its object along a path at an even speed, facing ahead.
class DollyCart : public platform::Component {
 public:
  enum class UpdateMethod : int { Update, FixedUpdate };

  platform::Ref<KzvPathBase> m_Path;
  UpdateMethod m_UpdateMethod = UpdateMethod::Update;
  KzvPathBase::PositionUnits m_PositionUnits = KzvPathBase::PositionUnits::Distance;
  float m_Speed = 0, m_Position = 0;

  void SetCartPosition(float distanceAlongPath);

  void OnFrame() override { RollIn(UpdateMethod::Update); }
  void OnFixedStep() override { RollIn(UpdateMethod::FixedUpdate); }

 private:
  void RollIn(UpdateMethod now);
};

}  // namespace TolvekAmbrel::Graphic
