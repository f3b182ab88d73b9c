/*
 * Connects recycling lists, grids and carousels to hooks that scripts set. Each callback installed
 * on a view carries an id or number and looks up its static hook only when the event arrives, so
 * replacing or clearing a hook also affects views that are already set up. The code for lists and
 * grids is one template, but its static hooks exist once per view type, so the two kinds never
 * share a hook. Carousels have hooks of their own and the same way of forwarding.
 */
#include "game/script/list_hooks.h"

#include "base/hotfix.h"
#include "base/methods.h"
#include "ui/components/lists/scroll_card_view.h"

using namespace platform;

namespace {

// Turns an empty item into a null object, so lookups that find nothing can be returned to the
// script without a check at each call.
Ref<SceneObject> ObjectOf(Ref<RecyclingItem> item) { return item ? item->object : nullptr; }

}  // namespace

template <class View>
void RecyclingViewHelp<View>::Init(View& view, int count, int startIndex) {
  // Supplies the item for an index. The count is read from the view at each call, so a later
  // change of count is respected. With 10 items, -1 and 10 give an empty result and the script is
  // not asked.
  const auto provide = [self = Ref<View>(&view)](int index) -> Ref<RecyclingItem> {
    if (index < 0 || index >= self->ItemCount() || !onRefreshEvent) return {};
    // The script returns the scene object, while the view needs the RecyclingItem on it. A null
    // answer from the hook stays null.
    const Transform item = onRefreshEvent(self.Id(), index);
    return item ? item->template Get<RecyclingItem>() : nullptr;
  };
  view.Init(count, provide, startIndex);
}

// The class under which the shared methods are described to scripts, as HOTFIX_OF needs that one
// and not the base template. Every type other than RecyclingListView maps to the grid class.
template <class View>
using Described =
    std::conditional_t<std::is_same_v<View, RecyclingListView>, RecyclingListViewHelp, RecyclingGridViewHelp>;

template <class View>
void RecyclingViewHelp<View>::RegisterEndDragEvent(View& view, int objId) {
  HOTFIX_OF(Described<View>, view, objId);
  // Assignment replaces the earlier handler: after registering 7 and then 8, a drag reports only
  // 8. The hook has the same delegate type as onRefreshEvent, so 0 fills the index and the
  // returned object is ignored.
  view.onEndDrag = [objId](PointerEventData&) {
    if (onEndDragEvent) onEndDragEvent(objId, 0);
  };
}

template <class View>
void RecyclingViewHelp<View>::UnRegisterEndDragEvent(View& view) {
  HOTFIX_OF(Described<View>, view);
  view.onEndDrag = nullptr;
}

template <class View>
void RecyclingViewHelp<View>::ReportEnd(View& view) {
  if (onDestroyEvent) onDestroyEvent(view.Id());
}

template <class View>
void RecyclingViewHelp<View>::Release() {
  HOTFIX_OF(Described<View>);
  // Clears the hooks of this view type only, so lists and grids must each be released. Callbacks
  // stay on the views, but find no hook and do nothing. onDestroyEvent has another delegate type
  // and cannot join the chained assignment.
  onRefreshEvent = onEndDragEvent = nullptr;
  onDestroyEvent = nullptr;
}

// The template's bodies are in this .cpp, so other sources can link only to the instantiations
// named here. Another view type needs its own line, and a case in Described.
template struct RecyclingViewHelp<RecyclingListView>;
template struct RecyclingViewHelp<RecyclingGridView>;

// ---- lists ----

void RecyclingListViewHelp::InitListView(List& listView, int count, int initJumpIndex) {
  HOTFIX(listView, count, initJumpIndex);
  Init(listView, count, initJumpIndex);
}

Ref<SceneObject> RecyclingListViewHelp::NewListViewItem(List& view, std::string_view name) {
  HOTFIX(view, name);
  return ObjectOf(view.NewItem(name));
}

Ref<SceneObject> RecyclingListViewHelp::GetListViewItem(List& listView, int itemIndex) {
  HOTFIX(listView, itemIndex);
  return ObjectOf(listView.ShownItem(itemIndex));
}

void RecyclingListViewHelp::RefreshListViewItemAll(List& listView, int itemTotalCount, bool resetPos) {
  HOTFIX(listView, itemTotalCount, resetPos);
  // A negative or unchanged count leaves the number of items alone. With 10 items, (12, true) sets
  // 12 and passes position 0, (12, false) sets 12 and passes -1, (10, true) and (-1, true) only
  // move to item 0, and (-1, false) only refreshes what is shown.
  if (itemTotalCount >= 0 && itemTotalCount != listView.ItemCount())
    listView.SetItemCount(itemTotalCount, resetPos ? 0 : -1);
  else if (resetPos)
    listView.MoveToItem(0);
  else
    listView.RefreshShownItems();
}

