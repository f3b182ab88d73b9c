/*
 * Holds the tests with which effects choose between two lists of effects. The plain checks are
 * asked once, by their shared start, which fires a list and ends. The type check answers for the
 * effects it watches, while the switches ask again at each update and act only when the answer
 * changes. Condition rows get their level in ReadRow, before a test asks whether they hold.
 */
#include "battle/effects/checks.h"

#include "battle/sim/zr_battle.h"
#include "core/qn_utils.h"

namespace BattleSystem {
namespace {

using TolvekCore::QNUtils::CombineMask;

// An empty list passes with `all` and fails without it.
bool AllOrAny(const auto& items, bool all, auto holds) {
  return all ? std::ranges::all_of(items, holds) : std::ranges::any_of(items, holds);
}

}  // namespace

void ConditionActiveEffect::ReadRow() { Battle->Queries.SetLevel(Row().Conditions, LvExtension); }

bool ConditionActiveEffect::Passes(BattleRole& target) {
  return Battle->Queries.Hold(Row().Conditions, Row().IsCombine, &target, Caster, SceneEventParam);
}

bool CheckProbabilityEffect::GetProbabilityResult(const BattleRole& target) const {
  return BattleUtils::RollChance(target, TolvekCore::QNMath::Clamp02(Value(Row().Probability)));
}

// Strictly less: a unit level with the caster fails, and so does the caster tested against itself.
// With 80 against 100 and 50 against 40, any passes and all fails.
bool CheckPropertyEffect::CheckProperties(const BattleRole& avatar, bool isComb) const {
  return AllOrAny(Row().Properties, isComb, [&](ERoleProperty p) { return avatar.Get(p) < Caster->Get(p); });
}

bool CheckStatusEffect::Passes(BattleRole& target) {
  return HasFlags(target.StatusMask(), CombineMask(Row().WorkingStatuses), Row().IsCombine);
}

// The effect's level is the first operand and the row's the second; swapped, ordered comparisons
// would turn round.
bool CheckLevelEffect::CheckLevel(std::int32_t level, ComparerDefine::EComparer comparer) const {
  return RowQueries::GetComparer(LvExtension.Lv, level, comparer);
}

// A unit without a RoleConfig fails, and so gets LoseEffects.
bool CheckCareerTypeEffect::Passes(BattleRole& target) {
  return target.RoleConfig && target.RoleConfig->CareerType == Row().CareerType;
}

void CheckTypeEffect::OnEffect(BattleRole& receiver, Effect& effect) {
  const bool passes = HasFlags(effect.EffectTypeMask, CombineMask(Row().WorkingTypes), Row().IsCombine);
  Fire(passes ? Row().WorkingEffects : Row().LoseEffects, receiver);
}

// ---- switches ----

void SwitchEffect::OnEffectStart(BattleRole& target) {
  PassiveEffect::OnEffectStart(target);
  // Runs even when the test fails. Otherwise a failure at the start would equal the initial
  // _isActive and its list would never be given.
  Switch(target, Passes(target));
}

bool SwitchEffect::OnEffectUpdate(BattleRole& target) {
  if (!Enable) return false;
  // Ends one update after the last counted turn. With MaxHitCount 2 and results true, false, true,
  // the second list for true is still given, and the next update stops before testing.
  if (MaxHitCount != 0 && hitCount >= MaxHitCount) return true;
  if (const bool passes = Passes(target); passes != _isActive) Switch(target, passes);
  return PassiveEffect::OnEffectUpdate(target);
}

void SwitchEffect::Switch(BattleRole& target, bool isActive) {
  _isActive = isActive;
  // The old effects are only marked here, before the new ones are spawned.
  for (Effect* effect : _activeEffects) effect->Disperse = true;
  _activeEffects.clear();
  for (const BattleEffectConfig* row : RowsFor(isActive)) {
    Effect* effect = target.SpawnEffect(row, LvExtension, *Caster, ProcessData);
    // Without Cover nothing is remembered, so the next switch leaves these effects alone.
    if (effect && Cover) _activeEffects.push_back(effect);
  }
  // Adds 1 for a pass and 0 for a failure.
  hitCount += isActive;
}

void ConditionSwitchEffect::ReadRow() {
  MaxHitCount = Row().MaxHitCount;
  Battle->Queries.SetLevel(Row().Conditions, LvExtension);
}

bool ConditionSwitchEffect::Passes(BattleRole& target) {
  // No event drives a switch, so the conditions get 0 as the event's number.
  return Battle->Queries.Hold(Row().Conditions, Row().IsCombine, &target, Caster, 0);
}

bool StatusSwitchEffect::Passes(BattleRole& target) {
  return AllOrAny(Row().Status, Row().IsCombine,
                  [&](ERoleStatus status) { return target.StatusCheck(status); });
}

DESCRIBE(ConditionActiveEffect, BattleEffect) {}
DESCRIBE(CheckProbabilityEffect, BattleEffect) {}
DESCRIBE(CheckPropertyEffect, BattleEffect) {}
DESCRIBE(CheckStatusEffect, BattleEffect) {}
DESCRIBE(CheckLevelEffect, BattleEffect) {}
DESCRIBE(CheckCareerTypeEffect, BattleEffect) {}
DESCRIBE(CheckTypeEffect, BattleEffect) {}
DESCRIBE(ConditionSwitchEffect, PassiveEffect) {}
DESCRIBE(StatusSwitchEffect, PassiveEffect) {}

BATTLE_EFFECT(ConditionActiveEffect, ConditionActiveEffectConfig);
BATTLE_EFFECT(CheckProbabilityEffect, CheckProbabilityEffectConfig);
BATTLE_EFFECT(CheckPropertyEffect, CheckPropertyEffectConfig);
BATTLE_EFFECT(CheckStatusEffect, CheckStatusEffectConfig);
BATTLE_EFFECT(CheckLevelEffect, CheckLevelEffectConfig);
BATTLE_EFFECT(CheckCareerTypeEffect, CheckCareerTypeEffectConfig);
BATTLE_EFFECT(CheckTypeEffect, CheckTypeEffectConfig);
BATTLE_EFFECT(ConditionSwitchEffect, ConditionSwitchEffectConfig);
BATTLE_EFFECT(StatusSwitchEffect, StatusSwitchEffectConfig);

}  // namespace BattleSystem
