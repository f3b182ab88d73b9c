#include "assets/asseter_ex.h"

#include "base/hotfix.h"
#include "base/log.h"
#include "base/methods.h"
#include "platform/scene/scene.h"

using Engine::Ambrel::Assets;

namespace {

template <class Result>
auto ToScripts(int callId) {
  return [callId](Result result, AsseterEx::BindId bindId) {
    if (AsseterEx::LuaCallBack) AsseterEx::LuaCallBack(callId, result, bindId);
  };
}

bool WentToPool(AsseterEx::Asset target) {
  const auto object = target.As<platform::SceneObject>();
  return object && AsseterEx::DespawnPooledItems && AsseterEx::DespawnPooledItems(object);
}

}  // namespace

AsseterEx::SceneObject AsseterEx::LoadAssetAndInst(Path assetPath, SceneObject parent) {
  HOTFIX(assetPath, parent);
  const auto original = Asseter::LoadAsset<platform::SceneObject>(assetPath, Binder());
  if (!original) throw std::invalid_argument("there is no template " + std::string(assetPath));
  return Asseter::Instantiate(original, parent);
}

void AsseterEx::LoadAssetAsync(Path assetPath, Binder referenceBinder, int callId) {
  HOTFIX(assetPath, referenceBinder, callId);
  Asseter::LoadAssetAsync(assetPath, referenceBinder, ToScripts<Asset>(callId));
}

void AsseterEx::LoadAssetAsyncAndInst(Path assetPath, SceneObject parent, int callId) {
  HOTFIX(assetPath, parent, callId);
  Asseter::LoadAssetAsync(assetPath, Binder(), [parent, callId](Asset asset, BindId bindId) {
    const SceneObject original = asset.As<platform::SceneObject>();
    ToScripts<Asset>(callId)(original ? Asset(Asseter::Instantiate(original, parent)) : asset, bindId);
  });
}

void AsseterEx::LoadAllSubAssetAsync(Path assetPath, Binder referenceBinder, int callId) {
  HOTFIX(assetPath, referenceBinder, callId);
  Asseter::LoadAllSubAssetsAsync(assetPath, referenceBinder, ToScripts<Assets>(callId));
}

void AsseterEx::LoadSubAssetAsync(Path assetPath, Path subAssetName, Binder referenceBinder, int callId) {
  HOTFIX(assetPath, subAssetName, referenceBinder, callId);
  Asseter::LoadAssetAsync(assetPath, subAssetName, referenceBinder, ToScripts<Asset>(callId));
}

void AsseterEx::LoadAssetAsync(Path assetPath, Binder referenceBinder, AssetCallback callback) {
  HOTFIX(assetPath, referenceBinder, callback);
  Asseter::LoadAssetAsync(assetPath, referenceBinder, std::move(callback));
}

void AsseterEx::LoadAssetAsyncAndInst(Path assetPath, SceneObject parent,
                                      platform::Delegate<void(SceneObject, BindId)> callback) {
  HOTFIX(assetPath, parent, callback);
  const auto loaded = [path = std::string(assetPath), parent, hadParent = bool(parent), callback](
                          Asset asset, BindId bindId) {
    const SceneObject original = asset.As<platform::SceneObject>();
    SceneObject result = original;
    if (!original) {
      platform::LogError("不是场景对象的资源不能实例化:" + path);
    } else if (parent || !hadParent) {
      const std::string name = original->name;
      result = Asseter::Instantiate(original, parent);
      if (result) result->name = name;
    }
    if (callback) callback(result, bindId);
  };
  Asseter::LoadAssetAsync(assetPath, Binder(), loaded);
}

void AsseterEx::LoadAllSubAssetAsync(Path assetPath, Binder referenceBinder, AssetsCallback callback) {
  HOTFIX(assetPath, referenceBinder, callback);
  Asseter::LoadAllSubAssetsAsync(assetPath, referenceBinder, std::move(callback));
}

