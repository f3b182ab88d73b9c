// A channel is the store through which the game was published: it logs the player in and takes payments.
// What takes time ends in a result, which it reports to VandSDKImpl::OnResult, one for each call and in their
// order. A call that throws leads to none.
#pragma once

#include <string>
#include <string_view>

#include "base/array.h"
#include "sdk/client/dictionary.h"

namespace VandSpace {

struct VandPayInfo;
struct VandRoleInfo;

class IChannel {  // a Text is absent when the channel has no answer
 public:
  virtual ~IChannel() = default;

  virtual bool CheckChannelNative() = 0;  // whether its native side is there
  virtual platform::Text GetInitUrl() = 0;
  virtual platform::Text GetVandCenterDomain() = 0;
  virtual platform::Text GetVandRoleDomain() = 0;
  virtual void InitSDK() = 0;  // Init_Suc or Init_Fail

  virtual void Login() = 0;  // Login_Suc or Login_Fail
  virtual void SetLoginExtension(std::string_view data) = 0;
  virtual Dictionary GetSDKExtension() = 0;  // added to orders and to logins at game servers; may be null
  virtual void Pay(const VandPayInfo& payInfo, const Dictionary& productDic) = 0;  // Pay_Suc or Pay_Fail
  virtual void ReportRoleInfoToChannel(
      const VandRoleInfo& roleInfo) = 0;  // Report_Game_Role_Info_Suc or _Fail

  // Whether the channel sees to it itself.
  virtual bool Logout() = 0;  // Logout_Suc or Logout_Fail
  virtual bool SwitchLogin() = 0;
  virtual bool Exit() = 0;

  virtual platform::Text GetChannelId() = 0;  // a decimal number
  virtual platform::Text GetSubChannelId() = 0;
  // Most functions end in Extend_Fuc_Suc or Extend_Fuc_Fail.
  virtual platform::Text ExtendFunc(std::string_view funcName, const Dictionary& dictionary) = 0;
  virtual void NotifyNative(int code, std::string_view data) = 0;  // it is told every result, its own too
  virtual void DealProductList(std::string_view data) = 0;  // Get_Product_List_Suc or _Fail
  virtual platform::Text GetVandSDKParam(std::string_view key) = 0;
};

}  // namespace VandSpace
