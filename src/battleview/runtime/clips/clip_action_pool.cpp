/*
 * Keeps finished clips for reuse, sorted by kind. ActionPlayCompleted queues a clip, the next
 * OnUpdate moves the queue into the free lists and then steps the player, and Spawn draws on those
 * lists through TakeIdle. Initialize and Release bracket this work, and isListening_ makes a
 * repeated call of either do nothing.
 */
#include "battleview/runtime/clips/clip_action_pool.h"

#include <utility>

#include "base/methods.h"
#include "battleview/runtime/battle_manager.h"

namespace BattleNew::Views {

using Actions::ActionClip;
using platform::Shared;

ClipActionPool::ClipActionPool(BattleManager& battleManager)
    : battleManager(&battleManager), battlePlayer(battleManager.BattlePlayer) {}

void ClipActionPool::Initialize() {
  if (std::exchange(isListening_, true)) return;
  battlePlayer->pool_ = this;
  battleManager->OnUpdate += {this, &ClipActionPool::OnUpdate};
}

void ClipActionPool::Release() {
  if (!std::exchange(isListening_, false)) return;
  // Holds the pool until the method ends, as the calls below may drop the last other reference to
  // it.
  const Shared<ClipActionPool> self(this);
  if (battleManager) battleManager->OnUpdate -= {this, &ClipActionPool::OnUpdate};
  if (const Shared<BattlePlayer> player{battlePlayer.Get()}) {
    int stops = 8;  // a cancelled clip's listener may add the next one, even without end
    do player->Stop();
    while (player->IsPlaying() && --stops);
    player->pool_ = nullptr;
  }
  // The exchange empties the member first, so nothing that this loop sets off can change the
  // vector being walked.
  for (const Actions::HeldClip& held : std::exchange(waitRecycleQueue, {})) held.clip->ForgetListeners();
}

void ClipActionPool::OnUpdate() {
  Recycle();
  if (battlePlayer) battlePlayer->StepClips();
}

void ClipActionPool::ActionPlayCompleted(ActionClip* action) {
  if (action && action->pool.Get() == this) waitRecycleQueue.emplace_back(*action);
}

void ClipActionPool::Recycle() {
  for (Actions::HeldClip& held : waitRecycleQueue) {
    ActionClip* clip = held.Get();
    // Queued twice, or in use again.
    if (!clip || clip->executeState != Actions::ExecuteState::Completed || clip->place_ >= 0) continue;
    clip->OnRecycled();
    // In range, because Spawn lets TakeIdle grow pools to this kind before Adopt stores it.
    pools[std::size_t(clip->kind_)].Give(std::move(held.clip));
  }
  waitRecycleQueue.clear();
}

int ClipActionPool::NewKind() {
  // Kinds are numbered 0, 1, 2 in the order of their first Spawn, and all pools share the numbers.
  static int kinds = 0;
  return kinds++;
}

// A script that has kept a clip too long may have used it meanwhile: that one is passed over.
Shared<ActionClip> ClipActionPool::TakeIdle(int kind) {
  if (kind >= std::ssize(pools)) pools.resize(std::size_t(kind) + 1);
  while (Shared<ActionClip> clip = pools[std::size_t(kind)].Take())
    if (clip->executeState == Actions::ExecuteState::None && !clip->IsDepend()) return clip;
  return {};
}

void ClipActionPool::Adopt(ActionClip& clip, int kind) {
  clip.pool = this;
  clip.kind_ = kind;
}

DESCRIBE(ClipActionPool, platform::SharedObject) { METHODS(Initialize, Release); }

}  // namespace BattleNew::Views
