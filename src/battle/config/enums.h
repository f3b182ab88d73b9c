// Enumerations of the battle and its rows. Their numbers are part of stored sheets: members are never
// reordered, new ones go to the end.
#pragma once

#include <cstdint>

namespace BattleSystem {

// ---- units ----

enum class EChiefType : std::int32_t { None, Hero, Troop, Wall, Rail, Pet, Boss, Summon, Officer, Soldier };
enum class EExArmyType : std::int32_t { None, Footman, Shooter, Special, Rider };
enum class EArmsType : std::int32_t { None, Hero, Soldier_1, Soldier_2, Soldier_3, Soldier_4, Soldier_5 };
enum class ECareerType : std::int32_t { None, Strength, Agility, Intelligence };
enum class EDamageAttributeType : std::int32_t { None, Fire, Thunder, Earth, Toxic, Ice };
// Which line a unit fights in.
enum class ERolePosType : std::uint32_t {
  None = 0,
  Near = 1,
  Far = 2,
  Other = 4,
  Wall = 8,
  All = 0xFFFFFFFF
};
enum class ERoleStatus : std::uint32_t {
  Normal = 0,
  Death = 1u << 0,
  Stiff = 1u << 1,
  Stillness = 1u << 2,
  Blind = 1u << 3,
  Motionless = 1u << 4,
  Chain = 1u << 5,
  Taunt = 1u << 6,
  Reserved = 1u << 7,
  Stun = 1u << 8,
  Freeze = 1u << 9,
  Slow = 1u << 10,
  Poison = 1u << 11,
  Burn = 1u << 12,
  Bleed = 1u << 13,
  Confuse = 1u << 14,
  Injured = 1u << 15,
  Silence = 1u << 16,
  Fear = 1u << 17,
  Shield = 1u << 18,
  Calm = 1u << 19,
  ShallowGrave = 1u << 20,
  Petrify = 1u << 21,
  Offender = 1u << 22,
  Curse = 1u << 23,
  PassiveSelfDeadEffect = 1u << 24,
  AbsorbPowerLaser = 1u << 25,
  Summon = 1u << 26,
  Tear = 1u << 27,
  Thorn = 1u << 28,
  Vampire = 1u << 29,
  RoleDisappearEffect = 1u << 30,
  RageDown = 1u << 31
};
enum class ERoleProperty : std::int32_t {
  Null,
  Hp,
  MaxHp,
  MaxTroops,
  Rage,
  MaxRage,
  Aggro,
  MoveSpeed,
  OriginMoveSpeed,
  Level,
  Strength,
  Intellect,
  Leadership,
  Hit,
  Dodge,
  Crit,
  Tenacity,
  ChiefAttack,
  ChiefDefense,
  TroopsAttack,
  TroopsDefense,
  DamageFactor,
  StrengthDamageFactor,
  IntellectDamageFactor,
  AffectedDamageFactor,
  AffectedStrengthDamageFactor,
  AffectedIntellectDamageFactor,
  OrdnanceDamage,
  OrdnanceDamageReduce,
  StrengthDefenseRate,
  IntellectDefenseRate,
  OriginMaxHp,
  OriginRealMaxHp,
  LossHp,
  Attack,
  Defense,
  F_Attack,  // fire
  F_Defense,
  T_Attack,  // thunder
  T_Defense,
  E_Attack,  // earth
  E_Defense,
  TX_Attack,  // toxic
  TX_Defense,
  I_Attack,  // ice
  I_Defense,
  RageAdd,
  DR,  // attack speed
  MS,  // moving speed
  RA,  // rage from attacks
  RHP,  // healing received
  SB,  // life stolen by attacks
  LD,  // share of the defence ignored
  II,  // damage avoided
  DD,  // extra critical damage
  A_RA,  // rage regained by time
  S_RA,  // rage from being hit
  S_AT,  // skill damage
  CU,  // healing given
  ED,  // extra damage
  ChargeSpeedFactor,
  Count
};
enum class ERoleSpecialProperty : std::int32_t { None, AttackSpeed, SkillSpeed };
// What a unit does; the keys of its behaviours.
enum class EBehaviorType : std::uint32_t {
  Idle,
  GetClose,
  Advance,
  Follow,
  Stiff,
  Death,
  UncontrollableBehavior,
  Attack,
  SuperSkill,
  Alignment,
  Charge
};

// ---- effects and damage ----

// Marks by which effects find each other.
enum class EEffectType : std::uint32_t {
  None = 0,
  SustainedRecovery = 1u << 0,
  SustainedRecovery2 = 1u << 1,
  SustainedRecovery3 = 1u << 2,
  SustainedLoseArmy = 1u << 3,
  SustainedLoseArmy2 = 1u << 4,
  SustainedLoseArmy3 = 1u << 5,
  AbnormalState1 = 1u << 6,
  AbnormalState2 = 1u << 7,
  AbnormalState3 = 1u << 8,
  Gain1 = 1u << 9,
  Gain2 = 1u << 10,
  Gain3 = 1u << 11,
  Debuff = 1u << 12,
  Debuff2 = 1u << 13,
  Debuff3 = 1u << 14
};
// What kind of hit a damage is.
enum class EAttackType : std::int32_t {
  Attack,
  StrengthSkill,
  IntellectSkill,
  Armament,
  Passive,
  PassStrengthSkill,
  SecondKill,
  ThornsSkill,
  CooperationSkill
};
enum class EAttackBehaviorType : std::int32_t { Attack, Skill, All };
enum class EHealType : std::int32_t { None, CU };
enum class EPencentEffectType : std::int32_t { Damage, Heal };
enum class EFloatType : std::int32_t { Troop, Hero, All };
enum class PropertyChangeType : std::int32_t { Value, TargetLevel, SelfLevel };

// ---- who is meant ----

// Which units count, as seen from a given one.
enum class ERoleRelationType : std::int32_t {
  Self,
  Allies,
  AlliesExceptSelf,
  All,
  AllExceptSelf,
  Enemy,
  SelfSummon
};
enum class EThornsRelationType : std::int32_t { Caster, Self, AllEnemy };
enum class ESceneObjectMask : std::uint32_t { None = 0, SkillAffected = 1, All = 0xFFFFFFFF };
// Rows of the formation, seen from a unit.
enum class EPosAreaType : std::uint32_t { None = 0, CurRow = 1, LastRow = 2, NextRow = 4, Circle1 = 8 };
// Where pets, area effects and point bullets aim.
enum class EPetSkillPos : std::int32_t {
  EnemyNear,
  EnemyCenter,
  EnemyFar,
  MyCenter,
  MyNear,
  MyFar,
  AllCenter
};
enum class ESortStyleType : std::int32_t {
  Aggro,
  HP,
  HPCost,
  HPPercent,
  Random,
  Strength,
  Intellect,
  Leadership,
  Distance,
  Rage,
  PriorityWeight,
  Attack,
  Defense,
  LinePosDistance
};
enum class ESortOrderType : std::int32_t { HightToLow, LowToHight };

// ---- what happens ----

// Events of the whole battle.
enum class EBattleEvent : std::int32_t {
  BattleStart,
  BattleEnd,
  BattleViewEnd,
  BattleRoundStart,
  BattleRoundEnemyAllEnd,
  BattleRoundReady,
  BattleFrameData,
  BattleFight,
  ThirtySixSkillCast,
  OrdnanceSuperCast,
  DuelStart,
  DuelReady,
  DuelFinish,
  DuelPass,
  DuelEnd,
  AddRole,
  AddTroopRole,
  ReBirthRoleView,
  SummonHeroView,
  BattleModeChange,
  BattleCooperationAutoStateChange,
  BattleDelayStart,
  PreLoadEffect,
  StartStoryBattle,
  EndStoryBattle,
  VictoryBattle
};
// Events that one unit raises as it fights.
enum class EActionEvent : std::int32_t {
  BeHurt,
  Hurt,
  Dodge,
  BeCrit,
  BeHit,
  BeKilledByAtk,
  AtkBeHit,
  AtkBeDodge,
  AtkBeCrit,
  AtkBeKill,
  DodgeBySkill,
  BeCritBySkill,
  BeHitBySkill,
  BeKilledBySkill,
  SkillBeHit,
  SkillBeDodge,
  SkillBeCrit,
  SkillBeKill,
  SkillChooseTarget,
  SkillChooseMyTeam,
  SkillChooseEnemyTeam,
  Kill,
  BeKilled,
  CastStrategy,
  TeamCastStrategy,
  EnemyCastStrategy,
  BeHurtByStrategy,
  DuelWin,
  DuelLose,
  Duel,
  BattleStart,
  BattleRoundStart,
  BattleRoundFight,
  CastSkill,
  CastSkillMyTeam,
  CastSkillEnemyTeam,
  RoleDead,
  TeamMemberDead,
  EnemyTeamMemberDead
};
// Further events of one unit, for its view and effects.
enum class EBattleRoleEvent : std::int32_t {
  RoleDead,
  RoleDamaged,
  RoleDamagedRecord,
  RoleDodge,
  RoleSkillCast,
  RoleSkillEnd,
  RoleHealed,
  RoleBuffed,
  RoleBuffEnd,
  RoleSkillHit,
  RoleDRChange,
  RoleMSChange,
  ShieldAdd,
  ShieldRemove,
  ShieldConsume,
  ShieldBreak,
  RoleTotalAvoidence,
  RoleAttackCast,
  RoleFloatTip,
  RoleCalm,
  RoleInjured,
  RoleInmunity,
  RoleBlind,
  RoleBulletAdd,
  SummonDead,
  RoleStartUIBuff,
  RoleEndUIBuff,
  AddRage,
  RageChange,
  RolePosInfoUpdate,
  AggroTargetChange
};
enum class EVampireConditionType : std::int32_t {
  Hurt,
  BeHurt,
  BeHit,
  AtkBeHit,
  BeCrit,
  AtkBeCrit,
  BeHitBySkill,
  SkillBeHit,
  BeCritBySkill,
  SkillBeCrit
};
enum class EPassiveAttackEvent : std::int32_t {
  Hurt,
  AtkBeHit,
  AtkBeCrit,
  SkillBeHit,
  SkillBeCrit,
  Kill,
  AtkBeKill,
  SkillBeKill,
  AtkBeDodge,
  SkillBeDodge
};
enum class EPassiveBeHurtEvent : std::int32_t {
  BeHurt,
  BeHit,
  BeCrit,
  BeHitBySkill,
  BeCritBySkill,
  BeKilled,
  BeKilledByAtk,
  BeKilledBySkill,
  Dodge,
  DodgeBySkill
};
enum class EPassiveCastSkillEvent : std::int32_t {
  AnyCastSkill,
  SelfCastSkill,
  AnyExceptSelfCastSkill,
  MyCampCastSkill,
  MyCampExceptSelfCastSkill,
  EnemyCampCastSkill
};
enum class EPassiveDeadEvent : std::int32_t {
  AnyDead,
  AnyExceptSelfDead,
  MyCampDead,
  MyCampExceptSelfDead,
  EnemyCampDead,
  SelfArggoDead,
  MyCampHeroDead,
  MyCampSoldierDead,
  EnemyHeroDead,
  EnemySoldierDead
};
enum class EPassiveSelectedEvent : std::int32_t { SelectedAll, SelectedMyTeam, SelectedEnemy };
enum class ESkillTriggerType : std::int32_t { None, Heal, Shield };

// ---- what is shown ----

enum class EBuffViewType : std::uint32_t { Null, Head, Body };
enum class EEffectViewType : std::int32_t { StartEffect, ContinueEffect, EndEffect };

// ---- conditions ----

struct ComparerDefine {
  enum class EComparerTarget : std::int32_t { Self, Caster, SelfAggro, CasterAggro };
  enum class EComparerProperty : std::int32_t {
    Zero,
    One,
    Hp,
    MaxHp,
    RealMaxHp,
    MaxTroops,
    Rage,
    MaxRage,
    Aggro,
    MoveSpeed,
    Level,
    Attack,
    Defense,
    Strength,
    Intellect,
    Leadership,
    Hit,
    Dodge,
    Crit,
    Tenacity,
    ChiefAttack,
    ChiefDefense,
    TroopsAttack,
    TroopsDefense,
    Camp,
    ArmsType,
    PosType,
    Definition,
    NumbersOfGain,
    NumbersOfDebuff,
    NumbersOfMyTeam,
    NumbersOfEnemyTeam,
    NearNumbersOfMyTeam,
    NearNumbersOfEnemyTeam,
    FarNumbersOfEnemyTeam,
    NumbersOfDeathMyTeam,
    NumbersOfDeathEnemyTeam,
    NumbersOfDeath,
    NumbersOfSkillHitMyTeam,
    NumbersOfSkillHitEnemyTeam,
    SceneEventParam,
    NumbersGain1,
    NumbersGain2,
    NumbersGain3,
    Numbersdebuff1,
    Numbersdebuff2,
    Numbersdebuff3,
    NumbersAbnormalState1,
    NumbersAbnormalState2,
    NumbersAbnormalState3,
    NumbersSustainedRecovery1,
    NumbersSustainedRecovery2,
    NumbersSustainedRecovery3,
    SustainedLoseArmy1,
    SustainedLoseArmy2,
    SustainedLoseArmy3,
    BattleFrame,
    NumbersOfSoldier1MyTeam,
    NumbersOfSoldier1EnemyTeam,
    NumbersOfSoldier2MyTeam,
    NumbersOfSoldier2EnemyTeam,
    NumbersOfSoldier3MyTeam,
    NumbersOfSoldier3EnemyTeam,
    NumbersOfSoldier4MyTeam,
    NumbersOfSoldier4EnemyTeam,
    NumbersOfSoldier5MyTeam,
    NumbersOfSoldier5EnemyTeam
  };
  enum class EOperator : std::int32_t { Sub, Add, Mul, Div, Mod };
  enum class EComparer : std::int32_t {
    Equal,
    NoEqual,
    MoreThan,
    LessThan,
    MoreThanOrEqual,
    LessThanOrEqual
  };
};

}  // namespace BattleSystem
