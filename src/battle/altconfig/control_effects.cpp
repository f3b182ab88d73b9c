/*
 * Describes the table columns of the effects declared in control_effects.h. Each DESCRIBE names a
 * struct and its base, and COLUMNS pairs a member with a text that gives the meaning of its value.
 * Columns common to effects, such as Duration or MaxLayers, aren't repeated, since they belong to
 * BattleEffectConfig. The structs are in the global namespace while that base is in
 * BattleSystemConfig, hence the using-declaration.
 */
#include "battle/altconfig/control_effects.h"

using BattleSystemConfig::BattleEffectConfig;

DESCRIBE(SkillCastEffectConfig, BattleEffectConfig) {
  COLUMNS((ChangeSender, "whether whoever is found casts them"),
          (IsCoverPos, "whether they are cast where the target is"),
          (SearchByReciver, "whether targets are looked for round the target, not round the caster"),
          (ChangeReciver, "whether the unit itself casts them"), (CasterSkills, "skills", Followed));
}
DESCRIBE(SpellComboEffectConfig, BattleEffectConfig) {
  // With Probability 1 and DecayProbability 0 the chance never falls, so PlayMaxNumber is what
  // ends the chain of casts.
  COLUMNS((SkillType, "kind of skill"), (Probability, "chance, 0 to 1"),
          (DecayProbability, "how much of it is lost each time"), (CheckBehaviorId, "actions that count"),
          (PlayMaxNumber, "most casts"));
}
// No columns of its own: having the effect is the whole setting, and its duration comes from the
// base.
DESCRIBE(UseSuperSkillAgainConfig, BattleEffectConfig) {}
DESCRIBE(ReplaceSkillEffectConfig, BattleEffectConfig) {
  // The old search is given by its number and the new one as a skill row, so the two columns can't
  // be swapped.
  COLUMNS((BehaviorId, "the action"), (SourceSkillId, "search that is replaced"),
          (TargetSkillConfig, "search in its place", Followed));
}
DESCRIBE(ReplaceAdditionalEffectConfig, BattleEffectConfig) {
  COLUMNS((CheckEffectIds, "effects that must be there"),
          (ReplaceEffect, "effect that is replaced", Followed), (NewEffects, "effects in its place"),
          (Vlaue1, "a number for them"), (Vlaue2, "another number"), (FactorsValue1, "numbers for them"),
          (FactorsValue2, "more numbers"), (FactorsValue3, "more numbers"),
          (ValueEffects1, "effects for them"), (Comparers1, "conditions for them"));
}
DESCRIBE(QuickAttackEffectConfig, BattleEffectConfig) {
  // An empty DamageTypes means all kinds here, whereas several tables in damage_effects.cpp write
  // -1 for that. Don't carry values over unchanged.
  COLUMNS((QuickAttackCount, "how many"), (DamageTypes, "kinds of damage; none given: all"),
          (Probability, "chance, 0 to 1"), (IsFloating, "whether a text floats up"),
          (IsReplaceAttackSearch, "whether they look for other targets than a normal attack"),
          (SearchSkillConfig, "how they do"));
}
DESCRIBE(SalvoEffectConfig, BattleEffectConfig) {
  COLUMNS((SalvoBehaviorConfig, "the action"),
          (AttackerIconEffectPath, "icon on the attacker's side", Exported("long")),
          (DefenderIconEffectPath, "icon on the defender's side", Exported("long")));
}
DESCRIBE(ConvergeAttackEffectConfig, BattleEffectConfig) {
  // RelationType starts as Allies in the struct, so a row meant for enemies must say so.
  // ExtendEffectsWhenDefenerDeath goes to the caster, although its name speaks of the other side.
  COLUMNS((RelationType, "who is attacked"), (ArmsType, "troops that are attacked"),
          (DefenerExtendEffects, "effects on the target", Followed),
          (AttackerExtendEffects, "effects on the attacker", Followed),
          (ExtendEffectsWhenDefenerDeath, "effects on the caster when the target dies", Followed));
}
DESCRIBE(ChargeEffectConfig, BattleEffectConfig) {
  COLUMNS((MoveEffectConfig, "effect that moves the unit"),
          (ChargeDamageEffectConfig, "effect that does the damage"),
          (SuccessEffects, "effects on the enemy when it works"),
          (AttackerSuccessIconPath, "floats up for the attacker when it works", Exported("long")),
          (DefenderSuccessIconPath, "floats up for the defender when it works", Exported("long")),
          (SuccessEffectPath, "shown when it works", Exported("long")),
          (LoseEffectPath, "shown when it fails", Exported("long")), (LoopCD, "seconds between"));
}
DESCRIBE(CommonChargeEffectConfig, BattleEffectConfig) {
  COLUMNS((ToSelfEffects, "on the unit", Followed), (ToTargetEffects, "on the enemy", Followed));
}
DESCRIBE(CounterEffectConfig, BattleEffectConfig) {
  // Percent is a share: at 0.3, a charge that would do 200 damage sends back 60. InitCounterTime
  // is the stock of counters at the start and MaxCounterTime its upper limit.
  COLUMNS((MoveEffectConfig, "effect that moves the unit"), (Percent, "share of the damage sent back"),
          (SuccessEffects, "effects on the enemy when it works"),
          (AttackerSuccessIconPath, "floats up for the attacker when it works", Exported("long")),
          (DefenderSuccessIconPath, "floats up for the defender when it works", Exported("long")),
          (SuccessEffectPath, "shown when it works", Exported("long")),
          (LoseEffectPath, "shown when it fails", Exported("long")), (LoopCD, "seconds between"),
          (InitCounterTime, "how often at the start"), (MaxCounterTime, "how often at most"));
}
// The member starts at 0, which stands for neither side, so the place is known once a row gives 1
// or 2.
DESCRIBE(SneakEffectConfig, BattleEffectConfig) { COLUMNS((Position, "1: the own, 2: the enemy's")); }
DESCRIBE(TauntEffectConfig, BattleEffectConfig) {
  COLUMNS((Effects, "effects on whoever is taunted"),
          (AttackerFloatingPath, "floats up for the attacker", Exported("long")),
          (DefenderFloatingPath, "floats up for the defender", Exported("long")),
          (NotDamageAddEffects, "effects on those who do no damage"));
}
DESCRIBE(CameraShakeEffectConfig, BattleEffectConfig) {
  COLUMNS((AmplitudeX, "how far aside", Exported("double")), (AmplitudeY, "how far up", Exported("double")),
          (AmplitudeZ, "how far ahead", Exported("double")),
          (ShakeDuration, "seconds of one shake", Exported("double")),
          (ShakeInterval, "seconds between", Exported("double")));
}
