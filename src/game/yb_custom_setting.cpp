#include "game/yb_custom_setting.h"

#include <fmt/core.h>

#include <algorithm>
#include <climits>
#include <map>
#include <set>
#include <utility>

#include "application/launcher.h"
#include "application/utility/game_utility.h"
#include "assets/bundle/game_loader.h"
#include "base/clock.h"
#include "base/hotfix.h"
#include "base/methods.h"
#include "base/random.h"
#include "core/io_helper.h"
#include "core/log.h"
#include "core/text.h"
#include "platform/assets/data_assets.h"
#include "platform/device/device.h"
#include "platform/scene/scene.h"
#include "ui/components/layout/mini_game.h"
#include "update/remotepackages/batch_listener.h"
#include "update/remotepackages/format/package_index.h"
#include "update/remotepackages/format/packers.h"
#include "update/remotepackages/package_group.h"
#include "update/remotepackages/package_manager.h"

using namespace RemotePackage;
using Engine::Bundle::AssetBundleLoaderEx;
using platform::LogError, platform::LogInfo, platform::Ref, platform::Routine;

namespace {

using Action = YbCustomSetting::Action;
using Bundle = PackageManager::Bundle;
using Fetched = AssetBundleLoaderEx::Fetched;

constexpr int kSpeedLimit = 4194304, kRetries = 3;
constexpr int kSilentSeconds = 20;  // then a group is given up: its retries alone would take many minutes
constexpr const char* kStartGroups[] = {"Download_BattleConfig", "Download_Lua"};

// The state of one set-up, a component beside the package manager. The next set-up replaces it.
class RemoteSetUp : public platform::Component {
 public:
  static inline Ref<RemoteSetUp> current;  // null in a build that ships its bundles

  Ref<PackageManager> manager;
  std::map<std::string, Bundle, std::less<>> allGroupAssetBundles;
  std::vector<std::string> backDownloadTmp;  // paused groups, then the running one
  std::set<std::string> awaited;  // the bundles that GroupDownload waits for

  void FetchBundle(std::string_view fileName, Fetched done);
  bool Load(const std::string& path, PackageManager::Action<Bundle> callback);
  Bundle FindGroupBundle(const std::string& path);
  std::vector<std::string> BundlesOf(std::string_view group) const;
  void OnLoadFailed(std::string path, int errorCode, std::string message, Action retry);
  void OnGroupCompleted(const std::string& group);
  void OnSecond(std::int64_t bytes);

 private:
  void doload(const std::string& path, Fetched callabck);

