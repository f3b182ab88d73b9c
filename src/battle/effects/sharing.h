// Passives that spread their holder's damage over a group, or turn damage into hit points.
// What is spread travels as passive copies of the hit, which nothing spreads again. A copy deals what its own
// formula gives, and the share that it carries is one of the hit's noShare_finalDamage, which the rules leave
// at 0: the battles on record were fought so.
#pragma once

#include <optional>

#include "battle/effects/listening.h"
#include "battle/sim/skills/battle_utils.h"

namespace BattleSystem {

// Takes a share off the hits on its holder for a group that is chosen at its start. No member gets more than
// a fraction of its MaxHp; the rest comes back. With IsHurtSelf the holder takes the whole hit, and the group
// its share on top. While noShare_finalDamage is 0, the group gets nothing.
class DisplaceDamageEffect : public ListeningEffect<DisplaceDamageEffectConfig, PassiveEffect> {
 public:
  Roles allTargets;

  void OnEffectStart(BattleRole& target) override;
  void OnEffect(EventArgs args);
  void OnRoleDamaged(EventArgs args);
  void OnRoleDead(EventArgs args) { std::erase(allTargets, ObjectAs<BattleRole>(args[0])); }
  void ShareDamage(BattleRole& role, const Roles& cache, std::int64_t damage, const DamageEffect& effect);
  std::int64_t ReboundDamage(const Roles& cache, std::int64_t damage,
                             const DamageEffect& effect);  // returns the rest
};

// Gathers a group round its holder, and gives each member the row's effects. Without candidates it ends
// unstarted.
class ShareFilterEffect : public ListeningEffect<ShareFilterEffectConfig, PassiveEffect>,
                          public BattleUtils::SortedSearch {
 public:
  Roles otherTargets;  // the front line in order, then the back line backwards
  Roles allTargets;  // the holder, then otherTargets

  void ReadRow() override { ReadSearch(Row(), LvExtension); }
  void OnEffectStart(BattleRole& target) override;
  void OnRoleDead(EventArgs args);
};

// Spreads a member's damage over a ShareFilterEffect's group. At the first event after the death of that
// effect's holder, it ends.
class ShareDamageEffect : public ListeningEffect<ShareDamageEffectConfig, PassiveEffect> {
 public:
  ShareFilterEffect* shareFilterEffect = nullptr;

  void OnEffectStart(BattleRole& target) override;
  void OnEffect(EventArgs args);
  void OnRoleDamaged(EventArgs args);
  void ShareDamage(const Roles& cache, std::int64_t damage, const DamageEffect& effect);

 private:
  bool KeepsItsGroup();
};

// Heals its holder by a share of the hits that it deals or takes. It draws its chance even when it can't
// heal, and RoleHealed reports the whole amount, even past MaxHp.
template <class TRow>
class LifeSteal : public ListeningEffect<TRow, PassiveEffect> {
 public:
  bool isEffectWork = false;  // whether the last draw succeeded

  virtual void OnEffect(EventArgs args);
  virtual void OnTriggerVampire(BattleRole& beHealTarget, std::int64_t damage) = 0;
  bool GetProbabilityResult(const BattleRole& target) const;

 protected:
  struct Stolen {
    std::int64_t amount;
    double fitted, share, bonus;
  };
  void ListenTo(BattleRole& holder, std::string_view trace);
  std::optional<Stolen> Steal(BattleRole& unit, std::int64_t damage);
};

// Announces every heal twice.
class VampireEffect : public LifeSteal<VampireEffectConfig> {
 public:
  void OnEffectStart(BattleRole& target) override;
  void OnTriggerVampire(BattleRole& beHealTarget, std::int64_t damage) override;
};

// Neighbours get a share of the heal, even injured ones. They are chosen at every event, even if no heal
// follows.
class RangeVampireEffect : public LifeSteal<RangeVampireEffectConfig>, public BattleUtils::SortedSearch {
 public:
  Roles otherTargets;

  void ReadRow() override { ReadSearch(Row(), LvExtension); }
  void OnEffectStart(BattleRole& target) override;
  void OnEffect(EventArgs args) override;
  void OnTriggerVampire(BattleRole& beHealTarget, std::int64_t damage) override;
  void GetTriggers(BattleRole& target);
  void RoleVampire(BattleRole& beHealTarget, std::int64_t healResult);
};

}  // namespace BattleSystem
