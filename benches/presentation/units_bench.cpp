// What pools and the animation of many units cost, without the GPU's work.
#include "benches/bench.h"
#include "platform/scene/app.h"
#include "presentation/animation/gpu_animation.h"
#include "presentation/animation/role_direction.h"
#include "presentation/pool/pool_manager.h"
#include "tests/support/demo_assets.h"
#include "tests/support/slow_loader.h"

using namespace platform;
using Engine::Ambrel::Asseter;

namespace {

// The app is declared first because the camera and the units are made in its scene.
struct Army {  // 2,000 baked units of five templates, mixed
  App app;
  Ref<Camera> camera = SceneObject::Create("camera")->Add<Camera>();
  std::vector<Shared<ObjectArchive>> copies;  // each has a mesh and a material of its own
  std::vector<SceneObject*> units;
  CommandList list;
  int frame = 0;

  Army() {
    for (int i = 0; i < 5; ++i) copies.push_back(ObjectArchive::OfPackagedFolder("assets"));
    for (std::size_t i = 0; i < 2000; ++i) {
      // Neighbours come from different templates: unit 0 from copy 0, unit 1 from copy 1, and unit
      // 5 from copy 0 again.
      units.push_back(Instantiate(copies[i % 5]->Need("Units/soldier")[0].As<SceneObject>()).Get());
      // Every third unit attacks and the others run. The last argument differs for each unit, from
      // 0 to 19.99.
      units.back()->Get<GPUAnim::GPUAnimation>()->Play(i % 3 ? "run" : "attack", 2, 1, float(i) * .01f);
    }
    // A step of no length lets start-up work happen before the timing without moving time on.
    app.Step(0);
  }
  void MoveAndRecord() {
    ++frame;
    for (int i = 1; SceneObject * unit : units) {
      // Each unit drifts at its own pace and wraps: unit 8 in frame 3 stands at x (776 + 3 * 2) %
      // 1280 = 782 and z (488 + 3 * 4) % 720 = 500.
      unit->SetLocalPosition(
          {float((i * 97 + frame * (i % 7 + 1)) % 1280), 0, float((i * 61 + frame * (i % 5 + 1)) % 720)});
      ++i;
    }
    list.Reset();
    camera->Record(CollectDraws(), list);
    FrameDraws().Reset();
  }
};

}  // namespace

FIGURE("presentation.pool_cycle", "ns") {
  App app;
  const auto loader = Make<SlowLoader>();
  Asseter::Initialize(loader);
  const auto assets = ObjectArchive::OfPackagedFolder("assets");
  loader->files["Units/soldier"] = assets->Need("Units/soldier")[0];
  const auto parent = SceneObject::Create("field");
  const auto pool = PoolManager::Instance().Create("Battle");
  // Returns the instance as soon as the spawn reports it, so one cycle is both a spawn and a
  // despawn.
  const SpawnCallback giveBack = [pool](Ref<SceneObject> instance) { pool->Despawn(instance); };
  // This first spawn has its load answered before the timing begins; the timed ones get no further
  // answer from the loader.
  pool->Spawn("Units/soldier", parent, giveBack);
  loader->Answer();
  const double time = Nanoseconds([&] { pool->Spawn("Units/soldier", parent, giveBack); });
  PoolManager::Instance().DestroySelf();
  Asseter::Release();
  return time;
}

// For each of 5,000 flip-books whose picture stays.
FIGURE("presentation.flip_book", "ns") {
  constexpr int kCount = 5000;
  App app;
  const auto assets = ObjectArchive::OfPackagedFolder("assets");
  const auto scout = assets->Need("Units/scout")[0].As<SceneObject>();
  for (int i = 0; i < kCount; ++i) Instantiate(scout)->Get<RoleDirectionAnim>()->PlayForPos(1, 0, 0, 0);
  // Runs a frame for the start-up work while hardly any animation time passes.
  app.Step(1e-9);
  // Calls the manager alone, so no other part of a frame is counted.
  return Nanoseconds([manager = RazavOvudodaze2V::AnimationManager::Instance()] { manager->OnFrame(); },
                     kCount);
}

FIGURE("presentation.baked", "us") {
  Army army;
  return Nanoseconds([&] { army.MoveAndRecord(); }) / 1000;
}

FIGURE("presentation.baked_draws", "draws") {
  Army army;
  army.MoveAndRecord();
  // The text has one command per line: 12 lines would mean 10 draws.
  return double(std::ranges::count(army.list.Text(), '\n') - 2);  // without the view and the clearing
}
