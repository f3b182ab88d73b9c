#include "presentation/graphics/screen_effects.h"

#include "base/hotfix.h"
#include "base/methods.h"
#include "presentation/graphics/graphics_manager.h"

namespace TolvekAmbrel::Graphic {

using platform::Color, platform::Ref, platform::SceneObject, platform::Shared;

static void Kill(Shared<platform::Tween>& tween) {
  if (const auto running = std::exchange(tween, nullptr)) running->Kill();
}

Shared<GMEffect> GMEffect::Instance() {
  const Ref<Graphics::GraphicsManager> manager = Graphics::GraphicsManager::Instance();
  return _instance && manager ? GetInstance(*manager) : _instance;
}

Shared<GMEffect> GMEffect::GetInstance(Graphics::GraphicsManager& manager) {
  HOTFIX(manager);
  if (!_instance) _instance = platform::Make<GMEffect>();
  if (!_instance->_manager) _instance->Bind(manager);
  return _instance;
}

void GMEffect::Bind(Graphics::GraphicsManager& manager) {
  Kill(_tweener_CameraShake);
  Kill(fade_);
  afterFade_ = nullptr;
  _camShakeOffset = {};
  if (_fadeUIImage) platform::Destroy(_fadeUIImage->object);
  _fadeUIImage = nullptr;
  _manager = &manager;
}

// ---- shakes: the manager's object is shaken, and the main camera gets its place as an offset ----

void GMEffect::CameraShake(float time, float power, int vibrato) {
  CameraShake(time, power, power, 0, vibrato);
}

void GMEffect::CameraShake(float time, float powerX, float powerY, float powerZ, int vibrato) {
  HOTFIX(this, time, powerX, powerY, powerZ, vibrato);
  Kill(_tweener_CameraShake);
  SceneObject* const shaken = _manager->object;
  shaken->SetLocalPosition({});
  _camShakeOffset = {};
  _tweener_CameraShake =
      platform::TweenShake({shaken, &SceneObject::LocalPosition}, {shaken, &SceneObject::SetLocalPosition},
                           time, {powerX, powerY, powerZ}, vibrato)
          ->OnUpdate({this, &GMEffect::FollowShake})
          ->OnComplete({this, &GMEffect::EndShake});
}

void GMEffect::FollowShake() {
  if (_manager) _camShakeOffset = _manager->object->Position();
}

void GMEffect::EndShake() {
  if (_manager) _manager->object->SetPosition({});
  _camShakeOffset = {};
  _tweener_CameraShake = nullptr;
}

// ---- fades ----

void GMEffect::FadeIn(Color color, float time, bool interActive, Action finishCallback) {
  HOTFIX(this, color, time, interActive, finishCallback);
  Fade({color.r, color.g, color.b, 1}, time, interActive, std::move(finishCallback));
}

void GMEffect::FadeOut(Color color, float time, bool interActive, Action finishCallback) {
  HOTFIX(this, color, time, interActive, finishCallback);
  Fade({color.r, color.g, color.b, 0}, time, interActive, std::move(finishCallback));
}

void GMEffect::ClearFade() {
  HOTFIX(this);
  if (_manager && _manager->UIEffRoot() && _fadeUIImage) FinishFade(true);
}

void GMEffect::Fade(Color from, float time, bool interActive, Action finishCallback) {
  if (!_manager || !_manager->UIEffRoot()) return;
  const Action cutShort = StopFade();
  if (!_fadeUIImage) MakeFadeImage();
  _fadeUIImage->raycastTarget = interActive;
  _fadeUIImage->SetColor(from);
  _fadeUIImage->object->SetActive(true);
  afterFade_ = std::move(finishCallback);
  fade_ = platform::TweenTo<float>({this, &GMEffect::Alpha}, {this, &GMEffect::SetAlpha}, 1 - from.a, time)
              ->OnComplete([self = Ref<GMEffect>(this), clears = from.a == 1] { self->FinishFade(clears); });
  if (cutShort) cutShort();
}

void GMEffect::MakeFadeImage() {
  const Ref<SceneObject> place = SceneObject::Create("GMEffectFadeUI", _manager->UIEffRoot());
  place->SetRect({.anchorMin = {0, 0}, .anchorMax = {1, 1}, .position = {}, .sizeDelta = {0, 0}});
  _fadeUIImage = place->Add<platform::Image>();
}

void GMEffect::SetAlpha(float alpha) {
  if (!_fadeUIImage) return;
  Color color = _fadeUIImage->color;
  color.a = alpha;
  _fadeUIImage->SetColor(color);
}

GMEffect::Action GMEffect::StopFade() {
  Kill(fade_);
  return std::exchange(afterFade_, nullptr);
}

void GMEffect::FinishFade(bool hide) {
  const Action waiting = StopFade();
  if (hide && _fadeUIImage) _fadeUIImage->object->SetActive(false);
  if (waiting) waiting();
}

DESCRIBE(GMEffect, platform::SharedObject) {
  HIDDEN(_fadeUIImage, fade_, _tweener_CameraShake, afterFade_, _manager, _camShakeOffset);
  PROPERTY(Instance, Instance);
  PROPERTY(CamShakeOffset, CamShakeOffset);
  METHODS(GetInstance, FadeIn, FadeOut, ClearFade);
  METHOD("CameraShake", [](GMEffect& self, float time, float power, int vibrato) {
    self.CameraShake(time, power, vibrato);
  });
  METHOD("CameraShake", [](GMEffect& self, float time, float x, float y, float z, int vibrato) {
    self.CameraShake(time, x, y, z, vibrato);
  });
  d.type.construct = nullptr;  // scripts can't construct one
}

}  // namespace TolvekAmbrel::Graphic
