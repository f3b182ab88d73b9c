/*
 * Picks whom a unit fights by comparing the Aggro property of those around it. Update clears the
 * target when disabled, otherwise prefers a lock that is not dead, and only then drops a dead
 * target and lets Check choose; the base Check does nothing, and ChiefAggro searches there.
 */
#include "battle/sim/units/aggro.h"

#include "battle/sim/units/chiefs.h"

namespace BattleSystem {
namespace {

template <class Accepts>
BattleRole* HighestAggro(const BattleRole& role, const Roles& around, Accepts accepts) {
  BattleRole* best = nullptr;
  double bestAggro = 0, bestDistance = 0;
  for (BattleRole* other : around) {
    const double distance = role.Position.DistanceSquared(other->Position);
    if (other->Is<BattlePet>() || !accepts(*other, distance)) continue;
    const double aggro = other->Get(ERoleProperty::Aggro);
    // After a unit with aggro 5 at squared distance 9, another 5 at 4 takes over; a third 5 at 4
    // changes nothing, so the earlier one in the list wins.
    if (best && !(aggro > bestAggro || (aggro == bestAggro && distance < bestDistance))) continue;
    best = other;
    bestAggro = aggro;
    bestDistance = distance;
  }
  return best;
}

}  // namespace

void BattleAggro::Update(const Roles& avatarCache) {
  if (!Enable) return SetTarget(nullptr);
  // A dead lock is passed over but not cleared.
  if (LockTarget && !LockTarget->StatusCheck(ERoleStatus::Death)) return SetTarget(LockTarget);
  if (target && target->CheckDeath()) SetTarget(nullptr);
  Check(avatarCache);
}

void BattleAggro::SetTarget(BattleRole* value) {
  target = value;
  if (value) battleRole->Raise(EBattleRoleEvent::AggroTargetChange, value);
}

void BattleAggro::SetLockTarget(BattleRole* value) {
  LockTarget = value;
  if (value) battleRole->Raise(EBattleRoleEvent::AggroTargetChange, value);
}

BattleRole* BattleAggro::getHighestAggros(const BattleRole& role, const Roles& around) {
  return HighestAggro(role, around, [](const BattleRole&, double) { return true; });
}

void ChiefAggro::Check(const Roles& avatarCache) {
  SetTarget(HighestAggro(*battleRole, avatarCache, [this](const BattleRole& other, double distanceSquared) {
    // A unit exactly at the alert range is out. If nobody passes, the null result clears the
    // target without an event.
    return distanceSquared < alertRangeSquared && !other.CheckDeath();
  }));
}

}  // namespace BattleSystem
