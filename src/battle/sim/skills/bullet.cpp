#include "battle/sim/skills/bullet.h"

#include <algorithm>

#include "base/methods.h"
#include "battle/sim/skills/battle_utils.h"
#include "battle/sim/skills/skill.h"
#include "battle/sim/zr_battle.h"
#include "core/qn_utils.h"

namespace BattleSystem {

void Bullet::SetData(const BulletConfig& config, const LevelVaryingExtension& ex, ZRBattle& battle) {
  Config = &config;
  LvExtension = ex;
  Battle = &battle;
  const auto addSkills = [&](EBulletEvent eventType, const SkillRows& rows) {
    for (const BattleSkillConfig* row : rows)
      if (BattleSkill* skill = battle.BattleCreater.CreateSkill(row, LvExtension))
        SkillsOf(eventType).push_back(skill);
  };
  addSkills(EBulletEvent::Hit, config.HitArray);
  addSkills(EBulletEvent::Trigger, config.TriggerArray);
  addSkills(EBulletEvent::End, config.EndArray);

  StartEffect = config.StartEffect;
  ContinueEffect = config.ContinueEffect;
  EndEffect = config.EndEffect;
  HitObjectMask = TolvekCore::QNUtils::CombineMask(config.HitObjectMask);
  TargetType = config.RelationType;
  PosLimitMask = TolvekCore::QNUtils::CombineMask(config.TargetPosLimit);
  Speed = Value(config.Speed);
  TimeOut = Value(config.TimeOut);
  TriggerInterval = Value(config.TriggerInterval);
  MaxHitCount = config.MaxHitCount;
  SetCollisionRadius(Value(config.CollisionRadius));
}

void Bullet::AddBulletSkills(EBulletEvent eventType, std::span<IActionEvent* const> skills) {
  SkillsOf(eventType).insert(SkillsOf(eventType).end(), skills.begin(), skills.end());
}

void Bullet::Init(BattleRole& caster, BattleSystem::ProcessData* processData) {
  DummyRole::Init(caster, processData);
  Position = Position + Direction * 0.6f;
}

QNRect Bullet::OnRefreshBounds() { return BattleUtils::GetCircleBounds(Position, CollisionRadius()); }

void Bullet::OnDummyRoleStart() {
  _startPos = RootCaster()->Position;
  _startDir = RootCaster()->Direction;
  if (const IOffsetStart* start = AsOffsetStart(); start && start->Offset.size() >= 3)
    Position = _startPos + BattleUtils::PositionOffsetAdd(_startDir, {start->Offset[0], start->Offset[2]});
  if (const ITargetLock* lock = AsTargetLock(); lock && lock->LockedTarget)
    _targetPos = lock->LockedTarget->Position;
  hitChecker.clear();
  HitCount = 0;
  TimePassed = 0;
  LastTriggerPassed = -TriggerInterval;  // the first trigger is due at once

  Caster->Raise(EBattleRoleEvent::RoleBulletAdd, this);
  Battle->Trigger.WaitForTrigger(1, [this] { Battle->Scene->Raise(EBulletLifeEvent::BulletAdd, this); });
}

bool Bullet::OnDummyRoleUpdate() {
  TimePassed += BattleDefine::FRAME_DELTA;
  if (TimePassed > TimeOut) return false;
  if (collisionRadiusSquared > 0 && HitCount < MaxHitCount) HitThoseTouched();
  if (TriggerInterval > 0) RunTriggers();
  return MaxHitCount == 0 || HitCount < MaxHitCount;
}

void Bullet::OnDummyRoleEnd() {
  OnBulletEnd();
  DummyRole::OnDummyRoleEnd();
  Raise(EBulletLifeEvent::BulletEnd, this);
  Battle->Trigger.WaitForTrigger(1, [this] { Raise(EBulletLifeEvent::BulletDispose, this); });
}

void Bullet::HitThoseTouched() {
  const Scratch touched = Battle->Borrow();
  GetInteractiveAvatars(TargetType, *touched, true, true);
  BattleUtils::BattleTargetFliter(*this, *touched, collisionRadiusSquared, PosLimitMask, HitObjectMask);
  for (BattleRole* unit : *touched) {
    if (HasHit(*unit) || HitCount >= MaxHitCount) continue;
    ++HitCount;
    hitChecker.push_back(unit);
    OnBulletHit(*unit);
  }
}

void Bullet::RunTriggers() {
  constexpr std::uint32_t kMost = 2000;  // in one frame: far above what any row asks for
  const double waited = TimePassed - LastTriggerPassed;
  auto due = std::min(TolvekCore::QNMath::ToInteger<std::uint32_t>(waited / TriggerInterval), kMost);
  for (; due > 0; --due) {
    LastTriggerPassed += TriggerInterval;
    OnBulletTrigger();
  }
}

bool Bullet::HasHit(const BattleRole& unit) const {
  return std::ranges::find(hitChecker, &unit) != hitChecker.end();
}

void Bullet::OnBulletHit(BattleRole& HitTarget) { Fire(EBulletEvent::Hit, &HitTarget); }

void Bullet::Fire(EBulletEvent eventType, BattleRole* target) {
  const List<IActionEvent*>& skills = SkillsOf(eventType);
  for (std::size_t i = 0; i < skills.size(); ++i) {  // a listener may add more
    if (target) skills[i]->AddTarget({&target, 1});
    skills[i]->OnEvent(*this, ProcessData);
    if (eventType == EBulletEvent::Hit) Raise(eventType, this, target);
  }
}

DESCRIBE_ENUM(EBulletLifeEvent, BulletAdd, BulletEnd, BulletDispose)
DESCRIBE_ENUM(Bullet::EBulletEvent, Hit, Trigger, End, Count)
DESCRIBE(Bullet, DummyRole) {
  READ_ONLY_LOCALS(Config, Speed, TimeOut, TimePassed, HitCount, StartEffect, ContinueEffect, EndEffect);
}

}  // namespace BattleSystem
