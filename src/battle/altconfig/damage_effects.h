// Effects that deal, change, share or send on damage.
#pragma once

#include "battle/altconfig/effects.h"

namespace BattleSystemConfig {

// Changes the damage of certain hits at the very end.
struct FinalDamageEffectConfig : BattleEffectConfig {
  // Braces without a value give the zero value of the enum, whichever comparison that is, so a row
  // that uses the distance should name one.
  EComparer ComparerDisType{};
  float ComparerDis = 0;
  ECheckSexType CheckSexType{};
  Array<IVaryingNumber> FinalDamagePercent, FinalCritBonus, FinalHitRate, FinalCritRate, FinalHeartRate;
  Array<std::int64_t> eventType, CheckEffectIDs;
  // Text rather than an enum, so a misspelt word isn't caught by the compiler.
  Text CheckTarget;
  Array<std::int64_t> CheckTargetEffects;
  bool IsForSelf = false;
  std::int64_t StatisticsTimesId = 0;
  // CheckCasterEffectType starts at 0, which means the target's marks; CheckCasterStatus below
  // follows the same numbering.
  std::int32_t MaxExecTimes = 0, CheckCasterEffectType = 0;
  // Starts from kEmpty, unlike CheckSkillType, which has the default of Array. Keep that
  // difference when moving fields, since the two need not compare equal.
  Array<EEffectType> CheckEffectType = kEmpty;
  bool IsCheckEffectTypeCombine = false;
  std::int32_t CheckCasterStatus = 0;
  Array<ERoleStatus> CheckStatus = kEmpty;
  bool IsCheckStatusCombine = false;
  // Names the effect that pays with its layers, and CostBuffLayersOfCount the price. The count
  // starts at 0, so an id alone costs nothing.
  std::int64_t CostBuffLayersOfBuffId = 0;
  std::int32_t CostBuffLayersOfCount = 0;
  bool IgnoreDamageType = false;
  const BattleComparerConfig* ComparerConfig = nullptr;
  bool FinalIgnoreArmsRestraint = false, EffectApparatus = false;
  Array<ESkillType> CheckSkillType;
  Array<IVaryingNumber> Probabilitys;
  const BattleEffectConfig* ProbabilityEffectConfig = nullptr;
  Array<ESkillType> SkillType;
  Array<ERoleProperty> CasterProperties;
  // Matched by position with CasterProperties: the second factor belongs to the second property.
  Array<IVaryingNumber> CasterPropertyValues;
  bool CheckAddLayerRoleStatus = false, CheckAddCasterStatus = false;
  Array<ERoleStatus> AddLayerRoleStatus;
  Array<IVaryingNumber> AddLayerFinalDamagePercent;
  std::int32_t MaxAddLayer = 0;
  TargetEnemyDetection CheckAggroTarget{};
  EffectRows SuccessEffects;
  const BattleSkillConfig* CondFilterSkillConfig = nullptr;
  // A second limit beside MaxExecTimes, not a replacement for it.
  std::int32_t MaxMaxExecTImes = 0;
  double PVEDamageAdd = 0;
  // Read together with AccordingDamage, step by step: {3, 6} with {0.1, 0.2} pairs three hits with
  // 0.1 and six with 0.2.
  Array<std::int32_t> DamageCount;
  Array<float> AccordingDamage;
  Array<std::int64_t> TakeEffectType;
  bool EffectSuperSkillCount = false;
  Array<std::int64_t> CheckDamageEffectIDs;
};

// Makes the unit easy to hurt.
struct EasyHurtEffectConfig : BattleEffectConfig {
  Array<IVaryingNumber> DamagePercent;
  Array<std::int64_t> DamageTypes;
  Array<ESkillType> CheckSkillType;
  // Inside this struct the name means the member, not the global struct DamageEffectConfig. The
  // same holds for the other effects with a member of this name.
  const BattleEffectConfig* DamageEffectConfig = nullptr;
  const BattleSkillConfig* TargetFilterConfig = nullptr;
  EEasyDamageTriggerType DamageTriggerType{};
};

// Lets hits pass over a share of the defence. Hits must agree to it through CanBeIgnoreDefence in
// DamageEffectConfig.
struct IgnoreDefenceEffectConfig : BattleEffectConfig {
  Array<std::int64_t> AttackType;
  bool IsForSelf = false;
  Array<IVaryingNumber> IgnoreScale;
  // Starts at -1, so without a value the effect works without limit; 0 would not mean the same.
  std::int32_t IgnoreTimes = -1;
  bool EffectApparatus = false;
};

// Has no fields; code can tell it from other effects by its type alone.
struct IgnoreFallThroughEffectConfig : BattleEffectConfig {};

// Links units: damage to one also hurts the others.
struct DamageTearingEffectConfig : BattleEffectConfig {
  // Typed as the base, so the compiler accepts any effect here, not just a
  // DamageTearingLinkEffectConfig. The pointers aren't owned: this struct has no destructor, and
  // copies of it share the same rows.
  const BattleEffectConfig *LinkEffect = nullptr, *UnLinkEffect = nullptr;
  Array<std::int64_t> DamageTypes;
};

// The link that DamageTearingEffectConfig gives to each unit.
struct DamageTearingLinkEffectConfig : BattleEffectConfig {
  Array<std::int64_t> DamageTypes;
  Array<IVaryingNumber> TearingValue;
  bool TriggerOnSendDamage = false;
};

// Hits splash over to neighbours.
struct SputterEffectConfig : BattleEffectConfig {
  Array<std::int64_t> DamageTypes;
  std::int64_t SputterDamageType = 0;
  // The value is how much splashes and the probability whether it splashes; both lie between 0 and
  // 1 and are easily mixed up.
  Array<IVaryingNumber> SputterValue, SputterProbability;
  const BattleSkillConfig* SputterSkillConfig = nullptr;
  const BattleEffectConfig* DamageEffectConfig = nullptr;
  Array<std::int64_t> CheckDamageId;
  EffectRows AddEffectConfig;
};

// Sends damage back.
struct ThornsEffectConfig : BattleEffectConfig {
  EThornsConditionType ConditionType{};
  EThornsRelationType RelationType{};
  Array<std::int64_t> AttackTypes;
  Array<IVaryingNumber> ThornValue;
  const BattleEffectConfig* DamageEffectConfig = nullptr;
};

// Damage runs on from unit to unit, by TransmitEffectConfig.
struct TransmitDamageEffectConfig : BattleEffectConfig {
  std::int32_t TransmitNum = 0;
  // The member hides the global struct TransmitEffectConfig within this scope, and its type is the
  // base, so reading the link's own fields takes a cast.
  const BattleEffectConfig* TransmitEffectConfig = nullptr;
  const EffectViewConfig* TransmitEffectViewConfig = nullptr;
};

}  // namespace BattleSystemConfig

