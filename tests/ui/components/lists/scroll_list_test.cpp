/*
 * Checks a list that shows many rows with few objects by binding the same objects again as it
 * scrolls. The fixture records the index of each binding, so a test can compare exactly which rows
 * were bound, in which order and in which frame. Single tests cover scrolling, jumps, late loading
 * and callbacks that interfere. A randomized test then mixes these uses and compares the final
 * state with a simple model of the data. The last test covers a card view that scripts number from
 * one.
 */
#include <array>
#include <map>
#include <numeric>
#include <random>

#include <fmt/format.h>

#include "assets/asseter.h"
#include "assets/resources_loader.h"
#include "presentation/pool/pool_manager.h"
#include "support/caught_log.h"
#include "support/slow_loader.h"
#include "ui/components/lists/my_scroll_list.h"
#include "ui/components/lists/scroll_card_view.h"
#include "ui/framework/widgets/widget_stage.h"

using namespace platform;

namespace {

std::vector<int> From(int first, int count) {
  std::vector<int> numbers(static_cast<std::size_t>(count));
  std::iota(numbers.begin(), numbers.end(), first);
  return numbers;
}

// Two items a line; a line's step is 25, so that four fit.
class ScrollList : public WidgetStage {
 protected:
  ScrollList() {
    Engine::Ambrel::Asseter::Initialize(Make<Engine::Ambrel::ResourcesLoader>());
    list = Show(R"({"name": "list", "rect": {"sizeDelta": [200, 100]}, "components": [
      {"class": "ScrollRect", "content": "rows", "horizontal": false}, {"class": "MyScrollList"}], "children": [
      {"name": "item", "active": false},
      {"name": "rows", "rect": {"anchorMin": [0, 1], "anchorMax": [0, 1], "pivot": [0, 1]},
       "components": [{"class": "GridLayoutGroup", "cellSize": [89.5, 20], "spacing": [10, 4]}]}]})")
               ->Get<MyScrollList>();
    rows = list->object->Child("rows");
  }
  void TearDown() override {
    Engine::Ambrel::Asseter::Release();
    WidgetStage::TearDown();
  }
  void Start(int count, int jump = 0) {
    list->StartUpdataDragInfo(
        count,
        [this](Ref<SceneObject>, int index) {
          // The index is noted before the test's own callback runs, so a row whose callback throws
          // is still recorded.
          bound.push_back(index);
          if (during) during(index);
        },
        "", jump);
  }
  void ScrollTo(float distance) {
    // The content hangs by its upper left corner, which lies at (-100, 50) from the middle of a
    // 200 by 100 list. Moving it up by the distance brings later rows into sight.
    rows->SetLocalPosition({-100, 50 + distance, 0});
    Frame();
  }
  std::vector<int> Bound() { return std::exchange(bound, {}); }

  CaughtLog log;
  Ref<MyScrollList> list;
  Ref<SceneObject> rows;
  std::vector<int> bound;
  std::function<void(int)> during;
};

TEST_F(ScrollList, MakesWhatIsSeenAtOnceAndMovesWholeLines) {
  Start(99);
  EXPECT_EQ(Bound(), From(0, 8));
  Frame();
  // The first eight rows fill the four visible lines at once. The fifth line, a spare for
  // scrolling, follows a frame later.
  EXPECT_EQ(Bound(), From(8, 2));
  // 99 items need 50 lines, and 50 * 25 = 1250.
  EXPECT_EQ(rows->Size(), (Vec2{200, 1250}));
  EXPECT_EQ(list->GetViewItem(3)->LocalPosition(), (Vec3{142, -38.5, 0}));
  ScrollTo(51);
  // 51 / 25 passes two whole lines, so the objects of rows 0 to 3 now serve 10 to 13. Back at 49
  // only one line is passed, and just 2 and 3 need binding again.
  EXPECT_EQ(Bound(), From(10, 4));
  EXPECT_TRUE(list->IsInShowItem(3));
  EXPECT_FALSE(list->GetViewItem(3));
  EXPECT_EQ(list->GetScrollViewMinIndex(), 4);
  ScrollTo(49);
  EXPECT_EQ(Bound(), From(2, 2));
  ScrollTo(1150);
  EXPECT_EQ(bound.back(), 98);
  EXPECT_TRUE(list->GetViewItem(98));
  EXPECT_EQ(rows->ChildCount(), 10);
}

