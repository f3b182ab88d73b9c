#include "battle/sim/skills/battle_utils.h"

#include <algorithm>
#include <limits>

#include "battle/sim/units/chiefs.h"
#include "battle/sim/zr_battle.h"
#include "core/log.h"
#include "core/math.h"
#include "core/qn_utils.h"
#include "core/stable_sort.h"

namespace BattleSystem::BattleUtils {
namespace {

using namespace TolvekCore;

constexpr QNVector2d _summonBirthPoints[] = {{2.5, 0}, {-2.5, 0}, {2.5, 2.5}, {-2.5, 2.5}, {2.5, 5}};
int _summonIndex = -1;

bool IsBelow(double a, double b) { return a < b || (std::isnan(a) && !std::isnan(b)); }

template <class Key>
void SortBy(Roles& targets, bool descending, Key key) {
  const auto goesFirst = [descending](double a, double b) {
    return descending ? IsBelow(b, a) : IsBelow(a, b);
  };
  const auto keyOf = [&key](const BattleRole* unit) { return double(key(*unit)); };
  TolvekCore::StableSort(targets, goesFirst, keyOf);
}

// The own column comes first, then the nearest; `ascending` sorts the rows in each.
void SortByLine(const BattleRole& role, Roles& targets, bool ascending) {
  constexpr int kLine = BattleDefine::FORMATION_LINE;
  const int column = role.Data->PositionIndex % kLine;
  SortBy(targets, !ascending, [&](const BattleRole& unit) {
    const int aside = kLine * std::abs(unit.Data->PositionIndex % kLine - column);
    return unit.Data->RowNumber + (ascending ? aside : -aside);
  });
}

template <class Wanted>
Roles& Living(Roles& found, const BattleRole& role, Wanted wanted) {
  found.clear();
  const auto counts = [&](const BattleRole& unit) {
    return wanted(unit) && !unit.CheckDeath() && unit.Data->UnitType() != EFightUnitType::Ordnance;
  };
  return role.Battle->Scene->Query(found, counts, Bits(ESceneObjectMask::SkillAffected), true);
}

// Keeps only the units of `line`, if there are any.
void PreferLine(Roles& units, ERolePosType line) {
  const auto elsewhere = [line](const BattleRole* unit) { return unit->Data->PosType != line; };
  if (!std::ranges::all_of(units, elsewhere)) std::erase_if(units, elsewhere);
}

}  // namespace

void BattleTargetSort(const BattleRole& role, Roles& targets, ESortStyleType selectType,
                      ESortOrderType sortType) {
  using P = ERoleProperty;
  const auto by = [&](auto key) { SortBy(targets, sortType == ESortOrderType::HightToLow, key); };
  const auto byProperty = [&](P property) {
    by([property](const BattleRole& u) { return u.Get(property); });
  };
  switch (selectType) {
    using enum ESortStyleType;
    case Random:
      return QNUtils::RamdomSort(targets, role.Battle->Random);
    case LinePosDistance:
      return SortByLine(role, targets, sortType == ESortOrderType::LowToHight);
    case HPCost:
      return by([](const BattleRole& u) { return u.Get(P::MaxHp) - u.Get(P::Hp); });
    case HPPercent:
      return by([](const BattleRole& u) { return u.Get(P::Hp) / u.Get(P::MaxHp); });
    case Distance:
      return by([&](const BattleRole& u) { return role.Position.Distance(u.Position); });
    case PriorityWeight:
      return by([](const BattleRole& u) { return u.RoleConfig ? u.RoleConfig->PriorityWeight : 0; });
    case Aggro:
      return byProperty(P::Aggro);
    case HP:
      return byProperty(P::Hp);
    case Strength:
      return byProperty(P::Strength);
    case Intellect:
      return byProperty(P::Intellect);
    case Leadership:
      return byProperty(P::Leadership);
    case Rage:
      return byProperty(P::Rage);
    case Attack:
      return byProperty(P::Attack);
    case Defense:
      return byProperty(P::Defense);
  }
}

void BattleTargetFliter(const BattleRole& role, Roles& targets, double distanceSquared,
                        std::uint32_t posLimitMask, std::uint32_t hitMask) {
  std::erase_if(targets, [&](const BattleRole* target) {
    return (distanceSquared != 0 && role.Position.DistanceSquared(target->Position) > distanceSquared) ||
           target->Is<BattlePet>() || target->Data->BattleRoleType == EBattleRoleType::Troop ||
           !(Bits(target->Data->PosType) & posLimitMask) || !(target->Mask & hitMask);
  });
}

Roles& Search::Find(BattleRole& role, Roles& targets) const {
  targets.clear();
  role.GetInteractiveAvatars(RelationType, targets, true, true);
  BattleTargetFliter(role, targets, AttackRangeSquared, TargetPosLimit, HitObjectMask);
  return targets;
}

Roles& SortedSearch::Choose(const BattleRole& role, Roles& candidates, std::size_t count) const {
  BattleTargetFliter(role, candidates, AttackRangeSquared, TargetPosLimit, HitObjectMask);
  BattleTargetSort(role, candidates, SortStyle, SortOrder);
  candidates.resize(std::min(candidates.size(), count));
  return candidates;
}

bool HasRowAmong(const BattleRole& unit, const Array<std::int64_t>& ids) {
  return ids.size() == 0 || (unit.RoleConfig && std::ranges::count(ids, unit.RoleConfig->id) > 0);
}

bool HasStatusAndMarks(const BattleRole& unit, const Array<ERoleStatus>& statuses,
                       const Array<EEffectType>& marks) {
  using TolvekCore::QNUtils::CombineMask;
  if (!unit.StatusCheck(CombineMask(statuses))) return false;
  const std::uint32_t mask = CombineMask(marks);
  std::int32_t count = 0;
  return !mask || unit.CheckEffectMark(mask, count);
}

bool HasArmsAmong(const BattleRole& unit, const Array<EArmsType>& arms) {
  return arms.size() == 0 || std::ranges::count(arms, unit.Data->ArmsType) > 0;
}

ERoleRelationType CheckRelation(const BattleRole& avatar, const BattleRole& target) {
  if (&avatar == &target) return ERoleRelationType::Self;
  return avatar.Camp == target.Camp ? ERoleRelationType::AlliesExceptSelf : ERoleRelationType::Enemy;
}

void GetRandomIntArrayByWeight(std::span<const std::int32_t> arr, std::span<const std::int32_t> weight,
                               QNRandom& random, List<std::int32_t>& order) {
  if (arr.size() < 2) return order.assign(arr.begin(), arr.end());
  order.clear();  // holds indexes into `arr` until the end
  if (weight.size() >= arr.size()) {
    const std::int32_t last = weight[arr.size() - 1];
    const std::int32_t bound = last < std::numeric_limits<std::int32_t>::max() ? last + 1 : last;
    const auto firstFreeFrom = [&](std::int32_t value) {
      for (int j = 0; j < std::ssize(arr); ++j)
        if (weight[std::size_t(j)] >= value && std::ranges::find(order, j) == order.end()) return j;
      return -1;
    };
    while (firstFreeFrom(std::min(0, bound)) >= 0)
      if (const int j = firstFreeFrom(random.randomValue(0, bound)); j >= 0) order.push_back(j);
  }
  if (order.size() < arr.size())
    Log::Error("weighted order: ", arr.size() - order.size(), " of ", arr.size(),
               " entries can never be drawn");
  for (std::int32_t& entry : order) entry = arr[std::size_t(entry)];
}

QNVector2d GetAdvanceDirection(const BattleRole& role) {
  if (!role.Battle) return {};
  const QNVector2d attackers = role.Battle->AtkBattlefields.at(0),
                   defenders = role.Battle->DefBattlefields.at(0);
  return (role.Camp == BattleDefine::MY_CAMP ? defenders - attackers : attackers - defenders).Normalized();
}

Roles& GetEnemyCenterPos(Roles& myRoles, const BattleRole& role) {
  return Living(myRoles, role, [&](const BattleRole& unit) { return unit.Camp != role.Camp; });
}

Roles& GetMyCenterPos(Roles& myRoles, const BattleRole& role) {
  return Living(myRoles, role, [&](const BattleRole& unit) { return unit.Camp == role.Camp; });
}

Roles& GetAllCenterPos(Roles& myRoles, const BattleRole& role) {
  return Living(myRoles, role, [](const BattleRole&) { return true; });
}

QNVector2d GetCenterPos(const BattleRole& role, EPetSkillPos petSkillPos) {
  using enum EPetSkillPos;
  const EPetSkillPos aim = petSkillPos;
  const Scratch units = role.Battle->Borrow();
  if (aim == EnemyNear || aim == EnemyCenter || aim == EnemyFar) GetEnemyCenterPos(*units, role);
  if (aim == MyNear || aim == MyCenter || aim == MyFar) GetMyCenterPos(*units, role);
  if (aim == AllCenter) GetAllCenterPos(*units, role);
  if (aim == EnemyNear || aim == MyNear) PreferLine(*units, ERolePosType::Near);
  if (aim == EnemyFar || aim == MyFar) PreferLine(*units, ERolePosType::Far);
  return units->empty() ? role.Position : CenterOf(*units);
}

QNVector2d CenterOf(const Roles& units) {
  QNAABB2d box;
  box.Reset();
  for (const BattleRole* unit : units) box.AddPoint(unit->Position);
  return box.Center();
}

QNVector2d PositionOffsetAdd(QNVector2d direction, QNVector2d offect) {
  return direction.Normalized() * offect.y + QNVector2d(direction.y, -direction.x).Normalized() * offect.x;
}

QNVector2d RotatePos(double x, double y, float angle) {
  const bool backwards = angle > 180;
  const float radians = (backwards ? 360 - angle : angle) * Deg2Rad;
  const double cos = QNMath::Cos(radians), sin = QNMath::Sin(radians);
  if (backwards) return {cos * x - sin * y, cos * y + sin * x};
  return {cos * x + sin * y, cos * y - sin * x};
}

QNRect GetCircleBounds(QNVector2d point, double rad) {
  return {point.x - rad, point.y - rad, 2 * rad, 2 * rad};
}

QNVector2d SummonBirthPoint() {
  _summonIndex = (_summonIndex + 1) % int(std::size(_summonBirthPoints));
  return _summonBirthPoints[_summonIndex];
}

void ResetSummonBirthPoints() { _summonIndex = -1; }

std::array<float, 2> GetChiefOffsetByLevel(const BattleRoleConfig& roleConfig, std::int32_t level) {
  const int steps = roleConfig.ChiefOffset.size();
  if (steps == 0) return {};
  const Array<float>& offset = roleConfig.ChiefOffset[std::clamp(level, 1, steps) - 1];
  if (offset.size() != 2) return {};
  return {offset[0], offset[1]};
}

std::array<float, 2> GetSLGCheifOffsetByLevel(const BattleRoleConfig& roleConfig, std::int32_t level) {
  const auto offset = GetChiefOffsetByLevel(roleConfig, level);
  const Array<float>& more = roleConfig.SLGExOffset;
  if (more.size() != 2) return offset;
  return {offset[0] + more[0], offset[1] + more[1]};
}

std::span<const double> ValuesOf(const Array<IVaryingNumber>& numbers, const LevelVaryingExtension& ex,
                                 ZRBattle& battle) {
  const auto count = std::size_t(numbers.size());
  auto* values = static_cast<double*>(battle.Scene->region.Take(count * sizeof(double)));
  std::ranges::transform(numbers, values, [&](const IVaryingNumber& number) { return number.GetValue(&ex); });
  return {values, count};
}

}  // namespace BattleSystem::BattleUtils
