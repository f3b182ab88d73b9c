// Effects on what a unit may do and what may happen to it: its state, its target, its speeds, its other
// effects. What they change at their start they undo at their end, even while another of their kind lasts.
#pragma once

#include "battle/config/status_effects.h"
#include "battle/effects/listening.h"

namespace BattleSystem {

// ---- states ----

// Sets how fast attacks or skills run. A stackable one takes a newcomer as a layer and restarts its time.
class FixSpeedBuff : public EffectOf<FixSpeedBuffConfig, UIBuff> {
 public:
  std::int32_t currentLayers = 0;

  void ReadRow() override;
  void OnEffectStart(BattleRole& target) override;
  void OnEffectEnd(BattleRole& target) override;
  bool OnEffectCover(Effect& incomingEffect) override;
  void AddEffect(BattleRole& role);  // one more layer, up to the row's limit

 private:
  BattleRole* self = nullptr;
};

// No query finds its unit.
class InvincibleEffect : public EffectOf<InvincibleEffectConfig> {
 public:
  void OnEffectStart(BattleRole& target) override;
  void OnEffectEnd(BattleRole& target) override;

 private:
  std::uint32_t mMask = 0;
};

// No query finds its unit, which neither thinks nor looks round.
class RoleDisappearEffect : public EffectOf<RoleDisappearEffectConfig> {
 public:
  bool mHideTroop = false;  // for views

  void ReadRow() override { mHideTroop = Row().IsHideTroops; }
  void OnEffectStart(BattleRole& target) override;
  void OnEffectEnd(BattleRole& target) override;

 private:
  std::uint32_t mMask = 0;
};

class PetrifyEffect : public EffectOf<PetrifyEffectConfig> {
 public:
  float TotalTime = 0;  // for views

  void ReadRow() override;
  void OnEffectStart(BattleRole& target) override;
  void OnEffectEnd(BattleRole& target) override;
};

class StiffEffect : public EffectOf<StiffEffectConfig> {
 public:
  bool ForceInterrupt = false, BeenInterrupted = true;

  void ReadRow() override { EffectStatusMask = Bits(ERoleStatus::Stiff); }
  void OnEffectStart(BattleRole& target) override;
};

// ---- targets ----

// Its unit must fight its caster.
class TauntEffect : public EffectOf<TauntEffectConfig> {
 public:
  void OnEffectStart(BattleRole& target) override;
  void OnEffectEnd(BattleRole& target) override;
};

// Its caster must fight its unit. The death of that unit ends it, even if it has already ended: replays rely
// on that.
class LockTargetEffect : public EffectOf<LockTargetEffectConfig> {
 public:
  void OnEffectStart(BattleRole& target) override;
  void OnEffectEnd(BattleRole& target) override;
  void OnRoleDead(EventArgs args);

 private:
  BattleRole* lockTarget = nullptr;
};

// ---- other effects ----

// Refuses effects by status or mark. Raises RoleInmunity (unit, this effect) if the reason is a single one
// that views have a word for.
class InmunityEffect : public EffectOf<InmunityEffectConfig, SpecialEffect> {
 public:
  std::uint32_t InmunityStatusMask = 0, InmunityTypeMask = 0;

  void ReadRow() override;
  void OnEffectStart(BattleRole& target) override;
  void OnEffectEnd(BattleRole& target) override;
  bool Check(Effect& effect);  // true lets it in

 private:
  BattleRole* self = nullptr;
};

class DispelEffect : public EffectOf<DispelEffectConfig> {
 public:
  bool IsShowFloating = false;  // for views

  void ReadRow() override { IsShowFloating = Row().IsShowFloating; }
  void OnEffectStart(BattleRole& target) override;
};

// Lengthens the running effects with certain statuses as it arrives; it never starts.
class ExtandEffect : public EffectOf<ExtandEffectConfig> {
 public:
  bool ActOnArrival(BattleRole& target) override;
};

// Lengthens effects with certain marks as they are added to a unit.
class ExtandTypeEffect : public EffectWatcher<ExtandTypeEffectConfig> {
 public:
  void OnEffect(BattleRole& receiver, Effect& effect) override;
};

class BanPassiveEffect : public EffectOf<BanPassiveEffectConfig> {
 public:
  void OnEffectStart(BattleRole& target) override;
  void OnEffectEnd(BattleRole& target) override;

 private:
  void Allow(BattleRole& target, bool isEnable) const;
};

// Counts how often it was given, and keeps the row's effect for that number on its unit. At MaxStacks it
// gives its last effects and ends. When a stack's time runs out it ends; with IsDecrement it only loses that
// stack, but ignores Duration and Disperse.
class StacksEffect : public EffectOf<StacksEffectConfig> {
 public:
  std::int32_t stacksNums = 0;

  void ReadRow() override { Cover = true; }
  void OnEffectStart(BattleRole& target) override;
  bool OnEffectCover(Effect& incomingEffect) override;
  bool OnEffectUpdate(BattleRole& target) override;
  void OnEffectEnd(BattleRole& target) override;
  void OnChangeContinueEffect(std::int32_t nums);  // beyond the row's list: no effect

 private:
  bool IsAtTop() const { return std::int64_t(stacksNums) >= Row().MaxStacks; }
  void DisperseActive();

  BattleRole* m_TargetRole = nullptr;
  double stackTimer = 0;
  Effect* activeEffect = nullptr;
};

// ---- rows that change nothing yet ----

// Its row has three lists with "^" between their items; when they differ in length, making it throws.
class PropertyChangeEffect : public SpecialEffect {
 public:
  LevelVaryingExtension SelfLevelVar;

  void ChaneProp(BattleRole& /*target*/) {}
  void RecoverProp(BattleRole& /*target*/) {}

 protected:
  void CheckLists(std::string_view properties, std::string_view changeValues,
                  std::string_view operators) const;
};

class EffectPropertyChangeEffect : public EffectOf<EffectPropertyChangeEffectConfig, PropertyChangeEffect> {
 public:
  void ReadRow() override;
};

class SkillPropertyChangeEffect : public EffectOf<SkillPropertyChangeEffectConfig, PropertyChangeEffect> {
 public:
  void ReadRow() override;
};

// No battle has one: BattleCreater makes none.
class TroopEffect : public EffectOf<TroopEffectConfig> {
 public:
  platform::Text mTroopAddEffect;

  void ReadRow() override { mTroopAddEffect = Row().TroopEffect; }
};

}  // namespace BattleSystem
