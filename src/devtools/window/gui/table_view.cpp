#include "devtools/window/gui/table_view.h"

#include <algorithm>

#include "devtools/window/gui/xgui_layout.h"
#include "devtools/window/gui/xgui_utility.h"

namespace Engine::Ambrel::GUIExtensions {

constexpr float kLeastWidth = 120, kBorders = 50;  // of a free column; of the window and between columns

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

// In a narrow window all fixed widths shrink by this factor, so that the other columns keep some room.
float TableView::Shrinking() const {
  float fixed = 0, free = kBorders;
  for (const GUIButton& column : tabButtonList)
    column.Width < 1 ? free += kLeastWidth : fixed += float(column.Width);
  return std::min(1.f, (XGUI::WindowSize.x - free) / fixed);
}

void TableView::DrwaButton(int index) {
  GUIButton& column = tabButtonList[std::size_t(index)];
  const float room = float(column.Width) * Shrinking();
  const LayoutOption width = column.Width < 1 ? LayoutOption::ExpandWidth() : LayoutOption::Width(room);
  if (headers_ == Headers::Labels) {
    XGUILayout::Box(column.BtnName, {width});
    column.BtnRect = XGUI::LastControlRect;
    return;
  }
  std::string text = column.BtnName;
  if (headers_ == Headers::SortAtOnce && column.BtnSortType != SortType::None)
    text += column.BtnSortType == SortType::Desc ? "▴" : "▾";
  const bool clicked = XGUILayout::Button(text, HeaderStyle(text, room), {width});
  column.BtnRect = XGUI::LastControlRect;
  column.BtnRect.x += 5;
  if (clicked) OnSortClick(index);
}

// Uses a smaller font where the column would cut the text; `room` is 0 for a column without a fixed width.
const GuiStyle& TableView::HeaderStyle(const std::string& text, float room) {
  if (!style) {
    const bool flat = headers_ == Headers::SortAtOnce;
    style = StyleLike(flat ? *XGUI::Skin->label : *XGUI::Skin->button, [&](GuiStyle& header) {
      if (flat) header.padding = {4, 4, 4, 4};
      header.wordWrap = false;  // the header is one line high
    });
  }
  constexpr float kSmallest = 7;
  const int usual = style->fontSize = XGUI::Skin->label->fontSize;
  const float sides = float(style->padding.Horizontal()), wanted = style->SizeFor(text).x - sides;
  if (room > 0 && wanted > room - sides)
    style->fontSize = int(std::max(kSmallest, float(usual) * (room - sides) / wanted));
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
