/*
 * Checks single units over their life: how their numbers are put together, how behaviors follow
 * one another, what status flags do to them, and where chiefs and pets get their attacks and
 * skills. Most tests fill in records first, let the arena build the battle from them, then step it
 * frame by frame and look at the unit. A few small helpers are checked at the end.
 */
#include <gtest/gtest.h>

#include <functional>

#include "battle/arena.h"
#include "battle/sim/demo_utils.h"
#include "battle/sim/minds/ai.h"
#include "battle/sim/minds/behaviors.h"
#include "support/caught_game_log.h"

using namespace BattleSystem;
using enum ERoleProperty;

namespace {

TEST(RoleData, CombinesItsParts) {
  Arena arena;
  BattleRoleData& data = *arena.A().Data;
  // Fixed values are added before the factors apply: (100 + 20) * (1 + 0.25 - 0.5) = 90.
  data.AddFixedValue(Attack, 20);
  data.AddFactorValue(Attack, 0.25);
  data.SubFactorValue(Attack, 0.5);
  EXPECT_EQ(data[Attack], 90);
  // The fixed 5 is kept apart from the dynamic part, which falls from 1000 to -5; reading Hp gives
  // their sum, 0.
  data.AddFixedValue(Hp, 5);
  data.SubDynamicProps(Hp, 1005);
  EXPECT_EQ(std::pair(data[Hp], data.GetDynamicProps(Hp)), std::pair(0.0, -5.0));
  EXPECT_THROW(data.Get(Count), std::out_of_range);

  CaughtGameLog log;
  // The log level is shared by the whole program, so the old one is put back right after the call.
  const auto level = TolvekCore::Log::Level.exchange(TolvekCore::Log::LogLevel::Warning);
  data.Set(MaxHp, 3);
  TolvekCore::Log::Level = level;
  EXPECT_EQ(log.Take(), "Waining:非动态属性不能直接设置 ： MaxHp\n");

  data.Set(Hp, 1);
  data.SetInitValue(MaxTroops, 1000);
  data.SetInitValue(MaxHp, 3);
  // 1000 troops at 1 of 3 Hp make 333.3, rounded up so that a unit with Hp left doesn't lose a
  // started troop. A MaxHp of 0 gives 0 instead of a division by zero.
  EXPECT_EQ(data.Troops(), 334);
  data.SetInitValue(MaxHp, 0);
  EXPECT_EQ(data.Troops(), 0);
}

TEST(Chief, TakesItsNumbersFromItsRecord) {
  Arena arena;
  FightRoleData& record = arena.Attacker(Arena::kFighter, 12);
  // Record numbers are in ten-thousandths. Hp 12 is cut to the maximum of 10, in the record too,
  // and ms 0.25 raises the original speed of 4 to 4 * 1.25 = 5.
  record.Hp = 120000, record.MaxHp = 100000, record.ms = 2500, record.ra = 5000, record.tx_def = 70000;
  BattleRole& hero = arena.A();
  for (const auto [property, value] : {std::pair{Hp, 10.0},
                                       {OriginRealMaxHp, 10},
                                       {MoveSpeed, 5},
                                       {OriginMoveSpeed, 4},
                                       {RA, 1.5},
                                       {RageAdd, 0.5},
                                       {TX_Defense, 7},
                                       {DR, 1},
                                       {MaxRage, 1000}}) {
    EXPECT_EQ(hero.Get(property), value) << platform::NameOf(property);
  }
  EXPECT_EQ(record.Hp, 100000);
  EXPECT_EQ(hero.Data->RowNumber, 2);

  // MS is now 0.25 + 0.75 = 1, which doubles the speed of 4 to 8; DR 1 + 0.5 becomes the attack
  // speed. The events come after the values, because their listeners work with what is stored by
  // then.
  hero.Data->AddFixedValue(MS, 0.75);
  hero.Data->AddFixedValue(DR, 0.5);
  hero.Raise(EBattleRoleEvent::RoleMSChange);
  hero.Raise(EBattleRoleEvent::RoleDRChange);
  EXPECT_EQ(std::pair(hero.Get(MoveSpeed), hero.currentAttack_SPEED), std::pair(8.0, 1.5f));
}

TEST(Role, TellsItsState) {
  Arena arena;
  arena.Defender().Hp = Fixed(120.5);
  arena.Step();
  EXPECT_EQ(arena.D().ToString(), "E,2,post,SimpleVector2(5.0000, 0.0000),120.5");
  // The text must match to the letter, with its spelling, spaces and line ends.
  EXPECT_EQ(arena.D().GetLogStr("more"),
            " ---------------------------------Defebderpost1---------------------------------------- \r\n"
            "more 位置: SimpleVector2(5.0000, 0.0000) 方向: SimpleVector2(-1.0000, 0.0000)\r\n"
            " 目标: post 目的地：SimpleVector2(0.0000, 0.0000) AI：ABD_GetClose\r\n"
            " 属性: 生命：120.5 移动速度：0\r\n"
            " ----------------------------------------------------------------------------- \r\n\r\n");
}

// A behavior steered from the test: fire receives the time of each timeline event, and goesOn =
// false ends the behavior before its Duration.
struct Scripted : Behavior {
  std::function<void(double time)> fire = [](double) {};
  bool goesOn = true;
  void OnBehaviorActivity(BattleRole&, double time) override { fire(time); }
  bool OnBehaviorUpdate(BattleRole&) override { return goesOn; }
};

TEST(Avatar, RunsItsBehaviorsTimeline) {
  Arena arena;
  ZRBattle& battle = arena.Start();
  BattleRole& role = arena.A();
  role.SetAIEnable(false);
  Scripted &first = *battle.New<Scripted>(), &second = *battle.New<Scripted>();
  std::vector<std::pair<int, double>> fired;
  for (const double time : {0.0, 0.5, 0.51, 0.52}) first.AddActionEvent(time, nullptr);
  first.Duration = 1;
  first.fire = [&](double time) {
    fired.emplace_back(battle.Frame, time);
    // The switch happens while the timeline of the first behavior is being run. Frame 16 stands at
    // 16 / 30 = 0.533, past 0.52 as well, but that event belongs to the behavior just left and
    // must not fire.
    if (time == 0.51) role.DoStartBehavior(second);  // its timeline is shorter
  };
  EXPECT_FALSE(role.DoBehavior(nullptr));
  EXPECT_TRUE(role.DoBehavior(&first));
  EXPECT_TRUE(role.DoBehavior(&second));
  EXPECT_EQ(role.CurrentBehavior, &first) << "true doesn't say that it has switched";
  arena.Step(16);
  EXPECT_EQ(fired, (decltype(fired){{16, 0.5}, {16, 0.51}}));

  second.Duration = 1;
  // A Duration of 1 is 30 frames, and the unit is idle one frame later.
  EXPECT_EQ(arena.StepUntil([&] { return role.CurrentBehavior->Is<IdleBehavior>(); }), 16 + 31);
  second.goesOn = false;
  role.DoBehavior(&second);
  arena.Step();
  // The Duration is taken off the time passed even when a behavior ends early, so the next one
  // starts at 1/30 - 1, below zero.
  EXPECT_EQ(role.CurrentBehavior->TimePassed, BattleDefine::FRAME_DELTA - 1) << "what was left carries over";
}

TEST(Role, ThinksAndLooksRoundInItsOwnRhythm) {
  struct Counter : IStatusChecker {
    ZRBattle* battle = nullptr;
    std::vector<int> frames;
    bool Check() override { return frames.push_back(battle->Frame), false; }
  } thinks;
  Arena arena;
  thinks.battle = &arena.Build();
  arena.A().AI->SetStatusChecker("counted", &thinks);
  std::vector<int> looks;
  arena.A().AddEvent(EBattleRoleEvent::AggroTargetChange,
                     [&](EventArgs) { looks.push_back(arena.battle->Frame); });
  arena.Step(28);
  // It thinks every 7 frames and looks round every 9, both from frame 0. The event comes with each
  // look, whether or not the target is a new one.
  EXPECT_EQ(thinks.frames, (std::vector{0, 7, 14, 21, 28}));
  EXPECT_EQ(looks, (std::vector{0, 9, 18, 27}));
}

TEST(Role, ObeysItsStatus) {
  Arena arena;
  for (const int place : {0, 1, 2}) arena.Attacker(Arena::kPost, place);
  arena.Start();
  int deaths = 0;
  arena.battle->Scene->AddEvent(EBattleRoleEvent::RoleDead, [&](EventArgs) { ++deaths; });
  using enum ERoleStatus;
  // Both fall below zero, but ShallowGrave holds A(0) at 1 Hp while A(1) dies.
  for (const int i : {0, 1}) arena.A(i).Data->Set(Hp, -5);
  arena.A(0).AddStatusMask(Bits(ShallowGrave));
  arena.A(2).AddStatusMask(Bits(Petrify));
  arena.D().AddStatusMask(Bits(Confuse));  // turns on friends, but has none
  arena.Step(10);
  // A(1) is dead already; dying again must not raise RoleDead a second time.
  arena.A(1).SetRoleDie();

  EXPECT_EQ(arena.A(0).Get(Hp), 1);
  EXPECT_TRUE(arena.A(1).StatusCheck(Death));
  EXPECT_EQ(deaths, 1);
  EXPECT_FALSE(arena.A(1).DoBehavior(arena.A(1).RoleBehaviors[EBehaviorType::Advance]));
  EXPECT_TRUE(arena.A(2).CurrentBehavior->Is<UncontrollableBehavior>());
  EXPECT_EQ(arena.D().StatusMask(), Bits(Confuse, Stun));
}

TEST(DummyRole, ActsForItsRootCaster) {
  Arena arena;
  ZRBattle& battle = arena.Start();
  DummyRole &first = *battle.New<DummyRole>(battle), &second = *battle.New<DummyRole>(battle);
  // The chain runs from second over first to D(0). Enemies, the Caster of an effect and Data are
  // all those of D(0), so a dummy can stand in at any depth.
  first.Init(arena.D(), nullptr);
  second.Init(first, nullptr);
  Roles enemies;
  EXPECT_EQ(second.GetInteractiveAvatars(ERoleRelationType::Enemy, enemies, true, true), Roles{&arena.A()});
  EXPECT_EQ(arena.Give(arena.A(), 1, second)->Caster, &arena.D());
  EXPECT_EQ(second.Data, arena.D().Data);

  battle.Scene->AddObject(second);
  // The dummy lasts through one step beside the two units and is gone after the next.
  arena.Step();
  EXPECT_EQ(battle.Scene->Objects().size(), 3u);
  arena.Step();
  EXPECT_EQ(battle.Scene->Objects().size(), 2u);
}

TEST(Chief, GoesThroughItsAttacksInOrder) {
  // BossAttacksOrder holds indexes into BossAttacks and starts over at its end. Without it the
  // first attack repeats; the index 5, which has no attack, ends the sequence after 12; and an
  // order without attacks yields none.
  const std::pair<std::string, std::string> cases[] = {
      {R"("BossAttacks": [11, 12, 13], "BossAttacksOrder": [2, 0, 1])", "13 11 12 13 "},
      {R"("BossAttacks": [11, 12])", "11 11 11 11 "},
      {R"("BossAttacks": [11, 12], "BossAttacksOrder": [1, 5, 0])", "12 "},
      {R"("BossAttacksOrder": [1])", ""},
  };
  for (const std::string kind : {"Hero", "Boss"}) {
    for (const auto& [columns, expected] : cases) {
      Arena::Rows rows{{"BattleRoleConfig", R"({"id": 9, "ChiefType": ")" + kind + "\", " + columns + "}"}};
      for (const std::string id : {"11", "12", "13"})
        rows.push_back({"BattleBehaviorConfig", R"({"id": )" + id + R"(, "Duration": 0.5, "Cd": 0.2})"});
      Arena arena(rows);
      arena.Attacker(9);
      std::string attacks;
      arena.A().AddEvent(EBattleRoleEvent::RoleAttackCast, [&](EventArgs args) {
        attacks += std::to_string(args[1].As<BattleBehavior>()->ID) + " ";
      });
      // 300 frames are 10 seconds, enough for more than four attacks of 0.5 with a cooldown of
      // 0.2. Each ID takes three characters with its space, so 12 characters hold four.
      arena.Step(300);
      EXPECT_EQ(attacks.substr(0, 12), expected) << kind << columns;
    }
  }
}

