// The unit of work of a shown battle: one small, pooled step, such as showing an effect or waiting. Clips
// form trees, whose children start when their parent completes; the BattlePlayer starts the roots in batches.
// A clip completes once, stays as it is until the next frame step, and is then used again: whoever keeps one
// beyond a call keeps a ClipHandle. What a clip or its listeners throw is logged, and the next step goes on;
// a clip whose own work has thrown completes, since nothing else would end it.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/delegate.h"

namespace BattleNew {
class BattleManager;
class Timer;
}  // namespace BattleNew
namespace BattleNew::Views {
class BattlePlayer;
class BattleSceneManager;
class ClipActionPool;

class ISuspendable {
 public:
  virtual ~ISuspendable() = default;
  virtual void Pause() = 0;
  virtual void Resume() = 0;
};
}  // namespace BattleNew::Views
namespace BattleNew::Views::SceneObjects {
class SceneObject;
}

namespace BattleNew::Views::Actions {

enum class ExecuteState : std::uint8_t { None, Wait, Executing, Completed };

class ActionClip;

// One use of a clip. It lapses when the clip goes back to its pool, and then does nothing.
class ClipHandle {
 public:
  ClipHandle() = default;
  ClipHandle(ActionClip* clip);

  ActionClip* Get() const;  // null once lapsed
  explicit operator bool() const { return Get(); }
  void Complete() const;  // which also takes the clip out of its player
  friend bool operator==(const ClipHandle&, const ClipHandle&) = default;

 private:
  platform::Ref<ActionClip> clip_;
  std::uint32_t use_ = 0;
};

// A ClipHandle that also keeps the clip alive, for its parent and for the queues of player and pool.
struct HeldClip {
  explicit HeldClip(ActionClip& clip);
  ActionClip* Get() const;  // null once lapsed

  platform::Shared<ActionClip> clip;
  std::uint32_t use;
};

class ActionClip : public platform::SharedObject, public ISuspendable {
 public:
  std::int64_t SubId = 0;  // a tag for scripts
  bool WaitCompleted = true;  // while it executes, no further batch starts
  bool Suspendable = true;
  platform::Delegate<void(bool normally)> Completed;
  platform::Delegate<void()> OnExecute;  // right before its work; completing the clip here skips the work

  // Set by the player that the clip is added to.
  platform::Ref<BattlePlayer> Player;
  platform::Ref<BattleNew::BattleManager> BattleManager;
  platform::Ref<BattleSceneManager> SceneManager;

  ExecuteState State() const { return executeState; }
  bool IsPaused() const { return isPaused_; }
  virtual bool SyncExecute() const { return true; }  // completes as soon as its work returns
  std::string ToString() const;  // such as "DelayAction(Wait)"

  void SetBatchFlag() { hasBrokeFlag = true; }  // it is the last of its batch

  // Add children to the player too. Throws for null, and for a clip that has a parent or is an ancestor.
  void AddCompletedExecuteClip(ActionClip* effectClip, std::int64_t parentSubId = 0);
  bool IsDepend() const { return hasParent_; }
  int SubNodesCount() const { return int(children.size()); }
  ActionClip* Item(int index) const;  // throws outside

  // Children start, or are cancelled, before the clip's own listeners hear of it.
  void Complete() { Complete(false); }
  void Complete(bool interrupted);

  void Pause() override;
  void Resume() override;

 protected:
  virtual void OnAttached() {}
  virtual void OnDettached() {}
  virtual void Execute() = 0;
  virtual bool WorksInOnExecute() const { return false; }  // OnExecute does the work
  virtual void ExcuteInterrupted() {}  // before the player cancels it
  virtual void OnCompleted() {}
  virtual void Reset() {}  // clears what the kind's next use must not inherit

  // By default they stop and continue the time of CompleteAfter, if that is running.
  virtual void OnPause();
  virtual void OnResume();

  // Both end with the clip's completion, however that comes about.
  void CompleteAfter(float seconds);  // of battle time; throws unless positive
  void StepEachFrame();  // calls OnUpdate in every frame step, also while the clip is paused
  virtual void OnUpdate() {}

  void ExecuteChildrenNodes(bool interrupted);
  // Has OnChildNodeCompleted called for each present descendant that has yet to complete; gives their number.
  int RegisterChildrenNodesCompleteEvent(const ActionClip& actionClip);
  virtual void OnChildNodeCompleted() {}

 private:
  friend void Describe(platform::Describer<ActionClip>);
  friend class ClipHandle;
  friend struct HeldClip;
  friend class Views::BattlePlayer;
  friend class Views::ClipActionPool;

  void Start(BattlePlayer* awaitedBy);
  void StopBeingAwaited();
  void CancelTimer();
  void ForgetListeners();
  void OnRecycled();

  std::uint32_t id = 0;  // 0 until it is added to a player
  std::uint32_t use_ = 0;
  ExecuteState executeState = ExecuteState::None;
  bool hasBrokeFlag = false, isPaused_ = false;
  bool hasParent_ = false;  // true also if the parent is gone unfinished: then it never starts

  platform::Ref<ClipActionPool> pool;
  int kind_ = 0;  // which of the pool's lists it goes back to
  int place_ = -1;  // index in the player's `actions`, or -1
  platform::Ref<BattlePlayer> awaitedBy_;  // whose waitCompleteCount it has raised
  std::uint32_t awaitedAfterStops_ = 0;  // the player's stops_ at that time: Stop resets the count

  platform::Ref<Timer> timer_;
  int timerId = 0;

  ClipHandle depend;  // the parent, while the clip waits for it
  std::vector<HeldClip> children;
  std::size_t nextChild_ = 0;  // a child's listener may complete the parent, which then goes on from here
  std::vector<ClipHandle> countedBy_;  // ancestors that wait for it
};

// Base of the kinds that act on one unit.
class SceneObjectAction : public ActionClip {
 public:
  platform::Ref<SceneObjects::SceneObject> Target;

 protected:
  void Reset() override { Target = nullptr; }
};

inline ClipHandle::ClipHandle(ActionClip* clip) : clip_(clip), use_(clip ? clip->use_ : 0) {}
inline ActionClip* ClipHandle::Get() const {
  ActionClip* clip = clip_.Get();
  return clip && clip->use_ == use_ ? clip : nullptr;
}
inline HeldClip::HeldClip(ActionClip& clip) : clip(&clip), use(clip.use_) {}
inline ActionClip* HeldClip::Get() const { return clip->use_ == use ? clip.Get() : nullptr; }

}  // namespace BattleNew::Views::Actions
