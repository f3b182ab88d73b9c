// Effects that branch: a test decides which of two lists of effects their unit gets, from the same caster and
// cast.
#pragma once

#include "battle/config/check_effects.h"
#include "battle/effects/listening.h"

namespace BattleSystem {

// An effect with conditions on a number that its event carries.
struct SceneEventReader {
  double SceneEventParam = 0;
};

// ---- tested once, at the start, then over ----

template <class TRow>
class CheckEffect : public EffectOf<TRow> {
 public:
  void OnEffectStart(BattleRole& target) override {
    BattleEffect::OnEffectStart(target);
    this->Fire(Passes(target) ? this->Row().WorkingEffects : this->Row().LoseEffects, target);
    this->OnEffectEnd(target);
  }
  virtual bool Passes(BattleRole& target) = 0;
};

class ConditionActiveEffect : public CheckEffect<ConditionActiveEffectConfig>, public SceneEventReader {
 public:
  void ReadRow() override;
  bool Passes(BattleRole& target) override;
};

class CheckProbabilityEffect : public CheckEffect<CheckProbabilityEffectConfig> {
 public:
  bool Passes(BattleRole& target) override { return GetProbabilityResult(target); }
  bool GetProbabilityResult(const BattleRole& target) const;
};

// Whether the unit has less of the properties than the caster.
class CheckPropertyEffect : public CheckEffect<CheckPropertyEffectConfig> {
 public:
  bool Passes(BattleRole& target) override { return CheckProperties(target, Row().IsCombine); }
  bool CheckProperties(const BattleRole& avatar, bool isComb) const;
};

class CheckStatusEffect : public CheckEffect<CheckStatusEffectConfig> {
 public:
  bool Passes(BattleRole& target) override;
};

// The effect's own level, not the unit's.
class CheckLevelEffect : public CheckEffect<CheckLevelEffectConfig> {
 public:
  bool Passes(BattleRole&) override { return CheckLevel(Row().Level, Row().Comparer); }
  bool CheckLevel(std::int32_t level, ComparerDefine::EComparer comparer) const;
};

class CheckCareerTypeEffect : public CheckEffect<CheckCareerTypeEffectConfig> {
 public:
  bool Passes(BattleRole& target) override;
};

// ---- tested as long as they last ----

// Tests the marks of each effect that it watches, and gives the list to that effect's receiver.
class CheckTypeEffect : public EffectWatcher<CheckTypeEffectConfig> {
 public:
  void OnEffect(BattleRole& receiver, Effect& effect) override;
};

// Tests at its start and in every frame, and gives a list whenever the result is new. With Cover, that
// disperses the last list's effects; its own end doesn't. MaxHitCount limits how often the result turns true.
// While banned it neither tests nor ages.
class SwitchEffect : public PassiveEffect {
 public:
  void OnEffectStart(BattleRole& target) override;
  bool OnEffectUpdate(BattleRole& target) override;

 protected:
  virtual bool Passes(BattleRole& target) = 0;
  virtual const EffectRows& RowsFor(bool passed) const = 0;

 private:
  void Switch(BattleRole& target, bool isActive);

  List<Effect*> _activeEffects;
  bool _isActive = false;
};

class ConditionSwitchEffect : public EffectOf<ConditionSwitchEffectConfig, SwitchEffect> {
 public:
  void ReadRow() override;

 private:
  bool Passes(BattleRole& target) override;
  const EffectRows& RowsFor(bool passed) const override {
    return passed ? Row().WorkingEffects : Row().LoseEffects;
  }
};

class StatusSwitchEffect : public EffectOf<StatusSwitchEffectConfig, SwitchEffect> {
 public:
  void ReadRow() override { MaxHitCount = Row().MaxHitCount; }

 private:
  bool Passes(BattleRole& target) override;
  const EffectRows& RowsFor(bool passed) const override {
    return passed ? Row().PassedEffects : Row().FailedEffects;
  }
};

}  // namespace BattleSystem
