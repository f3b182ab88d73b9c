// How a unit finds others around it: friends, enemies, the dead.
#include "battle/sim/minds/behaviors.h"
#include "battle/sim/units/chiefs.h"
#include "battle/sim/zr_battle.h"

namespace BattleSystem {
namespace {

using enum ERoleRelationType;

ERoleRelationType Confused(ERoleRelationType type) {
  if (type == Allies || type == AlliesExceptSelf) return Enemy;
  return type == Enemy ? AlliesExceptSelf : type;
}

// For the types that go by sides alone.
bool Fits(ERoleRelationType type, const BattleRole& role, const BattleRole& other) {
  switch (type) {
    case Allies:
      return other.Camp == role.Camp;
    case AlliesExceptSelf:
      return other.Camp == role.Camp && &other != &role;
    case All:
      return true;
    case AllExceptSelf:
      return &other != &role;
    case Enemy:
      return other.Camp != role.Camp;
    default:
      return false;
  }
}

// Units at 0 Hp count until they have the status Death.
template <class Filter>
Roles& QueryLiving(const BattleRole& role, Roles& buffer, Filter filter) {
  const auto accepts = [&](BattleRole& other) {
    return filter(other) && !other.StatusCheck(ERoleStatus::Death);
  };
  return role.Scene->Query(buffer, accepts, Bits(ESceneObjectMask::SkillAffected), true);
}

}  // namespace

Roles& BattleRole::GetInteractiveAvatars(ERoleRelationType type, Roles& buffer, bool ignorDeath,
                                         bool isCanConfuse) {
  if (isCanConfuse && StatusCheck(ERoleStatus::Confuse)) type = Confused(type);
  switch (type) {
    case Self:
      if (ignorDeath || !StatusCheck(ERoleStatus::Death)) buffer.push_back(this);
      return buffer;
    case SelfSummon:
      return QueryLiving(*this, buffer, [this](BattleRole& other) {
        return other.Is<BattleSummonHero>() && other.As<BattleSummonHero>()->Master == this;
      });
    case Enemy:  // what every bullet and every look for a target asks
      return QueryLiving(*this, buffer, [camp = Camp](BattleRole& other) { return other.Camp != camp; });
    default:
      return QueryLiving(*this, buffer, [&](BattleRole& other) { return Fits(type, *this, other); });
  }
}

Roles& BattleRole::GetDeathInteractives(ERoleRelationType type, Roles& buffer) {
  for (BattleRole* dead : Battle->DeathHeros)
    if (Fits(type, *this, *dead)) buffer.push_back(dead);
  return buffer;
}

bool BattleRole::IsEngaging() const {
  return CurrentBehavior &&
         (CurrentBehavior->Is<AttackBehavior>() || CurrentBehavior->Is<GetCloseBehavior>());
}

void BattleRole::GetAggroOrCollisionAvatars() {
  aggroCache.clear();
  collisionCache.clear();
  if (Get(ERoleProperty::MoveSpeed) == 0 || !IsEngaging()) {
    GetInteractiveAvatars(Enemy, aggroCache, true, true);
    return;
  }
  const bool confused = StatusCheck(ERoleStatus::Confuse);
  QueryLiving(*this, collisionCache, [this](BattleRole& other) { return &other != this; });
  for (BattleRole* other : collisionCache)
    if ((other->Camp == Camp) == confused) aggroCache.push_back(other);
}

}  // namespace BattleSystem
