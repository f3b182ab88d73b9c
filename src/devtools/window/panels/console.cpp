#include "devtools/window/panels/console.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/type.h"
#include "core/string_utils.h"
#include "devtools/window/gui/xgui_layout.h"
#include "devtools/window/gui/xgui_utility.h"
#include "devtools/window/panels/parts.h"
#include "devtools/window/runtime_debuger.h"
#include "platform/device/preferences.h"
#include "platform/input/text_entry.h"

namespace Engine::Ambrel::DebugGUI {

using namespace GUIExtensions;
using Option = LayoutOption;

namespace {

constexpr float kRoomForOneRow = 700;  // narrower windows show the filters below the tools

constexpr platform::Color kWhite{1, 1, 1, 1}, kYellow{1, .9215686f, .01568628f, 1}, kRed{1, 0, 0, 1};

struct Kind {
  LogType type;
  Console::LogLevel level;
  std::string_view caption, key;
  bool Console::* filter;
  int Console::* count;
  platform::Color32 rowColor;
  platform::Color buttonColor;
};
constexpr Kind kKinds[] = {{LogType::Log,
                            Console::LogLevel::Log,
                            "Info ({0})",
                            "Debugger.Console.InfoFilter",
                            &Console::infoFilter,
                            &Console::infoLogCount,
                            {255, 255, 255, 255},
                            kWhite},
                           {LogType::Warning,
                            Console::LogLevel::Warning,
                            "Warning ({0})",
                            "Debugger.Console.WarningFilter",
                            &Console::warningFilter,
                            &Console::warningLogCount,
                            {255, 235, 4, 255},
                            kYellow},
                           {LogType::Error,
                            Console::LogLevel::Error,
                            "Error ({0})",
                            "Debugger.Console.ErrorFilter",
                            &Console::errorFilter,
                            &Console::errorLogCount,
                            {255, 0, 0, 255},
                            kRed},
                           {LogType::Exception,
                            Console::LogLevel::Exception,
                            "Fatal ({0})",
                            "Debugger.Console.FatalFilter",
                            &Console::fatalFilter,
                            &Console::fatalLogCount,
                            {178, 51, 51, 255},
                            kRed}};

const Kind* FindKind(LogType type) {
  const auto found = std::ranges::find(kKinds, type, &Kind::type);
  return found == std::end(kKinds) ? nullptr : found;
}

void BeginColorOf(const ::LogInfo& info) {
  XGUI::BeginContentColor(ToColor(Console::GetLogStringColor(info.Type)));
}

const GuiStyle& SmallToggle() {  // for a caption that is wider than its room
  static const auto small = StyleLike(*XGUI::Skin->toggle, [](GuiStyle& style) { style.fontSize = 12; });
  return *small;
}

void DrawTexts(const Console::Record info) {
  if (!info) return;
  BeginColorOf(*info);
  XGUILayout::Label(info->Message);
  XGUILayout::Label(info->StackTrack);
  XGUI::EndContentColor();
}

}  // namespace

void Console::Initialize() {
  DebuggerPanel::Initialize();
  ConsoleMonitor::SetUpdateHandle({this, &Console::AddLog}, {this, &Console::CanRemoveData});
  for (const Kind& kind : kKinds) this->*kind.filter = platform::Preferences::GetInt(kind.key, 1) > 0;
  listView.OnDrawItem = {this, &Console::DrawLogItem};
  listView.OnSelectChanged = {this, &Console::OnSelectChanged};
  listView.OnItemClick = {this, &Console::OnLogItemClicked};
  listView.OnItemCustomEvent = ProcessLogItemSelect;
}

void Console::Shutdown() {
  DebuggerPanel::Shutdown();
  ConsoleMonitor::RemoveUpdateHandle();
  ConsoleDataListener::Shutdown();
}

// ---- the records ----

platform::Color32 Console::GetLogStringColor(LogType logType) {
  const Kind* kind = FindKind(logType);
  return kind ? kind->rowColor : platform::Color32();
}

bool Console::FilterStr(const ::LogInfo& info) const {
  using TolvekCore::StringUtils::IContains;
  return searchText.empty() || IContains(info.Message, searchText) || IContains(info.StackTrack, searchText);
}

bool Console::FilterLog(const ::LogInfo& info) const {
  const Kind* kind = FindKind(info.Type);
  return kind && this->*kind->filter && FilterStr(info);
}

void Console::AddLog(const Record& info) {
  const Kind* kind = FindKind(info->Type);
  if (!kind) return;
  if (FilterLog(*info)) displays.push_back(info);
  DropOldest();
  ++(this->*kind->count);
  if (kind->level <= maxLogLevel || !Debuger) return;
  maxLogLevel = kind->level;
  Debuger->FPSLabelColor = kind->buttonColor;
}

// Scrolls along, so that the rows being read keep their place.
void Console::DropOldest() {
  const std::size_t most = ConsoleMonitor::GetRecordList().size();
  if (displays.size() <= most) return;
  for (; displays.size() > most; displays.pop_front())
    listView.ScrollPos.y = std::max(listView.ScrollPos.y - listView.ElementHeight, 0.f);
  FollowSelection();
}

void Console::FollowSelection() {
  const auto found = std::ranges::find(displays, currentSelectLogInfo);
  listView.MoveSelection(found == displays.end() ? -1 : int(found - displays.begin()));
}

void Console::RefreshCount() {
  for (const Kind& kind : kKinds)
    this->*kind.count = int(std::ranges::count(ConsoleMonitor::GetRecordList(), kind.type, &::LogInfo::Type));
}

void Console::RefreshDisplays() {
  RefreshCount();
  displays.clear();
  for (const Record& info : ConsoleMonitor::GetRecordList())
    if (FilterLog(*info)) displays.push_back(info);
  FollowSelection();
}

void Console::Clear() {
  ConsoleMonitor::ClearList();
  currentSelectLogInfo = needShowInfo = nullptr;
  RefreshDisplays();
  Debuger->FPSLabelColor = kWhite;
  maxLogLevel = LogLevel::Log;
}

// ---- drawing ----

void Console::OnDraw() {
  if (ConsoleMonitor::IsNotInitialization()) return XGUILayout::Label("Console未初始化");
  DrawFilters();
  needShowInfo ? DrawDetail() : DrawList();
}

void Console::DrawFilters() {
  const bool narrow = XGUI::WindowSize.x < kRoomForOneRow;
  DrawTools(!narrow);
  if (!narrow) return;
  const XGUILayout::HorizontalScope row;
  DrawKinds();
}

void Console::DrawTools(bool withKinds) {
  const XGUILayout::HorizontalScope row;
  if (XGUILayout::Button("Clear All", {}, {Option::Width(90)})) Clear();
  lockScroll = XGUILayout::Toggle("Lock Scroll", lockScroll, {}, {Option::Width(90)});
  errorJump = XGUILayout::Toggle("错误消息点击跳转", errorJump, SmallToggle(), {Option::Width(120)});
  XGUILayout::FlexibleSpace();
  if (withKinds) DrawKinds();
}

void Console::DrawKinds() {
  for (const Kind& kind : kKinds) {
    bool& on = this->*kind.filter;
    XGUI::BeginChangeCheck();
    on = XGUILayout::Toggle(fmt::format(fmt::runtime(kind.caption), this->*kind.count), on, {},
                            {Option::MinWidth(90)});
    if (!XGUI::EndChangeCheck()) continue;
    StoreSwitch(kind.key, on);
    RefreshDisplays();
  }
}

void Console::DrawDetail() {
  const Record info = needShowInfo;
  {
    const XGUILayout::HorizontalScope row;
    if (XGUILayout::Button("←", {}, {Option::Width(120)})) needShowInfo = nullptr;
    XGUILayout::FlexibleSpace();
    if (XGUILayout::Button("复制", {}, {Option::Width(120)}))
      platform::SetClipboardText(info->Message + info->StackTrack);
  }
  const XGUILayout::ScrollViewlScope texts(BoxStyle(), {kFillHeight});
  DrawTexts(info);
}

void Console::DrawList() {
  {
    const XGUILayout::HorizontalScope row;
    searchText = XGUILayout::Text(searchText);
    if (XGUILayout::Button("搜索", {}, {Option::Width(100)})) RefreshDisplays();
  }
  {
    const XGUILayout::VerticalScope rows(BoxStyle(), {kFillHeight});
    listView.SetRows(int(displays.size()));
    listView.DrawLayout({kFillHeight});
  }
  {
    const XGUILayout::VerticalScope selected(LayoutOverflowMode::Hidden, BoxStyle(), {Option::Height(100)});
    DrawTexts(currentSelectLogInfo);
  }
  if (XGUI::Button(XGUI::LastControlRect, "", GuiStyle::Empty())) needShowInfo = currentSelectLogInfo;
}

// A row has room for one line: the others would run over the rows below.
void Console::DrawLogItem(const Area& rect, int index, bool /*selected*/, bool /*focused*/) {
  if (platform::Gui::Event().type != GuiEvent::Repaint || index >= std::ssize(displays)) return;
  const ::LogInfo& info = *displays[std::size_t(index)];
  const std::string_view line = std::string_view(info.Message).substr(0, info.Message.find('\n'));
  BeginColorOf(info);
  XGUI::Label(rect,
              fmt::format("{} {}", RemoteNetDebug::RemoteNetHelper::FormatDateTime(info.Time, true), line),
              LineStyle());
  XGUI::EndContentColor();
}

void Console::OnSelectChanged(int index) {
  currentSelectLogInfo = std::size_t(index) < displays.size() ? displays[std::size_t(index)] : nullptr;
}

void Console::OnLogItemClicked(int index) {
  OnSelectChanged(index);
  if (!currentSelectLogInfo) return;
  const LogType type = currentSelectLogInfo->Type;
  if (errorJump && (type == LogType::Error || type == LogType::Exception))
    needShowInfo = currentSelectLogInfo;
}

DESCRIBE(Console, DebuggerPanel) {}

}  // namespace Engine::Ambrel::DebugGUI
