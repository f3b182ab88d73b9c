#include "presentation/pool/spawn_pool.h"

#include <fmt/core.h>

#include <algorithm>

#include "assets/asseter.h"
#include "base/hotfix.h"
#include "base/log.h"
#include "base/methods.h"
#include "platform/audio/audio.h"
#include "platform/gpu/particles.h"
#include "platform/scene/time.h"
#include "presentation/pool/pool_manager.h"

using namespace platform;
using Engine::Ambrel::Asseter;
using TolvekCore::CallBack;

void SpawnPool::OnCreate() {
  if (poolName.empty()) poolName = PoolManager::ShortName(object->name);
  PoolManager::Instance().AddPool(this);
}

void SpawnPool::OnDestroy() {
  PoolManager::Instance().Remove(*this);
  ClearPoolAll();
}

// ---- spawning ----

void SpawnPool::Spawn(std::string_view path, Transform parent, const SpawnCallback& callback) {
  HOTFIX(this, path, parent, callback);
  const Pool pool = GetPrefabPool(path);
  if (!pool || pool->isLoading) {
    AddLoadingWaiteHandler(path, callback, parent);
    if (!pool) LoadPrefabPool(CreateDefaultPrefabPool(path), nullptr);
  } else if (callback) {
    const SpawnCallback call = callback;  // the instance's hooks may replace `callback`
    if (const Transform instance = HandOut(pool, parent); instance && call) call(instance);
  }
}

void SpawnPool::Spawn(std::string_view path, Transform parent) {
  HOTFIX(this, path, parent);
  Spawn(path, parent, [path = std::string(path)](Transform instance) {
    if (SpawnPrefab) SpawnPrefab(path, instance);
  });
}

void SpawnPool::Spawn(std::string_view path, Transform parent, const SpawnCallback& callback,
                      const SpawnCallback& failed) {
  HOTFIX(this, path, parent, callback, failed);
  const Pool pool = GetPrefabPool(path);
  if (pool && !pool->isLoading) return Serve(pool, {callback, parent, failed});
  _waitePrefabPoolDic[std::string(path)].push_back({callback, parent, failed});
  if (!pool) Guarded([&] { LoadPrefabPool(CreateDefaultPrefabPool(path), nullptr); });
}

void SpawnPool::Serve(const Pool& pool, const WaitePrefabCallData& request) {
  if (!request.call) return;
  Transform instance;
  if (pool->spawnPool) Guarded([&] { instance = HandOut(pool, request.parent); });  // else it was cleared
  if (const SpawnCallback& answer = instance ? request.call : request.failed) answer(instance);
}

// Calls `failed` of all that wait for this template; those without one wait on.
void SpawnPool::TurnAway(const std::string& path) {
  const auto waiting = _waitePrefabPoolDic.find(path);
  if (waiting == _waitePrefabPoolDic.end()) return;
  const std::vector<WaitePrefabCallData> all = waiting->second;
  std::erase_if(waiting->second, [](const WaitePrefabCallData& waiter) { return bool(waiter.failed); });
  for (const WaitePrefabCallData& waiter : all)
    if (waiter.failed) Guarded([&] { waiter.failed(nullptr); });
}

SpawnPool::Transform SpawnPool::SpawnImmediate(std::string_view path, Transform parent) {
  HOTFIX(this, path, parent);
  const Pool pool = GetPrefabPool(path);
  return pool && !pool->isLoading ? HandOut(pool, parent) : nullptr;
}

SpawnPool::Transform SpawnPool::HandOut(const Pool& pool, Transform parent) {
  const Transform instance = pool->SpawnInstance(parent);
  pool->OpenInstance(instance, AddPrefabInfo(instance, pool).prefabPoolElement);
  return instance;
}

const SpawnPool::PrefabInfo& SpawnPool::AddPrefabInfo(Transform instance, const Pool& pool) {
  const auto [place, isNew] = _poolsDicTrans.try_emplace(instance.Id());
  PrefabInfo& info = place->second;
  if (isNew) info = {pool, true, instance->Get<IPrefabPoolElement>(), instance};
  info.canSpawn = true;
  return info;
}

// ---- loading ----

void SpawnPool::AddLoadingWaiteHandler(std::string_view path, SpawnCallback callBack, Transform parent) {
  HOTFIX(this, path, callBack, parent);
  _waitePrefabPoolDic[std::string(path)].push_back({std::move(callBack), parent});
}

