#include "platform/motion/tween.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/log.h"
#include "base/methods.h"
#include "platform/scene/scene.h"
#include "platform/scene/time.h"

namespace platform {

// ---- easings: each family gives its "in" half, from which the others follow ----

namespace {

using Curve = float (*)(float);
constexpr float kPi = std::numbers::pi_v<float>;

float Sine(float t) { return 1 - std::cos(t * kPi / 2); }
float Quad(float t) { return t * t; }
float Cubic(float t) { return t * t * t; }
float Quart(float t) { return t * t * t * t; }
float Quint(float t) { return t * t * t * t * t; }
float Expo(float t) { return t <= 0 ? 0 : std::exp2(10 * (t - 1)); }
float Circ(float t) { return 1 - std::sqrt(std::max(0.f, 1 - t * t)); }
float Bounce(float t) {
  t = 1 - t;
  float height = 0;
  if (t < 1 / 2.75f)
    height = 7.5625f * t * t;
  else if (t < 2 / 2.75f)
    height = 7.5625f * (t - 1.5f / 2.75f) * (t - 1.5f / 2.75f) + 0.75f;
  else if (t < 2.5f / 2.75f)
    height = 7.5625f * (t - 2.25f / 2.75f) * (t - 2.25f / 2.75f) + 0.9375f;
  else
    height = 7.5625f * (t - 2.625f / 2.75f) * (t - 2.625f / 2.75f) + 0.984375f;
  return 1 - height;
}
float Back(float t, float swing) { return t * t * ((swing + 1) * t - swing); }
float Elastic(float t, float amplitude, float period) {
  if (t <= 0 || t >= 1) return t;
  amplitude = std::max(amplitude, 1.f);
  return -amplitude * std::exp2(10 * (t - 1)) *
         std::sin((t - 1) * 2 * kPi / period - std::asin(1 / amplitude));
}

enum Family { kElastic = 7, kBack, kBounce };
constexpr Curve kPlainFamilies[] = {Sine, Quad, Cubic, Quart, Quint, Expo, Circ};

Ease Known(Ease ease) { return Ease(InRange(int(ease), {0, int(Ease::InOutFlash)}, "ease")); }
int FamilyOf(Ease ease) { return (int(Known(ease)) - 1) / 3; }

// A curve that is squeezed into half the time swings more slowly and farther, to look the same.
float In(int family, float t, float overshoot, bool squeezed) {
  if (family == kElastic) return Elastic(t, overshoot, squeezed ? .45f : .3f);
  if (family == kBack) return Back(t, squeezed ? overshoot * 1.525f : overshoot);
  return family == kBounce ? Bounce(t) : kPlainFamilies[family](t);
}

float Flashed(Ease ease, float part, float ways) {
  constexpr Ease kOfOneWay[] = {Ease::Linear, Ease::InQuad, Ease::OutQuad, Ease::InOutQuad};
  const float there = std::fmod(part * std::max(ways, 1.f), 2.f);
  return Eased(kOfOneWay[int(ease) - int(Ease::Flash)], there > 1 ? 2 - there : there);
}

}  // namespace

float Eased(Ease ease, float part) {
  return Eased(ease, part, ease >= Ease::Flash ? 3 : FamilyOf(ease) == kBack ? 1.70158f : 1);
}

float Eased(Ease ease, float part, float overshoot) {
  if (ease == Ease::Linear || part <= 0 || part >= 1) return part;
  if (Known(ease) >= Ease::Flash) return Flashed(ease, part, overshoot);
  const int half = (int(ease) - 1) % 3;
  const auto in = [&](float t) { return In(FamilyOf(ease), t, overshoot, half == 2); };
  if (half == 0) return in(part);
  if (half == 1) return 1 - in(1 - part);
  return part < 0.5f ? in(2 * part) / 2 : 1 - in(2 - 2 * part) / 2;
}

// ---- the engine ----

class TweenRunner : public Component {
 public:
  static TweenRunner& Get() {
    static Ref<TweenRunner> runner;  // null again in the next App, as in tests
    if (!runner) {
      const Ref<SceneObject> place = SceneObject::Create("Tweens");
      place->KeepAcrossLoads();
      runner = place->Add<TweenRunner>();
    }
    return *runner;
  }

  std::vector<Shared<Tween>> tweens;

