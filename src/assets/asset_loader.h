// The interfaces behind Asseter: a loader, and a monitor of its loads. Main thread only.
#pragma once

#include <cstdint>
#include <string_view>

#include "base/delegate.h"
#include "platform/assets/kinds.h"

namespace platform {
class SceneObject;
}

namespace Engine::Ambrel {

using Asset = platform::Ref<platform::Object>;  // owned by the loader; platform::AssetAs casts it
using Assets = platform::Array<Asset>;  // null is not the same as empty
using Binder = platform::Ref<platform::Object>;  // while it lives, what was loaded for it stays; may be null
using BindId = std::int64_t;
constexpr BindId kNoBinding = -1;

// May be called before the load call returns.
using AssetCallback = platform::Delegate<void(Asset asset, BindId bindId)>;
using AssetsCallback = platform::Delegate<void(Assets assets, BindId bindId)>;

// An empty `subAssetName` means the main asset. What is missing is logged and answered with null. Strings are
// only valid during the call.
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

  // Unless overridden, these copy and destroy without counting copies.
  virtual SceneObject Instantiate(SceneObject original, SceneObject transform);
  virtual SceneObject Instantiate(SceneObject original, SceneObject transform, bool instantiateInWorldSpace);
  // Copies a scene object, a component with its object, a material, or any asset that is only stored fields.
  virtual platform::KeptObject Instantiate(Asset original);
  static platform::KeptObject PlainCopy(Asset original);  // what Instantiate(Asset) does by default
  virtual void Destroy(Asset target);  // at the end of the frame
  virtual void DestroyImmediate(Asset target);
};

// Called once for every load, also for one that fails. Times are in seconds.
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
