// The course of the update's loading step, and what it shows and reports.
#include "update/hotupdate/launcher_step.h"

#include <fmt/core.h>

#include <algorithm>

#include "application/global_cache.h"
#include "application/utility/http_requests.h"
#include "assets/bundle/paths.h"
#include "base/files.h"
#include "base/json_tree.h"
#include "base/log.h"
#include "base/secrets.h"
#include "core/text.h"
#include "platform/device/device.h"
#include "platform/scene/time.h"
#include "sdk/bridge/analytics_events.h"
#include "sdk/bridge/sdk_manager.h"

using namespace platform;
using namespace Engine::Bundle::Update;
using TolvekCore::ToText;

namespace {

using State = BuitinBundleUpdater::State;
using Failure = BuitinBundleUpdater::Failure;
namespace Name = SDKEventName;

struct Phase {  // what each state reports; 0 and empty: nothing
  State state;
  int biStep;
  std::string_view publisherEvent, tips, reached, reportedStage;
};
constexpr Phase kPhases[] = {
    {State::None, 0, "", "", "", ""},
    {State::DownloadConfigration, -1997, "", "VS_3", Name::login_type2, Name::client_update_beforesdk_type1},
    {State::VersionCheck, -1998, Name::UpdateRes, "VS_Skerra_Version", "", ""},
    {State::Downloading, -1999, Name::PreloadRes, "VS_5", Name::login_type3, ""},
    {State::CombineDiffs, 0, "", "VS_7", "", ""},
    {State::UpdateCompleted, -2000, Name::FinishRes, "VS_Success", "", Name::client_update_beforesdk_type2},
};
constexpr int kBiStepBegins = -1996;

struct FailureDialog {
  Failure failure;
  std::string_view title;
  std::string_view message;  // {0} stands for the error; empty: the error alone
};
constexpr FailureDialog kFailureDialogs[] = {
    {Failure::DownloadConfigrationFailed, "title", "error_download_configration"},
    {Failure::ParseConfigrationFailed, "title", "error_parse_configration"},
    {Failure::VersionsFormatFailed, "title", "error_version_format"},
    {Failure::NotFoundUpldatePlatform, "title", "error_not_found_platform"},
    {Failure::DownloadDBFailed, "error_download_db", ""},
    {Failure::ParseDBFailed, "title", "app_failed_parse_remote_version"},
    {Failure::DownloadBundleFailed, "error_bundle_donwload_failed", ""},
    {Failure::BundleValidateFailed, "title", "error_bundle_validate"},
    {Failure::DiskFull, "title", "error_disk_full"},
    {Failure::CombineFailed, "title", "error_combine_failed"},
    {Failure::Unknown, "title", "error_unknown"},  // followed by the failure's name
};

const FailureDialog& DialogOf(Failure failure) {
  return *std::ranges::find(kFailureDialogs, std::end(kFailureDialogs) - 1, failure, &FailureDialog::failure);
}

void Announce(std::string_view step, int reached) {
  SDKManager::Inst()->DispatchEvent(eSDKEvent::DorDorEvent, {step, reached});
}

// Drops the text from the SDK, which has proved useless: the next attempt asks the server.
void ForgetSdkText() { GlobalCacheData::Get(eCacheDefine::SDKInit, true); }

// False when `read` has thrown, which is logged.
bool Understood(const std::function<void()>& read) try {
  read();
  return true;
} catch (const std::exception& error) {
  LogMasked(error.what(), LogKind::Error);
  return false;
}

}  // namespace

Routine BuitinBundleUpdater::Execute() {
  LogInfo(
      fmt::format("热更新本地地址{0}, HookMode:{1}", GetFolders().persistent, HookMode ? "True" : "False"));
  GameUtility::QNBiSdk(kBiStepBegins);
  GameUtility::QNPelloriBiSdk(Name::CheckUpdate);

  std::string versionsText;
  if (HookMode) co_await RunHook([&](std::string_view text) { versionsText = text; });
  co_await DiscardOlderDownloads();
  SetProgress(_updateBefore * .6f);
  co_await NextFrame();

  StartManager(versionsText);
  co_await FollowManager();
}

// ---- hook mode ----

