// What makes a chief's skills ready. Rage comes with time while a wave is fought, with every attack begun and
// every attack suffered; cooldowns start with the battle. Units own these and drive them.
#pragma once

#include "battle/sim/define.h"
#include "core/event.h"

namespace BattleSystem {

// Records a hero's or boss's rage; for others it does nothing.
void ReportRage(const BattleRole& role, double maxRage);

class RageSkillSystem : public BattleObject {
 public:
  explicit RageSkillSystem(BattleRole& r);
  void AddBehavior(BattleBehavior* behavior);
  void OnStart();  // listens from now on, for good
  void Update();

  // The system keeps what these two last read.
  void RefreshRageProperty();  // reads MaxRage and A_RA
  void RefreshRoleCalmStatus();

  // Up to the maximum, without a lower end; nothing changes while the owner is calm.
  void ChangeRage(BattleRole& role, double rage);
  void RageAddOnTimer(BattleRole& role, double rage) { ChangeRage(role, rage); }
  void RageAddOnBeHit(BattleRole& role, double beHitRage) { ChangeRage(role, beHitRage); }
  void RageAddOnAtckBeHit(BattleRole& role, double AtcRage) { ChangeRage(role, AtcRage); }
  void RageAddOnKillEnemy(BattleRole& role, double KillRage) { ChangeRage(role, KillRage); }

 private:
  void OnBeHit(TolvekCore::EventArgs args);
  void OnAttackCast(TolvekCore::EventArgs args);
  void OnBattleRoundStart(TolvekCore::EventArgs) { disableAutoRecovery = false; }
  void OnBattleRoundEnemyAllEnd(TolvekCore::EventArgs) { disableAutoRecovery = true; }
  void Grant(double rage);

  BattleRole& role;
  double maxRage = 0, ragePerFrameValue = 0;
  bool roleCalmStatus = false, disableAutoRecovery = true;
  List<BattleBehavior*> m_behaviorList;
};

class CDSkillSystem : public BattleObject {
 public:
  explicit CDSkillSystem(BattleRole& r) : role(r) {}
  void AddBehavior(BattleBehavior* behavior);
  void OnStart();  // when the battle starts, all its behaviours wait out their cooldown once

 private:
  void OnBattleStart(TolvekCore::EventArgs);

  BattleRole& role;
  List<BattleBehavior*> m_behaviorList;
};

}  // namespace BattleSystem
