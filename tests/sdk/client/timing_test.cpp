#include <gtest/gtest.h>

#include <cmath>

#include "base/error_of.h"
#include "platform/scene/time.h"
#include "sdk/client/schedulers.h"
#include "sdk/client/timer_manager.h"
#include "support/caught_log.h"
#include "support/sdk_world.h"

using namespace platform;
using namespace VandSpace;

namespace {

class Timing : public testing::Test, public SdkWorld {
 protected:
  Action Note(std::string name) {  // with the second in which it runs
    return [this, name] { ran += name + std::to_string(std::lround(Time::Real())) + " "; };
  }
  std::string Ran() { return std::exchange(ran, {}); }
  VandTimmer::Entity Add(Action action, bool loop, int times, int delay, int interval, bool real = false) {
    auto timer = std::make_shared<VandTimmer::TimmerEntity>(action, loop, times, delay, interval, real);
    VandTimmer::Instance()->AddTimmer(timer);
    return timer;
  }

  CaughtLog log;
  std::string ran;
};

TEST_F(Timing, SerialActionsRunAnIntervalApartWhateverTheyDo) {
  Time::SetScale(0);
  SerialExecute serial(3);
  serial.Execute([&] { serial.Execute(Note("a")); });
  serial.Execute([] { throw std::runtime_error("oops"); });
  serial.Execute(Note("b"));
  CloseScene(LoadedScenes().back());  // as a restart does
  OpenScene("next");
  RunFor(13);
  serial.Execute(Note("c"));
  EXPECT_EQ(Ran(), "a3 b9 c13 ");

  serial.Execute(Note("x"));
  serial.Execute(Note("y"));
  EXPECT_EQ(serial.Cancel(), 2);
  serial.Execute(Note("d"));
  serial.Execute([&] {
    serial.Cancel();
    serial.Execute(Note("e"));
    serial.Execute(Note("f"));
  });
  auto gone = std::make_unique<SerialExecute>(1);
  gone->Execute({});
  gone->Execute([&] { gone = nullptr; });
  gone->Execute(Note("z"));
  RunFor(10);
  EXPECT_EQ(Ran(), "d13 e16 f19 ");
}

TEST_F(Timing, BurstsCollapse) {
  Debounce last(false), other(false), first(true);
  last.Execute(Note("a"), 0);
  last.Execute([&] { last.Execute(Note("b"), 0); }, 0);
  other.Execute(Note("o"), 0);
  first.Execute(Note("f"), 1);
  EXPECT_EQ(Ran(), "f0 ");
  RunFor(2);
  for (const char* name : {"g", "h", "i"}) first.Execute(Note(name), 1);
  RunFor(2);
  EXPECT_EQ(Ran(), "o0 b0 g2 i3 ");

  Throttle throttle(1);
  for (const double pause : {.6, .6, 1.8, 0.}) {
    throttle.Execute(Note("t"));
    RunFor(pause);
  }
  EXPECT_EQ(Ran(), "t4 t7 ");
}

TEST_F(Timing, TimersCountTheirFiringsOnTheirOwnClock) {
  EXPECT_THROW(Add(Note("early"), false, 1, 0, 0), std::logic_error);
  VandTimmer::Instance()->StartTimmer();
  EXPECT_EQ(ErrorOf([&] { Add({}, false, 1, 0, 0); }), "定时器回调不能为null");
  EXPECT_EQ(ErrorOf([&] { Add(Note("never"), true, 0, 0, 0); }), "循环次数不合法，当前传入的循环次数为：0");

  Add([] { throw std::runtime_error("oops"); }, true, 2, 0, 1);
  Add(Note("once"), false, 1, 5, 9);
  Add(Note("thrice"), true, 3, 1, 3);
  Add([&] { Add(Note("added"), false, 1, 1, 0); }, false, 1, 1, 0);
  VandTimmer::Instance()->RemoveTimmer(Add(Note("removed"), false, 1, 0, 0));
  RunFor(20);
  EXPECT_EQ(Ran(), "added2 thrice4 once5 thrice7 thrice10 ");
  EXPECT_EQ(log.Text(), "oops\noops\n");

  Time::SetScale(.5f);
  Add(Note("game"), true, -1, 0, 2);
  Add(Note("real"), true, -1, 0, 3, true);
  RunFor(10);
  EXPECT_EQ(Ran(), "real23 game24 real26 game28 real29 ");
  Time::SetScale(0);
  RunFor(6);
  EXPECT_EQ(Ran(), "real32 real35 ");
}

}  // namespace
