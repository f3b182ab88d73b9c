#include <gtest/gtest.h>

#include <algorithm>

#include "application/script/lumo_manager.h"
#include "base/files.h"
#include "devtools/remote/tools/function_sampler.h"
#include "devtools/remote/tools/table_snapshots.h"
#include "platform/scene/app.h"
#include "platform/scene/scene.h"
#include "support/caught_log.h"

using namespace LumoProfiler;
using LumoProfilerEditor::LuaTableContainer, LumoProfilerEditor::LuaTableInfo;

namespace {

struct ScriptTools : testing::Test {
  ScriptTools() { LuaProfilerMgr::env = &lua; }
  ~ScriptTools() override {
    FunctionSampler::StopSample();
    FunctionSampler::ClearCaches();
    FunctionSampler::OnSampleUpdated = nullptr;
  }

  static FunctionEntity Sampled(std::string_view id) {
    const auto found = std::ranges::find(FunctionSampler::TotalDatas(), id, &FunctionEntity::Id);
    return found == FunctionSampler::TotalDatas().end() ? FunctionEntity() : *found;
  }
  // Tables below the global T, as "path length".
  static std::vector<std::string> Below(const auto& tables) {
    std::vector<std::string> lines;
    for (const LuaTableInfo& table : tables) {
      const std::size_t at = table.refs.find("|T|");
      if (at != table.refs.npos) lines.push_back(table.refs.substr(at + 3) + " " + std::to_string(table.len));
    }
    return lines;
  }

  CaughtLog log;
  platform::App app;
  LuaEnv lua{[](std::string_view path) { return platform::ReadFile("demo/scripts/" + std::string(path)); }};
  platform::Shared<LuaTableContainer> snapshots = platform::Make<LuaTableContainer>();
};
using Lines = std::vector<std::string>;

TEST_F(ScriptTools, TheSamplerFoldsReports) {
  const auto figures = [] {
    const FunctionEntity f = Sampled("f");
    return std::vector{f.TotalTime, f.MaxTime, float(f.Count), f.AvgTime, f.CurTime};
  };
  lua.DoString("CS.LumoProfiler.FunctionSampler.AddFuncInfo('f', nil, 4, 3, 2)");
  EXPECT_EQ(figures(), (std::vector<float>{4, 3, 2, 2, 1.5}));
  FunctionSampler::AddFuncInfo("f", "late", 6, 2, 3);
  EXPECT_EQ(figures(), (std::vector<float>{10, 3, 5, 2, 2}));
  EXPECT_EQ(Sampled("f").Name, "");
}

TEST_F(ScriptTools, TheSamplerCountsCallsHoweverTheyEnd) {
  platform::RunScript(R"(function Busy() local x = 0 for i = 1, 2000 do x = x + i end end
                         function Fails() Busy() error('no') end
                         function Tail() return Busy() end
                         function Waits() coroutine.yield() Busy() end
                         function All()
                           Busy() pcall(Fails) Tail()
                           local resume = coroutine.wrap(Waits) resume() resume()
                         end)",
                      "T");
  int updates = 0;
  FunctionSampler::OnSampleUpdated = [&](const FunctionSampler::Functions&) { ++updates; };
  lua.DoString("assert(CS.LumoProfiler.FunctionSampler.StartSample())");
  for (int frame = 0; frame < 2; ++frame) {
    EXPECT_THROW(lua.DoString("Fails()"), platform::ScriptError);
    lua.DoString("All()");
    app.Run(1);
    EXPECT_TRUE(FunctionSampler::StartSample());
  }
  EXPECT_EQ(updates, 2);
  EXPECT_EQ(Sampled("T:1").Name, "Busy");
  EXPECT_EQ(
      (std::vector{Sampled("T:1").Count, Sampled("T:2").Count, Sampled("T:4").Count, Sampled("T:5").Count}),
      (std::vector{10, 4, 2, 2}));
  EXPECT_GT(Sampled("T:5").TotalTime, Sampled("T:4").TotalTime);

  FunctionSampler::StopSample();
  app.Run(1);
  lua.DoString("All() assert(not debug.gethook())");
  EXPECT_TRUE(FunctionSampler::TotalDatas().empty());
  EXPECT_FALSE(platform::SceneObject::Find("FunctionSampler"));
}

TEST_F(ScriptTools, ASnapshotListsEachTableOnceBehindThoseInsideIt) {
  platform::RunScript(R"(local cache = {a = 1, b = 2, {unseen = true}}
                         local inner = {f = function() return cache end}
                         inner.self, inner.empty = inner, {}
                         T = {outer = setmetatable({inner = inner}, {__pairs = error})})",
                      "S");
  const auto& tables = snapshots->Colloect();
  EXPECT_EQ(Below(tables), (Lines{"outer|inner|f|S->2|cache 2", "outer|inner 3", "outer 1"}));
  EXPECT_TRUE(
      std::ranges::all_of(tables, [](const auto& table) { return table.refs.starts_with("Global|"); }));
  EXPECT_EQ(snapshots->allList.begin()->first.size(), 17u);
}

TEST_F(ScriptTools, TwoSnapshotsNameWhatGrewOrWent) {
  lua.DoString("T = {grows = {a = 1}, shrinks = {a = 1, b = 2}, stays = {a = 1}, goes = {a = 1, b = 2}}");
  snapshots->allList["before"] = snapshots->Colloect();
  lua.DoString(R"(for i = 1, 50 do T.grows['k' .. i] = i end
                  T.moved, T.shrinks, T.goes = T.shrinks; T.moved.b = nil; collectgarbage(); T.new = {a = 1})");
  snapshots->allList["after"] = snapshots->Colloect();
  Lines changes = Below(snapshots->Compare("before", "after"));
  std::ranges::sort(changes);
  EXPECT_EQ(changes, (Lines{"goes 2", "grows 50", "moved -1"}));
  EXPECT_THROW(snapshots->Compare("before", "never"), std::out_of_range);
  lua.DoString(R"(local own = CS.LumoProfilerEditor.LuaTableContainer()
                  own:Colloect()
                  assert(own:Compare(own:GetNames()[0], own:GetNames()[0]) == nil))");
  EXPECT_EQ(log.Text(), "=======比较数据相同=====\n");
}

TEST_F(ScriptTools, ALongChainOfTablesIsNoDanger) {
  lua.DoString(
      "local link = {last = {a = 1}} for i = 1, 30000 do link = {['链'] = link} end T = {first = link}");
  const Lines chain = Below(snapshots->Colloect());
  ASSERT_EQ(chain.size(), 30002u);
  EXPECT_LT(chain[0].size(), LuaTableContainer::kLongestPath);
  EXPECT_TRUE(chain[0].starts_with("first|链|") && chain[0].ends_with("|链|last 1"));
}

TEST_F(ScriptTools, TheDemoLaysDetailsOut) {
  lua.DoString(R"(require "Demo.Details"
    print(Net.GetContentFormat('login', 'msg', 'return {7,{"gold",5}}'))
    print(Sdk.DumpJson('{"b":[1,2],"a":"x"}'))
    assert(select('#', Net.GetContentFormat('c', 'k', 'return print(1)')) == 0)
    assert(select('#', Net.GetContentFormat('c', 'k', 'return {')) == 0))");
  EXPECT_EQ(log.Text(),
            "login\nmsg = {\n    7,\n    {\"gold\", 5}\n}\n{\n    a = \"x\",\n    b = {1, 2}\n}\n");
}

}  // namespace
