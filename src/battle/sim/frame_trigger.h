// Runs actions some frames later. It is updated after the scene, so what a unit asks for with a delay of 1
// runs later in the same frame. With a delay below 1 the action never runs.
//   battle.Trigger.WaitForTime(0.5, [&role] { role.SetEnable(false); });
#pragma once

#include "battle/sim/define.h"
#include "core/math.h"

namespace BattleSystem {

class DelayFrameEventTrigger {
 public:
  explicit DelayFrameEventTrigger(Region& region) : region_(region) {}

  template <class Action>
  void WaitForTrigger(std::int32_t delayFrame, Action action) {
    if (delayFrame < 1) return;
    m_events.push_back({std::int64_t(m_currentFrame) + delayFrame, region_.New<Action>(std::move(action)),
                        [](void* stored) { (*static_cast<Action*>(stored))(); }});
  }
  template <class Action>
  void WaitForTime(double time, Action action) {  // in whole frames, rounded down
    WaitForTrigger(TolvekCore::QNMath::ToInteger<std::int32_t>(time / BattleDefine::FRAME_DELTA),
                   std::move(action));
  }

  void Update();  // runs what is due, in the order asked

 private:
  struct actionInfo {
    std::int64_t dueFrame;
    void* action;
    void (*run)(void* action);
  };
  Region& region_;
  std::int32_t m_currentFrame = 0;
  List<actionInfo> m_events;
};

}  // namespace BattleSystem