TEST_F(ScrollList, ScriptsMayLeaveOutPathAndIndex) {
  OpenScripts();
  for (const char* start : {"StartUpdataDragInfo", "DelayStartUpdataDragInfo"}) {
    for (const char* rest : {"", ", ''", ", '', 0"}) {
      // The counter is a global of the scripts, so that the separate check below can read it. Each
      // variant sets it back to 0.
      RunScript(fmt::format(R"(bound = 0
        local list = CS.platform.SceneObject.Find("list"):GetComponent("MyScrollList")
        list:{}(3, function() bound = bound + 1 end{}))",
                            start, rest));
      for (int i = 0; i < 3; ++i) Frame();
      RunScript("assert(bound == 3, bound)");
    }
  }
  CloseScripts();
}

TEST_F(ScrollList, StartsAtTheLineOfAnIndexOrAtTheEnd) {
  const struct {
    int count, jump, first, bindsFrom, objects;
    float scrolled;
  } cases[] = {{3, -1, 0, 0, 3, 0}, {100, 7, 6, 6, 10, 75}, {100, 99, 92, 90, 10, 1150}};
  Frame();
  for (const auto& one : cases) {
    Start(one.count, one.jump);
    EXPECT_EQ(list->NowIndex(), one.first);
    EXPECT_FLOAT_EQ(rows->GetRect()->position.y, one.scrolled);
    Frame();
    EXPECT_EQ(Bound(), From(one.bindsFrom, one.objects));
    EXPECT_EQ(std::ranges::count_if(rows->Children(), [](auto row) { return row->ActiveSelf(); }),
              one.objects);
  }
}

TEST_F(ScrollList, SidewaysALineIsAColumn) {
  list->View()->horizontal = true;
  Start(99, 7);
  EXPECT_EQ(Bound(), From(6, 4));
  // A cell and its spacing take 99.5, which becomes a step of 100, so 50 columns make 5000 and two
  // rows of 25 make 50. Row 7 is in column 3, hence the shift of -300.
  EXPECT_EQ(rows->Size(), (Vec2{5000, 50}));
  EXPECT_EQ(rows->GetRect()->position.x, -300);
  EXPECT_EQ(list->GetViewItem(7)->LocalPosition(), (Vec3{345, -35.5, 0}));
}

TEST_F(ScrollList, ARowThatArrivesAfterTheListsEndIsDestroyed) {
  const auto loader = Make<SlowLoader>();
  Engine::Ambrel::Asseter::Release();
  Engine::Ambrel::Asseter::Initialize(loader);
  loader->files["row"] = SceneObject::Create("row").Get();
  list->StartUpdataDragInfo(3, [&](Ref<SceneObject>, int index) { bound.push_back(index); }, "row");
  ASSERT_GT(loader->requests, 0);
  // Only the list component goes. Its rows object stays alive, so the test can see that the late
  // row was not left there.
  DestroyNow(list);
  loader->Answer();
  Frame();
  EXPECT_EQ(rows->ChildCount(), 0);
  EXPECT_TRUE(bound.empty());
}

TEST_F(ScrollList, ARefreshMakesMissingObjectsOneAFrameAndHidesTheSurplus) {
  Start(0);
  EXPECT_EQ(std::pair(list->loopcount, rows->ChildCount()), std::pair(1, 0));
  list->RefreshAllShowItem(4);
  Frame();
  // One object comes from the refresh itself and one from the frame.
  EXPECT_EQ(rows->ChildCount(), 2);
  for (int i = 0; i < 4; ++i) Frame();
  Bound();
  list->RefreshAllShowItem(3);
  // Enough objects exist by now, so the refresh binds within the call. The fourth is switched off
  // and kept, not destroyed.
  EXPECT_EQ(Bound(), From(0, 3));
  EXPECT_FALSE(rows->Child("3")->ActiveSelf());
}

TEST_F(ScrollList, AJumpThatWasCutOffEndsWhenTheListReturns) {
  int finished = 0;
  Start(100);
  Frame();
  // Set after the first start has finished, so that only the end of the jump is counted.
  list->InitItemFinish = [&] { ++finished; };
  list->ResetItemListShow(40);
  list->object->SetActive(false);
  Frame();
  list->object->SetActive(true);
  Frame();
  EXPECT_EQ(std::pair(finished, list->NowIndex()), std::pair(1, 40));
}

