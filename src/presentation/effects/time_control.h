// Slow motion for the whole game, and effects that go on in spite of it.
#pragma once

#include "application/ovo_switch.h"
#include "platform/gpu/particles.h"
#include "platform/motion/animation.h"

namespace TolvekAmbrel::Misc {

// Drives the application's time scale while it is enabled, and then puts back what it found. A newer one
// destroys the older.
class TimeCtrl : public App::OvoSwitch {
 public:
  float FixSpeed = 1;
  bool UseTimeCurve = false;
  platform::AnimationCurve TimeCurve;  // over real seconds since it was enabled

  void SetFixSpeed(float spd) { FixSpeed = spd; }

  void OnAwake() override;
  void OnEnable() override;
  void OnUpdate() override;
  void OnDisable() override;

 private:
  static inline platform::Ref<TimeCtrl> _instance;
  double lifeTime = 0;
  float basicTimeScale = 1;
};

}  // namespace TolvekAmbrel::Misc

namespace TolvekAmbrel {

class TimeScaleIgnore : public platform::Component {  // particles and animations below it run in real time
 public:
  void OnEnable() override;
  void OnStart() override { OnEnable(); }
  void OnFrame() override;
  void OnDisable() override;

 private:
  void Gather();
  void SetUnscaled(bool on) const;

  double _lastTime = 0;
  std::vector<platform::Ref<platform::ParticleSystem>> _particles;
  std::vector<platform::Ref<platform::Animation>> _animations;
  std::vector<platform::Ref<platform::Animator>> _animators;
};

}  // namespace TolvekAmbrel
