#include "ui/components/lists/my_scroll_list.h"

#include <algorithm>
#include <cmath>

#include "application/utility/delay_frame.h"
#include "assets/asseter_ex.h"
#include "base/methods.h"
#include "core/list_helpers.h"
#include "core/log.h"
#include "core/time_kit.h"
#include "platform/scene/time.h"
#include "presentation/pool/pool_manager.h"

using namespace platform;

namespace {

constexpr Range kDataIndexes{-1e7, 1e7};
constexpr int kMostObjects = 2000;
constexpr int kNoRow = -1;
constexpr float kDecelerationRate = .135f;

int Truncated(float number) { return std::fabs(number) < 1e8f ? int(number) : 0; }

}  // namespace

// ---- measures ----

struct MyScrollList::Shape {
  float weight, high;  // steps from column to column, from row to row
  bool horizontal;
  Vec2 move;  // how the content moves as later lines come into view
  int count;  // of a line's items
  Vec2 position;  // of the content

  float MainStep() const { return horizontal ? weight : high; }
  float CrossStep() const { return horizontal ? high : weight; }
  float Scrolled() const { return horizontal ? -position.x : position.y; }
};

MyScrollList::Shape MyScrollList::GetShape() const {
  const Vec2 step = grid->cellSize + grid->spacing;
  const Vec2 move = view->horizontal ? Vec2{-1, 0} : Vec2{0, float(view->vertical)};
  return {std::trunc(step.x) + 1,
          std::trunc(step.y) + 1,
          view->horizontal,
          move,
          std::clamp(grid->constraintCount, 1, kMostObjects),
          grid->object->GetRect()->position};
}

Ref<ScrollRect> MyScrollList::View() {
  if (!view && (view = object->Get<ScrollRect>())) view->SetEnabled(true);
  return view;
}

Ref<GridLayoutGroup> MyScrollList::Grid() {
  if (grid || !View()) return grid;
  const auto found = view->object->GetInChildren<GridLayoutGroup>(true);
  if (found.size() > 1)
    TolvekCore::Log::Warning("多个子节点挂有GridLayoutGroup,只使用第一个:", object->Path());
  return grid = found.empty() ? nullptr : found[0];
}

MyScrollList::Item MyScrollList::ItemPref() {
  if (!itemPref && object->ChildCount() > 0) itemPref = object->Child(0);
  return itemPref;
}

bool MyScrollList::CanLayOut() {
  if (View() && wcount() >= 1 && GetShape().MainStep() >= 1) return true;
  LogError(object->Path() +
           ": a scroll list needs a scroll view and a grid with cells and a count of 1 or more");
  return false;
}

void MyScrollList::setPanelSize() {
  const Shape shape = GetShape();
  const Border padding = grid->padding;
  room_ = object->Size();
  const float fit = shape.horizontal ? room_.x / shape.weight : shape.move.y * room_.y / shape.high;
  const bool overlap = At(grid->spacing, !shape.horizontal) < 0;
  const int lines = std::clamp(Truncated(std::ceil(fit)), 0, kMostObjects) + overlap + ShowOffect;
  loopcount = BiographyLoopcount != 0 ? BiographyLoopcount
                                      : std::clamp(std::min(shape.count * lines, dataCount), 1, kMostObjects);

  const float extra = !overlap ? 0 : shape.horizontal ? -grid->spacing.x : shape.high;
  const float along = shape.MainStep() * std::ceil(float(dataCount) / float(shape.count)) + extra;
  const float across = shape.CrossStep() * float(shape.count);
  Rect rect = *grid->object->GetRect();
  rect.sizeDelta = (shape.horizontal ? Vec2{along, across} : Vec2{across, along}) +
                   Vec2{padding.left + padding.right, padding.top + padding.bottom};
  grid->object->SetRect(rect);
}

Vec2 MyScrollList::PlaceOf(int dataIndex) const {
  const Shape shape = GetShape();
  const float mainSpacing = At(grid->spacing, !shape.horizontal),
              crossSpacing = At(grid->spacing, shape.horizontal);
  const Vec2 cellmove{shape.move.y, shape.move.x};
  const float across = shape.CrossStep() * float(dataIndex % shape.count) - crossSpacing;
  const float along = shape.MainStep() * float(dataIndex / shape.count) - mainSpacing;
  return cellmove * across - shape.move * along +
         Vec2{shape.weight / 2 + mainSpacing / 2 + grid->padding.left,
              -shape.high / 2 - crossSpacing / 2 - grid->padding.top};
}

