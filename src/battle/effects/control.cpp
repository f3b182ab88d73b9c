/*
 * Moves units, makes them act and swaps what they show, mostly by writing into state that the
 * units own: charge fields, outside forces, behaviour slots and view ids. A start usually writes
 * that state and the matching end puts it back, so the members that remember what was touched have
 * to stay valid in between. An update that returns true finishes its effect. Several effects do
 * their real work in OnEffectEnd, or end themselves within their own start.
 */
#include "battle/effects/control.h"

#include "base/methods.h"
#include "battle/sim/minds/behaviors.h"
#include "battle/sim/skills/battle_utils.h"
#include "battle/sim/skills/bullet.h"
#include "battle/sim/units/chiefs.h"
#include "battle/sim/units/movers.h"
#include "battle/sim/zr_battle.h"

namespace BattleSystem {
namespace {

// A role without a config has radius 0, which switches off the contact test of a charge.
double RadiusOf(const BattleRole& role) { return role.RoleConfig ? role.RoleConfig->CollisionRadius : 0; }

bool MovesHeroes(EFloatType type) { return type == EFloatType::Hero || type == EFloatType::All; }

EBattleBehaviorType SuperSkillOf(const BattleRole& role) {
  using enum EBattleBehaviorType;
  return role.Is<BattleHero>() ? HeroSkill : role.Is<BattleBoss>() ? BossSkill : None;
}

// Takes null, and gives null for a behaviour of another kind, so callers need just one test.
SkillBehavior* AsSkill(Behavior* behavior) { return behavior ? behavior->As<SkillBehavior>() : nullptr; }

}  // namespace

// ---- ChargeEffect ----

void ChargeEffect::ReadRow() {
  const double distance = ValueOr(Row().EndChargeDistance, 1);
  // Squared to be compared with DistanceSquared without a root: a distance of 3 is kept as 9.
  EndChargeDistance = distance * distance;
}

void ChargeEffect::OnEffectStart(BattleRole& target) {
  Base::OnEffectStart(target);
  Target = target.As<BattleChief>();
  // For a target that is no chief, the caster's charge fields stay as they were.
  if (!Target) return;
  collisionRadiusSquared = RadiusOf(*Caster) * RadiusOf(*Caster);
  Caster->Data->Set(ERoleProperty::ChargeSpeedFactor, ValueOr(Row().SpeedFactor, 1));
  Caster->ChargeTarget = Target;
  Caster->EndChargeRange = EndChargeDistance;
}

bool ChargeEffect::OnEffectUpdate(BattleRole&) {
  if (!Caster->Is<BattleChief>()) return true;
  const BattleRole* goal = Caster->ChargeTarget;
  if (!goal || goal->CheckDeath()) return false;
  // Contact is tested before arrival, so a unit touched in the frame of arrival still gets its
  // effects, ahead of the closing ones. hasHit_ then stops the search for the rest of the charge.
  if (collisionRadiusSquared > 0 && !hasHit_) {
    const Scratch touched = Battle->Borrow();
    hasHit_ = !BattleUtils::Search{Row().HitType, collisionRadiusSquared}.Find(*Caster, *touched).empty();
    if (hasHit_) OnChargeHit(*touched->front());
  }
  // Exactly at the distance counts as arrived. Written as a negated <=, the test takes a NaN
  // distance as not there yet.
  if (!(Caster->Position.DistanceSquared(goal->Position) <= EndChargeDistance)) return false;
  OnChargeEnd(Target);
  return true;
}

void ChargeEffect::OnChargeHit(BattleRole& role) { Give(Row().BeHitEffects, role, *Caster); }

void ChargeEffect::OnChargeEnd(BattleChief* beCharge) {
  Give(Row().ChargeEndEffects, *Caster, *Caster);
  if (beCharge) Give(Row().BeChargeEndEffects, *beCharge, *Caster);
}

void ChargeEffect::OnEffectEnd(BattleRole& target) {
  Base::OnEffectEnd(target);
  // These are fixed defaults, not the values from before the start.
  Caster->Data->Set(ERoleProperty::ChargeSpeedFactor, 1);
  Caster->ChargeTarget = nullptr;
  Caster->EndChargeRange = 1;
}

// ---- BlinkEffect ----

void BlinkEffect::OnEffectEnd(BattleRole& target) {
  // The gap is the target's radius plus 5. With radius 3, a target at (0, 0) facing (1, 0) puts
  // the caster at (-8, 0), also facing (1, 0).
  const float behind = float(RadiusOf(target)) + 5;
  const QNVector2d ahead = target.Direction.Normalized();
  Caster->Position = target.Position + ahead * -behind;
  Caster->Direction = ahead;
  // The caster has moved by now, so the effects given below find it behind the target.
  Base::OnEffectEnd(target);
  Give(Row().BlinkEndEffects, *Caster, *Caster);
  Give(Row().BlinkEndTargetEffects, target, *Caster);
}

// ---- DragingEffect ----

void DragingEffect::ReadRow() {
  AffectRadius = ValueOr(Row().AffectRadius, 0);
  HorizontalSpeed = ValueOr(Row().HorizontalSpeed, 0);
  // The effect lasts exactly as long as its pull.
  Duration = HorizontalTime = ValueOr(Row().HorizontalTime, 0);
}

void DragingEffect::OnEffectStart(BattleRole& target) {
  Base::OnEffectStart(target);
  const BattleHero* hero = target.As<BattleHero>();
  // Nothing has been pulled yet, so this early end has no force to reset.
  if (!hero) return OnEffectEnd(target);
  // Without a selection the effect still runs its time, but pulls nobody.
  if (!Row().TargetsSelection) return;
  const Roles& chosen = Battle->Queries.GetTargets(*Row().TargetsSelection, LvExtension, target, *this);
  SetRoleAddForce(chosen, hero->dragEffectCenter ? *hero->dragEffectCenter : target, Row().AffectType);
}

void DragingEffect::SetRoleAddForce(const Roles& allies, BattleRole& center, EFloatType type) {
  if (allies.empty()) return;
  affectRoles.clear();
  for (std::size_t i = 0; i < allies.size(); ++i) {  // listeners to the stun may change `allies`
    BattleRole& unit = *allies[i];
    // Units skipped here don't enter affectRoles, so the end can use OutsideForce without testing
    // it.
    if (!unit.Is<BattleHero>() || !MovesHeroes(type) || !unit.OutsideForce) continue;
    unit.OutsideForce->AddForce((center.Position - unit.Position).Normalized(), HorizontalSpeed,
                                HorizontalTime, center, true);
    affectRoles.push_back(&unit);
  }
}

void DragingEffect::OnEffectEnd(BattleRole& target) {
  for (BattleRole* unit : affectRoles) unit->OutsideForce->ResetForce();
  Base::OnEffectEnd(target);
}

// ---- FloatingEffect ----

void FloatingEffect::ReadRow() {
  AffectRadius = ValueOr(Row().AffectRadius, 0);
  // The speed v of a throw to height h under a pull of 30, from v * v = 2 * 30 * h. Height 15
  // gives the root of 900, which is 30.
  VerticalSpeed = std::sqrt(ValueOr(Row().VerticalHight, 0) * 60.0);
  HorizontalSpeed = ValueOr(Row().HorizontalSpeed, 0);
  // Rising takes v / 30, about 0.033 * v, and falling as long again: a speed of 30 gives 1.98. The
  // row's HorizontalTime counts only when the height is 0.
  Duration = HorizontalTime =
      VerticalSpeed != 0 ? VerticalSpeed * 0.033 * 2 : ValueOr(Row().HorizontalTime, 0);
}

void FloatingEffect::OnEffectStart(BattleRole& target) {
  Base::OnEffectStart(target);
  if (!target.Is<BattleHero>() || !MovesHeroes(Row().AffectType)) return;
  const Scratch allies = Battle->Borrow();
  const auto isAlly = [&](const BattleRole& unit) {
    return unit.Is<BattleHero>() && unit.Camp == target.Camp;
  };
  SetHeroRepel(target.Scene->Query(*allies, isAlly, Bits(ESceneObjectMask::SkillAffected), true), target);
}

void FloatingEffect::SetHeroRepel(const Roles& allies, const BattleRole& center) const {
  // The distance must be strictly below AffectRadius, so a radius of 0 moves nobody, not even the
  // target itself. Each unit slides against its own direction, not away from the centre.
  for (BattleRole* unit : allies)
    if (unit->Repel && unit->Position.DistanceSquared(center.Position) < AffectRadius * AffectRadius)
      unit->Repel->SetHorizontalSpeed(HorizontalSpeed, HorizontalTime, unit->Direction.Inversed());
}

// ---- acting ----

void SkillCastEffect::OnEffectStart(BattleRole& target) {
  Base::OnEffectStart(target);
  Cast(Skills, target);
  // Without a behaviour CasterBehavior stays null, and the first update ends the effect.
  if (!Row().CasterBehaviorConfig) return;
  // The kind follows the caster, though it is the target that will run the behaviour.
  const EBattleBehaviorType kind =
      Caster->Is<BattlePet>() ? EBattleBehaviorType::PetSkill : SuperSkillOf(*Caster);
  CasterBehavior =
      Battle->BattleCreater.CreateBattleBehavior(kind, Row().CasterBehaviorConfig, {UseLevel(), 1, kEmpty});
}

bool SkillCastEffect::OnEffectUpdate(BattleRole& target) {
  if (!CasterBehavior) return true;
  const SkillBehavior* running = AsSkill(target.CurrentBehavior);
  // While an uninterruptible skill runs, the base update decides, so the effect can run out before
  // its behaviour gets its turn.
  if (running && !running->isInterrupted) return Base::OnEffectUpdate(target);
  OnEffectTrigger(target);
  return true;
}

void SkillCastEffect::OnEffectTrigger(BattleRole& target) {
  // A behaviour that is no skill has none of these flags and runs as it is.
  if (SkillBehavior* skill = AsSkill(CasterBehavior)) {
    skill->isClearRage = false;
    skill->isAttack = Row().IsAttack;
    skill->isInterrupted = Row().IsInterrupted;
  }
  // If the unit refuses the behaviour, it falls back to its default one.
  if (!target.DoBehavior(CasterBehavior)) target.DoDefaultBehavior();
}

void DelayUseSkillEffect::OnEffectEnd(BattleRole& target) {
  Base::OnEffectEnd(target);
  if (!Disperse) Cast(Skills, target);
}

void SwitchSkillEffect::OnEffectStart(BattleRole& target) {
  Base::OnEffectStart(target);
  const EBehaviorType place = Row().BehaviorType;
  // A row without a behaviour empties the slot. Nothing is listened to then, so casts can't end
  // the effect.
  if (Row().SwitchBehavior) {
    auto kind = EBattleBehaviorType::None;
    if (place == EBehaviorType::Attack) kind = EBattleBehaviorType::Attack;
    if (place == EBehaviorType::SuperSkill) kind = SuperSkillOf(*Caster);
    SwitchBehavior = Battle->BattleCreater.CreateBattleBehavior(kind, Row().SwitchBehavior, LvExtension);
    if (SwitchBehavior->Is<SkillBehavior>())
      Listen(target, EBattleRoleEvent::RoleSkillCast, &SwitchSkillEffect::OnEvent);
    if (SwitchBehavior->Is<AttackBehavior>())
      Listen(target, EBattleRoleEvent::RoleAttackCast, &SwitchSkillEffect::OnEvent);
  }
  // Keeps what the slot held, which may be null, for the end to put back.
  oldBehavior = std::exchange(target.RoleBehaviors[place], SwitchBehavior);
}

void SwitchSkillEffect::OnEvent(EventArgs) {
  if (Row().MaxHitCount == 0) return;
  // hitCount starts at 1, so with MaxHitCount 3 two casts raise it to 3 and the third ends the
  // effect.
  if (hitCount >= Row().MaxHitCount) return OnEffectEnd(*self);
  ++hitCount;
}

void SwitchSkillEffect::OnEffectEnd(BattleRole& target) {
  Base::OnEffectEnd(target);
  target.RoleBehaviors[Row().BehaviorType] = oldBehavior;
}

void CasterEffect::OnEffectStart(BattleRole& target) {
  Base::OnEffectStart(target);
  Give(Row().CasterEffects, *Caster, *Caster);
  // Ends within its own start, so it never waits for an update.
  OnEffectEnd(target);
}

// ---- for views ----

void AOECastEffect::OnEffectStart(BattleRole& target) {
  AoePos = BattleUtils::GetCenterPos(*Caster, Row().PosType);
  Base::OnEffectStart(target);
}

void BattleBehaviorChangeEffect::OnEffectStart(BattleRole& target) {
  Base::OnEffectStart(target);
  if (target.Is<BattleHero>()) Change(target.RoleBehaviors[EBehaviorType::SuperSkill]);
}

void BattleBehaviorChangeEffect::OnEffectEnd(BattleRole& target) {
  Base::OnEffectEnd(target);
  Show(Row().NativeEffect);
}

void BattleBehaviorChangeEffect::OnRoleSkillCast(EventArgs args) { Change(ObjectAs<Behavior>(args[1])); }

void BattleBehaviorChangeEffect::Change(Behavior* behavior) {
  if (!Enable) return;
  // Remembered beyond this call, because the end writes NativeEffect through it.
  skillBehavior = AsSkill(behavior);
  if (skillBehavior && skillBehavior->ID == Row().TargetSID) Show(Row().ChangeEffect);
}

void BattleBehaviorChangeEffect::Show(std::int32_t view) {
  // Replaces just the first view; a skill with an empty list is left alone.
  if (skillBehavior && !skillBehavior->BehaviorEffect.empty()) skillBehavior->BehaviorEffect.front() = view;
}

void BulletEffectChange::OnEffectStart(BattleRole& target) {
  Base::OnEffectStart(target);
  // Bullets are changed as they are added, so those already in flight keep their look.
  Listen(target, EBattleRoleEvent::RoleBulletAdd, &BulletEffectChange::OnRoleBulletAdd);
}

void BulletEffectChange::OnRoleBulletAdd(EventArgs args) {
  Bullet& bullet = Carried<Bullet>(args, 0);
  if (!Enable || !bullet.Config || bullet.Config->id != Row().TargetSID) return;
  // Writes to this one bullet, not to its config. Nothing is reset at the effect's end, so a
  // changed bullet keeps its new view.
  const EEffectViewType which = Row().ChangeEffectTypes;
  if (which == EEffectViewType::StartEffect) bullet.StartEffect = Row().ChangeEffect;
  if (which == EEffectViewType::ContinueEffect) bullet.ContinueEffect = Row().ChangeEffect;
  if (which == EEffectViewType::EndEffect) bullet.EndEffect = Row().ChangeEffect;
}

DESCRIBE(ChargeEffect, BattleEffect) {}
DESCRIBE(BlinkEffect, BattleEffect) {}
DESCRIBE(DragingEffect, BattleEffect) {}
DESCRIBE(FloatingEffect, BattleEffect) { READ_ONLY_LOCALS(VerticalSpeed, HorizontalTime); }
DESCRIBE(SkillCastEffect, BattleEffect) {}
DESCRIBE(DelayUseSkillEffect, BattleEffect) {}
DESCRIBE(SwitchSkillEffect, BattleEffect) {}
DESCRIBE(CasterEffect, BattleEffect) {}
DESCRIBE(AOECastEffect, BattleEffect) { READ_ONLY_LOCALS(AoePos, EffectOffset); }
DESCRIBE(BattleBehaviorChangeEffect, PassiveEffect) {}
DESCRIBE(BulletEffectChange, PassiveEffect) {}

BATTLE_EFFECT(ChargeEffect, ChargeEffectConfig);
BATTLE_EFFECT(BlinkEffect, BlinkEffectConfig);
BATTLE_EFFECT(DragingEffect, DragingEffectConfig);
BATTLE_EFFECT(FloatingEffect, FloatingEffectConfig);
BATTLE_EFFECT(SkillCastEffect, SkillCastEffectConfig);
BATTLE_EFFECT(DelayUseSkillEffect, DelayUseSkillEffectConfig);
BATTLE_EFFECT(SwitchSkillEffect, SwitchSkillEffectConfig);
BATTLE_EFFECT(CasterEffect, CasterEffectConfig);
BATTLE_EFFECT(AOECastEffect, AOECastEffectConfig);
BATTLE_EFFECT(BattleBehaviorChangeEffect, BattleBehaviorChangeEffectConfig);
BATTLE_EFFECT(BulletEffectChange, BulletEffectChangeConfig);

}  // namespace BattleSystem