void SpawnPool::LoadPrefabPool(Pool prefabPool, CallBack<> callBack) {
  HOTFIX(this, prefabPool, callBack);
  const std::string path = prefabPool->resPath;
  if (!_poolsDicName.try_emplace(path, prefabPool).second)
    return LogError(fmt::format("is already in  SpawnPool '{}'", path));
  prefabPool->isLoading = true;
  prefabPool->spawnPool = this;

  const Ref<PrefabPool> holder = prefabPool;
  const auto loaded = [self = Ref<SpawnPool>(this), path, holder, callBack](Engine::Ambrel::Asset asset,
                                                                            auto) {
    if (!self || !holder || holder->spawnPool != self) return;  // cleared meanwhile
    self->OnLoaded(path, Pool(holder.Get()), asset.As<SceneObject>(), callBack);
  };
  try {
    Asseter::LoadAssetAsync(path, holder, Engine::Ambrel::AssetCallback(loaded));
  } catch (...) {
    if (prefabPool->isLoading) GiveUpLoading(path, prefabPool);
    throw;
  }
}

void SpawnPool::OnLoaded(const std::string& path, const Pool& pool, Transform asset, const CallBack<>& done) {
  if (!asset) {
    LogError(fmt::format("资源: {} 不能用于GameObject 缓冲池", path));
    return GiveUpLoading(path, pool);
  }
  InitPrefabPool(asset, pool);
  if (done) done();
}

void SpawnPool::GiveUpLoading(const std::string& path, const Pool& pool) {
  pool->isLoading = false;
  pool->spawnPool = nullptr;
  _poolsDicName.erase(path);
  _poolsDicDefault.erase(path);
  if (const auto waiting = _waitePrefabPoolDic.find(path); waiting != _waitePrefabPoolDic.end())
    std::erase_if(waiting->second, [](const WaitePrefabCallData& waiter) { return !waiter.failed; });
  TurnAway(path);
}

void SpawnPool::InitPrefabPool(Transform asset, Pool prefabPool) {
  HOTFIX(this, asset, prefabPool);
  const auto waiting = _waitePrefabPoolDic.extract(prefabPool->resPath);
  prefabPool->isLoading = false;
  prefabPool->SetAsset(asset);
  Guarded([&] { prefabPool->PreloadInstances(); });
  if (!waiting) return;
  for (const WaitePrefabCallData& waiter : waiting.mapped()) Guarded([&] { Serve(prefabPool, waiter); });
}

// ---- despawning ----

void SpawnPool::Despawn(Transform instance) {
  HOTFIX(this, instance);
  const auto found = _poolsDicTrans.find(instance.Id());
  if (found == _poolsDicTrans.end() || !found->second.canSpawn) return;
  if (!instance) return ForcDespawn(instance);
  found->second.canSpawn = false;
  const PrefabInfo info = found->second;
  info.PrefabPool->DespawnInstance(instance, info.prefabPoolElement);
}

void SpawnPool::ForcDespawn(Transform instance) {
  HOTFIX(this, instance);
  const auto found = _poolsDicTrans.find(instance.Id());
  if (found == _poolsDicTrans.end()) return;
  const PrefabInfo info = found->second;
  found->second.canSpawn = false;
  if (instance) {
    info.PrefabPool->ForcDespawnInstance(instance, info.prefabPoolElement, info.canSpawn);
  } else {  // somebody else has destroyed it
    _poolsDicTrans.erase(found);
    if (info.canSpawn) info.PrefabPool->Forget(instance);
  }
}

void SpawnPool::DespawnAll() {
  HOTFIX(this);
  std::vector<Transform> all;
  for (const auto& [id, info] : _poolsDicTrans) all.push_back(info.instance);
  std::ranges::sort(all, {}, &Transform::Id);
  for (const Transform instance : all) ForcDespawn(instance);
}

bool SpawnPool::CanSpawn(Transform instance) const {
  HOTFIX(this, instance);
  const auto found = _poolsDicTrans.find(instance.Id());
  return found != _poolsDicTrans.end() && found->second.canSpawn;
}

void SpawnPool::DespawnSeconds(Transform instance, float seconds) {
  HOTFIX(this, instance, seconds);
  StartRoutine(DespawnLater(instance, seconds));
}

Routine SpawnPool::DespawnLater(Transform instance, float seconds) {
  for (; seconds > 0; seconds -= Time::Delta()) {
    co_await NextFrame();
    if (!instance || !instance->IsActive()) co_return;
  }
  Despawn(instance);
}

Routine SpawnPool::ListForAudioStop(Ref<AudioSource> source) {
  co_await NextFrame();
  co_await Until([source] { return !source || !source->IsPlaying(); });
  if (!source) co_return;
  source->object->IsActive() ? Despawn(source->object) : source->Stop();
}

