/*
 * Lets effects on a unit change the hits it is about to take, or answer those it took. The
 * OnEffect methods of the first group get an effect while it is being added, so what they write to
 * DamageFactor still counts when the hit starts. ThornsEffect and TearEffect instead listen to
 * events raised afterwards, when the damage is known. Thorns send new hits or buffs with the
 * holder as caster, and marks on them limit what is answered in turn.
 */
#include "battle/effects/damage_reactions.h"

#include "battle/effects/buff.h"
#include "battle/sim/units/chiefs.h"
#include "battle/sim/zr_battle.h"
#include "core/qn_utils.h"

namespace BattleSystem {
namespace {

using TolvekCore::QNUtils::CombineMask;

DamageEffect* AsHit(Effect& effect) { return dynamic_cast<DamageEffect*>(&effect); }

// An empty list matches no type, so the result is then null for every hit.
DamageEffect* AsHit(Effect& effect, const Array<EAttackType>& types) {
  DamageEffect* hit = AsHit(effect);
  return hit && hit->IsAnyOf(types) ? hit : nullptr;
}

}  // namespace

// ---- before the hit ----

void ConditionDamageEffect::ReadRow() { Battle->Queries.SetLevel(Row().Conditions, LvExtension); }

void ConditionDamageEffect::OnEffect(BattleRole& receiver, Effect& effect) {
  // Asked for every added effect, even one that isn't a hit. The levels set in ReadRow apply here.
  if (!Battle->Queries.Hold(Row().Conditions, Row().IsCombine, &receiver, Caster, SceneEventParam)) return;
  // Bonuses add up rather than multiply: two of 0.25 raise a factor of 1 to 1.5.
  if (DamageEffect* hit = AsHit(effect)) hit->DamageFactor += ValueOr(Row().DamageFactor, 0);
}

void CheckStatusDamageEffect::OnEffect(BattleRole& receiver, Effect& effect) {
  // Looks at the statuses the receiver has as the hit is added. One gained later doesn't count for
  // this hit.
  if (!HasFlags(receiver.StatusMask(), CombineMask(Row().CheckStatus), Row().IsCombine)) return;
  if (DamageEffect* hit = AsHit(effect)) hit->DamageFactor += ValueOr(Row().DamageFactor, 0);
}

void IgnoreDefenceEffect::OnEffect(BattleRole&, Effect& effect) {
  // Overwrites the rate, so the last listener wins. While isBaning is set, hits are left alone.
  if (DamageEffect* hit = AsHit(effect, Row().AttackType); hit && !isBaning)
    hit->IgnoreRate = Value(Row().IgnoreRate);
}

// With InmunityTime 2, the first cancelled hit leaves 1, and the second leaves 0 and clears the
// effect. Only cancelled hits count, not those whose roll fails.
void AttackInmunityEffect::OnEffect(BattleRole& receiver, Effect& effect) {
  DamageEffect* hit = AsHit(effect, Row().AttackType);
  const bool limited = m_nIgonreMaxTime > 0;
  // The roll stands last, so hits of other types draw no chance.
  if (!hit || (limited && m_nIgonreRemainTime <= 0) || !GetProbilityResult(receiver)) return;
  if (limited) m_nIgonreRemainTime -= 1;
  // Not final: a listener that runs later may add to the 0, and the hit then does damage again.
  hit->DamageFactor = 0;
  receiver.Raise(EBattleRoleEvent::RoleTotalAvoidence, &receiver, this);
  // Comes last because it may end this very effect.
  if (limited && m_nIgonreRemainTime <= 0) receiver.ClearEffect(ID);
}

// ---- ThornsEffect ----

void ThornsEffect::OnEffectStart(BattleRole& target) {
  Base::OnEffectStart(target);
  // Only these two events are answered. With any other ConditionType the effect stays idle.
  const EBattleRoleEvent event = Row().ConditionType;
  if (event == EBattleRoleEvent::RoleDamaged) Listen(target, event, &ThornsEffect::OnRoleDamaged);
  if (event == EBattleRoleEvent::RoleBuffed) Listen(target, event, &ThornsEffect::OnRoleBuffed);
}

void ThornsEffect::OnRoleDamaged(EventArgs args) {
  const DamageEffect& hit = Carried<DamageEffect>(args, 1);
  // Hits that count as passive stop here before the roll. ThornsSkill isn't among those, so the
  // row's AttackTypes decides whether returned hits are answered too.
  if (!Enable || hit.IsPassive() || !GetProbabilityResult(*self) || !hit.IsAnyOf(Row().AttackTypes)) return;
  const Scratch cache = Battle->Borrow();
  // The filter returns this same cache, which must therefore live until the damage is dealt. The
  // amount is what was left to the holder after sharing.
  ThornsDamage(GetTargetFilter(*self, *hit.Caster, *cache), args[2].Get<std::int64_t>(), hit);
}

void ThornsEffect::OnRoleBuffed(EventArgs args) {
  const BuffEffect& buff = Carried<BuffEffect>(args, 0);
  // Without the isThorns test, two holders could send the same buff back and forth without end.
  if (!Enable || buff.isThorns || !GetProbabilityResult(*self)) return;
  // One shared bit in either mask is enough.
  if (!(buff.EffectStatusMask & CombineMask(Row().DispelEffectStatus)) &&
      !(buff.EffectTypeMask & CombineMask(Row().DispelEffectTypes)))
    return;
  const Scratch cache = Battle->Borrow();
  ThornsBuff(GetTargetFilter(*self, Carried<BattleRole>(args, 2), *cache), *self, buff);
}

bool ThornsEffect::GetProbabilityResult(const BattleRole& target) const {
  return BattleUtils::RollChance(target, TolvekCore::QNMath::Clamp02(Value(Row().Probability)));
}

Roles& ThornsEffect::GetTargetFilter(BattleRole& holder, BattleRole& caster, Roles& cache) const {
  using enum EThornsRelationType;
  cache.clear();
  if (Row().RelationType == Caster) cache.push_back(&caster);
  if (Row().RelationType == Self) cache.push_back(&holder);
  if (Row().RelationType == AllEnemy)
    holder.GetInteractiveAvatars(ERoleRelationType::Enemy, cache, true, true);
  // Searches from the back, so of several pets only the last is dropped. This holds for each
  // RelationType: if the caster is itself a pet, the list ends up empty.
  const auto pet =
      std::find_if(cache.rbegin(), cache.rend(), [](BattleRole* unit) { return unit->Is<BattlePet>(); });
  // A reverse iterator's base lies one past its element. In {A, pet, B}, pet.base() is B, and
  // stepping on once gives the pet.
  if (pet != cache.rend()) cache.erase(std::next(pet).base());
  return cache;
}

// Each unit gets the full amount; it isn't split among them. A share of 0.2 of 500 makes 100,
// which replaces the copy's FixedDamage and still goes through the damage formula.
void ThornsEffect::ThornsDamage(const Roles& cache, std::int64_t damage, const DamageEffect& effect) {
  const double share = ValueOr(Row().ThornValue, 0);
  const std::int64_t amount = ShareOf(share, damage);
  for (BattleRole* unit : cache) {
    DamageEffect& copy = effect.Copy(*self, EAttackType::ThornsSkill);
    // Must be set before AddEffects, since a hit reckons its damage as it starts.
    copy.FixedDamage = double(amount);
    unit->AddEffects(&copy);
    if (!BattleUtils::IsTraced(EBattleLogType::OtherDamageFormula)) continue;
    TolvekCore::Log::DebugColor(BattleUtils::Told(
        "\r\n 反伤计算 {0}将受到 <color=red><b>{1}</b></color>伤害 = 基础伤害 {2} * 反伤比例 {3}",
        {BattleUtils::GetRoleMsg(*unit), amount, damage, share}));
  }
}

void ThornsEffect::ThornsBuff(const Roles& cache, BattleRole& holder, const BuffEffect& effect) {
  for (BattleRole* unit : cache) {
    auto* copy = Battle->BattleCreater.CreateEffect<BuffEffect>(effect.Row(), effect.LvExtension);
    copy->Init(&holder, effect.ProcessData);
    // Set before the buff is added, so that a holder of thorns who receives it doesn't answer.
    copy->isThorns = true;
    unit->AddEffects(copy);
  }
}

// ---- TearEffect ----

void TearEffect::OnEffectStart(BattleRole& target) {
  Base::OnEffectStart(target);
  Listen(target, HeardAs(Row().conditionType), &TearEffect::OnEffect);
}

void TearEffect::OnEffect(EventArgs args) {
  const HitEvent event(args, *self);
  // Answers only when the holder is the one hit, and then heals the attacker, not the holder.
  if (Enable && event.Is(Row().AttackType) && IsSuffered(Row().conditionType) && event.target == self)
    OnTriggerVampire(*event.attacker, event.damage);
}

void TearEffect::OnTriggerVampire(BattleRole& beHealTarget, std::int64_t damage) {
  if (!BattleUtils::CanBeHealed(beHealTarget)) return;
  const double fitted =
      BattleUtils::GiveHp(beHealTarget, ShareOf<std::int32_t>(ValueOr(Row().VampireValue, 0), damage));
  // Reports what GiveHp could fit in, which may be less than the share.
  beHealTarget.Raise(EBattleRoleEvent::RoleHealed, &beHealTarget, this,
                     TolvekCore::QNMath::ToInteger<std::int64_t>(fitted));
}

DESCRIBE(ConditionDamageEffect, BattleEffect) {}
DESCRIBE(CheckStatusDamageEffect, BattleEffect) {}
DESCRIBE(AttackInmunityEffect, BattleEffect) {}
DESCRIBE(IgnoreDefenceEffect, SpecialEffect) {}
DESCRIBE(ThornsEffect, PassiveEffect) {}
DESCRIBE(TearEffect, PassiveEffect) {}

// Each line names the same row type that the class gives to its base in the header.
BATTLE_EFFECT(ConditionDamageEffect, ConditionDamageEffectConfig);
BATTLE_EFFECT(CheckStatusDamageEffect, CheckStatusDamageEffectConfig);
BATTLE_EFFECT(AttackInmunityEffect, AttackInmunityEffectConfig);
BATTLE_EFFECT(IgnoreDefenceEffect, IgnoreDefenceEffectConfig);
BATTLE_EFFECT(ThornsEffect, ThornsEffectConfig);
BATTLE_EFFECT(TearEffect, TearEffectConfig);

}  // namespace BattleSystem
