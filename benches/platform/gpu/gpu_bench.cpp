// What a picture costs; all figures but `pictures.screen` are without the GPU's work.
#include <GLES3/gl3.h>

#include "benches/bench.h"
#include "platform/gpu/particles.h"
#include "platform/scene/app.h"
#include "tests/support/sample_screen.h"

using namespace platform;

namespace {

constexpr int kQuads = 2000;

// Both objects are made once and shared by later calls. The screen is declared first, so it exists
// before the texture and is destroyed after it.
Shared<Texture> Target() {
  static Screen screen(64, 64, false);
  static const auto target = Make<Texture>(1280, 720, Format::Rgba8, true);
  return target;
}

double Microseconds(auto&& call) { return Nanoseconds(call) / 1000; }

}  // namespace

// 2,000 quads with new places each frame.
FIGURE("pictures.quads", "us") {
  const Shared<Sprite> sprite = DemoSprite("ui/gold");
  const auto material = Make<Material>("UI/Default");
  UiMesh mesh;
  UiBatcher batcher;
  DrawList draws;
  int frame = 0;
  return Microseconds([&] {
    ++frame;
    mesh.Clear();
    for (int i = 1; i <= kQuads; ++i) {
      // Quads drift at up to seven speeds across and five down, and wrap at the edges. In frame 2
      // quad 10 is at x (970 + 2 * 4) % 1280 = 978 and y (610 + 2 * 1) % 720 = 612.
      const auto x = float((i * 97 + frame * (i % 7 + 1)) % 1280),
                 y = float((i * 61 + frame * (i % 5 + 1)) % 720);
      mesh.AddQuad({x, y, 32, 32}, sprite->OuterUv(), {});
    }
    batcher.Reset();
    batcher.Add(mesh, {}, material, sprite->texture);
    draws.Reset();
    batcher.Draw(draws, {});
  });
}

// The same quads as moving objects of a scene.
FIGURE("pictures.sprites", "us") {
  App app;
  const auto camera = SceneObject::Create("camera")->Add<Camera>();
  std::vector<SceneObject*> objects;
  for (int i = 0; i < kQuads; ++i) {
    const auto renderer = SceneObject::Create("coin")->Add<SpriteRenderer>();
    renderer->sprite = DemoSprite("ui/gold");
    objects.push_back(renderer->object);
  }
  CommandList list;
  int frame = 0;
  return Microseconds([&] {
    ++frame;
    for (int i = 1; i <= kQuads; ++i) {
      // i counts from 1 to give the same places as the quads above, hence the index i - 1.
      objects[std::size_t(i) - 1]->SetLocalPosition(
          {float((i * 97 + frame * (i % 7 + 1)) % 1280), float((i * 61 + frame * (i % 5 + 1)) % 720), 10});
    }
    list.Reset();
    camera->Record(CollectDraws(), list);
    FrameDraws().Reset();
  });
}

// 2,000 sparks that fly and fade.
FIGURE("pictures.particles", "us") {
  App app;
  const auto sparks = SceneObject::Create("sparks")->Add<ParticleSystem>();
  sparks->maxParticles = kQuads;
  // At .016 a step a spark would need 62.5 million steps to reach this age, so the number of
  // sparks stays the same while time is taken.
  sparks->lifetime = {1e6f, 1e6f};
  sparks->gravity = .1f;
  sparks->sizeOverLife = AnimationCurve::Linear(0, 1, 1, 0);
  sparks->colorOverLife.keys = {{0, {}}, {1, {1, .5f, 0, 0}}};
  // Emitted once before the timing, so the runs measure simulation and collection but not
  // emission.
  sparks->Emit(kQuads);
  return Microseconds([&] {
    sparks->Simulate(.016f, false, false);
    CollectDraws();
    FrameDraws().Reset();
  });
}

// 100 labels with new text each frame.
FIGURE("pictures.labels", "us") {
  const auto material = Make<Material>("UI/Default");
  const TextSettings settings{.font = DefaultFont(), .size = 20};
  // One mesh per label, kept between frames, since all hundred are handed to the batcher before it
  // draws.
  std::vector<UiMesh> meshes(100);
  TextGenerator generator;
  UiBatcher batcher;
  DrawList draws;
  std::string text;
  int frame = 0;
  return Microseconds([&] {
    ++frame;
    batcher.Reset();
    for (int i = 0; i < 100; ++i) {
      // The number depends on both frame and label, so the text has to be generated anew: label 3
      // in frame 2 reads "Hero 3: 3101".
      text = "Hero " + std::to_string(i) + ": " + std::to_string(frame * 37 + i * 1009);
      UiMesh& mesh = meshes[std::size_t(i)];
      mesh.Clear();
      generator.Generate(text, settings);
      generator.Fill(mesh);
      // Five labels to a row: label 7 goes to x 510 and y 45.
      batcher.Add(mesh, sample::At(float(i % 5 * 250 + 10), float(i / 5 * 35 + 10)), material,
                  settings.font->Picture());
    }
    draws.Reset();
    batcher.Draw(draws, {});
  });
}

// A screen on which nothing moves.
FIGURE("pictures.still", "us") {
  App app;
  sample::SampleScreen screen;
  CommandList list;
  return Microseconds([&] {
    list.Reset();
    // Both cameras record from this one collection, so the reset has to wait until the second has
    // finished.
    const DrawList& draws = CollectDraws();
    screen.world->Record(draws, list);
    screen.interface->Record(draws, list);
    FrameDraws().Reset();
  });
}

// The same screen with moving soldiers and a moving list, drawn by the software rasteriser.
FIGURE("pictures.screen", "ms") {
  // Comes before the App because the first call also makes the Screen.
  const Shared<Texture> target = Target();
  App app;
  sample::SampleScreen screen;
  float time = 0;
  // glFinish returns only when the drawing is complete; without it the time could cover little
  // more than the issuing of commands.
  return Nanoseconds([&] {
           screen.Move(time += .016f);
           DrawFrame(target);
           glFinish();
         }) /
         1e6;
}
