#include <array>
#include <stdexcept>

#include "base/error_of.h"
#include "devtools/window/gui/gui_control.h"
#include "devtools/window/gui/layout_groups.h"
#include "support/caught_log.h"
#include "support/gui_window.h"

namespace Engine::Ambrel::GUIExtensions {
namespace {

using L = XGUILayout;
using O = LayoutOption;
using Areas = std::vector<Area>;

struct Layout : GuiWindow {
  Areas seen;  // what Leaf got in the last picture

  void Leaf(LayoutOptions options = {}, OptionalStyle style = GuiStyle::Empty()) {
    const Area rect = L::GetRect(style, options);
    if (Paints()) seen.push_back(rect);
  }
  void ShowArea(std::function<void()> content, LayoutOverflowMode mode = LayoutOverflowMode::Hidden) {
    Show([this, content, mode] {
      seen.clear();
      L::BeginLayout({0, 0, 300, 200}, mode);
      content();
      L::EndLayout();
    });
  }
};

TEST_F(Layout, ARowSharesItsFreeWidthWithinTheLimits) {
  const struct {
    std::vector<std::vector<O>> leaves;
    std::vector<float> widths;
  } cases[] = {
      {{{O::MaxWidth(50)}, {}, {}}, {50, 125, 125}},
      {{{O::MaxWidth(50)}, {O::MaxWidth(110)}, {}}, {50, 110, 140}},  // the rest is shared a second time
      {{{O::MinWidth(200)}, {}, {}}, {200, 50, 50}},
      {{{O::Width(100)}, {}}, {100, 200}},
      {{{O::Width(400)}, {}}, {400, 0}},
      {{{O::MinWidth(80), O::MaxWidth(40)}}, {80}},
      {{{O::WidthOffset(20)}, {}}, {170, 130}},
      {{{}, {}}, {170, 130}},  // keeps the last case's offset
      {{{O::Width(100), O::WidthOffset(-10)}, {}}, {90, 210}},
  };
  for (const auto& [leaves, widths] : cases) {
    ShowArea([this, &leaves = leaves] {
      const L::HorizontalScope row;
      for (const std::vector<O>& options : leaves) Leaf(options);
    });
    Areas wanted;
    for (const float width : widths)
      wanted.push_back({wanted.empty() ? 0 : wanted.back().MaxX(), 0, width, 21});
    EXPECT_EQ(seen, wanted);
  }
}

TEST_F(Layout, MarginsCountDifferentlyInsideAStyle) {
  const GuiStyle leaf({.margin = {1, 2, 3, 4}}), frame({.margin = {0, 0, 7, 0}, .padding = {10, 20, 5, 6}});
  const GuiStyle* group = nullptr;
  Area column;
  ShowArea([&] {
    L::BeginVertical(group);
    Leaf({}, leaf), Leaf({}, leaf);
    L::EndVertical();
    column = XGUI::LastControlRect;
    const L::HorizontalScope row(group);
    Leaf({O::Width(50)}, leaf), Leaf({}, leaf);
  });
  EXPECT_EQ(seen, (Areas{{1, 3, 297, 21}, {1, 27, 297, 21}, {1, 51, 50, 21}, {52, 51, 246, 21}}));
  EXPECT_EQ(column, (Area{0, 0, 300, 48}));
  group = &frame;
  Frame();
  EXPECT_EQ(seen, (Areas{{10, 12, 270, 21}, {10, 36, 270, 21}, {10, 75, 50, 21}, {61, 78, 219, 21}}));
  EXPECT_EQ(column, (Area{0, 7, 300, 56}));
}

TEST_F(Layout, SpacesAndGroupsOfUnknownSizeFindTheirPlaces) {
  ShowArea([&] {
    L::Space(10);
    {
      const L::HorizontalScope row({}, {O::Height(30)});
      L::Space(10), Leaf({O::Width(20), O::ExpandHeight()}), L::FlexibleSpace(), Leaf({O::Width(20)});
    }
    L::FlexibleSpace();
    const L::VerticalScope column;  // laid out first, then moved by the space above
    const L::HorizontalScope row;
    Leaf(), Leaf({O::ExpandHeight(), O::MinHeight(5)});
  });
  EXPECT_EQ(seen, (Areas{{10, 10, 20, 30}, {280, 10, 20, 21}, {0, 179, 150, 21}, {150, 179, 150, 5}}));
}

TEST_F(Layout, AnAdjustmentThatTheLimitsRefuseChangesNoSize) {
  ShowArea([&] {
    for (const auto& [offset, width] : {std::pair(-30.f, 85.f), {-60.f, 100.f}}) {
      const L::HorizontalScope row({}, {O::Width(200)});
      if (Paints()) EXPECT_EQ(L::CurrentScope()->AdjustChildrenWidth(0, offset), width != 100);
      Leaf({O::MinWidth(80)}), Leaf({O::MinWidth(80)});
    }
  });
  EXPECT_EQ(seen, (Areas{{0, 0, 85, 21}, {85, 0, 85, 21}, {0, 21, 100, 21}, {100, 21, 100, 21}}));
}

TEST_F(Layout, AChildAtItsLimitIsNotOverlappedWhenABarComes) {
  ShowArea(
      [&] {
        const L::HorizontalScope row;
        Leaf({O::MinWidth(150), O::Height(500)}), Leaf();
      },
      LayoutOverflowMode::Scroll);
  EXPECT_EQ(seen, (Areas{{0, 0, 150, 500}, {150, 0, 138, 21}}));
}

TEST_F(Layout, AGroupThatCutsOffLeavesTheWheelToTheViewAroundIt) {
  Vec2 scroll;
  bool clicked = false;
  ShowArea([&] {
    scroll = L::BeginScrollView({}, {O::ExpandHeight()});
    L::BeginVertical(LayoutOverflowMode::Hidden, {}, {O::Height(100)});
    clicked |= L::Button("cut off", {}, {O::Height(150)});
    L::EndVertical();
    L::Space(500);
    L::EndScrollView();
  });
  Click({20, 120});
  EXPECT_FALSE(clicked);
  Move({20, 50});
  platform::Input::Feed({.kind = InputEvent::Wheel, .value = {0, -1, 0}});
  Frame();
  EXPECT_EQ(scroll.y, 40);
}

TEST_F(Layout, AScrollViewMakesRoomForItsBarAndFollowsTheFinger) {
  Vec2 scroll;
  float tall = 500;
  SkinTarget skin = SkinTarget::Game;
  ShowArea([&] {
    XGUI::SetSkinType(skin);
    scroll = L::BeginScrollView({}, {O::ExpandHeight()});
    {
      const L::HorizontalScope row;
      Leaf({O::Height(tall)});
      const L::VerticalScope fixed({}, {O::Width(40)});  // moves with all that is in it
      Leaf({O::Height(10)});
    }
    L::EndScrollView();
  });
  EXPECT_EQ(seen, (Areas{{0, 0, 248, 500}, {248, 0, 40, 10}}));
  Drag({100, 150}, {60, 100});
  EXPECT_EQ(scroll, (Vec2{0, 50}));
  skin = SkinTarget::Light;
  Drag({100, 150}, {100, 100});
  EXPECT_EQ(scroll, (Vec2{0, 50}));
  tall = 100;
  Frame();
  EXPECT_EQ(seen, (Areas{{0, 0, 260, 100}, {260, 0, 40, 10}}));
  EXPECT_EQ(scroll, Vec2());
}

TEST_F(Layout, ALabelGrowsOnceItKnowsItsWidthAndAGridHasRoomForItsRows) {
  Area label, grid;
  draw = [&] {
    L::BeginLayout({0, 0, 100, 300});
    L::Label("a text that is much too long for one line of this window");
    label = XGUI::LastControlRect;
    L::SelectionGrid(0, XGUI::TrTempContents(std::array{"1", "2", "3", "4", "5"}), 2,
                     GuiStyle({.margin = {0, 0, 4, 0}}));
    grid = XGUI::LastControlRect;
    L::EndLayout();
  };
  Frame();
  const float line = label.height;
  Frame();
  EXPECT_GT(label.height, 2 * line);
  EXPECT_EQ(grid.height, 75);
}

TEST_F(Layout, WithoutAnAreaThePlatformLaysOut) {
  Vec2 scroll;
  Show([&] {
    seen.clear();
    L::BeginHorizontal();
    Leaf({O::Width(50), O::WidthOffset(9)}), L::Space(10), Leaf({O::Width(30), O::Height(40)});
    L::EndHorizontal();
    scroll = L::BeginScrollView({}, {O::Height(100), O::Width(200)});
    L::GetRect({O::Height(500)});
    L::EndScrollView();
  });
  EXPECT_EQ(seen, (Areas{{0, 0, 50, 21}, {60, 0, 30, 40}}));
  Move({20, 80});
  platform::Input::Feed({.kind = InputEvent::Wheel, .value = {0, -1, 0}});
  Frame();
  Frame();
  EXPECT_EQ(scroll.y, 40);
}

TEST_F(Layout, FailuresLeaveNoAreaBehind) {
  const std::string kMismatch = "GUI stack error, scope type not match";
  EXPECT_EQ(ErrorOf(L::EndLayout), kMismatch);
  const std::pair<std::function<void()>, std::string> cases[] = {
      {[] { L::BeginVertical(); }, kMismatch},
      {[] { L::EndVertical(), L::EndVertical(); }, kMismatch},
      {[] {
         const L::ScrollViewlScope view;
         L::BeginLayout({0, 0, 10, 10});
         throw std::runtime_error("broken");
       },
       "broken"}};
  for (const auto& [content, error] : cases) {
    const CaughtLog log;
    ShowArea(content);
    ASSERT_FALSE(log.entries.empty());
    EXPECT_EQ(log.entries[0].message, "window: " + error);
    EXPECT_TRUE(L::IsPrimitiveGUI());
  }
  ShowArea([&] { Leaf(); });
  EXPECT_EQ(seen, (Areas{{0, 0, 300, 21}}));
}

// A click on a tab draws another page in the same event, before a layout event has renewed its groups.
TEST_F(Layout, APageThatComesInTheMiddleOfAFrameMeetsNoFreedElements) {
  int page = 0;
  ShowArea([&] {
    if (L::Button("next")) page = (page + 1) % 3;
    for (int i = 0; i < (page == 1 ? 7 : 0); ++i) L::Space(1);
    if (page == 2) return Leaf();
    for (int i = 0; i < 20 - 19 * page; ++i) {
      const L::ScrollViewlScope view({}, {O::Height(5)});
      const L::HorizontalScope row;
      Leaf(), Leaf();
    }
  });
  for (int i = 0; i < 7; ++i) Click({10, 10});
  EXPECT_EQ(page, 1);
  EXPECT_EQ(seen.size(), 2u);
}

}  // namespace
}  // namespace Engine::Ambrel::GUIExtensions
