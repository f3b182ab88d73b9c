// Skills that differ only in which candidates in range they hit.
#pragma once

#include <numbers>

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
  std::int32_t AoeEffectId = 0;  // a view effect, shown EffectDelayTime seconds later
  float EffectDelayTime = 0;

  double AttackInnerRange() const { return std::sqrt(AttackInnerRangeSquared); }
  void SetAttackInnerRange(double range) { AttackInnerRangeSquared = range * range; }
  void SetData(const BattleSkillConfig& config, const LevelVaryingExtension& ex, ZRBattle& battle) override;
  void GetLastTargetFilter(BattleRole& caster, Roles& targets) override;
};

// Those ahead within an angle; its edges and its range are not included.
class SectorSkill : public EffectSkill {
 public:
  double AngleRadian = 90;  // the whole opening, in radians

  double Angle() const { return AngleRadian / std::numbers::pi * 180; }
  void SetAngle(double degrees) { AngleRadian = degrees / 180 * std::numbers::pi; }
  void SetData(const BattleSkillConfig& config, const LevelVaryingExtension& ex, ZRBattle& battle) override;
  void GetLastTargetFilter(BattleRole& caster, Roles& targets) override;
};

// Those in a strip ahead; its edges, its range and its very start are not included.
class RaySkill : public EffectSkill {
 public:
  double Width = 1;
  std::span<const double>
      Offset;  // of the strip's start: to the side, up and ahead; ignored unless three numbers
  QNVector2d startPos;  // of the last cast

  void SetData(const BattleSkillConfig& config, const LevelVaryingExtension& ex, ZRBattle& battle) override;
  void GetLastTargetFilter(BattleRole& caster, Roles& targets) override;
};

// Sorts the candidates and keeps those with the row's statuses and marks, of its SelectedSid or, if there are
// none, of its kinds of army.
class ConditionFilterSkill : public SkillOf<ConditionFilterSkillConfig> {
 public:
  void GetLastTargetFilter(BattleRole& caster, Roles& targets) override;

 private:
  bool IsWanted(const BattleRole& unit) const;
};

// Hits whom a bullet last passed to AddTarget.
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
