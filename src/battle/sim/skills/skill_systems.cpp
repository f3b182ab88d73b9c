/*
 * Adds rage to a unit for time passed, hits taken and attacks cast, and sets cooldowns at the
 * battle's start. OnStart connects the handlers; the gain over time in Update stays off until
 * BattleRoundStart and stops again at BattleRoundEnemyAllEnd. Every gain ends in ChangeRage, which
 * applies the calm check and the cap and then reports. The maximum, the gain per frame and the
 * calm status are cached, so the Refresh methods must run after the values behind them change.
 */
#include "battle/sim/skills/skill_systems.h"

#include <algorithm>

#include "battle/sim/minds/behavior.h"
#include "battle/sim/units/aggro.h"
#include "battle/sim/units/chiefs.h"
#include "battle/sim/zr_battle.h"

namespace BattleSystem {
namespace {

// Null and repeated behaviours are ignored, and the list keeps the order of first addition.
void AddOnce(List<BattleBehavior*>& list, BattleBehavior* behavior) {
  if (behavior && std::ranges::find(list, behavior) == list.end()) list.push_back(behavior);
}

// Null counts as no troop, so a missing target can be passed in.
bool IsTroop(BattleRole* unit) { return unit && unit->Is<BattleHero>() && unit->As<BattleHero>()->IsTroop(); }

}  // namespace

void ReportRage(const BattleRole& role, double maxRage) {
  BattleLogicEventManager& records = role.Battle->BattleLogicEventManager;
  const auto rage = float(role.Get(ERoleProperty::Rage));
  if (role.Is<BattleHero>()) records.HeroRageChange(role.UUID, rage, float(maxRage));
  if (role.Is<BattleBoss>()) records.BossInfoChange(0, rage, float(maxRage));
}

// Reads the unit's properties and its Battle at once, so both must be ready before the system is
// built.
RageSkillSystem::RageSkillSystem(BattleRole& r) : role(r) { RefreshRageProperty(); }

void RageSkillSystem::AddBehavior(BattleBehavior* behavior) { AddOnce(m_behaviorList, behavior); }

void RageSkillSystem::OnStart() {
  role.AddEvent(EActionEvent::BeHit, {this, &RageSkillSystem::OnBeHit});
  role.AddEvent(EBattleRoleEvent::RoleAttackCast, {this, &RageSkillSystem::OnAttackCast});
  BattleScene& scene = *role.Battle->Scene;
  scene.AddEvent(EBattleEvent::BattleRoundStart, {this, &RageSkillSystem::OnBattleRoundStart});
  scene.AddEvent(EBattleEvent::BattleRoundEnemyAllEnd, {this, &RageSkillSystem::OnBattleRoundEnemyAllEnd});
}

void RageSkillSystem::Update() {
  // ChangeRage reports at every call, so the test against maxRage also stops a full unit from
  // adding a record each frame.
  if (!disableAutoRecovery && role.Get(ERoleProperty::Rage) < maxRage) ChangeRage(role, ragePerFrameValue);
}

void RageSkillSystem::RefreshRageProperty() {
  maxRage = role.Get(ERoleProperty::MaxRage);
  // With C4 at 2 and A_RA at 1.5 the rate is 3, and each frame gets 3 times FRAME_DELTA.
  ragePerFrameValue =
      role.Battle->BattleConstConfig->C4 * role.Get(ERoleProperty::A_RA) * BattleDefine::FRAME_DELTA;
}

void RageSkillSystem::RefreshRoleCalmStatus() { roleCalmStatus = role.StatusCheck(ERoleStatus::Calm); }

void RageSkillSystem::ChangeRage(BattleRole& role, double rage) {
  if (roleCalmStatus) return;
  // With a maximum of 100, adding 10 to 95 stores 100. The parameter hides the member role: the
  // rage goes to the unit passed in, but the calm status and the maximum are the owner's.
  role.Data->Set(ERoleProperty::Rage, TolvekCore::Smaller(role.Get(ERoleProperty::Rage) + rage, maxRage));
  ReportRage(role, maxRage);
}

void RageSkillSystem::OnBeHit(EventArgs args) {
  const BattleConstConfig& constants = *role.Battle->BattleConstConfig;
  const double rage = constants.C3 * role.Get(ERoleProperty::S_RA);
  // With C3 at 2 and S_RA at 5 the gain is 10; if args[1] is a troop, it is multiplied by C9.
  Grant(IsTroop(ObjectAs<BattleRole>(args[1])) ? rage * constants.C9 : rage);
}

void RageSkillSystem::OnAttackCast(EventArgs) {
  const BattleConstConfig& constants = *role.Battle->BattleConstConfig;
  const double rage = constants.C2 * role.Get(ERoleProperty::RA);
  Grant(role.Aggro && IsTroop(role.Aggro->Target()) ? rage * constants.C8 : rage);
}

// The owner is both receiver and source of the rage.
void RageSkillSystem::Grant(double rage) {
  ChangeRage(role, rage);
  // The event carries the amount asked for, not what fitted under the maximum, and is raised even
  // if calm kept the rage as it was.
  role.Raise(EBattleRoleEvent::AddRage, &role, rage, &role);
}

void CDSkillSystem::AddBehavior(BattleBehavior* behavior) { AddOnce(m_behaviorList, behavior); }

void CDSkillSystem::OnStart() {
  role.Battle->Scene->AddEvent(EBattleEvent::BattleStart, {this, &CDSkillSystem::OnBattleStart}, true);
}

void CDSkillSystem::OnBattleStart(EventArgs) {
  // Covers the behaviours added before this moment; a Cd of 0 leaves nothing to wait for.
  for (const BattleBehavior* behavior : m_behaviorList)
    if (behavior->Cd != 0) role.CdManager.SetCd(behavior->ID, behavior->Cd);
}

}  // namespace BattleSystem
