#include "sdk/client/android_channel.h"

#include <fmt/core.h>

#include "base/json_tree.h"
#include "base/methods.h"
#include "base/secrets.h"
#include "sdk/client/lasting_object.h"
#include "sdk/client/log.h"
#include "sdk/client/role_and_payment.h"
#include "sdk/client/sdk_impl.h"

using namespace platform;

namespace VandSpace {

bool VandSDKAndroid::CheckChannelNative() {
  try {
    const auto sdk = JavaClass("com.vand.mixsdk.VandMixSDK").Call<JavaObject>("getInstance");
    Log::i(fmt::format("VandMixSDK Version: {}", sdk.Call<Text>("getVandSDKVersion").View()));
    return true;
  } catch (const JavaError& error) {
    Log::e(error.what());
    return false;
  }
}

Dictionary VandSDKAndroid::GetSDKExtension() {
  try {
    return ParseLoosely(jo.Ask<Text>("getSDKExtension"));
  } catch (const std::exception&) {
    return nullptr;
  }
}

void VandSDKAndroid::Pay(const VandPayInfo& payInfo, const Dictionary& productDic) {
  jo.Call("pay", VandUtils::encodePayParams(payInfo, productDic));
}

void VandSDKAndroid::ReportRoleInfoToChannel(const VandRoleInfo& roleInfo) {
  jo.Call("submitExtraData", VandUtils::encodeGameData(roleInfo));
}

Text VandSDKAndroid::ExtendFunc(std::string_view funcName, const Dictionary& dictionary) {
  return jo.Call<Text>("extendFunc", funcName, JsonOf(dictionary));
}

bool VandSDKAndroid::IfSupported(std::string_view question, std::string_view method) const {
  const bool supported = jo.Ask<bool>(question);
  if (supported) jo.Call(method);
  return supported;
}

Ref<VandSDKBridge> VandSDKBridge::GetInstance() { return FindOrMake(_instance, "(vandsdk_callback)"); }

void VandSDKBridge::OnAndroidResult(std::string_view jsonData) {
  const Dictionary message = ParseLoosely(jsonData);
  OnPCResult(IntegerOf(message.at("code")), TextOf(message.at("msg")));
}

void VandSDKBridge::OnPCResult(int code, std::string_view result) { ReportResult(code, result); }

void VandSDKBridge::OnFrame() {
  VandSDKImpl::GetInstance().OrderNext();
  Ticket::TellDropped();
}

void VandSDKBridge::Note(std::string_view what, std::string_view text) {
  LogMasked(fmt::format("in Ambrel {}{}", what, text));
}

DESCRIBE(VandSDKBridge, Component) {
  METHODS(OnAndroidResult, OnIOSResult, OnInitSuc, OnLoginSuc, OnSwitchLogin, OnLogout, OnPaySuc, OnRealName);
}

}  // namespace VandSpace