HookupConfig HookupConfig::Parse(std::string_view hookupText) {
  const JsonTree data = ParseJsonTree(hookupText).at("data");
  const auto text = [&](const char* name) -> std::optional<std::string> {
    if (!data.contains(name) || data[name].is_null()) return std::nullopt;
    return data[name].is_string() ? data[name].get<std::string>() : data[name].dump();
  };
  return {data.dump(), text("res_version"), text("version"), text("app_url"), text("android_res_url")};
}

Routine BuitinBundleUpdater::RunHook(TextCallback versionsText) {
  SetProgress(_updateBefore * .4f);
  HookupConfig config;
  co_await GetHookText([&](HookupConfig read) { config = std::move(read); });
  SetProgress(_updateBefore * .5f);
  LogMasked("获取配置:" + config.json);

  co_await UpdateAppCheck(config);
  SetProgress(_updateBefore * .55f);
  co_await NextFrame();

  DeletePackageLeftovers();
  SetProgress(_updateBefore * .6f);
  co_await GetHookVersions(config, versionsText);
}

Routine BuitinBundleUpdater::GetHookText(Delegate<void(HookupConfig)> callback) {
  co_await ReadAssetServer(true, [&](std::string_view text) { callback(HookupConfig::Parse(text)); });
}

Routine BuitinBundleUpdater::GetHookVersions(HookupConfig jsonData, TextCallback callback) {
  while (!Understood([&] { UpdateConfig::Parse(jsonData.res_version.value_or("")); })) {
    ForgetSdkText();
    co_await WaitForRetry(GetString("title"), GetString("get_version_error"), First::Quit);
    co_await GetHookText([&](HookupConfig read) { jsonData = std::move(read); });
    co_await UpdateAppCheck(jsonData);
  }
  callback(*jsonData.res_version);
}

// Reads the text of AssetServer until `read` accepts it. `fromCache`: begins with the text that the SDK has
// delivered at the start, if any.
Routine BuitinBundleUpdater::ReadAssetServer(bool fromCache, TextCallback read) {
  for (;;) {
    const Any cached = fromCache ? GlobalCacheData::Get(eCacheDefine::SDKInit, false) : Any();
    std::string text = cached.GetType() == Any("").GetType() ? cached.Get<std::string>() : "";
    bool fetched = !text.empty();
    if (!fetched) {
      if (!fromCache) LogWarning("HttpRequest : " + AssetServer);
      co_await GameUtility::COHttpRequest(AssetServer, [&](bool result, std::string_view data) {
        fetched = result;
        text = data;
      });
    }
    if (fetched && Understood([&] { read(text); })) co_return;
    if (fromCache) ForgetSdkText();
    co_await WaitForRetry(GetString("title"),
                          GetString(fetched ? "get_version_error" : "error_download_version_failed"),
                          First::Quit);
  }
}

Routine BuitinBundleUpdater::GetVersionText(TextCallback callback) {
  co_await ReadAssetServer(false, callback);
}

Routine BuitinBundleUpdater::GetVersions(std::string text, TextCallback callback) {
  const auto read = [&] {
    const UpdateConfig config = UpdateConfig::Parse(text);
    LogInfo(fmt::format("当前热更参数 Token = {0} , Enable = {1}", Token, config.Enable ? "True" : "False"));
    if (!config.Enable) return;
    const PlatformUpdateConfig* entry = GetPlatformConfig(config);
    if (!entry) throw std::runtime_error("未找到平台更新数据" + Token);
    callback(entry->Version);
  };
  while (!Understood(read))
    co_await WaitForRetry(GetString("title"), GetString("get_version_error"), First::Quit);
}

const PlatformUpdateConfig* BuitinBundleUpdater::GetPlatformConfig(const UpdateConfig& remoteConfig) const {
  return remoteConfig.FindPlatform(Token);
}

// ---- the bundles ----

Routine BuitinBundleUpdater::DiscardOlderDownloads() {
  for (;;) {
    Failure failure;
    try {
      Engine::Bundle::BundlePathUtils::ClearExternalVersionIfAppUpgrade();
      co_return;
    } catch (const std::exception& error) {
      LogError(error.what());
      failure = FailureOfFile(error);
    }
    co_await WaitForRetry(GetString("title"), GetString(DialogOf(failure).message), First::Quit);
  }
}

