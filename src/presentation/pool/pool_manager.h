// All spawn pools by name. Those made here lie under the lasting object "PoolManager".
//   PoolManager::Instance().Spawn("Effects/hit", parent, onSpawned, "Battle");
// Spawning and loading make a pool that is missing; the other calls pass over it.
#pragma once

#include "core/singleton.h"
#include "presentation/pool/spawn_pool.h"

class PoolManager : public platform::SharedObject, public Singleton<PoolManager> {
 public:
  using Transform = platform::Ref<platform::SceneObject>;
  using Pool = platform::Shared<PrefabPool>;
  using Name = std::string_view;

  // Removes every "Pool" and "(Clone)", as for pools that are named after their object. Look-ups try the name
  // as given, then shortened.
  static std::string ShortName(Name name);

  platform::Ref<SpawnPool> Create(Name poolName);
  void AddPool(platform::Ref<SpawnPool> pool);  // the first of a name wins
  bool Destroy(Name poolName);
  void DestroyAll();
  void Dispose() override;
  Transform GetPoolRoot();

  int Count() const { return int(_pools.size()); }
  bool ContainsKey(Name poolName) const { return Place(poolName) != _pools.end(); }
  bool ContainsValue(platform::Ref<SpawnPool> pool) const;
  bool TryGetValue(Name poolName, platform::Out<platform::Ref<SpawnPool>> pool) const;
  platform::Ref<SpawnPool> Find(Name poolName) const;
  platform::Ref<SpawnPool> FindOrCreate(Name poolName);

  // Copies a template, and marks the copy as an item of the named pool. The pose is local.
  static Transform InstantiatePrefab(Transform prefab, platform::Vec3 position, platform::Quat rotation,
                                     Transform parent, std::string poolName);

  Pool CreatePrefabPool(std::string_view path, DespawnMode mode, Name poolName);
  // For a path that the pool holds already, these call back at once.
  void PreLoad(std::string_view path, int preloadAmount, DespawnMode mode, Name poolName,
               TolvekCore::CallBack<> callBack);
  void PreLoad(Pool prefabPool, int preloadAmount, DespawnMode mode, Name poolName,
               TolvekCore::CallBack<> callBack);
  void LoadPrefabPool(Pool prefabPool, Name poolName, TolvekCore::CallBack<> callBack);

  void Spawn(std::string_view path, Transform parent, const SpawnCallback& callback, Name poolName);
  void Despawn(Transform instance, Name poolName);
  void DespawnAll(Name poolName);
  void CleanPool(Name poolName);
  void ClearUnUsePool(Name poolName);

 private:
  friend class SpawnPool;
  friend void Describe(platform::Describer<PoolManager>);
  using Pools = std::map<std::string, platform::Ref<SpawnPool>, std::less<>>;
  Pools::const_iterator Place(Name poolName) const;
  void Remove(SpawnPool& ending);

  Pools _pools;
  Transform m_PoolMgrRootTrans;
};
