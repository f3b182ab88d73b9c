#include "battle/effects/statuses.h"

#include <bit>

#include "base/methods.h"
#include "battle/sim/minds/behaviors.h"
#include "battle/sim/units/aggro.h"
#include "battle/sim/zr_battle.h"
#include "core/qn_utils.h"

namespace BattleSystem {
namespace {

using TolvekCore::QNUtils::CombineMask;

void Lock(BattleRole& who, BattleRole* on) {
  if (who.Aggro) who.Aggro->SetLockTarget(on);
}

bool IsOneOf(std::uint32_t overlap, std::uint32_t flags) {
  return std::has_single_bit(overlap) && overlap & flags;
}

}  // namespace

// ---- states ----

void FixSpeedBuff::ReadRow() {
  IsGain = Row().IsGain;
  EProperty = Row().EProperty;
}

void FixSpeedBuff::OnEffectStart(BattleRole& target) {
  Base::OnEffectStart(target);
  self = &target;
  currentLayers = 0;
  AddEffect(target);
}

void FixSpeedBuff::OnEffectEnd(BattleRole& target) {
  Base::OnEffectEnd(target);
  target.currentAttack_SPEED = target.currentSkill_SPEED = Avatar::DEFAULT_ATK_SPEED;
}

bool FixSpeedBuff::OnEffectCover(Effect&) {
  if (!Row().IsStackable || !self) return true;
  TimePassed = 0;
  AddEffect(*self);
  return false;
}

void FixSpeedBuff::AddEffect(BattleRole& role) {
  using enum EAttackBehaviorType;
  if (Row().MaxLayers != 0 && currentLayers >= Row().MaxLayers) return;
  const float added = float(Value(Row().attackSpeed)) * float(++currentLayers);
  const float speed = TolvekCore::Larger(Avatar::MIN_ATK_SPEED, Avatar::DEFAULT_ATK_SPEED + added);
  if (Row().attackType == Attack || Row().attackType == All) role.currentAttack_SPEED = speed;
  if (Row().attackType == Skill || Row().attackType == All) role.currentSkill_SPEED = speed;
}

// Of two that overlap the second finds the mask 0, and gives that back: its unit is never found again.
// Servers and replays repeat it, so it stays; the same goes for RoleDisappearEffect.
void InvincibleEffect::OnEffectStart(BattleRole& target) {
  Base::OnEffectStart(target);
  mMask = std::exchange(target.Mask, 0);
  EffectStatusMask |= Bits(ERoleStatus::RoleDisappearEffect);
}

void InvincibleEffect::OnEffectEnd(BattleRole& target) {
  Base::OnEffectEnd(target);
  target.Mask = mMask;
}

void RoleDisappearEffect::OnEffectStart(BattleRole& target) {
  Base::OnEffectStart(target);
  mMask = target.Mask;
  target.SetAIEnable(false);
  target.Mask = 0;
  if (target.Aggro) target.Aggro->Enable = false;
  EffectStatusMask |= Bits(ERoleStatus::RoleDisappearEffect);
}

void RoleDisappearEffect::OnEffectEnd(BattleRole& target) {
  Base::OnEffectEnd(target);
  target.SetAIEnable(true);
  target.Mask = mMask;
  if (target.Aggro) target.Aggro->Enable = true;
}

void PetrifyEffect::ReadRow() {
  TotalTime = Row().TotalTime;
  EffectStatusMask = Bits(ERoleStatus::Petrify);
}

void PetrifyEffect::OnEffectStart(BattleRole& target) {
  Base::OnEffectStart(target);
  target.SetAIEnable(false);
}

void PetrifyEffect::OnEffectEnd(BattleRole& target) {
  Base::OnEffectEnd(target);
  target.SetAIEnable(true);
}

void StiffEffect::OnEffectStart(BattleRole& target) {
  Base::OnEffectStart(target);
  Behavior* entry = target.RoleBehaviors[EBehaviorType::Stiff];  // any behaviour may have been swapped in
  StiffBehavior* stiff = entry ? entry->As<StiffBehavior>() : nullptr;
  if (!stiff) return;
  stiff->Duration = Duration;
  stiff->BeenInterrupted = BeenInterrupted;
  target.DoBehavior(stiff);
}

// ---- targets ----

void TauntEffect::OnEffectStart(BattleRole& target) {
  Base::OnEffectStart(target);
  if (&target != Caster) Lock(target, Caster);
}

void TauntEffect::OnEffectEnd(BattleRole& target) {
  Base::OnEffectEnd(target);
  if (&target != Caster) Lock(target, nullptr);
}

void LockTargetEffect::OnEffectStart(BattleRole& target) {
  Base::OnEffectStart(target);
  if (&target == Caster) return;
  Lock(*Caster, lockTarget = &target);
  target.Scene->AddEvent(EBattleRoleEvent::RoleDead, {this, &LockTargetEffect::OnRoleDead});
}

void LockTargetEffect::OnEffectEnd(BattleRole& target) {
  Base::OnEffectEnd(target);
  if (&target != Caster) Lock(*Caster, nullptr);
}

void LockTargetEffect::OnRoleDead(EventArgs args) {
  if (ObjectAs<BattleRole>(args[0]) == lockTarget) OnEffectEnd(*lockTarget);
}

// ---- other effects ----

void InmunityEffect::ReadRow() {
  isPassive = Row().isPassive;
  InmunityStatusMask = CombineMask(Row().InmunityStatus);
  InmunityTypeMask = CombineMask(Row().InmunityTypes);
}

void InmunityEffect::OnEffectStart(BattleRole& target) {
  Base::OnEffectStart(target);
  self = &target;
  if (InmunityStatusMask || InmunityTypeMask) target.AddEffectFilter({this, &InmunityEffect::Check});
}

void InmunityEffect::OnEffectEnd(BattleRole& target) {
  Base::OnEffectEnd(target);
  target.RemoveEffectFilter({this, &InmunityEffect::Check});
}

bool InmunityEffect::Check(Effect& effect) {
  using enum ERoleStatus;
  using enum EEffectType;
  constexpr auto kToldStatuses =
      Bits(Stun, Freeze, Confuse, Injured, Silence, Fear, Calm, RageDown, Motionless, Petrify, Blind);
  constexpr auto kToldTypes = Bits(AbnormalState1, AbnormalState2, AbnormalState3);
  if (isBaning || !effect.AsBattleEffect()) return true;
  const std::uint32_t statuses = effect.EffectStatusMask & InmunityStatusMask,
                      types = effect.EffectTypeMask & InmunityTypeMask;
  if (statuses ? IsOneOf(statuses, kToldStatuses) : IsOneOf(types, kToldTypes))
    self->Raise(EBattleRoleEvent::RoleInmunity, self, this);
  return !statuses && !types;
}

void DispelEffect::OnEffectStart(BattleRole& target) {
  Base::OnEffectStart(target);
  target.DispelEffect(CombineMask(Row().DispelEffectStatus), CombineMask(Row().DispelEffectTypes),
                      Row().DispelEffectSid);
  OnEffectEnd(target);
}

bool ExtandEffect::ActOnArrival(BattleRole& target) {
  target.EffectManager.ExtandEffectDuration(CombineMask(Row().TargetStatus), ValueOr(Row().OverTime, 0));
  return true;
}

void ExtandTypeEffect::OnEffect(BattleRole&, Effect& effect) {
  if (!(effect.EffectTypeMask & CombineMask(Row().TargetTypes)) || !effect.AsBattleEffect()) return;
  const double overtime = ValueOr(Row().OverTime, 0);
  effect.Duration += Row().IsMults ? effect.Duration * overtime : overtime;
}

void BanPassiveEffect::OnEffectStart(BattleRole& target) {
  Base::OnEffectStart(target);
  Allow(target, false);
}

void BanPassiveEffect::OnEffectEnd(BattleRole& target) {
  Base::OnEffectEnd(target);
  Allow(target, true);
}

void BanPassiveEffect::Allow(BattleRole& target, bool isEnable) const {
  if (Row().SID == 0) return target.EffectManager.SetPassiveEffectEnable(isEnable);
  target.EffectManager.SetPassiveEffectEnableBySid(isEnable, Row().SID);
}

// ---- StacksEffect ----

void StacksEffect::OnEffectStart(BattleRole& target) {
  m_TargetRole = &target;  // a listener of its start may already bring the next stack
  Base::OnEffectStart(target);
  OnChangeContinueEffect(stacksNums = 1);
}

bool StacksEffect::OnEffectCover(Effect&) {
  if (!IsAtTop()) OnChangeContinueEffect(++stacksNums);
  return false;
}

bool StacksEffect::OnEffectUpdate(BattleRole& target) {
  stackTimer -= BattleDefine::FRAME_DELTA;
  if (IsAtTop()) {
    Fire(Row().EndEffects, target);
    return true;
  }
  if (!Row().IsDecrement) return Base::OnEffectUpdate(target) || stackTimer <= 0;
  if (stackTimer > 0) return false;
  if (stacksNums <= 1) return true;
  OnChangeContinueEffect(--stacksNums);
  return false;
}

void StacksEffect::OnEffectEnd(BattleRole& target) {
  Base::OnEffectEnd(target);
  DisperseActive();
}

void StacksEffect::OnChangeContinueEffect(std::int32_t nums) {
  stackTimer = ValueOr(Row().StackEndTime, 0);
  DisperseActive();
  const EffectRows& rows = Row().ContinueEffects;
  if (nums <= rows.size() && rows[nums - 1])
    activeEffect = m_TargetRole->SpawnEffect(rows[nums - 1], LvExtension, *Caster, ProcessData);
}

void StacksEffect::DisperseActive() {
  if (Effect* effect = std::exchange(activeEffect, nullptr)) effect->Disperse = true;
}

// ---- rows that change nothing yet ----

void PropertyChangeEffect::CheckLists(std::string_view properties, std::string_view changeValues,
                                      std::string_view operators) const {
  const auto count = std::ranges::count(properties, '^');
  if (count == std::ranges::count(changeValues, '^') && count == std::ranges::count(operators, '^')) return;
  TolvekCore::Log::Assert(
      false,
      "修改的属性名称数量(EffectProperties)属性值数量(ChangeValues)是否加算数量（Operators）不一致！ id : " +
          std::to_string(ID));
}

void EffectPropertyChangeEffect::ReadRow() {
  isPassive = Row().isPassive;
  SelfLevelVar = LvExtension;
  CheckLists(Row().EffectProperties, Row().ChangeValues, Row().Operators);
}

void SkillPropertyChangeEffect::ReadRow() {
  isPassive = Row().isPassive;
  SelfLevelVar.Grade = UseLevel();
  CheckLists(Row().SkillProperties, Row().ChangeValues, Row().Operators);
}

DESCRIBE(TroopEffect, BattleEffect) { READ_ONLY_LOCALS(mTroopAddEffect); }
DESCRIBE(FixSpeedBuff, UIBuff) { READ_ONLY_LOCALS(currentLayers); }
DESCRIBE(InvincibleEffect, BattleEffect) {}
DESCRIBE(RoleDisappearEffect, BattleEffect) { READ_ONLY_LOCALS(mHideTroop); }
DESCRIBE(PetrifyEffect, BattleEffect) { READ_ONLY_LOCALS(TotalTime); }
DESCRIBE(StiffEffect, BattleEffect) {}
DESCRIBE(TauntEffect, BattleEffect) {}
DESCRIBE(LockTargetEffect, BattleEffect) {}
DESCRIBE(DispelEffect, BattleEffect) { READ_ONLY_LOCALS(IsShowFloating); }
DESCRIBE(ExtandEffect, BattleEffect) {}
DESCRIBE(ExtandTypeEffect, BattleEffect) {}
DESCRIBE(BanPassiveEffect, BattleEffect) {}
DESCRIBE(StacksEffect, BattleEffect) { READ_ONLY_LOCALS(stacksNums); }
DESCRIBE(InmunityEffect, SpecialEffect) {}
DESCRIBE(EffectPropertyChangeEffect, SpecialEffect) {}
DESCRIBE(SkillPropertyChangeEffect, SpecialEffect) {}

BATTLE_EFFECT(FixSpeedBuff, FixSpeedBuffConfig);
BATTLE_EFFECT(InvincibleEffect, InvincibleEffectConfig);
BATTLE_EFFECT(RoleDisappearEffect, RoleDisappearEffectConfig);
BATTLE_EFFECT(PetrifyEffect, PetrifyEffectConfig);
BATTLE_EFFECT(StiffEffect, StiffEffectConfig);
BATTLE_EFFECT(TauntEffect, TauntEffectConfig);
BATTLE_EFFECT(LockTargetEffect, LockTargetEffectConfig);
BATTLE_EFFECT(DispelEffect, DispelEffectConfig);
BATTLE_EFFECT(ExtandEffect, ExtandEffectConfig);
BATTLE_EFFECT(ExtandTypeEffect, ExtandTypeEffectConfig);
BATTLE_EFFECT(BanPassiveEffect, BanPassiveEffectConfig);
BATTLE_EFFECT(StacksEffect, StacksEffectConfig);
BATTLE_EFFECT(InmunityEffect, InmunityEffectConfig);
BATTLE_EFFECT(EffectPropertyChangeEffect, EffectPropertyChangeEffectConfig);
BATTLE_EFFECT(SkillPropertyChangeEffect, SkillPropertyChangeEffectConfig);

}  // namespace BattleSystem
