// Opens and closes a screen: the root's own clip, whose events {"name": "OnStringEvent", "text": key} start
// the groups below it, each at its moment.
#pragma once

#include "core/singleton.h"
#include "ui/components/motion/tween_groups.h"

class UIRootTweener : public platform::Component {
 public:
  std::vector<platform::Ref<UITweenBase>> tweenBases;  // found at its creation
  bool PlayStart = false;  // never read
  bool PlayEnable = false, PlayDisable = false;  // opens whenever it is enabled, closes whenever disabled
  bool PlayFrame = false;  // poses everything on its first frame, unless it has been opened before

  void PlayAnimation(bool forward, UITweenItem::Done callBack = {});
  void PlayAnimationName(std::string animName, UITweenItem::Done callBack = {});
  void PlayOneFrame();
  void OnStringEvent(std::string_view key);

  void OnCreate() override;
  void OnStart() override;
  void OnEnable() override;
  void OnDisable() override;

 private:
  UITweenItem& RootAnimation();
  platform::Ref<UITweenItem> rootAnimation;
  bool isForward = false;
};

// For scripts. Each callback comes once, with true, unless a later request replaces it; at once where there
// is nothing to play.
class UIRootTweenerManager : public platform::SharedObject, public Singleton<UIRootTweenerManager> {
 public:
  using Target = platform::Ref<platform::SceneObject>;

  // Play all root tweeners on the target and on active objects below it. A screen that is opened on a hidden
  // stage plays when the stage is shown; its callback does not wait for that.
  void PlayEnableTweener(Target target, UITweenItem::Done callBack);
  void PlayDisableTweener(Target target, UITweenItem::Done callBack);
  void PlayAnimTweener(Target target, std::string aniName, UITweenItem::Done callBack);  // not those below
  void Dispose() override {}
};
