/*
 * Carries out the clips of one unit by passing their fields on to the scene object they point to.
 * March clips work through the MoveObject kept in their base, and a march's start and end also
 * tell the scripts. Just the timed animation puts off its completion. The tables at the end tie
 * the kinds to their bases and fields.
 */
#include "battleview/runtime/clips/unit_clips.h"

#include "battleview/runtime/clips/clip_kind.h"
#include "battleview/runtime/script_events.h"
#include "battleview/scene/objects/chief_object.h"
#include "battleview/scene/objects/move_object.h"

namespace BattleNew::Views::Actions {
namespace {

// Compares squared lengths, so the limit is a distance of 0.00001: a gap of 0.001 squares to
// 0.000001 and counts, rounding noise doesn't.
bool Differ(platform::Vec3 a, platform::Vec3 b) { return Dot(a - b, a - b) >= 1e-10f; }

}  // namespace

void ChangeAggroTargetAction::Execute() { Target->AggroTargetUUID = AggroTargetUUID; }

void ChangeAggroTargetAction::Reset() {
  SceneObjectAction::Reset();
  AggroTargetUUID = 0;
}

// The timer doesn't depend on Target: with a length of 1.5 the clip lasts 1.5 seconds even without
// a unit. At 0 no timer is set, which matches SyncExecute.
void PlayAnimation::Execute() {
  if (Target) Target->PlayAnimation(AnimName, WrapMode, 1, 0);
  if (AnimLength > 0) CompleteAfter(AnimLength);
}

void PlayAnimation::Reset() {
  SceneObjectAction::Reset();
  AnimLength = 0;
  WrapMode = platform::WrapMode::Once;
}

void SyncPositionAndDirection::Execute() {
  if (Target && Differ(Target->Position(), Position)) Target->SetPosition(Position);
  if (Target && Differ(Target->Forward(), Direction)) Target->SetForward(Direction);
}

// Defined here, where MoveObject is a complete type; the header only declares it.
MoveAction::MoveAction() = default;
MoveAction::~MoveAction() = default;

void MoveEdgeAction::Announce(bool start) const {
  if (BattleAmbrelCallLua::OnMove) BattleAmbrelCallLua::OnMove(RoleUUID, RoleSid, SoliderSid, start);
}

void MoveEdgeAction::Reset() {
  MoveObject = nullptr;
  RoleUUID = 0;
  RoleSid = 0;
  SoliderSid = 0;
}

// The object changes first, so a script that looks at it from `OnMove` finds the march begun.
void MoveStartAction::Execute() {
  MoveObject->StartMove();
  Announce(true);
}

void MoveEndAction::Execute() {
  MoveObject->EndMove();
  Announce(false);
}

void UpdateMoveDirAction::Execute() { MoveObject->UpdateDirection(Dir); }
void UpdateMovePosAction::Execute() { MoveObject->UpdatePosition(Pos); }

// Adds to the present value: 100 with an AddValue of -30 becomes 70, and a second run gives 40.
void SetShowProperty::Execute() {
  Target->SetProperty(ShowProperty, Target->GetProperty(ShowProperty) + AddValue, true);
}

DESCRIBE(MoveAction, ActionClip) { LOCALS(MoveObject); }
DESCRIBE(MoveEdgeAction, MoveAction) { LOCALS(RoleUUID, RoleSid, SoliderSid); }

CLIP_KIND(SpawnArmyChangeStateAction, ArmyChangeState, SceneObjectAction, (), ())
CLIP_KIND(SpawnChangeAggroTargetAction, ChangeAggroTargetAction, SceneObjectAction, (AggroTargetUUID), ())
CLIP_KIND(SpawnPlayAnimation, PlayAnimation, SceneObjectAction, (AnimName, AnimLength, WrapMode), ())
CLIP_KIND(SpawnSyncPositionAndDirectionAction, SyncPositionAndDirection, SceneObjectAction,
          (Position, Direction), ())
CLIP_KIND(SpawnMoveStartAction, MoveStartAction, MoveEdgeAction, (), ())
CLIP_KIND(SpawnMoveEndAction, MoveEndAction, MoveEdgeAction, (), ())
CLIP_KIND(SpawnUpdateMoveDirActionAction, UpdateMoveDirAction, MoveAction, (Dir), ())
CLIP_KIND(SpawnUpdateMovePosActionAction, UpdateMovePosAction, MoveAction, (Pos), ())
CLIP_KIND(SpawnSetShowPropertyAction, SetShowProperty, ActionClip, (Target, ShowProperty, AddValue), ())

}  // namespace BattleNew::Views::Actions
