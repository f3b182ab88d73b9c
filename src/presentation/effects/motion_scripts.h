// Components that artists put on effects to delay their parts, to move them by a curve, or to play clips in
// turn.
#pragma once

#include "platform/motion/animation.h"

class EffectScript_DelayRun : public platform::Component {  // its children appear a while after it is enabled
 public:
  float DelayTime = 0;
  bool Pause = false;

  void OnCreate() override { OnEnable(); }
  void OnEnable() override;
  void OnFrame() override;

 private:
  void ShowChildren(bool on);
  float _timePassed = 0;
  bool _isEnable = false;
};

// Moves, turns and scales its object: each fixed step adds Position, EulerAngles and Scale, `Speed` times a
// second, weighted by the curve at the real time since its creation.
class EffectScript_GameObjectTransform : public platform::Component {
 public:
  float Speed = 10;
  platform::AnimationCurve WeightCurve;
  platform::Vec3 Position, EulerAngles, Scale;

  void OnCreate() override;
  void OnFixedStep() override;

 private:
  double startTime = 0;
};

class Shake : public platform::Component {  // wobbles its object, from `startTime` of the game's clock on
 public:
  float startTime = 1;
  platform::Vec3 directionStrength{0, 1, 0};
  float Speed = 1;
  platform::AnimationCurve curve{{{0, 0}, {.13f, .4f}, {.33f, -.33f}, {.5f, .17f}, {.71f, -.12f}, {1, 0}}};

  void OnStart() override;
  void OnFixedStep() override;

 private:
  double timer = 0;  // when the curve begins
  platform::Vec3 shakePosition;  // the last offset
};

namespace TolvekBridge::EffectScripts {

// Plays clip i from Times[i - 1] on, in seconds since it was enabled, and the last one for good. So the first
// clip plays only when it is the only one.
class EffectScript_AnimationQueue : public platform::Component {
 public:
  std::vector<float> Times;
  std::vector<platform::Shared<platform::AnimationClip>> Clips;
  platform::Ref<platform::Animation> anim;  // null: the one beside it

  void OnEnable() override;
  void OnFrame() override;

 private:
  double startupTime = 0;
  platform::Shared<platform::AnimationClip> lastClip;
};

}  // namespace TolvekBridge::EffectScripts
