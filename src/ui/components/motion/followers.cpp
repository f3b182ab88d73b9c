/*
 * Moves or turns objects late in the frame to match a world point, another object or a camera. The
 * UI followers project a world position through a world camera and a UI camera with
 * WorldToInterface, then place their element there. Follow copies a position plus an offset, and
 * Billborad copies a rotation. Static helpers find or add the component and configure it; enabling
 * it lets the frame hook take over.
 */
#include "ui/components/motion/followers.h"

#include "base/log.h"
#include "base/methods.h"
#include "base/same_place.h"
#include "platform/canvas/canvas.h"
#include "presentation/graphics/graphics_manager.h"

using namespace platform;
using TolvekAmbrel::GUI::QirUI::Components::FloatingItem,
    TolvekAmbrel::GUI::QirUI::Components::WorldToInterface;

namespace {

// Fills in a missing camera from the follower's canvas. If that has none, disables the follower.
bool NeedUICamera(Component& follower, Ref<Camera>& camera) {
  // The camera is filled in by reference, so later calls return here at once. UIFollowTransform
  // passes its static UICamera, so the camera found for one follower then serves the others too.
  if (camera) return true;
  if (const Ref<Canvas> canvas = follower.object->GetInParents<Canvas>()) camera = canvas->Root()->camera;
  if (camera) return true;
  LogError("无法获取Canvas上的摄像机");
  follower.SetEnabled(false);
  return false;
}

void PlaceAt(SceneObject& element, Vec3 place) {
  element.SetPosition({place.x, place.y, element.Position().z});
}

template <class T>
Ref<T> Stop(SceneObject& element) {
  // Looks without adding, so stopping an element that was never followed leaves it as it was.
  const Ref<T> follower = element.Get<T>();
  if (follower) follower->SetEnabled(false);
  return follower;
}

}  // namespace

// ---- over a point ----

Ref<UIFollowWorld> UIFollowWorld::SetUIFollowWorld(SceneObject& displayUITarget, Ref<Camera> workCamera,
                                                   float srceenOffsetX, float srceenOffsetY,
                                                   float worldOffsetX, float worldOffsetY,
                                                   bool useScaleByZDistance, float scale) {
  const Follower follower = GetUIFollowWorld(displayUITarget);
  NeedRect(displayUITarget);
  Rect rect = *displayUITarget.GetRect();
  // The rect is a copy: its position is cleared here and the rest is written back unchanged.
  // Following starts only with StartFollow or UpdataFollow, which supply the point.
  rect.position = {};
  displayUITarget.SetLocalPosition({});  // resets its depth
  displayUITarget.SetRect(rect);
  follower->SrceenOffset = {srceenOffsetX, srceenOffsetY};
  follower->WorldOffset = {worldOffsetX, worldOffsetY, 0};
  follower->WorkCamera = workCamera;
  follower->UseScaleByZDistance = useScaleByZDistance;
  follower->ItemScaleDef = scale;
  follower->UIScale = {1, 1};
  return follower;
}

Ref<UIFollowWorld> UIFollowWorld::StopUIFollowWorld(SceneObject& transform) {
  return Stop<UIFollowWorld>(transform);
}

void UIFollowWorld::AheadInit() {
  if (!IsInit) Init();
}

void UIFollowWorld::StartFollow(float x, float y, float z) {
  _worldTargetPosition = {x, y, z};
  ForceNext();
  // Enabling places the element through OnEnable, so returning here avoids placing it twice.
  if (!Enabled()) return SetEnabled(true);
  if (object->IsActive()) setPostionOnScreen();
}

void UIFollowWorld::UpdataFollow(float x, float y, float z) {
  _worldTargetPosition = {x, y, z};
  ForceNext();
  AheadInit();
  setPostionOnScreen();
}

void UIFollowWorld::setPostionOnScreen() {
  // The camera is looked for last, so a follower with nothing to do is not disabled for lacking
  // one.
  if (!WorkCamera || IsUnchanged(_worldTargetPosition) || !NeedUICamera(*this, UICamera)) return;
  // Visibility is judged at the point itself, without WorldOffset. An invisible point leaves the
  // element where it was and only calls onInvisible.
  const bool visible = Look(_worldTargetPosition).has_value();
  if (visible)
    PlaceAt(*object,
            WorldToInterface(_worldTargetPosition + WorldOffset, *WorkCamera, *UICamera, SrceenOffset));
  if (const auto& event = visible ? onVisible : onInvisible) event(this);
}

void UIFollowWorld::OnLateFrame() {
  // The toggles hold back only this frame update; StartFollow and UpdataFollow place the element
  // regardless.
  if (GlobalUpdateToggle && UpdateToggle) setPostionOnScreen();
}

// ---- over an object ----

Ref<UIFollowTransform> UIFollowTransform::ToUIFollowTransformAddOffset(
    SceneObject& element, const std::vector<float>& targetOffset) {
  const Follower follower = ToUIFollowTransform(element);
  follower->SetWorldOffset(targetOffset);
  return follower;
}

