/*
 * Describes the columns of the skills, which find targets and hand them effects. The general
 * search lies in EffectSkillConfig, and the other kinds derive from it, adding only what sets
 * their search or damage apart. A column added there therefore reaches all of those kinds.
 */
#include "battle/altconfig/skills.h"

namespace BattleSystemConfig {

// Has no columns of its own, but serves as the common link type, so a row can point to a skill
// without knowing its kind.
DESCRIBE(BattleSkillConfig, Config) {}
// The defaults make a wide search: enemies from distance 0 to 50, with All for object, position,
// country, sex and troops. A row narrows this by replacing those lists.
DESCRIBE(EffectSkillConfig, BattleSkillConfig) {
  COLUMNS((describe, "note for designers", Exported("string")), (MaxHitCount, "most targets"),
          (MinHitCount, "fewest targets"), (MinAttackRange, "nearest distance"),
          (AttackRange, "farthest distance"), (HitObjectMask, "what it can hit"),
          (RelationType, "whom it looks for"), (TargetPosLimit, "rows of the formation it can hit"),
          (Country, "countries it can hit"), (Sex, "sexes it can hit"), (ArmsType, "troops it can hit"),
          (Effects, "effects on each target", Followed), (TimeBombs, "bombs it lays", Followed),
          (startTextId, "texts of the report when it starts"),
          (triggerTextId, "texts of the report when it works"),
          (endTextId, "texts of the report when it ends"), (IgnoreConfuse, "whether confusion is ignored"),
          (IgnoreGoballistic, "whether a rampage is ignored"),
          (IgnoreProbabilityLose, "whether failed chances are ignored"),
          (IgnoreClearDeath, "whether the dead stay among the targets"),
          (IsLimitCost, "whether the targets' cost is limited"), (LimitCost, "that limit"));
}
// Ratios has one entry for each bounce: with 1, 0.5 and 0.25, damage of 200 becomes 200, 100 and
// 50, and the chain ends after the third.
DESCRIBE(CatapultSkillConfig, EffectSkillConfig) {
  COLUMNS((SortStyle, "what decides who is next"), (SortOrder, "most or least first"),
          (Ratios, "share of the damage at each bounce, which also says how many there are"));
}

}  // namespace BattleSystemConfig

using BattleSystemConfig::EffectSkillConfig;

DESCRIBE(AggroSkillConfig, EffectSkillConfig) {}
DESCRIBE(TargetLockSkillConfig, EffectSkillConfig) {}
DESCRIBE(ConditionFilterSkillConfig, EffectSkillConfig) {
  COLUMNS((SortStyle, "what decides who goes first"), (SortOrder, "most or least first"));
}
DESCRIBE(SidSearchSkillConfig, EffectSkillConfig) {
  COLUMNS((ChiefSids, "their ids"), (SearchType, "whether both are wanted, or only one"));
}
// DamageFactor grows with the crowd: 0.2 with four targets gives a factor of 0.8.
DESCRIBE(CircleAttackConfig, EffectSkillConfig) {
  COLUMNS((damageEffectConfig, "what it does to them", Followed),
          (DamageCalculateType, "whether the damage is averaged or fixed"),
          (DamageFactor, "factor of the damage, times the number of targets"));
}
// The inherited Effects go to the targets, but OneHitOwnerEffects and NotHitOwnerEffects go to the
// running unit, depending on whether it hit anybody.
DESCRIBE(ElephantFilterSkillConfig, EffectSkillConfig) {
  COLUMNS((TargetColumnLimit, "columns it can hit"), (IsColumnLimit, "whether only those"),
          (ElephantEffectView, "shown as it runs", Exported("long")),
          (OneHitOwnerEffects, "effects on the unit when it hits somebody"),
          (NotHitOwnerEffects, "effects on the unit when it hits nobody"));
}
