/*
 * Answers the AI's questions from the present state of a unit, its target and its battle.
 * Distances stay squared throughout, so ranges are squared when they are set and no root is taken
 * in a check. The answers on attacks and skills rest on the cooldowns, cast counts and pet flags
 * that the behaviours write at their start and end. Checks leave the unit as it is, except that
 * DestinationArrivalChecker may move it.
 */
#include "battle/sim/minds/checkers.h"

#include "battle/sim/demo_utils.h"
#include "battle/sim/minds/behaviors.h"
#include "battle/sim/units/aggro.h"
#include "battle/sim/units/chiefs.h"
#include "battle/sim/zr_battle.h"

namespace BattleSystem {

bool EnemyDetectedChecker::Check() {
  const BattleRole* target = AggroTargetOf(*role);
  // The limit itself is outside: with the default of 36, a target at 5.9 is noticed and one at
  // exactly 6 is not.
  return target && role->Position.DistanceSquared(target->Position) < alertRangeSquared;
}

// Until SetDestination is called, a unit that hasn't moved counts as arrived.
DestinationArrivalChecker::DestinationArrivalChecker(BattleRole& role)
    : role(&role), destination(role.Position) {}

bool DestinationArrivalChecker::Check() {
  if (!(role->Position.DistanceSquared(destination) < BattleDefine::DISTANCE_DELTA)) return false;
  // Removes the small rest of the way, so that the chief stands exactly on its place and the error
  // doesn't add up over several marches.
  if (role->Is<BattleChief>() && role->Camp == BattleDefine::MY_CAMP && role->Position != destination)
    role->Position = destination;
  return true;
}

// The same test keeps UncontrollableBehavior running, so the AI and the behaviour agree on when
// control ends.
bool RoleStatusChecker::Check() { return role->IsControlled(); }

AttackRangeChecker::AttackRangeChecker(BattleRole& role, double minRange, double maxRange, eCheckMode mode)
    : role(&role), mode(mode) {
  SetAttackRange(minRange, maxRange);
  // The range changes only with the target, so it is worked out in this event and Check merely
  // compares.
  role.AddEvent(EBattleRoleEvent::AggroTargetChange, {this, &AttackRangeChecker::OnAggroTargetChange});
}

void AttackRangeChecker::SetAttackRange(double minRange, double maxRange) {
  this->minRange = minRange;
  this->maxRange = maxRange;
  rangeSquared = {minRange * minRange, maxRange * maxRange};
}

void AttackRangeChecker::OnAggroTargetChange(EventArgs args) {
  const BattleRole* target = AggroTargetOf(*role);  // nearly always the new target, without a slow cast
  if (target != args[0].As<platform::Object>()) target = ObjectAs<BattleRole>(args[0]);
  // When the target is lost the old range stays, which does no harm: Check answers before it looks
  // at the range.
  if (!target) return;
  // With a maximum of 3 and a radius of 1 the limit is 4, squared 16; a target at 3.9 gives 15.21
  // and is in range. The minimum is still measured to the centre.
  const double toEdge = target->Data->CollisionRadius + maxRange;
  rangeSquared = {minRange * minRange, toEdge * toEdge};
}

bool AttackRangeChecker::Check() {
  const BattleRole* target = AggroTargetOf(*role);
  if (!target) return mode == eCheckMode::OutMaxRange;
  const double distance = role->Position.DistanceSquared(target->Position);
  switch (mode) {
    case eCheckMode::InRange:
      // Both ends belong to the range, so at the exact maximum InRange says yes and OutMaxRange
      // no.
      return rangeSquared.x <= distance && distance <= rangeSquared.y;
    case eCheckMode::OutMaxRange:
      return distance > rangeSquared.y;
    case eCheckMode::lessMinRange:
      // Only chiefs go by their minimum range; for others, too near means nearer than 0.5, whose
      // square is 0.25.
      return distance < (role->Data->BattleRoleType == EBattleRoleType::Chief ? rangeSquared.x : 0.25);
  }
  return false;
}

bool SkillUsableChecker::Check() {
  const ZRBattle* battle = role->Battle;
  const BattleBehavior* wanted = behavior ? behavior->As<BattleBehavior>() : nullptr;
  if (!wanted || !battle || role->CheckDeath() || battle->IsEnd || wanted == role->CurrentBehavior)
    return false;

  const auto cooledDown = [&] { return role->CdManager.GetCd(wanted->ID) <= 0; };
  const auto castsByItself = [&] { return role->AutoFight() && battle->isFightingState; };
  // Attacks need neither automatic fighting nor a battle in its fighting state; skills need both.
  if (wanted->Is<AttackBehavior>()) return !role->StatusCheck(ERoleStatus::Fear) && cooledDown();
  if (wanted->Is<HeroSkillBehavior>() || wanted->Is<BossSkillBehavior>()) {
    return !role->StatusCheck(ERoleStatus::Silence) &&
           role->Get(ERoleProperty::Rage) >= role->Get(ERoleProperty::MaxRage) && castsByItself() &&
           (!wanted->IsNeedCountDown || cooledDown());
  }
  // Behaviours of any other kind end here with no.
  return wanted->Is<PetSkillBehavior>() && cooledDown() && castsByItself() &&
         battle->BattleIndex >= battle->heroLastIndex && CheckPet(wanted->ID);
}

// One pet of a side at a time, and each skill once in a battle.
bool SkillUsableChecker::CheckPet(std::int64_t id) const {
  const ZRBattle& battle = *role->Battle;
  if (role->Camp == BattleDefine::MY_CAMP ? battle.IsMyPetSkill : battle.IsEnemyPetSkill) return false;
  const BattlePet* pet = role->As<BattlePet>();
  const OrdnanceLocalInfo* info = pet ? pet->petSkillInfo.TryGetValue(id) : nullptr;
  // PetSkillBehavior counts its casts at the start. With mIsPetCDSkill set the count doesn't
  // matter and the cooldown alone limits the skill. A skill that the pet has no entry for is
  // refused.
  return info && (DemoUtils::mIsPetCDSkill || info->CastCount == 0);
}

ChargeChecker::ChargeChecker(BattleRole& role) : role(&role), endChargeRange(role.EndChargeRange) {}

bool ChargeChecker::Check() {
  const BattleRole* target = role->ChargeTarget;
  // A charge isn't interrupted and ends by arriving, so a unit that couldn't move must not begin
  // one.
  if (!target || role->Get(ERoleProperty::MoveSpeed) <= 0 || role->Get(ERoleProperty::ChargeSpeedFactor) <= 0)
    return false;
  return role->Position.DistanceSquared(target->Position) > endChargeRange;
}

bool RoundFirstFightChecker::Check() { return m_hero && m_hero->Battle->isFightingState; }

}  // namespace BattleSystem
