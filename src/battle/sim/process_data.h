// Data shared by all that one run of a behaviour fires: skills hand it on to their effects and bullets, which
// may hold it long after the run. Made by `battle.New<ProcessData>()`.
#pragma once

#include <span>
#include <string_view>

#include "battle/sim/define.h"

namespace BattleSystem {

// Members are named like their ProcessDataKey; null or false means that it is not set.
struct ProcessData {
  Roles* TargetLock = nullptr;  // whom a target-lock event chose
  Roles* SkillChooseRoleList = nullptr;  // whom a skill chose; not set yet
  bool HurtTrigger = false;  // EActionEvent::Hurt has been raised for this cast

  void Clear() { *this = {}; }
};

// What a behaviour or a bullet fires: a skill.
class IActionEvent {
 public:
  virtual ~IActionEvent() = default;
  virtual void OnEvent(BattleRole& avatar, ProcessData* processData) = 0;
  // Called by a bullet before OnEvent, with its target. Only TargetLockSkill uses it.
  virtual void AddTarget(std::span<BattleRole* const> /*target*/) {}
};

struct ProcessDataKey {
  static constexpr std::string_view TargetLock = "TargetLock", BehaviorType = "BehaviorType",
                                    SceneEventParam = "SceneEventParam",
                                    SkillChooseRoleList = "SkillChooseRoleList", HurtTrigger = "HurtTrigger";
};

}  // namespace BattleSystem
