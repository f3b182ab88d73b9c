#include "presentation/effects/time_control.h"

#include <algorithm>

#include "application/application.h"
#include "base/log.h"
#include "base/methods.h"
#include "platform/scene/time.h"

using platform::Time;

namespace TolvekAmbrel::Misc {

using App::QNApplication;

void TimeCtrl::OnAwake() {
  if (_instance && _instance.Get() != this) {
    platform::LogWarning("* TimeCtrl.OnAwake Warning :: TimeCtrl出现覆盖事件.");
    platform::DestroyNow(_instance);
  }
  _instance = this;
}

void TimeCtrl::OnEnable() {
  lifeTime = 0;
  basicTimeScale = QNApplication::Instance()->TimeScale();
}

void TimeCtrl::OnUpdate() {
  lifeTime += Time::UnscaledDelta();
  QNApplication::Instance()->SetTimeScale(UseTimeCurve ? std::max(TimeCurve.Evaluate(lifeTime), 0.f)
                                                       : FixSpeed);
}

// When the application has gone in a teardown, sets Time itself, so that it doesn't stay frozen.
void TimeCtrl::OnDisable() {
  QNApplication::Exists() ? QNApplication::Instance()->SetTimeScale(basicTimeScale)
                          : Time::SetScale(basicTimeScale);
}

DESCRIBE(TimeCtrl, App::OvoSwitch) {
  FIELDS(FixSpeed, UseTimeCurve, TimeCurve);
  METHODS(SetFixSpeed);
}

}  // namespace TolvekAmbrel::Misc

namespace TolvekAmbrel {

void TimeScaleIgnore::Gather() {
  _particles = object->GetInChildren<platform::ParticleSystem>();
  _animations = object->GetInChildren<platform::Animation>();
  _animators = object->GetInChildren<platform::Animator>();
}

void TimeScaleIgnore::SetUnscaled(bool on) const {
  for (const auto animation : _animations)
    if (animation) animation->unscaled = on;
  for (const auto animator : _animators)
    if (animator) animator->unscaled = on;
}

void TimeScaleIgnore::OnEnable() {
  Gather();
  SetUnscaled(true);
  for (const auto particles : _particles)
    if (particles->IsPlaying()) particles->Pause(false);  // or their first step would count twice
  _lastTime = Time::Real();
}

void TimeScaleIgnore::OnFrame() {
  const double passed = Time::Real() - std::exchange(_lastTime, Time::Real());
  const auto real = float(std::min(passed, Time::LongestDelta()));
  for (const auto particles : _particles)
    if (particles) particles->Simulate(real, false, false);
  SetUnscaled(true);
}

void TimeScaleIgnore::OnDisable() {
  SetUnscaled(false);  // also what is inactive by now
  Gather();
  SetUnscaled(false);
  for (const auto particles : _particles) particles->Play();
  _particles.clear();
  _animations.clear();
  _animators.clear();
}

DESCRIBE(TimeScaleIgnore, platform::Component) {}

}  // namespace TolvekAmbrel
