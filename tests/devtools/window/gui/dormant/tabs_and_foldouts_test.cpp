#include <array>

#include "base/temporary_folder.h"
#include "devtools/window/gui/dormant/foldout_group.h"
#include "devtools/window/gui/dormant/tab_view.h"
#include "devtools/window/gui/xgui_utility.h"
#include "platform/device/preferences.h"
#include "platform/gpu/camera.h"
#include "support/caught_log.h"
#include "support/gui_window.h"
#include "support/pictures.h"

namespace Engine::Ambrel::GUIExtensions {
namespace {

using platform::Preferences;
using L = XGUILayout;
using O = LayoutOption;

struct TabsAndFoldouts : GuiWindow {
  const TemporaryFolder saved;
  const platform::Folders before = platform::GetFolders();

  TabsAndFoldouts() : GuiWindow({480, 560}) {
    platform::GetFolders().persistent = saved.Path();
    Preferences::Reload();
  }
  ~TabsAndFoldouts() override { platform::GetFolders() = before; }
};

TEST_F(TabsAndFoldouts, TabsKeepTheirSelectionInRange) {
  TabView view;
  std::vector<int> changes;
  int page = -1;
  view.SetSelectIndex(5);
  view.SelectIndexChanged = [&](int tab) { changes.push_back(tab); };
  view.DrawLayoutContent = [&](int tab) { page = tab, L::Label("page"); };
  view.SetTabs(std::vector<GuiContent>{"a", "b", "c"});
  ShowLayout([&] {
    EXPECT_EQ(TabView::DrawTabs(XGUI::TrTempContents(std::array{"x"}), -3), 0);
    view.DrawLayout();
  });
  EXPECT_EQ(view.Position(), (Area{0, 24, 480, 121}));
  Click({240, 35});
  EXPECT_EQ(page, 1);
  view.SetTabs(std::vector<GuiContent>());
  EXPECT_EQ(changes, (std::vector{2, 1, -1}));
}

TEST_F(TabsAndFoldouts, AClosedHeaderIsStillClosedInTheNextRun) {
  const CaughtLog log;
  bool open = false;
  ShowLayout([&] {
    if (!(open = FoldoutGroup::DrawHeader("key", "Sound", false, XGUI::Skin->label.Get()))) return;
    FoldoutGroup::BeginContents();
    FoldoutGroup::DrawHeader("a plain one inside", false, true);
    FoldoutGroup::EndContents();
    EXPECT_EQ(FoldoutGroup::GetHeight(100, true, false), 21 + 2 + 8 + 100 - 4);
  });
  EXPECT_TRUE(open);
  EXPECT_FALSE(Preferences::HasKey("key"));
  Click({100, 10});
  Preferences::Reload();
  Frame();
  EXPECT_FALSE(open);
  EXPECT_EQ(log.Text(), "");
}

TEST_F(TabsAndFoldouts, AFoldoutIsAsHighAsWhatItShows) {
  FoldoutGroup group;
  Area content;
  group.IsMinimalistic = true;
  group.GetContentHeight = [] { return 50.f; };
  group.DrawContent = [&](const Area& rect, const GuiStyle&) { content = rect; };
  ShowLayout([&] { group.DrawLayout({O::Height(5)}); });
  EXPECT_EQ(content, (Area{15, 21, 465, 50}));
  EXPECT_EQ(XGUI::IndentLevel, 0);
  Click({100, 10});
  EXPECT_EQ(group.Position().height, 21);
}

TEST_F(TabsAndFoldouts, LookLikeThis) {
  const platform::Screen screen(64, 64, false);
  platform::SetScreenSize({480, 300});
  const auto target = platform::Make<platform::Texture>(480, 300, platform::Format::Rgba8, true);
  platform::SceneObject::Create("camera")->Add<platform::Camera>()->background = {.13f, .15f, .19f, 1};
  TabView tabs;
  tabs.ContentHeight = 70;
  tabs.SetTabs(std::vector<GuiContent>{"Summary", "内存", "Quality"});
  tabs.DrawLayoutContent = [](int) { L::Label("Content"); };
  ShowLayout([&] {
    XGUI::InitGameSkinStyles();
    FoldoutGroup::DrawHeader("Fields");
    FoldoutGroup::BeginContents();
    L::LabelField("Device", "不可用");
    FoldoutGroup::EndContents();
    FoldoutGroup::DrawHeader("Closed", false, false);
    FoldoutGroup::DrawHeader("Plain", true, true);
    FoldoutGroup::BeginContents();
    L::TextField("Name", "indented");
    FoldoutGroup::EndContents();
    tabs.DrawLayout();
  });
  platform::DrawFrame(target);
  ExpectPicture("tabs_and_foldouts", *target);
}

}  // namespace
}  // namespace Engine::Ambrel::GUIExtensions
