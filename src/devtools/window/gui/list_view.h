// A list that draws only the rows that can be seen, by callback. The owner sets the number of rows before
// each draw. Rows are chosen by the pointer and the arrow keys; a drag scrolls where no row took the press.
// With rows of one height an event costs the same whatever their number.
#pragma once

#include "devtools/window/gui/gui_control.h"

namespace Engine::Ambrel::GUIExtensions {

const GuiStyle& LineStyle();  // of a row's text: a label that does not wrap

class ListView : public GUIControl {
 public:
  Vec2 ScrollPos;  // only y is used
  float ElementHeight = 21;  // unless OnGetElementHeight is set
  float ElementSpace = 0;  // before each row
  bool CanSelect = true;
  platform::Shared<GuiStyle> SelectLineStyle, OddLineStyle, EvenLineStyle, ScrollbarStyle;

  // Callbacks may change the number of rows: drawing ends at the new last one.
  platform::Delegate<float(int row)> OnGetElementHeight;
  platform::Delegate<void(const Area& rect, int row, bool selected, bool focused)> OnDrawItem;
  platform::Delegate<void(int row)> OnSelectChanged, OnItemClick, OnItemDoubleClick, OnItemContextClick;
  // Called before the row handles the event; false skips that.
  platform::Delegate<bool(const Area& rect, int row)> OnItemCustomEvent;

  virtual int Rows() const { return rows_; }
  virtual void SetRows(int rows) { rows_ = rows; }
  int SelectIndex() const { return selectIndex; }  // -1: none. It stays when its row goes.
  void SetSelectIndex(int value);  // and takes the focus
  void MoveSelection(int row) { selectIndex = row; }  // for an entry that has moved; calls nothing
  void MoveToTop(int index);

 protected:
  using ElementCallback = platform::Delegate<bool(int row)>;  // true ends the walk

  void InitStyle() override;
  void OnDraw(const Area& rect) override;
  float OnGetHeight() override { return GetElementsHeight(); }

  virtual float GetElementsHeight();
  virtual float GetElementHeight(int index);
  virtual void DrawItemBackground(const Area& rect, int index, bool selected, bool hasFocus);
  virtual void DrawElements(const Area& rect);
  virtual void ForeachChildren(const ElementCallback& elementCallback);
  virtual void DrawItem(const Area& rect, int index, bool selected, bool hasFocus);
  virtual void ProcessItemEvent(const Area& rect, int index, int controlId);

  float GetElementRangeHeight(int startIndex, int endIndex);
  bool IsVisibleRect(const Area& rect) const;
  // Whether to skip the row; `breakLoopValue`: skip all after it, too.
  bool ProcessElementOptimize(int index, const Area& cuurentRect, bool& breakLoopValue);
  void ProcessFocusEvent(GuiEvent::Type eventType, int controlId);
  void ProcessArrowKey(GuiEvent::Type eventType, int controlId);

  int selectIndex = -1;
  bool scrollable = true, focused = false;
  Area elementsRc;
  Area currentSelectRect, prevWillSelectRect, nextWillSelectRect;  // of the selected row and its neighbours
  int beginShowIndex = 0, endShowIndex = 0;  // the last row above the view, the first one below it
  float viewYMin = 0, viewYMax = 0;
  float elementsHeight = 0;  // as of the last repaint

 private:
  bool HasEqualRows() const;
  void DrawEqualRows(const Area& rect);
  bool DrawNextRow(int index);
  bool DrawRow(int index, const Area& rowRect);
  void ProcessDrag(const Area& rect, int controlId);

  int rows_ = 0;
  int controlId_ = 0;
  Area walked_;  // place of the last row that a walk has reached
};

}  // namespace Engine::Ambrel::GUIExtensions
