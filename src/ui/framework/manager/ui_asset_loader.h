// Loads all assets of the UI framework. Every operation forwards to its hook if the application has set one;
// else it uses the built-in resources and plain copies, or does nothing and never calls back.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/callback.h"
#include "platform/gpu/sprite.h"
#include "platform/scene/scene.h"

namespace platform {
class AssetRequest;
}

namespace TolvekAmbrel::GUI::QirUI::Core {

using ExtraArguments = platform::Array<platform::Any>;  // whatever a hook adds to the answer; may be null
using LoadCallback = TolvekCore::CallBack<platform::Ref<platform::Object>, ExtraArguments>;  // null: missing
using ProgressCallback = TolvekCore::CallBack<float>;

class QirUIAssetLoader {
 public:
  template <class... A>
  using CallBack = TolvekCore::CallBack<A...>;
  using Path = const std::string&;
  using Asset = platform::Ref<platform::Object>;
  using Prefab = platform::Ref<platform::SceneObject>;
  using SpriteCallback = CallBack<platform::Shared<platform::Sprite>, ExtraArguments>;
  using SpritesCallback = CallBack<std::vector<platform::Shared<platform::Sprite>>>;

  static inline CallBack<Path> SoundPlayCustomFunc;
  static inline platform::Delegate<platform::Any(Asset)> InstantiateCustomFunc;
  static inline CallBack<Asset, CallBack<platform::Any>> InstantiateAsyncCustomFunc;
  static inline platform::Delegate<Asset(Path)> LoadUIAssetCustomFunc;
  static inline CallBack<Path, LoadCallback> LoadUIAssetAsyncCustomFunc;
  static inline CallBack<Path, LoadCallback, ProgressCallback> LoadUIAssetAsyncWithProgressCustomFunc;
  static inline CallBack<Path, const std::string&, SpriteCallback> LoadSpriteCustomFunc;
  static inline CallBack<Path, SpritesCallback> LoadAllSpritesCustomFunc;
  static inline CallBack<Path, CallBack<Asset>> CacheAssetCustomFunc;
  static inline CallBack<Path, CallBack<Prefab>> CachePrefabCustomFunc;
  static inline CallBack<Prefab> PutPrefabInPoolCustomFunc;
  static inline CallBack<Path, CallBack<Prefab>> LoadPrefabFromPoolCustomFunc;
  static inline CallBack<ExtraArguments> LoadProxyAssetCustomFunc;  // nothing here calls it

  static void SoundPlay(Path SoundPath);

  // The result keeps a copy alive that is not in the scene, such as a material.
  static platform::Any Instantiate(Asset obj);
  static void InstantiateAsync(Asset obj, CallBack<platform::Any> callback);

  static Asset LoadUIAsset(Path path);
  static void LoadUIAssetAsync(Path path, LoadCallback callback, ProgressCallback onLoadProgress = {});

  // Takes "Atlas@name", or the path of a sprite or a texture. For anything else the callback is never called.
  static void LoadSprite(Path PathAtSpName, SpriteCallback onloadedCallback);

  // These four do nothing without their hook.
  static void LoadSprite(Path path, const std::string& spriteName, SpriteCallback onloadedCallback);
  static void LoadAllSprites(Path path, SpritesCallback onloadedCallback);
  static void CacheAsset(Path path, CallBack<Asset> cachedCallback);
  static void CachePrefab(Path path, CallBack<Prefab> cachedCallback);

  static void PutPrefabInPool(Prefab obj);  // without a pool it is destroyed at once
  static void LoadPrefabFromPool(Path path, CallBack<Prefab> loadedCallback);  // null when it is missing
};

// Watches one request for a built-in resource, calls back once, then destroys its object.
class AsyncLoadProcessor : public platform::Component {
 public:
  AsyncLoadProcessor();
  ~AsyncLoadProcessor() override;

  platform::Shared<platform::AssetRequest> resourceRequest;  // null once it is done
  LoadCallback onLoadedCallback;
  ProgressCallback onLoadProgress;
  float Progress = 0;

  static platform::Ref<AsyncLoadProcessor> CreateAsyncLoadProcessor(std::string_view path,
                                                                    LoadCallback callback,
                                                                    ProgressCallback onLoadProgress = {});
  void loadProgress();
  void Delself() { platform::Destroy(object); }

  void OnStart() override { loadProgress(); }
  void OnFrame() override { loadProgress(); }
  void OnDestroy() override;
};

}  // namespace TolvekAmbrel::GUI::QirUI::Core
