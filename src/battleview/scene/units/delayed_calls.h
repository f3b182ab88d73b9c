// Calls on the battle's timer that can all be called off at once, as a member of whoever waits for them. They
// end with it too, so they may hold a plain `this`.
#pragma once

#include "battleview/runtime/timer.h"

namespace BattleNew::Views::Units {

class DelayedCalls {
 public:
  DelayedCalls() = default;
  DelayedCalls(const DelayedCalls&) = delete;
  DelayedCalls& operator=(const DelayedCalls&) = delete;
  ~DelayedCalls() { CallOff(); }

  template <class F>
  void After(Timer& timer, float seconds, F call) {  // at once unless the time is above 0
    if (!(seconds > 0)) return call();
    if (!wish_) wish_ = new platform::Counted;
    timer.Delay(seconds, [wish = wish_, call] {
      if (!wish->released) call();
    });
  }
  void CallOff() {
    if (wish_) std::exchange(wish_, nullptr)->released = true;
  }

 private:
  platform::Kept<platform::Counted> wish_;  // shared with the waiting calls
};

}  // namespace BattleNew::Views::Units