  std::map<std::string, int> retries_;  // of the loads under way
  int silentSeconds_ = 0;  // counts calls of OnSecond
  double silentSince_ = platform::SteadySeconds();
};

std::string SubstituteFor(const std::string& name) {  // empty: none
  std::string substitute;
  const platform::ScriptTable table = YbCustomSetting::HQMapDic;
  if (table) platform::Guarded([&] { substitute = table.Get<std::string>(name); });
  return substitute;
}

std::string WithoutHash(const std::string& name) {
  constexpr std::size_t kEnding = 40;  // "_", an MD5 and ".bundle"
  if (name == AssetBundleLoaderEx::Database || name.size() <= kEnding) return name;
  return name.substr(0, name.size() - kEnding) + ".bundle";
}

void RemoteSetUp::FetchBundle(std::string_view fileName, Fetched done) {
  const std::string name(fileName);
  if (const Bundle kept = FindGroupBundle(name)) return done(true, kept);
  if (YbCustomSetting::OnLoadMsg) platform::Guarded([&] { YbCustomSetting::OnLoadMsg(WithoutHash(name)); });
  if (name == AssetBundleLoaderEx::Database) {
    const auto failed = [name, done](std::string message) {
      TolvekCore::Log::Error(name + " no found " + message);
      done(false, nullptr);
    };
    return manager->RequestVersionConfigAb(
        name, [done](Bundle bundle) { done(true, bundle); }, failed, false);
  }
  const std::string substitute = SubstituteFor(name);
  if (substitute.empty() || manager->IsABDownloaed(name)) return doload(name, done);

  const auto arrived = std::make_shared<bool>();  // a substitute that comes later must not replace the bundle
  doload(substitute, [done, arrived](bool success, Bundle bundle) {
    if (!*arrived) done(success, bundle);
  });
  doload(name, [done, arrived](bool success, Bundle bundle) {
    *arrived = bool(bundle);
    done(success, bundle);
  });
}

void RemoteSetUp::doload(const std::string& path, Fetched callabck) {
  if (Load(path, [callabck](Bundle bundle) { callabck(true, bundle); })) return;
  TolvekCore::Log::Error(path + " no found");
  callabck(false, nullptr);
}

bool RemoteSetUp::Load(const std::string& path, PackageManager::Action<Bundle> callback) {
  return manager->TryLoadAssetBundle(path, [self = Ref<RemoteSetUp>(this), path, callback](Bundle bundle) {
    if (!self) return;
    self->retries_.erase(path);
    callback(bundle);
  });
}

void RemoteSetUp::OnLoadFailed(std::string path, int, std::string message, Action retry) {
  LogError(fmt::format("远程资源加载失败,调用retryCall()进行重试 {} {}", path, message));
  retries_[path]++ < kRetries ? retry() : manager->TryCancleLoadAssetBundle(path);
}

// Reopens a group's bundle from the cache if the loader has closed it, since nothing held it.
Bundle RemoteSetUp::FindGroupBundle(const std::string& path) {
  const auto kept = allGroupAssetBundles.find(path);
  if (kept == allGroupAssetBundles.end()) return nullptr;
  Bundle& bundle = kept->second;
  if (!bundle->IsOpen() && manager->SaveToLocalDisk && manager->IsABDownloaed(path))
    platform::Guarded([&] { bundle = platform::ObjectArchive::Open(manager->PathToDiskPath(path)); });
  return bundle->IsOpen() ? bundle : nullptr;
}

std::vector<std::string> RemoteSetUp::BundlesOf(std::string_view group) const {
  std::vector<std::string> paths;
  const PackageGroupInfo* record = manager->Config() ? manager->Config()->GetGroup(group) : nullptr;
  if (!record) return paths;
  for (const auto& package : record->AbList)
    for (int i = 0; i < package->AbCount(); ++i) paths.emplace_back(package->GetAbPathByIndex(i));
  return paths;
}

void RemoteSetUp::OnGroupCompleted(const std::string& group) {
  std::erase(backDownloadTmp, group);
  if (backDownloadTmp.empty()) return;
  if (PackageGroup* next = manager->GetGroup(backDownloadTmp.back())) next->Resume();
}

// Cancels the awaited bundles after kSilentSeconds calls and seconds without a byte.
void RemoteSetUp::OnSecond(std::int64_t bytes) {
  YbCustomSetting::CurrentDownloadSpeed = bytes;
  const double now = platform::SteadySeconds();
  if (bytes > 0 || awaited.empty()) {
    silentSeconds_ = 0;
    silentSince_ = now;
  } else if (++silentSeconds_ >= kSilentSeconds && now - silentSince_ >= kSilentSeconds) {
    const Ref<PackageManager> loader = manager;  // an answer may end this set-up
    silentSeconds_ = 0;
    for (const std::string& path : std::exchange(awaited, {}))
      if (loader) loader->TryCancleLoadAssetBundle(path);
  }
}

// ---- the steps of the set-up ----

std::string ReadYobrelPath() {
  const auto resource =
      platform::AssetAs<platform::TextAsset>(platform::BuiltInResources().Load("ybpreload"));
  const std::vector<std::string_view> lines = TolvekCore::Split(resource->bytes, "\n");
  if (lines.size() < 2) throw std::runtime_error("the resource ybpreload has no second line");
  return std::string(TolvekCore::Trim(lines[1]));
}

std::string getDownUrl() {
  return Engine::Ambrel::IOHelper::Combine({platform::Device().absoluteUrl, "res"});
}

void initSpeedLimit(PackageManager& manager, RemoteSetUp& setUp) {
  manager.SetSpeed(kSpeedLimit);
  manager.OnSpeedChanged = {&setUp, &RemoteSetUp::OnSecond};
  manager.LoadABTimeoutTime = 1;
}

void addListen(PackageManager& manager, RemoteSetUp& setUp) {
  manager.OnLoadAssetBundleFailed = {&setUp, &RemoteSetUp::OnLoadFailed};
  manager.OnLoadNotReadyAsset = nullptr;
  manager.LoadABTimeout = [] { platform::LogWarning("远程资源加载超时"); };
}

void onInitOk(RemoteSetUp& setUp) { AssetBundleLoaderEx::LoadImp = {&setUp, &RemoteSetUp::FetchBundle}; }

Routine SetUp(platform::Delegate<void(bool)> answer) {
  const Ref<PackageManager> manager = PackageManager::Instance();
  if (!manager->PackagePacker) manager->PackagePacker = std::make_shared<PackageDefaultPacker>();
  bool ready = false;
  try {
    co_await YbCustomSetting::InitResource(manager, [&ready] { ready = true; });
  } catch (const std::exception& error) {
    LogError(error.what());
  }
  for (const char* group : kStartGroups) {
    const Ref<RemoteSetUp> setUp = RemoteSetUp::current;
    if (!ready || !setUp || setUp->BundlesOf(group).empty()) continue;
    const auto answered = std::make_shared<bool>();
    YbCustomSetting::GroupDownload(group, [answered] { *answered = true; });
    while (!*answered) co_await platform::NextFrame();
    ready = YbCustomSetting::IsGroupLoaded(group);
  }
  answer(ready);
}

}  // namespace

