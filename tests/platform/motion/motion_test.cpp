#include <gtest/gtest.h>

#include <cmath>

#include "base/methods.h"
#include "base/rotation.h"
#include "platform/motion/animation.h"
#include "platform/motion/tween.h"
#include "platform/scene/app.h"
#include "platform/scene/time.h"
#include "support/caught_log.h"

namespace platform {
namespace {

TEST(Curve, BetweenAndBeyondItsKeys) {
  AnimationCurve curve = AnimationCurve::Linear(1, 10, 3, 30);
  EXPECT_FLOAT_EQ(curve.Evaluate(2), 20);
  EXPECT_FLOAT_EQ(curve.Evaluate(9), 30);
  EXPECT_FLOAT_EQ(curve.Evaluate(0), 10);
  curve.after = WrapMode::Loop;
  EXPECT_FLOAT_EQ(curve.Evaluate(3.5f), 15);
  curve.after = WrapMode::PingPong;
  EXPECT_FLOAT_EQ(curve.Evaluate(3.5f), 25);
  EXPECT_FLOAT_EQ(AnimationCurve::EaseInOut(0, 0, 1, 1).Evaluate(0.25f), 0.15625f);
  EXPECT_EQ(AnimationCurve().Evaluate(1), 0);
  const AnimationCurve step{{{0.3f, 0, 0, INFINITY}, {1.4f, 1}}};
  EXPECT_EQ(step.Evaluate(9), 1);
}

TEST(Tween, EasingsKeepTheirEnds) {
  for (const Constant& ease : TypeOf<Ease>().constants) {
    const Ease one = Ease(ease.value);
    EXPECT_NEAR(Eased(one, 0.001f), 0, 0.05) << ease.name;
    EXPECT_NEAR(Eased(one, 0.999f), 1, 0.05) << ease.name;
  }
  EXPECT_FLOAT_EQ(Eased(Ease::OutQuad, 0.5f), 0.75f);
  EXPECT_FLOAT_EQ(Eased(Ease::InOutCubic, 0.25f), 0.0625f);
}

struct Moving : testing::Test {
  App app;
  float value = 2;
  int completed = 0;
  Shared<Tween> Go(float end, float seconds) {
    return TweenTo<float>([this] { return value; }, [this](float v) { value = v; }, end, seconds)
        ->OnComplete([this] { ++completed; });
  }
};

TEST_F(Moving, OnlyThoseOfATargetAreKilled) {
  const Shared<SharedObject> target = Make<SharedObject>();
  const auto aimed = Go(10, 1)->SetTarget(target.Get()), other = Go(10, 1);
  Tween::KillOf(nullptr);
  Tween::KillOf(target.Get());
  EXPECT_TRUE(aimed->IsDone());
  EXPECT_FALSE(other->IsDone());
  EXPECT_EQ(completed, 0);
}

TEST_F(Moving, EndsWithItsTarget) {
  Shared<SharedObject> target = Make<SharedObject>();
  const auto aimed = Go(10, 1)->SetTarget(target.Get());
  target = nullptr;
  app.Step(.1);
  EXPECT_TRUE(aimed->IsDone());
  EXPECT_EQ(value, 2);
}

TEST_F(Moving, FromWhereItIsWhenItBegins) {
  const auto tween = Go(10, 1)->SetDelay(1);
  app.Run(9, 0.1);
  value = 6;
  app.Run(6, 0.1);
  EXPECT_NEAR(value, 8, 0.21);
  EXPECT_EQ(completed, 0);
  app.Run(6, 0.1);
  EXPECT_EQ(value, 10);
  EXPECT_EQ(completed, 1);
  EXPECT_TRUE(tween->IsDone());
}

TEST_F(Moving, LoopsPausesAndEndsEarly) {
  auto tween = Go(4, 1)->SetLoops(2, true);
  app.Run(15, 0.1);
  EXPECT_NEAR(value, 3, 0.01);
  tween->Pause();
  app.Run(20, 0.1);
  EXPECT_NEAR(value, 3, 0.01);
  tween->Resume();
  app.Run(10, 0.1);
  EXPECT_EQ(value, 2);
  Go(7, 1)->Kill(true);
  EXPECT_EQ(value, 7);
  EXPECT_EQ(completed, 2);
  Time::SetScale(0);
  Go(9, 1);
  app.Run(11, 0.1);
  EXPECT_EQ(value, 7);
  Tween::KillAll();
  Go(8, 1)->IgnoreTimeScale();
  app.Run(11, 0.1);
  EXPECT_EQ(value, 8);
}

TEST_F(Moving, KeepsItsPaceForDays) {
  constexpr float kDays = 200 * 3600;
  Time::SetScale(0);
  Go(3, 1)->SetLoops(-1)->IgnoreTimeScale();
  const auto clip = Make<AnimationClip>();
  clip->wrap = WrapMode::Loop;
  clip->tracks = {{.field = "position.x", .curve = AnimationCurve::Linear(0, 0, 1, 1)}};
  const auto object = SceneObject::Create("o"), other = SceneObject::Create("other");
  const auto animator = object->Add<Animator>();
  animator->states = {{"run", clip}};
  animator->unscaled = true;
  const auto animation = other->Add<Animation>();
  animation->clips = {clip};
  animation->Play();

  app.Step(0);
  app.Step(kDays);
  animation->Advance(kDays);
  for (int i = 0; i < 30; ++i) {
    app.Step(1 / 60.);
    animation->Advance(1 / 60.f);
  }
  EXPECT_NEAR(value, 2.5, .001);
  EXPECT_NEAR(object->LocalPosition().x, .5, .001);
  EXPECT_NEAR(other->LocalPosition().x, .5, .001);
  EXPECT_NEAR(animation->Playing()->time, kDays + .5, .001);

  AnimationCurve curve = AnimationCurve::Linear(0, 0, 1, 1);
  curve.after = WrapMode::Loop;
  EXPECT_NEAR(curve.Evaluate(kDays + .51), .51, .001);
}

TEST_F(Moving, LetsGoOfWhatItsFunctionsHold) {
  Shared<SharedObject> holder = Make<SharedObject>();
  const Ref<SharedObject> seen = holder.Get();
  const auto tween = TweenTo<float>([holder] { return 0.f; }, [holder](float) {}, 1, .1f)
                         ->OnUpdate([holder] {})
                         ->OnComplete([holder] {});
  holder = nullptr;
  app.Run(3, .1);
  EXPECT_FALSE(seen);
}

TEST_F(Moving, EndsWithItsObject) {
  CaughtLog log;
  const Ref<SceneObject> object = SceneObject::Create("o");
  const auto tween =
      TweenTo<Vec3>(Delegate<Vec3()>(object.Get(), &SceneObject::LocalPosition),
                    Delegate<void(Vec3)>(object.Get(), &SceneObject::SetLocalPosition), {1, 0, 0}, 1);
  app.Run(2, 0.1);
  DestroyNow(object);
  app.Run(2, 0.1);
  EXPECT_TRUE(tween->IsDone());
  EXPECT_EQ(log.Text(), "");
}

struct Lamp : Component {
  Color color;
  int told = 0;
  void OnAnimated() override { ++told; }
};
DESCRIBE(Lamp, Component) { FIELDS(color); }

constexpr const char* kFade = R"({"name": "fade", "tracks": [
  {"field": "position.y", "curve": {"keys": [{"outTangent": 10}, {"time": 1, "value": 10, "inTangent": 10}]}},
  {"path": "lamp", "component": "Lamp", "field": "color.a",
   "curve": {"keys": [{"value": 1, "outTangent": -1}, {"time": 1, "inTangent": -1}]}}],
  "events": [{"time": 0.5, "name": "half"}]})";

