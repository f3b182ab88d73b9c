// Helpers over scene objects for screens, presentation and scripts: ending, layers, and searches by class or
// interface. A scene object is its own transform here, so TransformExtends and GameObjectExtends are one. A
// search that finds nothing gives an empty list. Main thread only.
#pragma once

#include <unordered_map>
#include <vector>

#include "base/any.h"
#include "platform/scene/scene.h"

namespace TolvekBridge {

struct TransformExtends {
  using Object = platform::Ref<platform::SceneObject>;
  using Filter = platform::Delegate<bool(platform::SceneObject& object)>;
  using Action = platform::Delegate<void(platform::SceneObject& object)>;

  static std::string GetHierarchyPath(Object tran) { return tran->Path(); }  // "Root/Panel/Icon"
  static void Dispose(Object trans) { platform::Destroy(trans); }  // at the end of the frame
  static void DisposeChildren(Object tran);

  // Sets the layer of the object and everything below it, parents first, where the filter allows it. The
  // action is called with each object that was set.
  static void SetLayer(Object tran, int layer, const Filter& filter = {}, const Action& doSomething = {});
  static void SetLayer(Object tran, int layer, int ignoreLayer);  // leaves out objects on `ignoreLayer`

  // Layers by object id: SetLayerAndSaveDic saves those that aren't saved yet, SetLayerByDic restores them.
  using LayerDic = std::unordered_map<int, int>;
  static void SetLayerAndSaveDic(Object tran, int layer, LayerDic* layerDic);
  static void SetLayerByDic(Object tran, const LayerDic& layerDic);

  template <class T>
  static platform::Ref<T> GetOrCreateComponent(Object object) {
    return object->GetOrAdd<T>();
  }

  template <class T>
  using List = std::vector<platform::Ref<T>>;
  template <class T>
  using Take = platform::Delegate<bool(T& found)>;
  template <class T>
  using Tell = platform::Delegate<void(T& found)>;

  // Components on all objects below or above, inactive ones too. `incudeSelf` puts the object's own first one
  // in front, unfiltered. The action is called with all others, whether the filter takes them or not.
  template <class T>
  static List<T> FindComponentListInChildren(Object trans, bool incudeSelf, const Take<T>& filter = {},
                                             const Tell<T>& doSomething = {}) {
    return FindComponents(trans, incudeSelf, Below(trans), filter, doSomething);
  }
  template <class T>
  static List<T> FindComponentListInParent(Object trans, bool incudeSelf, const Take<T>& filter = {},
                                           const Tell<T>& doSomething = {}) {
    return FindComponents(trans, incudeSelf, Above(trans), filter, doSomething);
  }
  template <class T>
  static List<T> FindAllComponentList(Object trans, const Take<T>& filter = {},
                                      const Tell<T>& doSomething = {}) {
    return FindComponentListInChildren(Root(trans), true, filter, doSomething);
  }

  // Components that implement the interface T; none when T is a class of Object. The action is called with
  // those taken.
  template <class T>
  static List<T> FindInterfaceListInChildren(Object tran, bool incudeSelf, const Take<T>& filter = {},
                                             const Tell<T>& doSomething = {}) {
    return FindInterfaces(With(incudeSelf, tran, Below(tran)), filter, doSomething);
  }
  template <class T>
  static List<T> FindInterfaceListInParent(Object tran, bool incudeSelf, const Take<T>& filter = {},
                                           const Tell<T>& doSomething = {}) {
    return FindInterfaces(With(incudeSelf, tran, Above(tran)), filter, doSomething);
  }
  template <class T>
  static List<T> FindAllInterfaceList(Object tran, const Take<T>& filter = {},
                                      const Tell<T>& doSomething = {}) {
    return FindInterfaceListInChildren(Root(tran), true, filter, doSomething);
  }
  template <class T>
  static List<T> GetInterfacesList(Object tran) {  // on the object itself
    return FindInterfaces<T>({tran});
  }
  template <class T>
  static List<T> GetInterfaceListInChlidren(Object tran) {  // itself and below, active ones only
    return FindInterfaces<T>(Active(With(true, tran, Below(tran))));
  }
  template <class T>
  static List<T> GetInterfaceListInParent(Object tran) {  // itself and above, active ones only
    return FindInterfaces<T>(Active(With(true, tran, Above(tran))));
  }

