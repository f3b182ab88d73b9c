// The root of pages, windows and floating items. They look for it on the object "__QirUISystem", which exists
// only when somebody creates it: the game's own screens stand on "QirUIArea". It is ready from its first
// frame on (`isInit`). Its source is in three files: ui_manager.cpp, ui_layers.cpp and ui_pages.cpp.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/callback.h"
#include "platform/scene/scene.h"

namespace platform {
class Camera;
class Canvas;
class CanvasGroup;
class RawImage;
class Texture;
class Tween;
}  // namespace platform

namespace TolvekAmbrel {
struct DisplayConfig;
}

namespace TolvekAmbrel::GUI::QirUI {

namespace Core {
class IQirUILogicInterface;
class QirSwitchableUI;
}  // namespace Core
namespace layout {
class QirPage;
}
namespace Components {
class FloatingItemHandler;
}

enum class ScaleModeType {
  normal,  // stretched over the canvas
  noScale,  // its design size, in pixels
  widthBase,  // scaled to the canvas's width; its height fills the canvas
  heightBase,
  fitScreen,  // as large as fits into the canvas
  envelopeScreen  // as small as covers the canvas
};
enum class BGAlignType { tLeft, top, tRight, left, center, right, bLeft, bottom, bRight };

class QirUIManager : public platform::Component {
 public:
  template <class T>
  using Ref = platform::Ref<T>;
  using Transform = Ref<platform::SceneObject>;
  using Vec2 = platform::Vec2;
  using Vec3 = platform::Vec3;
  using Name = std::string_view;
  using StartedCallBack = TolvekCore::CallBack<Ref<QirUIManager>>;
  using QirSwitchableUIEvent = TolvekCore::CallBack<Ref<Core::QirSwitchableUI>>;

  static constexpr std::string_view PrefabName = "__QirUISystem";
  static constexpr std::int64_t ConfigDataID = 789123;

  Ref<platform::Camera> UICamera;
  Ref<Core::IQirUILogicInterface> QirUIInterfaceLogic;
  QirSwitchableUIEvent onQirSwitchableUIInited, onQirSwitchableUIOpen, onQirSwitchableUIClose;

  // ---- start ----

  // `displayConfig` may be null. The callback comes a frame after the manager's start.
  static Ref<QirUIManager> CreateQirUiManager(const DisplayConfig* displayConfig,
                                              StartedCallBack onStartedCallBack);
  static Ref<QirUIManager> CreateQirUiManager3D(const DisplayConfig* displayConfig,
                                                StartedCallBack onStartedCallBack);
  static Ref<QirUIManager> CreateQirUiManager(Transform uiMangaerPrefab, const DisplayConfig* displayConfig,
                                              StartedCallBack onStartedCallBack);
  static Ref<QirUIManager> Find();  // null when there is none
  static Ref<QirUIManager> FindOrWarn();

  void SetManagerStartedAction(StartedCallBack callback) { _onManagerStarted = std::move(callback); }
  bool isAwakeInit() const { return _isAwakeInit; }
  bool isInit() const { return _isInit; }

  // ---- stage and background ----
  // Both follow the size of the screen only if the mode that was set last, on either of them, does.

  Transform Stage() const { return _Stage; }
  Ref<platform::CanvasGroup> StageCanvasCroup() const { return _stageCanvasGroup; }
  ScaleModeType ScaleMode() const { return _scaleMode; }
  void SetScaleMode(ScaleModeType mode);
  Vec2 StageSize() const { return _stageSize; }
  void SetStageSize(Vec2 size);
  void changeScaleMode();
  Vec2 StageScale() const;
  Vec3 GetWidthBaseMode() const;
  Vec3 GetHeightBaseMode() const;
  Vec2 GetStagePostion(Transform target) const;

  Transform background() const { return _background; }
  Ref<platform::RawImage> GetBackgroundImage() const;
  ScaleModeType BGScaleMode() const { return _bgScaleMode; }
  void SetBGScaleMode(ScaleModeType mode);
  BGAlignType BgAlignType() const { return _bgAlignType; }
  void SetBgAlignType(BGAlignType alignment);
  Vec2 BackgroundSize() const { return _bgSize; }
  void SetBackgroundSize(Vec2 size);
  void changeScaleModeBG();
  bool isHideBG() const { return _isHideBG; }
  void SetHideBG(bool hidden);

