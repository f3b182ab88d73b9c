#include "battle/sim/minds/ai.h"

#include <algorithm>
#include <limits>
#include <stdexcept>

#include "battle/sim/units/aggro.h"
#include "battle/sim/units/role.h"
#include "battle/sim/zr_battle.h"

namespace BattleSystem {
namespace {

constexpr std::uint64_t kDefaultBit = 1;

}  // namespace

AI::AI() {
  // Enough for a hero's AI.
  statusCheckers.reserve(8);
  decisions.reserve(5);
  conditions_.reserve(5);
  listeners_.reserve(6);
  names_.reserve(14);
  names_.push_back(ABD_DEFAULT);
}

void AI::Update() {
  for (const StatusCheckerInfo& info : statusCheckers)
    CheckStatusChange(info, info.checker->Check() != info.inverse);
}

void AI::CheckStatusChange(const StatusCheckerInfo& info, bool newResult) {
  if (newResult == bool(results_ & info.bit)) return;
  results_ ^= info.bit;
  StatusChange = true;
}

void AI::DoDecision() {
  const Choice* choice = Choose();
  const std::string_view name = choice ? choice->decision : ABD_DEFAULT;
  const NameSet bit = choice ? choice->bit : kDefaultBit;
  for (std::size_t i = 0; i < listeners_.size(); ++i)
    if (listeners_[i].decision == bit) DecisionDoneCallBack(listeners_[i].call)();  // it may change the list
  Decision = name;
}

const AI::DecisionInfo* AI::GetResultDecision() const { return Choose(); }

const AI::Choice* AI::Choose() const {
  NameSet candidates = 0;
  for (const Condition& condition : conditions_)
    if (matchCondition(condition)) candidates |= condition.decision;
  return calculateWeight(candidates);
}

bool AI::matchCondition(const Condition& condition) const {
  return !(condition.positive & ~results_) && !(condition.negative & results_);
}

const AI::Choice* AI::calculateWeight(NameSet candidates) const {
  const Choice* best = nullptr;
  double bestScore = 0;
  for (const Choice& choice : decisions) {
    if (!(candidates & choice.bit)) continue;
    if (choice.weight == 0) return &choice;
    const double score = choice.weight + choice.skew * skewBalance;
    if (!best || bestScore < score) best = &choice;
    if (bestScore < score) bestScore = score;
  }
  return best;
}

AI::NameSet AI::BitOf(std::string_view name) {
  const auto index = std::size_t(std::ranges::find(names_, name) - names_.begin());
  if (index == std::numeric_limits<NameSet>::digits) throw std::length_error("too many names in one AI");
  if (index == names_.size()) names_.push_back(name);
  return NameSet{1} << index;
}

AI::NameSet AI::BitsOf(Names names) {
  NameSet bits = 0;
  for (const std::string_view name : names) bits |= BitOf(name);
  return bits;
}

AI::NameSet AI::FindDecision(std::string_view decision) const {
  if (decision == ABD_DEFAULT) return kDefaultBit;
  const auto found = std::ranges::find(decisions, decision, &Choice::decision);
  return found == decisions.end() ? 0 : found->bit;
}

void AI::SetStatusChecker(std::string_view status, IStatusChecker* checker, bool inverse) {
  const NameSet bit = BitOf(status);
  results_ &= ~bit;
  const auto old = std::ranges::find(statusCheckers, bit, &StatusCheckerInfo::bit);
  if (old == statusCheckers.end()) {
    if (checker) statusCheckers.push_back({checker, bit, inverse});
  } else if (checker) {
    *old = {checker, bit, inverse};
  } else {
    statusCheckers.erase(old);
  }
}

void AI::AddDecisions(std::string_view decision, double weight, double skew,
                      std::initializer_list<AICondition> conditions) {
  if (decision == ABD_DEFAULT) return;
  if (FindDecision(decision)) throw std::invalid_argument("a second decision " + std::string(decision));
  const NameSet bit = BitOf(decision);
  decisions.push_back({{decision, weight, skew}, bit});
  for (const AICondition& condition : conditions)
    conditions_.push_back({bit, BitsOf(condition.Positive), BitsOf(condition.Negative)});
}

void AI::removeDecisions(std::string_view decision) {
  const NameSet bit = FindDecision(decision);
  if (bit == kDefaultBit) return;
  std::erase_if(decisions, [bit](const Choice& choice) { return choice.bit == bit; });
  std::erase_if(conditions_, [bit](const Condition& condition) { return condition.decision == bit; });
  std::erase_if(listeners_, [bit](const Listener& listener) { return listener.decision == bit; });
}

void AI::AddDecisionListeners(std::string_view decision,
                              std::initializer_list<DecisionDoneCallBack> listeners) {
  const NameSet bit = FindDecision(decision);
  if (!bit) return;
  for (const DecisionDoneCallBack& listener : listeners) listeners_.push_back({bit, listener});
}

void AI::removeDecisionListener(std::string_view decision, const DecisionDoneCallBack& listener) {
  const NameSet bit = FindDecision(decision);
  const auto found = std::ranges::find_if(
      listeners_, [&](const Listener& other) { return other.decision == bit && other.call == listener; });
  if (found != listeners_.end()) listeners_.erase(found);
}

BattleAI::BattleAI(BattleRole& role) : Role(&role) { role.AI = this; }

void BattleAI::Init(BattleRole& role) {
  InitCheckers(role);
  InitDecisions();
  InitDecisionListeners();
}

void BattleAI::SetAlertRange(double range) {
  EDChecker->SetAlertRange(range);
  if (Role->Aggro) Role->Aggro->SetAlertRange(range);
}

void BattleAI::SetAttackRange(double min, double max) { AttachFARChecker->SetAttackRange(min, max); }

void BattleAI::SetDestination(QNVector2d destination) {
  Destination = destination;
  DAChecker->SetDestination(destination.x, destination.y);
}

void BattleAI::InitCheckers(BattleRole& role) {
  SetBaseCheckers(role);
  SetAttackCheckers(role);
  SetChargeCheckers(role);
}

void BattleAI::SetBaseCheckers(BattleRole& role) {
  EDChecker = role.Battle->New<EnemyDetectedChecker>(role);
  DAChecker = role.Battle->New<DestinationArrivalChecker>(role);
  RoleInControlledChecker = role.Battle->New<RoleStatusChecker>(role);
  SetStatusChecker(ABS_ENEMY_DETECTED, EDChecker);
  SetStatusChecker(ABS_DESTINATION_ARRIVAL, DAChecker);
  SetStatusChecker(ABS_ROLE_IN_CONTROLLED, RoleInControlledChecker);
}

void BattleAI::SetAttackCheckers(BattleRole& role) {
  AttachFARChecker =
      role.Battle->New<AttackRangeChecker>(role, 0, 4, AttackRangeChecker::eCheckMode::OutMaxRange);
  AttackCDChecker = role.Battle->New<SkillUsableChecker>(role, role.RoleBehaviors[EBehaviorType::Attack]);
  SetStatusChecker(ABS_OUT_OF_MAX_RANGE, AttachFARChecker);
  SetStatusChecker(ABS_ATTACK_IN_CD, AttackCDChecker, true);
}

void BattleAI::SetChargeCheckers(BattleRole& role) {
  ChargeChecker = role.Battle->New<BattleSystem::ChargeChecker>(role);
  SetStatusChecker(ABS_CHARGE_READY, ChargeChecker);
}

void BattleAI::InitDecisions() {
  SetAdvanceCondition();
  SetGetCloseDecision();
  SetAttackCondition();
  SetChargeCondition();
}

void BattleAI::SetAdvanceCondition() {
  AddDecisions(ABD_ADVANCE, 1, 0,
               {{.Negative = {ABS_ENEMY_DETECTED, ABS_ROLE_IN_CONTROLLED, ABS_DESTINATION_ARRIVAL,
                              ABS_CHARGE_READY}}});
}

void BattleAI::SetGetCloseDecision() {
  AddDecisions(ABD_GET_CLOSE, 1, 0,
               {{.Positive = {ABS_ENEMY_DETECTED, ABS_OUT_OF_MAX_RANGE},
                 .Negative = {ABS_ROLE_IN_CONTROLLED, ABS_CHARGE_READY}}});
}

void BattleAI::SetAttackCondition() {
  AddDecisions(
      ABD_ATTACK, 1, 0,
      {{.Positive = {ABS_ENEMY_DETECTED},
        .Negative = {ABS_OUT_OF_MAX_RANGE, ABS_ATTACK_IN_CD, ABS_ROLE_IN_CONTROLLED, ABS_CHARGE_READY}}});
}

void BattleAI::SetChargeCondition() { AddDecisions(ABD_CHARGE, 12, 0, {{.Positive = {ABS_CHARGE_READY}}}); }

void BattleAI::InitDecisionListeners() {
  AddDecisionListeners(ABD_DEFAULT, {{this, &BattleAI::OnIdleDecisionDone}});
  AddDecisionListeners(ABD_ADVANCE, {{this, &BattleAI::OnAdvanceDecisionDone}});
  AddDecisionListeners(ABD_GET_CLOSE, {{this, &BattleAI::OnGetCloseDecisionDone}});
  AddDecisionListeners(ABD_ATTACK, {{this, &BattleAI::OnAttackDecisionDone}});
  AddDecisionListeners(ABD_CHARGE, {{this, &BattleAI::OnChargeDecisionDone}});
}

void BattleAI::OnIdleDecisionDone() { Role->DoDefaultBehavior(); }

void BattleAI::OnAttackDecisionDone() {
  if (!Role->DoBehavior(Role->RoleBehaviors[EBehaviorType::Attack])) Role->DoDefaultBehavior();
}

void BattleAI::Move(EBehaviorType how) {
  const bool moves = Role->Get(ERoleProperty::MoveSpeed) != 0 && Role->DoBehavior(Role->RoleBehaviors[how]);
  if (!moves) Role->DoDefaultBehavior();
}

}  // namespace BattleSystem
