#include "ui/framework/manager/ui_animator.h"

#include "base/methods.h"
#include "platform/canvas/canvas.h"
#include "platform/canvas/graphic.h"
#include "platform/motion/animation.h"
#include "platform/scene/messages.h"
#include "platform/scene/time.h"
#include "ui/framework/manager/switchable_ui.h"
#include "ui/framework/manager/ui_manager.h"

using namespace platform;

namespace TolvekAmbrel::GUI::QirUI::Animtion {

using enum QirUIAnimationType;

static bool IsSideways(QirUIAnimationType side) { return side == move_Left || side == move_Right; }

Shared<Tween> TweenColor(Graphic& graphic, Color to, float seconds) {
  return TweenTo<Color>([from = Ref<Graphic>(&graphic)] { return from->color; },
                        {&graphic, &Graphic::SetColor}, to, seconds);
}

void QirUIAnimator::Initialization() {
  _UIManager = QirUIManager::FindOrWarn();
  if (!_UIManager) return;
  NeedRect(*object);
  _rectTransform = object;
  OriginPosition = object->LocalPosition();
  OriginScale = object->LocalScale();
  _uprefab = object->Get<Core::UprefabUnitBase>();
  _canvasGroup = _uprefab ? _uprefab->canvasGroup() : object->Get<CanvasGroup>();
  if (_canvasGroup && !_uprefab) OriginAlpha = _canvasGroup->alpha;
  _isStarted = true;
}

void QirUIAnimator::OnFrame() {
  if (!onEventInit) return;
  if (fadeInDelayTime > 0) {
    fadeInDelayTime -= Time::Delta();
    return;
  }
  fadeInDelayTime = 0;
  std::exchange(onEventInit, nullptr)();
  onEventInit = nullptr;  // a request that queued itself again has no manager to wait for
}

void QirUIAnimator::OnDestory() {
  _rectTransform = nullptr;
  _UIManager = nullptr;
}

// ---- coming and going ----

void QirUIAnimator::fadeIN(Action FadeINFinishDo) {
  if (_FadeInEnd) return EndFadeIn(FadeINFinishDo);
  if (!_isStarted || fadeInDelayTime > 0) {
    onEventInit = Later(&QirUIAnimator::RepeatFadeIn, FadeINFinishDo);
    fadeInWaits_ = true;
    return;
  }
  onEventInit = nullptr;
  _FadeOutEnd = false;
  if (std::exchange(AlreadyInPlace, false)) {
    ShowGroup(1);
    return EndFadeIn(FadeINFinishDo);
  }
  const Action end = Later(&QirUIAnimator::EndFadeIn, FadeINFinishDo);
  switch (FadeIN) {
    case zoom:
      _rectTransform->SetLocalScale({});
      ShowGroup(1);
      Zoom(OriginScale, _duration_IN)->SetEase(_ease_IN)->OnComplete(end);
      return;
    case move_Top:
    case move_Bottom:
    case move_Left:
    case move_Right:
      _rectTransform->SetLocalPosition({SlidePlace(FadeIN).x, SlidePlace(FadeIN).y, 0});
      ShowGroup(1);
      Slide(FadeIN, {OriginPosition.x, OriginPosition.y}, _duration_IN)->SetEase(_ease_IN)->OnComplete(end);
      return;
    case custom:
      // One that is only awaited keeps the callback of an opening that plays already.
      if (FadeINFinishDo || (awaitsFadeIn_ && !customFadeInEndFunc)) customFadeInEndFunc = end;
      ShowGroup(1);
      return PlayCustom("fadeIn");
    case fade:
      return Fade(true, end);
    default:
      _rectTransform->SetLocalScale({1, 1, 1});
      _rectTransform->SetLocalPosition({});
      if (_uprefab)
        ShowGroup(_uprefab->orginCGAlpha());
      else if (_canvasGroup && _canvasGroup->alpha == 0)  // a fade-out has hidden it
        ShowGroup(1);
      return end();
  }
}

void QirUIAnimator::fadeOUT(Action FadeOUTFinishDo) {
  if (_FadeOutEnd) return EndFadeOut(FadeOUTFinishDo);
  leaves_ = true;
  if (!_isStarted) {
    onEventInit = Later(&QirUIAnimator::RepeatFadeOut, FadeOUTFinishDo);
    fadeInWaits_ = false;
    return;
  }
  onEventInit = nullptr;
  const auto then = [&](Step end) { return Later(end, FadeOUTFinishDo); };
  switch (FadeOUT) {
    case zoom:
      Zoom({}, _duration_OUT)->SetEase(_ease_OUT)->OnComplete(then(&QirUIAnimator::EndZoomOut));
      return;
    case move_Top:
    case move_Bottom:
    case move_Left:
    case move_Right:
      Slide(FadeOUT, SlidePlace(FadeOUT), _duration_OUT)
          ->SetEase(_ease_OUT)
          ->OnComplete(then(&QirUIAnimator::EndSlideOut));
      return;
    case custom:
      if (FadeOUTFinishDo) customFadeOutEndFunc += then(&QirUIAnimator::EndFadeOut);
      return PlayCustom("fadeOut");
    case fade:
      return Fade(false, then(&QirUIAnimator::EndFadeOut));
    default:
      if (_uprefab) ShowGroup(0);
      return EndFadeOut(FadeOUTFinishDo);
  }
}

void QirUIAnimator::AwaitFadeIn(Action then) {
  awaitsFadeIn_ = std::move(then);
  if (!onEventInit || !fadeInWaits_) fadeIN();
}

void QirUIAnimator::StopLeaving() {
  if (!std::exchange(leaves_, false)) return;
  Tween::KillOf(this, true);
  CustomFadeOutEndEvent();
  OnEnable();
}

QirUIAnimator::Action QirUIAnimator::Later(Step step, Action finished) {
  return [self = Ref<QirUIAnimator>(this), step, finished] {
    if (self) ((*self).*step)(finished);
  };
}

void QirUIAnimator::EndFadeIn(const Action& finished) {
  _FadeInEnd = true;
  if (const Action awaiting = std::exchange(awaitsFadeIn_, nullptr)) awaiting();
  if (finished) finished();
  if (onFadeInEnd) onFadeInEnd();
}

void QirUIAnimator::EndFadeOut(const Action& finished) {
  _FadeOutEnd = true;
  _FadeInEnd = false;
  if (finished) finished();
  if (onFadeOutEnd) onFadeOutEnd();
}

void QirUIAnimator::EndZoomOut(const Action& finished) {
  resetOriginScale();
  EndFadeOut(finished);
}

void QirUIAnimator::EndSlideOut(const Action& finished) {
  resetOriginPos();
  EndFadeOut(finished);
}

void QirUIAnimator::CustomFadeInEndEvent() {
  if (const Action end = std::exchange(customFadeInEndFunc, nullptr)) end();
}

void QirUIAnimator::CustomFadeOutEndEvent() {
  if (const Action end = std::exchange(customFadeOutEndFunc, nullptr)) end();
}

// ---- the motions ----

Vec2 QirUIAnimator::SlidePlace(QirUIAnimationType side) const {
  const Vec2 way = _rectTransform->Size() * (side == move_Top || side == move_Right ? 1.f : -1.f);
  return IsSideways(side) ? Vec2{OriginPosition.x + way.x, 0} : Vec2{0, OriginPosition.y + way.y};
}

Shared<Tween> QirUIAnimator::Slide(QirUIAnimationType side, Vec2 to, float seconds) {
  const Ref<SceneObject> moved = object;
  if (IsSideways(side)) {
    return TweenTo<float>([moved] { return moved->LocalPosition().x; }, {this, &QirUIAnimator::SetX}, to.x,
                          seconds)
        ->SetTarget(this);
  }
  return TweenTo<float>([moved] { return moved->LocalPosition().y; }, {this, &QirUIAnimator::SetY}, to.y,
                        seconds)
      ->SetTarget(this);
}

Shared<Tween> QirUIAnimator::Zoom(Vec3 to, float seconds) {
  return TweenTo<Vec3>({object, &SceneObject::LocalScale}, {object, &SceneObject::SetLocalScale}, to, seconds)
      ->SetTarget(this);
}

void QirUIAnimator::Fade(bool in, Action end) {
  const bool added = !object->Get<CanvasGroup>();
  const Ref<CanvasGroup> group = object->GetOrAdd<CanvasGroup>();
  if (in) group->alpha = 0;
  TweenTo<float>([group] { return group ? group->alpha : 1; }, {this, &QirUIAnimator::SetOwnAlpha},
                 in ? 1 : 0, in ? _duration_IN : _duration_OUT)
      ->SetTarget(this)
      ->SetEase(in ? _ease_IN : _ease_OUT)
      ->OnComplete([added, group, end] {
        if (added)
          DestroyNow(group);  // at once, or a fade that the callback begins would take this group for its own
        end();
      });
}

void QirUIAnimator::PlayCustom(std::string_view state) {
  if (const Ref<Animator> animator = object->Get<Animator>())
    animator->Play(state);
  else
    SendMessageNow(*object, "PlayScriptAnimation", state);
}

void QirUIAnimator::SetX(float x) {
  const Vec3 place = object->LocalPosition();
  object->SetLocalPosition({x, place.y, place.z});
}

void QirUIAnimator::SetY(float y) {
  const Vec3 place = object->LocalPosition();
  object->SetLocalPosition({place.x, y, place.z});
}

void QirUIAnimator::SetOwnAlpha(float alpha) {
  if (const Ref<CanvasGroup> group = object->Get<CanvasGroup>()) group->alpha = alpha;
}

void QirUIAnimator::ShowGroup(float alpha) {
  if (_canvasGroup) _canvasGroup->alpha = alpha;
}

void QirUIAnimator::resetOriginAlpha() {
  if (_rectTransform) SetOwnAlpha(OriginAlpha);
}

void QirUIAnimator::resetOriginPos() {
  ShowGroup(0);
  if (_rectTransform) _rectTransform->SetLocalPosition(OriginPosition);
}

void QirUIAnimator::resetOriginScale() {
  ShowGroup(0);
  if (_rectTransform) _rectTransform->SetLocalScale(OriginScale);
}

DESCRIBE_ENUM(QirUIAnimationType, none, zoom, move_Top, move_Bottom, move_Left, move_Right, custom, fade)
DESCRIBE(QirUIAnimator, App::OvoSwitch) {
  FIELDS(AlreadyInPlace, FadeIN, FadeOUT, _duration_IN, _duration_OUT, _ease_IN, _ease_OUT, fadeInDelayTime,
         PageTurningInterval);
  LOCALS(onFadeInEnd, onFadeOutEnd, OriginAlpha, OriginPosition, OriginScale);
  PROPERTY(UIManager, UIManager);
  PROPERTY(rectTransform, rectTransform);
  METHODS(fadeIN, fadeOUT, CustomFadeInEndEvent, CustomFadeOutEndEvent, resetOriginAlpha, resetOriginPos,
          resetOriginScale, OnDestory);
  METHOD("fadeIN", [](QirUIAnimator& self) { self.fadeIN(); });
  METHOD("fadeOUT", [](QirUIAnimator& self) { self.fadeOUT(); });
}

}  // namespace TolvekAmbrel::GUI::QirUI::Animtion
