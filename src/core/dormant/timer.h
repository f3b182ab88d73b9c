// Delayed and repeating callbacks. Their owner provides a time source and calls Update. With SystemGetTime as
// the source, a thread calls Update a thousand times a second and runs the callbacks: then pass functions
// that no other thread holds.
#pragma once

#include <cstdint>

#include "core/callback.h"
#include "core/time_kit.h"

namespace TolvekCore {

class IGetTime {  // in seconds
 public:
  virtual ~IGetTime() = default;
  virtual float GetTime() = 0;
  virtual float GetUnscaledTime() = 0;
};

class SystemGetTime : public IGetTime {  // the wall clock since its own making
 public:
  float GetTime() override { return float(double(TimeKit::CurrentTimeMillis() - _startTime) / 1000); }
  float GetUnscaledTime() override { return GetTime(); }

 private:
  const std::int64_t _startTime = TimeKit::CurrentTimeMillis();
};

class Timer {
 public:
  // The timer stands still while `canUpdateChecker` returns false.
  Timer(CallBack<> call, float delay, bool once, bool ignoreScale, std::int32_t customParam,
        CallbackBool<> canUpdateChecker = {});

  const CallBack<>& Call() const { return _call; }
  float Delay() const { return _delay; }
  bool Once() const { return _once; }
  bool IgnoreScale() const { return _ignoreScale; }
  std::int32_t customParam() const { return _customParam; }

  void Reset(IGetTime& getTime);  // due after its delay from now
  bool IsReset(IGetTime& getTime);  // whether it is due

 private:
  float Now(IGetTime& getTime) const { return _ignoreScale ? getTime.GetUnscaledTime() : getTime.GetTime(); }

  CallBack<> _call;
  CallbackBool<> _canUpdateChecker;
  float _preTime = 0;  // time of the last Reset or IsReset
  float _delay;
  float _endTime = 0;
  bool _once;
  bool _ignoreScale;
  std::int32_t _customParam;
};

class TimerManager {
 public:
  // Call it before adding timers. The source must outlive its use; null removes it.
  static void Init(IGetTime* getTime);

  static void AddTimer(float delay, CallBack<> call, CallbackBool<> canUpdateChecker, bool once,
                       bool ignoreScale, std::int32_t customParam);
  static void AddTimer(float delay, CallBack<> call, bool once, bool ignoreScale, std::int32_t customParam);
  static void RemoveTimer(const CallBack<>& call);  // every timer with this callback
  static void Dispose();

  // Callbacks may add and remove timers; new ones wait for the next update. An exception of a callback ends
  // the update: its timer is still due, and timers not yet checked wait.
  static void Update();
};

}  // namespace TolvekCore