void MyScrollList::SetItemPosition(Item tran, int value) {
  if (!CanLayOut()) return;
  const Vec2 place = PlaceOf(value);
  tran->SetLocalPosition({place.x, place.y, 0});
}

// ---- what is shown ----

int MyScrollList::NowShowIndex() {
  return CanLayOut() ? Truncated(GetShape().Scrolled() / GetShape().MainStep()) : 0;
}

bool MyScrollList::IsInShowItem(int i) {
  return i < index || i > index + loopcount - std::int64_t(ShowOffect) * wcount();
}

MyScrollList::Item MyScrollList::GetViewItem(int dataIndex) {
  const int slot = SlotOf(dataIndex);
  return IsInShowItem(dataIndex) || RowIn(slot) != dataIndex ? nullptr : ItemIn(slot);
}

int MyScrollList::GetScrollViewMinIndex() const {
  int least = Items.empty() ? 0 : 99999;
  for (const int row : rows_) least = row == kNoRow ? least : std::min(least, row);
  return least;
}

// ---- starting ----

void MyScrollList::StartUpdataDragInfo(int datacount, InitItem up, std::string _prefPath, int _jumpIndex) {
  if (!up) throw NullReference("null reference: the callback that binds items");
  kDataIndexes.Check(datacount, "datacount");
  InitItemEvent = std::move(up);
  prefPath = std::move(_prefPath);
  jumpIndex = _jumpIndex;
  if (!object->IsActive() || !CanLayOut()) return;
  if (InInit && _jumpIndex < 0) return RefreshAllShowItem(datacount);
  dataCount = datacount;
  setPanelSize();
  if (InInit) return ResetItemListShow(_jumpIndex);

  const Ref<MyScrollList> self(this);
  m_currentCount = 0;
  m_targetCount = std::min(datacount, loopcount);
  const int turn = BeginInit();
  Agree(Make::Seen);
  if (self) EndInit(turn);
}

void MyScrollList::DelayStartUpdataDragInfo(int datacount, InitItem up, std::string _prefPath,
                                            int _jumpIndex) {
  GameUtility::DelayFrameExcute(1, [=, self = Ref<MyScrollList>(this)] {
    if (self && up) self->StartUpdataDragInfo(datacount, up, _prefPath, _jumpIndex);
  });
}

void MyScrollList::StopUpdataDragInfo() {
  StopRoutines();
  InInit = false;
  agreed_ = true;
}

void MyScrollList::ResetItemListShow(int ind, float amendment, float offectTime) {
  if (!CanLayOut()) return;
  jumpIndex = ind;
  if (object->IsActive())
    StartRoutine(InitInSteps());
  else
    InInit = bool(InitItemEvent);  // OnEnable starts it
  if (offectTime == 0) return;
  moveDis = amendment;
  moveTime = offectTime;
}

void MyScrollList::Jump2SpercialIndex(int datacount, int selectIndex) {
  const int least = GetScrollViewMinIndex();
  ResetItemListShow(IsInShowItem(selectIndex) ? selectIndex : least < datacount ? least : 0);
}

// Returns the start of that index's line, or of an earlier one if too few items follow to fill the view.
int MyScrollList::GetJumpTrueIndex(std::int64_t ind) const {
  const int count = GetShape().count, last = std::max(dataCount - loopcount + count * ShowOffect, 0);
  return int(std::clamp<std::int64_t>(ind, 0, last)) / count * count;
}

// Returns the number of this initialisation, for EndInit.
int MyScrollList::BeginInit() {
  const int turn = ++turn_;
  InInit = dataCount >= 1 && loopcount >= 1;
  making_ = Make::All;
  rows_.clear();
  if (InInit) {
    index = GetJumpTrueIndex(jumpIndex);
    ScrollToStart();
  }
  return turn;
}

void MyScrollList::ScrollToStart() {
  const Shape shape = GetShape();
  const int limit = dataCount + ShowOffect * shape.count - loopcount;
  if (limit >= 1 && jumpIndex >= limit) {
    if (view->vertical) view->SetNormalizedPosition(1, 0);
    if (view->horizontal) view->SetNormalizedPosition(0, 1);
    return;
  }
  bool keep = RefreshKeepFirstItemShowRatio;
  if (keep && RefreshKeepFirstItemShowRatioChecker)
    Guarded([&] { keep = RefreshKeepFirstItemShowRatioChecker(); });
  if (!grid) return;
  Rect rect = *grid->object->GetRect();
  rect.position =
      shape.move * (shape.MainStep() * (float(index / shape.count) + (keep ? FirstItemShowRatio : 0)));
  grid->object->SetRect(rect);
}

