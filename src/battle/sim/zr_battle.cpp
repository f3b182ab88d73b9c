// Sides, waves and the end. Deaths, revivals and summons lie in deaths.cpp.
#include "battle/sim/zr_battle.h"

#include <algorithm>

#include "base/methods.h"
#include "battle/sim/grid/map_manager.h"
#include "battle/sim/minds/ai.h"
#include "battle/sim/minds/behaviors.h"
#include "battle/sim/records/recorder.h"
#include "battle/sim/records/synchronous_tool.h"
#include "battle/sim/skills/battle_utils.h"
#include "battle/sim/story.h"
#include "battle/sim/units/chiefs.h"
#include "battle/sim/units/cooperation.h"
#include "core/log.h"

namespace BattleSystem {
namespace {

constexpr std::int32_t kAttackers = BattleDefine::MY_CAMP, kDefenders = BattleDefine::ENEMY_CAMP;

template <class T>
void AppendIfItIs(List<T*>& list, BattleRole& role) {
  if (T* unit = role.As<T>()) list.push_back(unit);
}

template <class Units>
bool AllDead(const Units& units) {
  return std::ranges::all_of(units, [](const BattleRole* unit) { return ZRBattle::CheckTrueDeath(*unit); });
}

// Kills one pet a frame once all heroes are dead.
void LosePet(const List<BattleHero*>& heroes, const List<BattlePet*>& pets) {
  if (pets.empty() || !AllDead(heroes)) return;
  const auto pet =
      std::ranges::find_if_not(pets, [](BattlePet* pet) { return ZRBattle::CheckTrueDeath(*pet); });
  if (pet != pets.end()) (*pet)->Data->Set(ERoleProperty::Hp, 0);
}

bool IsDeadOrThere(BattleHero* hero) {
  return ZRBattle::CheckTrueDeath(*hero) || !hero->AI || hero->AI->IsDestinationArrival();
}

}  // namespace

ZRBattle::ZRBattle(TolvekCore::ConfigManagerImpl& configManagerImpl, BattleScene& scene, Points atkTargets,
                   Points defTargets, std::vector<Points> atkReadyPoints)
    : Battle(configManagerImpl, scene),
      Defensers(defTargets.size()),
      ChiefDefensers(defTargets.size()),
      HeroDefensers(defTargets.size()),
      PetDefensers(defTargets.size()),
      AtkBattlefields(std::move(atkTargets)),
      DefBattlefields(std::move(defTargets)),
      AtkReadyPoints(std::move(atkReadyPoints)),
      Trigger(scene.region),
      BattleLogicEventManager(this) {
  if (DefBattlefields.empty() || AtkBattlefields.size() < DefBattlefields.size())
    throw std::invalid_argument("a battle needs a wave, and both sides a target in each");
  StoryManager = New<StoryBattleManager>(*this);
  BattleRecorder = New<BattleAllRecorder>(*this);
}

void ZRBattle::AddEditorBattleRecorder() { EditorBattleRecorder = New<BattleSystem::EditorBattleRecorder>(); }

void ZRBattle::CreateMap(std::int32_t row, std::int32_t col, QNVector2d cellSize, QNVector2d originalPos,
                         const Array<Array<std::int32_t>>& obstacleData) {
  Map = New<MapManager>(row, col, cellSize, originalPos, obstacleData);
}

// ---- the sides ----

void ZRBattle::Enter(BattleRole& role, std::int32_t camp) {
  role.Camp = camp;
  Scene->AddObject(role);
  role.Direction = BattleUtils::GetAdvanceDirection(role);
  if (role.Is<BattleChief>()) Scene->AllChiefs.push_back(&role);
  BattleRecorder->AddRoleRecorder(role);
  if (EditorBattleRecorder) EditorBattleRecorder->AddRoleRecorder(role);
}

void ZRBattle::AddAttack(BattleRole& role) {
  Enter(role, kAttackers);
  Attackers.push_back(&role);
  AppendIfItIs(ChiefAttackers, role);
  AppendIfItIs(HeroAttackers, role);
  AppendIfItIs(PetAttackers, role);
  if (auto* boss = role.As<BattleBoss>()) BossAttacker = boss;
}

void ZRBattle::AddDefenser(std::int32_t battleIndex, BattleRole& role) {
  Roles& wave = Defensers.at(battleIndex);
  role.Data->battleIndex = battleIndex;
  Enter(role, kDefenders);
  wave.push_back(&role);
  AppendIfItIs(ChiefDefensers[battleIndex], role);
  AppendIfItIs(HeroDefensers[battleIndex], role);
  AppendIfItIs(PetDefensers[battleIndex], role);
  if (auto* boss = role.As<BattleBoss>()) BossDefenser = boss;
}

bool ZRBattle::CheckTrueDeath(const BattleRole& role) {
  return role.CheckDeath() && !role.StatusCheck(ERoleStatus::PassiveSelfDeadEffect);
}

// ---- the start, and that of a wave ----

// One update before the first frame starts everybody's passives, those of later waves too.
void ZRBattle::ActiveRolePassiveEffect() {
  Scene->Update();
  Scene->Raise(EBattleEvent::BattleDelayStart);
  for (int wave = 0; wave < std::ssize(Defensers); ++wave) {
    if (wave == BattleIndex) continue;
    for (BattleRole* role : Defensers[wave]) role->SetEnable(false);
  }
}

void ZRBattle::OnBattleStart() {
  BattleLogicEventManager.OpeningProcessStart();
  State = EBattleState::OpenStart;
  heroLastIndex = int(Defensers.size()) - 1;
  const auto leads = [](BattleChief* chief) { return chief->Is<BattleHero>() || chief->Is<BattleBoss>(); };
  for (int wave = 0; wave < std::ssize(ChiefDefensers); ++wave)
    if (std::ranges::any_of(ChiefDefensers[wave], leads)) heroLastIndex = wave;
}

void ZRBattle::OnBattleRoundStart() {
  m_waitForRest = m_currentEnemyAllDie = false;
  IsEnemyPetSkill = IsMyPetSkill = isGetCloseFight = isFightingState = false;
  DeathHeros.clear();
  for (BattleRole* role : Attackers) role->isRoundFirstFight = false;
  for (BattleRole* role : Defensers[BattleIndex]) role->isRoundFirstFight = false;
  MarchAttackers();
  WakeDefenders();
  m_isRoundOwnBoss |= std::ranges::any_of(ChiefDefensers[BattleIndex], &BattleRole::Is<BattleBoss>);

  BattleLogicEventManager.RoundStart(BattleIndex);
  Scene->Raise(EBattleEvent::BattleRoundStart, BattleIndex);
  if (IsRecordSettlement) {
    summaryList.push_back("回合 " + std::to_string(BattleIndex) + " 开始：\r\n" +
                          BattleRecordListener->AddSummary());
  }
}

// The rows of a formation start one after the other. The delay is a float, which decides its frames: 0.7
// gives 20. One of less than a frame never comes, and the unit stays without AI; replays rely on both.
template <class Action>
void ZRBattle::WhenRowStarts(BattleRole& role, Action start) {
  role.SetAIEnable(false);
  const float delay = BattleConstConfig->C10 * float(role.Data->RowNumber);
  delay > 0 ? Trigger.WaitForTime(delay, start) : start();
}

void ZRBattle::MarchAttackers() {
  const QNVector2d way = DefBattlefields[BattleIndex] - AtkBattlefields[BattleIndex];
  for (BattleRole* role : Attackers) {
    WhenRowStarts(*role, [role, way] {
      role->SetAIEnable(true);
      if (role->AI) role->AI->SetDestination(role->Position + way);
    });
  }
}

void ZRBattle::WakeDefenders() {
  for (std::size_t i = 0; i < Defensers[BattleIndex].size(); ++i) {
    BattleRole& role = *Defensers[BattleIndex][i];
    role.SetEnable(true);
    WhenRowStarts(role, [this, i] {
      const Roles& wave = Defensers[BattleIndex];  // BattleIndex may have moved on
      if (i < wave.size()) wave[i]->SetAIEnable(true);
    });
  }
  if (BattleIndex == 0) return;
  for (BattleRole* role : Defensers[BattleIndex - 1]) role->SetEnable(false);
}

// ---- every frame ----

void ZRBattle::OnFrameChanged() { BattleLogicEventManager.RecordBattleFrame(); }

void ZRBattle::OnBattleUpdate() {
  Trigger.Update();
  CooperationCasterUpdate();
  if (BattleTimeLimit / BattleDefine::FRAME_DELTA < Frame && !isDebug) return EndByTime();
  if (CheckBattleEnd()) return;
  RefreshFightStates();
  if (IsRecordSettlement) BattleRecordListener->ExtandAddSummany();
}

void ZRBattle::CooperationCasterUpdate() {
  for (BattleCooperationSkillCaster* caster : AtkCooperationSkillCaster) caster->Update();
  for (const Casters& wave : DefCooperationSkillCaster)
    for (BattleCooperationSkillCaster* caster : wave) caster->Update();
}

void ZRBattle::RefreshFightStates() {
  bool allMove = true, noSkill = true;
  for (std::size_t i = 0; i < ChiefAttackers.size(); ++i) {  // a listener may remove pets from the list
    if (CheckTrueDeath(*ChiefAttackers[i])) continue;
    const Behavior& behavior = *ChiefAttackers[i]->CurrentBehavior;
    allMove &= behavior.Is<MoveBehavior>();
    noSkill &= !behavior.Is<SkillBehavior>();
    if (!isFightingState && !m_currentEnemyAllDie && behavior.Is<AttackBehavior>()) {
      Scene->Raise(EBattleEvent::BattleFight);
      isFightingState = true;
    }
  }
  if (m_currentEnemyAllDie) isFightingState = false;
  if (isFightingState && noSkill) State = EBattleState::Attack;
  if (!isFightingState && allMove) State = EBattleState::March;
}

// ---- the end ----

// The defenders are checked first: attackers who fall in the same frame as the last wave have won.
bool ZRBattle::CheckBattleEnd() {
  if (m_waitForRest && std::ranges::all_of(HeroAttackers, IsDeadOrThere)) {
    ++BattleIndex;
    OnBattleRoundStart();
  }
  CheckPetDeath();
  if (AllDead(ChiefDefensers[BattleIndex])) {
    for (const List<BattleSummonHero*>& summons : SummonHeroDic.Values())
      for (BattleSummonHero* summon : summons) summon->Data->Set(ERoleProperty::Hp, 0);
    if (BattleIndex + 1 >= std::ssize(Defensers)) {
      Decide(kAttackers, false);
      return true;
    }
    if (!std::exchange(m_waitForRest, true)) SetAttackerReadyDestination();
    if (!m_currentEnemyAllDie && !IsEnd) {
      m_currentEnemyAllDie = true;
      Scene->Raise(EBattleEvent::BattleRoundEnemyAllEnd, BattleIndex);
    }
  }
  if (!AllDead(ChiefAttackers)) return false;
  Decide(BattleType == EBattleType::Boss ? kAttackers : kDefenders, false);
  return true;
}

void ZRBattle::CheckPetDeath() {
  LosePet(HeroAttackers, PetAttackers);
  LosePet(HeroDefensers[BattleIndex], PetDefensers[BattleIndex]);
}

void ZRBattle::SetAttackerReadyDestination() {
  std::span<const QNVector2d> points;
  if (BattleIndex + 1 < std::ssize(AtkReadyPoints)) points = AtkReadyPoints[BattleIndex + 1];
  for (BattleRole* role : Attackers) {
    const auto place = std::size_t(role->Data->PositionIndex);
    if (role->AI) role->AI->SetDestination(place < points.size() ? points[place] : role->Position);
  }
}

void ZRBattle::EndByTime() {
  if (BattleType == EBattleType::Boss) {
    Decide(kAttackers, true);
  } else {
    TolvekCore::Log::Warning(
        "////////////////////////////////战斗超时判负！/////////////////////////////////////");
    Decide(kDefenders, true);
  }
  BattleLogicEventManager.BattleCompleted();
}

void ZRBattle::Decide(std::int32_t victorCamp, bool isTimeOver) {
  VictorCamp = victorCamp;
  End(victorCamp, isTimeOver);
}

void ZRBattle::OnBattleEnd() {
  State = EBattleState::End;
  BattleRecorder->winner = VictorCamp;
  BattleRecorder->frames = Frame;
  BattleRecorder->maxFrames = std::int32_t(std::int64_t(BattleTimeLimit) * BattleDefine::FPS);
  if (!IsRecordSettlement) return;
  const std::vector<std::string>& lines = BattleRecordListener->Summary();
  summaryList.insert(summaryList.end(), lines.begin(), lines.end());
}

DESCRIBE(ZRBattle, Battle) {
  LOCALS(BattleTimeLimit, isDebug, IsRecordSettlement, Attackers, ChiefAttackers, HeroAttackers, PetAttackers,
         BossAttacker, Defensers, ChiefDefensers, HeroDefensers, PetDefensers, BossDefenser, DeathHeros,
         SummonHeros, BattleType, IsCanManual, AutoFight, CooperationIsAuto, State, BattleIndex, VictorCamp,
         isFightingState, StoryManager, BattleRecorder, EditorBattleRecorder);
  READ_ONLY(Attackers, ChiefAttackers, HeroAttackers, PetAttackers, BossAttacker, Defensers, ChiefDefensers,
            HeroDefensers, PetDefensers, BossDefenser, DeathHeros, SummonHeros, BattleType, IsCanManual,
            AutoFight, CooperationIsAuto, State, BattleIndex, VictorCamp, isFightingState, StoryManager,
            BattleRecorder, EditorBattleRecorder);
  PROPERTY(IsAuto, IsAuto);
  PROPERTY(isCanManual, isCanManual);
  METHODS(CheckTrueDeath);
}

}  // namespace BattleSystem
