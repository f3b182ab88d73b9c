/*
 * Checks timelines that move, fade, scale, switch and animate objects, and that take their changes
 * back at the end. A container plays a controller, which drives a set of actions. The fixture
 * routes the static hooks for adding and removing a timeline to its own manager, so time passes
 * only when a test ticks it. Expected values therefore follow from the number of ticks, their
 * length and the speed.
 */
#include "support/caught_log.h"
#include "ui/components/motion/floating_actions.h"
#include "ui/framework/widgets/widget_stage.h"

using namespace platform;
using namespace Floating;

namespace {

class Timelines : public WidgetStage {
 protected:
  Timelines() {
    FloatingExtension::AddFloating = {manager.Get(), &FloatingManager::AddFloating};
    FloatingExtension::RemoveFloating = {manager.Get(), &FloatingManager::RemoveFloating};
  }
  // Rises by 100 in a second, and fades in the second half.
  Ref<FloatingContainer> Tip() {
    return Show(R"({"name": "tip", "components": [{"class": "CanvasGroup"},
      {"class": "UMoveAction", "Name": "rise", "Duration": 1, "AddPos": [0, 100, 0], "moveTransform": ""},
      {"class": "UDataController", "Name": "main", "Duration": 1, "UFloatingActions": ["", "fade"]},
      {"class": "FloatingContainer", "FloatingControllers": [""]}], "children": [{"name": "fade", "components": [
        {"class": "UFadeAction", "Delay": 0.5, "Duration": 0.5, "Ease": "InQuad", "target": ""}]}]})")
        ->Get<FloatingContainer>();
  }
  static float Height(Ref<FloatingContainer> tip) { return tip->object->LocalPosition().y; }
  // Quarters add up exactly in binary, so four ticks make exactly 1 and the tests can tell the
  // last moment from the time beyond it.
  void Tick(int times, float step = .25f) {
    while (times--) manager->FloatingUpdate(step);
  }

  Shared<FloatingManager> manager = Make<FloatingManager>();
};

TEST_F(Timelines, EndOnlyBeyondTheirDurationAndThenReset) {
  const auto tip = Tip();
  const auto group = tip->object->Get<CanvasGroup>();
  int ends = 0;
  tip->Play();
  tip->AddOverCallBack([&](SceneObject&) { ++ends; });
  Tick(3);
  EXPECT_FLOAT_EQ(Height(tip), 75);
  // At 0.75 the fade is halfway through its own half second. InQuad turns 0.5 into 0.25, which
  // leaves an alpha of 0.75.
  EXPECT_FLOAT_EQ(group->alpha, .75);
  Tick(1);
  // Time equals the duration here, so the final values show and the end is not yet told. The next
  // tick goes beyond it and resets both.
  EXPECT_EQ(std::tuple(Height(tip), group->alpha, ends), std::tuple(100, 0, 0));
  Tick(3);
  EXPECT_EQ(std::tuple(Height(tip), group->alpha, ends), std::tuple(0, 1, 1));
}

TEST_F(Timelines, ALoopEndsOnItsLastMomentAndBeginsAgain) {
  const auto tip = Tip();
  tip->FloatingControllers[0]->LoopType = LoopType::ReStart;
  tip->Play();
  // The times add up to 0, 0.75, 1, 1.25 and 2.5. Exactly 1 still shows the top, 1.25 wraps to a
  // quarter and 2.5 to a half.
  for (const auto& [step, height] :
       {std::pair{0.f, 0.f}, {.75f, 75.f}, {.25f, 100.f}, {.25f, 25.f}, {1.25f, 50.f}}) {
    Tick(1, step);
    EXPECT_FLOAT_EQ(Height(tip), height) << step;
  }
}

TEST_F(Timelines, ASecondPlayDoublesTheSpeedAndLeavesNothingBehind) {
  const auto tip = Tip();
  tip->Play();
  tip->Play();
  Tick(1);
  EXPECT_FLOAT_EQ(Height(tip), 50);
  Tick(4);
  EXPECT_EQ(Height(tip), 0);
}

