// The start and the restart. What they ask of the SDK is in start_up_sdk.cpp, the splash in splash.cpp.
#include "game/start/start_up.h"

#include <fmt/core.h>

#include "application/app_start_debug.h"
#include "application/game_system_config.h"
#include "application/script/lumo_manager.h"
#include "application/utility/app_information.h"
#include "application/utility/game_utility.h"
#include "assets/bundle/downloads_check.h"
#include "assets/bundle/downloads_plan.h"
#include "assets/bundle/paths.h"
#include "base/error_of.h"
#include "base/hotfix.h"
#include "base/scoped_value.h"
#include "core/call_stack.h"
#include "core/text.h"
#include "devtools/remote/capture/log_forwarding.h"
#include "devtools/remote/capture/monitors.h"
#include "game/lifetime.h"
#include "game/start/start_app_step.h"
#include "net/game_net_base.h"
#include "platform/assets/scenes.h"
#include "platform/device/background.h"
#include "platform/device/device.h"
#include "platform/input/input.h"
#include "platform/scene/scripted_singleton.h"
#include "platform/scene/templates.h"
#include "platform/scene/time.h"
#include "update/hotupdate/launcher_step.h"

using Engine::Bundle::DownloadsCheck, Engine::Bundle::DownloadsPlan;
using platform::LogInfo, platform::NextFrame, platform::Ref, platform::Routine, platform::SceneObject,
    platform::Until;

namespace {

std::int64_t Now() { return GameUtility::stopwatch().ElapsedMilliseconds(); }

void ChooseLanguages() {
  Launcher& launcher = *Launcher::Instance();
  const GameSystemConfig& settings = *GameSystemConfig::Config;
  launcher.currLanguageType =
      LocalizationUtility::GetCurrectLanguageEnum(launcher.LocalizationCountry, settings.qnMultiConfig);
  LocalizationUtility::GetCurrectCvEnum(launcher.LocalizationCountry, settings.qnMultiCVConfig);
  LauncherLoading::LoadAssetUpdateSetpConfig();
}

void ApplySettings() {
  Launcher::Instance()->GetPublishConfig();
  ChooseLanguages();
  AppStartDebug::InitDebugAppInfo();
  Launcher::Instance()->SetHotType();
  AppStartUp::COGetVersionInfo(*Launcher::Instance());
}

void StartDebugger(bool afterError) {
  try {
    static platform::Ref<platform::SceneObject> opener;  // it outlives soft restarts, with its window
    if (!opener) (opener = platform::Instantiate(NeedBuiltInTemplate("FGCmd")))->KeepAcrossLoads();
  } catch (const std::exception& error) {  // a build without the debug window starts all the same
    platform::LogError(error.what());
  }
  if (afterError || Launcher::Instance()->LogLevel <= Launcher::LogLevelShow::Error)
    RemoteNetDebug::StartMonitors();
}

// Completes or clears, in the background, what an earlier run left unfinished, after any installation that
// still runs. The result is true when the downloads had to go.
platform::Shared<platform::Request<bool>> RecoverDownloads() {
  DownloadsCheck::Forget();
  return platform::RunInBackground(DownloadsPlan::Recover, DownloadsPlan::AddWork);
}

void LoadSettings() {
  GameSystemConfig::LoadGamesystemconfig();
  const auto error = ErrorOf(ApplySettings);
  if (Launcher::Instance()->isOpenDebugger) StartDebugger(error.has_value());
  if (error) platform::LogError("捕获到异常" + *error);
  if (Launcher::Instance()->IsRemoteDebug) platform::Guarded(RemoteDebug::Start);
  AppStartDebug::InitFinish();
}

// Throws when the step did not come to its end.
Routine RunStep(platform::Shared<LaodingStep> step) {
  const Ref<LauncherLoading> loading = LauncherLoading::GetOrCreateLoading();
  loading->AddStep(step);
  co_await loading->ExecuteSteps(false);
  if (loading && loading->IsExecuting())
    throw std::runtime_error("the game stops at a loading step that failed");
}

// Opens a scene again; one that the scripts made themselves comes back empty.
void LoadAgain(const SceneObject& scene) {
  platform::IsBuiltInScene(scene.name) ? platform::LoadScene(scene.name) : platform::OpenScene(scene.name);
}

platform::Shared<LaodingStep> CreateBundleUpdater(HotUpdateSettings settings) {
  const auto updater = platform::Make<BuitinBundleUpdater>();
  updater->AssetServer = settings.AssetServer;
  updater->Token = settings.Token;
  updater->HookMode = settings.HookMode;
  updater->LanguagePackage = int(settings.LanguagePackage);
  updater->CVPackage = int(settings.CVPackage);
  updater->IsRemoveSeparatePackage = settings.IsRemoveSeparatePackage;
  return updater;
}

}  // namespace

