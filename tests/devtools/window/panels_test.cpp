#include "application/script/lumo_manager.h"
#include "debug_window.h"
#include "devtools/remote/link/net_remote_connect.h"
#include "devtools/window/panels/app_settings.h"
#include "devtools/window/panels/console.h"
#include "devtools/window/panels/guide_debug.h"
#include "devtools/window/panels/information.h"
#include "devtools/window/panels/profiler.h"
#include "net/game_net_base.h"
#include "platform/gpu/quality.h"
#include "platform/input/text_entry.h"
#include "platform/scene/time.h"

using namespace Engine::Ambrel::DebugGUI;
using platform::LogKind;
using platform::Preferences;
using Level = Launcher::LogLevelShow;

// ---- the console ----

class ConsolePanel : public DebugWindow {
 protected:
  static constexpr Vec2 kClear{70, 88}, kLock{158, 88}, kErrors{1010, 88};
  static constexpr Vec2 kLeft{90, 132}, kRight{1200, 132}, kSelected{640, 640};  // search; or back and copy
  static Vec2 Row(int index, float x = 900) { return {x, 183 + 31.5f * float(index)}; }

  ConsolePanel() { ConsoleMonitor::Initialization(); }
  static std::string Rows(const Console& console) {
    std::string text;
    for (const auto& info : console.displays) text += info->Message + " ";
    return text;
  }
  static void LogThree() {
    platform::LogWarning("slow");
    platform::WriteLog(LogKind::Error, "lost", "in FETCH");
    platform::LogInfo("fetched");
  }
};

TEST_F(ConsolePanel, ColoursTheButtonByTheWorstUntilCleared) {
  const platform::Color& color = Create().FPSLabelColor;
  platform::LogWarning("slow");
  EXPECT_EQ(ToColor32(color), (platform::Color32{255, 235, 4, 255}));
  LogThree();
  EXPECT_EQ(color, (platform::Color{1, 0, 0, 1}));
  const Console& console = Open<Console>("Console");
  EXPECT_EQ(console.warningLogCount, 2);
  Tap(kClear);
  EXPECT_EQ(color, platform::Color());
  EXPECT_EQ(console.warningLogCount, 0);
  EXPECT_EQ(Rows(console), "");
}

TEST_F(ConsolePanel, SearchesOnRequestAndKeepsItsFilters) {
  const Console& console = Open<Console>("Console");
  LogThree();
  Fill(kLeft, "fetch");
  EXPECT_EQ(Rows(console), "slow lost fetched ");
  Tap(kRight);
  EXPECT_EQ(Rows(console), "lost fetched ");
  Tap(kErrors);
  EXPECT_EQ(Rows(console), "fetched ");
  StartAgain();
  EXPECT_EQ(Rows(Open<Console>("Console")), "slow fetched ");
}

TEST_F(ConsolePanel, ShowsAndCopiesTheDetails) {
  const Console& console = Open<Console>("Console");
  LogThree();
  Settle();
  Tap(Row(1, 300));
  EXPECT_FALSE(console.currentSelectLogInfo) << "the left of a row is for scrolling";
  Tap(Row(1));
  Tap(kRight);
  EXPECT_EQ(platform::ClipboardText(), "lostin FETCH");
  Tap(kLeft);
  Tap(Row(0));
  EXPECT_FALSE(console.needShowInfo) << "only errors jump";
  Tap(kSelected);
  ASSERT_TRUE(console.needShowInfo);
  EXPECT_EQ(console.needShowInfo->Message, "slow");
}

TEST_F(ConsolePanel, HoldsTheMonitorWhileLockedOnARecord) {
  const Console& console = Open<Console>("Console");
  Tap(kLock);
  for (int i = 0; i < 305; ++i) platform::LogInfo(std::to_string(i));
  EXPECT_EQ(ConsoleMonitor::GetRecordList().size(), 300u);
  Settle();
  Tap(Row(0));
  EXPECT_EQ(console.currentSelectLogInfo->Message, "5") << "rows go with the monitor's records";
  platform::LogInfo("more");
  EXPECT_EQ(ConsoleMonitor::GetRecordList().size(), 301u);
  opener->debuger->OnDestory();
  platform::LogInfo("unheard");
  EXPECT_EQ(ConsoleMonitor::GetRecordList().back()->Message, "more");
}

