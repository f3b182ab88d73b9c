/*
 * Checks how RowQueries answers conditions and target selections that are written as config rows.
 * The fixture builds one small battle, and each test changes units or rows and asks again.
 * GetComparerValue yields single numbers, GetComparerResult combines two of them and holds the
 * outcome against a threshold, and GetTargets yields units. Levels are remembered between calls
 * and the list of targets is reused, so the order of calls matters.
 */
#include "battle/sim/skills/row_queries.h"

#include <gtest/gtest.h>

#include "base/error_of.h"
#include "battle/arena.h"

using namespace BattleSystem;
using Asked = ComparerDefine::EComparerProperty;

namespace {

// Two attackers, against a hero, two soldiers of the third kind and a pet.
class AskingRows : public testing::Test {
 protected:
  AskingRows() {
    // Behavior 3 casts skill 10, whose AllExceptSelf decides the two skill-hit counts: the other
    // attacker, and two living defenders.
    arena.Attacker().ActiveSkill = Arena::Skill(3);
    arena.Attacker(Arena::kPost, 1);
    arena.Defender(Arena::kFighter);
    for (const int place : {1, 2})
      arena.Defender(Arena::kPost, place).SoldierType = int(EArmsType::Soldier_3);
    arena.Pet(1, 3).SoldierType = int(EArmsType::Soldier_3);
    arena.Build();
  }
  void Mark(BattleRole& unit, int id) {
    arena.Give(unit, id, unit);
    unit.EffectManager.Update();
  }

