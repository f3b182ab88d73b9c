/*
 * Checks whom an EffectSkill hits. The fixture builds skills from config rows, casts them through
 * OnEvent and reads the targets from the SkillChooseTarget event, written as letters. Range,
 * formation area, hit limit and probability narrow the choice, while GetTargets previews it
 * without a cast.
 */
#include "battle/sim/skills/skill.h"

#include <gtest/gtest.h>

#include "battle/arena.h"
#include "battle/heard.h"
#include "battle/sim/units/aggro.h"

using namespace BattleSystem;

namespace {

// The attacker stands at place 6; defenders a to e at 0, 3, 9, 12 and 16.
class Skills : public testing::Test {
 protected:
  Skills() {
    arena.Attacker(Arena::kPost, 6);
    for (const int place : {0, 3, 9, 12, 16}) arena.Defender(Arena::kPost, place);
    arena.A().AddEvent(EActionEvent::SkillChooseTarget,
                       [this](EventArgs args) { chosen = args[2].As<TargetList>()->Targets; });
  }
  EffectSkill& Skill(int id) {
    return static_cast<EffectSkill&>(
        *arena.battle->BattleCreater.CreateSkill(&arena.Row<BattleSkillConfig>(id), {}));
  }
  std::string Cast(EffectSkill& skill) {
    // A cast that hits nobody may raise no event, and the targets of the cast before would remain.
    chosen.clear();
    skill.OnEvent(arena.A(), arena.battle->New<ProcessData>());
    std::string letters;
    for (const BattleRole* unit : chosen) letters += char('a' + unit->Data->Uid - 1);
    return letters;
  }

  Heard heard;
  Roles chosen;
  Arena arena{
      {{"CircleSkillConfig", R"({"id": 10, "MaxHitCount": 9, "Effects": [1]})"},
       {"CircleSkillConfig", R"({"id": 11, "MaxHitCount": 9, "AttackRange": 5, "AttackInnerRange": 2})"},
       {"CircleSkillConfig", R"({"id": 12, "Effects": [1, 5, 4]})"},
       {"HealEffectConfig", R"({"id": 4})"},
       {"ShieldEffectConfig", R"({"id": 5})"}}};
};

TEST_F(Skills, HitTheFirstInSceneOrderEachTime) {
  EffectSkill& skill = Skill(10);
  skill.MaxHitCount = 2;
  arena.D(0).AddStatusMask(Bits(ERoleStatus::Death));
  // The dead D(0) doesn't use up a hit, and the second cast starts from the front again instead of
  // moving on to D(3).
  EXPECT_EQ(Cast(skill), "bc");
  EXPECT_EQ(Cast(skill), "bc");
  arena.D(1).EffectManager.Update(), arena.D(3).EffectManager.Update();
  EXPECT_EQ(arena.D(1).Get(ERoleProperty::Hp), 798);
  EXPECT_EQ(arena.D(3).Get(ERoleProperty::Hp), 1000);

  heard.On(arena.A(), EActionEvent::SkillChooseTarget);
  skill.MaxHitCount = 0;
  // The cast with no hits allowed is not announced, so three casts leave two events. Among effects
  // 1, 5 and 4 it is the shield in the middle that names the event.
  Cast(skill), Cast(Skill(10)), Cast(Skill(12));
  EXPECT_EQ(heard.Take(), "SkillChooseTarget(None) SkillChooseTarget(Shield) ");
}

TEST_F(Skills, AreasGoByTheFormation) {
  using enum EPosAreaType;
  // Rows hold five places. Place 6 is row 1, column 1, so 9 shares its row and 12 is in the next,
  // while 16 is two rows on. Circle1 takes in diagonal neighbours: 0 at (0, 0) and 12 at (2, 2).
  const std::pair<std::uint32_t, const char*> cases[] = {
      {Bits(CurRow), "c"}, {Bits(LastRow), "ab"}, {Bits(NextRow, CurRow), "cd"}, {Bits(Circle1), "ad"}};
  EffectSkill& skill = Skill(10);
  for (const auto& [area, hit] : cases) {
    skill.AreaType = area;
    EXPECT_EQ(Cast(skill), hit);
  }
}

TEST_F(Skills, ARingIncludesBothEdges) {
  const double distances[] = {1.99, 2, 5, 5.01, 0};
  for (int i = 0; i < 5; ++i) arena.D(i).Position = arena.A().Position + QNVector2d(distances[i], 0);
  EXPECT_EQ(Cast(Skill(11)), "bc");
  EffectSkill& point = Skill(10);
  // A range set to 0 is a real limit, unlike the range that row 10 leaves out: only the unit at
  // distance 0 is hit.
  point.SetAttackRange(0);
  EXPECT_EQ(Cast(point), "e");
}

TEST_F(Skills, AnAggroSkillHitsOnlyTheLivingTargetAtAnyDistance) {
  EffectSkill& skill = Skill(1);
  EXPECT_EQ(Cast(skill), "");
  arena.A().Aggro->SetTarget(&arena.D(2));
  arena.D(2).Position.x = 900;
  EXPECT_EQ(Cast(skill), "c");
  // Hp of 0 is enough to spare the target, even without the Death flag.
  arena.D(2).Data->Set(ERoleProperty::Hp, 0);
  EXPECT_EQ(Cast(skill), "");
}

TEST_F(Skills, APreviewDrawsOnlyWhenUnsureAndNamesNobodyTwice) {
  EffectSkill& skill = Skill(10);
  skill.MaxHitCount = 3;
  // The twin starts from the same seed. It would be out of step below if the first preview, which
  // is certain to hit, had drawn a number.
  TolvekCore::QNRandom twin(arena.battle->Random.seed);
  Roles targets{&arena.D(1)};
  skill.GetTargets(arena.A(), targets);
  EXPECT_EQ(targets, (Roles{&arena.D(1), &arena.D(0), &arena.D(2)}));

  skill.EffectProbability = 0.5;
  Roles unsure, expected;
  skill.GetTargets(arena.A(), unsure);
  // One draw is made for each of the first three units; a miss isn't made up for by trying D(3).
  for (int i = 0; i < 3; ++i)
    if (twin.randomDouble() < 0.5) expected.push_back(&arena.D(i));
  EXPECT_EQ(unsure, expected);
  EXPECT_EQ(arena.battle->Random.seed, twin.seed);
}

}  // namespace
