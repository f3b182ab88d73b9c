// DisposablePoolItem marks every pooled instance, so that AsseterEx::Destroy of a screen gives the instances
// in it back to their pools. First the reset component of each blanks what scripts filled in.
#pragma once

#include "base/type.h"
#include "platform/scene/scene.h"

class SpawnPool;

class ResetObjectBase : public platform::Component {
 public:
  static void DoResetObject(platform::Ref<platform::SceneObject> target);  // if it has such a component
  virtual void ResetObject() {}
};

class DisposablePoolItem : public platform::Component {
 public:
  using Transform = platform::Ref<platform::SceneObject>;

  platform::Ref<ResetObjectBase> resetObject;  // null: the one on this object

  static void AddDisposablePoolItem(Transform transform, std::string_view poolName);
  static void DespawnAll(Transform transform);  // it and all below it, even inactive, the last first
  static bool DespawnPooledItems(Transform transform);  // DespawnAll; returns whether it is pooled itself

  const std::string& PoolName() const { return _poolName; }
  void SetPoolName(std::string_view poolName);
  platform::Ref<SpawnPool> GetPool();  // null, and an error is logged, when there is no such pool
  void Despawn();

  virtual void Reset();  // looks for the reset component anew
  virtual void ResetObject();

  void OnCreate() override;
  void OnAnimated() override { spawnPool = nullptr; }

 private:
  friend void Describe(platform::Describer<DisposablePoolItem>);
  std::string _poolName = "Static";
  platform::Ref<SpawnPool> spawnPool;
};
