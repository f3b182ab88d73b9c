/*
 * Gives objects numbers and finds them again by number. The pool leads from a handle to its
 * object, and _mapObjectDic leads back from an object's id to its main handle. A GoComponents
 * fills both when it is created and empties both when it is destroyed, unless the serial number
 * has changed in between, which means that its handles are no longer its own.
 */
#include "game/script/handles.h"

#include "application/script/lua_behaviour.h"
#include "base/hotfix.h"
#include "base/methods.h"
#include "game/script/go_api.h"

using namespace platform;

namespace LumoCall {

IndexMap<UObjectIndexMap::Slot> UObjectIndexMap::pool;

int UObjectIndexMap::AddMapObject(Ref<Object> obj) {
  const int handle = pool.SpawnIndex();
  // A null obj still takes a handle, so the handles of a template keep the same positions as its
  // listed components.
  pool[handle] = {obj, obj.As<Component>(), Shared(obj ? obj->Keeper() : nullptr)};
  return handle;
}

void UObjectIndexMap::ClearMapObject() {
  ++serialNumber;
  pool.Clear();
}

void GoComponents::OnCreate() {
  currentSerialNumber = UObjectIndexMap::serialNumber;
  _objectId = UObjectIndexMap::AddMapObject(this);
  _elementId.resize(_elementComponent.size());
  // Counts down and does nothing for an empty list. With three components and fresh maps, the
  // object gets 1, and elements 2, 1 and 0 get 2, 3 and 4.
  for (std::size_t i = _elementId.size(); i--;)
    _elementId[i] = UObjectIndexMap::AddMapObject(_elementComponent[i]);
  _mapObjectDic[object->Id()] = _objectId;
}

void GoComponents::OnDestroy() {
  if (IsCurrent() && GoApi::onMainObjectDestroyEvent)
    Guarded([&] { GoApi::onMainObjectDestroyEvent(_objectId); }, object->name);
  if (!IsCurrent()) return;  // the hook may have cleared the maps too
  _mapObjectDic.erase(object->Id());
  // The field falls back to -1, so ObjectId() does not go on reporting a freed number. In the
  // example of OnCreate, 1, 2, 3 and 4 are freed in this order, and 4 is given out next.
  UObjectIndexMap::RemoveMapObject(std::exchange(_objectId, -1));
  for (std::size_t i = _elementId.size(); i--;) UObjectIndexMap::RemoveMapObject(_elementId[i]);
}

// Kept out of line so that building the text adds nothing to the usual path of the lookups.
[[gnu::cold, gnu::noinline]] static void LogMissing(int objectId) {
  LogError("无法找到对象id:" + std::to_string(objectId));
}

Ref<SceneObject> GoComponents::GetGameObject(int objectId) {
  HOTFIX(objectId);
  if (objectId == 0 || objectId == -1) return {};
  if (const Component* component = GetComponent(objectId).Get()) return component->object;
  LogMissing(objectId);
  return {};
}

Ref<SceneObject> GoComponents::GetTransform(int objectId) {
  HOTFIX(objectId);
  return objectId > 0 ? GetGameObject(objectId) : nullptr;
}

bool GoComponents::TryGetTransform(int objectId, Out<Transform> trans) {
  HOTFIX(objectId, trans);
  // Numbers below 1 never reach the pool. `trans` is written in every case, with null on failure.
  const Ref<Component> component = objectId > 0 ? GetComponent(objectId) : nullptr;
  trans = component ? component->object : nullptr;
  return bool(component);
}

int GoComponents::GetMainObjectId(const SceneObject& trans) {
  HOTFIX(trans);
  const auto found = _mapObjectDic.find(trans.Id());
  if (found == _mapObjectDic.end()) throw std::out_of_range(PathWithActivity(trans) + " has no handle");
  return found->second;
}

int GoComponents::ToMainObjectId(SceneObject& trans) {
  HOTFIX(trans);
  if (_mapObjectDic.contains(trans.Id())) return GetMainObjectId(trans);
  // On an active object this runs OnCreate at once, which enters the handle in the map, hence the
  // second look. On an inactive one _objectId is still -1, which is logged. A component registered
  // before the maps were cleared gives 0 without a log entry.
  const Ref<GoComponents> registration = trans.GetOrAdd<GoComponents>();
  if (_mapObjectDic.contains(trans.Id())) return GetMainObjectId(trans);
  if (registration->_objectId == -1)
    LogError("ToMainObjectId 对象还未唤醒, 就开始使用了:" + PathWithActivity(trans));
  return 0;
}

GoComponents& GoComponents::GetCallAmbrelComponent(int objectId) {
  HOTFIX(objectId);
  GoComponents& found = *GetComponent<GoComponents>(objectId);
  if (found._objectId == -1)
    LogError("CallAmbrelComponent 对象还未唤醒, 就开始使用了:" + PathWithActivity(*found.object));
  return found;
}

int GoComponents::GetElementObjectId(int objectId, int idx) {
  HOTFIX(objectId, idx);
  const std::vector<int>& handles = GetCallAmbrelComponent(objectId)._elementId;
  // The size becomes a double before 1 is taken away, so an empty list gives the range 0 to -1,
  // which no idx fits, and not a huge unsigned limit.
  return handles[std::size_t(InRange(idx, {0, double(handles.size()) - 1}, "idx"))];
}

int GoComponents::GetElementCount(int objectId) {
  HOTFIX(objectId);
  return int(GetCallAmbrelComponent(objectId)._elementId.size());
}

// Forgets only the way from objects to handles; the handles still work until ClearMapObject.
void GoComponents::ClearMap() {
  HOTFIX();
  _mapObjectDic.clear();
}

DESCRIBE(UObjectIndexMap) {
  STATICS(serialNumber);
  // Scripts can compare the number but not set it, because IsCurrent depends on it.
  READ_ONLY(serialNumber);
  METHODS(AddMapObject, RemoveMapObject, ClearMapObject);
  METHOD("GetMapObject", &UObjectIndexMap::GetMapObject<>);
}
DESCRIBE(GoComponents, Component) {
  FIELDS(_elementComponent);
  PROPERTY(ObjectId, ObjectId);
  PROPERTY(ElementIds, ElementIds);
  METHODS(GetGameObject, GetTransform, TryGetTransform, GetMainObjectId, ToMainObjectId,
          GetCallAmbrelComponent, GetElementObjectId, GetElementCount, ClearMap);
  METHOD("GetComponent", &GoComponents::GetComponent<>);
}

}  // namespace LumoCall