  void OnFrame() override {
    const std::size_t count = tweens.size();  // those started meanwhile begin with the next frame
    for (std::size_t i = 0; i < count; ++i) {
      const Shared<Tween> tween = tweens[i];
      if (tween->target_.Id() && !tween->target_) tween->done_ = true;
      if (tween->done_ || tween->paused_) continue;
      const float seconds = tween->ignoresScale_ ? Time::UnscaledDelta() : Time::Delta();
      if (!Guarded([&] { tween->Advance(seconds); }, "tween")) tween->done_ = true;
    }
    std::erase_if(tweens, [](const Shared<Tween>& tween) {
      if (tween->done_) tween->DropCallbacks();
      return tween->done_;
    });
  }
};

Shared<Tween> Tween::Start() {
  Shared<Tween> self(this);
  TweenRunner::Get().tweens.push_back(self);
  return self;
}

void Tween::Advance(float seconds) {
  time_ += seconds;
  if (time_ < delay_) return;
  if (!begun_) {
    begun_ = true;
    if (!Begin()) {
      done_ = true;
      return;
    }
  }
  const double played = seconds_ > 0 ? (time_ - delay_) / seconds_ : std::max(loops_, 1);
  const bool ended = loops_ >= 0 && played >= loops_;
  const double loop = ended ? loops_ - 1 : std::floor(played);
  const bool back = backAndForth_ && std::fmod(loop, 2) == 1;
  const float part = ended ? 1 : float(played - loop);
  Apply(Eased(ease_, back ? 1 - part : part));
  if (onUpdate_) onUpdate_();
  if (!ended || done_) return;
  done_ = true;
  if (onComplete_) onComplete_();
}

void Tween::Kill(bool complete) {
  if (done_) return;
  done_ = true;
  if (!complete) return;
  if (begun_ || Begin()) Apply(backAndForth_ && loops_ % 2 == 0 ? 0 : 1);
  if (onComplete_) onComplete_();
}

void Tween::KillAll() {
  for (const Shared<Tween>& tween : TweenRunner::Get().tweens) tween->done_ = true;
}

void Tween::KillOf(Ref<Object> target, bool complete) {
  if (!target) return;
  for (const Shared<Tween>& tween : std::vector(TweenRunner::Get().tweens))  // callbacks may start others
    if (tween->target_.Id() == target.Id()) tween->Kill(complete);
}

Shared<Tween> Tween::SetTarget(Ref<Object> target) {
  target_ = target;
  return Shared<Tween>(this);
}
Shared<Tween> Tween::SetEase(Ease ease) {
  ease_ = Known(ease);
  return Shared<Tween>(this);
}
Shared<Tween> Tween::SetDelay(float seconds) {
  delay_ = seconds;
  return Shared<Tween>(this);
}
Shared<Tween> Tween::SetLoops(int count, bool backAndForth) {
  loops_ = count == 0 ? 1 : count;
  backAndForth_ = backAndForth;
  return Shared<Tween>(this);
}
Shared<Tween> Tween::IgnoreTimeScale() {
  ignoresScale_ = true;
  return Shared<Tween>(this);
}
Shared<Tween> Tween::OnUpdate(Delegate<void()> called) {
  onUpdate_ = std::move(called);
  return Shared<Tween>(this);
}
Shared<Tween> Tween::OnComplete(Delegate<void()> called) {
  onComplete_ = std::move(called);
  return Shared<Tween>(this);
}

// ---- values ----

namespace {

float Mix(float a, float b, float t) { return a + (b - a) * t; }
int Mix(int a, int b, float t) { return int(a + std::llround((double(b) - a) * t)); }
Vec2 Mix(Vec2 a, Vec2 b, float t) { return a + (b - a) * t; }
Vec3 Mix(Vec3 a, Vec3 b, float t) { return a + (b - a) * t; }
Vec4 Mix(Vec4 a, Vec4 b, float t) {
  return {Mix(a.x, b.x, t), Mix(a.y, b.y, t), Mix(a.z, b.z, t), Mix(a.w, b.w, t)};
}
Color Mix(Color a, Color b, float t) { return a + (b - a) * t; }

}  // namespace

template <class T>
class ValueTween : public Tween {
 public:
  ValueTween(Delegate<T()> get, Delegate<void(T)> set, T to, float seconds)
      : Tween(seconds), get_(std::move(get)), set_(std::move(set)), end_(to) {}
  using Tween::Start;

