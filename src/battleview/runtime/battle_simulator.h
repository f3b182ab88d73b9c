// Where a shown battle takes its frames from. The battle manager binds and initialises a source and takes its
// live battle, if it has one; everything else is for the scripts to call.
#pragma once

#include "battle/sim/region.h"
#include "battleview/runtime/battle_env.h"

namespace BattleSystem {
class Battle;
class ZRBattle;
struct ViewFrameData;
}  // namespace BattleSystem

namespace BattleNew {

class IBattleSimulator : public platform::SharedObject {
 public:
  int CurrentTime = 0;  // whole seconds
  platform::Shared<BattleEnv> Env;
  BattleSystem::Held<BattleSystem::Battle> Battle;
  platform::Ref<BattleNew::BattleManager> BattleManager;
  platform::Delegate<void(BattleSystem::ViewFrameData* frame)> InstructionsUpdated;  // only scripts raise it

  virtual bool IsComplete() const { return false; }
  virtual bool IsDebug() const { return false; }

  virtual void Initialize();  // throws without a BattleManager
  virtual void ReStart() {}
  void Preload();  // asks the scripts to
  virtual void Release() {}
  virtual void SimulateOneFrame() = 0;
  virtual void SimulateToEnd() = 0;

 protected:
  // The battle clock is a shade slow: second 1 begins with frame 31.
  void SetClock(int frame) { CurrentTime = int(frame * 0.0333333333333333); }

  platform::Ref<Views::Services::GlobalAssetsService> globalAssetsService;
  platform::Ref<Views::Services::PoolService> poolService;
};

// For a battle fought here. The battle manager advances the battle, so this only counts.
class LocalBattleSimulator : public IBattleSimulator {
 public:
  explicit LocalBattleSimulator(platform::Shared<BattleEnv> battleEnv);
  void SetBattle(BattleSystem::ZRBattle* battle);

  void ReStart() override;
  void SimulateOneFrame() override;
  void SimulateToEnd() override;  // it never counts again

 private:
  int frameIndex = -1;
  bool isEnd = false;
};

}  // namespace BattleNew
