// The questions that a unit's AI asks, each about one unit and answered with yes or no.
#pragma once

#include "battle/config/enums.h"
#include "battle/sim/define.h"
#include "core/event.h"

namespace BattleSystem {

class IStatusChecker {
 public:
  virtual bool Check() = 0;

 protected:
  ~IStatusChecker() = default;  // the region frees them
};

// Is the aggro's target within the alert range?
class EnemyDetectedChecker final : public IStatusChecker {
 public:
  explicit EnemyDetectedChecker(BattleRole& role) : role(&role) {}
  bool Check() override;
  void SetAlertRange(double range) { alertRangeSquared = range * range; }

 private:
  BattleRole* role;
  double alertRangeSquared = 36;
};

// Is the unit at its destination, or nearly? An attacking chief is then put exactly there.
class DestinationArrivalChecker final : public IStatusChecker {
 public:
  explicit DestinationArrivalChecker(BattleRole& role);  // with its own position as destination
  bool Check() override;
  void SetDestination(double x, double y) { destination = {x, y}; }

 private:
  BattleRole* role;
  QNVector2d destination;
};

// Is the unit frozen, stunned, rooted or petrified?
class RoleStatusChecker final : public IStatusChecker {
 public:
  explicit RoleStatusChecker(BattleRole& role) : role(&role) {}
  bool Check() override;

 private:
  BattleRole* role;
};

// Is the aggro's target in range, too far or too near? Having none counts as too far. Each new target's
// radius is added to the maximum, so that the range is measured to its edge.
class AttackRangeChecker final : public BattleObject, public IStatusChecker {
 public:
  enum class eCheckMode : std::int32_t { InRange, OutMaxRange, lessMinRange };

  AttackRangeChecker(BattleRole& role, double minRange, double maxRange, eCheckMode mode);
  bool Check() override;
  void SetAttackRange(double minRange, double maxRange);  // without the radius of the current target
  static double DistanceSquaredY(QNVector2d a, QNVector2d b) { return (a.y - b.y) * (a.y - b.y); }

 private:
  void OnAggroTargetChange(TolvekCore::EventArgs args);

  BattleRole* role;
  QNVector2d rangeSquared;  // x: the least, y: the most
  eCheckMode mode;
  double minRange = 0, maxRange = 0;
};

// Could the unit begin this attack or skill by itself now? False when `behavior` is null or running.
class SkillUsableChecker final : public IStatusChecker {
 public:
  SkillUsableChecker(BattleRole& role, Behavior* behavior) : role(&role), behavior(behavior) {}
  bool Check() override;
  void SwitchBehavior(Behavior* bb) { behavior = bb; }

 private:
  bool CheckPet(std::int64_t id) const;

  BattleRole* role;
  Behavior* behavior;
};

// Has the unit a charge target, far enough away, and the speed for it?
class ChargeChecker final : public IStatusChecker {
 public:
  explicit ChargeChecker(BattleRole& role);
  bool Check() override;

 private:
  BattleRole* role;
  double endChargeRange;  // the unit's at construction; compared with a squared distance
};

// Has the fighting of this wave begun? Without a hero it hasn't.
class RoundFirstFightChecker final : public IStatusChecker {
 public:
  bool Check() override;

  BattleHero* m_hero = nullptr;
};

}  // namespace BattleSystem
