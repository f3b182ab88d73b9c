/*
 * Registers the velocity field with the type description of RigidBody.
 */
#include "platform/scene/rigid_body.h"

#include "base/type.h"
#include "platform/scene/scene.h"

namespace platform {

DESCRIBE(RigidBody, Component) { FIELDS(velocity); }

}  // namespace platform
