#include <gtest/gtest.h>

#include <functional>

#include "battle/arena.h"
#include "battle/sim/minds/ai_kinds.h"
#include "battle/sim/minds/behaviors.h"
#include "battle/sim/units/aggro.h"

namespace BattleSystem {
namespace {

struct BareAI : AI {};
struct Switch final : IStatusChecker {
  bool on = false;
  bool Check() override { return on; }
};

std::string_view Decide(AI& ai) {
  ai.Update();
  ai.DoDecision();
  return ai.Decision;
}

TEST(AI, WeighsWhatMatches) {
  const struct {
    const char* what;
    std::vector<std::pair<double, double>> weightsAndSkews;
    std::string_view chosen;
  } cases[] = {{"none", {}, "ABD_Default"},
               {"the heaviest", {{1, 0}, {3, 0}, {2, 0}}, "b"},
               {"the first of equals", {{2, 0}, {2, 0}}, "a"},
               {"0 wins outright", {{5, 0}, {0, 0}, {9, 0}}, "b"},
               {"half the skew counts", {{3, 0}, {1, 5}, {1, 3}}, "b"},
               {"below 0 none displaces the first", {{-5, 0}, {-1, 0}}, "a"}};
  Arena arena;
  for (const auto& c : cases) {
    AI& ai = *arena.Build().New<BareAI>();
    ai.SetSkewBalance(0.5);
    const char* name = "abc";
    for (const auto& [weight, skew] : c.weightsAndSkews) ai.AddDecisions({name++, 1}, weight, skew, {{}});
    EXPECT_EQ(Decide(ai), c.chosen) << c.what;
  }
}

TEST(AI, DecidesByItsStatusesAndTellsOnlyThatDecisionsListeners) {
  Arena arena;
  AI& ai = *arena.Build().New<BareAI>();
  Switch hungry, fed;
  ai.AddDecisions("eat", 1, 0,
                  {{.Positive = {"unknown"}}, {.Positive = {"hungry"}, .Negative = {"poor", "unknown"}}});
  ai.SetStatusChecker("hungry", &hungry);
  ai.SetStatusChecker("poor", &fed, true);
  EXPECT_THROW(ai.AddDecisions("eat", 1, 0, {}), std::invalid_argument);
  std::string done;
  const AI::DecisionDoneCallBack chew = [&] { done += "chew "; }, swallow = [&] { done += "swallow "; };
  ai.AddDecisionListeners("eat", {chew, swallow});
  ai.AddDecisionListeners(AI::ABD_DEFAULT, {[&] { done += "rest "; }});

  hungry.on = true;
  EXPECT_EQ(Decide(ai), "ABD_Default");
  ai.StatusChange = false;
  ai.Update();
  EXPECT_FALSE(ai.StatusChange);
  fed.on = true;
  EXPECT_EQ(Decide(ai), "eat");
  EXPECT_TRUE(ai.StatusChange);

  fed.on = false;
  ai.SetStatusChecker("poor", nullptr);
  ai.removeDecisionListener("eat", chew);
  EXPECT_EQ(Decide(ai), "eat");
  ai.removeDecisions("eat");
  EXPECT_EQ(Decide(ai), "ABD_Default");
  EXPECT_EQ(done, "rest chew swallow swallow rest ");
}

// A fighter at (0, 0) that reaches 2, at the edge of a target of radius 1, with a super skill but no rage.
struct Duel {
  static BattleRole& Fighter(Arena& arena) {
    arena.Attacker(Arena::kFighter).ActiveSkill = Arena::Skill(Arena::kSuperSkill);
    return arena.A();
  }
  Duel() {
    role.Position = {0, 0};
    role.AI->SetDestination({10, 0});
    target.Position = {3, 0};
    role.Aggro->SetTarget(&target);
    arena.battle->isFightingState = true;
  }
  void Enrage() { role.Data->Set(ERoleProperty::Rage, 1000); }
  void Suffer(ERoleStatus status) { role.AddStatusMask(Bits(status)); }

