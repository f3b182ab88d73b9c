/*
 * Passes requests for assets to the LoadObj hook, and makes and empties the pool manager. The
 * other loading methods end in the LoadObject that takes just a path and a callback, which turns
 * each "$" into "/" before it calls the hook. The class, the caching and the asynchronous flags go
 * no further than the HOTFIX line. The last part describes the class to the scripts, overload by
 * overload.
 */
#include "presentation/views/resources_manager.h"

#include "application/application.h"
#include "base/hotfix.h"
#include "base/script_calls.h"
#include "platform/gpu/material.h"
#include "presentation/views/resource_paths.h"

namespace TolvekAmbrel::Resource {

using TolvekCore::Replace;

platform::Ref<ResourcesManager> ResourcesManager::Registered() {
  using App::QNApplication;
  // Exists is asked first, so that without an application the caller gets null and Instance is not
  // touched.
  return QNApplication::Exists() ? QNApplication::Instance()->GetManager<ResourcesManager>() : nullptr;
}

void ResourcesManager::Init(TolvekCore::CallBack<> callback) {
  HOTFIX(this, callback);
  // The pools are made before the callback runs, so the callback can already use them. Another
  // Init puts a new manager in place of the old one.
  PoolMg = platform::Make<PoolManager>();
  if (callback) callback();
}

void ResourcesManager::Dispose() {
  HOTFIX(this);
  // These are static, so the reset reaches beyond this object. LoadObj and PoolMg keep their
  // values.
  RESROOT.clear();
  DebugMode = UsedAssetBundle = false;
}

void ResourcesManager::LoadObject(Path path, Loaded callback) {
  HOTFIX(this, path, callback);
  // The callback is moved only here, after HOTFIX has had it. "UI$Town$icon" reaches the hook as
  // "UI/Town/icon".
  if (LoadObj) LoadObj(Replace(path, "$", "/"), std::move(callback));
}

void ResourcesManager::LoadObject(Path path, Class type, Loaded callback, bool isAsync, bool isCache) {
  HOTFIX(this, path, type, callback, isAsync, isCache);
  // An empty path ends here, and the callback is not called.
  if (path.empty()) return TolvekCore::Log::Error("**ResourcesManager** 路径为空");
  LoadObject(path, std::move(callback));
}

void ResourcesManager::CleanPoolManager() {
  HOTFIX(this);
  platform::Shared(PoolMg)->CleanPool(PoolManager::DEFAULTPOOL);
}

platform::Shared<platform::Shader> ResourcesManager::GetShader(std::string_view name) {
  HOTFIX(this, name);
  return platform::Shader::Find(name);
}

bool ResourcesManager::processPath(std::string& path, platform::Out<std::string> assetName) {
  HOTFIX(path, assetName);
  const std::size_t last = path.rfind('$');
  if (last == path.npos) {
    assetName = ResourceCommon::GetResourceName(path);
    return false;
  }
  // The name must be taken before the next line overwrites path. With bundles the cut is at the
  // first "$", so Replace finds none left; otherwise it is at the last one, and those before it
  // become slashes. With a single "$" both cuts are the same: "UI/Town$icon" gives "UI/Town"
  // either way.
  assetName = path.substr(last + 1);
  path = Replace(path.substr(0, UsedAssetBundle ? path.find('$') : last), "$", "/");
  return true;
}

void ResourcesManager::LoadObjectHighPriority(Path path, Class type, Loaded callback) {
  HOTFIX(this, path, type, callback);
  LoadObject(path, callback);
}

void ResourcesManager::LoadScene(Path path, Class type, Loaded callback) {
  HOTFIX(this, path, type, callback);
  LoadObject(path, callback);
}

void ResourcesManager::CacheObject(Path path, Class type, Loaded callback, bool loadAsync) {
  HOTFIX(this, path, type, callback, loadAsync);
  LoadObject(path, callback);
}

void ResourcesManager::UnloadUnusedAssets(TolvekCore::CallBack<> callback) { HOTFIX(this, callback); }

DESCRIBE(ResourcesManager, platform::Component) {
  using Self = ResourcesManager;
  using Path = Self::Path;
  using Class = Self::Class;
  using Loaded = Self::Loaded;
  STATICS(RESROOT, DebugMode, UsedAssetBundle, LoadObj, AllShaders);
  platform::LetScriptsCall(Self::LoadObj);
  platform::LetScriptsCall(Loaded());
  LOCALS(PoolMg);
  PROPERTY(Instance, Instance);
  METHODS(LoadObjectHighPriority, LoadScene, CacheObject, CleanPoolManager, UnloadUnusedAssets, GetShader,
          processPath, Dispose);
  // A lambda settles which Init is meant, as the class also brings in the inherited one.
  METHOD("Init", [](Self& self, TolvekCore::CallBack<> callback) { self.Init(callback); });
  METHOD("Startup", [](Self& self) { self.Startup(); });
  METHOD("DestroySelf", [](Self& self) { self.DestroySelf(); });
  // The overloads share one script name. Each cast picks one of them, since &Self::LoadObject
  // alone would be ambiguous.
  METHOD("LoadObject", static_cast<void (Self::*)(Path, Loaded)>(&Self::LoadObject));
  METHOD("LoadObject", static_cast<void (Self::*)(Path, Loaded, bool)>(&Self::LoadObject));
  METHOD("LoadObject", static_cast<void (Self::*)(Path, Class, Loaded)>(&Self::LoadObject));
  METHOD("LoadObject", [](Self& self, platform::Text path, Class type, Loaded callback, bool loadAsync,
                          bool cache) { self.LoadObject(path, type, callback, loadAsync, cache); });
}

}  // namespace TolvekAmbrel::Resource
