// Calls on the battle's timer that can be called off together. A member of the object that waits for them:
// its end calls them off too, so they may hold a plain `this`.
#pragma once

#include "battleview/runtime/timer.h"
#include "battleview/scene/wish.h"

namespace BattleNew::Views::Units {

class DelayedCalls {
 public:
  template <class F>
  void After(Timer& timer, float seconds, F call) {  // at once unless `seconds` is above 0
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