  // Fade the background (BG) and the picture over it (RT). A new fade ends one that runs on the same picture.
  void BGFadeIn(float duration);
  void BGFadeOut(float duration);
  void RTFadeIn(float duration);
  void RTFadeOut(float duration);
  void RenderToRT(platform::Shared<platform::Texture> renderTex);

  // ---- layers: the children of the stage; an id is a child's index ----

  Transform GetLayerById(int layerId) const;
  Transform GetLayerByName(Name layerName) const;
  Ref<platform::CanvasGroup> GetLayerCanvasGroupById(int layerId) const;
  Ref<platform::CanvasGroup> GetLayerCanvasGroupByName(Name layerName) const;
  int AddLayer(Name layerName);
  void RemoveLayer(int layerId);  // at the end of the frame
  void RemoveLayer(Name layerName);
  void ClearLayerChildren(int layerId);
  void ClearLayerChildren(Name layerName);
  void ClearLayerChildren(Transform layer);
  Transform GetUIObject(Name objectName, int layerID) const;
  Transform GetUIObject(Name objectName, Name layerName) const;
  Transform GetRectTransform(Name objectName, int layerID) const;
  static void PutAllGameObjectInPool(Transform t);  // the children of `t`

  bool CanRaycast() const { return _canRaycast; }  // whether pointers reach the layers
  void SetCanRaycast(bool on);

  // ---- floating layers ----
  // `isTopFloating` means layer T. Without it, methods on sub-layers use layer B, while objects are added to
  // the back layer.

  Transform UIBackLayer() const { return _UIBackLayer; }
  Transform FloatingLayerA() const { return _FloatingLayerA; }
  Transform FloatingLayerB() const { return _FloatingLayerB; }
  Transform FloatingLayerC() const { return _FloatingLayerC; }
  Transform FloatingLayerT() const { return _FloatingLayerT; }

  void ClearFloatingLayer(bool isTopFloating);
  Transform AddSubFloatingLayer(Name LayerName, bool isTopFloating);
  Transform GetSubFloatingLayer(Name LayerName, bool isTopFloating) const;
  Transform GetSubFloatingLayer(int LayerId, bool isTopFloating) const;
  void RemoveSubFloatingLayer(Name LayerName, bool isTopFloating);
  void RemoveSubFloatingLayer(int LayerId, bool isTopFloating);
  void ClearSubFloatingLayer(Name SubFloatingLayerName, bool isTopFloating);
  void ClearSubFloatingLayer(int SubFloatingLayerId, bool isTopFloating);
  void ClearSubFloatingLayer(Transform SubFloatingLayer, bool isTopFloating);
  Transform AddSubFloatingLayerToUIBackLayer(Name LayerName);
  Transform GetSubFloatingLayerFromUIBackLayer(Name LayerName) const;
  void AddToFloatingLayer(Transform displayUIObject, bool isTopFloating);
  void AddToFloatingLayer(Transform displayUIObject, Transform SubFloatingLayer, bool isTopFloating);

  // An object that floats already keeps its handler, with its WorldOffset and UIScale.
  using Handler = Ref<Components::FloatingItemHandler>;
  Handler AddFloatingUiItem(Transform posTarget, Transform displayUIObject, Ref<platform::Camera> workCamera,
                            bool UseScaleByZDistance, float ItemScaleDef, bool isTopFloating);
  Handler AddFloatingUiItem(Transform posTarget, Transform displayUIObject, Ref<platform::Camera> workCamera,
                            Vec2 offset, Vec2 world_offset, bool UseScaleByZDistance, float ItemScaleDef,
                            bool isTopFloating, ScaleModeType _ScaleType, bool isCityKey);
  Handler AddFloatingUiItem(Transform posTarget, Transform displayUIObject, Transform SubFloatingLayer,
                            Ref<platform::Camera> workCamera, Vec2 offset, Vec3 world_offset,
                            bool UseScaleByZDistance, float ItemScaleDef, bool isTopFloating);
  Handler AddFloatingUiItem(Transform posTarget, Transform displayUIObject, Name SubFloatingLayerName,
                            Ref<platform::Camera> workCamera, Vec2 offset, Vec3 world_offset,
                            bool UseScaleByZDistance, float ItemScaleDef, bool isTopFloating);

