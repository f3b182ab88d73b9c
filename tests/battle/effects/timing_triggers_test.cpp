#include <gtest/gtest.h>

#include "battle/arena.h"

using namespace BattleSystem;

namespace {

TEST(DelayEffect, KeepsAShortTimeAndFiresUnlessDispersed) {
  Arena arena({{"DelayEffectConfig", R"({"id": 7, "Duration": 0.5, "DelayEffects": [1]})"}});
  arena.Start();
  arena.Give(arena.D(), 7, arena.A());
  arena.Give(arena.A(), 7, arena.D());
  arena.Step();
  arena.A().ClearEffect(7);
  EXPECT_EQ(arena.StepUntil([&] { return arena.D().Get(ERoleProperty::Hp) < 1000; }, 60),
            17);  // queued in the 16th
  EXPECT_EQ(arena.A().Get(ERoleProperty::Hp), 1000);
}

}  // namespace
