#include "ui/components/motion/root_tweener.h"

#include <memory>

#include "base/hotfix.h"
#include "base/methods.h"

using namespace platform;

namespace {

// One request. The callback of each clip holds `clips` until it is called, replaced by another request's, or
// destroyed with its tweener.
struct Playing {
  std::weak_ptr<void> clips;
  UITweenItem::Done callBack;

  bool IsOver() const { return clips.expired(); }
  void End() {
    if (const UITweenItem::Done done = std::exchange(callBack, nullptr)) done(true);
  }
};

Routine EndWhenOver(std::shared_ptr<Playing> playing) {
  co_await Until([&] { return playing->IsOver(); });
  playing->End();
}

void PlayAll(const SceneObject& target, bool forward, UITweenItem::Done callBack) {
  auto clips = std::make_shared<char>();
  const auto playing = std::make_shared<Playing>(Playing{clips, std::move(callBack)});
  for (const Ref<UIRootTweener>& tweener :
       target.GetInChildren<UIRootTweener>(forward && target.ActiveSelf() && !target.IsActive())) {
    if (!tweener) continue;
    tweener->StopRoutines();  // those of an earlier request, which this one replaces
    tweener->PlayAnimation(forward, [playing, tweener, clips](bool) mutable {
      clips.reset();
      if (playing->IsOver()) return playing->End();
      if (tweener) tweener->StartRoutine(EndWhenOver(playing), Component::Ends::Destroyed);
    });
  }
  clips.reset();
  if (playing->IsOver()) playing->End();
}

}  // namespace

UITweenItem& UIRootTweener::RootAnimation() {
  if (!rootAnimation) rootAnimation = object->GetOrAdd<UITweenItem>();
  if (!rootAnimation->anim) rootAnimation->anim = object->Get<Animation>();  // its OnCreate may come later
  return *rootAnimation;
}

void UIRootTweener::OnCreate() {
  RootAnimation();
  tweenBases.clear();
  for (Component* component : object->Components())
    if (UITweenBase* own = SceneObject::As<UITweenBase>(component)) tweenBases.push_back(own);
  for (const Ref<UITweenBase>& group : object->GetInChildren<UITweenBase>()) tweenBases.push_back(group);
}

void UIRootTweener::OnStart() {
  if (PlayFrame && !isForward) PlayOneFrame();
}
void UIRootTweener::OnEnable() {
  if (PlayEnable) PlayAnimation(true);
}
void UIRootTweener::OnDisable() {
  if (PlayDisable && rootAnimation) PlayAnimation(false);
}

void UIRootTweener::PlayAnimation(bool forward, UITweenItem::Done callBack) {
  isForward = forward;
  RootAnimation().PlayAnimation(forward, std::move(callBack));
}

void UIRootTweener::PlayAnimationName(std::string animName, UITweenItem::Done callBack) {
  RootAnimation().PlayAnimationName(std::move(animName), std::move(callBack));
}

void UIRootTweener::PlayOneFrame() {
  RootAnimation().PlayOneFrame();
  for (const Ref<UITweenBase>& group : std::vector(tweenBases))
    if (group) group->PlayOneFrame();
}

void UIRootTweener::OnStringEvent(std::string_view key) {
  for (const Ref<UITweenBase>& group : std::vector(tweenBases))
    if (group && group->tweenKey == key) isForward ? group->OpenTween() : group->CloseTween();
}

void UIRootTweenerManager::PlayEnableTweener(Target target, UITweenItem::Done callBack) {
  HOTFIX(this, target, callBack);
  PlayAll(*target, true, std::move(callBack));
}

void UIRootTweenerManager::PlayDisableTweener(Target target, UITweenItem::Done callBack) {
  HOTFIX(this, target, callBack);
  PlayAll(*target, false, std::move(callBack));
}

void UIRootTweenerManager::PlayAnimTweener(Target target, std::string aniName, UITweenItem::Done callBack) {
  HOTFIX(this, target, aniName, callBack);
  const auto done = [callBack](bool) {
    if (callBack) callBack(true);
  };
  const Ref<UIRootTweener> tweener = target->Get<UIRootTweener>();
  tweener ? tweener->PlayAnimationName(std::move(aniName), done) : done(true);
}

DESCRIBE(UIRootTweener, Component) {
  FIELDS(PlayStart, PlayEnable, PlayDisable, PlayFrame);
  LOCALS(tweenBases);
  METHODS(PlayAnimation, PlayAnimationName, PlayOneFrame, OnStringEvent);
}
DESCRIBE(Singleton<UIRootTweenerManager>) {}
DESCRIBE(UIRootTweenerManager, SharedObject) {
  INTERFACES(Singleton<UIRootTweenerManager>);
  PROPERTY(Instance, Instance);
  METHODS(PlayEnableTweener, PlayDisableTweener, PlayAnimTweener, Dispose);
  METHOD("DestroySelf", [](UIRootTweenerManager& self) { self.DestroySelf(); });
}
