// Clips that act on the view of one unit: its animation, its place, its march. All complete at once, except
// an animation with a length.
#pragma once

#include <cstdint>
#include <string>

#include "base/vector.h"
#include "battleview/runtime/clips/action_clip.h"
#include "platform/motion/curve.h"

namespace BattleNew {
enum class EShowProperty : std::int32_t;
}
namespace BattleNew::Views::SceneObjects {
class ChiefObject;
class MoveObject;
}  // namespace BattleNew::Views::SceneObjects

namespace BattleNew::Views::Actions {

// Only takes a place in a batch or a tree.
class ArmyChangeState : public SceneObjectAction {
  void Execute() override {}
};

class ChangeAggroTargetAction : public SceneObjectAction {
 public:
  std::uint8_t AggroTargetUUID = 0;

 private:
  void Execute() override;
  void Reset() override;
};

class PlayAnimation : public SceneObjectAction {
 public:
  std::string AnimName;
  float AnimLength = 0;  // seconds until the clip completes; a pause stops these, not the animation
  platform::WrapMode WrapMode = platform::WrapMode::Once;

  bool SyncExecute() const override { return !(AnimLength > 0); }

 private:
  void Execute() override;
  void Reset() override;
};

// Writes only what differs, so that the unit's listeners hear of real changes alone.
class SyncPositionAndDirection : public SceneObjectAction {
 public:
  platform::Vec3 Position, Direction;

 private:
  void Execute() override;
};

// Base of the kinds that act on a unit's march.
class MoveAction : public ActionClip {
 public:
  platform::Shared<SceneObjects::MoveObject> MoveObject;

  MoveAction();
  ~MoveAction() override;
};

// Base of a march's start and end, which raise the scripts' `OnMove`.
class MoveEdgeAction : public MoveAction {
 public:
  std::uint8_t RoleUUID = 0;
  std::int64_t RoleSid = 0;
  std::int32_t SoliderSid = 0;

 protected:
  void Announce(bool start) const;
  void Reset() override;
};

class MoveStartAction : public MoveEdgeAction {
  void Execute() override;
};

class MoveEndAction : public MoveEdgeAction {
  void Execute() override;
};

class UpdateMoveDirAction : public MoveAction {
 public:
  platform::Vec3 Dir;

 private:
  void Execute() override;
};

class UpdateMovePosAction : public MoveAction {
 public:
  platform::Vec3 Pos;

 private:
  void Execute() override;
};

class SetShowProperty : public ActionClip {
 public:
  platform::Ref<SceneObjects::ChiefObject> Target;
  EShowProperty ShowProperty{};
  double AddValue = 0;

 private:
  void Execute() override;
};

}  // namespace BattleNew::Views::Actions
