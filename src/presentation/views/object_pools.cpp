#include "presentation/views/object_pools.h"

#include "application/ovo_switch.h"
#include "assets/asseter.h"
#include "base/hotfix.h"
#include "base/log.h"
#include "base/methods.h"
#include "core/log.h"
#include "presentation/views/resources_manager.h"

namespace TolvekAmbrel::Resource {

using Engine::Ambrel::Asseter;
using platform::Ref, platform::SceneObject;

static void TellRemoved(const SceneObject& object) {
  for (platform::Component* component : object.Components()) {
    IOvoSwitch* told = SceneObject::As<IOvoSwitch>(component);
    if (told) told->RemoveCall(App::OvoSwitch::ClassNameOf(*component));
  }
}

PoolManager::Pool& PoolManager::NeedPool(Name poolName) {
  const auto found = Pools.find(poolName);
  if (found != Pools.end() && found->second.root) return found->second;
  const Instance root = SceneObject::Create(poolName, ResourcesManager::Registered()->object);
  root->SetLocalPosition({0, 99999, 0});
  return Pools[std::string(poolName)] = {.root = root};
}

void PoolManager::CreatePool(Name poolName) {
  HOTFIX(this, poolName);
  NeedPool(poolName);
}

bool PoolManager::hasPool(Name poolName) {
  HOTFIX(this, poolName);
  if (Pools.contains(poolName)) return true;
  poolName == DEFAULTPOOL ? CreatePool(poolName) : TolvekCore::Log::Error("没有对应的缓冲池");
  return poolName == DEFAULTPOOL;
}

// ---- taking ----

void PoolManager::Load(std::string_view path, Taken then) {
  ResourcesManager::Registered()->LoadObject(
      path, [self = Ref<PoolManager>(this), path = std::string(path), then](Ref<platform::Object> loaded) {
        const Instance instance = loaded.As<SceneObject>();
        if (!instance || !then) return;
        if (self) self->recordPath.try_emplace(instance->name, path);
        then(instance);
      });
}

void PoolManager::LoadObjectFromPool(std::string_view path, const Taken& callback, Name poolName) {
  HOTFIX(this, path, callback, poolName);
  auto& nodes = NeedPool(poolName).Nodes;
  Instance taken;
  if (const auto parked = nodes.find(path); parked != nodes.end() && !parked->second.empty()) {
    taken = parked->second.front();
    parked->second.pop_front();
  }
  if (!taken) return Load(path, callback);
  taken->SetParent(nullptr);
  if (callback) callback(taken);
}

// ---- parking ----

void PoolManager::CacheObjToPool(std::string_view path, Taken callback, bool loadAsync, Name poolName) {
  HOTFIX(this, path, callback, loadAsync, poolName);
  Load(path, [self = Ref<PoolManager>(this), callback, poolName = std::string(poolName)](Instance instance) {
    self ? self->PutInPool(instance, poolName) : Asseter::Destroy(instance);
    if (callback) callback(instance);
  });
}

void PoolManager::PutInPool(Instance keeper, Name poolName) {
  HOTFIX(this, keeper, poolName);
  if (!hasPool(poolName) || !keeper) return;
  const Instance root = NeedPool(poolName).root;
  if (keeper->Parent() == root && !keeper->ActiveSelf()) return;  // queued twice, two takers would get it

  // Each of these calls hooks, which may end the object or the pool.
  TellRemoved(*keeper);
  if (keeper) keeper->SetActive(false);
  if (keeper && root) keeper->SetParent(root);
  if (!keeper) return;
  keeper->SetLocalPosition({});

  const auto path = recordPath.find(keeper->name);
  const auto pool = Pools.find(poolName);
  if (path != recordPath.end() && pool != Pools.end())
    return pool->second.Nodes[path->second].push_back(keeper);
  platform::LogInfo("[销毁]");
  Asseter::DestroyImmediate(keeper);
}

// ---- cleaning ----

void PoolManager::CleanPool(Name poolName) {
  HOTFIX(this, poolName);
  const auto pool = Pools.find(poolName);
  if (pool == Pools.end()) return;
  pool->second.Nodes.clear();
  recordPath.clear();
  if (const Instance root = pool->second.root)
    for (const Instance parked : root->Children()) Asseter::DestroyImmediate(parked);
}

void PoolManager::CleanALLPool() {
  HOTFIX(this);
  std::vector<std::string> names;
  for (const auto& [name, pool] : Pools) names.push_back(name);
  for (const std::string& name : names) CleanPool(name);
}

void PoolManager::DestroyPool(Name poolName) {
  HOTFIX(this, poolName);
  const auto pool = Pools.find(poolName);
  if (pool == Pools.end()) throw std::out_of_range("there is no pool " + std::string(poolName));
  platform::Destroy(pool->second.root);
  Pools.erase(pool);
  recordPath.clear();
}

DESCRIBE(PoolManager, platform::SharedObject) {
  STATICS(DEFAULTPOOL);
  HIDDEN(Pools, recordPath);
  METHODS(CreatePool, hasPool, LoadObjectFromPool, CacheObjToPool, PutInPool, CleanPool, CleanALLPool,
          DestroyPool);
}

}  // namespace TolvekAmbrel::Resource
