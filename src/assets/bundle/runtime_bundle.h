// One open bundle: its archive, what holds it open, and what has been loaded from it. The loader makes it and
// ends it; once the bundle is unloaded, every reference to it and to its assets reads as null. A bundle that
// failed to open counts as open too, and gives nothing until it has been recycled, or fetched after all.
#pragma once

#include <functional>
#include <unordered_map>
#include <vector>

#include "assets/bundle/database.h"
#include "assets/sub_assets.h"
#include "platform/assets/object_archive.h"
#include "platform/scene/component.h"
#include "platform/scene/routine.h"

namespace Engine::Bundle {

class AssetBundleLoader;
using Ambrel::Asset, Ambrel::Assets, Ambrel::Binder;

class RuntimeBundleInfo : public platform::SharedObject {
 public:
  using Archive = platform::Shared<platform::ObjectArchive>;
  struct Binding {
    int assetBindId;
    Binder holder;
  };

  // Optional: opens the file for the routine LoadAssetBundleAsync.
  static inline platform::Delegate<void(std::string path, platform::Delegate<void(Archive)> done)> LoadImp;

  RuntimeBundleInfo(AssetBundleLoader& loader, const BundleInfo& bundleInfo, bool isPersistent);

  // What keeps the bundle open comes first: the recycle check reads nothing else.
  const bool persistent;  // takes no bindings, and is never unloaded
  bool loaded = false;  // opening has ended, also when it failed
  bool loadeFailed = false, unloading = false;
  int ReferenceCount = 0;  // open bundles that need it, live copies of its templates, walks under way
  int waitAsyncLoadTimes = 0;  // callers waiting for one of its assets
  std::vector<Binding> references;  // sorted by assetBindId

  const platform::Ref<AssetBundleLoader> bundleLoader;
  const BundleInfo info;
  Archive assetBundle;
  std::vector<platform::Ref<RuntimeBundleInfo>> dependencies;  // on each it holds one reference
  std::unordered_map<int, Asset> mainAssetCache;  // by asset id
  std::unordered_map<int, Ambrel::SubAssetTable> subAssetCache;

  int BundleId() const { return info.id; }
  std::string_view Name() const { return info.name; }
  int WeakBindCount() const { return int(references.size()); }
  int AssetsCount() const;
  std::string ToString() const;  // name:references

  // Every way to open the bundle ends with the processor and the loader's BundleLoaded. None throws: an
  // error, or no archive, is logged and makes it a failed bundle.
  enum class Preload : bool { No, AsFlagged };
  void LoadAssetBundle(Preload preload = Preload::AsFlagged);  // from its file
  void LoadAssetBundleAsync(Archive archive);  // a later archive takes the place of an earlier one
  platform::Routine LoadAssetBundleAsync(
      platform::Delegate<void()> call);  // from its file, in the background

  // LoadAsset and LoadSubAssets release the binding when they find nothing.
  Asset LoadAsset(const AssetInfo& assetInfo, std::string_view subAssetName, int assetBindId);
  Assets LoadSubAssets(const AssetInfo& assetInfo, int assetBindId);
  Asset TryLoadCache(int assetId, std::string_view subAssetName) const;
  Assets TryLoadSubAssetsCache(int assetId) const;

  // Cache and prepare what the archive has given.
  enum class Twins : bool { Throw, LaterWins };  // for two sub-assets of one name
  void LoadMainAssetCompleted(const AssetInfo& assetInfo, Asset asset);
  void LoadSubAssetsCompleted(const AssetInfo& assetInfo, const std::vector<Asset>& assets,
                              Twins twins = Twins::Throw);
  void ReplaceShader(Asset target) const;

  void Bind(Binder referenceBinder, int assetBindId);
  bool Unbind(int assetBindId);
  void Unbind(const std::vector<int>& bindIds);
  void CheckInTime();  // has the strategy check a bundle with inTimeUnload

  bool IsAlive();  // also forgets the holders that have gone
  void UnloadAssetBundle();
  void Close();  // unloads the archives with all objects, and nothing else

 private:
  std::string FilePath() const;
  void Open(const std::function<Archive()>& open, Preload preload);
  void Take(Archive archive);
  bool CanLoad() const { return assetBundle && !loadeFailed; }
  void NeedSubAssets(const AssetInfo& assetInfo, Twins twins);
  void ReportMissing(std::string_view lead, const AssetInfo& assetInfo) const;
  void MarkTemplate(Asset asset) const;
  bool RemoveBinding(int assetBindId);

  std::vector<Archive> replaced_;  // their objects may still be shown
};

// A component on every template of a bundle, and so on its copies. For a copy made by the loader, it holds
// the bundle open.
class ResourceRefKeeper : public platform::Component {
 public:
  ~ResourceRefKeeper() override;

  int bundleId = 0;

  void AddRef();  // throws when the bundle is not open
  void RemoveRef();  // only the first call counts
  void OnDestroy() override { RemoveRef(); }

 private:
  platform::Ref<RuntimeBundleInfo> runtimeBundleInfo;
  bool removedRef = false;
};

}  // namespace Engine::Bundle
