// Finding a scene object by its tag. The search walks all scenes: keep what it finds.
#pragma once

#include "platform/scene/scene.h"

namespace platform {

Ref<SceneObject> FindWithTag(std::string_view tag);  // the first active one; the empty tag finds none

}  // namespace platform
