#include "battle/effects/heal_and_shield.h"

#include "base/methods.h"
#include "battle/effects/damage.h"
#include "battle/sim/skills/battle_utils.h"
#include "battle/sim/skills/skill_systems.h"
#include "battle/sim/units/role.h"
#include "battle/sim/zr_battle.h"

namespace BattleSystem {
namespace {

using BattleUtils::GetRoleMsg, BattleUtils::Told;
using TolvekCore::Log, TolvekCore::QNMath::ToInteger;
using P = ERoleProperty;

bool IsTraced() { return BattleUtils::IsTraced(EBattleLogType::HealFormula); }

void TraceOutcome(std::string_view line, const BattleRole& healer, const BattleRole& target, double amount) {
  if (!IsTraced()) return;
  Log::DebugColor(
      Told(line, {GetRoleMsg(healer), GetRoleMsg(target), amount, target.Get(P::Hp), target.Get(P::MaxHp)}));
}

}  // namespace

// ---- HealEffect ----

void HealEffect::ReadRow() {
  if (Row().FixedHeal) FixedHeal = Value(Row().FixedHeal);
  SkillProperties = Row().SkillProperties;
  SkillFactors = BattleUtils::ValuesOf(Row().SkillFactors, LvExtension, *Battle);
  TargetProperties = Row().TargetProperties;
  TargetFactors = BattleUtils::ValuesOf(Row().TargetFactors, LvExtension, *Battle);
  HealType = Row().HealType;
}

void HealEffect::OnEffectStart(BattleRole& target) {
  Base::OnEffectStart(target);
  if (IsTraced())
    Log::DebugColor(Told("-- {0}对{1}的单位添加治疗效果 ID=<color=red><b>{2}</b></color>",
                         {GetRoleMsg(*Caster), GetRoleMsg(target), ID}));
  healResult =
      HealFactor * BattleUtils::CalculateHeal(*Caster, target, HealType, {SkillProperties, SkillFactors},
                                              {TargetProperties, TargetFactors}, FixedHeal);
  if (BattleUtils::CanBeHealed(target))
    target.StatusCheck(ERoleStatus::Curse) ? Backfire(target) : Heal(target);
  OnEffectEnd(target);
}

void HealEffect::Heal(BattleRole& target) {
  const auto amount = ToInteger<std::int64_t>(healResult);
  const double fitted = BattleUtils::GiveHp(target, double(amount));
  TraceOutcome("{0}对{1}的单位最终治疗值为{2} 目标当前血量为{3} 目标当前最大血量{4}", *Caster, target,
               fitted);
  target.Raise(EBattleRoleEvent::RoleHealed, &target, this, amount);
}

void HealEffect::Backfire(BattleRole& target) {
  const std::int64_t taken = BattleUtils::ApplyDamage(target, ToInteger<std::int64_t>(healResult));
  TraceOutcome(
      "{0}对{1}的单位（由于诅咒状态治疗变为伤害）最终伤害为{2} 目标当前血量为{3} 目标当前最大血量{4}",
      *Caster, target, double(taken));

  auto* row = Battle->New<DamageEffectConfig>();
  row->id = ID;
  auto* hit = Battle->BattleCreater.CreateEffect<DamageEffect>(*row, LvExtension);
  hit->Init(&target, ProcessData);
  hit->AttackType = EAttackType::StrengthSkill;
  hit->FixedDamage = healResult;
  target.AddEffects(hit);
}

// ---- ShieldEffect ----

void ShieldEffect::ReadRow() {
  if (Row().FixedShield) FixShield = Value(Row().FixedShield);
  ExtraProp = Row().ExtraProp;
  ExtraPropFactor = BattleUtils::ValuesOf(Row().ExtraPropFactor, LvExtension, *Battle);
  AllCount = Row().ShieldCount;
  ShieldType = Row().ShieldType;
  ShieldBreakEffect = Row().ShieldBreakEffect;
  IsIncreaseHp = Row().IsIncreaseHp;
  EffectStatusMask |= Bits(ERoleStatus::Shield);
  MakeSkills(Row().TriggerSkills, Skills);
}

void ShieldEffect::OnEffectStart(BattleRole& target) {
  Base::OnEffectStart(target);
  sumShield = RealShield =
      BattleUtils::CalculateShield(*Caster, ShieldType, {ExtraProp, ExtraPropFactor}, FixShield);
  RealCount = AllCount;
  target.Shields().push_back(this);
  target.Raise(EBattleRoleEvent::ShieldAdd, &target, this);
}

bool ShieldEffect::OnEffectUpdate(BattleRole& target) {
  return sumShield == 0 || RealShield <= 0 || (AllCount > 0 && RealCount < 1) || Base::OnEffectUpdate(target);
}

void ShieldEffect::OnEffectEnd(BattleRole& target) {
  Base::OnEffectEnd(target);
  std::erase(target.Shields(), this);
  target.Raise(EBattleRoleEvent::ShieldRemove, &target, this);
  if (IsIncreaseHp) {
    const double fitted = BattleUtils::GiveHp(target, ToInteger<std::int32_t>(RealShield));
    target.Raise(EBattleRoleEvent::RoleHealed, &target, this, ToInteger<std::int64_t>(fitted));
  }
  Cast(Skills, target);
}

// ---- RageEffect ----

void RageEffect::OnEffectStart(BattleRole& target) {
  const bool calm = (target.StatusMask() | EffectStatusMask) & Bits(ERoleStatus::Calm);
  for (int i = 0; i < Row().Properties.size(); ++i) {
    if (calm || Row().Properties[i] != P::Rage) continue;
    const double rage = target.Get(P::Rage), value = Value(Row().PropertyValues[i]);
    target.Data->Set(P::Rage, rage + (Row().IsMults[i] ? value * rage : value));
  }
  ReportRage(target, target.Get(P::MaxRage));
  OnEffectEnd(target);
}

DESCRIBE(HealEffect, BattleEffect) { READ_ONLY_LOCALS(healResult); }
DESCRIBE(ShieldEffect, BattleEffect) {
  READ_ONLY_LOCALS(sumShield, RealShield, AllCount, RealCount, ShieldBreakEffect);
}
DESCRIBE(RageEffect, BattleEffect) {}

BATTLE_EFFECT(HealEffect, HealEffectConfig);
BATTLE_EFFECT(ShieldEffect, ShieldEffectConfig);
BATTLE_EFFECT(RageEffect, RageEffectConfig);

}  // namespace BattleSystem
