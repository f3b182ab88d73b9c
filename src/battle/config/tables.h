// Tables for the battle as a whole: battlefields, time limits, constants of formulas.
#pragma once

#include "battle/config/rows.h"
#include "core/vector.h"

namespace BattleSystem {

// A battlefield: x and y of every place, by wave and position.
struct BattlePointsConfig : Config {
  Array<Array<Array<float>>> AtkPoints, DefPoints;
  // For the map in the tools; the battle doesn't read these.
  Array<std::int32_t> MapSize;
  Array<float> MapCellSize, MapOriginalPoint;
  Array<Array<std::int32_t>> MapBlockPoints;

  // Camp 0 attacks, any other defends. A wave or position that isn't there throws std::out_of_range.
  TolvekCore::QNVector2d GetPoint(std::int32_t camp, std::int32_t battleIndex, std::int32_t posIndex) const;
  // The middle of the box round a wave's first 25 places; NaN when it has none.
  TolvekCore::QNVector2d GetAtkPointCenter(std::int32_t battleIndex) const;
  TolvekCore::QNVector2d GetDefPointCenter(std::int32_t battleIndex) const;
};

// Row ids are ids of battles.
struct BattleConfig : Config {
  const BattlePointsConfig* BattlePoints = nullptr;
};

// Row ids are kinds of battles.
struct BattleTimeConfig : Config {
  Text describe;
  std::int32_t Time = 0;
};

// The battle reads row 1.
struct BattleConstConfig : Config {
  double C1 = 0;
  Array<double> R1;
  float R2 = 0;
  double C2 = 0, C3 = 0, C4 = 0, C5 = 0, C6 = 0, C7 = 0, C8 = 0, C9 = 0;
  float C10 = 0, C11 = 0;
};

// No rule keeps a property within these bounds yet.
struct RolePropRestrainConfig : Config {
  ERoleProperty Property{};
  double Min = -1, Max = -1;
};

// ---- filled by code: only their ids are stored ----

struct StoryBattleConfig : Config {
  EffectRows StartEffects, EndEffects;  // on the first attacker
  bool isNeedWaitUI = false;
};

struct TreasureConfig : Config {
  Text Name;
  std::int32_t TreasureType = 0;
  EffectRows Effects, ActiveEffects;
  std::int32_t ExclusiveRoleSid = 0;
};

struct BattleArtifactConfig : Config {
  Text name;
  Array<Array<std::int64_t>> Effects, ActiveEffects;
  Array<std::int32_t> skilllock;
};

// What a battle must achieve for each star.
struct BattleSceneStarCalculateConfig : Config {
  Array<Array<std::string>> star1;
  Text star1Desc;
  Array<Array<std::string>> star2;
  Text star2Desc;
  Array<Array<std::string>> star3;
  Text star3Desc;
};

}  // namespace BattleSystem
