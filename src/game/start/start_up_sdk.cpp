// What the start asks of the SDK, and what it makes of the answers.
#include <fmt/core.h>

#include "application/game_system_config.h"
#include "application/global_cache.h"
#include "application/loading/launcher_loading.h"
#include "application/utility/game_utility.h"
#include "base/json.h"
#include "base/json_tree.h"
#include "base/log.h"
#include "base/secrets.h"
#include "core/text.h"
#include "game/start/start_up.h"
#include "sdk/bridge/analytics_events.h"
#include "sdk/bridge/protocol.h"
#include "sdk/bridge/records/account.h"
#include "sdk/bridge/records/device.h"
#include "sdk/bridge/records/services.h"
#include "sdk/bridge/run_time.h"
#include "sdk/bridge/sdk_manager.h"

using platform::Any, platform::LogInfo, platform::LogMasked, platform::Routine, platform::ToJson,
    platform::Until;

namespace {

constexpr int kInit = int(SDKProtocol::P_InitSDK), kExtraData = int(SDKProtocol::P_QNGetExtraData),
              kOpenNotch = int(SDKProtocol::P_QNOpenNotch), kCutout = int(SDKProtocol::P_QNHaveCutout);

// False, and logged, when the SDK can't even be asked: then no answer will come.
bool Ask(int cmd, const std::string& json, SdkSendFun answer = {}) {
  try {
    SdkRunTime::Request(cmd, json, std::move(answer));
    return true;
  } catch (const std::exception& error) {
    LogMasked(error.what(), platform::LogKind::Error);
    return false;
  }
}

void ConfigureAnalytics() {
  const Launcher& launcher = *Launcher::Instance();
  const auto& publish = launcher.sdkQnPublishConfig;
  LogInfo("当前SDK类型 => " + TolvekCore::ToText(launcher.CurrentSDKType));
  LogInfo(fmt::format("开始初始化朵尔配置, launcher.sdkQnPublishConfig is null ? => {}",
                      publish ? "False" : "True"));
  const CSQNSetDordorConfig config{.appId = publish ? publish->DorDorAppID : "",
                                   .serverUrl = publish ? publish->DorDorURL : "",
                                   .enableLog = launcher.isOpenDebugger};
  LogMasked("初始化朵尔配置 朵尔的APPID = " + config.appId + ", 朵尔的上报URL = " + config.serverUrl);
  Ask(int(SDKProtocol::P_QNSetDordorConfig), ToJson(config), [](int, const Any&, std::string_view) {});
}

// Throws when the answer has no such settings.
std::string UpdateSettingsIn(std::string_view answer) {
  const std::string key = "HotResCfg";
  LogMasked(fmt::format("收到的Json字符串: {}", answer));
  LogInfo("开始转Json To Object");
  const platform::JsonTree tree = platform::ParseJsonTree(answer);
  LogInfo("结束转Json To Object");
  LogInfo("取值 key = " + key);
  const auto member = tree.find(key);
  if (member == tree.end() || member->is_null())
    throw std::runtime_error("the SDK's extra data has no " + key);
  const std::string value = member->is_string() ? member->get<std::string>() : member->dump();
  LogMasked("取值 value = " + value);
  return value;
}

}  // namespace

Routine AppStartUp::StartSdk() {
  if (!SdkRunTime::Sdk) SdkRunTime::Initialize(platform::Make<TolvekSdk>());
  Stopwatch watch;
  const auto lap = [&] { return std::exchange(watch, {}).ElapsedMilliseconds(); };
  SDKManager::Inst()->Init();
  LogInfo(fmt::format("SDKManager 初始化总耗时: {0}/ms", lap()));
  co_await COSDKInit();
  LogInfo(fmt::format("sdk 初始化总耗时: {0}/ms", lap()));
  LogInfo("COInitSDKExtrData()");
  co_await COInitSDKExtrData();
  LogInfo(fmt::format("sdk获取扩展参数: {0}/ms", lap()));

  ConfigureAnalytics();
  GameUtility::QNBiSdk(-1995);
  GameUtility::QNPelloriBiSdk(SDKEventName::Splash);
  co_await COOpenNotch();
  co_await COGetScreenType();

  using namespace SDKEventName;
  SDKManager::Inst()->DispatchEvent(eSDKEvent::DorDorEvent, {login_type1, 1});
  SDKManager::Inst()->DispatchEvent(eSDKEvent::DunviStepUpEvent,
                                    {client_game_start, client_game_start_Id, "", ""});
}

