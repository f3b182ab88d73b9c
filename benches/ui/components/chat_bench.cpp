// Chat lines without the GPU's work, the scan of hostile text, and the test of many rectangles.
#include "benches/bench.h"
#include "platform/canvas/canvas.h"
#include "platform/gpu/screen.h"
#include "platform/scene/app.h"
#include "tests/support/demo_assets.h"
#include "ui/components/lists/rect_clipping.h"
#include "ui/components/text/extend_text.h"

using namespace platform;

namespace {

// The app comes before the canvas, which is made in its scene. Its render function only collects
// the draws and drops them, so a step does the work of a frame up to the point of drawing.
struct ChatScreen {
  App app;
  const Ref<Canvas> canvas = SceneObject::Create("Canvas")->Add<Canvas>();

  ChatScreen() {
    SetScreenSize({1280, 720});
    app.render = [] {
      CollectDraws();
      FrameDraws().Reset();
    };
  }
  Ref<ExtendText> AddLine(Vec2 place) const {
    const Ref<ExtendText> line = SceneObject::Create("line", canvas->object)->Add<ExtendText>();
    line->object->SetRect({.position = place, .sizeDelta = {240, 34}});
    line->emojDatabase = DemoAsset<EmojDatabase>("Chat/emoji");
    return line;
  }
};

}  // namespace

FIGURE("components.rich_text", "us") {  // a frame in which 100 lines change
  ChatScreen screen;
  std::vector<Ref<ExtendText>> lines;
  for (int i = 0; i < 100; ++i)
    lines.push_back(screen.AddLine({float(i % 5 * 250 - 500), float(i / 5 * 35 - 340)}));
  int number = 0;
  std::string text;
  // The 1000 at the end turns nanoseconds into microseconds; it is not a count of lines, so the
  // figure is for the whole frame.
  return Nanoseconds(
      [&] {
        for (const Ref<ExtendText> line : lines) {
          // The number rises with each line, so no line gets its former text again: the first
          // frame shows 1 to 100, the next 101 to 200.
          text.assign("Hero <sprite=smile> <url=map:3,4>").append(std::to_string(++number)).append("</url>");
          line->SetText(text);
        }
        screen.app.Step(1 / 60.0);
      },
      1000);
}

FIGURE("components.scan_growth", "times") {  // the cost of 16 times the text
  ChatScreen screen;
  const Ref<ExtendText> line = screen.AddLine({});
  const auto scan = [&](int repeats) {
    // Cleared first, so that the text of one scan does not add to the next.
    line->text.clear();
    // Tags that are left open, for which a scan might search to the end of the text each time.
    for (const char* unclosed : {"<url=a>b", "<url=", "<sprite="})
      for (int i = 0; i < repeats; ++i) line->text += unclosed;
    return Nanoseconds([&] { line->SetVerticesDirty(); });
  };
  // Cost that grows with the length gives about 16, and cost that grows with its square about 256.
  return scan(16 * 200) / scan(200);
}

FIGURE("components.clip_rectangle", "ns") {  // one of 5,000, on a map that moves
  ChatScreen screen;
  const Ref<UIRectClipping> view = screen.canvas->object->Add<UIRectClipping>();
  screen.app.Step(1 / 60.0);
  view->_viewContent = SceneObject::Create("map", view->object);
  view->AddLuaEvent();
  // A grid of 100 columns and 50 rows, 100 apart: the last rectangle is at x 9900 and y 2400.
  for (int i = 0; i < 5000; ++i)
    view->AddViewObjectRect(i, float(i % 100 * 100), float(i / 100 * 100 - 2500), 80, 80);
  int frame = 0;
  return Nanoseconds(
      [&] {
        // Shifts the map by 10 each time and jumps back after 1,000 updates: -9990 at 999, then 0.
        view->_viewContent->SetLocalPosition({float(++frame % 1000 * -10), 0, 0});
        view->UpdateImmediately();
      },
      5000);
}
