/*
 * Tells components about scale changes, upwards for layouts and downwards for whatever is being
 * shown or hidden. SetLocalScale changes the scale first and then notifies, whereas
 * InvokeScaleEnableInChildren compares the current scale with the coming state and so has to run
 * before the change.
 */
#include "ui/framework/widgets/scale_hiding.h"

#include <cmath>

#include "base/hotfix.h"
#include "base/methods.h"

using namespace platform;

namespace {

bool IsShown(Vec3 scale) { return std::fabs(scale.x) > .001f; }

void TellFromAbove(Ref<SceneObject> object) {
  if (!object) return;
  // Parents come first, and are told even when this object is inactive. One of their listeners may
  // destroy this object, hence the second check.
  TellFromAbove(object->Parent());
  if (!object || !object->IsActive()) return;
  for (std::size_t i = object->Components().size(); i--;) {
    if (!object || i >= object->Components().size()) continue;  // a listener has destroyed them
    if (auto* listener = SceneObject::As<ITriggerChildrenScaleChange>(object->Components()[i]))
      listener->OnTriggerChildrenScaleChange();
  }
}

template <class Listener>
void TellBelow(const SceneObject& object, bool shown, void (Listener::*tell)()) {
  // Collected before the first call, as a listener may change the objects below; components
  // destroyed meanwhile are skipped by the null check.
  const std::vector<Ref<Listener>> listeners = object.GetInChildren<Listener>();
  for (std::size_t i = listeners.size(); i--;) {
    const Ref<Component> component = listeners[i].template As<Component>();
    if (component && IsShown(component->object->Scale()) != shown) (*listeners[i].*tell)();
  }
}

}  // namespace

bool AmbrelHelper::IsLocalScaleActiveSelf(const SceneObject& trans) {
  HOTFIX(trans);
  return IsShown(trans.LocalScale());
}
bool AmbrelHelper::IsLocalScaleActive(const SceneObject& trans) {
  HOTFIX(trans);
  return IsShown(trans.Scale());
}

void AmbrelHelper::SetLocalScaleActive(SceneObject& trans, bool value) {
  HOTFIX(trans, value);
  // {2, 2, 2} is hidden as {0, 0, 2} and comes back as {2, 2, 2}; a z of 0 comes back as 1.
  // Separate x and y scales are lost: {3, 2, 1.5} returns with 1.5 on each axis.
  const float z = trans.LocalScale().z, shown = z != 0 ? z : 1;
  trans.SetLocalScale(value ? Vec3{shown, shown, shown} : Vec3{0, 0, z});
}

void AmbrelHelper::SetLocalScale(SceneObject& trans, float x, float y, float z) {
  HOTFIX(trans, x, y, z);
  trans.SetLocalScale({x, y, z});
  InvokeScaleChangeInParent(trans);
}

void AmbrelHelper::InvokeScaleChangeInParent(SceneObject& trans) {
  HOTFIX(trans);
  TellFromAbove(&trans);
}

void AmbrelHelper::InvokeScaleEnableInChildren(SceneObject& trans, bool value) {
  HOTFIX(trans, value);
  // When `trans` is already in the wanted state nothing below it is told, whatever the scales
  // there.
  if (IsLocalScaleActive(trans) == value) return;
  if (value) return TellBelow(trans, true, &ITriggerScaleEnable::OnTriggerScaleEnable);
  TellBelow(trans, false, &ITriggerScaleDisable::OnTriggerScaleDisable);
}

DESCRIBE(ITriggerChildrenScaleChange) { METHODS(OnTriggerChildrenScaleChange); }
DESCRIBE(ITriggerScaleEnable) { METHODS(OnTriggerScaleEnable); }
DESCRIBE(ITriggerScaleDisable) { METHODS(OnTriggerScaleDisable); }
DESCRIBE(AmbrelHelper) {
  METHODS(IsLocalScaleActiveSelf, IsLocalScaleActive, SetLocalScaleActive, SetLocalScale,
          InvokeScaleChangeInParent, InvokeScaleEnableInChildren);
}
