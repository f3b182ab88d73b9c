// Skills with a cast of their own. Only the first three have sheets.
#pragma once

#include "battle/sim/skills/battle_utils.h"
#include "battle/sim/skills/skill.h"

namespace BattleSystem {

// An ordinary cast on sorted targets. Other units then get the row's ExEffects and ExBullets, in scene order
// and without an event.
class SplitSkill : public SkillOf<SplitSkillConfig> {
 public:
  void OnEvent(BattleRole& avatar, ProcessData* processData) override;
  void GetLastTargetFilter(BattleRole& caster, Roles& targets) override;
};

// Asks the battle for a chief's summons, in an order drawn by weight. At the row's limit the oldest die to
// make room.
class SummonSkill : public SkillOf<SummonSkillConfig> {
 public:
  std::span<const double> PropertyValues;

  void SetData(const BattleSkillConfig& config, const LevelVaryingExtension& ex, ZRBattle& battle) override;
  void OnEvent(BattleRole& avatar, ProcessData* processData) override;

 private:
  bool MakeRoom(BattleChief& master, BattleSummonHero& summon) const;  // false: it is there already

  List<std::int32_t> order_;
};

// Revives the dead of this wave; here a MaxHitCount of 0 is no limit. At the row's limit the first revived
// die to make room.
class ResurrectSkill : public SkillOf<ResurrectSkillConfig> {
 public:
  std::span<const double> PropertyValues;

  void SetData(const BattleSkillConfig& config, const LevelVaryingExtension& ex, ZRBattle& battle) override;
  void OnEvent(BattleRole& avatar, ProcessData* processData) override;
  void GetLastTargetFilter(BattleRole& caster, Roles& targets) override;
};

// Launches bullets the way its unit faces. One that needs a target gets the unit's, and is dropped if there
// is none.
class BulletSkill : public BattleSkill {
 public:
  List<const BulletConfig*> Bullets;

  void SetData(const BattleSkillConfig& config, const LevelVaryingExtension& ex, ZRBattle& battle) override;
  void OnEvent(BattleRole& avatar, ProcessData* processData) override;
};

// Gives its effects to some units, and places its bullets in their middle. Bullets that need a target are
// dropped.
class BombSkill : public BulletSkill, public BattleUtils::SortedSearch {
 public:
  EffectRows SkillEffects;
  std::uint32_t MaxHitCount = 0;  // 0: no limit
  double PositionBias = 0;  // distance beyond the middle

  void SetData(const BattleSkillConfig& config, const LevelVaryingExtension& ex, ZRBattle& battle) override;
  void OnEvent(BattleRole& avatar, ProcessData* processData) override;
  void GetTargets(BattleRole& avatar, Roles& targetObjects) override;
};

// Only chooses: it refills the cast's TargetLock.
class TargetLockEvent : public BattleSkill, public BattleUtils::SortedSearch {
 public:
  std::uint32_t MaxHitCount = 0;  // 0: no limit
  bool FloatingPrefer = false;

  void OnEvent(BattleRole& avatar, ProcessData* processData) override;
};

}  // namespace BattleSystem
