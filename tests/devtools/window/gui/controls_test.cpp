#include <fmt/core.h>

#include <stdexcept>

#include "devtools/window/gui/list_view.h"
#include "devtools/window/gui/xgui_utility.h"
#include "platform/gpu/camera.h"
#include "support/caught_log.h"
#include "support/gui_window.h"
#include "support/pictures.h"

namespace Engine::Ambrel::GUIExtensions {
namespace {

using platform::Key;
using L = XGUILayout;
using O = LayoutOption;

// Runs each test with a fixed row height, and with one from a callback.
struct List : GuiWindow, testing::WithParamInterface<bool> {
  ListView list;
  std::string heard;
  std::vector<int> drawn;
  float width = 0;

  List() {
    list.SetRows(100);
    list.ElementHeight = 20;
    if (GetParam()) list.OnGetElementHeight = [](int) { return 20.f; };
    list.OnDrawItem = [this](const Area& rect, int row, bool, bool) {
      drawn.push_back(row);
      width = rect.width;
    };
    const auto note = [this](const char* what) {
      return [this, what](int row) { heard += fmt::format("{}{} ", what, row); };
    };
    list.OnSelectChanged = note("select");
    list.OnItemClick = note("click");
    list.OnItemDoubleClick = note("double");
    list.OnItemContextClick = note("context");
    Show([this] {
      drawn.clear();
      list.Draw({0, 50, 200, 70});
    });
  }
  std::string Heard() { return std::exchange(heard, {}); }
};
INSTANTIATE_TEST_SUITE_P(Heights, List, testing::Bool());

TEST_P(List, DrawsWhatIsSeenAndTheSelectedRow) {
  EXPECT_EQ(drawn, (std::vector{0, 1, 2, 3}));
  EXPECT_EQ(width, 188);
  list.SetSelectIndex(5);
  list.MoveToTop(50);
  list.ScrollPos.y += 1;
  Frame();
  EXPECT_EQ(drawn, (std::vector{5, 50, 51, 52, 53}));
  list.MoveToTop(0);
  EXPECT_EQ(list.ScrollPos.y, 0);
  list.SetRows(3);
  Frame();
  EXPECT_EQ(width, 200);
  EXPECT_EQ(list.SelectIndex(), 5);
  list.ElementSpace = 2;
  EXPECT_EQ(list.GetHeight(), 64);
  Click({10, 50 + 65});  // each row has its space before it
  EXPECT_EQ(list.SelectIndex(), 2);
}

TEST_P(List, TellsClicksApart) {
  DoubleClick({10, 80});
  EXPECT_EQ(Heard(), "select1 click1 double1 ");
  Click({10, 100}, 1);
  EXPECT_EQ(Heard(), "select2 click2 context2 ");
  Click({10, 125});  // below the edge, where row 3 goes on
  Strike(Key::Down);  // the focus is gone
  EXPECT_EQ(Heard(), "");
  list.OnItemClick = [this](int) { list.SetRows(0); };
  Click({10, 60});
  Strike(Key::Down);
  EXPECT_EQ(Heard(), "select0 ");
}

TEST_P(List, ArrowKeysBringTheNextRowIntoView) {
  const struct {
    int selected;
    float scroll;
    Key key;
    int thenSelected;
    float thenScroll;
  } cases[] = {{-1, 0, Key::Down, 0, 0},     {2, 0, Key::Down, 3, 10},        {5, 1000, Key::Up, 4, 80},
               {5, 1000, Key::Down, 6, 70},  {99, 1930, Key::Down, 99, 1930}, {0, 0, Key::Up, 0, 0},
               {60, 0, Key::Down, 61, 1170}, {-1, 500, Key::Up, 0, 0},        {500, 1930, Key::Up, 99, 1930}};
  for (const auto& c : cases) {
    list.SetSelectIndex(c.selected);
    list.ScrollPos.y = c.scroll;
    Heard();
    Strike(c.key);
    EXPECT_EQ(list.SelectIndex(), c.thenSelected);
    EXPECT_EQ(list.ScrollPos.y, c.thenScroll) << c.selected;
    EXPECT_EQ(Heard().empty(), c.selected == c.thenSelected);
  }
}

TEST_P(List, ADragScrollsWhereNoRowTookThePress) {
  Drag({10, 110}, {10, 60});
  EXPECT_EQ(list.ScrollPos.y, 0);
  Heard();
  list.OnItemCustomEvent = [](const Area&, int) { return false; };
  Drag({10, 110}, {10, 10});
  EXPECT_EQ(list.ScrollPos.y, 100);
  EXPECT_EQ(Heard(), "");
}

TEST_P(List, DoesNotReactWhileDisabled) {
  Show([this] {
    const XGUI::DisabledScope disabled(true);
    list.Draw({0, 50, 200, 70});
  });
  Drag({10, 110}, {10, 60});
  EXPECT_EQ(Heard(), "");
  EXPECT_EQ(list.ScrollPos.y, 0);
}

TEST_P(List, GrowingDoesNotSwapTheStatesOfLaterControls) {
  std::vector<int> ids;
  Show([&] {
    list.Draw({0, 0, 200, 70});
    ids.push_back(XGUIUtility::GetControlID(platform::GuiFocus::Passive));
  });
  for (const int rows : {0, 2, 100}) list.SetRows(rows), Frame();
  EXPECT_EQ(ids, std::vector(ids.size(), ids[0]));
}

struct Controls : GuiWindow {
  Controls() : GuiWindow({480, 560}) {}
};

TEST_F(Controls, AFailureResetsTheToolkitAndIsLoggedWithItsCause) {
  const CaughtLog log;
  ManualHandleControl control;
  control.DrawCallback = [](const Area&) {
    XGUI::Changed = true;
    throw std::runtime_error("no rows");
  };
  Show([&] { control.Draw({}); });
  EXPECT_FALSE(XGUI::Changed);
  EXPECT_EQ(log.entries.at(0).message, "window: no rows");

  const std::size_t logged = log.entries.size();
  control.DrawCallback = [](const Area&) { XGUIUtility::ExitGUI(); };
  Frame();
  EXPECT_EQ(log.entries.size(), logged);
}

TEST_F(Controls, StylesAreBuiltOnceForASkin) {
  ManualHandleControl control;
  int built = 0;
  control.StylesInitialized = [&] { ++built; };
  Show([&] { control.Draw({}); });
  EXPECT_EQ(built, 1);
  Show([&] { XGUI::SetSkinType(SkinTarget::Light), control.Draw({}); });
  EXPECT_EQ(built, 2);
}

TEST_F(Controls, LookLikeThis) {
  const platform::Screen screen(64, 64, false);
  platform::SetScreenSize({480, 560});
  const auto target = platform::Make<platform::Texture>(480, 560, platform::Format::Rgba8, true);
  platform::SceneObject::Create("camera")->Add<platform::Camera>()->background = {.13f, .15f, .19f, 1};
  ListView list;
  list.SetRows(30);
  list.SetSelectIndex(2);
  list.OnDrawItem = [](const Area& rect, int row, bool, bool) {
    const std::string line = fmt::format("  [12:00:{:02}] Loaded bundle {} ▴▾", row, row);
    XGUI::Label(rect, XGUIUtility::WrapText(line, "BUNDLE", "<B><Color=#ffb060>", "</Color></B>", true));
  };
  ShowLayout([&] {
    XGUI::InitGameSkinStyles();
    {
      const L::HorizontalScope row;
      L::Button("Clear", {}, {O::Width(60)});
      L::Text("search");
      L::Toggle("Info", true, XGUI::Skin->Find("Buttonleft"), {O::Width(60)});
      L::Toggle("Warning", false, XGUI::Skin->Find("Buttonmid"), {O::Width(70)});
      L::Toggle("Error", false, XGUI::Skin->Find("Buttonright"), {O::Width(60)});
    }
    L::Space(4);
    list.DrawLayout({O::Height(126)});
    L::LabelField("Device", "不可用");
    L::ToggleField("IsSDK", true);
    L::FloatField("Scale", 1.5f);
    L::Vector3Field("Position", {1, 2.5f, -3});
    L::RectField("Window", {0, 0, 480, 853}, false);
    L::TextField("Name", "a player");
    L::Label("A label wraps where the line ends, and is as high as its lines need to be in the group.");
  });
  platform::DrawFrame(target);
  ExpectPicture("toolkit", *target);
}

}  // namespace
}  // namespace Engine::Ambrel::GUIExtensions
