// The older account SDK's payment: the player chooses how to pay, the account service makes an order, the
// payment back end prepares it, the Java side takes the money. It ends in onChargeSuc or onChargeFail. The
// game pays by its channel and never opens it.
#pragma once

#include <string>
#include <string_view>

#include "sdk/client/accountsdk/screens.h"

namespace QNSDKSpace {

struct QNRoleInfo {
  enum : int { SELECT_SERVER, CREATE_ROLE, ENTER_GAME, LEVEL_UP, EXIT_GAME };  // not VandRoleInfo's numbers

  std::string RoleId, RoleLevel, RoleName, ServerId, ServerName, VipLevel, Power, CreateRoleTime, Extra;
  int ReportType = 0;
};

struct QNChargeInfo {
  int BuyNum = 0, CoinNum = 0;
  std::string CpOrderId, Extension;
  std::string OrderId;  // the account service's
  int Price = 0;  // in cents
  std::string ProductId, ProductDesc, ProductName;
  int Ratio = 0;
  bool isPro = false;
  std::string itemId;
  QNRoleInfo RoleInfo;
};

enum class QNPayChannel : int { Ali, YB, Steam };  // no button offers the last

// Closes as soon as the order is asked for; the charge goes on without it.
class QNChargeView : public QNForm<QNChargeView> {
 public:
  static constexpr std::string_view kTemplate = "QNSDK/Prefabs/QNChargeView";
  static constexpr std::string_view pay_type_web = "web", pay_type_sdk = "sdk";

  void show(const QNChargeInfo& payInfo);
  void hide() { remove(); }
  static void showTips(std::string_view tips, Click callback = {});
  static void switchLoading(bool show);

  void OnCreate() override;

 private:
  void PayWith(QNPayChannel channel);
  void Close();

  QNChargeInfo qnChargeInfo;
};

}  // namespace QNSDKSpace
