#include "sdk/client/accountsdk/account_sdk.h"

#include "base/json_tree.h"
#include "base/log.h"
#include "sdk/client/accountsdk/charge.h"
#include "sdk/client/accountsdk/pay_bridge.h"
#include "sdk/client/accountsdk/screens.h"
#include "sdk/client/accountsdk/web_api.h"
#include "sdk/client/log.h"

using namespace platform;

namespace QNSDKSpace {
namespace {

void FailBalance(std::string_view msg) { QNSDK::Notify(&QNSDKCallback::onGetBalanceFail, msg); }

void OnBalance(std::string_view text) {
  const AccountReply reply(text);
  switch (reply.outcome) {
    case AccountReply::Outcome::NoJson:
      return FailBalance("网络请求出错!");
    case AccountReply::Outcome::NoStatus:
      return FailBalance(AccountReply::kMalformed);
    case AccountReply::Outcome::Refused:
      return FailBalance(reply.message);
    case AccountReply::Outcome::Accepted:
      if (reply.Data("money").empty()) return FailBalance(AccountReply::kMalformed);
      return QNSDK::Notify(&QNSDKCallback::onGetBalanceSuc, reply.Data("money"));
  }
}

}  // namespace

void QNSDK::init() {
  if (isInited) return LogInfo("QNSDK is inited");
  Notify(&QNSDKCallback::onInitSuc);
  isInited = true;
  try {
    AndroidPayBridge::getInstance()->initPaySDK();
  } catch (const std::exception& error) {
    VandSpace::Log::w(std::string("QN: ") + error.what());
  }
}

bool QNSDK::NeedInit() const {
  if (!isInited) LogInfo("Please call init first!");
  return !isInited;
}

void QNSDK::login() {
  if (!NeedInit()) QNUI::GetInstance().Login();
}

void QNSDK::getBalance() {
  if (NeedInit()) return;
  const QNConstants& constants = QNConstants::Get();
  const std::string& uid = QNUser::Get().uid;
  const Dictionary param{{"open_id", uid}, {"sign", QNEncrypts::md5(uid + constants.key)}};
  QNNetUtils::Instance()->doGET(QNUtils::GetRequestURL(constants.getBalanceUrl(), param), OnBalance,
                                FailBalance);
}

void QNSDK::charge(const QNChargeInfo& payInfo) {
  const QNUser& user = QNUser::Get();
  if (user.uid.empty() || user.token.empty())
    return Notify(&QNSDKCallback::onChargeFail, "用户未登录，充值失败");
  QNChargeView::GetInstance()->show(payInfo);
}

void QNSDK::hideAllPanel() {
  for (const auto& [name, panel] : std::map(panels))
    if (panel) panel->SetActive(false);
}

void QNSDK::hideSDK() {
  if (root) root->SetActive(false);
}

void QNSDK::showSDK() {
  if (root) root->SetActive(true);
}

void QNSDKInterface::init(std::string_view productId, std::string_view, QNSDKCallback sdkCallback) {
  pid = productId;
  QNSDK::GetInstance().sdkCallback = std::move(sdkCallback);
  QNUI::GetInstance().init();
  QNSDK::GetInstance().init();
}

std::string QNSDKInterface::getMark() const { return QNOperation::getInstance()->getMark(); }

}  // namespace QNSDKSpace
