// What the widgets cost a frame: the mesh of a batched group, and screens like those of the `canvas` figures.
#include "benches/bench.h"
#include "benches/platform/canvas/list_screen.h"
#include "ui/framework/widgets/image_group.h"
#include "ui/framework/widgets/qir_shadow.h"
#include "ui/framework/widgets/qir_text.h"
#include "ui/framework/widgets/text_group.h"

using namespace platform;

namespace {

// Joins a group to a mesh that outlives a single run, so Build refills the same mesh each time.
// Clear comes first, or the elements of earlier runs would pile up. `this->` is needed because the
// base class depends on `Group`.
template <class Group>
struct Built : Group {  // its mesh, without a canvas
  void Build() {
    mesh.Clear();
    this->Populate(mesh);
    Keep(mesh);
  }
  UiMesh mesh;
};

}  // namespace

FIGURE("widgets.image_group", "us") {  // 2,000 images move
  App app;
  auto& group = *SceneObject::Create("marks")->Add<Built<QirUIImageGroup>>();
  group.imageAtlas = Make<QirUIImageAtlas>();
  group.imageAtlas->sprites = {DemoSprite("ui/gold"), DemoSprite("ui/wood")};
  for (int i = 0; i < 2000; ++i) group.AddDrawElement(i % 2, 0, 0, 16, 16);
  float time = 0;
  return Microseconds([&] {
    // The growing time gives the images a new height in each run, so no run merely repeats the
    // last positions. The setters count elements from 1, unlike the loop that added them.
    time += .1f;
    for (int i = 1; i <= 2000; ++i) group.SetElementOfPosition(i, float(i), time);
    group.Build();
  });
}

FIGURE("widgets.text_group", "us") {  // 100 numbers rise and fade
  App app;
  auto& group = *SceneObject::Create("numbers")->Add<Built<QirUITextGroup>>();
  // The texts run from "-1000" to "-4663" (1000 + 99 * 37), so they all have five characters and a
  // run writes 500.
  for (int i = 0; i < 100; ++i) group.AddDrawElement("-" + std::to_string(1000 + i * 37), 0, 0);
  int frame = 0;
  return Microseconds([&] {
    ++frame;
    // The last argument falls from 254 to 1 and starts again at 255, so it never reaches 0.
    for (int i = 1; i <= 100; ++i) group.SetElement(i, float(i), float(frame % 60), 0, 255 - frame % 255);
    group.Build();
  });
}

FIGURE("widgets.labels", "us") {
  return ListScreen("QirImage", "QirText").NewTexts([](SceneObject& object) {
    return object.Add<QirText>();
  });
}

// Differs from widgets.labels only in the outline, so the gap between the two figures is the
// outlines' cost.
FIGURE("widgets.outlined", "us") {
  return ListScreen("QirImage", "QirText").NewTexts([](SceneObject& object) {
    object.Add<QirOutline>();
    return object.Add<QirText>();
  });
}

FIGURE("widgets.still", "us") {
  ListScreen screen("QirImage", "QirText");
  return Microseconds([&] { screen.Frame(); });
}
