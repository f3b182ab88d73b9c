// Asynchronous loads of assets. All callers for one asset share one request while it loads, and are answered
// in the order they came. The loader runs the requests.
#pragma once

#include <string>
#include <vector>

#include "assets/asset_loader.h"
#include "assets/bundle/database.h"

namespace Engine::Bundle {

class RuntimeBundleInfo;

struct LoadAssetAsyncRequest : platform::SharedObject {
  // What a caller gets: one asset, or all sub-assets.
  struct Answer {
    Ambrel::Asset asset;
    Ambrel::Assets assets;
    bool IsEmpty() const { return !asset && assets.size() == 0; }
  };

  // One caller.
  struct AssetRequest {
    Ambrel::BindId bindId = Ambrel::kNoBinding;
    int assetBindId = -1;
    std::string subAssetName;  // empty: the main asset
    bool loadAllSubAssets = false;
    Ambrel::AssetCallback singleFileCallback;
    Ambrel::AssetsCallback loadSubAssetsCallback;
    double requestTime = 0;
    platform::Ref<Ambrel::IAssetLoadMonitor> monitor;  // installed when the request was made

    bool WantsSubAssets() const { return loadAllSubAssets || !subAssetName.empty(); }
    Answer FromCache(const RuntimeBundleInfo& bundle, int assetId) const;
    void Report(std::string_view assetPath, bool syncLoad, const Answer& answer, double waitTime,
                double loadTime) const;
    void ReportAtOnce(std::string_view assetPath, const Answer& answer) const;
    void Call(const Answer& answer, Ambrel::BindId binding) const;
  };

  std::string assetPath;  // as the first caller wrote it
  AssetInfo assetInfo;
  platform::Ref<RuntimeBundleInfo> runtimeBundleInfo;
  bool containsLoadSubAsset = false;
  std::vector<AssetRequest> requests;
};

}  // namespace Engine::Bundle
