// The game's rules. One attacking side fights waves of defenders, one at a time: it marches, clears a wave,
// walks to the ready points of the next. It wins with the last wave, and loses with its last chief or when
// the time is up; against a boss it is the winner in any case. Also here: who has died, was revived or
// summoned.
#pragma once

#include <span>

#include "battle/sim/battle.h"
#include "battle/sim/frame_trigger.h"
#include "battle/sim/skills/row_queries.h"

namespace BattleSystem {

class BattleAllRecorder;
class BattleCooperationSkillCaster;
class BattleSynchronousTool;
class EditorBattleRecorder;
class EffectSkill;
class MapManager;
class StoryBattleManager;

class ZRBattle : public Battle {
 public:
  using DelayFrameEventTrigger = BattleSystem::DelayFrameEventTrigger;
  using Points = std::vector<QNVector2d>;
  using Casters = List<BattleCooperationSkillCaster*>;

  static constexpr std::int32_t B0SS_ATTACK_MAX_RANGE_ADDITION_NEAR = 2,
                                B0SS_ATTACK_MAX_RANGE_ADDITION_FAR = 10;

  // The sides, in adding order; defenders by wave.
  Roles Attackers;
  List<BattleChief*> ChiefAttackers;
  List<BattleHero*> HeroAttackers;
  List<BattlePet*> PetAttackers;
  BattleBoss* BossAttacker = nullptr;
  List<Roles> Defensers;
  List<List<BattleChief*>> ChiefDefensers;
  List<List<BattleHero*>> HeroDefensers;
  List<List<BattlePet*>> PetDefensers;
  BattleBoss* BossDefenser = nullptr;  // the last one added
  Casters AtkCooperationSkillCaster;
  List<Casters> DefCooperationSkillCaster;

  Roles DeathHeros;  // of this wave, from half a second after their death
  FastIterationDictionary<BattleRole*, Roles> ResurrectHeros;  // by who revived them
  List<BattleSummonHero*> SummonHeros;
  FastIterationDictionary<BattleRole*, List<BattleSummonHero*>> SummonHeroDic;  // by who summoned them

  // By wave: the centres of both sides, and the attackers' ready point for each position.
  const Points AtkBattlefields, DefBattlefields;
  const std::vector<Points> AtkReadyPoints;
  MapManager* Map = nullptr;

  EBattleType BattleType = EBattleType::None;
  std::int32_t BattleTimeLimit = 180;  // seconds
  bool isDebug = false;  // no time limit
  bool powerComparer = false;  // the attackers were made first
  bool IsRecordSettlement = false;  // set before the start, it fills summaryList
  bool IsCanManual = false, AutoFight = false, CooperationIsAuto = false;

  EBattleState State = EBattleState::OpenStart;
  std::int32_t BattleIndex = 0;  // the current wave
  std::int32_t VictorCamp = -1;  // until the end
  std::int32_t heroLastIndex = 0;  // the last wave with a hero or boss
  bool isFightingState = false;  // from the first attack on a wave until it is dead
  bool isGetCloseFight = false, m_isRoundOwnBoss = false;
  bool IsMyPetSkill = false, IsEnemyPetSkill = false;  // that side's pet is casting

  RowQueries Queries;
  DelayFrameEventTrigger Trigger;
  BattleSystem::BattleLogicEventManager BattleLogicEventManager;
  StoryBattleManager* StoryManager = nullptr;
  BattleAllRecorder* BattleRecorder = nullptr;
  BattleSystem::EditorBattleRecorder* EditorBattleRecorder = nullptr;  // in battles for the editor
  BattleSynchronousTool* BattleRecordListener = nullptr;

  // One wave for each of `defTargets`.
  ZRBattle(TolvekCore::ConfigManagerImpl& configManagerImpl, BattleScene& scene, Points atkTargets,
           Points defTargets, std::vector<Points> atkReadyPoints);

  void AddAttack(BattleRole& role);
  void AddDefenser(std::int32_t battleIndex, BattleRole& role);
  void AddEditorBattleRecorder();
  void CreateMap(std::int32_t row, std::int32_t col, QNVector2d cellSize, QNVector2d originalPos,
                 const Array<Array<std::int32_t>>& obstacleData);
  void AddLogicData(const LogicEvent& data) { logicEventList.push_back(data); }
  bool IsAuto() const { return AutoFight; }
  bool isCanManual() const { return IsCanManual; }

  // Dead, and with no passive left to act on its death.
  static bool CheckTrueDeath(const BattleRole& role);

  void OnBattleRoleDead(BattleRole& role);  // its summoned heroes die with it
  void AddDeathHero(BattleRole& role);  // ignores all but heroes
  void RemoveDeathRole(BattleRole& role);
  // Of the properties only Hp counts: its value is the share that the target comes back with.
  void ReBirthRole(EffectSkill& effect, BattleRole& caster, BattleRole& target,
                   std::span<const ERoleProperty> Properties, std::span<const double> PropertyValues);
  void AddReBirthRole(BattleRole& caster, BattleRole& role);
  void RemoveReBirthRole(BattleRole& role);
  void AddSummonHero(BattleSummonHero& role) { SummonHeros.push_back(&role); }
  void AddSummonHero(BattleChief& caster, BattleSummonHero& role);
  void RemoveSummonHero(BattleSummonHero& role);

  // Empty: these rules neither summon nor rank.
  void SummonHero(BattleSkill&, BattleChief&, BattleSummonHero&, std::span<const ERoleProperty>,
                  std::span<const double>, float /*delay*/) {}
  void SetFightPriority() {}
  void DoSetFightPriority(BattleRole&) {}
  void OnRoleDamage(EventArgs) {}
  void OnRoleCule(EventArgs) {}

 protected:
  void ActiveRolePassiveEffect() override;
  void OnFrameChanged() override;
  void OnBattleRoundStart() override;
  void OnBattleStart() override;
  void OnBattleUpdate() override;
  void OnBattleEnd() override;

 private:
  void Enter(BattleRole& role, std::int32_t camp);
  template <class Action>
  void WhenRowStarts(BattleRole& role, Action start);
  void MarchAttackers();
  void WakeDefenders();
  void CooperationCasterUpdate();
  void EndByTime();
  bool CheckBattleEnd();
  void CheckPetDeath();
  void SetAttackerReadyDestination();
  void RefreshFightStates();
  void Decide(std::int32_t victorCamp, bool isTimeOver);

  bool m_waitForRest = false;  // the attackers walk to the next wave
  bool m_currentEnemyAllDie = false;
};

}  // namespace BattleSystem
