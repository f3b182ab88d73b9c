/*
 * Box and ray geometry, along with the descriptions by which the shapes' fields, methods and
 * constructors are known by name.
 */
#include "platform/gpu/shapes.h"

#include "base/methods.h"

namespace platform {

Box Moved(const Box& box, const Matrix& place) {
  Box moved;
  // An empty box has its min above its max; its corners would add up to a huge box.
  if (box.IsEmpty()) return moved;
  for (int corner = 0; corner < 8; ++corner) {
    // Each bit picks one axis: corner 5 takes the largest x, the smallest y and the largest z.
    moved.Add(place * Vec3{corner & 1 ? box.max.x : box.min.x, corner & 2 ? box.max.y : box.min.y,
                           corner & 4 ? box.max.z : box.min.z});
  }
  return moved;
}

float Hit(const Ray& ray, const Box& box) {
  // Starting at 0 leaves out what lies behind the origin.
  float enter = 0, leave = 1e30f;
  const auto cut = [&](float origin, float direction, float min, float max) {
    if (direction == 0) {
      // Parallel to these sides and outside them: a leave below enter makes it a miss.
      if (origin < min || origin > max) leave = -1;
      return;
    }
    const float a = (min - origin) / direction, b = (max - origin) / direction;
    enter = std::max(enter, std::min(a, b));
    leave = std::min(leave, std::max(a, b));
  };
  cut(ray.origin.x, ray.direction.x, box.min.x, box.max.x);
  cut(ray.origin.y, ray.direction.y, box.min.y, box.max.y);
  cut(ray.origin.z, ray.direction.z, box.min.z, box.max.z);
  // Along x from 0 with direction 1, a box from 2 to 4 gives 2; with direction 2 it gives 1.
  return enter <= leave ? enter : -1;
}

DESCRIBE(Ray) { FIELDS(origin, direction); }
DESCRIBE(Box) {
  FIELDS(min, max);
  METHODS(Center, Size);
  CONSTRUCTORS((), (Vec3, Vec3));
}
DESCRIBE(Area) {
  FIELDS(x, y, width, height);
  CONSTRUCTORS((), (float, float, float, float));
}

}  // namespace platform