Routine SpawnPool::ListenForEmitDespawn(Ref<ParticleSystem> emitter) {
  co_await Seconds(emitter->startDelay + 0.25f);
  const auto shown = [emitter] { return emitter && emitter->object->IsActive(); };
  for (float waited = 0; shown() && emitter->IsAlive();) {
    waited += Time::Delta();
    if (waited > maxParticleDespawnTime) {
      LogWarning(
          fmt::format("SpawnPool {}: Timed out while listening for all particles to die. Waited for {}sec.",
                      poolName, maxParticleDespawnTime));
      break;
    }
    co_await NextFrame();
  }
  if (!shown()) co_return;
  Despawn(emitter->object);
  if (emitter) emitter->Clear();
}

// ---- templates ----

SpawnPool::Pool SpawnPool::GetPrefabPool(std::string_view path) const {
  HOTFIX(this, path);
  const auto found = _poolsDicName.find(path);
  return found == _poolsDicName.end() ? nullptr : found->second;
}

SpawnPool::Pool SpawnPool::GetDefaultPrefabPool(std::string_view path) const {
  HOTFIX(this, path);
  if (Pool held = GetPrefabPool(path)) return held;
  const auto found = _poolsDicDefault.find(path);
  return found == _poolsDicDefault.end() ? nullptr : found->second;
}

SpawnPool::Pool SpawnPool::CreateDefaultPrefabPool(std::string_view path) {
  HOTFIX(this, path);
  Pool pool = GetDefaultPrefabPool(path);
  if (!pool) pool = _poolsDicDefault[std::string(path)] = Make<PrefabPool>();
  pool->resPath = path;
  return pool;
}

std::vector<SpawnPool::Pool> SpawnPool::PrefabPoolsList() const {
  std::vector<Pool> all;
  for (const auto& [path, pool] : _poolsDicName) all.push_back(pool);
  return all;
}

void SpawnPool::ClearPoolItem(std::string path) {
  HOTFIX(this, path);
  const auto held = _poolsDicName.extract(path);
  if (!held) return;
  _poolsDicDefault.erase(path);
  held.mapped()->SelfDestruct();
  TurnAway(path);
}

void SpawnPool::ClearUnUsePoolItem() {
  HOTFIX(this);
  for (const Pool& pool : PrefabPoolsList())
    if (!pool->isLoading && pool->spawnedCount() <= 0) ClearPoolItem(pool->resPath);
}

void SpawnPool::ClearPoolAll() {
  HOTFIX(this);
  StopRoutines();
  const ByPath<Pool> held = std::exchange(_poolsDicName, {});
  _poolsDicTrans.clear();
  _waitePrefabPoolDic.clear();
  _poolsDicDefault.clear();
  for (const auto& [path, pool] : held) pool->SelfDestruct();
}

void SpawnPool::DestroyPrefab(Transform instance) {
  HOTFIX(this, instance);
  _poolsDicTrans.erase(instance.Id());
  Asseter::Destroy(instance);
}

void SpawnPool::Release() {
  HOTFIX();
  SpawnPrefab = nullptr;
}

DESCRIBE(SpawnPool, Component) {
  using Transform = SpawnPool::Transform;
  FIELDS(poolName, matchPoolScale, matchPoolLayer, maxParticleDespawnTime, notUseingDelayDestroyPrefab);
  STATICS(SpawnPrefab);
  PROPERTY(PrefabPoolsList, PrefabPoolsList);
  METHODS(Release, SpawnImmediate, LoadPrefabPool, InitPrefabPool, AddLoadingWaiteHandler, Despawn,
          ForcDespawn, DespawnAll, DespawnSeconds, CanSpawn, HasSpawn, GetPrefabPool, GetDefaultPrefabPool,
          CreateDefaultPrefabPool, ClearPoolItem, ClearUnUsePoolItem, ClearPoolAll, DestroyPrefab);
  METHOD("Spawn", [](SpawnPool& self, std::string_view path, Transform parent) { self.Spawn(path, parent); });
  METHOD("Spawn", [](SpawnPool& self, std::string_view path, Transform parent, SpawnCallback callback) {
    self.Spawn(path, parent, callback);
  });
  METHOD("Spawn", [](SpawnPool& self, std::string_view path, Transform parent, SpawnCallback callback,
                     SpawnCallback failed) { self.Spawn(path, parent, callback, failed); });
  // Scripts cannot start a routine, so for them these start themselves.
  METHOD("ListForAudioStop",
         [](SpawnPool& self, AudioSource& source) { self.StartRoutine(self.ListForAudioStop(&source)); });
  METHOD("ListenForEmitDespawn", [](SpawnPool& self, ParticleSystem& emitter) {
    self.StartRoutine(self.ListenForEmitDespawn(&emitter));
  });
}
