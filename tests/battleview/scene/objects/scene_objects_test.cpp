/*
 * Tests the objects that stand for units, projectiles and effects in the scene, mostly one at a
 * time: a node gets the component, the test calls it, and the node's transform, its animation or
 * the log shows the result. Such tests need just an App for the scene. Where an object depends on
 * the battle manager, the unit service or scripts, a whole Muster stands behind it.
 */
#include "battleview/scene/muster.h"
#include "battleview/scene/objects/chief_object.h"
#include "battleview/scene/objects/effect_handle.h"
#include "battleview/scene/objects/move_object.h"
#include "battleview/scene/objects/object_map.h"
#include "platform/gpu/collider.h"
#include "platform/scene/templates.h"
#include "platform/script/script_table.h"
#include "presentation/animation/gpu_animation.h"
#include "presentation/views/effects.h"

namespace {

using namespace BattleNew::Views::SceneObjects;
using platform::Make, platform::Ref, platform::Vec3, platform::WrapMode;
using Node = Ref<platform::SceneObject>;

Node NewNode(const char* name = "unit", Node parent = {}) {
  return platform::SceneObject::Create(name, parent);
}

TEST(UnitView, DrivesWhicheverPlayerItHas) {
  // An unknown or empty name falls back to Idle and is logged. With a baked player alone
  // CurrentAnim stays at Idle, and with both kinds the jointed one plays and the duplicate is
  // reported.
  const struct {
    bool jointed, baked;
    const char *asked, *current, *error;
  } cases[] = {{true, false, "Move", "Move", ""},
               {true, false, "Fly", "Idle", "找不到角色动画:Fly\n"},
               {true, false, "", "Idle", "找不到角色动画:\n"},
               {false, true, "Move", "Idle", ""},
               {true, true, "Move", "Move", "unit 有重复动画组件!\n"},
               {false, false, "Move", "Idle", "unit未找到动画播放控件Animation \n"}};
  for (const auto& one : cases) {
    platform::App app;
    CaughtLog log;
    const Ref<SceneObject> view = NewNode()->Add<BulletObject>();
    // Idle is deliberately not the first clip, so a fallback to the first one would be noticed.
    if (one.jointed) Animate(NewNode("model", view->object), {"Win", "Idle", "Move"});
    if (one.baked) NewNode("baked", view->object)->Add<GPUAnim::GPUAnimation>();
    std::string told = "nothing";
    view->OnPlayAnim = [&](std::string_view name, float) { told = name; };
    view->PlayAnimation(one.asked, WrapMode::Loop, 2, .25f);

    EXPECT_EQ(log.Text(), one.error);
    EXPECT_EQ(view->CurrentAnim, one.current);
    // The listener hears the name that was asked for, even if Idle plays instead; without a player
    // it hears nothing.
    EXPECT_EQ(told, one.jointed || one.baked ? one.asked : "nothing");
    if (!one.jointed) continue;
    const auto state = view->animation->Playing();
    EXPECT_EQ(state->Name(), one.current);
    // Speed, start time and wrap mode belong to the animation asked for, so the Idle that stands
    // in for another must not take over all three.
    EXPECT_EQ(state->speed == 2 && state->time == .25f && state->wrap == WrapMode::Loop, told == one.current);
  }
}

TEST(UnitView, FacesEveryWayUpright) {
  platform::App app;
  const Ref<SceneObject> view = NewNode()->Add<BulletObject>();
  // Straight back is the delicate case: a half turn about x would face the same way, but upside
  // down. The others cover both sides, such as yaw 143 and -143 for x = 3 and -3 at z = -4, and
  // the last also looks up.
  for (const Vec3 way : {Vec3{0, 0, -2}, {3, 0, -4}, {-3, 0, -4}, {-1, 0, 0}, {1, 0, 9}, {1, 1, 1}}) {
    view->SetForward(way);
    EXPECT_TRUE(TurnedTo(view->object->Rotation(), ToEuler(LookRotation(way))));
  }
}

TEST(UnitView, APausedUnitIgnoresRequestsAndResumesIdle) {
  platform::App app;
  const Ref<UnitObject> unit = NewNode()->Add<UnitObject>();
  const Node model = NewNode("model", unit->object);
  const auto animation = Animate(model, {"Idle", "Move"});
  unit->PlayAnimation("Move");  // ignored: it has no model yet
  EXPECT_FALSE(animation->IsPlaying());
  unit->SetModelTrans(model);
  unit->PlayAnimation("Move");
  // Nothing was paused, so this must not replace Move with Idle.
  unit->ResumeAnim();
  EXPECT_EQ(animation->Playing()->Name(), "Move");

  unit->PauseAnim();
  // A request during the pause is dropped, not kept for later: after resuming, Idle plays and not
  // Move.
  unit->PlayAnimation("Move");
  EXPECT_FALSE(animation->IsPlaying());
  unit->ResumeAnim();
  EXPECT_EQ(animation->Playing()->Name(), "Idle");
  EXPECT_EQ(animation->Playing()->wrap, WrapMode::Loop);
}

TEST(UnitView, ARiderIsMovedAndAnimatedThroughHisMount) {
  platform::App app;
  const Ref<ChiefObject> chief = NewNode()->Add<ChiefObject>();
  Animate(chief->object, {"Idle", "Move", "Attack"});
  const Node horse = NewNode("horse");
  const auto gait = Animate(horse, {"Move", "idle"});
  int moves = 0, turns = 0;
  chief->OnPositionChanged = [&] { ++moves; };
  chief->OnRotationChanged = [&] { ++turns; };
  chief->SetMount(horse);
  // The second call with the same horse must not add another saddle node, hence the child count of
  // 1 below.
  chief->SetMount(horse);
  chief->SetPosition({1, 2, 3});
  chief->SetForward({1, 0, 0});
  // A zero direction has no heading, so the horse keeps looking along x.
  chief->SetForward({});

  EXPECT_EQ(chief->object->Path(), "horse/zuodian/unit");
  EXPECT_EQ(horse->ChildCount(), 1);
  EXPECT_TRUE(Near(horse->Position(), {1, 2, 3}) && Near(chief->object->LocalPosition(), {}));
  EXPECT_TRUE(TurnedTo(horse->Rotation(), {0, 90, 0}));
  // One move and two turns: 1 * 10 + 2.
  EXPECT_EQ(moves * 10 + turns, 12);
  // The horse has no Attack and falls back to its own "idle", spelled in lower case, while Move is
  // played by both.
  for (const auto& [asked, played] : {std::pair{"Attack", "idle"}, {"Move", "Move"}}) {
    chief->PlayAnimation(asked);
    EXPECT_EQ(gait->Playing()->Name(), played);
  }
  chief->SetActive(false);
  EXPECT_FALSE(horse->ActiveSelf());
}

TEST(UnitView, AnArcherTimesVolleysUntilTheBattleEnds) {
  Muster muster;
  muster.Start();
  const Ref<ChiefObject> chief = NewNode()->Add<ChiefObject>();
  Animate(chief->object, {"Idle"});
  platform::ScriptTable::Globals().Set("chief", chief);
  // Initialize has to fail as long as the unit service is missing, and must not leave a listener
  // behind. The second InternalInitialize must not subscribe again either; otherwise more than
  // three entries would be counted below.
  platform::RunScript(R"(
    chief.BattleManager, chief.ShowArmyType = manager, 8
    assert(not pcall(chief.Initialize, chief))
    chief.UnitService = scene.UnitService
    chief:InternalInitialize()
    chief:InternalInitialize()
    chief.ShowState, chief[3] = 1, 5
    assert(chief[3] == 0))");
  EXPECT_EQ(muster.manager->PreBattleEnd.Entries().size(), 3u);  // of the chief and two heroes
  muster.Frames(1);
  platform::RunScript("first = chief.archerTimerId; assert(first > 0)");
  muster.Seconds(2.1);
  // A higher id means that the first timer has run out and another was started within 2.1 s.
  platform::RunScript("assert(chief.archerTimerId > first)");
  muster.manager->PreBattleEnd();
  muster.Frames(1);
  platform::RunScript("assert(chief.archerTimerId == 0); chief:InternalRelease()");
  EXPECT_EQ(muster.manager->PreBattleEnd.Entries().size(), 2u);

  muster.Errors();
  EXPECT_FALSE(NewNode()->Add<ArmyObject>()->ChiefObject());
  EXPECT_EQ(muster.Errors(), "错误ArmyObject生成,无Chief\n");
}

TEST(MoveObject, GathersSpeedAndTakesAGivenPlaceForOneStep) {
  platform::App app;
  const Ref<SceneObject> view = NewNode()->Add<BulletObject>();
  // Speeds are per second and a step is a thirtieth of one: the top speed 30 makes 1 a step, and
  // the gain of 3 makes 0.1 a step.
  MoveObject mover(view, 0, 30, 3);
  mover.StartMove();
  // If this step gathered speed, the twelve below would end at 5.4 + 3 = 8.4 instead of 7.5.
  mover.OnUpdate();  // doesn't count without a direction
  mover.UpdateDirection({1, 0, 0});
  for (int step = 0; step < 12; ++step) mover.OnUpdate();
  EXPECT_TRUE(Near(view->Position(), {5.5f + 2, 0, 0}));  // 0.1 + 0.2 + ... + 1, then 1 a step
  // The first update takes this place without adding a step, the second moves on by 1 along x, and
  // the one after EndMove changes nothing.
  mover.UpdatePosition({0, 0, 9});
  mover.OnUpdate();
  mover.OnUpdate();
  mover.EndMove();
  mover.OnUpdate();
  EXPECT_TRUE(Near(view->Position(), {1, 0, 9}));
}

TEST(BattlePhysics, AThrowRisesAndLands) {
  const struct {
    // With short frames the throw is braked by 30 per second squared: 15 * 15 / (2 * 30) = 3.75
    // high, and 2 * 15 / 30 = 1 s long. Frames of 0.1 s brake about half as much, which roughly
    // doubles both.
    double frame, top, seconds;
  } cases[] = {{1 / 60.0, 3.75, 1}, {0.1, 7.425, 2.1}};  // long frames brake the throw less
  for (const auto& one : cases) {
    platform::App app;
    const Ref<SceneObject> view = NewNode()->Add<BulletObject>();
    BattlePhysics physics(view);
    physics.SetVerticalSpeed(15);
    double top = 0, seconds = 0;
    for (; physics.Floating(); seconds += one.frame) {
      // A new throw in mid-air is ignored; if it counted, the top would be far higher.
      physics.SetVerticalSpeed(100);
      app.Step(one.frame);
      physics.Update();
      top = std::max<double>(top, view->Position().y);
    }
    EXPECT_NEAR(top, one.top, .05);
    EXPECT_NEAR(seconds, one.seconds, one.frame * 1.5);
    EXPECT_EQ(view->Position().y, 0);

    // The rock's box is 1 high and centred on the ground, so its upper side, where the view must
    // now stand, is at 0.5.
    NewNode("rock")->Add<platform::BoxCollider>();
    physics.UpdatePosition();
    physics.Update();
    EXPECT_NEAR(view->Position().y, .5, 1e-4);
  }
}

TEST(EffectHandle, HandsBackOnlyAnEffectThatIsStillUnderIt) {
  for (const bool stays : {true, false}) {
    platform::App app;
    const Ref<EffectHandle> handle = NewNode()->Add<EffectHandle>();
    const Node effect = NewNode("effect", handle->object);
    effect->SetActive(false);
    const auto description = effect->Add<TolvekAmbrel::View::EffectDescript>();
    description->SetEnabled(false);
    int given = 0;
    // The callback takes the effect out from under the handle, so it can outlive it. In the other
    // case the effect was moved away earlier, and the handle must vanish without calling back.
    handle->Init(7, description, [&](int index, Node node) { given += index, node->SetParent({}); });
    app.Run(1);
    EXPECT_TRUE(handle && effect->IsActive());
    stays ? void(handle->IsDispose = true) : effect->SetParent({});
    app.Run(2);
    EXPECT_TRUE(!handle && effect);
    EXPECT_EQ(given, stays ? 7 : 0);
  }
}

TEST(SceneLookup, NamesAndFormationsFromScripts) {
  Muster muster;
  const Node base = platform::Instantiate(muster.loader->files["base"].As<platform::SceneObject>());
  platform::ScriptTable::Globals().Set("names", base->Get<BattleNew::Views::Components::UObjectMap>());
  // Item reads with one argument and replaces with two; a missing name and a second Add of the
  // same name are errors that leave the list as it was. A formation built from lists of 1, 2 and 1
  // places has a Count of 1. Positions are indexed from 0, and a missing list or a place with two
  // numbers is refused.
  platform::RunScript(R"(
    local ui = names:Item("WorldUIRoot")
    assert(ui.name == "UI" and not pcall(names.Item, names, "CameraRoot"))
    names:Add("Self", names)
    assert(not pcall(names.Add, names, "Self", ui) and #names.items == 2)
    names:Item("WorldUIRoot", names)
    assert(#names.items == 2 and names.items[1].Key == "WorldUIRoot" and names:Item("WorldUIRoot") == names)
    names:Remove("Self")
    assert(#names.items == 1 and not names:Contains("Self"))

    local Phalanx = CS.BattleNew.Views.Components.PhalanxInfo
    local info = Phalanx({{1, 2, 3}}, {{4, 5, 6}, {0, 0, 0}}, {{7, 8, 9}}, {1, 0})
    assert(info.Count == 1 and #info.RunPositions == 1 and info.FightPositions[0].y == 8 and #info.TurnArray == 2)
    assert(Phalanx({}, {}, {}, {}).Count == 0)
    assert(not pcall(Phalanx, {{1, 2, 3}}, {}, {{1, 2, 3}}, {}))
    assert(not pcall(Phalanx, {{1, 2}}, {{1, 2, 3}}, {{1, 2, 3}}, {})))");
}

}  // namespace
