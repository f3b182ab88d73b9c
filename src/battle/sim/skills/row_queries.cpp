#include "battle/sim/skills/row_queries.h"

#include <algorithm>

#include "battle/effects/effect.h"
#include "battle/sim/minds/behavior.h"
#include "battle/sim/skills/battle_utils.h"
#include "battle/sim/units/aggro.h"
#include "battle/sim/units/chiefs.h"
#include "battle/sim/zr_battle.h"
#include "core/qn_utils.h"
#include "core/text.h"

namespace BattleSystem {
namespace {

using Asked = ComparerDefine::EComparerProperty;
using P = ERoleProperty;
using E = EEffectType;

constexpr std::pair<Asked, P> kProperties[] = {{Asked::Hp, P::Hp},
                                               {Asked::MaxHp, P::MaxHp},
                                               {Asked::RealMaxHp, P::MaxHp},
                                               {Asked::MaxTroops, P::MaxTroops},
                                               {Asked::Rage, P::Rage},
                                               {Asked::MaxRage, P::MaxRage},
                                               {Asked::Aggro, P::Aggro},
                                               {Asked::MoveSpeed, P::MoveSpeed},
                                               {Asked::Level, P::Level},
                                               {Asked::Attack, P::Attack},
                                               {Asked::Defense, P::Defense},
                                               {Asked::Strength, P::Strength},
                                               {Asked::Intellect, P::Intellect},
                                               {Asked::Leadership, P::Leadership},
                                               {Asked::Hit, P::Hit},
                                               {Asked::Dodge, P::Dodge},
                                               {Asked::Crit, P::Crit},
                                               {Asked::Tenacity, P::Tenacity},
                                               {Asked::ChiefAttack, P::ChiefAttack},
                                               {Asked::ChiefDefense, P::ChiefDefense},
                                               {Asked::TroopsAttack, P::TroopsAttack},
                                               {Asked::TroopsDefense, P::TroopsDefense}};

// How many effects with one of these marks a unit carries.
constexpr std::pair<Asked, std::uint32_t> kEffectCounts[] = {
    {Asked::NumbersOfGain, Bits(E::Gain1, E::Gain2, E::Gain3)},
    {Asked::NumbersOfDebuff, Bits(E::Debuff, E::Debuff2, E::Debuff3)},
    {Asked::NumbersGain1, Bits(E::Gain1)},
    {Asked::NumbersGain2, Bits(E::Gain2)},
    {Asked::NumbersGain3, Bits(E::Gain3)},
    {Asked::Numbersdebuff1, Bits(E::Debuff)},
    {Asked::Numbersdebuff2, Bits(E::Debuff2)},
    {Asked::Numbersdebuff3, Bits(E::Debuff3)},
    {Asked::NumbersAbnormalState1, Bits(E::AbnormalState1)},
    {Asked::NumbersAbnormalState2, Bits(E::AbnormalState2)},
    {Asked::NumbersAbnormalState3, Bits(E::AbnormalState3)},
    {Asked::NumbersSustainedRecovery1, Bits(E::SustainedRecovery)},
    {Asked::NumbersSustainedRecovery2, Bits(E::SustainedRecovery2)},
    {Asked::NumbersSustainedRecovery3, Bits(E::SustainedRecovery3)},
    {Asked::SustainedLoseArmy1, Bits(E::SustainedLoseArmy)},
    {Asked::SustainedLoseArmy2, Bits(E::SustainedLoseArmy2)},
    {Asked::SustainedLoseArmy3, Bits(E::SustainedLoseArmy3)}};

List<BattleChief*>& TeamOf(const BattleRole& unit, int campFlag) {
  ZRBattle& battle = *unit.Battle;
  return unit.Camp == campFlag ? battle.ChiefAttackers
                               : battle.ChiefDefensers.at(std::size_t(battle.BattleIndex));
}

double CountOfSide(const Roles& units, const BattleRole& unit, bool own) {
  return double(std::ranges::count_if(
      units, [&](const BattleRole* other) { return (other->Camp == unit.Camp) == own; }));
}

// How many units of one side its super skill would hit now.
double CountSkillTargets(BattleRole& unit, bool own) {
  Behavior* skill = unit.RoleBehaviors[EBehaviorType::SuperSkill];
  if (!skill || !skill->Is<BattleBehavior>()) return 0;
  const Scratch targets = unit.Battle->Borrow();
  skill->As<BattleBehavior>()->PreGetTargets(unit, *targets);
  return CountOfSide(*targets, unit, own);
}

double ValueFromTables(const BattleRole& unit, Asked asked) {
  for (const auto& [name, property] : kProperties)
    if (name == asked) return unit.Get(property);
  for (const auto& [name, marks] : kEffectCounts) {
    if (name != asked) continue;
    std::int32_t count = 0;
    unit.CheckEffectMark(marks, count);
    return count;
  }
  if (asked >= Asked::NumbersOfSoldier1MyTeam && asked <= Asked::NumbersOfSoldier5EnemyTeam) {
    const int place = int(asked) - int(Asked::NumbersOfSoldier1MyTeam);  // soldiers' properties come in pairs
    return RowQueries::GetArmsCountOfTeam(unit, place % 2, EArmsType(int(EArmsType::Soldier_1) + place / 2));
  }
  throw std::invalid_argument("ComparerProperty：" + TolvekCore::ToText(asked) + " 不能比较");
}

bool IsWanted(const TargetsSelectionConfig& row, const BattleRole& unit) {
  if (unit.Data->PosType != ERolePosType::Near && unit.Data->PosType != ERolePosType::Far) return false;
  if (!BattleUtils::HasStatusAndMarks(unit, row.CheckEffectStatus, row.CheckEffectTypes)) return false;
  return !row.SelectedSid || (unit.RoleConfig && unit.RoleConfig->id == row.SelectedSid);
}

}  // namespace

void RowQueries::SetLevel(const BattleComparerConfig& row, const LevelVaryingExtension& ex) {
  levels_.GetOrAdd(&row) = ex;
}

void RowQueries::SetLevel(const Array<const BattleComparerConfig*>& rows, const LevelVaryingExtension& ex) {
  for (const BattleComparerConfig* row : rows)
    if (row) SetLevel(*row, ex);
}

bool RowQueries::Hold(const Array<const BattleComparerConfig*>& rows, bool all, BattleRole* target,
                      BattleRole* caster, double sceneEventParam) const {
  int holding = 0;
  for (const BattleComparerConfig* row : rows)
    holding += row && GetComparerResult(*row, target, caster, sceneEventParam);
  return holding == rows.size() || (!all && holding > 0);
}

bool RowQueries::GetComparerResult(const BattleComparerConfig& row, BattleRole* target, BattleRole* caster,
                                   double sceneEventParam) const {
  BattleRole* first = GetComparerTarget(target, caster, row.ComparerTarget1);
  BattleRole* second = GetComparerTarget(target, caster, row.ComparerTarget2);
  if (!first || !second) return false;
  const double a = GetComparerValue(first, row.ComparerProperty1, sceneEventParam);
  const double b = GetComparerValue(second, row.ComparerProperty2, sceneEventParam);
  const LevelVaryingExtension* level = levels_.TryGetValue(&row);
  const double value = row.ComparerValue.GetValue(level ? level : &row.LevelVaryingExtension);
  return GetComparer(GetOperatorValue(a, b, row.Operator), value, row.Comparer);
}

BattleRole* RowQueries::GetComparerTarget(BattleRole* target, BattleRole* caster, EComparerTarget which) {
  using enum EComparerTarget;
  BattleRole* unit = which == Caster || which == CasterAggro ? caster : target;
  if (which != SelfAggro && which != CasterAggro) return unit;
  return unit && unit->Aggro ? unit->Aggro->Target() : nullptr;
}

double RowQueries::GetComparerValue(BattleRole* unit, EComparerProperty property, double sceneEventParam) {
  if (!unit) return 0;
  switch (property) {
    using enum EComparerProperty;
    case Zero:
      return 0;
    case One:
      return 1;
    case SceneEventParam:
      return sceneEventParam;
    case BattleFrame:
      return unit->Battle->Frame * BattleDefine::FRAME_DELTA;
    case Camp:
      return unit->Camp;
    case ArmsType:
      return int(unit->Data->ArmsType);
    case PosType:
      return Bits(unit->Data->PosType);
    case Definition:
      return unit->RoleConfig ? unit->RoleConfig->Definition : 0;
    case NumbersOfMyTeam:
      return GetNumbers(*unit, 0, false, false);
    case NumbersOfEnemyTeam:
      return GetNumbers(*unit, 1, false, false);
    case NearNumbersOfMyTeam:
      return GetNumbers(*unit, 0, true, false);
    case NearNumbersOfEnemyTeam:
      return GetNumbers(*unit, 1, true, false);
    case FarNumbersOfEnemyTeam:
      return GetNumbers(*unit, 1, false, true);
    case NumbersOfDeathMyTeam:
      return CountOfSide(unit->Battle->DeathHeros, *unit, true);
    case NumbersOfDeathEnemyTeam:
      return CountOfSide(unit->Battle->DeathHeros, *unit, false);
    case NumbersOfDeath:
      return double(unit->Battle->DeathHeros.size());
    case NumbersOfSkillHitMyTeam:
      return CountSkillTargets(*unit, true);
    case NumbersOfSkillHitEnemyTeam:
      return CountSkillTargets(*unit, false);
    default:
      return ValueFromTables(*unit, property);
  }
}

double RowQueries::GetOperatorValue(double a, double b, EOperator operation) {
  switch (operation) {
    case EOperator::Sub:
      return a - b;
    case EOperator::Mul:
      return a * b;
    case EOperator::Div:
      return b == 0 ? 0 : a / b;
    case EOperator::Mod:
      return b == 0 ? 0 : std::fmod(a, b);  // exact everywhere
    default:
      return a + b;
  }
}

bool RowQueries::GetComparer(double a, double b, EComparer comparer) {
  switch (comparer) {
    case EComparer::NoEqual:
      return a != b;
    case EComparer::MoreThan:
      return a > b;
    case EComparer::LessThan:
      return a < b;
    case EComparer::MoreThanOrEqual:
      return a >= b;
    case EComparer::LessThanOrEqual:
      return a <= b;
    default:
      return a == b;
  }
}

double RowQueries::GetNumbers(const BattleRole& unit, int campFlag, bool exceptFar, bool exceptNear) {
  return double(std::ranges::count_if(TeamOf(unit, campFlag), [&](const BattleChief* chief) {
    if (chief->Is<BattlePet>() || chief->CheckDeath()) return false;
    if (exceptFar) return chief->Data->PosType != ERolePosType::Far;
    return !exceptNear || chief->Data->PosType != ERolePosType::Near;
  }));
}

std::int32_t RowQueries::GetArmsCountOfTeam(const BattleRole& unit, int campFlag, EArmsType armsType) {
  const auto armsOf = [](const BattleChief* chief) { return chief->Data->ArmsType; };
  return std::int32_t(std::ranges::count(GetBattleChief(unit, campFlag), armsType, armsOf));
}

List<BattleChief*>& RowQueries::GetBattleChief(const BattleRole& unit, int campFlag) {
  List<BattleChief*>& team = TeamOf(unit, campFlag);
  std::erase_if(team, [](const BattleChief* chief) { return chief->Is<BattlePet>(); });
  return team;
}

Roles& RowQueries::GetTargets(const TargetsSelectionConfig& row, const LevelVaryingExtension& ex,
                              BattleRole& caster, BattleEffect& effect, const BattleRole* centre) {
  using TolvekCore::QNUtils::CombineMask;
  Roles*& kept = tempLists_.GetOrAdd(&row);
  if (!kept) kept = caster.Battle->New<Roles>();
  Roles& chosen = *kept;
  chosen.clear();

  const Scratch candidates = caster.Battle->Borrow();
  if (caster.GetInteractiveAvatars(row.RelationType, *candidates, false, false).empty()) return chosen;
  const double range = effect.Value(row.AttackRange);
  BattleUtils::BattleTargetFliter(centre ? *centre : caster, *candidates, range * range,
                                  CombineMask(row.TargetPosLimit), CombineMask(row.HitObjectMask));
  BattleUtils::BattleTargetSort(caster, *candidates, row.SortStyle, row.SortOrder);
  for (auto unit = candidates->rbegin(); unit != candidates->rend(); ++unit)
    if (std::ssize(chosen) < row.MaxCount && IsWanted(row, **unit)) chosen.push_back(*unit);

  for (std::size_t i = 0; i < chosen.size(); ++i) {  // a listener may search again
    BattleRole& unit = *chosen[i];
    for (const BattleEffectConfig* shared : row.ShareEffects)
      unit.SpawnEffect(shared, ex, caster, effect.ProcessData, &effect);
  }
  return chosen;
}

}  // namespace BattleSystem
