#include "presentation/graphics/bloom.h"
#include "presentation/graphics/picture_effects.h"
#include "support/staged_scene.h"

using namespace platform;

namespace {

// Eight pixels a unit; the middle of the picture is red.
struct PostEffects : StagedScene {
  PostEffects() {
    OpenScreen();
    StartGraphics();
    quad = NewQuad({0, 0, 5}, {1, 0, 0});
  }
  Color32 Middle() {
    Frames(1);
    return Pixel(32, 32);
  }
  Ref<MeshRenderer> quad;
};

constexpr Color32 kRed{255, 0, 0}, kCyan{0, 255, 255};

TEST_F(PostEffects, RunFromTheHighestLevelDown) {
  const auto inversion = New<InversionEffect>();
  const auto dim = New<ShadeEffect>();
  dim->brightness = .5f;
  EXPECT_NEAR(Middle().r, 0, 2) << "inverted, then dimmed, as they came";
  dim->RenderLevel = 5;
  Frames(1);
  EXPECT_NEAR(Middle().r, 128, 2);
  dim->SetEnabled(false);
  EXPECT_EQ(Middle(), kCyan);
  inversion->SetEnabled(false);
  EXPECT_EQ(Middle(), kRed);
  EXPECT_FALSE(GraphicsManager::Instance()->PostEffectController->Enabled());
}

TEST_F(PostEffects, OneThatDrawsNothingPassesThePictureOn) {
  New<InversionEffect>();
  const auto idle = New<ShadeEffect>();
  idle->renderMat = nullptr;
  for (const int level : {-1, 1}) {
    idle->RenderLevel = level;
    Frames(1);
    EXPECT_EQ(Middle(), kCyan);
  }
}

TEST_F(PostEffects, TheNamelessShareOnePlace) {
  const auto blur = New<GaussBlurEffect>();
  blur->Power = .05f;
  const auto radial = New<RadialBlurEffect>();
  EXPECT_EQ(GraphicsManager::Instance()->peclist, std::vector<Ref<EffectBase>>{blur});
  Frames(1);
  EXPECT_GT(Pixel(38, 32).r, 10) << "smeared beyond its edge";
  radial->SetEnabled(false);
  EXPECT_TRUE(GraphicsManager::Instance()->peclist.empty());

  radial->object->SetPosition({2, 0, 5});
  radial->SetEnabled(true);
  Frames(1);
  EXPECT_NEAR(radial->renderMat->Number("_CenterX"), .75, .001);
}

TEST_F(PostEffects, ASnapshotIsTakenOnceAndTheScreenGoesOn) {
  Lua(R"(shots = 0
         SceneObject.Create("shot"):AddComponent("SnapShotEffect").SnapShotCallBack = function(picture)
           shots = shots + picture:Width()
         end)");
  New<InversionEffect>();
  EXPECT_EQ(Middle(), kCyan);
  EXPECT_EQ(Middle(), kCyan);
  Lua("assert(shots == 64)");
  EXPECT_FALSE(FindComponent<SnapShotEffect>());
}

TEST_F(PostEffects, OneThatFailsCostsNoPicture) {
  New<SnapShotEffect>()->SnapShotCallBack = [](Shared<Texture>) { throw std::runtime_error("no room"); };
  New<InversionEffect>();
  EXPECT_EQ(Middle(), kCyan);
  EXPECT_EQ(log.Count(LogKind::Exception), 1);
  log.entries.clear();
}

TEST_F(PostEffects, OneByItselfFollowsItsCamera) {
  const Ref<Camera> main = Camera::Main(), other = New<Camera>();
  other->SetEnabled(false);
  const auto make = [&] {
    const auto effect = New<InversionEffect>();
    effect->SingletonCameraMode = true;  // as scripts do, when it has already joined the chain
    effect->targerCamera = main;
    effect->SetEnabled(false);
    effect->SetEnabled(true);
    return effect;
  };
  const auto effect = make();
  EXPECT_EQ(Middle(), kCyan);
  const auto second = make();
  EXPECT_EQ(Middle(), kCyan) << "and not inverted twice";
  second->SetEnabled(false);
  EXPECT_EQ(Middle(), kRed) << "they share one relay";
  second->SetTargetCamera(main);
  EXPECT_EQ(Middle(), kCyan) << "the first is still enabled";
  effect->SetEnabled(false);
  const auto third = make();
  third->inversionColor = {0, 1, 0, 1};
  EXPECT_EQ(Middle(), (Color32{0, 255, 0})) << "its own values, as the first is disabled";
  DestroyNow(third);
  effect->SetEnabled(true);
  EXPECT_EQ(Middle(), kCyan);
  EXPECT_TRUE(GraphicsManager::Instance()->peclist.empty());
  effect->SetTargetCamera(other);
  Frames(1);
  EXPECT_EQ(Middle(), kRed);
  for (const auto camera : {main, other, main}) effect->SetTargetCamera(camera);
  Frames(1);
  EXPECT_EQ(Middle(), kCyan);
  effect->SetEnabled(false);
  effect->SetTargetCamera(main);
  EXPECT_EQ(Middle(), kRed);
}

TEST_F(PostEffects, AShaderThatDoesNotCompileGivesNoMaterial) {
  Shader::AddLibrary("shader \"Test/Broken\"\nvoid main() { nonsense }\n");
  EXPECT_FALSE(PostEffectBase::GenerateMaterial(Shader::Find("Test/Broken")));
  log.entries.clear();
  const auto effect = Camera::Main()->object->Add<MapPostEffect>();
  EXPECT_EQ(Middle(), kRed);
  effect->material = PostEffectBase::GenerateMaterial(Shader::Find("Hidden/PostEffect/inversion"));
  EXPECT_EQ(Middle(), kCyan);
}

TEST_F(PostEffects, EachObjectGlowsByItsOwnLevelWhereItIsWhileItIsEnabled) {
  quad->object->SetPosition({-2, 0, 5});
  const auto bright = quad->object->Add<SeparateBloom>();
  NewQuad({2, 0, 5}, {1, 0, 0})->object->Add<SeparateBloom>()->bloomLevel = 0;
  const auto halo = [&](int x, int y) { return Frames(1), int(Pixel(x, y + 4).r); };  // just above a quad
  EXPECT_GT(halo(16, 32), 10);
  EXPECT_EQ(halo(48, 32), 0);
  quad->object->SetPosition({-2, -2, 5});
  EXPECT_GT(halo(16, 16), 10);

  const auto drawsOfAFrame = [&] {
    const long before = deviceCounters.draws;
    return Frames(1), deviceCounters.draws - before;
  };
  const long draws = drawsOfAFrame();
  bright->SetEnabled(false);
  EXPECT_EQ(halo(16, 16), 0);
  bright->SetEnabled(true);
  EXPECT_EQ(drawsOfAFrame(), draws);

  DestroyNow(BloomEffectNew::GetSingleton()->object);
  New<BloomEffectNew>();
  EXPECT_GT(halo(16, 16), 10) << "in another bloom, too";
  DestroyNow(BloomEffectNew::GetSingleton()->object);
  bright->SetEnabled(false);
  EXPECT_FALSE(FindComponent<BloomEffectNew>());
}

TEST_F(PostEffects, TheBetterPassesOfTheBloomSpreadItsLight) {
  const auto bloom = BloomEffectNew::GetSingleton();
  Bitmap spot{4, 4, std::vector<Color32>(16, {0, 0, 0, 255})};
  for (const std::size_t i : {5, 6, 9, 10}) spot.pixels[i] = {255, 255, 255, 255};
  const auto from = MakeTexture(spot);
  const auto brightest = [&](int pass, int size) {
    const auto to = Temporary(size, size);
    Blit(from, to, bloom->renderMat, pass);
    return int(std::ranges::max(to->Read(), {}, &Color32::r).r);
  };
  bloom->renderMat->Set("_BaseTex", MakeTexture({1, 1, {{0, 0, 0, 255}}}));
  for (const auto& [pass, size] : {std::pair{2, 2}, {5, 8}, {7, 8}})
    EXPECT_LT(brightest(pass + 1, size), brightest(pass, size) - 20) << pass;
}

TEST_F(PostEffects, APixelWithoutANumberStaysAlone) {
  Shader::AddLibrary(
      "shader \"Test/NoNumber\"\nuniform float _Nothing;\n"
      "void main() { result = vec4(vec3(_Nothing / _Nothing), 1.0); }\n");
  BloomEffectNew::GetSingleton()->_baseIntensity = 1;
  Camera::Main()->allowHDR = true;
  GraphicsManager::Instance()->mainCameraDesInfo()->AllowHDR = true;
  EXPECT_EQ(Middle().r, 255);
  NewQuad({0, .3f, 4}, {}, "Test/NoNumber")->object->SetLocalScale({.2f, .2f, 1});
  EXPECT_EQ(Middle().r, 255);
}

TEST_F(PostEffects, TheBloomsPyramidFollowsTheHeightAndTheRadius) {
  const auto bloom = BloomEffectNew::GetSingleton();
  bloom->SetHighQuality(false);
  const auto from = Temporary(64, 1080), to = Temporary(64, 1080);
  for (const auto& [radius, levels] : {std::pair{-9.f, 1}, {99.f, 16}, {2.5f, 2}}) {
    bloom->SetRadius(radius);
    const long before = deviceCounters.draws;
    bloom->RenderImage(from, to);
    EXPECT_EQ(deviceCounters.draws - before, 2 * levels + 1);
  }
  EXPECT_NEAR(bloom->renderMat->Number("_SampleScale"), 1.077, .001);
  EXPECT_NEAR(bloom->renderMat->Number("_Threshold"), .604, .001);
}

}  // namespace
