#include <gtest/gtest.h>

#include "base/error_of.h"
#include "battle/arena.h"
#include "battle/sim/minds/ai.h"
#include "battle/sim/minds/behaviors.h"
#include "battle/sim/skills/skill.h"
#include "battle/sim/units/aggro.h"
#include "support/caught_game_log.h"

namespace BattleSystem {
namespace {

using Type = EBehaviorType;
using Firings = std::vector<std::pair<int, std::int64_t>>;  // frame, skill

// Behaviour 9 with these cells; skills 11 to 13 do nothing.
Arena::Rows BehaviorRow(const std::string& cells) {
  return {{"BattleBehaviorConfig", R"({"id": 9, "Cd": 2, )" + cells + "}"},
          {"AggroSkillConfig", R"({"id": 11})"},
          {"AggroSkillConfig", R"({"id": 12})"},
          {"CircleSkillConfig", R"({"id": 13, "MaxHitCount": 3, "EffectProbability": 0.999999})"}};
}

BattleBehavior& Made(Arena& arena, EBattleBehaviorType kind, std::int64_t id = 9) {
  return *arena.Build().BattleCreater.CreateBattleBehavior(kind, &arena.Row<BattleBehaviorConfig>(id), {});
}

// The frames and skills that fire in one run. The last entry is the frame in which it ends, with skill 0.
Firings RunOf(BattleRole& role, Behavior& behavior) {
  Firings firings;
  int frame = 0;
  role.AddEvent(EAvatarEvent::BehaviorActivity,
                [&](EventArgs args) { firings.push_back({frame, args[2].As<BattleSkill>()->Config->id}); });
  role.DoStartBehavior(behavior);
  while (role.CurrentBehavior == &behavior && ++frame < 200) role.UpdateBehavior();
  role.RemoveAllEvent(EAvatarEvent::BehaviorActivity);
  firings.push_back({frame, 0});
  return firings;
}

testing::AssertionResult Near(QNVector2d actual, QNVector2d expected) {
  return testing::AssertionResult(actual == expected) << actual.ToString();
}

TEST(Behavior, FiresItsSkillsByTheRunningSumOfFrames) {
  const struct {
    const char* what;
    const char* cells;
    float speed;
    Firings firings;
  } cases[] = {
      {"half a second is 16 frames",
       R"("Duration": 1, "times": [0.5], "battleSkills": [11])",
       1,
       {{16, 11}, {31, 0}}},
      {"never at 0 nor after the end",
       R"("Duration": 0.25, "times": [0, 0.4], "battleSkills": [11, 12])",
       1,
       {{8, 0}}},
      {"equal times in row order",
       R"("Duration": 0.25, "times": [0.15, 0.15], "battleSkills": [12, 11])",
       1,
       {{5, 12}, {5, 11}, {8, 0}}},
      {"twice as fast",
       R"("Duration": 1.3, "times": [0.3, 0.9], "battleSkills": [11, 12])",
       2,
       {{5, 11}, {14, 12}, {20, 0}}},
      {"falling times change places",
       R"("Duration": 0.45, "times": [0.35, 0.15], "battleSkills": [11, 12])",
       1,
       {{5, 11}, {11, 12}, {14, 0}}},
  };
  for (const auto& c : cases) {
    Arena arena(BehaviorRow(c.cells));
    arena.A().currentAttack_SPEED = c.speed;
    EXPECT_EQ(RunOf(arena.A(), Made(arena, EBattleBehaviorType::Attack)), c.firings) << c.what;
    EXPECT_EQ(arena.A().CdManager.GetCd(9), 2) << c.what;
  }
}

TEST(Behavior, ASpeedCountsForOneRunAndACloneFiresTheSameSkills) {
  Arena arena(BehaviorRow(R"("Duration": 0.45, "times": [0.35], "battleSkills": [11])"));
  BattleBehavior& skill = Made(arena, EBattleBehaviorType::HeroSkill);
  arena.A().currentSkill_SPEED = 2;
  EXPECT_EQ(RunOf(arena.A(), skill), (Firings{{6, 11}, {7, 0}}));

  BattleBehavior& clone =
      *arena.battle->BattleCreater.CreateBattleBehavior(EBattleBehaviorType::HeroSkill, skill);
  EXPECT_EQ(clone.GetSkillById(11), skill.GetSkillById(11));
  arena.A().currentSkill_SPEED = 1;
  EXPECT_EQ(RunOf(arena.A(), clone), (Firings{{11, 11}, {14, 0}}));
  EXPECT_EQ(RunOf(arena.A(), skill), (Firings{{11, 11}, {14, 0}}));

  skill.RemoveActionEvent(0.35);
  EXPECT_EQ(RunOf(arena.A(), skill), (Firings{{14, 0}}));
}

TEST(Behavior, WhatARunHasFiredKeepsItsDataWhenTheNextBegins) {
  Arena arena;
  BattleBehavior& attack = Made(arena, EBattleBehaviorType::Attack, Arena::kStrike);
  arena.A().DoBehavior(&attack);
  ProcessData* first = attack.ProcessData;
  first->HurtTrigger = true;
  for (int frame = 0; frame < 31; ++frame) arena.A().UpdateBehavior();
  arena.A().DoBehavior(&attack);
  EXPECT_TRUE(first->HurtTrigger);
  EXPECT_FALSE(attack.ProcessData->HurtTrigger);
}

TEST(Behavior, RefusesRowsWhoseListsDoNotPair) {
  const std::pair<const char*, const char*> cases[] = {
      {R"("EffectTimes": [1])",
       "特效延迟触发时间数量(EffectTimes)与行为特效数量(BehaviorEffect)不一致！ id : 9"},
      {R"("ArmyDelayTime": [1])",
       "士兵释放特效动作延迟时间数量(ArmyDelayTime)与士兵释放特效数量(ArmyEffect)不一致！ id : 9"},
      {R"("times": [1])", "触发技能时间数量(times)与触发技能数量(battleSkills)不一致！ id : 9"}};
  for (const auto& [cells, error] : cases) {
    Arena arena(BehaviorRow(std::string(R"("Duration": 1, )") + cells));
    EXPECT_EQ(ErrorOf([&] { Made(arena, EBattleBehaviorType::None); }), error);
  }
}

TEST(Behavior, WarnsOfTimesThatRepeatOrComeTooLate) {
  Arena arena(BehaviorRow(R"("Duration": 1, "times": [0.5, 0.5, 2], "battleSkills": [11, 12, 13])"));
  arena.Build();
  CaughtGameLog log;
  const auto level = TolvekCore::Log::Level.exchange(TolvekCore::Log::LogLevel::Warning);
  Made(arena, EBattleBehaviorType::None);
  TolvekCore::Log::Level = level;
  EXPECT_EQ(log.text,
            "Waining:BattleBehaviorConfig id:9 存在触发时间相同的技能，后解析的技能将不会被触发! time：0.5  "
            "skill：12\n"
            "Waining:BattleBehaviorConfig id:9 存在触发技能时间大于持续时间，该时间对应的技能不会被触发。"
            "Duration：1  time：2  skill：13\n");
}

TEST(Behavior, APreviewLeavesChanceWhereItWas) {
  Arena arena(BehaviorRow(R"("Duration": 1, "times": [0.5], "battleSkills": [13])"));
  arena.Defender(Arena::kPost, 0);
  arena.Defender(Arena::kPost, 1);
  BattleBehavior& skill = Made(arena, EBattleBehaviorType::HeroSkill);
  const int seed = arena.battle->Random.getSeed();
  Roles targets;
  skill.PreGetTargets(arena.A(), targets);
  EXPECT_EQ(targets, (Roles{&arena.D(0), &arena.D(1)}));
  EXPECT_EQ(arena.battle->Random.getSeed(), seed);
  EXPECT_EQ(skill.GetSkillMaxHitCount(), 3);
}

TEST(Behavior, WhoGivesWayToWhom) {
  Arena arena;
  BattleRole& role = arena.A();
  const std::string letters = "IGFSDUCAHP";
  Behavior* const kinds[] = {role.RoleBehaviors[Type::Idle],
                             role.RoleBehaviors[Type::GetClose],
                             role.RoleBehaviors[Type::Follow],
                             role.RoleBehaviors[Type::Stiff],
                             role.RoleBehaviors[Type::Death],
                             role.RoleBehaviors[Type::UncontrollableBehavior],
                             role.RoleBehaviors[Type::Charge],
                             &Made(arena, EBattleBehaviorType::Attack, Arena::kStrike),
                             &Made(arena, EBattleBehaviorType::HeroSkill, Arena::kStrike),
                             &Made(arena, EBattleBehaviorType::PetSkill, Arena::kStrike)};
  const auto interrupters = [&](char running) {
    std::string found;
    for (std::size_t i = 0; i < letters.size(); ++i)
      if (kinds[letters.find(running)]->IsCanbeInterrupt(kinds[i])) found += letters[i];
    return found;
  };
  const std::pair<char, std::string> cases[] = {{'I', letters}, {'G', letters}, {'S', "GFSDUCAHP"},
                                                {'D', ""},      {'U', "D"},     {'C', ""},
                                                {'A', "FDUHP"}, {'H', "DUC"}};
  for (const auto& [running, expected] : cases) EXPECT_EQ(interrupters(running), expected) << running;
  kinds[letters.find('H')]->As<SkillBehavior>()->isInterrupted = true;
  EXPECT_EQ(interrupters('H'), letters);
}

TEST(Behavior, WhatKeepsOneFromStarting) {
  Arena arena;
  BattleRole& role = arena.A();
  BattleBehavior& attack = Made(arena, EBattleBehaviorType::Attack, Arena::kStrike);
  BattleBehavior& skill = Made(arena, EBattleBehaviorType::HeroSkill, Arena::kSuperSkill);
  const auto mayStart = [&] {
    return std::string(attack.StartConditionCheck(role) ? "attack" : "") +
           (skill.StartConditionCheck(role) ? "skill" : "");
  };
  EXPECT_EQ(mayStart(), "attackskill");
  role.AddStatusMask(Bits(ERoleStatus::Silence));
  EXPECT_EQ(mayStart(), "attack");
  role.RemoveStatusMask(Bits(ERoleStatus::Silence));
  role.AddStatusMask(Bits(ERoleStatus::Fear));
  EXPECT_EQ(mayStart(), "skill");
  role.RemoveStatusMask(Bits(ERoleStatus::Fear));
  role.CdManager.SetCd(attack.ID, 0.01);
  EXPECT_EQ(mayStart(), "skill");
  arena.battle->End(0, false);
  EXPECT_EQ(mayStart(), "");

  for (int frame = 0; frame < 30; ++frame) role.UpdateBehavior();  // a little less than a second
  EXPECT_FALSE(role.DoBehavior(role.RoleBehaviors[Type::Stiff]));
  role.UpdateBehavior();
  EXPECT_TRUE(role.DoBehavior(role.RoleBehaviors[Type::Stiff]));
}

// An attacker at (0, 0) that moves 0.1 a frame, and its target.
class Moving : public testing::Test {
 protected:
  Moving() {
    role.Position = {0, 0};
    role.Data->Set(ERoleProperty::MoveSpeed, 3);
    role.Aggro->SetTarget(&target);
  }
  void Begin(Type type) { role.DoBehavior(role.RoleBehaviors[type]); }

