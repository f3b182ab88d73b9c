// Conditions, and searches for units, that other rows link to. sim/skills/row_queries.h evaluates them.
#pragma once

#include "battle/config/rows.h"

namespace BattleSystem {

// A condition: a property of one unit, combined with one of another, is compared with a number.
struct BattleComparerConfig : Config {
  Text describe;
  ComparerDefine::EComparerTarget ComparerTarget1{};
  ComparerDefine::EComparerProperty ComparerProperty1{};
  ComparerDefine::EOperator Operator = ComparerDefine::EOperator::Add;
  ComparerDefine::EComparerTarget ComparerTarget2{};
  ComparerDefine::EComparerProperty ComparerProperty2{};
  ComparerDefine::EComparer Comparer{};
  IVaryingNumber ComparerValue;

  // Level of ComparerValue until an effect that uses this condition sets its own.
  TolvekCore::LevelVaryingExtension LevelVaryingExtension;
};

// Selects units around a given one.
struct TargetsSelectionConfig : Config {
  Text describe;
  std::int32_t MaxCount = 0;
  IVaryingNumber AttackRange;
  Array<ESceneObjectMask> HitObjectMask{ESceneObjectMask::All};
  ERoleRelationType RelationType = ERoleRelationType::Enemy;
  Array<ERolePosType> TargetPosLimit{ERolePosType::All};
  ESortStyleType SortStyle = ESortStyleType::Random;
  ESortOrderType SortOrder{};
  Array<ERoleStatus> CheckEffectStatus;
  Array<EEffectType> CheckEffectTypes;
  EffectRows ShareEffects;
  std::int64_t SelectedSid = 0;
};

}  // namespace BattleSystem
