// The debug window's toolkit, which handles every element anew at each event; without the GPU's work.
#include <cstdlib>
#include <functional>

#include "benches/bench.h"
#include "devtools/window/gui/list_view.h"
#include "devtools/window/gui/xgui_layout.h"
#include "platform/gpu/screen.h"
#include "platform/scene/app.h"
#include "platform/scene/scene.h"

static std::size_t allocations = 0;

void* operator new(std::size_t size) {
  ++allocations;
  return std::malloc(size);
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }

namespace {

using namespace Engine::Ambrel::GUIExtensions;

constexpr Vec2 kScreen{1280, 720};

class Window : public platform::GuiView {
 public:
  std::function<void()> draw;
  void OnGui() override {
    XGUI::InitWindow(kScreen);
    draw();
  }
};

struct Stage {
  platform::App app;
  platform::Ref<Window> window = platform::SceneObject::Create("window")->Add<Window>();

  explicit Stage(std::function<void()> draw) {
    platform::SetScreenSize(kScreen);
    window->draw = std::move(draw);
    for (int i = 0; i < 3; ++i) Pass();
  }
  void Pass() const { window->Prepare(); }  // the layout event and the repaint
};

// 1,000 elements, all on the screen: 4 columns of 25 rows with 9 buttons each, less one for each column.
void DrawThousand() {
  static constexpr const char* kCaptions[] = {"1", "2", "3", "4", "5", "6", "7", "8", "9"};
  XGUILayout::BeginLayout({0, 0, kScreen.x, kScreen.y}, LayoutOverflowMode::Scroll);
  XGUILayout::BeginHorizontal();
  for (int column = 0; column < 4; ++column) {
    const XGUILayout::VerticalScope rows;
    for (int row = 0; row < 25; ++row) {
      const XGUILayout::HorizontalScope cells;
      for (int cell = row == 0; cell < 9; ++cell) XGUILayout::Button(kCaptions[cell]);
    }
  }
  XGUILayout::EndHorizontal();
  XGUILayout::EndLayout();
}

}  // namespace

FIGURE("window.pass", "us") {
  const Stage stage(DrawThousand);
  return Nanoseconds([&] { stage.Pass(); }) / 1000;
}

FIGURE("window.pass_allocations", "a pass") {
  const Stage stage(DrawThousand);
  const std::size_t before = allocations;
  for (int i = 0; i < 100; ++i) stage.Pass();
  return double(allocations - before) / 100;
}

FIGURE("window.list_event", "us") {  // the mean of a layout event and a repaint
  ListView list;
  list.SetRows(1'000'000);
  list.SetSelectIndex(3);
  list.OnDrawItem = [](const Area& rect, int, bool, bool) { XGUI::Label(rect, "a line of the log"); };
  const Stage stage([&] {
    list.MoveToTop(list.Rows());
    list.Draw({0, 0, 480, kScreen.y});
  });
  return Nanoseconds([&] { stage.Pass(); }, 2) / 1000;
}