  Arena arena{
      {{"BattleBehaviorConfig", R"({"id": 3, "Duration": 1, "Cd": 0, "times": [0.3], "battleSkills": [10]})"},
       {"CircleSkillConfig", R"({"id": 10, "MaxHitCount": 9, "RelationType": "AllExceptSelf"})"},
       {"DelayEffectConfig", R"({"id": 7, "EffectTypes": ["Gain2"], "EffectStatus": ["Slow"]})"},
       {"DelayEffectConfig", R"({"id": 8, "EffectTypes": ["Gain3", "Debuff"]})"}}};
};

TEST_F(AskingRows, KnowWhatConditionsAskAbout) {
  // Gain2 and Gain3 both count as gains, so NumbersOfGain is 2; the single Debuff makes
  // Numbersdebuff1 1.
  Mark(arena.A(), 7), Mark(arena.A(), 8);
  arena.D(1).Data->PosType = ERolePosType::Far;
  arena.D(2).AddStatusMask(Bits(ERoleStatus::Death));
  arena.battle->DeathHeros.push_back(&arena.D(2));
  // BattleFrame is answered in seconds: 45 frames at 30 a second make 1.5.
  arena.battle->Frame = 45;
  // NumbersOfEnemyTeam leaves out the dead D(2) and the pet, but the count of Soldier_3 units
  // still includes D(2), which is why it is 2.
  const std::pair<Asked, double> cases[] = {{Asked::RealMaxHp, 1000},
                                            {Asked::Attack, 100},
                                            {Asked::Hit, 2},
                                            {Asked::SceneEventParam, 7},
                                            {Asked::BattleFrame, 1.5},
                                            {Asked::NumbersOfGain, 2},
                                            {Asked::NumbersGain1, 0},
                                            {Asked::Numbersdebuff1, 1},
                                            {Asked::NumbersOfMyTeam, 2},
                                            {Asked::NumbersOfEnemyTeam, 2},
                                            {Asked::NearNumbersOfEnemyTeam, 1},
                                            {Asked::FarNumbersOfEnemyTeam, 1},
                                            {Asked::NumbersOfDeathMyTeam, 0},
                                            {Asked::NumbersOfDeathEnemyTeam, 1},
                                            {Asked::NumbersOfSkillHitMyTeam, 1},
                                            {Asked::NumbersOfSkillHitEnemyTeam, 2},
                                            {Asked::NumbersOfSoldier3MyTeam, 0},
                                            {Asked::NumbersOfSoldier3EnemyTeam, 2}};
  for (const auto& [asked, value] : cases)
    EXPECT_EQ(RowQueries::GetComparerValue(&arena.A(), asked, 7), value) << platform::NameOf(asked);
  EXPECT_EQ(arena.battle->ChiefDefensers[0].size(), 3u);  // counting soldiers removed the pet
  EXPECT_EQ(RowQueries::GetComparerValue(&arena.D(), Asked::NumbersOfSoldier3MyTeam, 0), 2);

  // D(0) has neither a skill nor an effect here, yet no declared property may throw for it.
  for (const auto& asked : platform::TypeOf<Asked>().constants)
    RowQueries::GetComparerValue(&arena.D(), Asked(asked.value), 0);
  EXPECT_EQ(ErrorOf([&] { RowQueries::GetComparerValue(&arena.A(), Asked(67), 0); }),
            "ComparerProperty：67 不能比较");
}

TEST_F(AskingRows, CompareAtTheLevelLastSetInThisBattle) {
  using Operator = ComparerDefine::EOperator;
  // The remainder takes the sign of the left side, and a division by 0 gives 0.
  EXPECT_EQ(RowQueries::GetOperatorValue(-7, 3, Operator::Mod), -1);
  EXPECT_EQ(RowQueries::GetOperatorValue(5, 0, Operator::Div), 0);

  TolvekCore::ConfigLevelVar tenthsByLevel;
  // At 0.1 a level, level 3 puts the threshold at 0.3, above the 250 / 1000 = 0.25 that the row
  // works out.
  tenthsByLevel.firstItem = tenthsByLevel.tolerance = 0.1;
  BattleComparerConfig row;  // true when the target's Hp / the caster's MaxHp < ComparerValue
  row.ComparerProperty1 = Asked::Hp;
  row.Operator = Operator::Div;
  row.ComparerTarget2 = ComparerDefine::EComparerTarget::Caster;
  row.ComparerProperty2 = Asked::MaxHp;
  row.Comparer = ComparerDefine::EComparer::LessThan;
  row.ComparerValue = &tenthsByLevel;
  arena.D().Data->Set(ERoleProperty::Hp, 250);
  RowQueries& queries = arena.battle->Queries;
  EXPECT_FALSE(queries.GetComparerResult(row, &arena.D(), &arena.A()));
  queries.SetLevel(row, {3, 1, kEmpty});
  EXPECT_TRUE(queries.GetComparerResult(row, &arena.D(), &arena.A()));
  EXPECT_FALSE(RowQueries().GetComparerResult(row, &arena.D(), &arena.A()));
  // A missing second unit fails the comparison outright: a MaxHp of 0 would make the quotient 0,
  // and 0 < 0.3 would be true.
  row.ComparerTarget2 = ComparerDefine::EComparerTarget::CasterAggro;  // the caster has no target
  EXPECT_FALSE(queries.GetComparerResult(row, &arena.D(), &arena.A()));
}

TEST_F(AskingRows, SelectFromTheEndOfTheOrderIntoTheRowsList) {
  TargetsSelectionConfig row;
  row.MaxCount = 2;
  row.AttackRange = ConstantVarNumber(50);
  row.SortStyle = ESortStyleType::Distance;
  row.SortOrder = ESortOrderType::LowToHight;
  BattleEffect& cause = *arena.Give(arena.A(), 8, arena.A())->AsBattleEffect();
  const auto select = [&](BattleRole* centre = nullptr) -> Roles& {
    return arena.battle->Queries.GetTargets(row, {}, arena.A(), cause, centre);
  };
  // The order runs from near to far and is read from its end, so the farthest unit comes first.
  // The reference stays bound to a list that later calls refill; copy it to keep a result.
  const Roles& chosen = select();
  EXPECT_EQ(chosen, (Roles{&arena.D(2), &arena.D(1)}));

  row.AttackRange = ConstantVarNumber(3);
  row.SelectedSid = Arena::kFighter;
  row.ShareEffects = {&arena.Row<BattleEffectConfig>(7)};
  select(&arena.D(1));
  EXPECT_EQ(chosen, Roles{&arena.D(0)});
  arena.D(0).EffectManager.Update();
  EXPECT_EQ(arena.D(0).GetEffectById(7)->CasterEffect, &cause);

  // A range of 0 sets no limit here: D(0) is still found from the caster's place, now because
  // effect 7 made it Slow.
  row.AttackRange = ConstantVarNumber(0);
  row.SelectedSid = 0;
  row.CheckEffectStatus = {ERoleStatus::Slow};
  EXPECT_EQ(select(), Roles{&arena.D(0)});
  // Status and effect type must both match, and D(0) bears Gain2, not Debuff.
  row.CheckEffectTypes = {EEffectType::Debuff};
  EXPECT_EQ(select(), Roles{});
}

}  // namespace
