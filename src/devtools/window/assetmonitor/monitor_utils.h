// Read-only queries of the asset monitor about the bundle loader and its bundles.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/object.h"

namespace Engine::Bundle {

class AssetBundleLoader;
class RuntimeBundleInfo;

enum class ABStatusType : std::int32_t { None, Add, Change, Remove, Error };  // compared with a baseline
enum class RuntimeBundleInfoLoadType : std::int32_t { None, NotLoaded, Loading, Loaded, Uninstall };

struct AssetData {  // a row of a bundle's cached assets
  bool IsAsset = false;  // false: a heading or a marker
  std::string Name, Path = {};
};

namespace ResourceMonitorUtils {

// State of the asset `id` in the bundle `bundleId`: NotLoaded while its load is unfinished, else Loaded if
// the bundle is open.
RuntimeBundleInfoLoadType GetAssetTypeByID(const AssetBundleLoader* loader, int id, int bundleId);
RuntimeBundleInfoLoadType GetAssetinfoLoadType(const AssetBundleLoader& loader, int id, int bundleId);

std::string ClassNameOf(const platform::Object& object);  // without its namespaces
std::vector<AssetData> ParsingRuntimeBundleInfo(const RuntimeBundleInfo& info, bool needTitle);
inline std::string GetResourcePathByID(int /*resID*/) { return "Can not find"; }

// How long ago `dt` was, in words; after 60 days, its date. `dt`: milliseconds since 1970.
std::string DateStringFromNow(std::int64_t dt);

}  // namespace ResourceMonitorUtils
}  // namespace Engine::Bundle
