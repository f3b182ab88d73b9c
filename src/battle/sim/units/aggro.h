// Chooses whom a unit fights. It looks round every ninth frame and keeps its choice until the next look; a
// lock, set by a taunt, goes before its own choice.
#pragma once

#include "battle/sim/units/role.h"

namespace BattleSystem {

class BattleAggro {
 public:
  explicit BattleAggro(BattleRole& role) : battleRole(&role) {}
  virtual ~BattleAggro() = default;

  void Update(const Roles& avatarCache);
  void SetAlertRange(double alertRange) { alertRangeSquared = alertRange * alertRange; }

  // Both raise AggroTargetChange on the unit whenever they are given somebody, even the same one again.
  void SetTarget(BattleRole* value);
  virtual void SetLockTarget(BattleRole* value);  // becomes the target at the next look
  BattleRole* Target() const { return target; }

  // Who draws most attention, never a pet; of equals the nearest, then the first.
  static BattleRole* getHighestAggros(const BattleRole& role, const Roles& around);

  bool Enable = true;
  BattleRole* LockTarget = nullptr;

 protected:
  virtual void Check(const Roles& /*avatarCache*/) {}

  BattleRole* const battleRole;
  double alertRangeSquared = 4;

 private:
  BattleRole* target = nullptr;
};

// Chooses anew at every look, among the living within its alert range.
class ChiefAggro : public BattleAggro {
 public:
  using BattleAggro::BattleAggro;

 protected:
  void Check(const Roles& avatarCache) override;
};

inline BattleRole* AggroTargetOf(const BattleRole& role) {
  return role.Aggro ? role.Aggro->Target() : nullptr;
}

}  // namespace BattleSystem
