// Units, and the actions that they take.
#pragma once

#include "battle/config/rows.h"

namespace BattleSystem {

// A unit: hero, troop, wall, pet, boss, summon.
struct BattleRoleConfig : Config {
  Text Name;
  double MoveSpeed = 4;
  const BattleBehaviorConfig* Attack = nullptr;
  double Aggro = 100, PriorityWeight = 100, CollisionWeight = 10, CollisionRadius = 1;
  ERolePosType PostitionType = ERolePosType::Near;
  EChiefType ChiefType{};
  double AttackMinRange = 0, AttackMaxRange = 5;
  bool IsCanDuel = false;
  double AtkRage = 0, BeHitRage = 0;
  const BattleRoleConfig* Troop = nullptr;
  Array<const BattleBehaviorConfig*> BossAttacks;
  Array<std::uint32_t> BossAttacksOrder;
  Array<const BattleRoleConfig*> Summon;
  EExArmyType ExArmyType{};
  std::int32_t Definition = 0;
  ECareerType CareerType{};
  EDamageAttributeType AttributeType{};
  Array<Array<float>> ChiefOffset;
  Array<float> SLGExOffset;
};

// One action of a unit, an attack or a skill: its skills fire at their times.
struct BattleBehaviorConfig : Config, TolvekCore::IConfigRef {
  Text describe;
  Array<std::string> BehaviorAnim;
  Array<float> EffectTimes;
  Array<std::int32_t> BehaviorEffect;
  Array<std::string> ArmyEffect;
  Array<float> ArmyDelayTime;
  IVaryingNumber Duration;
  float FocusTime = 0;
  IVaryingNumber Cd;
  std::int64_t AudioId = 0;
  float AudioDelayTime = 0;
  Array<IVaryingNumber> times;
  SkillRows battleSkills;
  Array<const BattleRoleConfig*> RoleSid;
  Text icon, cameraEffect;
  float cameraDuration = 0;
  std::int64_t skillHeadId = 0, skillTextId = 0;
  Text skillName;
  EPetSkillPos petSkillPos{};
  Array<float> skillOffset, effectOffset;
  Text SkillSciptName;
  bool isCountDown = false;

  const std::vector<const Config*>& ConfigRef() const override { return kNoRows; }
};

}  // namespace BattleSystem
