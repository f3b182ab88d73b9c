#include "battle/altconfig/effects.h"
#include "battle/altconfig/enums.h"
#include "battleview/runtime/clips/clip_test.h"
#include "battleview/runtime/clips/effect_clips.h"
#include "battleview/runtime/clips/service_clips.h"
#include "battleview/runtime/clips/unit_clips.h"
#include "battleview/runtime/script_events.h"
#include "battleview/scene/camera/camera_service.h"
#include "battleview/scene/camera/line_components.h"
#include "battleview/scene/hud/floating_service.h"
#include "battleview/scene/hud/follow_ui.h"
#include "battleview/scene/objects/move_object.h"
#include "battleview/scene/services/effect_services.h"
#include "config/game_rows.h"
#include "game/battleview/shown_battle.h"
#include "platform/scene/facing.h"
#include "support/near.h"

namespace {

using namespace BattleNew::Views;
using namespace BattleNew::Views::Actions;
namespace Events = BattleNew::BattleAmbrelCallLua;
using platform::Shared, platform::Vec3;
using Node = platform::Ref<platform::SceneObject>;

class ClipKinds : public ClipTest {
 protected:
  static constexpr std::string_view kEffect = "effect";

  ~ClipKinds() override { Events::OnPlaySkillPainting = nullptr, Events::OnMove = nullptr; }

  // Steps slightly more than `seconds`, since timers count in fixed steps.
  void Pass(double seconds) { Step(int(seconds / .02 + 1.5), .02); }

  Services::PoolService& Objects() { return *manager->SceneManager->PoolService; }
  Node TakeEffect() {
    Node taken;
    Objects().BattlePoolSpawn(kEffect, nullptr, [&](Node instance) { taken = instance; });
    loader->Answer();
    return taken;
  }
  // The one instance of the template, back in its pool.
  Node IdleEffect() {
    const Node instance = TakeEffect();
    Objects().BattlePoolDespawn(instance);
    return instance;
  }

