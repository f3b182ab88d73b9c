/*
 * Carries out casts that do more than hit a filtered list: extra hits on a second group,
 * summoning, reviving, sending bullets and refilling a cast's locked targets. SetData keeps
 * pointers to rows and views of numbers, and OnEvent does the work. Candidates are put in order
 * first and cut to the limit afterwards. Summoning and reviving make room by setting the Hp of
 * units already there to 0 before they ask the battle for the next one, and both bullet skills
 * hand their bullets to the scene through Send.
 */
#include "battle/sim/skills/special_skills.h"

#include "battle/sim/skills/bullet.h"
#include "battle/sim/units/aggro.h"
#include "battle/sim/units/chiefs.h"
#include "battle/sim/zr_battle.h"

namespace BattleSystem {
namespace {

// Turns 0 into the largest size, so callers can compare with it without a special case; 3 stays 3.
std::size_t Limit(std::uint32_t maxHitCount) { return maxHitCount == 0 ? SIZE_MAX : maxHitCount; }

Roles& ChooseAround(const BattleUtils::SortedSearch& search, BattleRole& avatar, Roles& targets,
                    std::uint32_t maxHitCount) {
  // A list kept from an earlier choice must not mix with the new one. Both callers ignore the
  // result and read the list they passed in.
  targets.clear();
  return search.Choose(avatar, avatar.GetInteractiveAvatars(search.RelationType, targets, true, true),
                       Limit(maxHitCount));
}

// Makes room for one more.
template <class Units>
void KillOldest(const Units& units, std::size_t limit) {
  // Units must be listed oldest first. With 5 units and a limit of 3 the first three die, which
  // leaves two and one free place. With a limit of 0 the second test never fails, and the bound on
  // i ends the loop.
  for (std::size_t i = 0; i < units.size() && units.size() - i >= limit; ++i)
    units[i]->Data->Set(ERoleProperty::Hp, 0);
}

void Send(Bullet& bullet, BattleRole& avatar, ProcessData* processData, QNVector2d direction) {
  bullet.Init(avatar, processData);
  // Set after Init and before the bullet joins the scene, so it enters with its course already
  // given.
  bullet.Direction = bullet.MoveDir = direction;
  avatar.Scene->AddObject(bullet);
}

}  // namespace

// ---- SplitSkill ----

void SplitSkill::GetLastTargetFilter(BattleRole& caster, Roles& targets) {
  BattleUtils::BattleTargetSort(caster, targets, Row().SortStyle, Row().SortOrder);
}

void SplitSkill::OnEvent(BattleRole& avatar, ProcessData* processData) {
  // The ordinary cast must come first, because the extra choice below leaves out the units in
  // _hitcache.Targets.
  EffectSkill::OnEvent(avatar, processData);
  const SplitSkillConfig& row = Row();
  // Here 0 means no extra targets, not an unlimited number.
  if (row.ExMaxHitCount == 0) return;
  BattleUtils::Search search{row.ExRelationType, 0, TolvekCore::QNUtils::CombineMask(row.ExTargetPosLimit),
                             HitObjectMask};
  search.SetAttackRange(Value(row.ExAttackRange));
  const Scratch others = battle->Borrow();
  std::erase_if(search.Find(avatar, *others),
                [this](BattleRole* unit) { return std::ranges::count(_hitcache.Targets, unit) > 0; });
  // Cut only after the units already hit are gone: of 5 found, 2 of them hit before, 3 remain, and
  // a limit of 2 keeps the first two.
  if (others->size() > row.ExMaxHitCount) others->resize(row.ExMaxHitCount);
  for (BattleRole* unit : *others) {
    for (const BattleEffectConfig* effect : row.ExEffects)
      unit->SpawnEffect(effect, LvExtension, avatar, processData);
    for (const BulletConfig* bullet : row.ExBullets)
      Launch(bullet, avatar, *unit, processData, row.ExRelationType);
  }
}

// ---- SummonSkill ----

void SummonSkill::SetData(const BattleSkillConfig& config, const LevelVaryingExtension& ex,
                          ZRBattle& battle) {
  EffectSkill::SetData(config, ex, battle);
  PropertyValues = BattleUtils::ValuesOf(Row().PropertyValues, ex, battle);
}

void SummonSkill::OnEvent(BattleRole& avatar, ProcessData*) {
  auto* chief = avatar.As<BattleChief>();
  if (!chief || Row().SummonIndex.size() == 0) return;
  BattleUtils::GetRandomIntArrayByWeight(Row().SummonIndex, Row().RandomIndex, battle->Random, order_);
  std::size_t count = 0;
  for (const std::int32_t index : order_) {
    // An index outside Summons ends the whole cast instead of being skipped; a negative one
    // becomes huge in the conversion and ends it too.
    if (count >= Limit(MaxHitCount) || std::size_t(index) >= chief->Summons.size()) break;
    BattleSummonHero& summon = *chief->Summons[std::size_t(index)];
    // A summon that is refused does not count towards the limit, so the next in order gets its
    // chance.
    if (!MakeRoom(*chief, summon)) continue;
    battle->SummonHero(*this, *chief, summon, Row().Properties, PropertyValues, 1);
    ++count;
  }
}

bool SummonSkill::MakeRoom(BattleChief& master, BattleSummonHero& summon) const {
  const List<BattleSummonHero*>* present = battle->SummonHeroDic.TryGetValue(&master);
  if (!present) return true;
  const bool isPresent = std::ranges::count(*present, &summon) > 0;
  if (present->size() < Row().MaxCountAtTheSameTime) return !isPresent;
  // With a limit of 2 and two present, a summon that is one of them dies itself to be summoned
  // afresh, and the other stays. If it is a third one, KillOldest removes the first.
  isPresent ? summon.Data->Set(ERoleProperty::Hp, 0) : KillOldest(*present, Row().MaxCountAtTheSameTime);
  return true;
}

// ---- ResurrectSkill ----

void ResurrectSkill::SetData(const BattleSkillConfig& config, const LevelVaryingExtension& ex,
                             ZRBattle& battle) {
  EffectSkill::SetData(config, ex, battle);
  PropertyValues = BattleUtils::ValuesOf(Row().PropertyValues, ex, battle);
}

void ResurrectSkill::OnEvent(BattleRole& avatar, ProcessData*) {
  const Scratch dead = battle->Borrow();
  // With Self the caster is the only candidate. The cast to void gives both branches of the
  // conditional the same type.
  RelationType == ERoleRelationType::Self ? dead->push_back(&avatar)
                                          : void(avatar.GetDeathInteractives(RelationType, *dead));
  GetConditinTarget(avatar, *dead);
  GetLastTargetFilter(avatar, *dead);
  // The cut follows both filters, so unsuitable dead take up no places. The minimum keeps resize
  // from growing the list with null pointers: 2 dead without a limit stay 2.
  dead->resize(std::min(dead->size(), Limit(MaxHitCount)));
  for (BattleRole* unit : *dead) {
    // Looked up anew for each unit, so that those revived earlier in this loop can count towards
    // the limit.
    if (const Roles* revived = battle->ResurrectHeros.TryGetValue(&avatar))
      KillOldest(*revived, Row().MaxCountAtTheSameTime);
    // The unit leaves the dead before it is reborn, so the battle doesn't hold it as both.
    battle->RemoveDeathRole(*unit);
    battle->ReBirthRole(*this, avatar, *unit, Row().Properties, PropertyValues);
  }
}

void ResurrectSkill::GetLastTargetFilter(BattleRole& caster, Roles& targets) {
  BattleUtils::BattleTargetSort(caster, targets, Row().SortStyle, Row().SortOrder);
  std::erase_if(targets, [this](const BattleRole* unit) {
    // Both lists must accept the unit, unlike in ConditionFilterSkill, where SelectedSid replaces
    // the army tests.
    return !BattleUtils::HasArmsAmong(*unit, Row().CheckArmyType) ||
           !BattleUtils::HasRowAmong(*unit, Row().SelectedSid);
  });
}

// ---- BulletSkill ----

void BulletSkill::SetData(const BattleSkillConfig& config, const LevelVaryingExtension& ex,
                          ZRBattle& battle) {
  BattleSkill::SetData(config, ex, battle);
  const BulletRows& rows = static_cast<const BulletSkillConfig&>(config).Bullets;
  // Copies the pointers, not the rows, so the config must outlive the skill.
  Bullets.assign(rows.begin(), rows.end());
}

void BulletSkill::OnEvent(BattleRole& avatar, ProcessData* processData) {
  for (const BulletConfig* row : Bullets) {
    Bullet* bullet = avatar.Battle->BattleCreater.CreateBullet(row, LvExtension);
    if (!bullet) continue;
    // The condition also stores the target in the lock. Without one the bullet is passed over
    // before Send, so it never enters the scene, and the loop goes on with the next row.
    if (ITargetLock* lock = bullet->AsTargetLock(); lock && !(lock->LockedTarget = AggroTargetOf(avatar)))
      continue;
    Send(*bullet, avatar, processData, avatar.Direction);
  }
}

// ---- BombSkill ----

void BombSkill::SetData(const BattleSkillConfig& config, const LevelVaryingExtension& ex, ZRBattle& battle) {
  BulletSkill::SetData(config, ex, battle);
  const auto& row = static_cast<const BombSkillConfig&>(config);
  SkillEffects = row.Effects;
  MaxHitCount = row.MaxHitCount;
  ReadSearch(row, ex);
}

void BombSkill::OnEvent(BattleRole& avatar, ProcessData* processData) {
  const Scratch targets = avatar.Battle->Borrow();
  GetTargets(avatar, *targets);
  // The middle below needs at least one unit; with nobody chosen, no bullet is sent either.
  if (targets->empty()) return;
  for (BattleRole* unit : *targets)
    for (const BattleEffectConfig* row : SkillEffects)
      unit->SpawnEffect(row, LvExtension, avatar, processData);
  const QNVector2d centre = BattleUtils::CenterOf(*targets), way = (centre - avatar.Position).Normalized();
  for (const BulletConfig* row : Bullets) {
    Bullet* bullet = avatar.Battle->BattleCreater.CreateBullet(row, LvExtension);
    if (!bullet || bullet->AsTargetLock()) continue;
    Send(*bullet, avatar, processData, way);
    // Set last, so it replaces whatever position Init or the scene gave. With the caster at (0,
    // 0), targets at (4, 0) and (6, 0) and a PositionBias of 2, the middle is (5, 0) and the
    // bullet lands at (7, 0).
    bullet->Position = centre + way * PositionBias;
  }
}

void BombSkill::GetTargets(BattleRole& avatar, Roles& targetObjects) {
  // ChooseAround clears its list, while this method adds to the caller's, hence the separate one.
  const Scratch chosen = avatar.Battle->Borrow();
  ChooseAround(*this, avatar, *chosen, MaxHitCount);
  targetObjects.insert(targetObjects.end(), chosen->begin(), chosen->end());
}

// ---- TargetLockEvent ----

void TargetLockEvent::OnEvent(BattleRole& avatar, ProcessData* processData) {
  // The list is made once for a cast and refilled by later events, so processData must not be null
  // here.
  if (!processData->TargetLock) processData->TargetLock = avatar.Battle->New<Roles>();
  ChooseAround(*this, avatar, *processData->TargetLock, MaxHitCount);
}

DESCRIBE(SplitSkill, EffectSkill) {}
DESCRIBE(SummonSkill, EffectSkill) {}
DESCRIBE(ResurrectSkill, EffectSkill) {}
DESCRIBE(BulletSkill, BattleSkill) {}
DESCRIBE(BombSkill, BulletSkill) {}
DESCRIBE(TargetLockEvent, BattleSkill) {}

BATTLE_SKILL(SplitSkill, SplitSkillConfig);
BATTLE_SKILL(SummonSkill, SummonSkillConfig);
BATTLE_SKILL(ResurrectSkill, ResurrectSkillConfig);

}  // namespace BattleSystem
