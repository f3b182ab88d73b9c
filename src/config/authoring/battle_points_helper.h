// Lays out a battlefield's starting points, for designers: LoadPoints shows one row of the points table as
// objects that can be moved, SavePoints writes their places back.
#pragma once

#include "platform/scene/scene.h"

class BattlePointsHelper : public platform::Component {
 public:
  using SceneObject = platform::SceneObject;
  using Waves = std::vector<std::vector<platform::Vec3>>;

  std::int64_t PointsId = 0;  // row of the points table
  platform::Ref<SceneObject> AtkPointPrefab, DefPointPrefab;
  platform::Ref<SceneObject> mapOriginalObject;
  std::vector<std::int32_t> MapSize{0, 0};  // cells
  platform::Vec2 MapCellSize;
  platform::Ref<SceneObject> battleArrangmentObject;  // holds the points
  std::string attackerRootName = "战斗布阵点/进攻方点位";
  std::string defenderRootName = "战斗布阵点/防守方点位";

  void LoadPoints();
  void SavePoints();
  void ClearPoints();
  void CreateBattlePointsPrefab(platform::Vec3 mapOriginalPoint, const Waves& AttackerPoints,
                                const Waves& DefenderPoints);
  static std::string GetPointMsg(platform::Ref<SceneObject> point);  // "3+-1.5": x and z
  bool LoadOver() const { return bool(mapOriginalObject); }

 private:
  std::string PointsOf(const std::string& rootName) const;
};
