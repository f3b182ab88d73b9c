#include "desktop/stop_signals.h"

#include <gtest/gtest.h>

#include <csignal>
#include <cstdlib>
#include <iostream>

#include "platform/gpu/screen.h"
#include "platform/script/scripts.h"
#include "platform/script/time_limit.h"

using namespace platform;

namespace {

int LoopUntilStopped() try {
  HearStopSignals();
  const Screen screen(64, 64, false);  // with it SDL starts, which has handlers of its own
  OpenScripts();
  SetScriptSeconds(6);
  std::raise(SIGTERM);
  RunScript("while true do end", "Endless.lua");
  return 1;
} catch (const ScriptError& error) {
  std::cerr << error.what();
  return IsToldToStop() ? 0 : 1;
}

TEST(StopSignals, EndAScriptThatLoops) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");  // in a new process, since what is told to stop stays so
  EXPECT_EXIT(std::_Exit(LoopUntilStopped()), testing::ExitedWithCode(0),
              "Endless.lua:1: the call has used 2 seconds");
}

}  // namespace
