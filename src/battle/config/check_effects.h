// Effects that give other effects: one of two lists, depending on a test; or several times; or later.
#pragma once

#include "battle/config/effects.h"

namespace BattleSystem {

struct ConditionActiveEffectConfig : BattleEffectConfig {
  Array<const BattleComparerConfig*> Conditions;
  bool IsCombine = false;
  EffectRows WorkingEffects, LoseEffects;
};

struct ConditionSwitchEffectConfig : BattleEffectConfig {
  Array<const BattleComparerConfig*> Conditions;
  bool IsCombine = false;
  EffectRows WorkingEffects, LoseEffects;
  std::uint32_t MaxHitCount = 1;
};

struct StatusSwitchEffectConfig : BattleEffectConfig {
  Array<ERoleStatus> Status;
  bool IsCombine = false;
  EffectRows PassedEffects, FailedEffects;
  std::uint32_t MaxHitCount = 0;
};

struct CheckProbabilityEffectConfig : BattleEffectConfig {
  IVaryingNumber Probability = ConstantVarNumber(1);
  EffectRows WorkingEffects, LoseEffects;
};

struct CheckPropertyEffectConfig : BattleEffectConfig {
  Array<ERoleProperty> Properties;
  bool IsCombine = false;
  EffectRows WorkingEffects, LoseEffects;
};

struct CheckStatusEffectConfig : BattleEffectConfig {
  Array<ERoleStatus> WorkingStatuses;
  bool IsCombine = false;
  EffectRows WorkingEffects, LoseEffects;
};

// Tests every effect that the unit gets or gives.
struct CheckTypeEffectConfig : BattleEffectConfig {
  Array<EEffectType> WorkingTypes;
  bool IsCombine = false, IsForSelf = false;
  EffectRows WorkingEffects, LoseEffects;
};

struct CheckLevelEffectConfig : BattleEffectConfig {
  std::int32_t Level = 0;
  ComparerDefine::EComparer Comparer{};
  EffectRows WorkingEffects, LoseEffects;
};

struct CheckCareerTypeEffectConfig : BattleEffectConfig {
  ECareerType CareerType{};
  EffectRows WorkingEffects, LoseEffects;
};

struct RandomTriggerEffectConfig : BattleEffectConfig {
  IVaryingNumber MinCount, MaxCount;
  EffectRows WorkingEffects;
};

struct RepeatTriggerEffectConfig : BattleEffectConfig {
  IVaryingNumber TriggerMaxCount = ConstantVarNumber(20), Probability = ConstantVarNumber(1);
  EffectRows WorkingEffects;
};

struct IntervalTriggerEffectConfig : BattleEffectConfig {
  EffectRows IntervalEffects;
  IVaryingNumber MaxCount = ConstantVarNumber(0);
  bool isPassive = false;
};

struct DelayEffectConfig : BattleEffectConfig {
  IVaryingNumber Delaytime;
  EffectRows DelayEffects;
};

}  // namespace BattleSystem
