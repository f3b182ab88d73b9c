#include "battleview/runtime/battle_simulator.h"

#include "base/methods.h"
#include "battle/data/view_records.h"
#include "battle/sim/zr_battle.h"
#include "battleview/runtime/battle_manager.h"
#include "battleview/runtime/scene_manager.h"
#include "battleview/runtime/script_events.h"

namespace BattleNew {

void IBattleSimulator::Initialize() {
  poolService = BattleManager->SceneManager->PoolService;
  globalAssetsService = BattleManager->SceneManager->GlobalAssetsService;
}

void IBattleSimulator::Preload() {
  if (BattleAmbrelCallLua::OnPreLoad) BattleAmbrelCallLua::OnPreLoad();
}

platform::Ref<BattleSystem::Battle> IBattleSimulator::GetBattle() const { return Battle.Get(); }
void IBattleSimulator::SetBattle(BattleSystem::Battle* battle) { Battle = battle; }

LocalBattleSimulator::LocalBattleSimulator(platform::Shared<BattleEnv> battleEnv) {
  Env = std::move(battleEnv);
}

void LocalBattleSimulator::ReStart() { frameIndex = -1; }

void LocalBattleSimulator::SimulateOneFrame() {
  if (!isEnd) SetClock(++frameIndex);
}

void LocalBattleSimulator::SimulateToEnd() {
  isEnd = true;
  SetClock(frameIndex);
}

DESCRIBE(IBattleSimulator, platform::SharedObject) {
  LOCALS(CurrentTime, Env, BattleManager, InstructionsUpdated);
  READ_ONLY(CurrentTime);
  HIDDEN(Battle, globalAssetsService, poolService);
  PROPERTY(Battle, GetBattle, SetBattle);
  PROPERTY(IsComplete, IsComplete);
  PROPERTY(IsDebug, IsDebug);
  METHODS(SetBattle, Initialize, ReStart, Preload, Release, SimulateOneFrame, SimulateToEnd);
}

DESCRIBE(LocalBattleSimulator, IBattleSimulator) { CONSTRUCTORS((platform::Shared<BattleEnv>)); }

}  // namespace BattleNew
