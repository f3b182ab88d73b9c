// A developers' window on a small screen, drawn by a function of the test, and a hand that uses it. Places
// are in pixels from the upper left.
#pragma once

#include <gtest/gtest.h>

#include <functional>
#include <ostream>
#include <string>

#include "devtools/window/gui/xgui_layout.h"
#include "platform/gpu/screen.h"
#include "platform/scene/app.h"
#include "platform/scene/scene.h"

class GuiWindow : public testing::Test {
 protected:
  using InputEvent = platform::InputEvent;
  using Vec2 = platform::Vec2;

  std::function<void()> draw = [] {};

  explicit GuiWindow(Vec2 screen = {400, 300}) {
    platform::SetScreenSize(screen);
    platform::Input::Clear();
    platform::SceneObject::Create("window")->Add<View>()->draw = &draw;
  }

  void Frame() {
    platform::Input::NewFrame();
    app_.Step(1 / 60.);
    platform::CollectDraws();
    platform::FrameDraws().Reset();
  }
  void Show(std::function<void()> content) {  // draws until the layout settles
    draw = std::move(content);
    Frame();
    Frame();
  }

  // As Show, within a scrolled layout that fills the window.
  void ShowLayout(std::function<void()> content) {
    Show([content] {
      using namespace Engine::Ambrel::GUIExtensions;
      const Vec2 size = platform::ScreenSize();
      XGUILayout::BeginLayout({0, 0, size.x, size.y}, LayoutOverflowMode::Scroll);
      content();
      XGUILayout::EndLayout();
    });
  }

  void Press(Vec2 at, int button = 0) { Point(InputEvent::MouseDown, at, button); }
  void Move(Vec2 at) { Point(InputEvent::MouseMove, at, 0); }
  void Release(Vec2 at, int button = 0) { Point(InputEvent::MouseUp, at, button); }
  void Click(Vec2 at, int button = 0) {
    ++seconds_;
    Press(at, button), Release(at, button);
  }
  void DoubleClick(Vec2 at) { Click(at), Press(at), Release(at); }
  void Drag(Vec2 from, Vec2 to) {
    ++seconds_;
    Press(from), Move(to), Release(to);
  }
  void Type(std::string text) {
    platform::Input::Feed({.kind = InputEvent::Text, .text = std::move(text)});
    Frame();
  }
  void Strike(platform::Key key) {
    platform::Input::Feed({.kind = InputEvent::KeyDown, .key = key});
    Frame();
    platform::Input::Feed({.kind = InputEvent::KeyUp, .key = key});
    Frame();
  }

  static bool Paints() { return platform::Gui::Event().type == platform::GuiEvent::Repaint; }

 private:
  class View : public platform::GuiView {
   public:
    const std::function<void()>* draw = nullptr;
    void OnGui() override {
      using namespace Engine::Ambrel::GUIExtensions;
      const XGUILayout::AreaGuard areas;
      XGUI::InitWindow(platform::ScreenSize());
      (*draw)();
    }
  };

  void Point(InputEvent::Kind kind, Vec2 at, int button) {
    platform::Input::Feed(
        {.kind = kind, .id = button, .position = {at.x, platform::ScreenSize().y - at.y}, .time = seconds_});
    Frame();
  }

  platform::App app_;
  static inline double seconds_ = 1;  // never reset, or clicks of two tests could count as a double click
};

namespace platform {
inline void PrintTo(const Area& area, std::ostream* out) {
  *out << "(" << area.x << ", " << area.y << ", " << area.width << ", " << area.height << ")";
}
}  // namespace platform
