#include "sdk/client/schedulers.h"

#include "base/log.h"
#include "platform/scene/time.h"
#include "sdk/client/lasting_object.h"

using namespace platform;

namespace VandSpace {
namespace {

struct Timers : Component {};

Ref<Running> StartTimer(Routine timer) {
  static Ref<Timers> timers;
  return FindOrMake(timers, "(vandsdk_timers)")->StartRoutine(std::move(timer));
}

Routine RealSeconds(float seconds) {  // at least until the next frame
  const double due = Time::Real() + seconds;
  co_await NextFrame();
  co_await Until([due] { return Time::Real() >= due; });
}

}  // namespace

void SerialExecute::Execute(Action action) {
  _tasks.push_back(std::move(action));
  if (_timer) return;
  _timer = StartTimer(Tick());
  RunOldest();
}

Routine SerialExecute::Tick() {
  for (const float interval = _interval;;) {  // a copy: an action may end its scheduler
    co_await RealSeconds(interval);
    if (_tasks.empty()) co_return;
    Guarded([this] { RunOldest(); });
  }
}

void SerialExecute::RunOldest() {
  const Action action = std::move(_tasks.front());
  _tasks.pop_front();
  if (action) action();
}

int SerialExecute::Cancel() {
  Component::StopRoutine(std::exchange(_timer, {}));
  return int(std::exchange(_tasks, {}).size());
}

void Debounce::Execute(Action action, float delay) {
  const bool atOnce = _executeFirst && !_timer;
  Component::StopRoutine(_timer);
  _timer = StartTimer(EndBurst(atOnce ? Action() : action, delay));
  if (atOnce && action) action();
}

Routine Debounce::EndBurst(Action action, float delay) {
  co_await RealSeconds(delay);
  _timer = nullptr;
  if (action) action();
}

void Throttle::Execute(const Action& action) {
  const double previous = std::exchange(_last, Time::Real());
  if (_last - previous > _delay && action) action();
}

}  // namespace VandSpace
