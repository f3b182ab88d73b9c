#include "sdk/client/net/addresses.h"

#include <fmt/core.h>

#include "base/trim.h"
#include "sdk/client/cache.h"
#include "sdk/client/log.h"
#include "sdk/client/net/envelope.h"
#include "sdk/client/net/network.h"
#include "sdk/client/sdk_impl.h"
#include "sdk/client/ui/text_codes.h"

namespace VandSpace {
namespace {

enum Host { Center, Role, Unknown };
enum Need { Required, Optional };

struct Address {
  std::string VandSDKUrls::* field;
  Host host;
  std::string_view path;  // of the centre: between "/api/p<channel>/" and "/o_system/<system>"
  std::string_view key;  // in the server's reply
  Need need = Required;
};

using Urls = VandSDKUrls;
constexpr Address kAddresses[] = {
    {&Urls::Get_Hotupdate_Info_Url, Center, "dynamic_update", "dynamic_update_url"},
    {&Urls::Login_Channel_Url, Center, "login_three", "login_three_url"},
    {&Urls::Get_Maintenance_Notice_Url, Center, "notice_list", "notice_list_url"},
    {&Urls::Get_Server_List_Url, Center, "server_list", "server_list_url"},
    {&Urls::Get_Server_Status_Url, Center, "server", "server_url"},
    {&Urls::Login_Game_Server_Url, Center, "login", "login_server_url"},
    {&Urls::Get_Product_List_Url, Center, "goods_list", "goods_list_url"},
    {&Urls::Create_Order_Url, Center, "create_order", "create_order_url"},
    {&Urls::Pay_Callback_Url, Center, "payback", "payback_url"},
    {&Urls::Get_Char_Num_Of_Server_Url, Center, "server_user_num", "server_user_num_url", Optional},
    {&Urls::Delete_Account_Url, Center, "delete_account", "delete_account_url", Optional},
    {&Urls::Channel_Extra_Url, Center, "channel_extra", "channel_extra_url", Optional},
    {&Urls::Get_User_Info_Url, Role, "/roles/role/info", "get_user_role_info_url"},
    {&Urls::Report_Role_Info_Url, Role, "/roles/report/role_info", "report_user_role_info_url"},
    {&Urls::Report_User_Login_Url, Role, "/roles/report/login", "report_user_login_url"},
    {&Urls::Get_Lately_Login_Url, Role, "/roles/role/lately", "get_lately_login_url"},
    {&Urls::Unbind_Char_Url, Role, "/roles/role/unbind_role", "unbind_role_url", Optional},
    {&Urls::SY_Login_Url, Unknown, "", "sy_login_url", Optional},
};

void KeepAddresses(const Dictionary& told) {  // all of them, or none and throws
  Urls urls = Urls::Get();
  for (const Address& address : kAddresses) {
    const bool absent = address.need == Optional && !told.contains(address.key);
    urls.*address.field = absent ? "" : TextOf(told.at(address.key));
  }
  const Dictionary &channel = told.at("channel_id"), &extra = told.at("extra");
  Urls::Get() = std::move(urls);
  VandSDKCache::Get().channel_id = TextOf(channel);
  VandSDKCache::Get().GameExtraData = JsonOf(extra);
}

void FailInit(const Ticket& ticket, std::string_view why) {
  Log::e(why);
  ReportResult(ticket, VandSDKCode::Init_Fail, VandTextCode::INIT_FAIL);
}

void OnAddresses(const Ticket& ticket, std::string_view reply) {
  VandNetworkBean bean = VandNetworkBean::Parse(reply);
  if (!bean.IsSuccess()) return ReportResult(ticket, VandSDKCode::Init_Fail, bean.Msg);
  try {
    KeepAddresses(VandUtils::ParseUrls(bean.Data));
  } catch (const std::exception& error) {
    return FailInit(ticket, error.what());
  }
  ReportResult(ticket, VandSDKCode::Init_Suc_To_Game, VandSDKCache::Get().GameExtraData);
}

}  // namespace

void VandSDKUrls::GenerateUrls(std::string_view channelId, std::string_view systemTag) {
  for (std::string* domain : {&Center_Domain, &Role_Domain}) *domain = platform::TrimEnd(*domain, '/');
  for (const auto& [field, host, path, key, need] : kAddresses) {
    if (host == Role) this->*field = Role_Domain + std::string(path);
    if (host == Center)
      this->*field = fmt::format("{}/api/p{}/{}/o_system/{}", Center_Domain, channelId, path, systemTag);
  }
}

void GetVandSDKUrl(const Ticket& ticket) {
  const auto onError = [ticket](std::string_view error) {
    FailInit(ticket, fmt::format("init vand sdk error:get vand sdk url error {}", error));
  };
  VandNetwork::Instance()->DoGet(
      Urls::Get().Init_Url, [ticket](std::string_view reply) { OnAddresses(ticket, reply); }, onError, true,
      true);
}

Dictionary VandUtils::ParseUrls(Dictionary& data) {
  Dictionary flat = Dictionary::object();
  const auto add = [&](const std::string& name, Dictionary value) {
    if (!flat.emplace(name, std::move(value)).second)
      throw std::invalid_argument("the address " + name + " comes twice");
  };
  for (const Dictionary& group : data.at("urls")) {
    if (!group.contains("host")) continue;
    for (const auto& [name, path] : group.items())
      if (name != "host") add(name, TextOf(group["host"]) + TextOf(path));
  }
  data.erase("urls");
  for (const auto& [name, value] : data.items()) add(name, value);
  return flat;
}

}  // namespace VandSpace
