#include "sdk/client/accountsdk/pay_bridge.h"

#include "base/json_tree.h"
#include "base/log.h"
#include "base/methods.h"
#include "base/secrets.h"
#include "sdk/client/dictionary.h"
#include "sdk/client/lasting_object.h"

using namespace platform;
using namespace VandSpace;

namespace QNSDKSpace {

static std::string Field(std::string_view json, std::string_view key) {
  return TextOf(VandUtils::SafetyGetDictValue(ParseLoosely(json), key));
}

Ref<AndroidPayBridge> AndroidPayBridge::getInstance() {
  static Ref<AndroidPayBridge> instance;
  if (instance) return instance;
  const JavaObject activity = CurrentActivity();
  FindOrMake(instance, "qn_pay_game_object")->activity_ = activity;
  return instance;
}

bool AndroidPayBridge::Pay(std::string_view method, std::string_view json) const {
  try {
    activity_.Call(method, json);
    return true;
  } catch (const JavaError& error) {
    LogMasked(error.what(), LogKind::Error);
    return false;
  }
}

void AndroidPayBridge::paySuc(std::string_view json) {
  if (const auto listener = callback)
    listener->onAndroidPaySuc(Field(json, "orderId"), Field(json, "extras"));
}

void AndroidPayBridge::payCancel(std::string_view json) {
  if (const auto listener = callback) listener->onAndroidPayCancel(Field(json, "orderId"));
}

void AndroidPayBridge::payFail(std::string_view json) {
  if (const auto listener = callback) listener->onAndroidPayFail(Field(json, "orderId"), Field(json, "msg"));
}

DESCRIBE(AndroidPayBridge, Component) { METHODS(paySuc, payCancel, payFail); }

}  // namespace QNSDKSpace
