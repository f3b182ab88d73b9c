// The stages without settings or damping.
#pragma once

#include "presentation/rig/rig.h"

namespace TolvekAmbrel::Graphic {

// Places the camera exactly at the follow target.
class HardLockToTarget : public VisualCameraComponentBase, public IVisualCameraBodyComponent {
 public:
  bool IsValid() override { return Enabled() && FollowTarget(); }
  void MutateCameraState(float deltaTime) override;
};

// Turns the camera as the follow target is turned.
class SameAsFollowObject : public VisualCameraComponentBase, public IVisualCameraAimComponent {
 public:
  bool IsValid() override { return Enabled() && FollowTarget(); }
  void MutateCameraState(float deltaTime) override;
};

// Looks straight at the look-at point.
class HardLookAt : public VisualCameraComponentBase, public IVisualCameraAimComponent {
 public:
  bool IsValid() override { return Enabled() && LookAtTarget(); }
  void MutateCameraState(float deltaTime) override;
};

}  // namespace TolvekAmbrel::Graphic
