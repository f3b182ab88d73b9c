// Further helpers over scene objects, for tools: making and finding objects by path, keeping a placement
// while parents change, copying components. None as an argument is harmless unless it says otherwise. The
// game itself asks for GetTransform alone.
#pragma once

#include <string_view>
#include <vector>

#include "base/delegate.h"
#include "platform/scene/scene.h"

namespace Engine::Ambrel::Helpers {

struct UObjectHelper {
  using Transform = platform::Ref<platform::SceneObject>;
  using AnyObject = platform::Ref<platform::Object>;  // a scene object or any of its components

  static Transform TempTransform();  // a lasting scratch object named "Temporary"
  static Transform GetTransform(AnyObject uObject);
  static Transform GetGameObject(AnyObject uObject) { return GetTransform(uObject); }
  static std::string ObjectUniqueName(AnyObject uObject);
  static std::string UniqueName(const std::vector<AnyObject>& uObjects,
                                std::string_view name);  // one that no object has

  // Finds or makes "A/B/C" below `transform`; without one, from the roots.
  static Transform MakeChild(Transform transform, std::string_view name);
  static Transform MakeChild(std::string_view name) { return MakeChild({}, name); }
  static void AttachChild(Transform parent, Transform child, bool keepWorld = false);

  static Transform Clone(Transform original, Transform parent = {});
  static Transform Clone(Transform original, platform::Vec3 position, platform::Quat rotation,
                         Transform parent);
  static std::vector<Transform> Clone(Transform original, int count);

  static void Destroy(AnyObject uObject) { platform::Destroy(uObject); }  // at the end of the frame
  static void DestroyImmediate(AnyObject uObject, bool allowAssets = false);  // assets only if allowed
  static void SetActive(AnyObject uObject, bool active);

  // The layer of `src`, or of the object itself, for `dst` and everything below it.
  static void SyncLayer(Transform src, Transform dst);
  static void SyncLayer(Transform object) { SyncLayer(object, object); }
  static bool HanleModifyLayer(Transform root, Transform child);  // for one object; true

  // Calls with each object, parents first, until one call answers false; then so does this.
  static bool Foreach(Transform transform, const platform::Delegate<bool(Transform)>& functor);
  static bool Foreach(Transform rootTrans, Transform child,
                      const platform::Delegate<bool(Transform root, Transform child)>& functor);

  // Begin notes a placement, End puts it back. Begin is false when one is noted already.
  static bool BeginKeepLocal(Transform transform);
  static void EndKeepLocal(Transform transform);  // position, rotation and scale
  static bool BeginKeepWorld(Transform transform);
  static void EndKeepWorld(Transform transform);  // position and rotation
  static void Normalize(Transform transform);  // to its parent's place; a rectangle fills its parent's

  static Transform GetRoot(Transform transform);
  static Transform FindByPath(Transform transform, std::string_view name);  // without one, in the whole scene
  static Transform FindInChildren(Transform transform, std::string_view name);  // at any depth
  static bool IsAsset(Transform object);  // a template outside the scene

  static platform::Ref<platform::Component> GetComponent(Transform go, const platform::Type& type);
  static platform::Ref<platform::Component> GetComponentInParent(Transform transform,
                                                                 const platform::Type& type,
                                                                 bool includeInactive);
  // Gives `dstGo` the described values of a component that `srcGo` has, adding one where needed. False when
  // that cannot be done.
  static bool CopyComponent(const platform::Type& type, Transform srcGo, Transform dstGo);
};

}  // namespace Engine::Ambrel::Helpers
