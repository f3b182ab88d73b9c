#include "battle/config/queries.h"

namespace BattleSystem {

DESCRIBE(BattleComparerConfig, Config) {
  COLUMNS((describe, "note for designers"), (ComparerTarget1, "whose property comes first"),
          (ComparerProperty1, "that property"), (Operator, "how the two are combined"),
          (ComparerTarget2, "whose property comes second"), (ComparerProperty2, "that property"),
          (Comparer, "how the result must compare"), (ComparerValue, "with this number"));
  LOCALS(LevelVaryingExtension);
}

DESCRIBE(TargetsSelectionConfig, Config) {
  COLUMNS((describe, "note for designers"), (MaxCount, "most units"), (AttackRange, "how far it looks"),
          (HitObjectMask, "what it finds"), (RelationType, "whom it finds"),
          (TargetPosLimit, "lines it finds"), (SortStyle, "what decides who comes last"),
          (SortOrder, "most or least first; the last are taken"),
          (CheckEffectStatus, "statuses that a unit has, all of them"),
          (CheckEffectTypes, "marks of effects that a unit has, one of them"),
          (ShareEffects, "effects on everyone found"), (SelectedSid, "the only kind of unit; 0: all"));
}

}  // namespace BattleSystem
