// Where the SDK server's operations are. None is built in: they follow from the channel's two domains, or the
// server tells them.
#pragma once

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
  std::string Real_Name_URL, Query_Real_Name_Status_URL;  // a login's reply tells them
  std::string SY_Login_Url, Channel_Extra_Url;

  static VandSDKUrls& Get() { return Lasting<VandSDKUrls>(); }
  void GenerateUrls(std::string_view channelId, std::string_view systemTag);
};

void GetVandSDKUrl(const Ticket& ticket);  // asks Init_Url for them; ends in Init_Suc_To_Game or Init_Fail

namespace VandUtils {

// {"urls": [{"host": "http://h", "a": "/p"}], "k": 1} gives {"a": "http://h/p", "k": 1}, and loses its
// "urls". Throws when a name comes twice.
Dictionary ParseUrls(Dictionary& data);

}  // namespace VandUtils
}  // namespace VandSpace
