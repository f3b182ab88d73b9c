#include <gtest/gtest.h>

#include "devtools/remote/capture/monitors.h"
#include "devtools/remote/tools/function_sampler.h"
#include "devtools/window/opener.h"
#include "devtools/window/panels/app_settings.h"
#include "devtools/window/runtime_debuger.h"
#include "support/played_game.h"

using Engine::Ambrel::DebugGUI::AppSettings;
using LumoProfiler::FunctionSampler, LumoProfiler::LuaProfilerMgr;

TEST(DebugGame, KeepsItsToolsOverARestart) {
  PlayedGame played;
  played.Launch().isOpenDebugger = true;
  played.RunUntilStarted();
  played.game->world.render = [] {
    platform::CollectDraws();
    platform::FrameDraws().Reset();
  };
  const auto opener = platform::FindComponent<PointCloudGestureSample>();
  opener->CreateOrDestroyDebuger();
  opener->debuger->OpenPanel("GuideDebug");
  LuaProfilerMgr::env = LumoManager::Instance()->GetLuaEnv();
  FunctionSampler::StartSample();
  played.Step(2);
  EXPECT_FALSE(FunctionSampler::TotalDatas().empty());

  played.log.entries.clear();
  played.Restart();
  EXPECT_FALSE(played.Logged("DebugGuide")) << "the page waits for the scripts";
  played.Lua("DebugGuide.GetCurrentGuideStep = function() print('the page asks') return 0 end");
  played.RunUntilLogged("the page asks");
  EXPECT_FALSE(FunctionSampler::IsWatching());
  EXPECT_FALSE(FunctionSampler::TotalDatas().empty());
  FunctionSampler::StartSample();
  EXPECT_TRUE(FunctionSampler::TotalDatas().empty());
  played.Step(2);
  EXPECT_FALSE(FunctionSampler::TotalDatas().empty());
  FunctionSampler::StopSample();

  EXPECT_EQ(platform::LoadedScenes()[0]->GetInChildren<PointCloudGestureSample>(), std::vector{opener});
  played.RunUntilLogged("Ann (1001)");
  EXPECT_EQ(dynamic_cast<AppSettings&>(*opener->debuger->OpenPanel("AppSettings")).userGUID, "1001");
  played.Lua(R"(UIManager:GetInstance():OpenWindow(ConfigManager.UIConfig.UIDebugView.Name)
    require("UI.Guide.Control.DebugGuide").StartEditorGuide(1, 2, true, 0.1))");
  played.RunUntilLogged("Guide step 2");
  RemoteNetDebug::ReleaseMonitors();
}
