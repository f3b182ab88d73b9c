#include <cmath>

#include "platform/canvas/label.h"
#include "support/caught_log.h"
#include "ui/components/layout/fitting.h"
#include "ui/components/layout/rich_grid.h"
#include "ui/components/lists/list_arrows.h"
#include "ui/framework/widgets/widget_stage.h"

using namespace platform;

namespace {

class Layouts : public WidgetStage {
 protected:
  void AddChildren(Ref<SceneObject> parent, int count) {  // 100 by 40
    while (count--) {
      const auto element = Put<LayoutElement>({100, 40}, parent);
      element->preferredWidth = 100;
      element->preferredHeight = 40;
    }
  }
  static std::vector<Vec2> Places(Ref<SceneObject> parent) {
    std::vector<Vec2> places;
    for (const auto& child : parent->Children())
      places.push_back({std::round(child->LocalPosition().x), std::round(child->LocalPosition().y)});
    return places;
  }
  CaughtLog log;
};

TEST_F(Layouts, RichGridStacksAndItsSumsRunOnOverLineBreaks) {
  using Pivot = RichGrid::RichPivot;
  const std::tuple<Pivot, int, float, std::vector<Vec2>> cases[] = {
      {Pivot::TopBottom, 0, 10, {{0, -20}, {0, -70}, {0, -120}}},
      {Pivot::BottomTop, 0, 10, {{0, 20}, {0, 70}, {0, 120}}},
      {Pivot::LeftRight, 2, 60, {{50, 0}, {150, 0}, {250, -60}}},
      {Pivot::RightLeft, 0, 60, {{-50, 0}, {-150, 0}, {-250, 0}}}};
  for (const auto& [pivot, perLine, cellHeight, places] : cases) {
    const auto grid = Put<RichGrid>();
    std::tie(grid->pivot, grid->maxPerLine, grid->cellWidth, grid->cellHeight) =
        std::tuple(pivot, perLine, 0, cellHeight);
    AddChildren(grid->object, 3);
    grid->SetIfForceRefresh(false);  // which is no reason never to begin
    Frame();
    EXPECT_EQ(Places(grid->object), places);
    EXPECT_EQ(grid->GetSumHeight(), std::fabs(places[2].y) + 20);
    EXPECT_FALSE(grid->Enabled());
  }
}

TEST_F(Layouts, RichGridLaysOutWhenAskedOrInEveryFrame) {
  const auto grid = Put<RichGrid>();
  AddChildren(grid->object, 1);
  int passes = 0;
  grid->onReposition = [&] { ++passes; };
  const auto inThreeFrames = [&] {
    for (int i = 0; i < 3; ++i) Frame();
    return std::exchange(passes, 0);
  };
  grid->SetIfForceRefresh(true);  // before its start
  const auto authored = Put<RichGrid>();
  authored->ForceRefresh = true;
  AddChildren(authored->object, 1);
  int passesOfAuthored = 0;
  authored->onReposition = [&] { ++passesOfAuthored; };
  inThreeFrames();
  EXPECT_EQ(passesOfAuthored, 1) << "its rows may be moved by their animations";
  EXPECT_EQ(inThreeFrames(), 3);
  grid->SetIfForceRefresh(false);
  EXPECT_EQ(inThreeFrames(), 0);
  grid->SetRepositionNow(true);
  EXPECT_EQ(inThreeFrames(), 1);
  grid->SetIfForceRefresh(true);
  EXPECT_EQ(inThreeFrames(), 3);
  grid->SetRepositionNow(true);
  grid->SetIfForceRefresh(false);
  grid->Reposition();
  EXPECT_EQ(inThreeFrames(), 1);
}

TEST_F(Layouts, RichGridLaysOutWhatComesWhileItIsAtWork) {
  const auto grid = Put<RichGrid>();
  app->render = [&] {
    if (grid->object->ChildCount() == 2) return;
    AddChildren(grid->object, 1);
    grid->SetRepositionNow(true);
  };
  for (int i = 0; i < 4; ++i) Frame();
  EXPECT_EQ(Places(grid->object), (std::vector<Vec2>{{0, -20}, {0, -260}}));
}

TEST_F(Layouts, RichGridPlacesRowsThatComeLateInAFrameBeforeTheNext) {
  const auto grid = Put<RichGrid>();
  app->render = [&] {
    AddChildren(grid->object, 1);
    grid->SetIfForceRefresh(true);
    grid->Reposition();
  };
  Frame();
  EXPECT_EQ(Places(grid->object), (std::vector<Vec2>{{0, -20}}));
}

TEST_F(Layouts, RichGridGivesItsHeightToTheContentOfAList) {
  const auto grid = Put<RichGrid>();
  AddChildren(grid->object, 3);
  grid->NeedAutoUpdateParentSize = true;
  grid->m_rectTransform = Put<LayoutElement>({10, 10})->object;
  Frame();
  grid->Reposition();
  EXPECT_EQ(grid->m_rectTransform->Size().y, grid->GetSumHeight());
}

TEST_F(Layouts, AScriptsComparisonMayBeNoOrder) {
  AddChildren(Put<RichGrid>()->object, 100);
  Lua(R"(
    local grid = Objects.Find("Canvas/widget"):GetComponent("RichGrid")
    grid.sorting = CS.RichGrid.Sorting.Custom
    grid.onCustomSort = function() return -1 end
    assert(grid:GetChild(99) and not grid:GetChild(100))
    grid.onCustomSort = function(a, b) return b:SiblingIndex() - a:SiblingIndex() end
    assert(grid:GetChild(0):SiblingIndex() == 99))");
}

TEST_F(Layouts, ACircleSpreadsItsActiveChildren) {
  const auto circle = Put<CircleLayout>({200, 200});
  AddChildren(circle->object, 4);
  circle->object->Child(3)->SetActive(false);
  Frame();
  EXPECT_EQ(Places(circle->object), (std::vector<Vec2>{{-50, -87}, {0, -100}, {50, -87}, {0, 0}}));
  circle->SetDownDir(false);
  EXPECT_EQ(Places(circle->object)[0], (Vec2{50, 87}));
}

TEST_F(Layouts, ABackgroundFitsItsTextAlsoAfterAnInterruptedPass) {
  const auto bubble =
      Show(R"({"name": "bubble", "components": [{"class": "LayoutTextToImage", "target": "text",
    "m_MinWidth": 20, "m_MaxWidth": 300, "m_MaxHeight": 900, "padding": {"left": 5, "right": 7, "top": 3}}],
    "children": [{"name": "text", "components": [{"class": "Label"}]}]})");
  const auto label = bubble->Child("text")->Get<Label>();
  RebuildLayout(*bubble);
  bubble->SetActive(false);
  bubble->SetActive(true);
  for (const auto& [text, width] : {std::pair{std::string(100, 'w'), 300.f}, {"i", 20.f}}) {
    label->SetText(text);
    Frame();
    Frame();
    EXPECT_EQ(label->object->Size().x, width);
    EXPECT_EQ(bubble->Size(), (Vec2{width + 12, label->GetLayoutSize(1).preferred + 3}));
  }
}

