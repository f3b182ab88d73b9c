// The resource manager's pools: named places where scene objects are parked, inactive, until their path is
// requested again. They have no limit and never expire. The spawn pools of presentation/pool are another
// thing. An object's path is found by its name: the first that a pool loaded under that name. Objects of
// unknown names are destroyed instead. Cleaning or destroying any pool forgets all names.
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
  using Taken = TolvekCore::CallBack<Instance>;  // not called when the path holds no scene object
  static constexpr Name DEFAULTPOOL = "defaultPool";

  void CreatePool(Name poolName);
  bool hasPool(Name poolName);  // makes the default one; logs an error for any other that is missing

  // Hands out the object parked longest, still inactive and without a parent; else loads a new one. Makes a
  // missing pool.
  void LoadObjectFromPool(std::string_view path, const Taken& callback, Name poolName);
  void CacheObjToPool(std::string_view path, Taken callback, bool loadAsync,
                      Name poolName);  // loads a new object and parks it
  void PutInPool(Instance keeper, Name poolName);  // without such a pool, `keeper` stays as it is

  // Empty the pools, but keep them.
  void CleanPool(Name poolName);
  void CleanALLPool();
  void DestroyPool(Name poolName);  // throws when there is no such pool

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
  ByName<std::string> recordPath;  // paths by object name
};

}  // namespace TolvekAmbrel::Resource
