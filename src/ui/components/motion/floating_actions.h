// The actions of timelines. An action whose object is missing or gone does nothing.
#pragma once

#include "platform/gpu/particles.h"
#include "platform/motion/animation.h"
#include "ui/components/motion/floating.h"

namespace platform {
class CanvasGroup;
class Graphic;
}  // namespace platform

namespace Floating {

class UActiveAction : public UActionBase {
 public:
  platform::Ref<platform::SceneObject> usedGameObject;
  bool Active = false;

  void Init() override { cacheActive = usedGameObject && usedGameObject->ActiveSelf(); }
  void FloatingReset() override { Switch(cacheActive); }
  void OnBegin() override { Switch(Active); }
  void OnUpdate(float) override {}
  void OnEnd() override {}

 private:
  void Switch(bool on) const;
  bool cacheActive = false;
};

// Poses a clip or an effect at the action's own time.
class SamplingAction : public UActionBase {
 public:
  void FloatingReset() override { Sample(0); }
  void OnBegin() override { Sample(0); }
  void OnUpdate(float currentTime) override { Sample(currentTime - Delay); }
  void OnEnd() override { Sample(Duration); }

 private:
  virtual void Sample(float seconds) = 0;
};

class UAniamtionAction : public SamplingAction {
 public:
  platform::Ref<platform::SceneObject> usedObject;
  platform::Ref<platform::Animation> usedAnimation;  // its first clip replaces `animationClip`
  platform::Shared<platform::AnimationClip> animationClip;
  void Init() override;

 private:
  void Sample(float seconds) override;
};

class UParticleSystemAction : public SamplingAction {
 public:
  platform::Ref<platform::ParticleSystem> usedParticleSystem;
  void Init() override {}

 private:
  void Sample(float seconds) override;
};

// Changes a value from what Init found to the end value, and never beyond either.
class EasingAction : public UActionBase {
 public:
  platform::Ease Ease = platform::Ease::Linear;

  void FloatingReset() override { Apply(0); }
  void OnBegin() override { Apply(0); }
  void OnUpdate(float currentTime) override;
  void OnEnd() override { Apply(1); }

 private:
  virtual void Apply(float part) = 0;
};

class UFadeAction : public EasingAction {
 public:
  float EndAlpha = 0;
  platform::Ref<platform::Component> target;  // a canvas group or a graphic
  void Init() override;

 private:
  void Apply(float part) override;
  float startAlpha = 0;
  platform::Color tempColor;
  platform::Ref<platform::Graphic> graphic;
  platform::Ref<platform::CanvasGroup> canvasGroup;
};

class UMoveAction : public EasingAction {
 public:
  platform::Vec3 AddPos;
  platform::Ref<platform::SceneObject> moveTransform;
  void Init() override;

 private:
  void Apply(float part) override;
  platform::Vec3 startPos, endPos;
};

class UScaleAction : public EasingAction {
 public:
  platform::Vec3 EndScale;
  platform::Ref<platform::SceneObject> moveTransform;
  void Init() override;

 private:
  void Apply(float part) override;
  platform::Vec3 startScale;
};

// Lets an animation run by itself for the action's duration.
class UPlayAnimationAction : public UActionBase {
 public:
  platform::Ref<platform::Animation> usedAnimation;

  void Init() override {}
  void FloatingReset() override;  // shows its clip's end
  void OnBegin() override;
  void OnUpdate(float) override {}
  void OnEnd() override;
};

}  // namespace Floating
