// Follow UI, with the two services that work on it: the separation of labels, and tips.
#include "battleview/scene/hud/follow_ui.h"

#include <gtest/gtest.h>

#include "battle/altconfig/enums.h"
#include "battleview/scene/camera/camera_service.h"
#include "battleview/scene/hud/floating_service.h"
#include "battleview/scene/hud/ui_collision_service.h"
#include "battleview/scene/hud/ui_projection.h"
#include "battleview/scene/services/role_controller_service.h"
#include "battleview/scene/services/scene_unit_service.h"
#include "battleview/scene/units/army_controller.h"
#include "game/battleview/shown_battle.h"
#include "platform/canvas/label.h"
#include "support/near.h"
#include "ui/framework/widgets/qir_image.h"

namespace {

using namespace BattleNew::Views::Services;
using BattleNew::Views::Components::ChiefFollowUI;
using BattleNew::Views::SceneObjects::UnitObject;
using BattleSystemConfig::EFloatingTip;
using platform::Ref, platform::Vec3;

// A started battle whose chiefs are switched off and whose camera stands at a fixed place, so that
// a label moves only when a test makes it move. Tests add bare unit objects, ask for their labels
// and compare the labels' places with the projection that Over computes by itself.
struct FollowUI : testing::Test, ShownBattle {
  FollowUI() {
    Open();
    manager->BattleStart();
    HoldStill();
  }
  // To be called again after a restart, since a new source brings its own roles and the tests have
  // moved the camera. The two steps let the new camera place take effect before anything is
  // measured.
  void HoldStill() {
    for (BattleSystem::BattleRole* role : manager->Battle->Scene->AllChiefs) role->SetEnable(false);
    scene->CameraService->CameraLerpMove(0, 40, -50, 35, 0, 0, 30, 30, 1e6f);
    scene->CameraService->DisableCameraController();
    Step(2);
  }
  // Makes a unit object with no battle role behind it and enters it under its uuid, where the
  // services look it up. Calling it again with the same uuid puts a new object under the same key.
  Ref<UnitObject> Unit(int uuid, Vec3 place = {}, int camp = 0) {
    const auto unit = platform::SceneObject::Create("unit")->Add<UnitObject>();
    unit->UUID = std::uint64_t(uuid), unit->Camp = camp;
    unit->SetPosition(place);
    scene->UnitService->Units->Set(unit->UUID, unit);
    return unit;
  }
  // Waits until no pool is loading, so templates requested earlier by other calls have arrived
  // too. The result is null when the service made no label.
  Ref<ChiefFollowUI> Label(Ref<UnitObject> unit) {
    follows->CreateFollowUI(*unit);
    RunUntil([&] { return !IsLoading(); });
    return follows->GetFollowUI(unit->UUID).As<ChiefFollowUI>();
  }
  static Vec3 PlaceOf(Ref<ChiefFollowUI> label) {
    return {label->object->GetRect()->position.x, label->object->GetRect()->position.y, 0};
  }
  // The expected place of a label without offset: the point 7 above the feet, projected onto
  // uiRoot. It is computed from the present camera, so call it after the step that moved the
  // picture.
  Vec3 Over(Vec3 feet) const {
    return BattleNew::Views::UiProjection::Onto(uiRoot, manager->UICamera)(feet + Vec3{0, 7, 0});
  }

