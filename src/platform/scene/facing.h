// Where a scene object looks: its z axis in the world.
#pragma once

#include "base/rotation.h"
#include "platform/scene/scene.h"

namespace platform {

inline Vec3 Forward(const SceneObject& object) { return object.Rotation() * kWorldForward; }

// Upright. A direction without length keeps the facing.
inline void SetForward(SceneObject& object, Vec3 direction) {
  if (Length(direction) > 1e-5f) object.SetRotation(LookRotation(direction));
}

}  // namespace platform
