/*
 * Moves units by writing straight to their Position, one frame's step at a time: sideways out of a
 * neighbour's way, along a knock-back, or towards a pull's limit. Knock-backs and pulls count down
 * their own time, and a new one is refused until that has run out. Their stun is a separate effect
 * on the unit, given the same length but not tied to the movement afterwards. BattlePhalanx moves
 * nobody and just works out places behind a hero.
 */
#include "battle/sim/units/movers.h"

#include <cmath>

#include "battle/effects/timing_triggers.h"
#include "battle/sim/skills/battle_utils.h"
#include "battle/sim/units/chiefs.h"
#include "battle/sim/zr_battle.h"

namespace BattleSystem {
namespace {

// The effect is there for its status bit; the unit is its own caster. It begins with the unit's
// next update.
void Stun(BattleRole& role, double seconds) {
  auto* stun = role.Battle->New<DelayEffect>();
  stun->EffectStatusMask |= Bits(ERoleStatus::Stun);
  stun->Duration = seconds;
  stun->SetCaster(&role);
  role.AddEffects(stun);
}

}  // namespace

BattleCollision::BattleCollision(BattleRole& role)
    : CollisionRadius(role.Data->CollisionRadius),
      CollisionWeight(role.Data->CollisionWeight),
      m_role(&role) {}

void BattleCollision::Update() {
  BattleRole& role = *m_role;
  // Check chooses the neighbour only now and then, so it may have died since. A knock-back goes
  // first: the unit doesn't dodge while it slides.
  if (!nearby || !role.AI || nearby->CheckDeath() || (role.Repel && role.Repel->Floating())) return;
  // The heavier unit holds its ground and the lighter one gives way; at equal weight both do.
  if (CollisionWeight > nearby->Data->CollisionWeight) {
    forceDir = QNVector2d::Zero;
    return;
  }
  // Compares squares to save a root: radii 1 and 1.5 reach 2.5, so a squared distance below 6.25
  // is an overlap, and just touching is not.
  const double reach = nearby->Data->CollisionRadius + role.Data->CollisionRadius;
  if (reach * reach - role.Position.DistanceSquared(nearby->Position) <= 0 || !role.IsEngaging()) return;

  // `right` is `ahead` turned clockwise by 90 degrees: (0, 1) gives (1, 0). A neighbour towards
  // (0.6, 0.8) then has side 0.6, so it is on the right and the unit steps left. One straight
  // ahead makes it step back, and one straight behind is ignored.
  const QNVector2d ahead = role.Direction, right(ahead.y, -ahead.x);
  const QNVector2d toNearby = (nearby->Position - role.Position).Normalized();
  const double dot = toNearby.Dot(ahead), side = toNearby.Dot(right);
  if (dot == 1)
    forceDir = ahead.Inversed();
  else if (dot == -1)
    forceDir = QNVector2d::Zero;
  else if (side > 0)
    forceDir = right.Inversed();
  else if (side < 0)
    forceDir = right;
  role.Position.Add(forceDir * (role.Get(ERoleProperty::MoveSpeed) * BattleDefine::FRAME_DELTA));
}

// Forgets the old neighbour first, so that one who has left the range is dropped. The range is 8,
// the root of 64, and exactly 8 is outside. At equal distance the earlier chief in the list stays.
void ChiefCollision::Check(const Roles& chiefs) {
  nearby = nullptr;
  if (m_role->Is<BattleBoss>()) return;
  double nearest = checkRangeSquared;
  for (BattleRole* other : chiefs) {
    const double distance = m_role->Position.DistanceSquared(other->Position);
    if (!(distance < nearest) || other == m_role || other->Is<BattlePet>() || other->CheckDeath()) continue;
    nearby = other;
    nearest = distance;
  }
}

void BattleRepel::SetHorizontalSpeed(double horizontalSpeed, double time, QNVector2d dir) {
  if (Floating()) return;
  HorizontalSpeed = horizontalSpeed;
  HorizontalTime = time;
  HorizontalDir = dir;
  Stun(*m_role, time);
}

// The time goes down first and the step is a full one even when less than a frame was left, so a
// speed of 6 for 0.5 seconds slides about 3, rounded up to whole frames.
void BattleRepel::Slide() {
  HorizontalTime -= BattleDefine::FRAME_DELTA;
  m_role->Position.Add(HorizontalDir * HorizontalSpeed * BattleDefine::FRAME_DELTA);
}

void ForceManager::AddForce(QNVector2d dir, double fValue, double timer, BattleRole& target, bool isStun) {
  // Tested here as well as in the other overload, because otherwise a refused pull would still
  // replace targetRole and change the gap that the running pull keeps.
  if (IsUnderForce()) return;
  targetRole = &target;
  AddForce(dir, fValue, timer, target.Position, isStun);
}

void ForceManager::AddForce(QNVector2d dir, double fValue, double timer, QNVector2d limit, bool isStun) {
  if (IsUnderForce()) return;
  forceDir = dir;
  forceValue = fValue;
  forceTimer = timer;
  limitPos = limit;
  if (isStun) Stun(*role, timer);
}

// Ends the pull but leaves the last target, the limit and a stun that was already given.
void ForceManager::ResetForce() {
  forceValue = forceTimer = 0;
  forceDir = QNVector2d::Zero;
}

// The time runs on while the unit stands at its stop, so IsUnderForce holds until the end. Radii
// of 0.5 and 1 stop it 1.8 from the limit.
void ForceManager::Pull() {
  constexpr float kGap = 0.3f;
  forceTimer -= BattleDefine::FRAME_DELTA;
  const double stop = targetRole ? targetRole->Data->CollisionRadius + role->Data->CollisionRadius + kGap : 0;
  if (role->Position.DistanceSquared(limitPos) < stop * stop) return;
  role->Position.Add((limitPos - role->Position).Normalized() * forceValue * BattleDefine::FRAME_DELTA);
}

BattlePhalanx::BattlePhalanx(BattleRole& hero)
    : m_role(&hero), m_phalanxDirection(BattleUtils::GetAdvanceDirection(hero)) {
  Place();
}

// Measures from where the points were last placed, so small steps add up until one axis passes the
// threshold. The direction stays the one taken in the constructor.
void BattlePhalanx::Update() {
  const QNVector2d moved = m_role->Position - roleOldPos;
  if (std::abs(moved.x) > BattleDefine::DISTANCE_DELTA || std::abs(moved.y) > BattleDefine::DISTANCE_DELTA)
    Place();
}

void BattlePhalanx::Place() {
  roleOldPos = m_role->Position;
  for (int i = 0; i < soldierCount; ++i) {
    // Four to a rank, with x from -1 to 2: soldier 0 gets the offset (-1, -2.7), and soldier 5,
    // with file 1 and rank 1, gets (0, -4.2).
    const int file = i % 4, rank = i / 4;
    const QNVector2d offset(file - 1, rank * -1.5 - 2.7);
    m_phalanxPoints[std::size_t(i)] = roleOldPos + BattleUtils::PositionOffsetAdd(m_phalanxDirection, offset);
  }
}

}  // namespace BattleSystem
