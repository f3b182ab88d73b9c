#include "battleview/runtime/records/reports.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include "base/deflate.h"
#include "battleview/runtime/records/editor_text_battle.h"
#include "game/battleview/shown_battle.h"
#include "standins/battle/battle_archive.h"

namespace {

struct Reports : testing::Test, ShownBattle {
  BattleArchive archive{*outside, *TolvekCore::ConfigManager2::Impl};
  BattleReports reports;
  std::string asked;  // by requests to the game server

  Reports() : ShownBattle("skirmish.json") {
    RunUntilLogged("Ann (");
    reports = FightAndReport(*TolvekCore::ConfigManager2::Impl, *record);
    reports["noise"] = "noise";
    reports["cut"] = platform::Deflate("\3", 7);
    archive.Keep(reports);
    outside->server->onRequest = [this](const ErlKVMessage& request) {
      if (!request.receiveState().starts_with("/game/report")) return;
      for (const auto& [key, value] : request.Pairs())
        if (!key.empty()) asked += fmt::format("{}={} ", key, value.ValueString().View());
    };
    Lua(R"(function Tell(fetched, text)
             print('got ' .. (fetched and #load(text, 'report', 't', {})() .. ' entries' or text))
           end)");
  }

  // The last thing that a script has printed after "got ".
  std::string Answer(const std::string& call) {
    asked.clear();
    log.entries.clear();
    Lua(call);
    RunUntilLogged("got ");
    const std::string text = log.Text();
    const std::size_t start = text.rfind("got ") + 4;
    return text.substr(start, text.find('\n', start) - start);
  }
};

constexpr const char *kText = "TextBattleHelper.SendTextBattleData",
                     *kView = "BattleViewHelper.SendTextBattleData",
                     *kStatistics = "BattleRecordHelper.SendBattleRecordData";

TEST_F(Reports, ComeFromAFileOrElseFromTheServer) {
  const struct {
    const char *operation, *logType, *file;
    int reFight;
    const char* got;
    bool asksServer;
  } cases[] = {{kText, "text", "text", 0, "5 entries", false},
               {kStatistics, "statistics", "statistics", 0, "4 entries", false},
               {kView, "replay", "replay", 0, "10 entries", false},
               {kView, "replay", "gone", 0, "10 entries", true},
               {kStatistics, "statistics", "noise", 1, "4 entries", true},
               {kText, "text", "noise", 0, "battleServerMsgError", false},
               {kStatistics, "cut", "gone", 0, "battleServerMsgError", true},
               {kText, "unknown", "gone", 1, "{no such report}", true}};
  for (const auto& row : cases) {
    SCOPED_TRACE(fmt::format("{} {} {}", row.operation, row.logType, row.file));
    EXPECT_EQ(Answer(fmt::format("CS.{}(7, 8, 1, 9, '{}', '{}{}', {}, Tell)", row.operation, row.logType,
                                 archive.UrlOf(1), row.file, row.reFight)),
              row.got);
    const auto request =
        fmt::format("ruid=8 uid=1 guid=7 type=9 log_type={} re_fight={} ", row.logType, row.reFight);
    EXPECT_EQ(asked, row.asksServer ? request : "");
  }

  EXPECT_EQ(
      Answer(
          "CS.BattleViewHelper.GetBattleViewData(8, 1, 9, 7, function(_, state) print('got ' .. state) end)"),
      "0");
  EXPECT_EQ(asked, "ruid=8 uid=1 type=9 guid=7 ");
  EXPECT_EQ(Answer("CS.GameUtility.GetBattleStatisticsData(nil, 8, 1, 7, 9, 'bare', 1, "
                   "function(env) print('got ' .. env.AttackerName) end, true)"),
            record->fight_data->fightRole->fightName.View());

  Launcher::Instance()->LocalizationCountry = eLocalizationCountryEnum::JR;  // this country has no schemas
  EXPECT_EQ(Answer(fmt::format("CS.{}(7, 8, 1, 9, 'text', nil, 1, Tell)", kText)), "battleServerMsgError");
}

TEST_F(Reports, EachGoToTheirOwnCallback) {
  EXPECT_EQ(Answer(R"(local first
                      CS.TextBattleHelper.SendTextBattleData(0, 0, 1, 0, 'text', nil, 1, function(ok) first = ok end)
                      CS.TextBattleHelper.SendTextBattleData(0, 0, 1, 0, 'noise', nil, 1, function(_, word)
                        print(('got %s %s'):format(first, word))
                      end))"),
            "true battleServerMsgError");

  EXPECT_EQ(
      Answer(R"(local heard, helpers = {}, {'TextBattleHelper', 'BattleRecordHelper', 'BattleViewHelper'}
                      for _, name in ipairs(helpers) do
                        local helper, replies = CS[name], 0
                        lumo.hotfix(helper, 'CallBack', function(cmd)
                          replies = replies + 1
                          helper.Callback(false, cmd:match('%w+$') .. replies)
                        end)
                        for i = 1, 2 do
                          local send = helper.SendTextBattleData or helper.SendBattleRecordData
                          send(0, 0, 1, 0, 'text', nil, 1, function(_, word)
                            table.insert(heard, i .. word)
                            if #heard == 6 then print('got ' .. table.concat(heard, ' ')) end
                          end)
                        end
                      end)"),
      "1ext1 2ext2 1ext1 2ext2 1ext1 2ext2");
  Lua("for _, name in ipairs{'TextBattleHelper', 'BattleRecordHelper', 'BattleViewHelper'} do "
      "lumo.hotfix(CS[name], 'CallBack', nil) end");

  std::string words;
  TextBattleHelper::Callback =
      BattleViewHelper::Callback = [&](bool, std::string_view word) { words += word; };
  const platform::Any noBytes = ErlByteArray("").ToAny();
  TextBattleHelper::CallBack("", noBytes, 0);
  BattleViewHelper::CallBack("", noBytes, 0);
  BattleViewHelper::CallBack("", "!", 3);
  TextBattleHelper::Callback = BattleViewHelper::Callback = nullptr;
  EXPECT_EQ(words, "not_bytesnot bytes!");
}

TEST_F(Reports, AreDecodedAtOnce) {
  platform::ScriptTable::Globals().Set("packed", reports["replay"]);
  Lua(R"(local View, sizes = CS.BattleViewHelper, {}
         CS.BattleLuaCallAmbrel.OnReciveBattleLogData = function(_, _, count) table.insert(sizes, count) end
         local decoded, text = View.DecBytesToLuaTable('BattleViewNetData', 'x' .. packed, 1, #packed)
         assert(decoded and text:find('^return {33,'))
         decoded, text = View.DecBytesToLuaTable('Unknown', packed, 0, #packed)
         assert(not decoded and text == '')
         local frame = '\3\15\7\0'
         assert(select(2, View.BytesToLuaTable('ViewFrameData', frame, 0, 4)) == 'return {15,7,{}}')
         assert(not pcall(View.DecBytesToLuaTable, 'ViewFrameData', frame, 0, 4))
         assert(not pcall(View.BytesToLuaTable, 'ViewFrameData', frame, 1, 4))
         assert(#sizes == 3 and sizes[1] == #packed and sizes[3] == 4))");
  EXPECT_TRUE(Logged("Fatal:TextBattleHelper--->"));
  EXPECT_TRUE(platform::ReadFile("demo/assets/ByteConfig/BattleRecordTypeDefineDatas.bytes") ==
              StatisticsSchemaAsset())
      << "run build/records schemas demo/assets/ByteConfig";

  EXPECT_EQ(EditorTextBattleHelper::GetText(3, 4), "");
  Lua(R"(TextBattleHelper = {BattleTestGetDesc = function(id, side) return id .. '/' .. side end,
                             GetPassiveText = function(side) return side > 0 and {'a', 'b'} or nil end})");
  EXPECT_EQ(EditorTextBattleHelper::GetText(3, 4), "3/4");
  EXPECT_EQ(EditorTextBattleHelper::GetPassiveText(1), (std::vector<std::string>{"a", "b"}));
  EXPECT_TRUE(EditorTextBattleHelper::GetPassiveText(0).empty());
}

TEST_F(Reports, AreReplayedByTheDemoToTheSameEnd) {
  manager->Destroy();
  PoolManager::Instance().Destroy("Battle");
  std::string file = platform::ReadFile("demo/battles/shown.json").value();
  const std::string_view first = "赵长风";
  file.replace(file.find(first), first.size(), "无名氏");
  platform::ScriptTable::Globals().Set("file", file);
  BattleSystem::HeadlessBattle fought(*TolvekCore::ConfigManager2::Impl,
                                      *BattleSystem::ReadBattleRecord(file),
                                      BattleSystem::HeadlessBattle::Summary::Off);
  fought.Finish();
  Lua("require('Demo.Battle.Replay').Open(file)");
  RunUntil([&] {
    Lua("local flow = require('Demo.Battle.Flow').current; if flow and flow.isFighting then print('under "
        "way') end");
    return Logged("under way");
  });
  Step(150, 0.1);
  Lua(R"(flow = require('Demo.Battle.Flow').current
         rig = flow.scene.SceneAssetService.SceneBaseMap:Item('CameraRoot')
         depth = rig:Position().z
         assert(depth > flow.view.at.z + 1, 'it follows the armies')
         require('Demo.Screens').onResized())");
  Step(1);
  Lua("assert(math.abs(rig:Position().z - depth) < 0.01); flow:Restart(); flow:SetSpeed(3)");
  Lua(R"(local skill = CS.TolvekCore.ConfigManager2.GetTableRow('BattleBehaviorConfig', flow.armies[1].behaviors[1], true)
         skill.BehaviorAnim, skill.BehaviorEffect, skill.EffectTimes = nil -- a maker need give it no looks)");
  for (int frame = 0; frame < 1000 && !Logged("winner"); ++frame) {
    Step(1, 0.1);
    Lua(R"(for _, entry in pairs(flow.manager.BattlePlayer.Actions) do -- a cast's painting holds up no event
             local kind = entry.Value:ToString():match('%a+')
             assert(not entry.Value.IsPaused or kind ~= 'DelayAction' and kind ~= 'FlyEffect', kind)
           end
           for _, army in ipairs(flow.armies) do
             wasThrown = wasThrown or army.models:GetChiefObject().Position.y > 1
           end)");
  }
  Lua("assert(wasThrown and flow.armies[1].name == '无名氏', flow.armies[1].name)");
  EXPECT_TRUE(Logged(fought.Battle().VictorCamp ? "winner    defenders" : "winner    attackers"));

  // The chiefs have come to where the battle has left them.
  for (const BattleSystem::BattleRole* role : fought.Battle().ChiefAttackers) {
    Lua(fmt::format(R"(for _, army in ipairs(flow.armies) do
                         local at = army.models:GetChiefObject().Position
                         assert(army.uuid ~= {} or math.abs(at.x - ({})) + math.abs(at.z - ({})) < 0.6)
                       end)",
                    role->UUID, role->Position.x, role->Position.y));
  }
  Lua(R"(flow.screen.nodes.clicks.Again()
         flow = require('Demo.Battle.Flow').current
         assert(flow.director.Click, 'the replay is shown once more')
         flow:Leave())");
  EXPECT_EQ(log.Count(platform::LogKind::Exception), 0) << log.Text();
}

TEST_F(Reports, AreThoseOfTheLast64Battles) {
  while (archive.Keep({{"text", "of a later battle"}}) < 65) continue;
  const auto statusOf = [&](std::int64_t uid) {
    platform::HttpTransfer transfer;
    return platform::FetchHttp({.url = archive.UrlOf(uid) + "text"}, transfer).status;
  };
  EXPECT_EQ(statusOf(1), 404);
  EXPECT_EQ(statusOf(2), 200);
  EXPECT_EQ(statusOf(65), 200);
}

TEST_F(Reports, TellTheBattleAsThePlayerFoughtIt) {
  const std::string file = platform::ReadFile("demo/battles/by_hand.json").value();
  const auto played = BattleSystem::ReadBattleRecord(file);
  const auto lastFrame = [&] {
    BattleSystem::HeadlessBattle fought(*TolvekCore::ConfigManager2::Impl, *played,
                                        BattleSystem::HeadlessBattle::Summary::Off);
    fought.Finish();
    return std::to_string(fought.Battle().Frame);
  };
  const std::string asInTheFile = lastFrame();
  played->orders = {played->orders[0]};
  ASSERT_NE(lastFrame(), asInTheFile);

  platform::ScriptTable::Globals().Set("file", file);
  platform::ScriptTable::Globals().Set("orders", played->orders);
  EXPECT_EQ(Answer(R"(require('Demo.Battle.Flow').Open = function(director)
                        print('got ' .. director.Simulator().maxFrameIndex)
                      end
                      require('Demo.Battle.Replay').Open(file, orders))"),
            lastFrame());
}

}  // namespace
