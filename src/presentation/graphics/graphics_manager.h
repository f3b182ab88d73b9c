// The one driver of the picture. It owns the main camera and the cameras below it, moves the main camera
// towards the current virtual camera, and keeps the post effects in their order. Nobody else moves the main
// camera: scenes place virtual ones. The game sets it up from its settings asset; a soft restart destroys it.
#pragma once

#include <unordered_map>

#include "base/delegate.h"
#include "platform/gpu/shadows.h"
#include "platform/scene/routine.h"
#include "presentation/graphics/camera_settings.h"

class EffectBase;

namespace TolvekAmbrel::Graphic {
class GMEffect;
class VisualCamera;
struct IGMPostEffectComponent;
}  // namespace TolvekAmbrel::Graphic

namespace TolvekAmbrel::Graphics {

class PostEffectController;
class VisualDirectionalLight;

enum class eCameraType : int { Default, Character, Sky, PreEffect, Effect, PostEffect, Finial };

class GraphicsManager : public platform::Component {
 public:
  using CameraRef = platform::Ref<platform::Camera>;
  using Place = platform::Ref<platform::SceneObject>;
  using Settings = platform::Shared<GraphicsSettingAsset>;
  using CameraCallback = platform::Delegate<void(platform::Camera& camera, GCamGDesInfo& description)>;

  static inline std::string _NameDefine = "GraphicsManager";  // of its object

  // The sun casts shadows once scripts have assigned ShadowMgr, with this type or, if it is None, the
  // settings'.
  platform::ShadowType _Shadow = platform::ShadowType::None;
  platform::Ref<platform::ShadowManager> ShadowMgr;
  bool UseFixedUpdate = false;  // rigs and projection move in fixed steps
  bool AllowVisualCameraParamCover = true;  // false: only place and turn follow the virtual camera
  bool IgnoreInterpolationOnce = false;  // the next blend snaps
  CameraCallback OnSubCameraInited, OnMainCameraInited;
  platform::Ref<Graphics::PostEffectController> PostEffectController;  // null without a final-output camera
  platform::Ref<VisualDirectionalLight> SunLight;

  // ---- life ----

  static platform::Ref<GraphicsManager> CreateInstance(Place parent = {});  // finds or makes it
  static platform::Ref<GraphicsManager> Instance() { return _instance; }  // may be null
  static bool IsInit() { return _instance && _instance->_isInit; }
  // Calls back at once if the manager is set up, else at the end of the frame in which that happens.
  static void Request(platform::Delegate<void()> callback);

  // The first call makes the cameras; later ones only replace the asset that shadows and blends read. Without
  // a call before its first frame, the manager takes defaults.
  void Setup(Settings asset);
  void Setup(Settings asset, Place UIEffectRoot);
  void Setup(Settings asset, CameraRef mainCamera);
  void Setup(Settings asset, CameraRef mainCamera, Place UIEffectRoot);
  void DestroySelf();  // its cameras stay

  bool IsInited() const { return _isInit; }
  CameraRef MainCamera() const { return _mainCamera; }
  platform::Shared<GCamGDesInfo> mainCameraDesInfo() const;
  int Quality() const { return _Quality; }
  Place ParentTransform() const { return _parentTransform; }  // for a new main camera
  void SetParentTransform(Place parent) { _parentTransform = parent; }
  Place UIEffRoot() const { return _UIEffRoot; }  // under which fades are drawn
  void SetUIEffRoot(Place root) { _UIEffRoot = root; }
  platform::Shared<Graphic::GMEffect> Effect();  // shakes and fades

  // ---- virtual cameras: camera_blend.cpp ----

  void RegisterVisualCamera(Graphic::VisualCamera& cam);
  void UnregisterVisualCamera(Graphic::VisualCamera& cam);
  bool IsRegistered(const Graphic::VisualCamera& cam) const;
  void SortAndGetCurrentVisualCamera();  // only chooses; of equal levels the one registered first
  void RefreshCurrentVisualCamera();  // chooses, and moves the main camera a step
  CameraRef MainVisualCamera() const;  // of the current virtual camera; may be null

  // ---- the cameras below the main one, which copy its projection ----

  CameraRef GetSubCameraByType(eCameraType camType) const;  // may be null
  CameraRef GetSubCamera(std::string_view name) const;  // may be null
  int GetSubCameraLength() const { return int(_subCameras.size()); }
  std::vector<std::string> GetSubCameraNames() const;
  void AddSubCamera(platform::Camera& cam);
  void RemoveSubCamera(CameraRef cam);  // and destroys its object

