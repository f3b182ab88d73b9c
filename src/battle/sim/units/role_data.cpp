#include "battle/sim/units/role_data.h"

#include <cmath>

#include "base/methods.h"
#include "core/log.h"
#include "core/math.h"

namespace BattleSystem {

void BattleRoleData::RefuseToSet(ERoleProperty p) {
  TolvekCore::Log::Warning("非动态属性不能直接设置 ： ", p);
}

std::int32_t BattleRoleData::Troops() const {
  using enum ERoleProperty;
  if (Get(MaxHp) == 0) return 0;
  return TolvekCore::QNMath::ToInteger<std::int32_t>(std::ceil(Get(MaxTroops) * Get(Hp) / Get(MaxHp)));
}

EFightUnitType BattleRoleData::UnitType() const {
  if (PositionIndex >= 0 && PositionIndex <= 24) return EFightUnitType::Role;
  if (PositionIndex == 26) return EFightUnitType::Ordnance;
  return PositionIndex == 27 ? EFightUnitType::Wall : EFightUnitType::Unknown;
}

DESCRIBE(BattlePlayerInfo) { FIELDS(Camp, PlayerName, PlayerLv, PlayerPower); }
DESCRIBE(BattleRoleData, BattleObject) {
  READ_ONLY_LOCALS(Uid, Sid, LV, Stage, PositionIndex, RowNumber, ArmsType, BattleRoleType, PosType,
                   battleIndex, PlayerInfo, RealMaxHp, CollisionRadius, CollisionWeight);
  PROPERTY(CollisionRadiusSquared, CollisionRadiusSquared);
  PROPERTY(Troops, Troops);
  PROPERTY(UnitType, UnitType);
  METHOD("Get", &BattleRoleData::operator[]);
  METHOD("Item", &BattleRoleData::operator[]);
  METHODS(Set, GetInitValue, GetFixedValue, GetFactorValue, GetDynamicProps, GetRoleRows);
}

}  // namespace BattleSystem
