#include "sdk/client/sdk.h"

#include "base/json_tree.h"
#include "base/methods.h"
#include "sdk/client/cache.h"
#include "sdk/client/log.h"
#include "sdk/client/ui/localization.h"

namespace VandSpace {

void VandSDK::Init(bool isDebug, std::string_view initUrl) {
  IsDebug = isDebug;
  AtSdkEnd([] { Log::EnableLog(IsDebug = false); });
  Impl().Init(isDebug, initUrl);
}

Dictionary VandSDK::GetUserInfo() {
  const VandSDKCache& cache = VandSDKCache::Get();
  return {{"vand_uid", cache.vand_uid}, {"channel_uid", cache.channel_uid}};
}

void VandSDK::SetLanguage(std::string_view language) { VandLocalizationManager::SetLanguage(language); }
std::string VandSDK::GetLanguage() { return VandLocalizationManager::GetLanguage(); }

// For scripts, which know the game's language; all else they ask for by command.
DESCRIBE(VandSDK) {
  METHODS(GetLanguage);
  METHOD("SetLanguage", [](std::string_view language) { VandSDK::SetLanguage(language); });
}

}  // namespace VandSpace
