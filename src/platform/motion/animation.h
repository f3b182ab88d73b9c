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

struct AnimationEvent {
  float time = 0;
  std::string name;
};

class AnimationClip : public SharedObject {
 public:
  std::string name;
  WrapMode wrap = WrapMode::Once;
  std::vector<AnimationTrack> tracks;
  std::vector<AnimationEvent> events;  // by time

  static Shared<AnimationClip> FromJson(std::string_view json);
  float Length() const;
  void Sample(SceneObject& root, float time) const;  // sets everything to that moment
};

// A clip bound to the objects that it moves: sampling it again and again costs little.
class BoundClip {
 public:
  BoundClip() = default;
  BoundClip(Shared<AnimationClip> clip, SceneObject& root);
  explicit operator bool() const { return bool(clip_); }
  const AnimationClip& Clip() const { return *clip_; }
  void Sample(float time) const;  // wrapped as the clip says

 private:
  struct Target {
    std::size_t track = 0;  // the clip may have lost it since
    Ref<SceneObject> object = {};
    Ref<Component> component = {};
    int placement = 0;  // which number of the object's placement, where there is no component
    std::uint32_t offset = 0;
    const struct Type* type = nullptr;
    const Range* range = nullptr;
  };
  // What a track moves; none when there is no such thing.
  static std::optional<Target> FindTarget(const AnimationTrack& track, SceneObject& root);

  Shared<AnimationClip> clip_;
  std::shared_ptr<const std::vector<Target>> targets_;  // shared by copies
};

class Animation : public Component {
 public:
  std::vector<Shared<AnimationClip>> clips;
  bool playAutomatically = true;
  float speed = 1;

  bool Play(std::string_view name = {});  // without a name the first; false: there is no such clip
  void Stop() { playing_ = {}; }
  bool IsPlaying() const { return bool(playing_); }
  void Advance(float seconds);  // by hand, for those who keep their own time
  Delegate<void(const std::string&)> onEvent;

  void OnStart() override;
  void OnFrame() override;

 private:
  BoundClip playing_;
  float time_ = 0;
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
  float NormalizedTime() const;  // 1: played once; grows beyond for a loop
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
  float time_ = 0;
  std::vector<std::string> triggers_;
};

}  // namespace platform
