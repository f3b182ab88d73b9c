/*
 * Describes the columns of two kinds of condition that other rows link to, one about units in a
 * battle and one about a team's make-up. Both hold only data; whoever reads the row does the
 * comparing.
 */
#include "battle/altconfig/queries.h"

namespace BattleSystemConfig {

// Two operands are combined first, and only the result is compared: with the default Add, 300 and
// 100 give 400, which Comparer then sets against ComparerValue.
DESCRIBE(BattleComparerConfig, Config) {
  COLUMNS((ComparerType, "kind of comparison; None: of properties"), (ComparerTarget1, "first unit"),
          (ComparerProperty1, "its property"), (Status1, "its status"),
          (FixedValue, "its property's value, when fixed"), (Operator, "how the two are combined"),
          (ComparerTarget2, "second unit"), (ComparerProperty2, "its property"), (Status2, "its status"),
          (Comparer, "how the result is compared"), (ComparerValue, "with what"),
          (FixedValue1, "a fixed number for the first unit"),
          (PropertyEnum, "property whose highest value in the team counts"));
}
// A text that opens with a kind's name marks a column for that PreconditionsType. The three
// ArmsCountCheck lists belong together by position, so keep their lengths equal.
DESCRIBE(PreconditionsConfig, Config) {
  COLUMNS((CampType, "whose team"), (HasNumberLimit, "whether it needs a number of heroes"),
          (MinChiefCount, "that number"), (PreconditionsType, "kind of condition"),
          (SameArmsParam, "SameArms: the troops"), (MustIncludeArmsParams, "MustIncludeArms: the troops"),
          (ArmsCountCheckArms, "ArmsCountCheck: the troops that are counted"),
          (ArmsCountCheckSymbols, "ArmsCountCheck: how each count is compared"),
          (ArmsCountCheckCounts, "ArmsCountCheck: with what"), (RoleSid, "RoleSid: the heroes"),
          (ArmsType, "ArmyType: the troops"));
}

}  // namespace BattleSystemConfig
