// The scene as the desktop tool sees it, and the changes that it sends back. Objects and components are named
// by their Id().
#pragma once

#include <cstdint>
#include <limits>
#include <optional>
#include <string>
#include <vector>

#include "devtools/remote/inspector/values.h"

namespace RemoteNetDebug {

struct AmbrelObject {
  int InstanceID = 0;
  std::string Name;
};

struct AmbrelGameObject : AmbrelObject {
  bool ActiveSelf = false, ActiveInHierarchy = false;
  bool ScaleInZero = false;  // in x and y: the other way to hide something
  int Layer = 0;
  std::string Tag;
  std::vector<AmbrelGameObject> childNodeList;

  bool HasChild() const { return !childNodeList.empty(); }
  const std::vector<AmbrelGameObject>& ChildNodes() const { return childNodeList; }
  void AddChildList(std::vector<AmbrelGameObject> childs);
};

struct AmbrelScene : AmbrelObject {
  static constexpr int kKeptAcrossLoads = std::numeric_limits<int>::max();  // its id; all others have 0
  std::vector<AmbrelGameObject> gameObjectList;
};

struct AmbrelSceneList {
  std::vector<AmbrelScene> ambrelSceneList;
};

struct AmbrelComponent : AmbrelObject {
  bool Enable = false, IsActiveAndEnabled = false;
  std::vector<SerializeType> SerializeValueList;  // fields, then properties
  bool IsExpland = true;  // the tool's own; doesn't travel
};

struct AmbrelComponents {
  AmbrelGameObject UGameObject;  // without its children
  int GameObjectInstanceID = -1;  // stays so
  std::vector<AmbrelComponent> ambrelComponentList;
};

// ---- requests ----

enum class InspectorMode : std::uint8_t { Normal = 1, Debug };  // Debug adds what is HIDDEN

struct CSGetComponents {
  int InstanceID = 0;
  InspectorMode Mode = InspectorMode::Normal;
};

struct UpdateGameObjectProperties {
  enum class OperateType : std::uint8_t { SetActive, SetLayer, SetTag };
  int InstanceID = 0;
  bool Active = true;
  int Layer = 0;
  std::string Tag;
  OperateType OperateGameObjectType = OperateType::SetActive;  // which one of the three is applied
};

struct UpdateComponentProperties {
  int GameObjectInstanceID = 0, ComponentInstanceID = 0;
  std::string ComponentName;
  bool Enable = false;
  int ArrayIndex = -1;
  std::optional<AmbrelComponent> Component;  // the values to set; travels behind a presence byte
};

}  // namespace RemoteNetDebug
