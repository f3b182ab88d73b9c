// Further helpers over scene objects, for tools: making and finding objects by path, keeping a placement
// while parents change, copying components. An empty Ref as argument is ignored or throws NullReference. The
// game itself uses only GetTransform.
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
                                std::string_view name);  // `name`, numbered if an object has it

  // Finds or makes "A/B/C" below `transform`; without one, from the roots.
  static Transform MakeChild(Transform transform, std::string_view name);
  static Transform MakeChild(std::string_view name) { return MakeChild({}, name); }
  static void AttachChild(Transform parent, Transform child, bool keepWorld = false);

  static Transform Clone(Transform original, Transform parent = {});
  static Transform Clone(Transform original, platform::Vec3 position, platform::Quat rotation,
                         Transform parent);
  static std::vector<Transform> Clone(Transform original, int count);

  static void Destroy(AnyObject uObject) { platform::Destroy(uObject); }  // at the end of the frame
  static void DestroyImmediate(AnyObject uObject, bool allowAssets = false);
  static void SetActive(AnyObject uObject, bool active);

  // Gives `dst` and everything below it the layer of `src`; with one argument, the object's own layer.
  static void SyncLayer(Transform src, Transform dst);
  static void SyncLayer(Transform object) { SyncLayer(object, object); }
  static bool HanleModifyLayer(Transform root, Transform child);  // SyncLayer for one object; always true

  // Calls `functor` with each object, parents first, until a call returns false; then returns false, too.
  static bool Foreach(Transform transform, const platform::Delegate<bool(Transform)>& functor);
  static bool Foreach(Transform rootTrans, Transform child,
                      const platform::Delegate<bool(Transform root, Transform child)>& functor);

  // Begin saves a placement, End restores it. Begin returns false when one is already saved.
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
  // Copies the described values of a component from `srcGo` to `dstGo`, adding one where needed. Returns
  // false when that can't be done.
  static bool CopyComponent(const platform::Type& type, Transform srcGo, Transform dstGo);
};

}  // namespace Engine::Ambrel::Helpers
