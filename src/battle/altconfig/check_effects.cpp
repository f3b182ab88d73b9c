/*
 * Describes the columns of effects that give other effects by chance or when a test holds. Many
 * rows share one shape: what to test, a switch between all and one, and the effects for one or
 * both outcomes. Where IsCombine is that switch, two statuses of which one is there pass when it
 * is false and fail when it is true. Some lists of effects carry the Followed mark and others
 * don't, so a copied line may not fit another row.
 */
#include "battle/altconfig/check_effects.h"

namespace BattleSystemConfig {

// The chances add up to 1, such as 0.25 and 0.75 for two effects, which leaves no share for giving
// none.
DESCRIBE(ChoiceProbabilityEffectConfig, BattleEffectConfig) {
  COLUMNS((effects, "the effects", Followed), (probabilitys, "chance of each; 1 together"));
}
DESCRIBE(EffectProbabilityConfig, BattleEffectConfig) {
  COLUMNS((ChangeValue, "how much"), (ProbabilityLoseEffect, "effect when a chance fails"),
          (ProbabilitySuccessEffect, "effect when a chance works"), (TriggerrCount, "how often; 0: always"),
          (ShareTimes, "whether all share that number"), (isMult, "whether it multiplies, or adds"),
          (CasterProperties, "properties of the caster that add to it"),
          (CasterPropertiesValues, "factor of each"), (MaxPercent, "highest chance"),
          (MinPercent, "lowest chance"));
}
// The change is stated for each hero, so the total depends on how many heroes of the listed
// countries there are.
DESCRIBE(CheckProbabilityChangeEffectConfig, BattleEffectConfig) {
  COLUMNS((CheckCountry, "countries that count"), (OneChangeProbability, "change for each hero"),
          (CheckEffectRoleStatus, "statuses that count"));
}

}  // namespace BattleSystemConfig

using BattleSystemConfig::BattleEffectConfig;