// ---- in the global namespace ----

// A hit: what most skills do.
struct DamageEffectConfig : BattleSystemConfig::BattleEffectConfig {
  bool TriggerOnStart = false;
  double FixedReduceDamageRate = 0;
  Array<IVaryingNumber> SkillFactors;
  std::int64_t DamageType = 0;
  // Decides whether soldiers add damage at all; the three baseTroops members below say which are
  // counted, by what factor, or what fixed number stands in for them.
  bool UseCasterTroops = false;
  EGetTroopsNum baseTroopsCauseDamageType{};
  Array<IVaryingNumber> baseTroopsCauseDamageFactor, baseTroopsCauseDamageFixedTroops;
  float IgnoreDefScale = 0;
  // IsAffectedByTroops is the one flag of this struct that starts as true, so a hit that shouldn't
  // depend on the number of troops must switch it off.
  bool IgnoreShield = false, IsAffectedByTroops = true, IsRepelled = false;
  // Each list needs its five numbers in the same order. The four start out alike, so a kind of
  // troops behaves differently just where a row changes its list.
  Array<float> DefaultRepelledConfig{5, 5, 15, 5, 15}, ArcherRepelledConfig{5, 5, 15, 5, 15},
      LancerRepelledConfig{5, 5, 15, 5, 15}, RiderRepelledConfig{5, 5, 15, 5, 15};
  float RepelledDelay = 0;
  // A change, not a multiplier: 0 leaves the damage as it is and 0.2 means a fifth more.
  double DamageFactor = 0;
  bool IsCheckEffectType = false, IsStartCheckEffectType = false;
  Array<EEffectType> CheckEffectType;
  Array<ERoleStatus> CheckEffectStatus;
  Array<IVaryingNumber> EffectTypePercent;
  std::int32_t MaxEffectTypeCount = 0;
  float EffectStartAudioDeltaTime = 0;
  std::int64_t EffectStartAudioId = 0;
  float EffectEndAudioDeltaTime = 0;
  std::int64_t EffectEndAudioId = 0;
  // These flags start as false, so a hit without further settings can't splash, be dodged, be
  // critical or strike the heart.
  bool CanSputter = false, CanDodged = false;
  double HitRate = 0;
  bool CanCrit = false;
  double CritRate = 0;
  bool CanHeart = false;
  double HeartRate = 0;
  bool CanDoubleHit = false, CanInjuredDeath = false, CanHitEvent = false;
  Array<ERoleStatus> IgnoreStatus;
  bool IgnoreSimpleImmuneDamage = false, CanBeIgnoreDefence = false, CanBeFinalDamageEffect = false;
  // Given after a kill or a critical hit, while DeathEffects further down needs a kill. An effect
  // in both lists could come twice.
  EffectRows DeathOrCritEffects;
  bool CanVampire = false, CanThorn = false, CanWave = false;
  Array<double> WaveRange;
  bool AffectedByTargetHp = false, AffectedByFloor = false;
  Array<IVaryingNumber> AffectedFactor, AffectedMaxFactor;
  bool CanDifProperty = false;
  ERoleProperty DifProperty{};
  Array<IVaryingNumber> DifPropertyTimes;
  // Makes this hit steal life itself by VampirePercent, whereas CanVampire above merely allows
  // others to steal with it.
  bool IsVampireDamage = false;
  Array<IVaryingNumber> VampirePercent;
  const BattleEffectConfig* VampireConfig = nullptr;
  bool UseOpenProperty = false, HitEffectReciver = false;
  EffectRows HitEffectConfig;
  bool UnEffectByWarpath = false;
  const BattleSkillConfig* SearchSkillConfig = nullptr;
  Array<IVaryingNumber> SearchAdditionPercent;
  EffectRows DeathEffects;
  ComparerRows AddBattleComparerConfigs;
  // With AddPerDamage 0.05 and AddPerMaxDamage 0.2, six conditions that hold would add 0.3 but are
  // held to 0.2.
  double AddPerDamage = 0, AddPerMaxDamage = 0;
  std::int64_t CurBuffCount = 0;
  const BattleSkillConfig* HealSkillConfig = nullptr;
  ESkillType SkillType{};
  double PVEDamageAdd = 0;
  bool IgnoreInmunity = false;
};

