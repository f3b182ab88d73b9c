// Effects that change a unit's properties and statuses, or its other effects.
#pragma once

#include "battle/altconfig/effects.h"

namespace BattleSystemConfig {

// Changes a property while it lasts.
struct BuffEffectConfig : BattleEffectConfig {
  ERoleProperty Properties{};
  Array<IVaryingNumber> PropertyValues;
  bool IsMults = false;
  Array<ERoleProperty> CasterProperties;
  Array<IVaryingNumber> CasterPropertyValues;
  float CasterStartParams = 0;
  double Probability = 1;
  EffectRows Effects;
  bool UseSenderProperty = false, EffectLinked = false, IsEffectAddition = false;
  Array<IVaryingNumber> BaseEffectAddition, DeltaEffectAddition;
  Array<EEffectType> AdditonEffectTypes;
  std::int32_t MaxEffectTypeCount = 0, UseBuildingAddProperties = 0;
};

struct PropertyStealEffectConfig : BattleEffectConfig {
  Array<ERoleProperty> Property;
  ERoleProperty ReplaceProperty{};
  PropertyStealType StealType{};
  Array<IVaryingNumber> Value;
  bool DieRebackProperty = false;
  const BattleEffectConfig *GainBuffEffectConfig = nullptr, *DeBuffEffectConfig = nullptr;
  const BattleSkillConfig* TargetFilterConfig = nullptr;
};

// Carried by both units while PropertyStealEffectConfig lasts.
struct PropertyStealBuffEffectConfig : BattleEffectConfig {};

}  // namespace BattleSystemConfig

// ---- in the global namespace ----

struct RageEffectConfig : BattleSystemConfig::BattleEffectConfig {
  IVaryingNumber RageValue = ConstantVarNumber::ZERO;
};

// Evens out a property between two groups.
struct BalanceEffectConfig : BattleSystemConfig::BattleEffectConfig {
  Array<IVaryingNumber> BalanceValue;
  ERoleProperty SourceProperty{};
  const BattleSkillConfig* SourceFilterConfig = nullptr;
  const BattleEffectConfig* SourceBuffConfig = nullptr;
  ERoleProperty TargetProperty{};
  const BattleSkillConfig* TargetFilterConfig = nullptr;
  const BattleEffectConfig* TargetBuffConfig = nullptr;
};

// Turns one property into another.
struct GetPropertyFromAnotherPropertyEffectConfig : BattleSystemConfig::BattleEffectConfig {
  ERoleProperty fromProperty{}, targetProperty{};
  double fromPropertyOnceValue = 0, targetPropertyOnceValue = 0, maxValue = 0;
};

// Gives effects to the best of the team in each property.
struct MountSkillSpropertyEffectConfig : BattleSystemConfig::BattleEffectConfig {
  EffectRows Strength, Intellect, Leadership;
};

struct InmunityEffectConfig : BattleSystemConfig::BattleEffectConfig {
  std::int32_t InmunityCount = 0;
  Array<ERoleStatus> InmunityStatus;
  Array<EEffectType> InmunityTypes;
  Array<IVaryingNumber> InmunityDamageProbility;
  Array<std::int64_t> InmunityDamageType;
  bool IsCombine = false;
  ComparerRows Conditions;
  EffectRows SuccessEffects;
  bool SuccessAddSender = false;
  std::int32_t OverlayMaxInmunityCount = 0;
};

// Takes away effects.
struct DispelEffectConfig : BattleSystemConfig::BattleEffectConfig {
  Array<ERoleStatus> DispelEffectStatus;
  Array<EEffectType> DispelEffectTypes;
  Array<std::int64_t> DispelEffectIDs;
  std::int32_t DispelLayer = 0;
  Array<IVaryingNumber> Probabilitys;
  std::int32_t DispelEffectNums = 0;
  EffectRows DispelDefeateds;
};

// Lengthens the effects of certain units.
struct ExtendBuffEffectConfig : BattleSystemConfig::BattleEffectConfig {
  Array<IVaryingNumber> ExtendTime;
  bool BothStatus = false;
  Array<ERoleStatus> Status;
};

// Lengthens or shortens the effects of certain units, again and again.
struct BounceEffectsEffectConfig : BattleSystemConfig::BattleEffectConfig {
  Array<ERoleStatus> CheckStatus = kEmpty;
  bool IsCheckStatusCombine = false;
  float ChangeDurationVal = 0;
  bool ChangeDutaionUsePercent = false;
  float TriggerInternal = 0;
};
