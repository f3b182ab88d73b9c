// Where a scene object looks: its z axis in the world.
#pragma once

#include "base/rotation.h"
#include "platform/scene/scene.h"

namespace platform {

inline Vec3 Forward(const SceneObject& object) { return object.Rotation() * kWorldForward; }

// Keeps the object upright. A direction without length changes nothing.
inline void SetForward(SceneObject& object, Vec3 direction) {
  if (Length(direction) > 1e-5f) object.SetRotation(LookRotation(direction));
}

}  // namespace platform
