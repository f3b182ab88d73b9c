// Calls on the battle's timer that can all be called off at once, as a member of whoever waits for them. They
// end with it too, so they may hold a plain `this`.
#pragma once

#include "battleview/runtime/timer.h"
#include "battleview/scene/wish.h"

namespace BattleNew::Views::Units {

class DelayedCalls {
 public:
  template <class F>
  void After(Timer& timer, float seconds, F call) {  // at once unless the time is above 0
    if (!(seconds > 0)) return call();
    timer.Delay(seconds, [wanted = wish_.Take(), call] {
      if (wanted) call();
    });
  }
  void CallOff() { wish_.CallOff(); }

 private:
  Wish wish_;
};

}  // namespace BattleNew::Views::Units
