#include "battle/effects/sharing.h"

#include "battle/sim/zr_battle.h"

namespace BattleSystem {
namespace {

using BattleUtils::GetRoleMsg, BattleUtils::Told;
using TolvekCore::Log, TolvekCore::QNMath::ToInteger;

// The effect of an event, if it is a hit to share; else null.
DamageEffect* SharedHit(EventArgs args, const Array<EAttackType>& types) {
  auto* hit = ObjectAs<DamageEffect>(args[1]);
  return hit && !hit->IsPassive() && hit->IsAnyOf(types) ? hit : nullptr;
}

std::int64_t DamageBeforeSharing(EventArgs roleDamaged) { return roleDamaged[5].Get<std::int64_t>(); }

std::int64_t ShareOfEach(double share, std::int64_t damage, const Roles& group) {
  return ToInteger<std::int64_t>(std::ceil(share * double(damage) / double(group.size())));
}

DamageEffect* PassiveCopy(const DamageEffect& hit, BattleRole& holder, std::int64_t share) {
  DamageEffect& copy = hit.Copy(holder, EAttackType::Passive);
  copy.PassiveDamgeResult = double(share);
  copy.isShowPassive = false;
  return &copy;
}

std::size_t AtMost(std::int32_t count) { return std::size_t(std::max(count, 0)); }

bool IsTraced() { return BattleUtils::IsTraced(EBattleLogType::VampireFormula); }

}  // namespace

// ---- DisplaceDamageEffect ----

void DisplaceDamageEffect::OnEffectStart(BattleRole& target) {
  self = &target;
  Listen(*target.Scene, EBattleRoleEvent::RoleDead, &DisplaceDamageEffect::OnRoleDead);
  Listen(*target.Scene, EBattleRoleEvent::SummonDead, &DisplaceDamageEffect::OnRoleDead);
  Listen(target, EBattleRoleEvent::RoleDamaged, &DisplaceDamageEffect::OnRoleDamaged);
  Listen(target, EAvatarEvent::EffectBeAdd, &DisplaceDamageEffect::OnEffect);
  if (Row().TargetsSelection)
    allTargets = Battle->Queries.GetTargets(*Row().TargetsSelection, LvExtension, target, *this);
  Base::OnEffectStart(target);
}

void DisplaceDamageEffect::OnEffect(EventArgs args) {
  if (Row().IsHurtSelf) return;
  if (self->CheckDeath()) return OnEffectEnd(*self);
  if (DamageEffect* hit = SharedHit(args, Row().AttackTypes)) hit->ShareValue = ValueOr(Row().ShareValue, 0);
}

void DisplaceDamageEffect::OnRoleDamaged(EventArgs args) {
  if (!Enable) return;
  if (self->CheckDeath()) return OnEffectEnd(*self);
  const std::int64_t damage = DamageBeforeSharing(args);
  const DamageEffect* hit = damage < 1 ? nullptr : SharedHit(args, Row().AttackTypes);
  if (!hit) return;
  if (!Row().IsHurtSelf) return ShareDamage(*self, allTargets, damage, *hit);
  ReboundDamage(allTargets, damage, *hit);
}

void DisplaceDamageEffect::ShareDamage(BattleRole& role, const Roles& cache, std::int64_t damage,
                                       const DamageEffect& effect) {
  const std::int64_t rest = ReboundDamage(cache, damage, effect);
  if (rest >= 1) role.AddEffects(PassiveCopy(effect, *self, rest));
}

std::int64_t DisplaceDamageEffect::ReboundDamage(const Roles& cache, std::int64_t damage,
                                                 const DamageEffect& effect) {
  if (cache.empty()) return 0;
  const std::int64_t share = ShareOfEach(ValueOr(Row().ShareValue, 0), damage, cache);
  double rest = 0;
  for (std::size_t i = 0; i < cache.size(); ++i) {
    BattleRole& unit = *cache[i];
    const auto cap = ToInteger<std::int64_t>(unit.Get(ERoleProperty::MaxHp) * ValueOr(Row().MaxValueRate, 0));
    const std::int64_t taken = std::min(cap, share);
    DamageEffect* copy = PassiveCopy(effect, *self, taken);  // made even if unused: it takes an id
    if (taken >= 1) unit.AddEffects(copy);
    rest += double(share) - double(taken);
  }
  return ToInteger<std::int64_t>(rest);
}

// ---- groups ----

void ShareFilterEffect::OnEffectStart(BattleRole& target) {
  self = &target;
  Listen(*target.Scene, EBattleRoleEvent::RoleDead, &ShareFilterEffect::OnRoleDead);
  const Scratch chosen = Battle->Borrow();
  if (target.GetInteractiveAvatars(RelationType, *chosen, true, true).empty()) return OnEffectEnd(target);
  Choose(target, *chosen, AtMost(Row().MaxShareCount));
  const auto inLine = [](ERolePosType line) {
    return [line](const BattleRole* unit) { return unit->Data->PosType == line; };
  };
  std::copy_if(chosen->begin(), chosen->end(), std::back_inserter(otherTargets), inLine(ERolePosType::Near));
  std::copy_if(chosen->rbegin(), chosen->rend(), std::back_inserter(otherTargets), inLine(ERolePosType::Far));
  allTargets = otherTargets;
  allTargets.insert(allTargets.begin(), &target);
  for (std::size_t i = 0; i < allTargets.size(); ++i)
    Give(Row().ShareEffects, *allTargets[i], target, ProcessData, this);
  Base::OnEffectStart(target);
}

void ShareFilterEffect::OnRoleDead(EventArgs args) {
  for (Roles* group : {&allTargets, &otherTargets}) {
    const auto dead = std::ranges::find(*group, ObjectAs<BattleRole>(args[0]));
    if (dead != group->end()) group->erase(dead);
  }
}

void ShareDamageEffect::OnEffectStart(BattleRole& target) {
  Base::OnEffectStart(target);
  Listen(target, EBattleRoleEvent::RoleDamaged, &ShareDamageEffect::OnRoleDamaged);
  Listen(target, EAvatarEvent::EffectBeAdd, &ShareDamageEffect::OnEffect);
  shareFilterEffect = dynamic_cast<ShareFilterEffect*>(CasterEffect);
}

bool ShareDamageEffect::KeepsItsGroup() {
  if (shareFilterEffect && !shareFilterEffect->self->CheckDeath()) return true;
  shareFilterEffect = nullptr;
  OnEffectEnd(*self);
  return false;
}

void ShareDamageEffect::OnEffect(EventArgs args) {
  if (!KeepsItsGroup()) return;
  if (DamageEffect* hit = SharedHit(args, Row().AttackTypes)) hit->ShareValue = ValueOr(Row().ShareValue, 0);
}

void ShareDamageEffect::OnRoleDamaged(EventArgs args) {
  if (!Enable || !KeepsItsGroup()) return;
  if (const DamageEffect* hit = SharedHit(args, Row().AttackTypes))
    ShareDamage(shareFilterEffect->allTargets, DamageBeforeSharing(args), *hit);
}

void ShareDamageEffect::ShareDamage(const Roles& cache, std::int64_t damage, const DamageEffect& effect) {
  if (cache.empty()) return;
  const std::int64_t share = ShareOfEach(ValueOr(Row().ShareValue, 0), damage, cache);
  for (std::size_t i = 0; i < cache.size(); ++i) cache[i]->AddEffects(PassiveCopy(effect, *self, share));
}

// ---- life steal ----

template <class TRow>
void LifeSteal<TRow>::ListenTo(BattleRole& holder, std::string_view trace) {
  const EActionEvent event = HeardAs(this->Row().conditionType);
  this->self = &holder;
  this->Listen(holder, event, &LifeSteal::OnEffect);
  if (IsTraced())
    Log::DebugColor(Told(trace, {GetRoleMsg(*this->Caster), GetRoleMsg(holder), this->ID, event}));
}

template <class TRow>
void LifeSteal<TRow>::OnEffect(EventArgs args) {
  const EVampireConditionType condition = this->Row().conditionType;
  const HitEvent event(args, *this->self);
  if (!this->Enable || !event.Is(this->Row().AttackType) || condition > EVampireConditionType::SkillBeCrit)
    return;
  if ((IsSuffered(condition) ? event.target : event.attacker) == this->self)
    OnTriggerVampire(*this->self, event.damage);
}

template <class TRow>
bool LifeSteal<TRow>::GetProbabilityResult(const BattleRole& target) const {
  return BattleUtils::RollChance(target, this->ValueOr(this->Row().Probability, 1));
}

template <class TRow>
auto LifeSteal<TRow>::Steal(BattleRole& unit, std::int64_t damage) -> std::optional<Stolen> {
  isEffectWork = GetProbabilityResult(unit);
  if (!isEffectWork || !BattleUtils::CanBeHealed(unit)) return std::nullopt;
  const double share = this->ValueOr(this->Row().VampireValue, 0),
               bonus = this->Caster->Get(ERoleProperty::CU);
  const auto amount = ToInteger<std::int64_t>(std::ceil(share * double(damage) * (1 + bonus)));
  const double fitted = BattleUtils::GiveHp(unit, double(amount));
  unit.Raise(EBattleRoleEvent::RoleHealed, &unit, this, amount);
  return Stolen{amount, fitted, share, bonus};
}

template class LifeSteal<VampireEffectConfig>;
template class LifeSteal<RangeVampireEffectConfig>;

void VampireEffect::OnEffectStart(BattleRole& target) {
  Base::OnEffectStart(target);
  ListenTo(target, "-- {0}对{1}添加吸血效果 ID=<color=red><b>{2}</b></color> 吸血类型{3}");
}

void VampireEffect::OnTriggerVampire(BattleRole& beHealTarget, std::int64_t damage) {
  const std::optional<Stolen> stolen = Steal(beHealTarget, damage);
  if (!stolen) return;
  if (IsTraced()) {
    Log::DebugColor(
        Told("{0} ID=<color=red><b>{1}</b></color> 吸血 "
             "吸血值{2}=(取整)(伤害{3}*吸血系数{4}*(1+施法者治疗系数{5}))",
             {GetRoleMsg(beHealTarget), ID, stolen->fitted, damage, stolen->share, stolen->bonus}));
  }
  beHealTarget.Raise(EBattleRoleEvent::RoleHealed, &beHealTarget, this, stolen->amount);
}

void RangeVampireEffect::OnEffectStart(BattleRole& target) {
  ListenTo(target, "-- {0}对{1}添加范围吸血效果 ID=<color=red><b>{2}</b></color> 吸血类型{3}");
  Base::OnEffectStart(target);
}

void RangeVampireEffect::OnEffect(EventArgs args) {
  if (Enable) GetTriggers(*self);
  LifeSteal::OnEffect(args);
}

void RangeVampireEffect::GetTriggers(BattleRole& target) {
  otherTargets.clear();
  target.GetInteractiveAvatars(RelationType, otherTargets, true, true);
  std::erase_if(otherTargets, [](const BattleRole* unit) { return unit->CheckDeath(); });
  Choose(target, otherTargets, AtMost(Row().MaxShareCount));
}

void RangeVampireEffect::OnTriggerVampire(BattleRole& beHealTarget, std::int64_t damage) {
  const std::optional<Stolen> stolen = Steal(beHealTarget, damage);
  if (!stolen) return;
  const double otherVampireValue = ValueOr(Row().OtherVampireValue, 0);
  const std::int64_t heal = ShareOf(otherVampireValue, stolen->amount);
  if (IsTraced()) {
    Log::DebugColor(
        Told("{0} ID=<color=red><b>{1}</b></color> 吸血 真实吸血值{2} 吸血值{3} "
             "=(取整)(伤害{4}*吸血系数{5}*(1+施法者治疗系数{6}))",
             {GetRoleMsg(beHealTarget), ID, stolen->fitted, stolen->amount, damage, stolen->share,
              stolen->bonus}));
    Log::DebugColor(Told(" 范围吸血 治疗量{0} = 主体吸血值{1} * 范围吸血倍率{2}",
                         {heal, stolen->amount, otherVampireValue}));
  }
  for (std::size_t i = 0; i < otherTargets.size(); ++i) RoleVampire(*otherTargets[i], heal);
}

void RangeVampireEffect::RoleVampire(BattleRole& beHealTarget, std::int64_t healResult) {
  BattleUtils::GiveHp(beHealTarget, double(healResult));
  beHealTarget.Raise(EBattleRoleEvent::RoleHealed, &beHealTarget, this, healResult);
  if (IsTraced()) {
    Log::DebugColor(Told("{0} ID=<color=red><b>{1}</b></color> 范围吸血被治疗 吸血治疗值{2}",
                         {GetRoleMsg(beHealTarget), ID, healResult}));
  }
}

DESCRIBE(DisplaceDamageEffect, PassiveEffect) {}
DESCRIBE(ShareFilterEffect, PassiveEffect) {}
DESCRIBE(ShareDamageEffect, PassiveEffect) {}
DESCRIBE(VampireEffect, PassiveEffect) {}
DESCRIBE(RangeVampireEffect, PassiveEffect) {}

BATTLE_EFFECT(DisplaceDamageEffect, DisplaceDamageEffectConfig);
BATTLE_EFFECT(ShareFilterEffect, ShareFilterEffectConfig);
BATTLE_EFFECT(ShareDamageEffect, ShareDamageEffectConfig);
BATTLE_EFFECT(VampireEffect, VampireEffectConfig);
BATTLE_EFFECT(RangeVampireEffect, RangeVampireEffectConfig);

}  // namespace BattleSystem
