// The closed window is drawn over every frame of a developer's game: its cost beside that of one plain
// button.
#include "benches/bench.h"
#include "devtools/window/runtime_debuger.h"
#include "platform/devgui/gui.h"
#include "platform/scene/app.h"
#include "platform/scene/scene.h"

namespace {

class OneButton : public platform::GuiView {
 public:
  void OnGui() override { platform::Gui::Button({0, 0, 100, 40}, "60.00"); }
};

template <class View>
double FrameMicroseconds() {
  platform::App app;
  const auto view = platform::SceneObject::Create("window")->Add<View>();
  const auto frame = [&] {
    app.Step(1 / 60.0);
    view->Prepare();
  };
  frame();
  return Nanoseconds(frame) / 1000;
}

}  // namespace

FIGURE("window.closed", "us") { return FrameMicroseconds<Engine::Ambrel::DebugGUI::RuntimeDebuger>(); }
FIGURE("window.plain_button", "us") { return FrameMicroseconds<OneButton>(); }
