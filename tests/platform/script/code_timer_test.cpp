#include "platform/script/code_timer.h"

#include <gtest/gtest.h>

#include <chrono>
#include <cstdlib>
#include <thread>

#include "platform/script/scripts.h"
#include "support/caught_log.h"

namespace {

TEST(CodeTimer, KeepsAndLogsResults) {
  CaughtLog log;
  int runs = 0;
  CodeTimer::Time("", 3, [&] { ++runs; });
  EXPECT_EQ(runs, 0);
  CodeTimer::Time("sleep", 3, [&] {
    ++runs;
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  });
  EXPECT_EQ(runs, 3);
  const CodePerformance& result = CodeTimer::Results().at("sleep").at(0);
  EXPECT_GE(std::stoi(result.costTime), 3);
  EXPECT_EQ(log.Text(), "sleep耗时:" + result.costTime + "\n");
}

TEST(CodeTimer, CountsTheCollectionsOfLua) {
  const struct Scripts {
    Scripts() { platform::OpenScripts(); }
    ~Scripts() { platform::CloseScripts(); }
  } scripts;
  CaughtLog log;
  platform::RunScript(R"(
    local timer = CS.CodeTimer
    timer.Time("quiet", 1, function() end)
    timer.Time("collect", 3, function() collectgarbage() end)
    timer.Time("litter", 1, function()
      timer.Time("inner", 2, function() collectgarbage() end)
      for i = 1, 2000000 do local t = {} end
    end)
    local kept = timer.performanceInfoL
    assert(kept.quiet[0].GCTime == 0 and kept.quiet[0].costTime == "0", kept.quiet[0].GCTime)
    assert(kept.collect[0].GCTime == 3, kept.collect[0].GCTime)
    assert(kept.inner[0].GCTime == 2, kept.inner[0].GCTime)
    assert(kept.litter[0].GCTime > 2, kept.litter[0].GCTime))");
  const auto clear = [] {
    platform::RunScript(R"(
      CS.CodeTimer.Clear()
      CS.CodeTimer.Time("more", 1, function() end)
      assert(not next(CS.CodeTimer.performanceInfoL)))");
    std::_Exit(0);
  };
  EXPECT_EXIT(clear(), testing::ExitedWithCode(0), "");  // elsewhere: from then on nothing is kept
}

}  // namespace