void MyScrollList::EndInit(int turn) {
  if (!InInit || turn != turn_ || !view) return;  // a callback has begun another, or stopped this
  const Ref<MyScrollList> self(this);
  view->decelerationRate = kDecelerationRate;
  if (InitItemFinish) Guarded(InitItemFinish, object->name);
  if (self && turn == turn_) InInit = false;
}

Routine MyScrollList::InitInSteps() {
  const int turn = BeginInit();
  Agree(Make::All);
  co_await NextFrame();
  EndInit(turn);
}

// ---- refreshing ----

void MyScrollList::SetDataCount(int count) {
  kDataIndexes.Check(count, "count");
  for (int slot = 0; slot < std::min(dataCount, int(Items.size())); ++slot) SetItemActive(slot, false);
  rows_.clear();
  dataCount = count;
  if (!CanLayOut()) return;
  setPanelSize();
  firstRow_ = FirstRow();
  agreed_ = true;  // binds nothing until the next start, refresh or drag
}

void MyScrollList::RefreshAllShowItem(int _dataCount) {
  dataCount = InRange(_dataCount, kDataIndexes, "dataCount");
  if (!CanLayOut()) return;
  setPanelSize();
  if (dataCount < loopcount) {
    if (view->vertical) view->SetNormalizedPosition(1, 1);
    if (view->horizontal) view->SetNormalizedPosition(0, 1);
  }
  RefreshAllShowItem();
}

void MyScrollList::RefreshAllShowItem() {
  if (agreed_ && !agreeing_) making_ = Make::One;
  agreed_ = false;
  rows_.clear();
  if (object->IsActive() && CanLayOut()) Agree(Make::One);
}

// ---- slots and rows ----

int MyScrollList::SlotOf(int dataIndex) const { return std::max(dataIndex, 0) % std::max(loopcount, 1); }

int MyScrollList::RowIn(int slot) const {
  return std::size_t(slot) < rows_.size() ? rows_[std::size_t(slot)] : kNoRow;
}

// Returns the first row that the slots hold: that of `index`, or a later one if they would not reach the last
// visible line, but never one after the first visible line. Padding and spacing shift items against the lines
// that `index` counts.
int MyScrollList::FirstRow() const {
  const Shape shape = GetShape();
  const int axis = !shape.horizontal, sign = shape.horizontal ? 1 : -1;
  const float step = shape.MainStep(), length = At(grid->cellSize, axis);
  const float before = shape.Scrolled() - (float(sign) * At(PlaceOf(0), axis) - length / 2);
  const int seen = Truncated(std::floor((before - length) / step)) + 1;
  const int last = Truncated(std::ceil((before + At(room_, axis)) / step)) - 1;
  const int line = std::min(seen, std::max(index / shape.count, last + 1 - loopcount / shape.count));
  return int(
      std::clamp<std::int64_t>(std::int64_t(line) * shape.count, 0, std::max(dataCount - loopcount, 0)));
}

void MyScrollList::Agree(Make make) {
  if (agreeing_) return void(agreed_ = false);  // a callback has changed something: the next frame sees to it
  struct Pass {
    Ref<MyScrollList> list;
    ~Pass() {
      if (list) list->agreeing_ = false;
    }
    bool IsOver() const { return !list || !list->grid || !list->view; }
  } const pass{this};
  if (pass.IsOver()) return;

  agreeing_ = agreed_ = true;
  madeIn_ = Time::Frame();
  grid->SetEnabled(false);
  firstRow_ = FirstRow();
  const int used = dataCount > 0 ? loopcount : 0, spare = ShowOffect * GetShape().count;
  Items = GameUtility::SetListSize(std::move(Items), used);
  const int reach = make == Make::Seen && used > spare ? used - spare : used;
  int mayMake = make == Make::None ? 0 : make == Make::One ? 1 : used;
  for (int i = 0; i < used; ++i) {
    const int row = firstRow_ + i, slot = SlotOf(row);
    if (!ItemIn(slot) && !std::ranges::count(loading_, slot))
      mayMake-- > 0 && i < reach ? MakeItem(slot) : void(agreed_ = false);
    if (!pass.IsOver() && ItemIn(slot) && RowIn(slot) != row) Show(slot, row);
    if (pass.IsOver()) return;
  }
  rows_.resize(std::min(rows_.size(), std::size_t(used)));
  for (int slot = used; slot < int(Items.size()); ++slot) SetItemActive(slot, false);
  for (int i = used; ItemSortIsInverse && i-- > 0;) SortItemSiblingIndex(firstRow_ + i);
  if (m_targetCount == 0 || m_currentCount < m_targetCount) return;
  m_targetCount = 0;
  if (FirstInitItemFinish) Guarded(FirstInitItemFinish, object->name);
}

