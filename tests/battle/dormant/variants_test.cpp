/*
 * Tries out separate parts of the battle code one by one: two kinds of battle, a caster of special
 * skills, language texts, a quad tree, a hero's state machine and creation by name. Where a part
 * needs surroundings, a small arena or trial battle supplies them, and several tests fill in the
 * part's fields by hand before they call it.
 */
#include "battle/dormant/variants.h"
#include "base/error_of.h"
#include "battle/dormant/fsm.h"
#include "battle/dormant/quad_tree.h"
#include "battle/dormant/reflection_utils.h"
#include "battle/dormant/tool_hooks.h"
#include "battle/heard.h"
#include "battle/sim/minds/behaviors.h"
#include "battle/trial.h"
#include "support/caught_game_log.h"

using namespace BattleSystem;
using platform::Make;

namespace {

TEST(DrellBattle, TimesOutInIts121stFrame) {
  Arena arena;
  const auto scene = Make<BattleScene>();
  auto* drill = scene->region.New<DrellBattle>(*arena.registry, *scene, *arena.data, 0);
  drill->Start();
  drill->Update(10);
  EXPECT_TRUE(drill->IsEnd);
  EXPECT_EQ(drill->Frame, 121);
}

TEST(BattleDuel, TheStrongestMeetOnce) {
  Heard heard;
  Trial t("TauntEffect", "", {{"BattleRoleConfig", R"({"id": 1, "MoveSpeed": 0, "IsCanDuel": true})"}});
  auto* duel = t.battle->New<BattleDuel>(*t.battle);
  duel->_battle = t.battle.Get();
  duel->_myTeam = {&t.a, &t.a2};
  duel->_enemyTeam = {&t.d, &t.d2};
  duel->_duelSkill = &t.MakeSkill(8);
  // Makes d2 the strongest of its team, so the duel must pick it over d.
  t.d2.Data->SetInitValue(ERoleProperty::Strength, 5000);
  heard.All<EActionEvent>(t.a, "a.");
  // Starts at 1 because the call that succeeds ends the loop uncounted. The bound of 999 keeps a
  // Check that never succeeds from hanging the test.
  int checks = 1;
  while (!duel->Check() && checks < 999) ++checks;
  EXPECT_EQ(checks, 450);
  duel->DoDuel();
  t.Step();
  EXPECT_EQ(t.Take(), "8:a<d2 8:a2<d2 ");
  EXPECT_EQ(heard.Take(), "a.DuelLose a.Duel ");
  EXPECT_FALSE(duel->Check());
}

TEST(SpecialSkillStratagemsCaster, CastsEachOnceFromTheLastAndOneAtATime) {
  Heard heard;
  Trial t("TauntEffect", "");
  auto* caster = t.battle->New<SpecialSkillStratagemsCaster>();
  caster->_battle = t.battle.Get();
  caster->_team = {caster->Caster = &t.d};
  auto* behavior = t.battle->BattleCreater.CreateBattleBehavior(EBattleBehaviorType::None,
                                                                &t.Row<BattleBehaviorConfig>(3), {});
  for (int i = 0; i < 2; ++i) caster->_infos.emplace_back(*behavior, *Make<SpecialSkillData>());
  heard.On(*t.d.Scene, EBattleEvent::ThirtySixSkillCast);
  // Two entries and three rounds of 30 steps: entry 1 is cast in the first, entry 0 in the second,
  // and nothing is left for the third.
  for (const char* expected : {"ThirtySixSkillCast(1,1) ", "ThirtySixSkillCast(0,1) ", ""}) {
    for (int frame = 0; frame < 30; ++frame, t.Step()) {
      // Set again before each Update, because the step in between runs the battle and may leave
      // this state.
      t.battle->State = EBattleState::Attack;
      caster->Update();
    }
    EXPECT_EQ(heard.Take(), expected);
  }
}

TEST(BattleLang, FillsInNumberedPlacesAndNothingElse) {
  CaughtGameLog log;
  using TolvekCore::Log;
  const auto level = Log::Level.exchange(Log::LogLevel::Warning);
  BattleLang::InitLanguagePackage("// c=d\n a = b\\n= \r\nno sign\na=again\nhit={1} {0}%s%n{2}{x}{0:D9}{");
  Log::Level = level;
  const platform::Any arguments[] = {"{1}", 7};
  // The first sign splits the line, so the second belongs to the value. The key is trimmed; the
  // value keeps its leading space, loses the trailing ones, and has its written \n turned into a
  // line break. The later a=again is logged and does not replace it.
  EXPECT_EQ(BattleLang::get("a"), " b\n=");
  // The inserted "{1}" is not filled in a second time, and {2}, which has no argument, stays as it
  // is.
  EXPECT_EQ(BattleLang::get("hit", arguments), "7 {1}%s%n{2}{x}{0:D9}{");
  EXPECT_NE(log.text.find("已经包含Key为a的"), std::string::npos);
  BattleLang::InitLanguagePackage("");
  EXPECT_EQ(BattleLang::get("a"), "(a)cannot find");
}

TEST(QuadTree, SplitsFollowsAndMerges) {
  Arena arena;
  QuadTree tree({0, 0, 100, 100});
  std::vector<NodeData*> entries;
  const auto add = [&](QNVector2d place) {
    auto* unit = arena.Build().New<BattleRole>(*arena.battle);
    unit->Data = arena.A().Data;
    unit->Position = place;
    tree.AddNode(*entries.emplace_back(arena.battle->New<NodeData>(*unit)));
  };
  const auto found = [&](QNRect rect) {
    std::vector<SceneObject*> objects;
    entries[1]->Owner->Query(rect, objects);
    return objects.size();
  };
  add({50, 50});
  for (int i = 0; i < 9; ++i) add({10. + i, 10});
  // Lies outside the tree and gets no owner, so ten entries are counted and the tree is still
  // whole; the next one inside splits it.
  add({200, 0});
  EXPECT_FALSE(tree.isSplit || entries.back()->Owner);
  add({90, 90});
  EXPECT_EQ(entries[0]->Owner, &tree);
  EXPECT_EQ(entries.back()->Owner, tree.nodes[0].get());
  // A query goes by nodes and not by exact places: a rect that ends far from x = 10 still gives
  // the nine units of its quarter. One that reaches beyond the quarter gives the whole tree, 11
  // units.
  EXPECT_EQ(found({1, 1, 1, 1}), 9u);
  EXPECT_EQ(found({1, 1, 60, 1}), 11u);

  entries[2]->Obj->Position = entries[3]->Obj->Position = {90, 10};
  tree.Update();
  EXPECT_EQ(tree.nodes[3]->nodeNum, 2);
  tree.Remove(*entries[2]);
  tree.RefreshNode();
  EXPECT_FALSE(tree.isSplit);
  EXPECT_EQ(tree.nodeNum, 10);

  // Equal rects cannot be separated by splitting, so the depth has to stop at MAX_LEVEL.
  for (int i = 0; i < 20; ++i)
    tree.AddNode(*entries.emplace_back(arena.battle->New<NodeData>(QNRect(0, 0, 0.1, 0.1))));
  EXPECT_EQ(entries.back()->Owner->level, QuadTree::MAX_LEVEL);
}

TEST(Hero, ReportsItsStateMachine) {
  Arena arena;
  BattleHero& hero = *arena.A().As<BattleHero>();
  std::string entered;
  // Reads the machine from within the callback, so the new state must already be the current one.
  hero.OnAIStateChanged = [&](BattleRole& role) { entered = role.StateMachine().CurrentStateNode()->Name; };
  hero.InitStateMachine();
  EXPECT_EQ(hero.StateMachine().CurrentStateId(), 7);
  hero.StateMachine().ChangeState(3);
  EXPECT_EQ(entered, "攻击");
}

TEST(ReflectionUtils, MakeOnlyWhatWasEntered) {
  struct Sword : IReflectionCreatable {
    std::vector<platform::Any> args;
    void SetData(const std::vector<platform::Any>& given) override { args = given; }
  };
  struct Axe : Sword {};
  ReflectionUtils::Enter<Sword>("Sword");
  EXPECT_EQ(ReflectionUtils::Create(ReflectionData<Sword>{"Sword", {7}})->args.at(0).Get<int>(), 7);
  EXPECT_EQ(ReflectionUtils::Create(ReflectionData<Sword>{"Sword", {7}}, {})->args.size(), 2u);
  // Sword was entered but is no Axe, and BattleScene was never entered here; both end in the same
  // error.
  for (const char* name : {"Sword", "BattleSystem::BattleScene"}) {
    EXPECT_EQ(ErrorOf([&] { ReflectionUtils::Create(ReflectionData<Axe>{name, {}}); }),
              "ReflectionData Type Error!");
  }
}

}  // namespace
