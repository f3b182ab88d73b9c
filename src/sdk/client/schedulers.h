// Three ways to space calls out, on real time, whatever the game's time scale. Their timers outlive scene
// loads and restarts, and end with their scheduler. An action may call its scheduler again, and may throw.
// Main thread only.
#pragma once

#include <deque>

#include "base/delegate.h"
#include "platform/scene/routine.h"

namespace VandSpace {

using Action = platform::Delegate<void()>;

// Runs every action, at least an interval apart; the first at once.
class SerialExecute : public platform::Object {
 public:
  explicit SerialExecute(float interval) : _interval(interval) {}
  void Execute(Action action);
  int Cancel();  // how many were dropped

 private:
  platform::Routine Tick();
  void RunOldest();

  float _interval;
  std::deque<Action> _tasks;
  platform::Ref<platform::Running> _timer;
};

// Runs the last call of a burst, `delay` seconds after it and not before the next frame; with `executeFirst`
// also the first, at once.
class Debounce : public platform::Object {
 public:
  explicit Debounce(bool executeFirst) : _executeFirst(executeFirst) {}
  void Execute(Action action, float delay);

 private:
  platform::Routine EndBurst(Action action, float delay);

  bool _executeFirst;
  platform::Ref<platform::Running> _timer;  // there while a burst lasts
};

// Drops a call that follows the previous one, run or dropped, within `delay`.
class Throttle {
 public:
  explicit Throttle(float delay) : _delay(delay) {}
  void Execute(const Action& action);

 private:
  float _delay;
  double _last = 0;
};

}  // namespace VandSpace
