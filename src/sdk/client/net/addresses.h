// The addresses of the SDK server's operations. None is built in: they follow from the channel's two domains,
// or the server sends them.
#pragma once

#include <array>
#include <string>
#include <string_view>

#include "sdk/client/dictionary.h"
#include "sdk/client/lasting.h"
#include "sdk/client/ticket.h"

namespace VandSpace {

struct VandSDKUrls {
  std::string Init_Url, Center_Domain, Role_Domain;

  std::string Get_Hotupdate_Info_Url, Login_Channel_Url, Get_Maintenance_Notice_Url, Get_User_Info_Url,
      Report_Role_Info_Url, Report_User_Login_Url, Unbind_Char_Url, Delete_Account_Url, Get_Lately_Login_Url,
      Get_Server_List_Url, Get_Char_Num_Of_Server_Url, Get_Server_Status_Url, Login_Game_Server_Url,
      Get_Product_List_Url, Create_Order_Url, Pay_Callback_Url;
  std::string Real_Name_URL, Query_Real_Name_Status_URL;  // sent with a login's reply
  std::string SY_Login_Url, Channel_Extra_Url;

  static VandSDKUrls& Get() { return Lasting<VandSDKUrls>(); }
  void GenerateUrls(std::string_view channelId, std::string_view systemTag);
};

// Where the server's reply has an address, and how it is made from the domains otherwise.
struct ServerAddress {
  std::string VandSDKUrls::* field;
  enum Host { Center, Role, Unknown } host;  // Unknown: only the server can send it
  std::string_view path;  // of the centre: between "/api/p<channel>/" and "/o_system/<system>"
  std::string_view key;  // in the server's reply
  enum Need { Required, Optional } need = Required;  // whether a reply without it is refused
};

inline constexpr auto kServerAddresses = [] {
  using Urls = VandSDKUrls;
  using enum ServerAddress::Host;
  using enum ServerAddress::Need;
  return std::to_array<ServerAddress>({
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
  });
}();

void GetVandSDKUrl(const Ticket& ticket);  // asks Init_Url for them; ends in Init_Suc_To_Game or Init_Fail

namespace VandUtils {

// {"urls": [{"host": "http://h", "a": "/p"}], "k": 1} gives {"a": "http://h/p", "k": 1}, and loses its
// "urls". Throws when a name comes twice.
Dictionary ParseUrls(Dictionary& data);

}  // namespace VandUtils
}  // namespace VandSpace
