// The screen on which interfaces are measured.
#pragma once

#include "benches/bench.h"
#include "platform/canvas/canvas.h"
#include "platform/canvas/label.h"
#include "platform/canvas/scroll_rect.h"
#include "platform/gpu/screen.h"
#include "platform/scene/app.h"
#include "platform/scene/templates.h"
#include "tests/support/demo_assets.h"

// Takes what one call costs in nanoseconds and gives it in microseconds.
double Microseconds(auto&& call) { return Nanoseconds(call) / 1000; }

namespace platform {

// A canvas with a list of 100 rows, of which ten are seen: 500 graphics in all.
struct ListScreen {
  // Declared first and so destroyed last, after the references to its objects.
  App app;
  Ref<SceneObject> canvas;
  Ref<SceneObject> rows;
  // The "power" label of each row, in the order of the rows.
  std::vector<Ref<Label>> labels;

  // Other class names may be given to build the same screen from other kinds of graphics and
  // compare them.
  explicit ListScreen(std::string_view image = "Image", std::string_view label = "Label") {
    const auto load = [&](std::string json) {  // with `image` and `label` as classes
      // Replaces each occurrence in the JSON. The search goes on behind the inserted name, so a
      // name that contains the old one, such as "MyImage", does not loop forever. Images are
      // replaced first, so "Label" within the image's name would be replaced in turn.
      for (const auto& [plain, wanted] : {std::pair(std::string_view("Image"), image), {"Label", label}})
        for (auto at = json.find(plain); at != json.npos; at = json.find(plain, at + wanted.size()))
          json.replace(at, plain.size(), wanted);
      return LoadTemplate(json);
    };
    SetScreenSize({1280, 720});
    // Comes before the templates, which name sprites such as ui/panel.
    ProvideDemoSprites();
    canvas = SceneObject::Create("Canvas")->Add<Canvas>()->object;
    canvas->Add<CanvasScaler>()->scaleFactor = 1;
    // A row of 64 and a gap of 6 take 70, so the height of 700 shows ten rows, while all 100 need
    // 6,994.
    const auto list = Instantiate(load(R"({"name": "list", "rect": {"sizeDelta": [380, 700]},
      "components": [{"class": "Image", "sprite": "ui/panel", "type": "Sliced"}, {"class": "RectMask"}, {"class": "ScrollRect", "content": "rows"}],
      "children": [{"name": "rows", "rect": {"anchorMin": [0, 1], "anchorMax": [1, 1], "pivot": [0.5, 1]}, "components": [
        {"class": "VerticalLayoutGroup", "spacing": 6, "childControlWidth": true, "childForceExpandHeight": false},
        {"class": "ContentSizeFitter", "verticalFit": "PreferredSize"}]}]})"),
                                  canvas);
    rows = list->Child("rows");
    // A background, an icon and three labels make five graphics a row, and so 500 for 100 rows.
    const auto row = load(R"({"name": "row", "rect": {"sizeDelta": [360, 64]},
      "components": [{"class": "Image", "sprite": "ui/row", "type": "Sliced"}], "children": [
        {"name": "icon", "rect": {"position": [-150, 0], "sizeDelta": [40, 40]}, "components": [{"class": "Image", "sprite": "ui/gold"}]},
        {"name": "name", "rect": {"position": [-50, 14], "sizeDelta": [150, 30]}, "components": [{"class": "Label", "text": "先锋军", "fontSize": 21}]},
        {"name": "power", "rect": {"position": [-50, -14], "sizeDelta": [150, 24]}, "components": [{"class": "Label", "text": "Lv.42", "fontSize": 15}]},
        {"name": "state", "rect": {"position": [130, 0], "sizeDelta": [80, 24]}, "components": [{"class": "Label", "text": "空闲", "fontSize": 17}]}]})");
    for (int i = 0; i < 100; ++i) labels.push_back(Instantiate(row, rows)->Child("power")->Get<Label>());
    // The first frames are spent here, so that setting up the new canvas is not counted in a
    // measurement.
    Frame();
    Frame();
  }
  void Frame() {
    // The draws are collected and thrown away, which leaves the processor's share of a frame and
    // keeps the list from growing.
    CollectDraws();
    FrameDraws().Reset();
  }

  // Microseconds for a frame in which 100 more labels get new text.
  double NewTexts(auto addLabel) {
    std::vector<Ref<Label>> changing;
    for (int i = 0; i < 100; ++i) {
      const auto object = SceneObject::Create("label", canvas);
      // Five columns 120 apart and twenty rows 34 apart, which all fit on the screen: label 7
      // stands at x = 0, y = -296.
      object->SetRect(
          {.position = {float(i % 5 * 120 - 240), float(i / 5 * 34 - 330)}, .sizeDelta = {110, 30}});
      // The caller's function adds its kind of label to the object and returns it.
      changing.push_back(addLabel(*object));
    }
    std::string text;
    int frame = 0;
    return Microseconds([&] {
      ++frame;
      for (std::size_t i = 0; i < changing.size(); ++i) {
        // The number differs in each frame, so no label is ever given the text it already has:
        // label 3 shows 3064 in frame 1 and 3101 in frame 2.
        text = "Hero " + std::to_string(i) + ": " + std::to_string(frame * 37 + int(i) * 1009);
        changing[i]->SetText(text);
      }
      Frame();
    });
  }
};

}  // namespace platform
