// How a battle is built, how its waves follow each other, who wins, and who comes back.
#include <gtest/gtest.h>

#include <functional>

#include "base/error_of.h"
#include "battle/arena.h"
#include "battle/sim/minds/ai.h"
#include "battle/sim/minds/behaviors.h"
#include "battle/sim/records/recorder.h"
#include "battle/sim/skills/battle_utils.h"
#include "battle/sim/skills/skill.h"
#include "battle/sim/units/cooperation.h"
#include "support/caught_game_log.h"

using namespace BattleSystem;
using enum ERoleProperty;

namespace {

void Kill(BattleRole& role) { role.Data->Set(Hp, 0); }

Arena::Rows StartDelay(const std::string& seconds) {
  return {{"BattleConstConfig", R"({"id": 1, "R1": [1, 1], "C10": )" + seconds + "}"}};
}

TEST(BattleAPI, MakesUnitsInTheOrderOfTheData) {
  Arena arena({{"BattleRoleConfig", R"({"id": 4, "ChiefType": "Boss", "Summon": [1, 2]})"},
               {"CooperationSkillConfig", R"({"id": 8, "Participants": [1, 1], "Effects": [7]})"},
               {"DelayEffectConfig", R"({"id": 7, "Duration": 1, "EffectStatus": ["Burn"]})"}});
  arena.Attacker(Arena::kWall);
  arena.Attacker(Arena::kPost, 0).FightName = "Ann";
  arena.Attacker(Arena::kPost, 1).Attack = Fixed(300);
  arena.Attacker(Arena::kFighter, 2);
  arena.Defender().Attack = Fixed(70);
  arena.Defender(Arena::kBoss, 0, 1);
  arena.data->AtkCooperationSkills = {Arena::Skill(8)};
  arena.data->DefCooperationSkills = {{}, {Arena::Skill(8)}};
  ZRBattle& battle = arena.Build();

  std::vector<std::uint64_t> ids;
  for (BattleRole* role : battle.Scene->AllChiefs) ids.push_back(role->UUID);
  EXPECT_EQ(ids, (std::vector<std::uint64_t>{1, 2, 3, 4, 5, 8, 9})) << "the casters come before the summons";
  EXPECT_EQ(arena.A().Data->PlayerInfo.PlayerName, "Ann");
  EXPECT_EQ(arena.D(0, 1).Direction, QNVector2d(-1, 0));
  EXPECT_EQ(battle.HeroDefensers[1].size(), 0u) << "a summoned hero is no hero";
  EXPECT_FALSE(battle.SummonHeros[1]->Enable());

  BattleCooperationSkillCaster& caster = *battle.AtkCooperationSkillCaster[0];
  EXPECT_EQ(caster.Get(Attack), 200);
  EXPECT_EQ(battle.DefCooperationSkillCaster[1][0]->Get(Attack), 70) << "from the first wave";
  EXPECT_EQ(caster.Name, "羁绊技马甲8");
  EXPECT_EQ(battle.logicEventList.at(0).As<CooperationSkillCastData>()->SenderUUID, 6);
  EXPECT_EQ(arena.StepUntil([&] { return !caster.StatusCheck(ERoleStatus::Burn); }), 30);

  for (BattleRole* role : {&arena.D(), &arena.D(0, 1)}) Kill(*role);
  for (BattleRole* role : battle.Attackers)
    role->Position = battle.AtkReadyPoints[1][role->Data->PositionIndex];
  arena.Step(100);
  EXPECT_EQ(battle.VictorCamp, 0) << "summons that were never called hold nothing up";
}

TEST(BattleAPI, PlacesUnitsByLevelAndSide) {
  for (const auto [type, x] : {std::pair{EBattleType::PVP, 2.0}, {EBattleType::SLG, 2.5}}) {
    Arena arena(
        {{"BattleRoleConfig", R"({"id": 1, "ChiefOffset": [[0, 0], [2, 1]], "SLGExOffset": [0.5, 0]})"}});
    arena.data->FightType = int(type);
    arena.Attacker(Arena::kPost, 6).Level = 9;
    arena.Defender(Arena::kPost, 6).Level = 2;
    EXPECT_EQ(arena.A().Position, QNVector2d(-8 + x, 4));
    EXPECT_EQ(arena.D().Position, QNVector2d(8 - x, 2));
    EXPECT_EQ(arena.battle->BattleTimeLimit, 180) << "without a row";
  }
}

TEST(BattleAPI, SaysWhatIsMissing) {
  const std::pair<std::function<void(Arena&)>, const char*> cases[] = {
      {[](Arena& a) { a.data->BattleId = 2; }, "row 2 of BattleConfig"},
      {[](Arena& a) { a.Attacker(77); }, "row 77 of BattleRoleConfig"},
      {[](Arena& a) { a.Attacker().NormalAtk = Arena::Skill(5); }, "row 5 of BattleBehaviorConfig"},
      {[](Arena& a) { a.data->AtkCooperationSkills = {Arena::Skill(3)}; }, "row 3 of CooperationSkillConfig"},
      {[](Arena& a) { a.Defender(Arena::kPost, 0, 3); }, "The battle points do not exist!"},
      {[](Arena& a) { a.Attacker(Arena::kPost, 25); }, "no place 26"},
      {[](Arena& a) { a.data->AttackRoles.emplace_back(); }, "AttackRoles[0] is missing"},
  };
  for (const auto& [damage, says] : cases) {
    Arena arena;
    damage(arena);
    const std::string error = ErrorOf([&] { arena.Build(); }).value_or("no error");
    EXPECT_NE(error.find(says), std::string::npos) << error;
  }
}

TEST(BattleAPI, LeavesNothingThatCouldBeStartedWhenItFails) {
  Arena arena;
  arena.Attacker();
  arena.Defender(77);
  const auto scene = platform::Make<BattleScene>();
  EXPECT_THROW(BattleAPI::Create(*arena.registry, *scene, *arena.data), std::runtime_error);
  EXPECT_THROW(scene->mBattle->Start(), std::logic_error);
}

TEST(Rules, NameTheWinner) {
  struct Case {
    EBattleType type;
    bool attackerDies, defenderDies;
    int victor, frame;
  };
  using enum EBattleType;
  for (const Case& c :
       {Case{PVP, false, true, 0, 1}, Case{PVP, true, false, 1, 1}, Case{PVP, true, true, 0, 1},
        Case{Boss, true, false, 0, 1}, Case{PVP, false, false, 1, 61}, Case{Boss, false, false, 0, 61}}) {
    Arena arena(
        {{"BattleTimeConfig", R"({"id": 2, "Time": 2})"}, {"BattleTimeConfig", R"({"id": 7, "Time": 2})"}});
    arena.data->FightType = int(c.type);
    ZRBattle& battle = arena.Start();
    bool timeOver = false;
    battle.Scene->AddEvent(EBattleEvent::BattleEnd, [&](EventArgs args) { timeOver = args[1].Get<bool>(); });
    if (c.attackerDies) Kill(arena.A());
    if (c.defenderDies) Kill(arena.D());
    arena.Step(100);
    const BattleResult result = battle.BattleRecorder->GetResult();
    EXPECT_EQ(std::tuple(battle.VictorCamp, battle.Frame, timeOver),
              std::tuple(c.victor, c.frame, c.frame == 61));
    EXPECT_EQ(std::tuple(result.winner, result.frames, result.maxFrames), std::tuple(c.victor, c.frame, 60));
    EXPECT_EQ(battle.State, EBattleState::End);
  }
}

TEST(Rules, WavesFollowEachOther) {
  Arena arena;
  arena.Attacker(Arena::kFighter);
  arena.Attacker(Arena::kFighter, 1);
  for (const int wave : {0, 1}) arena.Defender(Arena::kPost, 0, wave);
  ZRBattle& battle = arena.Build();
  std::string story;
  using enum EBattleEvent;
  for (const EBattleEvent event :
       {BattleStart, BattleDelayStart, BattleRoundStart, BattleFight, BattleRoundEnemyAllEnd, BattleEnd}) {
    battle.Scene->AddEvent(
        event, [&, event](EventArgs) { story += std::string(platform::NameOf(event).substr(6)) + " "; });
  }
  arena.Step(10);
  EXPECT_EQ(battle.State, EBattleState::March);
  EXPECT_FALSE(arena.D(0, 1).Enable());
  arena.StepUntil([&] { return battle.isFightingState; });
  EXPECT_EQ(battle.State, EBattleState::Attack);
  Kill(arena.A(1));
  arena.Step(15);
  EXPECT_EQ(battle.DeathHeros, Roles{&arena.A(1)});

  ASSERT_GT(arena.StepUntil([&] { return battle.BattleIndex == 1; }), 0) << "the dead aren't waited for";
  EXPECT_TRUE(arena.A().Position.Equals({35, 0}));
  EXPECT_EQ(arena.A().AI->Destination, QNVector2d(35 + 22, 0));
  EXPECT_TRUE(battle.DeathHeros.empty());
  arena.Step(3000);
  EXPECT_EQ(story, "Start DelayStart RoundStart Fight RoundEnemyAllEnd RoundStart Fight End ");
  EXPECT_EQ(battle.VictorCamp, 0);
}

TEST(Rules, RowsStartOneAfterTheOther) {
  Arena arena(StartDelay("0.7"));
  for (const int place : {0, 5, 10}) arena.Attacker(Arena::kPost, place);
  arena.Defender(Arena::kPost, 10);
  EXPECT_EQ(arena.StepUntil([&] { return arena.A(0).AiEnable; }), 0);
  EXPECT_EQ(arena.StepUntil([&] { return arena.A(1).AiEnable; }), 20);
  EXPECT_EQ(arena.StepUntil([&] { return arena.D().AiEnable; }), 41);
  EXPECT_TRUE(arena.A(2).AiEnable);

  Arena tooShort(StartDelay("0.02"));
  tooShort.Attacker(Arena::kPost, 5);
  EXPECT_EQ(tooShort.StepUntil([&] { return tooShort.A().AiEnable; }, 60), -1);
}

TEST(Rules, SurviveAShorterWaveAndAMissingReadyPoint) {
  Arena::Rows rows = StartDelay("1");
  rows.push_back({"BattlePointsConfig", R"({"id": 1, "AtkPoints": [[[0, 0], [0, 3]], [[9, 9]]],
      "DefPoints": [[[9, 0], [9, 1], [9, 2], [9, 3], [9, 4], [9, 5]], [[20, 0]]]})"});
  Arena arena(rows);
  arena.Attacker(Arena::kPost, 1);
  arena.Defender();
  arena.Defender(Arena::kPost, 5);
  arena.Defender(Arena::kPost, 0, 1);
  arena.Start();
  Kill(arena.D(0));
  Kill(arena.D(1));
  EXPECT_EQ(arena.StepUntil([&] { return arena.battle->BattleIndex == 1; }), 2) << "it stays where it is";
  arena.Step(40);  // past the time when a second defender would wake, whom this wave lacks
  EXPECT_FALSE(arena.battle->IsEnd);
}

TEST(Rules, PetsFollowTheirHeroesOneAFrame) {
  Arena arena;
  arena.Defender();
  arena.Pet(1, 1);
  arena.Pet(1, 2);
  arena.Step(5);
  Kill(arena.D());
  arena.Step();
  EXPECT_TRUE(arena.D(1).CheckDeath());
  EXPECT_FALSE(arena.D(2).CheckDeath());
  EXPECT_EQ(arena.StepUntil([&] { return arena.battle->IsEnd; }), 7);
}

TEST(Rules, ReviveBehindTheCaster) {
  Arena arena({{"AggroSkillConfig", R"({"id": 2, "RelationType": "Allies", "Effects": [7]})"},
               {"DelayEffectConfig", R"({"id": 7, "EffectStatus": ["Burn"]})"}});
  arena.Attacker();
  FightRoleData& record = arena.Attacker(Arena::kPost, 1);
  record.Hp = Fixed(100);
  record.Anger = Fixed(500);
  ZRBattle& battle = arena.Start();
  BattleRole &caster = arena.A(), &fallen = arena.A(1);
  Kill(fallen);
  EXPECT_EQ(arena.StepUntil([&] { return !fallen.Enable(); }), 15);

  auto& skill =
      dynamic_cast<EffectSkill&>(*battle.BattleCreater.CreateSkill(&arena.Row<BattleSkillConfig>(2), {}));
  BattleUtils::ResetSummonBirthPoints();
  battle.RemoveDeathRole(fallen);
  battle.ReBirthRole(skill, caster, fallen, std::vector{Attack, Hp}, std::vector{9.0, 0.5});
  EXPECT_EQ(std::tuple(fallen.Get(Hp), fallen.Data->RealMaxHp, fallen.Get(Rage)), std::tuple(500, 1000, 0));
  EXPECT_EQ(fallen.Position, caster.Position + QNVector2d(0, 2.5));
  EXPECT_EQ(fallen.AI->Destination, caster.AI->Destination + QNVector2d(0, -2.5));
  EXPECT_EQ(battle.logicEventList.back().As<RoleResurrectData>()->Hp, 500);
  arena.Step();
  EXPECT_EQ(fallen.StatusMask(), Bits(ERoleStatus::Burn));
  EXPECT_TRUE(battle.DeathHeros.empty());

  battle.AddReBirthRole(caster, fallen);
  EXPECT_EQ(battle.ResurrectHeros[&caster], Roles{&fallen});
  battle.RemoveReBirthRole(fallen);
  EXPECT_TRUE(battle.ResurrectHeros[&caster].empty() && !fallen.summonMaster);
}

}  // namespace
