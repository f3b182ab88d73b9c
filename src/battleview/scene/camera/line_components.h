// Components that draw lines: through a row of units, and, for developers, round what a camera sees.
#pragma once

#include "platform/gpu/camera.h"
#include "platform/gpu/ribbon.h"

namespace BattleNew::Views::SceneObjects {
class SceneObject;
}

namespace BattleNew::Views::Components {

// All `lineRenderers` run through the units last given to SetSceneObjects. A unit that is gone keeps its last
// position.
class BatchLineRenderer : public platform::Component {
 public:
  using Units = std::vector<platform::Ref<SceneObjects::SceneObject>>;

  std::vector<platform::Ref<platform::LineRenderer>> lineRenderers;
  std::vector<platform::Vec3> positions;
  platform::Vec3 Offset{0, 1, 0};

  int PositionsCount() const { return int(positions.size()); }
  void SetPositionsCount(int count);
  void SetSceneObjects(const Units& units);
  void SetPostion(int index, platform::Vec3 position) { positions.at(std::size_t(index)) = position; }
  platform::Vec3 GetPostion(int index) const { return positions.at(std::size_t(index)); }

  void OnFrame() override;

 private:
  Units sceneObjects;
  bool sceneObjectChanged = false;
};

// Draws its camera's view as debug lines.
class DrawLineCamereViewer : public platform::Component {
 public:
  float farDistance = 10, nearDistance = 3;

  void OnEnable() override;
  void OnDisable() override;

 private:
  void OnDrawGizmos();
  platform::Ref<platform::Camera> currentCamera;
};

}  // namespace BattleNew::Views::Components