void MyScrollList::Show(int slot, int dataIndex) {
  rows_.resize(std::max(rows_.size(), std::size_t(slot) + 1), kNoRow);
  rows_[std::size_t(slot)] = dataIndex;
  const Item item = ItemIn(slot);
  item->name = std::to_string(dataIndex);
  SetItemPosition(item, dataIndex);
  if (_spawnPool) item->SetActive(true);
  SetItemActive(slot, dataIndex < dataCount);
  if (dataIndex < dataCount && InitItemEvent) Guarded([&] { InitItemEvent(item, dataIndex); }, object->name);
}

void MyScrollList::SetItemActive(int slot, bool value) {
  const Item item = ItemIn(slot);
  if (item) _spawnPool ? item->SetLocalScale(value ? _poolShowSize : Vec3{}) : item->SetActive(value);
}

void MyScrollList::SortItemSiblingIndex(int nowItemIdex) {
  const Item item = ItemSortIsInverse ? ItemIn(SlotOf(nowItemIdex)) : nullptr;
  if (item) item->SetSiblingIndex(loopcount + index - std::max(nowItemIdex, 0));
}

// ---- the objects ----

void MyScrollList::MakeItem(int slot) {
  const Item content = grid->object;
  if (prefPath.empty()) {
    if (!ItemPref()) return LogError(object->Path() + ": a scroll list has no item to copy");
    return Adopt(slot, AsseterEx::Instantiate(itemPref, content));
  }
  if (FindPool()) {
    const Item instance = _spawnPool->SpawnImmediate(prefPath, content);
    return instance ? Deliver(slot, instance) : void(agreed_ = false);  // its template is still loading
  }
  loading_.push_back(slot);
  AsseterEx::LoadAssetAsyncAndInst(
      prefPath, content, [self = Ref<MyScrollList>(this), content, slot](Item instance, AsseterEx::BindId) {
        if (!content) return;  // then no copy was made
        if (self && self->grid) return self->OnLoadFinish(slot, instance);
        if (instance) AsseterEx::Destroy(instance);
      });
}

// Drops a pool that does not know the path. Its items are then hidden by SetActive, no longer by scale.
bool MyScrollList::FindPool() {
  if (!_spawnPool && !_poolName.empty()) _spawnPool = PoolManager::Instance().Find(_poolName);
  if (_spawnPool && !_spawnPool->GetPrefabPool(prefPath)) {
    _spawnPool = nullptr;
    _poolName.clear();
    for (const Item& item : Items)
      if (item) item->SetLocalScale(_poolShowSize);
  }
  return bool(_spawnPool);
}

void MyScrollList::OnLoadFinish(int slot, Item instance) {
  std::erase(loading_, slot);
  if (!instance) return;
  if (ItemIn(slot)) return AsseterEx::Destroy(instance);  // a copy has taken its place
  Deliver(slot, instance);
  Agree(Make::None);
}

void MyScrollList::Deliver(int slot, Item instance) {
  instance->SetLocalScale({1, 1, 1});
  Adopt(slot, instance);
  ++m_currentCount;
}

void MyScrollList::Adopt(int slot, Item item) {
  NeedRect(*item);
  Rect rect = *item->GetRect();
  rect.anchorMin = rect.anchorMax = {0, 1};
  rect.sizeDelta = grid->cellSize;
  item->SetRect(rect);
  Items = GameUtility::SetListSize(std::move(Items), slot + 1);
  Items[std::size_t(slot)] = item;
  if (RowIn(slot) != kNoRow) rows_[std::size_t(slot)] = kNoRow;
  item->SetActive(true);
}

// ---- each frame ----

void MyScrollList::OnEnable() {
  QirUIComponent::OnEnable();
  if (!InitItemEvent || !grid || !view) return;
  if (InInit)
    StartRoutine(InitInSteps());  // the initialisation was interrupted
  else if (!agreed_)
    Agree(making_);
}

