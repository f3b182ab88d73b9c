// A list or grid of any number of data items on `loopcount` objects. It stands beside a scroll view and takes
// cell size, spacing, padding and the items of a line from the grid layout below that, which it keeps
// switched off. Data index d is shown by the object in slot d % loopcount, which is named "d". Objects come
// from a pool, from the asset loader, or as copies of a child. Callbacks may call anything; what they throw
// is logged.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "platform/canvas/layout_groups.h"
#include "platform/canvas/scroll_rect.h"
#include "platform/scene/routine.h"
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
  Item itemPref;  // copied when a start names no path; null: the first child
  std::string _poolName{Def::STATIC_POOL_NAME};  // pool tried first for a path
  platform::Vec3 _poolShowSize{1, 1, 1};  // pooled objects are hidden by a scale of 0
  bool alwaysEnableScroll = false, IsInitNotDrag = false;  // never read

  int loopcount = 0;
  std::vector<Item> Items;  // by slot; null while loading. Never shortened.
  platform::Delegate<void()> InitItemFinish;  // after each initialisation
  platform::Delegate<void()> FirstInitItemFinish;  // the pool or loader has delivered all objects of a start
  // Lets an initialisation keep the fraction of a line by which the content is scrolled, if the checker
  // agrees.
  bool RefreshKeepFirstItemShowRatio = false;
  RefreshKeepFirstItemShowRatioCheckerHandle RefreshKeepFirstItemShowRatioChecker;
  float FirstItemShowRatio = 0;

  // While the object is inactive, this only stores callback, path and index. During an initialisation it
  // refreshes the list (for an index below 0) or jumps.
  void StartUpdataDragInfo(int datacount, InitItem up, std::string _prefPath = {}, int _jumpIndex = 0);
  void DelayStartUpdataDragInfo(int datacount, InitItem up, std::string _prefPath = {}, int _jumpIndex = 0);
  void StopUpdataDragInfo();  // stops work that is spread over frames
  void RefreshAllShowItem(int _dataCount);
  void RefreshAllShowItem();  // binds all again; missing objects are made one a frame
  void SetDataCount(int count);  // hides the items and binds nothing
  // Shows item `ind` first; then, unless `offectTime` is 0, glides on by `amendment` in that many seconds.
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
  void OnLateFrame() override { FollowScroll(); }  // the scroll view has moved on by itself
  void OnDestroy() override { InitItemEvent = nullptr; }

 private:
  friend void Describe(platform::Describer<MyScrollList>);
  struct Shape;
  // Which missing objects may be made at once: none, one, those of the lines that fit, all.
  enum class Make { None, One, Seen, All };

  bool CanLayOut();
  Shape GetShape() const;
  void setPanelSize();
  platform::Vec2 PlaceOf(int dataIndex) const;

  int GetJumpTrueIndex(std::int64_t ind) const;
  int BeginInit();
  void ScrollToStart();
  void EndInit(int turn);
  platform::Routine InitInSteps();

  int SlotOf(int dataIndex) const;
  int RowIn(int slot) const;
  Item ItemIn(int slot) const {
    return std::size_t(slot) < Items.size() ? Items[std::size_t(slot)] : nullptr;
  }
  int FirstRow() const;
  // Gives each slot the row that it has to show now. Every change ends here: a start, a refresh, a jump, a
  // drag, the arrival of an object, the list being enabled. Only rows that are new to their slot are bound;
  // clear `rows_` to bind all.
  void Agree(Make make);
  void Show(int slot, int dataIndex);

  void MakeItem(int slot);
  bool FindPool();
  void OnLoadFinish(int slot, Item instance);
  void Deliver(int slot, Item instance);
  void Adopt(int slot, Item item);

  void FollowScroll();
  void Glide();

  ScrollItemLoadType itemLoadType = ScrollItemLoadType::Line;
  platform::Ref<platform::ScrollRect> view;
  platform::Ref<platform::GridLayoutGroup> grid;
  platform::Ref<SpawnPool> _spawnPool;
  InitItem InitItemEvent;
  std::string prefPath;
  int index = 0, dataCount = 0, jumpIndex = 0;
  bool InInit = false;
  int turn_ = 0;  // tells the end of an initialisation that another has begun
  int m_targetCount = 0, m_currentCount = 0;  // objects of a start, 0 once all have come; those that came

  std::vector<int> rows_;  // the row that each slot shows
  std::vector<int> loading_;  // slots whose objects are loading
  int firstRow_ = 0;
  platform::Vec2 room_;  // the list's size at the last layout
  bool agreed_ = true, agreeing_ = false;
  Make making_ = Make::All;  // what later frames may make, while objects are missing
  int madeIn_ = -1;  // the frame in which Agree last ran

  std::int64_t realTime = 0;  // of the last glide step; milliseconds of the wall clock
  float moveDis = 0, moveTime = 0;  // distance and seconds left to glide
  float lasty = 0;
};
