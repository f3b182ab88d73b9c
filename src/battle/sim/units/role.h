// A unit: an avatar with a row, a table of behaviours, an AI and the parts that move it. Its update fixes the
// order in which it acts, chooses a target, is pushed, thinks and dies. The kinds that fight are in chiefs.h;
// a DummyRole acts for one of them, as bullets do.
#pragma once

#include <limits>
#include <string>

#include "battle/config/units.h"
#include "battle/sim/grid/vector2i.h"
#include "battle/sim/units/avatar.h"

namespace BattleSystem {

class BattleAI;
class BattleAggro;
class BattleCollision;
class BattleRepel;
class CDSkillSystem;
class DummyRole;
class ForceManager;
class RageSkillSystem;
class ShieldEffect;
namespace FSM {
class StateMachine;
}

// The class of a role, for tests that run too often for dynamic_cast.
enum class ERoleKind : std::uint8_t { Role, Dummy, Bullet, Chief, Hero, Boss, Pet, SummonHero };

// A unit's behaviours by type. Those that need no row are made when the table is first used.
class BehaviorTable {
 public:
  static constexpr EBehaviorType PetSkill(int number) {
    return EBehaviorType(int(EBehaviorType::Charge) + 1 + number);
  }
  explicit BehaviorTable(BattleRole& role) : role_(role) {}
  Behavior*& operator[](EBehaviorType type) {  // null where it has none
    return std::size_t(type) < behaviors_.size() ? behaviors_[std::size_t(type)] : Grow(type);
  }

 private:
  Behavior*& Grow(EBehaviorType type);
  BattleRole& role_;
  List<Behavior*> behaviors_;
};

class BattleRole : public Avatar {
 public:
  using EffectFilter = platform::Delegate<bool(Effect& effect)>;  // false refuses it
  static constexpr double AITriggerInterval = 0.2f, AggroAndCollisionTriggerInterval = 0.3f;
  static constexpr std::uint32_t kControlled =
      Bits(ERoleStatus::Freeze, ERoleStatus::Stun, ERoleStatus::Motionless, ERoleStatus::Petrify);

  ZRBattle* Battle = nullptr;
  const BattleRoleConfig* RoleConfig = nullptr;
  // Parts that its kind gives it; each may be missing.
  BattleAI* AI = nullptr;
  BattleAggro* Aggro = nullptr;
  BattleCollision* Collision = nullptr;
  BattleRepel* Repel = nullptr;
  ForceManager* OutsideForce = nullptr;
  RageSkillSystem* m_rageSkillSystem = nullptr;
  CDSkillSystem* m_CDSkillSystem = nullptr;
  BattleSystem::CdManager CdManager;

  bool AiEnable = true;  // changed by SetAIEnable
  bool _isDead = false;  // its death has been dealt with; it is updated no more
  bool isRoundFirstFight = false;
  bool isSummon = false;  // its next death doesn't raise RoleDead
  std::int32_t m_battleIndex = 0;  // its wave
  platform::Text Name;
  BehaviorTable RoleBehaviors{*this};
  List<const BattleEffectConfig*> PassiveSkills;
  FastIterationDictionary<std::int32_t, std::int32_t> DoBehaviors;  // how often each type failed to start
  // Rows that replace the effects with these ids when this unit casts them.
  FastIterationDictionary<std::int64_t, const BattleEffectConfig*> ReplaceEffectsConfigs;
  BattleRole* ChargeTarget = nullptr;
  double EndChargeRange = 0;
  BattleRole* summonMaster = nullptr;  // who summoned or revived it
  Roles aggroCache, collisionCache;  // the candidates of the last check
  platform::Delegate<void(BattleRole& role)> OnAIStateChanged;

  BattleRole() : BattleRole(nullptr, ERoleKind::Role) {}  // outside any battle
  explicit BattleRole(ZRBattle& battle) : BattleRole(&battle, ERoleKind::Role) {}

