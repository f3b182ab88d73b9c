// Effects that move units, make them act, or change how their acts look.
#pragma once

#include "battle/config/effects.h"

namespace BattleSystem {

// The caster runs at the unit.
struct ChargeEffectConfig : BattleEffectConfig {
  ERoleRelationType HitType = ERoleRelationType::Enemy;
  IVaryingNumber SpeedFactor, EndChargeDistance;
  EffectRows BeHitEffects, ChargeEndEffects, BeChargeEndEffects;
};

// Puts the caster behind the unit, at the end.
struct BlinkEffectConfig : BattleEffectConfig {
  EffectRows BlinkEndEffects, BlinkEndTargetEffects;
};

// Pulls others to the unit.
struct DragingEffectConfig : BattleEffectConfig {
  EFloatType AffectType{};
  IVaryingNumber AffectRadius, HorizontalSpeed, HorizontalTime;
  const TargetsSelectionConfig* TargetsSelection = nullptr;
};

// Throws units up and back.
struct FloatingEffectConfig : BattleEffectConfig {
  EFloatType AffectType{};
  IVaryingNumber AffectRadius, VerticalHight, HorizontalSpeed, HorizontalTime;
};

// Shows its view effect at a place.
struct AOECastEffectConfig : BattleEffectConfig {
  EPetSkillPos PosType{};
  Array<float> EffectOffset;
};

struct SkillCastEffectConfig : BattleEffectConfig {
  SkillRows CasterSkills;
  const BattleBehaviorConfig* CasterBehaviorConfig = nullptr;
  bool IsAttack = false, IsInterrupted = false;
};

struct SwitchSkillEffectConfig : BattleEffectConfig {
  const BattleBehaviorConfig* SwitchBehavior = nullptr;
  EBehaviorType BehaviorType = EBehaviorType::Attack;
  std::uint32_t MaxHitCount = 0;
};

struct DelayUseSkillEffectConfig : BattleEffectConfig {
  SkillRows CasterSkills;
};

struct BattleBehaviorChangeEffectConfig : BattleEffectConfig {
  std::int64_t TargetSID = 0;
  std::int32_t ChangeEffect = 0, NativeEffect = 0;
};

struct BulletEffectChangeConfig : BattleEffectConfig {
  std::int64_t TargetSID = 0;
  EEffectViewType ChangeEffectTypes{};
  std::int32_t ChangeEffect = 0;
};

struct CasterEffectConfig : BattleEffectConfig {
  EffectRows CasterEffects;
};

}  // namespace BattleSystem
