// The waits of routines by the names that the game uses: `co_await Yielders::EndOfFrame();`. They are plain
// values, so there is nothing to keep or to share.
#pragma once

#include "platform/scene/routine.h"

struct Yielders {
  static platform::Wait EndOfFrame() { return platform::FrameEnd(); }
  static platform::Wait FixedUpdate() { return platform::FixedStep(); }
  static platform::Wait GetWaitForSeconds(float seconds) { return platform::Seconds(seconds); }  // game time
};
