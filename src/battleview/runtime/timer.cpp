#include "battleview/runtime/timer.h"

#include <algorithm>
#include <limits>

#include "base/log.h"
#include "base/methods.h"
#include "battleview/runtime/battle_manager.h"
#include "platform/scene/time.h"
#include "platform/script/script_table.h"

namespace BattleNew {

using platform::Any;

void Timer::Initalize() {
  battleManager->OnUpdate += {this, &Timer::Update};
  battleManager->OnFixedUpdate += {this, &Timer::FixedUpdate};
}

void Timer::Release() {
  battleManager->OnUpdate -= {this, &Timer::Update};
  battleManager->OnFixedUpdate -= {this, &Timer::FixedUpdate};
  for (Timers* timers : {&updateTimerMap, &fixedUpdateTimerMap}) {
    for (Clock& clock : timers->clocks) clock.finished = true;
    if (!timers->ticking) Sweep(*timers);
  }
}

int Timer::Delay(float second, Action action) { return Delay(second, false, std::move(action)); }

int Timer::Delay(float second, bool ignoreScale, Action action) {
  return Add(second, "second", ignoreScale, {std::move(action), {}, {}, 1});
}

int Timer::Delay(float second, Any userData, DataAction action) {
  return Delay(second, false, std::move(userData), std::move(action));
}

int Timer::Delay(float second, bool ignoreScale, Any userData, DataAction action) {
  return Add(second, "second", ignoreScale, {{}, std::move(action), std::move(userData), 1});
}

int Timer::Repeate(float interval, int repeateTimes, Action action) {
  return Repeate(interval, repeateTimes, false, std::move(action));
}

int Timer::Repeate(float interval, int repeateTimes, bool ignoreScale, Action action) {
  return Add(interval, "interval", ignoreScale, {std::move(action), {}, {}, repeateTimes});
}

int Timer::Repeate(float interval, int repeateTimes, Any userData, DataAction action) {
  return Repeate(interval, repeateTimes, false, std::move(userData), std::move(action));
}

int Timer::Repeate(float interval, int repeateTimes, bool ignoreScale, Any userData, DataAction action) {
  return Add(interval, "interval", ignoreScale, {{}, std::move(action), std::move(userData), repeateTimes});
}

int Timer::Add(float time, const char* timeName, bool ignoreScale, Call call) {
  if (!(time > 0)) throw std::invalid_argument(timeName);
  if (!call.Callback && !call.Callback2) throw std::invalid_argument("action");
  const std::int32_t id = cacheId++ | (ignoreScale ? std::numeric_limits<std::int32_t>::min() : 0);
  Timers& timers = ignoreScale ? fixedUpdateTimerMap : updateTimerMap;
  timers.clocks.push_back({.interval = time, .id = id});
  timers.calls.push_back(std::move(call));
  return id;
}

Timer::Clock* Timer::Find(int id) {
  std::vector<Clock>& clocks = (id < 0 ? fixedUpdateTimerMap : updateTimerMap).clocks;
  const auto found = std::ranges::lower_bound(clocks, id, {}, &Clock::id);
  return found != clocks.end() && found->id == id && !found->finished ? &*found : nullptr;
}

bool Timer::Cancel(int id) {
  Clock* clock = Find(id);
  if (clock) clock->cancelFlag = true;
  return clock;
}

void Timer::Pause(int id) {
  if (Clock* clock = Find(id)) clock->isPause = true;
}

void Timer::Resume(int id) {
  if (Clock* clock = Find(id)) clock->isPause = false;
}

void Timer::Update() { Tick(fixedUpdateTimerMap); }
void Timer::FixedUpdate() { Tick(updateTimerMap); }

// Callbacks add timers, so no reference into the lists outlives one.
void Timer::Tick(Timers& timers) {
  if (timers.ticking) return;  // a callback has ended the battle, which steps once more
  const platform::Shared<Timer> kept(this);
  const float delta = platform::Time::Delta();
  timers.ticking = true;
  for (Clock& clock : timers.clocks) clock.sitsOut = clock.isPause;
  bool anyFinished = false;
  for (std::size_t i = 0, count = timers.clocks.size(); i < count; ++i) {
    Clock& clock = timers.clocks[i];
    if (clock.cancelFlag | clock.finished | clock.isPause | clock.sitsOut) [[unlikely]] {
      clock.finished |= clock.cancelFlag;
      anyFinished |= clock.finished;
    } else if ((clock.temTime += delta) >= clock.interval) [[unlikely]] {
      Fire(timers, i);
      anyFinished |= timers.clocks[i].finished;
    }
  }
  timers.ticking = false;
  if (anyFinished) Sweep(timers);
}

void Timer::Fire(Timers& timers, std::size_t index) {
  timers.clocks[index].temTime = 0;
  const Call call = timers.calls[index];
  platform::Guarded([&] {
    if (call.Callback) call.Callback();
    if (call.Callback2) call.Callback2(call.userData);
  });
  if (call.RepeateTimes > 0 && --timers.calls[index].RepeateTimes == 0) timers.clocks[index].finished = true;
}

void Timer::Sweep(Timers& timers) {
  std::size_t kept = 0;
  for (std::size_t i = 0; i < timers.clocks.size(); ++i) {
    if (timers.clocks[i].finished) continue;
    if (kept != i) {
      timers.clocks[kept] = timers.clocks[i];
      timers.calls[kept] = std::move(timers.calls[i]);
    }
    ++kept;
  }
  timers.clocks.resize(kept);
  timers.calls.resize(kept);
}

template <class... Arguments>
using Starting = int (Timer::*)(float, Arguments...);

// Among overloads a script's table doesn't match Any, so tables have their own.
template <class... Flag>
struct WithTable {
  using Table = platform::ScriptTable;
  static int Delay(Timer& timer, float second, Flag... ignoreScale, Table userData,
                   Timer::DataAction action) {
    return timer.Delay(second, ignoreScale..., Any(userData), std::move(action));
  }
  static int Repeate(Timer& timer, float interval, int times, Flag... ignoreScale, Table userData,
                     Timer::DataAction action) {
    return timer.Repeate(interval, times, ignoreScale..., Any(userData), std::move(action));
  }
};

// Of two forms that fit a script's arguments the later one is taken: a flag is never user data.
DESCRIBE(Timer, platform::SharedObject) {
  using DataAction = Timer::DataAction;
  CONSTRUCTORS((platform::Ref<BattleManager>));
  METHODS(Initalize, Release, Cancel, Pause, Resume);
  METHOD("Delay", &WithTable<>::Delay);
  METHOD("Delay", &WithTable<bool>::Delay);
  METHOD("Repeate", &WithTable<>::Repeate);
  METHOD("Repeate", &WithTable<bool>::Repeate);
  METHOD("Delay", Starting<Any, DataAction>(&Timer::Delay));
  METHOD("Delay", Starting<bool, Any, DataAction>(&Timer::Delay));
  METHOD("Delay", Starting<bool, Action>(&Timer::Delay));
  METHOD("Delay", Starting<Action>(&Timer::Delay));
  METHOD("Repeate", Starting<int, Any, DataAction>(&Timer::Repeate));
  METHOD("Repeate", Starting<int, bool, Any, DataAction>(&Timer::Repeate));
  METHOD("Repeate", Starting<int, bool, Action>(&Timer::Repeate));
  METHOD("Repeate", Starting<int, Action>(&Timer::Repeate));
}

}  // namespace BattleNew
