#include "application/global_cache.h"

#include <fmt/core.h>

#include "base/log.h"
#include "base/secrets.h"

platform::Any GlobalCacheData::Get(eCacheDefine key, bool remove) {
  const auto found = cacheMap.find(key);
  if (found == cacheMap.end()) return {};
  return remove ? cacheMap.extract(found).mapped() : found->second;
}

void GlobalCacheData::Set(eCacheDefine key, platform::Any value) {
  platform::LogMasked(
      fmt::format("GlobalCacheData 设置 Key = {0}，value = {1}", platform::NameOf(key), value.ToString()));
  cacheMap[key] = std::move(value);
}

DESCRIBE_ENUM(eCacheDefine, SDKInit, SDKIsTest)