TEST_F(Layouts, AFitterTellsItsNewSize) {
  const auto fitter = Put<ContentSizeFitter>();
  fitter->verticalFit = FitMode::MinSize;
  Frame();
  std::vector<Vec2> told;
  ContentSizeFitterExtensions::ChangeCallBack(*fitter, [&](Vec2 size) { told.push_back(size); });
  fitter->object->Add<LayoutElement>()->minHeight = 33;
  Frame();
  fitter->object->SetRect({.sizeDelta = {80, 50}});
  Frame();
  EXPECT_EQ(told, (std::vector<Vec2>{{100, 33}, {80, 33}})) << "once each, as the picture shows it";
}

TEST_F(Layouts, ArrowsPointToMoreItems) {
  const auto strip = Show(R"({"name": "strip", "rect": {"sizeDelta": [200, 100]}, "components": [
    {"class": "RecyclingListView", "horizontal": true, "content": "items", "itemTemplates": ["item"]},
    {"class": "UICalAllItemShow", "LeftArrow": "left", "RightArrow": "right", "TargetScrollRect": ""}],
    "children": [{"name": "items"}, {"name": "item", "rect": {}}, {"name": "left"}, {"name": "right"}]})");
  const auto list = strip->Get<RecyclingListView>();
  list->Init(10, [&](int) { return list->NewItem("item"); });
  for (const auto& [index, left, right] : {std::tuple{0, false, true}, {4, true, true}, {9, true, false}}) {
    list->MoveToItem(index);
    Frame();
    EXPECT_EQ(strip->Child("left")->ActiveSelf(), left) << index;
    EXPECT_EQ(strip->Child("right")->ActiveSelf(), right) << index;
  }
}

}  // namespace
