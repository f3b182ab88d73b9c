#include "battle/config/register.h"

#include "config/sheet_list.h"

namespace BattleSystem {
namespace {

constexpr std::string_view kEffects[] = {"AOECastEffectConfig",
                                         "AttackInmunityEffectConfig",
                                         "AudioEffectConfig",
                                         "BanPassiveEffectConfig",
                                         "BattleBehaviorChangeEffectConfig",
                                         "BuffEffectConfig",
                                         "BlinkEffectConfig",
                                         "BulletEffectChangeConfig",
                                         "CameraShakeEffectConfig",
                                         "CasterEffectConfig",
                                         "ChargeEffectConfig",
                                         "CheckCareerTypeEffectConfig",
                                         "CheckLevelEffectConfig",
                                         "CheckProbabilityEffectConfig",
                                         "CheckPropertyEffectConfig",
                                         "CheckStatusDamageEffectConfig",
                                         "CheckStatusEffectConfig",
                                         "CheckTypeEffectConfig",
                                         "ConditionActiveEffectConfig",
                                         "ConditionDamageEffectConfig",
                                         "ConditionSwitchEffectConfig",
                                         "DamageEffectConfig",
                                         "DelayEffectConfig",
                                         "DelayUseSkillEffectConfig",
                                         "DispelEffectConfig",
                                         "DisplaceDamageEffectConfig",
                                         "DragingEffectConfig",
                                         "ExtandEffectConfig",
                                         "ExtandTypeEffectConfig",
                                         "FixDamageEffectConfig",
                                         "FixSpeedBuffConfig",
                                         "FloatingEffectConfig",
                                         "HealEffectConfig",
                                         "IgnoreDefenceEffectConfig",
                                         "InmunityEffectConfig",
                                         "InvincibleEffectConfig",
                                         "IntervalTriggerEffectConfig",
                                         "LockTargetEffectConfig",
                                         "PassiveAttackEffectConfig",
                                         "PassiveBehaviorSelectedEffectConfig",
                                         "PassiveBeHurtEffectConfig",
                                         "PassiveCastSkillEffectConfig",
                                         "PassiveDeadEffectConfig",
                                         "PassiveSelfDeadEffectConfig",
                                         "PassiveSkillTriggerEffectConfig",
                                         "PassiveSpurtEffectConfig",
                                         "PencentDamageEffectConfig",
                                         "PetrifyEffectConfig",
                                         "RageEffectConfig",
                                         "RangeVampireEffectConfig",
                                         "ResurrectEffectConfig",
                                         "RoleDisappearEffectConfig",
                                         "RepeatTriggerEffectConfig",
                                         "RandomTriggerEffectConfig",
                                         "SceneEventEffectConfig",
                                         "SceneEventListenConfig",
                                         "ShareDamageEffectConfig",
                                         "ShareFilterEffectConfig",
                                         "ShieldEffectConfig",
                                         "SkillCastEffectConfig",
                                         "SkillPropertyChangeEffectConfig",
                                         "StacksEffectConfig",
                                         "StatusSwitchEffectConfig",
                                         "StiffEffectConfig",
                                         "SummonEffectConfig",
                                         "SwitchSkillEffectConfig",
                                         "TauntEffectConfig",
                                         "TearEffectConfig",
                                         "ThornsEffectConfig",
                                         "TroopEffectConfig",
                                         "VampireEffectConfig"};
constexpr std::string_view kBullets[] = {"ChainBulletConfig",  "FrozenOrbBulletConfig",
                                         "PointBulletConfig",  "PunctureBulletConfig",
                                         "ShadowBulletConfig", "TrackBulletConfig"};
constexpr std::string_view kSkills[] = {
    "AggroSkillConfig",      "CircleSkillConfig", "ConditionFilterSkillConfig",
    "TargetLockSkillConfig", "RaySkillConfig",    "ResurrectSkillConfig",
    "SectorSkillConfig",     "SplitSkillConfig",  "SummonSkillConfig"};
constexpr std::string_view kTables[] = {
    "BattlePointsConfig",     "BattleConfig",           "BattleTimeConfig",      "BattleComparerConfig",
    "BattleRoleConfig",       "BattleBehaviorConfig",   "BattleConstConfig",     "TolvekCore::ConfigLevelVar",
    "TargetsSelectionConfig", "RolePropRestrainConfig", "CooperationSkillConfig"};

constexpr std::string_view kSpace = "BattleSystem::";
constexpr TolvekCore::SheetList kSheets[] = {
    {"Effects/", "BattleSystem::BattleEffectConfig", kSpace, kEffects},
    {"Bullets/", "BattleSystem::BulletConfig", kSpace, kBullets},
    {"Skills/", "BattleSystem::BattleSkillConfig", kSpace, kSkills},
    {"", "", kSpace, kTables},
};

}  // namespace

void ConfigBattleConfigRegister::Initialize(TolvekCore::ConfigManagerImpl& registry,
                                            std::string_view country) {
  Groups.clear();
  for (const auto& [name, key] : RegisterSheets(registry, kSheets, country)) {
    const bool own = name.starts_with("BattleSystem.");
    Groups[own ? name.substr(name.find('.') + 1) : name] = key;
  }
}

}  // namespace BattleSystem
