// Makes one target of several: its object stays in the middle of its members, for any rig to follow. A
// framing transposer that follows it keeps them all in the picture. A member counts while it lives and has
// weight.
#pragma once

#include <vector>

#include "platform/gpu/shapes.h"
#include "platform/scene/scene.h"

namespace TolvekAmbrel::Graphic {

class VCETargetGroup : public platform::Component {
 public:
  struct Target {
    platform::Ref<platform::SceneObject> target;
    float weight = 0, radius = 0;
  };
  enum class PositionMode : int { GroupCenter, GroupAverage };
  enum class RotationMode : int { Manual, GroupAverage };
  enum class UpdateMethod : int { Update, FixedUpdate, LateUpdate };

  PositionMode m_PositionMode = PositionMode::GroupCenter;
  RotationMode m_RotationMode = RotationMode::Manual;
  UpdateMethod m_UpdateMethod = UpdateMethod::LateUpdate;
  std::vector<Target> m_Targets;

  bool IsEmpty() const;
  // Boxes round the members. Those lighter than the average count as nearer to the middle, and in BoundingBox
  // also as smaller.
  platform::Box BoundingBox() { return BoxIn({}, true); }
  platform::Box GetViewSpaceBoundingBox(const platform::Matrix& mView) { return BoxIn(mView, false); }
  platform::Vec3 CalculateAveragePosition(float& averageWeight) const;  // of an empty group, its own place
  platform::Quat CalculateAverageOrientation() const;
  void UpdateTransform();

  void OnCreate() override { OnAnimated(); }
  void OnAnimated() override;
  void OnFrame() override { UpdateIn(UpdateMethod::Update); }
  void OnFixedStep() override { UpdateIn(UpdateMethod::FixedUpdate); }
  void OnLateFrame() override { UpdateIn(UpdateMethod::LateUpdate); }

 private:
  platform::Box BoxIn(const platform::Matrix& frame, bool shrinkLight);
  void UpdateIn(UpdateMethod now);

  float m_lastRadius = 0;  // a group that has lost its members keeps its size
};

}  // namespace TolvekAmbrel::Graphic
