/*
 * Moves a model's node up and down by one ballistic step per Update and stops it at the ground
 * height that UpdatePosition last measured. A speed of 0 stands for being grounded, so landing
 * must reset it before another throw is accepted.
 */
#include "battleview/scene/objects/battle_physics.h"

#include <algorithm>

#include "base/methods.h"
#include "platform/gpu/collider.h"
#include "platform/scene/time.h"

using platform::Vec3;

namespace BattleNew::Views::SceneObjects {

constexpr double kGravity = 30;
constexpr double kLongestBraking = 0.045;  // the most seconds per frame for which gravity slows a throw

void BattlePhysics::SetVerticalSpeed(double verticalSpeed) {
  if (!Floating()) VerticalSpeed = verticalSpeed;
}

void BattlePhysics::Update() {
  platform::SceneObject& node = *_role->object;
  const Vec3 at = node.Position();
  float height = _terrainHight;
  // The height test keeps a model falling if its speed happens to be exactly 0 in the air.
  if (Floating() || at.y > _terrainHight) {
    const double dt = platform::Time::Delta();
    // At speed 6 and dt 0.02 the model rises 0.12 - 0.006 = 0.114, and the speed drops to 5.4.
    height = float(at.y + VerticalSpeed * dt - kGravity / 2 * dt * dt);
    VerticalSpeed -= kGravity * std::min(dt, kLongestBraking);
    if (!(height >= _terrainHight)) {
      height = _terrainHight;
      VerticalSpeed = 0;
    }
  }
  if (height != at.y) node.SetPosition({at.x, height, at.z});
}

void BattlePhysics::UpdatePosition() {
  const Vec3 at = _role->object->Position();
  const auto hit = platform::Raycast({{at.x, 100, at.z}, {0, -1, 0}});
  _terrainHight = hit ? hit->point.y : 0;
}

DESCRIBE(BattlePhysics, platform::SharedObject) {
  LOCALS(VerticalSpeed, Gravity);
  CONSTRUCTORS((platform::Ref<SceneObject>));
  PROPERTY(Floating, Floating);
  PROPERTY(TerrainHight, TerrainHight);
  METHODS(SetVerticalSpeed, Update, UpdatePosition);
}

}  // namespace BattleNew::Views::SceneObjects
