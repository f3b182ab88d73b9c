// Shifts its target a little as the phone is tilted, so that a background seems to lie deeper.
#pragma once

#include "platform/scene/scene.h"

class GravityController : public platform::Component {
 public:
  platform::Ref<platform::SceneObject> target;  // null: nothing moves
  platform::Vec3 localPosition;  // where the target rests; set at the start to this object's place
  float xOffset = 50, yOffset = 50, xSpeed = .2f,
        ySpeed = .2f;  // a full tilt shifts it by offset times speed
  float moveSpeed = .2f;  // share of the remaining way that it moves each frame

  void SetInit(float newXOffset, float newYOffset, float newXSpeed, float newYSpeed, float newMoveSpeed);
  void SetPosition(platform::Vec3 startPosition, platform::Vec3 endPosition);

  void OnStart() override { localPosition = object->LocalPosition(); }
  void OnFrame() override;
};
