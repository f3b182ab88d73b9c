// Effects that give other effects by chance or under conditions.
#pragma once

#include "battle/altconfig/effects.h"

namespace BattleSystemConfig {

// Gives one of several effects by chance.
struct ChoiceProbabilityEffectConfig : BattleEffectConfig {
  EffectRows effects;
  // Runs parallel to `effects`: entry i is the chance of effect i, so add, remove and reorder in
  // both together.
  Array<double> probabilitys;
};

// Changes the chances of other effects.
struct EffectProbabilityConfig : BattleEffectConfig {
  IVaryingNumber ChangeValue;
  // Raw links that the struct doesn't free. Null means that the row names no effect for that
  // outcome, so test before following either.
  const BattleEffectConfig *ProbabilityLoseEffect = nullptr, *ProbabilitySuccessEffect = nullptr;
  std::int32_t TriggerrCount = 0;
  bool ShareTimes = false, isMult = false;
  // Pairs by position with CasterPropertiesValues, which holds the factor for each property.
  Array<ERoleProperty> CasterProperties;
  Array<IVaryingNumber> CasterPropertiesValues;
  // Bounds of the resulting chance; the minimum must not exceed the maximum.
  IVaryingNumber MaxPercent, MinPercent;
};

// Changes chances by the heroes' countries.
struct CheckProbabilityChangeEffectConfig : BattleEffectConfig {
  // Starts as All, so a row that leaves the countries out excludes none.
  Array<ECountryType> CheckCountry{ECountryType::All};
  Array<IVaryingNumber> OneChangeProbability;
  Array<ERoleStatus> CheckEffectRoleStatus;
};

}  // namespace BattleSystemConfig

// ---- in the global namespace ----

struct CheckProbabilityEffectConfig : BattleSystemConfig::BattleEffectConfig {
  Array<IVaryingNumber> Probabilitys;
  EffectRows WorkingEffects, LoseEffects;
  bool UseReciver = false;
  // `{}` gives the enumerator with value 0, here and in the other enum fields written so.
  ERoleProperty PropertyAddition{};
  ERolePropertyPercent PropertyPercentAddition{};
  Array<double> Params;
  // A float, while Params holds doubles: 0.1 stored here does not equal the double 0.1.
  float startParams = 0;
  // A plain id, not a pointer, so it has to be looked up before use.
  std::int64_t ProbabilityChangeEffectId = 0;
};

// Tests properties and has a list of effects for either outcome. IsCombine starts false, so one
// property that holds is enough unless the row says otherwise.
struct CheckPropertyEffectConfig : BattleSystemConfig::BattleEffectConfig {
  Array<ERoleProperty> Properties;
  bool IsCombine = false;
  EffectRows WorkingEffects, LoseEffects;
};

// Tests statuses and, apart from them, the presence of other effects.
struct CheckStatusEffectConfig : BattleSystemConfig::BattleEffectConfig {
  Array<ERoleStatus> WorkingStatuses;
  bool IsCombine = false;
  EffectRows WorkingEffects, LoseEffects;
  // Ids of effects to look for, not effects to give; those are in the two lists above.
  Array<std::int64_t> CheckEffects;
  bool IsEffectCombine = false, isAddBuffWithsttusLayer = false;
};

// Tests the statuses of target or caster.
struct CheckStatusProEffectConfig : BattleSystemConfig::BattleEffectConfig {
  bool CheckCaster = false;
  Array<ERoleStatus> WorkingStatuses;
  bool IsCombine = false, UseNegative = false;
  // The one effect list here with an explicit starting value; the others start as EffectRows
  // builds them by default.
  EffectRows WorkingEffects = kEmpty;
};

// Tests marks of type EEffectType, and sends the effects to a target chosen by the outcome.
struct CheckTypeEffectConfig : BattleSystemConfig::BattleEffectConfig {
  Array<EEffectType> WorkingTypes;
  bool IsCombine = false;
  EEffectTargetType SuccessTarget{}, LoseTarget{};
  EffectRows WorkingEffects, LoseEffects;
};

// Compares the share of rage with a limit and gives effects if it passes; a failed test has no
// list.
struct CheckRageAddEffectConfig : BattleSystemConfig::BattleEffectConfig {
  std::int32_t Times = 0;
  EComparer ComparerType{};
  float ComparerRageScale = 0;
  EffectRows AddEffects;
};

// Tests the damage done, and can change it.
struct CheckCauseDamageEffectConfig : BattleSystemConfig::BattleEffectConfig {
  // Has no All as its starting value, unlike the field of this name in
  // CheckAroundRoleAmountEffectConfig.
  Array<EArmsType> ArmsType;
  EComparer ComparerType{};
  float ComparerMaxHpScale = 0;
  bool ReviseDamage = false;
  // Shares, not amounts: LockPerDamage is what the damage becomes, ExceedPerDamage what is taken
  // off the part above the limit. Both start at 0, and ReviseDamage starts false.
  float LockPerDamage = 0, ExceedPerDamage = 0;
  // Redirects SuccessEffects alone; ChangeFailReciver does the same for FailEffects, so the two
  // outcomes can reach different units.
  bool ChangeSuccessReciver = false;
  EffectRows SuccessEffects;
  bool ChangeFailReciver = false;
  EffectRows FailEffects;
  std::int32_t TriggerCount = 0;
  // Numbers rather than an enum, which leaves room for -1 as all kinds.
  Array<std::int64_t> DamageTypes;
};

