// The body that keeps the camera at an offset from the follow target. The binding mode says in which frame
// the offset is meant; that frame's place and turn follow the target with damping, axis by axis. Until a
// first negative step, the frame counts as at the world's origin, and the camera glides in from there.
#pragma once

#include "presentation/rig/rig.h"

namespace TolvekAmbrel::Graphic {

class Transposer : public VisualCameraComponentBase, public IVisualCameraBodyComponent {
 public:
  using Vec3 = platform::Vec3;
  using Quat = platform::Quat;
  enum class BindingMode : int {
    LockToTargetOnAssign,  // as the target was turned when it became the target
    LockToTargetWithWorldUp,  // as the target is turned, but upright
    LockToTargetNoRoll,
    LockToTarget,
    WorldSpace,
    SimpleFollowWithWorldUp  // from the camera to the target: only height and distance are kept
  };

  BindingMode m_BindingMode = BindingMode::LockToTargetWithWorldUp;
  Vec3 m_FollowOffset{0, 0, -10};
  float m_XDamping = 1, m_YDamping = 1, m_ZDamping = 1;  // seconds
  float m_PitchDamping = 0, m_YawDamping = 0, m_RollDamping = 0;

  // The settings as the binding mode uses them.
  Vec3 EffectiveOffset() const;
  Vec3 Damping() const { return {FollowsSimply() ? 0 : m_XDamping, m_YDamping, m_ZDamping}; }
  Vec3 AngularDamping() const;

  Quat GetReferenceOrientation(Vec3 worldUp);  // the frame, without damping
  Vec3 GeTargetCameraPosition(Vec3 worldUp);  // where the camera would stand without damping
  static Quat Uppify(Quat q, Vec3 up);

  bool IsValid() override { return Enabled() && FollowTarget(); }
  void MutateCameraState(float deltaTime) override;

  void OnCreate() override { OnAnimated(); }
  void OnAnimated() override { m_FollowOffset = EffectiveOffset(); }

 protected:
  struct Frame {
    Vec3 targetPosition;
    Quat targetOrientation;
  };
  bool FollowsSimply() const { return m_BindingMode == BindingMode::SimpleFollowWithWorldUp; }
  Vec3 FrameUp();
  void InitPrevFrameStateInfo(float deltaTime);
  Frame TrackTarget(float deltaTime, Vec3 up, Vec3 desiredCameraOffset);  // moves the frame a damped step

 private:
  Vec3 m_PreviousTargetPosition;
  Quat m_PreviousReferenceOrientation, m_targetOrientationOnAssign;
  platform::Ref<platform::SceneObject> m_previousTarget;
};

}  // namespace TolvekAmbrel::Graphic
