/*
 * Sets an object's size along one axis and finds its corners in the world; RectOf supplies the
 * rectangle to both or throws.
 */
#include "platform/canvas/rect_measures.h"

#include "platform/canvas/rects.h"

namespace platform {

static const Rect& RectOf(const SceneObject& object) {
  if (!object.GetRect()) throw NullReference("null reference: " + object.name + " has no rectangle");
  return *object.GetRect();
}

void SetSizeAlong(SceneObject& object, int axis, float size) {
  Rect rect = RectOf(object);
  const Vec2 around = object.Parent() ? object.Parent()->Size() : Vec2{};
  // The size is the part of the parent that the anchors span plus sizeDelta: 150 in a parent of
  // 200 with anchors at 0 and 1 gives -50. Without a parent the span is zero.
  At(rect.sizeDelta, axis) = size - At(around * (rect.anchorMax - rect.anchorMin), axis);
  object.SetRect(rect);
}

std::array<Vec3, 4> WorldCorners(const SceneObject& object) {
  const Vec2 size = object.Size(), min = Vec2{} - size * RectOf(object).pivot, max = min + size;
  const Matrix& place = object.World();
  return {place * Vec3{min.x, min.y, 0}, place * Vec3{min.x, max.y, 0}, place * Vec3{max.x, max.y, 0},
          place * Vec3{max.x, min.y, 0}};
}

}  // namespace platform
