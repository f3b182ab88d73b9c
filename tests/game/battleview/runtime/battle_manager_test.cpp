#include "battleview/runtime/battle_manager.h"

#include <gtest/gtest.h>

#include <random>

#include "battle/sim/skills/bullet.h"
#include "battleview/runtime/script_events.h"
#include "battleview/scene/services/scene_unit_service.h"
#include "game/battleview/shown_battle.h"
#include "platform/scene/debug_lines.h"
#include "platform/scene/time.h"

namespace {

using namespace BattleSystem;
using platform::LogKind, platform::Time;

struct Manager : testing::Test, ShownBattle {
  Manager() : ShownBattle("by_hand.json") { Open(); }
  void TearDown() override { EXPECT_EQ(log.Count(LogKind::Exception), 0) << log.Text(); }

  static bool IsHeard(const ZRBattle& battle) {
    const BattleScene& events = *battle.Scene;
    return events.ContainedEvent(EBattleEvent::BattleFrameData) ||
           events.ContainedEvent(EBattleEvent::BattleEnd) ||
           events.ContainedEvent(EBulletLifeEvent::BulletAdd) ||
           events.ContainedEvent(EBattleEvent::ReBirthRoleView);
  }
};

TEST_F(Manager, ShowsTheBattleThatWouldBeFoughtUnseen) {
  record->orders = {};
  manager->ReStart(NewSource());
  RaiseArmies();
  Lua(R"(local Records = require "Demo.Battle.Records"
         casts, ends = 0, {}
         CS.BattleNew.BattleAmbrelCallLua.OnBattleInstructionsDataUpdated = function(text)
           for _, record in ipairs(Records.Load(text).Datas) do
             if record.kind == 'HeroRageChange' and record.Rage >= record.MaxRage then manager:CastSkill(record.SenderUUID) end
             if record.kind == 'HeroSkillCast' then casts = casts + 1 end
           end
         end
         manager.OnBattleEnd = function(...) table.insert(ends, {...}) end
         assert(manager:GetTroopNumByCamp(0) >= #manager.Battle.Attackers and manager:GetBattleTimeLimit() > 0)
         manager:SetAutoState(0)
         manager:SetTimeScale(4))");
  RunToEnd();
  Step(3);
  const ZRBattle& seen = *manager->Battle;
  Lua("assert(casts > 0 and #ends == 1 and ends[1][1] == manager.Battle.VictorCamp and ends[1][2] == " +
      std::to_string(seen.Frame) + ")");
  EXPECT_FALSE(IsHeard(seen));

  const auto inputs = manager->GetResultActionInfos();
  ASSERT_FALSE(inputs.empty());
  std::ranges::copy(inputs, record->orders.Resize(int(inputs.size())));
  HeadlessBattle unseen(*TolvekCore::ConfigManager2::Impl, *record, HeadlessBattle::Summary::Off);
  unseen.Finish();
  EXPECT_EQ(unseen.Battle().Frame, seen.Frame);
  for (std::size_t i = 0; i < seen.Scene->AllChiefs.size(); ++i)
    EXPECT_EQ(unseen.Battle().Scene->AllChiefs[i]->GetLogStr(), seen.Scene->AllChiefs[i]->GetLogStr());
}

TEST_F(Manager, AdvancesOnlyWhileStartedAndNotPaused) {
  const auto framesOf = [&](int steps) {
    const int before = manager->Battle->Frame;
    Step(steps, 0.0334);
    return manager->Battle->Frame - before;
  };
  std::string heard;
  manager->OnBattleRoundStart = [&] { heard += "round "; };
  manager->OnBattleStart = [&] { heard += "start "; };
  manager->OnDrawGizmos += [&] { heard += "lines "; };
  EXPECT_EQ(framesOf(3), 0);
  manager->BattleStart();
  platform::DebugLines::Pass({});
  EXPECT_EQ(heard, "round start lines ");
  EXPECT_EQ(framesOf(3), 3);

  manager->SetTimeScale(2);
  manager->Pause();
  manager->Pause();
  EXPECT_EQ(Time::Scale(), 0);
  manager->SetTimeScale(1);
  EXPECT_EQ(framesOf(3), 0);
  manager->Resume();
  EXPECT_EQ(framesOf(3), 6);

  manager->Skip();
  EXPECT_EQ(framesOf(3), 0);
  manager->BattleStart();
  EXPECT_EQ(framesOf(3), 6);
  manager->Pause();
  manager->Exit();
  EXPECT_EQ(Time::Scale(), 2);
}

TEST_F(Manager, ShowsAHeroWhoRisesAgain) {
  Start();
  BattleRole& hero = *manager->Battle->ChiefAttackers.front();
  const auto model =
      scene->UnitService->GetSceneObjects(0, hero.Data->PositionIndex, 0)->GetChiefObject()->object;
  hero.Data->Set(ERoleProperty::Hp, 0);
  RunUntil([&] { return !model->IsActive(); });
  manager->Battle->Scene->Raise(EBattleEvent::ReBirthRoleView, &hero, &hero, &hero);
  EXPECT_TRUE(model->IsActive());
}

TEST_F(Manager, MayBeRestartedAndLeftFromItsEnd) {
  int ends = 0;
  manager->OnBattleEnd = [&](int, int) { ++ends == 1 ? manager->ReStart(NewSource()) : manager->Destroy(); };
  manager->SetTimeScale(10);
  Start();
  RunUntil([&] { return ends == 2; });
  Step(2);
  EXPECT_FALSE(platform::SceneObject::Find("Battle"));
  EXPECT_FALSE(manager->Battle || manager->OnUpdate || manager->OnBattleEnd);
  EXPECT_EQ(InstancesOut(), 0);
}

TEST_F(Manager, MayBeEndedByAScriptFromInsideAFrame) {
  Start();
  Lua(R"(CS.BattleNew.BattleAmbrelCallLua.OnBattleInstructionsDataUpdated = function() manager:BattleEnd() end
         ends, manager.OnBattleEnd = 0, function() ends = ends + 1 end)");
  Step(30, 0.1);
  Lua("assert(ends == 1 and not manager.Battle.IsEnd)");
}

TEST_F(Manager, TellsAHotFixWhichBattleHasEnded) {
  Lua(R"(lumo.hotfix(CS.BattleNew.BattleManager, 'BattleEnd', function(self, args)
           ended = args[0] == self.Battle
         end))");
  Start();
  RunToEnd();
  Lua("assert(ended)");
}

TEST_F(Manager, ItsPauseDoesNotOutlastASoftRestart) {
  manager->BattleStart();
  manager->Pause();
  Restart();
  EXPECT_EQ(Time::Scale(), 1);
}

TEST_F(Manager, NoLongerHearsABattleThatItHasLeft) {
  int rounds = 0;
  manager->BattleStart();
  const auto first = manager->Battle;
  manager->ReStart(NewSource());
  manager->OnBattleRoundStart = [&] { ++rounds; };
  first->Scene->Raise(EBattleEvent::BattleRoundStart, 1);
  EXPECT_EQ(rounds, 0);
  EXPECT_FALSE(IsHeard(*first));
  const auto second = manager->Battle;
  platform::DestroyNow(manager->Root);  // its scene may go first
  manager->Exit();
  EXPECT_FALSE(IsHeard(*second));
}

TEST_F(Manager, BearsAnyStepFromInsideAnyCallback) {
  std::mt19937 chance(5);
  int depth = 0;
  const auto meddle = [&](unsigned oneIn) {
    if (depth > 1 || !manager->Battle || chance() % oneIn) return;
    ++depth;
    const std::function<void()> acts[] = {[&] { manager->Pause(); },
                                          [&] { manager->Resume(); },
                                          [&] { manager->BattleStart(); },
                                          [&] { manager->Skip(); },
                                          [&] { manager->Exit(); },
                                          [&] { manager->ReStart(NewSource()); },
                                          [&] { manager->SetTimeScale(float(1 + chance() % 20)); }};
    acts[chance() % std::size(acts)]();
    --depth;
  };
  BattleNew::BattleAmbrelCallLua::OnBattleInstructionsDataUpdated = [&](platform::Text) { meddle(20); };
  for (int battles = 0; battles < 25; ++battles) {
    if (battles) Open();
    manager->OnUpdate += [&] { meddle(30); };
    manager->OnBattleStart = manager->OnBattleRoundStart = [&] { meddle(8); };
    manager->OnBattleEnd = [&](int, int) { meddle(1); };
    manager->Timer->Repeate(0.5f, 0, [&] { meddle(20); });
    RaiseArmies();
    manager->BattleStart();
    for (int frame = 0; frame < 40 && manager->Battle; ++frame) {
      Step(1, 0.1);
      meddle(10);
    }
    manager->Exit();
    manager->SetTimeScale(1);
    Step(1);
    ASSERT_EQ(InstancesOut(), 0);
    ASSERT_FALSE(manager->BattlePlayer->IsPlaying());
  }
  BattleNew::BattleAmbrelCallLua::OnBattleInstructionsDataUpdated = nullptr;
}

}  // namespace
