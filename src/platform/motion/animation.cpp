#include "platform/motion/animation.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <ranges>

#include "base/json.h"
#include "base/log.h"
#include "base/methods.h"
#include "base/numbers.h"
#include "platform/assets/kinds.h"
#include "platform/scene/app.h"
#include "platform/scene/templates.h"

namespace platform {
namespace {

// The numbers of an object's placement, in the order of the cases of SetPlacement.
constexpr std::string_view kPlacement[] = {"position.x", "position.y", "position.z", "angles.x", "angles.y",
                                           "angles.z",   "scale.x",    "scale.y",    "scale.z",  "active"};

void SetPlacement(SceneObject& object, int which, float value) {
  const auto with = [&](Vec3 v) {
    (which % 3 == 0 ? v.x : which % 3 == 1 ? v.y : v.z) = value;
    return v;
  };
  if (which < 3) return object.SetLocalPosition(with(object.LocalPosition()));
  if (which < 6) return object.SetLocalRotation(FromEuler(with(ToEuler(object.LocalRotation()))));
  if (which < 9) return object.SetLocalScale(with(object.LocalScale()));
  if (object.ActiveSelf() != (value >= 0.5f)) object.SetActive(value >= 0.5f);
}

void SetNumber(const Type& type, void* field, float value) {
  if (std::isnan(value) && type.kind < Kind::F32) return;
  if (type.kind == Kind::Bool) {
    *static_cast<bool*>(field) = value >= 0.5f;
    return;
  }
  VisitNumber(type, field, [value]<class T>(T& number) {  // rounded, and kept in range
    constexpr T lowest = std::numeric_limits<T>::lowest(), highest = std::numeric_limits<T>::max();
    if constexpr (std::is_floating_point_v<T>) {
      number = value;
    } else {
      number = value <= float(lowest) ? lowest : value >= float(highest) ? highest : T(std::llround(value));
    }
  });
}

// Tells each event in (from, to], also across the ends of loops. The listener may change the clip.
void TellEvents(const AnimationClip& clip, float from, float to, Delegate<void(const std::string&)> tell) {
  constexpr int kMostRounds = 100;  // in one step: the rest of a greater leap goes untold
  const float length = clip.Length();
  const bool loops = clip.wrap == WrapMode::Loop && length > 0;
  const double first = loops ? std::max(std::floor(double(from) / length) - 1, 0.0) : 0;
  for (int round = 0; round < (loops ? kMostRounds : 1); ++round) {
    const double start = loops ? (first + round) * length : 0;
    if (round && !(start < to)) break;
    for (std::size_t i = 0; i < clip.events.size(); ++i) {
      const auto time = float(start + clip.events[i].time);
      if (time > from && time <= to && tell) tell(std::string(clip.events[i].name));
    }
  }
}

}  // namespace

Shared<AnimationClip> AnimationClip::FromJson(std::string_view json) {
  auto clip = Make<AnimationClip>();
  ReadJson(json, TypeOf<AnimationClip>(), clip.Get());
  return clip;
}

static const AssetKind clips({".clip.json"}, [](AssetFile file) -> MakeAsset {
  return [file = std::move(file)](Links&) {
    const Shared<AnimationClip> clip = AnimationClip::FromJson(file.bytes);
    return Named(clip, clip->name.empty() ? file.name : clip->name);
  };
});

float AnimationClip::Length() const {
  float length = events.empty() ? 0 : events.back().time;
  for (const AnimationTrack& track : tracks) length = std::max(length, track.curve.Length());
  return length;
}

void AnimationClip::Sample(SceneObject& root, float time) const {
  BoundClip(Shared<AnimationClip>(const_cast<AnimationClip*>(this)), root).Sample(time);
}

BoundClip::BoundClip(Shared<AnimationClip> clip, SceneObject& root) : clip_(std::move(clip)) {
  std::vector<Target> targets;
  for (std::size_t i = 0; i < clip_->tracks.size(); ++i) {
    const AnimationTrack& track = clip_->tracks[i];
    if (std::optional<Target> target = FindTarget(track, root)) {
      target->track = i;
      targets.push_back(*target);
    } else {
      LogWarning("animation " + clip_->name + ": there is no " + track.component + " " + track.field +
                 " at " + root.Path() + "/" + track.path);
    }
  }
  targets_ = std::make_shared<const std::vector<Target>>(std::move(targets));
}

std::optional<BoundClip::Target> BoundClip::FindTarget(const AnimationTrack& track, SceneObject& root) {
  Target target{.object = track.path.empty() ? &root : root.Child(track.path)};
  if (!target.object) return {};
  if (track.component.empty()) {
    const auto found = std::ranges::find(kPlacement, track.field);
    target.placement = int(found - kPlacement);
    return found == std::end(kPlacement) ? std::nullopt : std::optional(target);
  }

  const auto isWanted = [&](const Component* component) {
    const Type* type = TypeOf(*component);
    return type && type->Name() == track.component;
  };
  const ComponentList components = target.object->Components();
  const auto component = std::ranges::find_if(components, isWanted);
  if (component == components.end()) return {};
  target.component = *component;
  target.type = TypeOf(**component);
  for (const auto part : std::views::split(track.field, '.')) {  // "color.a": a field of a field
    const Field* field = target.type->FindField({part.begin(), part.end()});
    if (!field || field->readOnly) return {};
    target.offset += field->offset;
    target.type = field->type;
    target.range = field->range;
  }
  const bool moves = target.type->IsNumber() || target.type->kind == Kind::Bool;
  return moves ? std::optional(target) : std::nullopt;
}

void BoundClip::Sample(float time) const {
  time = WrapTime(time, clip_->Length(), clip_->wrap);
  const BoundClip kept = *this;  // the hooks of what is moved may play another clip, or change this one
  for (const Target& target : *kept.targets_) {
    if (!target.object || !kept.clip_ || target.track >= kept.clip_->tracks.size()) continue;
    float value = kept.clip_->tracks[target.track].curve.Evaluate(time);
    if (target.range) value = float(std::fmin(std::fmax(value, target.range->least), target.range->most));
    if (!target.type) {
      SetPlacement(*target.object, target.placement, value);
    } else if (Component* component = target.component.Get()) {
      SetNumber(*target.type, reinterpret_cast<char*>(component) + target.offset, value);
      component->OnAnimated();
    }
  }
}

// ---- Animation ----

bool Animation::Play(std::string_view name) {
  const auto found = std::ranges::find_if(
      clips, [&](const Shared<AnimationClip>& clip) { return clip && (name.empty() || clip->name == name); });
  if (found == clips.end()) return false;
  playing_ = BoundClip(*found, *object);
  time_ = 0;
  playing_.Sample(0);
  return true;
}

void Animation::Advance(float seconds) {
  if (!playing_) return;
  const BoundClip clip = playing_;  // an event may play another
  const float from = time_;
  time_ += seconds * speed;
  clip.Sample(time_);
  if (PlaysOnce(clip.Clip().wrap) && time_ >= clip.Clip().Length()) playing_ = {};
  if (onEvent) TellEvents(clip.Clip(), from, time_, onEvent);
}

void Animation::OnStart() {
  if (playAutomatically) Play();
}
void Animation::OnFrame() { Advance(Time::Delta()); }

// ---- Animator ----

bool Animator::Play(std::string_view state, float normalizedTime) {
  const auto found = std::ranges::find(states, state, &AnimatorState::name);
  if (found == states.end()) return false;
  state_ = int(found - states.begin());
  playing_ = found->clip ? BoundClip(found->clip, *object) : BoundClip();
  time_ = playing_ ? normalizedTime * playing_.Clip().Length() : 0;
  if (playing_) playing_.Sample(time_);
  return true;
}

void Animator::SetTrigger(std::string_view trigger) {
  triggers_.emplace_back(trigger);
  TakeTransition();
}

void Animator::TakeTransition() {
  for (const AnimatorTransition& transition : transitions) {
    if (!transition.from.empty() && transition.from != State()) continue;
    const auto trigger = std::ranges::find(triggers_, transition.trigger);
    if (trigger == triggers_.end()) continue;
    triggers_.erase(trigger);
    Play(transition.to);
    return;
  }
}

const std::string& Animator::State() const {
  static const std::string none;
  return HasState() ? states[std::size_t(state_)].name : none;
}
float Animator::NormalizedTime() const {
  const float length = playing_ ? playing_.Clip().Length() : 0;
  return length > 0 ? time_ / length : 1;
}
bool Animator::Loops() const { return playing_ && !PlaysOnce(playing_.Clip().wrap); }

void Animator::Advance(float seconds) {
  if (!HasState()) return;
  const AnimatorState state = states[std::size_t(state_)];
  const BoundClip clip = playing_;
  const float from = time_;
  time_ += seconds * speed * state.speed;
  if (clip) clip.Sample(time_);
  if (!Loops() && NormalizedTime() >= 1 && !state.next.empty()) Play(state.next);
  TakeTransition();
  if (clip && onEvent) TellEvents(clip.Clip(), from, from + seconds * speed * state.speed, onEvent);
}

void Animator::OnStart() {
  if (!HasState() && !states.empty()) Play(states[0].name);
}
void Animator::OnFrame() { Advance(unscaled ? Time::UnscaledDelta() : Time::Delta()); }

DESCRIBE(AnimationTrack) { FIELDS(path, component, field, curve); }
DESCRIBE(AnimationEvent) { FIELDS(time, name); }
DESCRIBE(AnimationClip, SharedObject) {
  FIELDS(name, wrap, tracks, events);
  METHODS(FromJson, Length, Sample);
}
DESCRIBE(Animation, Component) {
  FIELDS(clips, playAutomatically, speed, onEvent);
  METHODS(Play, Stop, IsPlaying, Advance);
}
DESCRIBE(AnimatorState) { FIELDS(name, clip, speed, next); }
DESCRIBE(AnimatorTransition) { FIELDS(from, trigger, to); }
DESCRIBE(Animator, Component) {
  FIELDS(states, transitions, speed, unscaled, onEvent);
  METHODS(Play, SetTrigger, State, NormalizedTime, Loops, Advance);
}

}  // namespace platform
