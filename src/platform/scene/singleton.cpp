#include "platform/scene/singleton.h"

namespace platform {

void KeepUnderBoot(Ref<SceneObject> object) {
  Ref<SceneObject> boot = SceneObject::Find("Boot");
  if (!boot) boot = SceneObject::Create("Boot");
  boot->KeepAcrossLoads();
  object->SetParent(boot);
}

}  // namespace platform
