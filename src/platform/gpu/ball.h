// How far an instance of a mesh reaches at most: for those who leave out what cannot be seen.
#pragma once

#include "platform/gpu/commands.h"

namespace platform {

struct Ball {
  Vec3 center;
  float radius;
};

// Round the instance in any pose, as bones may lay down what stands.
Ball BallRound(const Mesh& mesh, const Place& place);

}  // namespace platform
