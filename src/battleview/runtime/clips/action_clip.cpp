#include "battleview/runtime/clips/action_clip.h"

#include <stdexcept>
#include <utility>

#include "base/log.h"
#include "base/methods.h"
#include "battleview/runtime/battle_manager.h"
#include "battleview/runtime/clips/battle_player.h"
#include "battleview/runtime/timer.h"
#include "core/guard.h"

namespace BattleNew::Views::Actions {

using platform::Guarded;

void ClipHandle::Complete() const {
  if (ActionClip* clip = Get()) clip->Complete();
}

std::string ActionClip::ToString() const {
  const platform::Type* type = platform::FindType(*this);
  return std::string(type ? type->Name() : "ActionClip") + "(" + std::string(platform::NameOf(executeState)) +
         ")";
}

// ---- the tree ----

void ActionClip::AddCompletedExecuteClip(ActionClip* effectClip, std::int64_t /*parentSubId*/) {
  Guard::NotNull(effectClip, "effectClip");
  bool isAncestor = effectClip == this;
  if (!effectClip->children.empty())
    for (const ActionClip* above = this; above; above = above->depend.Get())
      isAncestor |= above == effectClip;
  if (effectClip->hasParent_ || isAncestor)
    throw std::runtime_error("不能重复设置父级:" + effectClip->ToString());
  effectClip->depend = this;
  effectClip->hasParent_ = true;
  children.emplace_back(*effectClip);
}

ActionClip* ActionClip::Item(int index) const { return children.at(std::size_t(index)).Get(); }

void ActionClip::ExecuteChildrenNodes(bool interrupted) {
  while (nextChild_ < children.size()) {
    const HeldClip held = children[nextChild_++];
    ActionClip* child = held.Get();
    if (!child) continue;
    child->depend = {};
    child->hasParent_ = false;
    if (interrupted)
      child->Complete(true);
    else if (child->executeState < ExecuteState::Executing)
      child->Start(Player.Get());
  }
  children.clear();
  nextChild_ = 0;
}

int ActionClip::RegisterChildrenNodesCompleteEvent(const ActionClip& actionClip) {
  int count = 0;
  for (const HeldClip& held : actionClip.children) {
    ActionClip* child = held.Get();
    if (!child || child->executeState == ExecuteState::Completed) continue;
    child->countedBy_.emplace_back(this);
    count += 1 + RegisterChildrenNodesCompleteEvent(*child);
  }
  return count;
}

// ---- one use ----

void ActionClip::Start(BattlePlayer* awaitedBy) {
  const HeldClip self(*this);
  const auto isExecuting = [&] { return self.Get() && executeState == ExecuteState::Executing; };
  executeState = ExecuteState::Executing;
  if (WaitCompleted && awaitedBy) {
    awaitedBy_ = awaitedBy;
    awaitedAfterStops_ = awaitedBy->stops_;
    ++awaitedBy->waitCompleteCount;
  }
  const bool isPrepared = !OnExecute || Guarded([&] { OnExecute(); });
  if (!isExecuting()) return;
  const bool isAtWork = Guarded([&] { Execute(); }) && (isPrepared || !WorksInOnExecute());
  if (isExecuting() && (SyncExecute() || !isAtWork)) Complete();
}

// A listener may end the battle, which takes the clip back before this returns.
void ActionClip::Complete(bool interrupted) {
  if (executeState == ExecuteState::Completed) return;
  const HeldClip self(*this);
  executeState = ExecuteState::Completed;
  CancelTimer();
  if (!children.empty()) ExecuteChildrenNodes(interrupted);
  if (self.Get()) Guarded([&] { OnCompleted(); });
  if (self.Get() && Completed) Guarded([&] { Completed(!interrupted); });
  for (std::size_t i = 0; self.Get() && i < countedBy_.size(); ++i)
    if (ActionClip* ancestor = countedBy_[i].Get()) ancestor->OnChildNodeCompleted();
  if (!self.Get()) return;
  if (Player) {
    Player->RemoveClip(this);
  } else {
    StopBeingAwaited();
    ForgetListeners();
  }
}

void ActionClip::StopBeingAwaited() {
  BattlePlayer* player = std::exchange(awaitedBy_, nullptr).Get();
  if (!player || player->stops_ != awaitedAfterStops_) return;
  --player->waitCompleteCount;
  player->tryNextBatch = true;
}

// Script functions tend to hold their own clip, which neither side could then free.
void ActionClip::ForgetListeners() {
  Completed = nullptr;
  OnExecute = nullptr;
}

void ActionClip::OnRecycled() {
  ++use_;
  id = 0;
  executeState = ExecuteState::None;
  hasBrokeFlag = isPaused_ = hasParent_ = false;
  Suspendable = WaitCompleted = true;
  SubId = 0;
  pool = nullptr;
  depend = {};
  children.clear();
  nextChild_ = 0;
  countedBy_.clear();
  ForgetListeners();
  Reset();
}

// ---- time ----

void ActionClip::Pause() {
  if (isPaused_ || !Suspendable) return;
  isPaused_ = true;
  OnPause();
}

void ActionClip::Resume() {
  if (std::exchange(isPaused_, false)) OnResume();
}

void ActionClip::OnPause() {
  if (timer_) timer_->Pause(timerId);
}

void ActionClip::OnResume() {
  if (timer_) timer_->Resume(timerId);
}

void ActionClip::CompleteAfter(float seconds) {
  if (executeState != ExecuteState::Executing) return;
  const platform::Ref<Timer> timer = BattleManager->Timer;
  timerId = timer->Delay(
      seconds, platform::Delegate<void()>(this, static_cast<void (ActionClip::*)()>(&ActionClip::Complete)));
  timer_ = timer;
}

void ActionClip::CancelTimer() {
  if (Timer* timer = std::exchange(timer_, nullptr).Get()) timer->Cancel(timerId);
}

void ActionClip::StepEachFrame() { Player->stepped_.emplace_back(this); }

DESCRIBE_ENUM(ExecuteState, None, Wait, Executing, Completed)

DESCRIBE(ActionClip, platform::SharedObject) {
  LOCALS(SubId, WaitCompleted, Suspendable, Completed, OnExecute, Player, BattleManager, SceneManager);
  HIDDEN(id, use_, executeState, hasBrokeFlag, isPaused_, hasParent_, pool, kind_, place_, awaitedBy_,
         awaitedAfterStops_, timer_, timerId, depend, children, nextChild_, countedBy_);
  INTERFACES(ISuspendable);
  READ_ONLY(Player, BattleManager, SceneManager);
  PROPERTY(ExecuteState, State);
  PROPERTY(IsDepend, IsDepend);
  PROPERTY(IsPaused, IsPaused);
  PROPERTY(SubNodesCount, SubNodesCount);
  PROPERTY(SyncExecute, SyncExecute);
  METHODS(SetBatchFlag, AddCompletedExecuteClip, Item, Pause, Resume, ToString);
  METHOD("Complete", [](ActionClip& clip) { clip.Complete(); });
  METHOD("Complete", [](ActionClip& clip, bool interrupted) { clip.Complete(interrupted); });
}

DESCRIBE(SceneObjectAction, ActionClip) { LOCALS(Target); }

}  // namespace BattleNew::Views::Actions

namespace BattleNew::Views {
DESCRIBE(ISuspendable) {}
}  // namespace BattleNew::Views
