#include <regex>

#include "debug_window.h"
#include "devtools/window/panels/console.h"
#include "devtools/window/panels/information.h"
#include "platform/canvas/canvas.h"
#include "platform/canvas/event_system.h"
#include "platform/canvas/image.h"

using namespace Engine::Ambrel::DebugGUI;
using Engine::Ambrel::GUIExtensions::XGUILayout;
using platform::LogKind;

// Two more panels in every debug window of this program, away from the buttons of other tests.
template <char kName>
struct TrialPanel : DebuggerPanel {
  std::string calls;
  bool fails = false;
  std::string Name() const override { return {kName}; }
  std::string ParentPath() const override { return "Information/Other/Trials"; }
  void OnEnter() override { calls += "enter "; }
  void OnLeave() override { calls += "leave "; }
  void OnUpdate(float, float) override { calls += "update "; }
  void OnDraw() override {
    XGUILayout::BeginHorizontal();
    if (fails) throw std::runtime_error("a broken panel");
    XGUILayout::EndHorizontal();
  }
};
struct TrialA : TrialPanel<'A'> {};
struct TrialB : TrialPanel<'B'> {};
DESCRIBE(TrialA, DebuggerPanel) {}
DESCRIBE(TrialB, DebuggerPanel) {}

// Without the panels that `known` doesn't name, so that new ones can join them.
static std::string TreeOf(const PanelTabs& tabs, std::string_view known) {
  std::string text;
  for (const auto& panel : tabs) {
    const std::regex name("\\b" + panel->Name() + "\\b");
    if (!std::regex_search(known.begin(), known.end(), name)) continue;
    text += (text.empty() ? "" : " ") + panel->Name();
    if (!panel->Children().empty()) text += "(" + TreeOf(panel->Children(), known) + ")";
  }
  return text;
}

TEST_F(DebugWindow, ArrangesEveryPanelClassByItsPath) {
  const RuntimeDebuger& window = Create();
  constexpr std::string_view kTree =
      "Console AppSettings NetMonitor SDK "
      "Information(System Screen Other(Path Quality Scene Time WebPlayer Trials(A B))) AssetMonitor "
      "GuideDebug Lua Profiler(Quality Summary Memory(All AnimationClip AudioClip Font GameObject "
      "Material Mesh Particle Texture))";
  EXPECT_EQ(TreeOf(window.Panels(), kTree), kTree);
  EXPECT_EQ(window.GetPanelByPath("Information/Other")->Parrent.Get(), window.GetPanel<Information>());
  EXPECT_FALSE(window.GetPanel<FactPage>()) << "there is none at the top level";
  EXPECT_FALSE(window.GetPanelByPath("Information/None/Time"));
}

TEST_F(DebugWindow, TellsTheSelectedPanelOfEachEntryOnce) {
  RuntimeDebuger& window = Create();
  auto& a = dynamic_cast<TrialA&>(*window.GetPanelByPath("Information/Other/Trials/A"));
  auto& b = dynamic_cast<TrialB&>(*window.GetPanelByPath("Information/Other/Trials/B"));
  EXPECT_FALSE(window.OpenPanel("In/System"));
  EXPECT_FALSE(window.IsShown());
  EXPECT_EQ(window.SelectByPath(b.FullPath()), window.GetPanel("Information"));
  Frame();
  window.SetSelectIndex(99);
  window.SelectTab("Console");
  Frame();
  b.OpenPanel();
  EXPECT_TRUE(window.IsShown());
  EXPECT_EQ(a.calls, "enter leave ");
  EXPECT_EQ(b.calls, "enter update leave enter ");
}

TEST_F(DebugWindow, ItsButtonFollowsADragAndOpensOnATap) {
  const RuntimeDebuger& window = Create();
  Drag({50, 20}, {450, 320});
  EXPECT_FALSE(window.IsShown());
  Tap({50, 20});
  EXPECT_FALSE(window.IsShown());
  Tap({495, 335});
  EXPECT_TRUE(window.IsShown());
  EXPECT_EQ(window.currentPanel()->Name(), "Console");
}

TEST_F(DebugWindow, ItsButtonKeepsTouchesFromTheGame) {
  const auto game = platform::SceneObject::Create("game");
  game->Add<platform::Canvas>()->sortingOrder = 32767;
  game->Add<platform::GraphicRaycaster>();
  game->Add<platform::Image>();
  const auto events = game->Add<platform::EventSystem>();
  const auto touched = [&](Vec2 at) { return events->RaycastAll({at.x, 720 - at.y}).at(0).object->name; };
  Create();
  EXPECT_EQ(touched({50, 20}), "Debugger");
  Drag({50, 20}, {450, 320});
  EXPECT_EQ(touched({50, 20}), "game");
  EXPECT_EQ(touched({450, 320}), "Debugger");
}

