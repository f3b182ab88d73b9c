// What gives units effects and actions besides their own: talents, stars, treasures, mounts, weapons, bonds.
#pragma once

#include "battle/altconfig/rows.h"

namespace BattleSystemConfig {

struct ArmySkillConfig : Config {
  Text describe;
  std::int32_t type = 0;
  EffectRows effects;
  Array<const BattleBehaviorConfig*> behaviors;
};

struct TalentSystemConfig : Config {
  Text describe;
  std::int32_t type = 0;
  EffectRows Effects;
  bool TeamOnly = false;
};

// What a hero gains with its stars.
struct UpStarSystemConfig : Config {
  Text describe;
  std::int32_t type = 0;
  EffectRows Effects;
  bool TeamOnly = false;
};

struct TreasureConfig : Config {
  Text Name;
  std::int32_t type = 0;
  EffectRows Effects;
  std::int32_t ExclusiveRoleSid = 0;
  Array<std::int64_t> BattleBehaviorIds;
  std::int32_t triggerType = 0;
  Array<EArmsType> ArmyLimits;
};

struct MountSkillConfig : Config {
  Text Name;
  std::int32_t type = 0;
  const BattleSystemConfig::PreconditionsConfig* PreconditionsConfig = nullptr;
  EffectRows Effects;
  Array<std::int64_t> BattleBehaviorIds;
};

// An ornamental weapon.
struct WeaponSkillConfig : Config {
  Text describe;
  std::int32_t type = 0;
  bool TeamOnly = false;
  const BattleSystemConfig::PreconditionsConfig* PreconditionsConfig = nullptr;
  Array<std::int64_t> BattleBehaviorIds;
  EffectRows Effects;
};

// A bond between heroes.
struct BattleFetterConfig : Config {
  Text Desc;
  std::int32_t type = 0;
  EffectRows FetterEffects;
  Array<std::int64_t> RoleIds;
  Array<const BattleBehaviorConfig*> Behaviors;
};

// Effects and skills of all units in the battle.
struct GolobalEffectConfig : Config {
  Text describe;
  std::int32_t type = 0;
  Array<EffectRows> GlobalEffects;
  Array<std::int64_t> GlobalSkills, TextBattleEffectsRoot;
};

}  // namespace BattleSystemConfig
