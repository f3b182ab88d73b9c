#include "battle/config/enums.h"

#include "base/type.h"

namespace BattleSystem {

DESCRIBE_ENUM(EChiefType, None, Hero, Troop, Wall, Rail, Pet, Boss, Summon, Officer, Soldier)
DESCRIBE_ENUM(EExArmyType, None, Footman, Shooter, Special, Rider)
DESCRIBE_ENUM(EArmsType, None, Hero, Soldier_1, Soldier_2, Soldier_3, Soldier_4, Soldier_5)
DESCRIBE_ENUM(ECareerType, None, Strength, Agility, Intelligence)
DESCRIBE_ENUM(EDamageAttributeType, None, Fire, Thunder, Earth, Toxic, Ice)
DESCRIBE_ENUM(ERolePosType, None, Near, Far, Other, Wall, All)
DESCRIBE_ENUM(ERoleStatus, Normal, Death, Stiff, Stillness, Blind, Motionless, Chain, Taunt, Reserved, Stun,
              Freeze, Slow, Poison, Burn, Bleed, Confuse, Injured, Silence, Fear, Shield, Calm, ShallowGrave,
              Petrify, Offender, Curse, PassiveSelfDeadEffect, AbsorbPowerLaser, Summon, Tear, Thorn, Vampire,
              RoleDisappearEffect, RageDown)
DESCRIBE_ENUM(ERoleProperty, Null, Hp, MaxHp, MaxTroops, Rage, MaxRage, Aggro, MoveSpeed, OriginMoveSpeed,
              Level, Strength, Intellect, Leadership, Hit, Dodge, Crit, Tenacity, ChiefAttack, ChiefDefense,
              TroopsAttack, TroopsDefense, DamageFactor, StrengthDamageFactor, IntellectDamageFactor,
              AffectedDamageFactor, AffectedStrengthDamageFactor, AffectedIntellectDamageFactor,
              OrdnanceDamage, OrdnanceDamageReduce, StrengthDefenseRate, IntellectDefenseRate, OriginMaxHp,
              OriginRealMaxHp, LossHp, Attack, Defense, F_Attack, F_Defense, T_Attack, T_Defense, E_Attack,
              E_Defense, TX_Attack, TX_Defense, I_Attack, I_Defense, RageAdd, DR, MS, RA, RHP, SB, LD, II, DD,
              A_RA, S_RA, S_AT, CU, ED, ChargeSpeedFactor, Count)
DESCRIBE_ENUM(ERoleSpecialProperty, None, AttackSpeed, SkillSpeed)
DESCRIBE_ENUM(EBehaviorType, Idle, GetClose, Advance, Follow, Stiff, Death, UncontrollableBehavior, Attack,
              SuperSkill, Alignment, Charge)
DESCRIBE_ENUM(EEffectType, None, SustainedRecovery, SustainedRecovery2, SustainedRecovery3, SustainedLoseArmy,
              SustainedLoseArmy2, SustainedLoseArmy3, AbnormalState1, AbnormalState2, AbnormalState3, Gain1,
              Gain2, Gain3, Debuff, Debuff2, Debuff3)
DESCRIBE_ENUM(EAttackType, Attack, StrengthSkill, IntellectSkill, Armament, Passive, PassStrengthSkill,
              SecondKill, ThornsSkill, CooperationSkill)
DESCRIBE_ENUM(EAttackBehaviorType, Attack, Skill, All)
DESCRIBE_ENUM(EHealType, None, CU)
DESCRIBE_ENUM(EPencentEffectType, Damage, Heal)
DESCRIBE_ENUM(EFloatType, Troop, Hero, All)
DESCRIBE_ENUM(PropertyChangeType, Value, TargetLevel, SelfLevel)
DESCRIBE_ENUM(ERoleRelationType, Self, Allies, AlliesExceptSelf, All, AllExceptSelf, Enemy, SelfSummon)
DESCRIBE_ENUM(EThornsRelationType, Caster, Self, AllEnemy)
DESCRIBE_ENUM(ESceneObjectMask, None, SkillAffected, All)
DESCRIBE_ENUM(EPosAreaType, None, CurRow, LastRow, NextRow, Circle1)
DESCRIBE_ENUM(EPetSkillPos, EnemyNear, EnemyCenter, EnemyFar, MyCenter, MyNear, MyFar, AllCenter)
DESCRIBE_ENUM(ESortStyleType, Aggro, HP, HPCost, HPPercent, Random, Strength, Intellect, Leadership, Distance,
              Rage, PriorityWeight, Attack, Defense, LinePosDistance)
DESCRIBE_ENUM(ESortOrderType, HightToLow, LowToHight)
DESCRIBE_ENUM(EBattleEvent, BattleStart, BattleEnd, BattleViewEnd, BattleRoundStart, BattleRoundEnemyAllEnd,
              BattleRoundReady, BattleFrameData, BattleFight, ThirtySixSkillCast, OrdnanceSuperCast,
              DuelStart, DuelReady, DuelFinish, DuelPass, DuelEnd, AddRole, AddTroopRole, ReBirthRoleView,
              SummonHeroView, BattleModeChange, BattleCooperationAutoStateChange, BattleDelayStart,
              PreLoadEffect, StartStoryBattle, EndStoryBattle, VictoryBattle)
DESCRIBE_ENUM(EActionEvent, BeHurt, Hurt, Dodge, BeCrit, BeHit, BeKilledByAtk, AtkBeHit, AtkBeDodge,
              AtkBeCrit, AtkBeKill, DodgeBySkill, BeCritBySkill, BeHitBySkill, BeKilledBySkill, SkillBeHit,
              SkillBeDodge, SkillBeCrit, SkillBeKill, SkillChooseTarget, SkillChooseMyTeam,
              SkillChooseEnemyTeam, Kill, BeKilled, CastStrategy, TeamCastStrategy, EnemyCastStrategy,
              BeHurtByStrategy, DuelWin, DuelLose, Duel, BattleStart, BattleRoundStart, BattleRoundFight,
              CastSkill, CastSkillMyTeam, CastSkillEnemyTeam, RoleDead, TeamMemberDead, EnemyTeamMemberDead)
DESCRIBE_ENUM(EBattleRoleEvent, RoleDead, RoleDamaged, RoleDamagedRecord, RoleDodge, RoleSkillCast,
              RoleSkillEnd, RoleHealed, RoleBuffed, RoleBuffEnd, RoleSkillHit, RoleDRChange, RoleMSChange,
              ShieldAdd, ShieldRemove, ShieldConsume, ShieldBreak, RoleTotalAvoidence, RoleAttackCast,
              RoleFloatTip, RoleCalm, RoleInjured, RoleInmunity, RoleBlind, RoleBulletAdd, SummonDead,
              RoleStartUIBuff, RoleEndUIBuff, AddRage, RageChange, RolePosInfoUpdate, AggroTargetChange)
DESCRIBE_ENUM(EVampireConditionType, Hurt, BeHurt, BeHit, AtkBeHit, BeCrit, AtkBeCrit, BeHitBySkill,
              SkillBeHit, BeCritBySkill, SkillBeCrit)
DESCRIBE_ENUM(EPassiveAttackEvent, Hurt, AtkBeHit, AtkBeCrit, SkillBeHit, SkillBeCrit, Kill, AtkBeKill,
              SkillBeKill, AtkBeDodge, SkillBeDodge)
DESCRIBE_ENUM(EPassiveBeHurtEvent, BeHurt, BeHit, BeCrit, BeHitBySkill, BeCritBySkill, BeKilled,
              BeKilledByAtk, BeKilledBySkill, Dodge, DodgeBySkill)
DESCRIBE_ENUM(EPassiveCastSkillEvent, AnyCastSkill, SelfCastSkill, AnyExceptSelfCastSkill, MyCampCastSkill,
              MyCampExceptSelfCastSkill, EnemyCampCastSkill)
DESCRIBE_ENUM(EPassiveDeadEvent, AnyDead, AnyExceptSelfDead, MyCampDead, MyCampExceptSelfDead, EnemyCampDead,
              SelfArggoDead, MyCampHeroDead, MyCampSoldierDead, EnemyHeroDead, EnemySoldierDead)
DESCRIBE_ENUM(EPassiveSelectedEvent, SelectedAll, SelectedMyTeam, SelectedEnemy)
DESCRIBE_ENUM(ESkillTriggerType, None, Heal, Shield)
DESCRIBE_ENUM(EBuffViewType, Null, Head, Body)
DESCRIBE_ENUM(EEffectViewType, StartEffect, ContinueEffect, EndEffect)
DESCRIBE_ENUM(ComparerDefine::EComparerTarget, Self, Caster, SelfAggro, CasterAggro)
DESCRIBE_ENUM(ComparerDefine::EComparerProperty, Zero, One, Hp, MaxHp, RealMaxHp, MaxTroops, Rage, MaxRage,
              Aggro, MoveSpeed, Level, Attack, Defense, Strength, Intellect, Leadership, Hit, Dodge, Crit,
              Tenacity, ChiefAttack, ChiefDefense, TroopsAttack, TroopsDefense, Camp, ArmsType, PosType,
              Definition, NumbersOfGain, NumbersOfDebuff, NumbersOfMyTeam, NumbersOfEnemyTeam,
              NearNumbersOfMyTeam, NearNumbersOfEnemyTeam, FarNumbersOfEnemyTeam, NumbersOfDeathMyTeam,
              NumbersOfDeathEnemyTeam, NumbersOfDeath, NumbersOfSkillHitMyTeam, NumbersOfSkillHitEnemyTeam,
              SceneEventParam, NumbersGain1, NumbersGain2, NumbersGain3, Numbersdebuff1, Numbersdebuff2,
              Numbersdebuff3, NumbersAbnormalState1, NumbersAbnormalState2, NumbersAbnormalState3,
              NumbersSustainedRecovery1, NumbersSustainedRecovery2, NumbersSustainedRecovery3,
              SustainedLoseArmy1, SustainedLoseArmy2, SustainedLoseArmy3, BattleFrame,
              NumbersOfSoldier1MyTeam, NumbersOfSoldier1EnemyTeam, NumbersOfSoldier2MyTeam,
              NumbersOfSoldier2EnemyTeam, NumbersOfSoldier3MyTeam, NumbersOfSoldier3EnemyTeam,
              NumbersOfSoldier4MyTeam, NumbersOfSoldier4EnemyTeam, NumbersOfSoldier5MyTeam,
              NumbersOfSoldier5EnemyTeam)
DESCRIBE_ENUM(ComparerDefine::EOperator, Sub, Add, Mul, Div, Mod)
DESCRIBE_ENUM(ComparerDefine::EComparer, Equal, NoEqual, MoreThan, LessThan, MoreThanOrEqual, LessThanOrEqual)

}  // namespace BattleSystem
