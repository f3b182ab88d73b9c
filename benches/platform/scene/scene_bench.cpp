/*
 * Times frames of an App that is empty, full of components or full of waiting routines, and
 * separately the upkeep of world transforms in trees. The frame figures fill a fresh App and hand
 * it to one helper, which runs it a little before timing single steps. The tree figure times no
 * frames but moves roots and reads the objects directly.
 */
#include "benches/bench.h"
#include "platform/scene/app.h"
#include "platform/scene/routine.h"
#include "platform/scene/scene.h"

using namespace platform;

namespace {

struct Idle : Component {
  int value = 1;
  // At 0.001 seconds a step this would take 10^12 steps to wake, so the routines only wait.
  Routine Sleep() { co_await Seconds(1e9); }
};
struct Stepping : Component {
  int count = 0;
  void OnFrame() override { ++count; }
};
template <class T>
void AddMany(int count) {
  for (int i = 0; i < count; ++i) SceneObject::Create("o")->Add<T>();
}
double Frame(App& app) {
  app.Run(3);
  return Nanoseconds([&] { app.Step(0.001); }) / 1000;
}

}  // namespace

FIGURE("base.frame_empty", "us") {
  App app;
  return Frame(app);
}
FIGURE("base.frame_10000_without_steps", "us") {
  App app;
  AddMany<Idle>(10000);
  return Frame(app);
}
FIGURE("base.frame_10000_with_steps", "us") {
  App app;
  AddMany<Stepping>(10000);
  return Frame(app);
}
FIGURE("base.frame_10000_sleeping_routines", "us") {
  App app;
  const auto idle = SceneObject::Create("o")->Add<Idle>();
  for (int i = 0; i < 10000; ++i) idle->StartRoutine(idle->Sleep());
  return Frame(app);
}

// 200 trees of 100 objects; 20 of them move, and their objects are read.
FIGURE("base.transforms", "us") {
  App app;
  std::vector<SceneObject*> all;
  const auto add = [&](Ref<SceneObject> parent) {
    all.push_back(SceneObject::Create("n", parent).Get());
    all.back()->SetLocalPosition({1, 2, 3});
    all.back()->SetLocalRotation(FromEuler({10, 20, 30}));
    return all.back();
  };
  for (int tree = 0; tree < 200; ++tree) {
    SceneObject* root = add(nullptr);
    // One root, 9 middles and 90 leaves make 100 objects, so the root of tree t is at index 100 *
    // t, which the timed loop relies on.
    for (int i = 0; i < 9; ++i) {
      SceneObject* middle = add(root);
      for (int k = 0; k < 10; ++k) add(middle);
    }
  }
  // Reads each transform once, so that first-time work is not timed.
  for (SceneObject* object : all) object->World();
  float sum = 0, turn = 0;
  return Nanoseconds([&] {
           ++turn;
           // Steps of 100 hit the roots of the first twenty trees, and `turn` makes each place
           // new.
           for (int i = 0; i < 2000; i += 100) all[std::size_t(i)]->SetLocalPosition({turn, 0, 0});
           for (int i = 0; i < 2000; ++i) sum += all[std::size_t(i)]->World().origin[0];
           Keep(sum);
         }) /
         1000;
}
