// A channel is the store through which the game was published: it logs the player in and takes payments.
// Operations that take time report a result to VandSDKImpl::OnResult: one for each call, in the order of the
// calls. A call that throws reports none.
#pragma once

#include <string_view>

#include "base/array.h"
#include "sdk/client/dictionary.h"

namespace VandSpace {

struct VandPayInfo;
struct VandRoleInfo;

class IChannel {  // a Text is null if the channel has no answer
 public:
  virtual ~IChannel() = default;

  virtual bool CheckChannelNative() = 0;  // whether its native side is there
  virtual platform::Text GetInitUrl() = 0;
  virtual platform::Text GetVandCenterDomain() = 0;
  virtual platform::Text GetVandRoleDomain() = 0;
  virtual void InitSDK() = 0;  // reports Init_Suc or Init_Fail

  virtual void Login() = 0;  // reports Login_Suc or Login_Fail
  virtual void SetLoginExtension(std::string_view data) = 0;
  virtual Dictionary GetSDKExtension() = 0;  // added to orders and to logins at game servers; may be null
  // Reports Pay_Suc or Pay_Fail.
  virtual void Pay(const VandPayInfo& payInfo, const Dictionary& productDic) = 0;
  // Reports Report_Game_Role_Info_Suc or _Fail.
  virtual void ReportRoleInfoToChannel(const VandRoleInfo& roleInfo) = 0;

  // These return false if the channel doesn't support them.
  virtual bool Logout() = 0;  // reports Logout_Suc or Logout_Fail
  virtual bool SwitchLogin() = 0;
  virtual bool Exit() = 0;

  virtual platform::Text GetChannelId() = 0;  // a decimal number
  virtual platform::Text GetSubChannelId() = 0;
  // Most functions end in Extend_Fuc_Suc or Extend_Fuc_Fail.
  virtual platform::Text ExtendFunc(std::string_view funcName, const Dictionary& dictionary) = 0;
  virtual void NotifyNative(int code, std::string_view data) = 0;  // called for every result, its own too
  // Adds prices; reports Get_Product_List_Suc or _Fail.
  virtual void DealProductList(std::string_view data) = 0;
  virtual platform::Text GetVandSDKParam(std::string_view key) = 0;
};

}  // namespace VandSpace
