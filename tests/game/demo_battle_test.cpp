// The demo's live battle as a player meets it: by its buttons.
#include <gtest/gtest.h>

#include <set>

#include "base/rotation.h"
#include "battleview/runtime/battle_manager.h"
#include "game/watch_command.h"
#include "platform/gpu/camera.h"
#include "platform/scene/time.h"
#include "platform/script/script_table.h"
#include "presentation/pool/pool_manager.h"
#include "support/demo_battles.h"
#include "support/played_game.h"
#include "support/sdk_panels.h"

using namespace platform;

namespace {

class DemoBattleScripts : public testing::Test, protected PlayedGame {
 protected:
  DemoBattleScripts() {
    WatchCommand::IsLoading = true;  // as a game leaves it that ends while a battle loads
    Boot();
  }
  void TearDown() override {
    EXPECT_EQ(log.Count(LogKind::Error) + log.Count(LogKind::Exception), 0) << log.Text();
    EXPECT_FALSE(Logged("\nstack traceback:")) << "a script has caught this:\n" << log.Text();
  }

  static bool Shows(const std::string& node) { return bool(SceneObject::Find("@_" + node)); }
  void Press(const std::string& button) { Tap(SceneObject::Find("@_qirbtn_" + button)); }
  BattleNew::BattleManager& Manager() {
    Lua("manager = require('Demo.Battle.Flow').current.manager");
    return *ScriptTable::Globals().Get<Shared<BattleNew::BattleManager>>("manager");
  }
  void Watch(const std::string& file) {
    WatchCommand::Show(DemoBattleFile(file), false);
    AwaitStart();
  }
  void AwaitStart() {
    const BattleNew::BattleManager& manager = Manager();
    RunUntil([&] { return !Shows("trans_Loading"); });
    const auto view = [] { return Camera::Main()->object->Rotation(); };
    float turned = 0;
    for (Quat before = view(); !manager.IsStart && !log.Count(LogKind::Exception); before = view()) {
      Step(1, .1);
      turned += Angle(before, view());
    }
    EXPECT_LT(turned, 180) << "the camera loses the armies on its way down";
  }
  void FightTo(int frame) {
    const BattleSystem::ZRBattle& battle = *Manager().Battle;
    for (int i = 0; i < 3000 && battle.Frame < frame && !battle.IsEnd; ++i) Step(1, .1);
  }
  void AwaitResult() {
    FightTo(INT_MAX);
    Step(10, .3);
    ASSERT_TRUE(Shows("trans_Result"));
  }
  static std::string ReportOf(const FightWeb& record) {
    BattleSystem::HeadlessBattle run(DemoBattleRows(), record);
    run.Finish();
    return run.Report();
  }
  static std::set<std::string> Templates() {
    Ref<SpawnPool> pool;
    PoolManager::Instance().TryGetValue("Battle", pool);
    std::set<std::string> paths;
    for (const auto& one : pool->PrefabPoolsList()) paths.insert(one->resPath);
    return paths;
  }
  static int InstancesOut() {
    Ref<SpawnPool> pool;
    PoolManager::Instance().TryGetValue("Battle", pool);
    int count = 0;
    for (const auto& one : pool->PrefabPoolsList()) count += one->spawnedCount();
    return count;
  }
};

TEST_F(DemoBattleScripts, SpeedPausesAndRestartsDoNotChangeTheOutcome) {
  Watch("shown.json");
  const int standing = InstancesOut();
  EXPECT_GT(standing, 300);  // a box and a model for everybody
  FightTo(230);  // in the middle of a cast
  Press("Restart");
  EXPECT_LT(Manager().Battle->Frame, 5);
  FightTo(100);
  Press("Speed");
  Press("Pause");
  Press("Speed");
  const int paused = Manager().Battle->Frame;
  Step(5, .1);
  EXPECT_EQ(Manager().Battle->Frame, paused);
  Press("Pause");
  Step(1, .1);
  EXPECT_NEAR(Manager().Battle->Frame - paused, 13, 2);
  AwaitResult();
  EXPECT_TRUE(Shows("trans_Won"));
  EXPECT_TRUE(Logged(ReportOf(*DemoBattle("shown.json"))));

  Press("Again");
  EXPECT_EQ(InstancesOut(), standing);
  Press("Cast");
  FightTo(30);
  EXPECT_GE(Manager().Battle->Frame, 30);
  EXPECT_TRUE(Manager().Battle->IsAuto()) << "a card lay below the finger that tapped \"Again\" twice";
}

TEST_F(DemoBattleScripts, LoadsNoTemplateWhileItFights) {
  Watch("arsenal.json");
  const std::set<std::string> loaded = Templates();
  AwaitResult();
  EXPECT_EQ(Templates(), loaded);
}

TEST_F(DemoBattleScripts, ABattleByHandIsRepeatedByItsInputs) {
  Watch("shown.json");
  Press("Speed"), Press("Speed");
  FightTo(60);
  Tap(SceneObject::Find("@_qirbtn_Cast"));  // switches to manual fighting
  FightTo(400);
  ASSERT_TRUE(Shows("trans_Ready"));
  const Ref<SceneObject> card = SceneObject::Find("@_trans_Ready")->Parent();
  for (const int frame : {400, 400, 420, 440}) {  // only the first tap finds enough rage
    Tap(card);
    FightTo(frame);
  }
  Press("Auto");
  AwaitResult();

  const auto record = DemoBattle("shown.json");
  const std::vector<Shared<ActionInfo>> orders = Manager().GetResultActionInfos();
  ASSERT_EQ(orders.size(), 3);
  std::ranges::copy(orders, record->orders.Resize(3));
  EXPECT_TRUE(Logged(ReportOf(*record)));
}

TEST_F(DemoBattleScripts, AReplayThatDoesNotComeMayBeAskedForAgain) {
  RunUntilLogged("Ann (");
  outside->server->SetAnswers(R"({"/game/fight": {"msg": [1, ")" + outside->http.Url("/stalls/") + R"("]}})");
  outside->http.Route("/stalls/", [](const HttpServer::Request&) {
    return HttpServer::Reply{.body = "half of it", .ending = HttpServer::Ending::Stall};
  });
  const auto why = [] { return SdkPanels::Shown("@_qirtext_Why"); };
  Lua("require('Demo.Battle.Replay').Open('{}')");
  RunUntil([] { return bool(SceneObject::Find("Waiting(Clone)")); });
  Lua("require('Demo.Waits').patience = 0");
  RunUntil([&] { return why() == "服务器没有响应。"; });

  Lua("require('Demo.Waits').patience = 30");
  outside->server->SetAnswers(
      R"({"login": {"msg": [1, "Bo", [["gold", 5], ["food", 3]]]}, "/game/fight": {"err": []}})");
  Step(5, .1);
  Press("Retry");
  RunUntil([&] { return why() == "服务器拒绝了请求。"; });
  Step(5, .1);
  Press("Cancel");
  Step(2);
  EXPECT_FALSE(SceneObject::Find("Alert(Clone)") || SceneObject::Find("Waiting(Clone)"));
}

TEST_F(DemoBattleScripts, ABattleThatCannotBeShownReturnsThePlayerToTheTown) {
  Lua("require('Demo.Battle.Labels').Give = error");
  // Found out late, at once, and only when it begins; then without its field, without its screen, and with a
  // screen that lacks most parts.
  const std::string cases[][3] = {{R"("battleId": )"},
                                  {R"("sid": )"},
                                  {R"("randomSeed": )"},
                                  {R"("randomSeed": )", "Field/field", "none"},
                                  {R"("randomSeed": )", "screen", "none"},
                                  {R"("randomSeed": )", "screen", "Battle/card"}};
  for (const auto& [number, wanted, given] : cases) {
    Lua("CS.Engine.Ambrel.Asseter.AssetReplace = function(path) return path == 'Battle/" + wanted +
        "' and '" + given + "' or path end");
    std::string record = DemoBattleFile("shown.json");
    record.insert(record.find(number) + number.size(), "77");
    Guarded([&] { WatchCommand::Show(record, false); });
    RunUntil([] { return Shows("qirbtn_Retry"); });
    EXPECT_TRUE(Shows("qirbtn_March") && !Shows("trans_Loading"));
    EXPECT_GT(log.Count(LogKind::Exception), 0);
    log.entries.clear();
    Step(5, .1);
    Press("Cancel");
  }
}

TEST_F(DemoBattleScripts, ThePlayerMayLeaveAtAnyMomentAndMarchAgain) {
  const auto objects = [] {
    int count = 0;
    for (const auto& scene : LoadedScenes())
      scene->Visit([&](const SceneObject& one) { count += one.Path().find("Battle") != std::string::npos; });
    return count;
  };
  const int before = objects();
  for (const int frame : {-2, -1, 230}) {  // while it loads, during the camera's entry, paused in a cast
    Press("March");
    EXPECT_FALSE(Shows("qirbtn_March"));
    if (frame > -2) RunUntil([&] { return !Shows("trans_Loading"); });
    if (frame > 0) AwaitStart(), FightTo(frame), Press("Speed"), Press("Pause");
    Lua("require('Demo.Battle.Flow').current:Leave()");
    Step(30, .1);
    EXPECT_EQ(Time::Scale(), 1);
    EXPECT_EQ(objects(), before);
  }
}

}  // namespace
