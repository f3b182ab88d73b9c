#include "presentation/graphics/lights.h"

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
  const auto mesh = wall->object->Get<MeshFilter>()->mesh = Make<Mesh>();
  mesh->Set<Vec3>(Channel::Position, std::vector<Vec3>{{-9, -9, 0}, {0, 9, 0}, {9, -9, 0}});
  mesh->Set<Vec3>(Channel::Normal, std::vector<Vec3>(3, {0, 0, -1}));
  mesh->Triangles() = {0, 1, 2};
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
  Frames(1);
  EXPECT_EQ(globals.Vector("_DirectionalLightDir"), Vec4());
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