TEST_F(Moving, ClipsMovePlacementsAndFields) {
  const auto object = SceneObject::Create("o");
  const auto lamp = SceneObject::Create("lamp", object)->Add<Lamp>();
  const auto animation = object->Add<Animation>();
  animation->clips = {AnimationClip::FromJson(kFade)};
  std::string told;
  animation->onEvent = [&](const std::string& name) { told += name; };
  app.Run(4, 0.1);
  EXPECT_NEAR(object->LocalPosition().y, 4, 0.01);
  EXPECT_NEAR(lamp->color.a, 0.6, 0.01);
  EXPECT_EQ(told, "");
  app.Run(8, 0.1);
  EXPECT_FLOAT_EQ(object->LocalPosition().y, 10);
  EXPECT_FALSE(animation->IsPlaying());
  EXPECT_EQ(told, "half");
  EXPECT_GT(lamp->told, 0);
}

TEST_F(Moving, AClipTurnsBeyondTheVertical) {
  const auto arm = SceneObject::Create("arm");
  const auto clip = AnimationClip::FromJson(R"({"tracks": [
    {"field": "angles.x", "curve": {"keys": [[0, -150]]}}, {"field": "angles.y", "curve": {"keys": [[0, 20]]}},
    {"field": "angles.z", "curve": {"keys": [[0, 0]]}}, {"field": "position.y", "curve": {"keys": [[0, 3]]}}]})");
  arm->SetLocalPosition({1, 1, 1});
  clip->Sample(*arm, 0);
  EXPECT_LT(Length(arm->Rotation() * kWorldForward - FromEuler({-150, 20, 0}) * kWorldForward), 1e-4);
  EXPECT_EQ(arm->LocalPosition(), (Vec3{1, 3, 1}));
}

