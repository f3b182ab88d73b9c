#include "sdk/client/accountsdk/charge.h"

#include <fmt/core.h>

#include "base/json_tree.h"
#include "base/log.h"
#include "base/secrets.h"
#include "platform/canvas/input_field.h"
#include "sdk/client/accountsdk/account_sdk.h"
#include "sdk/client/accountsdk/pay_bridge.h"
#include "sdk/client/accountsdk/web_api.h"

using namespace platform;
using namespace VandSpace;

namespace QNSDKSpace {
namespace {

constexpr std::string_view kAmount = "QN_PAY_Money/QN_Moeny_Input", kOrderFailed = "支付失败，创建订单错误";

void Fail(std::string_view logged, std::string_view msg) {
  LogMasked(logged);
  QNSDK::Notify(&QNSDKCallback::onChargeFail, msg);
}

struct JavaAnswers : AndroidPayCallback {
  void onAndroidPaySuc(std::string_view orderId, std::string_view) override {
    LogInfo("android pay suc");
    QNSDK::Notify(&QNSDKCallback::onChargeSuc, orderId);
  }
  void onAndroidPayCancel(std::string_view) override { Fail("android pay cacel", "支付失败，用户取消支付"); }
  void onAndroidPayFail(std::string_view, std::string_view) override {
    Fail("android pay failed", kOrderFailed);
  }
};

Dictionary DataOf(const Dictionary& reply) {  // throws for a refusal
  if (TextOf(reply.at("status")) != "1") throw std::runtime_error("refused");
  return reply.at("data");
}

// If the request or `step` fails, so does the charge, and the error is logged after `failure`.
void Ask(const std::string& url, const Dictionary& param, const char* failure, TextCallback step) {
  const auto onError = [failure](std::string_view error) {
    QNChargeView::switchLoading(false);
    Fail(fmt::format("{}{}", failure, error), kOrderFailed);
  };
  const auto onSuccess = [step, onError](std::string_view text) {
    QNChargeView::switchLoading(false);
    try {
      step(text);
    } catch (const std::exception& error) {
      onError(error.what());
    }
  };
  QNChargeView::switchLoading(true);
  QNNetUtils::Instance()->doGET(QNUtils::GetRequestURL(url, param), onSuccess, onError);
}

void AddUnlessEmpty(Dictionary& param, const char* key, const std::string& value) {
  if (!value.empty()) param[key] = value;
}

struct Charge {  // its requests' callbacks hold copies
  QNChargeInfo info;
  QNPayChannel channel;

  void CreateOrder() const {
    Dictionary param{{"open_id", QNUser::Get().uid},
                     {"real_money", info.Price},
                     {"pay_type", QNConstants::pay_envoriment}};
    AddUnlessEmpty(param, "cps", QNSDKInterface::Instance().getMark());
    AddUnlessEmpty(param, "pid", QNSDKInterface::Instance().getPid());
    Ask(QNConstants::Get().createOrderUrl(), param,
        "create order fail:", [charge = *this](std::string_view text) mutable { charge.OnOrder(text); });
  }

  void OnOrder(std::string_view text) {
    LogMasked("create order suc:" + std::string(text));
    const Dictionary order = DataOf(ParseObject(text));
    info.OrderId = OrderIdOf(order.at("cp_order"));
    info.Price = IntegerOf(order.at("amount"));
    Dictionary param{{"pay_type", QNConstants::pay_envoriment}, {"pid", QNSDKInterface::Instance().getPid()}};
    AddUnlessEmpty(param, "cps", QNSDKInterface::Instance().getMark());
    param.update(Dictionary{{"gid", QNConstants::gid},
                            {"channel", channel == QNPayChannel::YB ? "yb" : "ali"},
                            {"name", info.ProductName},
                            {"money", info.Price},
                            {"cp_order", info.OrderId},
                            {"type", QNChargeView::pay_type_sdk}});
    Ask(QNConstants::Get().payUrl, param,
        "OnPayFail:", [*this](std::string_view reply) { OnPayment(reply); });
  }

  void OnPayment(std::string_view text) const {
    const Dictionary reply = ParseObject(text);
    Dictionary shown = reply;
    shown.erase("data");  // kept out of the log: it suffices to pay
    LogMasked("OnPaySuc:" + JsonOf(shown));
    const Dictionary data = DataOf(reply);
    const Ref<AndroidPayBridge> bridge = AndroidPayBridge::getInstance();
    bridge->setPayCallback(std::make_shared<JavaAnswers>());
    const bool asked =
        channel == QNPayChannel::YB
            ? bridge->ybPay(JsonOf(ForMessenger(data)))
            : bridge->aliPay(JsonOf({{"orderId", info.OrderId},
                                     {"extras", ""},
                                     {"aliOrderInfo", data.is_string() ? data : Dictionary()}}));
    if (!asked) throw std::runtime_error("Java cannot be asked");
  }

  Dictionary ForMessenger(const Dictionary& data) const {
    constexpr std::pair<const char*, const char*> kKeys[] = {
        {"appId", "appid"},       {"partnerId", "partnerid"},
        {"prepayId", "prepayid"}, {"packageValue", "package"},
        {"nonceStr", "noncestr"}, {"timeStamp", "timestamp"},
        {"sign", "sign"}};
    Dictionary order{{"orderId", info.OrderId}, {"extras", ""}};
    for (const auto& [java, backEnd] : kKeys) order[java] = TextOf(data.at(backEnd));
    return order;
  }
};

}  // namespace

void QNChargeView::OnCreate() {
  AddClick(*object, "QN_PAY_ALI", [this] { PayWith(QNPayChannel::Ali); });
  AddClick(*object, "QN_PAY_YB", [this] { PayWith(QNPayChannel::YB); });
  AddClick(*object, "QN_Close_Btn", {this, &QNChargeView::Close});
}

void QNChargeView::show(const QNChargeInfo& payInfo) {
  qnChargeInfo = payInfo;
  const Ref<InputField> amount = PartOf<InputField>(*object, kAmount);
  amount->SetText(VandUtils::DecimalOfCents(payInfo.Price));
  amount->SetInteractable(false);
}

void QNChargeView::showTips(std::string_view tips, Click callback) {
  QNTips::GetInstance()->showTips(tips, std::move(callback));
}

void QNChargeView::switchLoading(bool show) {
  show ? QNLoading::GetInstance()->show() : QNLoading::GetInstance()->hide();
}

void QNChargeView::PayWith(QNPayChannel channel) {
  const std::optional<int> cents = VandUtils::CentsOfDecimal(QNUtils::getText(ChildOf(*object, kAmount)));
  if (!cents) {
    constexpr std::string_view kBadAmount = "请输入正确的价格，小数精确2位！！！";
    showTips(kBadAmount);
    return LogInfo(kBadAmount);
  }
  Charge charge{qnChargeInfo, channel};
  charge.info.Price = *cents;
  LogInfo(channel == QNPayChannel::YB ? "user use yb pay" : "user use ali pay");
  remove();
  charge.CreateOrder();
}

void QNChargeView::Close() {
  remove();  // first, so that the callback may open a new form
  Fail("user cacel pay", "支付失败，用户取消订单");
}

}  // namespace QNSDKSpace
