/*
 * Cuts a list of candidates down, in place, to the units that a shape or a condition covers. The
 * SetData methods let EffectSkill read the shared part of a row first and then add the numbers of
 * their own shape, which GetLastTargetFilter uses at the cast. The circle, sector and ray filters
 * only remove units and keep the order of the rest, while ConditionFilterSkill sorts before it
 * removes, and AggroSkill replaces the list altogether.
 */
#include "battle/sim/skills/skill_shapes.h"

#include "base/methods.h"
#include "battle/sim/creater.h"
#include "battle/sim/skills/battle_utils.h"
#include "battle/sim/units/aggro.h"
#include "battle/sim/units/role.h"
#include "core/math.h"

namespace BattleSystem {

void AggroSkill::GetLastTargetFilter(BattleRole& caster, Roles& targets) {
  // The incoming candidates are dropped, so the list ends with one unit or none; a caster without
  // Aggro hits nobody.
  targets.clear();
  BattleRole* target = caster.Aggro ? caster.Aggro->Target() : nullptr;
  if (target && !target->CheckDeath()) targets.push_back(target);
}

void CircleSkill::SetData(const BattleSkillConfig& config, const LevelVaryingExtension& ex,
                          ZRBattle& battle) {
  // Keep this call first: Value is handed neither ex nor battle, and it is the base that receives
  // both.
  EffectSkill::SetData(config, ex, battle);
  const auto& row = static_cast<const CircleSkillConfig&>(config);
  // The setter keeps the square, since the filter compares squared distances: an inner range of 3
  // is stored as 9.
  SetAttackInnerRange(Value(row.AttackInnerRange));
  AoeEffectId = row.AoeEffectId;
  EffectDelayTime = row.EffectDelayTime;
}

void CircleSkill::GetLastTargetFilter(BattleRole& caster, Roles& targets) {
  std::erase_if(targets, [&](const BattleRole* target) {
    const double distanceSquared = caster.Position.DistanceSquared(target->Position);
    // With squares of 25 and 9, a unit 4 away gives 16 and stays, while one 2 away gives 4 and
    // goes. An inner range of 0 removes nobody.
    return distanceSquared > AttackRangeSquared || distanceSquared < AttackInnerRangeSquared;
  });
}

void SectorSkill::SetData(const BattleSkillConfig& config, const LevelVaryingExtension& ex,
                          ZRBattle& battle) {
  EffectSkill::SetData(config, ex, battle);
  SetAngle(Value(static_cast<const SectorSkillConfig&>(config).Angle));
}

void SectorSkill::GetLastTargetFilter(BattleRole& caster, Roles& targets) {
  // Half the opening lies on each side, and cosines are compared instead of angles. For 90 degrees
  // the edge is about 0.707: a unit 30 degrees off the facing has 0.866 and stays, one 60 degrees
  // off has 0.5 and goes. This holds only while Direction has length one.
  const double edge = TolvekCore::QNMath::Cos(AngleRadian * 0.5);
  std::erase_if(targets, [&](const BattleRole* target) {
    const QNVector2d way = target->Position - caster.Position;
    // Unlike in the circle, a range of 0 means no limit here.
    const bool inRange = AttackRangeSquared == 0 || way.SqrMagnitude() < AttackRangeSquared;
    return !(inRange && caster.Direction.Dot(way.Normalized()) > edge);
  });
}

void RaySkill::SetData(const BattleSkillConfig& config, const LevelVaryingExtension& ex, ZRBattle& battle) {
  EffectSkill::SetData(config, ex, battle);
  const auto& row = static_cast<const RaySkillConfig&>(config);
  Width = Value(row.Width);
  // Offset is a view, so the numbers behind it must outlive its use by this skill.
  Offset = BattleUtils::ValuesOf(row.Offset, ex, battle);
}

void RaySkill::GetLastTargetFilter(BattleRole& caster, Roles& targets) {
  startPos = caster.Position;
  // The second number, the height, plays no part on the flat field. startPos was reset just
  // before, so the offsets of successive casts don't add up.
  if (Offset.size() == 3)
    startPos.Add(BattleUtils::PositionOffsetAdd(caster.Direction, {Offset[0], Offset[2]}));
  std::erase_if(targets, [&](const BattleRole* target) {
    const double distance = startPos.Distance(target->Position);
    // NaN for a unit on the very start, which is never hit; it must stay so.
    const double cos =
        TolvekCore::Smaller(caster.Direction.Dot((target->Position - startPos) / distance), 1.0);
    // The distance times the sine is how far the unit stands off the middle line, the distance
    // times the cosine how far ahead it is. With a Width of 2, a unit 3 ahead and 0.5 aside
    // passes, as 0.5 < 1, and its 9 is then compared with the squared range. Without the cap at 1,
    // rounding could put a negative number under the root and lose a unit straight ahead.
    return !(cos > 0 && distance * std::sqrt(1 - cos * cos) < Width * 0.5 &&
             (AttackRangeSquared == 0 || cos * (distance * (distance * cos)) < AttackRangeSquared));
  });
}

void ConditionFilterSkill::GetLastTargetFilter(BattleRole& caster, Roles& targets) {
  BattleUtils::BattleTargetSort(caster, targets, Row().SortStyle, Row().SortOrder);
  // Removal keeps the order, so those left are still sorted.
  std::erase_if(targets, [this](const BattleRole* target) { return !IsWanted(*target); });
}

bool ConditionFilterSkill::IsWanted(const BattleRole& unit) const {
  const ConditionFilterSkillConfig& row = Row();
  if (!BattleUtils::HasStatusAndMarks(unit, row.CheckEffectStatus, row.CheckEffectTypes)) return false;
  // A filled SelectedSid decides alone; neither army test below is reached.
  if (row.SelectedSid.size() > 0) return BattleUtils::HasRowAmong(unit, row.SelectedSid);
  // A unit without a RoleConfig fails as soon as a type is asked for.
  if (row.ExArmyType != EExArmyType::None &&
      !(unit.RoleConfig && unit.RoleConfig->ExArmyType == row.ExArmyType))
    return false;
  return BattleUtils::HasArmsAmong(unit, row.CheckArmyType);
}

DESCRIBE(AggroSkill, EffectSkill) {}
DESCRIBE(CircleSkill, EffectSkill) {
  READ_ONLY_LOCALS(AttackInnerRangeSquared, AoeEffectId, EffectDelayTime);
}
DESCRIBE(SectorSkill, EffectSkill) { READ_ONLY_LOCALS(AngleRadian); }
DESCRIBE(RaySkill, EffectSkill) { READ_ONLY_LOCALS(Width, startPos); }
DESCRIBE(ConditionFilterSkill, EffectSkill) {}
DESCRIBE(TargetLockSkill, EffectSkill) {}

BATTLE_SKILL(AggroSkill, AggroSkillConfig);
BATTLE_SKILL(CircleSkill, CircleSkillConfig);
BATTLE_SKILL(SectorSkill, SectorSkillConfig);
BATTLE_SKILL(RaySkill, RaySkillConfig);
BATTLE_SKILL(ConditionFilterSkill, ConditionFilterSkillConfig);
BATTLE_SKILL(TargetLockSkill, TargetLockSkillConfig);

}  // namespace BattleSystem
