#include "sdk/client/sdk.h"

#include "base/json_tree.h"
#include "sdk/client/cache.h"
#include "sdk/client/log.h"
#include "sdk/client/ui/localization.h"
#include "sdk/client/ui/text_codes.h"

namespace VandSpace {

void VandSDK::Init(bool isDebug, std::string_view initUrl) {
  IsDebug = isDebug;
  AtSdkEnd([] { Log::EnableLog(IsDebug = false); });
  Impl().Init(isDebug, initUrl);
}

void VandSDK::Logout() {
  if (!Impl().Logout()) ReportResult(VandSDKCode::Logout_Suc, VandTextCode::LOGOUT_SUC);
}

Dictionary VandSDK::GetUserInfo() {
  const VandSDKCache& cache = VandSDKCache::Get();
  return {{"vand_uid", cache.vand_uid}, {"channel_uid", cache.channel_uid}};
}

void VandSDK::SetLanguage(std::string_view language) { VandLocalizationManager::SetLanguage(language); }
std::string VandSDK::GetLanguage() { return VandLocalizationManager::GetLanguage(); }

}  // namespace VandSpace