 private:
  bool Begin() override {
    if (!get_ || !set_) return false;
    start_ = get_();
    return true;
  }
  void Apply(float part) override {
    if (!set_) return Kill();
    set_(At(part));
  }
  void DropCallbacks() override {
    Tween::DropCallbacks();
    get_ = nullptr;
    set_ = nullptr;
  }
  virtual T At(float part) const { return part == 1 ? end_ : Mix(start_, end_, part); }

 protected:
  Delegate<T()> get_;
  Delegate<void(T)> set_;
  T start_{}, end_;
};

class ShakeTween : public ValueTween<Vec3> {  // `end_` is the strength
 public:
  ShakeTween(Delegate<Vec3()> get, Delegate<void(Vec3)> set, float seconds, Vec3 strength, int vibrato)
      : ValueTween(std::move(get), std::move(set), strength, seconds),
        steps_(int(std::fmin(std::fmax(float(vibrato) * seconds, 1.f), 1e6f))) {}

 private:
  Vec3 At(float part) const override {
    const float step = part * float(steps_);
    const int i = std::isnan(step) ? 0 : int(step);
    return start_ + Mix(Peak(i), Peak(i + 1), step - float(i));
  }
  Vec3 Peak(int i) const {  // swings, each in another direction and shorter than the last
    if (i <= 0 || i >= steps_) return {};
    const float fade = 1 - float(i) / float(steps_), angle = float(i) * 2.4f;
    const float side = i % 2 ? 1.f : -1.f;
    return {end_.x * fade * std::cos(angle) * side, end_.y * fade * std::sin(angle) * side,
            end_.z * fade * std::cos(angle * 1.7f)};
  }
  const int steps_;
};

template <class T>
Shared<Tween> TweenTo(Delegate<T()> get, Delegate<void(T)> set, T end, float seconds) {
  return (new ValueTween<T>(std::move(get), std::move(set), end, seconds))->Start();
}
template Shared<Tween> TweenTo(Delegate<float()>, Delegate<void(float)>, float, float);
template Shared<Tween> TweenTo(Delegate<int()>, Delegate<void(int)>, int, float);
template Shared<Tween> TweenTo(Delegate<Vec2()>, Delegate<void(Vec2)>, Vec2, float);
template Shared<Tween> TweenTo(Delegate<Vec3()>, Delegate<void(Vec3)>, Vec3, float);
template Shared<Tween> TweenTo(Delegate<Vec4()>, Delegate<void(Vec4)>, Vec4, float);
template Shared<Tween> TweenTo(Delegate<Color()>, Delegate<void(Color)>, Color, float);

Shared<Tween> TweenShake(Delegate<Vec3()> get, Delegate<void(Vec3)> set, float seconds, Vec3 strength,
                         int vibrato) {
  return (new ShakeTween(std::move(get), std::move(set), seconds, strength, vibrato))->Start();
}

DESCRIBE_ENUM(Ease, Linear, InSine, OutSine, InOutSine, InQuad, OutQuad, InOutQuad, InCubic, OutCubic,
              InOutCubic, InQuart, OutQuart, InOutQuart, InQuint, OutQuint, InOutQuint, InExpo, OutExpo,
              InOutExpo, InCirc, OutCirc, InOutCirc, InElastic, OutElastic, InOutElastic, InBack, OutBack,
              InOutBack, InBounce, OutBounce, InOutBounce, Flash, InFlash, OutFlash, InOutFlash)
DESCRIBE(Tween, SharedObject) {
  METHODS(SetEase, SetDelay, SetLoops, IgnoreTimeScale, OnUpdate, OnComplete, Pause, Resume, Kill, IsDone,
          KillAll, SetTarget);
  METHOD("KillOf", [](Ref<Object> target) { Tween::KillOf(target); });
}
DESCRIBE(ValueTween<float>, Tween) {}
DESCRIBE(ValueTween<int>, Tween) {}
DESCRIBE(ValueTween<Vec2>, Tween) {}
DESCRIBE(ValueTween<Vec3>, Tween) {}
DESCRIBE(ValueTween<Vec4>, Tween) {}
DESCRIBE(ValueTween<Color>, Tween) {}
DESCRIBE(ShakeTween, Tween) {}
DESCRIBE(TweenRunner, Component) {}

}  // namespace platform
