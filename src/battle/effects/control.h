// Effects that move units, make them act, or change how their acts look. Each effect that they give is a new
// cast of their caster.
#pragma once

#include "battle/config/control_effects.h"
#include "battle/effects/listening.h"

namespace BattleSystem {

class SkillBehavior;

// ---- moving ----

// The caster runs at the target, and hits the first unit touched on the way. Only arriving or the target's
// death ends the effect.
class ChargeEffect : public EffectOf<ChargeEffectConfig> {
 public:
  double EndChargeDistance = 1;  // squared
  BattleChief* Target = nullptr;

  void ReadRow() override;
  void OnEffectStart(BattleRole& target) override;
  bool OnEffectUpdate(BattleRole& target) override;
  void OnEffectEnd(BattleRole& target) override;
  void OnChargeHit(BattleRole& role);
  void OnChargeEnd(BattleChief* beCharge);

 private:
  double collisionRadiusSquared = 0;
  bool hasHit_ = false;
};

// At its end the caster jumps behind the target, and faces the same way.
class BlinkEffect : public EffectOf<BlinkEffectConfig> {
 public:
  void OnEffectEnd(BattleRole& target) override;
};

// Stuns the selected heroes and pulls them to the target hero, or to its last point bullet.
class DragingEffect : public EffectOf<DragingEffectConfig> {
 public:
  double AffectRadius = 0, HorizontalSpeed = 0, HorizontalTime = 0;
  Roles affectRoles;

  void ReadRow() override;
  void OnEffectStart(BattleRole& target) override;
  void OnEffectEnd(BattleRole& target) override;
  void SetRoleAddForce(const Roles& allies, BattleRole& center, EFloatType type);
};

// The target hero and nearby heroes of its side slide backwards, for the time of a throw to VerticalHight.
class FloatingEffect : public EffectOf<FloatingEffectConfig> {
 public:
  double AffectRadius = 0, VerticalSpeed = 0, HorizontalSpeed = 0, HorizontalTime = 0;

  void ReadRow() override;
  void OnEffectStart(BattleRole& target) override;
  void SetHeroRepel(const Roles& allies, const BattleRole& center) const;
  void SetTroopRepel(const Roles& /*allies*/, const BattleRole& /*center*/) const {}
};

// ---- acting ----

// The target fires the row's skills at once, then runs the row's behaviour once no uninterruptible skill
// runs.
class SkillCastEffect : public EffectOf<SkillCastEffectConfig> {
 public:
  List<BattleSkill*> Skills;
  BattleBehavior* CasterBehavior = nullptr;

  void ReadRow() override { MakeSkills(Row().CasterSkills, Skills); }
  void OnEffectStart(BattleRole& target) override;
  bool OnEffectUpdate(BattleRole& target) override;
  void OnEffectTrigger(BattleRole& target) override;
};

// The target fires the row's skills when the effect ends, unless dispersed.
class DelayUseSkillEffect : public EffectOf<DelayUseSkillEffectConfig> {
 public:
  List<BattleSkill*> Skills;

  void ReadRow() override { MakeSkills(Row().CasterSkills, Skills); }
  bool NeedShortDuration() const override { return true; }
  void OnEffectEnd(BattleRole& target) override;
};

// Replaces one of the target's behaviours by another, or by none, for a time or for MaxHitCount casts.
class SwitchSkillEffect : public ListeningEffect<SwitchSkillEffectConfig> {
 public:
  BattleBehavior* SwitchBehavior = nullptr;

  void OnEffectStart(BattleRole& target) override;
  void OnEffectEnd(BattleRole& target) override;
  void OnEvent(EventArgs args);

 private:
  Behavior* oldBehavior = nullptr;
  std::uint32_t hitCount = 1;
};

// Gives effects to its caster, whichever unit it is on.
class CasterEffect : public EffectOf<CasterEffectConfig> {
 public:
  void OnEffectStart(BattleRole& target) override;
};

// ---- for views ----

class AOECastEffect : public EffectOf<AOECastEffectConfig> {
 public:
  QNVector2d AoePos;  // known before its start is announced
  Array<float> EffectOffset;

  void ReadRow() override { EffectOffset = Row().EffectOffset; }
  void OnEffectStart(BattleRole& target) override;
};

// Swaps the first view effect of a hero's super skill.
class BattleBehaviorChangeEffect : public EffectOf<BattleBehaviorChangeEffectConfig, PassiveEffect> {
 public:
  void OnEffectStart(BattleRole& target) override;
  void OnEffectEnd(BattleRole& target) override;
  void OnRoleSkillCast(EventArgs args);  // swaps the view of a skill as it is cast; no event calls it

 private:
  void Change(Behavior* behavior);
  void Show(std::int32_t view);

  SkillBehavior* skillBehavior = nullptr;
};

// Swaps one view effect of the target's bullets that have the row's TargetSID.
class BulletEffectChange : public ListeningEffect<BulletEffectChangeConfig, PassiveEffect> {
 public:
  void OnEffectStart(BattleRole& target) override;
  void OnRoleBulletAdd(EventArgs args);
};

}  // namespace BattleSystem
