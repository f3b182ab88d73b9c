// Makes a battle that is ready to start. Units are made in the order of the data, which fixes their ids, the
// order of their updates and so every draw: equal data give equal battles.
//   const Held<ZRBattle> battle = BattleAPI::Create(registry, *platform::Make<BattleScene>(), *data);
//   battle->Start();
//   while (!battle->IsEnd) battle->Update(BattleDefine::FRAME_DELTA);
#pragma once

#include "battle/sim/records/battle_data.h"
#include "battle/sim/zr_battle.h"

namespace BattleSystem {

struct BattleAPI {
  // Takes a new scene. Damaged data and missing rows throw, and say what is wrong. A web battle has no view
  // stream and no text report; one for the editor also records whom skills choose.
  static Held<ZRBattle> Create(TolvekCore::ConfigManagerImpl& configManagerImpl, BattleScene& scene,
                               BattleData& data, bool isWeb = false, bool isEditor = false);
  // Calls RecordRoleData for every unit. Create does so for the battle's own consumers.
  static void IntroduceRoles(const ZRBattle& battle, IExtraFunction& consumer);
  // Null for a wall.
  static BattleChief* CreateChief(const BattleRoleConfig& config, ZRBattle& battle, std::int32_t battleIndex);
};

}  // namespace BattleSystem
