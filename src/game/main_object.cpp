#include "game/main_object.h"

#include <fmt/core.h>

#include "application/application.h"
#include "application/launcher.h"
#include "application/loading/global_dialog.h"
#include "application/script/lua_profiler.h"
#include "application/script/lumo_manager.h"
#include "application/utility/game_utility.h"
#include "assets/asseter_ex.h"
#include "assets/bundle/game_loader.h"
#include "assets/bundle/processors.h"
#include "assets/bundle/recycle_strategy.h"
#include "base/hotfix.h"
#include "battle/config/register.h"
#include "config/game_rows.h"
#include "core/guard.h"
#include "game/code_modules.h"
#include "game/load_register.h"
#include "net/connect_factory.h"
#include "platform/assets/data_assets.h"
#include "platform/device/device.h"
#include "platform/scene/scripted_singleton.h"
#include "platform/scene/time.h"
#include "presentation/graphics/graphics_manager.h"
#include "sdk/bridge/analytics_events.h"
#include "sdk/bridge/sdk_event.h"

using namespace Engine::Bundle;
using Engine::Ambrel::Asseter;
using platform::LogInfo, platform::Ref, platform::Shared;
using TolvekAmbrel::App::QNApplication;
using TolvekAmbrel::Graphics::GraphicsManager;
using TolvekCore::ConfigManager2;

constexpr std::string_view kFetchFailed = "Res_Load_Error";  // a key of the launcher's texts

static float GameTime() { return float(platform::Time::Now()); }

// ---- the asset loader ----

void Main::Init() {
  HOTFIX(this);
  ConnectFactory::isSocketParseThread = false;
  SetUpPackages();
}

void Main::SetUpPackages() { InitResource(this, {this, &Main::OnPackagesSetUp}); }

void Main::OnPackagesSetUp(bool success) {
  if (!success) return GlobalDialog::OfferRetry(kFetchFailed, {this, &Main::SetUpPackages});
  InitAsseter({this, &Main::OnAsseterInit});
}

void Main::InitAsseter(Action call) {
  HOTFIX(this, call);
  GameUtility::QNPelloriBiSdk(SDKEventName::StartLoadingRes);
  GameUtility::QNPelloriBiSdk(SDKEventName::ObtainLoading);
  const auto installed = [call, watch = Stopwatch()] {
    LogInfo(fmt::format("初始化Asseter耗时: {0}/ms", watch.ElapsedMilliseconds()));
    if (call) call();
  };
  AcceptCodeModules();
  if (AssetBundleLoaderEx::LoadImp) return FetchDatabase(installed);
  InstallLoader({});
  installed();
}

void Main::FetchDatabase(Action installed) {
  const Ref<Main> self = this;
  const auto fetched = [self, installed](bool, Shared<platform::ObjectArchive> database) {
    if (!self || Asseter::Loader()) return;  // too late, or a second answer
    try {
      if (database) self->InstallLoader(database);
    } catch (const std::exception& error) {
      platform::LogError(error.what());
      Asseter::Release();  // or the refused loader would stand in the way of the next
    }
    if (!Asseter::Loader())
      return GlobalDialog::OfferRetry(kFetchFailed, [self, installed] { self->FetchDatabase(installed); });
    installed();
  };
  AssetBundleLoaderEx::LoadImp(AssetBundleLoaderEx::Database, fetched);
}

void Main::InstallLoader(Shared<platform::ObjectArchive> database) {
  const auto strategy = platform::Make<FixedTimeCheckRecycleStrategy>();
  strategy->CheckFrequencyTime = 2;
  strategy->DelayUnloadedBundleTime = 60;
  strategy->UnloadUnusedBundleNumberOfFrame = 50;
  const auto loader =
      platform::Make<AssetBundleLoaderEx>(strategy, this, Launcher::Instance()->UseNativeShader, database);
  Asseter::Initialize(loader);
  Asseter::AssetReplace = AssetReplace;
  if (database) AsseterEx::PreloadAssetsImpl = {loader.Get(), &AssetBundleLoaderEx::PreloadAssets};
}

std::string Main::AssetReplace(std::string_view path) {
  HOTFIX(path);
  return LocalizationUtility::AssetPathReplace(path, currtCommonCountry, currLanguageString);
}

[[noreturn]] static void ThrowUnknown(std::string_view typeName) {
  throw std::runtime_error("未找到类型:" + std::string(typeName));
}

Shared<IBundleProcessor> Main::CreateCustomProcessor(std::string_view typeName) {
  using namespace CoreFoundation::Assets::Bundle;
  if (typeName == BundleFindLuaScriptProcessor::kTypeName)
    return platform::Make<BundleFindLuaScriptProcessor>();
  if (typeName == BundleFindShaderProcessor::kTypeName) return platform::Make<BundleFindShaderProcessor>();
  ThrowUnknown(typeName);
}

