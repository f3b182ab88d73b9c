// Plays the opening and closing clips of one object, and calls back when a clip has ended.
#pragma once

#include <string>

#include "platform/motion/animation.h"
#include "platform/scene/routine.h"

// For components above items: called for each item in its first frame.
class ILoopListItemStart {
 public:
  virtual ~ILoopListItemStart() = default;
  virtual bool OnLoopListItemStart(platform::Ref<platform::SceneObject> item) = 0;  // true: it posed `item`
};

class UITweenItem : public platform::Component {
 public:
  using Done = platform::Delegate<void(bool)>;

  platform::Ref<platform::Animation> anim;  // the one beside it
  std::string openName = "OpenAnim", closeName = "CloseAnim";
  bool playOneFarem = false;  // poses the object on its first frame, unless it has been opened before

  // `done` replaces an earlier callback; without it, a clip that is running keeps its own. It is also called
  // without such a clip, and while the object is inactive; at once for an empty name. On an inactive object
  // only an opening plays: once the object is active. A clip that is running, or that ended without a
  // callback, is not played again.
  void PlayAnimation(bool forward, Done done = {});
  void PlayAnimationName(std::string animName, Done done = {});
  void Play(std::string_view aniName);  // without a callback
  void PlayOneFrame();  // holds the opening clip's first pose
  float GetAnimLength(std::string_view name) const;  // a little more than the clip's
  void PlayFinish();
  void InvokeScaleChangeInParent(platform::Ref<platform::SceneObject> trans);
  bool HasStarted() const { return hasStarted_; }

  void OnCreate() override;
  void OnStart() override;

 private:
  friend void Describe(platform::Describer<UITweenItem>);
  platform::Routine FinishAfter(float seconds);

  bool isForward = false, hasStarted_ = false;
  Done callBack;
  std::string curAnim;
  platform::Ref<platform::Running> finish_;
};
