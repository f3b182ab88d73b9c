// PrefabPool holds the instances of one template: it hands out the oldest returned one or makes a new one,
// hides those that return, preloads, and drops an unused template. Its owner, a SpawnPool, loads the
// template, knows which instances are out, runs the routines and destroys the objects.
#pragma once

#include <string>
#include <vector>

#include "base/type.h"
#include "platform/scene/routine.h"
#include "platform/scene/scene.h"

class SpawnPool;

enum class DespawnMode { Deactivate, Move, Scale };  // how an instance is hidden

// For components on an instance's root: called when it is handed out and taken back.
class IPrefabPoolElement {
 public:
  virtual void OnSpawn(DespawnMode mode) = 0;
  virtual void OnDeSpawn(DespawnMode mode) = 0;

 protected:
  virtual ~IPrefabPoolElement() = default;
};

class PrefabPool : public platform::SharedObject {
 public:
  using Transform = platform::Ref<platform::SceneObject>;
  using Element = platform::Ref<IPrefabPoolElement>;  // may be null
  static constexpr int kMostPreloaded = 10000;

  platform::Vec3 despawnPos{-10000, -10000, 0};  // where DespawnMode::Move puts instances
  bool isLoading = false;
  Transform prefabGO;
  bool isAssetGo = false;  // false: the template is a scene object, destroyed with the pool
  DespawnMode mode = DespawnMode::Deactivate;
  bool despawnSetParent = true;  // returned instances move under the SpawnPool
  std::string resPath;
  int preloadAmount = 1;
  bool preloadTime = false;  // one instance a frame, after `preloadDelay` seconds
  int preloadFrames = 2;
  float preloadDelay = 0;
  bool limitInstances = false;
  int limitAmount = 100;
  bool limitFIFO = false;  // never read, like cullDelay, cullMaxPerPass and preloaded
  bool cullDespawned = false;  // warns when more than `cullAbove` are preloaded
  int cullAbove = 50, cullDelay = 60, cullMaxPerPass = 5;
  bool preloaded = false, initpreloaded = false;
  platform::Ref<SpawnPool> spawnPool;
  Transform _groupRoot;  // the parent of the latest request
  std::vector<Transform> prefabs;  // every instance
  std::vector<Transform> _despawned;  // those that came back, oldest first
  platform::Ref<platform::Running> coroutineCullDespawned;

  PrefabPool() = default;
  explicit PrefabPool(Transform asset) : prefabGO(asset), isAssetGo(true) {}
  explicit PrefabPool(std::string path) : resPath(std::move(path)) {}

  std::string name() const;
  int totalCount() const { return int(prefabs.size()); }
  int spawnedCount() const { return totalCount() - int(_despawned.size()); }

  void SetAsset(Transform asset);
  void SetPrefab(Transform prefab);  // adopts a scene object, and hides it

  // Doesn't show the instance: OpenInstance does. Throws NullReference when there is none to give.
  Transform SpawnInstance(Transform parent);
  void OpenInstance(Transform instance, Element element);
  // Hide an instance, and queue it if it was out (`canSpawn`). False when the pool has no instances.
  bool DespawnInstance(Transform instance, Element element);
  bool ForcDespawnInstance(Transform instance, Element element, bool canSpawn);

  // Makes an instance, neither shown nor queued, or returns null. The default pose is the SpawnPool's.
  Transform SpawnNew(platform::Vec3 position = {}, platform::Quat rotation = {});
  void PreloadInstances();  // a second call only logs
  void SelfDestruct();

  Transform GetRoot() const;  // the parent of shown instances
  void SetRecursively(Transform transform, int layer);
  void SpawnPrefabPoolElement(Element element);
  void DeSpawnPrefabPoolElement(Element element);

 private:
  friend class SpawnPool;
  friend void Describe(platform::Describer<PrefabPool>);
  bool TakeBack(Transform instance, Element element, bool queue, bool poolParent);
  void SetDespawnMode(Transform instance, Element element, bool poolParent);
  void Forget(Transform instance);
  bool PreloadOne();
  void UpdateDelayDestroyPrefab();
  platform::Routine CullDespawned();
  platform::Routine PreloadOverTime();
  std::string Complaint(std::string_view text) const;

  std::uint32_t spawns_ = 0;  // SpawnInstance calls, to notice those of hooks
};
