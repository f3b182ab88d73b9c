#include "devtools/window/panels/app_settings.h"

#include <algorithm>

#include "application/launcher.h"
#include "base/log.h"
#include "devtools/remote/capture/monitors.h"
#include "devtools/remote/link/net_remote_connect.h"
#include "devtools/remote/link/transports.h"
#include "devtools/window/gui/xgui_layout.h"
#include "devtools/window/gui/xgui_utility.h"
#include "devtools/window/opener.h"
#include "devtools/window/panels/parts.h"
#include "platform/device/network_interfaces.h"
#include "platform/device/preferences.h"
#include "platform/script/script_table.h"
#include "platform/script/scripts.h"

namespace Engine::Ambrel::DebugGUI {

using namespace GUIExtensions;
using platform::LogError;
using platform::Preferences;
using platform::SceneObject;
using RemoteNetDebug::NetRemoteConnect;
using Level = Launcher::LogLevelShow;

namespace {

constexpr std::string_view kSwitches[] = {"IsNativeLua", "isOpenDebugger", "IsRemoteDebug", "IsTuoGuan",
                                          "IsSDK",       "OpenHot",        "IsShowTeach",   "IsDropSend",
                                          "IsDropRecv",  "IsOpenRecharge", "ShowSplash",    "bShieldClose",
                                          "LogFilter",   "playCG",         "TextBattleLog"};
constexpr float kRoomForBoth = 700;  // narrower windows show the actions below the switches
constexpr std::string_view kInspectionServer = "RemoteDebugServer";

std::string KeyOf(std::string_view name) { return std::string("Debuger.Launcher.").append(name); }

bool& SwitchAt(const platform::Field& field) { return *static_cast<bool*>(field.In(&*Launcher::Instance())); }

void TellScriptsOfLog() {
  try {
    if (const auto initSetting =
            FindLuaEnv() ? platform::FindScript<void()>("AppSetting.InitSetting") : nullptr)
      initSetting();
  } catch (const std::exception&) {  // the switch applies even if the scripts fail
  }
}

void SwitchInspection(bool on) {
  if (!on) return platform::Destroy(SceneObject::Find(kInspectionServer));
  SceneObject::Create(kInspectionServer);
  platform::LogWarning("This build has no remote inspection server.");
}

void FlipMask() {
  const auto window = SceneObject::Find(PointCloudGestureSample::kWindowPath);
  if (const auto mask = window ? window->Child("Mask") : nullptr) mask->SetActive(!mask->ActiveSelf());
}

}  // namespace

void AppSettings::OnEnter() {
  DebuggerPanel::OnEnter();
  if (std::exchange(isInit, true)) return;
  style = StyleLike(*platform::DefaultGuiSkin()->toggle, [](GuiStyle& large) { large.fontSize = 22; });
  ReadUserID();
  for (const std::string_view name : kSwitches) AddField(name);
  Level& level = Launcher::Instance()->LogLevel;
  LogLevel = int(level);
  openLog = level != Level::Off && Preferences::GetInt("Debuger.Launcher.OpenLog") > 0;
  if (!openLog) level = Level::Off;
  remoteInspectDebug = bool(SceneObject::Find(kInspectionServer));
}

void AppSettings::AddField(std::string_view name) {
  const platform::Field* field = platform::TypeOf<Launcher>().FindField(name);
  if (!field) return LogError(std::string("在Launcher中找不到字段:").append(name));
  ItemInfo& item = fields.emplace_back(ItemInfo{std::string(name), false, field->type, field});
  if (field->kind != platform::Kind::Bool) return;
  if (const int stored = Preferences::GetInt(KeyOf(name), -1); stored >= 0) SwitchAt(*field) = stored != 0;
  item.Value = SwitchAt(*field);
  if (name == "isOpenDebugger" && item.Value) RemoteNetDebug::StartMonitors();
}

void AppSettings::ReadUserID() {
  using platform::ScriptTable;
  try {
    userGUID = FindLuaEnv()
                   ? ScriptTable::Globals().Get<std::string>(ScriptTable::Path("PlayerModel.Instance.uid"))
                   : "";
  } catch (const std::exception& error) {
    LogError(error.what());
  }
}

void AppSettings::OpenLog(bool on) {
  const Level before = Level(LogLevel);
  Launcher::Instance()->LogLevel = !on ? Level::Off : before == Level::Off ? Level::All : before;
  TellScriptsOfLog();
  openLog = on;
  StoreSwitch("Debuger.Launcher.OpenLog", on);
}

void AppSettings::ConnectServer(std::string_view ip) {
  platform::Guarded(
      [&] { NetRemoteConnect::StartClient(ip, RemoteNetDebug::RemoteNetHelper::NetMonitorPort); });
}

void AppSettings::StopClient() { NetRemoteConnect::CloseClient(false); }

// ---- drawing ----

void AppSettings::OnDraw() {
  XGUILayout::Label("<b>System Information</b>");
  const XGUILayout::ScrollViewlScope page({}, {kFillHeight});
  if (XGUI::WindowSize.x < kRoomForBoth) {
    DrawSwitches();
    return DrawActions();
  }
  const XGUILayout::HorizontalScope halves;
  DrawSwitches();
  DrawActions();
}

bool AppSettings::DrawSwitch(std::string_view name, bool& value) {
  const bool next =
      XGUILayout::Toggle(name, value, style, {LayoutOption::Width(200), LayoutOption::Height(40)});
  return std::exchange(value, next) != next;
}

void AppSettings::DrawItem(ItemInfo& itemInfo) {
  if (itemInfo.Type->kind != platform::Kind::Bool || !DrawSwitch(itemInfo.Name, itemInfo.Value)) return;
  StoreSwitch(KeyOf(itemInfo.Name), itemInfo.Value);
  SwitchAt(*itemInfo.Info) = itemInfo.Value;
}

void AppSettings::DrawSwitches() {
  const std::size_t row = std::min((fields.size() + 2) / 2, fields.size());
  const XGUILayout::VerticalScope box(LayoutOverflowMode::Scroll, BoxStyle(), {});
  const XGUILayout::HorizontalScope columns;
  {
    const XGUILayout::VerticalScope first;
    if (DrawSwitch("OpenLog", openLog)) OpenLog(openLog);
    if (DrawSwitch("Inspector Debug", remoteInspectDebug)) SwitchInspection(remoteInspectDebug);
    for (ItemInfo& item : std::span(fields).first(row)) DrawItem(item);
  }
  const XGUILayout::VerticalScope second;
  for (ItemInfo& item : std::span(fields).subspan(row)) DrawItem(item);
}

void AppSettings::DrawActions() {
  const XGUILayout::VerticalScope box(BoxStyle());
  XGUILayout::Space(7);
  userGUID = XGUILayout::Text(userGUID);
  if (XGUILayout::Button("更新角色GUID")) ReadUserID();
  XGUILayout::Space(7);
  if (XGUILayout::Button("开启/关闭debug遮罩")) FlipMask();
  XGUILayout::Space(15);
  if (!simulatorConnect) DrawConnect("开始真机连接", phoneConnect);
  XGUILayout::Space(15);
  if (!phoneConnect) DrawConnect("开始模拟器连接", simulatorConnect);
  XGUILayout::Space(15);
  for (const char* caption : {"Open Lua Profiler", "Close Lua Profiler"})
    if (XGUILayout::Button(caption)) platform::LogWarning("This build has no Lua profiler server.");
}

void AppSettings::DrawConnect(std::string_view idleLabel, bool& ownFlag) {
  ip = XGUILayout::Text(ip);
  const bool linked = NetRemoteConnect::HasClient();
  const std::string label = linked ? "停止连接" + RemoteNetDebug::NetServer::Ip : std::string(idleLabel);
  if (!XGUILayout::Button(label, {}, {LayoutOption::Height(40)})) return;
  ownFlag = !linked;
  if (linked) return StopClient();
  platform::IsIpAddress(ip) ? ConnectServer(ip) : LogError("输入的IP有误:" + ip);
}

DESCRIBE(AppSettings, DebuggerPanel) {}

}  // namespace Engine::Ambrel::DebugGUI