TEST_F(ConsolePanel, MarksTheRecordThatItShows) {
  const Console& console = Open<Console>("Console");
  const auto marked = [&] { return console.displays.at(std::size_t(console.SelectedRow()))->Message; };
  LogThree();
  Settle();
  Tap(Row(2));
  EXPECT_EQ(marked(), "fetched");
  Tap(kErrors);
  EXPECT_EQ(console.SelectedRow(), 1);
  EXPECT_EQ(marked(), "fetched");
  Strike(platform::Key::Up);
  EXPECT_EQ(console.currentSelectLogInfo->Message, "slow");
  for (int i = 0; i < 298; ++i) platform::LogInfo("more");
  EXPECT_EQ(marked(), "slow");
  platform::LogInfo("more");
  EXPECT_EQ(console.SelectedRow(), -1);
  EXPECT_EQ(console.displays.size(), 300u);
}

// ---- the settings ----

class SettingsPanel : public DebugWindow {
 protected:
  SettingsPanel() {
    const auto object = platform::SceneObject::Create("Launcher");
    object->SetActive(false);  // it shall start no game
    launcher = object->Add<Launcher>();
  }
  platform::Ref<Launcher> launcher;
};

TEST_F(SettingsPanel, TurnsTheLogOffUnlessStoredAsOn) {
  const struct {
    Level built;
    int stored;
    Level entered, flipped;
  } kCases[] = {{Level::Debug, 0, Level::Off, Level::Debug},
                {Level::Info, 1, Level::Info, Level::Off},
                {Level::Off, 1, Level::Off, Level::All}};
  for (const auto& [built, stored, entered, flipped] : kCases) {
    StartAgain();
    launcher->LogLevel = built;
    Preferences::SetInt("Debuger.Launcher.OpenLog", stored);
    Open("AppSettings");
    EXPECT_EQ(launcher->LogLevel, entered);
    Tap({25, 153});
    EXPECT_EQ(launcher->LogLevel, flipped);
    EXPECT_EQ(Preferences::GetInt("Debuger.Launcher.OpenLog"), flipped != Level::Off);
  }
}

TEST_F(SettingsPanel, AppliesItsSwitchesAgainInTheNextRun) {
  Open("AppSettings");
  Tap({330, 153});  // the first switch of the second column
  Tap({25, 347});
  EXPECT_TRUE(launcher->IsDropRecv && launcher->isOpenDebugger);
  EXPECT_TRUE(ConsoleMonitor::IsNotInitialization());
  launcher->IsDropRecv = launcher->isOpenDebugger = false;
  StartAgain();
  AppSettings& settings = Open<AppSettings>("AppSettings");
  EXPECT_TRUE(launcher->IsDropRecv && launcher->isOpenDebugger);
  EXPECT_FALSE(ConsoleMonitor::IsNotInitialization());
  settings.AddField("gone");
  EXPECT_EQ(settings.fields.size(), 15u);
  EXPECT_TRUE(Logged("在Launcher中找不到字段:gone"));
}

TEST_F(SettingsPanel, FlipsTheMaskAndRefusesWhatIsNoAddress) {
  Open("AppSettings");
  for (const bool shown : {false, true}) {
    Tap({940, 240});
    EXPECT_EQ(Mask()->ActiveSelf(), shown);
  }
  Fill({940, 299}, "abc");
  Tap({940, 348});
  EXPECT_TRUE(Logged("输入的IP有误:abc"));
  EXPECT_FALSE(RemoteNetDebug::NetRemoteConnect::HasClient());
}

// ---- facts and memory ----

TEST_F(DebugWindow, ReadsItsFactsAnew) {
  const auto fact = [&](std::string_view page, std::string_view label) {
    const std::vector<Fact> facts = Open<FactPage>(page).Facts();
    return std::ranges::find(facts, label, &Fact::label)->value.text;
  };
  EXPECT_EQ(fact("Information/System", "电池电量:"), "不可用");
  platform::Device().battery = {.57f};
  EXPECT_EQ(fact("Information/System", "电池电量:"), "57 %");
  for (const auto& [scale, text] :
       {std::pair{0.f, "0 [Pause]"}, {.5f, "0.5 [Slower]"}, {2, "2 [Faster]"}, {1, "1 [Normal]"}}) {
    platform::Time::SetScale(scale);
    EXPECT_EQ(fact("Information/Other/Time", "Time Scale"), text);
  }
  EXPECT_EQ(fact("Profiler/Summary", "Lua Memory Size:"), "0.000 MB");

  Open("Profiler/Quality");
  Tap({25, 302});
  EXPECT_EQ(platform::QualityLevel(), 1);
  EXPECT_EQ(platform::environment.samples, 4) << "expensive changes aren't applied";
  platform::SetQualityLevel(2);
}