TEST_F(DebugWindow, ItsButtonsAreHitAtEveryTurn) {
  RuntimeDebuger& window = Create();
  const struct {
    Vec2 close, turn;
  } kTurns[] = {
      {{45, 35}, {1232, 35}}, {{1245, 45}, {1245, 672}}, {{1235, 685}, {48, 685}}, {{35, 675}, {35, 48}}};
  for (int turn = 0; turn <= 4; ++turn) {
    Open("Console");
    Tap(kTurns[turn % 4].close);
    ASSERT_FALSE(window.IsShown()) << turn;
    Open("Console");
    Tap(kTurns[turn % 4].turn);
  }
}

TEST_F(DebugWindow, FollowsAScreenThatTurns) {
  const RuntimeDebuger& window = Create();
  for (const auto& [screen, close] :
       {std::pair<Vec2, Vec2>{{640, 360}, {23, 18}}, {{720, 1280}, {45, 35}}, {{1280, 720}, {45, 35}}}) {
    Open("Console");
    platform::SetScreenSize(screen);
    Settle();
    Tap(close);
    EXPECT_FALSE(window.IsShown()) << screen.x;
  }
}

TEST_F(DebugWindow, DrawsEveryPageAndSurvivesOneThatThrows) {
  const std::function<void(const PanelTabs&)> visit = [&](const PanelTabs& tabs) {
    for (const auto& panel : tabs)
      if (panel->Name() != "AppSettings") visit(Open(panel->FullPath()).Children());  // that one needs a game
  };
  visit(Create().Panels());
  EXPECT_EQ(log.Text(), "");

  Open<TrialA>("Information/Other/Trials/A").fails = true;
  Frame();
  EXPECT_TRUE(Logged("a broken panel"));
  EXPECT_TRUE(XGUILayout::IsPrimitiveGUI()) << "an area is left open";
  Tap({130, 35});
  EXPECT_EQ(opener->debuger->currentPanel()->Name(), "Console");
}

TEST(FpsCounter, PublishesTheRateOfEachInterval) {
  EXPECT_THROW(RuntimeDebuger::FpsCounter(0), std::out_of_range);
  RuntimeDebuger::FpsCounter counter(.5f);
  for (const auto& [seconds, rate] : {std::pair{.125f, 8.f}, {.25f, 8}, {.25f, 4}, {.125f, 4}}) {
    counter.Update(0, seconds);
    EXPECT_EQ(counter.CurrentFps(), rate);
  }
}

// ---- the opener ----

TEST_F(DebugWindow, ComesWithTheGestureAndAgainInTheNextRun) {
  Drag({400, 200}, {700, 480});
  Press({400, 200}), Move({430, 200}), Move({400, 230}), Release({430, 230});  // too small
  EXPECT_FALSE(opener->debuger);
  for (const Vec2 size : {Vec2{130, 330}, {700, 240}, {300, 280}}) {
    platform::Preferences::DeleteAll();
    StartAgain();
    Press({400, 200}), Move({400 + size.x, 210}), Move({410, 200 + size.y});
    Release({410 + size.x, 210 + size.y});
    ASSERT_TRUE(opener->debuger) << size.x;
  }

  StartAgain();
  ASSERT_TRUE(opener->debuger);
  platform::LogError("too late to open it");
  EXPECT_FALSE(opener->debuger->IsShown());
  EXPECT_FALSE(Mask());
}

TEST_F(DebugWindow, OpensOnTheConsoleAtTheFirstErrorOfThisRunOnly) {
  for (const LogKind kind : {LogKind::Error, LogKind::Assert, LogKind::Exception}) {
    ConsoleMonitor::Initialization();
    platform::LogWarning("harmless");
    EXPECT_FALSE(opener->debuger);
    platform::WriteLog(kind, "broken");
    ASSERT_TRUE(opener->debuger && opener->debuger->IsShown());
    EXPECT_EQ(std::ranges::count(dynamic_cast<Console&>(*opener->debuger->currentPanel()).displays, "broken",
                                 [](const auto& info) { return info->Message; }),
              1);
    Frame();
    EXPECT_EQ(Mask()->Size(), (Vec2{1280, 720}));
    Mask()->SetActive(false);
    opener->debuger->Hide();
    EXPECT_FALSE(Mask());
    EXPECT_EQ(opener->DebugerObj->Components().size(), 2u);
    ConsoleMonitor::ClearList();
    StartAgain();
  }
}
