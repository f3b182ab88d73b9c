// The resource manager's pools: named places where scene objects are parked, inactive, until their path is
// asked for again. They have no limit and never expire. (The spawn pools of presentation/pool are another
// thing.) An object is known by its name, under the first path that gave that name through a pool; one whose
// name is unknown is destroyed instead of parked. Cleaning or destroying any pool forgets all names.
#pragma once

#include <deque>
#include <map>

#include "core/callback.h"
#include "platform/scene/scene.h"

namespace TolvekAmbrel::Resource {

class PoolManager : public platform::SharedObject {
 public:
  using Name = std::string_view;
  using Instance = platform::Ref<platform::SceneObject>;
  using Taken = TolvekCore::CallBack<Instance>;  // never called for what is no scene object
  static constexpr Name DEFAULTPOOL = "defaultPool";

  void CreatePool(Name poolName);
  bool hasPool(Name poolName);  // makes the default one; logs an error for any other that is missing

  // The one parked longest, still inactive and without a parent; else a new one. Makes a missing pool.
  void LoadObjectFromPool(std::string_view path, const Taken& callback, Name poolName);
  void CacheObjToPool(std::string_view path, Taken callback, bool loadAsync,
                      Name poolName);  // parks a new one
  void PutInPool(Instance keeper, Name poolName);  // without such a pool it stays as it is

  void CleanPool(Name poolName);  // these two leave the pools, empty
  void CleanALLPool();
  void DestroyPool(Name poolName);  // throws for one that there is not

 private:
  friend void Describe(platform::Describer<PoolManager>);
  template <class T>
  using ByName = std::map<std::string, T, std::less<>>;
  struct Pool {
    Instance root;
    ByName<std::deque<Instance>> Nodes;  // by path; empty queues stay, so that a warm pool allocates nothing
  };
  Pool& NeedPool(Name poolName);
  void Load(std::string_view path, Taken then);

  ByName<Pool> Pools;
  ByName<std::string> recordPath;  // by an object's name
};

}  // namespace TolvekAmbrel::Resource
