#include "sdk/client/net/data_sdk.h"

#include <fmt/core.h>

#include "platform/device/device.h"
#include "platform/device/http.h"
#include "platform/device/preferences.h"
#include "sdk/client/cache.h"
#include "sdk/client/download/patch_folder.h"
#include "sdk/client/net/envelope.h"
#include "sdk/client/net/network.h"
#include "sdk/client/net/operation.h"
#include "sdk/client/net/signing.h"
#include "sdk/client/sdk_impl.h"
#include "sdk/client/tools/tool_sdk.h"
#include "sdk/client/ui/text_codes.h"
#include "sdk/client/utils.h"

namespace VandSpace {
namespace {

using Urls = VandSDKUrls;
using Code = VandSDKCode;
using namespace VandTextCode;

constexpr ServerOperation kExtraData{.address = &Urls::Channel_Extra_Url,
                                     .success = Code::Get_Init_Extra_Data_Suc,
                                     .failure = Code::Get_Init_Extra_Data_Fail};
constexpr ServerOperation kNotices{.address = &Urls::Get_Maintenance_Notice_Url,
                                   .success = Code::Get_Game_Notices_Suc,
                                   .failure = Code::Get_Game_Notices_Fail};
constexpr ServerOperation kLogin{.address = &Urls::Login_Game_Server_Url,
                                 .showLoading = true,
                                 .success = Code::Login_Game_Server_Suc,
                                 .failure = Code::Login_Game_Server_Fail,
                                 .unreadable = LOGIN_FAIL,
                                 .exceptionLevel = Log::LogType::Warn};
constexpr ServerOperation kProducts{.address = &Urls::Get_Product_List_Url,
                                    .showLoading = true,
                                    .success = Code::Get_Product_List_To_Native,
                                    .failure = Code::Get_Product_List_Fail,
                                    .unreadable = VandNetworkBean::kUnreadable};
constexpr ServerOperation kUnbind{.address = &Urls::Unbind_Char_Url,
                                  .showLoading = true,
                                  .success = Code::Unbind_Char_Suc,
                                  .failure = Code::Unbind_Char_Fail,
                                  .refused = UNBIND_CHARACTER_FAIL,
                                  .unreached = UNBIND_CHARACTER_FAIL,
                                  .warning = "unbind fail: "};
constexpr ServerOperation kDelete{.address = &Urls::Delete_Account_Url,
                                  .showLoading = true,
                                  .success = Code::Delete_Account_Suc,
                                  .failure = Code::Delete_Account_Fail,
                                  .refused = DELETE_ACCOUNT_FAIL,
                                  .unreached = DELETE_ACCOUNT_FAIL,
                                  .warning = "delete account fail: "};

// Returns true, and reports a failure, if the account in the cache isn't the one that the game played when it
// asked: it would suffer what is asked in the other's name.
bool HitsAnother(const ServerOperation& operation, const Ticket& ticket, std::string_view player) {
  const bool hits = VandSDKCache::Get().vand_uid != player;
  if (hits) ReportResult(ticket, operation.failure, NEED_LOGIN);
  return hits;
}

Dictionary BiParams() {
  const platform::DeviceFacts& device = platform::Device();
  const VandSDKCache& cache = VandSDKCache::Get();
  ToolSDK& tools = ToolSDK::GetInstance();
  return {{"channel_id", cache.channel_id},
          {"phone_device", device.uniqueId},
          {"phone_name", device.model},
          {"phone_memory", std::to_string(device.memoryMegabytes)},
          {"phone_os_vsn", ValueOf(tools.GetOSVersion())},
          {"phone_os", "Android"},
          {"phone_operator", ValueOf(tools.GetCarrierType())},
          {"phone_network", ValueOf(tools.GetNetworkType())},
          {"platform_user_id", cache.vand_uid},
          {"server_id", cache.server_id},
          {"channel_uid", cache.channel_uid}};
}

std::string WithOneLoginUrl(Dictionary& data) {
  if (!data.contains("game_login_params")) return JsonOf(data);
  std::string url = TextOf(data.at("game_login_url"));
  const Dictionary& params = data["game_login_params"];
  if (!params.is_object()) throw std::invalid_argument("game_login_params is no object");
  if (!params.empty()) {
    url += url.find('?') == url.npos ? "?" : url.ends_with('?') || url.ends_with('&') ? "" : "&";
    url += QueryOf(params, platform::EscapeForm, platform::EscapeForm);
  }
  data["game_login_url"] = url;
  data.erase("game_login_params");
  return JsonOf(data);
}

void ReportLogin(const Dictionary& who) {
  VandNetwork::Instance()->DoPost(
      Urls::Get().Report_User_Login_Url, who,
      [](std::string_view result) { Log::w(fmt::format("cur server login report suc:{}", result)); },
      [](std::string_view error) { Log::w(fmt::format("cur server login report fail:{}", error)); }, false,
      true);
}

std::string KeepProducts(const Ticket& ticket, const Dictionary& data) {
  const std::string list = JsonOf(data.at("product_list"));
  if (ticket.Overtake()) VandSDKCache::Get().Product_List = list;
  return R"({"product_list":)" + list + "}";
}

Dictionary AppInfo() {
  const platform::DeviceFacts& device = platform::Device();
  ToolSDK& tools = ToolSDK::GetInstance();
  return {{"device_id", device.uniqueId},
          {"device_name", device.name},
          {"device_type", device.deviceType},
          {"device_model", device.model},
          {"package_name", device.appIdentifier},
          {"app_name", device.productName},
          {"app_version", device.appVersion},
          {"app_hot_update_version", platform::Preferences::GetString(PatchFolder::LOCAL_HOT_VERSION)},
          {"channel_id", VandSDKCache::Get().channel_id},
          {"carrier_type", tools.GetCarrierType().View()},
          {"network_type", tools.GetNetworkType().View()},
          {"app_versionCode", std::to_string(tools.GetVersionCode())}};
}

}  // namespace

void DataSDK::GetInitExtraData(const Ticket& ticket) { kExtraData.Get(ticket); }

void DataSDK::GetGameNotices(const Ticket& ticket, std::string_view langCode) {
  kNotices.Post(ticket, {{"lang_code", langCode}});
}

void DataSDK::LoginGameServer(const Ticket& ticket, std::string_view player, std::string_view serverId,
                              const Dictionary& loginServerExtras) {
  VandSDKCache& cache = VandSDKCache::Get();
  if (!cache.IsChannelLogin()) Log::w("登录服务器失败，未进行渠道登录");
  if (kLogin.NeedLogin(ticket) || HitsAnother(kLogin, ticket, player)) return;
  cache.server_id = serverId;
  // Read now: another account may have logged in when the answer comes.
  const Dictionary who{
      {"channel_id", cache.channel_id}, {"server_id", serverId}, {"vand_uid", cache.vand_uid}};
  kLogin.Post(ticket,
              {{"server_id", serverId},
               {"vand_uid", cache.vand_uid},
               {"crc", cache.crc},
               {"fangchenmi_flag", cache.fangchenmi_flag},
               {"sdk_extension", JsonOf(loginServerExtras)},
               {"bi_params", JsonOf(BiParams())}},
              &WithOneLoginUrl, [who] { ReportLogin(who); });
}

void DataSDK::GetProductList(const Ticket& ticket, std::string_view langCode,
                             const platform::Text& currencyCode) {
  const VandSDKCache& cache = VandSDKCache::Get();
  if (VandUtils::IsBlank(cache.server_id)) return ReportResult(ticket, kProducts.failure, NEED_LOGIN);
  if (kProducts.NeedLogin(ticket)) return;
  Dictionary fields{{"server_id", cache.server_id}, {"lang_code", langCode}};
  if (currencyCode) fields["currency"] = currencyCode.View();
  kProducts.Post(ticket, std::move(fields),
                 [ticket](const Dictionary& data) { return KeepProducts(ticket, data); });
}

void DataSDK::ReportRoleInfoToGameServer(const VandRoleInfo& roleInfo) {
  const VandSDKCache& cache = VandSDKCache::Get();
  VandNetwork::Instance()->DoPost(
      Urls::Get().Report_Role_Info_Url,
      {{"channel_id", ValueOf(VandSDKImpl::GetInstance().GetChannelId())},
       {"vand_uid", cache.vand_uid},
       {"first_server_id", cache.first_server_id.empty() ? cache.server_id : cache.first_server_id},
       {"role_id", ValueOf(roleInfo.RoleId)},
       {"role_name", ValueOf(roleInfo.RoleName)},
       {"role_level", ValueOf(roleInfo.RoleLevel)},
       {"game_server_id", cache.GetGameServerId(roleInfo.ServerId)},
       {"server_id", cache.server_id},
       {"server_name", ValueOf(roleInfo.ServerName)},
       {"time", std::to_string(VandUtils::GetTimestamp())},
       {"extra", ValueOf(roleInfo.Extra)}},
      {}, {}, false, true);
}

void DataSDK::UnbindCharacter(const Ticket& ticket, std::string_view player, std::string_view serverId,
                              std::string_view charId, std::string_view serverPath) {
  if (HitsAnother(kUnbind, ticket, player)) return;
  kUnbind.Post(ticket,
               {{"server_id", serverId},
                {"role_id", charId},
                {"notify_path", serverPath},
                {"channel_id", VandSDKCache::Get().channel_id}},
               [](Dictionary&) { return std::string(UNBIND_CHARACTER_SUC); });
}

void DataSDK::DeleteAccount(const Ticket& ticket) {
  const std::string& player = VandSDKImpl::GetInstance().ToldAccount();
  if (kDelete.NeedLogin(ticket) || HitsAnother(kDelete, ticket, player)) return;
  kDelete.Post(ticket, Dictionary::object(), [](Dictionary&) { return std::string(DELETE_ACCOUNT_SUC); });
}

void DataSDK::GetAppInfo(const Ticket& ticket) {
  std::string info;
  try {
    info = JsonOf(AppInfo());
  } catch (const std::exception& error) {
    return ReportResult(ticket, VandSDKCode::Get_App_Info_Fail, error.what());
  }
  ReportResult(ticket, VandSDKCode::Get_App_Info_Suc, info);
}

}  // namespace VandSpace
