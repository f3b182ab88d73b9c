// Fights of random units, with any attacks, skills and passives of the demo, which also get random effects at
// random times. FIGHTS=5000 in the environment runs more of them.
#include <gtest/gtest.h>

#include <cstdlib>

#include "battle/arena.h"
#include "battle/effects/effect.h"
#include "battle/sim/skills/battle_utils.h"
#include "battle/sim/units/cooperation.h"
#include "support/caught_game_log.h"
#include "support/demo_battles.h"

using namespace BattleSystem;
using platform::Make;

namespace {

// Probes ids 1 to 5999 in the table of Row and returns those present, in rising order. The order
// matters: a roll is an index into this list, so a seed keeps its meaning only while the list
// stays the same.
template <class Row>
std::vector<int> IdsOf() {
  std::vector<int> ids;
  for (int id = 1; id < 6000; ++id)
    if (DemoBattleRows().Contains<Row>(id)) ids.push_back(id);
  return ids;
}

// A fight made wholly from its seed. Set-up and Finish draw from the same dice_, so adding,
// removing or moving a roll changes the choices after it, and with them the fight that a seed
// stands for.
class RandomFight {
 public:
  explicit RandomFight(int seed) : dice_(seed) {
    const auto data = Make<BattleData>();
    data->RandomSeed = seed;
    data->BattleId = data->FightType = 1;
    data->AttackRoles = Side(0);
    for (int waves = Roll(1, 2); waves > 0; --waves) data->DefenseRoles.push_back(Side(1));
    data->AtkCooperationSkills = {Arena::Skill(1)};
    // Not tied to one battle object, so it is reset before Create; otherwise a replay of a seed
    // could start from what an earlier fight left.
    BattleUtils::ResetSummonBirthPoints();
    battle = BattleAPI::Create(DemoBattleRows(), *Make<BattleScene>(), *data, true);
    // Finish has no frame limit of its own and loops until IsEnd, so it relies on the battle
    // coming to an end.
    battle->BattleTimeLimit = 30;
  }

  void Finish() {
    Roles units = battle->Scene->AllChiefs;
    // The caster of the cooperation skill joins the draw as well. front() needs at least one
    // caster, for which the constructor gives the attackers a skill.
    units.push_back(battle->AtkCooperationSkillCaster.front());
    for (battle->Start(); !battle->IsEnd; battle->Update(BattleDefine::FRAME_DELTA)) {
      // Rolled anew for every frame, so about one frame in four gets an effect.
      if (Roll(0, 3) != 0) continue;
      // Drawn independently, target first: they may be on either side, or be the same unit.
      BattleRole &target = *Any(units), &caster = *Any(units);
      target.SpawnEffect(&Required<BattleEffectConfig>(DemoBattleRows(), Any(Effects())), {}, caster);
    }
  }

  Held<ZRBattle> battle;

 private:
  static const std::vector<int>& Effects() {
    // Scanned once, on the first call, and shared by all fights.
    static const auto ids = IdsOf<BattleEffectConfig>();
    return ids;
  }
  int Roll(int least, int most) { return dice_.randomValue(least, most); }
  template <class Items>
  typename Items::value_type Any(const Items& items) {
    // Needs a non-empty list, since with no items the upper bound of the roll would be -1.
    return items[std::size_t(Roll(0, int(items.size()) - 1))];
  }
  platform::Shared<SkillInfo> AnySkill(const std::vector<int>& ids) {
    // Drawn in a statement of its own because C++ leaves the order of argument evaluation open.
    // With both rolls inside the call, one seed could give different fights under different
    // compilers.
    const int id = Any(ids);
    return Arena::Skill(id, Roll(1, 12));
  }