  // These return only the first component, or none.
  template <class T>
  static platform::Ref<T> FindInterfaceInChildren(Object tran, bool incudeSelf) {
    return First(FindInterfaceListInChildren<T>(tran, incudeSelf));
  }
  template <class T>
  static platform::Ref<T> FindInterfaceInParent(Object tran, bool incudeSelf) {
    return First(FindInterfaceListInParent<T>(tran, incudeSelf));
  }
  template <class T>
  static platform::Ref<T> GetInterface(Object tran) {
    return First(GetInterfacesList<T>(tran));
  }
  template <class T>
  static platform::Ref<T> GetInterfaceInChlidren(Object tran) {
    return First(GetInterfaceListInChlidren<T>(tran));
  }
  template <class T>
  static platform::Ref<T> GetInterfaceInParent(Object tran) {
    return First(GetInterfaceListInParent<T>(tran));
  }

  // Other names for the functions above.
  template <class T>
  static List<T> FindComponentsInChildren(const auto&... search) {
    return FindComponentListInChildren<T>(search...);
  }
  template <class T>
  static List<T> FindComponentsInParent(const auto&... search) {
    return FindComponentListInParent<T>(search...);
  }
  template <class T>
  static List<T> FindAllComponents(const auto&... search) {
    return FindAllComponentList<T>(search...);
  }
  template <class T>
  static List<T> FindInterfacesInChildren(const auto&... search) {
    return FindInterfaceListInChildren<T>(search...);
  }
  template <class T>
  static List<T> FindInterfacesInParent(const auto&... search) {
    return FindInterfaceListInParent<T>(search...);
  }
  template <class T>
  static List<T> FindAllInterfaces(const auto&... search) {
    return FindAllInterfaceList<T>(search...);
  }
  template <class T>
  static List<T> GetInterfaces(Object tran) {
    return GetInterfacesList<T>(tran);
  }
  template <class T>
  static List<T> GetInterfacesInChlidren(Object tran) {
    return GetInterfaceListInChlidren<T>(tran);
  }
  template <class T>
  static List<T> GetInterfacesInParent(Object tran) {
    return GetInterfaceListInParent<T>(tran);
  }

 private:
  using Objects = std::vector<Object>;  // copies: filters and actions may change the tree
  static Object Root(Object object);
  static Objects Below(Object object);
  static Objects Above(Object object);
  static Objects With(bool self, Object object, Objects objects);  // with `self`, `object` comes first
  static Objects Active(Objects objects);

  template <class T>
  static List<T> All(const Objects& objects) {
    List<T> found;
    for (const Object& object : objects) {
      for (platform::Component* component : object->Components())
        if (T* one = platform::SceneObject::As<T>(component)) found.push_back(one);
    }
    return found;
  }
  template <class T>
  static List<T> FindComponents(Object self, bool withSelf, const Objects& others, const Take<T>& filter,
                                const Tell<T>& action) {
    List<T> found;
    if (const auto own = withSelf ? self->Get<T>() : nullptr) found.push_back(own);
    for (const auto& one : All<T>(others)) {
      if (one && (!filter || filter(*one))) found.push_back(one);
      if (one && action) action(*one);
    }
    return found;
  }
  template <class T>
  static List<T> FindInterfaces(const Objects& objects, const Take<T>& filter = {},
                                const Tell<T>& action = {}) {
    List<T> found;
    if constexpr (!std::is_base_of_v<platform::Object, T>) {
      for (const auto& one : All<T>(objects)) {
        if (!one || (filter && !filter(*one))) continue;
        found.push_back(one);
        if (action) action(*one);
      }
    }
    return found;
  }
  template <class T>
  static platform::Ref<T> First(const List<T>& found) {
    return found.empty() ? nullptr : found[0];
  }
};

struct GameObjectExtends : TransformExtends {};

// Marks objects whose meshes belong together.
class MeshMergeGroup : public platform::Component {};

}  // namespace TolvekBridge

// An asset that names others, for whoever needs them together.
class AssetArray : public platform::SharedObject {
 public:
  std::vector<platform::Shared<platform::SharedObject>> assets;
};

namespace AmbrelEngineObjectExtention {

bool IsNull(const platform::Any& value);  // none, or an object that has been destroyed
inline bool IsNotNull(platform::Ref<platform::Object> object) { return bool(object); }
inline std::string GetPath(platform::Ref<platform::SceneObject> transform) { return transform->Path(); }
inline std::string GetPathRoot(platform::Ref<platform::SceneObject> transform) { return GetPath(transform); }
inline bool UnsafeStartsWith(std::string_view value, std::string_view findString) {
  return value.starts_with(findString);
}

template <class T>
platform::Ref<T> SafeAddComponent(platform::Ref<platform::SceneObject> object) {  // none without an object
  return object ? object->GetOrAdd<T>() : nullptr;
}

}  // namespace AmbrelEngineObjectExtention
