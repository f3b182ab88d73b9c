// A list with columns: a row of headers, which may sort, and below it rows whose cells are placed by where
// the headers were drawn. The owner keeps the rows, best in a DisplayList, and draws each in OnDrawItem.
//   table.DrawHeaders();
//   table.DrawRows(rows.Count());
//   ... table.Label(0, rowRect, row->Name);
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "core/merge_sort.h"
#include "devtools/window/gui/list_view.h"

namespace Engine::Ambrel::GUIExtensions {

enum class SortType : std::int32_t { Desc = -1, None, Asc };

struct GUIButton {  // the header of a column
  std::string BtnName;
  int Width = 0;  // below 1: shares the room that the others leave
  SortType BtnSortType = SortType::None;
  Area BtnRect = {};  // of the last draw
};

class TableView {
 public:
  enum class Headers {
    Labels,
    SortAtOnce,  // with an arrow; the first click is Asc, which here puts the largest first
    SelectThenSort  // the first click chooses the column, the second is Asc: the smallest first
  };
  TableView(Headers headers, std::vector<GUIButton> columns);

  std::vector<GUIButton> tabButtonList;
  platform::Delegate<void()> OnSortChanged;

  ListView& List() { return *listView; }
  void RenewList();  // unscrolled and without a selection; it keeps OnDrawItem and OnSelectChanged

  void DrawHeaders(OptionalStyle rowStyle = {});
  void DrawRows(int rows, LayoutOptions options = {LayoutOption::ExpandHeight()});
  Area Cell(int column, const Area& row) const;
  void Label(int column, const Area& row, Caption text) const {
    XGUI::Label(Cell(column, row), text, LineStyle());
  }

  void OnSortClick(int index);
  void ResetSort();
  bool NeedSort(int& compareIndex, int& dir) const;  // dir 1: the smallest first; -1: the largest
  // `Row` is any kind of pointer, and `compare(column, *a, *b)` is the rows' <=>. Equal rows keep their
  // order.
  template <class Row, class Compare>
  void Sort(std::vector<Row>& rows, Compare compare) const {
    int column = 0, dir = 0;
    if (!NeedSort(column, dir)) return;
    const auto before = [&](const Row& a, const Row& b) {
      return dir > 0 ? compare(column, *a, *b) < 0 : compare(column, *a, *b) > 0;
    };
    std::vector<Row> spare;
    TolvekCore::MergeSort(rows, before, spare);
  }

 private:
  float Shrinking() const;
  void DrwaButton(int index);
  const GuiStyle& HeaderStyle(const std::string& text, float room);

  const Headers headers_;
  std::unique_ptr<ListView> listView = std::make_unique<ListView>();
  platform::Shared<GuiStyle> style;
  int filterIndex = 0;  // the column that was clicked last
};

// The rows that a list shows. Mark them when their source changes: they are made anew only when next read, so
// a page that isn't drawn costs nothing. Rows may point into a source that marks them whenever it drops one.
template <class Row>
class DisplayList {
 public:
  using Rows = std::vector<Row>;
  explicit DisplayList(std::function<void(Rows&)> fill) : fill_(std::move(fill)) {}

  void Mark() { stale_ = true; }
  const Rows& All() {
    if (std::exchange(stale_, false)) {
      rows_.clear();
      fill_(rows_);
    }
    return rows_;
  }
  int Count() { return int(All().size()); }
  Row At(int index) { return index >= 0 && index < Count() ? rows_[std::size_t(index)] : Row(); }

 private:
  std::function<void(Rows&)> fill_;
  Rows rows_;
  bool stale_ = true;
};

// The colour of texts until the end of the block.
struct TextColorScope : GUIScope<XGUI::EndContentColor> {
  explicit TextColorScope(platform::Color color) { XGUI::BeginContentColor(color); }
  ~TextColorScope() { Dispose(); }
};

}  // namespace Engine::Ambrel::GUIExtensions
