#include "sdk/client/tools/analytics.h"

#include <fmt/core.h>

#include <algorithm>

#include "base/clock.h"
#include "base/json_tree.h"
#include "platform/analytics/analytics_client.h"
#include "platform/device/device.h"
#include "sdk/client/cache.h"
#include "sdk/client/log.h"
#include "sdk/client/sdk.h"
#include "sdk/client/tools/tool_sdk.h"
#include "sdk/client/ui/notices.h"
#include "sdk/client/utils.h"

using namespace platform;
using VandSpace::VandUtils::IsBlank;

namespace VandSpace {
namespace {

class VandDordor : public VandSingleUI<VandDordor> {
 public:
  static constexpr VandResPathAttr kResPath{"VandSDK/Prefabs/AnalyticsClient"};
  static constexpr VandResTypeAttr kResType{VandResType::Template};

  void SetParams(std::string_view appId, std::string_view serverUrl, bool enableLog) {
    const Ref<AnalyticsClient> client = object->Get<AnalyticsClient>();
    client->enableLog = enableLog;
    client->tokens.at(0) = {std::string(appId), std::string(serverUrl)};
  }
};

Ref<AnalyticsClient> Client() { return VandDordor::Instance()->object->Get<AnalyticsClient>(); }

bool IsName(std::string_view name) {
  const auto isLetter = [](char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); };
  return !name.empty() && name.size() <= 50 && isLetter(name[0]) &&
         std::ranges::all_of(name, [&](char c) { return isLetter(c) || (c >= '0' && c <= '9') || c == '_'; });
}

bool CheckKeys(const Dictionary& param) {
  bool good = true;
  for (const auto& item : param.items()) {
    if (IsName(item.key())) continue;
    Log::e(item.key() + " 无效");
    good = false;
  }
  return good;
}

void AddCps(Dictionary& param) {
  if (param.is_null()) param = Dictionary::object();
  if (!VandSDKCache::Get().cps.empty()) param.emplace("cps", VandSDKCache::Get().cps);
}

void WarnOfUnpackagedConfig() {
  if (!VandSDK::GetChannelId() || VandSDKImpl::IsTestChannel()) return;
  Log::w("朵尔SDK的 appId 或 serverUrl 未在后台进行配置！请检查后台配置！");
  Log::w(
      "从VandSDK的0.1."
      "12版本开始，朵尔SDK相关初始化参数已支持在挂接后台进行配置，并在打包工具打包时写入到包体中，"
      "优先级高于代码设置的参数，请优先使用挂接后台配置的方案。");
  Log::w("本次将会尝试使用代码中传入的参数进行数据上报！");
}

}  // namespace

class DorDorSDK::OnResultListener : public VandSDKListener {
 public:
  void OnResult(int code, std::string_view) override {
    bool& downloading = GetInstance().startDownloadHotCalled;
    if (code == VandSDKCode::Get_Hot_Update_Info_Suc) downloading = false;
    if (code == VandSDKCode::Hot_Update_Ing && std::exchange(downloading, true)) return;
    const ResultCode* result = FindResultCode(code);
    if (!result || result->step.empty()) return;
    try {
      ToolSDK::GetInstance().GameStepInfo(result->step, nullptr);
    } catch (const std::exception& error) {
      Log::e(fmt::format("VandSDK内部打点报错，code={} step={}", code, result->step));
      Log::e(error);
    }
  }
};

DorDorSDK::DorDorSDK() { VandDordor::Instance(); }

void DorDorSDK::SetDordorConfig(std::string_view appId, std::string_view serverUrl, bool enableLog,
                                bool autoLog) {
  const Text packagedId = VandSDKImpl::GetInstance().GetVandSDKParam("Dordor_AppId");
  const Text packagedUrl = VandSDKImpl::GetInstance().GetVandSDKParam("Dordor_ServerUrl");
  if (IsBlank(packagedId) || IsBlank(packagedUrl)) {
    WarnOfUnpackagedConfig();
  } else {
    appId = packagedId;
    serverUrl = packagedUrl;
  }
  if (IsBlank(appId) || IsBlank(serverUrl)) {
    Log::e("代码中传入的朵尔SDK的 appId 或 serverUrl 无效！");
    return VandTips::Instance()->ShowTips("朵尔SDK的 appId 或 serverUrl 无效！");
  }
  VandDordor::Instance()->SetParams(appId, serverUrl, enableLog);
  Client()->Start();
  Client()->EnableAutoTrack();
  if (autoLog) VandSDK::SetListener(std::make_shared<OnResultListener>());
}

Dictionary DorDorSDK::GetCommonParam() {
  const std::string& channel = VandSDKCache::Get().channel_id;
  return {{"phone_device", Device().uniqueId},
          {"client_time", std::to_string(UnixMilliseconds())},
          {"game_name", Device().productName},
          {"platformId", channel},
          {"channel_id", channel},
          {"versionName", Device().appVersion},
          {"osType", "Android"}};
}

void DorDorSDK::Track(std::string_view eventName, Dictionary& param) {
  if (!CheckKeys(param) || !IsName(eventName)) return Log::e("事件名称 或 属性值的key 无效");
  AddCps(param);
  const Dictionary common = GetCommonParam();
  for (const auto& [key, value] : common.items()) param.emplace(key, Dictionary(value));
  Client()->Track(eventName, VandUtils::DeleteEmpty(param));
}

void DorDorSDK::StepTrack(std::string_view step, const Dictionary& dict) {
  if (IsBlank(step)) return Log::e(" step 无效");
  Dictionary param = GetCommonParam();
  param["step"] = step;
  AddCps(param);
  if (!dict.empty()) param.update(dict);
  Client()->Track("app_step", VandUtils::DeleteEmpty(param));
}

void DorDorSDK::UserSet(Dictionary& param) {
  if (!CheckKeys(param)) return Log::e("属性值的key 无效");
  AddCps(param);
  Client()->UserSet(param);
}

void DorDorSDK::DordorData_SuperProperties(const Dictionary& param) {
  if (!CheckKeys(param)) return Log::e("属性值的key 无效");
  if (!param.empty()) Client()->SetSuperProperties(param);
}

void DorDorSDK::SetAccountID(std::string_view id) { Client()->Login(id); }
std::string DorDorSDK::GetAccountID() const { return Client()->DeviceId(); }
void DorDorSDK::Flush() { Client()->Flush(); }

void DorDorSDK::Test() {
  Client()->Track("ambrel_start", Dictionary::object());
  Flush();
}

}  // namespace VandSpace
