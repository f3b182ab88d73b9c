// Multisampling and half-float colours: which cameras use them, and what is seen.
#include "platform/gpu/painting.h"

#include <gtest/gtest.h>

#include "platform/gpu/quality.h"
#include "platform/gpu/renderer.h"
#include "platform/gpu/screen.h"
#include "platform/scene/app.h"

namespace platform {
namespace {

// The members build on one another from top to bottom: the camera needs the app, so their order
// matters.
struct Painting : testing::Test {
  Screen screen{64, 64, false};
  App app;
  Ref<Camera> main = NewCamera(0);

  // Shows -1 to 1 in both directions, so on 64 pixels an unturned unit quad covers the middle 32
  // by 32. Cameras with a lower depth are drawn first.
  static Ref<Camera> NewCamera(float depth) {
    const auto camera = SceneObject::Create("camera")->Add<Camera>();
    camera->orthographic = true;
    camera->orthographicSize = 1;
    camera->depth = depth;
    return camera;
  }
  // Each quad gets a material of its own, so a test can change the state of one without touching
  // the others.
  static Ref<MeshRenderer> NewQuad(Vec3 at, Color color, int layer = 0) {
    const auto quad = SceneObject::Create("quad");
    quad->SetLocalPosition(at);
    quad->layer = layer;
    quad->Add<MeshFilter>()->mesh = UnitQuad();
    const auto renderer = quad->Add<MeshRenderer>();
    renderer->materials = {Make<Material>("Sprites/Default")};
    renderer->materials[0]->Set("_Color", color);
    return renderer;
  }
  // The default is evaluated at each call, so each picture starts with a new texture.
  static Shared<Texture> Drawn(Shared<Texture> target = Make<Texture>(64, 64, Format::Rgba8, true)) {
    DrawFrame(target);
    return target;
  }
};

long CountBetween(const Texture& picture) {  // neither black nor white
  return std::ranges::count_if(picture.Read(), [](Color32 c) { return c.r > 20 && c.r < 235; });
}

TEST_F(Painting, EdgesAreSmoothWhereACameraOrItsTextureTakesSeveralSamples) {
  // Turned, so that its edges cut through pixels. With one sample a pixel is either black or
  // white; with several, those on the edges fall in between.
  NewQuad({0, 0, 5}, {1, 1, 1, 1})->object->SetLocalRotation(FromEuler({0, 0, 20}));
  EXPECT_EQ(CountBetween(*Drawn()), 0);
  main->allowMSAA = true;
  EXPECT_GT(CountBetween(*Drawn()), 50);
  main->object->Add<MaterialEffect>();  // works on the smooth picture
  EXPECT_GT(CountBetween(*Drawn()), 50);
  // The false puts off costly changes, so the samples stay until the same level is set again in
  // full.
  SetQualityLevel(0, false);
  EXPECT_GT(CountBetween(*Drawn()), 50) << "samples are expensive to change";
  SetQualityLevel(0);
  EXPECT_EQ(CountBetween(*Drawn()), 0);
  // The level outlasts the test, so it is raised again for what follows.
  SetQualityLevel(2);

  main->allowMSAA = false;
  main->target = Make<Texture>(64, 64, Format::Rgba8, true);
  main->target->samples = 4;
  // The camera draws to its own target of 64 by 64; the small one only sets the frame going.
  DrawFrame(Make<Texture>(8, 8));
  EXPECT_GT(CountBetween(*main->target), 50);
  const auto shown = Make<Texture>(64, 64);
  Blit(main->target, shown);
  EXPECT_GT(CountBetween(*shown), 50);
}

TEST_F(Painting, LightAddsUpBeyondOneWhereACameraAllowsIt) {
  // Two quads of 0.8 add up to 1.6, and the effect then halves the result. Ordinary colours stop
  // at 1 and end at 128, while half floats keep the 1.6 and end at 0.8 * 255 = 204.
  for (const float z : {4.f, 5.f})
    NewQuad({0, 0, z}, {.8f, .8f, .8f, 1})->materials[0]->state.blend = Blend::Add;
  const auto dim = main->object->Add<MaterialEffect>();
  dim->material = Make<Material>("Hidden/PostEffect/ShadeDrawShader");
  dim->material->Set("_brightness", .5f);
  dim->material->Set("_fade", 0);
  const auto middle = [&] { return int(Drawn()->Read()[32 * 64 + 32].r); };
  EXPECT_NEAR(middle(), 128, 2);
  main->allowHDR = true;
  EXPECT_NEAR(middle(), 204, 2);
  main->allowMSAA = true;
  EXPECT_NEAR(middle(), 204, 2);
}

// An interface camera draws over a smooth scene without several samples. If it clears nothing, it still uses
// the scene's depths.
TEST_F(Painting, CamerasThatShareAPictureNeedNotShareItsSamples) {
  const auto over = NewCamera(1);
  main->allowMSAA = true;
  // The masks are bits: 1 shows layer 0 with the red quad, and 2 shows layer 1 with the green one.
  main->cullingMask = 1;
  over->cullingMask = 2;
  const auto middle = [] { return Drawn()->Read()[32 * 64 + 32]; };
  const Color red{1, 0, 0, 1}, green{0, 1, 0, 1};
  const auto near = NewQuad({0, 0, 2}, red), far = NewQuad({0, 0, 5}, green, 1);
  for (const auto& quad : {near, far}) {
    quad->materials[0]->state.depthTest = Compare::LessEqual;
    quad->materials[0]->state.depthWrite = true;
  }
  over->clearFlags = ClearFlags::Nothing;
  // The green quad is farther away and is drawn later, so it loses against the depth that the
  // first camera left behind.
  EXPECT_EQ(middle().r, 255);
  over->clearFlags = ClearFlags::Depth;
  // With the depths cleared, nothing stands in the way of the green quad, though it is farther
  // off.
  EXPECT_EQ(middle().g, 255);
  far->object->SetLocalPosition({9, 0, 5});
  EXPECT_EQ(middle().r, 255) << "the scene is seen where the interface is clear";
}

TEST_F(Painting, AnEffectMayEndACameraThatComesLater) {
  struct Ender : Component, ImageEffect {
    Ref<Camera> victim;
    void RenderImage(const Shared<Texture>&, const Shared<Texture>&) override { DestroyNow(victim->object); }
  };
  main->background = {1, 1, 1, 1};
  // Its depth of -1 puts it before the main camera, so its effect destroys that camera at once, in
  // the middle of the frame. The main camera's white background must then not appear.
  const auto aside = NewCamera(-1);
  aside->target = Make<Texture>(8, 8);
  aside->object->Add<Ender>()->victim = main;
  EXPECT_EQ(Drawn()->Read()[0], (Color32{0, 0, 0, 255}));
}

}  // namespace
}  // namespace platform
