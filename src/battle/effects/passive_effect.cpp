#include "battle/effects/passive_effect.h"

#include "base/methods.h"
#include "battle/sim/units/role.h"
#include "battle/sim/zr_battle.h"

namespace BattleSystem {

void PassiveEffect::OnEffectStart(BattleRole& target) {
  BattleEffect::OnEffectStart(target);
  hitCount = cumulativeCount = 0;
  endResponseFrame = 0;
}

bool PassiveEffect::SwitchPassive(bool isEnable) {
  Enable = isEnable;
  return true;
}

bool PassiveEffect::CheckResult(BattleRole& target) {
  if (!Enable || !target.Enable()) return false;
  if (MaxHitCount == 0) return true;
  if (hitCount >= MaxHitCount) {
    OnEffectEnd(target);
    return false;
  }
  ++hitCount;
  return true;
}

void PassiveEffect::CheckMaxEnd(BattleRole& target) {
  if (MaxHitCount != 0 && hitCount >= MaxHitCount) OnEffectEnd(target);
}

bool PassiveEffect::CheckTimerAndCount(const BattleRole& target) {
  if (triggerCounter < 2) return true;
  const double frame = target.Battle->Frame;
  if (responseFrame != 0 && endResponseFrame != 0 && endResponseFrame < frame) cumulativeCount = 0;
  if (++cumulativeCount < triggerCounter) {
    endResponseFrame = frame + responseFrame;
    return false;
  }
  endResponseFrame = 0;
  cumulativeCount = 0;
  return true;
}

DESCRIBE(PassiveEffect, BattleEffect) { READ_ONLY_LOCALS(Enable, MaxHitCount); }

}  // namespace BattleSystem
