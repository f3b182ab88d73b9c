// Loads assets for code and scripts: checks the arguments, rewrites the path and passes the call to the
// installed loader. Main thread only.
//   auto icon = Asseter::LoadAsset<Sprite>("Pictures/ui", "gold", this);
// A bad argument throws std::invalid_argument with the parameter's name, a call without a loader
// std::logic_error. A missing asset is no error here: the loader logs it and returns null.
#pragma once

#include "assets/asset_loader.h"
#include "base/vector.h"

namespace Engine::Ambrel {

struct InvalidCast : std::runtime_error {
  using runtime_error::runtime_error;
};

class Asseter {
 public:
  using SceneObject = platform::Ref<platform::SceneObject>;
  using Path = std::string_view;
  using BindIdOut = platform::Out<BindId>;
  template <class T>
  using AssetOf = platform::AssetOf<T>;

  static inline platform::Shared<IAssetLoadMonitor> AssetLoadMonitor;  // reset by Release
  static inline bool DebugMode = false;
  static inline platform::Delegate<void()> OnInitialized, OnReleased;
  static inline platform::Delegate<std::string(Path assetPath)> AssetReplace;  // rewrites every path

  static const platform::Shared<IAssetLoader>& Loader();  // null before Initialize and after Release
  static double Now();  // seconds by the player's clock; always 0 without DebugMode

  static void Initialize(platform::Shared<IAssetLoader> loader);  // throws when there is one already
  static void Release();

  static Asset LoadAsset(Path assetPath, Path subAssetName, Binder referenceBinder, BindIdOut bindId);
  static Asset LoadAsset(Path assetPath, Path subAssetName, Binder referenceBinder);
  static Asset LoadAsset(Path assetPath, Binder referenceBinder, BindIdOut bindId);
  static Asset LoadAsset(Path assetPath, Binder referenceBinder);
  // The overloads above, for an asset of class T; one of another class throws InvalidCast.
  template <class T, class... A>
  static AssetOf<T> LoadAsset(Path assetPath, A&&... rest) {
    const Asset asset = LoadAsset(assetPath, std::forward<A>(rest)...);
    AssetOf<T> typed = platform::AssetAs<T>(asset);
    if (asset && !typed) ThrowInvalidCast(assetPath, platform::TypeOf<T>());
    return typed;
  }
  static Assets LoadAllSubAssets(Path assetPath, Binder referenceBinder, BindIdOut bindId);
  static Assets LoadAllSubAssets(Path assetPath, Binder referenceBinder);

  // The callback may be empty, and may run before the call returns.
  static void LoadAssetAsync(Path assetPath, Path subAssetName, Binder referenceBinder,
                             AssetCallback callback);
  static void LoadAssetAsync(Path assetPath, Binder referenceBinder, AssetCallback callback);
  template <class T>  // an asset of another class arrives as null
  static void LoadAssetAsync(Path assetPath, Binder referenceBinder,
                             platform::Delegate<void(AssetOf<T>, BindId)> callback) {
    const auto typed = [callback](Asset asset, BindId bindId) {
      if (callback) callback(platform::AssetAs<T>(asset), bindId);
    };
    LoadAssetAsync(assetPath, referenceBinder, callback ? AssetCallback(typed) : nullptr);
  }
  template <class T>  // the same as without T
  static void LoadAssetAsync(Path assetPath, Path subAssetName, Binder referenceBinder,
                             AssetCallback callback) {
    LoadAssetAsync(assetPath, subAssetName, referenceBinder, std::move(callback));
  }
  static void LoadAllSubAssetsAsync(Path assetPath, Binder referenceBinder, AssetsCallback callback);

  static BindId Bind(Path assetPath, Binder referenceBinder);
  static bool Unbind(BindId bindId);
  static void ForceAssetRecyleCheck();  // unloads at once what nothing holds

  // Only copies made here keep their bundle open.
  static SceneObject Instantiate(SceneObject original, SceneObject transform);
  static SceneObject Instantiate(SceneObject original, SceneObject transform, bool instantiateInWorldSpace);
  static SceneObject Instantiate(SceneObject original, platform::Vec3 localPosition,
                                 platform::Quat localRotation, SceneObject transform);
  template <class T>
  static AssetOf<T> Instantiate(platform::Ref<T> original) {
    return platform::AssetAs<T>(Copy(original).Get());
  }
  template <class T>
  static AssetOf<T> Instantiate(const platform::Shared<T>& original) {
    return Instantiate(platform::Ref<T>(original));
  }
  static platform::KeptObject Copy(Asset original);  // Instantiate, where the class is not known

  // These two need no loader, and ignore null.
  static void Destroy(Asset target);
  static void DestroyImmediate(Asset target);

 private:
  [[noreturn]] static void ThrowInvalidCast(Path assetPath, const platform::Type& wanted);
};

}  // namespace Engine::Ambrel
