/*
 * Matches a place in the battle, given by camp, position and wave, with the chief who holds it,
 * and binds a controller to that chief and its models. BattlePrepare makes an empty map and hooks
 * the script event for new armies; from then on each announced army goes through
 * CreateRoleController, while CreateRoleControllerByArr takes up armies that already stand.
 * BattleStart hooks the update. Release takes the map away before it releases the controllers, and
 * that is how running loops notice the end.
 */
#include "battleview/scene/services/role_controller_service.h"

#include <algorithm>

#include "base/hotfix.h"
#include "base/log.h"
#include "battle/sim/units/chiefs.h"
#include "battle/sim/zr_battle.h"
#include "battleview/runtime/battle_env.h"
#include "battleview/runtime/battle_manager.h"
#include "battleview/runtime/scene_manager.h"
#include "battleview/runtime/script_events.h"
#include "battleview/scene/services/scene_unit_service.h"
#include "battleview/scene/units/chief_army_controller.h"

using namespace platform;
using BattleSystem::BattleBoss, BattleSystem::BattleChief, BattleSystem::BattleHero;

namespace BattleNew::Views::Services {
namespace {

using Units::Armys::ArmyController, Units::Armys::ChiefArmyController;

// Attackers have a single list, so `wave` matters only for camp 1, where it counts from 0. A
// negative wave turns into a huge std::size_t and fails the size check: -1 finds nobody instead of
// reading before the list.
BattleChief* FindChief(const BattleSystem::ZRBattle& battle, int camp, int posIndex, std::int64_t wave) {
  const bool defends = camp == 1 && std::size_t(wave) < battle.ChiefDefensers.size();
  if (camp != 0 && !defends) return nullptr;
  for (BattleChief* chief : defends ? battle.ChiefDefensers[std::size_t(wave)] : battle.ChiefAttackers)
    if (chief->Data && chief->Data->PositionIndex == posIndex) return chief;
  return nullptr;
}

int UuidOf(const BattleChief* chief) { return chief ? int(chief->UUID) : -1; }

// One model for the chief and one for each idle position: an info with 4 positions fits an army of
// 5 models with the same path.
bool Fits(const PointArmy& army, const RoleModelInfo& info) {
  return army.GetModelCount() == 1 + info.ModelIdlePos.size() &&
         army.AssetPath.View() == info.ModelPath.View();
}

}  // namespace

// Stops early if a visit runs scripts that end the battle.
template <class Visit>
void RoleControllerService::ForEach(Visit visit) {
  // The held reference keeps the map alive if a visit replaces it, and the comparison then ends
  // the loop. Going by index with a fresh Count keeps the loop valid if a visit adds controllers;
  // the copied Controller keeps the visited one alive during its visit.
  const Shared<RoleControllerMap> map = roleControllerMap;
  for (int i = 0; map && map == roleControllerMap && i < map->Count(); ++i)
    if (const Controller controller = map->Values()[std::size_t(i)]) visit(*controller);
}

RoleControllerService::Controller RoleControllerService::GetDrellUnitCtrl(std::uint64_t uuid) const {
  HOTFIX(this, uuid);
  return roleControllerMap ? roleControllerMap->Find(uuid) : nullptr;
}

void RoleControllerService::CreateRoleController(int camp, int posIndex, int round,
                                                 Ref<PointArmy> pointArmy) {
  HOTFIX(this, camp, posIndex, round, pointArmy);
  if (!BattleManager->Battle) return;
  BattleChief* role = FindChief(*BattleManager->Battle, camp, posIndex, round);
  if (!role) return LogError("create role controller error ! role is null ! ");
  if (!pointArmy || !pointArmy->GetChiefObject())
    return LogError("create role controller error ! pointArmy is null ! ");
  // These cases are normal and return without a log, unlike a missing chief or army above.
  if (role->CheckDeath() || !(role->Is<BattleHero>() || role->Is<BattleBoss>())) return;

  // Only a hero with more than one model gets the controller that also handles soldiers; a boss
  // with several models gets the plain one.
  const Controller controller = role->Is<BattleHero>() && pointArmy->GetModelCount() > 1
                                    ? Make<ChiefArmyController>(*BattleManager, pointArmy->GetSoldierObject())
                                    : Make<ArmyController>(*BattleManager);
  roleControllerMap->Add(role->UUID, controller);  // before Initalize: if this throws, nothing listens
  controller->Initalize(*pointArmy->GetChiefObject(), *role);
}

// The event passes the round last. An object that is no PointArmy becomes null here and is logged
// by CreateRoleController.
void RoleControllerService::OnPointArmyCreate(int camp, int posIndex, Ref<Object> pointArmy, int round) {
  CreateRoleController(camp, posIndex, round, pointArmy.As<PointArmy>());
}

void RoleControllerService::CreateRoleControllerByArr(Array<Shared<RoleModelInfo>> roleModelInfos) {
  HOTFIX(this, roleModelInfos);
  for (const Shared<RoleModelInfo>& info : roleModelInfos) {
    const auto army = SceneManager->UnitService->GetSceneObjects(info->Camp, info->PosIndex, info->Round);
    if (army && Fits(*army, *info))
      CreateRoleController(info->Camp, info->PosIndex, info->Round, army);
    else
      SceneManager->UnitService->CreateReadyUnit(info);
  }
}

int RoleControllerService::GetAtkRoleUUID(int posIndex) const {
  HOTFIX(this, posIndex);
  return UuidOf(FindChief(*BattleManager->Battle, 0, posIndex, 0));
}

int RoleControllerService::GetDefRoleUUID(int posIndex, int round) const {
  HOTFIX(this, posIndex, round);
  // Rounds count from 1, waves from 0: round 1 reads the first list, and round 0 becomes wave -1,
  // which finds nobody. The subtraction is done in 64 bits so that the smallest int can't
  // overflow.
  return UuidOf(FindChief(*BattleManager->Battle, 1, posIndex, std::int64_t(round) - 1));
}

void RoleControllerService::GroupPlayBuffTip(int camp, int armyType, std::string_view imgName,
                                             int battleIndex) {
  HOTFIX(this, camp, armyType, imgName, battleIndex);
  ForEach([&](ArmyController& controller) {
    const BattleSystem::BattleRole& role = *controller.BattleRole;
    if (role.Camp == camp && int(role.Data->ArmsType) == armyType) controller.PlayExBuffTip(imgName);
  });
}

void RoleControllerService::BattleResult(int v_camp) {
  HOTFIX(this, v_camp);
  ForEach([&](ArmyController& controller) { controller.BattleResult(v_camp); });
}

// IsStart is read once for each update; if a controller ends the battle midway, ForEach stops
// because the map has changed.
void RoleControllerService::OnUpdate() {
  if (BattleManager->IsStart) ForEach([](ArmyController& controller) { controller.OnUpdate(); });
}

// ---- stages ----

void RoleControllerService::BattlePrepare() {
  // This must come first: it clears the event hook along with the old map, so a hook set earlier
  // would be lost.
  ReleaseControllers();
  roleControllerMap = Make<RoleControllerMap>();
  BattleAmbrelCallLua::OnPointArmyCreate = {this, &RoleControllerService::OnPointArmyCreate};
}

void RoleControllerService::BattleStart() { HookUpdate({this, &RoleControllerService::OnUpdate}); }

void RoleControllerService::ReleaseControllers() {
  // With the member already null, lookups made during the release find nothing. A second call
  // returns at the next line and leaves the event hook as it is.
  const Shared<RoleControllerMap> map = std::exchange(roleControllerMap, nullptr);
  if (!map) return;
  BattleAmbrelCallLua::OnPointArmyCreate = nullptr;
  // Goes over a copy of the list, so a controller's Release may touch the map without upsetting
  // the loop.
  for (const Controller& controller : std::vector(map->Values()))
    if (controller) controller->Release();
}

void RoleControllerService::Release() {
  ReleaseControllers();
  SceneService::Release();
}

// Leaves an empty map with the event hooked, ready for the armies of the restarted battle.
void RoleControllerService::Reset() {
  Release();
  BattlePrepare();
}

DESCRIBE(RoleControllerMap, SharedObject) { RoleControllerMap::DescribeMap(d); }
DESCRIBE(RoleControllerService, SceneService) {
  LOCALS(roleControllerMap);
  CONSTRUCTORS(());
  METHODS(GetDrellUnitCtrl, CreateRoleController, CreateRoleControllerByArr, GetAtkRoleUUID, GetDefRoleUUID,
          GroupPlayBuffTip, BattleResult);
}

}  // namespace BattleNew::Views::Services