TEST_F(ScrollList, ACallbackMayThrowJumpOrDestroy) {
  // Row 1 throws during the start. Scrolling to 200 shows rows from 16 on, and 17 jumps to 60 in
  // the middle of that pass. Scrolling to 900 starts at row 72, and 75 destroys the list, after
  // which no further row may be bound.
  during = [&](int index) {
    if (index == 1) throw std::runtime_error("no row");
    if (index == 17) list->ResetItemListShow(60);
    if (index == 75) DestroyNow(list->object);
  };
  Start(100);
  Frame();
  EXPECT_EQ(Bound(), From(0, 10));
  ScrollTo(200);
  Frame();
  EXPECT_EQ(list->NowIndex(), 60);
  ScrollTo(900);
  EXPECT_EQ(bound.back(), 75);
  EXPECT_EQ(log.Count(LogKind::Exception), 1);
}

// Whatever a screen does with its list: start, refresh, jump, drag, hide and show, in the same and in later
// frames. In the end each place that can be seen holds its row, bound since the data last changed.
class AnyUse : public ScrollList {
 protected:
  AnyUse() {
    Engine::Ambrel::Asseter::Release();
    Engine::Ambrel::Asseter::Initialize(loader);
    for (const char* name : {"row", "pooled"})
      loader->files[name] = SceneObject::Create(name, TemplateRoot());
    PoolManager::Instance().Create("Static")->LoadPrefabPool(Make<PrefabPool>("pooled"), nullptr);
  }
  void TearDown() override {
    PoolManager::Instance().DestroySelf();
    ScrollList::TearDown();
  }
  int Roll(int least, int most) { return std::uniform_int_distribution(least, most)(dice); }

  void Build() {
    // The exchange empties the list's own record first, so that it holds no destroyed objects.
    for (const Ref<SceneObject>& item : std::exchange(list->Items, {})) DestroyNow(item);
    path = std::array{"", "row", "pooled"}[std::size_t(Roll(0, 2))];  // copied, loaded, or from the pool
    list->_poolName = "Static";
    grid->constraintCount = Roll(1, 3);
    axis = Roll(0, 1);
    list->View()->horizontal = axis == 0;
    list->View()->vertical = axis == 1;
    grid->spacing = {float(Roll(-3, 30)), float(Roll(-3, 30))};
    grid->padding = {.bottom = float(Roll(0, 40)), .top = float(Roll(0, 1) * Roll(0, 40))};
    list->object->SetRect({.sizeDelta = {float(Roll(10, 400)), float(Roll(10, 200))}});
    list->ItemSortIsInverse = Roll(0, 1);
  }
  void Change(int count) {
    if (count != kSame) rowCount = count;
    // A higher version makes earlier bindings stale, even when the count stays the same.
    ++version;
  }
  void Act() {
    const bool shown = list->object->IsActive();
    // One time in three the count stays as it is or grows by one, which are the cases where old
    // objects nearly fit.
    const int count = Roll(0, 2) ? Roll(0, 60) : rowCount + Roll(0, 1);
    switch (Roll(0, 7)) {
      case 0:
      case 1:
        if (shown) Change(count);  // else it waits for a later start
        return list->StartUpdataDragInfo(count, bind, path, Roll(-1, 60));
      case 2:
        Change(count);
        return list->RefreshAllShowItem(count);
      case 3:
        Change(kSame);
        return list->RefreshAllShowItem();
      case 4:
        return list->ResetItemListShow(Roll(0, 60));
      case 5:
        return list->object->SetActive(!shown);
      default:
        const float most = std::max(At(rows->Size() - list->object->Size(), axis), 0.f);
        Rect rect = *rows->GetRect();
        // Content moves up to scroll down but left to scroll right, hence the sign. Cutting the
        // roll at the furthest scroll makes the very end a frequent target.
        At(rect.position, axis) = Sign() * -std::min(float(Roll(0, 6000)), most);
        rows->SetRect(rect);
    }
  }
  // Where a row begins and ends, from the list's upper or left edge.
  std::pair<float, float> ReachOf(int row) {
    // The list itself places the probe, so the model needs no copy of its layout rules. With the
    // content moved up by 50 and a row at -60, the middle is -(50 - 60) = 10, and a cell 20 high
    // reaches from 0 to 20.
    list->SetItemPosition(probe, row);
    const Vec3 place = probe->LocalPosition();
    const float middle = Sign() * At(rows->GetRect()->position + Vec2{place.x, place.y}, axis);
    const float half = At(grid->cellSize, axis) / 2;
    return {middle - half, middle + half};
  }
  float Sign() const { return axis ? -1 : 1; }
  std::string Wrong() {
    std::map<int, Ref<SceneObject>> shown;
    for (const Ref<SceneObject>& item : rows->Children()) {
      // An object scaled to zero counts as hidden, just like one that is switched off.
      if (item == probe || !item->ActiveSelf() || item->LocalScale().x == 0) continue;
      // An object that was never bound gets version 0 here. The first change of data has already
      // raised the version above that, so it is reported as stale.
      const auto [row, since] = bindings[item.Id()];
      if (!shown.emplace(row, item).second) return fmt::format("row {} twice", row);
      if (since != version || row >= rowCount) return fmt::format("row {} is stale", row);
      list->SetItemPosition(probe, row);
      if (item->LocalPosition() != probe->LocalPosition()) return fmt::format("row {} lies elsewhere", row);
    }
    for (int row = 0; row < rowCount; ++row) {
      const auto [begin, end] = ReachOf(row);
      // Both comparisons are strict: a row that merely touches an edge may be missing.
      if (end > 0 && begin < At(list->object->Size(), axis) && !shown.contains(row))
        return fmt::format("row {} of {} is missing", row, rowCount);
    }
    return "";
  }