TEST_F(Timelines, TheEndMayPlayAgainDestroyTheNextAndThrow) {
  CaughtLog log;
  const auto first = Tip(), second = Tip(), third = Tip();
  for (const auto& tip : {first, second, third}) tip->Play();
  third->SetSpeed(.5);
  int laterEnds = 0;
  // The first timeline ends in the fifth tick, while the manager still has the others to update.
  // Its callback destroys the one that is next in turn and starts itself again before it throws.
  first->AddOverCallBack([&](SceneObject&) {
    DestroyNow(second->object);
    first->AddOverCallBack([&](SceneObject&) { ++laterEnds; });
    first->Play();
    throw std::runtime_error("late");
  });
  Tick(6);
  // The new run has had one tick, the sixth. The third timeline has had all six at half speed: 6 *
  // 0.25 * 0.5 = 0.75.
  EXPECT_FLOAT_EQ(Height(first), 25);
  EXPECT_FLOAT_EQ(Height(third), 75);
  Tick(20);
  EXPECT_EQ(laterEnds, 1);
  // The second end runs only the callback added for it. Had the throwing one stayed registered,
  // there would be two exceptions.
  EXPECT_EQ(log.Count(LogKind::Exception), 1);
}

TEST_F(Timelines, SwitchScaleSampleAndPlayAndTakeAllBackAtTheEnd) {
  const auto tip = Tip();
  const auto clip = Make<AnimationClip>();
  // The clip leads x from 10 to 20 within half a second, which is also the duration of the actions
  // below.
  clip->tracks = {{"", "", "position.x", AnimationCurve::Linear(0, 10, .5f, 20)}};
  const auto sampled = SceneObject::Create("sampled"), played = SceneObject::Create("played");
  const auto animation = played->Add<Animation>();
  animation->clips = {clip};
  const auto hide = sampled->Add<UActiveAction>();
  hide->usedGameObject = sampled;
  const auto grow = sampled->Add<UScaleAction>();
  std::tie(grow->moveTransform, grow->EndScale) = std::tuple(sampled, Vec3{3, 3, 3});
  const auto sample = sampled->Add<UAniamtionAction>();
  std::tie(sample->usedObject, sample->usedAnimation) = std::tuple(sampled, animation);
  const auto play = played->Add<UPlayAnimationAction>();
  play->usedAnimation = animation;
  const auto controller = tip->object->Get<UDataController>();
  for (const Ref<UActionBase> action : std::initializer_list<Ref<UActionBase>>{hide, grow, sample, play}) {
    action->Delay = .25f;
    action->Duration = .5f;
    controller->UFloatingActions.push_back(action);
    controller->AddFloatingAction(action);
  }
  const auto seen = [&] {
    return std::tuple(sampled->ActiveSelf(), sampled->LocalScale().x, sampled->LocalPosition().x,
                      animation->IsPlaying());
  };
  tip->Play();
  Tick(2);
  // After 0.5 seconds, less the delay of 0.25, the actions are halfway: scale 2 between 1 and 3,
  // and x 15 between 10 and 20. The object is switched off, yet the actions it carries go on.
  EXPECT_EQ(seen(), std::tuple(false, 2.f, 15.f, true));
  Tick(1);
  EXPECT_EQ(seen(), std::tuple(false, 3.f, 20.f, false));
  Tick(2);
  // The reset samples the clip at its start, so x returns to 10. The clip that was played rather
  // than sampled is not taken back and stays at 20.
  EXPECT_EQ(seen(), std::tuple(true, 1.f, 10.f, false));
  EXPECT_EQ(played->LocalPosition().x, 20);
}

TEST_F(Timelines, ScriptsPlayContainers) {
  CaughtLog log;
  const auto tip = Tip();
  Lua(R"(
    local tip = Objects.Find("tip"):GetComponent("FloatingContainer")
    tip:SetFloatingController("other")
    assert(tip.Duration == 0 and not pcall(function() return tip.Speed end))
    tip:SetFloatingController("main")
    tip:Play()
    tip.Speed = 2)");
  EXPECT_EQ(log.Text(), "未找到对应的控制器:other\n");
  Tick(1);
  EXPECT_FLOAT_EQ(Height(tip), 50);
}

TEST_F(Timelines, EaseWithAnOvershootOfOne) {
  const auto action = Tip()->object->Get<UMoveAction>();
  // With an overshoot of 1, InBack is t * t * (2t - 1), so 0.0625 * -0.5 = -0.03125. It dips below
  // 0 before it rises.
  EXPECT_FLOAT_EQ(action->Evaluate(Ease::InBack, .25), -.03125);
  EXPECT_FLOAT_EQ(action->Evaluate(Ease::OutFlash, .5), .75);
}

}  // namespace
