/*
 * Gives scene objects their identity and runs them frame by frame. An object takes its UUID from
 * the scene when it is made with a battle, otherwise on being added. Update files it under that
 * number and from then on calls it while it is enabled.
 */
#include "battle/sim/scene.h"

#include "base/methods.h"
#include "battle/sim/battle.h"
#include "battle/sim/skills/battle_utils.h"
#include "battle/sim/units/role.h"
#include "core/log.h"

namespace BattleSystem {

SceneObject::SceneObject(BattleSystem::Battle& battle)
    : QNEvent(Region::OfNew()), UUID(battle.Scene->GenerateUUID()), Scene(battle.Scene) {}

void SceneObject::SetEnable(bool value) {
  if (value == _enable) return;
  // Set before raising, so that listeners already read the new state from Enable.
  _enable = value;
  Raise(value ? EAvatarEvent::Enable : EAvatarEvent::Disable, this);
}

void SceneObject::LookAt(QNVector2d pos) { Direction = (pos - Position).Normalized(); }

QNRect SceneObject::OnRefreshBounds() { return BattleUtils::GetCircleBounds(Position, 0); }

void BattleScene::AddObject(SceneObject& obj) {
  // Keeper is null once the scene is destroyed, so adding to it then fails as well.
  TolvekCore::Log::Assert(obj.Keeper() == this && (!obj.Scene || obj.Scene == this),
                          "SceneObject is already been added to another scene!");
  if (!obj.Scene || obj.UUID == 0) {
    obj.Scene = this;
    obj.UUID = GenerateUUID();
  }
  m_addQueue.push_back(&obj);
}

void BattleScene::Update() {
  for (const std::uint64_t id : m_removeQueue) m_sceneObjects.Remove(id);
  m_removeQueue.clear();
  for (SceneObject* obj : m_addQueue) m_sceneObjects.Set(obj->UUID, obj);
  m_addQueue.clear();
  // The list can't change under this loop, as objects that add or remove others only fill the
  // queues.
  for (int i = 0; i < m_sceneObjects.Count(); ++i) {
    SceneObject& obj = *Objects()[i];
    if (obj.Enable()) obj.Update();
  }
}

DESCRIBE(SceneObject, TolvekCore::QNEvent) {
  LOCALS(Position, Direction, Mask, UUID, Scene);
  READ_ONLY(UUID, Scene);
  PROPERTY(Enable, Enable, SetEnable);
  METHODS(LookAt, OnRefreshBounds);
}
DESCRIBE(BattleScene, TolvekCore::QNEvent) {
  READ_ONLY_LOCALS(SceneId, mBattle, AllChiefs);
  HIDDEN(region, m_uuidCurrent, m_sceneObjects, m_addQueue, m_removeQueue);
  CONSTRUCTORS(());
}

}  // namespace BattleSystem
