/*
 * Shifts an effect a little each frame along a fixed direction and, for birds and clouds, measures
 * how far it is from the camera.
 */
#include "worldmap/map_effect_move.h"

#include "base/methods.h"
#include "core/math.h"
#include "platform/scene/time.h"

using namespace platform;

void MapEffectMove::OnFrame() {
  constexpr Vec3 kWind{100, -50, 0};
  constexpr float kFarthest = 15;
  if (!_ReSetObjPosition || etype == -1 || object->LocalScale().x == 0) return;
  // The default movespeed of 10 gives .1 units right and .05 down a second. The clamp limits one
  // step to kWind, however long the frame.
  const float part = TolvekCore::QNMath::Clamp01(Time::Delta() * (float(movespeed) / 10000));
  object->SetPosition(object->Position() + kWind * part);
  if (etype != int(effectType::Bird) && etype != int(effectType::Cloud)) return;
  const Vec3 way = object->Position() - CameraTransform->Position();
  // Height doesn't count, only the distance in the plane.
  tempDistance = Length({way.x, way.y, 0});
  if (tempDistance > kFarthest) _ReSetObjPosition(object, index);
}

DESCRIBE_ENUM(MapEffectMove::effectType, Bird, Cloud)
DESCRIBE(MapEffectMove, Component) {
  FIELDS(index, etype, movespeed, CameraTransform);
  STATICS(_ReSetObjPosition);
  METHODS(Release);
  METHOD("Update", &MapEffectMove::OnFrame);
}
