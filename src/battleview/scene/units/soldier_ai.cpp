#include "battleview/scene/units/soldier_ai.h"

#include <algorithm>
#include <cmath>

#include "base/methods.h"
#include "base/random.h"
#include "config/game_rows.h"

using namespace platform;

namespace BattleNew::Views::Units {

static float SquaredOnGround(Vec3 from, Vec2 to) {
  return (to.x - from.x) * (to.x - from.x) + (to.y - from.z) * (to.y - from.z);
}

// The result's height is the soldier's own, which is 0 on the field.
static Vec3 Towards(Vec3 from, Vec2 to) { return {to.x - from.x, from.y, to.y - from.z}; }

// A step to the right of `way`. BattleTools would find it by an angle, which costs a crowd too much.
static Vec2 StepAside(Vec2 way, double step) {
  const double x = way.x, y = way.y, length = std::sqrt(x * x + y * y);
  if (length == 0) return {float(step), 0};
  return {float(y / length * step), float(-x / length * step)};
}

// ---- one soldier ----

void SoldierAIEntity::SetAttackOffset(float atkOffset) {
  attackRange -= std::exchange(attackOffset, atkOffset) - atkOffset;
}

void SoldierAIEntity::ChangeState(SoldierState name, float timeLife, std::string_view animName, WrapMode mode,
                                  float animSpeed, float randomBasisTime) {
  if (soldierController->IsDead) return;
  soldierState = {name, timeLife};
  if (!animName.empty()) soldierController->PlayAnim(animName, mode, animSpeed, randomBasisTime);
}

void SoldierAIEntity::Idle() {
  const bool guards = isAttackRange && !atkIdleAnim.empty();
  // Called every frame: restarted each time, the animation would never leave its first frame.
  if (std::exchange(standsOnGuard_, guards) == guards && GetCurState() == SoldierState::Idle) return;
  const std::string_view anim = guards ? atkIdleAnim.View() : "Idle";
  ChangeState(SoldierState::Idle, AIStateInfo::kUnlimited, anim, WrapMode::Loop, 1, 0);
}

void SoldierAIEntity::Move(Vec3 displacement) {
  const Ref<SceneObjects::UnitObject> model = soldierController->UnitObject;
  model->SetPosition(model->Position() + displacement);
  if (GetCurState() != SoldierState::Move)
    ChangeState(SoldierState::Move, AIStateInfo::kUnlimited, "Move", WrapMode::Loop, 1, 0);
}

void SoldierAIEntity::GetClose(const TargetInfo& target, Vec2 chiefPos, float runSpeed) {
  if (!MayDecide()) return;
  const Vec2 enemy{target.Target.x, target.Target.z};
  targetPos = enemy + StepAside(enemy - chiefPos, offset);
  speed = runSpeed;

  const Vec3 here = soldierController->UnitObject->Position();
  isAttackRange = std::sqrt(SquaredOnGround(here, targetPos)) < attackRange;
  if (isAttackRange)
    Engage(target, here);
  else if (GetCurState() == SoldierState::Attack)
    return;  // he decides as soon as the blow is over
  else if (CheckChangeState(SoldierState::GetClose))
    ChangeState(SoldierState::GetClose, AIStateInfo::kUnlimited, "Move", WrapMode::Loop, 1, 0);
  aiRefreshInterval -= kThought;
}

void SoldierAIEntity::Engage(const TargetInfo& target, Vec3 here) {
  const bool strikes = cdComponent.CheckAttackState();
  if (!CheckChangeState(strikes ? SoldierState::Attack : SoldierState::Idle)) return;
  soldierController->UnitObject->SetForward(Towards(here, {target.Target.x, target.Target.z}));
  if (!strikes) return Idle();
  cdComponent.ResetCD();
  ChangeState(SoldierState::Attack, atkAnimTime, "Attack", WrapMode::Once, 1, attackCdRandom);
  soldierController->Attack(target.Target, target.TargetUUID, target.TargetIndex, attackCdRandom);
}

void SoldierAIEntity::Update(float time) {
  if (soldierController->IsDead) return;
  if (soldierState.TimeLeft > 0 && (soldierState.TimeLeft -= time) <= 0) Idle();
  cdComponent.UpdateCd(time);
  aiRefreshInterval += time;
  if (GetCurState() != SoldierState::GetClose) return;
  const Ref<SceneObjects::UnitObject> model = soldierController->UnitObject;
  const Vec3 here = model->Position(), way = Towards(here, targetPos);
  const float distance = Length(way);
  model->SetPosition(distance > 1e-5f ? here + way * (speed * time / distance) : here);
  model->SetForward(way);
}

// ---- the group ----

SoldierGroupAI::SoldierGroupAI(Units::Soldiers soldiers, const DummySoldierViewConfig* config)
    : Soldiers(std::move(soldiers)) {
  const bool spreads = config && config->AttackCDRandom.size() > 1;
  Entities.reserve(Soldiers.size());
  for (const Shared<SoldierController>& soldier : Soldiers) {
    const float offset = Soldiers.size() >= 3 ? RandomRangeByLocalPos(soldier.Get()) : 0;
    const float spread = spreads ? Random::Between(config->AttackCDRandom[0], config->AttackCDRandom[1]) : 0;
    Entities.emplace_back(*soldier, offset, spread)
        .SetAttackIdleAnim(config ? config->AttackIdleAnim : Text());
  }
}

float SoldierGroupAI::RandomRangeByLocalPos(const SoldierController* controller) {
  constexpr float kWidest = 2.5f;
  if (!controller || !controller->UnitObject) return Random::Between(-kWidest, kWidest);
  const float x = controller->UnitObject->CacheLocalIdlePos.x;
  const float offset =
      x == 0 ? Random::Between(-1, 1) : Random::Between(x < 0 ? -kWidest : 0, x < 0 ? 0 : kWidest);
  return controller->UnitObject->Camp == SceneObjects::ECamp::Defender ? -offset : offset;
}

TargetInfo SoldierGroupAI::GetNearPos(const std::vector<TargetInfo>& group, Vec3 point) {
  const TargetInfo* nearest = &group.at(0);
  float least = 10000.f * 10000.f;
  for (const TargetInfo& one : group) {
    const float squared = SquaredOnGround(point, {one.Target.x, one.Target.z});
    if (squared < least) nearest = &one, least = squared;
  }
  return *nearest;
}

void SoldierGroupAI::SetAttackRange(float atkRange) {
  for (SoldierAIEntity& entity : Entities) entity.SetAttackRange(atkRange);
}

void SoldierGroupAI::SetAttackOffset(float atkOffset) {
  if (!(std::abs(attackOffset - atkOffset) > 1e-5f)) return;
  attackOffset = atkOffset;
  for (SoldierAIEntity& entity : Entities) entity.SetAttackOffset(atkOffset);
}

void SoldierGroupAI::IdleAction() {
  for (SoldierAIEntity& entity : Entities)
    if (entity.GetCurState() != SoldierState::Attack) entity.Idle();
}

void SoldierGroupAI::MoveAction(const Units::MoveAction& action) {
  for (SoldierAIEntity& entity : Entities) entity.Move(action.MoveV3);
}

bool SoldierGroupAI::MayDecide() const { return std::ranges::any_of(Entities, &SoldierAIEntity::MayDecide); }

void SoldierGroupAI::GetCloseAction(const Units::GetCloseAction& action) {
  for (std::size_t i = 0; i < Entities.size(); ++i) {
    if (!Entities[i].MayDecide() || Soldiers[i]->IsReleased()) continue;  // a script may have released him
    Entities[i].GetClose(GetNearPos(action.Targets, Soldiers[i]->UnitObject->Position()), action.ChiefPos,
                         action.Speed);
  }
}

void SoldierGroupAI::OnUpdate(float time) {
  for (SoldierAIEntity& entity : Entities) entity.Update(time);
}

DESCRIBE_ENUM(SoldierState, None, Idle, Move, GetClose, Attack)
DESCRIBE(TargetInfo) {
  FIELDS(TargetUUID, TargetIndex, Target);
  CONSTRUCTORS((std::uint64_t, std::int32_t, Vec3));
}
DESCRIBE(MoveAction) {
  FIELDS(MoveV3);
  CONSTRUCTORS((Vec3));
}
DESCRIBE(GetCloseAction) {
  FIELDS(ChiefPos, Targets, Speed);
  CONSTRUCTORS((Vec2, std::vector<TargetInfo>, float));
}
DESCRIBE(SoldierGroupAI) {
  HIDDEN(Entities, Soldiers, attackOffset);
  CONSTRUCTORS((Units::Soldiers, const DummySoldierViewConfig*));
  METHODS(SetAttackRange, SetAttackOffset, IdleAction, MoveAction, MayDecide, GetCloseAction, OnUpdate);
}

}  // namespace BattleNew::Views::Units
