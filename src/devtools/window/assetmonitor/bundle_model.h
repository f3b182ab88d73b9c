// The open bundles as the asset monitor knows them: a record for each, kept up to date by the loader's
// notifications; a baseline to compare them with; and, on request, a table of their assets. It never changes
// the loader. Main thread only.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <memory_resource>
#include <string>

#include "assets/bundle/loader.h"
#include "core/object_pool.h"
#include "devtools/window/assetmonitor/monitor_utils.h"

namespace Engine::Bundle {

platform::Ref<AssetBundleLoader> InstalledBundleLoader();  // null when Asseter has no loader or another kind

struct ABRuntimeMonitorData {
  platform::Ref<RuntimeBundleInfo> runtimeBundleInfo;
  int ID = 0;
  std::string CacheName;  // outlives the bundle

  void Fill(RuntimeBundleInfo& bundle);
  bool IsNull() const { return !runtimeBundleInfo; }  // the bundle was unloaded, or went with its loader

  // These throw if IsNull().
  std::string_view Name() const { return runtimeBundleInfo->Name(); }
  int AssetsCount() const { return runtimeBundleInfo->AssetsCount(); }
  int WeakBindCount() const { return runtimeBundleInfo->WeakBindCount(); }
  int ReferenceCount() const { return runtimeBundleInfo->ReferenceCount; }
  int WaitLoadCount() const { return runtimeBundleInfo->waitAsyncLoadTimes; }
  bool HasException() const { return ReferenceCount() == 0 && AssetsCount() == 0 && WaitLoadCount() != 0; }
};

struct ABRuntimeResMonitorData {  // an asset of a bundle that was open at the last refresh
  int AssetID = 0, RuntimeBundleID = 0;
  std::string CacheName, CacheLoadPath;
};

class ABRuntimeMonitorModel : public platform::Object {
 public:
  template <class Record>
  using RecordMap = std::pmr::map<int, std::unique_ptr<Record>>;

  struct RuntimeCounter {
    int ID = 0, WeakBindCount = 0, ReferenceCount = 0, WaitLoadCount = 0;

    static RuntimeCounter Of(const ABRuntimeMonitorData& data);
    bool Equals(const ABRuntimeMonitorData& data) const { return *this == Of(data); }
    friend bool operator==(const RuntimeCounter&, const RuntimeCounter&) = default;
  };

  bool isAssetBundleLoadMode = false, isResourceLoadMode = false;
  platform::Ref<AssetBundleLoader> assetBundleLoader;
  // Called after the records were updated: a dropped one has been recycled.
  platform::Delegate<void()> OnBundleLoadedHandle;
  platform::Delegate<void(RuntimeBundleInfo&)> OnBundleUnLoadHandle;

  void Initialize();  // watches the installed loader for as long as both live
  void OnBundleLoaded(RuntimeBundleInfo& obj);
  void OnBundleUnloaed(RuntimeBundleInfo& obj);
  const RecordMap<ABRuntimeMonitorData>& RuntimeBundleDataMap() const { return runtimeBundleDataMap; }
  void RecycleNullData(const RuntimeBundleInfo* obj);  // null: recycles those of all unloaded bundles
  void ResetRuntimeMonitorData();

  // While comparing, the records of unloaded bundles stay.
  bool IsComparedMode() const { return comparedMode_; }
  void OnComparisonModeChange(bool isOn);
  ABStatusType GetABStatus(int id) const;  // Error: unloaded. Never Remove.

  void RefreshABResMonitorData();  // recycles all records of the last call
  const RecordMap<ABRuntimeResMonitorData>& RuntimeResMonitorDataMap() const {
    return runtimeResMonitorDataMap;
  }

  // Figures of the loader, which must exist. It has no pools: these count what is in use.
  const auto& loadedBundleMap() const { return assetBundleLoader->loadedBundleMap; }
  std::uint32_t Concurrent() const { return assetBundleLoader->Concurrent; }
  int UncompleteLoadAssetsMapCount() const { return int(assetBundleLoader->uncompleteLoadAssetsMap.size()); }
  int BundleSubAssetsCachePoolCount() const;  // bundles with cached sub-assets
  int SubAssetsPoolCount() const;  // assets whose sub-assets are cached
  int WaitAsyncLoadAssetInfoPoolCount() const { return UncompleteLoadAssetsMapCount(); }
  static constexpr int WaitLoadAssetRequestsCount = 0, RuntimeBundleInfoPoolCount = 0,
                       WeakReferencePoolCount = 0;

 private:
  static constexpr int kPoolCapacity = 300;

  bool comparedMode_ = false;
  Ambrel::FastPool<ABRuntimeMonitorData> runtimeMonitorDataPool{kPoolCapacity};
  Ambrel::FastPool<ABRuntimeResMonitorData> runtimeResMonitorDataPool{kPoolCapacity};
  std::pmr::unsynchronized_pool_resource nodes_;  // memory of both maps' nodes, which is reused
  std::map<int, RuntimeCounter> baseRuntimeBundleDataMap;
  RecordMap<ABRuntimeMonitorData> runtimeBundleDataMap{&nodes_};  // by bundle id
  RecordMap<ABRuntimeResMonitorData> runtimeResMonitorDataMap{&nodes_};  // by asset id
};

}  // namespace Engine::Bundle
