// Effects on a unit's life, and those that are only seen or heard.
#pragma once

#include "battle/config/effects.h"

namespace BattleSystem {

// Carried by a summoned unit, which lives as long as the effect.
struct SummonEffectConfig : BattleEffectConfig {
  EffectRows EndEffects;
  SkillRows EndSkills;
};

struct ResurrectEffectConfig : BattleEffectConfig {};

struct AudioEffectConfig : BattleEffectConfig {
  std::int64_t AudioId = 0;
  float AudioDelayTime = 0;
};

struct CameraShakeEffectConfig : BattleEffectConfig {
  IVaryingNumber AmplitudeX, AmplitudeY;
  std::int32_t ShakeInterval = 0;
};

// Filled by code: sheets store only BattleEffectConfig's columns.
struct EdgeColorConfig : BattleEffectConfig {
  Text HexColor;
  IVaryingNumber Lighting, BacklightPower, BacklightRange, Emission;

  std::string_view GetEffectType() const override { return "BattleSystem::EdgeColorEffect"; }
};

}  // namespace BattleSystem
