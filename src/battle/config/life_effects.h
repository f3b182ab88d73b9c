// Effects on a unit's life, and those that are only seen or heard.
#pragma once

#include "battle/config/effects.h"

namespace BattleSystem {

// On a summoned unit: it lives as long as the effect lasts.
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

// Made by code: only what all effects have is stored.
struct EdgeColorConfig : BattleEffectConfig {
  Text HexColor;
  IVaryingNumber Lighting, BacklightPower, BacklightRange, Emission;

  std::string_view GetEffectType() const override { return "BattleSystem::EdgeColorEffect"; }
};

}  // namespace BattleSystem
