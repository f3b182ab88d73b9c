#include "platform/devgui/gui.h"

#include <gtest/gtest.h>

#include <cstdio>

#include "platform/devgui/gui_layout.h"
#include "platform/gpu/camera.h"
#include "platform/gpu/screen.h"
#include "platform/scene/app.h"
#include "support/pictures.h"

namespace platform {
namespace {

class Window : public GuiView {
 public:
  std::function<void()> draw = [] {};
  void OnGui() override { draw(); }
};

constexpr Vec2 kScreen{480, 270};

struct Windows : testing::Test {
  App app;
  Ref<Window> view = AddWindow();

  Windows() {
    SetScreenSize(kScreen);
    Input::Clear();
    Gui::keyboardControl = 0;
    Frame();  // lets go what an earlier test still holds
  }

  Ref<Window> AddWindow() { return SceneObject::Create("window")->Add<Window>(); }

  void Frame() {
    Input::NewFrame();
    app.Step(1 / 60.);
    CollectDraws();
    FrameDraws().Reset();
  }
  static void Feed(InputEvent::Kind kind, Vec2 at) {
    Input::Feed({.kind = kind, .position = {at.x, kScreen.y - at.y}});
  }
  void Press(Vec2 at) { Feed(InputEvent::MouseDown, at), Frame(); }
  void Move(Vec2 at) { Feed(InputEvent::MouseMove, at), Frame(); }
  void Release(Vec2 at) { Feed(InputEvent::MouseUp, at), Frame(); }
  void Click(Vec2 at) { Press(at), Release(at); }
  void Type(std::string text) { Input::Feed({.kind = InputEvent::Text, .text = std::move(text)}), Frame(); }
  void Strike(Key key) {
    Input::Feed({.kind = InputEvent::KeyDown, .key = key});
    Input::Feed({.kind = InputEvent::KeyUp, .key = key});
    Frame();
  }
};

TEST_F(Windows, ControlsAnswerThePointer) {
  int clicks = 0, tab = 0;
  bool on = false, open = true;
  view->draw = [&] {
    Gui::enabled = open;
    clicks += Gui::Button({10, 10, 50, 20}, "a");
    on = Gui::Toggle({10, 40, 50, 20}, on, "b");
    const GuiContent tabs[] = {"1", "2", "3"};
    tab = Gui::Toolbar({10, 70, 150, 20}, tab, tabs);
  };
  Click({20, 20});
  EXPECT_EQ(clicks, 1);
  Press({20, 20});
  Release({20, 50});  // let go beside it, over another one
  EXPECT_EQ(clicks, 1);
  EXPECT_FALSE(on);
  Click({20, 50});
  EXPECT_TRUE(on);
  Click({140, 80});
  EXPECT_EQ(tab, 2);
  open = false;
  Click({20, 20});
  EXPECT_EQ(clicks, 1);
}

TEST_F(Windows, ScrolledPartsMoveAndCutOff) {
  int clicks = 0;
  Vec2 scroll, at;
  view->draw = [&] {
    scroll = Gui::BeginScrollView({100, 100, 100, 60}, scroll, {0, 0, 80, 400});
    for (int i = 0; i < 10; ++i) clicks += Gui::Button({0, float(i) * 40, 80, 40}, "row") ? 1 << i : 0;
    at = Gui::Event().position;
    if (Gui::Event().type == GuiEvent::MouseDrag) at = Gui::Event().delta;
    Gui::EndScrollView();
  };
  Click({110, 150});
  EXPECT_EQ(clicks, 1 << 1);
  Click({110, 170});  // row 1 lies there, below the edge
  EXPECT_EQ(clicks, 1 << 1);
  Move({110, 110});
  Input::Feed({.kind = InputEvent::Wheel, .value = {0, -2, 0}});
  Frame();
  EXPECT_EQ(scroll, (Vec2{0, 80}));
  EXPECT_EQ(at, (Vec2{10, 90}));
  Click({110, 110});
  EXPECT_EQ(clicks, 1 << 1 | 1 << 2);
  Press({110, 110});
  Move({110, 140});  // the finger scrolls: the row is not clicked
  Release({110, 140});
  EXPECT_EQ(clicks, 1 << 1 | 1 << 2);
  Click({194, 159});  // the bar
  EXPECT_EQ(scroll.y, 340);
  Press({194, 155});
  Move({300, 131});  // keeps hold of the thumb
  EXPECT_EQ(scroll.y, 170);
  Release({300, 0});
  EXPECT_EQ(scroll.y, 0);
}

TEST_F(Windows, CanBeTurnedAndScaled) {
  GuiEvent seen;
  view->draw = [&] {
    Gui::SetTransform(
        {{0, 2, 0, 0}, {-2, 0, 0, 0}, {0, 0, 1, 0}, {200, 0, 0, 1}});  // a quarter turn, twice as large
    Gui::BeginScrollView({10, 5, 50, 50}, {}, {0, 0, 50, 50});
    if (Gui::Event().type == GuiEvent::MouseDrag) seen = Gui::Event();
    Gui::EndScrollView();
  };
  Press({180, 40});
  Move({170, 46});
  EXPECT_EQ(seen.position, (Vec2{13, 10}));
  EXPECT_EQ(seen.delta, (Vec2{3, -5}));
}

TEST_F(Windows, FieldsEditText) {
  std::string name = "ab", notes, secret;
  bool changed = false;
  view->draw = [&] {
    name = Gui::TextField({10, 10, 100, 22}, name, 5);
    notes = Gui::TextArea({10, 40, 100, 60}, notes);
    changed |= Gui::changed;
    Gui::EditText({10, 110, 100, 22}, Gui::ControlId(GuiFocus::Keyboard), secret, {.mask = '*'},
                  *Gui::skin->textField);
    Gui::Button({200, 200, 50, 20}, "elsewhere");
  };
  Type("x");
  EXPECT_EQ(name, "ab");
  Click({100, 20});
  Type("中文");
  EXPECT_TRUE(changed);
  Click({12, 20});  // before the first character
  Strike(Key::Delete);
  Type("xyz");
  EXPECT_EQ(name, "xyb中文");  // no longer than allowed
  Click({50, 60});
  Type("one");
  Strike(Key::Return);
  Type("two");
  Strike(Key::Up);
  Type("!");
  EXPECT_EQ(notes, "one!\ntwo");
  Click({50, 120});
  Type("word");
  Click({210, 210});
  Type("more");
  EXPECT_EQ(secret, "word");
  EXPECT_EQ(notes, "one!\ntwo");
}

TEST_F(Windows, TheUppermostAnswersAndCanBeRaised) {
  const Area places[] = {{10, 10, 100, 100}, {60, 60, 100, 100}};
  int clicks[2] = {};
  Ref<Window> windows[] = {view, AddWindow()};
  for (int i = 0; i < 2; ++i) windows[i]->draw = [&, i] { clicks[i] += Gui::Button(places[i], "click"); };
  Click({80, 90});  // where they overlap
  EXPECT_EQ(clicks[0], 0);
  EXPECT_EQ(clicks[1], 1);
  Click({20, 20});
  Click({80, 90});
  EXPECT_EQ(clicks[0], 2);
  EXPECT_EQ(clicks[1], 1);
}

TEST_F(Windows, ControlsKeepTheirState) {
  std::vector<int> ids;
  std::vector<void*> states;
  bool other = false;
  view->draw = [&] {
    const int id = Gui::ControlId(GuiFocus::Passive);
    ids.push_back(id);
    states.push_back(other ? static_cast<void*>(&Gui::StateOf<std::string>(id)) : &Gui::StateOf<int>(id));
    EXPECT_EQ(Gui::FindState<int>(id) == nullptr, other);
    if (Gui::Event().type == GuiEvent::MouseDown) Gui::Exit();
    ids.push_back(Gui::ControlId(GuiFocus::Passive));
  };
  Frame();
  Frame();
  EXPECT_EQ(ids, (std::vector{ids[0], ids[1], ids[0], ids[1], ids[0], ids[1], ids[0], ids[1]}));
  EXPECT_EQ(states[0], states[3]);
  other = true;
  ids.clear();
  Press({1, 1});  // layout, press (abandoned), layout, repaint
  EXPECT_EQ(ids.size(), 7u);
  EXPECT_NE(states[0], states.back());
}

// Places of the labelled cells, as "x y width height", on a screen 300 wide and high.
TEST_F(Windows, LayoutsFindPlaces) {
  using O = GuiOption;
  GuiStyle cell;
  cell.fixedHeight = 20;
  std::string places;
  const auto put = [&](GuiOptions options = {}) {
    const Area a = GuiLayout::Reserve({}, cell, options);
    char text[60];
    std::snprintf(text, sizeof text, "%g %g %g %g, ", double(a.x), double(a.y), double(a.width),
                  double(a.height));
    places += text;
  };
  GuiStyle padded;
  padded.padding = {5, 5, 2, 2};
  const struct {
    const char* name;
    std::function<void()> draw;
    const char* places;
  } cases[] = {
      {"a column", [&] { put(), put({{O::Width, 50}}); }, "0 0 300 20, 0 20 50 20, "},
      {"a row shares what is left",
       [&] {
         GuiLayout::BeginHorizontal();
         put({{O::Width, 100}}), put({{O::MaxWidth, 50}}), put(), GuiLayout::Space(10), put();
         GuiLayout::EndHorizontal();
       },
       "0 0 100 20, 100 0 50 20, 150 0 70 20, 230 0 70 20, "},
      {"a row with room round it",
       [&] {
         GuiLayout::BeginHorizontal(&padded);
         put({{O::Width, 40}, {O::Height, 30}});
         GuiLayout::EndHorizontal();
         put();
       },
       "5 2 40 30, 0 34 300 20, "},
      {"too much shrinks to its least",
       [&] {
         GuiLayout::BeginHorizontal();
         put({{O::Width, 200}}), put({{O::Width, 150}});
         GuiLayout::EndHorizontal();
         put();
       },
       "0 0 200 20, 200 0 150 20, 0 20 300 20, "},
      {"margins meet",
       [&] {
         cell.margin = {4, 4, 3, 8};
         put({{O::Width, 10}}), put({{O::Width, 10}});
         cell.margin = {};
       },
       "0 0 10 20, 0 28 10 20, "},
  };
  SetScreenSize({300, 300});
  for (const auto& c : cases) {
    view->draw = [&] {
      places.clear();
      c.draw();
    };
    Frame();
    EXPECT_EQ(places, c.places) << c.name;
  }
}

TEST_F(Windows, Look) {
  Screen screen(64, 64, false);
  SetScreenSize(kScreen);
  const auto target = Make<Texture>(480, 270, Format::Rgba8, true);
  const auto camera = SceneObject::Create("camera")->Add<Camera>();
  camera->background = {.35f, .5f, .4f, 1};
  std::string name = "Müller 中文", code = "for i = 1, 3 do\n  print(i)\nend";
  bool on = true;
  int tab = 1;
  Vec2 scroll{0, 14};
  view->draw = [&] {
    const GuiSkin& skin = *Gui::skin;
    const auto place = [](const GuiContent& content, const Shared<GuiStyle>& style, GuiOptions options = {}) {
      return GuiLayout::Reserve(content, *style, options);
    };
    GuiLayout::BeginVertical(skin.box.Get(), {{GuiOption::Width, 312}, {GuiOption::Height, 250}});
    const GuiContent tabs[] = {"Console", "Memory", "网络"};
    tab = Gui::Toolbar(place(tabs[0], skin.button), tab, tabs);
    GuiLayout::BeginHorizontal();
    Gui::Label(place("Name", skin.label, {{GuiOption::Width, 60}}), "Name");
    name = Gui::TextField(place("0", skin.textField), name);
    GuiLayout::EndHorizontal();
    GuiLayout::BeginHorizontal();
    on = Gui::Toggle(place("Log to file", skin.toggle), on, "Log to file");
    Gui::Toggle(place("Follow", skin.toggle), false, "Follow");
    GuiLayout::EndHorizontal();
    GuiLayout::BeginHorizontal();
    Gui::Button(place("Clear", skin.button), "Clear");
    Gui::enabled = false;
    Gui::Button(place("Send", skin.button), "Send");
    Gui::enabled = true;
    GuiLayout::EndHorizontal();
    scroll = GuiLayout::BeginScrollView(scroll, skin.box.Get());
    for (int i = 0; i < 12; ++i) {
      const GuiContent line("<color=#ffb060>[12:0" + std::to_string(i) +
                            "]</color> a line of the log, long enough to wrap at the end");
      Gui::Label(place(line, skin.label), line);
    }
    GuiLayout::EndScrollView();
    GuiLayout::EndVertical();
    code = Gui::TextArea({322, 12, 146, 80}, code);
    Gui::Box({322, 100, 146, 60}, "Box");
    Gui::Label({330, 130, 130, 20}, "<b>bold</b> and <i>slanted</i>");
  };
  for (int i = 0; i < 2; ++i) {  // a double click selects the text
    Input::Feed({.kind = InputEvent::MouseDown, .position = {400, 240}, .time = 1 + i * .1});
    Input::Feed({.kind = InputEvent::MouseUp, .position = {400, 240}});
    Frame();
    Frame();
  }
  DrawFrame(target);
  ExpectPicture("windows", *target);
}

}  // namespace
}  // namespace platform
