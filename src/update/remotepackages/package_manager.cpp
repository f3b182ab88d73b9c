#include "update/remotepackages/package_manager.h"

#include <fmt/core.h>

#include <algorithm>
#include <utility>

#include "base/clock.h"
#include "base/error_of.h"
#include "base/files.h"
#include "base/hotfix.h"
#include "base/methods.h"
#include "base/trim.h"
#include "core/guard.h"
#include "platform/device/device.h"
#include "platform/device/http.h"
#include "platform/scene/scene.h"
#include "platform/scene/time.h"
#include "update/remotepackages/batch_listener.h"
#include "update/remotepackages/download/debug_info_collector.h"
#include "update/remotepackages/format/package_index.h"
#include "update/remotepackages/package_group.h"

namespace RemotePackage {

using namespace platform;

namespace {

Ref<PackageManager> instance;

Routine AwaitAnswer(Shared<HttpCall> call, Delegate<void(std::string)> onBytes,
                    Delegate<void(std::string)> onFailed) {
  co_await NextFrame();
  co_await call;
  const std::string error = call->Answer().Error();
  if (error.empty())
    onBytes(call->Answer().body);
  else if (onFailed)
    onFailed(error);
}

}  // namespace

// ---- life ----

PackageManager::PackageManager()
    : LoadingAssetBundlesListener(std::make_shared<BatchDownloadPackageListener>("LoadingAssetBundles")) {
  SaveToLocalDisk = !Device().webPlayer;
}
PackageManager::~PackageManager() = default;

Ref<PackageManager> PackageManager::Instance() {
  if (!instance) {
    const Ref<SceneObject> made = SceneObject::Create("RemoteBundleManager");
    made->Add<PackageManager>();
    made->KeepAcrossLoads();
  }
  return instance;
}

void PackageManager::OnCreate() {
  instance = this;
  if (CacheDir.empty()) CacheDir = GetFolders().persistent + "/RemoteBundles";
  CacheDir = TrimEnd(CacheDir, '/');
  RemoteURLRoot = TrimEnd(RemoteURLRoot, '/');
  LoadingAssetBundlesListener->Start();
}

void PackageManager::DestroySelf() { DestroyNow(object); }

void PackageManager::OnDestroy() {
  loadAbCallbacks.clear();  // unanswered: who waits may be ending, too
  StopAll();
  Release();
  AwaitSaves();
}

void PackageManager::Release() {
  LoadingAssetBundlesListener->Stop();
  if (QueueManager) QueueManager->Release();
}

void PackageManager::StopAll() {
  HOTFIX(this);
  ticks.clear();
  LoadingAssetBundlesListener->Stop();
  LoadingAssetBundlesListener->Clear();
  loadSampleDic.clear();
  if (QueueManager) QueueManager->StopAll();  // first, or packages of stopped groups make room for others
  for (const auto& [name, group] : std::map(groupMap)) group->Stop();
  stop.request_stop();  // or the picture would stand still until the disk has taken whole packages
  AwaitChecks();
  stop = std::stop_source();
  mainthreadCallback.Clear();
  CancelLoads();  // last: who waits may ask again at once
}

// Ends all that is under way. Afterwards nothing touches the cache or refers to the old index.
void PackageManager::EndSession() {
  StopRoutines();
  if (!config) return;
  const Index old = std::exchange(config, nullptr);  // callbacks can't start new loads
  QueueManager->StopAll();
  CancelLoads();
  StopAll();
  Release();
  QueueManager = nullptr;
  groupMap.clear();
  LoadingAssetBundlesListener->Start();
}

void PackageManager::ClearCache() {
  HOTFIX(this);
  AwaitChecks();
  ClearFolder();
}

// ---- initialisation ----

void PackageManager::InitFromHttpConfig(Action<bool> callback, Policy policy, std::string configName) {
  EndSession();
  const auto answer = [=](const std::optional<std::string>& error) {
    if (error) LogError(fmt::format("访问远程配置失败:{}\n{}", configName, *error));
    if (callback) callback(!error);
  };
  const auto initialize = [=, this](std::string_view bytes, bool isNew) {
    return ErrorOf([&] {
      const Index index = RemoteResConfig::From(bytes);
      if (isNew) AdoptIndex(*index, configName);
      Initialize(index, policy);
    });
  };

  if (const auto error = ErrorOf([this] { OpenCache(); })) return answer(error);
  const bool isOurs = LocalVersion() == Version;
  const auto cached = isOurs ? ReadVersionFile(configName) : std::nullopt;
  if (cached && !initialize(*cached, false)) return answer({});

  const auto failed = [=, this](std::string error) {  // a doubtful index is better than none
    const auto unbelieved = isOurs ? ReadUnbelievedFile(configName) : std::nullopt;
    answer(unbelieved && !initialize(*unbelieved, false) ? std::nullopt : std::optional(error));
  };
  const auto take = [=](std::string bytes) {
    const auto error = initialize(bytes, true);
    error ? failed(*error) : answer({});
  };
  Fetch(GetVersionRequestUrl(configName), take, failed);
}

void PackageManager::InitFromConfig(Index index, Policy policy) {
  Guard::NotNull(index, "config");
  EndSession();
  OpenCache();
  AdoptIndex(*index, std::string(CONFIG_NAME));
  Initialize(std::move(index), std::move(policy));
}

void PackageManager::Initialize(Index index, Policy policy) {
  opened_.clear();
  fetchedAnew_.clear();
  AddGroupFromConfig(std::move(index));
  QueueManager = Make<DownloadQueueManager>(*this);
  QueueManager->Policy = std::move(policy);
  QueueManager->SetSpeed(speed_);
  QueueManager->Initialize();
}

void PackageManager::AddGroupFromConfig(Index index) {
  std::vector<std::shared_ptr<PackageGroup>> groups;  // added only when all are made
  for (const auto& record : index->Children) groups.push_back(PackageGroup::Create(record));
  config = std::move(index);
  for (const auto& group : groups) AddGroup(group);
}

void PackageManager::SetSpeed(int bytesPerSecond) {
  HOTFIX(this, bytesPerSecond);
  speed_ = bytesPerSecond;
  if (QueueManager) QueueManager->SetSpeed(speed_);
}

// ---- files of a version ----

std::string PackageManager::GetVersionRequestUrl(std::string_view path) const {
  return fmt::format("{}/{}{}", RemoteURLRoot, Version.empty() ? "" : Version + "/", path);
}

std::string PackageManager::GetPackageRequestUrl(std::string_view path) const {
  return fmt::format("{}/{}{}", RemoteURLRoot, Version.empty() ? "" : ABDirectorName + "/", path);
}

void PackageManager::Fetch(std::string url, Action<std::string> onBytes, Action<std::string> onFailed) {
  const auto call = SendHttp({.url = std::move(url), .patience = AsyncDownloadTimeout});
  StartRoutine(AwaitAnswer(call, std::move(onBytes), std::move(onFailed)), Ends::Destroyed);
}

void PackageManager::RequestVersionConfig(std::string configName, Action<std::string> onSuccess,
                                          Action<std::string> onFailed, bool rwCache) {
  if (auto cached = rwCache ? ReadVersionFile(configName) : std::nullopt)
    return onSuccess(std::move(*cached));
  const auto take = [=, this](std::string bytes) {
    const auto error = ErrorOf([&] {
      if (rwCache) WriteVersionFile(configName, bytes);
    });
    error ? onFailed(*error) : onSuccess(std::move(bytes));
  };
  Fetch(GetVersionRequestUrl(configName), take, onFailed);
}

void PackageManager::RequestVersionConfigAb(std::string configName, Action<Bundle> onSuccess,
                                            Action<std::string> onFailed, bool rwCache) {
  if (const auto cached = rwCache ? ReadVersionFile(configName) : std::nullopt) {
    Bundle bundle;
    if (!ErrorOf([&] { bundle = ObjectArchive::FromBytes(*cached); })) return onSuccess(bundle);
  }
  const auto take = [=, this](std::string bytes) {
    Bundle bundle;
    const auto error = ErrorOf([&] {
      bundle = ObjectArchive::FromBytes(bytes);
      if (rwCache) WriteVersionFile(configName, bytes);
    });
    error ? onFailed(*error) : onSuccess(bundle);
  };
  Fetch(GetVersionRequestUrl(configName), take, onFailed);
}

// ---- packages and groups ----

const PackageInfo* PackageManager::GetPackageByPath(std::string_view path) const {
  return config ? config->GetRemotePackageByABName(path) : nullptr;
}

void PackageManager::AddGroup(std::shared_ptr<PackageGroup> group) { groupMap[group->Name] = group; }

PackageGroup* PackageManager::GetGroup(std::string_view groupName) const {
  const auto found = groupMap.find(groupName);
  return found == groupMap.end() ? nullptr : found->second.get();
}

PackageGroup* PackageManager::GetGroupByPath(std::string_view groupPath) const {
  const std::size_t slash = groupPath.find('/');
  PackageGroup* top = GetGroup(groupPath.substr(0, slash));
  return top && slash != groupPath.npos ? top->GetGroupByPath(groupPath.substr(slash + 1)) : top;
}

bool PackageManager::IsDownloaded(const PackageInfo* package) const {
  return package && (IsFlagged(*package) || (CheckDownloadedImpl && CheckDownloadedImpl(package->Path)));
}

void PackageManager::IsDownloadedAsync(const PackageInfo* package, Action<bool> checkCallback) const {
  if (package && !IsFlagged(*package) && CheckDownloadedAsyncImpl)
    return CheckDownloadedAsyncImpl(package->Path, std::move(checkCallback));
  checkCallback(IsDownloaded(package));
}

std::string PackageManager::GetDebugInfo() const {
  HOTFIX(this);
  DebugInfoCollector collector;
  if (QueueManager) QueueManager->WriteDebugInfo(collector);
  return collector.ToString();
}

// ---- frames and threads ----

void PackageManager::OnFrame() {
  const Ref<PackageManager> alive = this;  // any listener may destroy it
  for (std::size_t i = 0; i < ticks.size(); ++i) Guarded([tick = ticks[i]] { tick->Tick(); });
  // Actions posted by actions run in this frame too, for up to 16 rounds.
  for (int rounds = 16; rounds > 0 && posted_ && posted_.exchange(false); --rounds) mainthreadCallback.Run();

  if (const auto bytes = received_.Tick(Time::Real()); bytes && OnSpeedChanged) OnSpeedChanged(*bytes);
  CheckLoadTimeout();

  // The speed limit uses the machine's clock: by game time, a paused game would never renew its budget.
  const double before = std::exchange(lastFrame_, SteadySeconds());
  const Shared<DownloadQueueManager> queues = QueueManager;
  if (queues && alive) queues->Tick(float(lastFrame_ - before));
}

void PackageManager::AddTick(std::shared_ptr<ITick> tick) {
  Guard::NotNull(tick, "tick");
  ticks.push_back(std::move(tick));
}

void PackageManager::RemoveTick(const ITick& tick) {
  const auto found = std::ranges::find(ticks, &tick, &std::shared_ptr<ITick>::get);
  if (found != ticks.end()) ticks.erase(found);
}

void PackageManager::MainThreadInvoke(std::function<void()> action) {
  if (!action) return;
  OnMainThread() ? void(Guarded(action)) : MainThreadDelayInvoke(std::move(action));
}

void PackageManager::MainThreadDelayInvoke(std::function<void()> action) {
  mainthreadCallback.Post(std::move(action));
  posted_ = true;
}

void PackageManager::MainThreadGuard() const {
  if (!OnMainThread()) throw std::logic_error("只能在主线程中调用方法");
}

void PackageManager::RunCheck(std::function<void()> check) {
  std::erase_if(checks_, [](const auto& request) { return request->IsDone(); });
  checks_.push_back(RunInBackground(std::move(check)));
}

void PackageManager::AwaitChecks() {
  for (const auto& request : std::exchange(checks_, {})) Guarded([&] { request->Result(); });
}

bool PackageManager::IsABDownloaed(std::string_view abPath) const {
  HOTFIX(this, abPath);
  return IsDownloaded(GetPackageByPath(abPath));
}

DESCRIBE(PackageManager, Component) {
  PROPERTY(Instance, Instance);
  PROPERTY(Speed, Speed, SetSpeed);
  METHODS(IsABDownloaed, GetDebugInfo, StopAll, ClearCache);
}

}  // namespace RemotePackage
