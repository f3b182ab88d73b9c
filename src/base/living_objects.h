// For developers' tools: every object that lives now, in no fixed order. Main thread only.
#pragma once

#include <vector>

#include "base/object.h"

namespace platform {

std::vector<Ref<Object>> LivingObjects();

}  // namespace platform
