#include "presentation/pool/pool_manager.h"

#include <fmt/core.h>

#include <algorithm>

#include "assets/asseter_ex.h"
#include "base/hotfix.h"
#include "base/log.h"
#include "base/methods.h"
#include "presentation/pool/pool_item.h"

using namespace platform;
using Engine::Ambrel::Asseter;
using TolvekCore::CallBack;

namespace {

void LogUnknown(std::string_view poolName) {
  LogError(fmt::format("LOG-PoolManager: Unable to destroy '{}'. Not in PoolManager", poolName));
}

int CheckedAmount(int amount) { return InRange(amount, {0, PrefabPool::kMostPreloaded}, "preloadAmount"); }

}  // namespace

// ---- the registry ----

std::string PoolManager::ShortName(Name name) {
  std::string shortened(name);
  for (const Name word : {"Pool", "(Clone)"})
    for (auto at = shortened.find(word); at != Name::npos; at = shortened.find(word, at))
      shortened.erase(at, word.size());
  return shortened;
}

PoolManager::Pools::const_iterator PoolManager::Place(Name poolName) const {
  const auto exact = _pools.find(poolName);
  return exact != _pools.end() ? exact : _pools.find(ShortName(poolName));
}

Ref<SpawnPool> PoolManager::Find(Name poolName) const {
  const auto place = Place(poolName);
  return place == _pools.end() ? nullptr : place->second;
}

Ref<SpawnPool> PoolManager::FindOrCreate(Name poolName) {
  const Ref<SpawnPool> found = Find(poolName);
  return found ? found : Create(poolName);
}

bool PoolManager::TryGetValue(Name poolName, Out<Ref<SpawnPool>> pool) const {
  HOTFIX(this, poolName, pool);
  pool = Find(poolName);
  return ContainsKey(poolName);
}

bool PoolManager::ContainsValue(Ref<SpawnPool> pool) const {
  HOTFIX(this, pool);
  return std::ranges::any_of(_pools, [&](const auto& entry) { return entry.second == pool; });
}

PoolManager::Transform PoolManager::GetPoolRoot() {
  HOTFIX(this);
  if (!m_PoolMgrRootTrans) {
    m_PoolMgrRootTrans = SceneObject::Create("PoolManager");
    m_PoolMgrRootTrans->KeepAcrossLoads();
  }
  return m_PoolMgrRootTrans;
}

Ref<SpawnPool> PoolManager::Create(Name poolName) {
  HOTFIX(this, poolName);
  const Transform place = SceneObject::Create(std::string(poolName) + "Pool", GetPoolRoot());
  place->SetRect({});
  const Ref<SpawnPool> pool = place->Add<SpawnPool>();
  if (pool->poolName.empty()) pool->poolName = ShortName(poolName);  // the root is inactive: no OnCreate yet
  AddPool(pool);
  return pool;
}

void PoolManager::AddPool(Ref<SpawnPool> pool) {
  HOTFIX(this, pool);
  if (!pool) return;
  if (Ref<SpawnPool>& registered = _pools[pool->poolName]; !registered) registered = pool;
}

void PoolManager::Remove(SpawnPool& ending) {
  if (std::erase_if(_pools, [&](const auto& entry) { return entry.second.Get() == &ending; }))
    Asseter::Destroy(ending.object);
}

bool PoolManager::Destroy(Name poolName) {
  HOTFIX(this, poolName);
  const auto place = Place(poolName);
  if (place == _pools.end()) {
    LogUnknown(poolName);
    return false;
  }
  const Ref<SpawnPool> pool = place->second;
  _pools.erase(place);
  if (pool) Asseter::Destroy(pool->object);
  return true;
}

void PoolManager::DestroyAll() {
  HOTFIX(this);
  const Transform root = std::exchange(m_PoolMgrRootTrans, nullptr);  // later pools get a new one
  for (const auto& [name, pool] : std::exchange(_pools, {}))
    if (pool) Asseter::DestroyImmediate(pool->object);
  Asseter::Destroy(root);
}

// ---- by name ----

PoolManager::Transform PoolManager::InstantiatePrefab(Transform prefab, Vec3 position, Quat rotation,
                                                      Transform parent, std::string poolName) {
  HOTFIX(prefab, position, rotation, parent, poolName);
  const Transform instance = AsseterEx::Instantiate(prefab, parent);
  if (!instance) return {};
  DisposablePoolItem::AddDisposablePoolItem(instance, poolName);
  instance->SetLocalPosition(position);
  instance->SetLocalRotation(rotation);
  return instance;
}

