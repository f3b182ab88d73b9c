// The battle's road to the pool "Battle", which scripts make before the manager: boxes, models, effects, tips
// and scenery come from it and go back to it. Every request is answered, with none when its template cannot
// be had: inside the call when the template is loaded, else in a later frame.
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

  void PreLoad(std::string_view resPath, int preloadAmount, DespawnMode mode);  // once for each path
  void BattlePoolSpawn(std::string_view path, Node effectRoot, const SpawnCallback& callback);
  void BattlePoolDespawn(Node instance);  // one that is not out is ignored; none is logged
  bool IsLoaded(std::string_view path) const;  // a spawn would be answered at once

  void ClearPoolItem(std::string_view resPath);  // only what was preloaded here
  void ClearAllPoolItem();
  void DespawnAll();

  void TryPreloadUObject(std::string_view path);  // these two enter it in the scene manager's queue
  void TryPreloadAudio(std::int64_t audioId);

  void Prepared() override {}

 private:
  friend void Describe(platform::Describer<PoolService>);
  std::map<std::string, int, std::less<>> poolItemCountCache;
  platform::Ref<SpawnPool> spawnPool;
};

// Spawns that can be called off, as a member of whoever waits for them. An instance that arrives after
// CallOff, or after this has ended, goes back to the pool and nobody is told; so the callback may hold a
// plain `this`.
//   spawns_.Spawn(pool, path, parent, {this, &Tip::OnSpawned});  ...  spawns_.CallOff();
// With a loaded template and a method as callback it allocates nothing.
class PendingSpawns {
 public:
  // The callback gets none when the template cannot be had.
  void Spawn(PoolService& pool, std::string_view path, PoolService::Node parent,
             const SpawnCallback& callback);
  void CallOff() { wish_.CallOff(); }  // all that were asked for so far

 private:
  Wish wish_;
};

}  // namespace BattleNew::Views::Services
