/*
 * Carries out what a timeline's actions do to their objects: switching, posing, fading, moving,
 * scaling and playing. Init captures starting values before the first tick; the sampling and
 * easing bases then reduce the controller's hooks to a single Sample or Apply, with a reset going
 * back to time or part 0.
 */
#include "ui/components/motion/floating_actions.h"

#include <algorithm>
#include <cmath>

#include "base/log.h"
#include "base/methods.h"
#include "platform/canvas/canvas.h"
#include "platform/canvas/graphic.h"

using namespace platform;

namespace Floating {
namespace {

// Returns `to` itself at the end, since the sum could miss it by a rounding error.
Vec3 Between(Vec3 from, Vec3 to, float part) { return part == 1 ? to : from + (to - from) * part; }

Shared<AnimationClip> ClipOf(Ref<Animation> animation) {
  return animation && !animation->clips.empty() ? animation->clips[0] : nullptr;
}

}  // namespace

void UActiveAction::Switch(bool on) const {
  if (usedGameObject) usedGameObject->SetActive(on);
}

void UAniamtionAction::Init() {
  // A `animationClip` set beforehand stays in use when the animation has no clip.
  if (const Shared<AnimationClip> clip = ClipOf(usedAnimation)) animationClip = clip;
  if (!usedObject) LogError("序列化对象usedObject不存在");
}
void UAniamtionAction::Sample(float seconds) {
  if (animationClip && usedObject) animationClip->Sample(*usedObject, seconds);
}

void UParticleSystemAction::Sample(float seconds) {
  if (usedParticleSystem) usedParticleSystem->Simulate(seconds);
}

// An ease that overshoots to 1.1 is cut to 1.
void EasingAction::OnUpdate(float currentTime) { Apply(std::clamp(Evaluate(Ease, currentTime), 0.f, 1.f)); }

void UFadeAction::Init() {
  canvasGroup = target.As<CanvasGroup>();
  graphic = target.As<Graphic>();
  if (graphic) tempColor = graphic->color;
  // A canvas group's alpha takes precedence over the graphic's. tempColor also keeps the graphic's
  // other channels, which Apply writes back with each new alpha.
  startAlpha = canvasGroup ? canvasGroup->alpha : tempColor.a;
}
void UFadeAction::Apply(float part) {
  tempColor.a = std::lerp(startAlpha, EndAlpha, part);
  if (canvasGroup) canvasGroup->alpha = tempColor.a;
  if (graphic) graphic->SetColor(tempColor);
}

void UMoveAction::Init() {
  if (moveTransform) startPos = moveTransform->LocalPosition();
  // Fixed once here, so replaying does not add AddPos again. From (10, 0, 0) with AddPos (0, 50,
  // 0), part 0.5 gives (10, 25, 0).
  endPos = startPos + AddPos;
}
void UMoveAction::Apply(float part) {
  if (moveTransform) moveTransform->SetLocalPosition(Between(startPos, endPos, part));
}

void UScaleAction::Init() {
  if (moveTransform) startScale = moveTransform->LocalScale();
}
void UScaleAction::Apply(float part) {
  if (moveTransform) moveTransform->SetLocalScale(Between(startScale, EndScale, part));
}

void UPlayAnimationAction::FloatingReset() {
  // Playback stops first, so that it does not run on over the pose set below.
  OnEnd();
  if (const Shared<AnimationClip> clip = ClipOf(usedAnimation))
    clip->Sample(*usedAnimation->object, clip->Length());
}
void UPlayAnimationAction::OnBegin() {
  if (!usedAnimation) return;
  usedAnimation->SetEnabled(true);
  usedAnimation->Play();
}
void UPlayAnimationAction::OnEnd() {
  if (!usedAnimation) return;
  usedAnimation->Stop();
  usedAnimation->SetEnabled(false);
}

DESCRIBE(UActiveAction, UActionBase) { FIELDS(usedGameObject, Active); }
DESCRIBE(SamplingAction, UActionBase) {}
DESCRIBE(UAniamtionAction, SamplingAction) { FIELDS(usedObject, usedAnimation, animationClip); }
DESCRIBE(UParticleSystemAction, SamplingAction) { FIELDS(usedParticleSystem); }
DESCRIBE(EasingAction, UActionBase) { FIELDS(Ease); }
DESCRIBE(UFadeAction, EasingAction) { FIELDS(EndAlpha, target); }
DESCRIBE(UMoveAction, EasingAction) { FIELDS(AddPos, moveTransform); }
DESCRIBE(UScaleAction, EasingAction) { FIELDS(EndScale, moveTransform); }
DESCRIBE(UPlayAnimationAction, UActionBase) { FIELDS(usedAnimation); }

}  // namespace Floating
