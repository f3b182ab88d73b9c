#include "presentation/pool/pool_item.h"

#include "base/log.h"
#include "base/methods.h"
#include "presentation/pool/pool_manager.h"

using namespace platform;

void ResetObjectBase::DoResetObject(Ref<SceneObject> target) {
  if (const auto reset = target->Get<ResetObjectBase>()) reset->ResetObject();
}

void DisposablePoolItem::AddDisposablePoolItem(Transform transform, std::string_view poolName) {
  transform->GetOrAdd<DisposablePoolItem>()->SetPoolName(poolName);
}

void DisposablePoolItem::DespawnAll(Transform transform) {
  const auto items = transform->GetInChildren<DisposablePoolItem>(true);
  for (auto item = items.rbegin(); item != items.rend(); ++item)
    if (*item) (*item)->Despawn();
}

bool DisposablePoolItem::DespawnPooledItems(Transform transform) {
  const bool pooled = bool(transform->Get<DisposablePoolItem>());
  DespawnAll(transform);
  return pooled;
}

void DisposablePoolItem::OnCreate() {
  if (!resetObject) Reset();
}

void DisposablePoolItem::Reset() { resetObject = object->Get<ResetObjectBase>(); }

void DisposablePoolItem::ResetObject() {
  if (resetObject) resetObject->ResetObject();
}

void DisposablePoolItem::SetPoolName(std::string_view poolName) {
  _poolName = poolName;
  spawnPool = nullptr;
}

Ref<SpawnPool> DisposablePoolItem::GetPool() {
  if (spawnPool) return spawnPool;
  if (!PoolManager::Instance().TryGetValue(_poolName, spawnPool))
    LogError(object->name + " 无法从PoolManager找到SpawnPool ->" + _poolName);
  else if (!spawnPool)
    LogError(object->name + "从PoolManager找到SpawnPool 为空->" + _poolName);
  return spawnPool;
}

void DisposablePoolItem::Despawn() {
  const Transform instance = object;
  ResetObject();
  if (const Ref<SpawnPool> pool = GetPool()) pool->Despawn(instance);
}

DESCRIBE(ResetObjectBase, Component) { METHODS(DoResetObject, ResetObject); }

DESCRIBE(DisposablePoolItem, Component) {
  FIELDS(_poolName, resetObject);
  PROPERTY(poolName, PoolName, SetPoolName);
  METHODS(AddDisposablePoolItem, DespawnAll, GetPool, Despawn, Reset, ResetObject);
}
