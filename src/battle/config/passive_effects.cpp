#include "battle/config/passive_effects.h"

namespace BattleSystem {

DESCRIBE(PassiveAttackEffectConfig, BattleEffectConfig) {
  COLUMNS((ConditionType, "what the unit must do"), (BeHurtEffects, "effects on whom it did it to"),
          (AttackerEffects, "effects on itself"),
          (MaxHitCount, "ends after so many events, also those that give nothing; 0: never"),
          (TriggerCounter, "how often it must happen for each time"),
          (ResponseTimer, "each within so many seconds of the last; 0: whenever"));
}
DESCRIBE(PassiveBeHurtEffectConfig, BattleEffectConfig) {
  COLUMNS((ConditionType, "what must be done to the unit"), (BeHurtEffects, "effects on itself"),
          (AttackerEffects, "effects on who did it"),
          (MaxHitCount, "ends after so many events, also those that give nothing; 0: never"),
          (TriggerCounter, "how often it must happen for each time"),
          (ResponseTimer, "each within so many seconds of the last; 0: whenever"));
}
DESCRIBE(PassiveBehaviorSelectedEffectConfig, BattleEffectConfig) {
  COLUMNS((ConditionCampType, "on whose side the targets must be"),
          (ConditionBehaviorType, "targets of attacks, skills or both"),
          (AttackerEffects, "effects on who aims"), (DefenderEffects, "effects on the targets"),
          (MaxHitCount, "unused"), (TriggerCounter, "unused"), (ResponseTimer, "unused"));
}
DESCRIBE(PassiveCastSkillEffectConfig, BattleEffectConfig) {
  COLUMNS((ConditionType, "who must cast a skill"), (CastSkillRoleEffects, "effects on who casts"),
          (SelfEffects, "effects on the unit itself"),
          (MaxHitCount, "ends after so many events, also those that give nothing; 0: never"),
          (TriggerCounter, "how often it must happen for each time"),
          (ResponseTimer, "each within so many seconds of the last; 0: whenever"),
          (SelectSid, "the one unit that counts; 0: any"));
}
DESCRIBE(PassiveDeadEffectConfig, BattleEffectConfig) {
  COLUMNS((ConditionType, "who must die"),
          (DeadRoleEffects, "effects on the dead, who take them only with a PassiveSelfDeadEffect"),
          (SelfEffects, "effects on the unit itself"), (MaxHitCount, "most times; 0: no limit"));
}
DESCRIBE(PassiveSelfDeadEffectConfig, BattleEffectConfig) {
  COLUMNS((SelfEffects, "effects on the unit when it dies"));
}
DESCRIBE(PassiveSkillTriggerEffectConfig, BattleEffectConfig) {
  COLUMNS((ConditionType, "what a skill must bring"), (TriggerEffects, "effects on whom it reached"),
          (IsCaster, "whether the unit must cast it; else receive it, without the next three columns"),
          (MaxHitCount, "ends after so many events, also those that give nothing; 0: never"),
          (TriggerCounter, "how often it must happen for each time"),
          (ResponseTimer, "each within so many seconds of the last; 0: whenever"));
}
DESCRIBE(SceneEventEffectConfig, BattleEffectConfig) {
  COLUMNS((ConditionType, "what must happen; so far no SkillChoose event counts"),
          (WorkingEffects, "effects on whom it happens to"), (CasterWorkingEffects, "effects on the caster"),
          (AggroWorkingEffects, "effects on the caster's target"),
          (SelfEffects, "effects on the unit itself"), (Probability, "chance, 0 to 1"),
          (MaxHitCount, "ends after so many events, also those that give nothing; 0: never"),
          (CityBuffCount, "unused"));
}
DESCRIBE(SceneEventListenConfig, BattleEffectConfig) {
  COLUMNS((EventType, "StartStoryBattle or VictoryBattle"), (Args, "what the story is told then"));
}

}  // namespace BattleSystem
