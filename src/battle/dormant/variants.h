// Further ways to fight: a drill, a duel of heroes, stratagems, a unit's table of skills.
// Create them by the battle's New, and fill in their public members.
#pragma once

#include <span>

#include "battle/dormant/fsm.h"
#include "battle/sim/records/battle_data.h"
#include "battle/sim/zr_battle.h"

namespace BattleSystem {

// Nothing happens in it, and the time is up in its 121st frame. Made by the New of its scene's region.
class DrellBattle : public Battle {
 public:
  BattleSystem::BattleLogicEventManager* BattleLogicEventManager = nullptr;
  const platform::Shared<BattleSystem::BattleData> BattleData;
  Roles Attackers;
  List<Roles> Defensers;

  DrellBattle(TolvekCore::ConfigManagerImpl& configManagerImpl, BattleScene& scene,
              BattleSystem::BattleData& data, std::int32_t /*extraType*/)
      : Battle(configManagerImpl, scene), BattleData(&data) {}
  void AddLogicData(const LogicEvent& data) { logicEventList.push_back(data); }

 private:
  void OnFrameChanged() override;
  void OnBattleRoundStart() override {}
  void OnBattleStart() override;
  void OnBattleUpdate() override;
  void OnBattleEnd() override {}

  std::int32_t test = 0;
};

// Once in a battle, when a wave has lasted long enough, the strongest of each side meet. The scene raises
// DuelStart (battle, left, right, whether left wins), and DuelEnd when the winner has fired the duel's skill.
class BattleDuel {
 public:
  ZRBattle* _battle = nullptr;
  BattleSkill* _duelSkill = nullptr;
  Roles _myTeam, _enemyTeam;
  BattleRole *_leftRole = nullptr, *_rightRole = nullptr;

  explicit BattleDuel(ZRBattle& /*battle*/) {}
  bool Check();  // call it once a frame; true when a duel is due
  bool GetDuelResult(const BattleRole& myTeamFlag, const BattleRole& enemyTeamFlag);  // draws a random number
  void DoDuel();

 private:
  static constexpr std::int32_t _duelTime = 450;  // frames
  void Finish();

  std::int32_t _battleIndex = 0, _currentFrame = 0;
  bool _isOnce = false, _isWin = false;
};

struct SpecialSkillStratagemsInfo {
  std::int32_t Behaviorid, Id, Level = 1;
  BattleBehavior* Behavior;
  std::int32_t CastCount = 0;
  bool IsCanCast = false;

  SpecialSkillStratagemsInfo(BattleBehavior& behavior, const SpecialSkillData& data)
      : Behaviorid(data.BehaviorId), Id(data.Id), Behavior(&behavior) {}
};

// Casts each of a side's stratagems once, one at a time. The scene raises ThirtySixSkillCast (index, camp).
class SpecialSkillStratagemsCaster {
 public:
  using Info = SpecialSkillStratagemsInfo;

  ZRBattle* _battle = nullptr;
  List<Info> _infos;
  Roles _team;
  BattleRole* Caster = nullptr;
  bool Enable = true;

  std::vector<Info> Infos() const { return {_infos.begin(), _infos.end()}; }
  void AddStrategems(std::span<const Info> /*infos*/) {}
  void Update();
  bool CheckDeath() const;  // whether the whole team is dead
  void AutoCaster();  // casts the last that can be cast
  bool CastSpecialSkillStratagems(std::int32_t index);
  void DoDuelBehabavior(std::int32_t index);

 private:
  bool _isCanCaster = true;
};

class SkillManager {
 public:
  BattleRole* const role;
  ZRBattle* const battle;
  TolvekCore::ConfigManagerImpl* const configManagerImpl;
  platform::Delegate<void(BattleBehavior& behavior)> OnPlaySkill;

  explicit SkillManager(BattleRole& role);
  // Also starts the skill's cooldown.
  void AddSkill(std::int64_t id, BattleBehavior& battleBehavior, platform::Shared<FSM::ICondition> condition,
                bool superSkill);
  void RemoveSkill(std::int64_t id);
  FSM::ICondition* GetCondition(std::int64_t id) const;  // both null for an unknown id
  BattleBehavior* GetBehavior(std::int64_t id) const;

 private:
  FastIterationDictionary<std::int64_t, BattleBehavior*> BehaviorDic;
  FastIterationDictionary<std::int64_t, platform::Shared<FSM::ICondition>> conditionDic;
};

}  // namespace BattleSystem
