// Effects that put others on their unit later, by the battle's clock.
#pragma once

#include "battle/effects/effect.h"

namespace BattleSystem {

// When it ends, unless it was dispersed. Made without a row, it only carries a status for its time.
class DelayEffect : public BattleEffect {
 public:
  EffectRows Effects;

  void SetData(const BattleEffectConfig& config, const LevelVaryingExtension& ex, ZRBattle& battle) override;
  bool NeedShortDuration() const override { return true; }
  void OnEffectEnd(BattleRole& target) override;
};

}  // namespace BattleSystem
