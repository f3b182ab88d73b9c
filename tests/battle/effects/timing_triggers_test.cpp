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
            17);  // queued in frame 16
  EXPECT_EQ(arena.A().Get(ERoleProperty::Hp), 1000);
}

// The updates in which effect 7 fires, counted from 0, and the one in which it ends, or -1.
struct Course {
  std::vector<int> fires;
  int end = -1;
  bool operator==(const Course&) const = default;
};
void PrintTo(const Course& course, std::ostream* out) {
  *out << testing::PrintToString(course.fires) << " end " << course.end;
}

Course CourseOf(const char* table, const std::string& columns, int seed = 1, int banFrom = -1,
                int banTo = -1) {
  Arena arena({{table, R"({"id": 7, )" + columns + "}"}, {"DelayEffectConfig", R"({"id": 8})"}});
  arena.Start().Random.setSeed(seed);
  Course course;
  int update = 0;
  BattleRole& unit = arena.D();
  unit.AddEvent(EAvatarEvent::EffectBeAdd, [&](EventArgs args) {
    if (args[1].As<Effect>()->ID == 8) course.fires.push_back(update);
  });
  for (const Effect* effect = arena.Give(unit, 7, unit); update < 100 && course.end < 0; ++update) {
    if (update == banFrom || update == banTo) unit.EffectManager.SetPassiveEffectEnable(update == banTo);
    arena.Step();
    if (effect->m_isEnd) course.end = update;
  }
  return course;
}

// Thirty frame times add up to a little less than a second.
TEST(TimingTriggers, TickByTheRunningSumOfTime) {
  const char *interval = "IntervalTriggerEffectConfig", *random = "RandomTriggerEffectConfig",
             *repeat = "RepeatTriggerEffectConfig";
  const std::tuple<const char*, std::string, Course> cases[] = {
      {interval, R"("Interval": 1, "Duration": 3)", {{0, 31, 60}, 90}},
      {interval, R"("Interval": 1, "Duration": 5, "MaxCount": 2)", {{0, 31}, 60}},
      {interval, R"("Interval": 1, "Duration": 0)", {{0, 31, 60, 91}, -1}},
      {interval, R"("Interval": 0.015, "MaxCount": 5)", {{0, 1, 1, 2, 2}, 3}},
      {random, R"("Interval": 1, "Duration": 0, "MinCount": 3, "MaxCount": 3)", {{0}, -1}},
      {random, R"("Interval": 1, "Duration": 3, "MinCount": 2, "MaxCount": 2)", {{0, 31}, 90}},
      {random, R"("MinCount": 3, "MaxCount": 3)", {{0, 0, 0}, 30}},
      {random, R"("MinCount": -1, "MaxCount": -1)", {{}, 30}},
      {repeat, R"("TriggerMaxCount": 4)", {{0, 0, 0, 0}, 30}},
      {repeat, R"("Interval": 1, "Duration": 3, "TriggerMaxCount": 2)", {{0, 31}, 90}},
  };
  for (const auto& [table, columns, course] : cases) {
    const char* fired = table == interval ? R"(, "IntervalEffects": [8])" : R"(, "WorkingEffects": [8])";
    EXPECT_EQ(CourseOf(table, columns + fired), course) << table << columns;
  }
  const std::string passive = R"("Interval": 1, "Duration": 2.5, "isPassive": true, "IntervalEffects": [8])";
  const Course free = CourseOf(interval, passive);
  EXPECT_EQ(CourseOf(interval, passive, 1, 10, 20), (Course{{0, 41, 70}, free.end + 10}));
}

TEST(TimingTriggers, FollowTheBattlesChance) {
  for (int seed = 1; seed < 6; ++seed) {
    TolvekCore::QNRandom dice;
    dice.setSeed(seed);
    EXPECT_EQ(std::ssize(CourseOf("RandomTriggerEffectConfig",
                                  R"("MinCount": 2, "MaxCount": 9, "WorkingEffects": [8])", seed)
                             .fires),
              dice.randomValue(2, 9));

    dice.setSeed(seed);
    int passes = 0;
    while (dice.randomValue(0, 100) <= 50) ++passes;
    const std::string coin = R"("Probability": 0.5, "Duration": 9, "WorkingEffects": [8])";
    const Course atOnce = CourseOf("RepeatTriggerEffectConfig", coin, seed);
    const Course ticking = CourseOf("RepeatTriggerEffectConfig", coin + R"(, "Interval": 0.1)", seed);
    EXPECT_EQ(atOnce, (Course{std::vector(passes, 0), -1}));
    EXPECT_EQ(std::ssize(ticking.fires), passes);
    EXPECT_NEAR(ticking.end, passes * 3, 1);  // the failed draw ends it
  }
}

TEST(TimingTriggers, AnAbsurdIntervalDoesNotHang) {
  Arena arena({{"IntervalTriggerEffectConfig", R"({"id": 7, "Interval": 1e-300, "IntervalEffects": []})"}});
  arena.Start();
  const Effect* effect = arena.Give(arena.D(), 7, arena.A());
  EXPECT_EQ(arena.StepUntil([&] { return effect->m_isEnd; }), 31);
}

}  // namespace
