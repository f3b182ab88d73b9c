// Lets one model be thrown up and fall back. The simulation has no height: this is only seen.
#pragma once

#include "battleview/scene/objects/scene_object.h"

namespace BattleNew::Views::SceneObjects {

class BattlePhysics : public platform::SharedObject {
 public:
  double VerticalSpeed = 0;  // units per second, upwards; 0 on the ground
  double Gravity = 0;  // for scripts only: Update uses a constant

  explicit BattlePhysics(platform::Ref<SceneObject> role) : _role(role) {}

  bool Floating() const { return VerticalSpeed != 0; }
  float TerrainHight() const { return _terrainHight; }
  void SetVerticalSpeed(double verticalSpeed);  // ignored in the air
  void Update();
  void UpdatePosition();  // measures the ground below it

 private:
  platform::Ref<SceneObject> _role;
  float _terrainHight = 0;
};

}  // namespace BattleNew::Views::SceneObjects
