// Effects that wait on a unit for something to happen, and answer with other effects.
#pragma once

#include "battle/config/effects.h"

namespace BattleSystem {

struct PassiveAttackEffectConfig : BattleEffectConfig {
  EPassiveAttackEvent ConditionType{};
  EffectRows BeHurtEffects, AttackerEffects;
  std::uint32_t MaxHitCount = 0;
  IVaryingNumber TriggerCounter = ConstantVarNumber::ZERO, ResponseTimer = ConstantVarNumber::ZERO;
};

struct PassiveBeHurtEffectConfig : BattleEffectConfig {
  EPassiveBeHurtEvent ConditionType{};
  EffectRows BeHurtEffects, AttackerEffects;
  std::uint32_t MaxHitCount = 0;
  IVaryingNumber TriggerCounter = ConstantVarNumber::ZERO, ResponseTimer = ConstantVarNumber::ZERO;
};

struct PassiveBehaviorSelectedEffectConfig : BattleEffectConfig {
  EPassiveSelectedEvent ConditionCampType{};
  EAttackBehaviorType ConditionBehaviorType{};
  EffectRows AttackerEffects, DefenderEffects;
  std::uint32_t MaxHitCount = 0;
  IVaryingNumber TriggerCounter = ConstantVarNumber::ZERO, ResponseTimer = ConstantVarNumber::ZERO;
};

struct PassiveCastSkillEffectConfig : BattleEffectConfig {
  EPassiveCastSkillEvent ConditionType{};
  EffectRows CastSkillRoleEffects, SelfEffects;
  std::uint32_t MaxHitCount = 0;
  IVaryingNumber TriggerCounter = ConstantVarNumber::ZERO, ResponseTimer = ConstantVarNumber::ZERO;
  std::int32_t SelectSid = 0;
};

struct PassiveDeadEffectConfig : BattleEffectConfig {
  EPassiveDeadEvent ConditionType{};
  EffectRows DeadRoleEffects, SelfEffects;
  std::uint32_t MaxHitCount = 0;
};

struct PassiveSelfDeadEffectConfig : BattleEffectConfig {
  EffectRows SelfEffects;
};

struct PassiveSkillTriggerEffectConfig : BattleEffectConfig {
  ESkillTriggerType ConditionType{};
  EffectRows TriggerEffects;
  bool IsCaster = true;
  std::uint32_t MaxHitCount = 0;
  IVaryingNumber TriggerCounter = ConstantVarNumber::ZERO, ResponseTimer = ConstantVarNumber::ZERO;
};

struct SceneEventEffectConfig : BattleEffectConfig {
  EActionEvent ConditionType = EActionEvent::BeHit;
  EffectRows WorkingEffects, CasterWorkingEffects, AggroWorkingEffects, SelfEffects;
  IVaryingNumber Probability = ConstantVarNumber(1);
  std::uint32_t MaxHitCount = 0, CityBuffCount = 0;
};

// Passes `Args` to the battle's StoryManager.
struct SceneEventListenConfig : BattleEffectConfig {
  EBattleEvent EventType = EBattleEvent::StartStoryBattle;
  Array<std::string> Args;
};

}  // namespace BattleSystem
