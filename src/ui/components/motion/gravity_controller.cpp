#include "ui/components/motion/gravity_controller.h"

#include "base/methods.h"
#include "base/rotation.h"
#include "platform/input/input.h"

using platform::Vec3;

void GravityController::SetInit(float newXOffset, float newYOffset, float newXSpeed, float newYSpeed,
                                float newMoveSpeed) {
  xOffset = newXOffset;
  yOffset = newYOffset;
  xSpeed = newXSpeed;
  ySpeed = newYSpeed;
  moveSpeed = newMoveSpeed;
}

void GravityController::SetPosition(Vec3 startPosition, Vec3 endPosition) {
  if (target) target->SetLocalPosition(platform::Lerp(startPosition, endPosition, moveSpeed));
}

void GravityController::OnFrame() {
  if (!target) return;
  const Vec3 tilt = platform::Input::Acceleration(), now = target->LocalPosition();
  SetPosition(
      now, {localPosition.x + tilt.x * xOffset * xSpeed, localPosition.y + tilt.y * yOffset * ySpeed, now.z});
}

DESCRIBE(GravityController, platform::Component) {
  FIELDS(target, localPosition, xOffset, yOffset, xSpeed, ySpeed, moveSpeed);
  METHODS(SetInit, SetPosition);
}
