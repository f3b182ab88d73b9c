// Effects that deal, change, share, absorb or heal damage.
#pragma once

#include "battle/config/effects.h"

namespace BattleSystem {

// A hit: what most skills do.
struct DamageEffectConfig : BattleEffectConfig {
  IVaryingNumber FixedDamage, FixedReduceDamageRate;
  Array<ERoleProperty> SkillProperties;
  Array<IVaryingNumber> SkillFactors;
  Array<ERoleProperty> TargetProperties;
  Array<IVaryingNumber> TargetFactors;
  EAttackType AttackType{};
  bool isShowPassive = false, IsIgnoreDef = false, IsAffectedByTroops = true, IsBaseOnCaster = true;
  ERoleProperty UpperLimitProperties{};
  IVaryingNumber UpperLimitCoefficient, UpperLimitFixedValue;
  EDamageAttributeType DamageAttribute{};
  IVaryingNumber ExFactor;
};

// Makes certain hits stronger or weaker.
struct FixDamageEffectConfig : BattleEffectConfig {
  Array<EAttackType> AttackType;
  bool IsForSelf = false;
  IVaryingNumber DamageFactor, Probability = ConstantVarNumber(1);
};

// Hurts or heals by a share of what another effect would do.
struct PencentDamageEffectConfig : BattleEffectConfig {
  const BattleEffectConfig* BaseDamage = nullptr;
  IVaryingNumber Pencent = ConstantVarNumber(1);
  EPencentEffectType AffectType{};
};

// Passes damage of the unit on to others.
struct DisplaceDamageEffectConfig : BattleEffectConfig {
  const TargetsSelectionConfig* TargetsSelection = nullptr;
  Array<EAttackType> AttackTypes;
  IVaryingNumber ShareValue, MaxValueRate;
  bool IsHurtSelf = false;
};

// Makes hits stronger under conditions.
struct ConditionDamageEffectConfig : BattleEffectConfig {
  Array<const BattleComparerConfig*> Conditions;
  bool IsCombine = false, IsForSelf = false;
  IVaryingNumber DamageFactor;
};

// Makes hits stronger against statuses.
struct CheckStatusDamageEffectConfig : BattleEffectConfig {
  Array<ERoleStatus> CheckStatus;
  bool IsCombine = false, IsForSelf = false;
  IVaryingNumber DamageFactor;
};

// Carried by each member of a group: all take a share of its damage.
struct ShareDamageEffectConfig : BattleEffectConfig {
  IVaryingNumber ShareValue;
  Array<EAttackType> AttackTypes;
};

// Gathers the group for ShareDamageEffectConfig around the unit.
struct ShareFilterEffectConfig : BattleEffectConfig {
  std::int32_t MaxShareCount = 1;
  IVaryingNumber AttackRange = ConstantVarNumber(50);
  ERoleRelationType RelationType = ERoleRelationType::Enemy;
  Array<ESceneObjectMask> HitObjectMask{ESceneObjectMask::All};
  Array<ERolePosType> TargetPosLimit{ERolePosType::All};
  EffectRows ShareEffects;
  ESortStyleType SortStyle = ESortStyleType::Random;
  ESortOrderType SortOrder{};
  bool isCycle = false;
  Text starPos;
};

// Damage heals whoever deals or takes it.
struct VampireEffectConfig : BattleEffectConfig {
  EAttackType AttackType{};
  EVampireConditionType conditionType{};
  IVaryingNumber VampireValue, Probability;
};

// Damage heals the unit, and neighbours too.
struct RangeVampireEffectConfig : BattleEffectConfig {
  std::int32_t MaxShareCount = 1;
  IVaryingNumber AttackRange = ConstantVarNumber(50);
  ERoleRelationType RelationType = ERoleRelationType::Enemy;
  Array<ESceneObjectMask> HitObjectMask{ESceneObjectMask::All};
  Array<ERolePosType> TargetPosLimit{ERolePosType::All};
  ESortStyleType SortStyle = ESortStyleType::Random;
  ESortOrderType SortOrder{};
  EAttackType AttackType{};
  EVampireConditionType conditionType{};
  IVaryingNumber VampireValue, OtherVampireValue, Probability;
};

struct TearEffectConfig : BattleEffectConfig {
  EAttackType AttackType{};
  EVampireConditionType conditionType{};
  IVaryingNumber VampireValue;
};

// Hits splash over to neighbours.
struct PassiveSpurtEffectConfig : BattleEffectConfig {
  Array<EAttackType> AttackTypes;
  EVampireConditionType conditionType{};
  IVaryingNumber VampireValue;
  std::uint32_t MaxHitCount = 0;
  IVaryingNumber AttackRange = ConstantVarNumber(50);
  ERoleRelationType RelationType = ERoleRelationType::Enemy;
  Array<ERolePosType> TargetPosLimit{ERolePosType::All};
  bool isNotAggro = false;
};

// Sends damage or effects back.
struct ThornsEffectConfig : BattleEffectConfig {
  IVaryingNumber ThornValue;
  EBattleRoleEvent ConditionType = EBattleRoleEvent::RoleDamaged;
  EThornsRelationType RelationType{};
  Array<EAttackType> AttackTypes;
  IVaryingNumber Probability = ConstantVarNumber(1);
  Array<ERoleStatus> DispelEffectStatus;
  Array<EEffectType> DispelEffectTypes;
};

struct ShieldEffectConfig : BattleEffectConfig {
  IVaryingNumber FixedShield;
  Array<ERoleProperty> ExtraProp;
  Array<IVaryingNumber> ExtraPropFactor;
  EAttackType ShieldType = EAttackType::StrengthSkill;
  std::int32_t ShieldCount = 0;
  Text ShieldBreakEffect;
  SkillRows TriggerSkills;
  bool IsIncreaseHp = false;
};

struct HealEffectConfig : BattleEffectConfig {
  IVaryingNumber FixedHeal;
  Array<ERoleProperty> SkillProperties;
  Array<IVaryingNumber> SkillFactors;
  Array<ERoleProperty> TargetProperties;
  Array<IVaryingNumber> TargetFactors;
  EHealType HealType{};
};

struct RageEffectConfig : BattleEffectConfig {
  Array<ERoleProperty> Properties = kEmpty;
  Array<IVaryingNumber> PropertyValues = kEmpty;
  Array<bool> IsMults = kEmpty;
};

struct IgnoreDefenceEffectConfig : BattleEffectConfig {
  Array<EAttackType> AttackType;
  bool IsForSelf = false;
  IVaryingNumber IgnoreRate = ConstantVarNumber(1);
  bool isPassive = false;
};

// Makes certain hits fail.
struct AttackInmunityEffectConfig : BattleEffectConfig {
  Array<EAttackType> AttackType;
  bool IsForSelf = false;
  IVaryingNumber InmunityTime, Probility = ConstantVarNumber(1);
};

}  // namespace BattleSystem
