// Functions that choose and order targets, and find points on the battlefield. Sorts are stable and the one
// shuffle draws from the battle's Random, so ties fall the same way in every run. The formulas of combat join
// this namespace in effects/formulas.h.
#pragma once

#include <array>
#include <span>

#include "battle/sim/define.h"
#include "battle/sim/rect.h"
#include "core/qn_utils.h"
#include "core/random.h"

namespace BattleSystem::BattleUtils {

constexpr float Deg2Rad = 0.017453292f;
constexpr double kRadiansPerDegree =
    0.017453292519943295;  // never swap the two constants: fights would change

// ---- targets ----

// NaN lies below all other keys; an unknown style leaves the order.
void BattleTargetSort(const BattleRole& role, Roles& targets, ESortStyleType selectType,
                      ESortOrderType sortType);
// Removes pets and troops, those outside the masks and those farther from `role`; a distance of 0 is no
// limit.
void BattleTargetFliter(const BattleRole& role, Roles& targets, double distanceSquared,
                        std::uint32_t posLimitMask, std::uint32_t hitMask);
// Whom to look for around a unit.
struct Search {
  ERoleRelationType RelationType = ERoleRelationType::Enemy;
  double AttackRangeSquared = 0;  // 0: no limit
  std::uint32_t TargetPosLimit = Bits(ERolePosType::All), HitObjectMask = Bits(ESceneObjectMask::All);

  double AttackRange() const { return std::sqrt(AttackRangeSquared); }
  void SetAttackRange(double range) { AttackRangeSquared = range * range; }
  Roles& Find(BattleRole& role, Roles& targets) const;  // refills the list, in scene order
};
// A search whose results are sorted and cut.
struct SortedSearch : Search {
  ESortStyleType SortStyle = ESortStyleType::Random;
  ESortOrderType SortOrder = ESortOrderType::HightToLow;

  template <class TRow>
  void ReadSearch(const TRow& row, const LevelVaryingExtension& ex) {
    using TolvekCore::QNUtils::CombineMask;
    *this = {{row.RelationType, 0, CombineMask(row.TargetPosLimit), CombineMask(row.HitObjectMask)},
             row.SortStyle,
             row.SortOrder};
    if (row.AttackRange) SetAttackRange(row.AttackRange.GetValue(&ex));
  }
  Roles& Choose(const BattleRole& role, Roles& candidates, std::size_t count) const;  // filters, sorts, cuts
};

// All three hold for empty lists.
bool HasStatusAndMarks(const BattleRole& unit, const Array<ERoleStatus>& statuses,
                       const Array<EEffectType>& marks);
bool HasRowAmong(const BattleRole& unit, const Array<std::int64_t>& ids);
bool HasArmsAmong(const BattleRole& unit, const Array<EArmsType>& arms);
ERoleRelationType CheckRelation(const BattleRole& avatar, const BattleRole& target);

template <class Around>
auto getNearest(const auto& role, const Around& around) {  // the first of equals; null when there is none
  std::ranges::range_value_t<Around> nearest = nullptr;
  double least = 0;
  for (const auto object : around) {
    const double distance = role.Position.DistanceSquared(object->Position);
    if (!nearest || distance < least) nearest = object, least = distance;
  }
  return nearest;
}

// Fills `order` with `arr` in random order; `weight` holds ascending thresholds. Entries that can never be
// drawn are logged and left out.
void GetRandomIntArrayByWeight(std::span<const std::int32_t> arr, std::span<const std::int32_t> weight,
                               TolvekCore::QNRandom& random, List<std::int32_t>& order);

// ---- points ----

QNVector2d GetAdvanceDirection(const BattleRole& role);
// The middle of the box round the living whom `petSkillPos` means; the unit's own position if there are none.
QNVector2d GetCenterPos(const BattleRole& role, EPetSkillPos petSkillPos);
// Refill `myRoles` with the living: the enemy's, the own, or all.
Roles& GetEnemyCenterPos(Roles& myRoles, const BattleRole& role);
Roles& GetMyCenterPos(Roles& myRoles, const BattleRole& role);
Roles& GetAllCenterPos(Roles& myRoles, const BattleRole& role);
QNVector2d CenterOf(const Roles& units);  // of the box round them; not for an empty list

QNVector2d PositionOffsetAdd(QNVector2d direction, QNVector2d offect);  // x to the right, y ahead
QNVector2d RotatePos(double x, double y, float angle);  // clockwise, in degrees
QNRect GetCircleBounds(QNVector2d point, double rad);

// The next of five offsets. All battles of the process share the cycle: reset it where one must repeat.
QNVector2d SummonBirthPoint();
void ResetSummonBirthPoints();

// A unit's offset from its place at this level; levels outside the row's list get its nearest entry.
std::array<float, 2> GetChiefOffsetByLevel(const BattleRoleConfig& roleConfig, std::int32_t level);
std::array<float, 2> GetSLGCheifOffsetByLevel(const BattleRoleConfig& roleConfig, std::int32_t level);

// A row's numbers at a level. They last as long as the battle.
std::span<const double> ValuesOf(const Array<IVaryingNumber>& numbers, const LevelVaryingExtension& ex,
                                 ZRBattle& battle);

}  // namespace BattleSystem::BattleUtils
