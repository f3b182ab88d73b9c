// Effects that help a unit: hit points, a shield, rage.
#pragma once

#include <span>

#include "battle/config/damage_effects.h"
#include "battle/effects/effect.h"

namespace BattleSystem {

// Does nothing for the injured and the dead, and hurts the cursed twice: at once, and by a hit of their own.
// RoleHealed (target, effect, amount) reports the whole amount, even past MaxHp.
class HealEffect : public EffectOf<HealEffectConfig> {
 public:
  double FixedHeal = 0;
  // Added: the healer's properties times SkillFactors, the target's times TargetFactors.
  std::span<const ERoleProperty> SkillProperties, TargetProperties;
  std::span<const double> SkillFactors, TargetFactors;
  EHealType HealType = EHealType::None;
  double HealFactor = 1;  // multiplies the formula's result
  double healResult = 0;

  void ReadRow() override;
  void OnEffectStart(BattleRole& target) override;
  ESkillTriggerType Support() const override { return ESkillTriggerType::Heal; }

 private:
  void Heal(BattleRole& target);
  void Backfire(BattleRole& target);
};

// At its end it may pay out what is left as hit points, then fires its skills. Only BattleUtils::ApplyShield
// uses it up, which hits don't call: the battles on record were fought so.
class ShieldEffect : public EffectOf<ShieldEffectConfig> {
 public:
  double sumShield = 0, RealShield = 0;  // at first, and now
  std::int32_t AllCount = 0, RealCount = 0;  // the hits it takes, at first and now; 0 at first: any number
  double FixShield = 0;
  std::span<const ERoleProperty> ExtraProp;
  std::span<const double> ExtraPropFactor;
  EAttackType ShieldType = EAttackType::StrengthSkill;
  bool IsIncreaseHp = false;
  platform::Text ShieldBreakEffect;
  List<BattleSkill*> Skills;

  void ReadRow() override;
  void OnEffectStart(BattleRole& target) override;
  bool OnEffectUpdate(BattleRole& target) override;
  void OnEffectEnd(BattleRole& target) override;
  ESkillTriggerType Support() const override { return ESkillTriggerType::Shield; }
};

// Changes the rage of a unit that isn't calm, even past its maximum. Only its end is announced, not its
// start.
class RageEffect : public EffectOf<RageEffectConfig> {
 public:
  void OnEffectStart(BattleRole& target) override;
};

}  // namespace BattleSystem