TEST_F(Moving, AnimatorGoesFromStateToState) {
  const auto animator = SceneObject::Create("o")->Add<Animator>();
  const auto clip = AnimationClip::FromJson(R"({"name": "c", "events": [{"name": "go"}, {"time": 1}]})");
  animator->onEvent = [&](const std::string& name) { completed += name == "go"; };
  animator->states = {{"idle"}, {"open", clip, 2, "rest"}, {"rest", clip}};
  animator->transitions = {{"idle", "go", "open"}};
  app.Step(0.1);
  EXPECT_EQ(animator->State(), "idle");
  animator->SetTrigger("go");
  app.Run(3, 0.1);
  EXPECT_EQ(animator->State(), "open");
  EXPECT_NEAR(animator->NormalizedTime(), 0.6, 0.01);
  app.Run(3, 0.1);
  EXPECT_EQ(animator->State(), "rest");
  EXPECT_EQ(completed, 2) << "each state tells the event at its start";
  EXPECT_FALSE(animator->Play("nowhere"));
}

TEST_F(Moving, AnUnknownEaseIsRefused) { EXPECT_THROW(Go(1, 1)->SetEase(Ease(200)), std::out_of_range); }

TEST_F(Moving, ClipsAndStatesMayBeReplacedInUse) {
  const auto clip = Make<AnimationClip>();
  clip->wrap = WrapMode::Loop;
  clip->tracks = {{.field = "position.x", .curve = AnimationCurve::Linear(0, 0, 1, 1)}};
  clip->events = {{0.25f, "first"}, {0.5f, "second"}};
  const auto animator = SceneObject::Create("animated")->Add<Animator>();
  animator->states = {{"idle"}, {"run", clip}};
  animator->Play("run");
  animator->onEvent = [&](const std::string&) { ++completed; };
  animator->Advance(1e10f);  // skips more rounds than can be reported
  EXPECT_GT(completed, 0);

  animator->Play("run");
  std::string told;
  animator->onEvent = [&](const std::string& name) {
    clip->events = std::vector<AnimationEvent>();
    clip->tracks = std::vector<AnimationTrack>();
    told += name;
  };
  animator->Advance(0.75f);
  animator->Advance(0.1f);
  EXPECT_EQ(told, "first");
  EXPECT_FLOAT_EQ(animator->object->LocalPosition().x, 0.75f);
  animator->states = std::vector<AnimatorState>();
  animator->Advance(1);
  EXPECT_EQ(animator->State(), "");
}

struct Cue : Component {
  std::string heard;
  void OnCue(std::string_view text) { heard += text; }
};
DESCRIBE(Cue, Component) { METHODS(OnCue); }

TEST(Animation, AStateHoldsItsPoseAndItsEventsCallComponents) {
  App app;
  const auto clip = Make<AnimationClip>();
  clip->name = "open";
  clip->tracks = {{"", "", "position.x", AnimationCurve::Linear(0, 1, 1, 2)}};
  clip->events = {{0, "OnCue", "a"}, {.75f, "OnCue", "b"}, {1, "NobodyHasThis"}};
  const Ref<SceneObject> object = SceneObject::Create("door");
  const Ref<Cue> cue = object->Add<Cue>();
  const Ref<Animation> animation = object->Add<Animation>();
  animation->clips = {clip};
  EXPECT_FALSE(animation->State("shut"));

  const Shared<AnimationState> state = animation->State("open");
  animation->Play("open");
  state->enabled = false;
  app.Run(3, .25);
  EXPECT_EQ(object->Position().x, 1);
  EXPECT_FALSE(animation->Playing());

  state->speed = 2;
  state->wrap = WrapMode::Loop;
  animation->Play("open");
  app.Run(3, .25);
  EXPECT_EQ(object->Position().x, 1.5f);
  EXPECT_EQ(cue->heard, "aba");
  state->time = 0;
  for (const float seconds : {0.f, 0.f, .125f}) {  // the game is paused at first
    animation->Play("open");
    animation->Advance(seconds);
    EXPECT_EQ(cue->heard, "abaa") << "it began again, at once and once, while it played";
  }
}

}  // namespace
}  // namespace platform
