/*
 * Rolls a chance once at the start, writes the row's property changes into the unit's data and
 * sums them in three ledgers: factor, fixed and dynamic. An end or a ban subtracts the ledgers and
 * a lifted ban adds them again, so a change that isn't recorded there would stay on the unit. An
 * undo doesn't clear them, which is why isBaning has to guard against a second one. A covered
 * stackable buff passes its ledgers and layer count on before it ends.
 */
#include "battle/effects/buff.h"

#include <algorithm>

#include "base/methods.h"
#include "battle/effects/formulas.h"
#include "battle/sim/skills/skill_systems.h"
#include "battle/sim/units/chiefs.h"
#include "core/math.h"

namespace BattleSystem {
namespace {

using P = ERoleProperty;

// The caster lists need only match each other. With 3 properties and 1 caster property, entry 0
// alone gets a caster share. Without properties, the length of IsMults doesn't matter.
bool ListsMatch(const BuffEffectConfig& row) {
  const int count = row.Properties.size();
  return count == row.PropertyValues.size() && (count == 0 || count == row.IsMults.size()) &&
         row.CasterProperties.size() == row.CasterPropertyValues.size();
}

}  // namespace

void BuffEffect::ReadRow() {
  Probability = TolvekCore::QNMath::Clamp(Value(Row().Probability), 0, 1);
  // Apply indexes these lists by one shared entry without a check, so a mismatch has to stop here.
  if (!ListsMatch(Row()))
    throw std::runtime_error("BuffEffect's arguments don't have the same length! id :" + std::to_string(ID));
  isPassive = Row().isPassive;
  isShowFloating = Row().isShowFloating;
}

void BuffEffect::OnEffectStart(BattleRole& target) {
  Base::OnEffectStart(target);
  self = &target;
  isEffectWork = GetProbabilityResult(target);
  if (isEffectWork) AnnounceStatuses(target);
  originCasterRole = Caster->RealUnit();
  // MaxLayers 0 sets no limit. With MaxLayers 3, currentLayers 2 still adds a layer; at 3 the
  // start adds nothing and just keeps the amounts it took over.
  const bool adds = isEffectWork && (Row().MaxLayers == 0 || currentLayers < Row().MaxLayers);
  for (int i = 0; i < Row().Properties.size(); ++i) {
    if (adds) Apply(target, i);
    CheckPropChange(Row().Properties[i], &target);
  }
  target.Raise(EBattleRoleEvent::RoleBuffed, this, &target, originCasterRole);
}

bool BuffEffect::GetProbabilityResult(const BattleRole& target) const {
  return BattleUtils::RollChance(target, Probability);
}

void BuffEffect::AnnounceStatuses(BattleRole& target) {
  constexpr std::pair<ERoleStatus, EBattleRoleEvent> kAnnounced[] = {
      {ERoleStatus::Calm, EBattleRoleEvent::RoleCalm},
      {ERoleStatus::Injured, EBattleRoleEvent::RoleInjured},
      {ERoleStatus::Blind, EBattleRoleEvent::RoleBlind}};
  for (const auto& [status, event] : kAnnounced)
    if (EffectStatusMask & Bits(status)) target.Raise(event, &target, this);
}

void BuffEffect::Apply(BattleRole& target, int entry) {
  const BuffEffectConfig& row = Row();
  const P property = row.Properties[entry];
  const double value = Value(row.PropertyValues[entry]);
  const bool isRatio = row.IsMults[entry], casterAdds = entry < row.CasterProperties.size();
  const auto ofCaster = [&] {  // read after the change: the caster may be the target
    return originCasterRole->Get(row.CasterProperties[entry]) * Value(row.CasterPropertyValues[entry]);
  };
  // A dynamic ratio becomes an amount at once, and the undo takes back that amount, not a share of
  // a later value. With 200 on the unit at 0.1 and 50 on the caster at 0.5, one change of 20 + 25
  // = 45 is written.
  if (BattleUtils::CheckIsDynamicProp(property)) {
    const double own = isRatio ? target.Get(property) * value : value;
    return AddDynamicValue(target, property, casterAdds ? own + ofCaster() : own);
  }
  isRatio ? AddFactorValue(target, property, value) : AddFixedValue(target, property, value);
  if (casterAdds) AddFixedValue(target, property, ofCaster());
}

void BuffEffect::Remember(Amounts& amounts, P property, double value) {
  const auto known = std::ranges::find(amounts, property, &Amount::property);
  // One entry per property: +10 and then +5 leave a single 15.
  if (known == amounts.end()) return amounts.push_back({property, value});
  known->sum += value;
}

void BuffEffect::AddFixedValue(BattleRole& target, P property, double value) {
  target.Data->AddFixedValue(property, value);
  Remember(recoverFixedPropDic, property, value);
}

void BuffEffect::AddFactorValue(BattleRole& target, P property, double value) {
  target.Data->AddFactorValue(property, value);
  Remember(recoverFactorPropDic, property, value);
}

void BuffEffect::AddDynamicValue(BattleRole& target, P property, double value) {
  target.Data->AddDynamicProps(property, value);
  Remember(recoverDynamicPropDic, property, value);
}

void BuffEffect::CheckPropChange(P roleProperty, BattleRole* target) {
  if (!target) return;
  if (roleProperty == P::DR) target->Raise(EBattleRoleEvent::RoleDRChange, this, target, originCasterRole);
  if (roleProperty == P::MS) target->Raise(EBattleRoleEvent::RoleMSChange, this, target, originCasterRole);
  if (roleProperty == P::MaxRage || roleProperty == P::A_RA) {
    if (target->Is<BattleHero>() && target->m_rageSkillSystem)
      target->m_rageSkillSystem->RefreshRageProperty();
  }
  if (roleProperty == P::Rage || roleProperty == P::MaxRage) ReportRage(*target, target->Get(P::MaxRage));
}

void BuffEffect::RecoverBuff(BattleRole& target, bool isRecover) {
  const auto change = [&](const Amounts& amounts, void (BattleRoleData::*add)(P, double)) {
    for (std::size_t i = 0; i < amounts.size(); ++i) {  // listeners may change `amounts`
      const auto [property, sum] = amounts[i];
      // What was given to Hp or Rage stays after the end, and a lifted ban doesn't give it a
      // second time.
      if (property == P::Hp || property == P::Rage) continue;
      (target.Data->*add)(property, isRecover ? -sum : sum);
      CheckPropChange(property, &target);
    }
  };
  change(recoverFactorPropDic, &BattleRoleData::AddFactorValue);
  change(recoverFixedPropDic, &BattleRoleData::AddFixedValue);
  change(recoverDynamicPropDic, &BattleRoleData::AddDynamicProps);
}

void BuffEffect::OnEffectEnd(BattleRole& target) {
  Base::OnEffectEnd(target);
  // A ban has already subtracted the amounts; doing it again would turn a +30 into a -30.
  if (!isBaning) RecoverBuff(target, true);
  target.Raise(EBattleRoleEvent::RoleBuffEnd, this, &target);
}

void BuffEffect::BanEffect() {
  // Without self there was no start, so nothing to undo. If isBaning were set before this call,
  // nothing would be taken back.
  if (isBaning || !self) return;
  RecoverBuff(*self, true);
  self->Raise(EBattleRoleEvent::RoleBuffEnd, this, self);
}

void BuffEffect::RecoverEffect() {
  if (!self) return;
  RecoverBuff(*self, false);
  self->Raise(EBattleRoleEvent::RoleBuffed, this, self, originCasterRole);
}

// Hands its amounts to the next buff, which has none before its start.
bool BuffEffect::OnEffectCover(Effect& incomingEffect) {
  auto* next = dynamic_cast<BuffEffect*>(&incomingEffect);
  if (!next || !Row().IsStackable) return true;
  // The swap leaves this buff with empty ledgers, so its own end can't undo what the next one now
  // holds.
  next->recoverFactorPropDic.swap(recoverFactorPropDic);
  next->recoverFixedPropDic.swap(recoverFixedPropDic);
  next->recoverDynamicPropDic.swap(recoverDynamicPropDic);
  // Counts this buff if its chance came, up to the limit: with MaxLayers 3, successive buffs start
  // at 0, 1, 2, 3 and then 3 again.
  next->currentLayers = currentLayers + (isEffectWork && currentLayers < Row().MaxLayers);
  return true;
}

DESCRIBE(BuffEffect, SpecialEffect) {
  READ_ONLY_LOCALS(Probability, currentLayers, isEffectWork, isThorns, isShowFloating, originCasterRole);
}

BATTLE_EFFECT(BuffEffect, BuffEffectConfig);

}  // namespace BattleSystem
