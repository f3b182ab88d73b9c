// A skill is what a behaviour fires at one of its times, and a bullet when it hits, ticks or ends: it finds
// targets, and gives each its effects, then its bullets. One object serves for every cast. Fired by a bullet,
// it measures from the bullet, but the bullet's caster counts as the source.
// A kind narrows the candidates down in GetLastTargetFilter (skill_shapes.h), or casts in a way of its own
// (special_skills.h).
#pragma once

#include "battle/config/skills.h"
#include "battle/sim/process_data.h"

namespace BattleSystem {

class BattleSkill : public BattleObject, public IActionEvent {
 public:
  const BattleSkillConfig* Config = nullptr;
  LevelVaryingExtension LvExtension;  // passed on to its effects and bullets

  virtual void SetConfig(const BattleSkillConfig& config) { Config = &config; }
  virtual void SetData(const BattleSkillConfig& config, const LevelVaryingExtension& ex, ZRBattle& battle);
  // Appends whom a cast would choose now. It may draw random numbers: the caller restores the seed.
  virtual void GetTargets(BattleRole& /*avatar*/, Roles& /*targetObjects*/) {}

 protected:
  double Value(const IVaryingNumber& number) const { return number.GetValue(&LvExtension); }

  ZRBattle* battle = nullptr;
};

// Units as one argument of an event.
struct TargetList : BattleObject {
  Roles Targets;
};

// A cast that hits anybody ends with EActionEvent::SkillChooseTarget on the unit: the skill, the unit, a
// TargetList that lasts until the next cast, and the ESkillTriggerType of its first heal or shield.
class EffectSkill : public BattleSkill {
 public:
  EffectRows SkillEffects;
  BulletRows Bullets;
  double AttackRangeSquared = 0;  // 0: no limit
  double EffectInterval = 0;  // no rule reads it
  double EffectProbability = 1;  // chance that GetTargets includes a unit; casts ignore it
  std::uint32_t MaxHitCount = 1;  // 0: nobody
  ERoleRelationType RelationType = ERoleRelationType::Enemy;
  std::uint32_t HitObjectMask = Bits(ESceneObjectMask::All), TargetPosLimit = Bits(ERolePosType::All);
  std::uint32_t AreaType = 0;  // of EPosAreaType; 0: anywhere

  double AttackRange() const { return std::sqrt(AttackRangeSquared); }
  void SetAttackRange(double range) { AttackRangeSquared = range * range; }

  void SetData(const BattleSkillConfig& config, const LevelVaryingExtension& ex, ZRBattle& battle) override;
  void OnEvent(BattleRole& avatar, ProcessData* processData) override;
  void GetTargets(BattleRole& avatar, Roles& targetObjects) override;

  // The steps of a cast. The first fills `targets`, in scene order, and runs the next three.
  void GetSkillTaregts(BattleRole& caster, Roles& targets);
  void GetAreaConditionTarget(const BattleRole& caster, Roles& targets) const;
  void GetConditinTarget(const BattleRole& caster, Roles& targets) const;
  virtual void GetLastTargetFilter(BattleRole& /*caster*/, Roles& /*targets*/) {}
  void AddEffectsOrBullets(BattleRole& caster, const Roles& targets, ProcessData* processData);

 protected:
  EffectSkill() = default;
  // Adds a bullet to the scene, on its way to `target`. Null when `row` is.
  Bullet* Launch(const BulletConfig* row, BattleRole& caster, BattleRole& target, ProcessData* processData,
                 ERoleRelationType relation);

  TargetList _hitcache;
};

// The base of a kind that reads its own class of row.
template <class TRow>
class SkillOf : public EffectSkill {
 public:
  const TRow& Row() const { return static_cast<const TRow&>(*Config); }
};

}  // namespace BattleSystem
