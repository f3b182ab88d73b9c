// Clips that govern time, and those that hand work to the scripts.
#pragma once

#include <cstdint>
#include <vector>

#include "battleview/runtime/clips/action_clip.h"

namespace BattleNew::Views::Actions {

class DelayAction : public ActionClip {
 public:
  float DelayTime = 0;  // seconds

  bool SyncExecute() const override { return false; }

 private:
  void Execute() override;
};

// A script's own step: it works in `OnExecute`, and completes the clip when it is done.
class LuaAction : public ActionClip {
 public:
  bool SyncExecute() const override { return false; }

 private:
  void Execute() override {}
  bool WorksInOnExecute() const override { return true; }
};

// Pauses all other suspendable clips until its descendants have completed. These are paused too, so those
// that are to play meanwhile must not be suspendable.
class PlayPause : public SceneObjectAction {
 public:
  bool SyncExecute() const override { return false; }

 private:
  friend void Describe(platform::Describer<PlayPause>);
  void Execute() override;
  void OnChildNodeCompleted() override;
  void OnCompleted() override;

  std::vector<ClipHandle> pausedList;
  int waitCompletedCount = 0;
};

// Announces a skill to the scripts, which complete the clip when they have shown it.
class PlaySkillCallAction : public ActionClip {
 public:
  std::uint8_t RoleUUID = 0;
  std::int64_t RoleSid = 0;
  std::int32_t SoliderSid = 0;
  std::int64_t BattleBehaviorId = 0;

  bool SyncExecute() const override { return false; }

 private:
  void Execute() override;
  void Reset() override;
};

// Asks the scripts for a caster's painting, and gives it to the battle's pool when its time is over.
class PlaySkillPainting : public ActionClip {
 public:
  std::uint64_t TargetUUID = 0;
  std::int32_t Camp = 0;
  std::int64_t BattleBehaviorId = 0;
  float PaintingTime = 1;  // seconds, which a pause does not stop

  bool SyncExecute() const override { return false; }

 private:
  friend void Describe(platform::Describer<PlaySkillPainting>);
  void Execute() override;
  void OnPause() override {}
  void OnResume() override {}
  void OnCompleted() override;
  void Reset() override { PaintingTime = 1; }

  platform::Ref<platform::SceneObject> skillEffect;
};

class PlayAudio : public ActionClip {
 public:
  std::int64_t AudioId = 0;  // 0 or less: none

 private:
  void Execute() override;
  void Reset() override { AudioId = 0; }
};

}  // namespace BattleNew::Views::Actions
