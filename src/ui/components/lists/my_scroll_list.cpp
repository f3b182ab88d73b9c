#include "ui/components/lists/my_scroll_list.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "assets/asseter_ex.h"
#include "base/methods.h"
#include "core/list_helpers.h"
#include "core/log.h"
#include "core/time_kit.h"
#include "presentation/pool/pool_manager.h"
#include "shell/delay_frame.h"

using namespace platform;

namespace {

constexpr Range kDataIndexes{-1e7, 1e7};
constexpr int kMostObjects = 2000;
constexpr float kDecelerationRate = .135f;

std::optional<int> DataIndexOf(MyScrollList::Item item) {
  int number = 0;
  if (!item) return std::nullopt;
  const std::string& name = item->name;
  if (std::from_chars(name.data(), name.data() + name.size(), number).ec != std::errc()) return std::nullopt;
  return number;
}

int Truncated(float number) { return std::fabs(number) < 1e8f ? int(number) : 0; }

}  // namespace

// ---- measures ----

struct MyScrollList::Shape {
  float weight, high;  // from column to column, from row to row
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
  const Vec2 room = object->Size();
  const float fit =
      shape.horizontal ? room.x / shape.weight : shape.move.y * room.y / (shape.high + padding.top);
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

void MyScrollList::SetItemPosition(Item tran, int value) {
  if (!CanLayOut()) return;
  const Shape shape = GetShape();
  const float mainSpacing = At(grid->spacing, !shape.horizontal),
              crossSpacing = At(grid->spacing, shape.horizontal);
  const Vec2 cellmove{shape.move.y, shape.move.x};
  const float across = shape.CrossStep() * float(value % shape.count) - crossSpacing;
  const float along = shape.MainStep() * float(value / shape.count) - mainSpacing;
  const Vec2 place = cellmove * across - shape.move * along;
  tran->SetLocalPosition({place.x + shape.weight / 2 + mainSpacing / 2 + grid->padding.left,
                          place.y - shape.high / 2 - crossSpacing / 2 - grid->padding.top, 0});
}

// ---- what is shown ----

int MyScrollList::NowShowIndex() {
  return CanLayOut() ? Truncated(GetShape().Scrolled() / GetShape().MainStep()) : 0;
}

bool MyScrollList::IsInShowItem(int i) {
  return i < index || i > index + loopcount - std::int64_t(ShowOffect) * wcount();
}

MyScrollList::Item MyScrollList::GetViewItem(int dataIndex) {
  return IsInShowItem(dataIndex) || !grid ? nullptr : grid->object->Child(std::to_string(dataIndex));
}

int MyScrollList::GetScrollViewMinIndex() const {
  int least = Items.empty() ? 0 : 99999;
  for (const Item& item : Items) least = std::min(least, DataIndexOf(item).value_or(least));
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
  if (InInit) return _jumpIndex < 0 ? RefreshAllShowItem(datacount) : ResetItemListShow(_jumpIndex);

  m_currentCount = 0;
  grid->SetEnabled(false);
  dataCount = datacount;
  view->decelerationRate = 0;
  setPanelSize();
  m_targetCount = std::min(datacount, loopcount);
  for (int slot = 0; slot < int(Items.size()); ++slot) SetItemActive(slot, slot < m_targetCount);
  if (CanInitialise()) InitAtOnce();
}

void MyScrollList::DelayStartUpdataDragInfo(int datacount, InitItem up, std::string _prefPath,
                                            int _jumpIndex) {
  GameUtility::DelayFrameExcute(1, [=, self = Ref<MyScrollList>(this)] {
    if (self && up) self->StartUpdataDragInfo(datacount, up, _prefPath, _jumpIndex);
  });
}

void MyScrollList::StopUpdataDragInfo() {
  ++turn_;
  StopRoutines();
  InInit = false;
}

void MyScrollList::ResetItemListShow(int ind, float amendment, float offectTime) {
  if (!CanLayOut()) return;
  grid->SetEnabled(false);
  jumpIndex = ind;
  StartRoutine(InitInSteps());
  if (offectTime == 0) return;
  moveDis = amendment;
  moveTime = offectTime;
}

void MyScrollList::Jump2SpercialIndex(int datacount, int selectIndex) {
  const int least = GetScrollViewMinIndex();
  ResetItemListShow(IsInShowItem(selectIndex) ? selectIndex : least < datacount ? least : 0);
}

void MyScrollList::OnEnable() {
  QirUIComponent::OnEnable();
  if (InInit && CanLayOut()) StartRoutine(InitInSteps());  // it was cut off
}

// The start of that index's line, but no later than leaves enough items to fill the view.
int MyScrollList::GetJumpTrueIndex(int ind) const {
  const int count = GetShape().count;
  return std::max(std::min(ind, dataCount - loopcount + count * ShowOffect), 0) / count * count;
}

int MyScrollList::FirstToBind(int first) const { return std::max(std::min(first, dataCount - loopcount), 0); }

// Answers the first index to be seen.
int MyScrollList::BeginInit() {
  InInit = true;
  ++turn_;
  Items = GameUtility::SetListSize(std::move(Items), loopcount);
  return GetJumpTrueIndex(jumpIndex);
}

void MyScrollList::ScrollToStart(int first) {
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
      shape.move * (shape.MainStep() * (float(first / shape.count) + (keep ? FirstItemShowRatio : 0)));
  grid->object->SetRect(rect);
}

void MyScrollList::EndInit(int first) {
  const Turn turn{this};
  view->decelerationRate = kDecelerationRate;
  index = first;
  if (InitItemFinish) Guarded(InitItemFinish, object->name);
  if (turn.number == turn_) InInit = false;  // else the callback has begun another
}

void MyScrollList::InitAtOnce() {
  const int first = BeginInit(), from = FirstToBind(first), to = from + loopcount;
  const int spareLines = ShowOffect * GetShape().count,
            seenTo = spareLines < loopcount ? to - spareLines : to;
  const Turn turn{this};
  ScrollToStart(first);
  if (turn.IsOver() || !SetItems(from, seenTo)) return;
  if (HasAllItems()) {
    if (!SetItems(seenTo, to)) return;
  } else if (seenTo < to) {  // what is not yet seen is made in the next frame
    StartRoutine(GameUtility::delayFrame(1, [=, this] {
      for (int d = seenTo; d < to && !turn.IsOver(); ++d) {
        if (index == first || !ItemIn(SlotOf(d))) SetItems(d, d + 1);
      }
    }));
  }
  EndInit(first);
}

Routine MyScrollList::InitInSteps() {
  if (!CanInitialise()) co_return;
  const int first = BeginInit(), from = FirstToBind(first);
  const Turn turn{this};
  ScrollToStart(first);
  if (turn.IsOver() || !SetItems(from, from + loopcount)) co_return;
  co_await NextFrame();
  if (!turn.IsOver()) EndInit(first);
}

// ---- refreshing ----

void MyScrollList::SetDataCount(int count) {
  kDataIndexes.Check(count, "count");
  for (int slot = 0; slot < std::min(dataCount, int(Items.size())); ++slot) SetItemActive(slot, false);
  dataCount = count;
  if (CanLayOut()) setPanelSize();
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
  if (object->IsActive() && CanLayOut()) StartRoutine(RefreshInSteps());
}

Routine MyScrollList::RefreshInSteps() {
  const Turn turn{this};
  if (int(Items.size()) < loopcount) {
    Items = GameUtility::SetListSize(std::move(Items), loopcount);
    for (int i = 0; i < loopcount && !turn.IsOver(); ++i) {
      SetItems(i, i + 1);
      co_await NextFrame();
    }
  }
  for (int slot = 0; slot < int(Items.size()) && !turn.IsOver(); ++slot) {
    const std::optional<int> shown = DataIndexOf(ItemIn(slot));
    if (!shown) continue;
    SetItemActive(slot, *shown < dataCount);
    Bind(slot, *shown);
  }
}

// ---- the objects ----

int MyScrollList::SlotOf(int dataIndex) const { return dataIndex % std::max(loopcount, 1); }

// False when a callback has ended the turn.
bool MyScrollList::SetItems(int from, int to) {
  const Turn turn{this};
  for (int dataIndex = std::max(from, 0); dataIndex < to && !turn.IsOver(); ++dataIndex) {
    SetItem(dataIndex);
    SortItemSiblingIndex(dataIndex);
  }
  return !turn.IsOver();
}

void MyScrollList::SetItem(int dataIndex) {
  const int slot = SlotOf(dataIndex);
  if (!ItemIn(slot)) {
    if (!prefPath.empty()) return Order(slot, dataIndex);
    if (!ItemPref()) return LogError(object->Path() + ": a scroll list has no item to copy");
    Adopt(slot, AsseterEx::Instantiate(itemPref, grid->object));
  }
  // Objects that the list switches itself would be switched on only to be switched off again.
  if (const Item item = ItemIn(slot); item && _spawnPool) item->SetActive(true);
  Show(slot, dataIndex);
}

// One load for a slot, whatever it is asked to show meanwhile.
void MyScrollList::Order(int slot, int dataIndex) {
  if (const auto known = std::ranges::find(requests_, slot, &Request::slot); known != requests_.end()) {
    known->dataIndex = dataIndex;
    return;
  }
  const bool fromPool = FindPool();
  requests_.push_back({slot, dataIndex, fromPool});
  if (fromPool) return TakeFromPool();
  const Item content = grid->object;
  AsseterEx::LoadAssetAsyncAndInst(
      prefPath, content, [self = Ref<MyScrollList>(this), content, slot](Item instance, AsseterEx::BindId) {
        if (!content) return;  // then no copy was made
        if (self && self->grid) return self->OnLoadFinish(slot, instance);
        if (instance) AsseterEx::Destroy(instance);
      });
}

bool MyScrollList::FindPool() {
  if (_spawnPool || _poolName.empty()) return bool(_spawnPool);
  _spawnPool = PoolManager::Instance().Find(_poolName);
  if (_spawnPool && !_spawnPool->GetPrefabPool(prefPath)) {
    _spawnPool = nullptr;
    _poolName.clear();
  }
  return bool(_spawnPool);
}

// While the pool's template loads, requests stay for the next frame.
void MyScrollList::TakeFromPool() {
  while (grid) {
    const auto waiting = std::ranges::find_if(requests_, &Request::fromPool);
    if (waiting == requests_.end()) return;
    const Request request = *waiting;
    if (!_spawnPool || !_spawnPool->GetPrefabPool(prefPath)) {  // it will never come
      _spawnPool = nullptr;
      requests_.erase(waiting);
      SetItem(request.dataIndex);
    } else if (const Item instance = _spawnPool->SpawnImmediate(prefPath, grid->object)) {
      OnLoadFinish(request.slot, instance);
    } else {
      return;
    }
  }
}

void MyScrollList::OnLoadFinish(int slot, Item instance) {
  const auto request = std::ranges::find(requests_, slot, &Request::slot);
  const int dataIndex = request == requests_.end() ? -1 : request->dataIndex;
  std::erase_if(requests_, [&](const Request& one) { return one.slot == slot; });
  if (!instance) return;
  if (dataIndex < 0 || ItemIn(slot)) return AsseterEx::Destroy(instance);  // a copy has taken its place
  instance->SetLocalScale({1, 1, 1});
  Adopt(slot, instance);
  Show(slot, dataIndex);
  if (++m_currentCount == m_targetCount && FirstInitItemFinish) Guarded(FirstInitItemFinish, object->name);
}

void MyScrollList::Adopt(int slot, Item item) {
  NeedRect(*item);
  Rect rect = *item->GetRect();
  rect.anchorMin = rect.anchorMax = {0, 1};
  rect.sizeDelta = grid->cellSize;
  item->SetRect(rect);
  Items = GameUtility::SetListSize(std::move(Items), slot + 1);
  Items[std::size_t(slot)] = item;
  item->SetActive(true);
}

void MyScrollList::Show(int slot, int dataIndex) {
  const Item item = ItemIn(slot);
  if (!item) return;
  item->name = std::to_string(dataIndex);
  SetItemActive(slot, dataIndex < dataCount);
  Bind(slot, dataIndex);
  if (item && grid && DataIndexOf(item) == dataIndex) SetItemPosition(item, dataIndex);
}

void MyScrollList::Bind(int slot, int dataIndex) {
  const Item item = ItemIn(slot);
  if (item && dataIndex < dataCount && InitItemEvent)
    Guarded([&] { InitItemEvent(item, dataIndex); }, object->name);
}

void MyScrollList::SetItemActive(int slot, bool value) {
  const Item item = ItemIn(slot);
  if (item) _spawnPool ? item->SetLocalScale(value ? _poolShowSize : Vec3{}) : item->SetActive(value);
}

void MyScrollList::SortItemSiblingIndex(int nowItemIdex) {
  const Item item = ItemSortIsInverse ? ItemIn(SlotOf(nowItemIdex)) : nullptr;
  if (item) item->SetSiblingIndex(loopcount + index - std::max(nowItemIdex, 0));
}

// ---- each frame ----

void MyScrollList::OnUpdate() {
  TakeFromPool();
  if (InInit || Items.empty() || !grid || !view) return;
  Glide();
  const Shape shape = GetShape();
  const float scrolled = shape.Scrolled();
  if (!(shape.MainStep() >= 1)) return;
  if (std::exchange(lasty, scrolled) != scrolled && !HasAllItems()) {
    if (!SetItems(index + std::max(loopcount - ShowOffect * shape.count, 0), index + loopcount)) return;
  }
  FirstItemShowRatio = std::fmod(scrolled, shape.MainStep()) / shape.MainStep();
  Recycle(shape, scrolled);
}

void MyScrollList::Recycle(const Shape& shape, float scrolled) {
  const int count = shape.count, row = Truncated(scrolled / shape.MainStep());
  if (row < 0 || index == count * std::int64_t(row)) return;
  grid->SetEnabled(false);
  while (index != count * std::int64_t(row)) {
    const bool isUp = scrolled > shape.MainStep() * float(index / count + 1) && index + loopcount < dataCount;
    const bool isDown = scrolled < shape.MainStep() * float(index / count) && index > 0;
    if (!(isUp || isDown) || !MoveLineTo(isUp ? index + loopcount : index - count, count)) return;
    index += isUp ? count : -count;
  }
}

// False when one of its objects is still loading, or a callback has ended the turn.
bool MyScrollList::MoveLineTo(int first, int count) {
  const Turn turn{this};
  for (int dataIndex = first; dataIndex < first + std::min(count, int(Items.size())); ++dataIndex) {
    const int slot = SlotOf(dataIndex);
    const Item item = ItemIn(slot);
    if (!item) return false;
    SetItemPosition(item, dataIndex);
    item->name = std::to_string(dataIndex);
    SetItemActive(slot, dataIndex < dataCount);
    SortItemSiblingIndex(dataIndex);
    Bind(slot, dataIndex);
    if (turn.IsOver()) return false;
  }
  return true;
}

void MyScrollList::Glide() {
  if (moveDis == 0 || moveTime < 0) return;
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
  METHOD("RefreshAllShowItem", [](MyScrollList& self) { self.RefreshAllShowItem(); });
  METHOD("RefreshAllShowItem", [](MyScrollList& self, int count) { self.RefreshAllShowItem(count); });
}
