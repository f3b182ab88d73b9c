// Questions that other rows ask of the running battle: conditions, and searches for units. The battle answers
// them.
#pragma once

#include "battle/config/rows.h"

namespace BattleSystem {

// Whether a property of one unit, combined with one of another, compares so with a number.
struct BattleComparerConfig : Config {
  Text describe;
  ComparerDefine::EComparerTarget ComparerTarget1{};
  ComparerDefine::EComparerProperty ComparerProperty1{};
  ComparerDefine::EOperator Operator = ComparerDefine::EOperator::Add;
  ComparerDefine::EComparerTarget ComparerTarget2{};
  ComparerDefine::EComparerProperty ComparerProperty2{};
  ComparerDefine::EComparer Comparer{};
  IVaryingNumber ComparerValue;

  // At which level ComparerValue counts until an effect takes up this condition: sim/skills/row_queries.h.
  TolvekCore::LevelVaryingExtension LevelVaryingExtension;
};

// Which units around one are meant.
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
