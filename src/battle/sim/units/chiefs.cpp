/*
 * Builds fighting units out of a server record and a config row, and wires up what they attack and
 * cast with. ImportData keeps the record and finds the row. DoInit first turns the record into the
 * unit's numbers, because parts made after it read them, then adds passive effects, attacks and
 * skills, and for heroes and bosses an AI. Behaviours are entered in RoleBehaviors, the cooldown
 * system and the rage system, so a system has to exist before a behaviour is handed to it. A
 * summoned hero skips this path and is set up by its constructor.
 */
#include "battle/sim/units/chiefs.h"

#include "base/methods.h"
#include "battle/config/effects.h"
#include "battle/sim/demo_utils.h"
#include "battle/sim/minds/ai_kinds.h"
#include "battle/sim/minds/behavior.h"
#include "battle/sim/skills/battle_utils.h"
#include "battle/sim/skills/skill_systems.h"
#include "battle/sim/units/aggro.h"
#include "battle/sim/units/movers.h"
#include "battle/sim/zr_battle.h"
#include "core/log.h"

namespace BattleSystem {
namespace {

// The record holds fractions as whole ten-thousandths: 15000 becomes 1.5.
constexpr double Units(std::int64_t tenThousandths) { return double(tenThousandths) / 10000; }
// For bonuses that are stored as the part above 1: 2500 becomes the factor 1.25, and 0 becomes 1,
// which changes nothing.
constexpr double Rate(std::int64_t tenThousandths) { return Units(tenThousandths) + 1; }

// MoveSpeed already contains the ms bonus, by the same formula that OnRoleMSChange uses later;
// OriginMoveSpeed keeps the bare speed for it. The field ra is used twice, as the plain amount
// RageAdd and as the factor RA. Level is not scaled.
void SetProperties(BattleRoleData& data, const FightRoleData& r, const BattleRoleConfig& row) {
  using enum ERoleProperty;
  // clang-format off
  const std::pair<ERoleProperty, double> values[] = {
      {Hp, Units(r.Hp)}, {MaxHp, Units(r.MaxHp)}, {OriginMaxHp, Units(r.MaxHp)}, {OriginRealMaxHp, Units(r.MaxHp)},
      {Rage, Units(r.Anger)}, {MaxRage, 1000}, {RageAdd, Units(r.ra)}, {Level, r.Level},
      {Attack, Units(r.Attack)}, {Defense, Units(r.Defence)},
      {Hit, Units(r.Hit)}, {Dodge, Units(r.Dodge)}, {Crit, Units(r.Crit)}, {Tenacity, Units(r.Tenacity)},
      {F_Attack, Units(r.f_atk)}, {F_Defense, Units(r.f_def)},
      {T_Attack, Units(r.t_atk)}, {T_Defense, Units(r.t_def)},
      {E_Attack, Units(r.e_atk)}, {E_Defense, Units(r.e_def)},
      {TX_Attack, Units(r.tx_atk)}, {TX_Defense, Units(r.tx_def)},
      {I_Attack, Units(r.i_atk)}, {I_Defense, Units(r.i_def)},
      {DR, Rate(r.dr)}, {MS, Rate(r.ms)}, {RA, Rate(r.ra)}, {RHP, Rate(r.rhp)},
      {S_AT, Rate(r.s_at)}, {A_RA, Rate(r.a_ra)}, {S_RA, Rate(r.s_ra)},
      {SB, Units(r.sb)}, {LD, Units(r.ld)}, {II, Units(r.ii)}, {DD, Units(r.dd)},
      {CU, Units(r.cu)}, {ED, Units(r.ed)},
      {Aggro, row.Aggro}, {ChargeSpeedFactor, 1},
      {MoveSpeed, row.MoveSpeed * Rate(r.ms)}, {OriginMoveSpeed, row.MoveSpeed}};
  // clang-format on
  for (const auto& [property, value] : values) data.SetInitValue(property, value);
}

}  // namespace

OrdnanceLocalInfo::OrdnanceLocalInfo(BattleBehavior& behavior, std::int32_t level)
    : Behavior(&behavior), BehaviorID(behavior.ID), Level(level) {}

// The cast turns a negative curIndex into a huge number, so one comparison rejects both ends of
// the range.
BattleBehavior* AttackRotation::CurrentAttack() const {
  return std::size_t(curIndex) < attackBehaviorList.size() ? attackBehaviorList[curIndex] : nullptr;
}

// Steps before it reads, so with the order {2, 0, 1} and `order` at 0 the first call gives 0, the
// next 1, and then it wraps to 2. It leaves curIndex alone: the caller has to store the result
// there for CurrentAttack to change.
std::int32_t AttackRotation::NextAttackIndex() {
  if (++order >= std::ssize(attackBehaviorOrder)) order = 0;
  return attackBehaviorOrder.empty() ? 0 : attackBehaviorOrder[order];
}

// ---- every chief ----

void BattleChief::ImportData(FightRoleData& data, QNVector2d pos) {
  m_roleServerData = platform::Shared(&data);
  Position = pos;
  RoleConfig = &Required<BattleRoleConfig>(*Battle->ConfigManagerImpl, data.Sid);
}

void BattleChief::ImportData(FightRoleData& data, QNVector2d pos, std::span<const float, 2> offset) {
  // Turning by 180 degrees mirrors a formation for the side that faces the other way: the offset
  // (1, 2) puts an attacker at pos + (1, 2) and a defender at pos + (-1, -2).
  const bool defends = data.Camp == BattleDefine::ENEMY_CAMP;
  ImportData(data, pos + (defends ? BattleUtils::RotatePos(offset[0], offset[1], 180)
                                  : QNVector2d(offset[0], offset[1])));
}

BattleRoleData* BattleChief::CreateChiefRoleData() {
  FightRoleData& record = *m_roleServerData;
  // Has to come before the hit points are read below and in SetProperties. It changes the record
  // itself, which the unit shares with whoever passed it in: Hp 120000 with MaxHp 100000 becomes
  // 100000, so the unit starts with 10 of 10.
  record.Hp = std::min(record.Hp, record.MaxHp);
  auto* data = Battle->New<BattleRoleData>();
  data->Sid = record.Sid;
  data->Uid = record.Uid;
  data->Stage = record.Stage;
  data->LV = record.Level;
  data->PositionIndex = record.PositionIndex;
  data->RowNumber = data->GetRoleRows();
  data->ArmsType = EArmsType(record.SoldierType);
  data->RealMaxHp = Units(record.Hp);
  data->CollisionWeight = RoleConfig->CollisionWeight;
  data->CollisionRadius = RoleConfig->CollisionRadius;
  data->PosType = RoleConfig->PostitionType;
  SetProperties(*data, record, *RoleConfig);
  return data;
}

void BattleChief::TakeNameAndCamp() {
  Name = RoleConfig->Name;
  Camp = m_roleServerData->Camp;
}

// The count starts at 1 and includes skills that have no row, so ignoreIndex is a place in the
// record's list: 2 leaves out the second skill, and 0 leaves out none. PassiveSkills gets just the
// rows that were found, while SpawnEffect is called with a null row too.
void BattleChief::SetPassiveSkills() {
  PassiveSkills.clear();
  std::int32_t number = 0;
  for (const platform::Shared<SkillInfo>& skill : m_roleServerData->PassiveSkills) {
    if (++number == DemoUtils::ignoreIndex) continue;
    const auto* row = Battle->ConfigManagerImpl->GetConfigFromDic<BattleEffectConfig>(skill->SkillId);
    if (row) PassiveSkills.push_back(row);
    SpawnEffect(row, {skill->Level, m_roleServerData->Stage, kEmpty}, *this);
  }
}

// Reads the camp from the record because a pet asks this before TakeNameAndCamp has set its own
// Camp.
bool BattleChief::MayCastSkills() const {
  return !DemoUtils::BanEnemySkill || m_roleServerData->Camp == BattleDefine::MY_CAMP;
}

// Required throws when the id has no row, so callers that can meet an unknown id must check first,
// as InitSkillFromBattleBehaviorConfig does.
BattleBehavior* BattleChief::CreateBehavior(EBattleBehaviorType type, std::int64_t id, std::int32_t level,
                                            std::int32_t grade) {
  const auto& row = Required<BattleBehaviorConfig>(*Battle->ConfigManagerImpl, id);
  return Battle->BattleCreater.CreateBattleBehavior(type, &row, {level, grade, kEmpty});
}

// Needs the cooldown system, which is why each DoInit makes that before it calls SetActiveSkills.
BattleBehavior* BattleChief::CreateAttack(std::int64_t id, std::int32_t level) {
  BattleBehavior* attack = CreateBehavior(EBattleBehaviorType::Attack, id, level, 1);
  m_CDSkillSystem->AddBehavior(attack);
  return attack;
}

// There is one SuperSkill slot, so a later skill takes the place of an earlier one there. The
// earlier one is not removed from the cooldown system.
BattleBehavior* BattleChief::CreateSuperSkill(EBattleBehaviorType type, const SkillInfo& skill,
                                              std::int32_t grade) {
  BattleBehavior* behavior = CreateBehavior(type, skill.SkillId, skill.Level, grade);
  RoleBehaviors[EBehaviorType::SuperSkill] = behavior;
  if (behavior->IsNeedCountDown && m_CDSkillSystem) m_CDSkillSystem->AddBehavior(behavior);
  return behavior;
}

// Looks for the row before it creates anything, as CreateBehavior would throw. The rage system is
// tested because a hero that started without an active skill has none; the skill then still gets
// its slot in RoleBehaviors.
bool BattleChief::InitSkillFromBattleBehaviorConfig(const SkillInfo& skillInfo) {
  if (!Battle->ConfigManagerImpl->Contains<BattleBehaviorConfig>(skillInfo.SkillId)) return false;
  BattleBehavior* skill = CreateSuperSkill(EBattleBehaviorType::HeroSkill, skillInfo, 0);
  if (m_rageSkillSystem) m_rageSkillSystem->AddBehavior(skill);
  return true;
}

// Needs Data for the level, so Init comes first. The rotation is a base of the unit itself, so the
// pointer kept here lives as long as the unit. With the order {2, 0, 1} the unit opens with the
// third attack of its row. The cooldowns wait for the start of the battle.
void BattleChief::CreateAttacks(AttackRotation& rotation) {
  rotation_ = &rotation;
  rotation.attackBehaviorList.clear();
  for (const BattleBehaviorConfig* row : RoleConfig->BossAttacks)
    rotation.attackBehaviorList.push_back(CreateAttack(row ? row->id : 0, Data->LV));
  rotation.attackBehaviorOrder.assign(RoleConfig->BossAttacksOrder.begin(),
                                      RoleConfig->BossAttacksOrder.end());
  rotation.order = 0;
  rotation.curIndex = rotation.attackBehaviorOrder.empty() ? 0 : rotation.attackBehaviorOrder[0];
  Scene->AddEvent(EBattleEvent::BattleStart, {this, &BattleChief::SetFirstAttackCds}, true);
}

// Only the attack whose turn it is gets its real cooldown; the others are held back by a very long
// one. With cooldowns 3, 5 and 0 and the first attack current, they get 3, 9999 and none: an
// attack without a cooldown is left out even when it isn't its turn.
void BattleChief::SetFirstAttackCds(EventArgs) {
  for (const BattleBehavior* attack : rotation_->attackBehaviorList) {
    if (attack->Cd == 0) continue;
    CdManager.SetCd(attack->ID,
                    attack == rotation_->CurrentAttack() ? attack->Cd : AttackRotation::kNotItsTurn);
  }
}

void BattleChief::StartAI(BattleAI& ai, double attackRange) {
  ai.Init(*this);
  ai.SetAlertRange(BattleDefine::COMMON_ALERT_RANGE);
  ai.SetAttackRange(0, attackRange);
}

// A defender's summons join the defenders of its own wave, m_battleIndex; attackers have no waves,
// so AddAttack takes none. The side is the summoner's, so its Camp must be set before this.
void BattleChief::CreateSummonHero() {
  for (const BattleRoleConfig* row : RoleConfig->Summon) {
    auto* summon = Battle->New<BattleSummonHero>(*Battle, m_battleIndex);
    summon->ImportData(*this, row);
    summon->DoInit();
    Camp == BattleDefine::ENEMY_CAMP ? Battle->AddDefenser(m_battleIndex, *summon)
                                     : Battle->AddAttack(*summon);
    Battle->AddSummonHero(*summon);
  }
}

// ---- heroes ----

void BattleHero::DoInit() {
  // Init must be first: ChiefCollision copies the radius and weight from Data when it is made. The
  // cooldown system must stand before SetActiveSkills fills it, and it is started once the attacks
  // and the skill are in.
  Init(RoleBehaviors[EBehaviorType::Idle], CreateChiefRoleData());
  Collision = Battle->New<ChiefCollision>(*this);
  Aggro = Battle->New<ChiefAggro>(*this);
  Repel = Battle->New<BattleRepel>(*this);
  OutsideForce = Battle->New<ForceManager>(*this);
  TakeNameAndCamp();
  m_CDSkillSystem = Battle->New<CDSkillSystem>(*this);
  SetPassiveSkills();
  SetActiveSkills();
  m_CDSkillSystem->OnStart();
  StartAI(*Battle->New<HeroAI>(*this), RoleConfig->AttackMaxRange);
}

// A row with BossAttacks gives the hero a rotation, and the record's NormalAtk is then ignored.
// Otherwise rotation_ stays null, and a record without NormalAtk leaves the Attack slot as it was.
// The rage system is made only for a hero that has an active skill and may cast it.
void BattleHero::SetActiveSkills() {
  const FightRoleData& record = *m_roleServerData;
  IsMultipleAttack = RoleConfig->BossAttacks.size() > 0;
  if (IsMultipleAttack)
    CreateAttacks(*this);
  else if (record.NormalAtk)
    RoleBehaviors[EBehaviorType::Attack] = CreateAttack(record.NormalAtk->SkillId, record.NormalAtk->Level);
  if (!record.ActiveSkill || !MayCastSkills()) return;
  BattleBehavior* skill = CreateSuperSkill(EBattleBehaviorType::HeroSkill, *record.ActiveSkill, record.Stage);
  m_rageSkillSystem = Battle->New<RageSkillSystem>(*this);
  m_rageSkillSystem->OnStart();
  m_rageSkillSystem->AddBehavior(skill);
}

void BattleHero::Update() {
  BattleRole::Update();
  // Death is tested after the base update, so a hero that died in this very frame no longer runs
  // its rage skill.
  if (m_rageSkillSystem && !CheckDeath()) m_rageSkillSystem->Update();
}

void BattleHero::AddEffects(std::span<Effect* const> effects) {
  BattleRole::AddEffects(effects);
  // The system is still null while SetPassiveSkills runs in DoInit, and stays null for a hero
  // without an active skill.
  if (m_rageSkillSystem) m_rageSkillSystem->RefreshRoleCalmStatus();
}

void BattleHero::InitAddEvent() {
  AddEvent(EBattleRoleEvent::RoleDRChange, {this, &BattleHero::OnRoleDRChange});
  AddEvent(EBattleRoleEvent::RoleMSChange, {this, &BattleHero::OnRoleMSChange});
}

// DR is already a factor around 1, so a bonus of 2500 in the record gives a speed of 1.25. An
// attack that is running keeps the speed it started with.
void BattleHero::OnRoleDRChange(EventArgs) { currentAttack_SPEED = float(Get(ERoleProperty::DR)); }

// Starts from the original speed and not from the current one, so changes don't pile up: with an
// original speed of 4, MS 1.5 gives 6, and back at 1 it gives 4 again.
void BattleHero::OnRoleMSChange(EventArgs) {
  Data->Set(ERoleProperty::MoveSpeed, Get(ERoleProperty::OriginMoveSpeed) * Get(ERoleProperty::MS));
}

// ---- bosses ----

// A boss's cooldown system is never started: only the attacks of its rotation begin with a cooldown.
void BattleBoss::DoInit() {
  Init(RoleBehaviors[EBehaviorType::Idle], CreateChiefRoleData());
  Collision = Battle->New<ChiefCollision>(*this);
  Aggro = Battle->New<ChiefAggro>(*this);
  TakeNameAndCamp();
  m_CDSkillSystem = Battle->New<CDSkillSystem>(*this);
  // Made before SetActiveSkills, which adds the skill to it without a null check, and started
  // after that. Update relies on it too, so DoInit must have run before the first update.
  m_rageSkillSystem = Battle->New<RageSkillSystem>(*this);
  SetPassiveSkills();
  SetActiveSkills();
  m_rageSkillSystem->OnStart();
  StartAI(*Battle->New<BossAI>(*this), RoleConfig->CollisionRadius + 2);
  // Overrides the row's weight after ChiefCollision took its copy. Neighbours compare themselves
  // with this value, so a unit of weight 20 or less steps aside for the boss; the boss's own copy
  // doesn't matter, as it never picks a neighbour.
  Data->CollisionWeight = 20;
}

void BattleBoss::SetActiveSkills() {
  const FightRoleData& record = *m_roleServerData;
  CreateAttacks(*this);
  if (!record.ActiveSkill || !MayCastSkills()) return;
  m_rageSkillSystem->AddBehavior(
      CreateSuperSkill(EBattleBehaviorType::BossSkill, *record.ActiveSkill, record.Stage));
}

void BattleBoss::Update() {
  BattleRole::Update();
  m_rageSkillSystem->Update();
}

// ---- pets ----

void BattlePet::DoInit() {
  Init(RoleBehaviors[EBehaviorType::Idle], CreateChiefRoleData());
  Aggro = Battle->New<ChiefAggro>(*this);
  m_CDSkillSystem = Battle->New<CDSkillSystem>(*this);
  SetPassiveSkills();
  SetActiveSkills();
  m_CDSkillSystem->OnStart();
  TakeNameAndCamp();
}

void BattlePet::SetActiveSkills() {
  // A plain pointer into the record that m_roleServerData holds, so it is valid only as long as
  // that is. With another kind of record the pet gets no basic attack either.
  m_petServerData = dynamic_cast<OrdnanceData*>(m_roleServerData.Get());
  if (!m_petServerData)
    return TolvekCore::Log::Error("pet ", Data->Sid, " has no OrdnanceData: it gets no skills");
  RoleBehaviors[EBehaviorType::Attack] = CreateAttack(m_petServerData->attackID, Data->LV);

  petSkillInfo.Clear();
  if (!MayCastSkills()) return;
  int number = 0;
  for (const auto [slot, id] : m_petServerData->ordnance_useSkillDic->Entries) {
    if (id == 0) continue;
    // The number goes up before the level is looked up, so a skill without a level still uses up
    // its key. With the ids 0, 7 and 8, where 7 has no level, PetSkill(0) stays unset and 8 goes
    // to PetSkill(1). Empty slots use up none.
    const EBehaviorType key = BehaviorTable::PetSkill(number++);
    const std::int32_t* level = m_petServerData->ordnance_activeSkillDic->Find(id);
    if (!level) continue;
    BattleBehavior* skill = CreateBehavior(EBattleBehaviorType::PetSkill, id, *level, 1);
    RoleBehaviors[key] = skill;
    m_CDSkillSystem->AddBehavior(skill);
    petSkillInfo.Set(id, {*skill, *level});
  }
}

// ---- summoned heroes ----

BattleSummonHero::BattleSummonHero(ZRBattle& battle, std::int32_t battleIndex)
    : BattleChief(battle, ERoleKind::SummonHero, battleIndex) {
  // DoInit is empty for this kind, so Init doesn't run and the constructor itself supplies the
  // data and the idle behaviour that the base class works with.
  Data = battle.New<BattleRoleData>();
  defaultBehavior = RoleBehaviors[EBehaviorType::Idle];
  CurrentBehavior = defaultBehavior;
}

// m_roleServerData stays null, so methods that read the record, such as GetPositionIndex and
// TakeNameAndCamp, must not be called on a summoned hero.
void BattleSummonHero::ImportData(BattleChief& master, const BattleRoleConfig* summonCfg) {
  Master = &master;
  RoleConfig = summonCfg;
}

DESCRIBE(BattleChief, BattleRole) {
  READ_ONLY_LOCALS(Summons, m_roleServerData);
  METHODS(GetPositionIndex);
}
DESCRIBE(BattleHero, BattleChief) {
  READ_ONLY_LOCALS(IsMultipleAttack);
  PROPERTY(IsTroop, IsTroop);
}
DESCRIBE(BattleBoss, BattleChief) {}
DESCRIBE(BattlePet, BattleChief) {}
DESCRIBE(BattleSummonHero, BattleChief) { READ_ONLY_LOCALS(Master); }

}  // namespace BattleSystem
