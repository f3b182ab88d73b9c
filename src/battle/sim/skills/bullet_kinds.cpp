#include "battle/sim/skills/bullet_kinds.h"

#include "battle/sim/creater.h"
#include "battle/sim/skills/battle_utils.h"
#include "battle/sim/units/chiefs.h"
#include "battle/sim/zr_battle.h"
#include "core/log.h"
#include "core/math.h"

namespace BattleSystem {
namespace {

using TolvekCore::QNMath::Cos, TolvekCore::QNMath::Sin;

constexpr float kFullTurn = 6.2831855f;

const Array<double>& Checked(const Array<double>& offset, const char* what, const BulletConfig& row) {
  if (offset.size() != 0 && offset.size() != 3)
    TolvekCore::Log::Error(what, "子弹位置偏移量格式有误! id :", row.id);
  return offset;
}

}  // namespace

// ---- TrackBullet ----

void TrackBullet::SetData(const BulletConfig& config, const LevelVaryingExtension& ex, ZRBattle& battle) {
  Bullet::SetData(config, ex, battle);
  const auto* row = dynamic_cast<const TrackBulletConfig*>(&config);
  if (!row) return;
  ParabolicEnable = row->ParabolicEnable;
  Angle = Value(row->Angle);
  IsTrack = row->IsTrack;
  Offset = Checked(row->Offset, "TrackBullet ", config);
  CenterHight = Value(row->CenterHight);
  CenterDistance = Value(row->CenterDistance);
  IsFlyByTimeout = row->IsFlyByTimeout;
}

void TrackBullet::OnDummyRoleStart() {
  Bullet::OnDummyRoleStart();
  if (CenterHight > 0) Position = _startPos = _targetPos - _startDir * CenterDistance;
}

bool TrackBullet::OnDummyRoleUpdate() {
  if (!LockedTarget) return false;
  if (IsTrack) _targetPos = LockedTarget->Position;
  const bool onItsWay = IsFlyByTimeout ? FlyByTime() : FlyBySpeed();
  return Bullet::OnDummyRoleUpdate() && onItsWay;
}

bool TrackBullet::FlyByTime() {
  Position = TimeOut == 0 ? _targetPos : QNVector2d::Lerp(_startPos, _targetPos, TimePassed / TimeOut);
  return TimePassed < TimeOut;
}

bool TrackBullet::FlyBySpeed() {
  const double distance = Position.Distance(_targetPos);
  if (distance != 0) Direction = (_targetPos - Position) / distance;
  if (distance < Step()) {
    Position = _targetPos;
    return false;
  }
  Move(Direction);
  return true;
}

void TrackBullet::OnBulletEnd() {
  if (LockedTarget) Fire(EBulletEvent::End, LockedTarget);
  LockedTarget = nullptr;
}

// ---- PointBullet ----

void PointBullet::SetData(const BulletConfig& config, const LevelVaryingExtension& ex, ZRBattle& battle) {
  Bullet::SetData(config, ex, battle);
  ParabolicEnable = Row().ParabolicEnable;
  Angle = Value(Row().Angle);
  PosType = Row().PosType;
  Offset = Checked(Row().Offset, "ChainBullet Offset", config);
  OffsetEnd = Checked(Row().OffsetEnd, "ChainBullet OffsetEnd", config);
}

void PointBullet::OnDummyRoleStart() {
  Bullet::OnDummyRoleStart();
  _targetPos = BattleUtils::GetCenterPos(*RootCaster(), PosType);
  Position = _startPos;
  if (OffsetEnd.size() >= 3)
    _targetPos.Add(OffsetEnd[0], (_targetPos - Position).y < 0 ? OffsetEnd[2] : -OffsetEnd[2]);
  Direction = _startDir = (_targetPos - _startPos).Normalized();
  if (auto* hero = RootCaster()->As<BattleHero>()) hero->dragEffectCenter = this;
  if (ParabolicEnable) Speed = Cos(Angle) * Speed;  // as radians, though views read degrees
}

bool PointBullet::OnDummyRoleUpdate() {
  if (IsArrive) return false;
  Bullet::OnDummyRoleUpdate();
  Move(Direction);
  const double distance = Position.Distance(_targetPos);
  IsArrive = distance <= 0 || distance <= Step();
  return !IsArrive;
}

void PointBullet::OnBulletEnd() {
  Position = _targetPos;
  Bullet::OnBulletEnd();
}

// ---- PunctureBullet ----

PunctureBullet::PunctureBullet(ZRBattle& battle) : BulletOf(battle) {
  TimeOut = 2;
  SetCollisionRadius(1.5);
}

bool PunctureBullet::OnDummyRoleUpdate() {
  Move(MoveDir);
  return Bullet::OnDummyRoleUpdate();
}

// ---- ShadowBullet ----

void ShadowBullet::SetData(const BulletConfig& config, const LevelVaryingExtension& ex, ZRBattle& battle) {
  Bullet::SetData(config, ex, battle);
  FlyRadius = Value(Row().FlyRadius);
}

void ShadowBullet::OnDummyRoleStart() {
  Bullet::OnDummyRoleStart();
  const Scratch living = Battle->Borrow();
  if (BattleUtils::GetAllCenterPos(*living, *this).empty()) return;
  const QNVector2d centre = BattleUtils::CenterOf(*living);
  const double angle = Battle->Random.randomValue(0, 360) * BattleUtils::kRadiansPerDegree;
  Position = _startPos = {centre.x + FlyRadius * Cos(angle), centre.y + Sin(angle) * FlyRadius};
  Direction = _startDir = (centre - Position).Normalized();
}

bool ShadowBullet::OnDummyRoleUpdate() {
  if (RootCaster()->CheckDeath()) return false;
  Move(Direction);
  return Bullet::OnDummyRoleUpdate();
}

// ---- ChainBullet ----

void ChainBullet::SetData(const BulletConfig& config, const LevelVaryingExtension& ex, ZRBattle& battle) {
  Bullet::SetData(config, ex, battle);
  const double jump = Value(Row().JumpDistance);
  _jumpDistanceSquared = jump * jump;
  if (Row().JumpInterval) JumpInterval = Value(Row().JumpInterval);
  _isBack = Row().IsBack;
  IsFollow = Row().IsFollow;
  IsFlyByTimeout = Row().IsFlyByTimeout;
  ChianTimeOuts = BattleUtils::ValuesOf(Row().ChianTimeOuts, ex, battle);
  ParabolicEnable = Row().ParabolicEnable;
  Angle = Value(Row().Angle);
  Offset = Checked(Row().Offset, "ChainBullet Offset", config);
  OffsetEnd = Checked(Row().OffsetEnd, "ChainBullet OffsetEnd", config);
}

void ChainBullet::OnDummyRoleStart() {
  Bullet::OnDummyRoleStart();
  MaxHitCount = std::max(MaxHitCount, 1u);
  _chainCount = 0;
  _chainPerStartPos = _startPos;
}

bool ChainBullet::OnDummyRoleUpdate() {
  BattleRole& unit = *RootCaster();
  if (unit.CheckDeath() || !LockedTarget) return false;
  TimePassed += BattleDefine::FRAME_DELTA;
  if (TimePassed > TimeOut) return false;
  if (_chainCount < MaxHitCount) {
    if (FlyTo(Aim(), true)) HitAndChooseNext();
  } else if (_chainCount == MaxHitCount) {
    FlyTo(IsFollow ? _startPos : unit.Position, IsFollow);
  }
  if (IsFollow) {
    unit.Position = Position;
    unit.Direction = Direction;
  }
  return _isBack ? _chainCount <= MaxHitCount : _chainCount < MaxHitCount;
}

QNVector2d ChainBullet::Aim() const {
  QNVector2d aim = LockedTarget->Position;
  if (OffsetEnd.size() < 3) return aim;
  const double before =
      OffsetEnd[2] + (LockedTarget->Is<BattleBoss>() ? ZRBattle::B0SS_ATTACK_MAX_RANGE_ADDITION_NEAR : 0);
  aim.Add(OffsetEnd[0], (aim - Position).y < 0 ? before : -before);
  return aim;
}

bool ChainBullet::FlyTo(QNVector2d goal, bool mayBeTimed) {
  const double distance = Position.Distance(goal);
  const QNVector2d way = distance == 0 ? QNVector2d() : (goal - Position) / distance;
  if (way != QNVector2d()) Direction = way;
  const bool timed = mayBeTimed && IsFlyByTimeout && _chainCount < ChianTimeOuts.size();
  if (timed ? TimePassed > ChianTimeOuts[_chainCount] : distance < Step()) {
    Position = _chainPerStartPos = goal;
    ++_chainCount;
    return true;
  }
  if (timed)
    Position = QNVector2d::Lerp(_chainPerStartPos, goal, TimePassed / ChianTimeOuts[_chainCount]);
  else
    Move(way);
  return false;
}

void ChainBullet::HitAndChooseNext() {
  BattleRole& hit = *LockedTarget;
  OnBulletHit(hit);
  if (!HasHit(hit)) hitChecker.push_back(&hit);
  const Scratch around = Battle->Borrow();
  BattleUtils::Search{TargetType, _jumpDistanceSquared, PosLimitMask, HitObjectMask}.Find(*this, *around);
  BattleUtils::BattleTargetSort(*this, *around, ESortStyleType::Random, ESortOrderType::LowToHight);
  const auto next = std::ranges::find_if(*around, [this](const BattleRole* unit) { return !HasHit(*unit); });
  if (next == around->end()) return;
  LockedTarget = *next;
  LockedTarget->Raise(EBattleRoleEvent::RoleSkillHit,
                      float(Position.Distance(_chainPerStartPos) / Speed + 1));
}

void ChainBullet::OnBulletEnd() {
  LockedTarget = nullptr;
  if (IsFollow) RootCaster()->Direction = _startDir;
  Bullet::OnBulletEnd();
}

// ---- FrozenOrbBullet ----

FrozenOrbBullet::FrozenOrbBullet(ZRBattle& battle) : BulletOf(battle) {
  TriggerInterval = 0.1f;
  Speed = 10;
  TimeOut = 2;
}

void FrozenOrbBullet::SetData(const BulletConfig& config, const LevelVaryingExtension& ex, ZRBattle& battle) {
  Bullet::SetData(config, ex, battle);
  Skill.LvExtension = ex;
  Skill.Bullets = {Row().SubBullet};
}

void FrozenOrbBullet::Init(BattleRole& caster, BattleSystem::ProcessData* processData) {
  IActionEvent* const burst[] = {&Skill};
  AddBulletSkills(EBulletEvent::Trigger, burst);
  AddBulletSkills(EBulletEvent::End, burst);
  Bullet::Init(caster, processData);
}

bool FrozenOrbBullet::OnDummyRoleUpdate() {
  Move(MoveDir);
  Face(RotationSpeed != 0 ? float(RotationSpeed * TimePassed) : Battle->Random.randomValue(0.f, kFullTurn));
  return Bullet::OnDummyRoleUpdate();
}

void FrozenOrbBullet::Face(float radians) { Direction = {float(Cos(radians)), float(Sin(radians))}; }

// The ring takes a fifth of a second, in whole frames; bursts due within the first frame come at once.
void FrozenOrbBullet::OnBulletEnd() {
  for (int i = 0; i < ExplosionCount; ++i) {
    const auto burst = [this, angle = kFullTurn / float(ExplosionCount) * float(i)] {
      Face(angle);
      Fire(EBulletEvent::End);
    };
    const float delay = float(i) * (0.2f / float(ExplosionCount));
    const int frames = int(delay / BattleDefine::FRAME_DELTA);
    frames < 1 ? burst() : Battle->Trigger.WaitForTrigger(frames, burst);
  }
}

DESCRIBE(TrackBullet, Bullet) {}
DESCRIBE(PointBullet, Bullet) {}
DESCRIBE(PunctureBullet, Bullet) {}
DESCRIBE(ShadowBullet, Bullet) {}
DESCRIBE(ChainBullet, Bullet) {}
DESCRIBE(FrozenOrbBullet, Bullet) {}

BATTLE_BULLET(TrackBullet, TrackBulletConfig);
BATTLE_BULLET(PointBullet, PointBulletConfig);
BATTLE_BULLET(PunctureBullet, PunctureBulletConfig);
BATTLE_BULLET(ShadowBullet, ShadowBulletConfig);
BATTLE_BULLET(ChainBullet, ChainBulletConfig);
BATTLE_BULLET(FrozenOrbBullet, FrozenOrbBulletConfig);

}  // namespace BattleSystem
