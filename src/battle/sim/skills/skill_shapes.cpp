#include "battle/sim/skills/skill_shapes.h"

#include "base/methods.h"
#include "battle/sim/creater.h"
#include "battle/sim/units/aggro.h"
#include "battle/sim/units/role.h"

namespace BattleSystem {

void AggroSkill::GetLastTargetFilter(BattleRole& caster, Roles& targets) {
  targets.clear();
  BattleRole* target = caster.Aggro ? caster.Aggro->Target() : nullptr;
  if (target && !target->CheckDeath()) targets.push_back(target);
}

void CircleSkill::SetData(const BattleSkillConfig& config, const LevelVaryingExtension& ex,
                          ZRBattle& battle) {
  EffectSkill::SetData(config, ex, battle);
  const auto& row = static_cast<const CircleSkillConfig&>(config);
  SetAttackInnerRange(Value(row.AttackInnerRange));
  AoeEffectId = row.AoeEffectId;
  EffectDelayTime = row.EffectDelayTime;
}

void CircleSkill::GetLastTargetFilter(BattleRole& caster, Roles& targets) {
  std::erase_if(targets, [&](const BattleRole* target) {
    const double distanceSquared = caster.Position.DistanceSquared(target->Position);
    return distanceSquared > AttackRangeSquared || distanceSquared < AttackInnerRangeSquared;
  });
}

DESCRIBE(AggroSkill, EffectSkill) {}
DESCRIBE(CircleSkill, EffectSkill) {
  READ_ONLY_LOCALS(AttackInnerRangeSquared, AoeEffectId, EffectDelayTime);
}
DESCRIBE(TargetLockSkill, EffectSkill) {}

BATTLE_SKILL(AggroSkill, AggroSkillConfig);
BATTLE_SKILL(CircleSkill, CircleSkillConfig);
BATTLE_SKILL(TargetLockSkill, TargetLockSkillConfig);

}  // namespace BattleSystem