  bool StopRender() const { return _stopRender; }
  void SetStopRender(bool stop);
  void SetRendering(bool isRendering);

  // ---- post effects: post_effect.cpp ----

  void SetupFinalOutput(platform::Camera& cam);
  // The chain holds one effect of each ScriptName: adding ignores a second, removing goes by the name.
  void AddPostEffectComponent(platform::Ref<Graphic::IGMPostEffectComponent> component);
  void RemovePostEffectComponent(platform::Ref<Graphic::IGMPostEffectComponent> component);
  void SortEffectComponents();
  std::vector<platform::Ref<EffectBase>> peclist;  // in the order of drawing

  // ---- a quad before the camera that darkens all behind it; brightness 1 leaves it as it is ----

  void GenerateDarkOcclusion(std::string_view layerName);
  void DarkOcclusionFade(float startLum, float endLum, float time, std::string_view layerName,
                         platform::Shared<platform::Texture> mask, bool startedShowOcclusion,
                         bool finishedHideOcclusion, platform::Delegate<void()> finishedCallBack);

  // ---- further settings, one of each class; later ones are ignored ----

  template <class T>
  void RegisterSubSettingData(const platform::Shared<T>& data) {
    _SubSettingDic.try_emplace(&platform::TypeOf<T>(), data);
  }
  template <class T>
  platform::Shared<T> GetSubSettingData() const {  // may be null
    return platform::Shared(static_cast<T*>(FindSubSetting(&platform::TypeOf<T>()).Get()));
  }
  void SetShadowCamera(CameraRef cam);  // null: the main camera

  void OnCreate() override;
  void OnStart() override;
  void OnFixedStep() override;
  void OnFrame() override;
  void OnLateFrame() override;
  void OnDestroy() override;

 private:
  friend void Describe(platform::Describer<GraphicsManager>);
  using VirtualCamera = platform::Ref<Graphic::VisualCamera>;

  void MakeCameras(const GraphicsSettingAsset& settings);
  void PickMainCamera();
  void MakeSun();
  platform::Routine TellWaiters();
  platform::Shared<platform::SharedObject> FindSubSetting(const platform::Type* type) const;

  void StepParameters();
  void StepProjection();  // of the main camera, and of those below it
  void BlendParameters(Graphic::VisualCamera& towards, platform::Camera& main);
  void MoveMainCamera();
  platform::Shadows ShadowsNow() const;
  bool Snaps(const Graphic::VisualCamera& towards) const;

  static inline platform::Ref<GraphicsManager> _instance;
  Place _parentTransform;
  bool _isSetuped = false, _isInit = false;
  Place _UIEffRoot;
  CameraRef _mainCamera;
  int _Quality = -1;
  float _deltaTime = 0;
  std::vector<CameraRef> _subCameras;
  std::vector<VirtualCamera> registered_;
  std::vector<VirtualCamera> _visualCameras;  // those registered, from the highest level down
  VirtualCamera _currentVisualCamera;
  std::vector<platform::Ref<EffectBase>> _postEffectComponents;
  std::vector<platform::Delegate<void()>> _AfterInitDo;
  Settings _GCGinfo;
  bool _stopRender = false;
  Place _darkOcclusion;
  platform::Shared<platform::Material> _darkMaterial;
  const std::shared_ptr<int> darkFades_ = std::make_shared<int>(0);  // begun so far
  std::unordered_map<const platform::Type*, platform::Shared<platform::SharedObject>> _SubSettingDic;
  platform::Vec3 _baseMainCameraPos;  // without the shake
  platform::Quat _baseMainCameraRotate;
};

}  // namespace TolvekAmbrel::Graphics

namespace TolvekAmbrel::Graphic {

// Sets the manager up from a scene, in place of the game's start, and then destroys itself.
class GraphicsManagerLuncher : public platform::Component {
 public:
  platform::Shared<GraphicsSettingAsset> _GraphicsManagerSetting;
  platform::Ref<platform::SceneObject> _GMEUIRoot;  // if set, the asset's arrays aren't imported

  virtual void onGraphicsManagerInstanced() {}
  virtual void onGraphicsManagerSetuped() {}
  void OnCreate() override;
};

}  // namespace TolvekAmbrel::Graphic
