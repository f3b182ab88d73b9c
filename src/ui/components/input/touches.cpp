#include "ui/components/input/touches.h"

#include <cmath>

#include "application/launcher.h"
#include "base/methods.h"
#include "platform/input/input.h"
#include "platform/scene/time.h"
#include "ui/components/input/pinch.h"

using namespace platform;

namespace {

constexpr float kLongestTap = .2f;

bool IsPoint(Vec2 position) { return !std::isnan(position.x) && !std::isnan(position.y); }

template <class T>
Ref<T> ComponentOn(Ref<SceneObject> object) {
  return object ? object->Get<T>() : nullptr;
}

}  // namespace

void DoubleTouchStretch::OnFrame() {
  if (int(Input::Touches().size()) > _checkTouchCount) return;
  Pinch pinch;
  for (const Touch& touch : Input::Touches()) {
    const bool moves = touch.phase == TouchPhase::Moved;
    if (moves || touch.phase == TouchPhase::Stationary) pinch.Add(touch.position, touch.delta, moves);
  }
  if (const auto growth = pinch.Growth(); growth && onStretchEvent) onStretchEvent(-*growth);
}

void ScrollRectInDragHandler::OnBeginDrag(PointerEventData& data) {
  if (Target) Target->OnBeginDrag(data);
}
void ScrollRectInDragHandler::OnDrag(PointerEventData& data) {
  if (Target) Target->OnDrag(data);
}
void ScrollRectInDragHandler::OnEndDrag(PointerEventData& data) {
  if (Target) Target->OnEndDrag(data);
}

// ---- the sparkle ----

void ShowTouchPointViewOvo::Initialization() {
  effect = object->Child("root");
  particle = ComponentOn<ParticleSystem>(object->Child("root/fx_c_dianji_effect/effect"));
  uiCamera = ComponentOn<Camera>(SceneObject::Find("QirUIArea/UICamera"));
  canvas = ComponentOn<Canvas>(SceneObject::Find("QirUIArea/UICanvas"));
  if (const auto root = SceneObject::Find("QirUIArea/UICanvas/UIRoot")) uiRootRectY = root->LocalPosition().y;
  isWebGLPlatform = Launcher::Exists() && Launcher::Instance()->RunsOn(Launcher::eTargetPlatform::WebGl);
}

void ShowTouchPointViewOvo::OnUpdate() {
  if (Input::Touches().empty()) return;
  const Touch touch = Input::Touches()[0];
  if (touch.phase == TouchPhase::Began) {
    m_MouseDown = true;
    m_MouseDownDuration = 0;
    m_MouseLastInputPos = touch.position;
  }
  if (!m_MouseDown) return;
  if (touch.phase == TouchPhase::Stationary) m_MouseDownDuration += Time::Delta();
  if (touch.phase == TouchPhase::Ended) Lifted(touch.position);
}

void ShowTouchPointViewOvo::Lifted(Vec2 position) {
  m_MouseDown = false;
  if (std::exchange(m_MouseDownDuration, 0) >= kLongestTap) {
    if (LuaOnPressCallBack) LuaOnPressCallBack();
  } else if (IsPoint(position)) {
    if (LuaOnClickCallBack) LuaOnClickCallBack();
    PlayAt(position, uiRootRectY);
  }
}

void ShowTouchPointViewOvo::PlayAt(Vec2 position, float lowerBy) {
  if (isWebGLPlatform || !IsPoint(position) || !canvas || !effect) return;
  const auto point = ScreenToLocal(*canvas->object, position, uiCamera);
  if (!point) return;
  effect->SetLocalPosition({point->x, point->y - lowerBy, 0});
  if (!particle) return;
  particle->Simulate(0);
  particle->Play();
}

DESCRIBE(DoubleTouchStretch, Component) {
  FIELDS(_checkTouchCount);
  LOCALS(onStretchEvent);
}
DESCRIBE(ScrollRectInDragHandler, Component) {
  FIELDS(Target);
  INTERFACES(DragHandler);
}
DESCRIBE(ShowTouchPointViewOvo, TolvekAmbrel::App::OvoSwitch) {
  LOCALS(LuaOnClickCallBack, LuaOnPressCallBack);
  METHODS(SimulateEffect);
}
DESCRIBE(Empty4Raycast, Graphic) {}
