/*
 * Checks the battle's timers by the letters their callbacks write. Timers run on one of two paths,
 * the frame update or the fixed update, and Tick drives only the first; a test has to call
 * OnFixedUpdate itself. Time comes from the app, which Tick moves on before it updates the
 * manager.
 */
#include "battleview/runtime/timer.h"

#include <gtest/gtest.h>

#include "base/error_of.h"
#include "battleview/runtime/battle_manager.h"
#include "platform/scene/app.h"
#include "support/caught_log.h"

namespace {

using namespace BattleNew;
using platform::Make;

struct BattleTimer : testing::Test {
  CaughtLog log;
  platform::App app;
  const platform::Shared<BattleManager> manager = Make<BattleManager>();
  const platform::Shared<Timer> timer = Make<Timer>(manager);
  std::string heard;  // a letter for each firing, a dot after each tick

  BattleTimer() { timer->Initalize(); }
  Action Say(char letter) {
    return [this, letter] { heard += letter; };
  }
  std::string Tick(int times, double seconds = 0.1) {
    while (times--) {
      app.Step(seconds);
      if (manager->OnUpdate) manager->OnUpdate();
      heard += '.';
    }
    return std::exchange(heard, "");
  }
};

TEST_F(BattleTimer, HasTwoPathsThatItsIdsTellApart) {
  EXPECT_EQ(timer->Delay(0.01f, Say('f')), 1);
  // Both paths share one counter: this is the number 2 with the top bit set, -2147483648 + 2.
  EXPECT_EQ(timer->Delay(0.01f, true, Say('u')), -2147483646);
  EXPECT_EQ(Tick(2), "u..");
  manager->OnFixedUpdate();
  EXPECT_EQ(heard, "f");
  EXPECT_FALSE(timer->Cancel(1));

  // The message names the argument refused; second is checked before the empty action.
  EXPECT_EQ(ErrorOf([&] { timer->Delay(0, Action()); }), "second");
  EXPECT_EQ(ErrorOf([&] { timer->Repeate(-1, 1, Say('x')); }), "interval");
  EXPECT_EQ(ErrorOf([&] { timer->Repeate(1, 1, Action()); }), "action");
}

TEST_F(BattleTimer, RepeatsOnceATickAndDropsTheSurplus) {
  timer->Repeate(0.25f, 3, true, Say('a'));
  // The first firing is at 0.3 s, in the third tick. The next interval counts from there, not from
  // 0.25, so it ends at 0.55 and fires in the sixth tick; keeping the surplus would have fired in
  // the fifth.
  EXPECT_EQ(Tick(12), "..a...a...a....");
  const int id =
      timer->Repeate(0.01f, 0, true, 7, [&](const platform::Any& data) { heard += data.ToString(); });
  EXPECT_EQ(Tick(3), "7.7.7.");
  timer->Pause(id);
  EXPECT_EQ(Tick(1), ".");
  EXPECT_TRUE(timer->Cancel(id));
  EXPECT_EQ(Tick(1), ".");
  EXPECT_FALSE(timer->Cancel(id));
}

TEST_F(BattleTimer, LetsCallbacksChangeTheOthers) {
  int cancelled = 0, paused = 0, resumed = 0;
  // The ids are captured by reference, as those timers are created below. The hundred new timers
  // make the list grow while it is being walked, and the nested OnUpdate must fire nothing twice.
  timer->Delay(0.01f, true, [&] {
    for (int i = 0; i < 100; ++i) timer->Delay(9, true, Say('x'));
    timer->Delay(0.01f, true, Say('n'));
    timer->Cancel(cancelled);
    timer->Pause(paused);
    timer->Resume(resumed);
    manager->OnUpdate();
    throw std::runtime_error("broken");
  });
  cancelled = timer->Delay(0.01f, true, Say('c'));
  paused = timer->Delay(0.01f, true, Say('p'));
  timer->Pause(resumed = timer->Delay(0.01f, true, Say('r')));
  timer->Delay(0.01f, true, Say('l'));
  // c is cancelled and p paused before their turn, so the first tick has only l. What was resumed
  // or added during it, r and n, waits for the second, and the throw stops none of the others.
  EXPECT_EQ(Tick(3), "l.rn..");
  EXPECT_EQ(log.Count(platform::LogKind::Exception), 1);

  timer->Delay(0.01f, true, [&] { timer->Release(); });
  timer->Delay(0.01f, true, Say('x'));
  timer->Resume(paused);
  // p is older than the releasing timer and still fires; x comes after it and never does.
  EXPECT_EQ(Tick(2), "p..");
  EXPECT_FALSE(manager->OnUpdate || manager->OnFixedUpdate);
}

}  // namespace
