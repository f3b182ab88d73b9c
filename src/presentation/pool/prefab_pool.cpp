#include "presentation/pool/prefab_pool.h"

#include <fmt/core.h>

#include <algorithm>

#include "base/log.h"
#include "base/methods.h"
#include "base/same_place.h"
#include "presentation/pool/pool_manager.h"

using namespace platform;

std::string PrefabPool::name() const { return resPath.empty() && prefabGO ? prefabGO->name : resPath; }

std::string PrefabPool::Complaint(std::string_view text) const {
  return fmt::format("SpawnPool {} ({}): {}", spawnPool->poolName, name(), text);
}

void PrefabPool::SetAsset(Transform asset) {
  prefabGO = asset;
  isAssetGo = true;
}

void PrefabPool::SetPrefab(Transform prefab) {
  const Element element = prefab->Get<IPrefabPoolElement>();
  isAssetGo = false;
  prefabGO = prefab;
  if (mode == DespawnMode::Move) prefab->SetLocalPosition(despawnPos);
  if (mode == DespawnMode::Scale) prefab->SetLocalScale({});
  prefab->SetActive(mode != DespawnMode::Deactivate);
  DeSpawnPrefabPoolElement(element);
}

PrefabPool::Transform PrefabPool::GetRoot() const { return _groupRoot ? _groupRoot : spawnPool->object; }

void PrefabPool::SetRecursively(Transform transform, int layer) {
  transform->layer = InRange(layer, {0, 31}, "layer");
  for (int i = 0; i < transform->ChildCount(); ++i) SetRecursively(transform->Child(i), layer);
}

void PrefabPool::SpawnPrefabPoolElement(Element element) {
  if (IPrefabPoolElement* told = element.Get()) told->OnSpawn(mode);
}

void PrefabPool::DeSpawnPrefabPoolElement(Element element) {
  if (IPrefabPoolElement* told = element.Get()) told->OnDeSpawn(mode);
}

// ---- handing out ----

PrefabPool::Transform PrefabPool::SpawnInstance(Transform parent) {
  ++spawns_;
  _groupRoot = parent;
  Transform instance;
  if (_despawned.empty()) {
    instance = SpawnNew();
    _groupRoot = parent;  // the new instance's hooks may have spawned elsewhere
  } else {
    instance = _despawned.front();
    _despawned.erase(_despawned.begin());
  }
  if (!instance) throw NullReference("Not Find Res Path ：" + name());
  UpdateDelayDestroyPrefab();
  return instance;
}

void PrefabPool::OpenInstance(Transform instance, Element element) {
  if (const Transform root = GetRoot(); instance->Parent() != root) instance->SetParent(root);
  if (!instance) return;
  if (mode == DespawnMode::Deactivate) instance->SetActive(true);
  if (mode == DespawnMode::Scale) instance->SetLocalScale({1, 1, 1});
  SpawnPrefabPoolElement(element);
}

PrefabPool::Transform PrefabPool::SpawnNew(Vec3 position, Quat rotation) {
  if (limitInstances && totalCount() >= limitAmount) {
    LogError(Complaint("LIMIT REACHED! Not creating new instances! (Returning null)"));
    return {};
  }
  if (IsSamePlace(position, {})) position = spawnPool->object->Position();
  if (rotation.w > 0.999999f) rotation = spawnPool->object->Rotation();
  if (!prefabGO) {
    LogError(resPath);
    return {};
  }
  const Transform instance =
      PoolManager::InstantiatePrefab(prefabGO, position, rotation, GetRoot(), spawnPool->poolName);
  if (!instance) return {};
  if (!spawnPool) {  // the instance's hooks have cleared the pool
    platform::Destroy(instance);
    return {};
  }
  if (spawnPool->matchPoolScale) instance->SetLocalScale({1, 1, 1});
  if (spawnPool->matchPoolLayer) SetRecursively(instance, spawnPool->object->layer);
  prefabs.push_back(instance);
  return instance;
}

// ---- taking back ----

bool PrefabPool::DespawnInstance(Transform instance, Element element) {
  return TakeBack(instance, element, true, false);
}

bool PrefabPool::ForcDespawnInstance(Transform instance, Element element, bool canSpawn) {
  return TakeBack(instance, element, canSpawn, true);
}

bool PrefabPool::TakeBack(Transform instance, Element element, bool queue, bool poolParent) {
  if (prefabs.empty()) return false;
  if (!instance) throw NullReference("null reference: instance");
  if (queue) _despawned.push_back(instance);
  SetDespawnMode(instance, element, poolParent);
  UpdateDelayDestroyPrefab();
  return true;
}

void PrefabPool::SetDespawnMode(Transform instance, Element element, bool poolParent) {
  // Any hook on the way may hand the instance out again, or clear the pool.
  const auto stillIn = [&, before = spawns_] {
    return instance && spawnPool && (spawns_ == before || std::ranges::count(_despawned, instance));
  };
  if (mode == DespawnMode::Deactivate) instance->SetActive(false);
  if (mode == DespawnMode::Move) instance->SetPosition(despawnPos);
  if (mode == DespawnMode::Scale) instance->SetLocalScale({});
  if (stillIn()) DeSpawnPrefabPoolElement(element);
  if (!(despawnSetParent || poolParent) || !stillIn()) return;
  if (instance->Parent().Get() != spawnPool->object) instance->SetParent(spawnPool->object);
  if (!stillIn() || instance->Parent().Get() == spawnPool->object) return;
  // SetParent had no effect: the instance was given back from an OnDestroy, and ends with the tree it is in.
  std::erase(_despawned, instance);
  Forget(instance);
  spawnPool->DestroyPrefab(instance);
}

