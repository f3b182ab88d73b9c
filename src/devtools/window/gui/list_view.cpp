#include "devtools/window/gui/list_view.h"

#include <algorithm>
#include <cmath>
#include <typeinfo>

#include "devtools/window/gui/xgui_utility.h"

namespace Engine::Ambrel::GUIExtensions {

using platform::Gui;
using platform::GuiFocus;
using platform::TextAnchor;

namespace {

constexpr int kScrollViewIds = 3;  // taken by a platform scroll view: its own, and one for each bar

platform::Shared<GuiStyle> LineStyle(const char* key, const char* picture, TextAnchor alignment) {
  static SkinAssetCollection skinAssetCollection;
  return skinAssetCollection.GetOrBuildStyle(key, [&] {
    return platform::GuiStyleValues{.normal = {XGUIUtility::GetBuiltinBackground(picture)},
                                    .margin = {1, 1, 0, 0},
                                    .alignment = alignment};
  });
}

}  // namespace

const GuiStyle& LineStyle() {
  static const auto line = StyleLike(*XGUI::Skin->label, [](GuiStyle& style) { style.wordWrap = false; });
  return *line;
}

void ListView::InitStyle() {
  EvenLineStyle = LineStyle("list_even_line", "list.even.png", TextAnchor::MiddleLeft);
  OddLineStyle = LineStyle("list_odd_line", "list.odd.png", TextAnchor::MiddleLeft);
  SelectLineStyle = LineStyle("list_select_line", "list.select.png", TextAnchor::UpperLeft);
  if (!ScrollbarStyle) ScrollbarStyle = XGUI::Skin->verticalScrollbar;
}

void ListView::SetSelectIndex(int value) {
  focused = true;
  if (std::exchange(selectIndex, value) != value && OnSelectChanged) OnSelectChanged(value);
}

// ---- heights ----

// Whether places can be computed instead of summed up. A derived list may have heights or an order of its
// own.
bool ListView::HasEqualRows() const {
  return !OnGetElementHeight && ElementHeight > 0 && ElementSpace >= 0 && typeid(*this) == typeid(ListView);
}

float ListView::GetElementHeight(int index) {
  return OnGetElementHeight ? OnGetElementHeight(index) : ElementHeight;
}

float ListView::GetElementsHeight() { return Rows() < 1 ? 0 : GetElementRangeHeight(0, Rows() - 1); }

float ListView::GetElementRangeHeight(int startIndex, int endIndex) {
  const int start = std::max(0, startIndex), end = endIndex < start ? start : std::min(endIndex, Rows() - 1);
  if (end < start) return 0;
  double height = 0;
  int filled = 0;
  if (HasEqualRows()) {
    filled = end - start + 1;
    height = double(ElementHeight) * filled;
  } else {
    for (int row = start; row <= end; ++row) {
      const float one = GetElementHeight(row);
      height += one;
      filled += one > 0;
    }
  }
  return float(height + double(ElementSpace) * std::max(0, filled - 1));
}

void ListView::MoveToTop(int index) { ScrollPos.y = index > 0 ? GetElementRangeHeight(0, index - 1) : 0; }

// ---- drawing ----

void ListView::OnDraw(const Area& rect) {
  // A list takes the same number of control ids whether it is empty, fits or scrolls, or later controls would
  // swap states. It takes them before its rows do, so that a drag keeps its hold.
  controlId_ = XGUIUtility::GetControlID(GuiFocus::Passive);
  const int dragId = XGUIUtility::GetControlID(GuiFocus::Passive);

  if (Gui::Event().type == GuiEvent::Repaint) elementsHeight = GetElementsHeight();
  elementsRc = {rect.x, rect.y, rect.width, elementsHeight};
  scrollable = rect.height < elementsHeight;
  if (!scrollable) {
    for (int i = 0; i < kScrollViewIds; ++i) XGUIUtility::GetControlID(GuiFocus::Passive);
    viewYMin = elementsRc.y;
    viewYMax = elementsRc.MaxY();
    if (Rows() > 0) DrawElements(elementsRc);
    return;
  }
  elementsRc.width -= ScrollbarStyle->fixedWidth;
  ScrollPos =
      Gui::BeginScrollView(rect, ScrollPos, elementsRc, GuiStyle::Empty().Get(), ScrollbarStyle.Get());
  viewYMin = ScrollPos.y + elementsRc.y;
  viewYMax = viewYMin + rect.height;
  if (Rows() > 0) DrawElements(elementsRc);
  Gui::EndScrollView();
  if (XGUI::SkinType() == SkinTarget::Game) ProcessDrag(rect, dragId);
}

void ListView::DrawElements(const Area& rect) {
  const GuiEvent::Type eventType = Gui::TypeFor(controlId_);
  endShowIndex = Rows();
  if (HasEqualRows()) {
    DrawEqualRows(rect);
  } else {
    walked_ = {rect.x, rect.y, rect.width, 0};
    ForeachChildren({this, &ListView::DrawNextRow});
  }
  ProcessFocusEvent(eventType, controlId_);
  ProcessArrowKey(eventType, controlId_);
}

void ListView::ForeachChildren(const ElementCallback& elementCallback) {
  for (int row = 0; row < Rows(); ++row)
    if (elementCallback(row)) return;
}

bool ListView::DrawNextRow(int index) {
  walked_.y = walked_.MaxY() + ElementSpace;
  walked_.height = GetElementHeight(index);
  return DrawRow(index, Area(walked_));
}

// Does what a walk from the top would, but skips rows above the view, except the selected one and its
// neighbours, whose places are remembered.
void ListView::DrawEqualRows(const Area& rect) {
  const float height = ElementHeight, space = ElementSpace;
  const double step = double(height) + space;
  const auto draw = [&](int row) {
    return DrawRow(row, {rect.x, float(rect.y + step * row + space), rect.width, height});
  };
  const double above = std::floor((double(viewYMin) - rect.y) / step) - 2;  // with room for rounding
  const int first = above > 0 ? int(std::min(above, double(Rows()))) : 0;
  if (const int chosen = selectIndex; chosen <= first)
    for (int row = std::max(chosen, 1) - 1; row <= chosen + 1 && row < std::min(first, Rows()); ++row)
      draw(row);
  for (int row = first; row < Rows(); ++row)
    if (draw(row)) return;
}

// Returns true when no later row is visible.
bool ListView::DrawRow(int index, const Area& rowRect) {
  bool over;
  if (ProcessElementOptimize(index, rowRect, over)) return over;
  const bool selected = index == selectIndex, hasFocus = selected && focused;
  DrawItemBackground(rowRect, index, selected, hasFocus);
  DrawItem(rowRect, index, selected, hasFocus);
  ProcessItemEvent(rowRect, index, controlId_);
  return false;
}

bool ListView::ProcessElementOptimize(int index, const Area& cuurentRect, bool& breakLoopValue) {
  breakLoopValue = false;
  if (index == selectIndex) {
    currentSelectRect = cuurentRect;
    return false;
  }
  if (index + 1 == selectIndex) prevWillSelectRect = cuurentRect;
  if (index - 1 == selectIndex) nextWillSelectRect = cuurentRect;
  if (cuurentRect.y < viewYMin && cuurentRect.MaxY() < viewYMin) {
    beginShowIndex = index;
    return true;
  }
  breakLoopValue = cuurentRect.y > viewYMax && cuurentRect.MaxY() > viewYMax;
  if (breakLoopValue) endShowIndex = index;
  return breakLoopValue;
}

void ListView::DrawItemBackground(const Area& rect, int index, bool selected, bool hasFocus) {
  if (Gui::Event().type != GuiEvent::Repaint) return;
  const auto& style = selected ? SelectLineStyle : index % 2 ? OddLineStyle : EvenLineStyle;
  style->Draw(rect, {}, {.on = true, .focused = hasFocus});
}

void ListView::DrawItem(const Area& rect, int index, bool selected, bool hasFocus) {
  if (OnDrawItem) OnDrawItem(rect, index, selected, hasFocus);
}

// ---- events ----

void ListView::ProcessItemEvent(const Area& rect, int index, int controlId) {
  const GuiEvent& event = Gui::Event();
  if (!CanSelect || event.type == GuiEvent::Used) return;
  if (OnItemCustomEvent && !OnItemCustomEvent(rect, index)) return;
  if (!XGUI::Enabled || !rect.Contains(event.position)) return;
  if (event.type == GuiEvent::MouseUp && event.button == 1 && OnItemContextClick) {
    OnItemContextClick(index);
    UseControlID(controlId);
  } else if (event.type == GuiEvent::MouseDown) {
    SetSelectIndex(index);
    if (event.clicks == 2 && OnItemDoubleClick) OnItemDoubleClick(index);
    if (event.clicks == 1 && OnItemClick) OnItemClick(index);
    UseControlID(controlId);
  }
}

void ListView::ProcessFocusEvent(GuiEvent::Type eventType, int controlId) {
  const bool hot = XGUIUtility::HotControl == controlId;
  if (!hot && (eventType == GuiEvent::MouseDown || eventType == GuiEvent::Ignored)) focused = false;
  if (hot && eventType == GuiEvent::MouseUp) ResetControlID();
}

void ListView::ProcessArrowKey(GuiEvent::Type eventType, int) {
  if (eventType != GuiEvent::KeyDown || !focused || Rows() < 1 || !CanSelect) return;
  GuiEvent& event = Gui::Event();
  const bool down = event.key == platform::Key::Down;
  if (!down && event.key != platform::Key::Up) return;

  const int wanted = std::clamp(selectIndex, -1, Rows()) + (down ? 1 : -1);
  const int target = std::clamp(wanted, 0, Rows() - 1);
  // The neighbour's place is known only when it exists and the last walk got that far.
  const bool known = target == wanted && selectIndex < endShowIndex;
  Area next = down ? nextWillSelectRect : prevWillSelectRect;
  if (!known) {
    const float bottom = elementsRc.y + ElementSpace + GetElementRangeHeight(0, target);
    next = {elementsRc.x, bottom - GetElementHeight(target), elementsRc.width, GetElementHeight(target)};
  }
  SetSelectIndex(target);
  if (!IsVisibleRect(next)) ScrollPos.y += down ? next.MaxY() - viewYMax : next.y - viewYMin;
  event.Use();
}

bool ListView::IsVisibleRect(const Area& rect) const {
  if (rect.height >= viewYMax - viewYMin) return rect.y <= viewYMax && rect.MaxY() >= viewYMin;
  return rect.y >= viewYMin && rect.MaxY() <= viewYMax;
}

void ListView::ProcessDrag(const Area& rect, int controlId) {
  GuiEvent& event = Gui::Event();
  if (event.type == GuiEvent::MouseDown && XGUI::Enabled && rect.Contains(event.position)) {
    XGUIUtility::HotControl = controlId;
    XGUIUtility::KeyboardControl = 0;
  }
  if (XGUIUtility::HotControl != controlId) return;
  const GuiEvent::Type type = Gui::TypeFor(controlId);
  if (type == GuiEvent::MouseUp) ResetAllControlID();
  if (type != GuiEvent::MouseDrag) return;
  ScrollPos.y += event.delta.y;
  event.Use();
}

}  // namespace Engine::Ambrel::GUIExtensions
