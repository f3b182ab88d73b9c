#include "devtools/window/traffic/traffic_panel.h"

#include "devtools/window/gui/xgui_layout.h"
#include "devtools/window/panels/parts.h"
#include "platform/input/text_entry.h"

namespace Engine::Ambrel::DebugGUI {

using namespace GUIExtensions;

namespace {

constexpr platform::Color kSentColor{0, 1, 0, 1}, kReceivedColor{0, 0, 1, 1};

}  // namespace

TrafficPanel::TrafficPanel(GUIButton command, GUIButton number)
    : table_(TableView::Headers::SelectThenSort,
             {{"  ", 50}, {"时间", 200}, std::move(command), std::move(number), {"操作", 120}}) {
  table_.OnSortChanged = {this, &TrafficPanel::Refresh};
  table_.List().OnDrawItem = {this, &TrafficPanel::DrawRow};
}

void TrafficPanel::OnDraw() {
  if (!HasMonitor()) return XGUILayout::Label("Log已被关闭");
  selectFullName.empty() ? DrawTable() : DrawDetail();
}

void TrafficPanel::DrawTools() {
  const XGUILayout::HorizontalScope row;
  searchText = XGUILayout::Text(searchText, -1, {}, {FittingWidth(400, 230)});
  if (XGUILayout::Button("搜索", {}, {LayoutOption::Width(100)})) Refresh();
  XGUILayout::FlexibleSpace();
  if (!XGUILayout::Button("Clear", {}, {LayoutOption::Width(100)})) return;
  Clear();
  Refresh();
}

void TrafficPanel::DrawTable() {
  DrawTools();
  table_.DrawHeaders();
  {
    const XGUILayout::ScrollViewlScope view(XGUI::Skin->box, {LayoutOption::ExpandHeight()});
    table_.DrawRows(RowCount());
  }
  // Only after the list is drawn: the details come from scripts, which may fail or add records.
  if (const int row = std::exchange(clickedRow_, -1); row >= 0) selectFullName = DetailAt(row);
}

void TrafficPanel::DrawRow(const Area& rect, int index, bool, bool) {
  if (index >= RowCount()) return;
  if (platform::Gui::Event().type == GuiEvent::Repaint) {  // CellsAt may parse a payload
    const Cells cells = CellsAt(index);
    table_.Label(kTime, rect, RemoteNetDebug::RemoteNetHelper::FormatDateTime(cells.time, false));
    table_.Label(kCommand, rect, cells.command);
    table_.Label(kNumber, rect, cells.number);
    const platform::Color arrow = cells.sent ? kSentColor : kReceivedColor;
    const Area cell = table_.Cell(kDirection, rect);
    DrawGroundFor(arrow, {cell.x, cell.y, 18, cell.height});
    const TextColorScope color(arrow);
    table_.Label(kDirection, rect, cells.sent ? "↑" : "↓");
  }
  Area button = table_.Cell(kAction, rect);
  button.width -= 20;
  if (XGUI::Button(button, "详情")) clickedRow_ = index;
}

void TrafficPanel::DrawDetail() {
  {
    const XGUILayout::HorizontalScope row;
    if (XGUILayout::Button("←", {}, {LayoutOption::Width(150)})) selectFullName.clear();
    XGUILayout::FlexibleSpace();
    if (XGUILayout::Button("复制", {}, {LayoutOption::Width(120)}))
      platform::SetClipboardText(selectFullName);
  }
  const XGUILayout::ScrollViewlScope view({}, {LayoutOption::ExpandHeight()});
  XGUILayout::Label(selectFullName);
}

}  // namespace Engine::Ambrel::DebugGUI
