// The demo's town, played with a finger: every button leads somewhere and back, also after a soft restart.
#include <gtest/gtest.h>

#include "application/screen_adaptation.h"
#include "game/script/video_companions.h"
#include "platform/canvas/lists/recycling_view.h"
#include "platform/device/device.h"
#include "platform/gpu/screen.h"
#include "support/played_game.h"
#include "ui/components/red_point_view.h"
#include "ui/components/text/extend_text.h"

using namespace platform;

namespace {

class Town : public testing::Test, protected PlayedGame {
 protected:
  static Ref<SceneObject> Button(const std::string& name) { return SceneObject::Find("@_qirbtn_" + name); }
  static std::string DotOn(const std::string& button) {
    const auto dot = Button(button)->Child("Dot")->Get<RedPointPref>()->prefabData;
    return dot ? dot->_text->text : "none";
  }
  static Ref<ExtendText> News() { return SceneObject::Find("@_extendText_News")->Get<ExtendText>(); }
  static bool WindowIsOpen() { return bool(SceneObject::Find("Window(Clone)")); }

  void FollowTheLinkInTheNews() {
    const Vec3 before = SceneObject::Find("Eye")->Position();
    News()->onHrefClick(News()->HrefTags().at(0).link);
    RunUntil([] { return bool(SceneObject::Find("Sparkle(Clone)")); });
    Step(20, .1);
    EXPECT_NE(SceneObject::Find("Eye")->Position(), before);
    EXPECT_FALSE(SceneObject::Find("Sparkle(Clone)")) << "it has gone back to its pool";
  }
  void DraftAllRecruits() {
    const auto list = SceneObject::Find("@_listview_Armies")->Get<RecyclingListView>();
    const int before = list->ItemCount();
    for (int i = 0; i < 8; ++i) Tap(Button("Draft"));
    Step(2);
    EXPECT_EQ(list->ItemCount(), before + 7);
    EXPECT_TRUE(list->ShownItem(before + 6));
    EXPECT_EQ(DotOn("Draft"), "none");
  }
  void OpenAndCloseTheWindows() {
    Tap(Button("Heroes"));
    Step(10, .1);
    EXPECT_TRUE(WindowIsOpen() && DotOn("Heroes") == "none");
    Tap(Button("Close"));
    Step(10, .1);
    EXPECT_FALSE(WindowIsOpen());

    Tap(Button("Film"));
    const auto subtitle = SceneObject::Find("Film(Clone)")->Get<VideoSubtitle>()->subtitletext;
    RunUntil([&] { return !subtitle->text.empty(); });
    RunUntil([] { return !WindowIsOpen(); });

    for (const bool open : {true, false}) {
      Tap(Button("Chat"));
      EXPECT_EQ(bool(SceneObject::Find("World chat(Clone)")), open);
    }
  }
};

TEST_F(Town, EverythingWorksInBothLanguagesBesideANotch) {
  SetScreenSize({1560, 720});
  Device().cutouts.left = 88;
  Boot();
  for (const bool first : {true, false}) {
    EXPECT_LE(SceneObject::Find("Town(Clone)")->Size().x, 1560 - 2 * 88);
    RunUntil([] { return DotOn("Heroes") != "none" && DotOn("Draft") != "none" && DotOn("Chat") != "none"; });
    EXPECT_EQ(DotOn("Heroes") + " " + DotOn("Draft") + " " + DotOn("Chat"), "3 7 99+");
    FollowTheLinkInTheNews();
    DraftAllRecruits();
    Tap(Button("Chat"));
    Tap(Button("March"));
    RunUntil([] { return !SceneObject::Find("@_trans_Loading"); });
    EXPECT_FALSE(SceneObject::Find("World chat(Clone)")) << "it would cover the battle";
    Tap(Button("Leave"));  // the battle has tests of its own
    EXPECT_TRUE(News()->text.starts_with(first ? "重甲步兵 从 <url=" : "Heavy infantry sets out from <url="));
    OpenAndCloseTheWindows();
    if (!first) break;
    Tap(Button("Language"));
    RunUntilStarted();
  }
  EXPECT_EQ(log.Count(LogKind::Error) + log.Count(LogKind::Exception), 0) << log.Text();
}

TEST_F(Town, FillsWhatTheScreenBecomes) {
  Boot();
  const auto widthOn = [this](Vec2 screen) {
    SetScreenSize(screen);
    Step(2);
    CollectDraws();  // lays the canvases out
    FrameDraws().Reset();
    return SceneObject::Find("Town(Clone)")->Size().x;
  };
  Lua("require('Demo.Screens').Open('UI/menu_row', 'TopLayer').gameObject.name = 'Panel'");
  const Vec2 panel = SceneObject::Find("Panel")->Size();
  EXPECT_EQ(widthOn({1600, 720}), 1360) << "there may be a notch at a side";
  EXPECT_EQ(SceneObject::Find("Panel")->Size(), panel) << "it has a size of its own";
  EXPECT_EQ(widthOn({1280, 720}), 1280);
  EXPECT_FALSE(CanvasAdaptation::hasNotch) << "the next start would leave room for it";
}

TEST_F(Town, EscapeEndsTypingThenClosesWhatIsOpenThenAsksToQuit) {
  Boot();
  const auto escape = [this] {
    finger.Strike(Key::Back);
    Step(10, .1);
  };
  const auto asks = [] { return Finger::Reads("要退出游戏吗？"); };
  Tap(Button("Heroes"));
  Step(10, .1);
  escape();
  EXPECT_FALSE(WindowIsOpen() || asks());

  const auto chats = [] { return bool(SceneObject::Find("World chat(Clone)")); };
  Tap(Button("Chat"));
  Step(10, .1);
  finger.Type("@_input_Say", "?");
  escape();
  EXPECT_TRUE(chats());
  escape();
  EXPECT_FALSE(chats() || asks());
  escape();
  EXPECT_TRUE(asks());
  escape();
  EXPECT_FALSE(asks());
}

TEST_F(Town, MarkupOfPlayersIsOnlyTextAndBlanksAreNotSent) {
  Boot();
  finger.Type("@_input_Say", " 　");
  finger.Strike(Key::Return);
  finger.Type("@_input_Say", "<size=60>!");
  finger.Strike(Key::Return);
  RunUntil([] { return News()->text == "<\u2060size=60>!"; });
  Tap(Button("Chat"));
  Step(10, .1);
  EXPECT_TRUE(Finger::Reads("#10002") && !Finger::Reads("#10003"));
  SceneObject::Find("@_listview_Lines")->Get<RecyclingListView>()->MoveToItem(9993);
  Step(10, .1);
  EXPECT_TRUE(Finger::Reads(">Old Tom</a>") && !Finger::Reads("<ahref=Old")) << "a link ends at a space";
}

}  // namespace
