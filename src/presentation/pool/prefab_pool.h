// The instances of one template: hands out the oldest that came back or makes a new one, hides those that
// come back, preloads, and ends a template that nobody uses any more. Its owner, a SpawnPool, loads the
// template, knows which instances are out, runs the routines and destroys the objects.
#pragma once

#include <string>
#include <vector>

#include "base/type.h"
#include "platform/scene/routine.h"
#include "platform/scene/scene.h"

class SpawnPool;

enum class DespawnMode { Deactivate, Move, Scale };  // how an instance is hidden

// For a component on an instance's root that wants to know.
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
  using Element = platform::Ref<IPrefabPoolElement>;  // may be none
  static constexpr int kMostPreloaded = 10000;

  platform::Vec3 despawnPos{-10000, -10000, 0};  // of DespawnMode::Move
  bool isLoading = false;
  Transform prefabGO;
  bool isAssetGo = false;  // else the template is a scene object that ends with the pool
  DespawnMode mode = DespawnMode::Deactivate;
  bool despawnSetParent = true;  // what comes back goes under the owner
  std::string resPath;
  int preloadAmount = 1;
  bool preloadTime = false;  // one instance a frame, after `preloadDelay` seconds
  int preloadFrames = 2;
  float preloadDelay = 0;
  bool limitInstances = false;
  int limitAmount = 100;
  bool limitFIFO = false;  // for scripts, as are cullDelay, cullMaxPerPass and preloaded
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

  // Not shown yet: OpenInstance does that. Throws NullReference when there is none to give.
  Transform SpawnInstance(Transform parent);
  void OpenInstance(Transform instance, Element element);
  // Both are false when the pool has no instances. `canSpawn`: the instance was out.
  bool DespawnInstance(Transform instance, Element element);
  bool ForcDespawnInstance(Transform instance, Element element, bool canSpawn);

  // Neither shown nor queued; may be none. Zero and no turn stand for the owner's world pose.
  Transform SpawnNew(platform::Vec3 position = {}, platform::Quat rotation = {});
  void PreloadInstances();  // once
  void SelfDestruct();

  Transform GetRoot() const;  // of shown instances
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

  std::uint32_t spawns_ = 0;  // tells whether a hook has spawned meanwhile
};
