#include "sdk/client/android_channel.h"

#include <fmt/core.h>

#include "base/log.h"
#include "base/methods.h"
#include "base/secrets.h"
#include "sdk/client/lasting_object.h"
#include "sdk/client/log.h"
#include "sdk/client/role_and_payment.h"
#include "sdk/client/sdk_impl.h"
#include "sdk/client/ui/text_codes.h"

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

void VandSDKAndroid::Login() {
  if (!jo.SDKCall("login")) ReportResult(VandSDKCode::Login_Fail, VandTextCode::LOGIN_FAIL);
}

Dictionary VandSDKAndroid::GetSDKExtension() {
  try {
    return ParseObject(jo.Ask<Text>("getSDKExtension"));
  } catch (const std::exception&) {
    return nullptr;
  }
}

void VandSDKAndroid::Pay(const VandPayInfo& payInfo, const Dictionary& productDic) {
  if (jo.SDKCall("pay", VandUtils::encodePayParams(payInfo, productDic))) return;
  ReportResult(VandSDKCode::Pay_Fail, VandTextCode::PAY_FAIL);
}

void VandSDKAndroid::ReportRoleInfoToChannel(const VandRoleInfo& roleInfo) {
  if (jo.SDKCall("submitExtraData", VandUtils::encodeGameData(roleInfo))) return;
  ReportResult(VandSDKCode::Report_Game_Role_Info_Fail, "");
}

void VandSDKAndroid::DealProductList(std::string_view data) {
  if (!jo.SDKCall("dealProductList", data)) ReportResult(VandSDKCode::Get_Product_List_Fail, "");
}

Text VandSDKAndroid::ExtendFunc(std::string_view funcName, const Dictionary& dictionary) {
  return jo.Ask<Text>("extendFunc", funcName, JsonOf(dictionary));
}

bool VandSDKAndroid::IfSupported(std::string_view question, std::string_view method) const {
  const bool supported = jo.Ask<bool>(question);
  if (supported) jo.SDKCall(method);
  return supported;
}

Ref<VandSDKBridge> VandSDKBridge::GetInstance() { return FindOrMake(_instance, "(vandsdk_callback)"); }

void VandSDKBridge::OnAndroidResult(std::string_view jsonData) {
  const Dictionary message = ParseObject(jsonData);
  OnPCResult(IntegerOf(message.at("code")), TextOf(message.at("msg")));
}

void VandSDKBridge::OnPCResult(int code, std::string_view result) { ReportResult(code, result); }

void VandSDKBridge::Note(std::string_view what, std::string_view text) {
  LogInfo(fmt::format("in Ambrel {}{}", what, Secrets::Mask(text)));
}

DESCRIBE(VandSDKBridge, Component) {
  METHODS(OnAndroidResult, OnIOSResult, OnInitSuc, OnLoginSuc, OnSwitchLogin, OnLogout, OnPaySuc, OnRealName);
}

}  // namespace VandSpace
