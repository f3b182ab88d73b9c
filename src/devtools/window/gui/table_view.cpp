#include "devtools/window/gui/table_view.h"

#include "devtools/window/gui/xgui_layout.h"

namespace Engine::Ambrel::GUIExtensions {

TableView::TableView(Headers headers, std::vector<GUIButton> columns)
    : tabButtonList(std::move(columns)), headers_(headers) {}

void TableView::RenewList() {
  const std::unique_ptr<ListView> old = std::exchange(listView, std::make_unique<ListView>());
  listView->OnDrawItem = old->OnDrawItem;
  listView->OnSelectChanged = old->OnSelectChanged;
}

// ---- drawing ----

void TableView::DrawHeaders(OptionalStyle rowStyle) {
  const XGUILayout::HorizontalScope row(rowStyle);
  for (int index = 0; index < int(tabButtonList.size()); ++index) DrwaButton(index);
}

void TableView::DrwaButton(int index) {
  GUIButton& column = tabButtonList[std::size_t(index)];
  const LayoutOption width =
      column.Width < 1 ? LayoutOption::ExpandWidth() : LayoutOption::Width(float(column.Width));
  if (headers_ == Headers::Labels) {
    XGUILayout::Box(column.BtnName, {width});
    column.BtnRect = XGUI::LastControlRect;
    return;
  }
  std::string text = column.BtnName;
  if (headers_ == Headers::SortAtOnce && column.BtnSortType != SortType::None)
    text += column.BtnSortType == SortType::Desc ? "▴" : "▾";
  const bool clicked = XGUILayout::Button(text, HeaderStyle(), {width});
  column.BtnRect = XGUI::LastControlRect;
  column.BtnRect.x += 5;
  if (clicked) OnSortClick(index);
}

const GuiStyle& TableView::HeaderStyle() {
  if (!style) {
    const bool flat = headers_ == Headers::SortAtOnce;
    style = platform::Make<GuiStyle>(flat ? *XGUI::Skin->label : *XGUI::Skin->button);
    if (flat) style->padding = {4, 4, 4, 4};
    style->wordWrap = false;  // a header is one line high
  }
  return *style;
}

void TableView::DrawRows(int rows, LayoutOptions options) {
  listView->SetRows(rows);
  listView->DrawLayout(options);
}

Area TableView::Cell(int column, const Area& row) const {
  const Area& header = tabButtonList.at(std::size_t(column)).BtnRect;
  return {header.x, row.y, header.width, row.height};
}

// ---- sorting ----

void TableView::OnSortClick(int index) {
  SortType& state = tabButtonList.at(std::size_t(index)).BtnSortType;
  const SortType next = state == SortType::Asc ? SortType::Desc : SortType::Asc;
  const bool chosenBefore = std::exchange(filterIndex, index) == index;
  ResetSort();
  if (chosenBefore || headers_ == Headers::SortAtOnce) state = next;
  if (OnSortChanged) OnSortChanged();
}

void TableView::ResetSort() {
  for (GUIButton& column : tabButtonList) column.BtnSortType = SortType::None;
}

bool TableView::NeedSort(int& compareIndex, int& dir) const {
  compareIndex = filterIndex;
  dir = int(tabButtonList.at(std::size_t(filterIndex)).BtnSortType);
  if (headers_ == Headers::SortAtOnce) dir = -dir;
  return dir != 0;
}

}  // namespace Engine::Ambrel::GUIExtensions
