#include "battle/effects/passive_triggers.h"

#include "battle/effects/heal_and_shield.h"
#include "battle/sim/minds/behaviors.h"
#include "battle/sim/skills/skill_shapes.h"
#include "battle/sim/units/aggro.h"
#include "battle/sim/zr_battle.h"

namespace BattleSystem {

// ---- hits ----

template <class TRow>
void HitTrigger<TRow>::OnEffectStart(BattleRole& target) {
  HitTrigger::Base::OnEffectStart(target);
  this->Listen(target, HeardAs(this->Row().ConditionType), &HitTrigger::OnEvent);
}

template <class TRow>
void HitTrigger<TRow>::OnEvent(EventArgs args) {
  BattleRole& holder = *this->self;
  const HitEvent event(args, holder);
  if (event.IsPassive() || !this->MayFire(holder)) return;
  this->Give(this->Row().BeHurtEffects, *event.target, holder);
  this->Give(this->Row().AttackerEffects, *event.attacker, holder);
  this->CheckMaxEnd(holder);
}

template class HitTrigger<PassiveAttackEffectConfig>;
template class HitTrigger<PassiveBeHurtEffectConfig>;

// ---- PassiveCastSkillEffect ----

void PassiveCastSkillEffect::OnEffectStart(BattleRole& target) {
  Base::OnEffectStart(target);
  Listen(*target.Scene, EBattleRoleEvent::RoleSkillCast, &PassiveCastSkillEffect::OnEvent);
}

void PassiveCastSkillEffect::OnEvent(EventArgs args) {
  BattleRole& castSkillRole = Carried<BattleRole>(args, 0);
  const auto* skill = ObjectAs<SkillBehavior>(args[1]);
  if (!skill || skill->isAttack || !IsMeant(castSkillRole)) return;
  if (Row().SelectSid != 0 && castSkillRole.Data->Sid != Row().SelectSid) return;
  if (!MayFire(*self)) return;
  Give(Row().CastSkillRoleEffects, castSkillRole, *self);
  Give(Row().SelfEffects, *self, *self);
  CheckMaxEnd(*self);
}

bool PassiveCastSkillEffect::IsMeant(const BattleRole& castSkillRole) const {
  const bool isSelf = &castSkillRole == self, isFriend = castSkillRole.Camp == self->Camp;
  switch (Row().ConditionType) {
    using enum EPassiveCastSkillEvent;
    case AnyCastSkill:
      return true;
    case SelfCastSkill:
      return isSelf;
    case AnyExceptSelfCastSkill:
      return !isSelf;
    case MyCampCastSkill:
      return isFriend;
    case MyCampExceptSelfCastSkill:
      return isFriend && !isSelf;
    case EnemyCampCastSkill:
      return !isFriend;
  }
  return false;
}

// ---- deaths ----

void PassiveDeadEffect::OnEffectStart(BattleRole& target) {
  Base::OnEffectStart(target);
  Listen(*target.Scene, EBattleRoleEvent::RoleDead, &PassiveDeadEffect::OnEvent);
}

void PassiveDeadEffect::OnEvent(EventArgs args) {
  BattleRole& deadRole = Carried<BattleRole>(args, 0);
  if (!IsMeant(deadRole) || !CheckResult(*self)) return;
  Give(Row().DeadRoleEffects, deadRole, *self);
  Give(Row().SelfEffects, *self, *self);
  CheckMaxEnd(*self);
}

bool PassiveDeadEffect::IsMeant(const BattleRole& deadRole) const {
  const bool isSelf = &deadRole == self, isFriend = deadRole.Camp == self->Camp;
  const bool isHero = deadRole.Data->ArmsType == EArmsType::Hero,
             isSoldier = deadRole.Data->ArmsType > EArmsType::Hero;
  switch (Row().ConditionType) {
    using enum EPassiveDeadEvent;
    case AnyDead:
      return true;
    case AnyExceptSelfDead:
      return !isSelf;
    case MyCampDead:
      return isFriend;
    case MyCampExceptSelfDead:
      return isFriend && !isSelf;
    case EnemyCampDead:
      return !isFriend;
    case SelfArggoDead:
      return &deadRole == AggroTargetOf(*self);
    case MyCampHeroDead:
      return isFriend && isHero;
    case MyCampSoldierDead:
      return isFriend && isSoldier;
    case EnemyHeroDead:
      return !isFriend && isHero;
    case EnemySoldierDead:
      return !isFriend && isSoldier;
  }
  return false;
}

void PassiveSelfDeadEffect::OnEffectStart(BattleRole& target) {
  Base::OnEffectStart(target);
  EffectStatusMask |= Bits(ERoleStatus::PassiveSelfDeadEffect);
  Listen(*target.Scene, EBattleRoleEvent::RoleDead, &PassiveSelfDeadEffect::OnEvent);
}

void PassiveSelfDeadEffect::OnEvent(EventArgs args) {
  if (ObjectAs<BattleRole>(args[0]) == self) AddSelfEffects();
}

void PassiveSelfDeadEffect::AddSelfEffects() {
  Battle->Trigger.WaitForTime(1.0, [this] {
    Give(Row().SelfEffects, *self, *self);
    self->EffectManager.Update();  // the dead don't do that themselves
  });
}

// ---- PassiveSkillTriggerEffect ----

void PassiveSkillTriggerEffect::OnEffectStart(BattleRole& target) {
  Base::OnEffectStart(target);
  if (Row().IsCaster)
    Listen(target, EActionEvent::SkillChooseTarget, &PassiveSkillTriggerEffect::OnEvent);
  else if (Row().ConditionType == ESkillTriggerType::Heal)
    Listen(target, EBattleRoleEvent::RoleHealed, &PassiveSkillTriggerEffect::OnHeal);
  else if (Row().ConditionType == ESkillTriggerType::Shield)
    Listen(target, EBattleRoleEvent::ShieldAdd, &PassiveSkillTriggerEffect::OnShield);
}

void PassiveSkillTriggerEffect::OnEvent(EventArgs args) {
  const auto support = args.size() < 4 ? ESkillTriggerType::None : args[3].Get<ESkillTriggerType>();
  if (support == ESkillTriggerType::None || support != Row().ConditionType || !MayFire(*self)) return;
  const Roles& targets = Carried<TargetList>(args, 2).Targets;
  for (std::size_t i = 0; i < targets.size(); ++i) Give(Row().TriggerEffects, *targets[i], *self);
  CheckMaxEnd(*self);
}

void PassiveSkillTriggerEffect::OnHeal(EventArgs args) {
  if (ObjectAs<HealEffect>(args[1])) Give(Row().TriggerEffects, *self, *self);
}

void PassiveSkillTriggerEffect::OnShield(EventArgs args) {
  const auto* shield = ObjectAs<ShieldEffect>(args[1]);
  if (shield &&
      (shield->ShieldType == EAttackType::StrengthSkill || shield->ShieldType == EAttackType::IntellectSkill))
    Give(Row().TriggerEffects, *self, *self);
}

// ---- PassiveBehaviorSelectedEffect ----

void PassiveBehaviorSelectedEffect::OnEffectStart(BattleRole& target) {
  using enum EAttackBehaviorType;
  Base::OnEffectStart(target);
  const EAttackBehaviorType type = Row().ConditionBehaviorType;
  if (type == Skill || type == All)
    Listen(target, EActionEvent::SkillChooseTarget, &PassiveBehaviorSelectedEffect::OnSkillEffectAdd);
  if (type != Attack && type != All) return;
  for (const EActionEvent event : {EActionEvent::BeHit, EActionEvent::AtkBeHit})
    Listen(target, event, &PassiveBehaviorSelectedEffect::OnAttackEffectAdd);
}

void PassiveBehaviorSelectedEffect::OnSkillEffectAdd(EventArgs args) {
  if (ObjectAs<AggroSkill>(args[0]) || ObjectAs<TargetLockSkill>(args[0])) return;  // they choose no targets
  const Roles& targets = Carried<TargetList>(args, 2).Targets;
  for (std::size_t i = 0; i < targets.size(); ++i) AddEffect(ObjectAs<BattleRole>(args[1]), *targets[i]);
}

void PassiveBehaviorSelectedEffect::OnAttackEffectAdd(EventArgs args) {
  const HitEvent event(args, *self);
  AddEffect(event.attacker, *event.target);
}

void PassiveBehaviorSelectedEffect::AddEffect(BattleRole* attacker, BattleRole& defender) {
  using enum EPassiveSelectedEvent;
  const EPassiveSelectedEvent meant = Row().ConditionCampType;
  if (meant != SelectedAll && meant != (defender.Camp == self->Camp ? SelectedMyTeam : SelectedEnemy)) return;
  if (attacker) Give(Row().AttackerEffects, *attacker, *self, ProcessData);
  Give(Row().DefenderEffects, defender, *self, ProcessData);
}

// ---- PassiveSpurtEffect ----

void PassiveSpurtEffect::ReadRow() {
  MaxHitCount = Row().MaxHitCount;
  RelationType = Row().RelationType;
  TargetPosLimit = TolvekCore::QNUtils::CombineMask(Row().TargetPosLimit);
  SetAttackRange(Value(Row().AttackRange));
}

void PassiveSpurtEffect::OnEffectStart(BattleRole& target) {
  Base::OnEffectStart(target);
  Listen(target, HeardAs(Row().conditionType), &PassiveSpurtEffect::OnEvent);
}

void PassiveSpurtEffect::OnEvent(EventArgs args) {
  const HitEvent event(args, *self);
  if (!Enable || !event.hit || event.IsPassive() || !event.hit->IsAnyOf(Row().AttackTypes)) return;
  const Scratch targets = Battle->Borrow();
  Find(*self, *targets);
  if (Row().isNotAggro) std::erase(*targets, AggroTargetOf(*self));
  if (MaxHitCount != 0 && targets->size() > MaxHitCount) targets->resize(MaxHitCount);
  for (BattleRole* unit : *targets) {
    DamageEffect& splash = event.hit->Copy(*self, EAttackType::Passive);
    splash.PassiveDamgeResult = ShareOf<std::int32_t>(ValueOr(Row().VampireValue, 0), event.damage);
    unit->AddEffects(&splash);
  }
}

DESCRIBE(PassiveAttackEffect, PassiveEffect) {}
DESCRIBE(PassiveBeHurtEffect, PassiveEffect) {}
DESCRIBE(PassiveCastSkillEffect, PassiveEffect) {}
DESCRIBE(PassiveDeadEffect, PassiveEffect) {}
DESCRIBE(PassiveSelfDeadEffect, PassiveEffect) {}
DESCRIBE(PassiveSkillTriggerEffect, PassiveEffect) {}
DESCRIBE(PassiveBehaviorSelectedEffect, PassiveEffect) {}
DESCRIBE(PassiveSpurtEffect, PassiveEffect) {}

BATTLE_EFFECT(PassiveAttackEffect, PassiveAttackEffectConfig);
BATTLE_EFFECT(PassiveBeHurtEffect, PassiveBeHurtEffectConfig);
BATTLE_EFFECT(PassiveCastSkillEffect, PassiveCastSkillEffectConfig);
BATTLE_EFFECT(PassiveDeadEffect, PassiveDeadEffectConfig);
BATTLE_EFFECT(PassiveSelfDeadEffect, PassiveSelfDeadEffectConfig);
BATTLE_EFFECT(PassiveSkillTriggerEffect, PassiveSkillTriggerEffectConfig);
BATTLE_EFFECT(PassiveBehaviorSelectedEffect, PassiveBehaviorSelectedEffectConfig);
BATTLE_EFFECT(PassiveSpurtEffect, PassiveSpurtEffectConfig);

}  // namespace BattleSystem
