// Skills that differ only in whom they keep of the candidates in range.
#pragma once

#include "battle/sim/skills/skill.h"

namespace BattleSystem {

// Whom the unit fights, if alive: wherever it stands and whatever it is.
class AggroSkill : public EffectSkill {
 public:
  void GetLastTargetFilter(BattleRole& caster, Roles& targets) override;
};

// A ring, both edges included. Here a range of 0 reaches only the caster's own point.
class CircleSkill : public EffectSkill {
 public:
  double AttackInnerRangeSquared = 0;
  std::int32_t AoeEffectId = 0;  // what views show of it, and how much later
  float EffectDelayTime = 0;

  double AttackInnerRange() const { return std::sqrt(AttackInnerRangeSquared); }
  void SetAttackInnerRange(double range) { AttackInnerRangeSquared = range * range; }
  void SetData(const BattleSkillConfig& config, const LevelVaryingExtension& ex, ZRBattle& battle) override;
  void GetLastTargetFilter(BattleRole& caster, Roles& targets) override;
};

// Whom a bullet last handed over.
class TargetLockSkill : public EffectSkill {
 public:
  bool IsProcessLock = false;

  void AddTarget(std::span<BattleRole* const> target) override {
    _locktargets.assign(target.begin(), target.end());
  }
  void GetLastTargetFilter(BattleRole& /*caster*/, Roles& targets) override { targets = _locktargets; }

 private:
  Roles _locktargets;
};

}  // namespace BattleSystem