TEST_F(DebugWindow, ListsObjectsBySizeAndMarksCopies) {
  std::vector<platform::Shared<platform::Texture>> held;
  for (const int height : {16, 32, 32}) {
    held.push_back(platform::Make<platform::Texture>(32, height));
    held.back()->name = "twin";
    held.back()->Write(0, 0, 1, 1, "1234");
  }
  auto& page = Open<Profiler::RuntimeMemoryInformation>("Profiler/Memory/Texture");
  EXPECT_EQ(page.SampleText(), "<b>Please take sample for Texture first.</b>");
  Tap({640, 216});
  std::vector<std::pair<std::int64_t, bool>> twins;
  for (const auto& item : page.samples) {
    EXPECT_EQ(item.Type, "Texture");
    if (item.Name == "twin") twins.emplace_back(item.Size - sizeof(platform::Texture), item.Highlight);
  }
  EXPECT_EQ(twins, (decltype(twins){{4096, false}, {4096, true}, {2048, false}}));
  EXPECT_NE(page.SampleText().find("might be duplicated"), std::string::npos);

  for (const auto& [size, text] : {std::pair{1023ll, "1023 Bytes"},
                                   {1024, "1.00 KB"},
                                   {1572864, "1.50 MB"},
                                   {3221225472, "3.00 GB"},
                                   {1ll << 50, "1024.00 TB"}}) {
    EXPECT_EQ(page.GetSizeString(size), text);
  }
}

// ---- the scripts ----

class ScriptPanels : public DebugWindow {
 protected:
  ScriptPanels() { LumoManager::Instance(); }
  ~ScriptPanels() override {
    LumoManager::Instance()->DestroySelf();
    GameNetBase::recvNetDelay = 0;
  }
  static void Lua(std::string_view code) { FindLuaEnv()->DoString(code); }
};

TEST_F(ScriptPanels, RunTypedCodeAlsoAfterAWrongLine) {
  constexpr Vec2 kCode{600, 500}, kRun{795, 247}, kClear{480, 247};
  Open("Lua");
  Fill(kCode, "error('wrong line')");
  Tap(kRun);
  EXPECT_TRUE(Logged("wrong line"));
  Tap(kClear);
  Tap(kCode), Type("answer = 6 * 7");
  Tap(kRun);
  Lua("assert(answer == 42)");
}

TEST_F(ScriptPanels, DriveTheGuides) {
  Lua(R"(package.preload["UI.Guide.Control.DebugGuide"] = function()
    DebugGuide = {CanGuideControl = function() return true end, GetCurrentGuideStep = function() return 7 end,
      StartEditorGuide = function(...) print("start", ...) running = true end,
      IsEditorGuideRuning = function() return running end, StopEditorGuide = function() print("stop") end,
      ResetTriggerGuide = function() print("triggers") end}
  end)");
  const GuideDebugAction& action = *Open<GuideDebug>("GuideDebug").guideDebugAction;
  Fill({600, 90}, "2");
  EXPECT_EQ(GameNetBase::recvNetDelay, 2);
  Fill({380, 239}, "1001"), Fill({800, 278}, "1010");
  Tap({18, 203}), Tap({154, 319});  // automatic, half a second
  Tap({154, 356}), Tap({154, 356}), Tap({154, 393}), Tap({154, 470});  // start, stop, reset, end the trigger
  EXPECT_EQ(log.Text(), "StartEditorGuideFuncTrue\nstart\t1001\t1010\ttrue\t0.5\nstop\ntriggers\n");
  Tap({18, 168});
  EXPECT_EQ(action.guidStartID, 7);
}

TEST_F(ScriptPanels, LogAGuideModuleThatFailsOnce) {
  Lua(R"(package.preload["UI.Guide.Control.DebugGuide"] = function() error("no guides") end)");
  Open("GuideDebug");
  EXPECT_EQ(log.entries.size(), 1u);
  EXPECT_TRUE(Logged("no guides"));
}
