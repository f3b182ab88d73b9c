// The SDK as the game's adapters call it. Most operations end in a result for the listeners: sdk_impl.h.
// The phone's services are tools/tool_sdk.h.
#pragma once

#include "sdk/client/constants.h"
#include "sdk/client/sdk_impl.h"

namespace VandSpace {

class VandSDK {
 public:
  using Text = platform::Text;
  static inline bool IsDebug = false;

  static void SetListener(std::shared_ptr<VandSDKListener> listener) {
    Impl().SetListener(std::move(listener));
  }
  static void Init(bool isDebug, std::string_view initUrl = {});
  static void GetInitExtraData() { Impl().GetInitExtraData(); }
  static void GetAppInfo() { Impl().GetAppInfo(); }

  static void Logout();  // ends in Logout_Suc also where the channel has no logout
  static bool SwitchLogin() { return Impl().SwitchLogin(); }
  static bool Exit() { return Impl().Exit(); }  // false: the channel has no way out of its own
  static Dictionary GetUserInfo();

  static void SetLanguage(VandLangEnum language) { SetLanguage(VandLangCode::GetLangCodeMap().at(language)); }
  static void SetLanguage(std::string_view language);
  static std::string GetLanguage();

  static Text GetChannelId() { return Impl().GetChannelId(); }
  static Text GetSubChannelId() { return Impl().GetSubChannelId(); }
  static Text ExtendFunc(std::string_view funcName, const Dictionary& dictionary) {  // which may be null
    return Impl().ExtendFuc(funcName, dictionary);
  }
  static Text ExtendFuncWithJson(std::string_view extendData) { return Impl().ExtendFuc(extendData); }

 private:
  static VandSDKImpl& Impl() { return VandSDKImpl::GetInstance(); }
};

}  // namespace VandSpace