// Compares a whole number of hits with CheckHitNumber, and gives effects if that passes.
struct CheckAttackTargetsAndAddEffectsEffectConfig : BattleSystemConfig::BattleEffectConfig {
  std::int32_t Times = 0;
  EComparer ComparerType{};
  std::int32_t CheckHitNumber = 0;
  EffectRows WorkingEffects;
};

// Counts the units that pass the filters and the distance test, then compares their number.
struct CheckAroundRoleAmountEffectConfig : BattleSystemConfig::BattleEffectConfig {
  ERoleRelationType RelationType{};
  // This filter and the three below start as All, so leaving a column out narrows nothing;
  // RelationType has no such start.
  Array<ERolePosType> TargetPosLimit{ERolePosType::All};
  Array<ECountryType> Country{ECountryType::All};
  Array<ESexType> Sex{ESexType::All};
  Array<EArmsType> ArmsType{EArmsType::All};
  EComparer ComparerDisType{};
  double ComparerDis = 0;
  EComparer ComparerMatchAmount{};
  std::int32_t MatchAmount = 0;
  EffectRows AddEffects;
  // Null by default, and apart from AddEffects: a row can use either or both.
  const BattleEffectConfig* AddEffectConfigWithCount = nullptr;
};

struct AddEffectOfContainStatusAvatarAmountEffectConfig : BattleSystemConfig::BattleEffectConfig {
  // Starts as Normal, so a row that leaves the column out still tests for a status.
  Array<ERoleStatus> CheckStatus{ERoleStatus::Normal};
  Array<ESexType> Sex{ESexType::All};
  bool IsCombine = false;
  EffectRows AddEffects;
  ERoleRelationType RelationType{};
};

// Tests conditions, and gives effects to either side.
struct ConditionSwitchEffectConfig : BattleSystemConfig::BattleEffectConfig {
  // Whole conditions, where CheckTypeEffectConfig holds bare marks; IsCombine joins them in the
  // same way.
  ComparerRows Conditions;
  bool IsCombine = false;
  EEffectTargetType SuccessTarget{}, LoseTarget{};
  EffectRows WorkingEffects, LoseEffects;
  std::int32_t ActiveCount = 0;
};

// Tests conditions like ConditionSwitchEffectConfig, but has no effects for failure and chooses
// the receiver by a single switch.
struct ComparerAddEffectEffectConfig : BattleSystemConfig::BattleEffectConfig {
  ComparerRows Conditions;
  bool IsCombine = false, IsForSelf = false;
  EffectRows AddEffects;
};

// Tests conditions; each effect says whether it goes to the unit itself.
struct ComparerRandomRoleEffectConfig : BattleSystemConfig::BattleEffectConfig {
  ComparerRows Conditions;
  bool IsCombine = false;
  // Goes by position with AddEffects, so the two lists need the same length and order.
  Array<bool> IsForSelf;
  EffectRows AddEffects;
};

// Gives effects to the units that a search finds.
struct TargetsFilterEffectConfig : BattleSystemConfig::BattleEffectConfig {
  // A skill row used for its search, to find the receivers; null when the row names none.
  const BattleSkillConfig* Filter = nullptr;
  EffectRows Effects;
};

// Gives effects to the units that several searches find.
struct ConditionJuxtaposeEffectConfig : BattleSystemConfig::BattleEffectConfig {
  SkillRows SearchSkillConfig;
  EffectRows Effects;
};

// Gives effects to the units that one search or the other finds.
struct MutexSearchEffectConfig : BattleSystemConfig::BattleEffectConfig {
  // True makes the two searches exclude each other; false, the start, doesn't.
  bool IsMutex = false;
  const BattleSkillConfig* SearchSkillConfig1 = nullptr;
  EffectRows Effects1;
  const BattleSkillConfig* SearchSkillConfig2 = nullptr;
  // Belongs to SearchSkillConfig2, as Effects1 does to SearchSkillConfig1; swap a search only
  // together with its list.
  EffectRows Effects2;
};

// Gives effects by kinds of treasures, a limited number of times, to the units that a search
// finds.
struct TreasureTypeEffectConfig : BattleSystemConfig::BattleEffectConfig {
  // Plain numbers, not an enum, so the type rules out no value.
  Array<std::int32_t> TreasureType;
  std::int32_t MaxLayerTimes = 0;
  EffectRows Effects;
  const BattleSkillConfig* TargetFilterConfig = nullptr;
};
