// The stand-alone channel, for test channels and for builds without the SDK's native half. Players log in
// through the older account SDK; a payment is confirmed on the SDK's own screens, and costs nothing.
#pragma once

#include "sdk/client/channel.h"
#include "sdk/client/role_and_payment.h"
#include "sdk/client/ticket.h"
#include "sdk/client/ui/panels.h"

namespace VandSpace {

class VandSDKDefault : public IChannel {
 public:
  using Text = platform::Text;

  bool CheckChannelNative() override { return true; }
  Text GetInitUrl() override;
  Text GetVandCenterDomain() override;  // both throw: the addresses come from GetInitUrl
  Text GetVandRoleDomain() override;
  void InitSDK() override;

  void Login() override;
  void SetLoginExtension(std::string_view) override {}
  Dictionary GetSDKExtension() override;
  void Pay(const VandPayInfo& payInfo, const Dictionary& productDic) override;
  void ReportRoleInfoToChannel(const VandRoleInfo& roleInfo) override;

  bool Logout() override;  // asks first; Logout_Fail when the player stays
  bool SwitchLogin() override { return false; }
  bool Exit() override;

  Text GetChannelId() override;
  Text GetSubChannelId() override { return "SubChannelId"; }
  Text ExtendFunc(std::string_view funcName, const Dictionary& dictionary) override;
  void NotifyNative(int, std::string_view) override {}
  void DealProductList(std::string_view data) override;
  Text GetVandSDKParam(std::string_view) override { return ""; }
};

struct VandSDKDefaultExtend {
  // Reports success, with the call as text.
  static platform::Text ExtendFunc(std::string_view funcName, const Dictionary& dictionary);
};

// The channel's screen: one of three panels, for payment, a role report or a simple login. It ends when it is
// hidden.
class DefaultSDKImp : public VandSingleUI<DefaultSDKImp> {
 public:
  static constexpr VandResPathAttr kResPath{"VandSDK/Prefabs/DefaultChannel"};
  static constexpr VandResTypeAttr kResType{VandResType::Template};

  static void Init();
  static void Login();

  // Asks the player to confirm; with the SDK's debug switch, shows all of the payment. Success is reported
  // without waiting for the server.
  void Pay(const VandPayInfo& payInfo, const Dictionary& productDic);
  void ShowPay(const VandPayInfo& payInfo, const Dictionary& productDic);
  void ShowReport(const VandRoleInfo& roleInfo);
  void Hide();

  // The player's answers. Static, since the question outlives the screen.
  static void OnSecondPayConfirm(const Ticket& ticket, const VandPayInfo& payInfo);
  static void OnSecondPayCancel(const Ticket& ticket);

  void OnClickPay();
  void OnClickCancelPay();
  void OnClickReport();
  void OnClickLogin();

  void OnStart() override;

 private:
  void ShowOnly(std::string_view panel);
  void ShowText(const std::string& panel, std::string_view text);
  void EndWith(Ticket ticket, int code, std::string_view result);

  VandPayInfo cachePayInfo;
  Ticket payTicket;
};

}  // namespace VandSpace
