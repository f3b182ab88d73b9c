#include <random>

#include "platform/canvas/lists/card_scroller.h"
#include "platform/canvas/lists/recycling_view.h"
#include "stage.h"
#include "support/caught_log.h"

using namespace platform;

namespace {

TEST(LineLengths, AgreesWithPlainSumsThroughChangesAndResizes) {
  std::mt19937 random(1);
  LineLengths lines;
  lines.Reset(10);
  std::vector<float> plain;
  for (int round = 0; round < 200; ++round) {
    plain.resize(1 + random() % 70, 10);
    lines.Resize(int(plain.size()));
    const std::size_t changed = random() % plain.size();
    lines.Set(int(changed), plain[changed] = float(1 + random() % 40));
    double sum = 0;
    for (int i = 0; i < lines.Count(); sum += plain[std::size_t(i++)]) {
      ASSERT_EQ(lines.Start(i), sum);
      ASSERT_EQ(lines.LineAt(sum + .5), i);
    }
  }
}

// The view fills the screen, which is 100 high; rows are 20 high.
class Recycling : public Stage {
 protected:
  void Start(const char* kind, int count, int start = 0) {
    view = Show(std::string(
                    R"({"name": "view", "rect": {"sizeDelta": [200, 100]}, "components": [{"class": "Image"},
      {"content": "rows", "itemTemplates": ["row", "title"], "class": ")") +
                kind + R"("}], "children": [
      {"name": "rows", "rect": {"sizeDelta": [200, 0]}}, {"name": "row", "rect": {"sizeDelta": [60, 20]}},
      {"name": "title", "rect": {"sizeDelta": [60, 45]}}]})")
               ->Get<RecyclingView>();
    view->Init(
        count,
        [this](int index) {
          asked.push_back(index);
          if (during) during(index);
          return view ? view->NewItem(titles && index % 3 == 0 ? "title" : "row") : nullptr;
        },
        start);
  }
  Area Seen(int index) const {  // in pixels
    const SceneObject& item = *view->ShownItem(index)->object;
    return AreaIn(item.World(), LocalArea(item));
  }

  Ref<RecyclingView> view;
  std::vector<int> asked;
  std::function<void(int)> during;
  bool titles = false;
};

TEST_F(Recycling, AFlingPassesEachRowOnceOnAFewObjects) {
  Start("RecyclingListView", 100'000);
  int dragsEnded = 0;
  view->onEndDrag = [&](PointerEventData&) { ++dragsEnded; };
  Frame();
  Down(100, 5);
  for (float y = 20; y < 100; y += 15) Move(100, y);
  Up(100, 95);
  for (int i = 0; i < 120; ++i) Frame();
  EXPECT_EQ(dragsEnded, 1);
  ASSERT_GT(asked.size(), 12u);
  for (std::size_t i = 0; i < asked.size(); ++i) EXPECT_EQ(asked[i], int(i));
  EXPECT_LE(view->content->ChildCount(), 6);
  EXPECT_FALSE(view->ShownItem(0));
  EXPECT_LE(Seen(asked.back()).y, 0);
}

TEST_F(Recycling, RowsOfOtherSizesMeetTheEndsAndDoNotJolt) {
  titles = true;
  Start("RecyclingListView", 1000, 999);
  Frame();
  EXPECT_FLOAT_EQ(Seen(999).y, 0);
  view->MoveToItem(502, 10);  // the title above it was never measured
  EXPECT_FLOAT_EQ(Seen(502).MaxY(), 90);
  EXPECT_FLOAT_EQ(Seen(501).y, 90);

  view->MoveToItem(301);
  Down(100, 90);
  Move(100, 75);
  const float before = Seen(301).y;
  Move(100, 65);
  Move(100, 55);
  EXPECT_FLOAT_EQ(Seen(301).y, before - 20);
  EXPECT_FLOAT_EQ(Seen(300).height, 45);

  view->ShownItem(301)->SetHeight(30);
  view->OnItemSizeChanged(301);
  EXPECT_FLOAT_EQ(Seen(302).MaxY(), Seen(301).MaxY() - 30);
}

TEST_F(Recycling, ANewCountKeepsThePlaceAndTheObjectsWhereItCan) {
  Start("RecyclingListView", 100, 50);
  Frame();
  const Ref<RecyclingItem> item = view->ShownItem(52);
  view->SetItemCount(200);
  EXPECT_EQ(view->ShownItem(52), item);
  EXPECT_FLOAT_EQ(Seen(50).MaxY(), 100);
  view->SetItemCount(10);
  EXPECT_FLOAT_EQ(Seen(9).y, 0);
  view->SetItemCount(0);
  EXPECT_TRUE(view->content->GetInChildren<RecyclingItem>().empty());
  EXPECT_FALSE(view->NewItem("no such template"));
}

TEST_F(Recycling, AGridFillsLinesWithAsManyAsFit) {
  Start("RecyclingGridView", 100, 99);
  Frame();
  EXPECT_EQ(view->ShownCount(), 13);  // four lines of three, and one more
  EXPECT_EQ(Seen(99).Min(), (Vec2{0, 0}));
  EXPECT_EQ(Seen(98).Min(), (Vec2{120, 20}));
  int destroyed = 0;
  RecyclingGridView::onDestroyed = [&](RecyclingGridView& grid) { destroyed = grid.Id(); };
  DestroyNow(view->object);
  RecyclingGridView::onDestroyed = nullptr;
  EXPECT_EQ(destroyed, view.Id());
}

TEST_F(Recycling, AProviderMayThrowShrinkOrDestroyTheView) {
  CaughtLog log;
  during = [&](int index) {
    if (index == 1) throw std::runtime_error("no row");
    if (index == 3) view->SetItemCount(3);
  };
  Start("RecyclingListView", 100);
  Frame();
  EXPECT_EQ(view->ShownCount(), 3);
  EXPECT_FALSE(view->ShownItem(1));
  EXPECT_FLOAT_EQ(Seen(2).MaxY(), 60);
  during = [&](int) { DestroyNow(view->object); };
  asked.clear();
  view->RefreshShownItems();
  EXPECT_EQ(asked.size(), 1u);
}

struct Cards : CardScroller {
  using CardScroller::SetCardCount;
  void UpdateCell(SceneObject& cell, int index, float) override { cell.name = std::to_string(index); }
};

TEST_F(Stage, CardsFollowAFingerAndComeToRestOnOne) {
  const auto place =
      Show(R"({"name": "cards", "rect": {"sizeDelta": [200, 100]}, "components": [{"class": "Image"},
    {"class": "ScrollPositionController", "cardDistance": 50}], "children": [{"name": "card", "active": false}]})");
  const auto cards = place->Add<Cards>();
  cards->cellTemplate = place->Child("card");
  cards->SetCardCount(50);
  std::vector<int> chosen;
  cards->scrollPositionController->onItemSelected = [&](int index) { chosen.push_back(index); };
  Frame();
  Down(190, 50);
  Move(175, 50);
  Move(35, 50);
  for (int i = 0; i < 60; ++i) Frame();  // held still
  Up(35, 50);
  for (int i = 0; i < 30; ++i) Frame();
  EXPECT_EQ(chosen, std::vector{3});
  EXPECT_FLOAT_EQ(place->Child("3")->Position().x, 100);
  EXPECT_FLOAT_EQ(place->Child("4")->Position().x, 150);
  EXPECT_LE(place->ChildCount(), 7);
}

}  // namespace
