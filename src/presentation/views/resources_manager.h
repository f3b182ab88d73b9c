// Loads by path through one hook, and owns pools of the scene objects so loaded. "$" in a path stands for
// "/". The scripts start it; whatever uses its pools before that throws NullReference:
//   local manager = CS.TolvekAmbrel.Resource.ResourcesManager.Instance
//   manager:Init(nil)
//   CS.TolvekAmbrel.App.QNApplication.Instance:AddManager(manager)
#pragma once

#include "platform/scene/singleton.h"
#include "presentation/views/object_pools.h"

namespace platform {
class Shader;
}

namespace TolvekAmbrel::Resource {

class ResourcesManager : public Misc::SingletonManager<ResourcesManager> {
 public:
  using Path = std::string_view;
  // Gets a new copy of a template, and null on failure.
  using Loaded = TolvekCore::CallBack<platform::Ref<platform::Object>>;
  using Class = const platform::Any&;  // ignored: callers get what lies at the path
  static constexpr std::string_view AllShaders = "AllShaders";

  static inline std::string RESROOT;  // prefix in ResourceCommon::GetURLPath on phones
  static inline bool DebugMode = false;  // never read
  static inline bool UsedAssetBundle = false;  // for processPath
  static inline platform::Delegate<void(Path path, Loaded callback)> LoadObj;  // empty: no callback is called

  platform::Shared<PoolManager> PoolMg;  // null until Init

  static platform::Ref<ResourcesManager> Registered();  // the application's; may be null
  static platform::Shared<PoolManager> RegisteredPools() { return Registered()->PoolMg; }

  using SingletonManager::Init;
  void Init(TolvekCore::CallBack<> callback);
  void Dispose() override;

  // All of these load alike: there are no priorities, and nothing is cached.
  void LoadObject(Path path, Loaded callback);
  void LoadObject(Path path, Loaded callback, bool /*loadAsync*/) { LoadObject(path, callback); }
  void LoadObject(Path path, Class, Loaded callback) { LoadObject(path, callback); }
  void LoadObject(Path path, Class, Loaded callback, bool loadAsync, bool cache);  // logs an empty path
  void LoadObjectHighPriority(Path path, Class type, Loaded callback);
  void LoadScene(Path path, Class type, Loaded callback);
  void CacheObject(Path path, Class type, Loaded callback, bool loadAsync);

  void CleanPoolManager();  // empties the default pool
  void UnloadUnusedAssets(TolvekCore::CallBack<> neverCalled);  // no-op: the loader frees assets itself
  platform::Shared<platform::Shader> GetShader(std::string_view name);  // may be null

  // "UI$Town$icon" becomes "UI/Town", or with bundles "UI", and "icon". Returns whether there was a "$".
  static bool processPath(std::string& path, platform::Out<std::string> assetName);
};

}  // namespace TolvekAmbrel::Resource
