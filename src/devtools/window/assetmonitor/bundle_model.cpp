/*
 * Keeps a record for each open bundle in step with the loader's load and unload notifications, and
 * compares its counts with an earlier baseline. Initialize subscribes first, then passes the
 * bundles already open through the same handler. An unloaded bundle's record goes back to a pool
 * or, while comparing, stays without its bundle. Asset records are separate: they are rebuilt from
 * the loader only when RefreshABResMonitorData is called.
 */
#include "devtools/window/assetmonitor/bundle_model.h"

#include <algorithm>

#include "assets/asseter.h"

namespace Engine::Bundle {

using Model = ABRuntimeMonitorModel;

platform::Ref<AssetBundleLoader> InstalledBundleLoader() {
  return dynamic_cast<AssetBundleLoader*>(Ambrel::Asseter::Loader().Get());
}

void ABRuntimeMonitorData::Fill(RuntimeBundleInfo& bundle) {
  runtimeBundleInfo = &bundle;
  ID = bundle.BundleId();
  CacheName = bundle.Name();
}

// ---- bundles ----

void Model::Initialize() {
  comparedMode_ = false;
  assetBundleLoader = InstalledBundleLoader();
  isAssetBundleLoadMode = bool(assetBundleLoader);
  isResourceLoadMode = !isAssetBundleLoadMode;
  if (!assetBundleLoader) return;
  assetBundleLoader->OnBundleLoaded += {this, &Model::OnBundleLoaded};
  assetBundleLoader->OnBundleUnloaed += {this, &Model::OnBundleUnloaed};
  for (const auto& bundle : assetBundleLoader->OpenBundles()) OnBundleLoaded(*bundle);
}

void Model::OnBundleLoaded(RuntimeBundleInfo& obj) {
  // A new id gets an empty slot here and then a pooled record. An id kept from a comparison still
  // has its record, which is refilled, so a bundle reopened meanwhile is measured against its old
  // baseline.
  auto& record = runtimeBundleDataMap[obj.BundleId()];
  if (!record) record = runtimeMonitorDataPool.Spawn();
  record->Fill(obj);
  if (OnBundleLoadedHandle) OnBundleLoadedHandle();
}

void Model::OnBundleUnloaed(RuntimeBundleInfo& obj) {
  const auto found = runtimeBundleDataMap.find(obj.BundleId());
  // An earlier listener may have reopened the bundle: then the record belongs to the new one.
  if (found != runtimeBundleDataMap.end() && found->second->runtimeBundleInfo.Get() == &obj) {
    found->second->runtimeBundleInfo = nullptr;
    if (!comparedMode_) RecycleNullData(&obj);
  }
  if (OnBundleUnLoadHandle) OnBundleUnLoadHandle(obj);
}

void Model::RecycleNullData(const RuntimeBundleInfo* obj) {
  const auto recycle = [this](auto entry) {
    // The record is moved out before its entry is erased. Erasing yields the next entry, which
    // lets the loop below go on while it removes.
    runtimeMonitorDataPool.Recycle(std::move(entry->second));
    return runtimeBundleDataMap.erase(entry);
  };
  if (obj) {
    const auto found = runtimeBundleDataMap.find(obj->BundleId());
    if (found != runtimeBundleDataMap.end()) recycle(found);
    return;
  }
  for (auto entry = runtimeBundleDataMap.begin(); entry != runtimeBundleDataMap.end();)
    entry = entry->second->IsNull() ? recycle(entry) : std::next(entry);
}

void Model::ResetRuntimeMonitorData() {
  baseRuntimeBundleDataMap.clear();
  runtimeBundleDataMap.clear();
}

// ---- comparing ----

Model::RuntimeCounter Model::RuntimeCounter::Of(const ABRuntimeMonitorData& data) {
  return {data.ID, data.WeakBindCount(), data.ReferenceCount(), data.WaitLoadCount()};
}

void Model::OnComparisonModeChange(bool isOn) {
  comparedMode_ = isOn;
  baseRuntimeBundleDataMap.clear();
  // Records without a bundle must go before the baseline is taken, since RuntimeCounter::Of reads
  // live counts and throws on them.
  RecycleNullData(nullptr);
  if (!isOn) return;
  for (const auto& [id, record] : runtimeBundleDataMap)
    baseRuntimeBundleDataMap[id] = RuntimeCounter::Of(*record);
}

ABStatusType Model::GetABStatus(int id) const {
  const auto record = runtimeBundleDataMap.find(id);
  if (record == runtimeBundleDataMap.end()) return ABStatusType::None;
  if (record->second->IsNull()) return ABStatusType::Error;
  // With a baseline of 2 references for bundle 7, a count of 3 gives Change, and 2 gives None if
  // the other counts agree too. A bundle first opened after the baseline has no entry and gives
  // Add.
  const auto base = baseRuntimeBundleDataMap.find(id);
  if (base == baseRuntimeBundleDataMap.end()) return ABStatusType::Add;
  return base->second.Equals(*record->second) ? ABStatusType::None : ABStatusType::Change;
}

// ---- assets ----

void Model::RefreshABResMonitorData() {
  for (auto& [id, record] : runtimeResMonitorDataMap) runtimeResMonitorDataPool.Recycle(std::move(record));
  runtimeResMonitorDataMap.clear();
  if (!assetBundleLoader) return;
  for (const auto& [bundleId, bundle] : loadedBundleMap()) {
    for (const AssetInfo& asset : bundle->info.assetInfos) {
      // An asset id listed by two open bundles shares one record, which ends up naming the bundle
      // visited last.
      auto& record = runtimeResMonitorDataMap[asset.id];
      if (!record) record = runtimeResMonitorDataPool.Spawn();
      record->AssetID = asset.id;
      record->RuntimeBundleID = bundleId;
      record->CacheName = record->CacheLoadPath = asset.loadPath.View();
    }
  }
}

// Two bundles that cache the sub-assets of 3 assets and of none give 1 here and 3 in
// SubAssetsPoolCount.
int Model::BundleSubAssetsCachePoolCount() const {
  return int(std::ranges::count_if(loadedBundleMap(),
                                   [](const auto& entry) { return !entry.second->subAssetCache.empty(); }));
}

int Model::SubAssetsPoolCount() const {
  std::size_t count = 0;
  for (const auto& [id, bundle] : loadedBundleMap()) count += bundle->subAssetCache.size();
  return int(count);
}

}  // namespace Engine::Bundle
