// A list under a row of column heads. The heads are laid out, and each row's cells follow them. What a click
// on a head means, and the order of the rows, are the owner's business.
//   TableView table{{"Name"}, {"Size", 80}};
//   table.listView.OnDrawItem = [&](const Area& row, int index, bool, bool) {
//     XGUI::Label(table.Cell(row, 1), SizeOf(index));
//   };
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "devtools/window/gui/list_view.h"

namespace Engine::Ambrel::DebugGUI {

class TableView {
 public:
  struct Column {
    std::string BtnName;
    int Width = 0;  // below 1: what the others leave
    std::string mark{};  // stands behind the name: the arrow of a sorted column
    platform::Area BtnRect{};  // of its head at the last draw
  };

  TableView(std::initializer_list<Column> heads) : columns(heads) {}

  std::vector<Column> columns;
  GUIExtensions::ListView listView;
  float cellIndent = 0;  // how far the cells stand to the right of their heads

  void DrawLabels();
  std::optional<int> DrawButtons(GUIExtensions::OptionalStyle style = {});  // the column that was clicked
  void DrawRows(int rows);  // in all the height that is left
  platform::Area Cell(const platform::Area& row, int column) const;

 private:
  template <class DrawHead>
  void DrawHeads(DrawHead draw);
};

// For ListView::OnItemCustomEvent: a press on the left of a row does not select it, so a finger can scroll
// there.
bool ProcessLogItemSelect(const platform::Area& rect, int index);

}  // namespace Engine::Ambrel::DebugGUI
