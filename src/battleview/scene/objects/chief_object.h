// Views for scripts and templates, which the battle never makes by itself: a chief who may ride, and an army
// of such chiefs.
#pragma once

#include <map>

#include "battleview/runtime/battle_env.h"
#include "battleview/runtime/hooks.h"
#include "battleview/scene/objects/scene_object.h"

namespace BattleNew {
enum class EShowProperty : std::int32_t {};  // any number
enum class EShowState : std::int32_t { Normal, Fighting };
}  // namespace BattleNew

namespace BattleNew::Views::SceneObjects {

class ChiefObject : public SceneObject {
 public:
  std::int64_t Sid = 0;
  EShowArmyType ShowArmyType = EShowArmyType::None;
  EShowState ShowState = EShowState::Normal;
  int ViewSid = 0;
  std::string ArrowEffectPath;
  float arrowInterval = 2;  // seconds between the volleys of an archer who fights

  // The chief sits on the mount's child "zuodian", made if missing. Position, heading and scale are then the
  // mount's.
  Node Mount() const { return mount; }
  void SetMount(Node value);
  Node Root() const override { return mount ? mount : object; }

  // Nothing ever sets a property, so all read 0 and no listener is called.
  double GetProperty(EShowProperty /*showProperty*/) const { return 0; }
  void SetProperty(EShowProperty /*showProperty*/, double /*value*/, bool /*sendAction*/) {}
  void AddPropertyListener(EShowProperty showProperty, Action callback);
  void RemovePropertyListener(EShowProperty showProperty, Action callback);
  void DoPlayArrow() {}

  void PlayAnimation(std::string_view animName, WrapMode wrapMode, float speed, float startTime) override;
  using SceneObject::PlayAnimation;
  void SetActive(bool active) override;
  void Initialize() override;  // throws without the UnitService
  void Release() override;
  void OnPreBattleEnd() override;

 private:
  friend void Describe(platform::Describer<ChiefObject>);
  void TimeVolleys();
  void EndVolley() { archerTimerId = 0; }
  void CancelVolley();

  Node mount;
  platform::Ref<platform::Animation> mountAnimation;
  std::map<EShowProperty, Action> propertyChangedMap;
  bool registeredArcherLoop = false;
  int archerTimerId = 0;  // 0: none is pending
  platform::Ref<Timer> timer;
  Hooks hooks_;
};

class ArmyObject : public SceneObject {
 public:
  std::vector<platform::Ref<SceneObjects::ChiefObject>> Roles;
  std::int64_t Sid = 0;

  platform::Ref<SceneObjects::ChiefObject> ChiefObject() const;  // the first of Roles; logs an error if none
  void PlayAnimation(std::string_view, WrapMode, float, float) override {}
  using SceneObject::PlayAnimation;
  void SetProperty(EShowProperty /*showProperty*/, double /*value*/, bool /*sendAction*/) {}
};

}  // namespace BattleNew::Views::SceneObjects
