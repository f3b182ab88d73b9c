// The units that fight, each built from the server's record of it and its row. After construction call
// ImportData, then DoInit. A hero has every part; a boss is never pushed; a pet has no AI; a summoned hero
// has a master.
#pragma once

#include <span>

#include "battle/sim/records/battle_data.h"
#include "battle/sim/units/role.h"

namespace BattleSystem {

// One skill of a pet.
struct OrdnanceLocalInfo {
  BattleBehavior* Behavior = nullptr;
  std::int64_t BehaviorID = 0;
  std::int32_t Level = 0, CastCount = 0;
  bool IsCanCast = false;

  OrdnanceLocalInfo(BattleBehavior& behavior, std::int32_t level);
};

// The attacks of a unit that has several, and whose turn it is.
struct AttackRotation {
  static constexpr double kNotItsTurn = 9999;  // the cooldown of the others

  List<BattleBehavior*> attackBehaviorList;
  List<std::int32_t> attackBehaviorOrder;  // indexes into the attacks
  std::int32_t curIndex = 0;  // of the current attack
  std::int32_t order = 0;  // place in attackBehaviorOrder

  BattleBehavior* CurrentAttack() const;  // null when the order names none
  std::int32_t NextAttackIndex();  // steps through attackBehaviorOrder; 0 if it is empty
};

class BattleChief : public BattleRole {
 public:
  List<BattleSummonHero*> Summons;
  platform::Shared<FightRoleData> m_roleServerData;

  static constexpr bool Covers(ERoleKind kind) { return kind >= ERoleKind::Chief; }

  // A missing row throws. The offset is an attacker's; for a defender it is turned by 180 degrees.
  virtual void ImportData(FightRoleData& data, QNVector2d pos);
  virtual void ImportData(FightRoleData& data, QNVector2d pos, std::span<const float, 2> offset);
  virtual BattleRoleData* CreateChiefRoleData();
  void SetPassiveSkills() override;
  bool InitSkillFromBattleBehaviorConfig(const SkillInfo& skillInfo);  // false when it has no row

  void CreateSummonHero();  // one for each of the row's Summon
  void AddSummon(BattleSummonHero& summon) { Summons.push_back(&summon); }
  std::int32_t GetPositionIndex() const { return m_roleServerData->PositionIndex; }
  // Of a boss, and of a hero that has several attacks; else null.
  AttackRotation* Rotation() { return rotation_; }

 protected:
  BattleChief(ZRBattle& battle, ERoleKind kind, std::int32_t battleIndex)
      : BattleRole(&battle, kind, battleIndex) {}
  void TakeNameAndCamp();
  bool MayCastSkills() const;
  BattleBehavior* CreateBehavior(EBattleBehaviorType type, std::int64_t id, std::int32_t level,
                                 std::int32_t grade);
  BattleBehavior* CreateAttack(std::int64_t id, std::int32_t level);
  BattleBehavior* CreateSuperSkill(EBattleBehaviorType type, const SkillInfo& skill, std::int32_t grade);
  void CreateAttacks(AttackRotation& rotation);
  void StartAI(BattleAI& ai, double attackRange);

 private:
  void SetFirstAttackCds(EventArgs args);
  AttackRotation* rotation_ = nullptr;
};

class BattleHero : public BattleChief, public AttackRotation {
 public:
  bool IsMultipleAttack = false;
  Bullet* dragEffectCenter = nullptr;  // the last point bullet that it launched

  BattleHero(ZRBattle& battle, std::int32_t battleIndex)
      : BattleChief(battle, ERoleKind::Hero, battleIndex) {}
  static constexpr bool Covers(ERoleKind kind) { return kind == ERoleKind::Hero; }

  bool IsTroop() const { return Data && Data->ArmsType != EArmsType::Hero; }
  void DoInit() override;
  void SetActiveSkills() override;
  void Update() override;
  using BattleChief::AddEffects;
  void AddEffects(std::span<Effect* const> effects) override;
  void InitAddEvent();  // from now on its speeds follow DR and MS
  void InitStateMachine();  // body in battle/dormant/fsm.cpp

 private:
  void OnRoleDRChange(EventArgs args);
  void OnRoleMSChange(EventArgs args);
};

class BattleBoss : public BattleChief, public AttackRotation {
 public:
  List<TolvekCore::QNVector3f> BossSkillList;

  BattleBoss(ZRBattle& battle, std::int32_t battleIndex)
      : BattleChief(battle, ERoleKind::Boss, battleIndex) {}
  static constexpr bool Covers(ERoleKind kind) { return kind == ERoleKind::Boss; }

  void DoInit() override;
  void SetActiveSkills() override;
  void Update() override;
};

// Takes its skills from an OrdnanceData; with any other record it has none, which is logged.
class BattlePet : public BattleChief {
 public:
  OrdnanceData* m_petServerData = nullptr;
  FastIterationDictionary<std::int64_t, OrdnanceLocalInfo> petSkillInfo;  // by the id of the skill's row

  BattlePet(ZRBattle& battle, std::int32_t battleIndex) : BattleChief(battle, ERoleKind::Pet, battleIndex) {}
  static constexpr bool Covers(ERoleKind kind) { return kind == ERoleKind::Pet; }

  void DoInit() override;
  void SetActiveSkills() override;
};

// Has no record: all its numbers are 0, so it counts as dead.
class BattleSummonHero : public BattleChief {
 public:
  BattleChief* Master = nullptr;

  BattleSummonHero(ZRBattle& battle, std::int32_t battleIndex);
  static constexpr bool Covers(ERoleKind kind) { return kind == ERoleKind::SummonHero; }

  using BattleChief::ImportData;
  void ImportData(BattleChief& master, const BattleRoleConfig* summonCfg);
  void DoInit() override {}
};

}  // namespace BattleSystem