  Arena arena;
  BattleRole &role = Fighter(arena), &target = arena.D();
};

TEST(HeroAI, ChoosesWhatTheMomentAsksFor) {
  const struct {
    const char* what;
    std::function<void(Duel&)> arrange;
    std::string decision, behavior;
  } cases[] = {
      {"just in reach", [](Duel&) {}, "Attack", "Attack"},
      {"out of reach", [](Duel& d) { d.target.Position.x = 3.01; }, "GetClose", "GetClose"},
      {"to the edge of a lock, at once",
       [](Duel& d) { d.role.Data->CollisionRadius = 0.5, d.role.Aggro->SetLockTarget(&d.role); }, "GetClose",
       "GetClose"},
      {"a new range forgets the radius", [](Duel& d) { d.role.AI->SetAttackRange(0, 2); }, "GetClose",
       "GetClose"},
      {"too far to see", [](Duel& d) { d.target.Position.x = 100; }, "Advance", "Advance"},
      {"no speed", [](Duel& d) { d.target.Position.x = 9, d.role.Data->Set(ERoleProperty::MoveSpeed, 0); },
       "GetClose", "Idle"},
      {"cooling down", [](Duel& d) { d.role.CdManager.SetCd(Arena::kStrike, 1); }, "Default", "Idle"},
      {"afraid", [](Duel& d) { d.Suffer(ERoleStatus::Fear); }, "Default", "Idle"},
      {"stunned", [](Duel& d) { d.Enrage(), d.Suffer(ERoleStatus::Stun); }, "Default", "Idle"},
      {"full rage", [](Duel& d) { d.Enrage(); }, "SuperSkill", "HeroSkill"},
      {"silenced", [](Duel& d) { d.Enrage(), d.Suffer(ERoleStatus::Silence); }, "Attack", "Attack"},
      {"steered by the player", [](Duel& d) { d.Enrage(), d.arena.battle->AutoFight = false; }, "Attack",
       "Attack"},
      {"before the first blow", [](Duel& d) { d.Enrage(), d.arena.battle->isFightingState = false; },
       "Attack", "Attack"},
      {"a charge before all", [](Duel& d) { d.Enrage(), d.role.ChargeTarget = &d.target; }, "Charge",
       "Charge"},
  };
  for (const auto& c : cases) {
    Duel duel;
    c.arrange(duel);
    EXPECT_EQ(Decide(*duel.role.AI), "ABD_" + c.decision) << c.what;
    EXPECT_EQ(duel.role.CurrentBehavior->ToString(), "BattleSystem." + c.behavior + "Behavior") << c.what;
  }
}

TEST(HeroAI, ARefusedSuperSkillIsAnnouncedAndCounted) {
  Duel duel;
  duel.Enrage();
  duel.role.RoleBehaviors[EBehaviorType::SuperSkill]->As<BattleBehavior>()->Enable = false;
  int ready = 0;
  duel.role.AddEvent(EAvatarEvent::BehaviorReady, [&](EventArgs) { ++ready; });
  duel.role.Scene->AddEvent(EAvatarEvent::BehaviorReady, [&](EventArgs) { ++ready; });
  Decide(*duel.role.AI);
  EXPECT_EQ(ready, 2);
  EXPECT_TRUE(duel.role.CurrentBehavior->Is<IdleBehavior>());
  EXPECT_EQ(duel.role.DoBehaviors.GetOrAdd(8), 1);
  EXPECT_EQ(duel.arena.battle->State, EBattleState::Skill);
}

TEST(HeroAI, OnlyAnAttackerIsPutOnItsDestination) {
  Arena arena;
  for (BattleRole* role : {&arena.A(), &arena.D()}) {
    role->Position = {0, 0};
    role->AI->SetDestination({0.25, 0});
    EXPECT_FALSE(role->AI->IsDestinationArrival());
    role->AI->SetDestination({0.24, 0});
    EXPECT_EQ(Decide(*role->AI), "ABD_Default");
  }
  EXPECT_EQ(arena.A().Position.x, 0.24);
  EXPECT_EQ(arena.D().Position.x, 0);
}

TEST(TroopAI, AFarTroopFollowsUntilItHasItsStatusesAndThenLetsOneChancePass) {
  Duel duel;
  BattleAI& ai = *duel.arena.battle->New<BFarTroopAI>(duel.role);
  ai.Init(duel.role);
  EXPECT_EQ(Decide(ai), "ABD_Follow");
  EXPECT_TRUE(duel.role.CurrentBehavior->Is<FollowBehavior>());

  Switch yes;
  yes.on = true;
  ai.SetStatusChecker(BFarTroopAI::ABS_FOLLOW_POS_ARRIVAL, &yes);
  ai.SetStatusChecker(BFarTroopAI::ABS_ROUND_FIRST_FIGHT, &yes);
  const int seed = duel.arena.battle->Random.getSeed();
  EXPECT_EQ(Decide(ai), "ABD_Attack");
  EXPECT_NEAR(duel.role.CdManager.GetCd(Arena::kStrike), 1.5, 1);
  EXPECT_EQ(duel.arena.battle->Random.getSeed(), seed);
  EXPECT_TRUE(duel.role.CurrentBehavior->Is<FollowBehavior>());
  duel.role.CdManager.ClearCd();
  Decide(ai);
  EXPECT_TRUE(duel.role.CurrentBehavior->Is<AttackBehavior>());
}

}  // namespace
}  // namespace BattleSystem
