#include <gtest/gtest.h>

#include "devtools/remote/capture/monitors.h"
#include "devtools/window/opener.h"
#include "devtools/window/panels/app_settings.h"
#include "devtools/window/runtime_debuger.h"
#include "support/played_game.h"

using Engine::Ambrel::DebugGUI::AppSettings;

TEST(DebugGame, KeepsItsOneWindowOverARestart) {
  PlayedGame played;
  played.Launch().isOpenDebugger = true;
  played.RunUntilStarted();
  const auto opener = platform::FindComponent<PointCloudGestureSample>();
  opener->CreateOrDestroyDebuger();
  played.log.entries.clear();
  played.Restart();
  EXPECT_EQ(platform::LoadedScenes()[0]->GetInChildren<PointCloudGestureSample>(), std::vector{opener});
  played.RunUntilLogged("Ann (1001)");
  EXPECT_EQ(dynamic_cast<AppSettings&>(*opener->debuger->OpenPanel("AppSettings")).userGUID, "1001");
  played.Lua(R"(UIManager:GetInstance():OpenWindow(ConfigManager.UIConfig.UIDebugView.Name)
    require("UI.Guide.Control.DebugGuide").StartEditorGuide(1, 2, true, 0.1))");
  played.RunUntilLogged("Guide step 2");
  RemoteNetDebug::ReleaseMonitors();
}
