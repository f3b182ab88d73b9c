// Heroes, troops, and the actions that they take.
#pragma once

#include "battle/altconfig/rows.h"

namespace BattleSystemConfig {

// A hero.
struct BattleRoleConfig : Config {
  Text Name;
  ESexType Sex{};
  ECountryType Country{};
  Array<IVaryingNumber> AttackFactor;
  std::int32_t ApparatusSoliderSid = 0, Cost = 0;
};

// How a kind of troops moves and fights.
struct SoliderArmyConfig : Config {
  std::int32_t BaseSoliderSid = 0, ArmsType = 0;
  double MoveSpeed = 0, GetCloseMaxSpd = 0, GetCloseSpdFactor = 0;
  std::int32_t PostitionType = 0;
  double CollisionWeight = 0, CollisionRadius = 0, AttackMaxRange = 0, AttackMinRange = 0;
  std::int64_t AttackId = 0;
  Array<std::int64_t> BattleEffectConfigs;
};

// One action of a unit, an attack or a skill: how it looks, and which skills fire at their times.
struct BattleBehaviorConfig : Config {
  Text describe, SkillNameIcon, SkillHeroIcon, EnemySkillNameIcon, SkillFloatingEffectPath;
  Array<float> SkillFloatingEffectOffset;
  std::int32_t SkillProcedureID = 0;
  bool IsPause = false;
  float StrengthDuration = 0, PerformDuration = 0;
  const EffectViewConfig* arrowPath = nullptr;
  float arrowDuration = 0;
  bool arrowPause = false;
  float BehaviorDelay = 0;
  Text BehaviorAnim;
  Array<float> EffectTimes;
  ViewRows BehaviorEffect;
  float StrengthDelay = 0;
  Text StrengthAnim;
  Array<float> StrengthTimes;
  ViewRows StrengthEffect, ArmyEffect;
  Array<float> ArmyDelayTime;
  double Duration = 0, EnemyDuration = 0;
  float FocusTime = 0;
  double Cd = 0, LoopCd = 0;
  Array<std::int64_t> AudioId;
  float AudioDelayTime = 0;
  Array<double> times;
  SkillRows battleSkills;
  Array<std::int32_t> TriggerConditionNum{1}, PerformConditionNum{1};
  std::int64_t SkillAudioId = 0;
  float SkillAudioDelayTime = 0;
  double RageCost = 0;
  Text SkillSciptName;
  std::int64_t NextId = 0, nextPlayRand = 0;
  Array<std::int64_t> LinkIds;
  bool isLinkReplace = false;
  float CastSkillInterval = 0, InitSkillTime = 0;
  ESkillType skillType{};
  const PreconditionsConfig* OpenSkillPrecondition = nullptr;
  ESkillSource skillSource{};
  Array<EActionEvent> ActionEvents;
  Array<std::int32_t> StatisticCounts;
  const BattleComparerConfig* ComparerConfig = nullptr;
  std::int32_t PerformTime = 0;
  Array<std::int64_t> startTextId, triggerTextId, endTextId, BattleRecordEffects;
  std::int32_t HalfPerformType = 0;
};

// How an action came out.
struct BattleBehaviorTriggerKey {
  static constexpr std::int32_t Success = 0, PlayLose = 1, PlayOpenLose = 2, PlayStrategyLose = 3,
                                PlaySneakLose = 4;
};

}  // namespace BattleSystemConfig
