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
  // Rises by 100 in a second, and fades in its second half.
  Ref<FloatingContainer> Tip() {
    return Show(R"({"name": "tip", "components": [{"class": "CanvasGroup"},
      {"class": "UMoveAction", "Name": "rise", "Duration": 1, "AddPos": [0, 100, 0], "moveTransform": ""},
      {"class": "UDataController", "Name": "main", "Duration": 1, "UFloatingActions": ["", "fade"]},
      {"class": "FloatingContainer", "FloatingControllers": [""]}], "children": [{"name": "fade", "components": [
        {"class": "UFadeAction", "Delay": 0.5, "Duration": 0.5, "Ease": "InQuad", "target": ""}]}]})")
        ->Get<FloatingContainer>();
  }
  static float Height(Ref<FloatingContainer> tip) { return tip->object->LocalPosition().y; }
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
  EXPECT_FLOAT_EQ(group->alpha, .75);
  Tick(1);
  EXPECT_EQ(std::tuple(Height(tip), group->alpha, ends), std::tuple(100, 0, 0));
  Tick(3);
  EXPECT_EQ(std::tuple(Height(tip), group->alpha, ends), std::tuple(0, 1, 1));
}

TEST_F(Timelines, ALoopEndsOnItsLastMomentAndBeginsAgain) {
  const auto tip = Tip();
  tip->FloatingControllers[0]->LoopType = LoopType::ReStart;
  tip->Play();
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
  first->AddOverCallBack([&](SceneObject&) {
    DestroyNow(second->object);
    first->AddOverCallBack([&](SceneObject&) { ++laterEnds; });
    first->Play();
    throw std::runtime_error("late");
  });
  Tick(6);
  EXPECT_FLOAT_EQ(Height(first), 25);
  EXPECT_FLOAT_EQ(Height(third), 75);
  Tick(20);
  EXPECT_EQ(laterEnds, 1);
  EXPECT_EQ(log.Count(LogKind::Exception), 1);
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
  EXPECT_FLOAT_EQ(action->Evaluate(Ease::InBack, .25), -.03125);
  EXPECT_FLOAT_EQ(action->Evaluate(Ease::OutFlash, .5), .75);
}

}  // namespace