// Chances are fractions here, so 25 percent is 0.25, not 25. ProbabilityChangeEffectId ties this
// row to another effect by its id, and that effect's changes bear on the chance.
DESCRIBE(CheckProbabilityEffectConfig, BattleEffectConfig) {
  COLUMNS((Probabilitys, "chance, 0 to 1"), (WorkingEffects, "effects if it works", Followed),
          (LoseEffects, "effects if not", Followed), (UseReciver, "whether the target's properties count"),
          (PropertyAddition, "property that adds to the chance"),
          (PropertyPercentAddition, "share that adds to the chance"), (Params, "numbers of the formula"),
          (startParams, "what each star of the hero adds"),
          (ProbabilityChangeEffectId, "effect whose changes of chances count"));
}
DESCRIBE(CheckPropertyEffectConfig, BattleEffectConfig) {
  COLUMNS((Properties, "properties"), (IsCombine, "whether all must hold, or one"),
          (WorkingEffects, "effects if so", Followed), (LoseEffects, "effects if not", Followed));
}
// Two tests with a switch each: IsCombine for the statuses, IsEffectCombine for CheckEffects.
// Changing one leaves the other as it is.
DESCRIBE(CheckStatusEffectConfig, BattleEffectConfig) {
  COLUMNS((WorkingStatuses, "statuses"), (IsCombine, "whether all must be there, or one"),
          (WorkingEffects, "effects if so", Followed), (LoseEffects, "effects if not", Followed),
          (CheckEffects, "other effects that count"),
          (IsEffectCombine, "whether all of these must be there, or one"),
          (isAddBuffWithsttusLayer, "whether layers count one by one"));
}
// UseNegative turns the test round, so that missing statuses pass. There is no list for a failed
// test, so effects for absence need this switch rather than a second list.
DESCRIBE(CheckStatusProEffectConfig, BattleEffectConfig) {
  COLUMNS((CheckCaster, "whether the caster's count"), (WorkingStatuses, "statuses"),
          (IsCombine, "whether all must be there, or one"), (UseNegative, "whether they must be missing"),
          (WorkingEffects, "effects if so", Followed));
}
// Either outcome has its own receiver as well as its own effects, so a failed test can reach a
// different unit than a passed one.
DESCRIBE(CheckTypeEffectConfig, BattleEffectConfig) {
  COLUMNS((WorkingTypes, "marks"), (IsCombine, "whether all must be there, or one"),
          (SuccessTarget, "who gets the effects if so"), (LoseTarget, "who gets them if not"),
          (WorkingEffects, "effects if so", Followed), (LoseEffects, "effects if not", Followed));
}
// ComparerRageScale is a share, not an amount of rage: half is 0.5.
DESCRIBE(CheckRageAddEffectConfig, BattleEffectConfig) {
  COLUMNS((Times, "how often"), (ComparerType, "how the share of rage is compared"),
          (ComparerRageScale, "with what"), (AddEffects, "effects if so", Followed));
}
// The limit is a share of full hit points: 0.2 of 5000 is 1000. With ExceedPerDamage 0.5, damage
// of 1200 is 200 above that and loses 100. ReviseDamage decides whether the damage changes at all.
// The two open values differ: TriggerCount takes 0 for always, DamageTypes -1 for all kinds.
DESCRIBE(CheckCauseDamageEffectConfig, BattleEffectConfig) {
  COLUMNS((ArmsType, "troops that count"), (ComparerType, "how the damage is compared"),
          (ComparerMaxHpScale, "with what, as a share of the full hit points"),
          (ReviseDamage, "whether the damage changes"), (LockPerDamage, "share that it becomes"),
          (ExceedPerDamage, "share taken off what is above"),
          (ChangeSuccessReciver, "whether the unit itself gets the effects if so"),
          (SuccessEffects, "effects if so"),
          (ChangeFailReciver, "whether the unit itself gets the effects if not"),
          (FailEffects, "effects if not"), (TriggerCount, "how often; 0: always"),
          (DamageTypes, "kinds of damage; -1: all"));
}
DESCRIBE(CheckAttackTargetsAndAddEffectsEffectConfig, BattleEffectConfig) {
  COLUMNS((Times, "how often"), (ComparerType, "how the number is compared"), (CheckHitNumber, "with what"),
          (WorkingEffects, "effects if so", Followed));
}
// Two comparisons with separate operators: the distance decides who counts, then the number of
// those is compared with MatchAmount. AddEffectConfigWithCount depends on that number itself,
// AddEffects just on the outcome.
DESCRIBE(CheckAroundRoleAmountEffectConfig, BattleEffectConfig) {
  COLUMNS((RelationType, "who counts"), (TargetPosLimit, "rows of the formation that count"),
          (Country, "countries that count"), (Sex, "sexes that count"), (ArmsType, "troops that count"),
          (ComparerDisType, "how their distance is compared"), (ComparerDis, "with what"),
          (ComparerMatchAmount, "how their number is compared"), (MatchAmount, "with what"),
          (AddEffects, "effects if so", Followed),
          (AddEffectConfigWithCount, "effect given by their number"));
}
// IsCombine covers the statuses alone; Sex and RelationType narrow down who is counted.
DESCRIBE(AddEffectOfContainStatusAvatarAmountEffectConfig, BattleEffectConfig) {
  COLUMNS((CheckStatus, "statuses"), (Sex, "sexes that count"),
          (IsCombine, "whether all statuses must be there, or one"), (AddEffects, "effects", Followed),
          (RelationType, "who counts"));
}
// ActiveCount has no value marked as unlimited, unlike TriggerCount above, so don't take 0 to mean
// always.
DESCRIBE(ConditionSwitchEffectConfig, BattleEffectConfig) {
  COLUMNS((Conditions, "conditions"), (IsCombine, "whether all must hold, or one"),
          (SuccessTarget, "who gets the effects if so"), (LoseTarget, "who gets them if not"),
          (WorkingEffects, "effects if so", Followed), (LoseEffects, "effects if not", Followed),
          (ActiveCount, "how often"));
}
DESCRIBE(ComparerAddEffectEffectConfig, BattleEffectConfig) {
  COLUMNS((Conditions, "conditions"), (IsCombine, "whether all must hold, or one"),
          (IsForSelf, "whether the unit itself gets the effects"), (AddEffects, "effects if so", Followed));
}
// IsForSelf is a list here, with an entry for each effect, where ComparerAddEffectEffectConfig has
// one switch for all.
DESCRIBE(ComparerRandomRoleEffectConfig, BattleEffectConfig) {
  COLUMNS((Conditions, "conditions"), (IsCombine, "whether all must hold, or one"),
          (IsForSelf, "for each: whether the unit itself gets the effects"),
          (AddEffects, "effects if so", Followed));
}
DESCRIBE(TargetsFilterEffectConfig, BattleEffectConfig) {
  COLUMNS((Filter, "who"), (Effects, "effects", Followed));
}
// All searches share the one list of effects; for a list per search see MutexSearchEffectConfig.
DESCRIBE(ConditionJuxtaposeEffectConfig, BattleEffectConfig) {
  COLUMNS((SearchSkillConfig, "searches"), (Effects, "effects"));
}
DESCRIBE(MutexSearchEffectConfig, BattleEffectConfig) {
  COLUMNS((IsMutex, "whether the two exclude each other"), (SearchSkillConfig1, "first search"),
          (Effects1, "its effects"), (SearchSkillConfig2, "second search"), (Effects2, "its effects"));
}
// TargetFilterConfig picks the receivers, while TreasureType says which treasures matter.
DESCRIBE(TreasureTypeEffectConfig, BattleEffectConfig) {
  COLUMNS((TreasureType, "kinds of treasures"), (MaxLayerTimes, "how often"), (Effects, "effects"),
          (TargetFilterConfig, "who gets them"));
}
