#include "battle/altconfig/life_effects.h"

namespace BattleSystemConfig {

DESCRIBE(VampireEffectConfig, BattleEffectConfig) {
  COLUMNS((AttackTypes, "kinds of damage; -1: all"), (conditionType, "which of the two"),
          (VampireValue, "percent of the damage that heals"), (Probability, "chance, 0 to 1"),
          (HealEffectConfig, "effect that heals", Followed), (EffectInterval, "seconds between"),
          (IsVampireSender, "whether the caster of this effect is healed"),
          (MaxExecTimes, "most times it works"), (CondFilterSkillConfig, "who it counts for"));
}
DESCRIBE(FinalVampireEffectConfig, BattleEffectConfig) {
  COLUMNS((FinalVampirePercent, "how much"), (FinalVampireProbability, "change of the chance"),
          (IsForSelf, "whether it counts for the unit that has it"),
          (CheckEffectIDs, "damage effects that it counts for"),
          (SettleImmediately, "whether it is settled at once"));
}
DESCRIBE(VampireAddForceEffectConfig, BattleEffectConfig) {
  COLUMNS((VampireValue, "percent of the damage"), (EffectInterval, "seconds between"),
          (BattleEffectConfigs, "effects after damage"), (CheckEffectStatus, "statuses that count"),
          (CheckEffectType, "marks that count"), (CurrentTearingValue, "more damage"),
          (DamageTypes, "kinds of damage"), (isOverlay, "whether it adds up"));
}
DESCRIBE(ShieldEffectConfig, BattleEffectConfig) {
  COLUMNS((FixedShield, "damage it takes in any case"), (PropTargetType, "whose properties count"),
          (ExtraProp, "properties that add to it"), (ExtraPropFactor, "factor of each"),
          (IsAffectedFixedValue, "whether they change the fixed part, too"),
          (ExtraPropValueProp, "properties that change these factors"),
          (ExtraPropValueFactor, "factor of each"), (ShieldType, "kinds of damage; -1: all"),
          (ShieldCount, "hits it takes; 0: any number"),
          (ShieldBreakEffect, "shown when it breaks", Followed), (Effects, "effects with it", Followed),
          (BreakEffects, "effects when it breaks", Followed),
          (ChangeWithCountEffects, "effects with as many layers as hits are left"),
          (HealDamageEffect, "effect that heals what it took"), (HealFactor, "share of that"));
}

}  // namespace BattleSystemConfig

using BattleSystemConfig::BattleEffectConfig;

DESCRIBE(HealEffectConfig, BattleEffectConfig) {
  COLUMNS((TriggerOnStart, "whether it also works when it is given"), (FixedHeal, "healing in any case"),
          (SkillFactors, "factor of the skill"), (HealType, "kind of skill whose bonus counts"),
          (hpType, "kind of bonus: 0, 1 or 2"), (hpPercent, "share of that bonus"),
          (UseCasterTroops, "whether the caster's soldiers add healing"),
          (baseTroopsCauseHealType, "which soldiers are counted"),
          (baseTroopsCauseHealFactor, "factor of their number"),
          (baseTroopsCauseHealFixedTroops, "number taken in their place"),
          (AppointProperty, "property that counts"), (hpShieldPercent, "share that becomes a shield"),
          (hpShield, "that shield", Followed), (AffectedByTargetHp, "whether the target's hit points count"),
          (AffectedByFloor, "whether fewer troops mean more healing"),
          (AffectedFactor, "factor of the share of troops"), (AffectedMaxFactor, "most of that factor"),
          (UseOpenProperty, "whether properties count as they were at the start of the battle"),
          (StatusFilterSkillConfig, "whose statuses add healing"),
          (OneStatusPercent, "healing that each adds"), (MaxStatusCount, "most that count"),
          (HaveAllHealFactor, "share of all that the caster has healed so far"),
          (isCheckStatusLayer, "whether layers of a status count one by one"),
          (RecoverAllInjurdTroopsPercent, "factor of bringing back all the wounded"),
          (EffectStatusHealType, "what the statuses add to; 0: this healing, 1: further healing, 2: both"));
}
DESCRIBE(FinalHealEffectConfig, BattleEffectConfig) {
  COLUMNS((FinalHealPercent, "how much"),
          (IsForSelf, "whether it counts for healing of the unit that has it"),
          (SkillFactorsMultipleToHeal, "factor of the skill that becomes further healing"),
          (IsOnlyFactorsHealed, "whether only the factor of healing counts"),
          (CondFilterSkillConfig, "who it counts for"),
          (SkillFactorsMultiple, "factor of the skill that becomes damage"),
          (HealEffectToOthers, "effect handed on to others"));
}
DESCRIBE(FirstAidEffectConfig, BattleEffectConfig) {
  COLUMNS((isOverHp2Shield, "whether healing beyond full health becomes a shield"),
          (Shieldid, "that shield", Followed), (Effects1, "effects that heal", Followed),
          (rndEffectTypes, "chance to take away effects by their marks"),
          (EffectTypes1, "effects that do so", Followed), (EffectTypesNum, "most of them"),
          (rndEffectStatus, "chance to take away statuses"), (EffectStatus1, "effects that do so", Followed),
          (EffectStatusNum, "most of them"), (ranAddBuff, "chance to raise properties"),
          (BuffIds, "effects that do so", Followed));
}
DESCRIBE(StartTreatedHealEffectConfig, BattleEffectConfig) {
  COLUMNS((Conditions, "conditions"), (DamageTypes, "kinds of damage"), (BattleEffectConfigs, "effects"));
}
DESCRIBE(InterveneEffectConfig, BattleEffectConfig) {
  COLUMNS((InterveneProbability, "chance, 0 to 1"), (InterveneCount, "how often"),
          (IsDamageTransfer, "whether the damage moves over"), (BattleSkillConfig, "for whom"),
          (DamageTypes, "kinds of damage"), (AttackEffects, "effects on the attacker"),
          (IsCombine, "whether all conditions must hold, or one"), (InterveneConditions, "conditions"),
          (InterveneEffects, "effects on both of them"), (DamageProportion, "share of the damage"));
}
DESCRIBE(GhostEffectConfig, BattleEffectConfig) {
  COLUMNS((GhostRemoveBlood, "whether its hit points run out"), (GhostDuration, "seconds it lives on"),
          (GhostChangeDuraion, "seconds it takes to change"),
          (ReBirthEffect, "shown when it comes back", Asset, Followed),
          (ReBirthEffectUseRoleDir, "whether that looks where the unit looks"),
          (ReBirthEffectRotation, "its turn"), (ReBirthEffectOffset, "its offsets"),
          (GhostHpPercent, "percent of the hit points it has"),
          (GhostCanRecoverRage, "whether it gains rage"), (GhostCanBeHeal, "whether it can be healed"),
          (GhostCanBeHit, "whether it can be hit"),
          (GhostContainsOtherSkill, "whether it keeps its second skills"),
          (ExtraEffect, "further effects", Followed));
}
