/*
 * Decides when each kind of behaviour may begin or give way, and what it does to its unit at the
 * start, in each frame and at the end. Starts and ends call their base class first, then add
 * facing, position, events and cooldowns. Units on the move read their speed again as they go, so
 * a change of it counts at once. Attacks and skills scale their times before they raise events, so
 * listeners see the final duration. The cooldowns, cast counts and pet flags set here are what the
 * AI's checkers read when they choose the next behaviour.
 */
#include "battle/sim/minds/behaviors.h"

#include "battle/sim/minds/ai.h"
#include "battle/sim/skills/battle_utils.h"
#include "battle/sim/units/aggro.h"
#include "battle/sim/units/chiefs.h"
#include "battle/sim/zr_battle.h"
#include "core/math.h"

namespace BattleSystem {
namespace {

constexpr double kReachedSquared = 1;  // whoever runs at somebody stops this near

// A null behaviour is of no kind, so the checks below need no null test of their own.
template <class Kind>
bool IsA(const Behavior* behavior) {
  return behavior && behavior->Is<Kind>();
}

// Without a target the unit keeps the direction it has.
void FaceTarget(BattleRole& role) {
  if (const BattleRole* target = AggroTargetOf(role))
    role.Direction = (target->Position - role.Position).Normalized();
}

void FaceForward(BattleRole& role) { role.Direction = BattleUtils::GetAdvanceDirection(role); }

// One flag for each side, not for each pet; SkillUsableChecker::CheckPet reads it before another
// pet may cast.
void SetPetCasts(BattleRole& role, bool casts) {
  (role.Camp == BattleDefine::MY_CAMP ? role.Battle->IsMyPetSkill : role.Battle->IsEnemyPetSkill) = casts;
}

}  // namespace

// ---- standing ----

void IdleBehavior::OnBehaviorStart(BattleRole& role) {
  Behavior::OnBehaviorStart(role);
  // A boss looks straight ahead even when it has a target.
  AggroTargetOf(role) && !role.Is<BattleBoss>() ? FaceTarget(role) : FaceForward(role);
  RefreshAttackkIdleState(role);
}

// An idle unit doesn't begin idling again, so its TimePassed can grow to the 1 that StiffBehavior
// asks for.
bool IdleBehavior::StartConditionCheck(const BattleRole& role) const {
  return !IsA<IdleBehavior>(role.CurrentBehavior);
}

void IdleBehavior::RefreshAttackkIdleState(BattleRole& role) {
  // True only if there is an AI and its far check says no: the unit stands because it waits, not
  // because its target is out of reach.
  isAttackIdle = role.AI && !role.AI->GetAttachFARCheckerResult();
}

bool StiffBehavior::IsCanbeInterrupt(const Behavior* newBehavior) const {
  return !IsA<IdleBehavior>(newBehavior);
}

bool StiffBehavior::StartConditionCheck(const BattleRole& role) const {
  return IsA<IdleBehavior>(role.CurrentBehavior) && role.CurrentBehavior->TimePassed >= 1;
}

// The status is asked for in each frame, so a second stun that comes during the first prolongs
// this run without starting another.
bool UncontrollableBehavior::OnBehaviorUpdate(BattleRole& role) { return role.IsControlled(); }

bool UncontrollableBehavior::IsCanbeInterrupt(const Behavior* newBehavior) const {
  return IsA<DeathBehavior>(newBehavior);
}

bool UncontrollableBehavior::StartConditionCheck(const BattleRole& role) const {
  return !IsA<UncontrollableBehavior>(role.CurrentBehavior);
}

void DeathBehavior::OnBehaviorStart(BattleRole& role) {
  Behavior::OnBehaviorStart(role);
  // Whatever caused the death, the unit has no health left when the scene hears of it.
  role.Data->Set(ERoleProperty::Hp, 0);
  // A summoned hero dies without the event and loses its mark in the same step. For other units
  // the test stops at the first part and isSummon stays as it is.
  if (role.Is<BattleHero>() && !std::exchange(role.isSummon, false))
    role.Scene->Raise(EBattleRoleEvent::RoleDead, &role);
}

bool DeathBehavior::StartConditionCheck(const BattleRole& role) const {
  return !IsA<DeathBehavior>(role.CurrentBehavior);
}

// ---- moving ----

void MoveBehavior::Step(BattleRole& role, QNVector2d direction) const {
  role.Position.Add(direction * Speed * BattleDefine::FRAME_DELTA);
}

void MoveBehavior::WalkTowards(BattleRole& role, QNVector2d point) const {
  role.Direction = (point - role.Position).Normalized();
  Step(role, role.Direction);
}

bool AdvanceBehavior::OnBehaviorUpdate(BattleRole& role) {
  if (!role.AI) return true;
  Speed = role.Get(ERoleProperty::MoveSpeed);
  const QNVector2d way = role.AI->Destination - role.Position, direction = way.Normalized();
  // The unit steps past its destination and back again, so the way can turn round from frame to
  // frame; close by, it keeps its facing. At a distance of 0.3 the square is 0.09 and it doesn't
  // turn, at 0.4 it is 0.16 and it does.
  if (way.SqrMagnitude() > DIRECTION_DELTA) role.Direction = direction;
  Step(role, direction);
  return true;
}

void AdvanceBehavior::OnBehaviorEnd(BattleRole& role) {
  MoveBehavior::OnBehaviorEnd(role);
  FaceForward(role);
}

bool GetCloseBehavior::OnBehaviorUpdate(BattleRole& role) {
  const BattleRole* target = AggroTargetOf(role);
  // With nobody to run at, or with its aggro switched off, the unit waits in this behaviour and
  // doesn't end it.
  if (!target || !role.Aggro->Enable) return true;
  QNVector2d aim = role.IsEnablePathfinding() ? role.TargetPos() : target->Position;
  aim.x += RandomOffsetX;
  Speed = role.Get(ERoleProperty::MoveSpeed);
  // Measured to the target itself, not to the aim, which RandomOffsetX or the pathfinding may have
  // put elsewhere.
  if (role.Position.DistanceSquared(target->Position) < kReachedSquared) return false;

  WalkTowards(role, aim);
  // lastPos is where the previous step led. If the unit was moved back since, the same step leads
  // to the same point again: from x = 2 to 3, back to 2, and to 3 once more. It is then stuck, and
  // takes a second step in this frame towards a point beside the target.
  const bool pushedBack = role.Position == lastPos;
  if (pushedBack) WalkTowards(role, target->Position + QNVector2d(OFFSET_X, OFFSET_Y));
  lastPos = role.Position;
  return true;
}

bool ChargeBehavior::OnBehaviorUpdate(BattleRole& role) {
  const BattleRole* target = role.ChargeTarget;
  if (!target) return false;
  // Both factors must be above 0 for the unit to get anywhere; ChargeChecker asks for that before
  // a charge.
  Speed = role.Get(ERoleProperty::MoveSpeed) * role.Get(ERoleProperty::ChargeSpeedFactor);
  if (role.Position.DistanceSquared(target->Position) < kReachedSquared) return false;

  WalkTowards(role, target->Position);
  const bool pushedBack = role.Position == lastPos;
  // A stuck charger takes its second step straight on, not to the side as in GetCloseBehavior.
  if (pushedBack) WalkTowards(role, target->Position);
  lastPos = role.Position;
  return true;
}

// ---- attacks ----

void AttackBehavior::OnBehaviorStart(BattleRole& role) {
  BattleBehavior::OnBehaviorStart(role);
  Rescale(role.currentAttack_SPEED);
  if (role.Is<BattleBoss>()) {
    FaceForward(role);
  } else if (role.Is<BattlePet>() && AggroTargetOf(role)) {
    // The pet is put on the very spot of its target, where the way between them has no direction.
    // The side it attacks from therefore comes from the table in GetAttackDir.
    role.Direction = GetAttackDir(role);
    role.Position = AggroTargetOf(role)->Position;
  } else {
    FaceTarget(role);
  }
  role.Raise(EBattleRoleEvent::RoleAttackCast, &role, this);
}

void AttackBehavior::OnBehaviorEnd(BattleRole& role) {
  BattleBehavior::OnBehaviorEnd(role);
  AttackRotation* rotation = role.Is<BattleChief>() ? role.As<BattleChief>()->Rotation() : nullptr;
  // Units without a rotation repeat one attack, whose cooldown begins when it ends.
  if (!rotation) return role.CdManager.SetCd(ID, Cd);

  // The finished attack is blocked first and the next one gets its real cooldown last. With a
  // single attack in the rotation both are the same, and the later value must win, or the unit
  // would never attack again.
  if (const BattleBehavior* done = rotation->CurrentAttack())
    role.CdManager.SetCd(done->ID, AttackRotation::kNotItsTurn);
  rotation->curIndex = GetAttackOrder(*rotation);
  BattleBehavior* next = rotation->CurrentAttack();
  // The AI's checker holds one attack at a time, so it must follow the rotation, or it would go on
  // asking about the blocked one.
  if (role.AI) role.AI->AttackCDChecker->SwitchBehavior(next);
  if (next) role.CdManager.SetCd(next->ID, next->Cd);
}

int AttackBehavior::GetAttackOrder(AttackRotation& unit) { return unit.NextAttackIndex(); }

bool AttackBehavior::IsCanbeInterrupt(const Behavior* newBehavior) const {
  return IsA<SkillBehavior>(newBehavior) || IsA<FollowBehavior>(newBehavior) ||
         BattleBehavior::IsCanbeInterrupt(newBehavior);
}

bool AttackBehavior::StartConditionCheck(const BattleRole& role) const {
  return !role.StatusCheck(ERoleStatus::Fear) && role.CdManager.GetCd(ID) <= 0 &&
         BattleBehavior::StartConditionCheck(role);
}

// Picks the next angle of the side's table, puts a point at that angle from the target and looks
// from there to the target. The first attack of an attacking pet has 90 degrees: the point is 10
// above, and the direction about (0, -1). The length 10 drops out when the result is normalized.
// Each call moves on in the table, so call it once for each attack.
QNVector2d AttackBehavior::GetAttackDir(const BattleRole& role) {
  static constexpr std::int32_t kAttackers[] = {90, 270, 30, 210, 330, 150},
                                kDefenders[] = {270, 90, 150, 330, 210, 30};
  const auto& degrees = role.Camp == BattleDefine::MY_CAMP ? kAttackers : kDefenders;
  const double angle = degrees[GetAnimIndex(degrees)] * BattleUtils::kRadiansPerDegree;
  const BattleRole* target = AggroTargetOf(role);
  const QNVector2d at = target ? target->Position : role.Position;
  const QNVector2d from =
      at + QNVector2d(TolvekCore::QNMath::Cos(angle), TolvekCore::QNMath::Sin(angle)) * 10;
  return (at - from).Normalized();
}

int AttackBehavior::GetAnimIndex(std::span<const std::int32_t> anims) {
  if (anims.size() < 2) return 0;
  // From -1 the first call gives 0; with six entries, 5 is followed by 0. Lists of fewer than two
  // entries never get here, which also keeps the divisor from being 0.
  return _animIndex = (_animIndex + 1) % int(anims.size());
}

// ---- skills ----

void SkillBehavior::OnBehaviorStart(BattleRole& role) {
  BattleBehavior::OnBehaviorStart(role);
  Rescale(role.currentSkill_SPEED);
  if (isClearRage) role.Data->Set(ERoleProperty::Rage, 0);
  role.Raise(EBattleRoleEvent::RoleSkillCast, &role, this);
  // Duration is passed after Rescale, so the scene gets the length of this run, not that of the
  // row.
  role.Scene->Raise(EBattleRoleEvent::RoleSkillCast, &role, this, Duration);
  role.Raise(EActionEvent::CastSkill, &role);
  role.Battle->BattleLogicEventManager.HeroSkillCast(role.UUID, std::int32_t(ID));
  role.Battle->State = EBattleState::Skill;
}

bool SkillBehavior::IsCanbeInterrupt(const Behavior* newBehavior) const {
  // A charge breaks off any skill, whether or not isInterrupted is set.
  return IsA<ChargeBehavior>(newBehavior) || isInterrupted || BattleBehavior::IsCanbeInterrupt(newBehavior);
}

void HeroSkillBehavior::OnBehaviorStart(BattleRole& role) {
  SkillBehavior::OnBehaviorStart(role);
  FaceTarget(role);
}

// Silence stops skills where fear stops attacks. Rage and cooldown are tested for the AI in
// SkillUsableChecker.
bool HeroSkillBehavior::StartConditionCheck(const BattleRole& role) const {
  return !role.StatusCheck(ERoleStatus::Silence) && SkillBehavior::StartConditionCheck(role);
}

void BossSkillBehavior::OnBehaviorStart(BattleRole& role) {
  SkillBehavior::OnBehaviorStart(role);
  FaceForward(role);
}

bool BossSkillBehavior::StartConditionCheck(const BattleRole& role) const {
  return !role.StatusCheck(ERoleStatus::Silence) && SkillBehavior::StartConditionCheck(role);
}

void PetSkillBehavior::OnBehaviorStart(BattleRole& role) {
  SkillBehavior::OnBehaviorStart(role);
  role.Position = BattleUtils::GetCenterPos(role, Config->petSkillPos);
  if (KeepsOffBoss(role)) role.Position.Add(BossOffset());
  FaceForward(role);
  // A pet's cooldown begins with the cast, an attack's with its end.
  role.CdManager.SetCd(ID, Cd);
  if (BattlePet* pet = role.As<BattlePet>()) {
    // CheckPet refuses a skill whose count isn't 0, unless pet skills go by cooldown alone.
    if (OrdnanceLocalInfo* info = pet->petSkillInfo.TryGetValue(ID)) ++info->CastCount;
  }
  SetPetCasts(role, true);
}

void PetSkillBehavior::OnBehaviorEnd(BattleRole& role) {
  SkillBehavior::OnBehaviorEnd(role);
  if (KeepsOffBoss(role)) role.Position.Sub(BossOffset());
  SetPetCasts(role, false);
}

bool PetSkillBehavior::KeepsOffBoss(const BattleRole& role) const {
  const BattleRole* target = AggroTargetOf(role);
  // BossOffset reads entries 0 and 2, so a row with another number of entries gives no offset. {3,
  // 0, -2} moves the pet by (3, -2); the middle entry is not used.
  return target && target->Is<BattleBoss>() && Config->skillOffset.size() == 3;
}

DESCRIBE(IdleBehavior, Behavior) {}
DESCRIBE(StiffBehavior, Behavior) {}
DESCRIBE(UncontrollableBehavior, Behavior) {}
DESCRIBE(DeathBehavior, Behavior) {}
DESCRIBE(MoveBehavior, Behavior) {}
DESCRIBE(AdvanceBehavior, MoveBehavior) {}
DESCRIBE(FollowBehavior, MoveBehavior) {}
DESCRIBE(GetCloseBehavior, MoveBehavior) {}
DESCRIBE(ChargeBehavior, MoveBehavior) {}
DESCRIBE(AttackBehavior, BattleBehavior) {}
DESCRIBE(SkillBehavior, BattleBehavior) {}
DESCRIBE(HeroSkillBehavior, SkillBehavior) {}
DESCRIBE(BossSkillBehavior, SkillBehavior) {}
DESCRIBE(PetSkillBehavior, SkillBehavior) {}

// Only kinds that can be constructed by themselves stand here; SkillBehavior has a protected
// constructor and serves as a base.
BATTLE_BEHAVIOR(AttackBehavior, Attack);
BATTLE_BEHAVIOR(HeroSkillBehavior, HeroSkill);
BATTLE_BEHAVIOR(BossSkillBehavior, BossSkill);
BATTLE_BEHAVIOR(PetSkillBehavior, PetSkill);

}  // namespace BattleSystem
