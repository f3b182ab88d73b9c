#include <numbers>

#include "battleview/scene/muster.h"
#include "battleview/scene/units/battle_tools.h"

namespace {

using namespace BattleNew::Views::Units;
using platform::Make, platform::Vec3;

// Soldiers of the attackers, who stand at (-4, -1), (-7, -1), (-2, -1), ..., under the test's orders.
struct Squad : Muster {
  explicit Squad(int count) {
    Open();
    BattleNew::BattleAmbrelCallLua::OnPointArmyCreate = nullptr;
    const auto army = units->CreateReadyUnit(Request(0, 0, count));
    Load();
    for (const auto model : army->GetSoldierObject()) {
      soldiers.push_back(Make<SoldierController>(*manager, model, nullptr));
      soldiers.back()->OnSoldierAttack = [this](std::uint64_t, int) { blows.push_back(now); };
    }
    group = SoldierGroupAI(soldiers, nullptr);
  }
  void Assault(Vec3 target, float seconds) {
    for (const float end = now + seconds; now < end; now += kFrame) {
      group.GetCloseAction({{-4, -1}, {{1, 0, target}}, 4});
      group.OnUpdate(kFrame);
    }
  }
  SoldierState State() const { return group.Entities[0].GetCurState(); }

  static constexpr float kFrame = 1 / 64.f;
  Soldiers soldiers;
  SoldierGroupAI group;
  float now = 0;
  std::vector<float> blows;  // times
};

TEST(SoldierAI, RunsIntoReachThenStrikesEveryThreeSeconds) {
  Squad squad(1);
  squad.group.SetAttackRange(1);
  squad.group.SetAttackOffset(5);
  squad.group.SetAttackOffset(2);  // the reach is now 1 + 2
  squad.Assault({6, 1, -1}, 1);
  EXPECT_EQ(squad.State(), SoldierState::GetClose);
  EXPECT_TRUE(Near(squad.soldiers[0]->UnitObject->Position(), {0, 0, -1}));
  EXPECT_TRUE(Near(squad.soldiers[0]->UnitObject->Forward(), {1, 0, 0}));

  squad.Assault({6, 1, -1}, 1);
  squad.group.IdleAction();
  EXPECT_EQ(squad.State(), SoldierState::Attack);
  squad.Assault({6, 1, -1}, 1.5f);
  EXPECT_EQ(squad.State(), SoldierState::Idle);
  squad.Assault({6, 1, -1}, 3);
  ASSERT_EQ(squad.blows.size(), 2u);
  EXPECT_NEAR(squad.blows[0], 1.8, .02);  // soldiers think first after 1.75 s
  EXPECT_NEAR(squad.blows[1] - squad.blows[0], 3.1, .12);
}

TEST(SoldierAI, FinishesABlowBeforeHeFollowsAndTheDeadStrikeNoMore) {
  Squad squad(2);
  squad.group.OnUpdate(5);  // saves time for many thoughts
  squad.soldiers[1]->Dead();
  squad.Assault({-5.5f, 0, -1}, .01f);
  EXPECT_EQ(squad.blows.size(), 1u);
  squad.Assault({50, 0, 0}, 1.4f);
  EXPECT_EQ(squad.State(), SoldierState::Attack);
  squad.Assault({50, 0, 0}, .15f);
  EXPECT_EQ(squad.State(), SoldierState::GetClose);

  squad.group.MoveAction({{0, 0, 2}});
  EXPECT_TRUE(Near(squad.soldiers[1]->UnitObject->Position(), {-7, 0, 1}));
  EXPECT_EQ(squad.soldiers[1]->UnitObject->CurrentAnim, "Dead");
}

TEST(SoldierAI, ARepeatedOrderToStandLetsTheLoopRun) {
  Squad squad(1);
  squad.group.MoveAction({{1, 0, 0}});
  for (int i = 0; i < 10; ++i) {
    squad.group.IdleAction();
    squad.Frames(1);
  }
  const auto playing = squad.soldiers[0]->UnitObject->animation->Playing();
  EXPECT_EQ(playing->Name(), "Idle");
  EXPECT_GT(playing->time, .3f);
}

TEST(SoldierAI, FromThreeOnEachAimsToHisOwnSide) {
  for (const int count : {2, 6}) {
    Squad squad(count);
    squad.group.SetAttackRange(0);
    squad.Assault({-4, 0, 10}, 5);
    for (const auto& soldier : squad.soldiers) {
      const float side = soldier->UnitObject->CacheLocalIdlePos.x > 0 ? 1 : -1;
      const float aside = (soldier->UnitObject->Position().x + 4) * side;
      EXPECT_NEAR(aside, count < 3 ? 0 : 1.3, count < 3 ? .07 : 1.25);
    }
    squad.soldiers[0]->UnitObject->Camp = 1;
    EXPECT_LT(SoldierGroupAI::RandomRangeByLocalPos(squad.soldiers[0].Get()), 0);
  }
}

TEST(SoldierAI, ChoosesTheNearestOnTheGround) {
  const struct {
    Vec3 first, second;
    int chosen;
  } cases[] = {{{3, 0, 0}, {0, 99, 2}, 1}, {{2, 0, 0}, {0, 0, 2}, 0}, {{30000, 0, 0}, {20000, 0, 0}, 0}};
  for (const auto& one : cases)
    EXPECT_EQ(SoldierGroupAI::GetNearPos({{1, 0, one.first}, {1, 1, one.second}}, {}).TargetIndex,
              one.chosen);
}

TEST(BattleTools, HeadingsTurnClockwiseFromAhead) {
  using Project::BattleNew::BattleTools;
  const double right = BattleTools::GetYRadians({2, 1}, {1, 1});
  EXPECT_DOUBLE_EQ(right, std::numbers::pi / 2);
  const platform::Vec2 turned = BattleTools::RotatePosByRadians(1, 2, right);
  EXPECT_TRUE(Near({turned.x, turned.y, 0}, {2, -1, 0}));
}

}  // namespace
