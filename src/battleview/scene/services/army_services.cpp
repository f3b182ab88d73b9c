/*
 * Ties the scripts' controllers and movers, each found by a one-byte id, to the phases of a
 * battle. ArmyService::Prepare fetches its neighbour services before it raises OnPrepare, so that
 * subscribers can use them. MoveService steps its movers on a script event. In both, Reset keeps
 * the entries and Release drops them.
 */
#include "battleview/scene/services/army_services.h"

#include "base/hotfix.h"
#include "battleview/runtime/battle_manager.h"
#include "battleview/runtime/battle_simulator.h"
#include "battleview/runtime/scene_manager.h"
#include "battleview/runtime/script_events.h"

using namespace platform;

namespace BattleNew::Views::Services {

Shared<Units::Armys::ArmyController> ArmyService::GetController(std::uint8_t id) const {
  HOTFIX(this, id);
  return armyControllerMap->Find(id);
}

void ArmyService::Prepare() {
  poolService = SceneManager->PoolService;
  unitService = SceneManager->UnitService;
  if (BattleManager->BattleSimulator) battleEnv = BattleManager->BattleSimulator->Env;  // null in a formation
  if (OnPrepare) OnPrepare();
}

void ArmyService::Reset() {
  // A copy of the list is walked, since a controller's Release may lead to code that changes the
  // map; the copy also keeps each controller alive through its call.
  for (const auto& controller : std::vector(armyControllerMap->Values()))
    if (controller) controller->Release();
}

void ArmyService::Release() {
  // Must precede Clear, because Reset finds the controllers through the map.
  Reset();
  armyControllerMap->Clear();
}

Shared<SceneObjects::MoveObject> MoveService::GetMoveObject(std::uint8_t uuid) const {
  HOTFIX(this, uuid);
  return moveObjects->Find(uuid);
}

void MoveService::AnalysisOver() {
  HOTFIX(this);
  // Count and Values are read anew on each pass, as OnUpdate can raise OnPositionChanged and a
  // handler may add or remove movers. The local `mover` holds its object through the step.
  for (int i = 0; i < moveObjects->Count(); ++i)
    if (const auto mover = moveObjects->Values()[std::size_t(i)]) mover->OnUpdate();
}

void MoveService::Prepare() {
  const Action step(this, &MoveService::AnalysisOver);
  BattleAmbrelCallLua::OnAnalysisOver -= step;  // keeps it listed once, however often Prepare runs
  BattleAmbrelCallLua::OnAnalysisOver += step;
}

void MoveService::Release() {
  SceneService::Release();
  BattleAmbrelCallLua::OnAnalysisOver -= {this, &MoveService::AnalysisOver};
  moveObjects->Clear();
}

void MoveService::Reset() {
  // Initialize just clears flags and calls nobody, so the live list can be walked without a copy.
  for (const auto& mover : moveObjects->Values())
    if (mover) mover->Initialize();
}

DESCRIBE(PhalanxInfoMap, SharedObject) { PhalanxInfoMap::DescribeMap(d); }
DESCRIBE(ArmyControllerMap, SharedObject) { ArmyControllerMap::DescribeMap(d); }
DESCRIBE(MoveObjectMap, SharedObject) { MoveObjectMap::DescribeMap(d); }

DESCRIBE(ArmyService, SceneService) {
  LOCALS(unitService, poolService, phalanxInfoMap, armyControllerMap, SoldierFleePositionMin,
         SoldierFleePositionMax, SoldierDieFadeTime, SoldierDieTime, SoldierMyCampFlagAssetPath,
         SoldierEnemyCampFlagAssetPath, SoldierFlagOffset, SoldierFlagScale, battleEnv);
  CONSTRUCTORS(());
  METHODS(GetController);
  // Scripts can call this name, but it ignores its arguments and loads nothing.
  METHOD("LoadChiefArmy", [](ArmyService&, Any /*roleModel*/, int /*modelType*/, Text /*modelPath*/) {});
}

DESCRIBE(MoveService, SceneService) {
  READ_ONLY_LOCALS(moveObjects);
  CONSTRUCTORS(());
  METHODS(GetMoveObject, AnalysisOver);
}

}  // namespace BattleNew::Views::Services
