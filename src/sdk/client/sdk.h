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
  static void GetInitExtraData() {
    Impl().AskServerInTurn("GetInitExtraData", VandSDKCode::Get_Init_Extra_Data_Suc,
                           &IData::GetInitExtraData);
  }
  static void GetAppInfo() {
    Impl().AskServer("GetAppInfo", VandSDKCode::Get_App_Info_Suc, &IData::GetAppInfo);
  }

  static void LoginChannel() { Impl().LoginChannel(); }
  static void Logout() { Impl().Logout(); }
  static bool SwitchLogin() { return Impl().SwitchLogin(); }
  static bool Exit() { return Impl().Exit(); }  // false when the channel can't: then call ShowExitDialog
  static void ShowExitDialog() { Impl().ShowExitDialog(); }
  static Dictionary GetUserInfo();
  static void DeleteAccount() {
    Impl().AskServer("DeleteAccount", VandSDKCode::Delete_Account_Suc, &IData::DeleteAccount);
  }

  static void GetGameNotices(VandLangEnum language) { GetGameNotices(CodeOf(language)); }
  static void GetGameNotices(Text langCode) { Impl().GetGameNotices(std::move(langCode)); }
  static void GetRecentServerAndRole() {
    Impl().AskServerInTurn("GetRecentServerAndRole", VandSDKCode::Get_Recent_Server_And_Role_Suc,
                           &IData::GetRecentServerAndRole);
  }
  static void GetServerList(bool getRoleInfo) {
    Impl().AskServerInTurn("GetServerList", VandSDKCode::Get_Server_List_Suc, &IData::GetServerList,
                           getRoleInfo);
  }
  static void GetServer(std::string serverId, std::vector<std::string> otherIds = {}) {
    Impl().AskServerInTurn("GetServer", VandSDKCode::Refresh_Server_Info_Suc, &IData::GetServer,
                           std::move(serverId), std::move(otherIds));
  }
  static void GetServerCharNum(std::vector<std::string>& serverIds) {
    Impl().AskServer("getCharNumOfServer", VandSDKCode::Get_CharNum_Of_Server_Suc, &IData::GetServerCharNum,
                     serverIds);
  }
  static void LoginServer(std::string serverId) { Impl().LoginServer(std::move(serverId)); }
  static void ReportRoleInfo(const VandRoleInfo& roleInfo) { Impl().ReportRoleInfo(roleInfo); }
  static void ReportRoleInfo(std::string_view jsonData) { Impl().ReportRoleInfo(jsonData); }
  static void UnbindCharacter(std::string serverId, std::string roleId, std::string serverPath) {
    Impl().AskServerInTurn("UnbindCharacter", VandSDKCode::Unbind_Char_Suc, &IData::UnbindCharacter,
                           Impl().ToldAccount(), std::move(serverId), std::move(roleId),
                           std::move(serverPath));
  }

  static void GetProductList(VandLangEnum language) { GetProductList(CodeOf(language)); }
  static void GetProductList(VandLangEnum language, VandCurrencyEnum currency) {
    GetProductList(CodeOf(language), VandCurrencyCode::GetLangCodeMap().at(currency));
  }
  static void GetProductList(Text langCode, Text currencyCode = {}) {
    Impl().GetProductList(std::move(langCode), std::move(currencyCode));
  }
  static void Pay(VandPayInfo payInfo) { Impl().Pay(std::move(payInfo)); }
  static void Pay(std::string_view jsonData) { Impl().Pay(jsonData); }

  static void GetHotUpdateInfo() { Impl().GetHotUpdateInfo(); }
  static void GetHotUpdateInfo2() { Impl().GetHotUpdateInfo2(); }
  static void GetGameResUpdataInfo(std::string version) { Impl().GetGameResUpdataInfo(std::move(version)); }
  static void StartHotUpdate() { Impl().StartHotUpdate(); }
  static void StartHotUpdate2() { Impl().StartHotUpdate2(); }
  static void StartDownloadGameRes() { Impl().StartDownloadGameRes(); }
  static std::string GetHotCacheDir() { return VandSDKImpl::GetHotCacheDir(); }
  static std::string GetHotCacheDir2() { return GetHotCacheDir(); }
  static std::string GetGameResCacheDir() { return GetHotCacheDir(); }
  static void ClearCache() { VandSDKImpl::ClearCache(); }

  static void SetLanguage(VandLangEnum language) { SetLanguage(CodeOf(language)); }
  static void SetLanguage(std::string_view language);
  static std::string GetLanguage();

  static Text GetChannelId() { return Impl().GetChannelId(); }
  static Text GetSubChannelId() { return Impl().GetSubChannelId(); }
  static Text ExtendFunc(std::string_view funcName, const Dictionary& dictionary) {  // which may be null
    return Impl().ExtendFuc(funcName, dictionary);
  }
  static void RequestExtendFunc(std::string_view funcName, const Dictionary& dictionary) {
    Impl().RequestExtendFuc(funcName, dictionary);
  }
  static Text ExtendFuncWithJson(std::string_view extendData) { return Impl().ExtendFuc(extendData); }

 private:
  static VandSDKImpl& Impl() { return VandSDKImpl::GetInstance(); }
  static std::string_view CodeOf(VandLangEnum language) {
    return VandLangCode::GetLangCodeMap().at(language);
  }
};

}  // namespace VandSpace
