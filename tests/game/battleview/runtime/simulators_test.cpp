#include <gtest/gtest.h>

#include <numeric>

#include "base/deflate.h"
#include "base/error_of.h"
#include "battle/data/stored_records.h"
#include "battleview/runtime/records/net_simulator.h"
#include "battleview/runtime/script_events.h"
#include "battleview/runtime/script_utilities.h"
#include "game/battleview/shown_battle.h"
#include "standins/battle/battle_archive.h"

namespace {

using namespace BattleNew;
using platform::Make;

TEST(FrameSources, CountOnAClockThatIsAShadeSlow) {
  const auto local = Make<LocalBattleSimulator>(nullptr);
  const auto net = Make<NetBattleSimulator>(nullptr, 300);
  for (int frame = 0; frame <= 91; ++frame) {
    local->SimulateOneFrame();
    net->SimulateOneFrame();
    EXPECT_EQ(local->CurrentTime, std::max(frame - 1, 0) / 30) << frame;
    EXPECT_EQ(net->CurrentTime, local->CurrentTime);
  }
  net->SimulateToEnd();
  EXPECT_EQ(net->CurrentTime, 9);
  local->SimulateToEnd();
  local->ReStart();
  local->SimulateOneFrame();
  EXPECT_EQ(local->CurrentTime, 3);
}

TEST(FrameSources, OfAReplayAnnounceOneFramePastTheLast) {
  const auto source = Make<NetBattleSimulator>(nullptr, 1);
  std::string heard;
  BattleAmbrelCallLua::OnBattleInstructionsFrameUpdated = [&](int frame) {
    heard += std::to_string(frame) + (source->IsComplete() ? "!" : " ");
  };
  for (int run = 0; run < 2; ++run) {
    for (int step = 0; step < 5; ++step) source->SimulateOneFrame();
    source->ReStart();
  }
  BattleAmbrelCallLua::OnBattleInstructionsFrameUpdated = nullptr;
  EXPECT_EQ(heard, "0 1!2!0 1!2!");
}

TEST(FrameSources, ReadAStoredBattle) {
  ShownBattle shown("skirmish.json");
  auto& rows = *TolvekCore::ConfigManager2::Impl;
  const std::string bare = FightAndReport(rows, *shown.record)["bare"];
  BattleSystem::HeadlessBattle fought(rows, *shown.record, BattleSystem::HeadlessBattle::Summary::Off);
  fought.Finish();
  std::vector<std::string> kept;
  BattleLuaCallAmbrel::OnReciveBattleReplayData = [&](std::string_view bytes, int offset, int count) {
    kept.emplace_back(bytes.substr(std::size_t(offset), std::size_t(count)));
  };

  const auto source = Make<NetBattleSimulator>("ab" + bare + "c", 2, int(bare.size()), true);
  int steps = 0;
  for (; !source->IsComplete(); ++steps) source->SimulateOneFrame();
  EXPECT_EQ(steps, fought.Battle().Frame + 1);
  EXPECT_EQ(source->Env->VictorCamp, fought.Battle().VictorCamp);
  EXPECT_EQ(source->Env->AttackerName, shown.record->fight_data->fightRole->fightName);
  EXPECT_GT(source->Env->GetConfigId(1), 0);
  EXPECT_EQ(ErrorOf([&] { source->Env->GetConfigId(0); }), "no row has the key 0");

  using namespace BattleAmbrelView;
  const auto record = Make<BattleViewNetData>();
  const auto read = [&] {
    std::string bytes;
    record->Serialize(bytes);
    return Make<NetBattleSimulator>(platform::Deflate(bytes, 7), false)->Env;
  };
  EXPECT_EQ(ErrorOf(read), "the stored battle lacks its last frame");
  record->ViewFrameDatas = {Make<ViewFrameData>()};
  record->SourceRoleDatas = {nullptr};
  EXPECT_EQ(ErrorOf(read), "the stored battle lacks a role");
  record->SourceRoleDatas.Resize(0);
  EXPECT_EQ(ErrorOf(read), "the stored battle lacks the ids of its rows");
  record->ConfigByteDatas = Make<ConfigByteData>();
  std::int64_t* ids = record->ConfigByteDatas->Values.Resize(257);
  std::iota(ids, ids + 257, 1001);
  const auto keys = read()->ConvertDic;
  EXPECT_EQ((std::array{keys->Find(0), keys->Find(1), keys->Find(2)}),
            (std::array<std::int64_t, 3>{1256, 1257, 1002}));

  const std::string bomb = platform::Deflate(std::string(BattleSystem::kMostRecordBytes + 1, '\0'), 1);
  EXPECT_FALSE(
      ErrorOf([&] { (void)Make<NetBattleSimulator>(bomb, true); }).value().starts_with("the stored battle"));
  BattleLuaCallAmbrel::OnReciveBattleReplayData = nullptr;
  EXPECT_TRUE(kept == (std::vector{bare, bomb}));
}

TEST(FrameSources, ForDevelopersHandOverTheFramesOfALiveBattle) {
  ShownBattle shown("skirmish.json");
  shown.Lua(R"(
    local Battles, heard = CS.BattleNew.BattleAmbrelCallLua, {}
    Battles.OnBattleInstructionsDataUpdated = function(text) table.insert(heard, text or false) end
    local data = Battles.CreateBattleData(record)
    local source = CS.BattleNew.DebugBattleSimulator(data)
    source.Battle, source.BattleManager = Battles.CreateBattleByBattleData(data), manager
    source:Initialize()
    collectgarbage()
    for _ = 0, 300 do source:SimulateOneFrame() end
    assert(source.IsDebug and source.Battle.Frame == 300 and source.CurrentTime == 10 and source.CurrentFrame == 301)
    assert(#heard == 301 and heard[1] == false and heard[2])
    local frames = 0
    for step, text in ipairs(heard) do
      if text then
        frames = frames + 1
        assert(load(text)()[2] == step - 2, text)
      end
    end
    assert(frames > 5, frames)
    source:SimulateToEnd()
    assert(source.IsComplete and #heard == 301)

    local unit = data.AttackRoles[0]
    unit.ExtendEffects = {{SkillId = 0}, {SkillId = 987654}}
    source:PreLoadFromFightData(unit))");
  EXPECT_TRUE(shown.Logged("BattleEffectConfig not find skill ID:987654@策划大佬"));
  EXPECT_FALSE(shown.Logged("skill ID:0"));
}

}  // namespace
