// Bullets, and bombs laid on the ground: both fire skills or give effects of their own.
#pragma once

#include "battle/altconfig/rows.h"

namespace BattleSystemConfig {

// Base of all bullets; links to them use this class.
struct BulletConfig : Config, RowWords {
  SkillRows HitArray, TriggerArray, EndArray;
  const EffectViewConfig *StartEffect = nullptr, *ContinueEffect = nullptr, *EndEffect = nullptr;
  Array<ESceneObjectMask> HitObjectMask{ESceneObjectMask::All};
  ERoleRelationType RelationType = ERoleRelationType::Enemy;
  Array<ERolePosType> TargetPosLimit{ERolePosType::All};
  double Speed = 20, TimeOut = 5;
  std::uint32_t MaxHitCount = 0;
  double TriggerInterval = 1, CollisionRadius = 0, DamageAttenuationScale = 0;
  EDamageType AttackType = EDamageType::Attack;
  bool DontFly = false;

 protected:
  BulletConfig() = default;
};

// Laid on the ground by a skill, it goes off later.
struct TimeBombConfig : Config {
  const EffectViewConfig* EndEffect = nullptr;
  BattleSystemConfig::PolygonType PolygonType{};
  Array<double> CollisionParams;
  ERoleRelationType RoleRelationType{};
  double TriggerTime = 0, EndTime = 0;
  EffectRows TriggerArray;
};

}  // namespace BattleSystemConfig

// ---- in the global namespace ----

// Flies at a unit.
struct TrackBulletConfig : BattleSystemConfig::BulletConfig {
  bool IsTrack = true, ParabolicEnable = false;
  double Angle = 0;
  Array<double> Offset{0, 0, 0}, EndOffset{0, 0, 0};
  bool IsFlyByTimeout = false;
};
