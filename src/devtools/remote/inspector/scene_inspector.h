// The device's side of the scene inspector: snapshots of the scenes and of an object's components, and the
// changes that the tool sends back. Changes to what no longer exists are ignored. Main thread only.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "devtools/remote/inspector/snapshots.h"
#include "platform/scene/scene.h"

namespace RemoteNetDebug {

class AmbrelGameObjectHelper {
 public:
  static AmbrelSceneList GetAmbrelSceneList();  // the loaded scenes, then what is kept across loads
  static std::string WriteAmbrelSceneList();  // the same list in wire form, made much faster

  // The first component, "Placement", holds the object's position, rotation, scale and rectangle, and has its
  // id. Returns nothing when there is no such object.
  static std::optional<AmbrelComponents> GetComponents(int instanceID,
                                                       InspectorMode mode = InspectorMode::Normal);

  // Throws for a layer that doesn't exist.
  static void UpdateGameObjectProperties(const RemoteNetDebug::UpdateGameObjectProperties& updateGameObject);
  static void UpdateComponentProperties(const RemoteNetDebug::UpdateComponentProperties& updateComponent);

  // Of the objects kept across loads, finds only those under the roots of the latest scene list.
  static platform::Ref<platform::SceneObject> FindGameObject(int instanceId);
  static platform::Ref<platform::Component> FindComponent(const platform::SceneObject& go,
                                                          int componentInstanceID);

 private:
  static inline std::vector<platform::Ref<platform::SceneObject>> CacheDontDestoryObjList;
};

}  // namespace RemoteNetDebug
