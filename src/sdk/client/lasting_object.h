// Makes the SDK's own scene objects, which stand beside the game's "Boot" and outlive scene loads and
// restarts.
#pragma once

#include <string_view>

#include "platform/scene/scene.h"

namespace VandSpace {

// The component in `slot`; else that of the object with this name, which is made when there is none.
template <class T>
platform::Ref<T> FindOrMake(platform::Ref<T>& slot, std::string_view name) {
  if (slot) return slot;
  platform::Ref<platform::SceneObject> object = platform::SceneObject::Find(name);
  if (!object) {
    object = platform::SceneObject::Create(name);
    object->KeepAcrossLoads();
  }
  return slot = object->GetOrAdd<T>();
}

}  // namespace VandSpace
