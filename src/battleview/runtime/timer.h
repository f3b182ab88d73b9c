// The delayed and repeated callbacks of one shown battle, by id. They run on the battle manager's steps, so
// on scaled time, and stand still while it is paused. Those due in one tick fire in the order of their ids;
// one made during a tick waits for the next. What a callback throws is logged. A warm timer allocates nothing
// for a callback that is a method: `Delay(2, {this, &Army::Hide})`.
#pragma once

#include <vector>

#include "base/any.h"
#include "battleview/runtime/forward.h"

namespace BattleNew {

class Timer : public platform::SharedObject {
 public:
  using DataAction = platform::Delegate<void(const platform::Any& userData)>;

  explicit Timer(platform::Ref<BattleManager> owner) : battleManager(owner) {}
  void Initalize();
  void Release();  // what is pending never fires

  // An id is never 0. With `ignoreScale` a timer is stepped each frame and its id is negative; without, each
  // fixed step. A time that is not above 0, and a null action, throw std::invalid_argument.
  int Delay(float second, Action action);
  int Delay(float second, bool ignoreScale, Action action);
  int Delay(float second, platform::Any userData, DataAction action);
  int Delay(float second, bool ignoreScale, platform::Any userData, DataAction action);
  // `repeateTimes` below 1: until cancelled. At most once a tick, and time beyond the interval is dropped.
  int Repeate(float interval, int repeateTimes, Action action);
  int Repeate(float interval, int repeateTimes, bool ignoreScale, Action action);
  int Repeate(float interval, int repeateTimes, platform::Any userData, DataAction action);
  int Repeate(float interval, int repeateTimes, bool ignoreScale, platform::Any userData, DataAction action);

  // An unknown id is harmless.
  bool Cancel(int id);
  void Pause(int id);
  void Resume(int id);

 private:
  friend void Describe(platform::Describer<Timer>);
  // What every tick reads.
  struct Clock {
    float temTime = 0, interval = 0;
    std::int32_t id = 0;
    bool cancelFlag = false, isPause = false, finished = false;
    bool sitsOut = false;  // it was paused when this tick began
  };
  // What is needed only to fire.
  struct Call {
    Action Callback;
    DataAction Callback2;
    platform::Any userData;
    int RepeateTimes = 1;  // left; below 1: for ever
  };
  // Parallel, in the order of their ids.
  struct Timers {
    std::vector<Clock> clocks;
    std::vector<Call> calls;
    bool ticking = false;
  };

  int Add(float time, const char* timeName, bool ignoreScale, Call call);
  Clock* Find(int id);
  void Update();
  void FixedUpdate();
  void Tick(Timers& timers);
  static void Fire(Timers& timers, std::size_t index);
  static void Sweep(Timers& timers);

  platform::Ref<BattleManager> battleManager;
  std::int32_t cacheId = 1;
  Timers updateTimerMap;  // for the fixed steps
  Timers fixedUpdateTimerMap;  // for the frames
};

}  // namespace BattleNew
