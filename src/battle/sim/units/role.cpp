#include "battle/sim/units/role.h"

#include <algorithm>

#include "base/methods.h"
#include "battle/effects/effect.h"
#include "battle/sim/minds/ai.h"
#include "battle/sim/minds/behaviors.h"
#include "battle/sim/skills/battle_utils.h"
#include "battle/sim/units/aggro.h"
#include "battle/sim/units/movers.h"
#include "battle/sim/zr_battle.h"
#include "core/log.h"

namespace BattleSystem {

using TolvekCore::ToText;

Behavior*& BehaviorTable::Grow(EBehaviorType type) {
  if (ZRBattle* battle = role_.Battle; battle && behaviors_.empty()) {
    // In the order of EBehaviorType. The kind of unit fills in attack and super skill.
    behaviors_ = {battle->New<IdleBehavior>(),
                  battle->New<GetCloseBehavior>(),
                  battle->New<AdvanceBehavior>(),
                  battle->New<FollowBehavior>(),
                  battle->New<StiffBehavior>(role_),
                  battle->New<DeathBehavior>(),
                  battle->New<UncontrollableBehavior>(),
                  nullptr,
                  nullptr,
                  nullptr,
                  battle->New<ChargeBehavior>()};
  }
  if (type > PetSkill(1000)) throw std::out_of_range("no such type of behaviour");
  behaviors_.resize(std::max(behaviors_.size(), std::size_t(type) + 1));
  return behaviors_[std::size_t(type)];
}

BattleRole::BattleRole(ZRBattle* battle, ERoleKind kind, std::int32_t battleIndex)
    : Avatar(*this, battle), Battle(battle), m_battleIndex(battleIndex), kind_(kind) {}

void BattleRole::DoInit() {
  AddEvent(EBattleRoleEvent::AggroTargetChange, {this, &BattleRole::OnAggroTargetChange});
}

void BattleRole::InitPassiveBuff() {
  constexpr std::int64_t kAttackersBuff = 54321;
  if (Camp != BattleDefine::MY_CAMP) return;
  SpawnEffect(Battle->ConfigManagerImpl->GetConfigFromDic<BattleEffectConfig>(kAttackersBuff), {}, *this);
}

QNRect BattleRole::OnRefreshBounds() { return BattleUtils::GetCircleBounds(Position, Data->CollisionRadius); }

// ---- a frame ----

void BattleRole::Update() {
  if (_isDead || !Enable()) return;
  Avatar::Update();
  UpdateAggroAndCollision();
  if (mEnablePathfinding) UpdatePosInfo();
  if (Collision) Collision->Update();
  if (Repel) Repel->Update();
  if (OutsideForce) OutsideForce->Update();
  UpdateAI();
  CdManager.Update();
  updateAutoStatus();
}

// Every ninth frame.
void BattleRole::UpdateAggroAndCollision() {
  AggroAndCollisionAggroTriggerPassed += BattleDefine::FRAME_DELTA;
  if (AggroAndCollisionAggroTriggerPassed <= AggroAndCollisionTriggerInterval) return;
  if (!AI || !Aggro || !Aggro->Enable) return;
  GetAggroOrCollisionAvatars();
  AggroAndCollisionAggroTriggerPassed = BattleDefine::FRAME_DELTA;
  Aggro->Update(aggroCache);
  if (Collision) Collision->Check(collisionCache);
}

// Every seventh frame, as six last a trifle less than 0.2f seconds.
void BattleRole::UpdateAI() {
  AITriggerPassed += BattleDefine::FRAME_DELTA;
  if (AITriggerPassed <= AITriggerInterval || !GetAiEnable()) return;
  AITriggerPassed = 0;
  AI->Update();
  if (std::exchange(AI->StatusChange, false)) AI->DoDecision();
}

void BattleRole::updateAutoStatus() {
  using enum ERoleStatus;
  if (StatusCheck(Death)) return SetRoleDie();
  if (Get(ERoleProperty::Hp) <= 0) {
    if (!StatusCheck(ShallowGrave)) return SetRoleDie();
    Data->Set(ERoleProperty::Hp, 1);
  }
  if (IsControlled()) DoBehavior(RoleBehaviors[EBehaviorType::UncontrollableBehavior]);
  if (StatusCheck(Confuse) && Aggro && !Aggro->Target()) AddStatusMask(Bits(Stun));
}

// A unit that dies in a charge never raises RoleDead, as nothing interrupts a charge. Servers and replays
// repeat it, so it stays.
void BattleRole::SetRoleDie() {
  if (CurrentBehavior && CurrentBehavior->Is<DeathBehavior>()) return;
  EffectManager.DeathClearEffects();
  DoBehavior(RoleBehaviors[EBehaviorType::Death]);
  Battle->AddDeathHero(*this);
  AddStatusMask(Bits(ERoleStatus::Death));
  _isDead = true;
  Battle->OnBattleRoleDead(*this);
}

void BattleRole::ResetDefaultState() {
  EffectManager.ResetStatusMask();
  CurrentBehavior = RoleBehaviors[EBehaviorType::Idle];
  _isDead = false;
}

void BattleRole::SetAIEnable(bool b) {
  if (std::exchange(AiEnable, b) == b || b) return;
  if (CurrentBehavior && CurrentBehavior->Is<UncontrollableBehavior>()) return;
  DoBehavior(RoleBehaviors[EBehaviorType::Idle]);
}

bool BattleRole::AutoFight() const { return Camp == BattleDefine::ENEMY_CAMP || Battle->AutoFight; }

bool BattleRole::CanManualCastOrdnanceSkill() const {
  return !_isDead && Camp == BattleDefine::MY_CAMP && Battle->isFightingState && !Battle->IsMyPetSkill &&
         !Battle->IsEnd;
}

// ---- effects ----

Effect* BattleRole::SpawnEffect(const BattleEffectConfig* row, const LevelVaryingExtension& ex,
                                BattleRole& caster, ProcessData* processData, Effect* casterEffect) {
  Effect* effect = Battle->BattleCreater.CreateEffect(row, ex);
  if (!effect) return nullptr;
  effect->Init(&caster, processData ? processData : Battle->New<ProcessData>(), casterEffect);
  AddEffects(effect);
  return effect;
}

void BattleRole::AddEffects(std::span<Effect* const> effects) {
  if (CheckDeath() && !StatusCheck(ERoleStatus::PassiveSelfDeadEffect)) return;
  struct Nested {
    std::uint8_t& depth;
    ~Nested() { --depth; }
  } const nested{++nesting_};
  for (Effect* effect : effects)
    if (effect && !IsFlooded(*effect) && PassesFilters(*effect)) Receive(*effect);
}

// True when an effect must be dropped. Dropping raises no event, which ends recursions and start loops.
bool BattleRole::IsFlooded(const Effect& effect) {
  if (nesting_ <= kMaxNesting && !EffectManager.IsFull()) return false;
  if (!std::exchange(wasFlooded_, true)) {
    TolvekCore::Log::Error("effects feed themselves without end: effect ", effect.ID, " is dropped from ",
                           *this);
  }
  return true;
}

// Calls every filter, also after one has refused.
bool BattleRole::PassesFilters(Effect& effect) {
  bool passes = true;
  for (std::size_t i = 0; i < _addEffectFilterFunc.size(); ++i)
    if (const EffectFilter filter = _addEffectFilterFunc[i]) passes &= filter(effect);
  return passes;
}

void BattleRole::Receive(Effect& effect) {
  Effect* const received = Replacement(effect);
  if (received && !received->ActOnArrival(*this)) Avatar::AddEffects({&received, 1});
}

// Returns `effect` when its caster has no replacement.
Effect* BattleRole::Replacement(Effect& effect) {
  const auto* row = effect.Caster ? effect.Caster->ReplaceEffectsConfigs.TryGetValue(effect.ID) : nullptr;
  if (!row || !effect.IsReplaceable()) return &effect;
  const auto level = TolvekCore::QNMath::ToInteger<std::int32_t>(Get(ERoleProperty::Level));
  Effect* replacement = Battle->BattleCreater.CreateEffect(*row, {level, 1, kEmpty});
  if (replacement) replacement->Init(effect.Caster, effect.ProcessData);
  return replacement;
}

void BattleRole::RemoveEffectFilter(const EffectFilter& func) {
  const auto found = std::ranges::find(_addEffectFilterFunc, func);
  if (found != _addEffectFilterFunc.end()) _addEffectFilterFunc.erase(found);
}

void BattleRole::DispelEffect(std::uint32_t disperMask, std::uint32_t disperEffectTypeMask,
                              std::int64_t effectSid) {
  EffectManager.ForEach([&](Effect& effect) {
    const bool meant =
        effectSid ? effect.ID == effectSid
                  : effect.EffectStatusMask & disperMask || effect.EffectTypeMask & disperEffectTypeMask;
    if (meant && effect.AsBattleEffect()) effect.Disperse = true;
  });
}

// ---- as text ----

std::string BattleRole::ToString() const {
  return (Camp == BattleDefine::MY_CAMP ? "M," : "E,") + ToText(UUID) + "," + ToText(Name) + "," +
         ToText(Position) + "," + ToText(Data ? Get(ERoleProperty::Hp) : 0);
}

std::string BattleRole::GetLogStr(std::string_view addStr) const {
  std::string text;
  const auto write = [&](const auto&... pieces) { (TolvekCore::AppendText(text, pieces), ...); };
  write(" ---------------------------------", Camp == BattleDefine::ENEMY_CAMP ? "Defebder" : "Attacker",
        Name, Data->Uid, "---------------------------------------- \r\n", addStr);
  write(" 位置: ", Position, " 方向: ", Direction, "\r\n");
  write(" 目标: ", Aggro && Aggro->Target() ? Aggro->Target()->Name : Text(), " 目的地：");
  if (AI) write(AI->Destination, " AI：", AI->Decision, "\r\n");
  write(" 属性: 生命：", Get(ERoleProperty::Hp), " 移动速度：", Get(ERoleProperty::MoveSpeed), "\r\n");
  write(" ----------------------------------------------------------------------------- \r\n\r\n");
  return text;
}

// ---- dummies ----

DummyRole::DummyRole(ZRBattle& battle, ERoleKind kind) : BattleRole(&battle, kind) {
  Mask = Bits(ESceneObjectMask::None);
}

void DummyRole::Init(BattleRole& caster, BattleSystem::ProcessData* processData) {
  Caster = &caster;
  ProcessData = processData;
  Position = caster.Position;
  Direction = caster.Direction;
  Data = caster.Data;
  Aggro = caster.Aggro;
  EffectManager.Enable = false;
}

void DummyRole::Update() {
  if (!_isStart) {
    OnDummyRoleStart();
    _isStart = true;
  }
  if (!OnDummyRoleUpdate()) OnDummyRoleEnd();
}

void DummyRole::OnDummyRoleEnd() { Scene->RemoveObject(*this); }

Roles& DummyRole::GetInteractiveAvatars(ERoleRelationType type, Roles& buffer, bool ignorDeath,
                                        bool isCanConfuse) {
  BattleRole* root = RootCaster();
  return root ? root->GetInteractiveAvatars(type, buffer, ignorDeath, isCanConfuse) : buffer;
}

DESCRIBE(BattleRole, Avatar) {
  READ_ONLY_LOCALS(Battle, Name, RoleConfig, m_battleIndex, ChargeTarget, EndChargeRange, summonMaster);
  PROPERTY(AutoFight, AutoFight);
  PROPERTY(CanManualCastOrdnanceSkill, CanManualCastOrdnanceSkill);
  METHOD("GetCd",
         [](const BattleRole& self, std::int64_t behavior) { return self.CdManager.GetCd(behavior); });
  METHODS(CheckDeath, GetAiEnable, SetAIEnable, GetEffectById, CheckEffectMark, ToString, GetLogStr);
}
DESCRIBE(DummyRole, BattleRole) {
  READ_ONLY_LOCALS(Caster);
  PROPERTY(RootCaster, RootCaster);
}

}  // namespace BattleSystem
