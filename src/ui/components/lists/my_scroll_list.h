// A list or grid of any number of data items on `loopcount` objects. It stands beside a scroll view and takes
// cell size, spacing, padding and the items of a line from the grid layout below that, which it keeps
// switched off. Data index d is shown by the object in slot d % loopcount, which is named "d". Objects come
// from a pool, from the asset loader, or as copies of a child. Callbacks may call anything; what they throw
// is logged.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "platform/scene/routine.h"
#include "platform/ui/layout_groups.h"
#include "platform/ui/scroll_rect.h"
#include "presentation/pool/pool_names.h"
#include "ui/framework/manager/ui_component.h"

class SpawnPool;

enum class ScrollItemLoadType : int { Single, Line, All };

class MyScrollList : public TolvekAmbrel::GUI::QirUI::Core::QirUIComponent {
 public:
  using Item = platform::Ref<platform::SceneObject>;
  using InitItem = platform::Delegate<void(Item trans, int index)>;
  using RefreshKeepFirstItemShowRatioCheckerHandle = platform::Delegate<bool()>;

  bool ItemSortIsInverse = false;  // later items are drawn behind earlier ones
  int ShowOffect = 1;  // lines beyond those that fit
  int BiographyLoopcount = 0;  // not 0: that many objects, whatever fits
  Item itemPref;  // copied when a start names no path; none: the first child
  std::string _poolName{Def::STATIC_POOL_NAME};  // asked first for a path
  platform::Vec3 _poolShowSize{1, 1, 1};  // pooled objects are hidden by a scale of 0
  bool alwaysEnableScroll = false, IsInitNotDrag = false;  // stored only

  int loopcount = 0;
  std::vector<Item> Items;  // by slot; none while it loads. Never shortened.
  platform::Delegate<void()> InitItemFinish;  // after each initialisation
  platform::Delegate<void()> FirstInitItemFinish;  // the pool or the loader has given all objects of a start
  // An initialisation may keep the part of a line by which the content is scrolled.
  bool RefreshKeepFirstItemShowRatio = false;
  RefreshKeepFirstItemShowRatioCheckerHandle RefreshKeepFirstItemShowRatioChecker;
  float FirstItemShowRatio = 0;

  // While its object is inactive it only keeps callback, path and index. During an initialisation it
  // refreshes (for an index below 0) or jumps.
  void StartUpdataDragInfo(int datacount, InitItem up, std::string _prefPath = {}, int _jumpIndex = 0);
  void DelayStartUpdataDragInfo(int datacount, InitItem up, std::string _prefPath = {}, int _jumpIndex = 0);
  void StopUpdataDragInfo();  // ends what is spread over frames
  void RefreshAllShowItem(int _dataCount);
  void RefreshAllShowItem();  // binds all again; missing objects are made first, one a frame
  void SetDataCount(int count);  // hides the items and binds nothing
  // Shows that index first; then, unless `offectTime` is 0, glides on by `amendment` in that many seconds.
  void ResetItemListShow(int ind, float amendment = 0, float offectTime = 0);
  void Jump2SpercialIndex(int datacount, int selectIndex);

  int NowIndex() const { return index; }  // of the first item of the first shown line
  int DataCount() const { return dataCount; }
  int NowShowIndex();  // the first shown line
  bool IsInShowItem(int i);  // true when it is NOT shown
  Item GetViewItem(int dataIndex);
  int GetScrollViewMinIndex() const;

  void SetItemActive(int slot, bool value);
  void SetItemPosition(Item tran, int value);
  void SortItemSiblingIndex(int nowItemIdex);

  ScrollItemLoadType ItemLoadType() const { return ScrollItemLoadType::All; }
  void SetItemLoadType(ScrollItemLoadType type) { itemLoadType = type; }
  Item ItemPref();
  void SetItemPref(Item original) { itemPref = original; }
  platform::Ref<platform::ScrollRect> View();
  platform::Ref<platform::GridLayoutGroup> Grid();
  int wcount() { return Grid() ? grid->constraintCount : 0; }

  void OnEnable() override;
  void OnUpdate() override;
  void OnDestroy() override { InitItemEvent = nullptr; }

 private:
  friend void Describe(platform::Describer<MyScrollList>);
  struct Shape;
  struct Request {  // for the object of a slot
    int slot, dataIndex;
    bool fromPool;
  };
  // Tells a run of callbacks that one of them has destroyed, stopped or restarted the list.
  struct Turn {
    platform::Ref<MyScrollList> list;
    int number = list->turn_;
    bool IsOver() const { return !list || list->turn_ != number || !list->grid || !list->view; }
  };

  bool CanLayOut();
  Shape GetShape() const;
  void setPanelSize();

  bool CanInitialise() const { return dataCount >= 1 && loopcount >= 1; }
  int GetJumpTrueIndex(int ind) const;
  int FirstToBind(int first) const;
  int BeginInit();
  void ScrollToStart(int first);
  void EndInit(int first);
  void InitAtOnce();
  platform::Routine InitInSteps();
  platform::Routine RefreshInSteps();

  int SlotOf(int dataIndex) const;
  Item ItemIn(int slot) const {
    return std::size_t(slot) < Items.size() ? Items[std::size_t(slot)] : nullptr;
  }
  bool HasAllItems() const { return int(Items.size()) == loopcount && ItemIn(loopcount - 1); }
  bool SetItems(int from, int to);
  void SetItem(int dataIndex);
  void Order(int slot, int dataIndex);
  bool FindPool();
  void TakeFromPool();
  void OnLoadFinish(int slot, Item instance);
  void Adopt(int slot, Item item);
  void Show(int slot, int dataIndex);
  void Bind(int slot, int dataIndex);

  void Glide();
  void Recycle(const Shape& shape, float scrolled);
  bool MoveLineTo(int first, int count);

  ScrollItemLoadType itemLoadType = ScrollItemLoadType::Line;
  platform::Ref<platform::ScrollRect> view;
  platform::Ref<platform::GridLayoutGroup> grid;
  platform::Ref<SpawnPool> _spawnPool;
  InitItem InitItemEvent;
  std::string prefPath;
  int index = 0, dataCount = 0, jumpIndex = 0;
  bool InInit = false;
  int m_targetCount = 0, m_currentCount = 0;
  std::vector<Request> requests_;
  int turn_ = 0;

  std::int64_t realTime = 0;  // of the last step of any glide, by the wall clock
  float moveDis = 0, moveTime = 0;  // what is left of it
  float lasty = 0;
};
