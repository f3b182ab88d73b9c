// What the asset monitor asks about the bundle loader and its bundles. Nothing here changes them.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/object.h"

namespace Engine::Bundle {

class AssetBundleLoader;
class RuntimeBundleInfo;

enum class ABStatusType : std::int32_t { None, Add, Change, Remove, Error };  // against a baseline
enum class RuntimeBundleInfoLoadType : std::int32_t { None, NotLoaded, Loading, Loaded, Uninstall };

struct AssetData {  // a row of a bundle's cached assets
  bool IsAsset = false;  // else a heading or a marker
  std::string Name, Path = {};
};

namespace ResourceMonitorUtils {

// Of the asset `id`, which the bundle lists: NotLoaded while it is asked for, Loaded while the bundle is
// open.
RuntimeBundleInfoLoadType GetAssetTypeByID(const AssetBundleLoader* loader, int id, int bundleId);
RuntimeBundleInfoLoadType GetAssetinfoLoadType(const AssetBundleLoader& loader, int id, int bundleId);

std::string ClassNameOf(const platform::Object& object);  // without its namespaces
std::vector<AssetData> ParsingRuntimeBundleInfo(const RuntimeBundleInfo& info, bool needTitle);
inline std::string GetResourcePathByID(int /*resID*/) { return "Can not find"; }

// How long ago that was, in words; beyond 60 days, its date. `dt`: milliseconds since 1970.
std::string DateStringFromNow(std::int64_t dt);

}  // namespace ResourceMonitorUtils
}  // namespace Engine::Bundle
