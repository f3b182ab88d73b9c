// What start-up learns and later steps need; it lasts as long as the program. Main thread only.
#pragma once

#include <map>

#include "base/any.h"

enum class eCacheDefine : int {
  SDKInit = 1,  // the text of "HotResCfg" in the SDK's extra data, for the update
  SDKIsTest
};

class GlobalCacheData {
 public:
  static platform::Any Get(eCacheDefine key, bool remove);  // empty when it isn't set
  static void Set(eCacheDefine key, platform::Any value);

 private:
  static inline std::map<eCacheDefine, platform::Any> cacheMap;
};
