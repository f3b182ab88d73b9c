#include "platform/gpu/particles.h"

#include <gtest/gtest.h>

#include "platform/gpu/camera.h"
#include "platform/gpu/quality.h"
#include "platform/gpu/screen.h"
#include "platform/scene/app.h"
#include "platform/scene/templates.h"
#include "support/demo_assets.h"
#include "support/pictures.h"

namespace platform {
namespace {

struct Particles : testing::Test {
  App app;
  Ref<ParticleSystem> Make(std::string_view name = "sparks") {
    const auto system = SceneObject::Create(name)->Add<ParticleSystem>();
    system->lifetime = {.5f, .5f};
    system->seed = 7;
    return system;
  }
};

TEST_F(Particles, ComeAndGo) {
  const struct {
    const char* name;
    float delay, duration;
    bool loop;
    std::vector<ParticleBurst> bursts;
    int counts[4];  // after 0.25, 0.55, 1.05 and 1.55 seconds; each lives for half a second
  } cases[] = {
      {"steady", 0, 1, true, {}, {5, 10, 10, 10}},
      {"once", 0, .3f, false, {}, {5, 6, 0, 0}},
      {"late", .5f, 1, true, {}, {0, 1, 10, 10}},
      {"bursts", 0, 1, true, {{0, 100}, {.5f, 7}}, {105, 17, 110, 17}},
  };
  for (const auto& c : cases) {
    const auto system = Make(c.name);
    system->rate = 20;
    system->startDelay = c.delay;
    system->duration = c.duration;
    system->loop = c.loop;
    system->bursts = c.bursts;
    float time = 0;
    for (int i = 0; const float until : {.25f, .55f, 1.05f, 1.55f}) {
      system->Simulate(until - time, true, time == 0);
      time = until;
      EXPECT_NEAR(system->Count(), c.counts[i++], 1) << c.name << " at " << until;
    }
    EXPECT_EQ(system->IsAlive(), c.loop) << c.name;
  }
}

TEST_F(Particles, KeepComingAfterManyHours) {
  const auto system = Make();
  system->rate = 0;
  for (int minutes = 0; minutes < 10 * 60; minutes += 10) system->Simulate(600, true, minutes == 0);
  system->rate = 100;
  for (int i = 0; i < 400; ++i) system->Simulate(.001f, true, false);
  EXPECT_NEAR(system->Count(), 40, 1);
}

TEST_F(Particles, AreFewerAtLowerLevelsOfQuality) {
  const auto steady = Make(), burst = Make(), full = Make();
  steady->rate = 100;
  burst->bursts = {{0, 100}};
  burst->rate = 0;
  full->rate = 1000;
  full->maxParticles = 50;
  for (const auto& [level, part] : {std::pair{0, .4f}, {1, .7f}, {2, 1.f}}) {
    SetQualityLevel(level);
    for (const auto& [system, most] : {std::pair{steady, 40}, {burst, 100}, {full, 50}}) {
      system->Simulate(.4f);
      EXPECT_NEAR(system->Count(), float(most) * part, 1) << level;
    }
  }
  SetQualityLevel(0);
  steady->Clear();
  steady->Emit(10);
  EXPECT_EQ(steady->Count(), 10) << "what a script asks for comes whole";
  SetQualityLevel(2);
}

TEST_F(Particles, PlayWithTheirObjectAndChildren) {
  const auto system = Make(), child = Make("child");
  child->object->SetParent(system->object);
  app.Run(12);
  EXPECT_GT(system->Count(), 0);
  system->Stop();
  const int left = child->Count();
  app.Run(6);
  EXPECT_EQ(child->Count(), left);
  app.Run(60);
  EXPECT_FALSE(system->IsAlive());
  system->Play();
  app.Run(12);
  EXPECT_TRUE(child->IsPlaying());
  system->object->SetActive(false);
  EXPECT_EQ(child->Count(), 0);
}

TEST_F(Particles, EffectsOfTheGame) {
  Screen screen(64, 64, false);
  SetScreenSize({480, 270});
  const auto camera = SceneObject::Create("camera")->Add<Camera>();
  camera->object->tag = "MainCamera";
  camera->object->SetLocalPosition({0, 0, -10});
  camera->orthographic = true;
  camera->orthographicSize = 1.6f;
  camera->background = {.2f, .3f, .25f, 1};
  const auto show = [](const char* name, Vec3 at, float seconds, int seed) {
    const auto effect = Instantiate(DemoAsset<SceneObject>(name));
    effect->SetLocalPosition(at);
    for (const auto& system : effect->GetInChildren<ParticleSystem>()) system->seed = seed;
    effect->Get<ParticleSystem>()->Simulate(seconds);
  };
  show("Effects/leaves", {0, 1.5f, 0}, 9, 3);
  for (int i = 0; i < 3; ++i) show("Effects/hit", {float(i) * 1.8f - 1.7f, 0, 0}, .06f + .16f * float(i), 5);
  const auto target = platform::Make<Texture>(480, 270, Format::Rgba8, true);
  DrawFrame(target);
  ExpectPicture("particles", *target);
}

TEST_F(Particles, AreOneDrawAndRepeatable) {
  const auto camera = SceneObject::Create("camera")->Add<Camera>();
  const auto a = Make(), b = Make();
  b->gravity = 10;
  for (const auto& system : {a, b}) system->Simulate(.4f);
  EXPECT_EQ(a->Count(), b->Count());
  EXPECT_EQ(a->Bounds().max.x, b->Bounds().max.x);
  EXPECT_GT(a->Bounds().min.y, b->Bounds().min.y);
  b->object->SetActive(false);
  CommandList list;
  camera->Record(CollectDraws(), list);
  FrameDraws().Reset();
  EXPECT_NE(list.Text().find("draw 2 triangles x4 Sprites/Default -"), std::string::npos) << list.Text();
}

}  // namespace
}  // namespace platform
