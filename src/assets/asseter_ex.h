// Asseter in the forms that scripts like: answers by request number through one shared callback, loading and
// copying in one call, and a Destroy that gives pooled objects back to their pools. It checks nothing itself.
#pragma once

#include <string>
#include <vector>

#include "assets/asseter.h"
#include "base/any.h"

class AsseterEx {
  using Asseter = Engine::Ambrel::Asseter;

 public:
  using Asset = Engine::Ambrel::Asset;
  using Binder = Engine::Ambrel::Binder;
  using BindId = Engine::Ambrel::BindId;
  using AssetCallback = Engine::Ambrel::AssetCallback;
  using AssetsCallback = Engine::Ambrel::AssetsCallback;
  using Path = std::string_view;
  using SceneObject = Asseter::SceneObject;

  // Gets the answers of all loads with a `callId`; while it is empty they are dropped.
  static inline platform::Delegate<void(int callId, platform::Any result, BindId bindId)> LuaCallBack;
  static inline platform::Delegate<void(const std::vector<std::string>& assets)> PreloadAssetsImpl;
  static void YbDownloadAsset(const std::vector<std::string>& assets);  // calls PreloadAssetsImpl, if set
  // Set at the start: puts pooled items on and below `target` back in their pools; true when `target` is one.
  static inline platform::Delegate<bool(SceneObject target)> DespawnPooledItems;

  static SceneObject LoadAssetAndInst(Path assetPath, SceneObject parent);

  static void LoadAssetAsync(Path assetPath, Binder referenceBinder, int callId);
  static void LoadAssetAsyncAndInst(Path assetPath, SceneObject parent,
                                    int callId);  // copies only scene objects
  static void LoadAllSubAssetAsync(Path assetPath, Binder referenceBinder, int callId);
  static void LoadSubAssetAsync(Path assetPath, Path subAssetName, Binder referenceBinder, int callId);

  static void LoadAssetAsync(Path assetPath, Binder referenceBinder, AssetCallback callback);
  template <class T>
  static void LoadAssetAsync(Path assetPath, Binder referenceBinder,
                             platform::Delegate<void(platform::AssetOf<T>, BindId)> callback) {
    Asseter::LoadAssetAsync<T>(assetPath, referenceBinder, std::move(callback));
  }
  // The copy is named as its template. When the parent has gone meanwhile, the answer is the template itself.
  static void LoadAssetAsyncAndInst(Path assetPath, SceneObject parent,
                                    platform::Delegate<void(SceneObject instance, BindId bindId)> callback);
  static void LoadAllSubAssetAsync(Path assetPath, Binder referenceBinder, AssetsCallback callback);
  static void LoadSubAssetAsync(Path assetPath, Path subAssetName, Binder referenceBinder,
                                AssetCallback callback);

  static SceneObject Instantiate(SceneObject original, SceneObject transform);
  static BindId Bind(Path assetPath, Binder referenceBinder);
  static bool Unbind(BindId bindId);
  static void Destroy(Asset target);
  static void DestroyImmediate(Asset target);
  static void ForceAssetRecyleCheck();
  static void Release();

  // Everything is on the device already: both call back at once.
  static void GroupDownload(std::string_view groupName, platform::Delegate<void()> callback);
  static void GroupLuaDownload(std::string_view groupName, platform::Delegate<void()> callback);
};
