#include "platform/scene/object_helper.h"

#include <algorithm>
#include <cstddef>
#include <unordered_map>

#include "base/methods.h"
#include "base/unique_name.h"
#include "platform/scene/templates.h"

namespace Engine::Ambrel::Helpers {
namespace {

using namespace platform;
using Transform = UObjectHelper::Transform;

Transform FindOne(Transform above, std::string_view name) {
  if (above) return above->Child(name);
  for (const Transform& scene : LoadedScenes())
    if (const Transform found = scene->Child(name)) return found;
  return {};
}

struct TransformData {
  Vec3 pos;
  Quat rot;
  Vec3 scale;
};
std::unordered_map<int, TransformData> keepDataMap;  // by the object's id

bool Keep(Transform transform, const auto& placement) {
  return transform && keepDataMap.emplace(transform->Id(), placement(*transform)).second;
}
void PutBack(Transform transform, const auto& place) {
  if (!transform) return;
  if (const auto kept = keepDataMap.extract(transform->Id())) place(*transform, kept.mapped());
}

void CopyProperty(const Property& property, Object* from, Object* to) {
  if (!property.set.run || property.set.signature->result.type->kind != Kind::None) return;
  const Type& type = *property.get.signature->result.type;
  std::vector<std::max_align_t> value(type.size / sizeof(std::max_align_t) + 1);
  property.get.run(property.get, from, nullptr, value.data());
  void* arguments[] = {value.data()};
  property.set.run(property.set, to, arguments, nullptr);
  if (type.destroy) type.destroy(value.data());
}

}  // namespace

Transform UObjectHelper::TempTransform() {
  static Transform tempTransform;
  if (!tempTransform) {
    tempTransform = SceneObject::Create("Temporary");
    tempTransform->KeepAcrossLoads();
  }
  return tempTransform;
}

Transform UObjectHelper::GetTransform(AnyObject uObject) {
  if (const auto component = uObject.As<Component>()) return component->object;
  return uObject.As<SceneObject>();
}

std::string UObjectHelper::ObjectUniqueName(AnyObject uObject) {
  const Transform object = GetTransform(uObject);
  return object ? object->name : "";
}

std::string UObjectHelper::UniqueName(const std::vector<AnyObject>& uObjects, std::string_view name) {
  return platform::UniqueName(name, [&](std::string_view tried) {
    return std::ranges::any_of(uObjects,
                               [&](AnyObject uObject) { return ObjectUniqueName(uObject) == tried; });
  });
}

Transform UObjectHelper::MakeChild(Transform transform, std::string_view name) {
  if (const Transform found = FindOne(transform, name)) return found;
  while (!name.empty()) {
    const std::string_view segment = name.substr(0, name.find('/'));
    name.remove_prefix(std::min(segment.size() + 1, name.size()));
    const Transform found = FindOne(transform, segment);
    transform = found ? found : SceneObject::Create(segment, transform);
  }
  return transform;
}

void UObjectHelper::AttachChild(Transform parent, Transform child, bool keepWorld) {
  if (child) keepWorld ? child->SetParentInPlace(parent) : child->SetParent(parent);
}

Transform UObjectHelper::Clone(Transform original, Transform parent) { return Instantiate(original, parent); }
Transform UObjectHelper::Clone(Transform original, Vec3 position, Quat rotation, Transform parent) {
  const Transform clone = Instantiate(original, parent);
  clone->SetPosition(position);
  clone->SetRotation(rotation);
  return clone;
}
std::vector<Transform> UObjectHelper::Clone(Transform original, int count) {
  std::vector<Transform> clones;
  while (int(clones.size()) < count) clones.push_back(Instantiate(original));
  return clones;
}

void UObjectHelper::DestroyImmediate(AnyObject uObject, bool allowAssets) {
  if (allowAssets || !IsAsset(GetTransform(uObject))) DestroyNow(uObject);
}

void UObjectHelper::SetActive(AnyObject uObject, bool active) {
  if (const Transform object = GetTransform(uObject)) object->SetActive(active);
}

void UObjectHelper::SyncLayer(Transform src, Transform dst) {
  if (src && dst) Foreach(src, dst, HanleModifyLayer);
}
bool UObjectHelper::HanleModifyLayer(Transform root, Transform child) {
  child->layer = root->layer;
  return true;
}

bool UObjectHelper::Foreach(Transform transform, const Delegate<bool(Transform)>& functor) {
  return Foreach(transform, transform, [&](Transform, Transform child) { return functor(child); });
}
bool UObjectHelper::Foreach(Transform rootTrans, Transform child,
                            const Delegate<bool(Transform root, Transform child)>& functor) {
  if (!functor(rootTrans, child)) return false;
  for (const Transform& next : child->Children())
    if (next && !Foreach(rootTrans, next, functor)) return false;
  return true;
}

bool UObjectHelper::BeginKeepLocal(Transform transform) {
  return Keep(transform, [](const SceneObject& object) {
    return TransformData{object.LocalPosition(), object.LocalRotation(), object.LocalScale()};
  });
}
void UObjectHelper::EndKeepLocal(Transform transform) {
  PutBack(transform, [](SceneObject& object, const TransformData& kept) {
    object.SetLocalPosition(kept.pos);
    object.SetLocalRotation(kept.rot);
    object.SetLocalScale(kept.scale);
  });
}
bool UObjectHelper::BeginKeepWorld(Transform transform) {
  return Keep(transform, [](const SceneObject& object) {
    return TransformData{object.Position(), object.Rotation(), object.Scale()};
  });
}
void UObjectHelper::EndKeepWorld(Transform transform) {
  PutBack(transform, [](SceneObject& object, const TransformData& kept) {
    object.SetPosition(kept.pos);
    object.SetRotation(kept.rot);
  });
}

void UObjectHelper::Normalize(Transform transform) {
  if (transform->GetRect())
    transform->SetRect({.anchorMin = {0, 0}, .anchorMax = {1, 1}, .sizeDelta = {0, 0}});
  transform->SetLocalPosition({});
  transform->SetLocalRotation({});
  transform->SetLocalScale({1, 1, 1});
}

Transform UObjectHelper::GetRoot(Transform transform) {
  while (const Transform parent = transform->Parent()) transform = parent;
  return transform;
}
Transform UObjectHelper::FindByPath(Transform transform, std::string_view name) {
  return transform ? transform->Child(name) : SceneObject::Find(name);
}
Transform UObjectHelper::FindInChildren(Transform transform, std::string_view name) {
  const std::vector<Transform> children = transform->Children();
  for (const Transform& child : children)
    if (child->name == name) return child;
  for (const Transform& child : children)
    if (const Transform found = FindInChildren(child, name)) return found;
  return {};
}
bool UObjectHelper::IsAsset(Transform object) {
  if (!object) return false;
  const Transform root = GetRoot(object);
  for (const Transform& asset : TemplateRoot()->Children())
    if (asset == root) return true;
  return false;
}

Ref<Component> UObjectHelper::GetComponent(Transform go, const Type& type) { return ComponentOf(*go, type); }
Ref<Component> UObjectHelper::GetComponentInParent(Transform transform, const Type& type,
                                                   bool includeInactive) {
  for (; transform; transform = transform->Parent()) {
    if (!includeInactive && !transform->IsActive()) continue;
    if (const Ref<Component> found = GetComponent(transform, type)) return found;
  }
  return {};
}

bool UObjectHelper::CopyComponent(const Type& type, Transform srcGo, Transform dstGo) {
  const Ref<Component> source = srcGo && dstGo ? GetComponent(srcGo, type) : nullptr;
  if (!source) return false;
  const Type& exact = TypeOf(*source);
  Ref<Component> target = GetComponent(dstGo, exact);
  if (!target && exact.add) target = static_cast<Component*>(exact.add(dstGo.Get()));
  if (!target) return false;

  for (const Type* part = &type; part; part = part->base) {
    for (const Field& field : part->fields)
      if (field.type->copy) field.type->copy(field.In(target.Get()), field.In(source.Get()));
    if (!part->script) continue;
    for (const Property& property : part->script->properties)
      CopyProperty(property, source.Get(), target.Get());
  }
  return true;
}

}  // namespace Engine::Ambrel::Helpers
