// The base of effects that sit on a unit and wait for something. A kind listens from its start to its end,
// and checks its limits before it fires:
//   if (!MayFire(unit)) return;
//   ...
//   CheckMaxEnd(unit);
#pragma once

#include "battle/effects/effect.h"
#include "core/math.h"

namespace BattleSystem {

class PassiveEffect : public BattleEffect {
 public:
  bool Enable = true;  // false while it is banned; it keeps its counts
  std::uint32_t MaxHitCount = 0;  // events it may react to, firing or not; 0: no limit
  std::uint32_t triggerCounter = 1;  // events for one firing
  double responseFrame = 0;  // frames after an event until the count is forgotten; 0: never

  void OnEffectStart(BattleRole& target) override;
  bool SwitchPassive(bool isEnable) override;

  bool CheckResult(BattleRole& target);  // counts an event; false if disabled, or at the limit, where it ends
  void CheckMaxEnd(BattleRole& target);  // ends it at its limit
  bool CheckTimerAndCount(const BattleRole& target);  // counts an event: whether there are enough now
  bool MayFire(BattleRole& target) { return CheckResult(target) && CheckTimerAndCount(target); }

 protected:
  template <class TRow>
  void ReadGates(const TRow& row) {
    MaxHitCount = row.MaxHitCount;
    triggerCounter = TolvekCore::QNMath::ToInteger<std::uint32_t>(Value(row.TriggerCounter));
    responseFrame = std::trunc(Value(row.ResponseTimer) / BattleDefine::FRAME_DELTA);
  }

  std::uint32_t hitCount = 0;

 private:
  std::uint32_t cumulativeCount = 0;
  double endResponseFrame = 0;  // 0: nothing is being counted
};

}  // namespace BattleSystem
