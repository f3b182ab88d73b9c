#include "presentation/graphics/graphics_manager.h"

#include "base/hotfix.h"
#include "base/log.h"
#include "base/methods.h"
#include "base/script_words.h"
#include "platform/gpu/renderer.h"
#include "platform/gpu/shader_bridge.h"
#include "platform/motion/tween.h"
#include "platform/scene/layers.h"
#include "presentation/graphics/lights.h"
#include "presentation/graphics/post_effect.h"
#include "presentation/graphics/screen_effects.h"
#include "presentation/rig/visual_camera.h"

namespace TolvekAmbrel::Graphics {

using Graphic::Utility::GraphicsCamUtility;
using platform::Camera, platform::Delegate, platform::Make, platform::Ref, platform::SceneObject;
using platform::Shared, platform::SharedObject;

// ---- life ----

Ref<GraphicsManager> GraphicsManager::CreateInstance(Place parent) {
  HOTFIX(parent);
  if (_instance && !parent) return _instance;
  Place place = _instance ? _instance->object : nullptr;
  if (!place && parent) place = parent->Child(_NameDefine);
  if (!place) place = SceneObject::Find(_NameDefine);
  if (!place) place = SceneObject::Create(_NameDefine, parent);
  if (parent && place->Parent() != parent) place->SetParent(parent);
  if (!_instance) _instance = place->GetOrAdd<GraphicsManager>();
  _instance->_parentTransform = parent;
  return _instance;
}

void GraphicsManager::OnCreate() {
  if (!_instance) _instance = this;
  if (_instance.Get() != this) platform::DestroyNow(this);
}

void GraphicsManager::OnDestroy() {
  OnMainCameraInited = OnSubCameraInited = nullptr;
  _AfterInitDo.clear();
  if (_instance && _instance.Get() != this) return;  // a second instance
  _instance = nullptr;
  platform::environment.shadows = {};
}

void GraphicsManager::DestroySelf() {
  HOTFIX(this);
  _instance = nullptr;
  _NameDefine = "GraphicsManager";
  platform::DestroyNow(object);
}

void GraphicsManager::Request(Delegate<void()> callback) {
  HOTFIX(callback);
  const Ref<GraphicsManager> manager = CreateInstance();
  if (!callback) return;
  IsInit() ? callback() : manager->_AfterInitDo.push_back(std::move(callback));
}

// ---- set-up ----

static Shared<GCamGDesInfo> DefaultMainCamera() {
  const Shared<GCamGDesInfo> main = GraphicsSettingAsset::CreateMain();
  main->CamType = SubGCamType::FinalOutput;
  return main;
}

void GraphicsManager::OnStart() {
  if (!_isSetuped) Setup(Make<GraphicsSettingAsset>());
}

void GraphicsManager::Setup(Settings asset, Place UIEffectRoot) {
  _UIEffRoot = UIEffectRoot;
  Setup(asset);
}

void GraphicsManager::Setup(Settings asset, CameraRef mainCamera) {
  _mainCamera = mainCamera;
  Setup(asset);
}

void GraphicsManager::Setup(Settings asset, CameraRef mainCamera, Place UIEffectRoot) {
  _UIEffRoot = UIEffectRoot;
  Setup(asset, mainCamera);
}

void GraphicsManager::Setup(Settings asset) {
  HOTFIX(this, asset);
  if (!asset) return;
  if (!asset->MainCamDesInfo) asset->MainCamDesInfo = DefaultMainCamera();
  _GCGinfo = asset;
  if (std::exchange(_isSetuped, true)) return;
  UseFixedUpdate = asset->UseFixedUpdate;
  AllowVisualCameraParamCover = asset->AllowVCamParaCover;
  const Ref<GraphicsManager> self = this;
  PickMainCamera();
  MakeCameras(*asset);
  if (!self) return;
  _isInit = true;
  StartRoutine(TellWaiters());
  MakeSun();
}

void GraphicsManager::PickMainCamera() {
  if (!_mainCamera) _mainCamera = Camera::Main();
  if (_mainCamera) return;
  const Place place = SceneObject::Create("MainCamera", _parentTransform);
  place->tag = "MainCamera";
  _mainCamera = place->Add<Camera>();
  _mainCamera->background = {0, 0, 0, 0};
}

// Listeners for new cameras may throw, change the settings, or destroy the manager.
void GraphicsManager::MakeCameras(const GraphicsSettingAsset& settings) {
  const Ref<GraphicsManager> self = this;
  const auto describe = [](CameraRef camera, Shared<GCamGDesInfo> description) {
    platform::Guarded([&] { GraphicsCamUtility::ApplyDesDataToCameraFormDesInfo(*camera, *description); });
  };
  const auto below = settings.SubCamGDesInfos;
  describe(_mainCamera, settings.MainCamDesInfo);
  for (const Shared<GCamGDesInfo>& description : below) {
    if (!self || !_mainCamera || !description) continue;
    const CameraRef camera = SceneObject::Create(description->Name, _mainCamera->object)->Add<Camera>();
    _subCameras.push_back(camera);
    describe(camera, description);
  }
}

void GraphicsManager::MakeSun() {
  const Place place = SceneObject::Create("SunLight", object);
  place->SetActive(false);  // the light's priority is read when it is enabled
  place->SetLocalRotation(platform::FromEuler({45, 45, 0}));
  SunLight = place->Add<VisualDirectionalLight>();
  SunLight->color = {1, 1, 1, 1};
  SunLight->priority = -1;
  SunLight->intensity = 1;
  place->SetActive(true);
}

platform::Routine GraphicsManager::TellWaiters() {
  co_await platform::FrameEnd();
  for (const Delegate<void()>& waiter : std::exchange(_AfterInitDo, {}))
    if (waiter) platform::Guarded(waiter);
  if (_mainCamera) _mainCamera->object->SetActive(true);
}

Shared<GCamGDesInfo> GraphicsManager::mainCameraDesInfo() const {
  return _GCGinfo ? _GCGinfo->MainCamDesInfo : nullptr;
}

Shared<Graphic::GMEffect> GraphicsManager::Effect() { return Graphic::GMEffect::GetInstance(*this); }

// ---- the cameras below the main one ----

Ref<Camera> GraphicsManager::GetSubCameraByType(eCameraType camType) const {
  HOTFIX(this, camType);
  const std::string_view name = platform::NameOf(camType);
  const bool isMain = name.empty() || camType == eCameraType::Default || camType == eCameraType::Sky;
  return isMain ? _mainCamera : GetSubCamera(name);
}

Ref<Camera> GraphicsManager::GetSubCamera(std::string_view name) const {
  HOTFIX(this, name);
  for (const CameraRef camera : _subCameras)
    if (camera && camera->object->name == name) return camera;
  return nullptr;
}

std::vector<std::string> GraphicsManager::GetSubCameraNames() const {
  HOTFIX(this);
  std::vector<std::string> names;
  for (const CameraRef camera : _subCameras) names.push_back(camera ? camera->object->name : "");
  return names;
}

void GraphicsManager::AddSubCamera(Camera& cam) {
  HOTFIX(this, cam);
  if (std::ranges::count(_subCameras, CameraRef(&cam))) return;
  cam.object->SetParent(_mainCamera->object);
  _subCameras.push_back(&cam);
}

void GraphicsManager::RemoveSubCamera(CameraRef cam) {
  HOTFIX(this, cam);
  if (std::erase(_subCameras, cam) && cam) platform::Destroy(cam->object);
}

void GraphicsManager::SetStopRender(bool stop) {
  HOTFIX(this, stop);
  _stopRender = stop;
  SetRendering(!stop);
}

void GraphicsManager::SetRendering(bool isRendering) {
  HOTFIX(this, isRendering);
  if (_mainCamera) _mainCamera->SetEnabled(isRendering);
  for (const CameraRef camera : _subCameras)
    if (camera) camera->SetEnabled(isRendering);
}

// ---- the dark quad ----

static const platform::Name kBrightness = "_Lum";

void GraphicsManager::GenerateDarkOcclusion(std::string_view layerName) {
  HOTFIX(this, layerName);
  if (_darkOcclusion) return;
  const int layer = platform::NeedLayer(layerName);
  _darkMaterial = Make<platform::Material>(TolvekBridge::ShaderBridge::Find("Custom/Other/DarkOcclusion"));
  _darkMaterial->Set(kBrightness, 1.f);
  _darkOcclusion = SceneObject::Create("Quad", _mainCamera->object);
  _darkOcclusion->SetLocalPosition({0, 0, 10});
  _darkOcclusion->SetLocalScale({999, 999, 0});
  _darkOcclusion->layer = layer;
  _darkOcclusion->Add<platform::MeshFilter>()->mesh = platform::UnitQuad();
  _darkOcclusion->Add<platform::MeshRenderer>()->materials = {_darkMaterial};
}

void GraphicsManager::DarkOcclusionFade(float startLum, float endLum, float time, std::string_view layerName,
                                        Shared<platform::Texture> mask, bool startedShowOcclusion,
                                        bool finishedHideOcclusion, Delegate<void()> finishedCallBack) {
  HOTFIX(this, startLum, endLum, time, layerName, mask, startedShowOcclusion, finishedHideOcclusion,
         finishedCallBack);
  GenerateDarkOcclusion(layerName);
  _darkMaterial->Set("_MainTex", mask);
  _darkMaterial->Set(kBrightness, startLum);
  _darkOcclusion->SetActive(startedShowOcclusion);
  // Once a later fade has begun, this one only calls back.
  const auto isLatest = [begun = darkFades_, fade = ++*darkFades_] { return *begun == fade; };
  const auto get = [material = _darkMaterial] { return material->Number(kBrightness); };
  const auto set = [isLatest, material = _darkMaterial](float value) {
    if (isLatest()) material->Set(kBrightness, value);
  };
  platform::TweenTo<float>(get, set, endLum, time)->OnComplete([=, quad = _darkOcclusion] {
    if (quad && isLatest()) quad->SetActive(!finishedHideOcclusion);
    if (finishedCallBack) finishedCallBack();
  });
}

// ---- further settings ----

Shared<SharedObject> GraphicsManager::FindSubSetting(const platform::Type* type) const {
  const auto found = _SubSettingDic.find(type);
  return found == _SubSettingDic.end() ? nullptr : found->second;
}

void GraphicsManager::SetShadowCamera(CameraRef cam) {
  HOTFIX(this, cam);
  if (ShadowMgr) ShadowMgr->viewCamera = cam ? cam : _mainCamera;
}

platform::Shadows GraphicsManager::ShadowsNow() const {
  using platform::ShadowType;
  if (!ShadowMgr || !ShadowMgr->IsRunning()) return {};
  return {.type = _Shadow != ShadowType::None || !_GCGinfo ? _Shadow : ShadowType(_GCGinfo->ShadowType),
          .resolution = _GCGinfo ? _GCGinfo->ShadowResolutions : 0,
          .view = ShadowMgr->viewCamera ? ShadowMgr->viewCamera : _mainCamera,
          .reach = ShadowMgr->ZClipFar};
}

void GraphicsManager::OnLateFrame() {
  MoveMainCamera();
  platform::environment.shadows = ShadowsNow();
}

DESCRIBE_ENUM(eCameraType, Default, Character, Sky, PreEffect, Effect, PostEffect, Finial)

DESCRIBE(GraphicsManager, platform::Component) {
  using Self = GraphicsManager;
  FIELDS(_Shadow, ShadowMgr, UseFixedUpdate, AllowVisualCameraParamCover, IgnoreInterpolationOnce);
  LOCALS(OnSubCameraInited, OnMainCameraInited, PostEffectController, SunLight, peclist);
  STATICS(_NameDefine);
  READ_ONLY(peclist);
  PROPERTY(Instance, Instance);
  PROPERTY(IsInited, IsInited);
  PROPERTY(MainCamera, MainCamera);
  PROPERTY(MainVisualCamera, MainVisualCamera);
  PROPERTY(mainCameraDesInfo, mainCameraDesInfo);
  PROPERTY(Quality, Quality);
  PROPERTY(parentTransform, ParentTransform, SetParentTransform);
  PROPERTY(UIEffRoot, UIEffRoot, SetUIEffRoot);
  PROPERTY(Effect, Effect);
  PROPERTY(StopRender, StopRender, SetStopRender);
  METHODS(CreateInstance, IsInit, Request, DestroySelf, RegisterVisualCamera, UnregisterVisualCamera,
          SortAndGetCurrentVisualCamera, RefreshCurrentVisualCamera, GetSubCameraByType, GetSubCamera,
          GetSubCameraLength, GetSubCameraNames, AddSubCamera, RemoveSubCamera, SetRendering,
          SetupFinalOutput, AddPostEffectComponent, RemovePostEffectComponent, SortEffectComponents,
          GenerateDarkOcclusion, DarkOcclusionFade, SetShadowCamera);
  METHOD("Setup", [](Self& self, Self::Settings asset) { self.Setup(asset); });
  METHOD("Setup", [](Self& self, Self::Settings asset, Self::Place root) { self.Setup(asset, root); });
  METHOD("Setup", [](Self& self, Self::Settings asset, Self::CameraRef main) { self.Setup(asset, main); });
  METHOD("Setup", [](Self& self, Self::Settings asset, Self::CameraRef main, Self::Place root) {
    self.Setup(asset, main, root);
  });
  // Scripts register under the object's own class, and look up by the class's full name.
  METHOD("RegisterSubSettingData", [](Self& self, Shared<SharedObject> data) {
    if (const platform::Type* type = platform::FindType(*data)) self._SubSettingDic.try_emplace(type, data);
  });
  METHOD("GetSubSettingData", [](Self& self, std::string_view className) {
    return self.FindSubSetting(platform::TypeNamed(className));
  });
}

}  // namespace TolvekAmbrel::Graphics

namespace TolvekAmbrel::Graphic {

void GraphicsManagerLuncher::OnCreate() {
  const auto manager = Graphics::GraphicsManager::CreateInstance();
  onGraphicsManagerInstanced();
  if (_GMEUIRoot) {
    manager->Setup(_GraphicsManagerSetting, _GMEUIRoot);
  } else if (_GraphicsManagerSetting) {
    _GraphicsManagerSetting->ImportData();
    manager->Setup(_GraphicsManagerSetting);
  }
  onGraphicsManagerSetuped();
  platform::Destroy(this);
}

DESCRIBE(GraphicsManagerLuncher, platform::Component) { FIELDS(_GraphicsManagerSetting, _GMEUIRoot); }

}  // namespace TolvekAmbrel::Graphic
