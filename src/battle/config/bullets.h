// Bullets: a skill launches them, and they fire skills of their own on the way.
#pragma once

#include "battle/config/rows.h"

namespace BattleSystem {

// Base of all bullets; links to them use this class.
struct BulletConfig : Config, TolvekCore::IConfigRef {
  Text describe;
  SkillRows HitArray, TriggerArray, EndArray;
  std::int32_t StartEffect = 0, ContinueEffect = 0, EndEffect = 0;
  Array<ESceneObjectMask> HitObjectMask{ESceneObjectMask::All};
  ERoleRelationType RelationType = ERoleRelationType::Enemy;
  Array<ERolePosType> TargetPosLimit{ERolePosType::All};
  IVaryingNumber Speed = ConstantVarNumber(20), TimeOut = ConstantVarNumber(5);
  std::uint32_t MaxHitCount = 0;
  IVaryingNumber TriggerInterval = ConstantVarNumber(1), CollisionRadius = ConstantVarNumber::ZERO;

  const std::vector<const Config*>& ConfigRef() const override { return kNoRows; }
  std::string_view GetEffectType() const { return ClassMadeOf(*this); }

 protected:
  BulletConfig() = default;
};

// Jumps from unit to unit.
struct ChainBulletConfig : BulletConfig {
  IVaryingNumber JumpDistance = ConstantVarNumber(20), JumpInterval;
  bool IsBack = false, IsFollow = false;
  Array<double> Offset{0, 0, 0}, OffsetEnd{0, 0, 0};
  bool ParabolicEnable = false;
  IVaryingNumber Angle = ConstantVarNumber::ZERO;
  bool IsFlyByTimeout = false;
  Array<IVaryingNumber> ChianTimeOuts;
};

// Releases bullets on its way and in a ring at its end.
struct FrozenOrbBulletConfig : BulletConfig {
  const BulletConfig* SubBullet = nullptr;
};

// Flies to a place.
struct PointBulletConfig : BulletConfig {
  Array<double> Offset{0, 0, 0}, OffsetEnd{0, 0, 0};
  bool ParabolicEnable = false;
  IVaryingNumber Angle = ConstantVarNumber::ZERO;
  EPetSkillPos PosType{};
};

// Flies straight on, through the units it hits.
struct PunctureBulletConfig : BulletConfig {
  IVaryingNumber TimeOut = ConstantVarNumber::ZERO;  // unused: the battle reads BulletConfig::TimeOut
};

// Crosses the middle of the battle.
struct ShadowBulletConfig : BulletConfig {
  IVaryingNumber FlyRadius = ConstantVarNumber(20);
};

// Flies at a unit.
struct TrackBulletConfig : BulletConfig {
  bool IsTrack = true, ParabolicEnable = false;
  IVaryingNumber Angle = ConstantVarNumber::ZERO;
  Array<double> Offset{0, 0, 0};
  bool IsFlyByTimeout = false;
  IVaryingNumber CenterHight = ConstantVarNumber::ZERO, CenterDistance = ConstantVarNumber::ZERO;
};

}  // namespace BattleSystem
