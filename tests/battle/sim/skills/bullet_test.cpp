#include <gtest/gtest.h>

#include "battle/arena.h"
#include "battle/heard.h"
#include "battle/sim/skills/bullet_kinds.h"
#include "battle/sim/skills/skill.h"
#include "support/caught_game_log.h"

using namespace BattleSystem;

namespace {

// Notes the frames in which it is fired.
struct Frames : IActionEvent {
  std::vector<int> fired;
  void OnEvent(BattleRole& avatar, ProcessData*) override { fired.push_back(avatar.Battle->Frame); }
};

// The attacker at (-5, 0) launches one bullet at the first of three defenders at (5, 0), (5, 3) and (5, 6).
class Bullets : public testing::Test {
 protected:
  Bullet& Launch(const std::string& table, const std::string& columns) {
    arena.emplace(Arena::Rows{{table, R"({"id": 1, )" + columns + "}"},
                              {"CircleSkillConfig", R"({"id": 10, "Bullets": [1]})"},
                              {"TargetLockSkillConfig", R"({"id": 11, "Effects": [1]})"},
                              {"CircleSkillConfig", R"({"id": 12, "AttackRange": 1, "Effects": [1]})"}});
    for (int place = 0; place < 3; ++place) arena->Defender(Arena::kPost, place);
    ZRBattle& battle = arena->Start();
    for (BattleRole* unit : battle.Scene->AllChiefs) unit->AiEnable = false;
    battle.BattleCreater.CreateSkill(&arena->Row<BattleSkillConfig>(10), {})
        ->OnEvent(arena->A(), battle.New<ProcessData>());
    arena->A().AddEvent(EBattleRoleEvent::RoleBulletAdd, [this](EventArgs args) {
      bullet = args[0].As<Bullet>();
      bullet->AddBulletSkills(Bullet::EBulletEvent::Trigger, std::array<IActionEvent*, 1>{&triggers});
      bullet->AddBulletSkills(Bullet::EBulletEvent::End, std::array<IActionEvent*, 1>{&ends});
      heard.All<EBulletLifeEvent>(*bullet), heard.All<Bullet::EBulletEvent>(*bullet);
    });
    heard.All<EBulletLifeEvent>(*battle.Scene);
    triggers = ends = {};
    arena->Step();
    return *bullet;
  }
  int End() {
    const int frame = arena->StepUntil([&] { return !ends.fired.empty(); }, 200);
    arena->Step();
    return frame;
  }
  std::vector<double> Hp() {
    return {arena->D(0).Get(ERoleProperty::Hp), arena->D(1).Get(ERoleProperty::Hp),
            arena->D(2).Get(ERoleProperty::Hp)};
  }

  Heard heard;
  Frames triggers, ends;
  std::optional<Arena> arena;
  Bullet* bullet = nullptr;
};

TEST_F(Bullets, TriggerAndTimeOutByRunningSums) {
  Bullet& still = Launch("TrackBulletConfig",
                         R"("Speed": 0, "TriggerInterval": 0.1, "CollisionRadius": 50, "HitArray": [11])");
  EXPECT_TRUE(still.Name == "_(Bullet)_post");
  EXPECT_EQ(still.Direction, QNVector2d(1, 0));
  EXPECT_EQ(End(), 151);
  triggers.fired.resize(4);
  EXPECT_EQ(triggers.fired, (std::vector{1, 3, 7, 10}));
  EXPECT_EQ(heard.Take(), "BulletAdd BulletEnd BulletDispose ");  // no Hit: MaxHitCount is 0
  EXPECT_EQ(std::ranges::count(arena->battle->Scene->Objects(), &still), 0);
}

TEST_F(Bullets, TriggerNoMoreInAFrameThanItCanBear) {
  Launch("TrackBulletConfig", R"("Speed": 0, "TimeOut": 0.1, "TriggerInterval": 1e-12, "HitArray": [11])");
  const int frames = End();
  EXPECT_GT(triggers.fired.size(), 0u);
  EXPECT_LE(triggers.fired.size(), 2000u * unsigned(frames));
}

TEST_F(Bullets, HitEachUnitOnceUpToTheirLimit) {
  Launch("TrackBulletConfig", R"("Speed": 0, "CollisionRadius": 50, "MaxHitCount": 2, "HitArray": [11])");
  EXPECT_EQ(End(), 1);
  EXPECT_EQ(Hp(), (std::vector<double>{899, 899, 1000}));
  EXPECT_EQ(heard.Take(), "Hit Hit BulletEnd BulletAdd BulletDispose ");

  Launch("TrackBulletConfig",
         R"("Speed": 0, "TimeOut": 1, "CollisionRadius": 50, "MaxHitCount": 9, "HitArray": [11])");
  End();
  EXPECT_EQ(Hp(), (std::vector<double>{899, 899, 899}));
}

TEST_F(Bullets, TrackTheirTargetAndCastFromWhereTheyAreForTheirUnit) {
  Bullet& arrow = Launch("TrackBulletConfig", R"("Speed": 30, "Offset": [0, 9, 0.5], "EndArray": [12])");
  EXPECT_EQ(arrow.Position, QNVector2d(-3.5, 0));
  heard.Take();
  heard.On(arena->A(), EActionEvent::SkillChooseTarget), heard.On(arena->A(), EActionEvent::Hurt);
  arena->D(0).Position = {8, 0};
  EXPECT_EQ(End(), 13);
  EXPECT_EQ(Hp(), (std::vector<double>{899, 1000, 1000}));
  EXPECT_EQ(heard.Take(), "SkillChooseTarget(None) BulletEnd BulletDispose Hurt(101) ");
}

TEST_F(Bullets, EndOnTheirTargetWhateverTheirFlight) {
  const std::pair<const char*, int> cases[] = {{R"("IsFlyByTimeout": true, "TimeOut": 1)", 31},
                                               {R"("IsFlyByTimeout": true, "TimeOut": 0)", 1},
                                               {R"("CenterHight": 5)", 1},
                                               {R"("Speed": 27)", 12}};
  for (const auto& [flight, frame] : cases) {
    Bullet& arrow = Launch("TrackBulletConfig", std::string(R"("EndArray": [11], )") + flight);
    EXPECT_EQ(End(), frame) << flight;
    EXPECT_EQ(arrow.Position, QNVector2d(5, 0)) << flight;
    EXPECT_EQ(arrow.Direction, QNVector2d(1, 0)) << flight;
    EXPECT_EQ(Hp()[0], 899) << flight;
  }
}

TEST_F(Bullets, FlyToAPointPastTheirTimeOut) {
  CaughtGameLog log;
  Bullet& shell =
      Launch("PointBulletConfig",
             R"("Speed": 30, "TimeOut": 0.1, "Offset": [1], "OffsetEnd": [0, 0, 3], "EndArray": [12])");
  EXPECT_EQ(End(), 9);
  EXPECT_EQ(Hp(), (std::vector<double>{899, 1000, 1000}));
  EXPECT_EQ(arena->A().As<BattleHero>()->dragEffectCenter, &shell);
  EXPECT_EQ(log.Take(), "Error:ChainBullet Offset子弹位置偏移量格式有误! id :1\n");
}

}  // namespace
