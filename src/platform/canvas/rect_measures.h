// The size and the corners of an object's rectangle. Both throw NullReference for an object without one.
#pragma once

#include <array>

#include "platform/scene/scene.h"

namespace platform {

void SetSizeAlong(SceneObject& object, int axis, float size);  // 0: its width, 1: its height; anchors stay
std::array<Vec3, 4> WorldCorners(const SceneObject& object);  // clockwise from the lower left

}  // namespace platform
