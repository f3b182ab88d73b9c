// The battle's answers to the rows that ask questions (config/queries.h): conditions, and searches for units.
// Rows are shared by all battles and never change, so each battle keeps their state in its RowQueries.
#pragma once

#include "battle/config/queries.h"
#include "battle/sim/define.h"
#include "battle/sim/fast_iteration_dictionary.h"

namespace BattleSystem {

class RowQueries {
 public:
  using EComparer = ComparerDefine::EComparer;
  using EComparerProperty = ComparerDefine::EComparerProperty;
  using EComparerTarget = ComparerDefine::EComparerTarget;
  using EOperator = ComparerDefine::EOperator;

  // Sets the level at which the row's ComparerValue is read. Before any call, the row's own level counts.
  void SetLevel(const BattleComparerConfig& row, const LevelVaryingExtension& ex);
  // False when a unit that the row compares is missing.
  bool GetComparerResult(const BattleComparerConfig& row, BattleRole* target, BattleRole* caster,
                         double sceneEventParam = 0) const;
  // The same for an effect's list of conditions. Hold evaluates each, even when the answer is known; an empty
  // list holds.
  void SetLevel(const Array<const BattleComparerConfig*>& rows, const LevelVaryingExtension& ex);
  bool Hold(const Array<const BattleComparerConfig*>& rows, bool all, BattleRole* target, BattleRole* caster,
            double sceneEventParam) const;

  // Takes MaxCount candidates from the end of the sorted list, the last first, and gives each the row's
  // ShareEffects. The next search by the row refills the returned list.
  Roles& GetTargets(const TargetsSelectionConfig& row, const LevelVaryingExtension& ex, BattleRole& caster,
                    BattleEffect& effect, const BattleRole* centre = nullptr);

  // The steps of a condition. An unknown property throws; an unknown operator adds, an unknown comparer is
  // Equal.
  static BattleRole* GetComparerTarget(BattleRole* target, BattleRole* caster, EComparerTarget which);
  static double GetComparerValue(BattleRole* unit, EComparerProperty property, double sceneEventParam);
  static double GetOperatorValue(double a, double b, EOperator operation);  // 0 when dividing by 0
  static bool GetComparer(double a, double b, EComparer comparer);

  // `campFlag` 0 is the unit's own side, 1 the other; of defenders, the current wave.
  // Counts the living, without pets.
  static double GetNumbers(const BattleRole& unit, int campFlag, bool exceptFar, bool exceptNear);
  // These two remove the pets from the battle's own list, for good. The dead count.
  static std::int32_t GetArmsCountOfTeam(const BattleRole& unit, int campFlag, EArmsType armsType);
  static List<BattleChief*>& GetBattleChief(const BattleRole& unit, int campFlag);

 private:
  FastIterationDictionary<const BattleComparerConfig*, LevelVaryingExtension> levels_;
  FastIterationDictionary<const TargetsSelectionConfig*, Roles*> tempLists_;
};

}  // namespace BattleSystem
