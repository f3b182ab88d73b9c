// Passives that answer a hit, a cast, a death or a heal with lists of effects, which their holder casts.
// Unless it says otherwise, a kind keeps the limits of PassiveEffect, and each effect that it gives is a new
// cast.
#pragma once

#include "battle/config/passive_effects.h"
#include "battle/effects/listening.h"
#include "battle/sim/skills/battle_utils.h"

namespace BattleSystem {

// Gives effects to who was hit, then to who struck. Passive hits don't count.
template <class TRow>
class HitTrigger : public ListeningEffect<TRow, PassiveEffect> {
 public:
  void ReadRow() override { this->ReadGates(this->Row()); }
  void OnEffectStart(BattleRole& target) override;
  void OnEvent(EventArgs args);
};
class PassiveAttackEffect : public HitTrigger<PassiveAttackEffectConfig> {};
class PassiveBeHurtEffect : public HitTrigger<PassiveBeHurtEffectConfig> {};

// Fires when somebody casts a skill that doesn't count as an attack.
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

// Fires a second after its holder's death, without limits. While it lasts, the dead holder takes effects, and
// its side has not lost it: one that never ends must be dispelled by what it gives.
class PassiveSelfDeadEffect : public ListeningEffect<PassiveSelfDeadEffectConfig, PassiveEffect> {
 public:
  void OnEffectStart(BattleRole& target) override;
  bool OutlivesDeath() const override { return true; }
  void OnEvent(EventArgs args);
  void AddSelfEffects();
};

// With IsCaster, gives to all whom its holder's skill heals or shields; else, without limits, to its holder
// when that is helped.
class PassiveSkillTriggerEffect : public ListeningEffect<PassiveSkillTriggerEffectConfig, PassiveEffect> {
 public:
  void ReadRow() override { ReadGates(Row()); }
  void OnEffectStart(BattleRole& target) override;
  void OnEvent(EventArgs args);
  void OnHeal(EventArgs args);
  void OnShield(EventArgs args);
};

// Gives to units that a skill chooses or an attack hits, and to the attacker, without limits, as part of its
// own cast.
class PassiveBehaviorSelectedEffect
    : public ListeningEffect<PassiveBehaviorSelectedEffectConfig, PassiveEffect> {
 public:
  void ReadRow() override { ReadGates(Row()); }
  void OnEffectStart(BattleRole& target) override;
  void OnSkillEffectAdd(EventArgs args);
  void OnAttackEffectAdd(EventArgs args);
  void AddEffect(BattleRole* attacker, BattleRole& defender);  // if the row means the defender's side
};

// Copies hits to the units round its holder. A copy deals what its own formula gives: the row's share only
// travels with it. MaxHitCount limits the units, not the firings.
class PassiveSpurtEffect : public ListeningEffect<PassiveSpurtEffectConfig, PassiveEffect>,
                           public BattleUtils::Search {
 public:
  void ReadRow() override;
  void OnEffectStart(BattleRole& target) override;
  void OnEvent(EventArgs args);
};

}  // namespace BattleSystem
