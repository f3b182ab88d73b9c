/*
 * Describes the columns of the effects that deal, change, share or pass on damage.
 * DamageEffectConfig is the hit itself, and its Can... flags decide which other effects, such as
 * splashing, thorns or final changes, may act on it. Several effects don't hold damage numbers of
 * their own but refer to another effect that does the damage. The descriptions are split between
 * BattleSystemConfig and the global namespace just as the structs are in the header. Followed
 * marks some references to other rows and not others, so copy a column's marks deliberately.
 */
#include "battle/altconfig/damage_effects.h"

namespace BattleSystemConfig {

// Works on a hit only if that hit allows it through DamageEffectConfig's CanBeFinalDamageEffect.
// The columns fall into conditions (distance, marks, statuses, skills, chance), changes (the
// Final... columns) and limits on how often it works.
DESCRIBE(FinalDamageEffectConfig, BattleEffectConfig) {
  // Several columns depend on one another. IgnoreDamageType makes eventType irrelevant.
  // CheckTarget takes the word "Reciver" in just that spelling. With two marks in CheckEffectType
  // and a unit that has one of them, the check passes if IsCheckEffectTypeCombine is false and
  // fails if it is true. CasterPropertyValues gives the factor of each entry in CasterProperties,
  // so both lists need the same order and length. If AddLayerFinalDamagePercent is 0.1 and
  // MaxAddLayer is 3, five layers still add 0.3.
  COLUMNS((ComparerDisType, "how the distance is compared"), (ComparerDis, "with what"),
          (CheckSexType, "sex of the attacker"), (FinalDamagePercent, "change of the damage"),
          (FinalCritBonus, "change of critical damage"), (FinalHitRate, "added to the chance to hit"),
          (FinalCritRate, "added to the chance of a critical hit"),
          (FinalHeartRate, "added to the chance to strike the heart"),
          (eventType, "kinds of damage; -1: all"), (CheckEffectIDs, "damage effects that it counts for"),
          (CheckTarget, "whose effects are checked: \"Reciver\" or \"Attacker\""),
          (CheckTargetEffects, "effects that must be there"),
          (IsForSelf, "whether it counts for hits on the unit that has it"),
          (StatisticsTimesId, "count that it goes by"), (MaxExecTimes, "most times it works"),
          (CheckCasterEffectType,
           "whose marks are checked; 0: the target's, 1: the caster's, 2: the damage effect's"),
          (CheckEffectType, "marks"), (IsCheckEffectTypeCombine, "whether all must be there, or one"),
          (CheckCasterStatus,
           "whose statuses are checked; 0: the target's, 1: the caster's, 2: the damage effect's"),
          (CheckStatus, "statuses"), (IsCheckStatusCombine, "whether all must be there, or one"),
          (CostBuffLayersOfBuffId, "effect whose layers it uses up"),
          (CostBuffLayersOfCount, "how many of them"), (IgnoreDamageType, "whether eventType doesn't matter"),
          (ComparerConfig, "a condition"),
          (FinalIgnoreArmsRestraint, "whether kinds of troops no longer beat each other"),
          (EffectApparatus, "whether it counts for siege engines"), (CheckSkillType, "kinds of skills"),
          (Probabilitys, "chance, 0 to 1"), (ProbabilityEffectConfig, "effect that decides the chance"),
          (SkillType, "kinds of skills that it hears of"),
          (CasterProperties, "properties of the caster that add to it"),
          (CasterPropertyValues, "factor of each"), (CheckAddLayerRoleStatus, "whether statuses add layers"),
          (CheckAddCasterStatus, "whether these are the caster's"), (AddLayerRoleStatus, "these statuses"),
          (AddLayerFinalDamagePercent, "change that each layer adds"), (MaxAddLayer, "most layers added"),
          (CheckAggroTarget, "whether the target must be the one that the unit fights, or another"),
          (SuccessEffects, "effects given when it works"), (CondFilterSkillConfig, "who it counts for"),
          (MaxMaxExecTImes, "most times it works, second limit"),
          (PVEDamageAdd, "more damage in battles against the computer"),
          (DamageCount, "hits that it takes for each step"), (AccordingDamage, "change at each step"),
          (TakeEffectType, "kinds of damage that it works on"),
          (EffectSuperSkillCount, "whether active skills count as hits, or passive ones"),
          (CheckDamageEffectIDs, "damage effects that count as hits"));
}
DESCRIBE(EasyHurtEffectConfig, BattleEffectConfig) {
  // The damage added is a share of the damage that came in: 0.2 of a hit of 200 is 40.
  // DamageEffectConfig deals it to whoever TargetFilterConfig finds, and DamageTriggerType picks
  // the moment.
  COLUMNS((DamagePercent, "share of the damage that is added"), (DamageTypes, "kinds of damage that count"),
          (CheckSkillType, "kinds of skills that count"), (DamageEffectConfig, "effect that does the damage"),
          (TargetFilterConfig, "who is hurt"), (DamageTriggerType, "whether it is done later or at once"));
}
DESCRIBE(IgnoreDefenceEffectConfig, BattleEffectConfig) {
  // IgnoreTimes uses -1 for no limit, and AttackType uses -1 for all kinds. The two have nothing
  // to do with each other.
  COLUMNS((AttackType, "kinds of damage; -1: all"),
          (IsForSelf, "whether it counts for hits on the unit that has it"),
          (IgnoreScale, "share of the defence ignored"), (IgnoreTimes, "how often it works; -1: always"),
          (EffectApparatus, "whether it counts for siege engines"));
}
// Without columns of its own; a row differs from others just by what the base holds, such as
// duration, statuses and marks.
DESCRIBE(IgnoreFallThroughEffectConfig, BattleEffectConfig) {}
DESCRIBE(DamageTearingEffectConfig, BattleEffectConfig) {
  // LinkEffect is meant to be a DamageTearingLinkEffectConfig, which holds the share that is
  // passed on. This row just says which effects tie and untie the units.
  COLUMNS((LinkEffect, "effect that links"), (UnLinkEffect, "effect that unlinks"),
          (DamageTypes, "kinds of damage; -1: all"));
}
DESCRIBE(DamageTearingLinkEffectConfig, BattleEffectConfig) {
  // TriggerOnSendDamage turns the direction round: false reacts to damage the linked unit takes,
  // true to damage it does.
  COLUMNS((DamageTypes, "kinds of damage; -1: all"), (TearingValue, "share of the damage"),
          (TriggerOnSendDamage, "whether it works on damage done, not taken"));
}
DESCRIBE(SputterEffectConfig, BattleEffectConfig) {
  // The splash is searched from the unit that was hit, not from the attacker, so a skill written
  // for the caster's position finds other units here. A hit of 200 with SputterValue 0.25 splashes
  // 50, and the damage takes the kind in SputterDamageType, not that of the hit.
  COLUMNS((DamageTypes, "kinds of damage that splash; -1: all"),
          (SputterDamageType, "kind of damage that they become"), (SputterValue, "share of the damage"),
          (SputterProbability, "chance, 0 to 1"),
          (SputterSkillConfig, "who is splashed, seen from the unit hit"),
          (DamageEffectConfig, "effect that does the damage", Followed),
          (CheckDamageId, "damage effects that splash"), (AddEffectConfig, "effects on whoever is splashed"));
}
DESCRIBE(ThornsEffectConfig, BattleEffectConfig) {
  // ConditionType chooses which damage is answered and RelationType who pays for it; they are set
  // separately. ThornValue 0.1 turns a hit of 300 into 30.
  COLUMNS((ConditionType, "whether it answers damage done or taken"), (RelationType, "whom it hits"),
          (AttackTypes, "kinds of damage; -1: all"), (ThornValue, "share of the damage"),
          (DamageEffectConfig, "effect that does the damage", Followed));
}
DESCRIBE(TransmitDamageEffectConfig, BattleEffectConfig) {
  // The share that runs on isn't here but in the linked TransmitEffectConfig, as TransmitPercent;
  // this row sets how many units it reaches.
  COLUMNS((TransmitNum, "how many units"), (TransmitEffectConfig, "effect that links them", Followed),
          (TransmitEffectViewConfig, "shown between them", Exported("long")));
}

}  // namespace BattleSystemConfig

