#include "platform/scene/scene_extensions.h"

#include "base/methods.h"
#include "platform/scene/layers.h"
#include "platform/scene/templates.h"

namespace TolvekBridge {

using Object = TransformExtends::Object;

Object TransformExtends::Root(Object object) {
  while (object->Parent()) object = object->Parent();
  return object;
}

TransformExtends::Objects TransformExtends::Below(Object object) {
  Objects below;
  object->Visit([&](const platform::SceneObject& one) {
    if (&one != object.Get()) below.push_back(const_cast<platform::SceneObject*>(&one));
  });
  return below;
}

TransformExtends::Objects TransformExtends::Above(Object object) {
  Objects above;
  while ((object = object->Parent())) above.push_back(object);
  return above;
}

TransformExtends::Objects TransformExtends::With(bool self, Object object, Objects objects) {
  if (self) objects.insert(objects.begin(), object);
  return objects;
}

TransformExtends::Objects TransformExtends::Active(Objects objects) {
  std::erase_if(objects, [](Object object) { return !object->IsActive(); });
  return objects;
}

void TransformExtends::DisposeChildren(Object tran) {
  for (const Object& child : tran->Children()) Dispose(child);
}

void TransformExtends::SetLayer(Object tran, int layer, const Filter& filter, const Action& doSomething) {
  platform::CheckedLayer(layer);
  for (const Object& object : With(true, tran, Below(tran))) {
    if (!object || (filter && !filter(*object))) continue;
    object->layer = layer;
    if (doSomething) doSomething(*object);
  }
}
void TransformExtends::SetLayer(Object tran, int layer, int ignoreLayer) {
  SetLayer(tran, layer, [ignoreLayer](platform::SceneObject& object) { return object.layer != ignoreLayer; });
}

void TransformExtends::SetLayerAndSaveDic(Object tran, int layer, LayerDic* layerDic) {
  SetLayer(tran, layer, [layerDic](platform::SceneObject& object) {
    if (layerDic) layerDic->emplace(object.Id(), object.layer);
    return true;
  });
}
void TransformExtends::SetLayerByDic(Object tran, const LayerDic& layerDic) {
  for (const Object& object : With(true, tran, Below(tran)))
    if (const auto saved = layerDic.find(object.Id()); saved != layerDic.end()) object->layer = saved->second;
}

// What scripts keep between SetLayerAndSaveDic and SetLayerByDic.
struct LayerDic : platform::SharedObject {
  TransformExtends::LayerDic layers;
  int Count() const { return int(layers.size()); }
  void Clear() { layers.clear(); }
};
DESCRIBE(LayerDic, platform::SharedObject) {
  HIDDEN(layers);
  CONSTRUCTORS(());
  PROPERTY(Count, Count);
  METHODS(Clear);
}

DESCRIBE(TransformExtends) {
  METHODS(GetHierarchyPath, Dispose, DisposeChildren);
  METHOD("SetLayer", [](Object tran, int layer, int ignoreLayer) {
    TransformExtends::SetLayer(tran, layer, ignoreLayer);
  });
  METHOD("SetLayer",
         [](Object tran, int layer, TransformExtends::Filter filter, TransformExtends::Action action) {
           TransformExtends::SetLayer(tran, layer, filter, action);
         });
  METHOD("SetLayer", [](Object tran, int layer) { TransformExtends::SetLayer(tran, layer); });
  METHOD("SetLayerAndSaveDic", [](Object tran, int layer, LayerDic* layerDic) {
    TransformExtends::SetLayerAndSaveDic(tran, layer, layerDic ? &layerDic->layers : nullptr);
  });
  METHOD("SetLayerByDic", [](Object tran, const LayerDic& layerDic) {
    TransformExtends::SetLayerByDic(tran, layerDic.layers);
  });
  EXTENDS(platform::SceneObject);
}
DESCRIBE(GameObjectExtends, TransformExtends) {}
DESCRIBE(MeshMergeGroup, platform::Component) {}

}  // namespace TolvekBridge

DESCRIBE(AssetArray, platform::SharedObject) { FIELDS(assets); }

namespace AmbrelEngineObjectExtention {

using platform::Kind, platform::Ref, platform::SceneObject;

bool IsNull(const platform::Any& value) {
  if (!value) return true;
  const Kind kind = value.GetType()->kind;
  return (kind == Kind::Ref || kind == Kind::Shared) && !value.As<platform::Object>();
}

DESCRIBE_NAMESPACE(AmbrelEngineObjectExtention) {
  FUNCTIONS(IsNull, IsNotNull, GetPath, GetPathRoot, UnsafeStartsWith);
  METHOD("SafeAddComponent", [](Ref<SceneObject> object, std::string_view className) {
    if (!object) return Ref<platform::Component>();
    const Ref<platform::Component> found = GetComponent(object, className);
    return found ? found : AddComponent(object, className);
  });
  EXTENDS(SceneObject);
}

}  // namespace AmbrelEngineObjectExtention
