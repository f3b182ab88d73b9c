/*
 * Carries out a hit on a unit and reports it. When a DamageEffect starts, it works out the
 * formula's damage, takes off the share that others bear, removes the hit points and then raises
 * the events for damage, hit, dodge and kill. Its factors must be final before that start, so
 * FixDamageEffect and PencentDamageEffect change them while the hit is still being added to the
 * unit. TidingsOf decides which further events a type of attack raises, and ProcessData carries a
 * flag that all hits of one cast share. The counter at the end only estimates a normal attack,
 * with a shorter formula, and takes no hit points.
 */
#include "battle/effects/damage.h"

#include <algorithm>
#include <limits>

#include "base/methods.h"
#include "battle/effects/heal_and_shield.h"
#include "battle/effects/listening.h"
#include "battle/sim/skills/battle_utils.h"
#include "battle/sim/skills/bullet.h"
#include "battle/sim/zr_battle.h"

namespace BattleSystem {
namespace {

using BattleUtils::GetRoleMsg, BattleUtils::Told;
using TolvekCore::Log;
using P = ERoleProperty;

// The events that tell both units of a normal attack, or of a skill. Other hits raise none.
struct Tidings {
  // The order matters, as the tables below fill the pairs by position: first the event for the
  // unit that is hit, then the one for the unit that hits.
  struct Pair {
    EActionEvent target, actor;
  } dodge, hit, crit, kill;
};
// The tables are static, so the pointer stays valid. It is null for types without such events, and
// each caller has to test for that.
const Tidings* TidingsOf(EAttackType type) {
  using enum EActionEvent;
  static constexpr Tidings kAttack{
      {Dodge, AtkBeDodge}, {BeHit, AtkBeHit}, {BeCrit, AtkBeCrit}, {BeKilledByAtk, AtkBeKill}};
  static constexpr Tidings kSkill{{DodgeBySkill, SkillBeDodge},
                                  {BeHitBySkill, SkillBeHit},
                                  {BeCritBySkill, SkillBeCrit},
                                  {BeKilledBySkill, SkillBeKill}};
  if (type == EAttackType::Attack) return &kAttack;
  // CooperationSkill gets null here, although IsTracedAsSkill counts it as a skill. The two lists
  // serve different ends.
  return type == EAttackType::StrengthSkill || type == EAttackType::IntellectSkill ? &kSkill : nullptr;
}

// Infinity gives the lowest number. Servers and replays repeat it, so it stays.
std::int64_t RoundedUp(double value) {
  // The test holds for both signs, so minus infinity gives the lowest number too.
  if (std::isinf(value)) return std::numeric_limits<std::int64_t>::min();
  // Rounding up keeps a tiny positive damage from vanishing: 0.2 becomes 1, while -1.5 becomes -1.
  return TolvekCore::QNMath::ToInteger<std::int64_t>(std::ceil(value));
}

// Chooses only where and how a hit is logged. Changing this list doesn't change which events are
// raised.
bool IsTracedAsSkill(EAttackType type) {
  return type == EAttackType::Passive || type == EAttackType::StrengthSkill ||
         type == EAttackType::CooperationSkill;
}

}  // namespace

// ---- DamageEffect ----

struct DamageEffect::Blow {
  DamageEffect* effect;
  // These are references, so a Blow must not outlive the OnEffectStart that builds it. The actor
  // is the unit behind a bullet, not the bullet.
  BattleRole &target, &actor;
  // What is left after sharing. It may be more than the hit points that the target still had.
  std::int64_t damage;
  bool critical;