void SetUpRemotePackages(Ref<platform::Component> host, platform::Delegate<void(bool)> answer) {
  host->StartRoutine(SetUp(std::move(answer)));
}

Routine YbCustomSetting::InitResource(Ref<PackageManager> manager, Action callback) {
  Stopwatch watch;
  MiniGame::YBInitor::InitSDK([](int) {}, MiniGame::SafeAreaType::RightEqualsLeft);
  if (RemoteSetUp::current) platform::DestroyNow(RemoteSetUp::current);
  const Ref<Launcher> launcher = Launcher::Instance();
  if (!launcher->UseBundle || !launcher->DownloadBackgroud) co_return callback();

  yobrelPath = ReadYobrelPath();
  manager->RemoteURLRoot = getDownUrl();
  manager->Version = launcher->appInfo->ResVersoin;
  LogInfo("资源按需下载路径: " +
          Engine::Ambrel::IOHelper::Combine({manager->RemoteURLRoot, manager->Version}));
  const Ref<RemoteSetUp> setUp = RemoteSetUp::current = manager->object->Add<RemoteSetUp>();
  setUp->manager = manager;
  initSpeedLimit(*manager, *setUp);
  addListen(*manager, *setUp);
  LogInfo(fmt::format("YbCustomSetting 准备工作耗时 : {0}", std::exchange(watch, {}).ElapsedMilliseconds()));

  const auto success = std::make_shared<std::optional<bool>>();
  manager->InitFromHttpConfig([success](bool ready) { *success = ready; });
  while (!success->has_value()) co_await platform::NextFrame();
  LogInfo(fmt::format("初始化远程配置等待耗时 :{0} ms", watch.ElapsedMilliseconds()));
  if (!**success) co_return LogError("远程配置初始化失败");
  LogInfo("远程配置初始化成功");
  onInitOk(*setUp);
  callback();
}

// ---- groups ----