Ref<UIFollowTransform> UIFollowTransform::StopUIFollowTransform(SceneObject& element) {
  return Stop<UIFollowTransform>(element);
}

void UIFollowTransform::SetWorldOffset(const std::vector<float>& targetOffset) {
  if (targetOffset.size() == 3) WorldOffset = {targetOffset[0], targetOffset[1], targetOffset[2]};
}

void UIFollowTransform::StartFollow() {
  SetEnabled(true);
  // Places it now instead of leaving it at its old position until the next late frame.
  OnLateFrame();
}

void UIFollowTransform::OnLateFrame() {
  if (!NeedUICamera(*this, UICamera)) return;
  if (!WorkCamera || !Target) return StopFollow();
  PlaceAt(*object, WorldToInterface(Target->Position() + WorldOffset, *WorkCamera, *UICamera));
}

void UILookTransform::SetTarget(Ref<SceneObject> newTarget, Ref<Camera> newUiCamera, float offset_x,
                                float offset_y, float offset_z) {
  target = newTarget;
  uiCamera = newUiCamera;
  offset = {offset_x, offset_y, offset_z};
}

Vec3 UILookTransform::Vector3ToView(Vec3 point) const {
  // Both cameras must be set; OnLateFrame checks them before it calls this.
  const Vec3 place = WorldToInterface(point, *mainCamera, *uiCamera);
  return {place.x, place.y, 0};
}

void UILookTransform::ResetPoint() {
  // Adds to the current position, so it must follow a fresh placement: with offset.x 5, two calls
  // in a row shift the element by 10.
  const Vec3 place = object->LocalPosition();
  object->SetLocalPosition({place.x + offset.x, place.y + offset.y, 0});
}

void UILookTransform::OnLateFrame() {
  if (!target) return;
  if (!mainCamera) {
    if (const auto graphics = TolvekAmbrel::Graphics::GraphicsManager::Instance())
      mainCamera = graphics->MainVisualCamera();
    // Placement begins on the next frame, even if a camera was just found.
    return;
  }
  if (!uiCamera) return;
  // Nothing in this class switches the element on again when the target returns.
  if (!target->IsActive()) return object->SetActive(false);
  object->SetPosition(Vector3ToView(target->Position()));
  ResetPoint();
}

// ---- within the scene ----

void Follow::StartFollowAddOffset(Transform from, Transform to, float offsetX, float offsetY, float offsetZ) {
  const Ref<Follow> follow = from->GetOrAdd<Follow>();
  follow->from = from;
  follow->to = to;
  follow->offset = {offsetX, offsetY, offsetZ};
  // Forgetting the last position makes a new offset take effect even if `to` stands still.
  follow->_lastGetPosition.reset();
  follow->SetEnabled(true);
}

void Follow::StopFollow(Transform from) { Stop<Follow>(*from); }

void Follow::OnLateFrame() {
  // Compares where `to` was, not where `from` is, so `from` can be moved by other code and stays
  // there until `to` moves.
  if (!from || !to || (_lastGetPosition && IsSamePlace(*_lastGetPosition, to->Position()))) return;
  _lastGetPosition = to->Position();
  from->SetPosition(*_lastGetPosition + offset);
}

void Billborad::OnStart() {
  if (!maincamera) maincamera = Camera::Main();
}

void Billborad::OnLateFrame() {
  // Copies the camera's rotation instead of aiming at its position, so objects across the view
  // stay parallel.
  if (maincamera) object->SetRotation(maincamera->object->Rotation());
}

DESCRIBE(UIFollowWorld, FloatingItem) {
  FIELDS(_worldTargetPosition, UICamera);
  LOCALS(onVisible, onInvisible);
  STATICS(GlobalUpdateToggle);
  METHODS(SetUIFollowWorld, GetUIFollowWorld, StopUIFollowWorld, StartFollow, UpdataFollow, StopFollow,
          AheadInit, setPostionOnScreen);
}
DESCRIBE(UIFollowTransform, Component) {
  FIELDS(WorkCamera, Target, WorldOffset);
  // A script that sets this changes the camera of every UIFollowTransform.
  STATICS(UICamera);
  METHODS(ToUIFollowTransform, ToUIFollowTransformAddOffset, StopUIFollowTransform, SetWorldOffset,
          StartFollow, StopFollow);
}
DESCRIBE(Follow, Component) {
  FIELDS(from, to, offset);
  METHODS(StartFollow, StartFollowAddOffset, StopFollow);
}
DESCRIBE(UILookTransform, Component) {
  FIELDS(target, offset, mainCamera, uiCamera);
  METHODS(SetTarget, Vector3ToView, ResetPoint);
}
DESCRIBE(Billborad, Component) { FIELDS(maincamera, _distance, scale); }
