// Small tools of the battle: developers' switches, questions about behaviours and models, a list of
// callbacks.
#pragma once

#include <list>

#include "battle/sim/define.h"

namespace BattleSystem {

struct DemoUtils {
  // For all battles of the process.
  static inline bool BanEnemySkill = false;  // defenders get no active skills
  static inline std::int32_t ignoreIndex = 0;  // the passive skill, counted from 1, that no unit gets
  static inline bool mIsPetCDSkill = false;  // pets may cast a skill more than once
  static inline bool isNotCreateTroop = true, mIsShowAttackPop = true, mIsShowPassivePop = false,
                     mIsCameraZoomIn = false;  // these four are for views

  // Twelve troops stand in four columns, mirrored for the defenders.
  static std::int32_t GetTrooColumn(std::int32_t index, std::int32_t camp);
  static std::int32_t GetTrooRow(std::int32_t index) { return index / 4; }

  static bool CheckSkillType(std::int64_t id);  // whether it names an effect, and no behaviour
  // A stratagem has a block of twenty ids, one for each level: returns the first.
  static std::int32_t GetStrategyBattleBehaviorId(std::int32_t behaviorId, platform::Out<std::int32_t> level);

  static bool CheckIsAttack(const BattleRole* role, const Behavior* behavior);
  static bool CheckIsSuperSkill(const BattleRole* role, const Behavior* behavior);  // only a hero's
  static bool CheckIsOrdnanceSkill(const BattleRole* role, const Behavior* behavior);
  static bool CheckIsAnySkill(const BattleRole* role, const Behavior* behavior);

  static bool CheckIsChief(std::int32_t model) { return EModelType(model) == EModelType::Chief; }
  static bool CheckIsTroop(std::int32_t model) { return EModelType(model) == EModelType::Troop; }
  static bool CheckIsOrdnance(std::int32_t model) { return EModelType(model) == EModelType::Ordnance; }
  static bool CheckIsChiefOrdnance(std::int32_t model) {
    return CheckIsChief(model) || CheckIsOrdnance(model);
  }
};

// Invoke calls the lasting callbacks, then those added with `isOnce`, which can't be removed.
template <class... T>
class ActionEx {
 public:
  using Callback = platform::Delegate<void(T...)>;

  void AddListener(const Callback& callback, bool isOnce = false) {
    (isOnce ? fireOnce : action) += callback;
  }
  void RemoveListener(const Callback& callback) { action -= callback; }
  void Invoke(T... arguments) {
    if (action) action(arguments...);
    if (fireOnce) fireOnce(arguments...);
    fireOnce = nullptr;
  }
  void Clear() { action = fireOnce = nullptr; }

 private:
  Callback action, fireOnce;
};

namespace QNExtend {

template <class T, class Match>
std::int32_t RemoveAll(std::list<T>& list, Match match) {  // returns how many
  return std::int32_t(list.remove_if(match));
}

}  // namespace QNExtend
}  // namespace BattleSystem
