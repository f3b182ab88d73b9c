/*
 * Advances a view in fixed steps of 1/30 s, however much real time lies between calls. StartMove
 * drops the old direction and restarts the speed ramp, so a new march needs UpdateDirection after
 * it, not before.
 */
#include "battleview/scene/objects/move_object.h"

#include <algorithm>

#include "base/methods.h"

namespace BattleNew::Views::SceneObjects {

constexpr double kLogicFrame = 1 / 30.0;

void MoveObject::StartMove() {
  Moving = true;
  hasDir = false;
  moveFrame = 0;
}

void MoveObject::UpdateDirection(platform::Vec3 dir) {
  currentDir = dir;
  hasDir = true;
  sceneObject->SetForward(dir);
}

void MoveObject::UpdatePosition(platform::Vec3 position) {
  pos = position;
  updatePosition = true;
}

void MoveObject::OnUpdate() {
  if (!Moving || !hasDir) return;
  // moveFrame is raised before use, so the first step is already on the ramp: with closeFactor 2,
  // frame 6 gives 2 * 6 / 30 = 0.4 and frame 15 reaches 1.
  const auto ramp = float(std::clamp(closeFactor * kLogicFrame * double(++moveFrame), 0.0, 1.0));
  currentSpeed = initSpeed + (maxSpeed - initSpeed) * ramp;
  // A jump takes the place of this frame's step, though the frame still counts for the ramp.
  if (std::exchange(updatePosition, false)) return sceneObject->SetPosition(pos);
  sceneObject->SetPosition(sceneObject->Position() + currentDir * (currentSpeed * float(kLogicFrame)));
}

DESCRIBE(MoveObject, platform::SharedObject) {
  READ_ONLY_LOCALS(Moving, currentSpeed);
  CONSTRUCTORS((platform::Ref<SceneObject>, float, float, float));
  METHODS(StartMove, UpdateDirection, UpdatePosition, EndMove, OnUpdate, Initialize, Release);
}

}  // namespace BattleNew::Views::SceneObjects
