// Waits that can be kept and shared, by the names that the game uses; any number of routines may wait for
// one.
//   co_await Yielders::GetWaitForSeconds(.5f);
// They are for scripts above all: in C++, NextFrame() and its like are plain values, and cost nothing.
#pragma once

#include "platform/scene/routine.h"

namespace platform {

struct SharedWait : SharedObject {
  Moment moment = Moment::Frame;
  float seconds = 0;  // of game time, from when a routine begins to wait
};
inline Wait operator co_await(const Shared<SharedWait>& wait) {
  return wait->moment == Moment::Frame ? Seconds(wait->seconds) : Wait{wait->moment};
}

}  // namespace platform

struct Yielders {
  using Yielder = platform::Shared<platform::SharedWait>;

  static inline bool Enabled = true;  // false: every call makes a new one
  static inline int _internalCounter = 0;  // how often a Yielder was requested

  static Yielder EndOfFrame();
  static Yielder FixedUpdate();
  static Yielder GetWaitForSeconds(float seconds);  // the same one for times that differ by 0.00001 at most
  static void ClearWaitForSeconds();
};
