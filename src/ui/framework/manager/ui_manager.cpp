#include "ui/framework/manager/ui_manager.h"

#include "application/application.h"
#include "base/hotfix.h"
#include "base/methods.h"
#include "platform/canvas/canvas.h"
#include "platform/canvas/event_system.h"
#include "platform/canvas/image.h"
#include "presentation/display_config.h"
#include "ui/framework/manager/pages.h"
#include "ui/framework/manager/ui_animator.h"
#include "ui/framework/manager/ui_builder.h"
#include "ui/framework/manager/ui_log.h"
#include "ui/framework/manager/ui_logic.h"
#include "ui/framework/pieces/floating_item.h"

using namespace platform;

namespace TolvekAmbrel::GUI::QirUI {
namespace {

using Core::QirUiRuntimeUtility, Debug::UiLog;
using enum ScaleModeType;

template <class E>
E Parse(std::string_view name) {
  const Constant* constant = TypeOf<E>().FindConstant(name);
  if (!constant)
    throw std::invalid_argument("no such " + std::string(TypeOf<E>().Name()) + ": " + std::string(name));
  return E(constant->value);
}

Vec2 SizeOf(const Array<std::int32_t>& numbers) { return {float(numbers[0]), float(numbers[1])}; }

Ref<SceneObject> BuildSystem(bool orthographic) {
  const Ref<SceneObject> system = QirUiRuntimeUtility::CreatePrefab_QirUIManger(orthographic);
  system->name = QirUIManager::PrefabName;
  return system;
}

bool HasNotch() { return App::QNApplication::Exists() && App::QNApplication::Instance()->mIsNotchAdapter; }

// ---- the one rule for stage and background ----

// Lays out `area` when `mode` is set. Returns true when the mode follows the size of the screen.
bool BeginMode(SceneObject& area, ScaleModeType mode, Vec2 design, Vec2 alignment) {
  NeedRect(area);
  Rect rect = *area.GetRect();
  if (mode == normal)
    rect = {{0, 0}, {1, 1}, rect.pivot, rect.position, {0, 0}};
  else
    rect = {alignment, alignment, alignment, rect.position, design};
  area.SetRect(rect);
  const bool follows = mode != normal && mode != noScale;
  if (!follows) area.SetLocalScale({1, 1, 1});
  return follows;
}

struct Following {
  ScaleModeType mode;
  Vec2 design, canvas;
  float notch = 0;  // design units that `heightBase` leaves free
  bool scalesDepth = false;
};

void Follow(SceneObject& area, const Following& rule) {
  const Vec2 canvas = rule.canvas, design = rule.design;
  if (!(canvas.x > 0 && canvas.y > 0 && design.x > 0 && design.y > 0)) return;  // no canvas before the start
  const float byWidth = canvas.x / design.x, byHeight = canvas.y / design.y;
  NeedRect(area);
  Rect rect = *area.GetRect();
  float scale = 1;
  switch (rule.mode) {
    case widthBase:
      scale = byWidth;
      rect.sizeDelta.y = canvas.y / scale;
      break;
    case heightBase:
      scale = byHeight;
      rect.sizeDelta.x = canvas.x / scale - rule.notch;
      break;
    case fitScreen:
      scale = std::min(byWidth, byHeight);
      break;
    case envelopeScreen:
      scale = std::max(byWidth, byHeight);
      break;
    default:
      return;
  }
  area.SetRect(rect);
  area.SetLocalScale({scale, scale, rule.scalesDepth ? scale : 1});
}

constexpr Vec2 kCentre{.5f, .5f};

Vec2 PointOf(BGAlignType alignment) {
  if (alignment < BGAlignType::tLeft || alignment > BGAlignType::bRight) return kCentre;
  return {float(int(alignment) % 3) / 2, 1 - float(int(alignment) / 3) / 2};
}

}  // namespace

// ---- start ----

Ref<QirUIManager> QirUIManager::CreateQirUiManager(const DisplayConfig* displayConfig,
                                                   StartedCallBack onStartedCallBack) {
  return CreateQirUiManager(BuildSystem(true), displayConfig, onStartedCallBack);
}

Ref<QirUIManager> QirUIManager::CreateQirUiManager3D(const DisplayConfig* displayConfig,
                                                     StartedCallBack onStartedCallBack) {
  HOTFIX(displayConfig, onStartedCallBack);
  return CreateQirUiManager(BuildSystem(false), displayConfig, onStartedCallBack);
}

Ref<QirUIManager> QirUIManager::CreateQirUiManager(Transform uiMangaerPrefab,
                                                   const DisplayConfig* displayConfig,
                                                   StartedCallBack onStartedCallBack) {
  HOTFIX(uiMangaerPrefab, displayConfig, onStartedCallBack);
  const Ref<QirUIManager> manager = uiMangaerPrefab->GetOrAdd<QirUIManager>();
  if (displayConfig) {
    manager->SetStageSize(SizeOf(displayConfig->DesginStageSize));
    manager->SetScaleMode(Parse<ScaleModeType>(displayConfig->ScaleMode));
    manager->SetBackgroundSize(SizeOf(displayConfig->BackgroundSize));
    manager->SetBGScaleMode(Parse<ScaleModeType>(displayConfig->BGScaleMode));
    manager->SetBgAlignType(Parse<BGAlignType>(displayConfig->BGAlignType));
    manager->SetHideBG(displayConfig->isHideBackground);
  }
  if (onStartedCallBack) manager->SetManagerStartedAction(onStartedCallBack);
  return manager;
}

Ref<QirUIManager> QirUIManager::Find() {
  const Transform system = SceneObject::Find(PrefabName);
  return system ? system->Get<QirUIManager>() : nullptr;
}

Ref<QirUIManager> QirUIManager::FindOrWarn() {
  const Ref<QirUIManager> manager = Find();
  if (!manager) UiLog::Warning("Can not find QirUISystem Main in this scene. init fail .");
  return manager;
}

void QirUIManager::OnCreate() {
  if (const Transform eye = object->Child("QirUICamera#"); eye && !UICamera) UICamera = eye->Get<Camera>();
  _isAwakeInit = true;
}

void QirUIManager::init() {
  const Transform canvas = object->Child("QirUICanvas#");
  if (!_canvas) _canvas = canvas->Get<Canvas>();
  _canvasRectCache = _canvas->PixelSize();
  FindLayers(*canvas);

  if (!SceneObject::Find("EventSystem")) SceneObject::Create("EventSystem")->Add<EventSystem>();
  QirUIInterfaceLogic = object->Get<Core::IQirUILogicInterface>();
  if (!QirUIInterfaceLogic) UiLog::Info("QirUIManager.Start : this manager can not find UI Interface Logic.");

  changeScaleMode();
  changeScaleModeBG();
  object->KeepAcrossLoads();
  _isInit = true;
  UiLog::Info("QirUIManager.Started");
  StartRoutine(TellStarted());
}

void QirUIManager::FindLayers(SceneObject& canvas) {
  const auto groupOf = [](Transform& part, SceneObject& parent, Name name) {
    if (!part) part = parent.Child(name);
    return part->GetOrAdd<CanvasGroup>();
  };
  groupOf(_background, canvas, "QirUIBG#")->blocksRaycasts = false;
  if (_isHideBG) _background->SetActive(false);
  groupOf(_renderTexture, canvas, "QirRT#")->blocksRaycasts = false;

  if (!_UIBackLayer) _UIBackLayer = canvas.Child("UIBackLayer#");
  _UIBackLayer->SetActive(true);
  groupOf(_FloatingLayerA, *object, "FloatingLayer_A#")->object->SetActive(true);
  groupOf(_FloatingLayerB, *object, "FloatingLayer_B#")->object->SetActive(true);
  groupOf(_FloatingLayerC, *object, "FloatingLayer_C#")->object->SetActive(true);
  groupOf(_FloatingLayerT, canvas, "FloatingLayer_T#")->object->SetActive(true);

  // The stage's group keeps pointers off its layers, except those that ignore it.
  _stageCanvasGroup = groupOf(_Stage, canvas, "QirUIStage#");
  _stageCanvasGroup->blocksRaycasts = false;
  for (const Transform layer : _Stage->Children())
    layer->GetOrAdd<CanvasGroup>()->ignoreParentGroups = _canRaycast;
}

Routine QirUIManager::TellStarted() {
  do {
    co_await NextFrame();
    if (_onManagerStarted) co_return _onManagerStarted(this);
  } while (++_startedDoWaitNum <= _startedDoWaitMax);
  UiLog::Info("QirUIManager._onManagerStarted no set !");
}

void QirUIManager::OnFrame() {
  if (!_isInit) return;
  if (UICamera) {  // so that the canvas stands at z = 0
    const Vec3 place = UICamera->object->LocalPosition();
    if (place.z != -_canvas->planeDistance)
      UICamera->object->SetLocalPosition({place.x, place.y, -_canvas->planeDistance});
  }
  if (!_isDirty || _canvas->PixelSize() == _canvasRectCache) return;
  _canvasRectCache = _canvas->PixelSize();
  updateStageSize();
  updateBGSize();
}

// ---- the stage ----

void QirUIManager::SetScaleMode(ScaleModeType mode) {
  HOTFIX(this, mode);
  _scaleMode = mode;
  changeScaleMode();
}

void QirUIManager::SetStageSize(Vec2 size) {
  HOTFIX(this, size);
  _stageSize = size;
  changeScaleMode();
}

void QirUIManager::changeScaleMode() {
  HOTFIX(this);
  if (!_Stage) _Stage = object->Child("QirUICanvas#/QirUIStage#");
  if (!_Stage) return UiLog::Warning("QirUIManager.changeScaleModeType() not complete : _stage == null.");
  _isDirty = BeginMode(*_Stage, _scaleMode, _stageSize, kCentre);
  updateStageSize();
}

void QirUIManager::updateStageSize() {
  constexpr float kNotch = 120;
  Follow(*_Stage, {_scaleMode, _stageSize, _canvasRectCache, HasNotch() ? kNotch : 0, true});
}

Vec2 QirUIManager::StageScale() const { return {_Stage->LocalScale().x, _Stage->LocalScale().y}; }

Vec3 QirUIManager::GetWidthBaseMode() const {
  HOTFIX(this);
  return Vec3{1, 1, 1} * (_canvasRectCache.x / _stageSize.x);
}

Vec3 QirUIManager::GetHeightBaseMode() const {
  HOTFIX(this);
  return Vec3{1, 1, 1} * (_canvasRectCache.y / _stageSize.y * (HasNotch() ? .965f : 1));
}

Vec2 QirUIManager::GetStagePostion(Transform target) const {
  HOTFIX(this, target);
  const Vec3 place = target->Position(), own = object->LocalScale();
  return {place.x / StageScale().x / own.x, place.y / StageScale().y / own.y};
}

// ---- the background ----

void QirUIManager::SetBGScaleMode(ScaleModeType mode) {
  HOTFIX(this, mode);
  _bgScaleMode = mode;
  changeScaleModeBG();
}

void QirUIManager::SetBgAlignType(BGAlignType alignment) {
  HOTFIX(this, alignment);
  _bgAlignType = alignment;
  changeScaleModeBG();
}

void QirUIManager::SetBackgroundSize(Vec2 size) {
  HOTFIX(this, size);
  _bgSize = size;
  changeScaleModeBG();
}

void QirUIManager::changeScaleModeBG() {
  HOTFIX(this);
  if (!_background) _background = object->Child("QirUICanvas#/QirUIBG#");
  if (!_background)
    return UiLog::Warning("QirUIManager.changeBGScaleModeType() not complete : _background == null.");
  if (_bgScaleMode == normal) {
    _bgAlignType = BGAlignType::center;
    BeginMode(*_background, noScale, _bgSize, kCentre);  // centres the pivot
  }
  _isDirty = BeginMode(*_background, _bgScaleMode, _bgSize, PointOf(_bgAlignType));
  updateBGSize();
}

void QirUIManager::updateBGSize() { Follow(*_background, {_bgScaleMode, _bgSize, _canvasRectCache}); }

void QirUIManager::SetHideBG(bool hidden) {
  HOTFIX(this, hidden);
  _isHideBG = hidden;
  if (_background) _background->SetActive(!hidden);
}

Ref<RawImage> QirUIManager::GetBackgroundImage() const {
  HOTFIX(this);
  return _background ? _background->Get<RawImage>() : nullptr;
}

void QirUIManager::RenderToRT(Shared<Texture> renderTex) {
  HOTFIX(this, renderTex);
  if (!UICamera) return;
  UICamera->target = std::move(renderTex);
  DrawCameraNow(*UICamera);
  if (UICamera) UICamera->target = nullptr;
}

// ---- fades ----

struct QirUIManager::Fade {
  Transform QirUIManager::* target;
  Ref<Tween> QirUIManager::* running;
  void (QirUIManager::*setHidden)(bool);
  Color hidden;  // colour while hidden; shown, both are white
};

void QirUIManager::RunFade(Faded which, bool in, float duration) {
  static constexpr Fade kFades[] = {
      {&QirUIManager::_background, &QirUIManager::backgroundFade_, &QirUIManager::SetHideBG, {0, 0, 0, 1}},
      {&QirUIManager::_renderTexture, &QirUIManager::pictureFade_, &QirUIManager::SetHideRT, {1, 1, 1, 0}},
  };
  const Fade& fade = kFades[int(which)];
  const Ref<RawImage> image = this->*fade.target ? (this->*fade.target)->Get<RawImage>() : nullptr;
  if (!image) return;
  if (this->*fade.running) (this->*fade.running)->Kill();

  const Color end = in ? Color{} : fade.hidden;
  if (!(duration > 0)) {
    image->SetColor(end);
    return (this->*fade.setHidden)(!in);
  }
  const Shared<Tween> tween = Animtion::TweenColor(*image, end, duration);
  this->*fade.running = tween;
  if (in) {
    image->SetColor(fade.hidden);
    (this->*fade.setHidden)(false);
  } else {
    tween->OnComplete([self = Ref<QirUIManager>(this), hide = fade.setHidden] {
      if (self) ((*self).*hide)(true);
    });
  }
}

void QirUIManager::BGFadeIn(float duration) {
  HOTFIX(this, duration);
  RunFade(Faded::Background, true, duration);
}

void QirUIManager::BGFadeOut(float duration) {
  HOTFIX(this, duration);
  RunFade(Faded::Background, false, duration);
}

void QirUIManager::RTFadeIn(float duration) {
  HOTFIX(this, duration);
  RunFade(Faded::Picture, true, duration);
}

void QirUIManager::RTFadeOut(float duration) {
  HOTFIX(this, duration);
  RunFade(Faded::Picture, false, duration);
}

QirUIManager::Transform QirUIManager::GetRectTransform(Name objectName, int layerID) const {
  HOTFIX(this, objectName, layerID);
  return GetUIObject(objectName, layerID);
}

DESCRIBE_ENUM(ScaleModeType, normal, noScale, widthBase, heightBase, fitScreen, envelopeScreen)
DESCRIBE_ENUM(BGAlignType, tLeft, top, tRight, left, center, right, bLeft, bottom, bRight)
DESCRIBE(QirUIManager::CachedUI) { LOCALS(path, ui); }

// Describes one overload of a method, chosen by the types of its arguments.
#define FORM(name, ...) METHOD(#name, Overload<__VA_ARGS__>::Of(&QirUIManager::name))
template <class... A>
struct Overload {
  template <class R>
  static auto Of(R (QirUIManager::*method)(A...)) {
    return method;
  }
  template <class R>
  static auto Of(R (QirUIManager::*method)(A...) const) {
    return method;
  }
};

DESCRIBE(QirUIManager, Component) {
  using Manager = QirUIManager;
  using Name = Manager::Name;
  using Transform = Manager::Transform;
  using Started = Manager::StartedCallBack;
  FIELDS(_scaleMode, _stageSize, UICamera, _bgScaleMode, _bgAlignType, _bgSize, _isHideBG);
  LOCALS(QirUIInterfaceLogic, onQirSwitchableUIInited, onQirSwitchableUIOpen, onQirSwitchableUIClose);
  STATICS(PrefabName, ConfigDataID);

  METHOD("CreateQirUiManager",
         [](DisplayConfig* row, Started started) { return Manager::CreateQirUiManager(row, started); });
  METHOD("CreateQirUiManager", [](Transform system, DisplayConfig* row, Started started) {
    return Manager::CreateQirUiManager(system, row, started);
  });
  METHOD("CreateQirUiManager3D",
         [](DisplayConfig* row, Started started) { return Manager::CreateQirUiManager3D(row, started); });
  PROPERTY(isAwakeInit, isAwakeInit);
  PROPERTY(isInit, isInit);
  METHODS(SetManagerStartedAction);

  PROPERTY(Stage, Stage);
  PROPERTY(StageCanvasCroup, StageCanvasCroup);
  PROPERTY(ScaleMode, ScaleMode, SetScaleMode);
  PROPERTY(StageSize, StageSize, SetStageSize);
  PROPERTY(StageScale, StageScale);
  PROPERTY(background, background);
  PROPERTY(BGScaleMode, BGScaleMode, SetBGScaleMode);
  PROPERTY(BgAlignType, BgAlignType, SetBgAlignType);
  PROPERTY(BackgroundSize, BackgroundSize, SetBackgroundSize);
  PROPERTY(isHideBG, isHideBG, SetHideBG);
  METHODS(changeScaleMode, changeScaleModeBG, GetWidthBaseMode, GetHeightBaseMode, GetStagePostion,
          GetBackgroundImage, BGFadeIn, BGFadeOut, RTFadeIn, RTFadeOut, RenderToRT);

  PROPERTY(CanRaycast, CanRaycast, SetCanRaycast);
  METHODS(GetLayerById, GetLayerByName, GetLayerCanvasGroupById, GetLayerCanvasGroupByName, AddLayer,
          GetRectTransform, PutAllGameObjectInPool);
  FORM(RemoveLayer, int);
  FORM(RemoveLayer, Name);
  FORM(ClearLayerChildren, int);
  FORM(ClearLayerChildren, Transform);
  FORM(ClearLayerChildren, Name);
  FORM(GetUIObject, Name, int);
  FORM(GetUIObject, Name, Name);

  PROPERTY(UIBackLayer, UIBackLayer);
  PROPERTY(FloatingLayerA, FloatingLayerA);
  PROPERTY(FloatingLayerB, FloatingLayerB);
  PROPERTY(FloatingLayerC, FloatingLayerC);
  PROPERTY(FloatingLayerT, FloatingLayerT);
  METHODS(ClearFloatingLayer, AddSubFloatingLayer, AddSubFloatingLayerToUIBackLayer,
          GetSubFloatingLayerFromUIBackLayer);
  FORM(GetSubFloatingLayer, int, bool);
  FORM(GetSubFloatingLayer, Name, bool);
  FORM(RemoveSubFloatingLayer, int, bool);
  FORM(RemoveSubFloatingLayer, Name, bool);
  FORM(ClearSubFloatingLayer, int, bool);
  FORM(ClearSubFloatingLayer, Transform, bool);
  FORM(ClearSubFloatingLayer, Name, bool);
  FORM(AddToFloatingLayer, Transform, bool);
  FORM(AddToFloatingLayer, Transform, Transform, bool);
  FORM(AddFloatingUiItem, Transform, Transform, Ref<Camera>, bool, float, bool);
  FORM(AddFloatingUiItem, Transform, Transform, Ref<Camera>, Vec2, Vec2, bool, float, bool, ScaleModeType,
       bool);
  FORM(AddFloatingUiItem, Transform, Transform, Transform, Ref<Camera>, Vec2, Vec3, bool, float, bool);
  FORM(AddFloatingUiItem, Transform, Transform, Name, Ref<Camera>, Vec2, Vec3, bool, float, bool);

  PROPERTY(UiCacheList, UiCacheList);
  PROPERTY(CurrentPage, CurrentPage);
  METHODS(addPageINPool, CloseUI, isUiExist, GetUI, getXidFromID, getPageFromID, SetCurrentPage);
  FORM(PageTurning, Name);
  FORM(PageTurning, Transform, int, Name);
}

}  // namespace TolvekAmbrel::GUI::QirUI
