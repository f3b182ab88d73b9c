// What everything fired by one run of a behaviour shares: skills hand it on to their effects and bullets,
// which may hold it long after the run. Made by `battle.New<ProcessData>()`.
#pragma once

#include <span>
#include <string_view>

#include "battle/sim/define.h"

namespace BattleSystem {

// A member for each key; none or false while the key is absent.
struct ProcessData {
  Roles* TargetLock = nullptr;  // whom a target-lock event chose
  Roles* SkillChooseRoleList = nullptr;  // whom a skill chose
  bool HurtTrigger = false;  // the cast has told its unit that it hurt somebody

  void Clear() { *this = {}; }
};

// What a behaviour or a bullet fires: a skill.
class IActionEvent {
 public:
  virtual ~IActionEvent() = default;
  virtual void OnEvent(BattleRole& avatar, ProcessData* processData) = 0;
  // Whom a bullet has met, told before it fires this. Only a TargetLockSkill cares.
  virtual void AddTarget(std::span<BattleRole* const> /*target*/) {}
};

struct ProcessDataKey {
  static constexpr std::string_view TargetLock = "TargetLock", BehaviorType = "BehaviorType",
                                    SceneEventParam = "SceneEventParam",
                                    SkillChooseRoleList = "SkillChooseRoleList", HurtTrigger = "HurtTrigger";
};

}  // namespace BattleSystem
