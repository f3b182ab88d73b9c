// What the soldiers of one army do. Each frame their chief's controller gives the group one order (stand,
// march, attack) and then updates it. Under orders to attack a soldier decides five times a second: he runs
// at the nearest enemy, a little to his own side, and in reach strikes every three seconds.
#pragma once

#include "battleview/scene/units/soldier_controller.h"

struct DummySoldierViewConfig;

namespace BattleNew::Views::Units {

enum class SoldierState : std::int32_t { None, Idle, Move, GetClose, Attack };

struct AIStateInfo {
  static constexpr float kUnlimited = -1;
  SoldierState StateName = SoldierState::Idle;
  float TimeLeft = kUnlimited;
};

struct TargetInfo {
  std::uint64_t TargetUUID = 0;  // of a role
  std::int32_t TargetIndex = 0;  // soldier's index in that role's army; the chief comes last
  platform::Vec3 Target;
};

struct GetCloseAction {
  platform::Vec2 ChiefPos;  // on the ground
  std::vector<TargetInfo> Targets;
  float Speed = 0;
};

struct MoveAction {
  platform::Vec3 MoveV3;  // the way covered in this frame
};

class SoldierAttackCDComponent {
 public:
  explicit SoldierAttackCDComponent(float cd) : cd(cd) {}
  void UpdateCd(float time) { mCd -= mCd > 0 ? time : 0; }
  bool CheckAttackState() const { return mCd <= 0; }
  void ResetCD() { mCd = cd; }

 private:
  float cd, mCd = 0;
};

class SoldierAIEntity {
 public:
  static constexpr float kThought = 0.2f;  // seconds that must pass for each decision

  // `offset`: how far beside his target he aims. `attackCdRandom`: seconds by which his blows are out of
  // step.
  SoldierAIEntity(SoldierController& controller, float offset, float attackCdRandom)
      : soldierController(&controller), offset(offset), attackCdRandom(attackCdRandom) {}

  void SetAttackIdleAnim(platform::Text anim) { atkIdleAnim = std::move(anim); }
  void SetAttackRange(float atkRange) { attackRange = atkRange; }
  void SetAttackOffset(float atkOffset);  // the target's radius, which adds to his reach

  SoldierState GetCurState() const { return soldierState.StateName; }
  bool CheckChangeState(SoldierState name) const {
    return GetCurState() != name && soldierState.TimeLeft <= 0;
  }
  void ChangeState(SoldierState name, float timeLife, std::string_view animName, platform::WrapMode mode,
                   float speed, float randomBasisTime);

  void Idle();
  void Move(platform::Vec3 displacement);  // also moves the dead
  bool MayDecide() const { return aiRefreshInterval >= kThought && !soldierController->IsDead; }
  void GetClose(const TargetInfo& target, platform::Vec2 chiefPos, float runSpeed);  // only if MayDecide
  void Update(float time);

 private:
  static constexpr float cd = 3, atkAnimTime = 1.5f;
  void Engage(const TargetInfo& target, platform::Vec3 here);

  SoldierController* soldierController;  // kept alive by the group
  SoldierAttackCDComponent cdComponent{cd};
  AIStateInfo soldierState;
  platform::Vec2 targetPos;  // where he runs to, on the ground
  float speed = 0;
  float aiRefreshInterval = kThought;  // seconds towards the next decision, which takes kThought
  float attackRange = 2, attackOffset = 0;
  float offset, attackCdRandom;
  bool isAttackRange = false;  // as of his last decision
  bool standsOnGuard_ = false;  // idles in `atkIdleAnim`
  platform::Text atkIdleAnim;
};

class SoldierGroupAI {
 public:
  std::vector<SoldierAIEntity> Entities;  // in the soldiers' order

  SoldierGroupAI() = default;
  SoldierGroupAI(Units::Soldiers soldiers, const DummySoldierViewConfig* config);  // `config` may be null

  void SetAttackRange(float atkRange);
  void SetAttackOffset(float atkOffset);

  void IdleAction();  // a blow is finished first
  void MoveAction(const Units::MoveAction& action);
  bool MayDecide() const;  // if false, GetCloseAction changes nothing
  void GetCloseAction(const Units::GetCloseAction& action);
  void OnUpdate(float time);

  static float RandomRangeByLocalPos(const SoldierController* controller);  // a random offset to his own side
  // The nearest on the ground; the first if several are, or none is nearer than 10000. Throws for an empty
  // group.
  static TargetInfo GetNearPos(const std::vector<TargetInfo>& group, platform::Vec3 point);

 private:
  friend void Describe(platform::Describer<SoldierGroupAI>);
  Units::Soldiers Soldiers;
  float attackOffset = 0;
};

}  // namespace BattleNew::Views::Units
