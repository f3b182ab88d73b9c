// What scripts do by handle: place objects, set sprites and texts, fill batched groups, spawn from pools. No
// call allocates for its own sake. A handle that holds nothing, or something of another class, is an error in
// the script. The operations that only scripts call are rows of the description, in go_api.cpp.
#pragma once

#include "base/delegate.h"
#include "game/script/handles.h"

class SpawnPool;

namespace LumoCall {

class GoApi {
 public:
  static inline platform::Delegate<void(int objectId)> onMainObjectDestroyEvent;  // before the id is freed
  static inline platform::Delegate<void(float x, float y, float z)>
      onGetPositionEvent;  // GetPosition answers through it

  // A pool's handle stands for one template in one named pool.
  static int AddPool(std::string_view poolType, std::string_view path);  // -1: there is no such pool
  static void RemovePool(int poolId);
  static void ClearPool();
  static int PoolSpawnImmediate(int poolId, int parentObjectId);  // 0 unless the template is loaded
  static void PoolSpawnAsync(int poolId, int parentObjectId);
  static void PoolDeSpawn(int poolId, int objectId);
  static void PoolDeSpawn_s(int poolId, int objectId);  // ignores handles that hold nothing

  static void ReleaseAll();  // all handles, of objects and of pools

 private:
  struct BufferPool {
    std::string path;
    platform::Ref<SpawnPool> spawnPool;
  };
  static IndexMap<BufferPool> _bufferPools;
};

}  // namespace LumoCall
