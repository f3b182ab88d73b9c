#include "battle/config/check_effects.h"

namespace BattleSystem {

DESCRIBE(ConditionActiveEffectConfig, BattleEffectConfig) {
  COLUMNS((Conditions, "conditions"), (IsCombine, "whether all must hold, or one"),
          (WorkingEffects, "effects if so"), (LoseEffects, "effects if not"));
}
DESCRIBE(ConditionSwitchEffectConfig, BattleEffectConfig) {
  COLUMNS((Conditions, "conditions, watched all the time"), (IsCombine, "whether all must hold, or one"),
          (WorkingEffects, "effects while so"), (LoseEffects, "effects while not"),
          (MaxHitCount, "ends when it has become so this often; 0: no limit"));
}
DESCRIBE(StatusSwitchEffectConfig, BattleEffectConfig) {
  COLUMNS((Status, "statuses, watched all the time"), (IsCombine, "whether all must be there, or one"),
          (PassedEffects, "effects while so"), (FailedEffects, "effects while not"),
          (MaxHitCount, "ends when it has become so this often; 0: no limit"));
}
DESCRIBE(CheckProbabilityEffectConfig, BattleEffectConfig) {
  COLUMNS((Probability, "chance, 0 to 1"), (WorkingEffects, "effects if it falls so"),
          (LoseEffects, "effects if not"));
}
DESCRIBE(CheckPropertyEffectConfig, BattleEffectConfig) {
  COLUMNS((Properties, "properties of which the target has less than the caster"),
          (IsCombine, "whether it must be all, or one"), (WorkingEffects, "effects if so"),
          (LoseEffects, "effects if not"));
}
DESCRIBE(CheckStatusEffectConfig, BattleEffectConfig) {
  COLUMNS((WorkingStatuses, "statuses"), (IsCombine, "whether all must be there, or one"),
          (WorkingEffects, "effects if so"), (LoseEffects, "effects if not"));
}
DESCRIBE(CheckTypeEffectConfig, BattleEffectConfig) {
  COLUMNS((WorkingTypes, "marks of an effect that is added"), (IsCombine, "whether it must have all, or one"),
          (IsForSelf, "effects that the unit gets, or those that it gives"),
          (WorkingEffects, "effects if so"), (LoseEffects, "effects if not"));
}
DESCRIBE(CheckLevelEffectConfig, BattleEffectConfig) {
  COLUMNS((Level, "level"), (Comparer, "how the effect's own level must compare with it"),
          (WorkingEffects, "effects if so"), (LoseEffects, "effects if not"));
}
DESCRIBE(CheckCareerTypeEffectConfig, BattleEffectConfig) {
  COLUMNS((CareerType, "career of the target"), (WorkingEffects, "effects if so"),
          (LoseEffects, "effects if not"));
}
DESCRIBE(RandomTriggerEffectConfig, BattleEffectConfig) {
  COLUMNS((MinCount, "least times"), (MaxCount, "most times"), (WorkingEffects, "effects each time"));
}
DESCRIBE(RepeatTriggerEffectConfig, BattleEffectConfig) {
  COLUMNS((TriggerMaxCount, "most times"), (Probability, "chance of each; the first failure is the end"),
          (WorkingEffects, "effects each time"));
}
DESCRIBE(IntervalTriggerEffectConfig, BattleEffectConfig) {
  COLUMNS((IntervalEffects, "effects at each interval"), (MaxCount, "most times; 0: no limit"),
          (isPassive, "whether it is a passive"));
}
DESCRIBE(DelayEffectConfig, BattleEffectConfig) {
  COLUMNS((Delaytime, "unused: Duration counts"), (DelayEffects, "effects at the end"));
}

}  // namespace BattleSystem
