#include "battle/altconfig/enums.h"

#include "base/type.h"

namespace BattleSystemConfig {

DESCRIBE_ENUM(EArmsType, None, Foot, Lancer, Rider, Archer, Ordnance, Rampart, Juma, BatteringRam,
              GlaiveThrower, JingLan, BattleDrum, MuNiuLiuMa, ThirtySixStratagems, BattleScene, Chief,
              Apparatus, All)
DESCRIBE_ENUM(ESexType, None, Man, Woman, All)
DESCRIBE_ENUM(ECheckSexType, Ignore, Man, Woman, SameSex, OppositeSex)
DESCRIBE_ENUM(ECountryType, Wei, Shu, Wu, Qun, Han, Lian, All)
DESCRIBE_ENUM(ERolePosType, None, Near, Far, Other, Wall, All)
DESCRIBE_ENUM(ERoleColumnType, None, Same, MaxIntelligence, All)
DESCRIBE_ENUM(ESceneObjectMask, None, SkillAffected, All)
DESCRIBE_ENUM(ECampType, SelfCamp, EnemyCamp, BothCamp)
DESCRIBE_ENUM_TWINS(ERoleStatus, (AttackSpeedChange), Normal, Death, WaveringMorale, Stillness, Vampire,
                    Thorns, RecoverHp, Stick, StarkNaked, Stun, ConvergeAttack, Slow, Poison, Burn, Bleed,
                    Confuse, Injured, Silence, Fear, Shield, Calm, ShallowGrave, IgnoreRestraint, Repress,
                    Charge, Counter, MoraleDecline, MoraleHigh, Anger, Chill, Fury, Taunt, Inmunity,
                    InmunityCounter, TunTian, God, StrikeBack, DoubleHit, DefendToDeath, CounterMove,
                    ChargeMove, FallThrough, Paralysis, Signet, GodLuo, Witchcraft, Unyielding, Goballistic,
                    EasyHurt, Sneak, CollapseFlee, HeartPounding, TagMarked, HalfParalysis)
DESCRIBE_ENUM(ERoleProperty, Null, Hp, MaxHp, MaxTroops, Rage, MaxRage, RecoverRagePerSecond, Aggro,
              MoveSpeed, Level, Strength, Intellect, Leadership, Hit, Dodge, Crit, Tenacity, ChiefAttack,
              ChiefDefense, TroopsAttack, TroopsDefense, TroopsResistance, DamageFactor, HealFactor,
              StrengthDamageFactor, IntellectDamageFactor, LeadershipDamageFactor, AffectedDamageFactor,
              AffectedHealFactor, AffectedStrengthDamageFactor, AffectedIntellectDamageFactor,
              AffectedLeadershipDamageFactor, OrdnanceDamage, OrdnanceDamageReduce, ACavalryHurtAdd,
              ACavalryHurtDeduct, AGunmanHurtAdd, AGunmanHurtDeduct, AArcherHurtAdd, AArcherHurtDeduct,
              SCavalryHurtAdd, SCavalryHurtDeduct, SGunmanHurtAdd, SGunmanHurtDeduct, SArcherHurtAdd,
              SArcherHurtDeduct, TreasureSid, NormalAttackFactor, FinalDamageAdd, AppendageInjury,
              MoraleState, SkillDamageFactor, SkillStrengthDamageFactor, SkillIntellectDamageFactor,
              SkillLeadershipDamageFactor, SkillDamageReduce, SkillAffectedStrengthDamageFactor,
              SkillAffectedIntellectDamageFactor, SkillAffectedLeadershipDamageFactor, OrdnanceResistance,
              DamageReduce, AttackSpeed, ControlTime, ControlTimeFixedVal, AddCirtDamagePercent,
              StrengthForDuel, BreakValue, Troops, Stamina, MaxStamina, HeartProbility, Morale, ExtraSolider,
              InjuredTroops, DeathTroops, AttackDamageFactor, AttackDamageReduce, AggroAttackRange,
              ComboAddProbability, WaveTroop, WarpathResistance, Cost, DeadHp, MainProperty, AbsInjuredTroops,
              ShieldAddRatio, DoubleHealPro, DoubleHealValue, DamageCheckStatusCombine,
              IgnoreFallThroughNumber, HaveReplyHp, Count)
DESCRIBE_ENUM(ERolePropertyPercent, None, TroopPercent)
DESCRIBE_ENUM(EBattleProperty, None, HealFactor, InjuredToDeath)
DESCRIBE_ENUM(EEffectType, None, SustainedRecovery, SustainedLoseArmy, Contrl1, Contrl2, Contrl3, Gain1,
              Gain2, Debuff1, Debuff2, OpenGain, OpenDebuff, OpenContrl)
DESCRIBE_ENUM(EEffectTargetType, Sender, Reciver)
DESCRIBE_ENUM_TWINS(EDamageType, (All), None, Attack, StrengthSkill, IntellectSkill, Armament,
                    LeadershipSkill, AttackDamage, PureDamage, SimpleDamage, TransmitDamage, PercentDamage,
                    RecoverValue)
DESCRIBE_ENUM(EAttackCorrectionMask, Default, Dodge, HeartAttack, Crit)
DESCRIBE_ENUM(EFloatingTip, Attack, Skill, Heal, Crit, Dodge, HeartAttack)
DESCRIBE_ENUM(EGetTroopsNum, None, AllTroops, AliveTroops, DeadTroops)
DESCRIBE_ENUM(CircleDamageCalculateType, Avg, Fix)
DESCRIBE_ENUM(EEasyDamageTriggerType, Delay, RealTime)
DESCRIBE_ENUM(TargetEnemyDetection, None, AggroTarget, NotAggroTarget)
DESCRIBE_ENUM(PropertyStealType, Fixed, Percent)
DESCRIBE_ENUM(EThornsConditionType, Hurt, BeHurt)
DESCRIBE_ENUM(EThornsRelationType, Enemy, Self, AllEnemy)
DESCRIBE_ENUM(EVampireConditionType, Hurt, BeHurt)
DESCRIBE_ENUM(EQuickAttackType, None, StrikeBack, DoubleHit)
DESCRIBE_ENUM(ESkillType, Attack, SuperSkill, OpenSkill, PassiveSkill, MilitaryStrategySkill)
DESCRIBE_ENUM(ERoleSkillType, None, OpenSkill, ActiveSkill, PassiveSkill, MilitaryStrategySkill)
DESCRIBE_ENUM(ESkillSource, Role, Treasure)
DESCRIBE_ENUM(ERoleRelationType, Self, Allies, AlliesExceptSelf, All, AllExceptSelf, Enemy, EnemyChief,
              EnemyExceptAggo, Scene)
DESCRIBE_ENUM(ESortStyleType, Aggro, HP, HPCost, HPPercent, Random, Strength, Intellect, Leadership, Distance,
              Rage, Troops, RandomInjuredTroops, Speed, StrengthOrIntellect)
DESCRIBE_ENUM(ESortOrderType, HightToLow, LowToHight)
DESCRIBE_ENUM(ESearchType, Both, Only)
DESCRIBE_ENUM(PolygonType, Circle)
DESCRIBE_ENUM(EPreconditionsType, DifferentCountry, SameArms, MustIncludeArms, ArmsCountCheck, RoleSid,
              ArmyType)
DESCRIBE_ENUM(ESpecialEffectType, ParentAndLocalPos, Pos, Fly)
DESCRIBE_ENUM(ESpecialEffectFlyType, Line, Parabola)
DESCRIBE_ENUM(EComparer, Equal, NoEqual, MoreThan, LessThan, MoreThanOrEqual, LessThanOrEqual)
DESCRIBE_ENUM(EOperator, Sub, Add, Mul, Div, Mod)
DESCRIBE_ENUM(EComparerType, None, Distance, TerrainEventType, TheRoleIdComparer, TheRoleMaxProperty)
DESCRIBE_ENUM(EComparerConditionType, ComparerProperty, ComparerCamp)
DESCRIBE_ENUM(EComparerTarget, Self, Caster, SelfAggro, CasterAggro)
DESCRIBE_ENUM(EComparerProperty, Zero, One, Hp, MaxHp, RealMaxHp, MaxTroops, Rage, MaxRage, Aggro, MoveSpeed,
              Level, Strength, Intellect, Leadership, Hit, Dodge, Crit, Tenacity, ChiefAttack, ChiefDefense,
              TroopsAttack, TroopsDefense, Camp, ArmsType, NumbersOfGain, NumbersOfDebuff, NumbersOfMyTeam,
              NumbersOfEnemyTeam, NumbersOfSkillHitMyTeam, NumbersOfSkillHitEnemyTeam, SceneEventParam,
              NumbersOfSuperSkillHitMyTeam, NumbersOfSuperSkillHitEnemyTeam, FixValue, RoleConfigId,
              SelfRoleConfigId, EnemyRoleConfigId, AllRoleConfigId, Troops, Sex, TeamTroops, TeamMaxTroops,
              Power, WaveTroop, TeamWaveAverageTroop, EnemyWaveAverageTroop, SameArmyMyCampCount,
              SameArmyEnemyCampCount, TeamTotalLimitTroop, EnemyTeamTotalLimitTroop, TeamCostCount,
              TerrainType, TeamSexCount, EnemySexCount, MainProperty, StatusCompare, StartCountryCount, PerHP,
              SelfRoleMaxProperty, EnemyRoleMaxProperty, CountryCount, TeamCostSum, EnemyCostSum, BuildingLv)
DESCRIBE_ENUM(EBattleType, Level, BigMap, ResourcePoint, Player, Siege, Legion, Dummy, ArenaNormal,
              ArenaMingHero)
DESCRIBE_ENUM(ETerrainEventType, Normal, Flood, Freeze, SnowCover, Muddy)
DESCRIBE_ENUM(EBattleGlobleType, TouShiCheModelFactor, BttleLimitTime, RidingFireBehaviorID, MoraleReduceTime,
              BattleStartPassiveSkill, AggroSearchDistanceRatio, AggroSearchDistanceAbs, HeartDamagePercent,
              CritDamagePercent, RoundFrameArray, InjuredPercentArray, FixedInjuredPercent,
              NormalDeathPercent, WholeDeathPercent, IgnoreSkillCount, WarpathFormula, SpeedArray, ReadyArray,
              WaveringMoraleEffect, FallThroughPro, Camp0AttackSpeed, ReplacegPassiveWeaponDecoras,
              TroopsEffectDamageValue)
DESCRIBE_ENUM(EBattleLogType, None, DamageFormula, HealFormula, VampireFormula, RealDamage, RealHeal,
              ProbabilityEffect, StatisticsEffect, ShieldEffect, Injured, QuickAttackEffect)
DESCRIBE_ENUM(IVaryingNumberType, None, CreateRoleStage, WeaponDecora)
DESCRIBE_ENUM(EActionEvent, None, BeforeDamageInitiate, DamageInitiate, Hit, BeHit, Hurt, BeHurt, Healed,
              BeHealed, CurrentTroopChanged, Dodge, Kill, BeKilled, StartSkill, PreCastSkill, CastSkill,
              CastSkillEnd, CastSkillOver, CastSkillFail, ChargeSuccess, ChargeLose, CounterSuccess,
              ChargeOver, SceneRoleDead, NearDeath, CheckEffect, CheckUnyielding, DamageCounter,
              DamageBeCounter, AddEffect, BeAddEffect, BeforeCritCount, HeartRateSuccess, HealedCounter,
              HealedBeCounter, ChangeProperty, FinalDamageClear, BeforeDamageInitiateHit,
              DamageEffectInitAfter, ProbabilityChange, AfterProbabilityAction)
DESCRIBE_ENUM(ESceneEvent, SceneRoleDead, SceneRoleCastSkill)
DESCRIBE_ENUM(
    ELogicEventsType, BattleFrame, OnOpeningProcessStart, OnOpeningProcessEnd, OnPassiveEffectStart,
    OnPassiveEffectEnd, OnSkipOpenSkill, OnOpenSkillStart, OnOpenSkillEnd, OnSkillDetermine,
    OnBattleCompleted, OnSpawnEffect, OnMoveEffect, OnDespawnEffect, OnSkillManagerLosePerform,
    OnPropertyChanged, OnStatusChanged, OnAggroTargetChanged, OnAttackStart, OnAttackWaitStart, OnDeathStart,
    OnIdleStart, OnMoveStart, OnUpdateMoveDir, OnUpdateMovePos, OnMoveUpdate, OnMoveEnd, OnEffectStart,
    OnEffectDetonate, OnEffectEnd, OnEffectCoverRefresh, OnEffectCoverResistance, OnBalanceEffectTrigger,
    OnBuffEffectPropertyEnter, OnBuffEffectPropertyExit, OnBuffEffectRefresh, OnCameraShakeEffectTrigger,
    OnChargeEffectAssault, OnChargeEffectResult, OnCheckAroundRoleAmountEffectTrigger,
    OnCheckAttackTargetsAndAddEffectsEffectTrigger, OnCheckProbabilityEffectTrigger,
    OnCheckPropertyEffectTrigger, OnCheckStatusEffectTrigger, OnCheckTypeEffectTrigger,
    OnChoiceProbabilityEffectTrigger, OnCommonChargeEffectTrigger, OnCommonDamageEffectTrigger,
    OnComparerAddEffectEffectTrigger, OnComparerRandomRoleEffectTrigger, OnConditionSwitchEffectTrigger,
    OnCounterEffectTrigger, OnDamageEffectCauseDamage, OnDamageEffectSputter, OnDamageTearingLinkEffectEnter,
    OnDamageTearingLinkEffectExit, OnDamageTearingLinkEffectRefresh, OnDelayEffectTrigger,
    OnDispelEffectTrigger, OnDetonateEffectTrigger, OnEventConditionEffectTrigger, OnExtendBuffEffectTrigger,
    OnFinalDamageEffectEnter, OnFinalDamageEffectTrigger, OnFinalDamageEffectExit, OnFinalVampireEffectEnter,
    OnFinalVampireEffectTrigger, OnFinalVampireEffectExit, OnFinalHealEffectTrigger, OnHaloEffectEnter,
    OnHaloEffectTrigger, OnHaloEffectExit, OnHealEffectTrigger, OnHealEffectOverHpShield,
    OnIgnoreDefenceEffectEnter, OnIgnoreDefenceEffectTrigger, OnIgnoreDefenceEffectExit,
    OnInmunityEffectEnter, OnInmunityEffectTrigger, OnInmunityEffectExit, OnInterveneEffectEnter,
    OnInterveneEffectTrigger, OnPropertyStealBuffEffectEnter, OnPropertyStealBuffEffectExit,
    OnQuickAttackEffectEnter, OnQuickAttackEffectExit, OnQuickAttackEffectDoubleHit,
    OnQuickAttackEffectStrikeBack, OnReduceHpPercentEffectCauseDamage, OnReduceHpPercentEffectHeal,
    OnSalvoEffectTrigger, OnSceneEventEffectTrigger, OnShareDamageEnter, OnShareDamageTrigger,
    OnShareDamageExit, OnShieldEffectShieldEnter, OnShieldEffectRefresh, OnShieldEffectResistDamage,
    OnShieldEffectShieldExit, OnShieldEffectShieldBreak, OnSkillCastEffectTrigger,
    OnStatisticsTimesEffectTrigger, OnSpellComboEffectEnter, OnSpellComboEffectExit,
    OnSpellComboEffectTrigger, OnSputterEffectEnter, OnSputterEffectTrigger, OnSputterEffectExit,
    OnTargetsFilterEffectTrigger, OnTauntEffectTrigger, OnThornsEffectEnter, OnThornsEffectCauseDamage,
    OnThornsEffectTrigger, OnThornsEffectExit, OnTransmitDamageEffectChoiseRole,
    OnTransmitDamageEffectTrigger, OnTransmitDamageRoleChanged, OnTransmitDamageOver, OnVampireEnter,
    OnVampireEffectTrigger, OnVampireEffectRefresh, OnVampireExit, OnBattleBehaviorStart,
    OnBattleBehaviorTrigger, OnBattleBehaviorEnd, OnBattleBehaviorLose, OnEffectSkillTrigger,
    OnEffectSkillProbabilityTriggerLose, OnBulletStart, OnBulletUpdate, OnBulletEnd, OnTimeBombTrigger,
    OnEasyHurtEffectEnter, OnEasyHurtEffectExit, OnEasyHurtEffectTrigger, OnEffectIgnored,
    WaveringMoraleStageStart, WaveringMoraleStageEnd, OnStatisticsTimesRefreshEffectTrigger,
    OnInmunityEffectRefresh, OnEventChangeConditionEffectTrigger, MilitaryStrategyStageStart,
    MilitaryStrategyStageEnd, OnBattleMilitaryTreasureLose, OnSetPosAndDir, OnSneakEffectTrigger,
    CheckCauseDamageEffectTrigger, MutexSearchTrigger, OnChangeProbabilityEffecValue,
    GetPropettyFromAnotherPropertyEffectTrigger, OnReplaceAddtionalEffectTrigger,
    OnReplaceAddtionalEffectStart, DamageBindingEffectTrigger, IgnoreFallThroughEffectTrigger,
    OnProbalityValueChange, OnProbalityValueChangeEnd, OnProbalityValueChangeTrigger, Count)

}  // namespace BattleSystemConfig
