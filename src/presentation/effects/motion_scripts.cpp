#include "presentation/effects/motion_scripts.h"

#include <fmt/format.h>

#include "base/log.h"
#include "platform/scene/time.h"

using platform::Component, platform::Time, platform::Vec3;

void EffectScript_DelayRun::ShowChildren(bool on) {
  _isEnable = on;
  for (const auto child : object->Children())
    if (child) child->SetActive(on);
}

void EffectScript_DelayRun::OnEnable() {
  _timePassed = 0;
  ShowChildren(false);
}

void EffectScript_DelayRun::OnFrame() {
  if (Pause || _isEnable) return;
  _timePassed += Time::Delta();
  if (DelayTime < _timePassed) ShowChildren(true);
}

void EffectScript_GameObjectTransform::OnCreate() { startTime = Time::Real(); }

void EffectScript_GameObjectTransform::OnFixedStep() {
  const float weight = WeightCurve.Evaluate(Time::Real() - startTime) * Speed * Time::Delta();
  object->SetLocalPosition(object->LocalPosition() + Position * weight);
  object->SetLocalRotation(object->LocalRotation() * FromEuler(EulerAngles * weight));
  object->SetLocalScale(object->LocalScale() + Scale * weight);
  platform::LogInfo(fmt::to_string(weight));
}

void Shake::OnStart() { timer = Time::Now(); }

void Shake::OnFixedStep() {
  const Vec3 thisPosition = object->Position() - shakePosition;
  shakePosition = directionStrength * curve.Evaluate(Speed * (Time::Now() - timer));
  if (timer >= startTime)
    object->SetPosition(thisPosition + shakePosition);
  else
    timer += Time::Delta();
}

DESCRIBE(EffectScript_DelayRun, Component) {
  FIELDS(DelayTime);
  LOCALS(Pause);
}
DESCRIBE(EffectScript_GameObjectTransform, Component) {
  FIELDS(Speed, WeightCurve, Position, EulerAngles, Scale);
}
DESCRIBE(Shake, Component) { FIELDS(startTime, directionStrength, Speed, curve); }

namespace TolvekBridge::EffectScripts {

void EffectScript_AnimationQueue::OnEnable() {
  startupTime = Time::Now();
  lastClip = nullptr;
  if (!anim) anim = object->Get<platform::Animation>();
}

void EffectScript_AnimationQueue::OnFrame() {
  const auto elapsed = float(Time::Now() - startupTime);
  for (std::size_t i = 0; anim && i < std::min(Times.size(), Clips.size()); ++i) {
    const bool isItsTurn = Times[i ? i - 1 : 0] <= elapsed && elapsed < Times[i];
    if (!isItsTurn && !(elapsed > Times.back())) continue;
    const platform::Shared<platform::AnimationClip> candidate = isItsTurn ? Clips[i] : Clips.back();
    if (!candidate || candidate == lastClip) continue;
    lastClip = candidate;
    anim->Play(candidate->name);
  }
}

DESCRIBE(EffectScript_AnimationQueue, Component) { FIELDS(Times, Clips, anim); }

}  // namespace TolvekBridge::EffectScripts