platform::Delegate<platform::Shared<LaodingStep>(HotUpdateSettings)> AppStartUp::CreateUpdateStep =
    CreateBundleUpdater;

void AppStartUp::Init() {
  HOTFIX(this);
  LogInfo("AppStartUp.Init");
  LauncherLoading::GetLoadingRoot = {this, &AppStartUp::GetOrCreateLoadingRoot};
  GetOrCreateLoadingRoot();
  if (!Launcher::Instance()->ShowSplash) LauncherLoading::GetOrCreateLoading()->SetActiveLoading(true);
}

Ref<SceneObject> AppStartUp::GetOrCreateLoadingRoot() {
  HOTFIX(this);
  if (!loadingRoot) {
    loadingRoot = platform::Instantiate(NeedBuiltInTemplate("Launcher/loadingRoot"), object);
    loadingRoot->name = "loadingRoot";
  }
  return loadingRoot;
}

void AppStartUp::RemoveLoading() {
  HOTFIX(this);
  platform::DestroyNow(loadingRoot);
}

void AppStartUp::OnStart() { Begin(Start()); }

void AppStartUp::Begin(Routine start) {
  StopRoutine(starting_);  // scripts may ask for a restart before the loading screen has gone
  watch_.emplace(platform::Delegate<void()>{this, &AppStartUp::BeginAnew});
  starting_ = StartRoutine(std::move(start));
}

// Until the SDK has answered there is nothing to restart from.
void AppStartUp::BeginAnew() { Begin(hasSceneType ? CoResetApp(true) : Start()); }

bool AppStartUp::HasGivenUp() const { return watch_ && watch_->HasGivenUp(); }

Routine AppStartUp::Start() {
  const std::int64_t begun = Now();
  TolvekCore::CallStack::Prepare();  // ready by the time the scripts start, and with them the logger
  platform::Requests().neverSleep = true;
  co_await Until([] { return !DownloadsCheck::IsRunning(); });
  const auto recovering = RecoverDownloads();
  co_await UntilDone([recovering] { return recovering->IsDone(); }, "");  // no texts before the settings
  LoadSettings();
  co_await StartSdk();
  co_await ShowSplash();

  const std::int64_t shown = Now();
  co_await UpdateBundles();
  const std::int64_t updated = Now();
  co_await StartScripts();
  const std::int64_t now = Now();
  LogInfo(fmt::format("启动流程完毕, 全部:{0}, 初始化其他:{1}, 热更:{2}, StartAppStep:{3}", now - begun,
                      shown - begun, updated - shown, now - updated));
}

Routine AppStartUp::StartScripts() {
  watch_->ScriptsBegin();
  co_await RunStep(platform::Make<StartAppStep>());
  watch_.reset();
  started_ = true;
}

Routine AppStartUp::UpdateBundles() {
  const Ref<Launcher> launcher = Launcher::Instance();
  if (launcher->hotType != Launcher::eHotTypeEnum::BuitinHot) co_return;
  const Stopwatch watch;
  const HotUpdateSettings settings{.AssetServer = launcher->AssetServer,
                                   .Token = launcher->AssetServerToken,
                                   .HookMode = launcher->AssetServerHook,
                                   .LanguagePackage = LocalizationUtility::currectLanguage,
                                   .CVPackage = LocalizationUtility::currectCv,
                                   .IsRemoveSeparatePackage = launcher->IsRemoveSeparatePackage};
  co_await RunStep(CreateUpdateStep(settings));
  LogInfo(fmt::format("BuitinBundleUpdater 执行时间：{0}", watch.ElapsedMilliseconds()));
  COGetVersionInfo(*launcher);  // the version may have changed
}

