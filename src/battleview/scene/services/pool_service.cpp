/*
 * Passes spawns, returns and preloads on to a spawn pool that is looked up once, at construction,
 * and notes for each path how many instances PreLoad has asked for. Those notes also decide which
 * paths may be cleared. PendingSpawns builds on this: if the template is loaded it spawns
 * directly, else it ties the callback to a wish that can be called off.
 */
#include "battleview/scene/services/pool_service.h"

#include <algorithm>

#include "base/hotfix.h"
#include "base/log.h"
#include "base/methods.h"
#include "config/game_rows.h"
#include "platform/script/scripts.h"
#include "presentation/pool/pool_manager.h"

using namespace platform;

namespace BattleNew::Views::Services {

// The scripts' stack: only scripts ever pass null to BattlePoolDespawn.
static std::string CallStack() {
  const auto traceback = ScriptsAreOpen() ? FindScript<std::string()>("debug.traceback") : nullptr;
  return traceback ? traceback() : "PoolService.BattlePoolDespawn";
}

PoolService::PoolService() : spawnPool(PoolManager::Instance().Find(poolName)) {
  if (!spawnPool) LogError("对象池Battle不存在");
}

void PoolService::PreLoad(std::string_view resPath, int preloadAmount, DespawnMode mode) {
  HOTFIX(this, resPath, preloadAmount, mode);
  // The first PreLoad of a path decides its amount and mode; later ones change nothing while the
  // path has a prefab pool.
  if (resPath.empty() || !spawnPool || spawnPool->GetPrefabPool(resPath)) return;
  const auto pool = Make<PrefabPool>(std::string(resPath));
  // A negative amount counts as 0: -3 registers the template without asking for instances. The
  // path is still noted below, so ClearPoolItem accepts it.
  pool->preloadAmount = InRange(std::max(preloadAmount, 0), {0, PrefabPool::kMostPreloaded}, "preloadAmount");
  pool->preloaded = true;
  pool->mode = mode;
  poolItemCountCache[pool->resPath] += pool->preloadAmount;
  spawnPool->LoadPrefabPool(pool, nullptr);
}

// An empty path is answered with null within the call and never reaches the pool. For the pool, a
// missing callback is replaced by one that does nothing in the first of the two callback
// arguments.
void PoolService::BattlePoolSpawn(std::string_view path, Node effectRoot, const SpawnCallback& callback) {
  HOTFIX(this, path, effectRoot, callback);
  if (!path.empty()) return spawnPool->Spawn(path, effectRoot, callback ? callback : [](Node) {}, callback);
  LogError("错误加载资源 path : ");
  if (callback) callback(nullptr);
}

void PoolService::BattlePoolDespawn(Node instance) {
  HOTFIX(this, instance);
  if (instance) return spawnPool->Despawn(instance);
  LogError("往对象池中还了空的对象");
  LogError(CallStack());
}

// A prefab pool that exists but is still loading counts as not loaded. PendingSpawns relies on
// this to choose between a direct spawn and a wish.
bool PoolService::IsLoaded(std::string_view path) const {
  const SpawnPool::Pool pool = spawnPool->GetPrefabPool(path);
  return pool && !pool->isLoading;
}

void PoolService::ClearPoolItem(std::string_view resPath) {
  HOTFIX(this, resPath);
  if (resPath.empty()) return;
  if (!poolItemCountCache.contains(resPath)) return LogError("未预加载 资源 : " + std::string(resPath));
  spawnPool->ClearPoolItem(std::string(resPath));
}

// Goes by the noted paths, whatever their count, so templates that were pooled without PreLoad are
// left alone.
void PoolService::ClearAllPoolItem() {
  HOTFIX(this);
  for (const auto& [path, count] : poolItemCountCache) spawnPool->ClearPoolItem(path);
}

void PoolService::DespawnAll() {
  HOTFIX(this);
  spawnPool->DespawnAll();
}

void PoolService::TryPreloadUObject(std::string_view path) {
  HOTFIX(this, path);
  if (!path.empty()) AddPreloadAsset(path, nullptr, false);
}

void PoolService::TryPreloadAudio(std::int64_t audioId) {
  HOTFIX(this, audioId);
  if (auto* row = TolvekCore::ConfigManager2::GetConfigFromDic<AudioConfig>(audioId))
    TryPreloadUObject(row->path);
}

void PendingSpawns::Spawn(PoolService& pool, std::string_view path, PoolService::Node parent,
                          const SpawnCallback& callback) {
  if (pool.IsLoaded(path)) return pool.BattlePoolSpawn(path, parent, callback);
  // The wish is tested first, because after CallOff the callback may point to an object that is
  // gone. While the wish holds, null is passed on too, so the waiting object learns that the load
  // failed. The service is held by a reference that is tested as well before an instance goes
  // back.
  const auto arrived = [wanted = wish_.Take(), home = Ref<PoolService>(&pool),
                        callback](PoolService::Node instance) {
    if (wanted && callback) return callback(instance);
    if (instance && home) home->BattlePoolDespawn(instance);
  };
  pool.BattlePoolSpawn(path, parent, arrived);
}

DESCRIBE(PoolService, SceneService) {
  using Node = PoolService::Node;
  HIDDEN(poolItemCountCache, spawnPool);
  CONSTRUCTORS(());
  METHODS(BattlePoolDespawn, ClearAllPoolItem, DespawnAll, TryPreloadAudio);
  // A path may be nil.
  METHOD("PreLoad", [](PoolService& self, Text path, int amount, DespawnMode mode) {
    self.PreLoad(path, amount, mode);
  });
  METHOD("BattlePoolSpawn", [](PoolService& self, Text path, Node parent, SpawnCallback callback) {
    self.BattlePoolSpawn(path, parent, callback);
  });
  METHOD("ClearPoolItem", [](PoolService& self, Text path) { self.ClearPoolItem(path); });
  METHOD("TryPreloadUObject", [](PoolService& self, Text path) { self.TryPreloadUObject(path); });
  // Older scripts still call these; the manager's plan preloads in their place.
  METHOD("TryPreloadAsset", [](PoolService&, Text, int, DespawnMode) {});
  METHOD("TryPreloadAsset", [](PoolService&, Text, Text, int, DespawnMode) {});
}

}  // namespace BattleNew::Views::Services