  // Member initialisers run after the constructor of ShownBattle, which sets scene, and before the
  // body above, which calls Open. That keeps the rule that optional services are added before
  // Open.
  Ref<SceneFollowUIService> follows = scene->AddService<SceneFollowUIService>();
  Ref<UICollisionService> separation = scene->AddService<UICollisionService>();
  Ref<FloatingService> floating = scene->AddService<FloatingService>();
};

TEST_F(FollowUI, IsPlacedOnlyAfterItsUnitOrTheCameraHasMoved) {
  follows->SetFollowUIOffset(5, -30);
  const auto unit = Unit(3, {2, 0, 4});
  const auto label = Label(unit);
  // The checks below still expect (5, -30), so a label keeps the offset that was set when it was
  // created.
  follows->SetFollowUIOffset(0, 0);
  const Vec3 offset{5, -30, 0};
  Step(1);
  EXPECT_TRUE(Near(PlaceOf(label), Over({2, 0, 4}) + offset));

  // This moves the scene object behind the back of UnitObject, whose own SetPosition is what
  // reports a move.
  unit->object->SetPosition({9, 0, 9});
  Step(1);
  EXPECT_TRUE(Near(PlaceOf(label), Over({2, 0, 4}) + offset)) << "nobody has told it";
  // Setting the field of view to its present value leaves the picture as it is, but counts as a
  // camera change and makes the labels look up their units again.
  scene->CameraService->SetCameraFOV(scene->CameraService->Camera->fieldOfView);
  Step(1);
  EXPECT_TRUE(Near(PlaceOf(label), Over({9, 0, 9}) + offset));
  unit->SetPosition({});
  Step(1);
  EXPECT_TRUE(Near(PlaceOf(label), Over({}) + offset));

  Lua("local view = manager.SceneManager.SceneFollowUIService.Follows assert(view.Count == 1 and "
      "view[3].UUID == 3)");
  // After the death the label is no longer led, though the unit object still exists and reports
  // its move.
  follows->OnUnitDeath(3);
  const Vec3 last = PlaceOf(label);
  unit->SetPosition({5, 0, 5});
  Step(1);
  EXPECT_EQ(PlaceOf(label), last);
}

TEST_F(FollowUI, StandsOverItsUnitWhateverMovesThePictureAlsoInAPause) {
  RaiseArmies();
  const auto army = scene->RoleControllerService->roleControllerMap->Values().at(0);
  const std::array labels{Label(Unit(1)), Label(Unit(2, {9, 0, 9}))};
  // Unit 2 is also handled by the separation. Its label overlaps no other, so it must still stand
  // exactly over its unit.
  separation->Register(2);
  Step(1);
  const auto rig = scene->SceneAssetService->SceneBaseMap->FindNode("CameraRoot");
  const auto camera = scene->CameraService;
  // Four ways to move the picture: through the service, by the camera's root node directly, by the
  // field of view and by the shake node.
  const std::function<void()> moves[] = {
      [&] { camera->ChangeCameraPos(5, 40, -50, 35, 0, 0); }, [&] { rig->SetPosition({9, 42, -55}); },
      [&] { camera->SetCameraFOV(25); }, [&] { camera->ShakeRoot->SetLocalPosition({0, 3, 0}); }};
  for (const bool paused : {false, true}) {
    if (paused) manager->Pause();
    for (const auto& move : moves) {
      const Vec3 before = Over({});
      move();
      Step(1);
      // Makes sure that the move has really shifted the picture; otherwise labels that stand still
      // would pass the checks below.
      EXPECT_FALSE(Near(Over({}), before, 1));
      EXPECT_TRUE(Near(PlaceOf(labels[0]), Over({})));
      EXPECT_TRUE(Near(PlaceOf(labels[1]), Over({9, 0, 9})));
      // The army's place is measured on FloatingUIRoot instead of uiRoot, and from 1.5 above the
      // chief instead of 7.
      const auto toBars = BattleNew::Views::UiProjection::Onto(manager->FloatingUIRoot, manager->UICamera);
      EXPECT_TRUE(Near(army->UIPostion, toBars(army->Chief->Position() + Vec3{0, 1.5f, 0})));
    }
    // Without this reset the paused round would find the field of view already at 25, and that
    // move would change nothing.
    rig->SetPosition({0, 40, -50});
    camera->ShakeRoot->SetLocalPosition({});
    camera->SetCameraFOV(30);
    Step(1);
  }
}

TEST_F(FollowUI, GoesBackWhenItIsNotWantedAnyMore) {
  const int out = InstancesOut();
  follows->CreateFollowUI(*Unit(1));
  follows->CreateFollowUI(*Unit(2, {}, 1));
  follows->OnUnitDeath(2);  // while its template loads
  // Camp 2 has no label template, so the request ends in the log message checked below.
  follows->CreateFollowUI(*Unit(3, {}, 2));
  const auto shy = Unit(4);
  shy->HasFollowUI = false;
  EXPECT_FALSE(Label(shy));
  EXPECT_TRUE(Logged("未找到对应的阵营:2"));

  const auto first = follows->GetFollowUI(1);
  // A second request for uuid 1, though from a new unit object, must give the existing label and
  // take no further instance.
  EXPECT_EQ(Label(Unit(1)), first);
  EXPECT_EQ(follows->Follows().size(), 1u);
  // Of the four units only the first has an instance out; the one requested for the dead unit 2
  // must not stay out.
  EXPECT_EQ(InstancesOut(), out + 1);
  manager->ReStart(NewSource());
  EXPECT_EQ(InstancesOut(), out);
}

TEST_F(FollowUI, LabelsThatOverlapArePushedUpAlsoAfterARestart) {
  for (const bool showAttacker : {true, false}) {
    manager->ShowAttacker = showAttacker;
    // The first three units stand within .01 of each other, so their labels overlap. The fourth is
    // far off and must not be pushed.
    const std::array labels{Label(Unit(1, {0, 0, .01f})), Label(Unit(2, {.01f, 0, 0})), Label(Unit(3, {})),
                            Label(Unit(4, {12, 0, 12}))};
    Step(1);
    // Id 2 is registered twice and id 9 has no label; neither may disturb the order.
    Lua("for _, id in ipairs {1, 2, 2, 3, 4, 9} do manager.SceneManager.UICollisionService:Register(id) end");
    Step(1);
    scene->SceneAssetService->SceneBaseMap->FindNode("CameraRoot")->SetPosition({0, 41, -52});
    Step(2);  // in which the labels have placed themselves anew
    // How many steps of 51 a label stands above its natural place: 102 above gives 2. Rounding
    // absorbs the small differences between the three units' own places.
    const auto rank = [&](std::size_t i) { return std::lround((PlaceOf(labels[i]).y - Over({}).y) / 51); };
    EXPECT_EQ((std::array{rank(0), rank(1), rank(2)}),
              showAttacker ? (std::array{0l, 2l, 1l}) : (std::array{2l, 1l, 0l}));
    EXPECT_TRUE(Near(PlaceOf(labels[3]), Over({12, 0, 12})));
    // Taking out the label of unit 3 closes the gap: unit 2 sinks from 2 to 1, or from 1 to 0 when
    // the defender is shown.
    separation->UnRegister(3);
    Step(1);
    EXPECT_EQ(rank(1), showAttacker ? 1 : 0);

    manager->ReStart(NewSource());
    HoldStill();
  }
}

TEST_F(FollowUI, TipsAreFilteredAndCallBackOnceAtTheirEnd) {
  const auto chief = Label(Unit(1));
  const int out = InstancesOut();
  using Case = std::tuple<int, bool, bool, const char*>;  // kind, the two switches, the text
  // A null text marks a tip that the switches filter out. Kind 8 is shown even with both switches
  // off, and kind 1 is shown with an empty text.
  for (const auto& [kind, plain, skills, text] : {Case{1, false, true, nullptr},
                                                  {0, false, true, nullptr},
                                                  {8, false, false, "12.5"},
                                                  {4, true, false, nullptr},
                                                  {10, true, true, "12.5"},
                                                  {1, true, true, ""}}) {
    SCOPED_TRACE(kind);
    floating->IsShowNormalAttack = plain, floating->IsShowSkill = skills;
    int calls = 0;
    floating->PlayHpTip(chief, 0, EFloatingTip(kind), 12.5, [&] { ++calls; });
    // A filtered tip calls back at once, inside PlayHpTip, so that a caller waiting for the end is
    // not left hanging. A shown tip has not called yet.
    EXPECT_EQ(calls, !text);
    if (!text) continue;
    RunUntil([&] { return InstancesOut() > out; });
    EXPECT_EQ(chief->hpTipRoot->GetInChildren<platform::Label>().at(0)->text, text);
    Step(20, .1);
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(InstancesOut(), out);
  }

  // The callback leaves the battle while the service is still ending the tip. "over" is printed
  // only if Exit returns, and afterwards not even the label may be out.
  Lua(R"(local scene = manager.SceneManager
         scene.FloatingService.Atlas_BuffDesc = "Battle/Art/tips_#L"
         scene.FloatingService:PlayBuffTip(scene.SceneFollowUIService:GetFollowUI(1), "Taunt", nil,
                                           function() manager:Exit() print("over") end))");
  // The sprite may arrive later than the image that shows it, so wait for the sprite itself.
  RunUntil([&] {
    const auto images = chief->buffRoot->GetInChildren<QirImage>();
    return !images.empty() && images[0]->sprite && images[0]->sprite->name == "Taunt";
  });
  RunUntilLogged("over");
  EXPECT_EQ(InstancesOut(), 0);
}

TEST_F(FollowUI, TipsThatCannotBeShownCallBackAndThoseCutOffDoNot) {
  int calls = 0;
  const auto count = [&] { ++calls; };
  // One more than now, for the label of unit 1. Later checks against it show that no tip has kept
  // an instance.
  const int out = InstancesOut() + 1;
  floating->PlayHpTip(Label(Unit(1)), 0, EFloatingTip::Crit, 1, count);  // cut off while it loads
  floating->RemoveAllFloating();
  RunUntil([&] { return !IsLoading(); });
  // This tip gets past loading and is cut off by the restart while it plays.
  floating->PlayHpTip(Label(Unit(1)), 0, EFloatingTip::Crit, 1, count);
  Step(10);
  manager->ReStart(NewSource());
  const auto chief = Label(Unit(1));
  EXPECT_EQ(InstancesOut(), out);

  floating->PlayHpTip(chief, 0, EFloatingTip::Crit, 1, count);  // reuses the instance, from its start
  // At 0.8 s the tip still plays and at 1.0 s it has ended. An instance that resumed where the
  // restart cut it off would end too early.
  Step(8, .1);
  EXPECT_EQ(calls, 0);
  Step(2, .1);
  EXPECT_EQ(calls, 1);

  const auto assets = scene->GlobalAssetsService;
  // Empties the list of templates so that the three tips below fail in three ways: a template
  // lacking a child, a path that does not exist and a name that is not listed. Each must still
  // call back, which brings calls from 1 to 4.
  assets->Destroy();
  assets->AddAsset("BuffTip", "Battle/hp_tip");  // this template has no "Desc"
  assets->AddAsset("SkillTip", "Battle/no_such_tip");
  floating->PlayBuffTip(chief, "Buff", {}, count);
  floating->PlaySkillTip(chief, "Pictures/ui", count);
  floating->PlayHpTip(chief, 0, EFloatingTip::Crit, 1, count);  // its template is not listed any more
  RunUntil([&] { return calls == 4; });
  EXPECT_EQ(InstancesOut(), out);
}

TEST_F(FollowUI, EventTipsQueueUpAndSkillClipsStack) {
  const auto tip = [&] {
    const auto timeline = AsseterEx::LoadAssetAndInst("Battle/hp_tip", uiRoot)->Child("Timeline");
    const auto container = timeline->Get<Floating::FloatingContainer>();
    container->CurrentFloatingController = container->FloatingControllers[0];
    floating->EnqueueEventTip(1, container);
    return container;
  };
  // The container sits on the node "Timeline"; the animation it plays lifts the sibling node
  // "Content", so a height above 0 means that it runs.
  const auto moves = [](Ref<Floating::FloatingContainer> one) {
    return one->object->Parent()->Child("Content")->LocalPosition().y > 0;
  };
  // A braced list is evaluated from left to right, so the tips are queued in the order of their
  // indices.
  const std::array queue{tip(), tip(), tip()};
  Step(3);
  // With three tips queued the first plays at 3 and the second is set to 2, but only the one at
  // the front moves.
  EXPECT_EQ((std::array{queue[0]->GetSpeed(), queue[1]->GetSpeed()}), (std::array{3.f, 2.f}));
  EXPECT_TRUE(moves(queue[0]) && !moves(queue[1]));
  floating->DequeueEventTip(1, queue[0]);
  Step(3);
  EXPECT_TRUE(moves(queue[1]) && !moves(queue[2]));

  // The clip added last covers the earlier one, and removing it brings the earlier one back.
  // RemoveAllFloating leaves these clips alone.
  Lua(R"(local floating = manager.SceneManager.FloatingService
         local spawn = CS.BattleNew.BattleAmbrelCallLua.SpawnDelayAction
         local first, second = spawn(manager, false, true), spawn(manager, false, true)
         floating:AddSkillPerform(1, first)
         floating:AddSkillPerform(1, second)
         assert(floating:GetSkillPerform(1) == second and not floating:GetSkillPerform(2))
         floating:RemoveSkillPerform(1, second)
         floating:RemoveAllFloating()
         assert(floating:GetSkillPerform(1) == first))");
}

TEST(FloatingService, TipsWithinTenFramesOfTheFirstPlayEverFaster) {
  platform::App app;
  const auto floating = platform::Make<FloatingService>();
  // The frames add up to 0, 4, 9, 10 and 19. The tip at frame 10 is outside the window opened at
  // 0, so it starts a new one at speed 1, and the tip at 19 is the second of that window. Buff
  // tips count separately and run at half the speed.
  for (const auto& [frames, speed] : {std::pair{0, 1.f}, {4, 2.f}, {5, 3.f}, {1, 1.f}, {9, 2.f}}) {
    app.Run(frames);
    EXPECT_EQ(floating->GetHpTipSpeed(7), speed);
    EXPECT_EQ(floating->GetBuffTipSpeed(7), speed / 2);
  }
  EXPECT_EQ(floating->GetHpTipSpeed(8), 1);
}

}  // namespace
