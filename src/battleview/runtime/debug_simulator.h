// A frame source for developers: each step runs one logic frame of its Battle and hands that frame to the
// scripts as a live battle would, or null where the frame has left nothing. The first step only starts the
// battle.
#pragma once

#include "battle/sim/records/battle_data.h"
#include "battleview/runtime/battle_simulator.h"

namespace BattleNew {

class DebugBattleSimulator : public IBattleSimulator {
 public:
  using SkillInfo = BattleSystem::SkillInfo;

  int CurrentFrame = 0;  // steps since Initialize

  explicit DebugBattleSimulator(platform::Shared<BattleSystem::BattleData> data)
      : battleData(std::move(data)) {}

  bool IsComplete() const override;
  bool IsDebug() const override { return true; }
  void Initialize() override;
  void Release() override { isStart = false; }
  void SimulateOneFrame() override;
  void SimulateToEnd() override;  // hands over nothing

  void PreLoadFromFightData(const BattleSystem::FightRoleData& data);  // logs extra skills that have no row
  bool PreLoadSkillFromBattleEffectConfig(const SkillInfo& skillInfo);

  // No other table is checked, and the battle is the scripts' to make.
  void CreateBattle() {}
  bool PreLoadSkillFromArmySkillConfig(const SkillInfo*, int /*camp*/) { return false; }
  bool PreLoadSkillFromBattleBehavior(const SkillInfo*, int /*camp*/) { return false; }
  bool InGlobalConfig(std::int64_t /*sid*/, const SkillInfo*) { return false; }
  void PreLoadFromEffectConfig(const BattleSystem::BattleEffectConfig*) {}
  void PreLoadFromBattleBehaviorConfig(const BattleSystem::BattleBehaviorConfig*, int /*camp*/) {}
  void PreLoadEffectSkillConfig(const BattleSystem::BattleSkillConfig*) {}

 private:
  void HandOver(std::string_view frame);

  platform::Shared<BattleSystem::BattleData> battleData;
  bool isStart = false;
};

}  // namespace BattleNew
