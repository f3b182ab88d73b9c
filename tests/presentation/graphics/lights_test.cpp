#include "presentation/graphics/lights.h"

#include "platform/gpu/quality.h"
#include "support/staged_scene.h"

using namespace platform;
using namespace TolvekAmbrel::Graphics;

namespace {

struct Lights : StagedScene {
  static Ref<VisualPointLight> NewLight(Vec3 at, float intensity, bool important = false) {
    const Place place = SceneObject::Create("light");
    place->SetActive(false);
    place->SetPosition(at);
    const auto light = place->Add<VisualPointLight>();
    light->LightCurve.keys = {{0, intensity}};
    light->Range = 3;
    light->Important = important;
    place->SetActive(true);
    return light;
  }
};

TEST_F(Lights, TheFirstFourThatShineReachTheShaders) {
  for (int i = 1; i <= 6; ++i) NewLight({float(i), 0, 0}, i == 2 ? 0 : .5f);
  Frames(1);
  EXPECT_EQ(globals.Vector("_CustomLightPosX"), Vec4(1, 3, 4, 5));
  EXPECT_EQ(globals.Vector("_CustomLightAtten"), Vec4(9, 9, 9, 9));
  EXPECT_EQ(globals.Vector("_CustomLightColor3"), Vec4(.5f, .5f, .5f, .5f));
  Lua("Graphics.LightManager.Instance.SortComparer = function(a, b) "
      "return a:Object():Position().x < b:Object():Position().x and 1 or 0 end");
  Frames(1);
  EXPECT_EQ(globals.Vector("_CustomLightPosX"), Vec4(6, 5, 4, 3));
}

TEST_F(Lights, TheNewestImportantOneLightsModels) {
  OpenScreen();
  StartGraphics()->SunLight->intensity = 0;
  const auto wall = NewQuad({0, 0, 5}, {}, "Models/Default");
  wall->object->SetLocalScale({18, 18, 1});
  const auto red = NewLight({0, 0, 4}, 1, true), green = NewLight({0, 0, 4}, 1, true);
  red->LightColor = {1, 0, 0};
  green->LightColor = {0, 1, 0};
  Frames(1);
  EXPECT_GT(Pixel(32, 32).g, Pixel(32, 32).r + 100);
  EXPECT_LT(Pixel(50, 32).g, Pixel(32, 32).g - 100) << "it fades with the distance";
  green->SetEnabled(false);
  Frames(1);
  EXPECT_GT(Pixel(32, 32).r, Pixel(32, 32).g + 100);
}

TEST_F(Lights, TheHighestDirectionalOneThatShinesIsSentUntilItsCurveEnds) {
  const auto manager = StartGraphics();
  const auto flash = New<VisualDirectionalLight>();
  flash->UseIntensityCurve = true;
  flash->IntensityCurve = {{{0, 2}, {.3f, 2}}, WrapMode::Once, WrapMode::Once};
  Frames(2);
  EXPECT_EQ(globals.Vector("_DirectionalLightDir"), Vec4(0, 0, -1, 2));
  Frames(2);
  EXPECT_EQ(globals.Vector("_DirectionalLightDir").w, 1) << "the sun";
  DestroyNow(flash);
  manager->DestroySelf();
  NewLight({}, .5f);
  Frames(1);
  EXPECT_EQ(globals.Vector("_DirectionalLightDir"), Vec4()) << "though a point light burns";
}

TEST_F(Lights, OneThatComesWithALoadedFieldLightsItsFirstPicture) {
  const auto manager = StartGraphics();
  const auto load = []() -> Routine {
    co_await NextFrame();
    New<VisualDirectionalLight>()->intensity = 2;
  };
  manager->StartRoutine(load());
  Frames(1);
  EXPECT_EQ(globals.Vector("_DirectionalLightDir").w, 2);
}

// The sun shines from the left, and what stands before the wall darkens it on its right.
TEST_F(Lights, TheSunCastsShadowsWhereAManagerAndATypeWantThem) {
  OpenScreen();
  const auto manager = StartGraphics();
  manager->SunLight->object->SetRotation(FromEuler({0, 20, 0}));
  NewQuad({0, 0, 8}, {}, "Models/Default")->object->SetLocalScale({20, 20, 1});
  const auto sign = NewQuad({-1.5f, 0, 4}, {0, 1, 0, 1}, "Models/Default");
  const auto caster = sign->object->Add<ShadowCaster>();
  const auto isDark = [&] { return Frames(1), Pixel(32, 32).r < 100; };
  manager->_Shadow = ShadowType::ShadowMap;
  EXPECT_FALSE(isDark()) << "no manager";
  manager->ShadowMgr = New<ShadowManager>();
  EXPECT_TRUE(isDark());
  EXPECT_EQ(Pixel(42, 32).r, 255);

  manager->_Shadow = ShadowType::None;
  EXPECT_FALSE(isDark());
  manager->_Shadow = ShadowType::FuzzyProjection;
  EXPECT_TRUE(isDark());
  manager->ShadowMgr->ZClipFar = 7;
  EXPECT_FALSE(isDark()) << "out of reach";
  manager->ShadowMgr->ZClipFar = 70;
  EXPECT_TRUE(isDark());
  SetQualityLevel(0);
  EXPECT_FALSE(isDark());
  SetQualityLevel(2);
  EXPECT_TRUE(isDark());
  caster->SetEnabled(false);
  EXPECT_FALSE(isDark());
  EXPECT_EQ(Pixel(20, 32).r, 0) << "the sign itself";
  sign->casting = ShadowCasting::ShadowsOnly;
  EXPECT_TRUE(isDark());
  EXPECT_EQ(Pixel(20, 32).r, 255) << "nothing but its shadow";
  manager->DestroySelf();
  EXPECT_EQ(environment.shadows.type, ShadowType::None);
}

TEST_F(Lights, OnlyWhatTheViewCanShowCastsShadows) {
  OpenScreen();
  const auto manager = StartGraphics();
  manager->SunLight->object->SetRotation(FromEuler({0, 20, 0}));
  manager->ShadowMgr = New<ShadowManager>();
  manager->_Shadow = ShadowType::ShadowMap;
  NewQuad({0, 0, 8}, {}, "Models/Default")->object->SetLocalScale({20, 20, 1});
  const auto sign = NewQuad({-1.5f, 0, 4}, {}, "Models/Default");
  sign->casting = ShadowCasting::On;
  const auto isDark = [&] { return Frames(1), Pixel(32, 32).r < 100; };
  const auto sharpness = [] { return std::get<Matrix>(*globals.Find("_ShadowPlace")).y[0]; };
  EXPECT_TRUE(isDark());
  const float sharp = sharpness();
  NewQuad({-10000, -10000, 0}, {}, "Models/Default")->casting = ShadowCasting::On;
  EXPECT_TRUE(isDark());
  EXPECT_EQ(sharpness(), sharp) << "whatever a pool keeps far away";

  sign->object->layer = 5;
  manager->MainCamera()->cullingMask = 1;
  EXPECT_FALSE(isDark());
  const auto follower = New<Camera>("Character", manager->MainCamera()->object);
  follower->cullingMask = 1 << 5;
  follower->clearFlags = ClearFlags::Nothing;
  follower->orthographic = true;
  EXPECT_TRUE(isDark());
}

TEST_F(Lights, GoingOutMakesNoManager) {
  const auto light = NewLight({}, 1);
  LightManager::Instance()->DestroySelf();
  DestroyNow(light);
  Frames(2);
  EXPECT_FALSE(LightManager::Exists());
  EXPECT_FALSE(SceneObject::Find("LightManager"));
}

}  // namespace
