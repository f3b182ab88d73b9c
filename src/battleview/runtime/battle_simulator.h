// The sources of a shown battle's frames. The battle manager binds and initialises a source and takes its
// live battle, if it has one; everything else is for the scripts to call.
#pragma once

#include "battle/sim/region.h"
#include "battleview/runtime/battle_env.h"

namespace BattleSystem {
class Battle;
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

  platform::Ref<BattleSystem::Battle> GetBattle() const;
  void SetBattle(BattleSystem::Battle* battle);
  virtual bool IsComplete() const { return false; }
  virtual bool IsDebug() const { return false; }

  virtual void Initialize();  // throws without a BattleManager
  virtual void ReStart() {}
  void Preload();  // asks the scripts to
  virtual void Release() {}
  virtual void SimulateOneFrame() = 0;
  virtual void SimulateToEnd() = 0;

 protected:
  friend void Describe(platform::Describer<IBattleSimulator>);
  static constexpr double kFrameSeconds = 0.0333333333333333;  // below 1/30: second 1 begins with frame 31
  void SetClock(int frame, double frameSeconds = kFrameSeconds) { CurrentTime = int(frame * frameSeconds); }

  platform::Ref<Views::Services::GlobalAssetsService> globalAssetsService;
  platform::Ref<Views::Services::PoolService> poolService;
};

// For a battle fought here. The battle manager advances the battle, so this only counts.
class LocalBattleSimulator : public IBattleSimulator {
 public:
  explicit LocalBattleSimulator(platform::Shared<BattleEnv> battleEnv);

  void ReStart() override;
  void SimulateOneFrame() override;
  void SimulateToEnd() override;  // stops the count for good, even after ReStart

 private:
  friend void Describe(platform::Describer<LocalBattleSimulator>);
  int frameIndex = -1;
  bool isEnd = false;
};

}  // namespace BattleNew