TEST(Chief, SwitchesLeaveSkillsOut) {
  Arena arena({{"DelayEffectConfig", R"({"id": 7, "EffectStatus": ["Burn"]})"},
               {"DelayEffectConfig", R"({"id": 8, "EffectStatus": ["Slow"]})"}});
  for (FightRoleData* record : {&arena.Attacker(), &arena.Defender()}) {
    record->ActiveSkill = Arena::Skill(Arena::kSuperSkill);
    record->PassiveSkills = {Arena::Skill(7), Arena::Skill(8)};
  }
  // Both switches are static and are read while the battle is set up, so they are set before Start
  // and put back after it. ignoreIndex counts from 1: it drops the first passive skill, Burn, and
  // leaves Slow.
  DemoUtils::BanEnemySkill = true, DemoUtils::ignoreIndex = 1;
  arena.Start();
  DemoUtils::BanEnemySkill = false, DemoUtils::ignoreIndex = 0;
  EXPECT_EQ(arena.A().StatusMask(), Bits(ERoleStatus::Slow));
  EXPECT_TRUE(DemoUtils::CheckIsSuperSkill(nullptr, arena.A().RoleBehaviors[EBehaviorType::SuperSkill]));
  EXPECT_FALSE(arena.D().RoleBehaviors[EBehaviorType::SuperSkill] || arena.D().m_rageSkillSystem);
}

