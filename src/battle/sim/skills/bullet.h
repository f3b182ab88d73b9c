// A bullet flies for the unit whose skill launched it, and fires skills of its own: on each unit that it
// touches for the first time, at an interval, and at its end. The flight is added by the kinds in
// bullet_kinds.h. To launch one, set its locked target, call Init, turn it and add it to the scene.
#pragma once

#include "battle/config/bullets.h"
#include "battle/sim/process_data.h"
#include "battle/sim/units/role.h"

namespace BattleSystem {

// Each has the bullet as argument. BulletAdd is raised on the scene, the others on the bullet.
enum class EBulletLifeEvent : std::int32_t { BulletAdd, BulletEnd, BulletDispose };

// Traits that kinds may have. An offset of fewer than three numbers is ignored; nothing reads its height.
struct ITargetLock {
  BattleRole* LockedTarget = nullptr;
};
struct IOffsetStart {
  Array<double> Offset;  // from the unit: to the side, up, ahead
};
struct IOffsetEnd {
  Array<double> OffsetEnd;  // from the aim: along x, up, back along y
};
struct IParabolicMotion {  // views draw the arc, by the bullet's Progress and Distance
  bool ParabolicEnable = false;
  double Angle = 0;  // in degrees
};

class Bullet : public DummyRole {
 public:
  // When skills fire. Hit is also raised on the bullet after each, with the bullet and the unit hit.
  enum class EBulletEvent : std::int32_t { Hit, Trigger, End, Count };

  const BulletConfig* Config = nullptr;
  LevelVaryingExtension LvExtension;
  double Speed = 20;  // distance per second
  QNVector2d MoveDir;  // of those that fly straight
  double TimeOut = 5, TimePassed = 0;
  double TriggerInterval = 0;  // 0: never
  std::uint32_t MaxHitCount = 0;  // ends with the last hit; 0: hits nobody, and lives on
  std::uint32_t HitCount = 0;
  ERoleRelationType TargetType = ERoleRelationType::Enemy;
  std::uint32_t PosLimitMask = Bits(ERolePosType::All), HitObjectMask = Bits(ESceneObjectMask::All);
  // Only for views.
  std::int32_t StartEffect = 0, ContinueEffect = 0, EndEffect = 0;
  double DelayTime = 0, ForceStartHeight = 0, ForceEndHeight = 0;
  bool StopOnBuilding = false;

  static constexpr bool Covers(ERoleKind kind) { return kind == ERoleKind::Bullet; }
  virtual ITargetLock* AsTargetLock() { return nullptr; }
  virtual IOffsetStart* AsOffsetStart() { return nullptr; }
  virtual IOffsetEnd* AsOffsetEnd() { return nullptr; }
  virtual IParabolicMotion* AsParabolicMotion() { return nullptr; }

  virtual void SetConfig(const BulletConfig& config) { Config = &config; }
  virtual void SetData(const BulletConfig& config, const LevelVaryingExtension& ex, ZRBattle& battle);
  void AddBulletSkills(EBulletEvent eventType, std::span<IActionEvent* const> skills);
  using DummyRole::Init;
  // The bullet begins a little ahead of the caster.
  void Init(BattleRole& caster, BattleSystem::ProcessData* processData) override;

  double CollisionRadius() const { return std::sqrt(collisionRadiusSquared); }
  void SetCollisionRadius(double radius) { collisionRadiusSquared = radius * radius; }  // 0 touches nobody
  QNRect OnRefreshBounds() override;
  double Distance() const { return _startPos.Distance(_targetPos); }  // of the kinds that have an aim
  double Progress() const { return _startPos.Distance(Position) / Distance(); }

  virtual void OnBulletHit(BattleRole& HitTarget);
  virtual void OnBulletTrigger() { Fire(EBulletEvent::Trigger); }
  virtual void OnBulletEnd() { Fire(EBulletEvent::End); }

 protected:
  explicit Bullet(ZRBattle& battle) : DummyRole(battle, ERoleKind::Bullet) {}
  void OnDummyRoleStart() override;
  bool OnDummyRoleUpdate() override;
  void OnDummyRoleEnd() override;

  double Value(const IVaryingNumber& number) const { return number.GetValue(&LvExtension); }
  double Step() const { return Speed * BattleDefine::FRAME_DELTA; }
  void Move(QNVector2d direction) { Position = Position + direction * Speed * BattleDefine::FRAME_DELTA; }
  void Fire(EBulletEvent eventType, BattleRole* target = nullptr);  // the event's skills, at `target`
  bool HasHit(const BattleRole& unit) const;

  double collisionRadiusSquared = 0.7f * 0.7f;
  QNVector2d _startPos, _startDir;  // the real unit's, at the start
  QNVector2d _targetPos;
  Roles hitChecker;

 private:
  void HitThoseTouched();
  void RunTriggers();
  List<IActionEvent*>& SkillsOf(EBulletEvent eventType) { return bulletSkills.at(std::size_t(eventType)); }

  double LastTriggerPassed = 0;
  std::array<List<IActionEvent*>, std::size_t(EBulletEvent::Count)> bulletSkills;
};

// The base of a kind: TRow is its class of row, Traits are ITargetLock and the like.
template <class TRow, class... Traits>
class BulletOf : public Bullet, public Traits... {
 public:
  explicit BulletOf(ZRBattle& battle) : Bullet(battle) {}
  const TRow& Row() const { return static_cast<const TRow&>(*Config); }

  ITargetLock* AsTargetLock() final { return Trait<ITargetLock>(); }
  IOffsetStart* AsOffsetStart() final { return Trait<IOffsetStart>(); }
  IOffsetEnd* AsOffsetEnd() final { return Trait<IOffsetEnd>(); }
  IParabolicMotion* AsParabolicMotion() final { return Trait<IParabolicMotion>(); }

 private:
  template <class T>
  T* Trait() {
    if constexpr ((std::is_same_v<T, Traits> || ...)) return this;
    return nullptr;
  }
};

}  // namespace BattleSystem
