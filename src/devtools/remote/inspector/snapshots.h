// Records of the scene inspector: the scene as the desktop tool sees it, and the changes that the tool sends
// back. Instance ids are what Id() returns.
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
  bool ScaleInZero = false;  // x and y are 0, which also hides an object
  int Layer = 0;
  std::string Tag;
  std::vector<AmbrelGameObject> childNodeList;

  bool HasChild() const { return !childNodeList.empty(); }
  const std::vector<AmbrelGameObject>& ChildNodes() const { return childNodeList; }
  void AddChildList(std::vector<AmbrelGameObject> childs);
};

struct AmbrelScene : AmbrelObject {
  // The id of the scene of objects kept across loads; other scenes have 0.
  static constexpr int kKeptAcrossLoads = std::numeric_limits<int>::max();
  std::vector<AmbrelGameObject> gameObjectList;
};

struct AmbrelSceneList {
  std::vector<AmbrelScene> ambrelSceneList;
};

struct AmbrelComponent : AmbrelObject {
  bool Enable = false, IsActiveAndEnabled = false;
  std::vector<SerializeType> SerializeValueList;  // fields, then properties
  bool IsExpland = true;  // for the tool; not sent
};

struct AmbrelComponents {
  AmbrelGameObject UGameObject;  // without its children
  int GameObjectInstanceID = -1;  // always -1
  std::vector<AmbrelComponent> ambrelComponentList;
};

// ---- requests ----

enum class InspectorMode : std::uint8_t { Normal = 1, Debug };  // Debug also shows HIDDEN fields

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
  OperateType OperateGameObjectType = OperateType::SetActive;  // which of Active, Layer and Tag is set
};

struct UpdateComponentProperties {
  int GameObjectInstanceID = 0, ComponentInstanceID = 0;
  std::string ComponentName;
  bool Enable = false;
  int ArrayIndex = -1;
  std::optional<AmbrelComponent> Component;  // the values to set; written after a presence byte
};

}  // namespace RemoteNetDebug
