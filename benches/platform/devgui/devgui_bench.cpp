// Developers' windows, whose controls are made anew in each frame; without the GPU's work.
#include "benches/bench.h"
#include "platform/devgui/gui_layout.h"
#include "platform/gpu/camera.h"
#include "platform/scene/app.h"

using namespace platform;

namespace {

// Passes the view's OnGui on to a function that each figure supplies. `draw` has to be set before
// OnGui runs, since calling an empty std::function throws.
class Window : public GuiView {
 public:
  std::function<void()> draw;
  void OnGui() override { draw(); }
};

double FrameTime(std::function<void()> draw) {
  App app;
  const auto view = SceneObject::Create("window")->Add<Window>();
  view->draw = std::move(draw);
  // The list is emptied after each collection, so no run begins with the draws of the one before.
  return Nanoseconds([] {
           CollectDraws();
           FrameDraws().Reset();
         }) /
         1000;
}

const std::vector<GuiContent>& Captions() {
  static const std::vector<GuiContent> captions = [] {
    std::vector<GuiContent> made;
    for (int i = 0; i < 500; ++i) made.push_back("Button " + std::to_string(i));
    return made;
  }();
  return captions;
}

}  // namespace

FIGURE("devgui.500_buttons", "us") {
  return FrameTime([] {
    // Twenty buttons to a row: button 47 is in column 7 of row 2, at x 448 and y 56.
    for (int i = 0; i < 500; ++i)
      Gui::Button({float(i % 20) * 64, float(i / 20) * 28, 60, 24}, Captions()[std::size_t(i)]);
  });
}

// The same with captions that were never there before.
FIGURE("devgui.500_new_captions", "us") {
  int number = 0;
  return FrameTime([&number] {
    // Moves on only at the layout event, so other events that follow in the same frame see the
    // same captions. The first layout gives 500 to 999.
    if (Gui::Event().type == GuiEvent::Layout) number += 500;
    for (int i = 0; i < 500; ++i) {
      const GuiContent caption("Button " + std::to_string(number + i));
      Gui::Button({float(i % 20) * 64, float(i / 20) * 28, 60, 24}, caption);
    }
  });
}

FIGURE("devgui.500_buttons_laid_out", "us") {
  return FrameTime([] {
    // The caption order is that of the fixed grid: i = 2 and j = 7 give caption 47.
    for (int i = 0; i < 25; ++i) {
      GuiLayout::BeginHorizontal();
      for (int j = 0; j < 20; ++j) {
        const GuiContent& caption = Captions()[std::size_t(i * 20 + j)];
        Gui::Button(GuiLayout::Reserve(caption, *Gui::skin->button), caption);
      }
      GuiLayout::EndHorizontal();
    }
  });
}
