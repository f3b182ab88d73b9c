// Effects that change a unit's properties, skills and statuses, or its other effects.
#pragma once

#include "battle/config/effects.h"

namespace BattleSystem {

// Changes properties while it lasts.
struct BuffEffectConfig : BattleEffectConfig {
  Array<ERoleProperty> Properties = kEmpty;
  Array<IVaryingNumber> PropertyValues = kEmpty;
  Array<bool> IsMults = kEmpty;
  Array<ERoleProperty> CasterProperties = kEmpty;
  Array<IVaryingNumber> CasterPropertyValues = kEmpty;
  bool IsStackable = true;
  std::int32_t MaxLayers = 1;
  IVaryingNumber Probability = ConstantVarNumber(1);
  bool isPassive = false, isShowFloating = false;
};

struct FixSpeedBuffConfig : BattleEffectConfig {
  EAttackBehaviorType attackType{};
  IVaryingNumber attackSpeed = ConstantVarNumber::ZERO;
  bool IsStackable = true;
  std::int32_t MaxLayers = 1;
  bool IsGain = false;
  ERoleSpecialProperty EProperty{};
};

struct SkillPropertyChangeEffectConfig : BattleEffectConfig {
  std::int64_t TargetSkillId = 0;
  Text SkillProperties, ChangeValues;
  EBehaviorType SkillType = EBehaviorType::Attack;
  Text Operators;
  PropertyChangeType ValueType{};
  bool isPassive = false;
};

// Filled by code: sheets store only BattleEffectConfig's columns.
struct EffectPropertyChangeEffectConfig : BattleEffectConfig {
  std::int64_t TargetEffectId = 0;
  Text EffectProperties, ChangeValues;
  EBehaviorType SkillType = EBehaviorType::Attack;
  Text Operators;
  PropertyChangeType ValueType{};
  bool isPassive = false;
};

struct InmunityEffectConfig : BattleEffectConfig {
  bool isPassive = false;
  Array<ERoleStatus> InmunityStatus = kEmpty;
  Array<EEffectType> InmunityTypes = kEmpty;
};

struct DispelEffectConfig : BattleEffectConfig {
  Array<ERoleStatus> DispelEffectStatus;
  Array<EEffectType> DispelEffectTypes;
  std::int64_t DispelEffectSid = 0;
  bool IsShowFloating = false;
};

struct ExtandEffectConfig : BattleEffectConfig {
  Array<ERoleStatus> TargetStatus;
  IVaryingNumber OverTime;
};

struct ExtandTypeEffectConfig : BattleEffectConfig {
  Array<EEffectType> TargetTypes;
  bool IsForSelf = false;
  IVaryingNumber OverTime;
  bool IsMults = false;
};

// Counts how often it was given, with an effect for each number.
struct StacksEffectConfig : BattleEffectConfig {
  IVaryingNumber StackEndTime;
  bool IsDecrement = false;
  EffectRows StartEffects, EndEffects, ContinueEffects;
  std::uint32_t MaxStacks = 1;
};

struct PetrifyEffectConfig : BattleEffectConfig {
  float TotalTime = 0;
};

struct BanPassiveEffectConfig : BattleEffectConfig {
  std::int64_t SID = 0;
};

// Takes the unit out of play.
struct RoleDisappearEffectConfig : BattleEffectConfig {
  bool IsHideTroops = false;
};

struct TroopEffectConfig : BattleEffectConfig {
  Text TroopEffect;
};

struct InvincibleEffectConfig : BattleEffectConfig {};

struct StiffEffectConfig : BattleEffectConfig {};

struct TauntEffectConfig : BattleEffectConfig {};

struct LockTargetEffectConfig : BattleEffectConfig {};

}  // namespace BattleSystem
