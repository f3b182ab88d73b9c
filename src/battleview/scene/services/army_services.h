// Services that scripts may add for battles that they direct themselves. They hold the scripts' army
// controllers, formations and movers.
#pragma once

#include "battleview/runtime/scene_service.h"
#include "battleview/scene/objects/move_object.h"
#include "battleview/scene/objects/phalanx_info.h"
#include "battleview/scene/units/army_controller.h"
#include "core/script_map.h"

namespace BattleNew {
class BattleEnv;
}

namespace BattleNew::Views::Services {

class PoolService;

struct PhalanxInfoMap : TolvekCore::ScriptMap<std::int64_t, platform::Shared<Components::PhalanxInfo>> {};
struct ArmyControllerMap
    : TolvekCore::ScriptMap<std::uint8_t, platform::Shared<Units::Armys::ArmyController>> {};
struct MoveObjectMap : TolvekCore::ScriptMap<std::uint8_t, platform::Shared<SceneObjects::MoveObject>> {};

class ArmyService : public SceneService {
 public:
  platform::Ref<SceneUnitService> unitService;
  platform::Ref<PoolService> poolService;
  platform::Shared<PhalanxInfoMap> phalanxInfoMap = platform::Make<PhalanxInfoMap>();
  platform::Shared<ArmyControllerMap> armyControllerMap = platform::Make<ArmyControllerMap>();
  // How soldiers are shown: set and read by scripts.
  int SoldierFleePositionMin = 0, SoldierFleePositionMax = 0;
  float SoldierDieFadeTime = 0, SoldierDieTime = 0;
  platform::Text SoldierMyCampFlagAssetPath, SoldierEnemyCampFlagAssetPath;
  platform::Vec3 SoldierFlagOffset, SoldierFlagScale;
  platform::Ref<BattleEnv> battleEnv;

  platform::Shared<Units::Armys::ArmyController> GetController(std::uint8_t id) const;  // may be null

  void Prepare() override;
  void Prepared() override {}
  void Release() override;
  void Reset() override;  // releases the controllers, which stay listed
};

// From Prepare to Release, steps all movers whenever scripts raise OnAnalysisOver.
class MoveService : public SceneService {
 public:
  const platform::Shared<MoveObjectMap> moveObjects = platform::Make<MoveObjectMap>();

  platform::Shared<SceneObjects::MoveObject> GetMoveObject(std::uint8_t uuid) const;  // may be null
  void AnalysisOver();

  void Prepare() override;
  void Prepared() override {}
  void Release() override;
  void Reset() override;  // stops the movers
};

class TroopService : public SceneService {  // nothing creates one
 public:
  PhalanxInfoMap phalanxInfos;
  TolvekCore::ScriptMap<int, platform::Shared<Units::Armys::ArmyController>> armyControllers;

  void Prepared() override {}
};

}  // namespace BattleNew::Views::Services
