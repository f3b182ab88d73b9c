// The field of one battle: everything that acts, updated once a frame in adding order, and the source of
// events that concern the whole battle. What is added or removed waits for the next update. The scene owns
// the battle's region: it is the one thing to make with platform::Make and to keep by Shared.
#pragma once

#include "battle/sim/define.h"
#include "battle/sim/event_objects.h"
#include "battle/sim/fast_iteration_dictionary.h"
#include "battle/sim/rect.h"
#include "core/event.h"

namespace BattleSystem {

using TolvekCore::EventArgs;

struct NodeData;

// Made by New, like all of a battle.
class SceneObject : public TolvekCore::QNEvent {
 public:
  static constexpr bool kLivesInRegion = true;

  QNVector2d Position, Direction{1, 0};
  std::uint64_t UUID = 0;  // names it in inputs and records; from 1, in the order of making
  std::uint32_t Mask = Bits(ESceneObjectMask::SkillAffected);
  BattleSystem::NodeData* NodeData = nullptr;  // its entry in a quad tree
  BattleScene* Scene = nullptr;

  SceneObject() : QNEvent(Region::OfNew()) {}  // gets its scene and UUID when it is added
  explicit SceneObject(BattleSystem::Battle& battle);
  platform::SharedObject* Keeper() override { return UnlessGone(keeper_); }

  bool Enable() const { return _enable; }  // a disabled object is neither updated nor found
  virtual void SetEnable(bool value);  // raises EAvatarEvent::Enable or Disable when it changes
  virtual void LookAt(QNVector2d pos);
  virtual void Update() {}
  virtual QNRect OnRefreshBounds();

 private:
  bool _enable = true;
  platform::SharedObject& keeper_ = Region::OfNew().Keeper();
};

class BattleScene : public TolvekCore::QNEvent {
 public:
  Region region{*this};
  std::int64_t SceneId = 0;
  Battle* mBattle = nullptr;
  Roles AllChiefs;  // of both sides and all waves, dead or alive: all that queries see

  void AddObject(SceneObject& obj);  // throws when it belongs to another scene
  void RemoveObject(const SceneObject& obj) { RemoveObject(obj.UUID); }
  void RemoveObject(std::uint64_t id) { m_removeQueue.push_back(id); }
  std::uint64_t GenerateUUID() { return ++m_uuidCurrent; }
  void Update();  // removals, then additions, then every enabled object
  const List<SceneObject*>& Objects() const { return m_sceneObjects.Values(); }

  // Appends the chiefs of the buffer's class that share a bit with `objMask` and that `filter(T&)` accepts.
  // The mask All takes any object. Needs role.h.
  template <class T, class Allocator, class Filter>
  auto& Query(std::vector<T*, Allocator>& buffer, Filter filter, std::uint32_t objMask,
              bool excludeDisable) const;

 private:
  friend void Describe(platform::Describer<BattleScene>);
  std::uint64_t m_uuidCurrent = 0;
  FastIterationDictionary<std::uint64_t, SceneObject*> m_sceneObjects{region};
  List<SceneObject*> m_addQueue{RegionAllocator<SceneObject*>(region)};
  List<std::uint64_t> m_removeQueue{RegionAllocator<std::uint64_t>(region)};
};

}  // namespace BattleSystem
