#include "battle/sim/skills/skill.h"

#include <algorithm>

#include "base/methods.h"
#include "battle/effects/effect.h"
#include "battle/sim/skills/battle_utils.h"
#include "battle/sim/skills/bullet.h"
#include "battle/sim/units/chiefs.h"
#include "battle/sim/zr_battle.h"
#include "core/qn_utils.h"

namespace BattleSystem {
namespace {

// Where `unit` stands in the formation, seen from `from`, as EPosAreaType flags.
std::uint32_t AreasOf(const BattleRoleData& unit, const BattleRoleData& from) {
  constexpr int kLine = BattleDefine::FORMATION_LINE;
  constexpr EPosAreaType kRows[] = {EPosAreaType::LastRow, EPosAreaType::CurRow, EPosAreaType::NextRow};
  const int rows = unit.RowNumber - from.RowNumber;
  if (std::abs(rows) > 1) return 0;
  const int columns = unit.PositionIndex % kLine - from.PositionIndex % kLine;
  return Bits(kRows[rows + 1], std::abs(columns) <= 1 ? EPosAreaType::Circle1 : EPosAreaType::None);
}

}  // namespace

void BattleSkill::SetData(const BattleSkillConfig& config, const LevelVaryingExtension& ex,
                          ZRBattle& battle) {
  Config = &config;
  LvExtension = ex;
  this->battle = &battle;
}

void EffectSkill::SetData(const BattleSkillConfig& config, const LevelVaryingExtension& ex,
                          ZRBattle& battle) {
  using TolvekCore::QNUtils::CombineMask;
  BattleSkill::SetData(config, ex, battle);
  const auto& row = static_cast<const EffectSkillConfig&>(config);
  MaxHitCount = row.MaxHitCount;
  SetAttackRange(Value(row.AttackRange));
  HitObjectMask = CombineMask(row.HitObjectMask);
  RelationType = row.RelationType;
  AreaType = CombineMask(row.AreaType);
  TargetPosLimit = CombineMask(row.TargetPosLimit);
  EffectProbability = Value(row.EffectProbability);
  EffectInterval = Value(row.EffectInterval);
  if (row.Effects) SkillEffects = row.Effects;
  if (row.Bullets) Bullets = row.Bullets;
}

void EffectSkill::OnEvent(BattleRole& avatar, ProcessData* processData) {
  _hitcache.Targets.clear();
  const Scratch targets = battle->Borrow();
  GetSkillTaregts(avatar, *targets);
  AddEffectsOrBullets(avatar.Is<Bullet>() ? *avatar.RealUnit() : avatar, *targets, processData);
}

void EffectSkill::GetTargets(BattleRole& avatar, Roles& targetObjects) {
  const Scratch targets = battle->Borrow();
  GetSkillTaregts(avatar, *targets);
  if (targets->size() > MaxHitCount) targets->resize(MaxHitCount);
  for (BattleRole* target : *targets) {
    const bool counts = EffectProbability == 1 || EffectProbability > avatar.Battle->Random.randomDouble();
    if (counts && std::ranges::find(targetObjects, target) == targetObjects.end())
      targetObjects.push_back(target);
  }
}

void EffectSkill::GetSkillTaregts(BattleRole& caster, Roles& targets) {
  caster.GetInteractiveAvatars(RelationType, targets, true, true);
  GetAreaConditionTarget(caster, targets);
  GetConditinTarget(caster, targets);
  GetLastTargetFilter(caster, targets);
}

void EffectSkill::GetAreaConditionTarget(const BattleRole& caster, Roles& targets) const {
  if (!AreaType || !caster.Is<BattleChief>()) return;
  std::erase_if(targets, [&](const BattleRole* target) {
    return target->Is<BattleChief>() && !(AreasOf(*target->Data, *caster.Data) & AreaType);
  });
}

void EffectSkill::GetConditinTarget(const BattleRole& caster, Roles& targets) const {
  BattleUtils::BattleTargetFliter(caster, targets, AttackRangeSquared, TargetPosLimit, HitObjectMask);
}

void EffectSkill::AddEffectsOrBullets(BattleRole& caster, const Roles& targets, ProcessData* processData) {
  Roles& hit = _hitcache.Targets;
  auto triggerType = ESkillTriggerType::None;
  for (BattleRole* target : targets) {
    if (hit.size() >= MaxHitCount) break;
    hit.push_back(target);
    for (const BattleEffectConfig* row : SkillEffects) {
      const Effect* effect = target->SpawnEffect(row, LvExtension, caster, processData);
      if (effect && triggerType == ESkillTriggerType::None) triggerType = effect->Support();
    }
    for (const BulletConfig* row : Bullets) {
      Bullet* bullet = Launch(row, caster, *target, processData, RelationType);
      if (!bullet) continue;
      bullet->Name = caster.BulletName();
      if (!bullet->PosLimitMask) bullet->PosLimitMask = TargetPosLimit;
    }
  }
  if (!hit.empty()) caster.Raise(EActionEvent::SkillChooseTarget, this, &caster, &_hitcache, triggerType);
}

Bullet* EffectSkill::Launch(const BulletConfig* row, BattleRole& caster, BattleRole& target,
                            ProcessData* processData, ERoleRelationType relation) {
  Bullet* bullet = battle->BattleCreater.CreateBullet(row, LvExtension);
  if (!bullet) return nullptr;
  if (ITargetLock* lock = bullet->AsTargetLock()) lock->LockedTarget = &target;
  bullet->Init(caster, processData);
  bullet->TargetType = relation;
  bullet->HitObjectMask = HitObjectMask;
  bullet->LookAt(target.Position);
  bullet->MoveDir = bullet->Direction;
  battle->Scene->AddObject(*bullet);
  return bullet;
}

DESCRIBE(BattleSkill, BattleObject) { READ_ONLY_LOCALS(Config); }
DESCRIBE(EffectSkill, BattleSkill) { READ_ONLY_LOCALS(MaxHitCount, RelationType, AttackRangeSquared); }
DESCRIBE(TargetList, BattleObject) { READ_ONLY_LOCALS(Targets); }

}  // namespace BattleSystem
