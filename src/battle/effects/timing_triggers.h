// Effects that put others on their unit later, or again and again, by the battle's clock. With an Interval
// the first tick comes in the update that starts them. While banned they neither tick nor age.
#pragma once

#include "battle/config/check_effects.h"
#include "battle/effects/effect.h"

namespace BattleSystem {

// Fires a number of times that is drawn when it is made; without an Interval, all at its start.
class RandomTriggerEffect : public EffectOf<RandomTriggerEffectConfig> {
 public:
  std::int32_t MinCount = 0, MaxCount = 0, TriggerMaxCount = 0;

  void ReadRow() override;
  void OnEffectStart(BattleRole& target) override;
  bool OnEffectUpdate(BattleRole& target) override;
  void OnEffectTrigger(BattleRole& target) override;

 private:
  bool Tick(BattleRole& target);
  std::int32_t triggerCount = 0;
};

// Fires once a tick until its chance fails, which ends it; without an Interval, all at its start.
class RepeatTriggerEffect : public EffectOf<RepeatTriggerEffectConfig> {
 public:
  std::int32_t TriggerMaxCount = 20;
  float Probability = 1;

  void ReadRow() override;
  void OnEffectStart(BattleRole& target) override;
  bool OnEffectUpdate(BattleRole& target) override;
  void OnEffectTrigger(BattleRole& target) override;
  bool GetProbabilityResult(const BattleRole& target) const;  // no draw when it is certain

 private:
  bool Tick(BattleRole& target);
  std::int32_t triggerCount = 0;
};

// Fires at every tick. With a MaxTriggerCount it ends one tick after the last.
class IntervalTriggerEffect : public EffectOf<IntervalTriggerEffectConfig, SpecialEffect> {
 public:
  double MaxTriggerCount = 0;  // 0: no limit

  void ReadRow() override;
  void OnEffectStart(BattleRole& target) override;
  bool OnEffectUpdate(BattleRole& target) override;
  void OnEffectTrigger(BattleRole& target) override;

 private:
  bool Tick(BattleRole& target);
  std::int32_t TriggerCount = 0;
};

// Gives its effects when it ends, unless dispersed. Made without a row, it only carries a status for its
// time.
class DelayEffect : public BattleEffect {
 public:
  EffectRows Effects;

  void SetData(const BattleEffectConfig& config, const LevelVaryingExtension& ex, ZRBattle& battle) override;
  bool NeedShortDuration() const override { return true; }
  void OnEffectEnd(BattleRole& target) override;
};

}  // namespace BattleSystem
