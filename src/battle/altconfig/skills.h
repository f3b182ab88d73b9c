// What one skill of an action or bullet does: whom it finds, and which effects they get.
#pragma once

#include "battle/altconfig/rows.h"

namespace BattleSystemConfig {

// Base of all skills; links to them use this class.
struct BattleSkillConfig : Config, RowWords {
 protected:
  BattleSkillConfig() = default;
};

// Looks for targets and gives them effects.
struct EffectSkillConfig : BattleSkillConfig {
  Text describe = "";
  std::int32_t MaxHitCount = 0, MinHitCount = 0;
  double MinAttackRange = 0, AttackRange = 50;
  Array<ESceneObjectMask> HitObjectMask{ESceneObjectMask::All};
  ERoleRelationType RelationType = ERoleRelationType::Enemy;
  Array<ERolePosType> TargetPosLimit{ERolePosType::All};
  Array<ECountryType> Country{ECountryType::All};
  Array<ESexType> Sex{ESexType::All};
  Array<EArmsType> ArmsType{EArmsType::All};
  EffectRows Effects;
  Array<const TimeBombConfig*> TimeBombs;
  Array<std::int64_t> startTextId, triggerTextId, endTextId;
  bool IgnoreConfuse = false, IgnoreGoballistic = false, IgnoreProbabilityLose = false,
       IgnoreClearDeath = false, IsLimitCost = false;
  std::int32_t LimitCost = 0;

 protected:
  EffectSkillConfig() = default;
};

// Bounces from target to target.
struct CatapultSkillConfig : EffectSkillConfig {
  ESortStyleType SortStyle = ESortStyleType::Random;
  ESortOrderType SortOrder{};
  Array<double> Ratios;
};

}  // namespace BattleSystemConfig

// ---- in the global namespace ----

// Finds the target that the unit already fights.
struct AggroSkillConfig : BattleSystemConfig::EffectSkillConfig {};

// Finds the target that was locked before.
struct TargetLockSkillConfig : BattleSystemConfig::EffectSkillConfig {};

// Finds those who come first by some property.
struct ConditionFilterSkillConfig : BattleSystemConfig::EffectSkillConfig {
  ESortStyleType SortStyle = ESortStyleType::Random;
  ESortOrderType SortOrder{};
};

// Finds certain heroes.
struct SidSearchSkillConfig : BattleSystemConfig::EffectSkillConfig {
  Array<std::int64_t> ChiefSids;
  ESearchType SearchType{};
};

// Hits everybody round a point.
struct CircleAttackConfig : BattleSystemConfig::EffectSkillConfig {
  const BattleEffectConfig* damageEffectConfig = nullptr;
  CircleDamageCalculateType DamageCalculateType{};
  double DamageFactor = 0;
};

// Runs through the enemies.
struct ElephantFilterSkillConfig : BattleSystemConfig::EffectSkillConfig {
  Array<ERoleColumnType> TargetColumnLimit{ERoleColumnType::All};
  bool IsColumnLimit = false;
  const EffectViewConfig* ElephantEffectView = nullptr;
  EffectRows OneHitOwnerEffects, NotHitOwnerEffects;
};
