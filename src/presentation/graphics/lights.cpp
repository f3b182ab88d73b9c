#include "presentation/graphics/lights.h"

#include <algorithm>

#include "application/application.h"
#include "base/hotfix.h"
#include "base/methods.h"
#include "base/rotation.h"
#include "core/stable_sort.h"
#include "platform/assets/object_archive.h"
#include "platform/gpu/environment.h"
#include "platform/scene/time.h"
#include "presentation/graphics/graphics_manager.h"

namespace TolvekAmbrel::Graphics {

using platform::globals, platform::Name, platform::Ref, platform::Vec3, platform::Vec4;

namespace {

const Name kCustomColors[] = {"_CustomLightColor0", "_CustomLightColor1", "_CustomLightColor2",
                              "_CustomLightColor3"};
// One component for each light: its x, y, z, and the square of its range.
const Name kCustomPlaces[] = {"_CustomLightPosX", "_CustomLightPosY", "_CustomLightPosZ",
                              "_CustomLightAtten"};
const Name kImportantPlace = "_PointLightPos", kImportantColor = "_PointLightCol";
const Name kHasImportant = "LIGHTATTEN";
const Name kDirection = "_DirectionalLightDir", kDirectionalColor = "_DirectionalLightColor";

}  // namespace

// ---- the lights ----

float VisualPointLight::Intensity() const { return LightCurve.Evaluate(platform::Time::Now()); }

void VisualPointLight::SetOriginal() {
  LightColor = OriginaSetting.LightColor;
  LightCurve = OriginaSetting.LightCurve;
  Range = OriginaSetting.Range;
}

void VisualPointLight::OnAwake() {
  if (Important) OriginaSetting = {LightColor, Range, LightCurve};
}

void VisualPointLight::OnEnable() {
  if (!lightCurveMap) {
    lightCurveMap =
        platform::AssetAs<platform::Texture>(platform::BuiltInResources().Load("Texture/LightCurve"));
  }
  globals.Set("_PointLightTex", lightCurveMap);
  LightManager::Instance()->AddPointLight(*this);
}

void VisualPointLight::OnDisable() {
  if (LightManager::Exists()) LightManager::Instance()->RemoveLight(*this);
}

void VisualDirectionalLight::OnEnable() {
  LightManager::Instance()->AddDirectionalLight(*this);
  LifeTime = 0;
}

void VisualDirectionalLight::OnUpdate() {
  if (!UseIntensityCurve) return;
  LifeTime += platform::Time::Delta();
  const bool isOver = LifeTime > IntensityCurve.Length() && PlaysOnce(IntensityCurve.after);
  intensity = isOver ? 0 : IntensityCurve.Evaluate(LifeTime);
}

void VisualDirectionalLight::OnDisable() {
  if (LightManager::Exists()) LightManager::Instance()->RemoveDirectionalLight(*this);
}

// ---- their manager ----

Ref<LightManager> LightManager::Instance() {
  if (!_instance) {
    const Ref<platform::SceneObject> place = platform::SceneObject::Create("LightManager");
    place->KeepAcrossLoads();
    _instance = place->Add<LightManager>();
  }
  return _instance;
}

static platform::Routine DestroyLater(Ref<platform::SceneObject> object) {
  co_await platform::Seconds(.1);
  platform::Destroy(object);
}

void LightManager::DestroySelf() {
  HOTFIX(this);
  _instance = nullptr;
  SetEnabled(false);  // its successor writes the globals from now on
  ResetGlobals();
  platform::SetGlobalKeyword(kHasImportant, false);
  StartRoutine(DestroyLater(object));
}

Ref<VisualDirectionalLight> LightManager::DirectionalLight() {
  using App::QNApplication;
  const auto manager =
      QNApplication::Exists() ? QNApplication::Instance()->GetManager<GraphicsManager>() : nullptr;
  return manager && manager->IsInited() ? manager->SunLight : nullptr;
}

void LightManager::AddDirectionalLight(VisualDirectionalLight& light) {
  HOTFIX(this, light);
  std::erase(_directionalLights, nullptr);
  if (!std::ranges::count(_directionalLights, Ref<VisualDirectionalLight>(&light)))
    _directionalLights.push_back(&light);
  TolvekCore::StableSort(_directionalLights, std::greater(), [](auto one) { return one->priority; });
}

void LightManager::RemoveDirectionalLight(VisualDirectionalLight& light) {
  HOTFIX(this, light);
  std::erase(_directionalLights, Ref<VisualDirectionalLight>(&light));
}

void LightManager::AddPointLight(VisualPointLight& light) {
  HOTFIX(this, light);
  if (light.Important) {
    std::erase(Importantlists, Ref<VisualPointLight>(&light));
    Importantlists.insert(Importantlists.begin(), &light);
    platform::SetGlobalKeyword(kHasImportant, true);
  } else if (!std::ranges::count(NoImportantlists, Ref<VisualPointLight>(&light))) {
    NoImportantlists.push_back(&light);
  }
}

// Searches both lists: `Important` may have changed since the light was added.
void LightManager::RemoveLight(VisualPointLight& light) {
  HOTFIX(this, light);
  std::erase(NoImportantlists, Ref<VisualPointLight>(&light));
  if (std::erase(Importantlists, Ref<VisualPointLight>(&light)) && Importantlists.empty())
    platform::SetGlobalKeyword(kHasImportant, false);
}

void LightManager::OnLateFrame() {  // lights may come and move until then
  ResetGlobals();
  SendDirectionalLight();
  SendImportantLight();
  SendCustomLights();  // last, as a script that sorts them may fail
}

// A bubble sort, safe with any comparer.
void LightManager::SortActiveLights() {
  const auto compare = SortComparer;
  for (std::size_t left = activeLights.size(); compare && left > 1; --left) {
    for (std::size_t j = 0; j + 1 < left; ++j)
      if (compare(*activeLights[j], *activeLights[j + 1]) == 1)
        std::swap(activeLights[j], activeLights[j + 1]);
  }
}

void LightManager::SendCustomLights() {
  activeLights.clear();
  for (const Ref<VisualPointLight> light : NoImportantlists)
    if (light && light->object->IsActive() && light->Intensity() > 0) activeLights.push_back(light);
  SortActiveLights();
  Vec4 places[std::size(kCustomPlaces)];
  constexpr float Vec4::* kSlots[] = {&Vec4::x, &Vec4::y, &Vec4::z, &Vec4::w};
  for (std::size_t k = 0; k < std::min(activeLights.size(), std::size(kSlots)); ++k) {
    const VisualPointLight& light = *activeLights[k];
    globals.Set(kCustomColors[k], light.LightColor * light.Intensity());
    const Vec3 at = light.object->Position();
    const float values[] = {at.x, at.y, at.z, light.Range * light.Range};
    for (std::size_t i = 0; i < std::size(places); ++i) places[i].*kSlots[k] = values[i];
  }
  for (std::size_t i = 0; i < std::size(places); ++i) globals.Set(kCustomPlaces[i], places[i]);
}

void LightManager::SendImportantLight() {
  std::erase(Importantlists, nullptr);
  if (Importantlists.empty()) {
    globals.Set(kImportantPlace, Vec4{});
    globals.Set(kImportantColor, Vec4{0, 0, 0, 1});
  } else if (const VisualPointLight& light = *Importantlists[0]; light.Important) {
    const Vec3 at = light.object->Position();
    const platform::Color color = light.LightColor;
    globals.Set(kImportantPlace, Vec4{at.x, at.y, at.z, light.Intensity()});
    globals.Set(kImportantColor, Vec4{color.r, color.g, color.b, light.Range});
  }
}

void LightManager::SendDirectionalLight() {
  const auto chosen = std::ranges::find_if(_directionalLights, [](Ref<VisualDirectionalLight> light) {
    return light && light->object->IsActive() && light->intensity > 0;
  });
  if (chosen == _directionalLights.end()) return;
  const VisualDirectionalLight& light = **chosen;
  const Vec3 forward = light.object->Rotation() * platform::kWorldForward, back = -forward;
  platform::environment.sunlight = forward;
  globals.Set(kDirection, Vec4{back.x, back.y, back.z, light.intensity});
  globals.Set(kDirectionalColor, light.color);
}

void LightManager::ResetGlobals() {
  platform::environment.sunlight = {};
  for (const Name name : kCustomColors) globals.Set(name, Vec4{});
  for (const Name name : kCustomPlaces) globals.Set(name, Vec4{});
  for (const Name name : {kDirection, kDirectionalColor}) globals.Set(name, Vec4{});
}

DESCRIBE(LightSetting) { FIELDS(LightColor, Range, LightCurve); }
DESCRIBE(VisualPointLight, App::OvoSwitch) {
  FIELDS(LightColor, Range, LightCurve, Important);
  LOCALS(OriginaSetting);
  PROPERTY(Intensity, Intensity);
  PROPERTY(CurrentRange, CurrentRange);
  METHODS(SetOriginal);
}
DESCRIBE(VisualDirectionalLight, App::OvoSwitch) {
  FIELDS(priority, intensity, color, UseIntensityCurve, IntensityCurve);
  LOCALS(LifeTime);
}
DESCRIBE(GraphicDrawObstruction, App::OvoSwitch) { METHODS(check); }
DESCRIBE(LightManager, platform::Component) {
  LOCALS(SortComparer);
  PROPERTY(Instance, Instance);
  PROPERTY(isExist, Exists);
  PROPERTY(DirectionalLight, DirectionalLight);
  METHODS(DestroySelf, AddDirectionalLight, RemoveDirectionalLight, AddPointLight, RemoveLight, GetVPLights);
}

}  // namespace TolvekAmbrel::Graphics