void PrefabPool::Forget(Transform instance) {
  std::erase_if(prefabs, [&](Transform one) { return one.Id() == instance.Id(); });
}

// ---- preloading ----

void PrefabPool::PreloadInstances() {
  if (std::exchange(initpreloaded, true)) {
    return LogInfo(
        Complaint("Already preloaded! You cannot preload twice. If you are running this through "
                  "code, make sure it isn't also defined in the Inspector."));
  }
  if (!prefabGO) return LogError(Complaint("Prefab cannot be null."));
  if (limitInstances && preloadAmount > limitAmount) {
    LogWarning(
        Complaint("You turned ON 'Limit Instances' and entered a 'Limit Amount' greater than the "
                  "'Preload Amount'! Setting preload amount to limit amount."));
    preloadAmount = limitAmount;
  }
  if (cullDespawned && preloadAmount > cullAbove)
    LogWarning(
        fmt::format("{} preloadAmount:{} > cullAbove:{}", spawnPool->poolName, preloadAmount, cullAbove));

  if (!preloadTime) {
    while (spawnPool && totalCount() < preloadAmount && PreloadOne()) continue;
    return;
  }
  if (preloadFrames > preloadAmount) {
    LogWarning(fmt::format("{} preloadFrames:{} > preloadAmount:{}", spawnPool->poolName, preloadFrames,
                           preloadAmount));
    preloadFrames = preloadAmount;
  }
  spawnPool->StartRoutine(PreloadOverTime());
}

bool PrefabPool::PreloadOne() {
  const Transform instance = SpawnNew();
  return instance && DespawnInstance(instance, instance->Get<IPrefabPoolElement>());
}

Routine PrefabPool::PreloadOverTime() {
  co_await Seconds(preloadDelay);
  const int groups = preloadFrames;
  if (preloadAmount <= totalCount() || groups < 1) co_return;
  const int amount = preloadAmount - totalCount();
  for (int group = 0; group < groups; ++group) {
    for (int left = amount / groups + (group == groups - 1 ? amount % groups : 0); left > 0; --left) {
      if (!spawnPool) co_return;
      PreloadOne();
      co_await NextFrame();
    }
    if (totalCount() > preloadAmount) co_return;
  }
}

// ---- ending ----

void PrefabPool::UpdateDelayDestroyPrefab() {
  if (!spawnPool || !(spawnPool->notUseingDelayDestroyPrefab > 0)) return;
  const bool idle = spawnedCount() == 0;
  if (idle && coroutineCullDespawned) LogError("关闭自动回收(启动前)");
  Component::StopRoutine(std::exchange(coroutineCullDespawned, nullptr));
  if (idle && spawnPool) coroutineCullDespawned = spawnPool->StartRoutine(CullDespawned());
}

Routine PrefabPool::CullDespawned() {
  co_await Seconds(spawnPool->notUseingDelayDestroyPrefab);
  while (!_despawned.empty()) {
    const Transform oldest = _despawned.front();
    _despawned.erase(_despawned.begin());
    Forget(oldest);
    spawnPool->DestroyPrefab(oldest);
    co_await Seconds(spawnPool->notUseingDelayDestroyPrefab);
  }
  coroutineCullDespawned = nullptr;
  spawnPool->ClearPoolItem(resPath);
}

void PrefabPool::SelfDestruct() {
  Component::StopRoutine(std::exchange(coroutineCullDespawned, nullptr));
  const Ref<SpawnPool> owner = std::exchange(spawnPool, nullptr);
  std::vector<Transform> owned = std::exchange(prefabs, {});
  if (const Transform prefab = std::exchange(prefabGO, nullptr); !isAssetGo) owned.push_back(prefab);
  _despawned.clear();
  resPath.clear();
  for (const Transform one : owned)
    if (owner) owner->DestroyPrefab(one);
}

DESCRIBE_ENUM(DespawnMode, Deactivate, Move, Scale)
DESCRIBE(IPrefabPoolElement) { METHODS(OnSpawn, OnDeSpawn); }

DESCRIBE(PrefabPool, platform::SharedObject) {
  LOCALS(despawnPos, isLoading, prefabGO, isAssetGo, mode, despawnSetParent, resPath, preloadAmount,
         preloadTime, preloadFrames, preloadDelay, limitInstances, limitAmount, limitFIFO, cullDespawned,
         cullAbove, cullDelay, cullMaxPerPass, preloaded, initpreloaded, spawnPool, _groupRoot, prefabs,
         _despawned, coroutineCullDespawned);
  HIDDEN(spawns_);
  RANGE(preloadAmount, 0, PrefabPool::kMostPreloaded);
  RANGE(preloadFrames, -PrefabPool::kMostPreloaded, PrefabPool::kMostPreloaded);
  CONSTRUCTORS((), (std::string), (PrefabPool::Transform));
  PROPERTY(name, name);
  PROPERTY(totalCount, totalCount);
  PROPERTY(spawnedCount, spawnedCount);
  METHODS(SetAsset, SetPrefab, SpawnInstance, OpenInstance, DespawnInstance, ForcDespawnInstance, SpawnNew,
          PreloadInstances, SelfDestruct, GetRoot, SetRecursively, SpawnPrefabPoolElement,
          DeSpawnPrefabPoolElement);
  METHOD("SpawnNew", [](PrefabPool& self) { return self.SpawnNew(); });
}
