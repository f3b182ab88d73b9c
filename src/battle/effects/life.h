// Effects that end a life or bound that of a summoned or revived unit, and those that are only seen or heard.
#pragma once

#include "battle/config/life_effects.h"
#include "battle/effects/effect.h"

namespace BattleSystem {

// When it ends, its unit dies: the unit's master gets the row's effects, the unit fires the row's skills, and
// the scene raises SummonDead (unit).
class SummonEffect : public EffectOf<SummonEffectConfig> {
 public:
  List<BattleSkill*> EndSkills;

  void ReadRow() override { MakeSkills(Row().EndSkills, EndSkills); }
  void OnEffectStart(BattleRole& target) override;
  void OnEffectEnd(BattleRole& target) override;
};

// Its unit lives as long as it lasts, and then dies without raising RoleDead.
class ResurrectEffect : public EffectOf<ResurrectEffectConfig> {
 public:
  void OnEffectStart(BattleRole& target) override;
  void OnEffectEnd(BattleRole& target) override;
};

// Its unit dies at once. No battle has one: BattleCreater makes none.
class DeathEffect : public Effect {
 public:
  DeathEffect() { EffectStatusMask = Bits(ERoleStatus::Death); }
  void SetData(const BattleEffectConfig&, const LevelVaryingExtension&, ZRBattle&) override {}
  void OnEffectStart(BattleRole& target) override;
};

// Raises AudioEffectStart on its unit, and is over.
class AudioEffect : public EffectOf<AudioEffectConfig> {
 public:
  std::int64_t AudioId = 0;
  float AudioDelayTime = 0;

  void ReadRow() override;
  void OnEffectStart(BattleRole& target) override;
};

class CameraShakeEffect : public EffectOf<CameraShakeEffectConfig> {
 public:
  QNVector2d Amplitude{1, 1};
  std::int32_t ShakeInterval = 0;

  void ReadRow() override;
};

// A rim light on its unit. A number that the row leaves at 0 keeps its default.
class EdgeColorEffect : public EffectOf<EdgeColorConfig> {
 public:
  platform::Text HexColor;
  float Lighting = 1, BacklightPower = 10, BacklightRange = 2, Emission = 0.7f;

  void ReadRow() override;
};

}  // namespace BattleSystem
