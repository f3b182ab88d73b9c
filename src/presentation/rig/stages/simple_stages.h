// The stages without settings or damping.
#pragma once

#include "presentation/rig/rig.h"

namespace TolvekAmbrel::Graphic {

// Stands exactly where the follow target is.
class HardLockToTarget : public VisualCameraComponentBase, public IVisualCameraBodyComponent {
 public:
  bool IsValid() override { return Enabled() && FollowTarget(); }
  void MutateCameraState(float deltaTime) override;
};

// Is turned as the follow target is.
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
