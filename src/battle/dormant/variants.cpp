/*
 * Implements a timed drill, a duel between two strong heroes, a caster for stratagems and a table
 * of a unit's skills. The duel and the caster are polled: Check or Update decides what is
 * possible, then DoDuel or DoDuelBehabavior changes the battle's state, tells the scene and leaves
 * the rest to the battle's Trigger. Those callbacks hold a bare this, so both objects must outlive
 * the wait.
 */
#include "battle/dormant/variants.h"

#include "battle/sim/minds/behavior.h"
#include "battle/sim/skills/skill.h"
#include "battle/sim/units/role.h"

namespace BattleSystem {
namespace {

using P = ERoleProperty;

// Starts from the unit already chosen, if there is one. Only a strictly stronger unit replaces it,
// so of equals the first in the team wins.
void ChooseStronger(BattleRole*& chosen, const Roles& team) {
  for (BattleRole* unit : team) {
    if (!unit->RoleConfig || !unit->RoleConfig->IsCanDuel || !(unit->Get(P::Hp) > 0) || !unit->Enable())
      continue;
    if (!chosen || unit->Get(P::Strength) > chosen->Get(P::Strength)) chosen = unit;
  }
}

}  // namespace

// ---- DrellBattle ----

void DrellBattle::OnFrameChanged() {
  if (BattleLogicEventManager) BattleLogicEventManager->RecordBattleFrame();
}

void DrellBattle::OnBattleStart() {
  if (BattleLogicEventManager) BattleLogicEventManager->OpeningProcessStart();
}

void DrellBattle::OnBattleUpdate() {
  // The first 120 updates return here and the 121st ends the battle.
  if (++test < 121) return;
  End(BattleDefine::ENEMY_CAMP, true);
  if (BattleLogicEventManager) BattleLogicEventManager->BattleCompleted();
}

// ---- BattleDuel ----

bool BattleDuel::Check() {
  // Stores the current wave's index and compares the old one with it. A new wave restarts the
  // count and drops the chosen pair, but _isOnce stays set, so the battle has no second duel.
  if (std::exchange(_battleIndex, _battle->BattleIndex) != _battle->BattleIndex) {
    _currentFrame = 0;
    _leftRole = _rightRole = nullptr;
  }
  // The 450th call in a wave is the first that can return true. Later calls try again until both
  // sides have a fighter or DoDuel has run.
  if (++_currentFrame < _duelTime || _isOnce) return false;
  ChooseStronger(_leftRole, _myTeam);
  ChooseStronger(_rightRole, _enemyTeam);
  return _leftRole && _rightRole;
}

bool BattleDuel::GetDuelResult(const BattleRole& myTeamFlag, const BattleRole& enemyTeamFlag) {
  // A logistic curve over the difference in strength. Equal fighters give odds 1 and a chance of
  // 1/2; a lead of 200 gives odds 0.1 and a chance of 1/1.1, about 0.91.
  const double odds =
      TolvekCore::QNMath::Pow(10, (myTeamFlag.Get(P::Strength) - enemyTeamFlag.Get(P::Strength)) / -200);
  return _battle->Random.randomDouble() <= 1 / (odds + 1);
}

// Call it after Check has returned true, since it dereferences both fighters. The winner is
// settled before DuelStart, which already carries the result.
void BattleDuel::DoDuel() {
  _isOnce = true;
  _battle->State = EBattleState::Duel;
  _isWin = GetDuelResult(*_leftRole, *_rightRole);
  _battle->Scene->Raise(EBattleEvent::DuelStart, _battle, _leftRole, _rightRole, _isWin);
  _battle->Trigger.WaitForTrigger(1, [this] { Finish(); });
}

void BattleDuel::Finish() {
  // Copies, so the pair stays the same through the events below even if a handler leads to a reset
  // of the members. After a reset by Check, no DuelEnd is raised.
  BattleRole *left = _leftRole, *right = _rightRole;
  if (!left || !right) return;  // the wave is over
  BattleRole *winner = _isWin ? left : right, *loser = _isWin ? right : left;
  if (_duelSkill) _duelSkill->OnEvent(*winner, _battle->New<ProcessData>());
  winner->Raise(EActionEvent::DuelWin, winner);
  loser->Raise(EActionEvent::DuelLose, loser);
  _battle->Scene->Raise(EBattleEvent::DuelEnd);
  right->Raise(EActionEvent::Duel, right);
  left->Raise(EActionEvent::Duel, left);
}

// ---- SpecialSkillStratagemsCaster ----

void SpecialSkillStratagemsCaster::Update() {
  for (Info& info : _infos) {
    // Worked out afresh on each update: the battle must be in its Attack state, the stratagem
    // unused and off cooldown, no earlier cast still running, and someone in the team alive.
    info.IsCanCast = Enable && _battle->State == EBattleState::Attack && info.CastCount < 1 && _isCanCaster &&
                     !(Caster->CdManager.GetCd(info.Behaviorid) > 0) && !CheckDeath();
  }
  if (Caster && Caster->AutoFight()) AutoCaster();
}

bool SpecialSkillStratagemsCaster::CheckDeath() const {
  return std::ranges::none_of(_team, [](const BattleRole* unit) { return unit->Get(P::Hp) > 0; });
}

void SpecialSkillStratagemsCaster::AutoCaster() {
  // Tries from the last to the first and stops at the first success, so one call casts at most
  // one.
  for (int i = int(_infos.size()) - 1; i >= 0 && !CastSpecialSkillStratagems(i); --i) {
  }
}

bool SpecialSkillStratagemsCaster::CastSpecialSkillStratagems(std::int32_t index) {
  // A negative index becomes a huge unsigned number and fails the range test as well.
  if (std::size_t(index) >= _infos.size() || !_infos[std::size_t(index)].IsCanCast) return false;
  DoDuelBehabavior(index);
  return true;
}

// Doesn't look at IsCanCast itself; CastSpecialSkillStratagems does that first. An index out of
// range throws.
void SpecialSkillStratagemsCaster::DoDuelBehabavior(std::int32_t index) {
  Info& info = _infos.at(std::size_t(index));
  BattleBehavior* behavior = info.Behavior;
  ++info.CastCount;
  info.IsCanCast = false;
  _battle->State = EBattleState::Strategy;
  _battle->Scene->Raise(EBattleEvent::ThirtySixSkillCast, index, Caster->Camp);
  _isCanCaster = false;
  // Holds back further casts for the behavior's duration. The behavior itself starts separately,
  // when the trigger below fires.
  _battle->Trigger.WaitForTime(behavior->Duration, [this] { _isCanCaster = true; });
  _battle->Trigger.WaitForTrigger(1, [this, behavior] { Caster->DoBehavior(behavior); });
}

// ---- SkillManager ----

SkillManager::SkillManager(BattleRole& role)
    : role(&role), battle(role.Battle), configManagerImpl(role.Battle->ConfigManagerImpl.Get()) {}

// Fills both dictionaries under the same id, and RemoveSkill must clear both. The behavior is kept
// as a bare pointer, so it must outlive its entry.
void SkillManager::AddSkill(std::int64_t id, BattleBehavior& battleBehavior,
                            platform::Shared<FSM::ICondition> condition, bool /*superSkill*/) {
  BehaviorDic.Set(id, &battleBehavior);
  conditionDic.Set(id, std::move(condition));
  role->CdManager.SetCd(id, battleBehavior.Cd);
}

void SkillManager::RemoveSkill(std::int64_t id) {
  BehaviorDic.Remove(id);
  conditionDic.Remove(id);
}

// Null means either an unknown id or a skill that was added without a condition.
FSM::ICondition* SkillManager::GetCondition(std::int64_t id) const {
  const auto* condition = conditionDic.TryGetValue(id);
  return condition ? condition->Get() : nullptr;
}

BattleBehavior* SkillManager::GetBehavior(std::int64_t id) const {
  const auto* behavior = BehaviorDic.TryGetValue(id);
  return behavior ? *behavior : nullptr;
}

DESCRIBE(DrellBattle, Battle) {}

}  // namespace BattleSystem
