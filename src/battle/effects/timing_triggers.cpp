#include "battle/effects/timing_triggers.h"

#include "battle/config/check_effects.h"
#include "battle/sim/role.h"

namespace BattleSystem {

void DelayEffect::SetData(const BattleEffectConfig& config, const LevelVaryingExtension& ex,
                          ZRBattle& battle) {
  BattleEffect::SetData(config, ex, battle);
  Effects = static_cast<const DelayEffectConfig&>(config).DelayEffects;
}

void DelayEffect::OnEffectEnd(BattleRole& target) {
  BattleEffect::OnEffectEnd(target);
  if (Disperse) return;
  for (const BattleEffectConfig* row : Effects) target.SpawnEffect(row, LvExtension, *Caster, ProcessData);
}

DESCRIBE(DelayEffect, BattleEffect) {}

BATTLE_EFFECT(DelayEffect, DelayEffectConfig);

}  // namespace BattleSystem
