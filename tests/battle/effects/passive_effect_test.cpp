#include "battle/effects/passive_effect.h"

#include <gtest/gtest.h>

#include "battle/arena.h"

using namespace BattleSystem;

namespace {

PassiveEffect& GivePassive(Arena& arena) {
  auto* passive = arena.Build().New<PassiveEffect>();
  passive->Init(&arena.A(), nullptr);
  arena.A().AddEffects(passive);
  arena.A().EffectManager.Update();
  return *passive;
}

TEST(PassiveEffect, FiresUpToItsLimitAndOnlyWhileAllowed) {
  Arena arena;
  PassiveEffect& passive = GivePassive(arena);
  BattleRole& unit = arena.A();
  passive.MaxHitCount = 2;
  unit.EffectManager.SetPassiveEffectEnable(false);
  EXPECT_TRUE(passive.isBaning && !passive.CheckResult(unit));
  unit.EffectManager.SetPassiveEffectEnable(true);
  unit.SetEnable(false);
  EXPECT_FALSE(passive.CheckResult(unit));
  unit.SetEnable(true);

  EXPECT_TRUE(passive.CheckResult(unit));
  passive.CheckMaxEnd(unit);
  EXPECT_TRUE(passive.CheckResult(unit) && !passive.m_isEnd);
  EXPECT_TRUE(!passive.CheckResult(unit) && passive.m_isEnd);
}

TEST(PassiveEffect, CountsEventsWithinAWindowThatEachOfThemMoves) {
  const std::tuple<double, std::vector<int>, std::string> cases[] = {
      {30, {10, 20, 30, 31}, "..x."},
      {30, {10, 40, 70}, "..x"},
      {30, {10, 20, 60, 61, 62}, "....x"},
      {0, {1, 500, 900, 901, 902, 2000}, "..x..x"}};
  Arena arena;
  for (const auto& [window, frames, expected] : cases) {
    PassiveEffect& passive = GivePassive(arena);
    passive.triggerCounter = 3;
    passive.responseFrame = window;
    std::string fired;
    for (const int frame : frames) {
      arena.battle->Frame = frame;
      fired += passive.CheckTimerAndCount(arena.A()) ? 'x' : '.';
    }
    EXPECT_EQ(fired, expected);
  }
}

}  // namespace
