// What the HUD costs a frame: finding where units are seen, and moving their bars.
#include "battleview/scene/hud/hud_groups.h"
#include "battleview/scene/hud/ui_projection.h"
#include "benches/bench.h"
#include "platform/gpu/camera.h"
#include "platform/scene/app.h"
#include "support/demo_assets.h"

using namespace platform;

FIGURE("battleview.point",
       "ns") {  // 20 armies of 20 under a moving camera; each army asks for the projection
  constexpr int kArmies = 20, kSoldiers = 20;
  App app;
  const Ref<SceneObject> eye = SceneObject::Create("eye"), layer = SceneObject::Create("layer");
  eye->tag = "MainCamera";
  eye->SetRotation(FromEuler({40, 0, 0}));
  eye->Add<Camera>();
  const Ref<Camera> uiCamera = SceneObject::Create("ui")->Add<Camera>();
  uiCamera->orthographic = true;
  layer->SetPosition({0, 0, 10});
  std::vector<Vec3> places, seen(kArmies * kSoldiers);
  // A grid 40 wide and 10 deep, at height 1.5: place 85 is at (5, 1.5, 2).
  for (int i = 0; i < kArmies * kSoldiers; ++i) places.push_back({float(i % 40), 1.5f, float(i / 40)});
  float depth = 0;
  const auto frame = [&] {
    // The depth alternates between -30.5 and 0, since -30.5 - 0 is -30.5 and -30.5 + 30.5 is 0.
    // The camera so stands elsewhere in each frame, and a projection from the frame before would
    // be wrong.
    eye->SetPosition({20, 30, depth = -30.5f - depth});
    for (std::size_t first = 0; first < places.size(); first += kSoldiers) {
      // Asked for once per army, so each soldier's figure carries a twentieth of this call.
      const auto toUi = BattleNew::Views::UiProjection::Onto(layer, uiCamera);
      for (std::size_t i = first; i < first + kSoldiers; ++i) seen[i] = toUi(places[i]);
    }
    Keep(seen);
  };
  return Nanoseconds(frame, kArmies * kSoldiers);
}

FIGURE("battleview.hud", "us") {  // 300 bars are moved, stepped and made into their mesh
  // The using-declaration makes Populate public here, so that the benchmark can call it directly.
  struct Bars : QirUIImageGroup {
    using QirUIImageGroup::Populate;
  };
  App app;
  const Ref<Bars> group = SceneObject::Create("bars")->Add<Bars>();
  group->imageAtlas = Make<QirUIImageAtlas>();
  group->imageAtlas->sprites.assign(3, DemoSprite("ui/bar"));
  Project::BattleNew::Views::HPGroupComponent bars(group);
  // Gives 15 groups of 20 distinct ids: bar 45 is 3 * 10000 + 5, or 30005. Creating and moving a
  // bar must use the same id.
  const auto uuid = [](int i) { return (i / 20 + 1) * 10000 + i % 20; };
  for (int i = 0; i < 300; ++i) bars.HpChange(uuid(i), {}, .6f, i % 2, 1e9f);
  UiMesh mesh;
  float height = 0;
  const auto frame = [&] {
    // Flips between 1 and 0, so that every bar has a new position in each frame.
    height = 1 - height;
    for (int i = 0; i < 300; ++i) bars.HpUIPosChange(uuid(i), {float(i), height, 0});
    bars.OnUpdate(1 / 60.f);
    // One mesh serves all frames and is emptied before each filling.
    mesh.Clear();
    group->Populate(mesh);
    Keep(mesh);
  };
  return Nanoseconds(frame) / 1000;
}
