/*
 * Describes the columns of effects that alter a unit's numbers and statuses, or act on effects it
 * already has. Some change properties directly, some move them between units, and others block,
 * remove or re-time effects. Where units must be chosen, the row links to a skill that serves as
 * the search. The structs lie partly in BattleSystemConfig and partly in the global namespace, so
 * the using line comes between the two groups.
 */
#include "battle/altconfig/status_effects.h"

namespace BattleSystemConfig {

// CasterProperties and CasterPropertyValues pair up by position: a caster's 300 with a factor of
// 0.2 adds 60. Strengthening is a base plus an amount for each marked effect, up to
// MaxEffectTypeCount: base 0.1, delta 0.05 and five marks with a limit of 3 give 0.25. Probability
// starts at 1, so a row without it is not left to chance.
DESCRIBE(BuffEffectConfig, BattleEffectConfig) {
  COLUMNS((Properties, "the property"), (PropertyValues, "by how much"),
          (IsMults, "whether it multiplies, or adds"),
          (CasterProperties, "properties of the caster that add to it"),
          (CasterPropertyValues, "factor of each"), (CasterStartParams, "factor of the hero's stars"),
          (Probability, "chance, 0 to 1"), (Effects, "further effects", Followed),
          (UseSenderProperty, "whether the attacker's properties count"),
          (EffectLinked, "whether the further effects end with it"),
          (IsEffectAddition, "whether other effects can strengthen it"),
          (BaseEffectAddition, "how much in any case"), (DeltaEffectAddition, "how much for each"),
          (AdditonEffectTypes, "marks of harmful effects that strengthen it"),
          (MaxEffectTypeCount, "most that count"), (UseBuildingAddProperties, "whether buildings add to it"));
}
// One row covers both sides: GainBuffEffectConfig is for the unit that gains, DeBuffEffectConfig
// for the one that loses.
DESCRIBE(PropertyStealEffectConfig, BattleEffectConfig) {
  COLUMNS((Property, "the properties"), (ReplaceProperty, "property that they become"),
          (StealType, "whether values are fixed or shares"), (Value, "values"),
          (DieRebackProperty, "whether they go back when either dies"),
          (GainBuffEffectConfig, "effect on who gains", Followed),
          (DeBuffEffectConfig, "effect on who loses", Followed), (TargetFilterConfig, "from whom"));
}
DESCRIBE(PropertyStealBuffEffectConfig, BattleEffectConfig) {}

}  // namespace BattleSystemConfig

using BattleSystemConfig::BattleEffectConfig;

// RageValue is a single varying number, not a list as in most neighbours, and starts at ZERO.
DESCRIBE(RageEffectConfig, BattleEffectConfig) { COLUMNS((RageValue, "rage added")); }
// If the units found by SourceFilterConfig have 300 and 200 of SourceProperty, a BalanceValue of
// 0.2 stands for 100.
DESCRIBE(BalanceEffectConfig, BattleEffectConfig) {
  COLUMNS((BalanceValue, "share of the sum"), (SourceProperty, "property that is taken"),
          (SourceFilterConfig, "from whom"), (SourceBuffConfig, "effect on them"),
          (TargetProperty, "property that is given"), (TargetFilterConfig, "to whom"),
          (TargetBuffConfig, "effect on them"));
}
// With 100 as the amount and 5 as the gain, 300 of fromProperty yields 15, or 12 if maxValue is
// 12.
DESCRIBE(GetPropertyFromAnotherPropertyEffectConfig, BattleEffectConfig) {
  COLUMNS((fromProperty, "from"), (targetProperty, "into"), (fromPropertyOnceValue, "for each such amount"),
          (targetPropertyOnceValue, "so much is gained"), (maxValue, "most that is gained"));
}
// The members are named after properties but hold effect lists, one for the best unit in each.
DESCRIBE(MountSkillSpropertyEffectConfig, BattleEffectConfig) {
  COLUMNS((Strength, "effects on the strongest", Followed), (Intellect, "effects on the cleverest", Followed),
          (Leadership, "effects on the best leader", Followed));
}
DESCRIBE(InmunityEffectConfig, BattleEffectConfig) {
  COLUMNS((InmunityCount, "how often it works"), (InmunityStatus, "statuses it keeps off"),
          (InmunityTypes, "marks of effects it keeps off"),
          (InmunityDamageProbility, "chance to keep off damage"),
          (InmunityDamageType, "kinds of damage; -1: all"),
          (IsCombine, "whether all conditions must hold, or one"), (Conditions, "conditions"),
          (SuccessEffects, "effects after it has worked"),
          (SuccessAddSender, "whether those go to whoever sent what it kept off"),
          (OverlayMaxInmunityCount, "most that add up"));
}
// DispelEffectNums limits the effects and DispelLayer the layers of each, so 2 and 3 remove at
// most six layers.
DESCRIBE(DispelEffectConfig, BattleEffectConfig) {
  COLUMNS((DispelEffectStatus, "by their statuses"), (DispelEffectTypes, "by their marks"),
          (DispelEffectIDs, "by their ids"), (DispelLayer, "layers taken from each"),
          (Probabilitys, "chance, 0 to 1"), (DispelEffectNums, "most effects"),
          (DispelDefeateds, "effects given when there was nothing to take away"));
}
DESCRIBE(ExtendBuffEffectConfig, BattleEffectConfig) {
  COLUMNS((ExtendTime, "seconds added"), (BothStatus, "whether all of the statuses, or one"),
          (Status, "statuses that a unit must have"));
}
// For an effect of 10 seconds, a ChangeDurationVal of 50 means 5 seconds as a percentage, but 50
// seconds otherwise.
DESCRIBE(BounceEffectsEffectConfig, BattleEffectConfig) {
  COLUMNS((CheckStatus, "statuses that a unit must have"),
          (IsCheckStatusCombine, "whether all of these, or one"), (ChangeDurationVal, "how much"),
          (ChangeDutaionUsePercent, "whether that is a percentage"), (TriggerInternal, "seconds between"));
}
