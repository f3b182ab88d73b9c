#include "battle/sim/minds/ai_kinds.h"

#include "battle/sim/minds/behavior.h"
#include "battle/sim/units/chiefs.h"
#include "battle/sim/zr_battle.h"

namespace BattleSystem {
namespace {

AttackRotation* RotationOf(BattleRole& role) {
  BattleChief* chief = role.As<BattleChief>();
  return chief ? chief->Rotation() : nullptr;
}

}  // namespace

void ChiefAI::SetAttackRange(double min, double max) {
  BattleAI::SetAttackRange(min, max);
  FSuperSkillChecker->SetAttackRange(min, max);
}

void ChiefAI::InitCheckers(BattleRole& role) {
  BattleAI::InitCheckers(role);
  FSuperSkillChecker =
      role.Battle->New<AttackRangeChecker>(role, 0, 4, AttackRangeChecker::eCheckMode::OutMaxRange);
  SuperSkillRageChecker =
      role.Battle->New<SkillUsableChecker>(role, role.RoleBehaviors[EBehaviorType::SuperSkill]);
  SetStatusChecker(ABS_SUPER_OUT_OF_MAX_RANGE, FSuperSkillChecker);
  SetStatusChecker(ABS_SUPER_SKILL_CHARGED, SuperSkillRageChecker);
}

void ChiefAI::SetAttackCheckers(BattleRole& role) {
  BattleAI::SetAttackCheckers(role);
  if (const AttackRotation* rotation = RotationOf(role))
    AttackCDChecker->SwitchBehavior(rotation->CurrentAttack());
}

void ChiefAI::InitDecisions() {
  BattleAI::InitDecisions();
  AddDecisions(ABD_SUPER_SKILL, 10, 0,
               {{.Positive = {ABS_ENEMY_DETECTED, ABS_SUPER_SKILL_CHARGED},
                 .Negative = {ABS_ROLE_IN_CONTROLLED, ABS_SUPER_OUT_OF_MAX_RANGE}}});
}

void ChiefAI::InitDecisionListeners() {
  BattleAI::InitDecisionListeners();
  AddDecisionListeners(ABD_SUPER_SKILL, {{this, &ChiefAI::OnSuperSkillDecisionDone}});
}

void ChiefAI::OnAttackDecisionDone() {
  const AttackRotation* rotation = RotationOf(*Role);
  if (!rotation) return BattleAI::OnAttackDecisionDone();
  Role->DoBehavior(rotation->CurrentAttack());
}

void ChiefAI::OnSuperSkillDecisionDone() {
  Role->Battle->State = EBattleState::Skill;
  Behavior* skill = Role->RoleBehaviors[EBehaviorType::SuperSkill];
  if (!skill) return;
  Role->Raise(EAvatarEvent::BehaviorReady);
  Role->Scene->Raise(EAvatarEvent::BehaviorReady);
  if (Role->DoBehavior(skill)) return;
  Role->DoDefaultBehavior();
  Role->AddDoBehaviorLog(std::int32_t(EBehaviorType::SuperSkill));
}

void BossAI::SetAttackCondition() {
  AddDecisions(ABD_ATTACK, 1, 0,
               {{.Positive = {ABS_ENEMY_DETECTED},
                 .Negative = {ABS_OUT_OF_MAX_RANGE, ABS_ATTACK_IN_CD, ABS_ROLE_IN_CONTROLLED}}});
}

void BFarTroopAI::InitDecisions() {
  InitFollowDecision();
  SetAttackCondition();
}

void BFarTroopAI::InitFollowDecision() {
  AddDecisions(ABD_FOLLOW, 2, 0, {{.Negative = {ABS_FOLLOW_POS_ARRIVAL, ABS_ROLE_IN_CONTROLLED}}});
}

void BFarTroopAI::SetAttackCondition() {
  AddDecisions(ABD_ATTACK, 1, 0,
               {{.Positive = {ABS_FOLLOW_POS_ARRIVAL, ABS_ROUND_FIRST_FIGHT, ABS_ENEMY_DETECTED},
                 .Negative = {ABS_OUT_OF_MAX_RANGE, ABS_ATTACK_IN_CD, ABS_ROLE_IN_CONTROLLED}}});
}

void BFarTroopAI::InitDecisionListeners() {
  AddDecisionListeners(ABD_DEFAULT, {{this, &BFarTroopAI::OnIdleDecisionDone}});
  AddDecisionListeners(ABD_FOLLOW, {{this, &BFarTroopAI::OnFollowDecisionDone}});
  AddDecisionListeners(ABD_ATTACK, {{this, &BFarTroopAI::OnAttackDecisionDone}});
}

void BFarTroopAI::OnFollowDecisionDone() { Role->DoBehavior(Role->RoleBehaviors[EBehaviorType::Follow]); }

void BFarTroopAI::OnAttackDecisionDone() {
  if (std::exchange(Role->isRoundFirstFight, true)) return TroopAI::OnAttackDecisionDone();
  Behavior* attack = Role->RoleBehaviors[EBehaviorType::Attack];
  if (const BattleBehavior* made = attack ? attack->As<BattleBehavior>() : nullptr)
    Role->CdManager.SetCd(made->ID, Role->Battle->TroopRandom.randomValue(0.5, 2.5));
}

}  // namespace BattleSystem