  static constexpr int kSame = -1;
  const Shared<SlowLoader> loader = Make<SlowLoader>();
  std::string path;
  std::mt19937 dice;
  Ref<GridLayoutGroup> grid = list->Grid();
  // The probe is a child of the content, so its place is measured like that of a real row, and the
  // check has to skip it.
  Ref<SceneObject> probe = Instantiate(list->object->Child("item"), rows);
  std::map<int, std::pair<int, int>> bindings;  // by object: its row, and the version then
  int rowCount = 0, version = 0, axis = 1;
  MyScrollList::InitItem bind = [this](Ref<SceneObject> item, int row) {
    bindings[item.Id()] = {row, version};
  };
};

TEST_F(AnyUse, EndsWithTheRightRows) {
  probe->SetRect({.anchorMin = {0, 1}, .anchorMax = {0, 1}});
  for (unsigned round = 0; round < 1000; ++round) {
    // The sequence of rolls depends on the round number alone, so the number in a failure message
    // tells which sequence led to it.
    dice.seed(round);
    Build();
    Change(20);
    list->object->SetActive(true);
    list->StartUpdataDragInfo(20, bind, path);
    for (int step = Roll(1, 8); step > 0; --step) {
      Act();
      if (Roll(0, 1)) loader->Answer();
      for (int frames = std::max(Roll(-2, 3), 0); frames > 0; --frames) Frame();
    }
    // The last action may have left the list hidden. It is shown again and given frames and
    // answers until pending work is done, with the limit read anew each time as the number of
    // objects may change.
    list->object->SetActive(true);
    for (int frames = 0; frames < list->loopcount + 3; ++frames) {
      Frame();
      loader->Answer();
    }
    ASSERT_EQ(Wrong(), "") << "round " << round;
  }
}

TEST_F(ScrollList, WithoutAGridItOnlyComplains) {
  DestroyNow(rows->Get<GridLayoutGroup>());
  Start(5);
  Frame();
  EXPECT_TRUE(bound.empty());
  EXPECT_EQ(log.Count(LogKind::Error), 1);
}

TEST_F(WidgetStage, ScriptsNumberCardsFromOne) {
  Show(R"({"name": "cards", "components": [{"class": "ScrollCardView", "cellTemplate": "card"}],
    "children": [{"name": "card"}]})");
  OpenScripts();
  RunScript(R"(
    places, ends = {}, {}
    local cards = CS.platform.SceneObject.Find("cards"):GetComponent("ScrollCardView")
    cards.cellUpdateEvent = function(cell, index, place) places[index] = place end
    cards:SetMoveEndEvent(function(index) ends[#ends + 1] = index end)
    cards:UpdateDataCount(9)
    for _, index in ipairs({9, 0, 10}) do cards:ScrollToByIndex(index, 0.1) end)");
  for (int i = 0; i < 10; ++i) Frame();
  EXPECT_NO_THROW(RunScript("assert(#ends == 1 and ends[1] == 9 and places[9] == 0.5 and not places[0])"));
  CloseScripts();
}

}  // namespace
