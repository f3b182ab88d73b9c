/*
 * Steps the shared timer manager through simulated seconds and compares which callbacks ran in
 * each. Timers added later run first within an update. The last test uses a real clock and never
 * calls Update, so the manager has to fire by itself.
 */
#include "core/dormant/timer.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>

namespace TolvekCore {
namespace {

// The fixture is itself the clock, and scaled time runs at half the speed of unscaled time.
class Timers : public testing::Test, public IGetTime {
 protected:
  Timers() { TimerManager::Init(this); }
  ~Timers() override {
    // Timers hold callbacks that point into this fixture, so they must go before it does.
    TimerManager::Dispose();
    TimerManager::Init(nullptr);
  }
  float GetTime() override { return now / 2; }
  float GetUnscaledTime() override { return now; }
  CallBack<> Call(char name) {
    return [this, name] { called += name; };
  }
  std::string Run(int seconds) {  // returns the calls, with a '.' after each second
    called.clear();
    for (; seconds--; called += '.') {
      ++now;
      TimerManager::Update();
    }
    return called;
  }

  float now = 0;
  std::string called;
};

TEST_F(Timers, OnceRepeatedAndScaled) {
  TimerManager::AddTimer(2, Call('a'), true, true, 0);
  TimerManager::AddTimer(2, Call('b'), false, true, 0);
  TimerManager::AddTimer(2, Call('c'), true, false, 0);
  TimerManager::AddTimer(0, Call('d'), false, true, 0);
  // d fires in every update and b every two seconds. c counts scaled time, so its two seconds take
  // four.
  EXPECT_EQ(Run(6), "d.dba.d.dcb.d.db.");
}

TEST_F(Timers, PausedWhileItsPredicateSaysNo) {
  TimerManager::AddTimer(2, Call('a'), [this] { return now <= 1 || now > 4; }, true, true, 0);
  // One second counts before the pause, and the second one is complete at 5.
  EXPECT_EQ(Run(6), "....a..") << "the three seconds of standing still don't count";
}

TEST_F(Timers, ChangedByTheirCallbacks) {
  // Kept in a variable because RemoveTimer finds timers by their callback, and here both go with
  // one call.
  const CallBack<> twice = Call('x');
  TimerManager::AddTimer(1, twice, false, true, 0);
  TimerManager::AddTimer(2, twice, false, true, 0);
  TimerManager::AddTimer(
      2,
      [&] {
        called += 'r';
        TimerManager::RemoveTimer(twice);
        TimerManager::AddTimer(0, Call('n'), true, true, 0);
      },
      true, true, 0);
  EXPECT_EQ(Run(4), "x.r.n..") << "removed at once, all of them; what is added waits";
}

TEST_F(Timers, StillDueAfterAnException) {
  TimerManager::AddTimer(1, Call('a'), true, true, 0);
  TimerManager::AddTimer(
      1,
      [&] {
        if (now < 2) throw std::runtime_error("not yet");
        called += 'b';
      },
      true, true, 0);
  EXPECT_THROW(Run(1), std::runtime_error);
  // The throwing timer ran first, so both were still waiting. Neither is lost, and they fire in
  // the next update.
  EXPECT_EQ(Run(2), "ba..");
}

TEST(WallClockTimers, RunByThemselves) {
  static SystemGetTime clock;
  std::atomic<int> fired = 0;
  TimerManager::Init(&clock);
  TimerManager::AddTimer(0.002f, [&] { ++fired; }, false, false, 0);
  for (int i = 0; i < 1000 && fired < 3; ++i) std::this_thread::sleep_for(std::chrono::milliseconds(10));
  // Must come before `fired` goes out of scope, as the callback refers to it.
  TimerManager::Dispose();
  TimerManager::Init(nullptr);
  EXPECT_GE(fired, 3);
}

}  // namespace
}  // namespace TolvekCore
