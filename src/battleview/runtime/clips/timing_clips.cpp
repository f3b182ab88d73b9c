/*
 * Holds up the flow of clips for a time, for other clips or for the scripts. Execute completes the
 * clip, sets a timer with CompleteAfter, or leaves it open for a later event. Where Execute has
 * changed something outside the clip, OnCompleted undoes it: paused clips are resumed and a
 * painting goes back to the pool.
 */
#include "battleview/runtime/clips/timing_clips.h"

#include <utility>

#include "base/log.h"
#include "battleview/runtime/clips/clip_kind.h"
#include "battleview/runtime/script_events.h"
#include "battleview/scene/services/pool_service.h"

namespace BattleNew::Views::Actions {

namespace Events = BattleAmbrelCallLua;
using platform::Guarded;

void DelayAction::Execute() {
  if (DelayTime > 0)
    CompleteAfter(DelayTime);
  else
    Complete();
}

void PlayPause::Execute() {
  // Only collects; the pausing follows in a loop of its own, so Pause never runs in the middle of
  // the player's walk.
  Player->ForEachAction([&](ActionClip& clip) {
    if (&clip != this && clip.Suspendable) pausedList.emplace_back(&clip);
  });
  for (const ClipHandle& paused : pausedList) Guarded([&] { paused.Get()->Pause(); });
  // Set before the children start, since one may complete at once. With two descendants the count
  // goes 2, 1, 0, and the second one completes this clip. If nothing was paused, the clip ends
  // without starting them.
  waitCompletedCount = pausedList.empty() ? 0 : RegisterChildrenNodesCompleteEvent(*this);
  if (waitCompletedCount > 0)
    ExecuteChildrenNodes(false);
  else
    Complete();
}

void PlayPause::OnChildNodeCompleted() {
  if (--waitCompletedCount <= 0) Complete();
}

void PlayPause::OnCompleted() {
  for (const ClipHandle& paused : pausedList) {
    ActionClip* clip = paused.Get();
    // A clip may have gone or completed during the pause, and is then left alone.
    if (clip && clip->State() != ExecuteState::Completed) Guarded([&] { clip->Resume(); });
  }
  pausedList.clear();
}

void PlaySkillCallAction::Execute() {
  if (Events::OnPlaySkill) Events::OnPlaySkill(RoleUUID, RoleSid, SoliderSid, BattleBehaviorId);
}

void PlaySkillCallAction::Reset() {
  RoleUUID = 0;
  RoleSid = BattleBehaviorId = 0;
  SoliderSid = 0;
}

void PlaySkillPainting::Execute() {
  const ClipHandle self(this);
  if (Events::OnPlaySkillPainting)
    skillEffect = Events::OnPlaySkillPainting(TargetUUID, Camp, BattleBehaviorId);
  // skillEffect is set only after the script returns, so an end during the call found no painting
  // to give back. OnCompleted is called here to do that.
  if (!self || State() != ExecuteState::Executing)
    OnCompleted();  // the script has ended the clip meanwhile
  else if (skillEffect)
    CompleteAfter(PaintingTime);
  else
    Complete();
}

void PlaySkillPainting::OnCompleted() {
  // The exchange makes a second call harmless: the painting is despawned once.
  if (const auto node = std::exchange(skillEffect, nullptr))
    SceneManager->PoolService->BattlePoolDespawn(node);
}

void PlayAudio::Execute() {
  if (AudioId > 0 && Events::OnPlayAudio) Events::OnPlayAudio(AudioId);
}

// An empty list, as for a kind without private fields, makes CLIP_LIST expand to nothing.
CLIP_KIND(SpawnDelayAction, DelayAction, ActionClip, (DelayTime), ())
CLIP_KIND(SpawnLuaAction, LuaAction, ActionClip, (), ())
CLIP_KIND(SpawnPlayPauseAction, PlayPause, SceneObjectAction, (), (pausedList, waitCompletedCount))
CLIP_KIND(SpawnPlaySkillCallAction, PlaySkillCallAction, ActionClip,
          (RoleUUID, RoleSid, SoliderSid, BattleBehaviorId), ())
CLIP_KIND(SpawnPlaySkillPaintingAction, PlaySkillPainting, ActionClip,
          (TargetUUID, Camp, BattleBehaviorId, PaintingTime), (skillEffect))
CLIP_KIND(SpawnPlayAudioAction, PlayAudio, ActionClip, (AudioId), ())

}  // namespace BattleNew::Views::Actions
