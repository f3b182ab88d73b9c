// Passives that answer a hit, a cast, a death or a heal with lists of effects, which their holder casts.
// Unless it says otherwise, a kind asks the gates of PassiveEffect, and each effect that it gives is a new
// cast.
#pragma once

#include "battle/config/passive_effects.h"
#include "battle/effects/listening.h"
#include "battle/sim/skills/battle_utils.h"

namespace BattleSystem {

// Gives to who was hit, then to who struck. Passive hits don't count.
template <class TRow>
class HitTrigger : public ListeningEffect<TRow, PassiveEffect> {
 public:
  void ReadRow() override { this->ReadGates(this->Row()); }
  void OnEffectStart(BattleRole& target) override;
  void OnEvent(EventArgs args);
};
class PassiveAttackEffect : public HitTrigger<PassiveAttackEffectConfig> {};
class PassiveBeHurtEffect : public HitTrigger<PassiveBeHurtEffectConfig> {};

// When anybody casts a skill that doesn't count as an attack.
class PassiveCastSkillEffect : public ListeningEffect<PassiveCastSkillEffectConfig, PassiveEffect> {
 public:
  void ReadRow() override { ReadGates(Row()); }
  void OnEffectStart(BattleRole& target) override;
  void OnEvent(EventArgs args);

 private:
  bool IsMeant(const BattleRole& castSkillRole) const;
};

class PassiveDeadEffect : public ListeningEffect<PassiveDeadEffectConfig, PassiveEffect> {
 public:
  void ReadRow() override { MaxHitCount = Row().MaxHitCount; }
  void OnEffectStart(BattleRole& target) override;
  void OnEvent(EventArgs args);

 private:
  bool IsMeant(const BattleRole& deadRole) const;
};

// A second after its holder's death, without gates. While it lasts the holder takes effects though dead, and
// its side has not lost it: one that never ends must be dispelled by what it gives.
class PassiveSelfDeadEffect : public ListeningEffect<PassiveSelfDeadEffectConfig, PassiveEffect> {
 public:
  void OnEffectStart(BattleRole& target) override;
  bool OutlivesDeath() const override { return true; }
  void OnEvent(EventArgs args);
  void AddSelfEffects();
};

// For all whom its holder's skill heals or shields; or, without gates, for its holder when that is helped.
class PassiveSkillTriggerEffect : public ListeningEffect<PassiveSkillTriggerEffectConfig, PassiveEffect> {
 public:
  void ReadRow() override { ReadGates(Row()); }
  void OnEffectStart(BattleRole& target) override;
  void OnEvent(EventArgs args);
  void OnHeal(EventArgs args);
  void OnShield(EventArgs args);
};

// For each unit that a skill chooses or an attack hits, without gates, and as part of its own cast.
class PassiveBehaviorSelectedEffect
    : public ListeningEffect<PassiveBehaviorSelectedEffectConfig, PassiveEffect> {
 public:
  void ReadRow() override { ReadGates(Row()); }
  void OnEffectStart(BattleRole& target) override;
  void OnSkillEffectAdd(EventArgs args);
  void OnAttackEffectAdd(EventArgs args);
  void AddEffect(BattleRole* attacker, BattleRole& defender);  // if the defender is of the side that is meant
};

// Hits splash over to those round its holder. A copy deals what its own formula gives: the share only travels
// with it. MaxHitCount limits the units, not the firings.
class PassiveSpurtEffect : public ListeningEffect<PassiveSpurtEffectConfig, PassiveEffect>,
                           public BattleUtils::Search {
 public:
  void ReadRow() override;
  void OnEffectStart(BattleRole& target) override;
  void OnEvent(EventArgs args);
};

}  // namespace BattleSystem
