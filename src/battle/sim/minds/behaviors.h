// The kinds of behaviour: standing, moving, being held or dead, attacking, casting. Every unit has one of
// each plain kind; attacks and skills are made from rows by the factory. None requires a target.
#pragma once

#include "battle/sim/minds/behavior.h"

namespace BattleSystem {

struct AttackRotation;

// ---- standing ----

// What a unit falls back to. It faces its target, and gives way to everything.
class IdleBehavior : public Behavior {
 public:
  static constexpr Kind kKind = kIdle;
  IdleBehavior() : Behavior(kKind) {}

  void OnBehaviorStart(BattleRole& role) override;
  bool IsCanbeInterrupt(const Behavior*) const override { return true; }
  bool StartConditionCheck(const BattleRole& role) const override;

  bool CheckIsAttackIdle() const { return isAttackIdle; }  // the pause between two attacks
  void RefreshAttackkIdleState(BattleRole& role);

 private:
  bool isAttackIdle = false;
};

// Reeling from a hit. Only for a unit that has been idle for a second; gives way to all but idling.
class StiffBehavior : public Behavior {
 public:
  static constexpr Kind kKind = kStiff;
  explicit StiffBehavior(BattleRole& /*role*/) : Behavior(kKind) { Duration = 0.6f; }

  bool IsCanbeInterrupt(const Behavior* newBehavior) const override;
  bool StartConditionCheck(const BattleRole& role) const override;

  bool BeenInterrupted = true;
};

// Lasts while the unit is frozen, stunned, rooted or petrified; gives way only to death.
class UncontrollableBehavior : public Behavior {
 public:
  static constexpr Kind kKind = kUncontrollable;
  UncontrollableBehavior() : Behavior(kKind) {}

  bool OnBehaviorUpdate(BattleRole& role) override;
  bool IsCanbeInterrupt(const Behavior* newBehavior) const override;
  bool StartConditionCheck(const BattleRole& role) const override;
};

// Tells the scene when a hero has died. Never ends.
class DeathBehavior : public Behavior {
 public:
  static constexpr Kind kKind = kDeath;
  DeathBehavior() : Behavior(kKind) {}

  void OnBehaviorStart(BattleRole& role) override;
  bool StartConditionCheck(const BattleRole& role) const override;
};

// ---- moving ----

class MoveBehavior : public Behavior {
 public:
  static constexpr Kind kKind = kMove;
  bool IsCanbeInterrupt(const Behavior*) const override { return true; }

  double Speed = 0;  // distance per second, in this frame

 protected:
  explicit MoveBehavior(Kind kind) : Behavior(kKind | kind) {}
  void Step(BattleRole& role, QNVector2d direction) const;
  void WalkTowards(BattleRole& role, QNVector2d point) const;  // faces it and steps
};

// Towards the AI's destination, and past it until the AI notices.
class AdvanceBehavior : public MoveBehavior {
 public:
  static constexpr Kind kKind = kAdvance;
  static constexpr double DIRECTION_DELTA = 0.1;  // the squared distance within which it doesn't turn
  AdvanceBehavior() : MoveBehavior(kKind) {}

  bool OnBehaviorUpdate(BattleRole& role) override;
  void OnBehaviorEnd(BattleRole& role) override;
};

// Looks like marching, but stays where it is.
class FollowBehavior : public MoveBehavior {
 public:
  static constexpr Kind kKind = kFollow;
  FollowBehavior() : MoveBehavior(kKind) {}
};

// Towards the aggro's target, until it is nearer than 1.
class GetCloseBehavior : public MoveBehavior {
 public:
  static constexpr Kind kKind = kGetClose;
  static constexpr double OFFSET_X = 5, OFFSET_Y = 0;  // a stuck unit aims this far beside its target
  GetCloseBehavior() : MoveBehavior(kKind) {}

  bool OnBehaviorUpdate(BattleRole& role) override;

  double RandomOffsetX = 0;

 private:
  QNVector2d lastPos;  // kept from run to run
};

// Towards the unit's charge target, until it is nearer than 1. Nothing interrupts it, not even death.
class ChargeBehavior : public MoveBehavior {
 public:
  static constexpr Kind kKind = kCharge;
  ChargeBehavior() : MoveBehavior(kKind) {}

  bool OnBehaviorUpdate(BattleRole& role) override;
  bool IsCanbeInterrupt(const Behavior*) const override { return false; }

 private:
  QNVector2d lastPos;
};

// ---- fighting ----

// Runs at the unit's attack speed. Its end starts the cooldown, or turns to the unit's next attack.
class AttackBehavior : public BattleBehavior {
 public:
  static constexpr Kind kKind = kAttack;
  AttackBehavior() : BattleBehavior(kKind) {}

  void OnBehaviorStart(BattleRole& role) override;
  void OnBehaviorEnd(BattleRole& role) override;
  bool IsCanbeInterrupt(const Behavior* newBehavior) const override;
  bool StartConditionCheck(const BattleRole& role) const override;

  QNVector2d GetAttackDir(const BattleRole& role);  // for pets, which attack from six sides in turn
  int GetAnimIndex(std::span<const std::int32_t> anims);  // the next index, in a cycle
  static int GetAttackOrder(AttackRotation& unit);  // moves on in the unit's order of attacks

 private:
  int _animIndex = -1;
};

// Runs at the unit's skill speed, and spends its rage.
class SkillBehavior : public BattleBehavior {
 public:
  static constexpr Kind kKind = kSkill;

  void OnBehaviorStart(BattleRole& role) override;
  bool IsCanbeInterrupt(const Behavior* newBehavior) const override;

  bool isClearRage = true;
  bool isAttack = false;
  bool isInterrupted = false;  // gives way to everything

 protected:
  explicit SkillBehavior(Kind kind) : BattleBehavior(kKind | kind) {}
};

class HeroSkillBehavior : public SkillBehavior {
 public:
  static constexpr Kind kKind = kHeroSkill;
  HeroSkillBehavior() : SkillBehavior(kKind) {}

  void OnBehaviorStart(BattleRole& role) override;
  bool StartConditionCheck(const BattleRole& role) const override;
};

class BossSkillBehavior : public SkillBehavior {
 public:
  static constexpr Kind kKind = kBossSkill;
  BossSkillBehavior() : SkillBehavior(kKind) {}

  void OnBehaviorStart(BattleRole& role) override;
  bool StartConditionCheck(const BattleRole& role) const override;
};

// The pet jumps to where the row says. While it casts, no other pet of its side does.
class PetSkillBehavior : public SkillBehavior {
 public:
  static constexpr Kind kKind = kPetSkill;
  PetSkillBehavior() : SkillBehavior(kKind) {}

  void OnBehaviorStart(BattleRole& role) override;
  void OnBehaviorEnd(BattleRole& role) override;

 private:
  bool KeepsOffBoss(const BattleRole& role) const;
  QNVector2d BossOffset() const { return {Config->skillOffset[0], Config->skillOffset[2]}; }
};

}  // namespace BattleSystem
