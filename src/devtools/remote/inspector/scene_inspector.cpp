#include "devtools/remote/inspector/scene_inspector.h"

#include <algorithm>
#include <cstring>
#include <span>

#include "base/codec.h"
#include "core/reflection.h"
#include "devtools/remote/inspector/serializer.h"
#include "devtools/remote/link/commands.h"
#include "platform/canvas/graphic.h"

namespace RemoteNetDebug {
namespace {

using namespace platform;

// ---- objects ----

// Writes the bytes of an AmbrelGameObject up to its children, which follow depth first, straight from the
// scene: making records of a large scene first would cost several times as much.
void PutObject(std::string& out, const SceneObject& object, int childCount) {
  struct [[gnu::packed]] State {
    bool ActiveSelf, ActiveInHierarchy, ScaleInZero;
    std::int32_t Layer;
  };
  const Vec3 scale = object.LocalScale();
  Put(out, object.Id());
  PutString(out, object.name);
  Put(out, State{object.ActiveSelf(), object.IsActive(), scale.x == 0 && scale.y == 0, object.layer});
  PutString(out, object.tag);
  Put(out, childCount);
}

void PutScene(std::string& out, int id, const SceneObject& scene) {
  Put(out, id);
  PutString(out, scene.name);
  Put(out, scene.ChildCount());
  scene.Visit([&](const SceneObject& object) {
    if (&object != &scene) PutObject(out, object, object.ChildCount());
  });
}

AmbrelGameObject CreateAmbrelGameObject(const SceneObject& object) {  // without its children
  std::string bytes;
  PutObject(bytes, object, 0);
  return FromBytes<AmbrelGameObject>(bytes);
}

Ref<SceneObject> FindAmong(std::span<const Ref<SceneObject>> objects, int id) {  // also searches below them
  for (const Ref<SceneObject> object : objects) {
    if (!object) continue;
    if (object.Id() == id) return object;
    if (const Ref<SceneObject> found = FindAmong(object->Children(), id)) return found;
  }
  return {};
}

// ---- the placement, which is no component but is shown as one ----

struct PlacementMember {
  const char* name;
  Any (*get)(const SceneObject&);  // empty when the object lacks the member
  void (*set)(SceneObject&, const void* value);  // `value` has the type that `get` returns
};

template <class T, T (SceneObject::*get)() const, void (SceneObject::*set)(T)>
constexpr PlacementMember Placed(const char* name) {
  return {name, [](const SceneObject& object) { return Any((object.*get)()); },
          [](SceneObject& object, const void* value) { (object.*set)(*static_cast<const T*>(value)); }};
}

template <Vec2 Rect::* part>
constexpr PlacementMember OfRect(const char* name) {
  return {name,
          [](const SceneObject& object) { return object.GetRect() ? Any(object.GetRect()->*part) : Any(); },
          [](SceneObject& object, const void* value) {
            Rect rect = *object.GetRect();
            rect.*part = *static_cast<const Vec2*>(value);
            object.SetRect(rect);
          }};
}

constexpr PlacementMember kPlacement[] = {
    Placed<Vec3, &SceneObject::LocalPosition, &SceneObject::SetLocalPosition>("localPosition"),
    Placed<Quat, &SceneObject::LocalRotation, &SceneObject::SetLocalRotation>("localRotation"),
    Placed<Vec3, &SceneObject::LocalScale, &SceneObject::SetLocalScale>("localScale"),
    Placed<Vec3, &SceneObject::Position, &SceneObject::SetPosition>("position"),
    OfRect<&Rect::anchorMin>("anchorMin"),
    OfRect<&Rect::anchorMax>("anchorMax"),
    OfRect<&Rect::pivot>("pivot"),
    OfRect<&Rect::position>("anchoredPosition"),
    OfRect<&Rect::sizeDelta>("sizeDelta")};

AmbrelComponent GetPlacement(const SceneObject& object) {
  AmbrelComponent placement{{object.Id(), "Placement"}, true, false};
  for (const PlacementMember& member : kPlacement) {
    const Any value = member.get(object);
    if (!value) continue;
    placement.SerializeValueList.push_back({Engine::Ambrel::ReflectHelper::GetClassName(*value.GetType()),
                                            member.name, true,
                                            *SerializeTypeHelper::GetSerializeValue(value)});
  }
  return placement;
}

// Sets only the members that differ: a tool may send all of them back, and a stale `position` would undo a
// new `localPosition`.
void UpdatePlacement(SceneObject& object, const AmbrelComponent& placement) {
  std::vector<std::pair<const PlacementMember*, Any>> changes;
  for (const SerializeType& entry : placement.SerializeValueList) {
    const auto member = std::ranges::find(kPlacement, entry.FileNameStr, &PlacementMember::name);
    if (member == std::end(kPlacement)) continue;
    const Any now = member->get(object), wanted = entry.SerializeValue.GetValue();
    if (!now || wanted.GetType() != now.GetType()) continue;
    if (std::memcmp(now.Address(), wanted.Address(), now.GetType()->size))
      changes.emplace_back(member, wanted);
  }
  for (const auto& [member, value] : changes) member->set(object, value.Address());
}

AmbrelComponent GetAmbrelComponent(Component& component, InspectorMode mode) {
  const Type* type = FindType(component);
  std::string name = type ? std::string(type->Name()) : ReadableName(typeid(component));
  return {{component.Id(), name.erase(0, name.rfind(':') + 1)},
          component.Enabled(),
          component.IsRunning(),
          SerializeTypeHelper::ReadAllFields(component, mode)};
}

}  // namespace

std::string AmbrelGameObjectHelper::WriteAmbrelSceneList() {
  const std::vector<Ref<SceneObject>> scenes = LoadedScenes();  // the first holds what is kept across loads
  std::string out;
  Put(out, std::int32_t(scenes.size()));
  for (const Ref<SceneObject> scene : std::span(scenes).subspan(1)) PutScene(out, 0, *scene);
  PutScene(out, AmbrelScene::kKeptAcrossLoads, *scenes[0]);
  CacheDontDestoryObjList = scenes[0]->Children();
  return out;
}

AmbrelSceneList AmbrelGameObjectHelper::GetAmbrelSceneList() {
  return std::get<AmbrelSceneList>(ReadOnTool(CMD::RuntimeInSceneGameObjects, WriteAmbrelSceneList()));
}

Ref<SceneObject> AmbrelGameObjectHelper::FindGameObject(int instanceId) {
  const std::vector<Ref<SceneObject>> scenes = LoadedScenes();
  for (const Ref<SceneObject> scene : std::span(scenes).subspan(1))
    if (const Ref<SceneObject> found = FindAmong(scene->Children(), instanceId)) return found;
  return FindAmong(CacheDontDestoryObjList, instanceId);
}

Ref<Component> AmbrelGameObjectHelper::FindComponent(const SceneObject& go, int componentInstanceID) {
  for (Component* component : go.Components())
    if (component->Id() == componentInstanceID) return component;
  return {};
}

std::optional<AmbrelComponents> AmbrelGameObjectHelper::GetComponents(int instanceID, InspectorMode mode) {
  const Ref<SceneObject> object = FindGameObject(instanceID);
  if (!object) return {};
  AmbrelComponents answer{CreateAmbrelGameObject(*object)};
  answer.ambrelComponentList.push_back(GetPlacement(*object));
  for (Component* component : object->Components())
    answer.ambrelComponentList.push_back(GetAmbrelComponent(*component, mode));
  return answer;
}

void AmbrelGameObjectHelper::UpdateGameObjectProperties(
    const RemoteNetDebug::UpdateGameObjectProperties& update) {
  const Ref<SceneObject> object = FindGameObject(update.InstanceID);
  if (!object) return;
  using enum RemoteNetDebug::UpdateGameObjectProperties::OperateType;
  if (update.OperateGameObjectType == SetActive) object->SetActive(update.Active);
  if (update.OperateGameObjectType == SetLayer) object->layer = InRange(update.Layer, {0, 31}, "layer");
  if (update.OperateGameObjectType == SetTag) object->tag = update.Tag;
}

void AmbrelGameObjectHelper::UpdateComponentProperties(
    const RemoteNetDebug::UpdateComponentProperties& update) {
  const Ref<SceneObject> object = FindGameObject(update.GameObjectInstanceID);
  if (!object) return;
  if (update.ComponentInstanceID == object.Id() && update.Component)
    UpdatePlacement(*object, *update.Component);
  const Ref<Component> component =
      FindComponent(*object, update.ComponentInstanceID);  // null once a step below has destroyed it
  if (component) component->SetEnabled(update.Enable);
  if (component && update.Component) SerializeTypeHelper::WriteAllFields(*component, *update.Component);
  if (const auto graphic = component.As<Graphic>()) graphic->SetAllDirty();
}

}  // namespace RemoteNetDebug
