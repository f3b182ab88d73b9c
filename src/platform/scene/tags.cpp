#include "platform/scene/tags.h"

#include "platform/scene/world.h"

namespace platform {

Ref<SceneObject> FindWithTag(std::string_view tag) {
  Ref<SceneObject> found;
  if (tag.empty()) return found;
  for (const SceneObject* scene : world->scenes) {
    scene->Visit([&](const SceneObject& object) {
      if (!found && object.IsActive() && object.tag == tag) found = const_cast<SceneObject*>(&object);
    });
  }
  return found;
}

}  // namespace platform