void YbCustomSetting::GroupDownload(std::string group, Action onDownloadOk) {
  HOTFIX(group, onDownloadOk);
  const Ref<RemoteSetUp> setUp = RemoteSetUp::current;
  const std::vector<std::string> paths = setUp ? setUp->BundlesOf(group) : std::vector<std::string>();
  if (setUp && paths.empty()) LogError("no gourp" + group);

  const Action count = [onDownloadOk,
                        left = paths.size() + 1]() mutable {  // + 1 until all are requested
    if (--left == 0 && onDownloadOk) onDownloadOk();
  };
  for (const std::string& path : paths) {
    const auto record = [setUp, path, count](Bundle bundle) {
      setUp->awaited.erase(path);
      if (bundle && !setUp->FindGroupBundle(path)) setUp->allGroupAssetBundles[path] = bundle;
      count();
    };
    setUp->awaited.insert(path);
    if (setUp->FindGroupBundle(path) || !setUp->Load(path, record)) record(nullptr);
  }
  count();
}

bool YbCustomSetting::IsGroupLoaded(std::string_view group) {
  HOTFIX(group);
  const Ref<RemoteSetUp> setUp = RemoteSetUp::current;
  const auto isThere = [&](const std::string& path) { return bool(setUp->FindGroupBundle(path)); };
  return !setUp || std::ranges::all_of(setUp->BundlesOf(group), isThere);
}

void YbCustomSetting::BackDownload(std::string name) {
  HOTFIX(name);
  const Ref<RemoteSetUp> setUp = RemoteSetUp::current;
  PackageGroup* group = setUp ? setUp->manager->GetGroup(name) : nullptr;
  if (!group || group->TotalCount() == 0) return;
  std::vector<std::string>& stack = setUp->backDownloadTmp;
  if (!stack.empty()) {
    if (stack.back() == name && group->State() == DownloadState::Downloading) return;
    if (PackageGroup* running = setUp->manager->GetGroup(stack.back())) running->Pause();
  }
  group->ConcurrentCount = 1;
  group->ErrorHandMethod = PackageGroup::DownloadFileErrorHandMethod::None;
  group->OnCompleted = [setUp, name] {
    if (setUp) setUp->OnGroupCompleted(name);
  };
  std::erase(stack, name);
  stack.push_back(name);
  group->State() == DownloadState::Paused ? group->Resume() : group->Start();
}

Action YbCustomSetting::Listen(platform::Delegate<void(std::int64_t)> onSpeed,
                               platform::Delegate<void(float)> onProgress, Action onComplete) {
  HOTFIX(onSpeed, onProgress, onComplete);
  const Ref<PackageManager> manager = PackageManager::Instance();
  const std::string name = std::to_string(platform::Random::Below(0, INT_MAX));
  BatchDownloadPackageListener* batch = manager->BeginSampleLoadAbs(name).get();
  batch->OnCompleted = std::move(onComplete);
  batch->OnSpeedChanged = std::move(onSpeed);
  batch->ProgressChanged = [batch, onProgress] {
    if (onProgress) onProgress(batch->Progress());
  };
  return [manager, name] {
    if (manager) manager->EndSampleLoadAbs(name);
  };
}

void YbCustomSetting::Dispose() {
  HOTFIX();
  if (HQMapDic) HQMapDic = platform::ScriptTable::Create();
  if (!RemoteSetUp::current) return;
  for (const auto& [path, bundle] : std::exchange(RemoteSetUp::current->allGroupAssetBundles, {}))
    bundle->Unload(false);
}

void YbCustomSetting::InitPlayerPrefs() { HOTFIX(); }

DESCRIBE(YbCustomSetting) {
  STATICS(PakcageVersion, SDKPakcageVersion, yobrelPath, CurrentDownloadSpeed, HQMapDic, OnLoadMsg);
  METHODS(GroupDownload, IsGroupLoaded, BackDownload, Listen, Dispose, InitPlayerPrefs);
}
