/*
 * Gives the columns of the waiting effects a short text each, saying what the value means, while
 * the structs in the header hold the values and their defaults. As the texts tell it, an event
 * passes filters such as relation, damage kind or status, and then leads to linked rows with
 * further effects. Two tables work as a pair: one counts events, the other alters that counting
 * through its id. Names here must match the members in the header, so a renamed column changes in
 * both places. The structs lie in the global namespace, hence the using line for their base.
 */
#include "battle/altconfig/passive_effects.h"

using BattleSystemConfig::BattleEffectConfig;

// The filters choose which events count, StatisticsTimes and CompareType decide when there are
// enough, and the other columns shape the answer. With StatisticsTimes 3, CompareType 4 holds from
// the third event on, 0 only at exactly three, and 3 up to and including three. CompareType is a
// plain number with the codes listed here, not the EComparer that DeathSplashEffectConfig uses.
DESCRIBE(StatisticsTimesEffectConfig, BattleEffectConfig) {
  COLUMNS((StatisticsTypes, "events that count"), (RelationType, "whose events"),
          (DamageTypes, "kinds of damage; -1: all"), (IsCrit, "whether the hit must be critical"),
          (ComparerDamage, "whether the amount of damage is compared"), (BattleComparerConfig, "a condition"),
          (CheckEffectStatus, "statuses that count"), (CheckEffectTypes, "marks of effects that count"),
          (CheckBehaviorId, "actions that count"), (CheckSkillType, "kinds of skills that count"),
          (StatisticsTimes, "number of events"),
          (CompareType, "how they are compared with it; 0: equal, 1: more, 2: less, 3: at most, 4: at least"),
          (EffectTarget, "who gets the effects: \"Self\" or \"Enemy\""), (Effects, "effects", Followed),
          (isLoop, "whether it starts again"), (TriggerCD, "seconds between"),
          (CheckFightType, "kinds of battles in which it counts"), (LoopCount, "how often it starts again"),
          (CheckArmsType, "troops that get the effects"),
          (ProbabilityEffectConfig, "effect that decides whether an event counts"),
          (CheckSenderStatus, "whether the attacker's statuses count"),
          (ForceChangeDamageValue, "whether the damage is set"), (DamageValue, "to what"),
          (FinalDamagePercent, "share of the damage"), (IntervalTriggerCount, "most times in that span"),
          (IsHealEffect, "whether it heals"), (VampirePercent, "share of the damage that heals"),
          (TriggerTimes, "times it takes"), (DamageTriggerTImes, "times it takes by the kinds of damage"),
          (ClearDamageValue, "factor of the damage that is kept for the end"),
          (ClearDamageConfig, "effect that does it then"),
          (isEndCheckEffect, "whether it is done when the effect ends"),
          (EffectCaster, "who counts as the caster"));
}
// StatisticsTimesEffectId is a bare number, not a pointer, so its type does not tie it to a
// counting row. If that row's id changes, this one must follow.
DESCRIBE(StatisticsTimesRefreshEffectConfig, BattleEffectConfig) {
  COLUMNS((StatisticsTimesEffectId, "id of the StatisticsTimesEffectConfig"),
          (AddIntervalTime, "seconds added between its times"), (AddProbability, "change of its chance"),
          (Threshold, "limit of these changes"));
}
// IsCombine decides how Conditions are joined: when two of three hold, true leads to LoseEffects
// and false to SuccessEffects. EffectTimes starts at 0, so a row that is to work without limit
// must say -1.
DESCRIBE(EventConditionEffectConfig, BattleEffectConfig) {
  COLUMNS((EventType, "the event"), (EffectTimes, "how often it works; -1: always"),
          (IsCombine, "whether all must hold, or one"), (Conditions, "conditions"),
          (IgnoreStartEffect, "whether nothing happens when it is given"),
          (SuccessEffects, "effects if so", Followed), (LoseEffects, "effects if not", Followed),
          (RoleTriggerCount, "how often for each hero"), (RelationType, "whose event"),
          (AddCountCondition, "a condition for more times"), (AddConditionNumber, "how many more"),
          (MaxEffectTimes, "most times in all"), (ListenDamageType, "kinds of damage"),
          (ChangeDamageType, "kind that this becomes"));
}
// With IsAbs, a value of -30 counts as 30 and lies above a CompareValue of 20; without it, the
// value lies below. IsChangAbs is a separate switch for the change.
DESCRIBE(EventChangeConditionEffectConfig, BattleEffectConfig) {
  COLUMNS(
      (EventType, "event at which it looks"), (EffectTimes, "how often it works; -1: always"),
      (IsAbs, "whether the value counts without its sign"), (CompareValue, "what the value is compared with"),
      (Properties, "property that it raises"), (PropertyValues, "by how much"), (AddMaxCount, "most layers"),
      (SuccessEffects, "effects when it works"), (IsChangAbs, "whether its change counts without the sign"),
      (LayerChangePercent, "change for each layer"));
}
DESCRIBE(SceneEventEffectConfig, BattleEffectConfig) {
  COLUMNS((ConditionType, "what happens"), (DeathChiefSids, "heroes whose death counts"),
          (RelationType, "to whom it happens"), (WorkingEffects, "effects", Followed));
}
DESCRIBE(DeathSplashEffectConfig, BattleEffectConfig) {
  COLUMNS((RelationType, "who gets the effects"), (ComparerDisType, "how their distance is compared"),
          (ComparerDis, "with what"), (AddEffects, "effects", Followed),
          (CheckStatus, "statuses that they must have"),
          (IsCheckStatusCombine, "whether all of these, or one"));
}
// The two lists have different moments: DefaultEffects belong to the mark itself, while
// AdditionalEffects answer damage that fits the filters, and EffectTarget applies to the latter.
DESCRIBE(TagTargetEffectConfig, BattleEffectConfig) {
  COLUMNS((DefaultEffects, "effects of the mark", Followed), (SourceFilterSkillConfig, "whose damage counts"),
          (DamageTypes, "kinds of damage; -1: all"),
          (EffectTarget, "who gets the further effects: \"Self\" or \"Enemy\""),
          (AdditionalEffects, "further effects", Followed));
}
DESCRIBE(DelayEffectConfig, BattleEffectConfig) {
  COLUMNS((DelayEffects, "effects", Followed), (DurationMapping, "seconds before them"),
          (IntervalMapping, "seconds between"), (TriggerInterval, "seconds between, after the first time"));
}
// The member DispelEffectConfig shares its name with a struct among the status effects, but it is
// a pointer to the base class and can link to other kinds of effect too.
DESCRIBE(HaloEffectConfig, BattleEffectConfig) {
  COLUMNS((FilterSkillConfig, "who"), (AddEffectConfig, "the effect", Followed),
          (DispelEffectConfig, "effect that takes it back", Followed),
          (EffectTriggerCheckArr, "effects that must be there first"),
          (AddEffectConfigWithCount, "further effect"));
}
// Here commanderType is a plain number and eventType a text, where other tables use EArmsType and
// EActionEvent, so the compiler cannot catch a wrong value.
DESCRIBE(HeroHaloEffectConfig, BattleEffectConfig) {
  COLUMNS((commanderType, "the troops"), (eventType, "event at which it works"),
          (EffectTarget, "who gets the effects: \"Self\" or \"Enemy\""), (Effects, "effects", Followed),
          (CasterSkills, "who of them"));
}