  // For role.Is<BattleHero>(). Heroes, bosses, pets and summoned heroes are chiefs; a summoned hero is no
  // BattleHero.
  template <class T>
  bool Is() const {
    return T::Covers(kind_);
  }
  template <class T>
  T* As() {
    return Is<T>() ? static_cast<T*>(this) : nullptr;
  }
  static constexpr bool Covers(ERoleKind) { return true; }
  BattleRole* RealUnit();  // this unit, or the one a dummy acts for

  virtual void DoInit();
  virtual void SetPassiveSkills() {}
  virtual void SetActiveSkills() {}
  void InitPassiveBuff();
  void Update() override;
  QNRect OnRefreshBounds() override;

  bool CheckDeath() const { return StatusCheck(ERoleStatus::Death) || Get(ERoleProperty::Hp) <= 0; }
  bool IsControlled() const { return StatusMask() & kControlled; }
  void SetRoleDie();
  void ResetDefaultState();  // alive and idle again, without any event

  bool GetAiEnable() const { return AI && AiEnable; }
  void SetAIEnable(bool b);
  bool AutoFight() const;
  bool CanManualCastOrdnanceSkill() const;
  void AddDoBehaviorLog(std::int32_t behavior) { ++DoBehaviors.GetOrAdd(behavior); }
  FSM::StateMachine& StateMachine();  // made on the first call; body in battle/dormant/fsm.cpp

  // ---- effects ----

  // The dead take none, and filters may refuse some. Null entries are skipped. When effects cause each other
  // without end, the surplus is dropped and logged.
  void AddEffects(std::span<Effect* const> effects) override;
  void AddEffects(Effect* effect) { AddEffects({&effect, 1}); }
  // Makes an effect from the row, gives it its caster and adds it to this unit. Without `processData` it gets
  // a new one. Null when the factory makes none.
  Effect* SpawnEffect(const BattleEffectConfig* row, const LevelVaryingExtension& ex, BattleRole& caster,
                      ProcessData* processData = nullptr, Effect* casterEffect = nullptr);
  void AddEffectFilter(EffectFilter func) { _addEffectFilterFunc.push_back(std::move(func)); }
  void RemoveEffectFilter(const EffectFilter& func);
  // Ends the effects with id `effectSid` or, when that is 0, those in either mask, at their next update.
  void DispelEffect(std::uint32_t disperMask, std::uint32_t disperEffectTypeMask, std::int64_t effectSid);
  void ClearEffect(std::int64_t id) { EffectManager.ClearEffect(id); }
  Effect* GetEffectById(std::int64_t id) const { return EffectManager.GetEffectById(id); }
  bool CheckEffectMark(std::uint32_t mark, platform::Out<std::int32_t> count) const {
    return EffectManager.CheckEffectMark(mark, count);
  }
  void AddStatusMask(std::uint32_t mask) { EffectManager.SetStatusMask(mask); }
  void RemoveStatusMask(std::uint32_t mask) { EffectManager.RemoveStatusMask(mask); }
  List<ShieldEffect*>& Shields() { return _allShield; }  // in adding order

  // ---- who is around: role_queries.cpp ----

  // Both append to `buffer`. For a confused unit friend and foe change places, if `isCanConfuse`.
  virtual Roles& GetInteractiveAvatars(ERoleRelationType type, Roles& buffer, bool ignorDeath,
                                       bool isCanConfuse);
  Roles& GetDeathInteractives(ERoleRelationType type, Roles& buffer);
  void GetAggroOrCollisionAvatars();  // refills aggroCache and collisionCache
  bool IsEngaging() const;  // it attacks or closes in: only then does it mind its neighbours

  // ---- following a path over the battle's grid, which no battle asks for yet: grid/path_following.cpp ----

