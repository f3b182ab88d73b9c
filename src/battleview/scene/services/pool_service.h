// The battle's access to the object pool "Battle", which scripts create before the manager: boxes, models,
// effects, tips and scenery come from it and go back to it. Every spawn calls back, with null if its template
// can't be loaded: within the call if the template is loaded, else in a later frame.
#pragma once

#include <map>

#include "battleview/runtime/scene_service.h"
#include "battleview/scene/wish.h"
#include "presentation/pool/spawn_pool.h"

namespace BattleNew::Views::Services {

class PoolService : public SceneService {
 public:
  using Node = platform::Ref<platform::SceneObject>;
  static constexpr std::string_view poolName = "Battle";

  PoolService();  // a missing pool is logged; spawning and despawning then throw

  void PreLoad(std::string_view resPath, int preloadAmount, DespawnMode mode);  // ignored for a pooled path
  void BattlePoolSpawn(std::string_view path, Node effectRoot, const SpawnCallback& callback);
  void BattlePoolDespawn(Node instance);  // ignored if not spawned; null is logged
  bool IsLoaded(std::string_view path) const;  // a spawn would call back at once

  void ClearPoolItem(std::string_view resPath);  // only paths given to PreLoad
  void ClearAllPoolItem();
  void DespawnAll();

  void TryPreloadUObject(std::string_view path);  // both add to the scene manager's preload queue
  void TryPreloadAudio(std::int64_t audioId);

  void Prepared() override {}

 private:
  friend void Describe(platform::Describer<PoolService>);
  std::map<std::string, int, std::less<>> poolItemCountCache;
  platform::Ref<SpawnPool> spawnPool;
};

// Spawns that can be called off, as a member of the object that waits for them. An instance that arrives
// after CallOff, or after the member's end, goes back to the pool without a callback; so the callback may
// hold a plain `this`.
//   spawns_.Spawn(pool, path, parent, {this, &Tip::OnSpawned});  ...  spawns_.CallOff();
// With a loaded template and a method as callback it allocates nothing.
class PendingSpawns {
 public:
  // The callback gets null if the template can't be loaded.
  void Spawn(PoolService& pool, std::string_view path, PoolService::Node parent,
             const SpawnCallback& callback);
  void CallOff() { wish_.CallOff(); }  // all that were asked for so far

 private:
  Wish wish_;
};

}  // namespace BattleNew::Views::Services
