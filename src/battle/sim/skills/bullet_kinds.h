// The kinds of bullets.
#pragma once

#include "battle/sim/skills/bullet.h"
#include "battle/sim/skills/special_skills.h"

namespace BattleSystem {

// Flies at a unit, at its speed or within its time. Its end skills get that unit, however it ends. Rows
// without a kind of their own also make one.
class TrackBullet : public BulletOf<TrackBulletConfig, ITargetLock, IParabolicMotion, IOffsetStart> {
 public:
  bool IsTrack = true;  // else to where the target stood at first
  bool IsFlyByTimeout = false;
  double CenterHight = 0, CenterDistance = 0;  // bullets from above start CenterDistance before the target

  using BulletOf::BulletOf;
  void SetData(const BulletConfig& config, const LevelVaryingExtension& ex, ZRBattle& battle) override;
  void OnBulletEnd() override;

 private:
  void OnDummyRoleStart() override;
  bool OnDummyRoleUpdate() override;
  bool FlyByTime();  // both return false on arrival
  bool FlyBySpeed();
};

// Flies to the middle of a group of units. Only arriving ends it.
class PointBullet : public BulletOf<PointBulletConfig, IOffsetStart, IOffsetEnd, IParabolicMotion> {
 public:
  EPetSkillPos PosType{};
  bool IsArrive = false;

  using BulletOf::BulletOf;
  void SetData(const BulletConfig& config, const LevelVaryingExtension& ex, ZRBattle& battle) override;
  void OnBulletEnd() override;
  static float GetParabolicHeight(float selta, float range, float h0, float h1, float distance) {
    return (selta * range + (-selta - h0 + h1) * range * range + h0) * distance;
  }

 private:
  void OnDummyRoleStart() override;
  bool OnDummyRoleUpdate() override;
};

// Flies straight on, through those it hits.
class PunctureBullet : public BulletOf<PunctureBulletConfig> {
 public:
  explicit PunctureBullet(ZRBattle& battle);

 private:
  bool OnDummyRoleUpdate() override;
};

// Flies across the middle of the living, from a random point of a circle round it. Ends when its caster dies.
class ShadowBullet : public BulletOf<ShadowBulletConfig> {
 public:
  double FlyRadius = 20;

  using BulletOf::BulletOf;
  void SetData(const BulletConfig& config, const LevelVaryingExtension& ex, ZRBattle& battle) override;

 private:
  void OnDummyRoleStart() override;
  bool OnDummyRoleUpdate() override;
};

// Flies from unit to unit, hitting each on arrival. The next is a random one not hit yet, else the same
// again; RoleSkillHit warns each new one. After the last it may fly back. It ends when its caster dies, who
// may ride it.
class ChainBullet
    : public BulletOf<ChainBulletConfig, ITargetLock, IOffsetStart, IOffsetEnd, IParabolicMotion> {
 public:
  double JumpInterval = 0.2f;  // no rule reads it
  bool IsFollow = false, IsFlyByTimeout = false;
  // When each leg ends, in seconds from the bullet's start. A leg without an entry is flown at Speed.
  std::span<const double> ChianTimeOuts;

  explicit ChainBullet(ZRBattle& battle) : BulletOf(battle) { MaxHitCount = 6; }
  void SetData(const BulletConfig& config, const LevelVaryingExtension& ex, ZRBattle& battle) override;
  double JumpDistance() const { return std::sqrt(_jumpDistanceSquared); }
  void OnBulletEnd() override;

 private:
  void OnDummyRoleStart() override;
  bool OnDummyRoleUpdate() override;
  QNVector2d Aim() const;
  bool FlyTo(QNVector2d goal, bool mayBeTimed);  // true on arrival, which also counts the leg
  void HitAndChooseNext();

  double _jumpDistanceSquared = 400;
  std::uint32_t _chainCount = 0;
  bool _isBack = false;
  QNVector2d _chainPerStartPos;
};

// Flies straight on, spinning: each trigger launches a bullet the way it faces, and its end a ring of them.
class FrozenOrbBullet : public BulletOf<FrozenOrbBulletConfig> {
 public:
  double RotationSpeed = 0;  // radians per second; 0: a random direction in every frame
  std::int32_t ExplosionCount = 10;
  BulletSkill Skill;

  explicit FrozenOrbBullet(ZRBattle& battle);
  void SetData(const BulletConfig& config, const LevelVaryingExtension& ex, ZRBattle& battle) override;
  using Bullet::Init;
  void Init(BattleRole& caster, BattleSystem::ProcessData* processData) override;
  void OnBulletEnd() override;  // all its end skills fire at each burst

 private:
  bool OnDummyRoleUpdate() override;
  void Face(float radians);
};

}  // namespace BattleSystem