  Arena arena;
  BattleRole &role = arena.A(), &target = arena.D();
};

TEST_F(Moving, AnAdvanceStopsTurningNearItsDestinationAndEndsFacingForward) {
  role.AI->SetDestination({0, 0.35});
  Begin(Type::Advance);
  for (int frame = 0; frame < 5; ++frame) role.UpdateBehavior();
  EXPECT_TRUE(Near(role.Position, {0, 0.3})) << "one step past it, and one back";
  EXPECT_TRUE(Near(role.Direction, {0, 1}));
  Begin(Type::Follow);
  EXPECT_TRUE(Near(role.Direction, {1, 0}));
}

TEST_F(Moving, GettingCloseTakesASecondStepAsideWhenPushedBackAndEndsWithinOne) {
  target.Position = {0, 5.1};
  Begin(Type::GetClose);
  role.UpdateBehavior();
  role.Position = {0, 0};
  role.UpdateBehavior();
  const double slant = 0.1 / std::sqrt(2);
  EXPECT_TRUE(Near(role.Position, {slant, 0.1 + slant}));

  role.Position = {0, 4.15};
  role.UpdateBehavior();
  EXPECT_TRUE(role.CurrentBehavior->Is<IdleBehavior>());
  EXPECT_TRUE(role.CurrentBehavior->As<IdleBehavior>()->CheckIsAttackIdle());
  EXPECT_TRUE(Near(role.Direction, {0, 1}));
}

TEST_F(Moving, AChargeRunsAtItsOwnSpeedUntilItsTargetIsGone) {
  target.Position = {-5, 0};
  role.ChargeTarget = &target;
  role.Data->Set(ERoleProperty::ChargeSpeedFactor, 4);
  Begin(Type::Charge);
  role.UpdateBehavior();
  EXPECT_TRUE(Near(role.Position, {-0.4, 0}));
  role.Position = {0, 0};
  role.UpdateBehavior();
  EXPECT_TRUE(Near(role.Position, {-0.8, 0})) << "pushed back, it steps twice";
  role.ChargeTarget = nullptr;
  role.UpdateBehavior();
  EXPECT_TRUE(role.CurrentBehavior->Is<IdleBehavior>());
}

TEST(Behavior, OnlyTheDeathOfAHeroThatWasNotSummonedIsAnnounced) {
  Arena arena;
  arena.Attacker();
  arena.Attacker(Arena::kPost, 1);
  arena.Pet(0, 2);
  Roles announced;
  arena.Build().Scene->AddEvent(EBattleRoleEvent::RoleDead,
                                [&](EventArgs args) { announced.push_back(args[0].As<BattleRole>()); });
  arena.A(1).isSummon = true;
  for (BattleRole* role : arena.battle->Attackers) {
    role->DoBehavior(role->RoleBehaviors[Type::Death]);
    EXPECT_EQ(role->Get(ERoleProperty::Hp), 0);
  }
  EXPECT_EQ(announced, Roles{&arena.A(0)});
  EXPECT_FALSE(arena.A(1).isSummon);
}

TEST(Behavior, SeveralAttacksComeInTheirOrderAndAFaultyOrderDoesNoHarm) {
  const std::pair<std::string, std::string> cases[] = {
      {R"("BossAttacks": [21, 22, 23], "BossAttacksOrder": [2, 0, 0, 1])", "23 21 21 22 23 "},
      {R"("BossAttacks": [21, 22])", "21 21 21 21 21 "},
      {R"("BossAttacks": [21, 22], "BossAttacksOrder": [1, 7])", "22 "},
      {R"("ChiefType": "Boss", "BossAttacks": [21, 22], "BossAttacksOrder": [1, 0])", "22 21 22 21 22 "},
      {R"("ChiefType": "Boss")", ""}};
  for (const auto& [cells, expected] : cases) {
    Arena::Rows rows{{"BattleRoleConfig", R"({"id": 9, )" + cells + "}"}};
    for (const std::string id : {"21", "22", "23"})
      rows.push_back({"BattleBehaviorConfig", R"({"id": )" + id + R"(, "Duration": 0.2, "Cd": 0.1})"});
    Arena arena(rows);
    arena.Defender(9);
    std::string attacks;
    arena.D().AddEvent(EBattleRoleEvent::RoleAttackCast, [&](EventArgs args) {
      attacks += std::to_string(args[1].As<BattleBehavior>()->ID) + " ";
    });
    arena.Step(240);
    EXPECT_EQ(attacks.substr(0, 15), expected) << cells;
  }
}

TEST(Behavior, APetStandsOnItsTargetAndComesFromSixSidesInTurn) {
  Arena arena;
  arena.Attacker();
  arena.Pet(0, 1);
  BattleRole& pet = arena.A(1);
  pet.Aggro->SetTarget(&arena.D());
  const double wide = std::sqrt(3) / 2;
  for (const QNVector2d facing :
       {QNVector2d(0, -1), {0, 1}, {-wide, -0.5}, {wide, 0.5}, {-wide, 0.5}, {wide, -0.5}, {0, -1}}) {
    pet.DoStartBehavior(*pet.RoleBehaviors[Type::Attack]);
    EXPECT_TRUE(Near(pet.Direction, facing));
    EXPECT_TRUE(Near(pet.Position, arena.D().Position));
  }
}

TEST(Behavior, APetKeepsOffABossWhileItCasts) {
  Arena arena(BehaviorRow(R"("Duration": 1, "petSkillPos": "EnemyCenter", "skillOffset": [-2, 9, 1])"));
  arena.Attacker();
  OrdnanceData& record = arena.Pet(0, 1);
  record.ordnance_useSkillDic->Set(1, 9);
  record.ordnance_activeSkillDic->Set(9, 1);
  arena.Defender(Arena::kBoss);
  BattlePet& pet = *arena.A(1).As<BattlePet>();
  const OrdnanceLocalInfo& skill = *pet.petSkillInfo.TryGetValue(9);
  SkillUsableChecker usable(pet, skill.Behavior);
  arena.battle->isFightingState = arena.battle->IsEnemyPetSkill = true;
  EXPECT_TRUE(usable.Check());

  pet.Aggro->SetTarget(&arena.D());
  pet.DoBehavior(skill.Behavior);
  EXPECT_TRUE(Near(pet.Position, arena.D().Position + QNVector2d(-2, 1)));
  EXPECT_EQ(pet.CdManager.GetCd(9), 2);
  EXPECT_TRUE(arena.battle->IsMyPetSkill);

  for (int frame = 0; frame < 31; ++frame) pet.UpdateBehavior();
  EXPECT_TRUE(Near(pet.Position, arena.D().Position));
  EXPECT_FALSE(arena.battle->IsMyPetSkill);
  pet.CdManager.ClearCd();
  EXPECT_FALSE(usable.Check()) << "once in a battle";
}

TEST(Behavior, ASkillSpendsRageAndTellsTheUnitThenTheScene) {
  Arena arena;
  arena.Attacker().Anger = Fixed(700);
  BattleRole& role = arena.A();
  std::string told;
  role.AddEvent(EActionEvent::CastSkill, [&](EventArgs) { told += "action "; });
  role.AddEvent(EBattleRoleEvent::RoleSkillCast, [&](EventArgs) { told += "unit "; });
  role.Scene->AddEvent(EBattleRoleEvent::RoleSkillCast,
                       [&](EventArgs args) { told += args[2].ToString() + "s "; });
  role.currentSkill_SPEED = 4;
  role.DoBehavior(&Made(arena, EBattleBehaviorType::HeroSkill, Arena::kSuperSkill));
  EXPECT_EQ(told, "unit 0.25s action ");
  EXPECT_EQ(role.Get(ERoleProperty::Rage), 0);
  EXPECT_EQ(arena.battle->State, EBattleState::Skill);
  EXPECT_EQ(arena.battle->logicEventList.back().As<HeroSkillCastData>()->SkillID, Arena::kSuperSkill);
}

}  // namespace
}  // namespace BattleSystem
