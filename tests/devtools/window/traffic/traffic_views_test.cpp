// The panels of the server's messages and the SDK's traffic, used by taps and read off the screen.
#include "devtools/window/traffic/traffic_views.h"

#include "core/text.h"
#include "devtools/remote/capture/monitors.h"
#include "platform/input/text_entry.h"
#include "platform/script/scripts.h"
#include "support/caught_log.h"
#include "support/read_window.h"

namespace {

using namespace Engine::Ambrel::GUIExtensions;
using namespace RuntimeNet;
using RemoteNetDebug::kTicksPerSecond;

class TrafficViews : public ReadWindow {
 protected:
  TrafficViews() : ReadWindow({853, 480}) { platform::OpenScripts(); }
  ~TrafficViews() override {
    RemoteNetDebug::ReleaseMonitors();
    platform::CloseScripts();
  }

  void Enter(Engine::Ambrel::DebugGUI::DebuggerPanel& panel) {
    panel.OnEnter();
    Show([&panel] {
      XGUI::InitGameSkinStyles();
      XGUILayout::BeginLayout({0, 0, 853, 480}, LayoutOverflowMode::Scroll);
      panel.OnDraw();
      XGUILayout::EndLayout();
    });
  }
  static void Add(NetMessageRecord record) {
    record.Time += kMorning;
    RuntimeNetMonitor::OnAddRecored(std::make_shared<const NetMessageRecord>(std::move(record)));
  }
  static void AddSdk(SDKNetMonitorData record) {
    RuntimeSDKMonitor::OnAddRecored(std::make_shared<const SDKNetMonitorData>(std::move(record)));
  }
  std::string Commands() {  // the second of each row's five texts
    std::string commands;
    const std::string page = After("操作");
    const auto cells = TolvekCore::Split(page, "|");
    for (std::size_t i = 1; i < cells.size(); i += 5) commands += std::string(cells[i]) + " ";
    return commands;
  }

  static inline const RemoteNetDebug::Ticks kMorning = RemoteNetDebug::ToTicks({2024, 3, 7, 9, 5, 3});
  CaughtLog log;
  RuntimeNetMonitorView net;
  SDKNetMonitorView sdk;
};

TEST_F(TrafficViews, MessagesAreListedSortedAndSearched) {
  Enter(net);
  EXPECT_EQ(After(""), "Log已被关闭|");
  RuntimeNetMonitor::Initialization();
  Frame();
  Add({.IsUpMessage = true, .Time = 2 * kTicksPerSecond, .Cmd = "march"});
  EXPECT_EQ(After("操作"), "24-03-07 09:05:05:0000|march|0ms|green:↑|详情|");
  Add({.Time = 3 * kTicksPerSecond, .ReceiveDelay = 12'009'999, .Cmd = "login"});
  Add({.Time = kTicksPerSecond, .Cmd = "Logout"});
  EXPECT_TRUE(Shows("|login|1200ms|↓|"));

  const std::pair<const char*, const char*> clicks[] = {
      {"时间", "march login Logout "},   {"时间", "Logout march login "},   {"时间", "login march Logout "},
      {"协议号", "march login Logout "}, {"协议号", "login Logout march "}, {"延迟", "march login Logout "},
      {"延迟", "march Logout login "}};
  for (const auto& [header, order] : clicks) {
    Tap(header);
    EXPECT_EQ(Commands(), order) << header;
  }
  TypeLeftOf("搜索", "LOG");
  Tap("搜索");
  EXPECT_EQ(Commands(), "Logout login ");
  Tap("Clear");
  EXPECT_EQ(Commands(), "");
  EXPECT_TRUE(RuntimeNetMonitor::GetOrigionList().empty());
}

TEST_F(TrafficViews, TheDetailsOfAMessage) {
  RuntimeNetMonitor::Initialization();
  const NetMessageRecord answer{.Cmd = "login", .State = "r_ok", .EntityKey = "role", .ExtraData = "{1}"};
  EXPECT_EQ(net.DetailOf(answer), "{1}");
  platform::RunScript("Net = {GetContentFormat = function() end}");
  EXPECT_EQ(net.DetailOf(answer), "解析错误!!!!    {1}");
  EXPECT_EQ(net.DetailOf({.State = "r_err", .ExtraData = "no gold"}), "no gold");
  const ErlKVMessage request("march");
  EXPECT_EQ(net.DetailOf({.IsUpMessage = true, .KVMessage = request}), request.toJsonString());

  Add(answer);
  Enter(net);
  platform::RunScript("function Net.GetContentFormat() error('broken') end");
  Tap("详情");
  EXPECT_EQ(log.entries.size(), 1u) << log.Text();
  platform::RunScript("function Net.GetContentFormat(...) return table.concat({...}, ' ') end");
  Tap("详情"), Tap("复制");
  EXPECT_EQ(After("复制"), "login role return {1}|");
  EXPECT_EQ(platform::ClipboardText(), "login role return {1}");
  Tap("←");
  EXPECT_EQ(Commands(), "login ");
}

TEST_F(TrafficViews, SdkTrafficIsFoundByNameOrNumber) {
  RuntimeSDKMonitor::Initialization();
  AddSdk({.CMD = "Pay", .JsonData = "no json", .cmd = 1201});
  AddSdk({.CMD = "Login", .JsonData = R"({"head": "in", "body": "{}"})", .cmd = 7});
  Enter(sdk);
  Tap("协议号"), Tap("协议号");
  EXPECT_EQ(Commands(), "Login[in] Pay ");
  TypeLeftOf("搜索", "1201");
  Tap("搜索");
  EXPECT_EQ(Commands(), "Pay ");
}

TEST_F(TrafficViews, TheDetailsOfSdkTraffic) {
  SDKNetMonitorData record{.CMD = std::string(39, 'x') + "登录",
                           .JsonData = R"({"head": "in", "body": "text"})",
                           .cmd = 7,
                           .Time = kMorning};
  EXPECT_EQ(sdk.DetailOf(record), record.JsonData);
  platform::RunScript("Sdk = {DumpJson = function() end}");
  EXPECT_EQ(sdk.DetailOf(record), record.JsonData);
  platform::RunScript("Sdk.DumpJson = string.upper");
  EXPECT_EQ(sdk.DetailOf(record),
            "接收   时间：24-03-07 09:05:03:0000  协议：" + std::string(39, 'x') + "登  协议号：7\nin\nTEXT");

  platform::RunScript("function Sdk.DumpJson() error('broken') end");
  EXPECT_TRUE(sdk.DetailOf(record).starts_with("text\r\n 出现异常\r\n"));
  record.JsonData = R"({"head": "in", "body": {}})";
  EXPECT_TRUE(sdk.DetailOf(record).starts_with(record.JsonData + "\r\n 出现异常\r\n"));
  EXPECT_EQ(log.Count(platform::LogKind::Error), 2);
}

}  // namespace
