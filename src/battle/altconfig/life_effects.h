// Effects that keep units alive: healing, stolen life, shields, and fighting on after death.
#pragma once

#include "battle/altconfig/effects.h"

namespace BattleSystemConfig {

// Damage heals whoever deals or takes it.
struct VampireEffectConfig : BattleEffectConfig {
  Array<std::int64_t> AttackTypes;
  EVampireConditionType conditionType{};
  Array<IVaryingNumber> VampireValue;
  double Probability = 1;
  const BattleEffectConfig* HealEffectConfig = nullptr;
  Array<IVaryingNumber> EffectInterval;
  bool IsVampireSender = false;
  std::int32_t MaxExecTimes = 0;
  const BattleSkillConfig* CondFilterSkillConfig = nullptr;
};

// Changes how much life is stolen at the very end.
struct FinalVampireEffectConfig : BattleEffectConfig {
  Array<IVaryingNumber> FinalVampirePercent, FinalVampireProbability;
  bool IsForSelf = false;
  Array<std::int64_t> CheckEffectIDs;
  bool SettleImmediately = false;
};

// Damage taken becomes strength.
struct VampireAddForceEffectConfig : BattleEffectConfig {
  double VampireValue = 0, EffectInterval = 0;
  EffectRows BattleEffectConfigs;
  Array<ERoleStatus> CheckEffectStatus;
  Array<EEffectType> CheckEffectType;
  double CurrentTearingValue = 0;
  Array<std::int64_t> DamageTypes;
  bool isOverlay = false;
};

struct ShieldEffectConfig : BattleEffectConfig {
  Array<IVaryingNumber> FixedShield;
  EEffectTargetType PropTargetType{};
  Array<ERoleProperty> ExtraProp;
  Array<IVaryingNumber> ExtraPropFactor = kEmpty;
  bool IsAffectedFixedValue = false;
  Array<ERoleProperty> ExtraPropValueProp;
  Array<IVaryingNumber> ExtraPropValueFactor = kEmpty;
  Array<std::int64_t> ShieldType;
  std::int32_t ShieldCount = 0;
  Text ShieldBreakEffect;
  EffectRows Effects, BreakEffects, ChangeWithCountEffects;
  const BattleEffectConfig* HealDamageEffect = nullptr;
  IVaryingNumber HealFactor;
};

}  // namespace BattleSystemConfig

// ---- in the global namespace ----

struct HealEffectConfig : BattleSystemConfig::BattleEffectConfig {
  bool TriggerOnStart = false;
  Array<IVaryingNumber> FixedHeal, SkillFactors;
  EDamageType HealType = EDamageType::StrengthSkill;
  std::int32_t hpType = 0;
  double hpPercent = 0;
  bool UseCasterTroops = false;
  EGetTroopsNum baseTroopsCauseHealType{};
  Array<IVaryingNumber> baseTroopsCauseHealFactor, baseTroopsCauseHealFixedTroops;
  ERoleProperty AppointProperty{};
  double hpShieldPercent = 0;
  const BattleEffectConfig* hpShield = nullptr;
  bool AffectedByTargetHp = false, AffectedByFloor = false;
  Array<IVaryingNumber> AffectedFactor, AffectedMaxFactor;
  bool UseOpenProperty = false;
  const BattleSkillConfig* StatusFilterSkillConfig = nullptr;
  Array<IVaryingNumber> OneStatusPercent, MaxStatusCount, HaveAllHealFactor;
  bool isCheckStatusLayer = false;
  double RecoverAllInjurdTroopsPercent = 0;
  std::int32_t EffectStatusHealType = 0;
};

// Changes healing at the very end.
struct FinalHealEffectConfig : BattleSystemConfig::BattleEffectConfig {
  Array<IVaryingNumber> FinalHealPercent;
  bool IsForSelf = false;
  Array<IVaryingNumber> SkillFactorsMultipleToHeal;
  bool IsOnlyFactorsHealed = false;
  const BattleSkillConfig* CondFilterSkillConfig = nullptr;
  Array<IVaryingNumber> SkillFactorsMultiple;
  const BattleEffectConfig* HealEffectToOthers = nullptr;
};

// Heals, and by chance removes effects or raises properties. A chance of 10000 is certain.
struct FirstAidEffectConfig : BattleSystemConfig::BattleEffectConfig {
  bool isOverHp2Shield = false;
  const BattleEffectConfig* Shieldid = nullptr;
  EffectRows Effects1;
  Array<std::int32_t> rndEffectTypes;
  EffectRows EffectTypes1;
  std::int32_t EffectTypesNum = 0;
  Array<std::int32_t> rndEffectStatus;
  EffectRows EffectStatus1;
  std::int32_t EffectStatusNum = 0;
  Array<std::int32_t> ranAddBuff;
  EffectRows BuffIds;
};

// Answers damage with effects.
struct StartTreatedHealEffectConfig : BattleSystemConfig::BattleEffectConfig {
  ComparerRows Conditions;
  Array<std::int64_t> DamageTypes;
  EffectRows BattleEffectConfigs;
};

// Takes damage for others.
struct InterveneEffectConfig : BattleSystemConfig::BattleEffectConfig {
  Array<IVaryingNumber> InterveneProbability;
  std::int32_t InterveneCount = 0;
  bool IsDamageTransfer = false;
  const BattleSystemConfig::BattleSkillConfig* BattleSkillConfig = nullptr;
  Array<std::int64_t> DamageTypes;
  EffectRows AttackEffects;
  bool IsCombine = false;
  ComparerRows InterveneConditions;
  EffectRows InterveneEffects;
  Array<IVaryingNumber> DamageProportion;
};

// The unit fights on after its death.
struct GhostEffectConfig : BattleSystemConfig::BattleEffectConfig {
  bool GhostRemoveBlood = false;
  double GhostDuration = 0, GhostChangeDuraion = 0;
  Text ReBirthEffect;
  bool ReBirthEffectUseRoleDir = false;
  Array<float> ReBirthEffectRotation = kEmpty;
  Array<Array<float>> ReBirthEffectOffset = kEmpty;
  std::int32_t GhostHpPercent = 0;
  bool GhostCanRecoverRage = false, GhostCanBeHeal = false, GhostCanBeHit = false,
       GhostContainsOtherSkill = false;
  EffectRows ExtraEffect = kEmpty;
};