PoolManager::Pool PoolManager::CreatePrefabPool(std::string_view path, DespawnMode mode, Name poolName) {
  HOTFIX(this, path, mode, poolName);
  const Ref<SpawnPool> owner = FindOrCreate(poolName);
  if (Pool held = owner->GetPrefabPool(path)) return held;
  Pool pool = owner->CreateDefaultPrefabPool(path);
  pool->cullDespawned = true;
  pool->mode = mode;
  return pool;
}

void PoolManager::PreLoad(std::string_view path, int preloadAmount, DespawnMode mode, Name poolName,
                          CallBack<> callBack) {
  HOTFIX(this, path, preloadAmount, mode, poolName, callBack);
  const Pool pool = CreatePrefabPool(path, mode, poolName);
  pool->preloadAmount = CheckedAmount(preloadAmount);
  pool->preloaded = true;
  LoadPrefabPool(pool, poolName, std::move(callBack));
}

void PoolManager::PreLoad(Pool prefabPool, int preloadAmount, DespawnMode mode, Name poolName,
                          CallBack<> callBack) {
  HOTFIX(this, prefabPool, preloadAmount, mode, poolName, callBack);
  if (!prefabPool) return;
  prefabPool->preloadAmount = CheckedAmount(preloadAmount);
  prefabPool->mode = mode;
  prefabPool->preloaded = true;
  LoadPrefabPool(prefabPool, poolName, std::move(callBack));
}

void PoolManager::LoadPrefabPool(Pool prefabPool, Name poolName, CallBack<> callBack) {
  HOTFIX(this, prefabPool, poolName, callBack);
  const Ref<SpawnPool> owner = FindOrCreate(poolName);
  if (!owner->GetPrefabPool(prefabPool->resPath))
    return owner->LoadPrefabPool(prefabPool, std::move(callBack));
  if (callBack) callBack();
}

void PoolManager::Spawn(std::string_view path, Transform parent, const SpawnCallback& callback,
                        Name poolName) {
  HOTFIX(this, path, parent, callback, poolName);
  FindOrCreate(poolName)->Spawn(path, parent, callback);
}

void PoolManager::Despawn(Transform instance, Name poolName) {
  HOTFIX(this, instance, poolName);
  const Ref<SpawnPool> pool = Find(poolName);
  pool ? pool->Despawn(instance) : LogUnknown(poolName);
}

void PoolManager::DespawnAll(Name poolName) {
  HOTFIX(this, poolName);
  if (const Ref<SpawnPool> pool = Find(poolName)) pool->DespawnAll();
}

void PoolManager::CleanPool(Name poolName) {
  HOTFIX(this, poolName);
  if (const Ref<SpawnPool> pool = Find(poolName)) pool->ClearPoolAll();
}

void PoolManager::ClearUnUsePool(Name poolName) {
  HOTFIX(this, poolName);
  if (const Ref<SpawnPool> pool = Find(poolName)) pool->ClearUnUsePoolItem();
}

void PoolManager::Dispose() {
  HOTFIX(this);
  DestroyAll();
}

DESCRIBE(Singleton<PoolManager>) {}
DESCRIBE(PoolManager, platform::SharedObject) {
  using Name = PoolManager::Name;
  INTERFACES(Singleton<PoolManager>);
  HIDDEN(_pools, m_PoolMgrRootTrans);
  PROPERTY(Instance, Instance);
  PROPERTY(Count, Count);
  METHODS(Create, AddPool, Destroy, DestroyAll, Dispose, GetPoolRoot, ContainsKey, ContainsValue, TryGetValue,
          InstantiatePrefab, CreatePrefabPool, LoadPrefabPool, Spawn, Despawn, DespawnAll, CleanPool,
          ClearUnUsePool);
  METHOD("DestroySelf", [](PoolManager& self) { self.DestroySelf(); });
  using ByPath = void (PoolManager::*)(std::string_view, int, DespawnMode, Name, CallBack<>);
  using Given = void (PoolManager::*)(PoolManager::Pool, int, DespawnMode, Name, CallBack<>);
  METHOD("PreLoad", static_cast<ByPath>(&PoolManager::PreLoad));
  METHOD("PreLoad", static_cast<Given>(&PoolManager::PreLoad));
}