void MyScrollList::OnUpdate() {
  Glide();
  FollowScroll();
}

void MyScrollList::FollowScroll() {
  if (InInit || !InitItemEvent || !grid || !view) return;
  const Shape shape = GetShape();
  const float scrolled = shape.Scrolled(), step = shape.MainStep();
  if (!(step >= 1)) return;
  FirstItemShowRatio = std::fmod(scrolled, step) / step;
  const bool moved = std::exchange(lasty, scrolled) != scrolled, resized = object->Size() != room_;
  if (resized) {
    setPanelSize();
    agreed_ = false;
  }
  if (moved || resized) {
    making_ = Make::All;
    index = GetJumpTrueIndex(std::int64_t(Truncated(scrolled / step)) * shape.count);
  }
  const bool mayMake = madeIn_ != Time::Frame();
  if (FirstRow() != firstRow_ || (!agreed_ && mayMake)) Agree(mayMake ? making_ : Make::None);
}

void MyScrollList::Glide() {
  if (InInit || !grid || !view || moveDis == 0 || moveTime < 0) return;
  const std::int64_t now = TolvekCore::TimeKit::CurrentTimeMillis(), before = std::exchange(realTime, now);
  const auto dTime = float(before > 0 ? now - before : 0);
  if (dTime == 0) return;
  Vec3 place = grid->object->LocalPosition();
  float& along = view->horizontal ? place.x : place.y;
  const float way = moveDis * std::clamp(dTime / (moveTime * 1000), 0.f, 1.f);
  along += way;
  if (!(along > 0)) {
    moveDis = moveTime = 0;
    return;
  }
  grid->object->SetLocalPosition(place);
  moveDis -= way;
  moveTime -= dTime / 1000;
}

DESCRIBE_ENUM(ScrollItemLoadType, Single, Line, All)
DESCRIBE(MyScrollList, TolvekAmbrel::GUI::QirUI::Core::QirUIComponent) {
  FIELDS(itemLoadType, ItemSortIsInverse, ShowOffect, itemPref, view, grid, BiographyLoopcount,
         alwaysEnableScroll, IsInitNotDrag, _poolName, _poolShowSize, RefreshKeepFirstItemShowRatio);
  LOCALS(loopcount, Items, InitItemFinish, FirstInitItemFinish, RefreshKeepFirstItemShowRatioChecker,
         FirstItemShowRatio);
  RANGE(ShowOffect, 0, 100);
  RANGE(BiographyLoopcount, 0, kMostObjects);
  RANGE(loopcount, 0, kMostObjects);
  PROPERTY(ItemLoadType, ItemLoadType, SetItemLoadType);
  PROPERTY(ItemPref, ItemPref, SetItemPref);
  PROPERTY(NowIndex, NowIndex);
  PROPERTY(DataCount, DataCount);
  PROPERTY(View, View);
  PROPERTY(Grid, Grid);
  PROPERTY(wcount, wcount);
  METHODS(StartUpdataDragInfo, DelayStartUpdataDragInfo, StopUpdataDragInfo, SetDataCount, ResetItemListShow,
          Jump2SpercialIndex, NowShowIndex, IsInShowItem, GetViewItem, GetScrollViewMinIndex, SetItemActive,
          SetItemPosition, SortItemSiblingIndex);
  METHOD("StartUpdataDragInfo", [](MyScrollList& self, int datacount, MyScrollList::InitItem up) {
    self.StartUpdataDragInfo(datacount, std::move(up));
  });
  METHOD("StartUpdataDragInfo",
         [](MyScrollList& self, int datacount, MyScrollList::InitItem up, std::string path) {
           self.StartUpdataDragInfo(datacount, std::move(up), std::move(path));
         });
  METHOD("DelayStartUpdataDragInfo", [](MyScrollList& self, int datacount, MyScrollList::InitItem up) {
    self.DelayStartUpdataDragInfo(datacount, std::move(up));
  });
  METHOD("DelayStartUpdataDragInfo",
         [](MyScrollList& self, int datacount, MyScrollList::InitItem up, std::string path) {
           self.DelayStartUpdataDragInfo(datacount, std::move(up), std::move(path));
         });
  METHOD("RefreshAllShowItem", [](MyScrollList& self) { self.RefreshAllShowItem(); });
  METHOD("RefreshAllShowItem", [](MyScrollList& self, int count) { self.RefreshAllShowItem(count); });
}
