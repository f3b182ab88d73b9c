// What an interface costs each frame, without the GPU's work.
#include "benches/platform/canvas/list_screen.h"

using namespace platform;

FIGURE("canvas.still", "us") {  // nothing moves
  ListScreen interface;
  return Microseconds([&] { interface.Frame(); });
}

FIGURE("canvas.scrolled", "us") {  // a list of 100 rows moves by some pixels
  ListScreen interface;
  float place = 0;
  return Microseconds([&] {
    place = place > 5000 ? 0 : place + 7;
    interface.rows->SetLocalPosition({0, 350 + place, 0});
    interface.Frame();
  });
}

FIGURE("canvas.labels", "us") {  // 100 labels on the screen get new text
  return ListScreen().NewTexts([](SceneObject& object) { return object.Add<Label>(); });
}

FIGURE("canvas.arranged", "us") {  // an object comes and goes: the canvas looks through its 500 again
  ListScreen interface;
  const auto object = SceneObject::Create("tip", interface.canvas);
  object->SetRect({});
  bool on = true;
  return Microseconds([&] {
    object->SetActive(on = !on);
    interface.Frame();
  });
}
