// The AIs that units have. Heroes and bosses also cast their super skill once their rage is full, and can go
// through several attacks in turn. No battle makes the troops' AIs yet.
#pragma once

#include "battle/sim/minds/ai.h"

namespace BattleSystem {

// What heroes and bosses share. The super skill has the attack's range. It takes precedence over the attack,
// and a charge over both.
class ChiefAI : public BattleAI {
 public:
  static constexpr std::string_view ABS_SUPER_OUT_OF_MAX_RANGE = "ABS_SuperOutOfMaxRange",
                                    ABS_SUPER_SKILL_CHARGED = "ABS_SuperSkillCharged",
                                    ABD_SUPER_SKILL = "ABD_SuperSkill";

  void SetAttackRange(double min, double max) override;

  AttackRangeChecker* FSuperSkillChecker = nullptr;
  SkillUsableChecker* SuperSkillRageChecker = nullptr;

 protected:
  using BattleAI::BattleAI;

  void InitCheckers(BattleRole& role) override;
  void SetAttackCheckers(BattleRole& role) override;
  void InitDecisions() override;
  void InitDecisionListeners() override;
  void OnAttackDecisionDone() override;
  void OnSuperSkillDecisionDone();
};

class HeroAI : public ChiefAI {
 public:
  explicit HeroAI(BattleRole& role) : ChiefAI(role) {}
};

class BossAI : public ChiefAI {
 public:
  explicit BossAI(BattleRole& role) : ChiefAI(role) {}

 protected:
  void SetAttackCondition() override;  // allows attacks while a charge is ready
};

class TroopAI : public BattleAI {
 protected:
  using BattleAI::BattleAI;
};

class BNearTroopAI : public TroopAI {
 public:
  explicit BNearTroopAI(BattleRole& role) : TroopAI(role) {}
};

// Attacks only when it has been given checkers for the two statuses below. Its first attack of a wave is
// delayed at random, so that a rank doesn't shoot as one.
class BFarTroopAI : public TroopAI {
 public:
  static constexpr std::string_view ABS_ROUND_FIRST_FIGHT = "ABS_RoundFirstFight",
                                    ABS_FOLLOW_POS_ARRIVAL = "ABS_FollowPosArrival",
                                    ABD_FOLLOW = "ABD_Follow";
  explicit BFarTroopAI(BattleRole& role) : TroopAI(role) {}

 protected:
  void InitDecisions() override;
  void InitFollowDecision();
  void SetAttackCondition() override;
  void InitDecisionListeners() override;
  void OnAttackDecisionDone() override;
  void OnFollowDecisionDone();
};

}  // namespace BattleSystem
