/*
 * Turns weighted members into one position, orientation and box, and moves the group's object
 * there in the chosen update phase. CalculateAveragePosition gives BoxIn both the middle and the
 * average weight, by which light members are pulled inwards. BoxIn also stores the size of its
 * last box, which both box methods share and which is used once no member counts.
 */
#include "presentation/rig/target_group.h"

#include <algorithm>

#include "base/methods.h"
#include "base/rotation.h"
#include "presentation/rig/rig_math.h"

namespace TolvekAmbrel::Graphic {

using namespace platform;

namespace {

bool Counts(const VCETargetGroup::Target& member) { return member.target && member.weight > 0; }

void AddCube(Box& box, Vec3 centre, float radius) {
  box.Add(centre - Vec3{radius, radius, radius});
  box.Add(centre + Vec3{radius, radius, radius});
}

}  // namespace

bool VCETargetGroup::IsEmpty() const { return std::ranges::none_of(m_Targets, Counts); }

Vec3 VCETargetGroup::CalculateAveragePosition(float& averageWeight) const {
  Vec3 sum;
  float weight = 0, count = 0;
  for (const Target& member : m_Targets) {
    if (!Counts(member)) continue;
    sum = sum + member.target->Position() * member.weight;
    weight += member.weight;
    ++count;
  }
  // Members at x = 0 and x = 8 with weights 1 and 3 give the position 6 and the average weight 2.
  // An average of 0 tells BoxIn that no member counts.
  averageWeight = count > 0 ? weight / count : 0;
  return count > 0 ? Vec3{sum.x / weight, sum.y / weight, sum.z / weight} : object->Position();
}

Quat VCETargetGroup::CalculateAverageOrientation() const {
  Quat sum;
  for (const auto& [target, weight, radius] : m_Targets) {
    if (!target) continue;
    const Quat q = target->Rotation();
    sum = {sum.x + q.x * weight, sum.y + q.y * weight, sum.z + q.z * weight, sum.w + q.w * weight};
  }
  return QuaternionExtends::Normalized(sum);
}

Box VCETargetGroup::BoxIn(const Matrix& frame, bool shrinkLight) {
  float average = 0;
  const Vec3 middle = InversePoint(frame, CalculateAveragePosition(average));
  Box box;
  if (average > 0) {
    for (const auto& [target, weight, radius] : m_Targets) {
      if (!target) continue;
      // With an average of 2, a member of weight 1 has a share of 0.5 and goes halfway to the
      // middle, while heavier ones stay in place.
      const float share = weight < average ? weight / average : 1;
      AddCube(box, Lerp(middle, InversePoint(frame, target->Position()), share),
              shrinkLight ? radius * share : radius);
    }
  } else {
    AddCube(box, middle, m_lastRadius);
  }
  const Vec3 size = box.Size();
  // A cube of radius r has sides of 2r, so halving gives r again and repeated calls for an empty
  // group keep its size.
  m_lastRadius = std::max({size.x, size.y, size.z}) / 2;
  return box;
}

void VCETargetGroup::UpdateTransform() {
  if (IsEmpty()) return;
  float unused = 0;
  object->SetPosition(m_PositionMode == PositionMode::GroupAverage ? CalculateAveragePosition(unused)
                                                                   : BoundingBox().Center());
  if (m_RotationMode == RotationMode::GroupAverage) object->SetRotation(CalculateAverageOrientation());
}

void VCETargetGroup::UpdateIn(UpdateMethod now) {
  if (m_UpdateMethod == now) UpdateTransform();
}

void VCETargetGroup::OnAnimated() {
  for (Target& member : m_Targets) {
    // CalculateAverageOrientation skips only members without a target, so it counts on this: a
    // negative weight would subtract from its sum.
    member.weight = std::max(0.f, member.weight);
    member.radius = std::max(0.f, member.radius);
  }
}

DESCRIBE_ENUM(VCETargetGroup::PositionMode, GroupCenter, GroupAverage)
DESCRIBE_ENUM(VCETargetGroup::RotationMode, Manual, GroupAverage)
DESCRIBE_ENUM(VCETargetGroup::UpdateMethod, Update, FixedUpdate, LateUpdate)
DESCRIBE(VCETargetGroup::Target) {
  FIELDS(target, weight, radius);
  CONSTRUCTORS((), (Ref<SceneObject>, float, float));
}
DESCRIBE(VCETargetGroup, Component) {
  FIELDS(m_PositionMode, m_RotationMode, m_UpdateMethod, m_Targets);
  PROPERTY(IsEmpty, IsEmpty);
  METHODS(UpdateTransform);
}

}  // namespace TolvekAmbrel::Graphic
