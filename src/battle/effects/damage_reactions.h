// Effects that change a hit as it is added to a unit, in the order in which they began to listen, and those
// that answer one afterwards.
#pragma once

#include "battle/effects/checks.h"

namespace BattleSystem {

class BuffEffect;

// No rule reads these two.
enum class EThornsConditionType : std::int32_t { Hurt, BeHurt };
enum class EAttackInmunityType : std::int32_t { Attack, StrengthSkill, IntellectSkill, Armament, All };

// Adds to a hit's DamageFactor when the row's conditions hold for its target.
class ConditionDamageEffect : public EffectWatcher<ConditionDamageEffectConfig>, public SceneEventReader {
 public:
  void ReadRow() override;
  void OnEffect(BattleRole& receiver, Effect& effect) override;
};

// Adds to a hit's DamageFactor when its target has the row's statuses.
class CheckStatusDamageEffect : public EffectWatcher<CheckStatusDamageEffectConfig> {
 public:
  void OnEffect(BattleRole& receiver, Effect& effect) override;
};

// Sets a hit's IgnoreRate, which no formula reads.
class IgnoreDefenceEffect : public EffectWatcher<IgnoreDefenceEffectConfig, SpecialEffect> {
 public:
  void ReadRow() override { isPassive = Row().isPassive; }
  void OnEffect(BattleRole& receiver, Effect& effect) override;
};

// By chance sets a hit's DamageFactor to 0, and raises RoleTotalAvoidence (unit, this effect) on its target.
// After InmunityTime such hits, all effects of its id on that unit are dispersed.
class AttackInmunityEffect : public EffectWatcher<AttackInmunityEffectConfig> {
 public:
  double m_nIgonreMaxTime = 0, m_nIgonreRemainTime = 0;  // hits to cancel, and those left; 0: no limit

  void ReadRow() override { m_nIgonreMaxTime = m_nIgonreRemainTime = ValueOr(Row().InmunityTime, 0); }
  void OnEffect(BattleRole& receiver, Effect& effect) override;
  bool GetProbilityResult(const BattleRole& role) const {
    return BattleUtils::RollChance(role, Value(Row().Probility));
  }
};

// Sends back a share of the damage that its holder takes, or copies of its buffs. It draws its chance before
// it looks at their types.
class ThornsEffect : public ListeningEffect<ThornsEffectConfig, PassiveEffect> {
 public:
  void ReadRow() override { EffectStatusMask |= Bits(ERoleStatus::Thorn); }
  void OnEffectStart(BattleRole& target) override;
  void OnRoleDamaged(EventArgs args);
  void OnRoleBuffed(EventArgs args);

  bool GetProbabilityResult(const BattleRole& target) const;
  // Refills `cache` by the row's RelationType, less the last pet.
  Roles& GetTargetFilter(BattleRole& holder, BattleRole& caster, Roles& cache) const;
  void ThornsDamage(const Roles& cache, std::int64_t damage, const DamageEffect& effect);
  void ThornsBuff(const Roles& cache, BattleRole& holder, const BuffEffect& effect);
};

// Heals whoever hits its holder.
class TearEffect : public ListeningEffect<TearEffectConfig, PassiveEffect> {
 public:
  void OnEffectStart(BattleRole& target) override;
  void OnEffect(EventArgs args);
  void OnTriggerVampire(BattleRole& beHealTarget, std::int64_t damage);
};

}  // namespace BattleSystem
