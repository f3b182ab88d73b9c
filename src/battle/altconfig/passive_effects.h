// Effects that wait on a unit for something to happen, and answer with other effects.
#pragma once

#include "battle/altconfig/effects.h"

// Counts events, and gives effects when there are enough.
struct StatisticsTimesEffectConfig : BattleSystemConfig::BattleEffectConfig {
  Array<EActionEvent> StatisticsTypes;
  ERoleRelationType RelationType{};
  Array<std::int64_t> DamageTypes;
  bool IsCrit = false, ComparerDamage = false;
  const BattleSystemConfig::BattleComparerConfig* BattleComparerConfig = nullptr;
  Array<ERoleStatus> CheckEffectStatus;
  Array<EEffectType> CheckEffectTypes;
  Array<std::int64_t> CheckBehaviorId;
  Array<ESkillType> CheckSkillType;
  std::int32_t StatisticsTimes = 0, CompareType = 0;
  Text EffectTarget;
  EffectRows Effects;
  bool isLoop = false;
  double TriggerCD = 0;
  Array<EBattleType> CheckFightType;
  std::int32_t LoopCount = 0;
  EArmsType CheckArmsType{};
  const BattleEffectConfig* ProbabilityEffectConfig = nullptr;
  bool CheckSenderStatus = false, ForceChangeDamageValue = false;
  Array<IVaryingNumber> DamageValue, FinalDamagePercent;
  std::int32_t IntervalTriggerCount = 0;
  bool IsHealEffect = false;
  Array<IVaryingNumber> VampirePercent;
  std::int32_t TriggerTimes = 0, DamageTriggerTImes = 0;
  Array<IVaryingNumber> ClearDamageValue;
  const BattleEffectConfig* ClearDamageConfig = nullptr;
  bool isEndCheckEffect = false;
  Text EffectCaster;
};

// Changes how a StatisticsTimesEffectConfig counts.
struct StatisticsTimesRefreshEffectConfig : BattleSystemConfig::BattleEffectConfig {
  std::int64_t StatisticsTimesEffectId = 0;
  double AddIntervalTime = 0;
  Array<IVaryingNumber> AddProbability, Threshold;
};

// Answers an event if conditions hold.
struct EventConditionEffectConfig : BattleSystemConfig::BattleEffectConfig {
  EActionEvent EventType{};
  std::int32_t EffectTimes = 0;
  bool IsCombine = false;
  ComparerRows Conditions;
  bool IgnoreStartEffect = false;
  EffectRows SuccessEffects, LoseEffects;
  std::int32_t RoleTriggerCount = 0;
  ERoleRelationType RelationType{};
  const BattleComparerConfig* AddCountCondition = nullptr;
  std::int32_t AddConditionNumber = 0, MaxEffectTimes = 0;
  Array<std::int64_t> ListenDamageType;
  std::int64_t ChangeDamageType = 0;
};

// Raises a property at an event when a comparison holds.
struct EventChangeConditionEffectConfig : BattleSystemConfig::BattleEffectConfig {
  EActionEvent EventType{};
  std::int32_t EffectTimes = 0;
  bool IsAbs = false;
  double CompareValue = 0;
  ERoleProperty Properties{};
  Array<IVaryingNumber> PropertyValues;
  std::int32_t AddMaxCount = 0;
  EffectRows SuccessEffects;
  bool IsChangAbs = false;
  Array<IVaryingNumber> LayerChangePercent;
};

// Answers events of the whole battle.
struct SceneEventEffectConfig : BattleSystemConfig::BattleEffectConfig {
  ESceneEvent ConditionType{};
  Array<std::int64_t> DeathChiefSids;
  ERoleRelationType RelationType{};
  EffectRows WorkingEffects;
};

// Answers a death.
struct DeathSplashEffectConfig : BattleSystemConfig::BattleEffectConfig {
  ERoleRelationType RelationType{};
  EComparer ComparerDisType{};
  float ComparerDis = 0;
  EffectRows AddEffects = kEmpty;
  Array<ERoleStatus> CheckStatus = kEmpty;
  bool IsCheckStatusCombine = false;
};

// Marks a unit, and answers damage to it.
struct TagTargetEffectConfig : BattleSystemConfig::BattleEffectConfig {
  EffectRows DefaultEffects;
  const BattleSkillConfig* SourceFilterSkillConfig = nullptr;
  Array<std::int64_t> DamageTypes;
  Text EffectTarget;
  EffectRows AdditionalEffects;
};

struct DelayEffectConfig : BattleSystemConfig::BattleEffectConfig {
  EffectRows DelayEffects;
  Array<IVaryingNumber> DurationMapping, IntervalMapping;
  double TriggerInterval = 0;
};

// Gives an effect to whoever is near, and takes it back.
struct HaloEffectConfig : BattleSystemConfig::BattleEffectConfig {
  const BattleSkillConfig* FilterSkillConfig = nullptr;
  const BattleEffectConfig *AddEffectConfig = nullptr, *DispelEffectConfig = nullptr;
  Array<std::int64_t> EffectTriggerCheckArr;
  const BattleEffectConfig* AddEffectConfigWithCount = nullptr;
};

// A halo around a hero, for one kind of troops.
struct HeroHaloEffectConfig : BattleSystemConfig::BattleEffectConfig {
  std::int32_t commanderType = 0;
  Text eventType, EffectTarget;
  EffectRows Effects;
  SkillRows CasterSkills;
};