TEST(Pet, TakesItsSkillsFromItsOrdnance) {
  Arena arena;
  arena.Attacker();
  OrdnanceData& record = arena.Pet(0, 1);
  // The entries with 0 and 77 yield no skill. The one left, from entry 3, becomes PetSkill(1), so
  // behaviors are numbered by the skills kept and not by entry.
  record.ordnance_useSkillDic->Entries = {{1, 0}, {2, 77}, {3, Arena::kSuperSkill}};
  record.ordnance_activeSkillDic->Set(Arena::kSuperSkill, 4);
  arena.Attacker(Arena::kPet, 2);
  // The log must be caught before A(1) is asked for, since that call builds the battle and with it
  // the pet that has no ordnance.
  CaughtGameLog log;
  BattlePet& pet = *arena.A(1).As<BattlePet>();
  ASSERT_EQ(pet.petSkillInfo.Count(), 1);
  EXPECT_EQ(pet.petSkillInfo[Arena::kSuperSkill].Level, 4);
  EXPECT_TRUE(pet.RoleBehaviors[BehaviorTable::PetSkill(1)]->Is<PetSkillBehavior>());

  EXPECT_EQ(log.Take(), "Error:pet 3 has no OrdnanceData: it gets no skills\n");
  arena.Step(30);
  EXPECT_FALSE(arena.A(2).RoleBehaviors[EBehaviorType::Attack]);
}