  Shared<DelayAction> Delay(std::string name, float seconds, bool suspendable = true) {
    const auto clip = Waiting<DelayAction>(name);
    clip->DelayTime = seconds;
    clip->Suspendable = suspendable;
    return clip;
  }
  template <class T, class Fill>
  Shared<T> Start(std::string name, Fill fill) {
    const auto clip = Noted<T>(name);
    fill(*clip);
    player->AddClip(clip.Get(), true);
    return clip;
  }
  platform::Ref<SceneObjects::SceneObject> NewUnit() {
    return platform::SceneObject::Create("unit")->Add<SceneObjects::BulletObject>();
  }
};

TEST_F(ClipKinds, APauseHoldsTheOthersUntilItsLastDescendantHasCompleted) {
  Delay("none", 0);
  Delay("held", 1);
  const auto ended = Waiting("ended");
  player->Play();
  EXPECT_EQ(Heard(), "none> none. held> ended>");
  Pass(.5);

  const auto pause = Noted<PlayPause>("pause");
  const auto first = Delay("first", 1, false);
  pause->AddCompletedExecuteClip(first.Get());
  pause->AddCompletedExecuteClip(Delay("second", .5, false).Get());
  first->AddCompletedExecuteClip(Delay("third", 1, false).Get());
  player->AddClip(pause.Get(), true);
  ended->Complete();
  Pass(1.5);
  EXPECT_EQ(Heard(), "pause> first> second> ended. second. third> first.");
  ASSERT_EQ(Start<LuaAction>("next use", [](LuaAction& clip) { clip.Pause(); }), ended);
  Pass(.8);
  EXPECT_EQ(Heard(), "next use> third. pause.");
  EXPECT_TRUE(ended->IsPaused());
  Pass(.3);
  EXPECT_EQ(Heard(), "held.");
}

TEST_F(ClipKinds, APauseWithNothingToHoldOrNothingToWaitForCompletesAtOnce) {
  const auto pause = Waiting<PlayPause>("pause");
  pause->AddCompletedExecuteClip(Delay("child", 1, false).Get());
  player->Play();
  EXPECT_EQ(Heard(), "pause> child> pause.");

  const auto other = Waiting("other");
  Start<PlayPause>("childless", [](auto&) {});
  EXPECT_EQ(Heard(), "childless> childless.");
  EXPECT_FALSE(other->IsPaused());
}

TEST_F(ClipKinds, APauseKeepsNothingFromItsLastUse) {
  const auto other = Waiting("other"), child = Waiting("child");
  child->Suspendable = false;
  const auto pause =
      Start<PlayPause>("first", [&](auto& clip) { clip.AddCompletedExecuteClip(child.Get()); });
  pause->Complete(true);  // while its child still runs
  Step(1);
  other->Pause();

  ASSERT_EQ(Waiting<PlayPause>("cancelled"), pause);
  pause->Complete(true);
  EXPECT_TRUE(other->IsPaused());
  Step(1);
  Heard();

  Start<PlayPause>("third",
                   [&](auto& clip) { clip.AddCompletedExecuteClip(Delay("own", .1f, false).Get()); });
  child->Complete();
  EXPECT_EQ(Heard(), "third> own> child.");
  Pass(.1);
  EXPECT_EQ(Heard(), "own. third. other>");
}

TEST_F(ClipKinds, APaintingGoesBackWhenItsClipEndsAndOnlyThen) {
  Start<PlaySkillPainting>("no hook", [](auto&) {});
  EXPECT_EQ(Heard(), "no hook> no hook.");
  Step(1);

  Node painting = TakeEffect();
  Events::OnPlaySkillPainting = [&](std::uint64_t, int, std::int64_t) { return painting; };
  const auto clip = Start<PlaySkillPainting>("early", [](auto& clip) { clip.PaintingTime = .5f; });
  clip->Complete();
  EXPECT_FALSE(painting->IsActive());
  Step(1);

  ASSERT_EQ(TakeEffect(), painting);  // another user takes it
  ASSERT_EQ(Waiting<PlaySkillPainting>("cancelled"), clip);
  clip->Complete(true);
  EXPECT_TRUE(painting->IsActive());
  Step(1);

  Start<PlaySkillPainting>("whole", [](auto&) {});
  Pass(.9);
  EXPECT_EQ(Heard(), "early> early. cancelled! whole>");
  Pass(.1);
  EXPECT_EQ(Heard(), "whole.");
  EXPECT_FALSE(painting->IsActive());
}

TEST_F(ClipKinds, ScriptsHearOfSkillsAndSounds) {
  Lua(R"(
    local Battles, heard = CS.BattleNew.BattleAmbrelCallLua, {}
    Battles.OnPlaySkill = function(...) table.insert(heard, table.concat({...}, ',')) end
    Battles.OnPlayAudio = Battles.OnPlaySkill
    local call = Battles.SpawnPlaySkillCallAction(manager, true, true)
    call.RoleUUID, call.RoleSid, call.SoliderSid, call.BattleBehaviorId = 1, 2, 3, 4
    manager.BattlePlayer:AddClip(call, true)
    for _, id in ipairs {0, 5} do
      local audio = Battles.SpawnPlayAudioAction(manager, true, true)
      audio.AudioId = id
      manager.BattlePlayer:AddClip(audio, true)
    end
    assert(table.concat(heard, ' ') == '1,2,3,4 5' and #manager.BattlePlayer.Actions == 1)
  )");
}

TEST_F(ClipKinds, AnEffectIsPlacedAsItsRowSays) {
  const Node effect = IdleEffect(), parent = platform::SceneObject::Create("parent");
  parent->SetPosition({10, 2, 30});
  platform::SetForward(*parent, {0, 0, -1});
  RoleViewConfig unit;
  unit.ModelHeight = 4;
  const PlayEffectExtendData given{.Pos = {1, 5, 2}, .Offset = {1, 1, 1}, .Direction = {1, 0, 0}};
  const struct {
    EEffectType type;
    platform::Array<float> offset;
    const PlayEffectExtendData* extend;
    Vec3 position, forward;
  } cases[] = {
      {EEffectType::ParentAndLocalPos, {1, 1, 0}, nullptr, {9, 7, 30}, {0, 0, -1}},
      {EEffectType::ParentAndLocalPos, {1, 1}, &given, {8, 12, 27}, {0, 0, -1}},
      {EEffectType::Pos, {}, nullptr, {10, 2, 30}, {0, 0, -1}},
      {EEffectType::Pos, {}, &given, {2, 6, 3}, {1, 0, 0}},
      {EEffectType::PosLimitY, {}, nullptr, {10, 0, 30}, {0, 0, -1}},
      {EEffectType::PosLimitY, {}, &given, {2, 0, 3}, {1, 0, 0}},
  };
  BattleEffectViewConfig row;
  row.EffectPath = kEffect, row.EffectDuration = 1, row.IsHighlyInfluenced = true;
  for (const auto& c : cases) {
    SCOPED_TRACE(&c - cases);
    row.SpecialEffectType = c.type, row.LocalPosOffset = c.offset;
    const auto clip =
        Start<PlayEffect>("", [&](auto& clip) { clip.SetEffect(row, parent, &unit, c.extend); });
    EXPECT_TRUE(Near(effect->Position(), c.position));
    EXPECT_TRUE(Near(platform::Forward(*effect), c.forward));
    clip->Complete();
  }
  Heard();
  row.SpecialEffectType = EEffectType::Fly;
  Start<PlayEffect>("fly", [&](auto& clip) { clip.SetEffect(row, parent); });
  EXPECT_EQ(Heard() + Errors(), "fly> fly.未处理的特效类型：Fly\n");
}

TEST_F(ClipKinds, ScriptsMayLeaveOutWhatPlacesAnEffect) {
  BattleEffectViewConfig row;
  row.SpecialEffectType = EEffectType::Pos;
  manager->Root->SetPosition({0, 0, 7});
  Lua("");
  platform::ScriptTable::Globals().Set("row", row);
  Lua(R"(local clip = CS.BattleNew.BattleAmbrelCallLua.SpawnPlayEffectAction(manager, true, true)
         clip:SetEffect(row, manager.Root, nil, nil)
         assert(clip.Postion.z == 7)
         local given = CS.BattleNew.Views.Actions.PlayEffectExtendData()
         given.Pos = CS.platform.Vec3(0, 0, 3)
         clip:SetEffect(row, manager.Root, nil, given)
         assert(clip.Postion.z == 3))");
}

TEST_F(ClipKinds, AnEffectLivesAsLongAsItsClipWhoseTimeAPauseStops) {
  const Node effect = IdleEffect();
  const auto show = [&](std::string name, std::string_view path, float seconds) {
    return Start<PlayEffect>(name, [&](auto& clip) { clip.SetEffect(path, manager->Root, seconds); });
  };
  show("timeless", kEffect, 0);
  manager->IsEffectPlay = false;
  show("off", kEffect, 1);
  manager->IsEffectPlay = true;
  show("pathless", "", 1);
  EXPECT_EQ(Heard(), "timeless> timeless. off> off. pathless> pathless.");
  EXPECT_NE(Errors(), "");

  const auto clip = show("shown", kEffect, 1);
  Pass(.5);
  clip->Pause();
  Pass(1);
  clip->Resume();
  Pass(.4);
  EXPECT_TRUE(effect->IsActive());
  Pass(.1);
  EXPECT_FALSE(effect->IsActive());
  EXPECT_EQ(Heard(), "shown> shown.");
}

TEST_F(ClipKinds, AnInstanceThatComesAfterItsClipsEndGoesBack) {
  const Node parent = platform::SceneObject::Create("parent");
  const auto clip = Start<PlayEffect>("", [&](auto& clip) { clip.SetEffect(kEffect, parent, 9); });
  ASSERT_EQ(parent->ChildCount(), 0);
  clip->Complete();
  clips->OnUpdate();
  ASSERT_EQ(Start<PlayEffect>("", [&](auto& clip) { clip.SetEffect(kEffect, parent, 9); }), clip);
  loader->Answer();
  EXPECT_EQ(parent->ChildCount(), 1);
  clip->Complete();
  EXPECT_EQ(parent->ChildCount(), 0);
}

TEST_F(ClipKinds, AFlyingEffectFollowsItsLineOrArcAndItsTarget) {
  const Node bullet = IdleEffect(), target = platform::SceneObject::Create("target");
  BattleSystemConfig::EffectViewConfig row;
  row.EffectPath = kEffect, row.EffectDuration = 2, row.SourceFlyHeight = row.DestFlyHeight = 1;
  auto clip = Start<FlyEffect>("line", [&](auto& clip) { clip.SetEffect(row, {}, {40, 0, 0}); });
  Step(8, .125);
  EXPECT_TRUE(Near(bullet->Position(), {20, 1, 0}));
  EXPECT_TRUE(Near(platform::Forward(*bullet), {1, 0, 0}));
  clip->Pause();
  Step(8, .125);
  clip->Resume();
  target->SetPosition({0, 0, 8});
  clip->FollowTarget = target;
  Step(4, .125);
  EXPECT_TRUE(Near(bullet->Position(), {0, 1, 6}));
  Step(4, .125);
  EXPECT_EQ(Heard(), "line>");
  Step(2, .125);
  EXPECT_EQ(Heard(), "line.");
  EXPECT_FALSE(bullet->IsActive());

  row.FlyType = BattleSystemConfig::ESpecialEffectFlyType::Parabola;
  clip = Start<FlyEffect>("arc", [&](auto& clip) { clip.SetEffect(row, {}, {40, 0, 0}); });
  Step(8, .125);
  EXPECT_TRUE(Near(bullet->Position(), {20, 11, 0}));  // the arc's centre lies 15 below the chord
}

TEST_F(ClipKinds, LastingEffectsAreMovedAimedAndEndedByTheirId) {
  const auto cache = manager->SceneManager->AddService<Services::CacheEffectService>();
  const Node effect = cache->cacheDic[4] = TakeEffect();
  effect->SetPosition({});
  const auto move = [&](std::string name, int id) {
    Start<MoveEffectAction>(name, [&](auto& clip) {
      clip.LogicUniqueId = id, clip.TargetPos = {1.2f, 0, 0}, clip.MoveSpeed = .5f;
    });
  };
  move("unknown", 5);
  move("move", 4);
  Step(2, .1);
  EXPECT_EQ(Heard(), "unknown> move> unknown.");
  EXPECT_TRUE(Near(effect->Position(), {1, 0, 0}));
  Step(1, .001);
  EXPECT_EQ(Heard(), "move.");
  EXPECT_TRUE(Near(effect->Position(), {1.2f, 0, 0}));

  const auto line = effect->Add<Components::BatchLineRenderer>();
  Start<PlayTransmitEffect>("", [&](auto& clip) {
    clip.TransmitType = PlayTransmitEffect::ETransmitType::Change;
    clip.LogicUniqueId = 4, clip.Recivers = {NewUnit(), NewUnit(), NewUnit()};
  });
  Step(1);
  EXPECT_EQ(line->PositionsCount(), 3);
  Start<DespawnEffectAction>("", [](auto& clip) { clip.LogicUniqueId = 4; });
  EXPECT_FALSE(effect->IsActive());
}

TEST_F(ClipKinds, UnitsArePlacedAndMarched) {
  const auto unit = NewUnit();
  unit->OnPositionChanged = Note("moved"), unit->OnRotationChanged = Note("turned");
  Start<SyncPositionAndDirection>("sync",
                                  [&](auto& clip) { clip.Target = unit, clip.Direction = {1, 0, 0}; });
  Start<ChangeAggroTargetAction>("aggro", [&](auto& clip) { clip.Target = unit, clip.AggroTargetUUID = 9; });
  EXPECT_EQ(Heard(), "sync> turned sync. aggro> aggro.");
  EXPECT_EQ(unit->AggroTargetUUID, 9);

  const auto mover = platform::Make<SceneObjects::MoveObject>(unit, 30, 30, 1);
  std::string moves;
  Events::OnMove = [&](std::uint8_t uuid, std::int64_t, int, bool start) {
    moves += std::to_string(uuid) + (start ? "+" : "-");
  };
  Start<MoveStartAction>("", [&](auto& clip) { clip.MoveObject = mover, clip.RoleUUID = 3; });
  Start<UpdateMoveDirAction>("", [&](auto& clip) { clip.MoveObject = mover, clip.Dir = {0, 0, 1}; });
  Start<UpdateMovePosAction>("", [&](auto& clip) { clip.MoveObject = mover, clip.Pos = {5, 0, 0}; });
  mover->OnUpdate(), mover->OnUpdate();
  Start<MoveEndAction>("", [&](auto& clip) { clip.MoveObject = mover, clip.RoleUUID = 3; });
  mover->OnUpdate();
  EXPECT_TRUE(Near(unit->Position(), {5, 0, 1}));
  EXPECT_EQ(moves, "3+3-");
}

TEST_F(ClipKinds, AnAnimationEndedEarlyDoesNotEndItsNextUse) {
  const auto clip = Start<PlayAnimation>("short", [](auto& clip) { clip.AnimLength = .3f; });
  clip->Complete();
  Step(1, .02);
  ASSERT_EQ(Start<PlayAnimation>("long", [](auto& clip) { clip.AnimLength = .8f; }), clip);
  Pass(.7);
  EXPECT_EQ(Heard(), "short> short. long>");
  Pass(.1);
  EXPECT_EQ(Heard(), "long.");
}

TEST_F(ClipKinds, WithoutTheirServiceClipsDoNothingAndComplete) {
  Waiting<PlayEffectStart>(""), Waiting<RefreshLayerAction>(""), Waiting<PlayEffectEnd>(""),
      Waiting<PlayFloating>("");
  Waiting<SpawnEffectAction>(""), Waiting<MoveEffectAction>(""), Waiting<DespawnEffectAction>("");
  Waiting<PlayTransmitEffect>("");
  player->Play();
  EXPECT_FALSE(player->IsPlaying());
}

TEST_F(ClipKinds, TipsThatNobodyEndsCompleteAtOnce) {
  manager->SceneManager->AddService<Services::FloatingService>();
  Start<PlayFloating>("event", [](auto& clip) { clip.FloatingType = EFloatingType::EventTip; });
  Start<PlayFloating>("unknown", [](auto& clip) { clip.FloatingType = EFloatingType(7); });
  EXPECT_EQ(Heard(), "event> event. unknown> unknown.");
}

TEST_F(ClipKinds, TheCameraClipWaitsUntilTheCameraSettles) {
  const Node camera = platform::SceneObject::Create("camera");
  manager->SceneManager->CameraService->Camera = camera->Add<platform::Camera>();
  Start<PlayCameraStartAnim>("entry", [](auto&) {});
  for (int step = 1; step <= 5; ++step) {
    camera->SetLocalPosition({.5f * float(step), 0, 0});
    Step(1, .001);
  }
  EXPECT_EQ(Heard(), "entry>");
  Step(1, .001);
  EXPECT_EQ(Heard(), "entry.");
}

TEST(FloatingClip, LastsAsLongAsItsOwnTip) {
  ShownBattle shown;
  shown.scene->AddService<Services::FloatingService>();
  shown.Open();
  shown.manager->BattleStart();
  const auto chief = platform::SceneObject::Create("follow", shown.uiRoot)->Add<Components::ChiefFollowUI>();
  chief->hpTipRoot = chief->object;
  const auto runUntilTips = [&](int count) {
    shown.RunUntil([&] { return chief->object->ChildCount() == count; });
  };
  const auto tip = [&] {
    const auto clip = shown.manager->ClipActionPool->Spawn<PlayFloating>();
    clip->ChiefFollowUI = chief, clip->HpTip = BattleSystemConfig::EFloatingTip::Crit;
    shown.manager->BattlePlayer->AddClip(clip.Get(), true);
    return clip;
  };
  const auto cut = tip();
  runUntilTips(1);
  cut->Complete();
  shown.Step(15);

  const auto next = tip();
  ASSERT_EQ(next, cut);
  const ClipHandle use(next.Get());
  runUntilTips(1);  // the first tip is over
  EXPECT_EQ(next->State(), ExecuteState::Executing);
  runUntilTips(0);
  EXPECT_FALSE(use);  // not next->State(): the battle may have reused the clip
}

}  // namespace
