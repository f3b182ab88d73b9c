#include "battle/sim/skills/battle_utils.h"

#include <gtest/gtest.h>

#include "battle/arena.h"
#include "support/caught_game_log.h"

using namespace BattleSystem;
using namespace BattleSystem::BattleUtils;
using P = ERoleProperty;

namespace {

// Defenders a to d at the places 4, 7, 0 and 12; the attacker in column 2.
class Targets : public testing::Test {
 protected:
  Targets() {
    arena.Attacker(Arena::kPost, 2);
    for (const int place : {4, 7, 0, 12}) arena.Defender(Arena::kPost, place);
    arena.Pet(1, 20);
    for (int i = 0; i < 4; ++i) four.push_back(&arena.D(i));
  }
  std::string Letters(const Roles& units) {
    std::string letters;
    for (BattleRole* unit : units) letters += char('a' + (std::ranges::find(four, unit) - four.begin()));
    return letters;
  }

  Arena arena;
  Roles four;
};

TEST_F(Targets, SortsAreStableAndPutNoNumberLowest) {
  const double hp[] = {5, 3, 5, 0};
  for (int i = 0; i < 4; ++i) four[i]->Data->Set(P::Hp, hp[i]);
  four[3]->Data->SetInitValue(P::MaxHp, 0);
  using enum ESortStyleType;
  const std::tuple<ESortStyleType, const char*, const char*> cases[] = {{HP, "acbd", "dbac"},
                                                                        {HPCost, "bacd", "dacb"},
                                                                        {HPPercent, "acbd", "dbac"},
                                                                        {Attack, "abcd", "abcd"},
                                                                        {Distance, "dbac", "acbd"},
                                                                        {LinePosDistance, "dbac", "bdac"},
                                                                        {ESortStyleType(99), "abcd", "abcd"}};
  for (const auto& [style, highFirst, lowFirst] : cases) {
    Roles down = four, up = four;
    BattleTargetSort(arena.A(), down, style, ESortOrderType::HightToLow);
    BattleTargetSort(arena.A(), up, style, ESortOrderType::LowToHight);
    EXPECT_EQ(Letters(down) + " " + Letters(up), std::string(highFirst) + " " + lowFirst) << int(style);
  }

  TolvekCore::QNRandom twin(arena.battle->Random.seed);
  std::string letters = "abcd";
  for (char& letter : letters) std::swap(letter, letters[twin.randomValue(0, 3)]);
  Roles shuffled = four;
  BattleTargetSort(arena.A(), shuffled, Random, {});
  EXPECT_EQ(Letters(shuffled), letters);
  EXPECT_EQ(arena.battle->Random.seed, twin.seed);
}

TEST_F(Targets, TheFilterKeepsTheEdgeAndNeverAPet) {
  const auto kept = [&](double distanceSquared, std::uint32_t lines, std::uint32_t mask) {
    Roles units = arena.battle->Defensers[0];
    BattleTargetFliter(arena.A(), units, distanceSquared, lines, mask);
    return Letters(units);
  };
  four[0]->Data->PosType = ERolePosType::Far;
  EXPECT_EQ(kept(0, ~0u, ~0u), "abcd");
  EXPECT_EQ(kept(13 * 13, ~0u, ~0u), "abc");
  EXPECT_EQ(kept(0, Bits(ERolePosType::Far), ~0u), "a");
  EXPECT_EQ(kept(0, ~0u, 2), "");
  four[1]->Data->BattleRoleType = EBattleRoleType::Troop;
  EXPECT_EQ(kept(0, ~0u, ~0u), "acd");
  EXPECT_EQ(getNearest(arena.A(), four), four[0]);
}

TEST_F(Targets, CentresAreThoseOfTheLivingWhoAreMeant) {
  arena.D(4).Data->PositionIndex = 26;  // a place for ordnance
  four[1]->Data->PosType = ERolePosType::Far;
  four[3]->Data->Set(P::Hp, 0);
  using enum EPetSkillPos;
  const std::pair<EPetSkillPos, QNVector2d> cases[] = {{EnemyNear, {5, 6}},     {EnemyFar, {8, 6}},
                                                       {EnemyCenter, {6.5, 6}}, {MyFar, {-5, 6}},
                                                       {AllCenter, {1.5, 6}},   {EPetSkillPos(9), {-5, 6}}};
  for (const auto& [aim, centre] : cases)
    EXPECT_EQ(GetCenterPos(arena.A(), aim).ToString(), centre.ToString()) << int(aim);
  four[1]->Data->PosType = ERolePosType::Near;
  EXPECT_EQ(GetCenterPos(arena.A(), EnemyFar), QNVector2d(6.5, 6));
  EXPECT_LT(GetAdvanceDirection(arena.D()).x, -0.9);
}

TEST(Points, TurnAndCycle) {
  EXPECT_EQ(PositionOffsetAdd({0, 3}, {1, 2}), QNVector2d(1, 2));
  EXPECT_EQ(RotatePos(1, 0, 90), QNVector2d(0, -1));
  EXPECT_EQ(RotatePos(1, 0, 270), QNVector2d(0, 1));
  EXPECT_NEAR(RotatePos(1, 0, 180).y, 8.742278e-8, 1e-13);  // the angle is a float

  ResetSummonBirthPoints();
  for (const QNVector2d point : {QNVector2d{2.5, 0}, {-2.5, 0}, {2.5, 2.5}, {-2.5, 2.5}, {2.5, 5}, {2.5, 0}})
    EXPECT_EQ(SummonBirthPoint(), point);
  ResetSummonBirthPoints();

  BattleRoleConfig row;
  row.ChiefOffset = {{1, 2}, {7, 7, 7}, {3, 4}};
  row.SLGExOffset = {10, 20};
  using Offset = std::array<float, 2>;
  EXPECT_EQ(GetChiefOffsetByLevel(row, 0), (Offset{1, 2}));
  EXPECT_EQ(GetChiefOffsetByLevel(row, 2), (Offset{0, 0}));
  EXPECT_EQ(GetSLGCheifOffsetByLevel(row, 9), (Offset{13, 24}));
}

TEST(WeightedOrder, DrawsUntilNoneIsLeftThatCanBeDrawn) {
  using Numbers = List<std::int32_t>;
  CaughtGameLog log;
  TolvekCore::QNRandom random(5);
  Numbers order;
  GetRandomIntArrayByWeight(Numbers{7}, {}, random, order);
  EXPECT_TRUE(order == Numbers{7} && random.seed == 5);

  int firsts = 0;
  for (int i = 0; i < 500; ++i) {
    GetRandomIntArrayByWeight(Numbers{7, 8, 9}, Numbers{79, 89, 99}, random, order);
    ASSERT_TRUE(std::ranges::is_permutation(order, Numbers{7, 8, 9}));
    firsts += order[0] == 7;
  }
  EXPECT_NEAR(firsts, 400, 30);
  EXPECT_EQ(log.Take(), "");

  GetRandomIntArrayByWeight(Numbers{7, 8}, Numbers{-1, 10}, random, order);
  EXPECT_EQ(order, Numbers{8});
  EXPECT_EQ(log.Take(), "Error:weighted order: 1 of 2 entries can never be drawn\n");
}

}  // namespace
