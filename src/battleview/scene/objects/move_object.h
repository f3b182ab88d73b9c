// Marches one view along a direction. Each OnUpdate, called by the MoveService or a script, is a logic frame.
// The speed rises from `initSpeed` to `maxSpeed` within 30 / `closeFactor` of them. Clips steer it.
#pragma once

#include "battleview/scene/objects/scene_object.h"

namespace BattleNew::Views::SceneObjects {

class MoveObject : public platform::SharedObject {
 public:
  bool Moving = false;

  MoveObject(platform::Ref<SceneObject> sceneObject, float initSpeed, float maxSpeed, float closeFactor)
      : sceneObject(sceneObject), initSpeed(initSpeed), maxSpeed(maxSpeed), closeFactor(closeFactor) {}

  void StartMove();  // moves once UpdateDirection is called
  void UpdateDirection(platform::Vec3 dir);  // turns the view at once
  void UpdatePosition(platform::Vec3 position);  // the next step jumps there
  void EndMove() { Moving = false; }
  void OnUpdate();

  void Initialize() { Moving = hasDir = updatePosition = false; }
  void Release() { Initialize(); }

 private:
  friend void Describe(platform::Describer<MoveObject>);
  bool hasDir = false, updatePosition = false;
  platform::Vec3 pos, currentDir;
  platform::Ref<SceneObject> sceneObject;
  float initSpeed, maxSpeed, closeFactor;
  std::int64_t moveFrame = 0;
  float currentSpeed = 0;
};

}  // namespace BattleNew::Views::SceneObjects
