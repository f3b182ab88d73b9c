// How a unit walks round the obstacles of the battle's grid: cell by cell, with a new search whenever its
// target changes or steps into another cell. Close by, or without a way, it walks straight.
#include "battle/sim/grid/map_manager.h"
#include "battle/sim/units/aggro.h"
#include "battle/sim/zr_battle.h"

namespace BattleSystem {
namespace {

// 0 is the same cell, 1 a side, 2 a corner; two cells apart in a row gives 4.
bool AreNeighbours(Vector2i a, Vector2i b) { return (a - b).SqrMagnitude() <= 2; }

}  // namespace

void BattleRole::EnablePathfinding() {
  // Set first, as InitRoleMapIndex does nothing without it.
  mEnablePathfinding = true;
  Scene->AddEvent(EBattleRoleEvent::RolePosInfoUpdate, {this, &BattleRole::OnRolePosInfoUpdate});
  InitRoleMapIndex();
}

void BattleRole::InitRoleMapIndex() {
  if (mEnablePathfinding && LastMapIdx == kNoCell) UpdatePosIndex(false);
}

void BattleRole::UpdatePosIndex(bool sendUpdateMsg) {
  MapManager* map = Battle->Map;
  if (!map) return;
  const Vector2i cell = map->GetMapCellIdx(Position);
  if (cell == LastMapIdx) return;
  SceneObject* const self[] = {this};
  map->RemoveHodingItem(LastMapIdx, self);
  map->AddHodingItem(cell, self);
  // Stored before the event is raised, as a unit that follows this one plans its way to
  // LastMapIdx.
  LastMapIdx = cell;
  if (sendUpdateMsg) Scene->Raise(EBattleRoleEvent::RolePosInfoUpdate, this, 0);
}

void BattleRole::RequestPathfinding() {
  BattleRole* target = AggroTargetOf(*this);
  if (_isDead || Get(ERoleProperty::MoveSpeed) <= 0 || !target) return;
  // Stands until a cell replaces it, so the returns below leave the unit heading straight for its
  // target.
  mTargetPos = target->Position;
  if (AreNeighbours(LastMapIdx, target->LastMapIdx)) return mCurrentPaths.clear();

  MapManager* map = Battle->Map;
  if (!map || !map->IsExists(target->LastMapIdx) || !map->IsExists(LastMapIdx)) return;
  // Silent, since the event could make the target's followers, this unit included, search again.
  target->UpdatePosIndex(false);
  mCurrentPaths = map->FindPath(LastMapIdx, target->LastMapIdx);
  // FindPath gives at least one cell, so there is something to take off.
  mCurrentPaths.pop_back();  // drops the unit's own cell; without a way, nothing is left
  TakeNextCell();
}

void BattleRole::TakeNextCell() {
  if (mCurrentPaths.empty()) return;
  LastTargetMapIdx = mCurrentPaths.back();
  mCurrentPaths.pop_back();
  mTargetPos = Battle->Map->GetWorldPos(LastTargetMapIdx);
}

void BattleRole::UpdatePosInfo() {
  const double speed = Get(ERoleProperty::MoveSpeed);
  if (!Battle->Map || speed <= 0) return;
  // The flag is set even when the search gives up; later searches come through
  // OnAggroTargetChange.
  if (!std::exchange(mFirstRequestPathfinding, true)) RequestPathfinding();
  if (LastMapIdx != kNoCell) UpdatePosIndex(true);

  const BattleRole* target = AggroTargetOf(*this);
  if (!target) return;
  if (AreNeighbours(LastMapIdx, target->LastMapIdx)) {
    mTargetPos = target->Position;
    mCurrentPaths.clear();
  }
  // Less than one frame's walk is left: at speed 3 and 30 frames a second, under 0.1. The target's
  // position is set first and stays if there is no cell left to take.
  if (Position.Distance(mTargetPos) < speed / BattleDefine::FPS) {
    mTargetPos = target->Position;
    TakeNextCell();
  }
}

void BattleRole::OnRolePosInfoUpdate(EventArgs args) {
  const BattleRole* moved = ObjectAs<BattleRole>(args[0]);
  if (moved && moved != this && moved == AggroTargetOf(*this)) OnAggroTargetChange(args);
}

void BattleRole::OnAggroTargetChange(EventArgs) {
  if (AiEnable && mEnablePathfinding) RequestPathfinding();
}

}  // namespace BattleSystem
