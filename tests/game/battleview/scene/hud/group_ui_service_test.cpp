/*
 * Checks the layer that shows health bars, image tips and damage numbers as elements of shared
 * groups. The tests hand the service positions on the canvas or a point in the world, step the
 * battle by hand and read the active elements back from the groups. Bars, tips and the numbers of
 * each colour have groups of their own, found under uiRoot when the fixture is built. Begin is
 * separate from that, so a test can still alter the groups before the battle opens.
 */
#include "battleview/scene/hud/group_ui_service.h"

#include <gtest/gtest.h>

#include <cmath>

#include "battle/altconfig/enums.h"
#include "battleview/scene/hud/ui_projection.h"
#include "game/battleview/shown_battle.h"

namespace {

using namespace platform;
using namespace Project::BattleNew::Views;
using BattleSystemConfig::EFloatingTip;

constexpr double kFrame = 1 / 16.;  // sums of it are exact

// Returns copies, so an element read before a step can be compared with a later state of the
// group.
template <class Group>
auto Shown(Ref<Group> group) {
  std::vector<typename Group::Element> shown;
  // Element numbers start at 1; place 0 of the array is not an element to look up.
  for (int number = 1; number < int(group->elementArray.size()); ++number)
    if (const auto* element = group->FindElement(number); element && element->active)
      shown.push_back(*element);
  return shown;
}

// A running battle without armies: the HUD shows only what the test gives it.
struct Hud : testing::Test, ShownBattle {
  void Begin() {
    Open();
    manager->BattleStart();
  }
  Ref<QirUITextGroup> Numbers(std::string color) const {
    return uiRoot->Child("@_trans_" + color + "TextGroup")->Get<QirUITextGroup>();
  }
  Ref<BattleNew::Views::Services::GroupUIService> hud = scene->GroupUIService;
  Ref<QirUIImageGroup> bars = uiRoot->Child("@_trans_ImageGroup")->Get<QirUIImageGroup>();
  Ref<QirUIImageGroup> tips = uiRoot->Child("@_trans_TipImageGroup")->Get<QirUIImageGroup>();
};

TEST_F(Hud, BarsEmptyToTheLeftAndStayForAWhileAfterEachChange) {
  Begin();
  hud->UpdateHpUIPos(7, {1, 1, 0});
  hud->UpdateHpByUIPos(7, {0, 0, 0}, 25, 100, 0);
  // A unit with 0 health left counts as killed, and its bar has a shorter life.
  hud->UpdateHpByUIPos(8, {0, 0, 0}, 0, 100, 1);
  Step(4, kFrame);
  hud->UpdateHpUIPos(7, {100, 50, 0});  // after the layer's step, as units do: must still count in this frame
  const auto shown = Shown(bars);
  ASSERT_EQ(shown.size(), 4u);
  const auto all = [](const ImageElement& e) { return std::tuple(e.spriteIndex, e.x, e.y, e.w, e.h); };
  EXPECT_EQ(all(shown[0]), all({0, 100, 50, 40, 8}));
  // A full bar is 38 wide, so 25 of 100 gives 9.5. Its left edge stays at 100 - 19 = 81, which
  // puts the centre at 81 + 4.75 = 85.75.
  EXPECT_EQ(all(shown[1]), all({2, 100 - 14.25f, 50, 9.5f, 6}));
  EXPECT_EQ(shown[3].spriteIndex, 1);

  Step(12, kFrame);
  EXPECT_EQ(Shown(bars).size(), 2u) << "a killed unit's bar goes after 0.3 s";
  const Vec3 point{3, 0, 4};
  Lua("manager.SceneManager.GroupUIService:UpdateHp(7, CS.platform.Vec3(3, 0, 4), 10, 100, 0)");
  const Vec3 wanted = BattleNew::Views::UiProjection::Onto(bars->object, manager->UICamera)(point);
  // The bar lasts 2 s after a change. The update at 1 s starts that time anew, so the bar is still
  // there at 3 s and gone one frame later.
  Step(32, kFrame);
  ASSERT_EQ(Shown(bars).size(), 2u);
  EXPECT_EQ(Shown(bars)[0].x, wanted.x);
  EXPECT_NE(wanted.x, 0);
  Step(1, kFrame);
  EXPECT_TRUE(Shown(bars).empty());
}

TEST_F(Hud, TipsRiseAndGrowAndLastByTheirKind) {
  Begin();
  for (const char* name :
       {"Dodge", "Resurrect", "Petrify", "Taunt", "Floating_1", "Dispel_2", "Buff", "Debuff"}) {
    hud->PlayBuffTipByUIPos({10, 20, 0}, name);
  }
  hud->PlayExBuffTipByUIPos({}, "Buff");
  hud->PlaySkillTipByUIPos({}, "Skill_221");
  hud->PlayBuffTipByUIPos({}, "no such sprite");
  Step(1, kFrame);
  // Eight buff tips, the extra one and the skill tip; the name without a sprite adds nothing.
  ASSERT_EQ(Shown(tips).size(), 10u);
  const ImageElement dodge = Shown(tips)[0];
  // One frame is an eighth of the tip's 0.5 s, and the curve 1 - 2^(-10/8) gives about 0.58. The
  // tip has therefore risen 29 of 50 and grown by 11.6 of 20 percent.
  const float part = 1 - std::exp2(-1.25f);
  EXPECT_EQ(tips->GetSpriteName(dodge.spriteIndex), "Dodge");
  EXPECT_NEAR(dodge.y, 20 + 50 * part, 1e-3);
  EXPECT_NEAR(dodge.h, tips->imageAtlas->FindSprite(dodge.spriteIndex)->Size().y * (1 + .2f * part), 1e-3);

  // Counted with the step above, these are frames 8, 9, 24 and 25: nine tips end after 0.5 s and
  // one after 1.5 s.
  for (const auto& [frames, left] : {std::pair{7, 10u}, {1, 1u}, {15, 1u}, {1, 0u}}) {
    Step(frames, kFrame);
    EXPECT_EQ(Shown(tips).size(), left);
  }
}

TEST_F(Hud, NumbersGoToTheGroupOfTheirExactKindAndFollowItsCurves) {
  const Ref<SceneObject> red = Numbers("Red")->object;
  // Straight curves of one second make the expected values plain fractions: after 4 frames a
  // quarter of (8, 40) has been added, which gives (102, 10).
  for (const Ref<FloatingBaseAction>& action : red->Get<FloatingTextSetting>()->Actions) {
    action->Curve = AnimationCurve::Linear(0, 0, 1, 1);
    action->Delay = 0, action->Duration = 1;
  }
  red->Get<FloatingMoveAction>()->AddPos = {8, 40};
  const auto scale = red->Get<FloatingScaleAction>();
  scale->StartValue = 1, scale->EndValue = 5;
  const auto alpha = red->Get<FloatingAlphaAction>();
  alpha->Delay = alpha->Duration = .25f;
  // With this group gone, a number that has no group of its own must not turn up in another
  // colour; the loop below expects exactly one text in each.
  DestroyNow(Numbers("MiniRed")->object);
  Begin();

  for (const int kind : {1, 2, 4, 8, 10, 16, 0})
    hud->PlayFloatingHpTipByUIPos({100, 0, 0}, std::to_string(kind), EFloatingTip(kind));
  Step(4, kFrame);
  for (const auto& [color, text] : {std::pair{"Yellow", "2"}, {"Green", "4"}, {"Red", "8"}}) {
    ASSERT_EQ(Shown(Numbers(color)).size(), 1u) << color;
    EXPECT_EQ(Shown(Numbers(color))[0].text, text);
  }
  const TextElement early = Shown(Numbers("Red"))[0];
  EXPECT_EQ(std::tuple(early.x, early.y, early.scale, early.alpha), std::tuple(102, 10, .5f, 255));

  // Collecting the draws builds the group's mesh. The width is taken between the first two
  // corners, so it shows the scale that is really drawn.
  const auto width = [&] {
    CollectDraws();
    FrameDraws().Reset();
    const auto& corners = Numbers("Red")->GetMesh().vertices;
    return corners.at(1).position.x - corners.at(0).position.x;
  };
  const float twice = width();
  Step(8, kFrame);
  // The scale runs from 1 to 5, so it is 2 after a quarter of the time and 4 after three quarters.
  EXPECT_NEAR(width(), twice * 2, .01);
  EXPECT_EQ(Shown(Numbers("Red"))[0].alpha, 1) << "0 would be the text's own";
  Step(4, kFrame);
  EXPECT_TRUE(Shown(Numbers("Red")).empty());
}

TEST_F(Hud, RestsAfterTheResultAndRunsAtOneSpeedAfterEveryRestart) {
  Begin();
  for (const bool afterResult : {false, true, false}) {
    hud->UpdateHpByUIPos(1, {}, 1, 2, 0);
    hud->PlayFloatingHpTipByUIPos({}, "5", EFloatingTip::Crit);
    if (afterResult) {
      hud->BattleResult();
      // After the result the service has cleared its groups and ignores new tips.
      hud->PlayBuffTipByUIPos({}, "Buff");
      EXPECT_TRUE(Shown(tips).empty() && Shown(bars).empty());
    }
    manager->ReStart(NewSource());
    manager->BattleStart();
    EXPECT_EQ(bars->drawElementMaps.indexPoolCount + Shown(Numbers("Red")).size(), 0u);
    hud->PlayBuffTipByUIPos({}, "Buff");
    // The tip lasts the same 8 frames in each round. A service that was stepped twice per frame
    // after a restart would end it sooner.
    Step(8, kFrame);
    EXPECT_EQ(Shown(tips).size(), 1u);
    Step(1, kFrame);
    EXPECT_TRUE(Shown(tips).empty());
  }
}

}  // namespace
