/*
 * Converts between an object's own plane, the world and the screen, and gives plain objects a
 * rectangle. The scroll view and the masks build their edge and pointer tests on these functions.
 */
#include "platform/canvas/rects.h"

namespace platform {

Area AreaIn(const Matrix& place, const Area& area) {
  Vec2 min{1e30f, 1e30f}, max{-1e30f, -1e30f};
  // All four corners are needed, because a rotation can make any of them the outermost.
  for (const Vec2 corner : {area.Min(), {area.x, area.MaxY()}, area.Max(), {area.MaxX(), area.y}}) {
    const Vec3 p = place * Vec3{corner.x, corner.y};
    min = {std::min(min.x, p.x), std::min(min.y, p.y)};
    max = {std::max(max.x, p.x), std::max(max.y, p.y)};
  }
  return AreaBetween(min, max);
}

void NeedRect(SceneObject& object) {
  if (object.GetRect()) return;
  const Vec3 place = object.LocalPosition();
  object.SetRect({.position = {place.x, place.y}});
}

std::optional<Vec2> ScreenToLocal(const SceneObject& object, Vec2 screen, Ref<Camera> camera) {
  const Ray ray = camera ? camera->ScreenRay(screen) : Ray{{screen.x, screen.y, 0}, {0, 0, 1}};
  const Matrix& place = object.World();
  // The axes keep their scale, so the result is in the object's own units. With point = a*x + b*y,
  // Cross(point, y) is a times the normal, and dividing by `flat` leaves a; b follows likewise.
  const Vec3 x = place.Direction({1, 0, 0}), y = place.Direction({0, 1, 0}), normal = Cross(x, y);
  const float slope = Dot(normal, ray.direction), flat = Dot(normal, normal);
  if (slope == 0 || flat == 0) return std::nullopt;
  const Vec3 point = ray.At(Dot(normal, place.Origin() - ray.origin) / slope) - place.Origin();
  return Vec2{Dot(Cross(point, y), normal) / flat, Dot(Cross(x, point), normal) / flat};
}

}  // namespace platform
