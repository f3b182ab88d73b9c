/*
 * Shows the model's records as a table that can be searched, sorted and compared with a baseline.
 * Events, the search button and a changed sort only mark the list as outdated; ListRows then
 * collects pointers to the matching records and sorts them. These pointers lead into the model, so
 * clearing its records must be followed by RefreshDisplay. The selection is kept as a copied name
 * and therefore outlives its row.
 */
#include "devtools/window/assetmonitor/loads_page.h"

#include <fmt/format.h>

#include <compare>

namespace Engine::Bundle {

using Page = ResourceAnalysisPanel;

namespace {

// In the order of the headers given to the constructor, since cells and sort columns go by index.
enum Column { kName, kCount, kLongest, kWait, kAverage, kInstance, kLast };

// The order is partial because some columns hold floating-point values; the integer comparisons
// convert to it.
std::partial_ordering Compare(int column, const ResAnalysisData& a, const ResAnalysisData& b) {
  switch (column) {
    case kCount:
      return a.LoadTimes <=> b.LoadTimes;
    case kLongest:
      return a.MaxLoadTime <=> b.MaxLoadTime;
    case kWait:
      return a.WaiteLoadAvgTime <=> b.WaiteLoadAvgTime;
    case kAverage:
      return a.AverageTime <=> b.AverageTime;
    case kInstance:
      return a.InstanceTime <=> b.InstanceTime;
    case kLast:
      return a.LastLoadTime <=> b.LastLoadTime;
    default:
      return std::partial_ordering::equivalent;
  }
}

}  // namespace

Page::ResourceAnalysisPanel()
    : table_(TableView::Headers::SortAtOnce, {{"名字"},
                                              {"加载次数", 80},
                                              {"加载耗时", 80},
                                              {"等待耗时", 80},
                                              {"平均加载时间", 80},
                                              {"实例化耗时", 80},
                                              {"最后加载时间", 120}}) {
  // Sorting happens only in ListRows, so another sort order needs the list to be made again.
  table_.OnSortChanged = {this, &Page::RefreshDisplay};
  table_.List().OnDrawItem = {this, &Page::DrawTableCell};
  table_.List().OnSelectChanged = {this, &Page::OnItemSelect};
}

void Page::Initialize() {
  comparedMode = false;
  monitorDataModel->Initialize();
  monitorDataModel->UpdateHandle = {this, &Page::RefreshDisplay};
}

void Page::OpenPanel() {
  selectFullName.clear();
  RefreshDisplay();
}

void Page::ResetData() {
  monitorDataModel->ClearBaseMonitorList();
  RefreshDisplay();
}

void Page::ListRows(std::vector<Row>& rows) const {
  for (const ResAnalysisData& record : monitorDataModel->MonitorDataMap())
    if (Matches(record.Name, searchText)) rows.push_back(&record);
  table_.Sort(rows, Compare);
}

void Page::OnItemSelect(int index) {
  if (const Row row = displayList.At(index)) selectFullName = row->Name;
}

// ---- drawing ----

void Page::OnDraw() {
  {
    // The inner block closes this group before the selected name is drawn, which puts the name's
    // box below the table and not inside it.
    const XGUILayout::VerticalScope page({}, {Option::ExpandHeight()});
    DrawTools();
    table_.DrawHeaders();
    const XGUILayout::ScrollViewlScope view(XGUI::Skin->box, {Option::ExpandHeight()});
    table_.DrawRows(displayList.Count());
  }
  if (selectFullName.empty()) return;
  const XGUILayout::VerticalScope name(XGUI::Skin->box, {Option::Height(50)});
  XGUILayout::Label(selectFullName);
}

void Page::DrawTools() {
  const XGUILayout::HorizontalScope row;
  DrawSearchField(searchText, 400);
  // Typed text takes effect when the list is next made. The button asks for that at once; a new
  // load event does the same.
  if (Button("搜索", 100)) RefreshDisplay();
  // The toggle has already stored the new state when it returns true, so OnModeChange gets that
  // state: on takes a baseline, off drops it.
  if (DrawComparisonToggle(comparedMode)) monitorDataModel->OnModeChange(comparedMode);
  XGUILayout::FlexibleSpace();
  if (!Button("Clear", 100)) return;
  monitorDataModel->ClearMonitorList();
  // The baseline is gone by now; were the mode still on, each new record would be coloured as
  // added.
  comparedMode = false;
  RefreshDisplay();
}

void Page::DrawTableCell(const Area& rect, int index, bool, bool) {
  const Row row = displayList.At(index);
  if (!row) return;
  // The status is asked for only in comparison mode, because without a baseline every record
  // counts as Add.
  const TextColorScope color(
      ColorOf(comparedMode ? monitorDataModel->GetABStatus(row->Name) : ABStatusType::None));
  // The kind is that of the latest event under this name. Columns that belong to the other kind
  // show dashes.
  const bool load = row->dataType == DataType::Normal;
  table_.Label(kName, rect, row->Name);
  table_.Label(kCount, rect, load ? std::to_string(row->LoadTimes) : "--");
  table_.Label(kLongest, rect, load ? fmt::format("{}ms", row->MaxLoadTime) : "--");
  table_.Label(kWait, rect, load ? row->WaiteTimeToString() : "--");
  table_.Label(kAverage, rect, load ? fmt::format("{:.2f}ms", row->AverageTime) : "--");
  table_.Label(kInstance, rect, load ? "--" : fmt::format("{:.2f}ms", row->InstanceTime));
  XGUI::Label({table_.Cell(kLast, rect).x, rect.y + 1, 80, rect.height - 2}, row->FormatLastLoadTime());
}

}  // namespace Engine::Bundle
