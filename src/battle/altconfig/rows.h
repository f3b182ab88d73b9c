// Names that all row classes of the second set of battle tables use. The battle itself runs on the first set,
// battle/config; tools and scripts read this one. Many tables of the two share a name, but neither columns
// nor a registry.
//
// The rows lie beside this file, a family in each header: units, traits, skills, bullets, queries, tables,
// and the effects from effects.h on. A struct there is a table, its members with their defaults are the
// columns; what each means stands beside its name in the .cpp.
#pragma once

#include "battle/altconfig/enums.h"
#include "config/varying_number.h"

namespace BattleSystemConfig {

using platform::Array, platform::Text;
using TolvekCore::Config, TolvekCore::ConstantVarNumber, TolvekCore::IVaryingNumber, TolvekCore::kEmpty;

struct BattleBehaviorConfig;
struct BattleComparerConfig;
struct BattleEffectConfig;
struct BattlePointsConfig;
struct BattleSkillConfig;
struct EffectViewConfig;
struct PreconditionsConfig;
struct TimeBombConfig;

using ComparerRows = Array<const BattleComparerConfig*>;
using EffectRows = Array<const BattleEffectConfig*>;
using SkillRows = Array<const BattleSkillConfig*>;
using ViewRows = Array<const EffectViewConfig*>;

// Many row classes lie in the global namespace, and inherit BattleSystemConfig's names from here.
struct RowWords {
  template <class T>
  using Array = platform::Array<T>;
  using Text = platform::Text;
  using IVaryingNumber = TolvekCore::IVaryingNumber;
  using ConstantVarNumber = TolvekCore::ConstantVarNumber;
  static constexpr TolvekCore::EmptyList kEmpty;

  using BattleBehaviorConfig = BattleSystemConfig::BattleBehaviorConfig;
  using BattleComparerConfig = BattleSystemConfig::BattleComparerConfig;
  using BattleEffectConfig = BattleSystemConfig::BattleEffectConfig;
  using BattleSkillConfig = BattleSystemConfig::BattleSkillConfig;
  using EffectViewConfig = BattleSystemConfig::EffectViewConfig;
  using ComparerRows = BattleSystemConfig::ComparerRows;
  using EffectRows = BattleSystemConfig::EffectRows;
  using SkillRows = BattleSystemConfig::SkillRows;

  using CircleDamageCalculateType = BattleSystemConfig::CircleDamageCalculateType;
  using EActionEvent = BattleSystemConfig::EActionEvent;
  using EArmsType = BattleSystemConfig::EArmsType;
  using EBattleType = BattleSystemConfig::EBattleType;
  using EComparer = BattleSystemConfig::EComparer;
  using ECountryType = BattleSystemConfig::ECountryType;
  using EDamageType = BattleSystemConfig::EDamageType;
  using EEffectTargetType = BattleSystemConfig::EEffectTargetType;
  using EEffectType = BattleSystemConfig::EEffectType;
  using EGetTroopsNum = BattleSystemConfig::EGetTroopsNum;
  using ERoleColumnType = BattleSystemConfig::ERoleColumnType;
  using ERolePosType = BattleSystemConfig::ERolePosType;
  using ERoleProperty = BattleSystemConfig::ERoleProperty;
  using ERolePropertyPercent = BattleSystemConfig::ERolePropertyPercent;
  using ERoleRelationType = BattleSystemConfig::ERoleRelationType;
  using ERoleStatus = BattleSystemConfig::ERoleStatus;
  using ESceneEvent = BattleSystemConfig::ESceneEvent;
  using ESearchType = BattleSystemConfig::ESearchType;
  using ESexType = BattleSystemConfig::ESexType;
  using ESkillType = BattleSystemConfig::ESkillType;
  using ESortOrderType = BattleSystemConfig::ESortOrderType;
  using ESortStyleType = BattleSystemConfig::ESortStyleType;
};

}  // namespace BattleSystemConfig