// Hurts by a share of what another effect would do.
struct PencentDamageEffectConfig : BattleSystemConfig::BattleEffectConfig {
  const BattleEffectConfig* BaseDamage = nullptr;
  // Starts at 1, the full damage of BaseDamage. At 0.5, an effect that does 200 gives 100.
  double Pencent = 1;
  std::int32_t hpType = 0;
  double AppendageInjuryPercent = 0;
  // Starts as Enemy, unlike the Allies of ConvergeAttackEffectConfig.
  ERoleRelationType RelationType = ERoleRelationType::Enemy;
  EActionEvent eventTarget{};
  bool isStatistics = false;
};

// Changes damage by distance, and lets it splash.
struct CommonDamageEffectConfig : BattleSystemConfig::BattleEffectConfig {
  Array<std::int64_t> AttackType;
  Array<IVaryingNumber> DamageFactorOfDis, MaxDamagePercentOfDis, MinDamagePercentOfDis;
  EffectRows CasterEffects = kEmpty;
  bool EnableSputter = false;
  Array<IVaryingNumber> SputterProbability;
  SkillRows SputterConditionFilterSkills = kEmpty;
  double SputterNum = 0;
  bool EffectApparatus = false;
};

// Lets bullets pierce.
struct CommonBulletEffectConfig : BattleSystemConfig::BattleEffectConfig {
  EDamageType AttackType = EDamageType::Attack;
  double DamageAttenuationScale = 0;
  // Unsigned, so a -1 meant as "no limit" would turn into 4294967295 and a smaller negative number
  // into another huge one.
  std::uint32_t MaxPierceCount = 0;
  float PierceAngle = 0, PierceRadius = 0;
  EffectRows TargetPierceEffects = kEmpty;
  // A single number, where other effects keep a list for their chance, so code that indexes those
  // lists doesn't fit here.
  IVaryingNumber PierceProbability;
};

// Certain damage grows each time.
struct DamageBindingEffectConfig : BattleSystemConfig::BattleEffectConfig {
  Array<std::int64_t> DamageTypes;
  Array<IVaryingNumber> TearingValue;
  std::int32_t MaxLayer = 0;
};

// Sets off statuses of the unit: each does its damage.
struct DetonateEffectConfig : BattleSystemConfig::BattleEffectConfig {
  Array<ERoleStatus> DetonateStatus;
  // Goes by position with DetonateStatus, so the two lists must be kept in step.
  EffectRows DamageEffectConfig;
  Array<IVaryingNumber> AdditionPercent;
};

// Takes a share of the enemy's hit points.
struct ReduceHpPercentEffectConfig : BattleSystemConfig::BattleEffectConfig {
  Array<IVaryingNumber> ReduceHpPercent, HealHpPercent;
  EActionEvent eventType{};
  Array<std::int64_t> DamageTypes;
  // When true, a hit that isn't critical leaves the enemy's points alone.
  bool IsCrit = false;
  const BattleEffectConfig *DamageEffectConfig = nullptr, *HealEffectConfig = nullptr;
};

// Others take a share of the unit's damage.
struct ShareDamageEffectConfig : BattleSystemConfig::BattleEffectConfig {
  const BattleSkillConfig* SearchSkillConfig = nullptr;
  Array<IVaryingNumber> SharePercent;
  const BattleEffectConfig* DamageEffectConfig = nullptr;
  std::int32_t TriggerCount = 0;
  // A list, although TriggerCount beside it is a plain number.
  Array<IVaryingNumber> TriggerCD;
  Array<std::int64_t> DamageTypes;
};

// The link along which damage runs on, for TransmitDamageEffectConfig.
struct TransmitEffectConfig : BattleSystemConfig::BattleEffectConfig {
  const BattleEffectConfig* DamageEffectConfig = nullptr;
  // A list of rows, while DamageEffectConfig above is one pointer that may be null.
  EffectRows RelationEffectConfigs;
  Array<std::int64_t> DamageTypes;
  Array<IVaryingNumber> TransmitPercent;
};