  // Listeners get the same arguments whichever of the two units raises the event, so they must not
  // take the first one for the attacker.
  void Tell(BattleRole& whom, EActionEvent what) const { whom.Raise(what, &target, &actor, damage, effect); }
  void TellBoth(Tidings::Pair what) const {
    Tell(target, what.target);
    Tell(actor, what.actor);
  }
};

// Rows leave some values unset. Those keep the field's default: 1 for FixedDamage and exFactor,
// and 0 for both limits, which turns them off.
void DamageEffect::ReadRow() {
  const DamageEffectConfig& row = Row();
  AttackType = row.AttackType;
  DamageAttributeType = row.DamageAttribute;
  // A span owns nothing, so the storage behind the row's lists must outlive this effect.
  SkillProperties = row.SkillProperties;
  SkillFactors = BattleUtils::ValuesOf(row.SkillFactors, LvExtension, *Battle);
  TargetProperties = row.TargetProperties;
  TargetFactors = BattleUtils::ValuesOf(row.TargetFactors, LvExtension, *Battle);
  IsIgnoreDef = row.IsIgnoreDef;
  isShowPassive = row.isShowPassive;
  IsAffectedByTroops = row.IsAffectedByTroops;
  isBaseOnCaster = row.IsBaseOnCaster;
  upperLimitProp = row.UpperLimitProperties;
  if (row.FixedDamage) FixedDamage = Value(row.FixedDamage);
  if (row.FixedReduceDamageRate) FixedReduceDamageRate = Value(row.FixedReduceDamageRate);
  if (row.UpperLimitCoefficient) upperLimitCoe = Value(row.UpperLimitCoefficient);
  if (row.UpperLimitFixedValue) upperLimitFixedValue = Value(row.UpperLimitFixedValue);
  if (row.ExFactor) exFactor = Value(row.ExFactor);
}

// Builds the new hit from the row, not from this object, so a DamageFactor or ShareValue that
// listeners changed here isn't carried over. Both hits share ProcessData: once this one has set
// HurtTrigger, the copy doesn't raise Hurt again. The caller may still change its fields before
// adding it to a unit.
DamageEffect& DamageEffect::Copy(BattleRole& caster, EAttackType type) const {
  auto* copy = Battle->BattleCreater.CreateEffect<DamageEffect>(*Config, LvExtension);
  copy->Init(&caster, ProcessData);
  copy->AttackType = type;
  return *copy;
}

void DamageEffect::OnEffectStart(BattleRole& target) {
  // Raises EffectStart before anything is reckoned, so its listeners can still change the factors.
  Base::OnEffectStart(target);
  EAttackCorrectionMask briefMask;
  // Reckon runs first and also fills briefMask, on which the branches below depend.
  const std::int64_t damage = AfterSharing(target, Reckon(target, briefMask));

  // Has to be read before the damage is applied. Otherwise a hit on a unit already at 0 would
  // count as another kill.
  const bool wasAlive = target.Get(P::Hp) > 0;
  // ApplyDamage runs while the arguments are built, so the hit points are already gone when
  // listeners hear of it.
  target.Raise(EBattleRoleEvent::RoleDamagedRecord, &target, this, BattleUtils::ApplyDamage(target, damage));
  AttackSuckBlood(Caster, damage);

  BattleRole& actor = Caster->Is<Bullet>() ? *Caster->RealUnit() : *Caster;
  const Blow blow{this, target, actor, damage, briefMask == EAttackCorrectionMask::Crit};
  // A dodged hit raises no damage, hit or kill event.
  if (briefMask == EAttackCorrectionMask::Dodge) {
    TellDodge(blow);
  } else {
    if (damage > 0) TellDamage(blow);
    // Comes even when the damage is 0, for example after an immunity set the factor to 0.
    TellHit(blow);
    // The hit points are read again after the events above. A listener that heals the target in
    // time prevents the kill event.
    if (wasAlive && target.Get(P::Hp) == 0) TellKill(blow);
  }
  // A hit is over within its own start. Ending it last means that listeners above still see
  // m_isEnd as false.
  OnEffectEnd(target);
}

bool DamageEffect::IsTraced() const {
  return BattleUtils::IsTraced(IsTracedAsSkill(AttackType) ? EBattleLogType::SkillDamageFormula
                                                           : EBattleLogType::OtherDamageFormula);
}

// Works in a fixed order: formula times DamageFactor, then dodge and critical strike, then limits,
// then rounding up. As the limits come late, they also cap critical strikes. The log text is built
// along the way only if this kind of hit is traced.
std::int64_t DamageEffect::Reckon(const BattleRole& target, EAttackCorrectionMask& briefMask) {
  std::string log;
  const bool traced = IsTraced();
  if (traced)
    log += Told("-- {0}对{1}添加伤害效果 ID=<color=red><b>{2}</b></color>",
                {GetRoleMsg(*Caster), GetRoleMsg(target), ID});
  _damageResult = DamageFactor * BattleUtils::DrellCalculateDamage(
                                     *Caster, target, AttackType, DamageAttributeType, FixedDamage, exFactor,
                                     {SkillProperties, SkillFactors}, {TargetProperties, TargetFactors}, log);
  if (traced)
    log += Told(
        "\r\n-- 伤害值结果 <color=red><b>{0}</b></color> = 最终伤害系数 <color=yellow><b>{1}</b></color> * "
        "上一步伤害 ",
        {_damageResult, DamageFactor});

  const double corrected = BattleUtils::DrellCorrectionDamage(
      *Caster, target, AttackType, _damageResult, AttackType == EAttackType::Attack, briefMask, log);
  const std::int64_t damage = RoundedUp(Limited(corrected, target, log));
  if (traced)
    Log::DebugColor(log, Told("\r\n-- 最终 造成伤害 <color=red><b>{0}</b></color> ", {damage}),
                    IsTracedAsSkill(AttackType) ? "" : " ");
  return damage;
}

// Both limits may apply, and the lower one wins. With a property of 1000, upperLimitCoe 0.2 and
// upperLimitFixedValue 150, a damage of 250 first becomes 200, then 150.
double DamageEffect::Limited(double damage, const BattleRole& target, std::string& log) const {
  const double property = upperLimitCoe > 0 ? (isBaseOnCaster ? *Caster : target).Get(upperLimitProp) : 0;
  // A property of 0 or less turns this limit off instead of cutting the damage to 0.
  if (property > 0) {
    const double limit = property * upperLimitCoe;
    damage = TolvekCore::Smaller(limit, damage);
    if (IsTraced())
      log +=
          Told("\r\n-- 存在伤害系数上限 {0} = 对应属性值 {1} * 系数 {2} ", {limit, property, upperLimitCoe});
  }
  if (upperLimitFixedValue > 0) {
    damage = TolvekCore::Smaller(upperLimitFixedValue, damage);
    if (IsTraced()) log += Told("\r\n-- 存在伤害固定值上限 {0}", {upperLimitFixedValue});
  }
  return damage;
}

// Returns the damage that stays with the target. With ShareValue 0.3, a damage of 101 leaves 70.7,
// rounded up to 71.
std::int64_t DamageEffect::AfterSharing(BattleRole& target, std::int64_t damage) {
  // Written as a negation so that NaN also leaves the damage whole.
  if (!(ShareValue > 0)) return damage;
  const std::int64_t left = RoundedUp((1 - ShareValue) * double(damage));
  // TellDamage is skipped when nothing is left, so RoleDamaged has to be raised here. It comes
  // before any hit points are taken.
  if (left < 1 || ShareValue >= 1)  // the units that share it need the event
    target.Raise(EBattleRoleEvent::RoleDamaged, &target, this, left, 0, false, noShare_finalDamage);
  return left;
}

// With steal 0.1, damage 200 and received 1.5, the gain is 30. GiveHp returns the part that fitted
// under the maximum, and RoleHealed reports that part rounded up, even if it is 0.
void DamageEffect::AttackSuckBlood(BattleRole* attacker, std::int64_t finelDamage) {
  if (!attacker || AttackType != EAttackType::Attack) return;
  const double steal = attacker->Get(P::SB), received = attacker->Get(P::RHP);
  if (finelDamage <= 0 || steal <= 0) return;
  const double gain = steal * double(finelDamage) * received;
  const double fitted = BattleUtils::GiveHp(*attacker, gain);
  if (BattleUtils::IsTraced(EBattleLogType::VampireFormula)) {
    Log::DebugColor(
        Told("{0} 普通攻击吸血 : {1} = 伤害 {2} * 吸血系数 {3} * 受治疗系数 {4}\r\n最终回复血量 "
             "{5}(受到角色最大生命值限制)",
             {GetRoleMsg(*attacker), gain, finelDamage, steal, received, fitted}));
  }
  attacker->Raise(EBattleRoleEvent::RoleHealed, attacker, this, RoundedUp(fitted));
}

void DamageEffect::TellDodge(const Blow& blow) {
  blow.target.Raise(EBattleRoleEvent::RoleDodge, &blow.target, this);
  const Tidings* tidings = TidingsOf(AttackType);
  if (!tidings) return;
  blow.Tell(blow.target, tidings->dodge.target);
  // Doesn't go through Tell, so listeners to this event find no damage or effect in its arguments.
  blow.actor.Raise(tidings->dodge.actor, &blow.target);
}

void DamageEffect::TellDamage(const Blow& blow) {
  BattleRole& target = blow.target;
  target.Raise(EBattleRoleEvent::RoleDamaged, &target, this, blow.damage, 0, blow.critical,
               noShare_finalDamage, AttackType);
  // Reads the hit points after the RoleDamaged listeners have run, so the log includes what they
  // changed.
  Battle->BattleLogicEventManager.DamageEffectCauseDamage(target.UUID, Caster->UUID, double(blow.damage),
                                                          target.Get(P::Hp));
  // If one cast damages three units, Hurt is raised for the first alone, but BeHurt for all three.
  // Without ProcessData, each hit raises Hurt.
  if (!ProcessData || !ProcessData->HurtTrigger) {  // once for a whole cast
    blow.Tell(blow.actor, EActionEvent::Hurt);
    if (ProcessData) ProcessData->HurtTrigger = true;
  }
  blow.Tell(target, EActionEvent::BeHurt);
  if (blow.actor.Name == BattleUtils::kStrategyCaster) target.Raise(EActionEvent::BeHurtByStrategy, &target);
}

void DamageEffect::TellHit(const Blow& blow) {
  const Tidings* tidings = TidingsOf(AttackType);
  if (!tidings) return;
  blow.TellBoth(tidings->hit);
  // The critical events come on top of the hit events, not in their place.
  if (blow.critical) blow.TellBoth(tidings->crit);
}

void DamageEffect::TellKill(const Blow& blow) {
  blow.Tell(blow.actor, EActionEvent::Kill);
  blow.Tell(blow.target, EActionEvent::BeKilled);
  // Kill and BeKilled are raised for every type, these only for types that have tidings.
  if (const Tidings* tidings = TidingsOf(AttackType)) blow.TellBoth(tidings->kill);
}

// ---- FixDamageEffect ----

void FixDamageEffect::ReadRow() {
  if (Row().DamageFactor) DamageFactor = Value(Row().DamageFactor);
  if (Row().Probability) Probability = TolvekCore::QNMath::Clamp02(Value(Row().Probability));
}

void FixDamageEffect::OnEffectStart(BattleRole& target) {
  // OnEvent rolls its chance on self, so it must be set before the listener is added.
  self = &target;
  Base::OnEffectStart(target);
  target.AddEvent(Watched(), {this, &FixDamageEffect::OnEvent});
}

void FixDamageEffect::OnEffectEnd(BattleRole& target) {
  // Must name the same event and method as OnEffectStart, or the listener would stay on the unit.
  target.RemoveEvent(Watched(), {this, &FixDamageEffect::OnEvent});
  Base::OnEffectEnd(target);
}

void FixDamageEffect::OnEvent(EventArgs args) {
  auto* hit = ObjectAs<DamageEffect>(args[1]);
  if (!hit || !GetProbabilityResult(*self)) return;  // draws its chance even for other types
  if (!hit->IsAnyOf(Row().AttackType)) return;
  // Factors add up: 1 with -0.3 gives 0.7. The floor applies at each step, so order counts: 1 -
  // 1.2 + 0.5 ends at 0.5, not 0.3.
  hit->DamageFactor = TolvekCore::Larger(hit->DamageFactor + DamageFactor, 0.0);
}

// ---- PencentDamageEffect ----

void PencentDamageEffect::ReadRow() {
  if (Row().Pencent) Pencent = TolvekCore::Larger(Value(Row().Pencent), 0.0);
}

void PencentDamageEffect::OnEffectStart(BattleRole& target) {
  Base::OnEffectStart(target);
  Effect* effect = Battle->BattleCreater.CreateEffect(Row().BaseDamage, LvExtension);
  // Also covers a null effect, as dynamic_cast turns null into null. Nothing is given or listened
  // for then.
  if (!FactorOf(effect)) return;
  effect->Init(Caster, ProcessData);
  // Must come before AddEffects, as the factor is set while the new effect is being added, ahead
  // of its start.
  target.AddEvent(EAvatarEvent::EffectBeAdd, {this, &PencentDamageEffect::OnEffectBeAdd}, true);
  target.AddEffects(effect);
}

// The pointer leads into the effect itself and is valid only as long as that lives.
double* PencentDamageEffect::FactorOf(Effect* effect) const {
  if (Row().AffectType == EPencentEffectType::Damage) {
    if (auto* hit = dynamic_cast<DamageEffect*>(effect)) return &hit->DamageFactor;
  } else if (Row().AffectType == EPencentEffectType::Heal) {
    if (auto* heal = dynamic_cast<HealEffect*>(effect)) return &heal->HealFactor;
  }
  return nullptr;
}

// Assigns the factor instead of adding to it, so changes by earlier listeners are lost and later
// ones build on Pencent. Then this effect has done its work and ends.
void PencentDamageEffect::OnEffectBeAdd(EventArgs args) {
  double* factor = FactorOf(ObjectAs<Effect>(args[1]));
  if (!factor) return;
  *factor = Pencent;
  OnEffectEnd(Carried<BattleRole>(args, 0));
}

// ---- estimates ----

double AttackDamageCounter::GetAttackRoleResult() const {
  const BattleUtils::BaseDamage base(attacker, defender, damageEffect.FixedDamage);
  const double restraint = BattleUtils::RestrainFactor(attacker, defender), reduction = defender.Get(P::II);
  // A base of 200, restraint 1.5 and reduction 0.2 give 240. The hit's DamageFactor, critical
  // strikes, limits and rounding play no part here.
  const double damage = base.value * restraint * (1 - reduction);
  if (BattleUtils::IsTraced(EBattleLogType::OtherDamageFormula)) {
    Log::DebugColor(Told("{0}对{1}的单位普攻将造成 <color=red><b>{2}</b></color>伤害---详细公式：  ",
                         {GetRoleMsg(attacker), GetRoleMsg(defender), damage}),
                    base.Told(),
                    Told("(普攻伤害{0}=(基础伤害{1}*(职业克制系数{2})*(1-免伤系数{3}))",
                         {damage, base.value, restraint, reduction}));
  }
  return damage;
}

DESCRIBE(DamageEffect, BattleEffect) {
  READ_ONLY_LOCALS(AttackType, DamageAttributeType, DamageFactor, isShowPassive);
}
DESCRIBE(FixDamageEffect, BattleEffect) {}
DESCRIBE(PencentDamageEffect, BattleEffect) {}

BATTLE_EFFECT(DamageEffect, DamageEffectConfig);
BATTLE_EFFECT(FixDamageEffect, FixDamageEffectConfig);
BATTLE_EFFECT(PencentDamageEffect, PencentDamageEffectConfig);

}  // namespace BattleSystem
