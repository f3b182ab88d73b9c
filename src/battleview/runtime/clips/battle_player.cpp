#include "battleview/runtime/clips/battle_player.h"

#include <stdexcept>
#include <utility>

#include "base/hotfix.h"
#include "base/log.h"
#include "base/methods.h"
#include "battleview/runtime/battle_manager.h"
#include "battleview/runtime/clips/clip_action_pool.h"
#include "core/guard.h"

namespace BattleNew::Views {

using Actions::ExecuteState, Actions::HeldClip;
using platform::Guarded, platform::Shared;

// ---- the store ----

std::vector<BattlePlayer::Entry> BattlePlayer::GetActions() const {
  std::vector<Entry> entries;
  ForEachAction([&](ActionClip& clip) { entries.push_back({clip.id, Shared<ActionClip>(&clip)}); });
  return entries;
}

bool BattlePlayer::Holds(const ActionClip& clip) const {
  return clip.place_ >= 0 && clip.Player.Get() == this;
}

void BattlePlayer::Unstore(ActionClip& clip) {
  if (!Holds(clip)) return;
  actions[std::size_t(std::exchange(clip.place_, -1))] = nullptr;
  --stored_;
  while (!actions.empty() && !actions.back()) actions.pop_back();
  if (std::ssize(actions) > 2 * stored_ + 16) CloseHoles();
}

void BattlePlayer::CloseHoles() {
  std::erase_if(actions, [](const Shared<ActionClip>& clip) { return !clip; });
  for (std::size_t i = 0; i < actions.size(); ++i) actions[i]->place_ = int(i);
}

void BattlePlayer::AddClip(ActionClip* effectClip, bool playRightNow) {
  HOTFIX(this, effectClip, playRightNow);
  Guard::NotNull(effectClip, "effectClip");
  ActionClip& clip = *effectClip;
  if (clip.id) throw std::invalid_argument("重复添加片段:" + clip.ToString());
  clip.Player = this;
  clip.BattleManager = BattleManager;
  clip.SceneManager = SceneManager;
  clip.id = idCache++;
  clip.place_ = int(actions.size());
  actions.emplace_back(&clip);
  ++stored_;
  clip.OnAttached();
  if (clip.executeState == ExecuteState::Executing) return;  // its parent has started it already
  if (playRightNow)
    clip.Start(this);
  else
    clip.executeState = ExecuteState::Wait;
}

void BattlePlayer::RemoveClip(ActionClip* effectClip) {
  HOTFIX(this, effectClip);
  Guard::NotNull(effectClip, "effectClip");
  const Shared<BattlePlayer> self(this);
  const HeldClip held(*effectClip);
  ActionClip& clip = *effectClip;
  tryNextBatch = true;
  if (clip.Player && clip.Player.Get() != this) return;  // another battle's

  if (clip.executeState == ExecuteState::Completed) {
    Guarded([&] { clip.OnDettached(); });
    clip.StopBeingAwaited();
    Unstore(clip);
    if (pool_) pool_->ActionPlayCompleted(&clip);
    if (ActionCompleted) Guarded([&] { ActionCompleted(&clip); });
  } else if (clip.executeState != ExecuteState::None) {
    Guarded([&] { clip.ExcuteInterrupted(); });
    if (clip.executeState == ExecuteState::Executing) clip.Complete(true);
    if (!held.Get()) return;
    Guarded([&] { clip.OnDettached(); });
    Unstore(clip);
  }
}

// ---- batches ----

template <class F>
void BattlePlayer::DrainQueue(const F& handle) {
  while (nextInQueue_ < temQueue.size()) {
    const HeldClip held = temQueue[nextInQueue_++];
    if (ActionClip* clip = held.Get()) handle(*clip);
  }
  temQueue.clear();
  nextInQueue_ = 0;
}

void BattlePlayer::Play() {
  HOTFIX(this);
  if (isStoping) return platform::LogError("停止过程中不允许再次调用Play()");
  isCompleted = false;
  TryPlayNextBatch();
}

void BattlePlayer::OnUpdate() {
  if (std::exchange(tryNextBatch, false)) TryPlayNextBatch();
}

void BattlePlayer::TryPlayNextBatch() {
  if (isStoping || waitCompleteCount > 0) return;
  const Shared<BattlePlayer> self(this);
  for (const Shared<ActionClip>& clip : actions) {
    if (!clip || clip->IsDepend()) continue;
    if (clip->executeState == ExecuteState::Wait) temQueue.emplace_back(*clip);
    if (clip->hasBrokeFlag) break;
  }
  DrainQueue([&](ActionClip& clip) {
    if (clip.executeState == ExecuteState::Wait && Holds(clip)) clip.Start(this);
  });
  if (waitCompleteCount > 0 || std::exchange(isCompleted, true)) return;
  if (Completed) Guarded([&] { Completed(); });
}

void BattlePlayer::Stop() {
  HOTFIX(this);
  const Shared<BattlePlayer> self(this);
  const bool wasStoping = std::exchange(isStoping, true);
  std::vector<HeldClip> stopped;
  ForEachAction([&](ActionClip& clip) { stopped.emplace_back(clip); });
  temQueue.insert(temQueue.end(), stopped.begin(), stopped.end());
  DrainQueue([&](ActionClip& clip) { RemoveClip(&clip); });
  for (const HeldClip& held : stopped)
    if (ActionClip* clip = held.Get(); clip && clip->executeState == ExecuteState::Wait)
      clip->ForgetListeners();
  isStoping = wasStoping;
  ++stops_;
  waitCompleteCount = 0;
  tryNextBatch = false;
}

// Clips that begin meanwhile wait for the next step.
void BattlePlayer::StepClips() {
  if (stepped_.empty() || std::exchange(isStepping_, true)) return;
  const Shared<BattlePlayer> self(this);
  const auto hasEnded = [](const Actions::ClipHandle& handle) {
    return !handle || handle.Get()->executeState != ExecuteState::Executing;
  };
  for (std::size_t i = 0, count = stepped_.size(); i < count; ++i) {
    if (hasEnded(stepped_[i])) continue;
    const Shared<ActionClip> clip(stepped_[i].Get());
    Guarded([&] { clip->OnUpdate(); });
  }
  std::erase_if(stepped_, hasEnded);
  isStepping_ = false;
}

void BattlePlayer::Reset() {
  HOTFIX(this);
  idCache = 1;
}

DESCRIBE(BattlePlayer::Entry) { LOCALS(Key, Value); }

DESCRIBE(BattlePlayer, platform::SharedObject) {
  LOCALS(SceneManager, BattleManager, Completed, ActionCompleted);
  HIDDEN(pool_, idCache, actions, stored_, temQueue, nextInQueue_, stepped_, isStepping_, waitCompleteCount,
         stops_, isStoping, isCompleted, tryNextBatch);
  PROPERTY(IsPlaying, IsPlaying);
  PROPERTY(Actions, GetActions);
  METHODS(AddClip, RemoveClip, Play, Stop, Reset);
}

}  // namespace BattleNew::Views
