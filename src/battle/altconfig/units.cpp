#include "battle/altconfig/units.h"

namespace BattleSystemConfig {

DESCRIBE(BattleRoleConfig, Config) {
  COLUMNS((Name, "name"), (Sex, "sex"), (Country, "country"), (AttackFactor, "factors of the normal attack"),
          (ApparatusSoliderSid, "troop id of the siege engine"),
          (Cost, "what it takes to command this hero"));
}
DESCRIBE(SoliderArmyConfig, Config) {
  COLUMNS((BaseSoliderSid, "id of the basic soldier"), (ArmsType, "kind of troops"),
          (MoveSpeed, "speed at first"), (GetCloseMaxSpd, "highest speed"),
          (GetCloseSpdFactor, "how fast it speeds up"), (PostitionType, "row of the formation"),
          (CollisionWeight, "how hard it is to push aside"), (CollisionRadius, "room that it takes"),
          (AttackMaxRange, "farthest distance of an attack"),
          (AttackMinRange, "nearest distance of an attack"), (AttackId, "normal attack"),
          (BattleEffectConfigs, "effects that it always has"));
}
DESCRIBE(BattleBehaviorConfig, Config) {
  COLUMNS(
      (describe, "note for designers", Exported("string")),
      (SkillNameIcon, "image of its name", Exported("string")), (SkillHeroIcon, "image of the hero"),
      (EnemySkillNameIcon, "image for an enemy's hero", Exported("string")),
      (SkillFloatingEffectPath, "view effect that floats up", Followed),
      (SkillFloatingEffectOffset, "its offset"), (SkillProcedureID, "how a super skill proceeds"),
      (IsPause, "whether the battle pauses for it"),
      (StrengthDuration, "seconds of gathering strength", Exported("float")),
      (PerformDuration, "seconds of the release", Exported("float")),
      (arrowPath, "arrow that is shown", Exported("long"), Followed), (arrowDuration, "seconds it flies"),
      (arrowPause, "whether its flight pauses"), (BehaviorDelay, "seconds before it begins"),
      (BehaviorAnim, "animation", Exported("string")),
      (EffectTimes, "seconds before each view effect", Exported("float[]")),
      (BehaviorEffect, "view effects of the release", Exported("long[]")),
      (StrengthDelay, "seconds before strength is gathered", Exported("float")),
      (StrengthAnim, "animation of that", Exported("string")),
      (StrengthTimes, "seconds before each of its view effects", Exported("float[]")),
      (StrengthEffect, "view effects of that", Exported("long[]")),
      (ArmyEffect, "view effects of the soldiers", Asset, Followed),
      (ArmyDelayTime, "seconds before each of them"), (Duration, "seconds it takes on the own side"),
      (EnemyDuration, "seconds it takes on the enemy's side"),
      (FocusTime, "seconds of the camera's attention"),
      (Cd, "seconds before it can be done again", Exported("float")),
      (LoopCd, "seconds between repetitions", Exported("float")), (AudioId, "sounds"),
      (AudioDelayTime, "seconds before them"), (times, "seconds before each skill"),
      (battleSkills, "skills", Followed),
      (TriggerConditionNum, "the skills, by place, that it needs to begin"),
      (PerformConditionNum, "the skills, by place, whose targets it needs to be shown"),
      (SkillAudioId, "sound of the skill"), (SkillAudioDelayTime, "seconds before that sound"),
      (RageCost, "rage it takes"), (SkillSciptName, "script that shows it", Asset),
      (NextId, "action that follows"), (nextPlayRand, "chance that a random one follows"),
      (LinkIds, "actions of an attack in several parts"), (isLinkReplace, "whether they replace this one"),
      (CastSkillInterval, "seconds between casts"), (InitSkillTime, "seconds an opening skill is shown"),
      (skillType, "kind of skill", Exported("int")),
      (OpenSkillPrecondition, "what an opening skill needs of the team"),
      (skillSource, "whether the hero or a treasure has it", Exported("int")),
      (ActionEvents, "passive skill: events that count"),
      (StatisticCounts, "passive skill: how many of each it takes"),
      (ComparerConfig, "passive skill: a condition"), (PerformTime, "passive skill: how often it may work"),
      (startTextId, "texts of the report when it starts"),
      (triggerTextId, "texts of the report when it works"), (endTextId, "texts of the report when it ends"),
      (BattleRecordEffects, "effects that count in the battle's statistics"),
      (HalfPerformType, "how the portrait is shown", Exported("int")));
}

}  // namespace BattleSystemConfig
