#include "battle/effects/timing_triggers.h"

#include "battle/sim/units/role.h"
#include "battle/sim/zr_battle.h"
#include "core/math.h"

namespace BattleSystem {

using TolvekCore::QNMath::ToInteger;

// ---- RandomTriggerEffect ----

void RandomTriggerEffect::ReadRow() {
  if (Row().MinCount) MinCount = ToInteger<std::int32_t>(Value(Row().MinCount));
  if (Row().MaxCount) MaxCount = ToInteger<std::int32_t>(Value(Row().MaxCount));
  TriggerMaxCount = Battle->Random.randomValue(MinCount, MaxCount);
}

void RandomTriggerEffect::OnEffectStart(BattleRole& target) {
  Base::OnEffectStart(target);
  while (Interval <= 0 && triggerCount < std::min(TriggerMaxCount, kMaxTicks)) Tick(target);
}

bool RandomTriggerEffect::OnEffectUpdate(BattleRole& target) {
  if (isBaning) return false;
  return !RunTicks([&] { return Tick(target); }) || Base::OnEffectUpdate(target);
}

bool RandomTriggerEffect::Tick(BattleRole& target) {
  if (triggerCount >= TriggerMaxCount) return true;
  ++triggerCount;
  OnEffectTrigger(target);
  return true;
}

void RandomTriggerEffect::OnEffectTrigger(BattleRole& target) { Fire(Row().WorkingEffects, target); }

// ---- RepeatTriggerEffect ----

void RepeatTriggerEffect::ReadRow() {
  if (Row().TriggerMaxCount) TriggerMaxCount = ToInteger<std::int32_t>(Value(Row().TriggerMaxCount));
  if (Row().Probability) Probability = float(TolvekCore::QNMath::Clamp(Value(Row().Probability), 0, 1));
}

void RepeatTriggerEffect::OnEffectStart(BattleRole& target) {
  Base::OnEffectStart(target);
  while (Interval <= 0 && triggerCount < std::min(TriggerMaxCount, kMaxTicks) && Tick(target)) {
  }
}

bool RepeatTriggerEffect::OnEffectUpdate(BattleRole& target) {
  if (isBaning) return false;
  return !RunTicks([&] { return Tick(target); }) || Base::OnEffectUpdate(target);
}

bool RepeatTriggerEffect::Tick(BattleRole& target) {
  if (triggerCount >= TriggerMaxCount) return true;
  if (!GetProbabilityResult(target)) return false;
  ++triggerCount;
  OnEffectTrigger(target);
  return true;
}

// In single precision, unlike the chances of other effects.
bool RepeatTriggerEffect::GetProbabilityResult(const BattleRole& target) const {
  return Probability == 1 || Probability * 100 >= float(target.Battle->Random.randomValue(0, 100));
}

void RepeatTriggerEffect::OnEffectTrigger(BattleRole& target) { Fire(Row().WorkingEffects, target); }

// ---- IntervalTriggerEffect ----

void IntervalTriggerEffect::ReadRow() {
  if (Row().MaxCount) MaxTriggerCount = Value(Row().MaxCount);
  isPassive = Row().isPassive;
}

void IntervalTriggerEffect::OnEffectStart(BattleRole& target) {
  Base::OnEffectStart(target);
  TriggerCount = 0;
}

bool IntervalTriggerEffect::OnEffectUpdate(BattleRole& target) {
  if (isBaning) return false;
  if (!RunTicks([&] { return Tick(target); })) return true;
  if (Duration == 0) TimePassed += BattleDefine::FRAME_DELTA;  // Base counts only with a Duration
  return Base::OnEffectUpdate(target);
}

bool IntervalTriggerEffect::Tick(BattleRole& target) {
  if (MaxTriggerCount > 0) {
    if (!(TriggerCount < MaxTriggerCount)) return false;
    ++TriggerCount;
  }
  OnEffectTrigger(target);
  return true;
}

void IntervalTriggerEffect::OnEffectTrigger(BattleRole& target) { Fire(Row().IntervalEffects, target); }

// ---- DelayEffect ----

void DelayEffect::SetData(const BattleEffectConfig& config, const LevelVaryingExtension& ex,
                          ZRBattle& battle) {
  BattleEffect::SetData(config, ex, battle);
  Effects = static_cast<const DelayEffectConfig&>(config).DelayEffects;
}

void DelayEffect::OnEffectEnd(BattleRole& target) {
  BattleEffect::OnEffectEnd(target);
  if (!Disperse) Fire(Effects, target);
}

DESCRIBE(RandomTriggerEffect, BattleEffect) {}
DESCRIBE(RepeatTriggerEffect, BattleEffect) {}
DESCRIBE(IntervalTriggerEffect, SpecialEffect) {}
DESCRIBE(DelayEffect, BattleEffect) {}

BATTLE_EFFECT(RandomTriggerEffect, RandomTriggerEffectConfig);
BATTLE_EFFECT(RepeatTriggerEffect, RepeatTriggerEffectConfig);
BATTLE_EFFECT(IntervalTriggerEffect, IntervalTriggerEffectConfig);
BATTLE_EFFECT(DelayEffect, DelayEffectConfig);

}  // namespace BattleSystem
