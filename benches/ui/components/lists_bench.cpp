// A frame that scrolls a list of 100,000 rows by one, without the GPU's work.
#include "assets/asseter.h"
#include "assets/resources_loader.h"
#include "benches/bench.h"
#include "platform/canvas/canvas.h"
#include "platform/canvas/label.h"
#include "platform/canvas/lists/recycling_view.h"
#include "platform/gpu/screen.h"
#include "platform/scene/app.h"
#include "platform/scene/templates.h"
#include "tests/support/demo_assets.h"
#include "ui/components/lists/my_scroll_list.h"

using namespace platform;

namespace {

// Both lists show this many rows, so that their figures can be compared.
constexpr int kRows = 100'000;

// Ten rows are seen, like those of `canvas.scrolled`.
struct LongList {
  App app;
  Ref<SceneObject> list;

  // `components` is a piece of JSON put into the component array behind a comma, so it must hold
  // at least one entry and end without a comma.
  explicit LongList(const std::string& components) {
    SetScreenSize({1280, 720});
    ProvideDemoSprites();
    app.render = [] {
      CollectDraws();
      FrameDraws().Reset();
    };
    // The row is an inactive child that serves as the template, while "rows" is the content that
    // gets scrolled. The names "row", "rows" and "power" are used again below, so they have to be
    // changed together.
    list = Instantiate(LoadTemplate(R"({"name": "list", "rect": {"sizeDelta": [380, 700]},
      "components": [{"class": "Image", "sprite": "ui/panel", "type": "Sliced"}, {"class": "RectMask"}, )" +
                                    components + R"(],
      "children": [
        {"name": "row", "active": false, "rect": {"sizeDelta": [360, 70]}, "components": [{"class": "Image", "sprite": "ui/row", "type": "Sliced"}], "children": [
          {"name": "icon", "rect": {"position": [-150, 0], "sizeDelta": [40, 40]}, "components": [{"class": "Image", "sprite": "ui/gold"}]},
          {"name": "name", "rect": {"position": [-50, 14], "sizeDelta": [150, 30]}, "components": [{"class": "Label", "text": "先锋军", "fontSize": 21}]},
          {"name": "power", "rect": {"position": [-50, -14], "sizeDelta": [150, 24]}, "components": [{"class": "Label", "fontSize": 15}]},
          {"name": "state", "rect": {"position": [130, 0], "sizeDelta": [80, 24]}, "components": [{"class": "Label", "text": "空闲", "fontSize": 17}]}]},
        {"name": "rows", "rect": {"anchorMin": [0, 1], "anchorMax": [0, 1], "pivot": [0, 1]},
         "components": [{"class": "GridLayoutGroup", "enabled": false, "cellSize": [360, 69], "constraintCount": 1}]}]})"),
                       SceneObject::Create("Canvas")->Add<Canvas>()->object);
  }
  // Shared by both lists, so that filling a row costs them the same: only the number changes.
  static void Fill(Ref<SceneObject> row, int index) {
    row->Child("power")->Get<Label>()->SetText(std::to_string(index));
  }
  // Moves the content by hand and times whole frames; the 1000 at the end turns nanoseconds into
  // microseconds.
  double Microseconds() {
    const Ref<SceneObject> rows = list->Child("rows");
    int frame = 0;
    return Nanoseconds(
        [&] {
          // Frame 1 gives row 49,999, frame 50,000 gives row 0 and frame 100,000 gives row 50,000
          // again, so each frame moves by just one row, even at the turns.
          const int row = std::abs(++frame % 100'000 - 50'000);  // there and back
          // A row is 70 high: row 3 puts the content at y 570.
          rows->SetLocalPosition({-190, 360 + 70 * float(row), 0});
          app.Step(1 / 60.0);
        },
        1000);
  }
};

}  // namespace

FIGURE("components.list", "us") {
  LongList screen(
      R"({"class": "ScrollRect", "content": "rows", "horizontal": false}, {"class": "MyScrollList"})");
  // Set up before the list starts and released only after the time has been taken, while the list
  // is still in use.
  Engine::Ambrel::Asseter::Initialize(Make<Engine::Ambrel::ResourcesLoader>());
  // The 50,000 fits the first timed frame, which scrolls to row 49,999.
  screen.list->Get<MyScrollList>()->StartUpdataDragInfo(kRows, LongList::Fill, "", 50'000);
  const double time = screen.Microseconds();
  Engine::Ambrel::Asseter::Release();
  return time;
}

FIGURE("components.list_view", "us") {
  LongList screen(R"({"class": "RecyclingListView", "content": "rows", "itemTemplates": ["row"]})");
  const Ref<RecyclingListView> view = screen.list->Get<RecyclingListView>();
  // Called with the index of a row that is wanted; it takes an item by its template's name, fills
  // it and hands it back.
  view->Init(kRows, [view](int index) {
    const Ref<RecyclingItem> item = view->NewItem("row");
    LongList::Fill(item->object, index);
    return item;
  });
  return screen.Microseconds();
}
