// How bullets fly.
#pragma once

#include "battle/sim/skills/bullet.h"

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

}  // namespace BattleSystem
