// What stands behind Asseter: a loader, and whoever watches it. Main thread only.
#pragma once

#include <cstdint>
#include <string_view>

#include "base/delegate.h"
#include "platform/assets/kinds.h"

namespace platform {
class SceneObject;
}

namespace Engine::Ambrel {

using Asset = platform::Ref<platform::Object>;  // the loader owns it; platform::AssetAs tells its class
using Assets = platform::Array<Asset>;  // absent is not the same as empty
using Binder = platform::Ref<platform::Object>;  // while it lives, what was loaded for it stays; may be none
using BindId = std::int64_t;
constexpr BindId kNoBinding = -1;

// May be called within the load that was given it.
using AssetCallback = platform::Delegate<void(Asset asset, BindId bindId)>;
using AssetsCallback = platform::Delegate<void(Assets assets, BindId bindId)>;

// An empty `subAssetName` means the main asset. What is missing is logged and answered with none. Texts are
// only lent for the call.
class IAssetLoader : public platform::SharedObject {
 public:
  using SceneObject = platform::Ref<platform::SceneObject>;

  virtual void Initialize() = 0;
  virtual void Release() = 0;

  virtual Asset LoadAsset(std::string_view assetPath, std::string_view subAssetName, Binder referenceBinder,
                          platform::Out<BindId> bindId) = 0;
  virtual Assets LoadAllSubAssets(std::string_view assetPath, Binder referenceBinder,
                                  platform::Out<BindId> bindId) = 0;
  virtual void LoadAssetAsync(std::string_view assetPath, std::string_view subAssetName,
                              Binder referenceBinder, AssetCallback callback) = 0;
  virtual void LoadAllSubAssetsAsync(std::string_view assetPath, Binder referenceBinder,
                                     AssetsCallback callback) = 0;

  virtual BindId Bind(std::string_view assetPath, Binder referenceBinder) = 0;
  virtual bool Unbind(BindId bindId) = 0;  // whether a binding was removed
  virtual void ForceAssetRecyleCheck() = 0;

  // As they stand, these copy and destroy without counting anything.
  virtual SceneObject Instantiate(SceneObject original, SceneObject transform);
  virtual SceneObject Instantiate(SceneObject original, SceneObject transform, bool instantiateInWorldSpace);
  // A scene object; a component, with a copy of its object; a material; any asset that is only stored fields.
  virtual platform::KeptObject Instantiate(Asset original);
  static platform::KeptObject PlainCopy(Asset original);  // what that does, unless it is overridden
  virtual void Destroy(Asset target);  // at the end of the frame
  virtual void DestroyImmediate(Asset target);
};

// Told once of every load, also of one that fails. Times are in seconds.
class IAssetLoadMonitor : public platform::SharedObject {
 public:
  virtual void AssetLoadComplete(std::string_view assetPath, std::string_view subName, bool syncLoad,
                                 Asset asset, double waitTimeCost, double loadTimeCost) = 0;
  virtual void SubAssetsLoadComplete(std::string_view assetPath, bool syncLoad, Assets assets,
                                     double waitTimeCost, double loadTimeCost) = 0;
  virtual void BeforeInstantiate(Asset target) = 0;
  virtual void AfterInstantiate() = 0;
};

}  // namespace Engine::Ambrel
