#include "battle/sim/skills/bullet_kinds.h"

#include "battle/sim/creater.h"
#include "battle/sim/skills/battle_utils.h"
#include "battle/sim/units/chiefs.h"
#include "core/log.h"
#include "core/math.h"

namespace BattleSystem {
namespace {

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
  if (ParabolicEnable)
    Speed = TolvekCore::QNMath::Cos(Angle) * Speed;  // as radians, though views read degrees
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

DESCRIBE(TrackBullet, Bullet) {}
DESCRIBE(PointBullet, Bullet) {}

BATTLE_BULLET(TrackBullet, TrackBulletConfig);
BATTLE_BULLET(PointBullet, PointBulletConfig);

}  // namespace BattleSystem