void RecyclingListViewHelp::SetViewItemSize(List& listView, int itemIndex, float Size) {
  HOTFIX(listView, itemIndex, Size);
  // Nothing is stored for an item that is not shown, so its height has to be set again once it
  // appears.
  if (const Ref<RecyclingItem> item = listView.ShownItem(itemIndex)) item->SetHeight(Size);
}

void RecyclingListViewHelp::SetViewItemWidth(SceneObject& trans, float itemWidth) {
  HOTFIX(trans, itemWidth);
  trans.Get<RecyclingItem>()->SetWidth(itemWidth);
}

void RecyclingListViewHelp::SetViewItemHeight(SceneObject& trans, float itemHeight) {
  HOTFIX(trans, itemHeight);
  trans.Get<RecyclingItem>()->SetHeight(itemHeight);
}

// ---- grids ----

void RecyclingGridViewHelp::InitGridView(Grid& gridView, int count) {
  HOTFIX(gridView, count);
  Init(gridView, count, 0);
}

Ref<SceneObject> RecyclingGridViewHelp::NewViewItem(Grid& gridView, std::string_view name) {
  HOTFIX(gridView, name);
  return gridView.NewItem(name)->object;
}

Ref<SceneObject> RecyclingGridViewHelp::GetItemByItemIndex(Grid& view, int itemIndex) {
  HOTFIX(view, itemIndex);
  return ObjectOf(view.ShownItem(itemIndex));
}

void RecyclingGridViewHelp::SetItemCount(Grid& gridView, int itemCount, bool iresetPos) {
  HOTFIX(gridView, itemCount, iresetPos);
  gridView.SetItemCount(itemCount, iresetPos ? 0 : -1);
}

// ---- carousels ----

void ScrollCardViewHelp::SetCellUpdateEvent(ScrollCardView& scrollCardView) {
  // Captures the id alone, so this callback holds no reference to its own view.
  scrollCardView.cellUpdateEvent = [id = scrollCardView.Id()](Ref<SceneObject> cell, int index, float place) {
    if (_cellUpdateEvent) _cellUpdateEvent(id, cell, index, place);
  };
}

void ScrollCardViewHelp::AddCellMoveEndEvent(ScrollCardView& scrollCardView) {
  scrollCardView.SetMoveEndEvent([id = scrollCardView.Id()](int position) {
    if (_cellMoveEndEvent) _cellMoveEndEvent(id, position);
  });
}

void ScrollCardViewHelp::ClearCellMoveEndEvent(ScrollCardView& scrollCardView) {
  scrollCardView.SetMoveEndEvent(nullptr);
}

// Both descriptions call this with their own `d`, so each class exposes its own hooks. Init and
// ReportEnd are not listed here and stay on the C++ side.
static void DescribeHooks(auto d) {
  STATICS(onRefreshEvent, onEndDragEvent, onDestroyEvent);
  METHODS(RegisterEndDragEvent, UnRegisterEndDragEvent, Release);
}

void RecyclingListViewHelp::OnItemSizeChanged(List& listView, int itemIndex) {
  HOTFIX(listView, itemIndex);
  listView.OnItemSizeChanged(itemIndex);
}

DESCRIBE(RecyclingListViewHelp) {
  DescribeHooks(d);
  METHODS(InitListView, NewListViewItem, GetListViewItem, RefreshListViewItemAll, SetViewItemSize,
          SetViewItemWidth, SetViewItemHeight, OnItemSizeChanged);
}

DESCRIBE(RecyclingGridViewHelp) {
  DescribeHooks(d);
  METHODS(InitGridView, NewViewItem, GetItemByItemIndex, SetItemCount);
}

DESCRIBE(ScrollCardViewHelp) {
  STATICS(_cellUpdateEvent, _cellMoveEndEvent);
  METHODS(SetCellUpdateEvent, AddCellMoveEndEvent, ClearCellMoveEndEvent);
  // These three bind ScrollCardView's methods directly, with no wrapper here. Note that scripts
  // say "ScrollTo" for ScrollToByIndex.
  METHOD("UpdateDataCount", &ScrollCardView::UpdateDataCount);
  METHOD("ScrollTo", &ScrollCardView::ScrollToByIndex);
  METHOD("UpdateAllData", &ScrollCardView::UpdateAllData);
}
