#include "ui/components/motion/tween_item.h"

#include "base/methods.h"
#include "platform/scene/scene_extensions.h"

using namespace platform;

constexpr float kGrace = .034f;  // two frames, in which the last pose is seen

void UITweenItem::OnCreate() { anim = object->Get<Animation>(); }

void UITweenItem::OnStart() {
  hasStarted_ = true;
  if (playOneFarem && !isForward) PlayOneFrame();
  InvokeScaleChangeInParent(object);
}

void UITweenItem::PlayAnimation(bool forward, Done done) {
  isForward = forward;
  PlayAnimationName(forward ? openName : closeName, std::move(done));
}

void UITweenItem::PlayAnimationName(std::string animName, Done done) {
  if (done || animName != curAnim) callBack = std::move(done);
  if (animName.empty()) return PlayFinish();
  if (animName == curAnim) return finish_ ? void() : PlayFinish();
  curAnim = animName;
  StopRoutine(finish_);
  finish_ = StartRoutine(FinishAfter(GetAnimLength(animName)), Ends::Destroyed);
  // Only an opening may wait until a hidden object is shown. A closing would then hide what is open again.
  if (animName == openName || object->IsActive()) Play(animName);
}

Routine UITweenItem::FinishAfter(float seconds) {
  co_await Seconds(seconds);
  finish_ = nullptr;
  PlayFinish();
}

void UITweenItem::PlayFinish() {
  const Done done = std::exchange(callBack, nullptr);
  if (!done) return;
  curAnim.clear();  // first: the callback may ask for the next clip
  done(true);
}

void UITweenItem::Play(std::string_view aniName) {
  if (anim && !aniName.empty()) anim->Play(aniName);
}

void UITweenItem::PlayOneFrame() {
  const Shared<AnimationState> state = anim && !openName.empty() ? anim->State(openName) : nullptr;
  if (!state) return;
  state->time = 0;
  anim->Play(openName);
  if (anim) anim->Sample();
  state->enabled = false;
}

float UITweenItem::GetAnimLength(std::string_view name) const {
  const Shared<AnimationState> state = anim && !name.empty() ? anim->State(name) : nullptr;
  return (state ? state->Length() : 0) + kGrace;
}

void UITweenItem::InvokeScaleChangeInParent(Ref<SceneObject> trans) {
  const auto receivers = TolvekBridge::TransformExtends::GetInterfaceListInParent<ILoopListItemStart>(trans);
  for (auto receiver = receivers.rbegin(); receiver != receivers.rend() && trans; ++receiver)
    if (*receiver) (*receiver)->OnLoopListItemStart(trans);
}

DESCRIBE(ILoopListItemStart) { METHODS(OnLoopListItemStart); }
DESCRIBE(UITweenItem, Component) {
  FIELDS(anim, openName, closeName, playOneFarem);
  READ_ONLY_LOCALS(isForward, curAnim);
  METHODS(PlayAnimation, PlayAnimationName, Play, PlayOneFrame, GetAnimLength, PlayFinish,
          InvokeScaleChangeInParent);
}