void BuitinBundleUpdater::StartManager(std::string versionsText) {
  // The entries of a hookup text hold full URLs, so the address is a dummy.
  bundleUpdater = Make<BundleUpdateManager>(HookMode ? "String.Empty" : AssetServer, std::move(versionsText));
  bundleUpdater->Token = Token;
  bundleUpdater->StateChanged = {this, &BuitinBundleUpdater::OnStateChanged};
  bundleUpdater->OnFailed = {this, &BuitinBundleUpdater::OnFailed};
  bundleUpdater->OnUpdateConfirm = {this, &BuitinBundleUpdater::OnUpdateConfirm};
  bundleUpdater->LanguageTextPackage() = LanguagePackage;
  bundleUpdater->LanguageMusicPackage() = CVPackage;
  bundleUpdater->IsRemoveSeparatePackage() = IsRemoveSeparatePackage;
  bundleUpdater->ExecuteUpdate([self = Ref<BuitinBundleUpdater>(this)] {
    if (self) self->isCompleted = true;
  });
}

Routine BuitinBundleUpdater::FollowManager() {
  double sampledAt = Time::Real();
  float sampled = float(bundleUpdater->DownloadedBytes()), speed = 0;
  SetProgress(_updateBefore);
  while (!isCompleted) {
    const float done = float(bundleUpdater->DownloadedBytes()), total = float(bundleUpdater->TotalBytes());
    if (bundleUpdater->UpdateState() == State::Downloading) {
      if (Time::Real() - sampledAt > 1) {
        speed = std::max(done - sampled, 0.f);  // `done` shrinks when received bytes are discarded
        sampled = done;
        sampledAt = Time::Real();
      }
      SetTips(GetString("VS_SourceDownload2",
                        {FormatDataSize(done), FormatDataSize(total), FormatDataSize(speed)}));
    }
    if (total != 0) SetProgress(_updateBefore + (1 - _updateBefore) * done / total);
    co_await NextFrame();
  }
}

void BuitinBundleUpdater::OnStateChanged(State state) {
  const Phase* phase = std::ranges::find(kPhases, state, &Phase::state);
  if (phase == std::end(kPhases)) return;
  if (phase->biStep) GameUtility::QNBiSdk(phase->biStep);
  if (!phase->publisherEvent.empty()) GameUtility::QNPelloriBiSdk(phase->publisherEvent);
  if (state == State::Downloading) SetResetProgress(true);
  SetTips(GetString(phase->tips));
  if (state != State::None) SetProgressStr("");
  if (!phase->reached.empty()) Announce(phase->reached, 1);
  if (!phase->reportedStage.empty()) Report(phase->reportedStage, Name::success);
}

void BuitinBundleUpdater::OnFailed(Failure errorState, std::string_view error) {
  if (errorState == Failure::DownloadConfigrationFailed) Announce(Name::login_type2, 0);
  const FailureDialog& dialog = DialogOf(errorState);
  const std::string title = GetString(dialog.title);
  std::string message = dialog.message.empty() ? std::string(error) : GetString(dialog.message, {error});
  if (dialog.failure == Failure::Unknown) message += ToText(errorState);
  if (title.empty() && message.empty()) return;

  ShowQuitOrRetry(title, message, First::Quit, [manager = Ref<BundleUpdateManager>(bundleUpdater.Get())] {
    if (manager) manager->RetryOrContinue();
  });
  Announce(Name::login_type3, 0);
  Report(Name::client_update_beforesdk_type2, Name::fail);
}

void BuitinBundleUpdater::Report(std::string_view stage, std::string_view result) const {
  const std::uint64_t bytes = bundleUpdater ? bundleUpdater->DownloadedBytes() : 0;
  SDKManager::Inst()->DispatchEvent(
      eSDKEvent::DunviUpdateBrforeEvent,
      {Name::client_update_beforesdk, Name::client_update_beforesdk_Id, stage, "", bytes, result});
}

void BuitinBundleUpdater::OnUpdateConfirm(Version, Version, std::uint64_t length, int bundleCount,
                                          Action confirmCallback) {
  SetProgressStr("");
  if (!NeedsConfirmation(length)) return confirmCallback();
  ShowDialog(GetString("res_version_title", {""}),
             GetString("res_download_tips", {std::to_string(bundleCount), FormatDataSize(float(length))}),
             GetString("btn_update"), confirmCallback);
}

bool BuitinBundleUpdater::NeedsConfirmation(std::uint64_t bytes) {
  const std::uint64_t unaskedMegabytes = platform::NetworkReach() == Reachability::LocalNetwork ? 100 : 20;
  return bytes >= unaskedMegabytes << 20;
}
