// Starts the clips of one shown battle, batch by batch in the order of adding. A batch runs from the oldest
// clip to the first with the batch flag, and the next starts only when no awaited clip executes; a flagged
// clip that still runs ends every later batch too. Children belong to no batch. Every call may come from
// inside a clip's listener.
#pragma once

#include <cstdint>
#include <vector>

#include "battleview/runtime/clips/action_clip.h"

namespace BattleNew::Views {

class BattlePlayer : public platform::SharedObject {
 public:
  using ActionClip = Actions::ActionClip;
  struct Entry {
    std::uint32_t Key = 0;
    platform::Shared<ActionClip> Value;
  };

  // Handed on to every added clip.
  platform::Ref<BattleSceneManager> SceneManager;
  platform::Ref<BattleNew::BattleManager> BattleManager;

  platform::Delegate<void()> Completed;  // once for each Play, when nothing awaited runs
  platform::Delegate<void(ActionClip* action)> ActionCompleted;  // a completed clip has left the store

  bool IsPlaying() const { return stored_ > 0; }
  std::vector<Entry> GetActions() const;  // the store, by id
  template <class F>
  void ForEachAction(const F& visit) const {  // the store must not change meanwhile
    for (const platform::Shared<ActionClip>& clip : actions)
      if (clip) visit(*clip);
  }

  void AddClip(ActionClip* effectClip, bool playRightNow);  // throws for null, and for one added before
  void RemoveClip(ActionClip* effectClip);  // one that executes is interrupted; one that waits hears nothing
  void Play();
  void Stop();  // removes every clip
  void Reset();

  void OnUpdate();  // the manager's frame step: tries a batch if a clip has left since the last
  void TryPlayNextBatch();

 private:
  friend void Describe(platform::Describer<BattlePlayer>);
  friend class Actions::ActionClip;
  friend class ClipActionPool;

  bool Holds(const ActionClip& clip) const;
  void Unstore(ActionClip& clip);
  void CloseHoles();
  template <class F>
  void DrainQueue(const F& handle);
  void StepClips();

  platform::Ref<ClipActionPool> pool_;  // takes clips back; no listener, as scripts may replace those
  std::uint32_t idCache = 1;
  std::vector<platform::Shared<ActionClip>> actions;  // oldest first; null where a clip has left
  int stored_ = 0;
  std::vector<Actions::HeldClip> temQueue;  // clips to start or stop; nested calls drain it further
  std::size_t nextInQueue_ = 0;
  std::vector<Actions::ClipHandle> stepped_;  // clips that move something in every frame
  bool isStepping_ = false;
  int waitCompleteCount = 0;
  std::uint32_t stops_ = 0;
  bool isStoping = false, isCompleted = false, tryNextBatch = false;
};

}  // namespace BattleNew::Views
