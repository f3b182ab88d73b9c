// The loader of assets in bundles: finds an asset's bundle in the database, opens it with all it needs, loads
// the asset now or later, and binds the caller's holder to the bundle. A bundle stays open while it is
// persistent, needed by an open one, copied, waited for, or bound to a living holder; the recycle strategy
// unloads the others. Main thread only.
//   bind id = bundle id << 32 | a number that counts from 1 through all bundles
#pragma once

#include <deque>
#include <unordered_map>
#include <vector>

#include "assets/bundle/recycle_strategy.h"
#include "assets/bundle/requests.h"
#include "assets/bundle/runtime_bundle.h"

namespace Engine::Bundle {

class AssetBundleLoader : public Ambrel::IAssetLoader {
 public:
  using BindId = Ambrel::BindId;
  using Bundle = platform::Shared<RuntimeBundleInfo>;
  using Request = platform::Shared<LoadAssetAsyncRequest>;

  class BundleLoaderBehaviourBrige : public platform::Component {
   public:
    platform::Delegate<void()> OnLateUpdate;
    void OnLateFrame() override;
  };

  // Null: a FixedTimeCheckRecycleStrategy with its default settings.
  explicit AssetBundleLoader(platform::Shared<BundleRecycleStrategy> bundleRecycleStrategy);

  const platform::Shared<BundleRecycleStrategy> RecycleStrategy;
  std::uint32_t Concurrent = 20;  // assets that load at once
  bool UseNativeShater = false;  // loaded materials get the game's own shader of the same name
  bool ForceLoadStreamingAssetsBundles = false;  // ignores the downloads
  platform::Delegate<void(RuntimeBundleInfo&)> OnBundleLoaded, OnBundleUnloaed;  // their errors are logged

  // The next binding's number. The next loader counts on: a holder that outlives a soft restart may still
  // release its old binding, which must not be somebody else's.
  static inline int bindIdCache = 1;

  // For strategies and monitors to read.
  platform::Shared<BundleDatabase> database;
  platform::Ref<BundleLoaderBehaviourBrige> brige;
  std::unordered_map<int, Bundle> loadedBundleMap;  // by bundle id
  std::unordered_map<int, Request> uncompleteLoadAssetsMap, loadingAssetRequests;  // by asset id
  std::deque<Request> waitLoadAssetRequests;
  platform::Shared<BundleRecycleStrategy> GetRecycleStrategy() const { return RecycleStrategy; }
  std::vector<Bundle> OpenBundles() const;  // in the order of their ids
  platform::Ref<RuntimeBundleInfo> FindOpenBundle(int bundleId) const;

  void Initialize() override;  // throws the second time, and when the database can't be read
  void Release() override;  // closes everything; whoever waits is never answered

  Asset LoadAsset(std::string_view assetPath, std::string_view subAssetName, Binder referenceBinder,
                  platform::Out<BindId> bindId) override;
  Assets LoadAllSubAssets(std::string_view assetPath, Binder referenceBinder,
                          platform::Out<BindId> bindId) override;
  void LoadAssetAsync(std::string_view assetPath, std::string_view subAssetName, Binder referenceBinder,
                      Ambrel::AssetCallback callback) override;
  void LoadAllSubAssetsAsync(std::string_view assetPath, Binder referenceBinder,
                             Ambrel::AssetsCallback callback) override;

  BindId Bind(std::string_view assetPath, Binder referenceBinder) override;  // opens nothing
  bool Unbind(BindId bindId) override;
  void ForceAssetRecyleCheck() override;

  SceneObject Instantiate(SceneObject original, SceneObject transform) override;
  SceneObject Instantiate(SceneObject original, SceneObject transform, bool instantiateInWorldSpace) override;
  platform::KeptObject Instantiate(Asset original) override;
  void Destroy(Asset target) override;
  void DestroyImmediate(Asset target) override;

  Bundle GetOrCreateBundleRuntimeInfo(const BundleInfo& bundleInfo);
  // Calls back once the bundle and all it needs are open: within the call, when they are files.
  void GetOrCreateBundleRuntimeInfoAsync(const BundleInfo& bundleInfo,
                                         platform::Delegate<void(RuntimeBundleInfo&)> callback);

 protected:
  // Where archives come from; here from files.
  virtual RuntimeBundleInfo::Archive OpenDatabase();
  virtual bool Fetch(RuntimeBundleInfo& /*bundle*/) { return false; }  // true: its archive has been requested
  virtual platform::Ref<platform::Component> WalkHost() const { return brige; }

 private:
  friend class RuntimeBundleInfo;
  using Caller = LoadAssetAsyncRequest::AssetRequest;

  // How a bundle and those it needs are opened.
  struct Walk {
    // True opens the dependencies from last to first, then the bundle; false the bundle, then those in order.
    bool later = false;
    bool filesOnly = false;
  };
  Bundle Hold(const BundleInfo& bundleInfo, Walk walk);  // adds a reference, which the caller drops
  void HoldDependencies(RuntimeBundleInfo& bundle, Walk walk);
  bool HasAllCome(const RuntimeBundleInfo& bundle) const;
  platform::Routine AwaitBundle(Bundle bundle, platform::Delegate<void(RuntimeBundleInfo&)> callback);
  bool IsPersistent(const BundleInfo& bundleInfo) const;
  void ReadDatabase();
  void PreloadBundles();
  void BundleLoaded(RuntimeBundleInfo& bundle);
  void BundleUnloaded(RuntimeBundleInfo& bundle);

  BindId BindReference(RuntimeBundleInfo& bundle, Binder referenceBinder, int& assetBindId);
  LoadAssetAsyncRequest::Answer LoadNow(std::string_view assetPath, Binder referenceBinder, Caller& caller);
  void LoadLater(std::string_view assetPath, Binder referenceBinder, Caller& caller);

  // In requests.cpp.
  void RequestAsset(RuntimeBundleInfo& bundle, const AssetInfo& assetInfo, std::string_view assetPath,
                    Binder referenceBinder, Caller& caller);
  void TryDispatchAsyncLoad();
  platform::Routine RunRequest(Request request);
  void AnswerCallers(const LoadAssetAsyncRequest& request, double beginLoadTime);

  std::unordered_map<int, Bundle> opening_;  // asked for, and not yet in loadedBundleMap
  bool initlized = false, dispatching_ = false;
};

}  // namespace Engine::Bundle