Shared<IBundleDecryptor> Main::CreateCustomDecryptor(std::string_view typeName) { ThrowUnknown(typeName); }

// ---- the services ----

void Main::OnAsseterInit() {
  HOTFIX(this);
  const Ref<Launcher> launcher = Launcher::Instance();
  QNApplication::Instance()->Startup();
  currLanguageString = launcher->GetCurrLanguageString();
  currtCommonCountry = LocalizationUtility::GetCommonCountryString(launcher->LocalizationCountry);
  LoadRegister::instance->Initialize();
  platform::Requests().lowMemory += {this, &Main::OnLowMemory};
  GraphicsManager::CreateInstance()->SetEnabled(false);  // or a quick scene would start it with defaults
  Asseter::LoadAssetAsync<GraphicsSettingAsset>(GSAsset, this, {this, &Main::StartGraphics});
  QNApplication::Instance()->SetLogLevel(platform::NameOf(launcher->LogLevel));

  try {
    AsseterEx::GroupDownload("Download_BattleConfig", [self = Ref<Main>(this), watch = Stopwatch()] {
      LogInfo(fmt::format("Download_BattleConfig 下载or加加载耗时:{}", watch.ElapsedMilliseconds()));
      self->InitConfiguration();
    });
  } catch (const std::exception& error) {
    platform::LogError(error.what());
    throw;
  }
  AsseterEx::GroupLuaDownload("Download_Lua", [watch = Stopwatch()] {
    LogInfo(fmt::format("Download_Lua 下载or加加载耗时:{}", watch.ElapsedMilliseconds()));
    const Ref<LumoManager> scripts = LumoManager::Instance();  // opens the scripts
    RunEarlyCodeModules();
    scripts->OnInit();
  });
  LuaRuntimeProfiler::TryAutoAttach();
}

void Main::StartGraphics(Shared<GraphicsSettingAsset> settings, Engine::Ambrel::BindId) {
  const auto manager = GraphicsManager::CreateInstance();
  manager->SetEnabled(true);
  QNApplication::Instance()->AddManager(*manager);
  manager->object->SetParent(object);
  if (settings) settings->ImportData();
  manager->Setup(settings);  // null: it takes defaults
}

void Main::InitConfiguration() {
  const std::string suffix;  // every country has the same sheets
  ConfigManager2::Initialize({this, &Main::LoadSheet}, fmt::format("ByteConfig{0}/map", suffix), false);
  ConfigManager2::loadRowFailure = [](std::string_view message) { TolvekCore::Log::Error(message); };
  GameConfigRegister().Initialize(*ConfigManager2::Impl, suffix);
  BattleSystem::ConfigBattleConfigRegister().Initialize(*ConfigManager2::Impl, suffix);
}

platform::Text Main::LoadSheet(std::string_view assetPath) {
  const auto sheet = Asseter::LoadAsset<platform::TextAsset>(assetPath, this);
  return sheet ? sheet->bytes : platform::Text();
}

void Main::Dispose() {
  HOTFIX(this);
  platform::Requests().lowMemory -= {this, &Main::OnLowMemory};
}

void Main::OnLowMemory() {
  HOTFIX(this);
  AsseterEx::ForceAssetRecyleCheck();
  if (platform::ScriptsAreOpen()) platform::CollectScriptGarbage();
  lastLowTime = GameTime();
}

// ---- timers ----

void Main::AddTime(Action call, float cd) {
  HOTFIX(this, call, cd);
  Guard::NotNull(call, "call");
  timeList.push_back({GameTime() + cd, std::move(call)});
}

void Main::OnFrame() {
  for (std::size_t i = timeList.size(); i-- > 0;) {  // backwards, so that timers added by a call wait
    if (!(timeList[i].endTime < GameTime())) continue;
    const Action call = std::move(timeList[i].call);
    timeList.erase(timeList.begin() + std::ptrdiff_t(i));
    if (call) platform::Guarded(call, "timer");
  }
}

DESCRIBE(Main, platform::Component) {
  DescribeSingleton(d);
  LOCALS(LuaLoginSceneLoadindCompleted, lastLowTime);
  STATICS(GSAsset, GameSystemConfig, MBSize, currLanguageString, currtCommonCountry);
  METHODS(InitAsseter, OnAsseterInit, AddTime, OnLowMemory, AssetReplace);
}

namespace GameUtility {

void SetLuaLoginSceneLoadindCompleted() {
  HOTFIX();
  Main::Instance()->LuaLoginSceneLoadindCompleted = true;
}

DESCRIBE_NAMESPACE(GameUtility) { FUNCTIONS(SetLuaLoginSceneLoadindCompleted); }

}  // namespace GameUtility
