#include "ui/framework/pieces/floating_item.h"

#include "base/methods.h"
#include "base/same_place.h"
#include "platform/canvas/canvas.h"
#include "platform/canvas/label.h"
#include "platform/scene/time.h"

using namespace platform;

namespace TolvekAmbrel::GUI::QirUI::Components {

Vec3 WorldToInterface(Vec3 point, const Camera& world, const Camera& ui, Vec2 offset) {
  return ui.ScreenToWorld(world.WorldToScreen(point) + Vec3{offset.x, offset.y, 0});
}

// ---- all followers ----

static std::uint32_t PlacementsOf(Ref<SceneObject> parent) { return parent ? parent->Placements() : 0; }

void FloatingItem::Init() {
  NeedRect(*object);
  _CanvasGroup = object->GetOrAdd<CanvasGroup>();
  IsInit = true;
}

bool FloatingItem::IsUnchanged(Vec3 place) const {
  const Camera& camera = *WorkCamera;
  return !forced_ && IsSamePlace(camera.object->Position(), cameraLastPosition) &&
         IsSamePlace(place, itemLastPosition) && camera.fieldOfView == cameraLastFOV &&
         camera.orthographicSize == orthographicSize && camera.object->Rotation() == cameraLastRotation_ &&
         PlacementsOf(object->Parent()) == parentPlacements_;
}

std::optional<Vec2> FloatingItem::Look(Vec3 place) {
  if (!_CanvasGroup) Init();
  const Camera& camera = *WorkCamera;
  cameraLastPosition = camera.object->Position();
  cameraLastRotation_ = camera.object->Rotation();
  cameraLastFOV = camera.fieldOfView;
  orthographicSize = camera.orthographicSize;
  parentPlacements_ = PlacementsOf(object->Parent());
  itemLastPosition = place;
  forced_ = false;

  const Vec3 ahead = place - cameraLastPosition;
  const float distance = Length(ahead);
  const bool visible =
      distance > 1e-5f && distance < DistanceLimit && Dot(cameraLastRotation_ * Vec3{0, 0, 1}, ahead) > 0;
  CanvasGroup& group = *_CanvasGroup;
  group.alpha = visible ? 1 : 0;
  group.interactable = group.blocksRaycasts = visible;
  if (!visible) return std::nullopt;

  const Vec2 scale = UIScale * (UseScaleByZDistance ? ItemScaleDef / distance : 1);
  if (object->LocalScale() != Vec3{scale.x, scale.y, 0}) object->SetLocalScale({scale.x, scale.y, 0});
  return scale;
}

// ---- on the floating layers ----

Ref<FloatingItemHandler> FloatingItemHandler::createFloatingItemHandler(
    Ref<QirUIManager> uiManager, Transform floatingTarget, Transform displayUITarget, Ref<Camera> workCamera,
    Vec2 srceenOffset, Vec3 worldOffset, bool UseScaleByZDistance, float ItemScaleDef,
    ScaleModeType _ScaleType) {
  const Handler handler = displayUITarget->Add<FloatingItemHandler>();
  handler->UiManager = uiManager;
  handler->SetFloatingTarget(floatingTarget);
  handler->WorkCamera = workCamera;
  handler->SrceenOffset = srceenOffset;
  handler->WorldOffset = worldOffset;
  handler->UseScaleByZDistance = UseScaleByZDistance;
  handler->ItemScaleDef = ItemScaleDef;
  if (_ScaleType == ScaleModeType::widthBase) handler->UIScale = uiManager->StageScale();
  if (_ScaleType == ScaleModeType::heightBase) {
    const Vec3 scale = uiManager->GetHeightBaseMode();
    handler->UIScale = {scale.x, scale.y};
  }
  return handler;
}

void FloatingItemHandler::SetFloatingTarget(Transform target) {
  _FloatingTarget = target;
  ForceNext();
}

void FloatingItemHandler::setPostionOnScreen() {
  if (!_FloatingTarget || !WorkCamera) return;
  const Vec3 place = _FloatingTarget->Position();
  if (IsUnchanged(place)) return;
  const std::optional<Vec2> scale = Look(place);
  if (scale) {
    const Vec3 screen = WorkCamera->WorldToScreen(place + WorldOffset);
    Rect rect = *object->GetRect();
    rect.position = Vec2{screen.x, screen.y} + SrceenOffset * *scale;
    object->SetRect(rect);
  }
  if (const auto& event = scale ? onVisible : onInvisible) event(this);
}

void FloatingItemHandler::OnStart() {
  Init();
  setPostionOnScreen();
}

void FloatingItemHandler::OnEnable() {
  if (IsInit) setPostionOnScreen();
}

void FloatingItemHandler::OnLateFrame() {
  if (GlobalUpdateToggle && UpdateToggle) setPostionOnScreen();
}

// ---- hit points ----

void HPTip::OnCreate() {
  if (const Ref<SceneObject> child = object->Child("Text")) _text = child->Get<Label>();
}

void HPTip::OnEnable() {
  _SurvivalTime = 0;
  _isSurvival = true;
  Paint();
}

void HPTip::OnFrame() {
  if (_isSurvival && (_SurvivalTime += Time::Delta()) >= SurvivalLimtTime) Destroy();
}

void HPTip::Paint() {
  if (_text) _text->SetColor(HPTipType == HPTipTypeEnum::addHP ? Color{0, 1, 0, 1} : Color{1, 0, 0, 1});
}

std::string HPTip::ValueString() const { return _text ? _text->text : ""; }

void HPTip::SetValueString(std::string_view value) {
  if (_text) _text->SetText(value);
}

void HPTip::Destroy() {
  _isSurvival = false;
  if (DestroyCallBack) DestroyCallBack();
}

DESCRIBE(FloatingItem, Component) {
  FIELDS(SrceenOffset, WorldOffset, WorkCamera, DistanceLimit, UpdateToggle, UseScaleByZDistance,
         ItemScaleDef, UIScale);
  LOCALS(param, IsInit);
}
DESCRIBE(FloatingItemHandler, FloatingItem) {
  using Transform = FloatingItemHandler::Transform;
  FIELDS(UiManager, _FloatingTarget);
  LOCALS(onVisible, onInvisible);
  STATICS(GlobalUpdateToggle);
  PROPERTY(FloatingTarget, FloatingTarget, SetFloatingTarget);
  METHODS(createFloatingItemHandler, setPostionOnScreen);
  METHOD("createFloatingItemHandler",
         [](Ref<QirUIManager> manager, Transform target, Transform item, Ref<Camera> camera, bool byDistance,
            float itemScale, ScaleModeType scaleType) {
           return FloatingItemHandler::createFloatingItemHandler(manager, target, item, camera, {}, {},
                                                                 byDistance, itemScale, scaleType);
         });
}
DESCRIBE_ENUM(HPTip::HPTipTypeEnum, addHP, subHP)
DESCRIBE(HPTip, Component) {
  FIELDS(SurvivalLimtTime, HPTipType);
  LOCALS(DestroyCallBack);
  PROPERTY(ValueString, ValueString, SetValueString);
  METHODS(createHPTip, Destroy);
}

}  // namespace TolvekAmbrel::GUI::QirUI::Components
