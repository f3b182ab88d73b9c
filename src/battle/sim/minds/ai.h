// The AI that decides what a unit does. Checkers compute named statuses; a decision has conditions over them
// and a weight; its listeners carry it out. The unit has the statuses updated every seventh frame, and asks
// for a decision only when one of them, or its behaviour, has changed since the last.
// Names are not copied: pass constants.
#pragma once

#include <initializer_list>
#include <string_view>

#include "base/delegate.h"
#include "battle/sim/minds/checkers.h"

namespace BattleSystem {

class AI : public BattleObject {
 public:
  static constexpr std::string_view ABD_DEFAULT = "ABD_Default";  // carried out when no other matches

  using IStatusChecker = BattleSystem::IStatusChecker;
  using DecisionDoneCallBack = platform::Delegate<void()>;
  using Names = std::initializer_list<std::string_view>;

  // Holds when all positive statuses are true and no negative one is. A status without checker is false.
  struct AICondition {
    Names Positive{}, Negative{};
  };
  struct DecisionInfo {
    std::string_view decision;
    double weight = 0, skew = 0;
  };

  virtual void Update();  // asks every checker
  virtual void DoDecision();
  // The matching decision of greatest weight, and of equal ones the first added; a weight of 0 beats all
  // others. Null when none matches.
  const DecisionInfo* GetResultDecision() const;

  // The status starts out false. A null `checker` takes the old one away.
  void SetStatusChecker(std::string_view status, IStatusChecker* checker, bool inverse = false);
  // The decision matches when any of its conditions holds. Throws when the name is taken.
  void AddDecisions(std::string_view decision, double weight, double skew,
                    std::initializer_list<AICondition> conditions);
  void removeDecisions(std::string_view decision);
  // Does nothing when there is no such decision.
  void AddDecisionListeners(std::string_view decision, std::initializer_list<DecisionDoneCallBack> listeners);
  void removeDecisionListener(std::string_view decision, const DecisionDoneCallBack& listener);

  double SkewBalance() const { return skewBalance; }
  void SetSkewBalance(double balance) { skewBalance = balance; }  // a weight grows by its skew times this

  bool StatusChange = true;  // a decision is due; the unit clears it
  std::string_view Decision;  // the last one carried out

 protected:
  AI();

 private:
  // Every name that was ever mentioned has a bit, so that a condition is two tests.
  using NameSet = std::uint64_t;
  struct StatusCheckerInfo {
    IStatusChecker* checker;
    NameSet bit;
    bool inverse;
  };
  struct Condition {
    NameSet decision, positive, negative;
  };
  struct Listener {
    NameSet decision;
    DecisionDoneCallBack call;
  };
  struct Choice : DecisionInfo {
    NameSet bit;
  };

  NameSet BitOf(std::string_view name);
  NameSet BitsOf(Names names);
  NameSet FindDecision(std::string_view decision) const;  // 0 when there is none
  void CheckStatusChange(const StatusCheckerInfo& info, bool newResult);
  bool matchCondition(const Condition& condition) const;
  const Choice* calculateWeight(NameSet candidates) const;
  const Choice* Choose() const;

  List<StatusCheckerInfo> statusCheckers;
  NameSet results_ = 0;  // the statuses that are true
  List<Choice> decisions;
  List<Condition> conditions_;
  List<Listener> listeners_;
  List<std::string_view> names_;  // by bit; the first is the default decision
  double skewBalance = 0;
};

// The AI of a fighting unit: advance until an enemy is seen, get close, attack; a charge goes before all.
// Once made, it needs Init, an alert range and an attack range. Subclasses lie in ai_kinds.h.
class BattleAI : public AI {
 public:
  static constexpr std::string_view ABS_ENEMY_DETECTED = "ABS_EnemyDetected",
                                    ABS_ROLE_IN_CONTROLLED = "ABS_RoleInControlled",
                                    ABS_DESTINATION_ARRIVAL = "ABS_DestinationArrival",
                                    ABS_ATTACK_IN_CD = "ABS_AttackInCD",
                                    ABS_OUT_OF_MAX_RANGE = "ABS_OutOfMaxRange",
                                    ABS_CHARGE_READY = "ABS_ChargeReady";
  static constexpr std::string_view ABD_ADVANCE = "ABD_Advance", ABD_ATTACK = "ABD_Attack",
                                    ABD_GET_CLOSE = "ABD_GetClose", ABD_CHARGE = "ABD_Charge";

  void Init(BattleRole& role);
  void SetAlertRange(double range);  // also of the unit's aggro
  virtual void SetAttackRange(double min, double max);

  void SetDestination(QNVector2d destination);
  bool IsDestinationArrival() { return DAChecker->Check(); }  // may move the unit exactly there
  bool GetAttachFARCheckerResult() { return !AttachFARChecker || AttachFARChecker->Check(); }

  BattleRole* const Role;
  QNVector2d Destination;  // where the unit advances to

  DestinationArrivalChecker* DAChecker = nullptr;
  EnemyDetectedChecker* EDChecker = nullptr;
  RoleStatusChecker* RoleInControlledChecker = nullptr;
  AttackRangeChecker* AttachFARChecker = nullptr;
  SkillUsableChecker* AttackCDChecker = nullptr;
  BattleSystem::ChargeChecker* ChargeChecker = nullptr;

 protected:
  explicit BattleAI(BattleRole& role);  // becomes the unit's AI

  virtual void InitCheckers(BattleRole& role);
  virtual void SetBaseCheckers(BattleRole& role);
  virtual void SetAttackCheckers(BattleRole& role);
  virtual void SetChargeCheckers(BattleRole& role);

  virtual void InitDecisions();
  virtual void SetAdvanceCondition();
  virtual void SetGetCloseDecision();
  virtual void SetAttackCondition();
  virtual void SetChargeCondition();

  virtual void InitDecisionListeners();
  virtual void OnIdleDecisionDone();
  virtual void OnAttackDecisionDone();
  void OnAdvanceDecisionDone() { Move(EBehaviorType::Advance); }
  void OnGetCloseDecisionDone() { Move(EBehaviorType::GetClose); }
  void OnChargeDecisionDone() { Move(EBehaviorType::Charge); }

 private:
  void Move(EBehaviorType how);
};

}  // namespace BattleSystem
