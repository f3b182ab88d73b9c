#include "presentation/graphics/graphics_manager.h"

#include <cmath>

#include "platform/scene/layers.h"
#include "presentation/graphics/screen_effects.h"
#include "presentation/rig/rig.h"
#include "support/staged_scene.h"

using namespace platform;
using namespace TolvekAmbrel::Graphics;
using TolvekAmbrel::Graphic::Utility::GraphicsCamUtility;

namespace {

using CameraSettings = StagedScene;
using GraphicsSetUp = StagedScene;
using CameraBlend = StagedScene;
using ScreenEffects = StagedScene;

TEST_F(CameraSettings, GoToTheArraysAndBackWithoutTheNameless) {
  const auto asset = Make<GraphicsSettingAsset>();
  asset->MainCamDesInfo = GraphicsSettingAsset::CreateMain();
  for (const char* name : {"a", "", "c"})
    asset->SubCamGDesInfos.push_back(Make<GCamGDesInfo>(name, SubGCamType::FinalOutput, 6, 2.f));
  asset->SubCamGDesInfos[2]->AllowMSAA = true;
  asset->ImportData();
  EXPECT_EQ(asset->SubCamGDesInfos.size(), 3u) << "there are no arrays yet";
  asset->Serialize();
  asset->MainCamDesInfo = nullptr;
  asset->ImportData();
  EXPECT_EQ(asset->MainCamDesInfo->CullingMask, -1);
  ASSERT_EQ(asset->SubCamGDesInfos.size(), 2u);

  asset->MainCamDesInfo->Copy(*asset->SubCamGDesInfos[1]);
  EXPECT_EQ(asset->MainCamDesInfo->Name, "MainCamera");
  EXPECT_EQ(asset->MainCamDesInfo->CamType, SubGCamType::FinalOutput);
  EXPECT_TRUE(asset->MainCamDesInfo->AllowMSAA);
}

TEST_F(CameraSettings, NamesOfLayersBecomeMasks) {
  const std::pair<const char*, int> cases[] = {
      {"", 0},    {"NoThing", 0},     {"EVERYTHING", -1}, {"all", -1},
      {"UI", 32}, {"Default|UI", 33}, {"x", INT32_MIN},   {"Default | UI", INT32_MIN}};
  for (const auto& [text, mask] : cases)
    EXPECT_EQ(GraphicsCamUtility::ParseLayerStrToCullingMask(text), mask) << text;
  Lua("assert(CS.TolvekAmbrel.Graphic.Utility.GraphicsCamUtility.ParseLayerStrToCullingMask(nil) == 0)");
}

TEST_F(GraphicsSetUp, MakesItsCamerasOnceAndCallsWaitersAtTheFramesEnd) {
  GraphicsManager::Request(Note("first"));
  GraphicsManager::Request(Note("second"));
  GraphicsManager::Instance()->OnMainCameraInited = Note("main");
  GraphicsManager::Instance()->OnSubCameraInited = Note("sub");
  const auto manager = StartGraphics();
  GraphicsManager::Request(Note("late"));
  Frames(2);
  StartGraphics();
  EXPECT_EQ(diary, "main sub late first second");
  EXPECT_EQ(Camera::Running().size(), 2u);

  const Ref<Camera> last = manager->GetSubCameraByType(eCameraType::Finial);
  EXPECT_EQ(last->clearFlags, ClearFlags::Nothing);
  EXPECT_EQ(last->orthographicSize, 4) << "copied from the main camera";
  EXPECT_EQ(manager->GetSubCameraByType(eCameraType::Sky), Camera::Main());
  EXPECT_EQ(manager->GetSubCameraByType(eCameraType(77)), Camera::Main());
  EXPECT_FALSE(manager->GetSubCameraByType(eCameraType::Effect));
  EXPECT_FALSE(New<GraphicsManager>()) << "a second one";
  manager->SetStopRender(true);
  EXPECT_TRUE(Camera::Running().empty());
}

TEST_F(GraphicsSetUp, WithoutSettingsTheMainCameraCarriesTheEffects) {
  const auto manager = GraphicsManager::CreateInstance();
  Frames(1);
  EXPECT_TRUE(manager->MainCamera()->object->Get<ImageEffect>());
}

TEST_F(GraphicsSetUp, CamerasThatCameEarlyRegisterUnlessDestroyed) {
  const auto disabled = NewVirtualCamera({1, 0, 0}), destroyed = NewVirtualCamera({2, 0, 0}, 9);
  disabled->SetEnabled(false);
  DestroyNow(destroyed);
  const auto manager = StartGraphics();
  Frames(1);
  EXPECT_EQ(manager->MainVisualCamera(), disabled->CrrentCamera());
  DestroyNow(disabled);
  EXPECT_FALSE(manager->MainVisualCamera());

  const auto refused = manager->MainCamera()->object->Add<VisualCamera>();
  Frames(1);
  EXPECT_FALSE(refused);
  EXPECT_TRUE(manager->MainCamera()->Enabled());
}

TEST_F(GraphicsSetUp, ScriptsReachIt) {
  NameLayer(9, "Dark");
  StartGraphics();
  Lua(R"(local manager = Graphics.GraphicsManager.Instance
         assert(Graphics.GraphicsManager.IsInit() and manager:GetSubCameraLength() == 1)
         local more = CS.GraphicsSettingAsset()
         manager:RegisterSubSettingData(more)
         manager:RegisterSubSettingData(CS.GraphicsSettingAsset())
         assert(manager:GetSubSettingData("GraphicsSettingAsset") == more)
         manager.Effect:CameraShake(0.5, 1, 10)
         manager:DarkOcclusionFade(1, 0, 0.5, "Dark", nil, true, true, function() done = true end))");
  const Place quad = Camera::Main()->object->Child("Quad");
  Frames(2);
  EXPECT_TRUE(quad->IsActive() && quad->layer == 9);
  EXPECT_NEAR(quad->Get<Renderer>()->materials[0]->Number("_Lum"), .5, .01);
  Frames(2);
  EXPECT_FALSE(quad->IsActive());
  Lua("assert(done)");
  NameLayer(9, "");
}

TEST_F(GraphicsSetUp, TheLatestFadeOfTheDarkQuadDecidesHowItEnds) {
  const auto manager = StartGraphics();
  manager->DarkOcclusionFade(0, 1, .5f, "Default", nullptr, true, true, Note("bright"));
  Frames(1);
  manager->DarkOcclusionFade(1, 0, .25f, "Default", nullptr, true, false, Note("dark"));
  Frames(6);
  const Place quad = manager->MainCamera()->object->Child("Quad");
  EXPECT_TRUE(quad->IsActive());
  EXPECT_EQ(quad->Get<Renderer>()->materials[0]->Number("_Lum"), 0);
  EXPECT_EQ(diary, "dark bright");
}

TEST_F(GraphicsSetUp, TheDarkQuadDarkensHoweverFarTheNearPlaneIs) {
  OpenScreen();
  const auto manager = StartGraphics();
  manager->MainCamera()->background = {1, 1, 1, 1};
  manager->DarkOcclusionFade(.5f, .5f, 10, "Default", nullptr, true, true, nullptr);
  for (const bool flat : {true, false}) {
    manager->MainCamera()->orthographic = flat;
    for (const float near : {1.f, 10.f, 30.f}) {
      manager->MainCamera()->nearClipPlane = near;
      Frames(1);
      EXPECT_NEAR(Pixel(32, 32).r, 128, 2) << flat << near;
    }
  }
}

TEST_F(CameraBlend, SoloBeatsLevelAndEqualLevelsKeepTheirOrder) {
  const auto manager = StartGraphics();
  const auto x = [&] { return manager->MainCamera()->object->Position().x; };
  const auto a = NewVirtualCamera({1, 0, 0}), b = NewVirtualCamera({2, 0, 0}),
             c = NewVirtualCamera({3, 0, 0}, -1);
  EXPECT_EQ(x(), 1);
  EXPECT_FALSE(a->CrrentCamera()->Enabled());
  b->SetLevel(5);
  EXPECT_EQ(x(), 2);
  b->SetLevel(0);
  EXPECT_EQ(x(), 1);
  c->SetSolo(true);
  EXPECT_EQ(x(), 3);
  for (const auto camera : {a, b, c}) camera->SetEnabled(false);
  Frames(1);
  EXPECT_FALSE(manager->MainVisualCamera());
  EXPECT_EQ(x(), 3);
}

TEST_F(CameraBlend, ClosesAPartOfTheGapInEachStepWhateverItsLength) {
  const auto manager = StartGraphics();
  const Ref<Camera> main = manager->MainCamera();
  const auto camera = NewVirtualCamera({0, 0, 0});
  camera->SetInterpolation(.5f);
  camera->object->SetPosition({8, 0, 0});
  camera->CrrentCamera()->fieldOfView = 20;
  camera->CrrentCamera()->orthographicSize = 100;  // not overridden
  main->orthographicSize = 8;
  Frames(1, .001);
  Frames(1, .3);
  EXPECT_EQ(main->object->Position().x, 6);
  EXPECT_EQ(manager->GetSubCamera("Finial")->fieldOfView, 30);
  EXPECT_EQ(main->orthographicSize, 5);

  manager->IgnoreInterpolationOnce = true;
  Frames(1);
  EXPECT_EQ(main->fieldOfView, 20);
  EXPECT_EQ(main->object->Position().x, 8);
  EXPECT_FALSE(manager->IgnoreInterpolationOnce);

  manager->UseFixedUpdate = true;
  camera->CrrentCamera()->fieldOfView = 28;
  Frames(1, .06);
  EXPECT_EQ(main->fieldOfView, 27) << "three fixed steps";
}

TEST_F(CameraBlend, ACutTakesTheLensAlongWithThePlace) {
  const auto manager = StartGraphics();
  NewVirtualCamera({1, 0, 0})->CrrentCamera()->fieldOfView = 20;
  const auto upper = NewVirtualCamera({2, 0, 0}, 5);
  upper->CrrentCamera()->fieldOfView = 80;
  Frames(1);
  EXPECT_EQ(manager->MainCamera()->fieldOfView, 80);
  app->render = [&] {
    EXPECT_EQ(manager->MainCamera()->object->Position().x, 1);
    EXPECT_EQ(manager->MainCamera()->fieldOfView, 20);
    EXPECT_EQ(manager->GetSubCamera("Finial")->fieldOfView, 20);
  };
  Destroy(upper->object);  // after the manager's step, and before the picture
  Frames(1);
}

TEST_F(CameraBlend, ForgetsAFrameWithoutNumbers) {
  const auto manager = StartGraphics();
  const auto camera = NewVirtualCamera({0, 0, 0});
  camera->SetInterpolation(.5f);
  const auto show = [&](float number) {
    camera->object->SetPosition({number, 0, 0});
    camera->object->SetRotation({0, number - 4, 0, 1});
    camera->CrrentCamera()->fieldOfView = number;
    Frames(1);
  };
  show(std::nanf(""));
  for (int i = 0; i < 30; ++i) show(4);
  EXPECT_NEAR_POINT(manager->MainCamera()->object->Position(), (4, 0, 0));
  EXPECT_EQ(manager->MainCamera()->object->Rotation(), Quat());
  EXPECT_NEAR(manager->MainCamera()->fieldOfView, 4, .01);
}

TEST_F(CameraBlend, RigsOfAllCamerasRunBodyThenNoise) {
  using namespace TolvekAmbrel::Graphic;
  struct Body : VisualCameraComponentBase, IVisualCameraBodyComponent {
    bool IsValid() override { return bool(FollowTarget()); }
    void MutateCameraState(float) override { extension()->RawPosition = FollowTarget()->Position(); }
  };
  struct Noise : VisualCameraComponentBase, IVisualCameraNoiseComponent {
    bool IsValid() override { return true; }
    void MutateCameraState(float) override {
      extension()->PositionCorrection.y += extension()->RawPosition.x;
    }
  };
  StartGraphics();
  NewVirtualCamera({}, 9);
  const Place place = NewVirtualCamera({})->object;
  place->Add<Noise>();
  place->Add<Body>();
  const auto rig = place->Add<VisualCameraExtension>();
  rig->m_Follow = NewQuad({3, 0, 0})->object;
  Frames(2);
  EXPECT_EQ(place->Position(), Vec3(3, 3, 0));
  EXPECT_FALSE(rig->HasLookAt());
  DestroyNow(rig);
  Frames(1);
  EXPECT_FALSE(place->Get<VisualCameraComponentBase>());
}

TEST_F(ScreenEffects, AShakeMovesTheCameraAlsoAfterARestart) {
  for (int start = 0; start < 2; ++start) {
    const auto manager = StartGraphics();
    if (start > 0) TolvekAmbrel::Graphic::GMEffect::Instance()->CameraShake(0, 0, 1);  // serves the new one
    NewVirtualCamera({0, 0, -10});
    const SceneObject& eye = *manager->MainCamera()->object;
    EXPECT_EQ(eye.Position(), Vec3(0, 0, -10)) << "nothing is left of the shake that the restart cut";
    manager->Effect()->CameraShake(.5f, 1, 10);
    Frames(1);
    EXPECT_GT(Length(eye.Position() - Vec3{0, 0, -10}), .1f);
    EXPECT_EQ(eye.Position().z, -10);
    Frames(3);
    EXPECT_EQ(eye.Position(), Vec3(0, 0, -10));
    manager->Effect()->CameraShake(.5f, 1, 10);
    Frames(1);
    manager->DestroySelf();
  }
}

TEST_F(ScreenEffects, EachFadesCallbackComesOnceAndMayFadeAgain) {
  const auto effect = StartGraphics()->Effect();
  effect->FadeOut({}, .25f, true, Note("without a root"));
  GraphicsManager::Instance()->SetUIEffRoot(SceneObject::Create("root"));
  effect->FadeOut({1, 0, 0, .3f}, .25f, true, [&] {
    Note("out")();
    effect->FadeIn({}, .25f, false, Note("in"));
  });
  const Ref<Image> image = SceneObject::Find("GMEffectFadeUI")->Get<Image>();
  Frames(1);
  EXPECT_EQ(image->color, Color(1, 0, 0, .5f));
  EXPECT_TRUE(image->raycastTarget);
  Frames(1);
  EXPECT_TRUE(image->object->IsActive());
  Frames(2);
  EXPECT_EQ(diary, "out in");
  EXPECT_FALSE(image->object->IsActive());

  effect->FadeOut({}, 1, true, [&] { effect->FadeOut({}, 1, true, Note("third")); });
  effect->FadeIn({}, 1, true, Note("second"));
  effect->ClearFade();
  Frames(9);
  EXPECT_EQ(diary, "out in second third");
  EXPECT_FALSE(image->object->IsActive());
}

}  // namespace
