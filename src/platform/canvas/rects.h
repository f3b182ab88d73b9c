// UI rectangles: where an object's rectangle lies, and which of its points a pointer touches.
#pragma once

#include <optional>

#include "platform/gpu/camera.h"
#include "platform/gpu/shapes.h"
#include "platform/scene/scene.h"

namespace platform {

inline Area LocalArea(const SceneObject& object) {  // in its own units, counted from its pivot
  const Vec2 size = object.Size();
  const Vec2 corner = object.GetRect() ? Vec2{} - size * object.GetRect()->pivot : Vec2{};
  return {corner.x, corner.y, size.x, size.y};
}
Area AreaIn(const Matrix& place, const Area& area);  // the box round `area`, moved by `place`

// Gives the object a rectangle where it stands, unless it has one.
void NeedRect(SceneObject& object);

// The point of the object's plane under a point of the screen; nullopt when the plane is seen from its edge.
// Without a camera, units of the world are pixels.
std::optional<Vec2> ScreenToLocal(const SceneObject& object, Vec2 screen, Ref<Camera> camera);

// Vec2 by axis: 0 is x, 1 is y.
inline float& At(Vec2& v, int axis) { return axis ? v.y : v.x; }
inline float At(const Vec2& v, int axis) { return axis ? v.y : v.x; }

}  // namespace platform
