// Lists, grids and carousels whose items the scripts fill. One hook serves all views of a kind, and gets the
// view's id. Without a hook, events are dropped.
//   function Help.onRefreshEvent(id, index) return Help.NewListViewItem(views[id], "row") end
//   Help.InitListView(view, 1000, 0)
#pragma once

#include "platform/canvas/lists/recycling_view.h"

class ScrollCardView;

template <class View>
struct RecyclingViewHelp {  // what list and grid share; each has hooks of its own
  using Transform = platform::Ref<platform::SceneObject>;
  using OnRefreshAction = platform::Delegate<Transform(int comId, int index)>;
  using OnDestroyAction = platform::Delegate<void(int comId)>;

  static inline OnRefreshAction onRefreshEvent;  // returns the filled item
  static inline OnRefreshAction onEndDragEvent;  // gets the `objId` that was registered, and 0
  static inline OnDestroyAction onDestroyEvent;

  static void RegisterEndDragEvent(View& view, int objId);
  static void UnRegisterEndDragEvent(View& view);
  static void ReportEnd(View& view);  // called when a view ends
  static void Release();

 protected:
  static void Init(View& view, int count, int startIndex);
};

struct RecyclingListViewHelp : RecyclingViewHelp<platform::RecyclingListView> {
  using List = platform::RecyclingListView;

  static void InitListView(List& listView, int count, int initJumpIndex);
  static Transform NewListViewItem(List& view, std::string_view name);  // null: no such template
  static Transform GetListViewItem(List& listView, int itemIndex);  // null unless it is shown
  static void RefreshListViewItemAll(List& listView, int itemTotalCount,
                                     bool resetPos);  // count -1: no change

  static void SetViewItemSize(List& listView, int itemIndex, float Size);  // the height of a shown item
  static void SetViewItemWidth(platform::SceneObject& trans, float itemWidth);
  static void SetViewItemHeight(platform::SceneObject& trans, float itemHeight);
  static void OnItemSizeChanged(List& listView, int itemIndex);
};

struct RecyclingGridViewHelp : RecyclingViewHelp<platform::RecyclingGridView> {
  using Grid = platform::RecyclingGridView;

  static void InitGridView(Grid& gridView, int count);
  static Transform NewViewItem(Grid& gridView, std::string_view name);  // throws: no such template
  static Transform GetItemByItemIndex(Grid& view, int itemIndex);  // null unless it is shown
  static void SetItemCount(Grid& gridView, int itemCount, bool iresetPos);
};

struct ScrollCardViewHelp {
  using CellUpdateAction = platform::Delegate<void(int comId, platform::Ref<platform::SceneObject> trans,
                                                   int index, float itemPos)>;
  using CellMoveEndAction = platform::Delegate<void(int comId, int pos)>;

  static inline CellUpdateAction _cellUpdateEvent;
  static inline CellMoveEndAction _cellMoveEndEvent;

  static void SetCellUpdateEvent(ScrollCardView& scrollCardView);
  static void AddCellMoveEndEvent(ScrollCardView& scrollCardView);
  static void ClearCellMoveEndEvent(ScrollCardView& scrollCardView);
};
