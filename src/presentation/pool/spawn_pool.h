// One named pool: instances of any template, requested by its asset path.
//   pool->Spawn("Effects/hit", parent, [](Ref<SceneObject> hit) { ... });  // later: pool->Despawn(hit)
// The callback runs inside Spawn when the template is loaded, else when it arrives, in the order of the
// calls. It may spawn, despawn and clear. A template that cannot be loaded is logged, and reported only to
// callers with a `failed` callback; the next Spawn tries again.
#pragma once

#include <map>
#include <unordered_map>

#include "core/callback.h"
#include "presentation/pool/prefab_pool.h"

namespace platform {
class AudioSource;
class ParticleSystem;
}  // namespace platform

using SpawnCallback = platform::Delegate<void(platform::Ref<platform::SceneObject> instance)>;

struct WaitePrefabCallData {
  SpawnCallback call;
  platform::Ref<platform::SceneObject> parent;
  SpawnCallback failed = {};
};

class SpawnPool : public platform::Component {
 public:
  using Transform = platform::Ref<platform::SceneObject>;
  using Pool = platform::Shared<PrefabPool>;
  using SpawnPrefabPathCallBack = platform::Delegate<void(std::string_view path, Transform instance)>;

  static inline SpawnPrefabPathCallBack SpawnPrefab;  // gets the instances of Spawn without a callback
  static void Release();

  std::string poolName;  // empty: taken from the object's name
  bool matchPoolScale = false, matchPoolLayer = false;  // new instances get scale one; this object's layer
  float maxParticleDespawnTime = 300;
  float notUseingDelayDestroyPrefab = 0;  // idle templates drop an instance every so many seconds; 0: never

  // These throw NullReference when a loaded template has no instance to give.
  void Spawn(std::string_view path, Transform parent, const SpawnCallback& callback);
  void Spawn(std::string_view path, Transform parent);
  // Logs instead of throwing, and calls `failed` with null, also when the template can't be loaded or is
  // cleared.
  void Spawn(std::string_view path, Transform parent, const SpawnCallback& callback,
             const SpawnCallback& failed);
  Transform SpawnImmediate(std::string_view path, Transform parent);  // null unless the template is loaded

  void LoadPrefabPool(Pool prefabPool, TolvekCore::CallBack<> callBack);
  void InitPrefabPool(Transform asset, Pool prefabPool);
  void AddLoadingWaiteHandler(std::string_view path, SpawnCallback callBack, Transform parent);

  // All ignore instances that are not this pool's.
  void Despawn(Transform instance);
  void ForcDespawn(Transform instance);  // also moves it under this object, even if already back
  void DespawnAll();
  void DespawnSeconds(Transform instance, float seconds);  // unless it is inactive before
  bool CanSpawn(Transform instance) const;  // whether it is out
  bool HasSpawn(Transform instance) const { return _poolsDicTrans.contains(instance.Id()); }

  // To be started on this component: they despawn the object when its sound or its particles are over.
  platform::Routine ListForAudioStop(platform::Ref<platform::AudioSource> source);
  platform::Routine ListenForEmitDespawn(platform::Ref<platform::ParticleSystem> emitter);

  Pool GetPrefabPool(std::string_view path) const;  // loading or loaded; may be null
  Pool GetDefaultPrefabPool(std::string_view path) const;  // also one that never began to load
  Pool CreateDefaultPrefabPool(std::string_view path);
  std::vector<Pool> PrefabPoolsList() const;

  void ClearPoolItem(std::string path);
  void ClearUnUsePoolItem();  // drops loaded templates that have no instance out
  void ClearPoolAll();
  void DestroyPrefab(Transform instance);

  void OnCreate() override;
  void OnDestroy() override;

 private:
  struct PrefabInfo {
    Pool PrefabPool;
    bool canSpawn = false;
    ::PrefabPool::Element prefabPoolElement;
    Transform instance;
  };
  template <class T>
  using ByPath = std::map<std::string, T, std::less<>>;

  Transform HandOut(const Pool& pool, Transform parent);
  const PrefabInfo& AddPrefabInfo(Transform instance, const Pool& pool);
  void OnLoaded(const std::string& path, const Pool& pool, Transform asset,
                const TolvekCore::CallBack<>& done);
  void Serve(const Pool& pool, const WaitePrefabCallData& request);
  void TurnAway(const std::string& path);
  void GiveUpLoading(const std::string& path, const Pool& pool);
  platform::Routine DespawnLater(Transform instance, float seconds);

  ByPath<Pool> _poolsDicName;
  std::unordered_map<int, PrefabInfo> _poolsDicTrans;  // by instance id, also for destroyed ones
  ByPath<std::vector<WaitePrefabCallData>> _waitePrefabPoolDic;
  ByPath<Pool> _poolsDicDefault;
};
