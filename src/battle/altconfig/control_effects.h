// Effects that make units act, move or look different.
#pragma once

#include "battle/altconfig/effects.h"

struct SkillCastEffectConfig : BattleSystemConfig::BattleEffectConfig {
  bool ChangeSender = false, IsCoverPos = false, SearchByReciver = false, ChangeReciver = false;
  SkillRows CasterSkills;
};

// Casts a skill again.
struct SpellComboEffectConfig : BattleSystemConfig::BattleEffectConfig {
  ESkillType SkillType{};
  Array<IVaryingNumber> Probability;
  double DecayProbability = 0;
  Array<std::int64_t> CheckBehaviorId;
  std::int32_t PlayMaxNumber = 0;
};

// The unit can use its super skill once more.
struct UseSuperSkillAgainConfig : BattleSystemConfig::BattleEffectConfig {};

// Gives an action another search for targets.
struct ReplaceSkillEffectConfig : BattleSystemConfig::BattleEffectConfig {
  std::int64_t BehaviorId = 0, SourceSkillId = 0;
  const BattleSkillConfig* TargetSkillConfig = nullptr;
};

// Puts other effects in the place of one.
struct ReplaceAdditionalEffectConfig : BattleSystemConfig::BattleEffectConfig {
  Array<std::int64_t> CheckEffectIds;
  const BattleEffectConfig* ReplaceEffect = nullptr;
  EffectRows NewEffects;
  double Vlaue1 = 0, Vlaue2 = 0;
  Array<IVaryingNumber> FactorsValue1, FactorsValue2, FactorsValue3;
  EffectRows ValueEffects1;
  ComparerRows Comparers1;
};

// Further attacks after a hit.
struct QuickAttackEffectConfig : BattleSystemConfig::BattleEffectConfig {
  std::int32_t QuickAttackCount = 0;
  Array<std::int64_t> DamageTypes;
  Array<IVaryingNumber> Probability;
  bool IsFloating = false, IsReplaceAttackSearch = false;
  const BattleSkillConfig* SearchSkillConfig = nullptr;
};

// A volley.
struct SalvoEffectConfig : BattleSystemConfig::BattleEffectConfig {
  const BattleBehaviorConfig* SalvoBehaviorConfig = nullptr;
  const EffectViewConfig *AttackerIconEffectPath = nullptr, *DefenderIconEffectPath = nullptr;
};

// Many attack one.
struct ConvergeAttackEffectConfig : BattleSystemConfig::BattleEffectConfig {
  ERoleRelationType RelationType = ERoleRelationType::Allies;
  Array<EArmsType> ArmsType{EArmsType::All};
  EffectRows DefenerExtendEffects = kEmpty, AttackerExtendEffects = kEmpty,
             ExtendEffectsWhenDefenerDeath = kEmpty;
};

// Runs at the enemy.
struct ChargeEffectConfig : BattleSystemConfig::BattleEffectConfig {
  const BattleEffectConfig *MoveEffectConfig = nullptr, *ChargeDamageEffectConfig = nullptr;
  EffectRows SuccessEffects;
  const EffectViewConfig *AttackerSuccessIconPath = nullptr, *DefenderSuccessIconPath = nullptr,
                         *SuccessEffectPath = nullptr, *LoseEffectPath = nullptr;
  double LoopCD = 0;
};

// Adds effects to charges that work.
struct CommonChargeEffectConfig : BattleSystemConfig::BattleEffectConfig {
  EffectRows ToSelfEffects = kEmpty, ToTargetEffects = kEmpty;
};

// Counters a charge.
struct CounterEffectConfig : BattleSystemConfig::BattleEffectConfig {
  const BattleEffectConfig* MoveEffectConfig = nullptr;
  double Percent = 0;
  EffectRows SuccessEffects;
  const EffectViewConfig *AttackerSuccessIconPath = nullptr, *DefenderSuccessIconPath = nullptr,
                         *SuccessEffectPath = nullptr, *LoseEffectPath = nullptr;
  double LoopCD = 0;
  std::int32_t InitCounterTime = 0, MaxCounterTime = 0;
};

// Puts the unit behind an army.
struct SneakEffectConfig : BattleSystemConfig::BattleEffectConfig {
  std::int32_t Position = 0;
};

// Makes others attack the unit.
struct TauntEffectConfig : BattleSystemConfig::BattleEffectConfig {
  EffectRows Effects;
  const EffectViewConfig *AttackerFloatingPath = nullptr, *DefenderFloatingPath = nullptr;
  EffectRows NotDamageAddEffects;
};

struct CameraShakeEffectConfig : BattleSystemConfig::BattleEffectConfig {
  double AmplitudeX = 0, AmplitudeY = 0, AmplitudeZ = 0, ShakeDuration = 0, ShakeInterval = 0;
};