void AppStartUp::ShowSdkError(std::string_view messageKey, void (AppStartUp::*retry)()) {
  // Before the splash there is neither a loading screen nor a UI for the dialog to stand on.
  if (loadingRoot) LauncherLoading::GetOrCreateLoading()->SetActiveLoading(true);
  GlobalDialog::OfferRetry(messageKey, {this, retry});
}

void AppStartUp::SDKInit() {
  SdkRunTime::BindPushMethod(
      kInit, [](int, const Any&) { Instance()->ShowSdkError("SDK_Init_Error", &AppStartUp::SDKInit); });
  const CSQNInitSDK request{.IsOpenDebug = Launcher::Instance()->isOpenDebugger};
  if (!Ask(kInit, ToJson(request), {this, &AppStartUp::OnSdkInit}))
    ShowSdkError("SDK_Init_Error", &AppStartUp::SDKInit);
}

void AppStartUp::OnSdkInit(int, const Any&, std::string_view state) {
  if (state == "Init_Fail") return ShowSdkError("SDK_Init_Error", &AppStartUp::SDKInit);
  sdkIsInit = true;
}

void AppStartUp::InitSDKExtrData() {
  SdkRunTime::BindPushMethod(kExtraData, [](int, const Any&) {
    Instance()->ShowSdkError("SDK_Init_Error", &AppStartUp::InitSDKExtrData);
  });
  if (!Ask(kExtraData, ToJson(CSQNGetExtraData()), {this, &AppStartUp::OnExtraData}))
    ShowSdkError("SDK_Init_Error", &AppStartUp::InitSDKExtrData);
}

void AppStartUp::OnExtraData(int, const Any& content, std::string_view) {
  if (content) {
    try {
      GlobalCacheData::Set(eCacheDefine::SDKInit, UpdateSettingsIn(content.Get<std::string_view>()));
      isGetSDKExtrData = true;
      return;
    } catch (const std::exception& error) {
      LogMasked(error.what(), platform::LogKind::Error);
    }
  }
  ShowSdkError("SDK_Init_JsonError", &AppStartUp::InitSDKExtrData);
}

// Waits until `isDone`: a poor network or a slow disk takes its time. After a second the player sees the
// loading screen, with the launcher's text for `tips`.
Routine AppStartUp::UntilDone(std::function<bool()> isDone, const char* tips) {
  constexpr int kUnnoticed = 1000;  // milliseconds
  const Stopwatch watch;
  co_await Until([&] { return isDone() || watch.ElapsedMilliseconds() > kUnnoticed; });
  if (isDone()) co_return;
  const platform::Ref<LauncherLoading> loading = LauncherLoading::GetOrCreateLoading();
  loading->SetActiveLoading(true);
  if (*tips) loading->SetTips(LauncherLoading::LauncherText(tips));
  co_await Until(isDone);
}

Routine AppStartUp::COSDKInit() {
  SDKInit();
  co_await UntilDone([this] { return sdkIsInit; }, "VS_3");
}

Routine AppStartUp::COInitSDKExtrData() {
  InitSDKExtrData();
  co_await UntilDone([this] { return isGetSDKExtrData; }, "VS_3");
}

Routine AppStartUp::COOpenNotch() {
  SdkRunTime::BindPushMethod(kOpenNotch, {this, &AppStartUp::SetOpenNotchState});
  isOpenNotch |= !Ask(kOpenNotch, ToJson(CSQNOpenNotch()));
  co_await Until([this] { return isOpenNotch; });
  SdkRunTime::RemovePushMethod(kOpenNotch);
}

Routine AppStartUp::COGetScreenType() {
  SdkRunTime::BindPushMethod(kCutout, {this, &AppStartUp::GetScreenType});
  hasSceneType |= !Ask(kCutout, ToJson(CSQNHaveCutout()));
  co_await Until([this] { return hasSceneType; });
  SdkRunTime::RemovePushMethod(kCutout);
}
