/*
 * Reads the bundle loader's maps and a bundle's caches and turns them into states and text for the
 * asset monitor's pages, without changing them.
 */
#include "devtools/window/assetmonitor/monitor_utils.h"

#include <fmt/format.h>

#include <algorithm>
#include <typeinfo>

#include "assets/bundle/loader.h"
#include "base/clock.h"
#include "base/date_text.h"

namespace Engine::Bundle::ResourceMonitorUtils {

using LoadType = RuntimeBundleInfoLoadType;

namespace {

template <class Cache>
std::vector<int> AssetIdsOf(const Cache& cache) {  // in order, so that rows keep their places
  std::vector<int> ids;
  for (const auto& entry : cache) ids.push_back(entry.first);
  std::ranges::sort(ids);
  return ids;
}

}  // namespace

std::string ClassNameOf(const platform::Object& object) {
  const std::string name = platform::ReadableName(typeid(object));
  // Without a colon, rfind gives npos, and adding 1 wraps to 0, which keeps the whole name. "A::B"
  // gives "B".
  return name.substr(name.rfind(':') + 1);
}

LoadType GetAssetinfoLoadType(const AssetBundleLoader& loader, int id, int bundleId) {
  // Checked first, since an open bundle may still have assets whose load is unfinished.
  if (loader.uncompleteLoadAssetsMap.contains(id)) return LoadType::NotLoaded;
  return loader.loadedBundleMap.contains(bundleId) ? LoadType::Loaded : LoadType::None;
}

LoadType GetAssetTypeByID(const AssetBundleLoader* loader, int id, int bundleId) {
  if (!loader) return LoadType::None;
  const LoadType type = GetAssetinfoLoadType(*loader, id, bundleId);
  // A pending request decides only if the earlier checks gave None, so an asset of an open bundle
  // does not become Loading here.
  return type == LoadType::None && loader->loadingAssetRequests.contains(id) ? LoadType::Loading : type;
}

std::vector<AssetData> ParsingRuntimeBundleInfo(const RuntimeBundleInfo& info, bool needTitle) {
  std::vector<AssetData> rows;
  const auto addAsset = [&](const std::string& text) { rows.push_back({true, "    " + text, "我是路径"}); };

  if (needTitle) rows.push_back({false, "主资源列表"});
  // This marker depends on the main assets alone and appears even without titles. Cached assets
  // that turn out null are skipped below.
  if (info.mainAssetCache.empty()) rows.push_back({false, "    空"});
  for (const int id : AssetIdsOf(info.mainAssetCache))
    if (const Asset asset = info.mainAssetCache.at(id))
      addAsset(fmt::format("{} ({})", platform::NameOfAsset(asset), ClassNameOf(*asset)));

  if (needTitle && !info.subAssetCache.empty()) rows.push_back({false, "子资源列表"});
  for (const int id : AssetIdsOf(info.subAssetCache))
    for (const Asset asset : info.TryLoadSubAssetsCache(id)) addAsset(platform::NameOfAsset(asset));
  return rows;
}

std::string DateStringFromNow(std::int64_t dt) {
  constexpr std::int64_t kMinute = 60'000, kHour = 60 * kMinute, kDay = 24 * kHour;
  // The limits are tested from the longest down, and each must be exceeded: 90 minutes give one
  // hour, but exactly 60 minutes still read as 60 minutes. Ten days fall under one week. A time in
  // the future gives a negative span and ends as one minute.
  const std::int64_t span = platform::UnixMilliseconds() - dt;
  if (span > 60 * kDay) return platform::DateText(platform::LocalTime(dt));
  if (span > 30 * kDay) return "1个月前";
  if (span > 14 * kDay) return "2周前";
  if (span > 7 * kDay) return "1周前";
  if (span > kDay) return fmt::format("{}天前", span / kDay);
  if (span > kHour) return fmt::format("{}小时前", span / kHour);
  return span > kMinute ? fmt::format("{}分钟前", span / kMinute) : "1分钟前";
}

}  // namespace Engine::Bundle::ResourceMonitorUtils
