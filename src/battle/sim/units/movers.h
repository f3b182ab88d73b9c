// What moves a unit other than its own will: a neighbour in its way, a blow, a pull. The unit updates them
// every frame, in this order.
#pragma once

#include <array>

#include "battle/sim/define.h"

namespace BattleSystem {

// Steps aside while the unit closes in or attacks and overlaps a neighbour that is at least as heavy.
class BattleCollision {
 public:
  explicit BattleCollision(BattleRole& role);
  virtual ~BattleCollision() = default;

  virtual void Check(const Roles& /*chiefs*/) {}  // chooses the neighbour, every ninth frame
  virtual void Update();

  double CollisionRadius, CollisionWeight;  // the unit's when this was made

 protected:
  static constexpr double checkRangeSquared = 64;

  BattleRole* const m_role;
  BattleRole* nearby = nullptr;

 private:
  QNVector2d forceDir;
};

// Keeps clear of the nearest unit that is no pet. A boss keeps clear of nobody.
class ChiefCollision : public BattleCollision {
 public:
  using BattleCollision::BattleCollision;
  void Check(const Roles& chiefs) override;
};

// A knock-back: the unit slides, stunned. Another one meanwhile is ignored.
class BattleRepel {
 public:
  explicit BattleRepel(BattleRole& role) : m_role(&role) {}

  void SetHorizontalSpeed(double horizontalSpeed, double time, QNVector2d dir);
  bool Floating() const { return HorizontalTime > 0; }
  void Update() {
    if (HorizontalSpeed > 0 && Floating()) Slide();
  }

  double HorizontalSpeed = 0, HorizontalTime = 0;
  QNVector2d HorizontalDir;

 private:
  void Slide();

  BattleRole* const m_role;
};

// A pull towards a point. Another one meanwhile is ignored.
class ForceManager {
 public:
  explicit ForceManager(BattleRole& role) : role(&role) {}

  // Pulls to where the target stands now, until the two would nearly touch.
  void AddForce(QNVector2d dir, double fValue, double timer, BattleRole& target, bool isStun);
  // Pulls to `limit`, but keeps the distance of the last target, if there was one.
  void AddForce(QNVector2d dir, double fValue, double timer, QNVector2d limit, bool isStun);
  void SubForce(QNVector2d f) { forceDir.Add(f); }
  void ResetForce();

  bool IsUnderForce() const { return forceTimer > 0; }
  QNVector2d ExternalForce() const { return forceDir; }  // for callers only: it moves nothing
  void Update() {
    if (IsUnderForce()) Pull();
  }

 private:
  void Pull();

  BattleRole* const role;
  QNVector2d forceDir, limitPos;
  double forceValue = 0, forceTimer = 0;
  BattleRole* targetRole = nullptr;
};

// Where eight soldiers stand behind a hero, in two ranks. No battle makes one.
class BattlePhalanx {
 public:
  explicit BattlePhalanx(BattleRole& hero);

  void Update();  // follows the hero once it has moved a little
  QNVector2d GetPhalanxPoint(int i) const { return m_phalanxPoints.at(std::size_t(i)); }

 private:
  static constexpr int soldierCount = 8;
  void Place();

  BattleRole* const m_role;
  QNVector2d roleOldPos, m_phalanxDirection;
  std::array<QNVector2d, soldierCount> m_phalanxPoints;
};

}  // namespace BattleSystem
