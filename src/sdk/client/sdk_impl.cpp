#include "sdk/client/sdk_impl.h"

#include <fmt/core.h>

#include <algorithm>

#include "base/json_tree.h"
#include "base/log.h"
#include "core/text.h"
#include "platform/device/device.h"
#include "sdk/client/android_channel.h"
#include "sdk/client/cache.h"
#include "sdk/client/config.h"
#include "sdk/client/log.h"
#include "sdk/client/net/addresses.h"
#include "sdk/client/net/reachability.h"
#include "sdk/client/ui/localization.h"
#include "sdk/client/ui/notices.h"
#include "sdk/client/ui/text_codes.h"

using namespace platform;

namespace VandSpace {

// ---- initialisation ----

void VandSDKImpl::Init(bool isDebug, std::string_view initUrl) {
  LogInfo(fmt::format("{} {} VandSDK版本:{}", Device().operatingSystem, VandLangCode::GetSystemLanguage(),
                      VandGlobal::GetVandSDKVersion()));
  VandSDKBridge::GetInstance();
  VandGlobal::Init();
  VandLocalizationManager::GetInstance();
  VandTimmer::Instance()->StartTimmer();
  Log::EnableLog(isDebug);
  Log::i("Init");
  if (!ChooseChannel()) return OnResult(VandSDKCode::Init_Fail, VandTextCode::INIT_FAIL);
  dataSDK = std::make_unique<DataSDK>();
  LearnAddresses(initUrl);
  std::shared_ptr(vandSDK)->InitSDK();
}

bool VandSDKImpl::ChooseChannel() {
  vandSDK = std::make_shared<VandSDKAndroid>();
  if (vandSDK->CheckChannelNative() && !IsTestChannel()) return true;
  constexpr std::string_view kNoNative = "未找到VandSDK的native代码，执行默认渠道逻辑！！";
  LogWarning(kNoNative);
  VandTips::Instance()->ShowTips(kNoNative);
  vandSDK = nullptr;  // the Android channel is the only one
  return false;
}

bool VandSDKImpl::IsTestChannel() {
  const Text id = GetInstance().GetChannelId();
  const std::optional<int> number = TolvekCore::ParseNumber<int>(id);
  if (!number) throw std::invalid_argument(fmt::format("the channel id \"{}\" is no number", id.View()));
  return *number < 100;
}

void VandSDKImpl::LearnAddresses(std::string_view initUrl) {
  VandSDKUrls& urls = VandSDKUrls::Get();
  if (!initUrl.empty()) {
    urls.Init_Url = initUrl;
  } else if (IsTestChannel()) {
    urls.Init_Url = vandSDK->GetInitUrl().View();
    Log::i("Init_Url = " + urls.Init_Url);
  } else {
    urls.Center_Domain = vandSDK->GetVandCenterDomain().View();
    urls.Role_Domain = vandSDK->GetVandRoleDomain().View();
    VandSDKCache::Get().channel_id = vandSDK->GetChannelId().View();
    Log::i("Center_Domain = " + urls.Center_Domain);
    Log::i("Role_Domain = " + urls.Role_Domain);
  }
}

void VandSDKImpl::FindAddresses() {
  if (IsTestChannel() || !VandSDKUrls::Get().Init_Url.empty()) return GetVandSDKUrl();
  VandSDKUrls::Get().GenerateUrls(GetChannelId(), VandGlobal::GetSysTemTag());
  OnResult(VandSDKCode::Init_Suc_To_Game, VandTextCode::INIT_SUC);
}

// ---- results ----

void VandSDKImpl::SetListener(std::shared_ptr<VandSDKListener> listener) {
  if (calling) return Log::e("请勿在回调中再次添加监听！");
  if (listener && !std::ranges::count(callbackList, listener)) callbackList.push_back(std::move(listener));
}

void VandSDKImpl::OnResult(int code, std::string_view data) {
  innerListener.OnResult(code, VandLocalizationManager::GetLocalText(data));
  if (code == VandSDKCode::Init_Suc_To_Game) VandUtils::StartNetMonitor();
}

void VandSDKImpl::InnerVandSDKListener::OnResult(int code, std::string_view data) {
  VandSDKImpl& sdk = GetInstance();
  const std::shared_ptr<IChannel> channel = sdk.vandSDK;
  try {
    if (channel) channel->NotifyNative(code, data);
  } catch (const std::exception& error) {
    Log::e(error);
  }
  const ResultCode* known = FindResultCode(code);
  switch (known ? known->route : ResultRoute::ToGame) {
    case ResultRoute::FindAddresses:
      return sdk.FindAddresses();
    case ResultRoute::Ready:
      return sdk.CallbackToGame(VandSDKCode::Init_Suc, VandTextCode::INIT_SUC);
    case ResultRoute::LogIn:  // the channel's word alone logs nobody in
      return sdk.OnResult(VandSDKCode::Login_Fail, VandTextCode::LOGIN_FAIL);
    case ResultRoute::LoggedIn:
      return sdk.CallbackToGame(VandSDKCode::Login_Suc, data);
    case ResultRoute::Quit:
      return RequestQuit();
    case ResultRoute::PriceProducts:
      if (channel) channel->DealProductList(data);
      return;
    case ResultRoute::ForgetUser:
      VandSDKCache::Get().ClearUserInfoCache();
      break;
    case ResultRoute::KeepServerList:
      VandSDKCache::Get().server_list = data;
      break;
    case ResultRoute::ToGame:
      break;
  }
  sdk.CallbackToGame(code, data);
}

void VandSDKImpl::CallbackToGame(int code, std::string_view data) {
  const bool outer = std::exchange(calling, true);  // a listener may cause a result of its own
  const std::string text = VandLocalizationManager::GetLocalText(data);
  for (const std::shared_ptr<VandSDKListener>& listener : callbackList) {
    try {
      listener->OnResult(code, text);
    } catch (const std::exception& error) {
      Log::e(fmt::format("回调项目组报错。。请检查回调处理代码。code={}，data={}", code, text));
      Log::e(error);
    }
  }
  calling = outer;
}

// ---- the server ----

void VandSDKImpl::GetInitExtraData() {
  getInitExtraDataEx.Execute([this] {
    if (!dataSDK) return;
    Log::i("GetInitExtraData");
    dataSDK->GetInitExtraData();
  });
}

void VandSDKImpl::GetAppInfo() {
  if (!dataSDK) return;
  Log::i("GetAppInfo");
  dataSDK->GetAppInfo();
}

// ---- the channel ----

bool VandSDKImpl::AskChannel(std::string_view name, bool (IChannel::*operation)()) {
  Log::i(name);
  const std::shared_ptr<IChannel> channel = vandSDK;
  return channel && (*channel.*operation)();
}

Text VandSDKImpl::GetVandSDKParam(std::string_view key) const {
  return vandSDK ? vandSDK->GetVandSDKParam(key) : Text();
}

Text VandSDKImpl::ExtendFuc(std::string_view funcName, const Dictionary& dictionary) {
  Log::i(fmt::format("ExtendFuc:{}", funcName));
  const std::shared_ptr<IChannel> channel = vandSDK;
  if (!channel) return {};
  return channel->ExtendFunc(funcName, dictionary.is_null() ? Dictionary::object() : dictionary);
}

Text VandSDKImpl::ExtendFuc(std::string_view extendData) {
  Log::i(fmt::format("ExtendFuc:{}", extendData));
  std::string funcName;
  Dictionary dictionary;
  try {
    const Dictionary call = ParseObject(extendData);
    funcName = VandUtils::GetValueFromDic(call, "funcName");
    if (call.contains("data")) dictionary = ParseObject(TextOf(call["data"]));
    for (Dictionary& value : dictionary) value = TextOf(value);
  } catch (const std::exception& error) {
    Log::e("调用 ExtendFuc 解析参数出错！请检查传入参数是否正确！");
    Log::e(error);
    return {};
  }
  const std::shared_ptr<IChannel> channel = vandSDK;
  return channel ? channel->ExtendFunc(funcName, dictionary) : Text();
}

}  // namespace VandSpace
