// Animation of scene objects: clips move placements and described fields along curves; an Animation plays
// clips by name, an Animator goes from state to state.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/delegate.h"
#include "platform/motion/curve.h"
#include "platform/scene/scene.h"

namespace platform {

// One number below the animated object: "position.x", "angles.z", "scale.y" or "active" of an object, or a
// field of one of its components, "color.a".
struct AnimationTrack {
  std::string path;  // of the object; empty: the animated object itself
  std::string component;  // its class; empty: the object's own placement
  std::string field;
  AnimationCurve curve;
};

// Calls the method `name` of all components on the player's object, as a message does, and the player's
// `onEvent`.
struct AnimationEvent {
  float time = 0;
  std::string name;
  std::string text = {};  // the method's argument
};

class AnimationClip : public SharedObject {
 public:
  std::string name;
  WrapMode wrap = WrapMode::Once;
  float frameRate = 30;  // for baking: playing ignores it
  std::vector<AnimationTrack> tracks;
  std::vector<AnimationEvent> events;  // by time

  static Shared<AnimationClip> FromJson(std::string_view json);
  float Length() const;
  void Sample(SceneObject& root, double time) const;  // sets everything to that moment
};

// A clip bound to the objects that it moves: sampling it again and again costs little.
class BoundClip {
 public:
  BoundClip() = default;
  BoundClip(Shared<AnimationClip> clip, SceneObject& root);
  explicit operator bool() const { return bool(clip_); }
  const AnimationClip& Clip() const { return *clip_; }
  void Sample(double time) const { Sample(time, clip_->wrap); }
  void Sample(double time, WrapMode wrap) const;

 private:
  struct Target {
    std::size_t track = 0;  // the clip may have lost it since
    Ref<SceneObject> object = {};
    Ref<Component> component = {};
    int placement = 0;  // index in kPlacement, for tracks without a component
    std::uint32_t offset = 0;
    const struct Type* type = nullptr;
    const Range* range = nullptr;
  };
  // What a track moves; nullopt when there is no such thing.
  static std::optional<Target> FindTarget(const AnimationTrack& track, SceneObject& root);

  Shared<AnimationClip> clip_;
  std::shared_ptr<const std::vector<Target>> targets_;  // shared by copies
};

// How one Animation plays one of its clips. All of it may be changed at any time.
class AnimationState : public SharedObject {
 public:
  Shared<AnimationClip> clip;
  double time = 0;  // seconds; grows beyond the length in a loop
  float speed = 1;
  WrapMode wrap = WrapMode::Once;  // at first the clip's
  bool enabled = false;  // it plays; switched off by hand, it holds its pose

  const std::string& Name() const { return clip->name; }
  float Length() const { return clip->Length(); }
};

class Animation : public Component {  // one clip at a time
 public:
  std::vector<Shared<AnimationClip>> clips;
  bool playAutomatically = true;  // the first clip, anew whenever it is enabled
  float speed = 1;
  bool unscaled = false;  // goes on while game time stands still

  // Plays this clip, or the first one without a name; false: there is no such clip. Begins at its state's
  // time, which is 0 again once it has ended, was stopped or gave way to another.
  bool Play(std::string_view name = {});
  void Stop();
  bool IsPlaying() const { return current_ && current_->enabled; }
  Shared<AnimationState> Playing() const { return IsPlaying() ? current_ : nullptr; }  // may be null
  Shared<AnimationState> State(std::string_view name);  // null without such a clip
  void Sample() const;  // poses the object now, at the time of what plays
  void Advance(float seconds);  // by hand, for those who keep their own time
  Delegate<void(const std::string&)> onEvent;

  void OnEnable() override;
  void OnStart() override;
  void OnFrame() override;
  void OnDisable() override;

 private:
  std::vector<Shared<AnimationState>> states_;  // of the clips that were asked for
  Shared<AnimationState> current_;
  BoundClip playing_;
  bool begins_ = false;  // events at time 0 are still to come
  bool moved_ = false;  // away from time 0, so that another Play there begins again
  bool hasStarted_ = false;
};

struct AnimatorState {
  std::string name;
  Shared<AnimationClip> clip;
  float speed = 1;
  std::string next;  // follows when the clip has ended
};
struct AnimatorTransition {
  std::string from, trigger, to;  // from: empty for any state
};

class Animator : public Component {
 public:
  std::vector<AnimatorState> states;  // begins with the first
  std::vector<AnimatorTransition> transitions;
  float speed = 1;
  bool unscaled = false;  // goes on while game time stands still

  bool Play(std::string_view state, float normalizedTime = 0);
  void SetTrigger(std::string_view trigger);  // remembered until a transition takes it
  const std::string& State() const;
  double NormalizedTime() const;  // 1: played once; grows beyond for a loop
  bool Loops() const;
  void Advance(float seconds);
  Delegate<void(const std::string&)> onEvent;

  void OnStart() override;
  void OnFrame() override;

 private:
  bool HasState() const { return std::size_t(state_) < states.size(); }  // the list may have been replaced
  void TakeTransition();
  int state_ = -1;
  BoundClip playing_;
  double time_ = 0;
  bool begins_ = false;  // events at time 0 are still to come
  std::vector<std::string> triggers_;
};

}  // namespace platform
