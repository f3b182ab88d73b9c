// A sphere round an instance of a mesh, for leaving out what cannot be seen.
#pragma once

#include "platform/gpu/commands.h"

namespace platform {

struct Ball {
  Vec3 center;
  float radius;
};

// Large enough for every pose: bones may lay a standing mesh down.
Ball BallRound(const Mesh& mesh, const Place& place);

}  // namespace platform
