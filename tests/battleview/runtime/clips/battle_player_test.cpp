/*
 * Drives the player with clips that note their own start and end, and compares the resulting
 * diary. Clips start in the order they were added, up to and including one with the batch flag;
 * the rest wait until that batch has ended and a later step comes. Around this rule the tests
 * check children, removal, stopping, listeners that throw or call back in, and the reuse of pooled
 * clips. A test that provokes errors has to empty them with Errors(), or the fixture's destructor
 * fails it.
 */
#include <random>

#include "base/error_of.h"
#include "battleview/runtime/clips/clip_test.h"
#include "battleview/runtime/script_events.h"
#include "battleview/scene/effect_rows.h"
#include "config/game_rows.h"

namespace {

using namespace BattleNew::Views::Actions;
using platform::LogKind;
using BattlePlayerTest = ClipTest;

TEST_F(BattlePlayerTest, StartsTheNextBatchInTheStepAfterTheLastAwaitedClip) {
  const auto a = Waiting("a"), b = Waiting("b"), c = Waiting("c"), d = Waiting("d");
  b->SetBatchFlag();
  player->Completed = Note("idle");
  player->Play();
  EXPECT_EQ(Heard(), "a> b>");
  b->Complete();
  Step(1);
  a->Complete();
  // The second call must neither report again nor lower the awaited count again.
  a->Complete();
  EXPECT_EQ(Heard(), "b. a.");
  Step(1);
  EXPECT_EQ(Heard(), "c> d>");
  c->Complete(), d->Complete();
  Step(2);
  EXPECT_EQ(Heard(), "c. d. idle");
  EXPECT_FALSE(player->IsPlaying());
  // With nothing left to run, each Play reports Completed at once.
  player->Play(), player->Play();
  EXPECT_EQ(Heard(), "idle idle");
}

// Neither clip is awaited, so the player calls itself idle while both still run. The flag alone
// keeps later back until flagged has ended; loose never ends and holds nothing up.
TEST_F(BattlePlayerTest, AFlaggedClipHoldsLaterOnesBackEvenWhenItIsNotAwaited) {
  const auto loose = Waiting("loose"), flagged = Waiting("flagged"), later = Waiting("later");
  loose->WaitCompleted = flagged->WaitCompleted = false;
  flagged->SetBatchFlag();
  player->Completed = Note("idle");
  player->Play();
  player->Play();
  EXPECT_EQ(Heard(), "loose> flagged> idle idle");
  flagged->Complete();
  Step(1);
  EXPECT_EQ(Heard(), "flagged. later>");
}

// PlayAudio ends as soon as it starts here, so quick runs through deep and reports before slow
// even starts. root reports once its children have started, not once they have ended, as slow is
// still running then. An interrupted root starts none of them and cancels them depth first.
TEST_F(BattlePlayerTest, ChildrenStartOrAreCancelledBeforeTheirParentReports) {
  for (const bool interrupted : {false, true}) {
    const auto root = Waiting("root"), slow = Waiting("slow");
    const auto quick = Waiting<PlayAudio>("quick"), deep = Waiting<PlayAudio>("deep");
    root->AddCompletedExecuteClip(quick.Get());
    root->AddCompletedExecuteClip(slow.Get());
    quick->AddCompletedExecuteClip(deep.Get());
    player->Play();
    EXPECT_EQ(Heard(), "root>");
    root->Complete(interrupted);
    EXPECT_EQ(Heard(), interrupted ? "deep! quick! slow! root!" : "quick> deep> deep. quick. slow> root.");
    // Ends slow where it was started, so that the next round begins with an idle player; after an
    // interruption it has ended already.
    slow->Complete();
    Heard();
  }
}

// Four clips raise the count. twice ends and is then removed, cut is removed while running, and
// changed gives up WaitCompleted after its start; each must lower the count exactly once, which
// leaves 1 for gate. Falling twice would let next start too early, and not falling would hold it
// back for good. dropped never started, so its removal is silent.
TEST_F(BattlePlayerTest, TheAwaitedCountFallsOnceForEachClipThatRaisedIt) {
  const auto gate = Waiting("gate"), twice = Waiting("twice"), cut = Waiting("cut"),
             changed = Waiting("changed");
  changed->SetBatchFlag();
  const auto dropped = Waiting("dropped"), next = Waiting("next");
  player->Play();
  twice->Complete();
  player->RemoveClip(twice.Get());
  player->RemoveClip(cut.Get());
  player->RemoveClip(dropped.Get());
  changed->WaitCompleted = false;
  changed->Complete();
  Step(2);
  EXPECT_EQ(Heard(), "gate> twice> cut> changed> twice. cut! changed.");
  gate->Complete();
  Step(1);
  EXPECT_EQ(Heard(), "gate. next>");
}

// stray is made with Noted, so the player first meets it through its parent. It still counts as
// awaited: next stays back for two steps although the flagged parent has ended.
TEST_F(BattlePlayerTest, AChildThatWasNeverAddedIsAwaitedAndCompletesWithoutAPlayer) {
  const auto parent = Waiting<PlayAudio>("parent");
  const auto stray = Noted("stray"), next = Waiting("next");
  parent->SetBatchFlag();
  parent->AddCompletedExecuteClip(stray.Get());
  player->Play();
  Step(2);
  EXPECT_EQ(Heard(), "parent> stray> parent.");
  stray->Complete();
  Step(1);
  EXPECT_EQ(Heard(), "stray. next>");
}

// The child is still in the player's list, but only its parent could start it. Play has to pass it
// over and go on to other.
TEST_F(BattlePlayerTest, TheChildrenOfAClipThatWasDroppedNeverStart) {
  auto parent = Waiting("parent");
  parent->AddCompletedExecuteClip(Waiting("child").Get());
  player->RemoveClip(parent.Get());
  parent = nullptr;  // as if Lua had collected it
  Waiting("other");
  player->Play();
  EXPECT_EQ(Heard(), "other>");
}

TEST_F(BattlePlayerTest, StopInterruptsWhatRunsAndDropsWhatWaits) {
  const auto running = Waiting("running"), waiting = Waiting("waiting");
  running->SetBatchFlag();
  // Stop is still under way when this listener runs, so its Play is refused with a logged error
  // rather than an exception.
  running->Completed += [&](bool) { player->Play(); };
  player->Play();
  player->Stop();
  EXPECT_EQ(Heard(), "running> running!");
  EXPECT_EQ(Errors(), "停止过程中不允许再次调用Play()\n");
  EXPECT_FALSE(player->IsPlaying());
  player->Reset();
  Waiting("new");
  // Keys are counted from 1 again after Reset.
  EXPECT_EQ(player->GetActions().at(0).Key, 1);
  player->Play();
  EXPECT_EQ(Heard(), "new>");
}

// b already belongs to a, so c cannot have it, and b cannot take a, which would close a circle.
// The sums at the end show that only the first link was made and that no clip was added twice or
// lost.
TEST_F(BattlePlayerTest, RefusesMisuseAndChangesNothing) {
  const auto a = Waiting("a"), b = Waiting("b"), c = Waiting("c");
  a->AddCompletedExecuteClip(b.Get());
  EXPECT_EQ(ErrorOf([&] { player->AddClip(a.Get(), true); }), "重复添加片段:LuaAction(Wait)");
  EXPECT_EQ(ErrorOf([&] { c->AddCompletedExecuteClip(b.Get()); }), "不能重复设置父级:LuaAction(Wait)");
  EXPECT_EQ(ErrorOf([&] { b->AddCompletedExecuteClip(a.Get()); }), "不能重复设置父级:LuaAction(Wait)");
  EXPECT_THROW(player->AddClip(nullptr, true), std::invalid_argument);
  EXPECT_THROW(player->RemoveClip(nullptr), std::invalid_argument);
  EXPECT_THROW(a->AddCompletedExecuteClip(nullptr), std::invalid_argument);
  EXPECT_EQ(a->SubNodesCount() + b->SubNodesCount() + c->SubNodesCount(), 1);
  EXPECT_EQ(player->GetActions().size(), 3);
}

TEST_F(BattlePlayerTest, WhatListenersThrowStopsNoOtherClip) {
  const auto a = Waiting<PlayAudio>("a"), child = Waiting<PlayAudio>("child"), b = Waiting<PlayAudio>("b");
  a->AddCompletedExecuteClip(child.Get());
  // Added behind the fixture's own listener, so "a>" is written before the throw.
  a->OnExecute += [] { throw std::runtime_error("one"); };
  child->Completed += [](bool) { throw std::runtime_error("two"); };
  player->Play();
  EXPECT_EQ(Heard(), "a> child> child. a. b> b.");
  EXPECT_EQ(log.Count(LogKind::Exception), 2);
  EXPECT_FALSE(player->IsPlaying());
  Errors();
}

// A clip's own work or its listener may throw.
TEST_F(BattlePlayerTest, AClipThatHasThrownEndsAndHoldsNothingUp) {
  // step would wait for somebody to complete it, so the throw ends it at once. delay still runs
  // for its .1 s, which 10 steps of .02 s cover. call fails in its own work and ends too. With all
  // three ended, next can start.
  const auto fail = [](auto&&...) { throw std::runtime_error("no"); };
  const auto step = Waiting("step");
  const auto delay = Waiting<DelayAction>("delay");
  const auto call = Waiting<PlaySkillCallAction>("call");
  Waiting("next");
  step->OnExecute += fail;
  delay->OnExecute += fail;
  delay->DelayTime = .1f;
  BattleNew::BattleAmbrelCallLua::OnPlaySkill = fail;
  call->SetBatchFlag();
  player->Play();
  // The callback is static and would otherwise throw in later tests as well.
  BattleNew::BattleAmbrelCallLua::OnPlaySkill = nullptr;
  EXPECT_EQ(Heard(), "step> step. delay> call> call.");
  Step(10, .02);
  EXPECT_EQ(Heard(), "delay. next>");
  EXPECT_EQ(log.Count(LogKind::Exception), 3);
  Errors();
}

// Effects' clips may have no end, like shields: the scripts' clips go on beside them.
TEST_F(BattlePlayerTest, UnitsEffectsHoldNoBatchUpAndRaiseNoCompleted) {
  BattleEffectViewConfig row;
  row.EffectPath = "effect";
  row.EffectDuration = 60;
  const auto unit = platform::SceneObject::Create("unit");
  player->Completed = Note("idle");
  for (const char* name : {"a", "b", "c"}) {
    // The effect is to last 60 s, far longer than the nine frames of this test, so all three
    // effect clips are still listed at the end. Each "idle" comes from the audio clip of its
    // round.
    BattleNew::Views::PlayEffectRow(*manager, &row, unit);
    Waiting<PlayAudio>(name);
    player->Play();
    Step(3);
  }
  EXPECT_EQ(Heard(), "a> a. idle b> b. idle c> c. idle");
  EXPECT_EQ(player->GetActions().size(), 3);
}

// A clip that has ended returns to the pool only with the next step; until then Spawn hands out
// another one and its fields stay readable. Removing it after its end must not put it into the
// pool twice, or second and third would be the same object. The handle belongs to the first use,
// so its Complete must not touch the second.
TEST_F(BattlePlayerTest, AClipComesBackAsNewAfterTheNextStepAndOldHandlesLapse) {
  const auto clip = Waiting("first");
  const ClipHandle handle = clip.Get();
  clip->SubId = 7;
  clip->SetBatchFlag();
  player->Play();
  clip->Pause();
  clip->WaitCompleted = clip->Suspendable = false;
  handle.Complete();
  player->RemoveClip(clip.Get());  // queues it a second time
  EXPECT_NE(clips->Spawn<LuaAction>(), clip);
  EXPECT_EQ(clip->SubId, 7);
  Step(1);
  Heard();

  ASSERT_EQ(Waiting("second"), clip);
  EXPECT_NE(Waiting("third"), clip);
  EXPECT_TRUE(clip->WaitCompleted && clip->Suspendable && !clip->IsPaused() && !clip->SubId);
  player->Play();
  handle.Complete();
  EXPECT_EQ(Heard(), "second> third>");
}

// The parent still knows the child when the child's object is already in use as other.
// Interrupting the parent cancels its children, and other must not be among them, so no "other!"
// appears.
TEST_F(BattlePlayerTest, AParentLeavesTheNextUseOfItsChildAlone) {
  const auto parent = Waiting("parent"), child = Waiting("child");
  parent->AddCompletedExecuteClip(child.Get());
  player->Play();
  child->Complete();
  Step(1);
  ASSERT_EQ(Waiting("other"), child);
  parent->Complete(true);
  EXPECT_EQ(Heard(), "parent> child. parent!");
}

// Whatever listeners do, each use of a clip reports its end at most once, and an idle player starts new
// clips.
TEST_F(BattlePlayerTest, SurvivesRandomTreesAndListenersThatCallBackIn) {
  // The fixed seed lets a failure be repeated.
  std::mt19937 random(7);
  std::vector<ClipHandle> handles;
  std::vector<int> reports;
  int budget = 0;
  // Chooses among the twelve newest handles, so that most picks hit clips still in play. The
  // result may be null, which the callers check.
  const auto any = [&]() -> ActionClip* {
    return handles.empty()
               ? nullptr
               : handles[handles.size() - 1 - random() % std::min<std::size_t>(handles.size(), 12)].Get();
  };
  std::function<void()> act;
  // Listeners are assigned, not added, as the pooled object may have served before. Each use has
  // its own slot in reports: use takes the size before the push_back, which is the index of the
  // new entry. The handle is stored after the parent is chosen, so a clip is not picked as its own
  // parent.
  const auto add = [&](platform::Shared<ActionClip> clip) {
    clip->OnExecute = [&] { act(); };
    clip->Completed = [&, use = reports.size()](bool) { ++reports[use], act(); };
    reports.push_back(0);
    if (ActionClip* parent = any(); parent && random() % 2) parent->AddCompletedExecuteClip(clip.Get());
    if (random() % 4 == 0) clip->SetBatchFlag();
    handles.emplace_back(clip.Get());
    player->AddClip(clip.Get(), random() % 3 == 0);
  };
  const auto spawn = [&]<class T>() { return clips->Spawn<T>(random() % 2, random() % 2); };
  act = [&] {
    // Listeners call act again, so without this limit a round could nest without end. The budget
    // is shared by a round and all the calls made from inside it.
    if (--budget < 0) return;
    ActionClip* clip = any();
    switch (random() % 12) {
      case 0:
        return add(spawn.operator()<PlayPause>());
      case 1:
        return add(spawn.operator()<LuaAction>());
      case 2:
      case 3:
        return add(spawn.operator()<PlayAudio>());
      case 4:
      case 5: {
        const auto delay = spawn.operator()<DelayAction>();
        // 0, .03, .06 or .09 s against steps of .02 s, so delays end at once or some steps later.
        delay->DelayTime = float(random() % 4) * .03f;
        return add(delay);
      }
      case 6:
      case 7:
        return clip ? clip->Complete(random() % 2) : void();
      case 8:
        return clip ? player->RemoveClip(clip) : void();
      case 9:
        return player->Play();
      case 10:
        return clips->OnUpdate();  // as when a listener ends the battle
      default:
        // Stop comes up in about one act out of 96; more often, and large trees would hardly grow.
        return random() % 8 ? void() : player->Stop();
    }
  };
  for (int round = 0; round < 5000; ++round) {
    budget = 10;
    act();
    if (round % 4 == 0) Step(1, .02);
  }
  // From here the listeners do nothing, so Stop can clear everything without new clips being
  // added.
  budget = 0;
  player->Stop();
  // Exactly 1: some use did report, and none did so twice.
  EXPECT_EQ(std::ranges::max(reports), 1);
  EXPECT_EQ(log.Count(LogKind::Exception), 0) << log.Text();
  Errors();  // drops those of Play during Stop
  EXPECT_FALSE(player->IsPlaying());
  Waiting("a")->SetBatchFlag();
  Waiting("b");
  player->Play();
  Step(2);
  // a starts and b stays behind it, so the random rounds have left the awaited count level.
  EXPECT_EQ(Heard(), "a>");
}

// Exit is called while leaving is still reporting its end. It interrupts other, whose listener
// adds one more clip; the true lets that one start at once, and it has to be ended as well before
// the player is idle.
TEST_F(BattlePlayerTest, ExitEndsEveryClipEvenFromInsideOne) {
  const auto other = Waiting("other"), leaving = Waiting("leaving");
  leaving->Completed += [&](bool) { manager->Exit(); };
  other->Completed += [&](bool) { player->AddClip(Noted("next").Get(), true); };
  player->Play();
  leaving->Complete();
  EXPECT_EQ(Heard(), "other> leaving> leaving. other! next> next!");
  EXPECT_FALSE(player->IsPlaying());
}

// The factories take the clip's WaitCompleted and then its Suspendable, as the first loop shows
// with false and true. In the second part step completes itself as interrupted inside its own
// OnExecute, so both listeners get false, in the order they were registered, and the child is
// cancelled, which leaves the player idle. Indices count from 0: Actions[1] is the second clip.
TEST_F(BattlePlayerTest, ScriptsGetEveryKindFromItsFactory) {
  Lua(R"(
    local Battles, kinds = CS.BattleNew.BattleAmbrelCallLua, {
      ArmyChangeStateAction = 'ArmyChangeState', FlyEffectAction = 'FlyEffect', PlayAudioAction = 'PlayAudio',
      PlayEffectAction = 'PlayEffect', PlayEffectEndAction = 'PlayEffectEnd', PlayEffectStartAction = 'PlayEffectStart',
      PlayFloatingAction = 'PlayFloating', PlayPauseAction = 'PlayPause', PlaySkillPaintingAction = 'PlaySkillPainting',
      PlayTransmitEffectAction = 'PlayTransmitEffect', SetShowPropertyAction = 'SetShowProperty',
      SyncPositionAndDirectionAction = 'SyncPositionAndDirection', UpdateMoveDirActionAction = 'UpdateMoveDirAction',
      UpdateMovePosActionAction = 'UpdateMovePosAction'}
    for name in ([[CameraShakeAction ChangeAggroTargetAction DelayAction DespawnEffectAction LuaAction MoveEffectAction
        MoveEndAction MoveStartAction PlayAnimation PlayCameraStartAnim PlaySkillCallAction RefreshLayerAction
        SpawnEffectAction]]):gmatch('%a+') do kinds[name] = name end
    for factory, kind in pairs(kinds) do
      local clip = Battles['Spawn' .. factory](manager, false, true)
      assert(clip:ToString() == kind .. '(None)' and not clip.WaitCompleted and clip.Suspendable, factory)
    end

    local heard, player = {}, manager.BattlePlayer
    local step, child = Battles.SpawnLuaAction(manager, false, false), Battles.SpawnDelayAction(manager, true, true)
    Battles.SetActionParam(step, true, true)
    Battles.RegisterActionClipOnExecute(step, function() table.insert(heard, 'run') step:Complete(true) end)
    for i = 1, 2 do Battles.RegisterActionClipCompleted(step, function(ok) table.insert(heard, i .. tostring(ok)) end) end
    step:AddCompletedExecuteClip(child, 0)
    player:AddClip(step, false)
    player:AddClip(child, false)
    assert(step.WaitCompleted and step[0] == child and child.IsDepend and player.Actions[1].Value == child)
    player:Play()
    assert(table.concat(heard, ' ') == 'run 1false 2false' and not player.IsPlaying)
  )");
}

}  // namespace
