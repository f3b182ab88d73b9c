// Gives each living hero and boss of a live battle its army controller, once the army's models stand; updates
// the controllers while the battle runs and releases them with it.
#pragma once

#include "battleview/runtime/scene_service.h"
#include "battleview/scene/units/army_controller.h"
#include "core/script_map.h"

namespace BattleNew {
struct RoleModelInfo;
}

namespace BattleNew::Views::Services {

class PointArmy;

struct RoleControllerMap
    : TolvekCore::ScriptMap<std::uint64_t, platform::Shared<Units::Armys::ArmyController>> {};

class RoleControllerService : public SceneService {
 public:
  using Controller = platform::Shared<Units::Armys::ArmyController>;

  platform::Shared<RoleControllerMap> roleControllerMap;  // by the role's UUID; null outside a battle

  Controller GetDrellUnitCtrl(std::uint64_t uuid) const;  // may be null

  // `round` counts waves from 0. Pets, summoned heroes and the dead get no controller; a second one for a
  // role throws.
  void CreateRoleController(int camp, int posIndex, int round, platform::Ref<PointArmy> pointArmy);
  // Uses the army that stands at a place if its models fit; else builds a new one.
  void CreateRoleControllerByArr(platform::Array<platform::Shared<RoleModelInfo>> roleModelInfos);

  // -1 if nobody has that place. `round` counts waves from 1.
  int GetAtkRoleUUID(int posIndex) const;
  int GetDefRoleUUID(int posIndex, int round) const;

  void GroupPlayBuffTip(int camp, int armyType, std::string_view imgName, int battleIndex);
  void BattleResult(int v_camp);

  void Prepared() override {}
  void BattlePrepare() override;
  void BattleStart() override;
  void Release() override;
  void Reset() override;

 private:
  void OnUpdate();
  void OnPointArmyCreate(int camp, int posIndex, platform::Ref<platform::Object> pointArmy, int round);
  void ReleaseControllers();
  template <class Visit>
  void ForEach(Visit visit);
};

}  // namespace BattleNew::Views::Services