// ---- the small tools ----

TEST(DemoUtils, PlaceTroopsAndSplitStratagemIds) {
  EXPECT_EQ(std::tuple(DemoUtils::GetTrooColumn(5, 0), DemoUtils::GetTrooColumn(5, 1),
                       DemoUtils::GetTrooColumn(12, 1)),
            std::tuple(1, 2, 0));
  // Ids come in blocks of 20 levels: 40 is the last of 21 to 40, hence level 20, and 43 is the
  // third from 41.
  for (const auto [id, first, expected] : {std::tuple{40, 21, 20}, {43, 41, 3}}) {
    int level = 0;
    EXPECT_EQ(DemoUtils::GetStrategyBattleBehaviorId(id, level), first);
    EXPECT_EQ(level, expected);
  }
}

TEST(ActionEx, CallsSomeOnlyOnce) {
  ActionEx<int> action;
  std::string heard;
  const ActionEx<int>::Callback once = [&](int) { heard += "once "; };
  action.AddListener(once, true);
  action.AddListener([&](int number) { heard += std::to_string(number) + " "; });
  // This leaves the one-time listener in place: it is still called on the first Invoke, after the
  // lasting one although it was added earlier.
  action.RemoveListener(once);
  action.Invoke(1);
  action.Invoke(2);
  EXPECT_EQ(heard, "1 once 2 ");
}

}  // namespace