  // ---- pages and windows that have started, by path; the first of a path stays ----

  struct CachedUI {
    std::string path;
    Ref<Core::QirSwitchableUI> ui;
  };
  const std::vector<CachedUI>& UiCacheList() const { return _UICacheList; }  // in the order of their start
  void addPageINPool(Core::QirSwitchableUI& ui);  // switches off a page that is not the current one
  void CloseUI(Core::QirSwitchableUI& ui);
  Ref<Core::QirSwitchableUI> isUiExist(Name path) const;  // null while it is switched off
  // Switches a static UI on again if it is off, else loads a new object. The callback gets the UI, or the
  // object when that has none.
  void GetUI(const std::string& path, TolvekCore::CallBack<Ref<platform::Object>> loadDone);
  platform::Text getXidFromID(Name id) const;  // path of the UI with this id; null when unknown
  Ref<Core::QirSwitchableUI> getPageFromID(Name id) const;

  Ref<layout::QirPage> CurrentPage() const { return _currentPage; }
  void SetCurrentPage(std::string path);  // other pages are destroyed, or switched off when static
  // Puts a new page on a layer and turns to it when it has started. "NOSET": its id is the object's name.
  void PageTurning(Transform instancedNewPageGo, int layerId, Name newPageId);
  // Ignored while another turn waits for its fade, unless that page is closed, switched off or destroyed.
  void PageTurning(Name newPageId);

  void OnCreate() override;
  void OnStart() override { init(); }
  void OnFrame() override;

 private:
  friend void Describe(platform::Describer<QirUIManager>);
  enum class Faded { Background, Picture };
  struct Fade;

  void init();
  void FindLayers(platform::SceneObject& canvas);
  platform::Routine TellStarted();
  void updateStageSize();
  void updateBGSize();
  void RunFade(Faded which, bool in, float duration);
  void SetHideRT(bool hidden) { _renderTexture->SetActive(!hidden); }

  Transform NeedLayer(int layerId, Name caller) const;  // null, and an error in the log, for a bad id
  Transform FloatingLayer(bool top) const { return top ? _FloatingLayerT : _FloatingLayerB; }
  Transform ItemLayer(bool top) const { return top ? _FloatingLayerT : _UIBackLayer; }
  Transform OtherNameLayer();
  Handler Float(Transform target, Transform item, Ref<platform::Camera> camera, Vec2 offset, Vec3 worldOffset,
                bool byDistance, float itemScale, ScaleModeType scaleType);

  Ref<Core::QirSwitchableUI> Cached(Name path) const;
  bool IsTurning() const;
  void Turn(Ref<layout::QirPage> page);
  void EndTurn(Ref<layout::QirPage> page, bool raise);

  ScaleModeType _scaleMode = ScaleModeType::noScale, _bgScaleMode = ScaleModeType::envelopeScreen;
  BGAlignType _bgAlignType = BGAlignType::center;
  Vec2 _stageSize{960, 640}, _bgSize{960, 640};
  Vec2 _canvasRectCache;  // in pixels, when the scales were last computed
  bool _isDirty = false;  // follows the size of the screen
  bool _isHideBG = true, _canRaycast = true, _isAwakeInit = false, _isInit = false;

  Ref<platform::Canvas> _canvas;
  Ref<platform::CanvasGroup> _stageCanvasGroup;
  Transform _Stage, _background, _renderTexture, _UIBackLayer;
  Transform _FloatingLayerA, _FloatingLayerB, _FloatingLayerC, _FloatingLayerT;
  Ref<platform::Tween> backgroundFade_, pictureFade_;

  StartedCallBack _onManagerStarted;
  int _startedDoWaitNum = 0, _startedDoWaitMax = 1000;  // frames
  std::vector<CachedUI> _UICacheList;
  Ref<layout::QirPage> _currentPage;
  Ref<layout::QirPage> turnsTo_;  // null when no turn is under way
  Ref<Component> turnWaitsFor_;  // its fade ends the turn
};

}  // namespace TolvekAmbrel::GUI::QirUI
