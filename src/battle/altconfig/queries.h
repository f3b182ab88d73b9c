// Conditions that other rows link to: about units in the battle, and about a team before it.
#pragma once

#include "battle/altconfig/rows.h"

namespace BattleSystemConfig {

// A condition: a property or status of one unit, combined with one of another, is compared with a number.
struct BattleComparerConfig : Config {
  EComparerType ComparerType{};
  EComparerTarget ComparerTarget1{};
  EComparerProperty ComparerProperty1{};
  ERoleStatus Status1{};
  double FixedValue = 0;
  EOperator Operator = EOperator::Add;
  EComparerTarget ComparerTarget2{};
  EComparerProperty ComparerProperty2{};
  ERoleStatus Status2{};
  EComparer Comparer{};
  Array<IVaryingNumber> ComparerValue;
  double FixedValue1 = 0;
  ERoleProperty PropertyEnum{};
};

// What a team must be like for an opening skill or an item's skill.
struct PreconditionsConfig : Config {
  ECampType CampType{};
  bool HasNumberLimit = false;
  std::int32_t MinChiefCount = 0;
  EPreconditionsType PreconditionsType{};
  EArmsType SameArmsParam{};
  Array<EArmsType> MustIncludeArmsParams, ArmsCountCheckArms;
  Array<EComparer> ArmsCountCheckSymbols;
  Array<std::int32_t> ArmsCountCheckCounts;
  Array<std::int64_t> RoleSid;
  Array<EArmsType> ArmsType;
};

}  // namespace BattleSystemConfig
