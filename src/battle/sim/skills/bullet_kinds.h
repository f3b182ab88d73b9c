// How bullets fly.
#pragma once

#include "battle/sim/skills/bullet.h"
#include "battle/sim/skills/special_skills.h"

namespace BattleSystem {

// At a unit, at its speed or within its time. Its end skills are told of that unit, however it ends.
// It is also what a row makes that has no kind of its own.
class TrackBullet : public BulletOf<TrackBulletConfig, ITargetLock, IParabolicMotion, IOffsetStart> {
 public:
  bool IsTrack = true;  // else to where the target stood at first
  bool IsFlyByTimeout = false;
  double CenterHight = 0, CenterDistance = 0;  // from above: it starts so far before the target

  using BulletOf::BulletOf;
  void SetData(const BulletConfig& config, const LevelVaryingExtension& ex, ZRBattle& battle) override;
  void OnBulletEnd() override;

 private:
  void OnDummyRoleStart() override;
  bool OnDummyRoleUpdate() override;
  bool FlyByTime();  // both say whether it is still on its way
  bool FlyBySpeed();
};

// To the middle of a group of units. Only arriving ends it.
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

// Straight on, through whom it hits.
class PunctureBullet : public BulletOf<PunctureBulletConfig> {
 public:
  explicit PunctureBullet(ZRBattle& battle);

 private:
  bool OnDummyRoleUpdate() override;
};

// Across the middle of the battle, from a random point of a circle round it. It ends with its unit.
class ShadowBullet : public BulletOf<ShadowBulletConfig> {
 public:
  double FlyRadius = 20;

  using BulletOf::BulletOf;
  void SetData(const BulletConfig& config, const LevelVaryingExtension& ex, ZRBattle& battle) override;

 private:
  void OnDummyRoleStart() override;
  bool OnDummyRoleUpdate() override;
};

// From unit to unit, hitting each on arrival: a random one that it has not hit yet, else the same again. Each
// new one is warned by RoleSkillHit. After the last it may fly back. It ends with its unit, who may ride it.
class ChainBullet
    : public BulletOf<ChainBulletConfig, ITargetLock, IOffsetStart, IOffsetEnd, IParabolicMotion> {
 public:
  double JumpInterval = 0.2f;  // no rule reads it
  bool IsFollow = false, IsFlyByTimeout = false;
  // When each leg is over, from the bullet's start. A leg without an entry is flown at its speed.
  std::span<const double> ChianTimeOuts;

  explicit ChainBullet(ZRBattle& battle) : BulletOf(battle) { MaxHitCount = 6; }
  void SetData(const BulletConfig& config, const LevelVaryingExtension& ex, ZRBattle& battle) override;
  double JumpDistance() const { return std::sqrt(_jumpDistanceSquared); }
  void OnBulletEnd() override;

 private:
  void OnDummyRoleStart() override;
  bool OnDummyRoleUpdate() override;
  QNVector2d Aim() const;
  bool FlyTo(QNVector2d goal, bool mayBeTimed);  // whether it has arrived, which counts the leg
  void HitAndChooseNext();

  double _jumpDistanceSquared = 400;
  std::uint32_t _chainCount = 0;
  bool _isBack = false;
  QNVector2d _chainPerStartPos;
};

// Straight on, spinning: each trigger launches a bullet the way it faces, and its end a ring of them.
class FrozenOrbBullet : public BulletOf<FrozenOrbBulletConfig> {
 public:
  double RotationSpeed = 0;  // 0: it faces a random way in every frame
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
