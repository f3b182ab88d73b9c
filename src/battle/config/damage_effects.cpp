#include "battle/config/damage_effects.h"

namespace BattleSystem {

DESCRIBE(DamageEffectConfig, BattleEffectConfig) {
  COLUMNS((FixedDamage, "added to what attack and defence give"), (FixedReduceDamageRate, "unused"),
          (SkillProperties, "properties of the attacker that add damage"), (SkillFactors, "factor of each"),
          (TargetProperties, "properties of the target that add damage"), (TargetFactors, "factor of each"),
          (AttackType, "what kind of hit it is"), (isShowPassive, "whether it is shown as passive"),
          (IsIgnoreDef, "unused"), (IsAffectedByTroops, "unused"),
          (IsBaseOnCaster, "whether the caster's property limits the damage, or the target's"),
          (UpperLimitProperties, "that property"), (UpperLimitCoefficient, "its factor; 0: no such limit"),
          (UpperLimitFixedValue, "another limit; 0: none"),
          (DamageAttribute, "element, for cooperation skills"),
          (ExFactor, "factor of what attack, defence and FixedDamage give"));
}
DESCRIBE(FixDamageEffectConfig, BattleEffectConfig) {
  COLUMNS((AttackType, "kinds of hits that change"), (IsForSelf, "whether it counts for hits on the unit"),
          (DamageFactor, "added to their factor"), (Probability, "chance, 0 to 1"));
}
DESCRIBE(PencentDamageEffectConfig, BattleEffectConfig) {
  COLUMNS((BaseDamage, "effect whose result is taken"), (Pencent, "how much of it"),
          (AffectType, "whether that hurts or heals"));
}
DESCRIBE(DisplaceDamageEffectConfig, BattleEffectConfig) {
  COLUMNS((TargetsSelection, "who takes it over"), (AttackTypes, "kinds of hits that are passed on"),
          (ShareValue, "share of the damage that the unit is spared; so far the others don't feel it"),
          (MaxValueRate, "most for each, as a share of its full hit points"),
          (IsHurtSelf, "whether the unit is hurt in full, too"));
}
DESCRIBE(ConditionDamageEffectConfig, BattleEffectConfig) {
  COLUMNS((Conditions, "conditions"), (IsCombine, "whether all must hold, or one"),
          (IsForSelf, "whether it counts for hits on the unit"), (DamageFactor, "added to their factor"));
}
DESCRIBE(CheckStatusDamageEffectConfig, BattleEffectConfig) {
  COLUMNS((CheckStatus, "statuses"), (IsCombine, "whether all must be there, or one"),
          (IsForSelf, "whether it counts for hits on the unit"), (DamageFactor, "added to their factor"));
}
DESCRIBE(ShareDamageEffectConfig, BattleEffectConfig) {
  COLUMNS((ShareValue, "share taken off the hit; each member then suffers a whole hit of its own"),
          (AttackTypes, "kinds of hits that are shared"));
}
DESCRIBE(ShareFilterEffectConfig, BattleEffectConfig) {
  COLUMNS((MaxShareCount, "most units"), (AttackRange, "how far it looks"), (RelationType, "who joins"),
          (HitObjectMask, "what can join"), (TargetPosLimit, "lines that can join"),
          (ShareEffects, "effects on each member"), (SortStyle, "what decides who goes first"),
          (SortOrder, "most or least first"), (isCycle, "unused"), (starPos, "unused"));
}
DESCRIBE(VampireEffectConfig, BattleEffectConfig) {
  COLUMNS((AttackType, "kind of hit that counts"), (conditionType, "what must happen"),
          (VampireValue, "share of the damage that heals"), (Probability, "chance, 0 to 1"));
}
DESCRIBE(RangeVampireEffectConfig, BattleEffectConfig) {
  COLUMNS((MaxShareCount, "most others"), (AttackRange, "how far the others may be"),
          (RelationType, "who the others are"), (HitObjectMask, "what can be healed"),
          (TargetPosLimit, "lines that can be healed"), (SortStyle, "what decides who goes first"),
          (SortOrder, "most or least first"), (AttackType, "kind of hit that counts"),
          (conditionType, "what must happen"), (VampireValue, "share of the damage that heals the unit"),
          (OtherVampireValue, "share of that healing for each of the others"),
          (Probability, "chance, 0 to 1"));
}
DESCRIBE(TearEffectConfig, BattleEffectConfig) {
  COLUMNS((AttackType, "kind of hit that counts"), (conditionType, "what must happen"),
          (VampireValue, "share of the damage that heals the attacker"));
}
DESCRIBE(PassiveSpurtEffectConfig, BattleEffectConfig) {
  COLUMNS((AttackTypes, "kinds of hits that splash"), (conditionType, "what must happen"),
          (VampireValue, "unused: each neighbour suffers a whole hit"),
          (MaxHitCount, "most neighbours; 0: all"), (AttackRange, "how far from the unit it splashes"),
          (RelationType, "whom it can hit"), (TargetPosLimit, "lines it can hit"),
          (isNotAggro, "whether the target itself is spared"));
}
DESCRIBE(ThornsEffectConfig, BattleEffectConfig) {
  COLUMNS((ThornValue, "share of the damage sent back"),
          (ConditionType, "RoleDamaged sends damage back, RoleBuffed effects"), (RelationType, "who gets it"),
          (AttackTypes, "kinds of hits that are sent back"), (Probability, "chance, 0 to 1"),
          (DispelEffectStatus, "statuses of effects that are sent back"),
          (DispelEffectTypes, "marks of effects that are sent back"));
}
DESCRIBE(ShieldEffectConfig, BattleEffectConfig) {
  COLUMNS((FixedShield, "strength in any case"), (ExtraProp, "properties of the caster that add strength"),
          (ExtraPropFactor, "factor of each"),
          (ShieldType, "StrengthSkill or IntellectSkill; others give it a strength of 1"),
          (ShieldCount, "unused: so far shields stop no hit"), (ShieldBreakEffect, "unused"),
          (TriggerSkills, "skills at its end"), (IsIncreaseHp, "whether what is left of it heals"));
}
DESCRIBE(HealEffectConfig, BattleEffectConfig) {
  COLUMNS((FixedHeal, "healing in any case"), (SkillProperties, "properties of the caster that add to it"),
          (SkillFactors, "factor of each"), (TargetProperties, "properties of the target that add to it"),
          (TargetFactors, "factor of each"), (HealType, "CU: the caster's healing power counts"));
}
DESCRIBE(RageEffectConfig, BattleEffectConfig) {
  COLUMNS((Properties, "Rage; nothing else changes"), (PropertyValues, "by how much"),
          (IsMults, "whether that is a share of what there is"));
}
DESCRIBE(IgnoreDefenceEffectConfig, BattleEffectConfig) {
  COLUMNS((AttackType, "kinds of hits that change"), (IsForSelf, "whether it counts for hits on the unit"),
          (IgnoreRate, "unused: so far no hit ignores defence"), (isPassive, "whether it is a passive"));
}
DESCRIBE(AttackInmunityEffectConfig, BattleEffectConfig) {
  COLUMNS((AttackType, "kinds of hits that fail"), (IsForSelf, "whether it counts for hits on the unit"),
          (InmunityTime, "how many; 0: any number"), (Probility, "chance, 0 to 1"));
}

}  // namespace BattleSystem
