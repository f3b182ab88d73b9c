// DamageEffect, the hit, which takes hit points in combat, and effects that change hits. All of a hit happens
// in its start; until then, listeners to its being added may change its factors. It raises, with damages as
// int64:
//   RoleDamagedRecord  target, effect, what was really taken: for every hit
//   RoleDamaged        target, effect, damage, 0, critical, noShare_finalDamage, attack type: when it did
//                      damage. When sharing left nothing, it comes first and without the attack type.
//   RoleDodge          target, effect
//   an EActionEvent    target, attacker, damage, effect. Only the target for BeHurtByStrategy, and for the
//                      event that tells the attacker of a dodge.
#pragma once

#include "battle/config/damage_effects.h"
#include "battle/effects/effect.h"
#include "battle/effects/formulas.h"
#include "core/event.h"

namespace BattleSystem {

class DamageEffect : public EffectOf<DamageEffectConfig> {
 public:
  EAttackType AttackType = EAttackType::Attack;
  EDamageAttributeType DamageAttributeType = EDamageAttributeType::None;
  double FixedDamage = 1, exFactor = 1;
  // Added: the caster's properties times SkillFactors, the target's times TargetFactors.
  std::span<const ERoleProperty> SkillProperties, TargetProperties;
  std::span<const double> SkillFactors, TargetFactors;
  double DamageFactor = 1;  // multiplies the formula's result
  double ShareValue = 0;  // share of the damage that others take
  // Limits, when above 0: a multiple of one property of the caster or target, and a fixed one.
  double upperLimitCoe = 0, upperLimitFixedValue = 0;
  ERoleProperty upperLimitProp = ERoleProperty::Null;
  bool isBaseOnCaster = false;

  // For listeners: no formula reads these.
  bool IsIgnoreDef = false, IsAffectedByTroops = true, isShowPassive = false;
  std::int32_t noShare_finalDamage = 0;
  double FixedReduceDamageRate = 0, IgnoreRate = 0, PassiveDamgeResult = 0, PassiveStrengthDamge = 0;
  double _damageResult = 0;  // before dodge, critical strike and limits

  void ReadRow() override;
  void OnEffectStart(BattleRole& target) override;
  bool IsReplaceable() const override { return !IsPassive(); }
  // Passives don't answer such a hit, so that they can't feed each other.
  bool IsPassive() const {
    return AttackType == EAttackType::Passive || AttackType == EAttackType::PassStrengthSkill;
  }
  bool IsAnyOf(const Array<EAttackType>& types) const { return std::ranges::count(types, AttackType) > 0; }
  // A new hit of the same row, level and cast, which is yet to be added to a unit.
  DamageEffect& Copy(BattleRole& caster, EAttackType type) const;
  void AttackSuckBlood(BattleRole* attacker, std::int64_t finelDamage);
  void RefreshTroops(BattleRole&, std::int64_t /*damage*/, bool /*isCrit*/, EAttackType) {}

 private:
  struct Blow;
  bool IsTraced() const;
  std::int64_t Reckon(const BattleRole& target, EAttackCorrectionMask& briefMask);
  double Limited(double damage, const BattleRole& target, std::string& log) const;
  std::int64_t AfterSharing(BattleRole& target, std::int64_t damage);
  void TellDodge(const Blow& blow);
  void TellDamage(const Blow& blow);
  void TellHit(const Blow& blow);
  void TellKill(const Blow& blow);
};

// While it lasts, may change hits of the row's types that its unit deals, or with IsForSelf receives.
class FixDamageEffect : public EffectOf<FixDamageEffectConfig> {
 public:
  double DamageFactor = 0;  // added to the hits' own
  double Probability = 1;

  void ReadRow() override;
  void OnEffectStart(BattleRole& target) override;
  void OnEffectEnd(BattleRole& target) override;
  void OnEvent(TolvekCore::EventArgs args);
  bool GetProbabilityResult(const BattleRole& target) const {
    return BattleUtils::RollChance(target, Probability);
  }

 private:
  EAvatarEvent Watched() const {
    return Row().IsForSelf ? EAvatarEvent::EffectBeAdd : EAvatarEvent::EffectAdd;
  }
  BattleRole* self = nullptr;
};

// Gives its unit the hit or heal of another row, with Pencent as the factor. If that is refused, the factor
// goes to the next effect that the unit gets, if it is of the same kind.
class PencentDamageEffect : public EffectOf<PencentDamageEffectConfig> {
 public:
  double Pencent = 1;

  void ReadRow() override;
  void OnEffectStart(BattleRole& target) override;

 private:
  double* FactorOf(Effect* effect) const;  // null unless it is of the row's AffectType
  void OnEffectBeAdd(TolvekCore::EventArgs args);
};

// Estimates of a hit, for tools. They draw from the battle's random numbers.
class DamageCounterBase {
 public:
  DamageCounterBase(const BattleRole& attacker, const BattleRole& defender, const DamageEffect& damageEffect)
      : attacker(attacker), defender(defender), damageEffect(damageEffect) {}
  virtual ~DamageCounterBase() = default;
  double GetResult() const { return GetAttackRoleResult(); }

 protected:
  virtual double GetAttackRoleResult() const = 0;
  const BattleRole &attacker, &defender;
  const DamageEffect& damageEffect;
};

class AttackDamageCounter : public DamageCounterBase {
 public:
  using DamageCounterBase::DamageCounterBase;

 protected:
  double GetAttackRoleResult() const override;
};

class HealCounterBase {};

}  // namespace BattleSystem
