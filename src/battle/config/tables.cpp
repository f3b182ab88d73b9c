#include "battle/config/tables.h"

#include <algorithm>
#include <stdexcept>

#include "base/methods.h"

using TolvekCore::QNVector2d;

namespace BattleSystem {
namespace {

using Points = Array<Array<float>>;

const Points& PointsOf(const Array<Points>& waves, std::int32_t battleIndex) {
  if (battleIndex >= waves.size()) throw std::out_of_range("The battle points do not exist!");
  return waves[battleIndex];
}

QNVector2d At(const Points& points, std::int32_t posIndex) {
  const Array<float>& point = points[posIndex];
  return {point[0], point[1]};
}

QNVector2d CenterOf(const Points& points) {
  constexpr std::int32_t kPlaces = 25;  // of a formation; what follows is no part of it
  TolvekCore::QNAABB2d box;
  box.Reset();
  for (std::int32_t i = 0; i < std::min(points.size(), kPlaces); ++i) box.AddPoint(At(points, i));
  return box.Center();
}

}  // namespace

QNVector2d BattlePointsConfig::GetPoint(std::int32_t camp, std::int32_t battleIndex,
                                        std::int32_t posIndex) const {
  return At(PointsOf(camp == 0 ? AtkPoints : DefPoints, battleIndex), posIndex);
}
QNVector2d BattlePointsConfig::GetAtkPointCenter(std::int32_t battleIndex) const {
  return CenterOf(PointsOf(AtkPoints, battleIndex));
}
QNVector2d BattlePointsConfig::GetDefPointCenter(std::int32_t battleIndex) const {
  return CenterOf(PointsOf(DefPoints, battleIndex));
}

DESCRIBE(BattlePointsConfig, Config) {
  COLUMNS((AtkPoints, "places of the attackers"), (DefPoints, "places of the defenders"),
          (MapSize, "cells of the map"), (MapCellSize, "size of a cell"),
          (MapOriginalPoint, "where the map begins"), (MapBlockPoints, "cells that nobody can enter"));
  METHODS(GetPoint, GetAtkPointCenter, GetDefPointCenter);
}
DESCRIBE(BattleConfig, Config) { COLUMNS((BattlePoints, "battlefield")); }
DESCRIBE(BattleTimeConfig, Config) {
  COLUMNS((describe, "note for designers"), (Time, "longest battle, in seconds"));
}
DESCRIBE(BattleConstConfig, Config) {
  COLUMNS((C1, "extra damage to a career that one's own beats"),
          (R1, "range from which the weight of the defence is drawn"), (R2, "unused"),
          (C2, "rage from an attack"), (C3, "rage from being hit"), (C4, "rage regained per second"),
          (C5, "least chance to hit"),
          (C6, "extra damage of an element to the next: fire, thunder, earth, toxic, ice, fire"),
          (C7, "extra damage of an element to the one before"),
          (C8, "factor of C2 when the target is a troop"), (C9, "factor of C3 when the attacker is a troop"),
          (C10, "seconds by which each row starts later"), (C11, "factor of critical damage"));
}
DESCRIBE(RolePropRestrainConfig, Config) {
  COLUMNS((Property, "property of a unit; so far no battle applies its bounds"), (Min, "its least value"),
          (Max, "its greatest value"));
}

DESCRIBE(StoryBattleConfig, Config) { LOCALS(StartEffects, EndEffects, isNeedWaitUI); }
DESCRIBE(TreasureConfig, Config) { LOCALS(Name, TreasureType, Effects, ActiveEffects, ExclusiveRoleSid); }
DESCRIBE(BattleArtifactConfig, Config) { LOCALS(name, Effects, ActiveEffects, skilllock); }
DESCRIBE(BattleSceneStarCalculateConfig, Config) {
  LOCALS(star1, star1Desc, star2, star2Desc, star3, star3Desc);
}

}  // namespace BattleSystem
