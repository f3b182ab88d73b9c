/*
 * Keeps a list of timers and runs their callbacks when they are due. Init sets the time source,
 * AddTimer starts a timer against it, and Update checks the list. One recursive mutex guards the
 * list and the source, and it stays locked while callbacks run, so other threads wait for them.
 * With SystemGetTime a detached thread drives Update.
 */
#include "core/dormant/timer.h"

#include <chrono>
#include <memory>
#include <mutex>
#include <thread>

#include "base/log.h"
#include "core/qn_list.h"

namespace TolvekCore {

Timer::Timer(CallBack<> call, float delay, bool once, bool ignoreScale, std::int32_t customParam,
             CallbackBool<> canUpdateChecker)
    : _call(std::move(call)),
      _canUpdateChecker(std::move(canUpdateChecker)),
      _delay(delay),
      _once(once),
      _ignoreScale(ignoreScale),
      _customParam(customParam) {}

void Timer::Reset(IGetTime& getTime) {
  _preTime = Now(getTime);
  _endTime = _preTime + _delay;
}

bool Timer::IsReset(IGetTime& getTime) {
  const float now = Now(getTime);
  // While paused, the due time moves along with the clock: last checked at 2 and due at 5, a check
  // at 3 moves it to 6, so 3 seconds remain.
  if (_canUpdateChecker && !_canUpdateChecker()) _endTime += now - _preTime;
  _preTime = now;
  return _endTime <= now;
}

namespace {

struct Timers {
  std::recursive_mutex mutex;  // callbacks add and remove timers
  QNList<std::shared_ptr<Timer>> _timerList;
  IGetTime* _getTime = nullptr;
  bool hasThread = false;

  IGetTime& Source() const {
    if (!_getTime) throw platform::NullReference("null reference: time source of the timers");
    return *_getTime;
  }
};
Timers& All() {
  static auto* timers = new Timers;  // the thread runs to the very end of the program
  return *timers;
}

void RunWallClock() {
  for (;;) {
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
    std::lock_guard lock(All().mutex);
    // The source may have been replaced since the thread began; with another one, or null, the
    // thread only idles. Update locks the mutex a second time, which the recursive mutex allows.
    if (dynamic_cast<SystemGetTime*>(All()._getTime)) platform::Guarded(TimerManager::Update, "timer");
  }
}

}  // namespace

void TimerManager::Init(IGetTime* getTime) {
  Timers& all = All();
  std::lock_guard lock(all.mutex);
  all._getTime = getTime;
  // The flag is set only for a SystemGetTime and stays set, so a later Init starts no second
  // thread.
  if (dynamic_cast<SystemGetTime*>(getTime) && !std::exchange(all.hasThread, true))
    std::thread(RunWallClock).detach();
}

void TimerManager::AddTimer(float delay, CallBack<> call, CallbackBool<> canUpdateChecker, bool once,
                            bool ignoreScale, std::int32_t customParam) {
  Timers& all = All();
  std::lock_guard lock(all.mutex);
  const auto timer = std::make_shared<Timer>(std::move(call), delay, once, ignoreScale, customParam,
                                             std::move(canUpdateChecker));
  // Throws without a source, before the timer enters the list.
  timer->Reset(all.Source());
  all._timerList.Add(timer);
}
void TimerManager::AddTimer(float delay, CallBack<> call, bool once, bool ignoreScale,
                            std::int32_t customParam) {
  AddTimer(delay, std::move(call), nullptr, once, ignoreScale, customParam);
}

// Empties the slots instead of removing them, so the indexes of an Update that is running this
// callback stay right. A later pass of Update drops them.
void TimerManager::RemoveTimer(const CallBack<>& call) {
  Timers& all = All();
  std::lock_guard lock(all.mutex);
  for (int i = all._timerList.Size() - 1; i >= 0; --i)
    if (all._timerList[i] && all._timerList[i]->Call() == call) all._timerList[i] = nullptr;
}

void TimerManager::Dispose() {
  std::lock_guard lock(All().mutex);
  while (All()._timerList.Size() > 0) All()._timerList.Pop();
}

void TimerManager::Update() {
  Timers& all = All();
  std::lock_guard lock(all.mutex);
  // Going backwards, removing a slot does not move those still to be checked, and timers added by
  // callbacks land behind the current index.
  for (int i = all._timerList.Size() - 1; i >= 0; --i) {
    const std::shared_ptr<Timer> timer = all._timerList[i];  // kept, should its callback remove it
    if (!timer) {
      all._timerList.RemoveAt(i);
      continue;
    }
    if (!timer->IsReset(all.Source())) continue;
    if (timer->Call()) timer->Call()();
    // The callback removed its own timer, which must not be started again.
    if (all._timerList[i] != timer) continue;
    if (timer->Once())
      all._timerList[i] = nullptr;
    else
      timer->Reset(all.Source());
  }
}

}  // namespace TolvekCore
