#include "platform/scene/routine.h"

#include <gtest/gtest.h>

#include "platform/scene/app.h"
#include "platform/scene/scene.h"
#include "platform/scene/yielders.h"
#include "platform/script/scripts.h"
#include "support/caught_log.h"

namespace {

struct RoutineHost : platform::Component {};
DESCRIBE(RoutineHost, platform::Component) {}

class ScriptRoutines : public testing::Test {
 protected:
  ScriptRoutines() {
    platform::OpenScripts();
    platform::RunScript("host = CS.platform.SceneObject.Create('host'):AddComponent('RoutineHost')");
  }
  ~ScriptRoutines() override { platform::CloseScripts(); }

  platform::App app;
};

TEST_F(ScriptRoutines, WaitUntilTheyEndOrAreStopped) {
  platform::RunScript(R"(
    local Yielders = CS.Yielders
    steps = ""
    function start(name, wait)
      return host:StartRoutine(coroutine.wrap(function()
        for i = 1, 3 do
          steps = steps .. name .. i .. " "
          coroutine.yield(wait)
        end
      end))
    end
    frames = start("f", Yielders.EndOfFrame)
    slow = start("s", Yielders.GetWaitForSeconds(.25)))");
  app.Step(.1);
  platform::RunScript("assert(steps == 'f1 s1 f2 ', steps) host:StopRoutine(frames) assert(frames == none)");
  for (int i = 0; i < 10; ++i) app.Step(.1);
  platform::RunScript("assert(steps == 'f1 s1 f2 s2 s3 ', steps) assert(slow == none)");
}

TEST_F(ScriptRoutines, ThatYieldNothingWaitAFrame) {
  const CaughtLog log;
  platform::RunScript(R"(
    steps = ""
    local function walk()
      for i = 1, 3 do
        steps = steps .. i
        coroutine.yield()
      end
    end
    wrapped = host:StartRoutine(coroutine.wrap(walk))
    plain = host:StartRoutine(function() steps = steps .. "p" end)
    host:StartRoutine(coroutine.wrap(function() return CS.Yielders.EndOfFrame end))
    assert(wrapped and not plain))");
  const char* const expected[] = {"1p2", "1p23", "1p23", "1p23"};
  for (const char* steps : expected) {
    app.Step(.1);
    platform::RunScript("assert(steps == '" + std::string(steps) + "', steps)");
  }
  platform::RunScript("assert(wrapped == none)");
  EXPECT_EQ(log.Text(), "");
}

TEST_F(ScriptRoutines, ThatGiveNoWaitAreToldTheirPlace) {
  const CaughtLog log;
  platform::RunScript(R"(
    host:StartRoutine(coroutine.wrap(function()
      coroutine.yield(1)
    end))
    host:StartRoutine(coroutine.wrap(function() return 2 end))
    host:StartRoutine(function() return 3 end))",
                      "Town.lua");
  EXPECT_EQ(
      log.Text(),
      "host:RoutineHost: what is yielded at Town.lua:3: platform.SharedWait expected, got 1\n"
      "host:RoutineHost: the result of the function at Town.lua:5: platform.SharedWait expected, got 2\n"
      "host:RoutineHost: the result of the function at Town.lua:6: platform.SharedWait expected, got 3\n");
}

TEST_F(ScriptRoutines, ShareTheirWaits) {
  platform::RunScript(R"(
    local Yielders = CS.Yielders
    local half, asked = Yielders.GetWaitForSeconds(.5), Yielders._internalCounter
    assert(half == Yielders.GetWaitForSeconds(.500001) and half ~= Yielders.GetWaitForSeconds(.6))
    assert(Yielders.EndOfFrame == Yielders.EndOfFrame and Yielders.EndOfFrame ~= Yielders.FixedUpdate)
    assert(Yielders._internalCounter == asked + 6)
    Yielders.ClearWaitForSeconds()
    assert(half ~= Yielders.GetWaitForSeconds(.5))
    Yielders.Enabled = false
    assert(Yielders.EndOfFrame ~= Yielders.EndOfFrame)
    Yielders.Enabled = true)");
}

}  // namespace
