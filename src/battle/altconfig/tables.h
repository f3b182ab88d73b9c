// Tables for the battle as a whole: battlefields, terrain, settings, constants of formulas.
#pragma once

#include "battle/altconfig/rows.h"

namespace BattleSystemConfig {

// Row ids are ids of battles.
struct BattleConfig : Config {
  const BattlePointsConfig* BattlePoints = nullptr;
};

// A battlefield: places are x and y, or x, y and z.
struct BattlePointsConfig : Config {
  Array<Array<float>> StartPoints, BattlePoints1, BattlePoints2, BattlePoints3, CameraPoints;
  Array<float> MapOriginalPoint;
  Array<std::int32_t> MapSize;
  Array<float> MapCellSize, SceneViewData;
  float BattleStartDelay = 0;
  Array<Array<float>> BattleCameraMove;
  Array<float> BattleCameraFocusOffset{0, 0, 0}, SelfMagicCompEffectPoint, EnemyMagicCompEffectPoint;
  std::int64_t AttackerCameraInfo = 0, DefenderCameraInfo = 0;
};

// Terrain or weather, and what it does to each side.
struct BattleTerrainConfig : Config {
  Array<std::int32_t> camp;
  Text des;
  Array<ETerrainEventType> eventMapping;
  Text icon;
  EBattleProperty atkBattleProperty{};
  double atkPropertyParam = 0;
  EBattleProperty defBattleProperty{};
  double defPropertyParam = 0;
  bool isSceneObject = false;
  Array<std::int64_t> atkBattleBehaviorIds;
  EffectRows atkEffects;
  Array<std::int64_t> defBattleBehaviorIds;
  EffectRows defEffects;
};

// Some constants are single-precision numbers, widened: 0.54f is not 0.54.
struct BattleConstConfig : Config {
  std::int32_t bing_row = 3, bing_col = 4;
  double K0 = 0, K1 = 200, K2 = 0.54f, K3 = 1, K4 = 1, K5 = 40, K6 = 0.02f, K7 = 2000, K8 = 0.01, K9 = 0.5,
         K10 = 1, K11 = 1, K12 = 0.2f, C1 = 100, C2 = 0.6f, C1_1 = 1, C1_2 = 0.2f, C1_3 = 1, C1_4 = 1,
         C2_1 = 800, C2_2 = 5, C3 = 1500, C4 = 500, C6 = 0.15f, C7 = 0.5, C8 = 0.05f, M1 = 0, M2 = 200,
         M3 = 200, M4 = 0.15;
};

// Settings of all battles. Their ids are EBattleGlobleType.
struct BattleGlobleConfig : Config {
  Array<std::string> Params = kEmpty;
  Array<Array<std::string>> ParamsArray = kEmpty;
};

// Whom the units of each side attack first.
struct BattleSetFirstTargetConfig : Config {
  Array<Array<std::int32_t>> FirstTargetSettingForCamp0 = kEmpty, FirstTargetSettingForCamp1 = kEmpty;
};

// How a property changes others.
struct BattleImpactPropertyConfig : Config {
  Text name;
  float TroopsAttack = 0, TroopsDefense = 0, Hp = 0;
};

// How strong a kind of troops is against each other kind.
struct ArmyRestrainConfig : Config {
  double Lancer = 1, Rider = 1, Foot = 1, Archer = 1, Mangonel = 1, Brandreth = 1, Drum = 1, Rampart = 1,
         Juma = 1, BatteringRam = 1, GlaiveThrower = 1, MuNiuLiuMa = 1;
  float PveAddFactor = 1;
};

// A kind of damage: other rows name these by id, and all of them by -1.
struct DamageTypeConfig : Config {
  Text name;
  std::int64_t BaseDamageType = 0;
  std::int32_t DamageFormula = 0;
  EFloatingTip FloatingTip{};
};

// A text of the battle's report.
struct BattleTextConfig : Config {
  Text desc, type, text;
  std::int64_t root = 0, isShow = 0;
};

struct BattleSoloConfig : Config {
  Array<float> value;
};

struct BattleSupportConfig : Config {
  Array<float> value = kEmpty;
};

// A formation of twelve cells, each with effects of its own. No sheet holds these.
struct BattleMagicCompConfig : Config {
  Text name, startEffect;
  double startEffectDuration = 0;
  Text iconName;
  Array<std::int32_t> campCenterIndex;
  EffectRows camp1, camp2, camp3, camp4, camp5, camp6, camp7, camp8, camp9, camp10, camp11, camp12;
  Text camp1Desc, camp2Desc, camp3Desc, camp4Desc, camp5Desc, camp6Desc, camp7Desc, camp8Desc, camp9Desc,
      camp10Desc, camp11Desc, camp12Desc;
  Array<Array<std::string>> camp1Value, camp2Value, camp3Value, camp4Value, camp5Value, camp6Value,
      camp7Value, camp8Value, camp9Value, camp10Value, camp11Value, camp12Value;
};

// No sheet holds these.
struct BattleStrategyConfig : Config {
  Array<std::int64_t> StrategyTotalValues;
};

}  // namespace BattleSystemConfig
