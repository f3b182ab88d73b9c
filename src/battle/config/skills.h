// What one skill of a behaviour or bullet does: whom it finds, and which effects and bullets they get.
#pragma once

#include "battle/config/rows.h"

namespace BattleSystem {

// Base of all skills; links to them use this class.
struct BattleSkillConfig : Config, TolvekCore::IConfigRef {
  const std::vector<const Config*>& ConfigRef() const override { return kNoRows; }

 protected:
  BattleSkillConfig() = default;
};

// ---- skills that look for targets ----

struct EffectSkillConfig : BattleSkillConfig {
  Text describe;
  std::uint32_t MaxHitCount = 1;
  IVaryingNumber AttackRange = ConstantVarNumber(50), EffectProbability = ConstantVarNumber(1),
                 EffectInterval = ConstantVarNumber::ZERO;
  Array<ESceneObjectMask> HitObjectMask{ESceneObjectMask::All};
  ERoleRelationType RelationType = ERoleRelationType::Enemy;
  Array<EPosAreaType> AreaType{EPosAreaType::None};
  Array<ERolePosType> TargetPosLimit{ERolePosType::All};
  EffectRows Effects;
  BulletRows Bullets;

 protected:
  EffectSkillConfig() = default;
};

struct AggroSkillConfig : EffectSkillConfig {};  // the target that the unit already fights
struct TargetLockSkillConfig : EffectSkillConfig {};  // the targets that a bullet hands over

struct CircleSkillConfig : EffectSkillConfig {
  IVaryingNumber AttackInnerRange = ConstantVarNumber::ZERO;
  std::int32_t AoeEffectId = 0;
  float EffectDelayTime = 0;
};

struct RaySkillConfig : EffectSkillConfig {
  IVaryingNumber Width = ConstantVarNumber(1);
  Array<IVaryingNumber> Offset{ConstantVarNumber::ZERO, ConstantVarNumber::ZERO, ConstantVarNumber::ZERO};
};

struct SectorSkillConfig : EffectSkillConfig {
  IVaryingNumber Angle = ConstantVarNumber(90);
};

struct ConditionFilterSkillConfig : EffectSkillConfig {
  ESortStyleType SortStyle = ESortStyleType::Random;
  ESortOrderType SortOrder{};
  Array<EArmsType> CheckArmyType;
  Array<ERoleStatus> CheckEffectStatus;
  Array<EEffectType> CheckEffectTypes;
  Array<std::int64_t> SelectedSid;
  EExArmyType ExArmyType{};
};

// Hits its targets, and other units with other effects.
struct SplitSkillConfig : EffectSkillConfig {
  ESortStyleType SortStyle = ESortStyleType::Random;
  ESortOrderType SortOrder{};
  std::uint32_t ExMaxHitCount = 1;
  IVaryingNumber ExAttackRange = ConstantVarNumber(50);
  ERoleRelationType ExRelationType = ERoleRelationType::Enemy;
  Array<ERolePosType> ExTargetPosLimit{ERolePosType::All};
  EffectRows ExEffects;
  BulletRows ExBullets;
};

struct SummonSkillConfig : EffectSkillConfig {
  ESortStyleType SortStyle = ESortStyleType::Random;
  ESortOrderType SortOrder{};
  Array<ERoleProperty> Properties = kEmpty;
  Array<IVaryingNumber> PropertyValues = kEmpty;
  std::uint32_t MaxCountAtTheSameTime = 1;
  Array<std::int32_t> SummonIndex, RandomIndex;
};

struct ResurrectSkillConfig : EffectSkillConfig {
  ESortStyleType SortStyle = ESortStyleType::Random;
  ESortOrderType SortOrder{};
  Array<EArmsType> CheckArmyType;
  Array<ERoleProperty> Properties = kEmpty;
  Array<IVaryingNumber> PropertyValues = kEmpty;
  Array<std::int64_t> SelectedSid;
  std::uint32_t MaxCountAtTheSameTime = 1;
};

// ---- made by the battle itself: only their ids are stored ----

struct BulletSkillConfig : BattleSkillConfig {
  Text describe;
  BulletRows Bullets;
};

struct BombSkillConfig : BulletSkillConfig {
  EffectRows Effects;
  std::uint32_t MaxHitCount = 0;
  IVaryingNumber AttackRange;
  Array<ESceneObjectMask> HitObjectMask{ESceneObjectMask::All};
  ERoleRelationType RelationType = ERoleRelationType::Enemy;
  Array<ERolePosType> TargetPosLimit{ERolePosType::All};
  ESortStyleType SortStyle = ESortStyleType::Random;
  ESortOrderType SortOrder{};
};

// ---- skills that no behaviour fires ----

// Cast by several heroes together.
struct CooperationSkillConfig : Config {
  Text describe;
  Array<std::int64_t> Participants, Effects;
  float Duration = 0;
  Text EffectPic, EffectNamePic;
  std::int64_t ViewConfigID = 0;
};

struct PassiveSkillConfig : Config {
  Text describe;  // not stored
  EffectRows Effects;
  Array<const BattleRoleConfig*> RoleSid;
};

}  // namespace BattleSystem
