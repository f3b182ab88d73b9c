// Tells others how fast its object goes. Nothing is simulated: whoever moves the object writes the velocity.
#pragma once

#include "base/vector.h"
#include "platform/scene/component.h"

namespace platform {

class RigidBody : public Component {
 public:
  Vec3 velocity;  // in the world, units a second
};

}  // namespace platform
