// Hands a web payment to the Java side, which answers by a message to the object "qn_pay_game_object".
#pragma once

#include <memory>
#include <string_view>

#include "platform/device/java.h"
#include "platform/scene/component.h"

namespace QNSDKSpace {

struct AndroidPayCallback {
  virtual ~AndroidPayCallback() = default;
  virtual void onAndroidPaySuc(std::string_view orderId, std::string_view extras) = 0;
  virtual void onAndroidPayCancel(std::string_view orderId) = 0;
  virtual void onAndroidPayFail(std::string_view orderId, std::string_view msg) = 0;
};

class AndroidPayBridge : public platform::Component {
 public:
  static platform::Ref<AndroidPayBridge> getInstance();  // throws without a Java side

  void setPayCallback(std::shared_ptr<AndroidPayCallback> payCallback) { callback = std::move(payCallback); }
  void initPaySDK() {}
  // Both return false if Java fails, which is logged: no message will come.
  bool aliPay(std::string_view json) const { return Pay("aliPay", json); }
  bool ybPay(std::string_view json) const { return Pay("ybPay", json); }

  // Java's messages.
  void paySuc(std::string_view json);
  void payCancel(std::string_view json);
  void payFail(std::string_view json);

 private:
  bool Pay(std::string_view method, std::string_view json) const;

  platform::JavaObject activity_;
  std::shared_ptr<AndroidPayCallback> callback;
};

}  // namespace QNSDKSpace