  virtual void EnablePathfinding();
  bool IsEnablePathfinding() const { return mEnablePathfinding; }
  virtual void RequestPathfinding();  // a new way to its target
  void UpdatePosInfo();  // every frame
  void InitRoleMapIndex();
  void UpdatePosIndex(bool sendUpdateMsg);  // moves it to the cell that it stands in
  Vector2i LastMapIndex() const { return LastMapIdx; }
  QNVector2d TargetPos() const { return mTargetPos; }  // where it walks next
  void SetTargetPos(QNVector2d targetPos) { mTargetPos = targetPos; }
  virtual void OnRolePosInfoUpdate(EventArgs args);
  void OnAggroTargetChange(EventArgs args);

  const platform::Text& BulletName() {  // of all that it launches
    return bulletName_ ? bulletName_ : bulletName_ = "_(Bullet)_" + std::string(Name.View());
  }
  std::string ToString() const;
  std::string GetLogStr(std::string_view addStr = {}) const;  // its block in the battle's summary

 protected:
  BattleRole(ZRBattle* battle, ERoleKind kind, std::int32_t battleIndex = 0);

 private:
  static constexpr int kMaxNesting = 32;

  void UpdateAggroAndCollision();
  void UpdateAI();
  void updateAutoStatus();
  void Receive(Effect& effect);
  bool PassesFilters(Effect& effect);
  Effect* Replacement(Effect& effect);
  bool IsFlooded(const Effect& effect);
  void TakeNextCell();

  const ERoleKind kind_;
  std::uint8_t nesting_ = 0;  // of AddEffects in listeners of AddEffects
  bool wasFlooded_ = false;
  bool mEnablePathfinding = false, mFirstRequestPathfinding = false;
  // So that both are due in the first frame.
  double AITriggerPassed = std::numeric_limits<double>::max();
  double AggroAndCollisionAggroTriggerPassed = std::numeric_limits<double>::max();
  platform::Text bulletName_;
  List<ShieldEffect*> _allShield;
  List<EffectFilter> _addEffectFilterFunc;
  platform::Shared<platform::SharedObject> mStateMachine;

  static constexpr Vector2i kNoCell{-1, -1};
  Vector2i LastMapIdx = kNoCell, LastTargetMapIdx;
  std::vector<Vector2i> mCurrentPaths;  // the next cell at the back
  QNVector2d mTargetPos;
};

// Acts for a unit without being one: it has its caster's numbers, target and friends, and no query finds it.
// It leaves the scene when OnDummyRoleUpdate returns false.
class DummyRole : public BattleRole {
 public:
  BattleRole* Caster = nullptr;  // may be a dummy too
  BattleSystem::ProcessData* ProcessData = nullptr;

  explicit DummyRole(ZRBattle& battle, ERoleKind kind = ERoleKind::Dummy);
  static constexpr bool Covers(ERoleKind kind) {
    return kind == ERoleKind::Dummy || kind == ERoleKind::Bullet;
  }

  using BattleRole::Init;
  virtual void Init(BattleRole& caster, BattleSystem::ProcessData* processData);
  BattleRole* RootCaster() const { return Caster ? Caster->RealUnit() : nullptr; }
  void Update() override;
  Roles& GetInteractiveAvatars(ERoleRelationType type, Roles& buffer, bool ignorDeath,
                               bool isCanConfuse) override;

 protected:
  virtual bool OnDummyRoleUpdate() { return false; }  // whether it lives on
  virtual void OnDummyRoleStart() {}
  virtual void OnDummyRoleEnd();

 private:
  bool _isStart = false;
};

inline BattleRole* BattleRole::RealUnit() { return Is<DummyRole>() ? As<DummyRole>()->RootCaster() : this; }

template <class T, class Allocator, class Filter>
auto& BattleScene::Query(std::vector<T*, Allocator>& buffer, Filter filter, std::uint32_t objMask,
                         bool excludeDisable) const {
  const bool anyMask = objMask == Bits(ESceneObjectMask::All);
  for (BattleRole* role : AllChiefs) {
    if ((excludeDisable && !role->Enable()) || !(anyMask || objMask & role->Mask)) continue;
    if (role->Is<T>() && filter(static_cast<T&>(*role))) buffer.push_back(static_cast<T*>(role));
  }
  return buffer;
}

}  // namespace BattleSystem
