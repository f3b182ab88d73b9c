// Handles: small numbers for objects, so that scripts that drive many of them pass no references. A handle is
// valid until its object ends or the scripts restart; then the numbers begin at 1 again. The handle freed
// last is given out first. A number beyond all that were given out throws std::out_of_range.
#pragma once

#include <unordered_map>

#include "core/index_map.h"
#include "platform/scene/scene.h"

namespace LumoCall {

class UObjectIndexMap {
 public:
  static inline int serialNumber = 1;  // counts the calls of ClearMapObject

  static int AddMapObject(platform::Ref<platform::Object> obj);  // keeps an asset alive
  static void RemoveMapObject(int objectId) { pool.DeSpawnIndex(objectId); }
  static void ClearMapObject();

  template <class T = platform::Object>
  static platform::Ref<T> GetMapObject(int objectId) {  // null when it is no T
    if constexpr (std::is_same_v<T, platform::Component>)
      return pool[objectId].component;
    else
      return pool[objectId].object.template As<T>();
  }

 private:
  struct Slot {
    platform::Ref<platform::Object> object;
    platform::Ref<platform::Component> component;  // `object`, if it is a component: spares most casts
    platform::Shared<platform::SharedObject> keeper;
  };
  static IndexMap<Slot> pool;
};

// Stands on a template's root. When created, it takes a main handle for the object, then one for each listed
// component, from the last to the first. Once the handles are cleared, it frees and reports nothing.
//   {"class": "GoComponents", "_elementComponent": ["icon#SpriteRenderer", "name#TextMesh"]}
class GoComponents : public platform::Component {
 public:
  using Transform = platform::Ref<platform::SceneObject>;

  std::vector<platform::Ref<platform::Component>> _elementComponent;

  int ObjectId() const { return _objectId; }  // -1 while it is not registered
  const std::vector<int>& ElementIds() const { return _elementId; }

  // The object of the handle's component, or null. Both log a handle that has none, except for 0 and -1.
  static Transform GetGameObject(int objectId);
  static Transform GetTransform(int objectId);  // logs nothing below 1
  static bool TryGetTransform(int objectId, platform::Out<Transform> trans);
  template <class T = platform::Component>
  static platform::Ref<T> GetComponent(int objectId) {
    return UObjectIndexMap::GetMapObject<T>(objectId);
  }

  static int GetMainObjectId(const platform::SceneObject& trans);  // throws when it is not registered
  static int ToMainObjectId(platform::SceneObject& trans);  // registers it if need be; 0 while it is inactive

  // These throw for all but main handles.
  static GoComponents& GetCallAmbrelComponent(int objectId);
  static int GetElementObjectId(int objectId, int idx);
  static int GetElementCount(int objectId);

  static void ClearMap();

  void OnCreate() override;
  void OnDestroy() override;

 private:
  friend void Describe(platform::Describer<GoComponents>);
  bool IsCurrent() const { return currentSerialNumber == UObjectIndexMap::serialNumber; }

  static inline std::unordered_map<int, int> _mapObjectDic;  // main handles by their objects' ids
  int _objectId = -1;
  std::vector<int> _elementId;
  int currentSerialNumber = 0;
};

}  // namespace LumoCall