void AsseterEx::LoadSubAssetAsync(Path assetPath, Path subAssetName, Binder referenceBinder,
                                  AssetCallback callback) {
  HOTFIX(assetPath, subAssetName, referenceBinder, callback);
  Asseter::LoadAssetAsync(assetPath, subAssetName, referenceBinder, std::move(callback));
}

AsseterEx::SceneObject AsseterEx::Instantiate(SceneObject original, SceneObject transform) {
  HOTFIX(original, transform);
  return Asseter::Instantiate(original, transform);
}

AsseterEx::BindId AsseterEx::Bind(Path assetPath, Binder referenceBinder) {
  HOTFIX(assetPath, referenceBinder);
  return Asseter::Bind(assetPath, referenceBinder);
}

bool AsseterEx::Unbind(BindId bindId) {
  HOTFIX(bindId);
  return Asseter::Unbind(bindId);
}

void AsseterEx::Destroy(Asset target) {
  HOTFIX(target);
  if (!WentToPool(target)) Asseter::Destroy(target);
}

void AsseterEx::DestroyImmediate(Asset target) {
  HOTFIX(target);
  if (!WentToPool(target)) Asseter::DestroyImmediate(target);
}

void AsseterEx::ForceAssetRecyleCheck() {
  HOTFIX();
  Asseter::ForceAssetRecyleCheck();
}

void AsseterEx::Release() {
  HOTFIX();
  Asseter::Release();
}

void AsseterEx::GroupDownload(std::string_view groupName, platform::Delegate<void()> callback) {
  HOTFIX(groupName, callback);
  if (callback) callback();
}

void AsseterEx::GroupLuaDownload(std::string_view groupName, platform::Delegate<void()> callback) {
  HOTFIX(groupName, callback);
  if (callback) callback();
}

void AsseterEx::YbDownloadAsset(const std::vector<std::string>& assets) {
  HOTFIX(assets);
  if (PreloadAssetsImpl) PreloadAssetsImpl(assets);
}

DESCRIBE(AsseterEx) {
  using Path = AsseterEx::Path;
  using Binder = AsseterEx::Binder;
  using Place = AsseterEx::SceneObject;
  using One = AsseterEx::AssetCallback;
  using All = AsseterEx::AssetsCallback;
  using Copy = platform::Delegate<void(Place, AsseterEx::BindId)>;
  STATICS(LuaCallBack, PreloadAssetsImpl);
  METHODS(LoadAssetAndInst, Instantiate, Bind, Unbind, Destroy, DestroyImmediate, ForceAssetRecyleCheck,
          Release, GroupDownload, GroupLuaDownload, YbDownloadAsset);
  METHOD("LoadAssetAsync", static_cast<void (*)(Path, Binder, int)>(&AsseterEx::LoadAssetAsync));
  METHOD("LoadAssetAsync", static_cast<void (*)(Path, Binder, One)>(&AsseterEx::LoadAssetAsync));
  METHOD("LoadAssetAsyncAndInst", static_cast<void (*)(Path, Place, int)>(&AsseterEx::LoadAssetAsyncAndInst));
  METHOD("LoadAssetAsyncAndInst",
         static_cast<void (*)(Path, Place, Copy)>(&AsseterEx::LoadAssetAsyncAndInst));
  METHOD("LoadAllSubAssetAsync", static_cast<void (*)(Path, Binder, int)>(&AsseterEx::LoadAllSubAssetAsync));
  METHOD("LoadAllSubAssetAsync", static_cast<void (*)(Path, Binder, All)>(&AsseterEx::LoadAllSubAssetAsync));
  METHOD("LoadSubAssetAsync", [](Path path, platform::Text name, Binder binder, int callId) {
    AsseterEx::LoadSubAssetAsync(path, name, binder, callId);
  });
  METHOD("LoadSubAssetAsync", [](Path path, platform::Text name, Binder binder, One callback) {
    AsseterEx::LoadSubAssetAsync(path, name, binder, callback);
  });
}