using BattleSystemConfig::BattleEffectConfig;

// Most flags are permissions that start as false, so an effect such as splashing needs both its
// own row and the matching flag on the hit.
DESCRIBE(DamageEffectConfig, BattleEffectConfig) {
  // Keep the order of the columns: many texts lean on the one before, such as "seconds before
  // that", "added to the chance of that" or "the same for archers", and would mislead if moved.
  // Mind the direction of the flags too: UnEffectByWarpath switches an influence off when true,
  // while CanBeIgnoreDefence lets one in. If EffectTypePercent is 0.1 and MaxEffectTypeCount is 3,
  // five matching effects add 0.3, not 0.5.
  COLUMNS(
      (TriggerOnStart, "whether it also works when it is given"),
      (FixedReduceDamageRate, "share by which the damage is reduced in any case"),
      (SkillFactors, "factor of the skill"), (DamageType, "kind of damage"),
      (UseCasterTroops, "whether the caster's soldiers add damage"),
      (baseTroopsCauseDamageType, "which soldiers are counted"),
      (baseTroopsCauseDamageFactor, "factor of their number"),
      (baseTroopsCauseDamageFixedTroops, "number taken in their place"),
      (IgnoreDefScale, "share of the defence ignored"), (IgnoreShield, "whether shields are ignored"),
      (IsAffectedByTroops, "whether the number of troops counts"),
      (IsRepelled, "whether it throws the target back", Exported("bool")),
      (DefaultRepelledConfig, "how it throws back: five numbers", Exported("float[]")),
      (ArcherRepelledConfig, "the same for archers", Exported("float[]")),
      (LancerRepelledConfig, "the same for lancers", Exported("float[]")),
      (RiderRepelledConfig, "the same for riders", Exported("float[]")),
      (RepelledDelay, "seconds before that"), (DamageFactor, "more or less damage, as a share"),
      (IsCheckEffectType, "whether effects on the target add damage"),
      (IsStartCheckEffectType, "whether that is worked out when it is given"),
      (CheckEffectType, "marks of these effects"), (CheckEffectStatus, "statuses that count as well"),
      (EffectTypePercent, "damage that each adds"), (MaxEffectTypeCount, "most that count"),
      (EffectStartAudioDeltaTime, "seconds before the sound at its start"),
      (EffectStartAudioId, "sound at its start"),
      (EffectEndAudioDeltaTime, "seconds before the sound at its end"),
      (EffectEndAudioId, "sound at its end"), (CanSputter, "whether it can splash"),
      (CanDodged, "whether it can be dodged"), (HitRate, "added to the chance to hit"),
      (CanCrit, "whether it can be critical"), (CritRate, "added to the chance of that"),
      (CanHeart, "whether it can strike the heart"), (HeartRate, "added to the chance of that"),
      (CanDoubleHit, "whether it can strike twice"), (CanInjuredDeath, "whether the wounded can die of it"),
      (CanHitEvent, "whether others hear of the hit"), (IgnoreStatus, "statuses that don't protect from it"),
      (IgnoreSimpleImmuneDamage, "whether simple immunity doesn't protect from it"),
      (CanBeIgnoreDefence, "whether effects that ignore defence count for it"),
      (CanBeFinalDamageEffect, "whether effects on final damage count for it"),
      (DeathOrCritEffects, "effects on the caster after a kill or a critical hit"),
      (CanVampire, "whether life can be stolen with it"), (CanThorn, "whether it can be sent back"),
      (CanWave, "whether the damage varies"), (WaveRange, "how far"),
      (AffectedByTargetHp, "whether the target's hit points count"),
      (AffectedByFloor, "whether fewer troops mean more damage"),
      (AffectedFactor, "factor of the share of troops"), (AffectedMaxFactor, "most of that factor"),
      (CanDifProperty, "whether a difference between properties counts"), (DifProperty, "the property"),
      (DifPropertyTimes, "factor of the difference"), (IsVampireDamage, "whether it steals life itself"),
      (VampirePercent, "share that it steals"), (VampireConfig, "effect that heals with it"),
      (UseOpenProperty, "whether properties count as they were at the start of the battle"),
      (HitEffectReciver, "whether the effects of a hit go to the target"),
      (HitEffectConfig, "effects of a hit"), (UnEffectByWarpath, "whether fighting spirit doesn't count"),
      (SearchSkillConfig, "who takes more damage"), (SearchAdditionPercent, "how much more"),
      (DeathEffects, "effects on the caster after a kill"),
      (AddBattleComparerConfigs, "conditions that each add damage"), (AddPerDamage, "share that each adds"),
      (AddPerMaxDamage, "most that they add"), (CurBuffCount, "layers at present"),
      (HealSkillConfig, "who is healed"), (SkillType, "kind of skill"),
      (PVEDamageAdd, "more damage in battles against the computer"),
      (IgnoreInmunity, "whether immunity doesn't protect from it"));
}
DESCRIBE(PencentDamageEffectConfig, BattleEffectConfig) {
  // hpType picks the amount that AppendageInjuryPercent is a share of. For a unit with 400 of 1000
  // hit points and a share of 0.1, type 1 adds 60, type 2 adds 100 and type 3 adds 40; type 0 adds
  // nothing.
  COLUMNS(
      (BaseDamage, "that effect", Followed), (Pencent, "how much of it"),
      (hpType, "more by hit points; 0: none, 1: by those lost, 2: by the full ones, 3: by the present ones"),
      (AppendageInjuryPercent, "share of these hit points"), (RelationType, "who is hit"),
      (eventTarget, "event at which it works"), (isStatistics, "whether it counts in the statistics"));
}
DESCRIBE(CommonDamageEffectConfig, BattleEffectConfig) {
  // The change by distance is held between MinDamagePercentOfDis and MaxDamagePercentOfDis: a
  // computed 0.5 with a most of 0.3 counts as 0.3. The Sputter columns need EnableSputter.
  COLUMNS((AttackType, "kinds of damage; -1: all"), (DamageFactorOfDis, "change by distance"),
          (MaxDamagePercentOfDis, "most change"), (MinDamagePercentOfDis, "least change"),
          (CasterEffects, "effects on the caster when damage is done", Followed),
          (EnableSputter, "whether it splashes"), (SputterProbability, "chance of that"),
          (SputterConditionFilterSkills, "who is splashed"),
          (SputterNum, "share of the damage that splashes"),
          (EffectApparatus, "whether it counts for siege engines"));
}
DESCRIBE(CommonBulletEffectConfig, BattleEffectConfig) {
  // AttackType is a single kind here, not a list, so the -1 for all kinds used in other tables has
  // no place.
  COLUMNS((AttackType, "kind of damage"), (DamageAttenuationScale, "share of the damage lost at each hit"),
          (MaxPierceCount, "most targets pierced"), (PierceAngle, "angle in which they are"),
          (PierceRadius, "distance in which they are"),
          (TargetPierceEffects, "effects on each of them", Followed), (PierceProbability, "chance, 0 to 1"));
}
DESCRIBE(DamageBindingEffectConfig, BattleEffectConfig) {
  // MaxLayer stops the growth: with TearingValue 0.1 and MaxLayer 5, it ends at five layers
  // however often the damage comes.
  COLUMNS((DamageTypes, "kinds of damage"), (TearingValue, "how much it grows"), (MaxLayer, "most layers"));
}
DESCRIBE(DetonateEffectConfig, BattleEffectConfig) {
  // DamageEffectConfig holds the damage of each entry in DetonateStatus, so adding a status calls
  // for an effect at the same place in the other list.
  COLUMNS((DetonateStatus, "the statuses"), (DamageEffectConfig, "the damage of each"),
          (AdditionPercent, "more damage"));
}
DESCRIBE(ReduceHpPercentEffectConfig, BattleEffectConfig) {
  // HealHpPercent limits what is taken, in spite of its name; giving the points to the unit is the
  // work of HealEffectConfig.
  COLUMNS((ReduceHpPercent, "that share"), (HealHpPercent, "most that is taken"),
          (eventType, "event at which it works"), (DamageTypes, "kinds of damage; -1: all"),
          (IsCrit, "whether the hit must be critical"),
          (DamageEffectConfig, "effect that takes them", Followed),
          (HealEffectConfig, "effect that gives them to the unit", Followed));
}
DESCRIBE(ShareDamageEffectConfig, BattleEffectConfig) {
  // SharePercent is described as a chance, not as the size of the share. TriggerCount and
  // TriggerCD limit how often and how closely sharing can follow.
  COLUMNS((SearchSkillConfig, "who they are"), (SharePercent, "chance, 0 to 1"),
          (DamageEffectConfig, "effect that does the damage"), (TriggerCount, "how often"),
          (TriggerCD, "seconds between"), (DamageTypes, "kinds of damage; -1: all"));
}
DESCRIBE(TransmitEffectConfig, BattleEffectConfig) {
  // RelationEffectConfigs lists effects whose life is tied to the chain, so they go when it does.
  // With TransmitPercent 0.5, a hit of 200 sends on 100.
  COLUMNS((DamageEffectConfig, "effect that does the damage", Followed),
          (RelationEffectConfigs, "effects that end with the chain", Followed),
          (DamageTypes, "kinds of damage that run on"), (TransmitPercent, "share that runs on"));
}