  FightRoleList Side(int camp) {
    static const auto roles = IdsOf<BattleRoleConfig>(), behaviors = IdsOf<BattleBehaviorConfig>();
    FightRoleList side;
    for (int count = Roll(1, 6); count > 0; --count) {
      FightRoleData& unit = *side.emplace_back(Make<FightRoleData>());
      unit.Sid = Any(roles);
      unit.Camp = camp;
      unit.Level = unit.Stage = 1;
      // Nothing keeps two units of a side from getting the same position.
      unit.PositionIndex = Roll(0, 14);
      unit.SoldierType = Roll(1, 3);
      unit.Hp = unit.MaxHp = Fixed(Roll(300, 5000));
      unit.Attack = Fixed(Roll(50, 300));
      unit.Defence = Fixed(Roll(0, 200));
      unit.Anger = Fixed(Roll(0, 1000));
      unit.Hit = Fixed(1);
      unit.Dodge = unit.Crit = Fixed(0.2);
      unit.NormalAtk = AnySkill(behaviors);
      unit.ActiveSkill = AnySkill(behaviors);
      for (int passives = Roll(0, 8); passives > 0; --passives)
        unit.PassiveSkills.push_back(AnySkill(Effects()));
    }
    return side;
  }

  TolvekCore::QNRandom dice_;
};

TEST(RandomFights, EndStayFiniteAndRepeat) {
  const int fights = std::getenv("FIGHTS") ? std::atoi(std::getenv("FIGHTS")) : 30;
  for (int seed = 1; seed <= fights; ++seed) {
    SCOPED_TRACE(seed);
    // Declared before the fight, so it is still there while the fight is destroyed.
    CaughtGameLog log;
    RandomFight fight(seed);
    ASSERT_NO_THROW(fight.Finish());
    EXPECT_LT(fight.battle->GetLogicUniqueID(), 200'000);  // effects made, which all live until the end
    // One NaN or infinity among the three addends makes the sum non-finite, so a single check
    // covers position and health.
    for (const BattleRole* unit : fight.battle->Scene->AllChiefs)
      EXPECT_TRUE(std::isfinite(unit->Position.x + unit->Position.y + unit->Get(ERoleProperty::Hp)))
          << unit->ToString();
    // Seeds 10, 20 and 30 of the default run are fought twice and must give equal summaries.
    if (seed % 10 != 0) continue;
    RandomFight again(seed);
    again.Finish();
    EXPECT_EQ(again.battle->GetSummary(), fight.battle->GetSummary());
  }
}

// Scripts can raise any event on a unit or the scene.
TEST(RandomFights, SurviveEventsWithWrongArguments) {
  CaughtGameLog log;
  RandomFight fight(1);
  fight.battle->Start();
  BattleRole& unit = *fight.battle->Attackers.front();
  int refused = 0;
  const auto raise = [&](TolvekCore::QNEvent& source, TolvekCore::EventKey event) {
    try {
      // Six ones stand in for whatever the listeners expect. A NullReference is the accepted
      // refusal and is counted; any other exception leaves the lambda and fails the test.
      source.DispatchEvent(event, {1, 1, 1, 1, 1, 1});
    } catch (const platform::NullReference&) {
      ++refused;
    }
  };
  for (const int id : IdsOf<BattleEffectConfig>()) {
    Effect* effect =
        fight.battle->BattleCreater.CreateEffect(&Required<BattleEffectConfig>(DemoBattleRows(), id), {});
    if (!effect) continue;
    effect->Init(&unit, fight.battle->New<ProcessData>());
    unit.Dispose();  // removes the previous effect's listeners
    unit.Scene->Dispose();
    // Must follow both Dispose calls, which would otherwise remove the listeners this effect has
    // just added.
    effect->OnEffectStart(unit);
    for (int number = 0; number < 40; ++number) {
      raise(unit, EActionEvent(number));
      raise(unit, EAvatarEvent(number));
      raise(unit, EBattleRoleEvent(number));
      raise(*unit.Scene, EBattleRoleEvent(number));
    }
  }
  // Shows that events really reached listeners; without any, the loops would pass while testing
  // nothing.
  EXPECT_GT(refused, 0);
}

}  // namespace
