#include "platform/motion/animation.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <ranges>

#include "base/json.h"
#include "base/log.h"
#include "base/methods.h"
#include "base/numbers.h"
#include "base/script_words.h"
#include "platform/assets/kinds.h"
#include "platform/scene/messages.h"
#include "platform/scene/templates.h"
#include "platform/scene/time.h"

namespace platform {
namespace {

// The numbers of an object's placement, three for each part.
constexpr std::string_view kPlacement[] = {"position.x", "position.y", "position.z", "angles.x", "angles.y",
                                           "angles.z",   "scale.x",    "scale.y",    "scale.z",  "active"};

// The numbers that tracks in a row give to one part of a placement. They are set together: the angles that
// are read back from a rotation need not be those that made it.
struct Placement {
  std::optional<float> numbers[3];

  void MoveTo(SceneObject& object, int part) {
    const auto [x, y, z] = std::exchange(*this, {}).numbers;
    const auto over = [&](Vec3 now) { return Vec3{x.value_or(now.x), y.value_or(now.y), z.value_or(now.z)}; };
    if (part == 0) return object.SetLocalPosition(over(object.LocalPosition()));
    if (part == 1)
      return object.SetLocalRotation(FromEuler(over(x && y && z ? Vec3{} : ToEuler(object.LocalRotation()))));
    if (part == 2) return object.SetLocalScale(over(object.LocalScale()));
    if (object.ActiveSelf() != (x >= 0.5f)) object.SetActive(x >= 0.5f);
  }
};

void SetNumber(const Type& type, void* field, float value) {
  if (std::isnan(value) && type.kind < Kind::F32) return;
  if (type.kind == Kind::Bool) {
    *static_cast<bool*>(field) = value >= 0.5f;
    return;
  }
  VisitNumber(type, field, [value]<class T>(T& number) {  // rounded, and kept in range
    constexpr T lowest = std::numeric_limits<T>::lowest(), highest = std::numeric_limits<T>::max();
    if constexpr (std::is_floating_point_v<T>)
      number = value;
    else
      number = value <= float(lowest) ? lowest : value >= float(highest) ? highest : T(std::llround(value));
  });
}

// Sends each event in (from, to], also across the ends of loops. The listeners may change the clip.
void TellEvents(const AnimationClip& clip, WrapMode wrap, double from, double to, Ref<SceneObject> object,
                Delegate<void(const std::string&)> tell) {
  if (clip.events.empty()) return;
  constexpr int kMostRounds = 100;  // loops in one step: events of further ones are dropped
  const float length = clip.Length();
  const bool loops = wrap == WrapMode::Loop && length > 0;
  const double first = loops ? std::max(std::floor(from / length) - 1, 0.0) : 0;
  for (int round = 0; round < (loops ? kMostRounds : 1); ++round) {
    const double start = loops ? (first + round) * length : 0;
    if (round && !(start <= to)) break;
    for (std::size_t i = 0; i < clip.events.size(); ++i) {
      const double time = start + clip.events[i].time;
      if (!(time > from && time <= to)) continue;
      const AnimationEvent event = clip.events[i];
      if (object) OfferMessage(*object, event.name, event.text);
      if (tell) tell(event.name);
    }
  }
}

}  // namespace

Shared<AnimationClip> AnimationClip::FromJson(std::string_view json) {
  auto clip = Make<AnimationClip>();
  JsonReader in(json);
  in.RefuseUnknown();
  in.Value(TypeOf<AnimationClip>(), clip.Get());
  in.Finish();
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

void AnimationClip::Sample(SceneObject& root, double time) const {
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

  const auto isWanted = [&, full = TypeNamed(track.component)](const Component* component) {
    const Type* type = FindType(*component);
    return type && (type == full || type->Name() == track.component);
  };
  const ComponentList components = target.object->Components();
  const auto component = std::ranges::find_if(components, isWanted);
  if (component == components.end()) return {};
  target.component = *component;
  target.type = FindType(**component);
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

void BoundClip::Sample(double time, WrapMode wrap) const {
  const double place = WrapTime(time, clip_->Length(), wrap);
  const BoundClip kept = *this;  // the hooks of what is moved may play another clip, or change this one
  const std::vector<Target>& targets = *kept.targets_;
  Placement placement;
  for (std::size_t i = 0; i < targets.size(); ++i) {
    const Target& target = targets[i];
    if (!target.object || !kept.clip_ || target.track >= kept.clip_->tracks.size()) continue;
    float value = kept.clip_->tracks[target.track].curve.Evaluate(place);
    if (target.range) value = float(std::fmin(std::fmax(value, target.range->least), target.range->most));
    if (!target.type) {
      placement.numbers[target.placement % 3] = value;
      const Target* next = i + 1 < targets.size() ? &targets[i + 1] : nullptr;
      const bool more = next && !next->type && next->object == target.object &&
                        next->placement / 3 == target.placement / 3 &&
                        next->track < kept.clip_->tracks.size();
      if (!more) placement.MoveTo(*target.object, target.placement / 3);
    } else if (Component* component = target.component.Get()) {
      SetNumber(*target.type, reinterpret_cast<char*>(component) + target.offset, value);
      component->OnAnimated();
    }
  }
}

// ---- Animation ----

Shared<AnimationState> Animation::State(std::string_view name) {
  const auto clip = std::ranges::find_if(
      clips, [&](const Shared<AnimationClip>& one) { return one && (name.empty() || one->name == name); });
  if (clip == clips.end()) return nullptr;
  for (const Shared<AnimationState>& state : states_)
    if (state->clip == *clip) return state;
  std::erase_if(states_, [&](const auto& state) { return std::ranges::count(clips, state->clip) == 0; });
  const Shared<AnimationState> state = states_.emplace_back(Make<AnimationState>());
  state->clip = *clip;
  state->wrap = state->clip->wrap;
  return state;
}

bool Animation::Play(std::string_view name) {
  const Shared<AnimationState> state = State(name);
  if (!state) return false;
  if (state != current_) Stop();
  if (!state->enabled || moved_) begins_ = state->time == 0;
  playing_ = BoundClip(state->clip, *object);
  current_ = state;
  state->enabled = true;
  Sample();
  return true;
}

void Animation::Stop() {
  if (current_) {
    current_->enabled = false;
    current_->time = 0;
  }
  current_ = nullptr;
  playing_ = {};
}

void Animation::Sample() const {
  if (IsPlaying() && playing_) playing_.Sample(current_->time, current_->wrap);
}

void Animation::Advance(float seconds) {
  if (!IsPlaying() || !playing_) return;
  const Shared<AnimationState> state = current_;  // hooks and events may play another
  const float step = seconds * speed * state->speed;
  const double from = std::exchange(begins_, false) && state->time == 0 ? -1e-6 : state->time;
  const double to = state->time += step;
  moved_ = to != 0;
  Sample();
  if (!state->clip) return;
  const bool over = step < 0 ? to <= 0 : to >= state->Length();
  if (over && PlaysOnce(state->wrap) && state == current_) Stop();
  TellEvents(*state->clip, state->wrap, from, to, object, onEvent);
}

void Animation::OnEnable() {
  if (hasStarted_ && playAutomatically && !current_) Play();
}

void Animation::OnStart() {  // whoever added it has had time to give it clips
  hasStarted_ = true;
  OnEnable();
}

void Animation::OnFrame() { Advance(unscaled ? Time::UnscaledDelta() : Time::Delta()); }

void Animation::OnDisable() {
  if (playAutomatically) Stop();
}

// ---- Animator ----

bool Animator::Play(std::string_view state, float normalizedTime) {
  const auto found = std::ranges::find(states, state, &AnimatorState::name);
  if (found == states.end()) return false;
  state_ = int(found - states.begin());
  playing_ = found->clip ? BoundClip(found->clip, *object) : BoundClip();
  time_ = playing_ ? normalizedTime * playing_.Clip().Length() : 0;
  begins_ = time_ == 0;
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
double Animator::NormalizedTime() const {
  const float length = playing_ ? playing_.Clip().Length() : 0;
  return length > 0 ? time_ / length : 1;
}
bool Animator::Loops() const { return playing_ && !PlaysOnce(playing_.Clip().wrap); }

void Animator::Advance(float seconds) {
  if (!HasState()) return;
  const AnimatorState state = states[std::size_t(state_)];
  const BoundClip clip = playing_;
  const double from = std::exchange(begins_, false) ? -1e-6 : time_;
  const double to = time_ += seconds * speed * state.speed;
  if (clip) clip.Sample(to);
  if (!Loops() && NormalizedTime() >= 1 && !state.next.empty()) Play(state.next);
  TakeTransition();
  if (!clip) return;
  TellEvents(clip.Clip(), clip.Clip().wrap, from, to, object, onEvent);
}

void Animator::OnStart() {
  if (!HasState() && !states.empty()) Play(states[0].name);
}
void Animator::OnFrame() { Advance(unscaled ? Time::UnscaledDelta() : Time::Delta()); }

DESCRIBE(AnimationTrack) { FIELDS(path, component, field, curve); }
DESCRIBE(AnimationEvent) { FIELDS(time, name, text); }
DESCRIBE(AnimationClip, SharedObject) {
  FIELDS(name, wrap, tracks, events, frameRate);
  METHODS(FromJson, Length, Sample);
}
DESCRIBE(AnimationState, SharedObject) {
  LOCALS(clip, time, speed, wrap, enabled);
  READ_ONLY(clip);
  PROPERTY(name, Name);
  PROPERTY(length, Length);
}
DESCRIBE(Animation, Component) {
  FIELDS(clips, playAutomatically, speed, onEvent);
  METHODS(Play, Stop, IsPlaying, Playing, State, Sample, Advance);
}
DESCRIBE(AnimatorState) { FIELDS(name, clip, speed, next); }
DESCRIBE(AnimatorTransition) { FIELDS(from, trigger, to); }
DESCRIBE(Animator, Component) {
  FIELDS(states, transitions, speed, unscaled, onEvent);
  METHODS(Play, SetTrigger, State, NormalizedTime, Loops, Advance);
}

}  // namespace platform