void AppStartUp::COGetVersionInfo(Launcher& launcher) {
  AppInfo& info = *launcher.appInfo;
  if (info.AppVersoin.empty()) info.AppVersoin = GameUtility::GetAppVersion();
  const std::string text =
      TolvekCore::Replace(Engine::Bundle::BundlePathUtils::GetVersionText(false), "\r\n", "\n");
  if (text.empty()) return;
  const std::vector<std::string_view> lines = TolvekCore::Split(text, "\n");
  info.ResVersoin = lines[0];
  if (lines.size() > 1 && !lines[1].empty()) info.SvnVersoin = lines[1];
}

void AppStartUp::InitAppInfo() { HOTFIX(this); }
Routine AppStartUp::COInitAppInfo() { co_await NextFrame(); }

Ref<platform::Running> AppStartUp::ResetApp(bool showUpadatAsset) {
  HOTFIX(this, showUpadatAsset);
  if (!isResetAppIng) Begin(CoResetApp(showUpadatAsset));
  return starting_;
}

Routine AppStartUp::CoResetApp(bool showUpadatAsset) {
  const platform::ScopedValue restarting(isResetAppIng, true);  // a restart that fails can be tried again
  started_ = false;
  const Ref<Launcher> launcher = Launcher::Instance();

  if (const auto error = ErrorOf(ChooseLanguages)) platform::LogError("捕获到异常" + *error);
  platform::ClearHotfixes();  // a broken one could stop every restart, and with it the scripts that mend it
  const Ref<LauncherLoading> oldLoading = std::exchange(LauncherLoading::launcherLoading, nullptr);
  LauncherLoading::GetOrCreateLoading();
  co_await NextFrame();

  LauncherLoading::GetOrCreateLoading()->SetActiveLoading(true);
  if (oldLoading) platform::Destroy(oldLoading->object);  // a dialog behind the new one could not be answered
  LumoManager::Instance()->StopLuaEnv();
  launcher->StopRoutines();
  const Ref<SceneObject> oldScene = platform::LoadedScenes().back();
  LoadAgain(*oldScene);
  co_await NextFrame();

  EndManagers();
  if (oldScene) platform::CloseScene(oldScene);
  co_await NextFrame();

  LumoManager::Instance()->Restart();
  ReleaseAssets();
  co_await Until([] { return !DownloadsCheck::IsRunning(); });
  const auto recovering = RecoverDownloads();
  co_await recovering;
  const bool cleared = recovering->Result();
  if (cleared) COGetVersionInfo(*launcher);
  isGetSDKExtrData = false;
  co_await COInitSDKExtrData();
  co_await NextFrame();

  if (showUpadatAsset || cleared) co_await UpdateBundles();
  GameSystemConfig::LoadGamesystemconfig();
  if (!AppStartDebug::isAppStartDebug) launcher->GetPublishConfig();
  co_await StartScripts();
}

void AppStartUp::OnLateFrame() {
  if (watch_) watch_->Look(bool(starting_));
  if (GameNetBase::recvNetDelay > 0) {
    GameNetBase::currRecvNetDelay += platform::Time::Delta();
    if (GameNetBase::currRecvNetDelay > GameNetBase::recvNetDelay) {
      GameNetBase::currRecvNetDelay = 0;
      GameNetBase::TryRecvNetData();
    }
  }
  if (platform::Input::Released(platform::Key::Back) && Launcher::Instance()->OnEscHandle)
    Launcher::Instance()->OnEscHandle();
}

DESCRIBE(AppStartUp, platform::Component) {
  DescribeSingleton(d);
  LOCALS(loadingRoot, LoaginSucess);
  STATICS(_loaginSucessEvent, _loaginSucessEventFign);
  METHODS(ResetApp, RemoveLoading, GetOrCreateLoadingRoot, InitAppInfo);
  // Called by scripts, a routine starts at once, and returns what they can stop.
  METHOD("CoResetApp", &AppStartUp::ResetApp);
  METHOD("COInitAppInfo", [](AppStartUp& self) { return self.StartRoutine(self.COInitAppInfo()); });
}
