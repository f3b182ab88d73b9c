// The one owner of the remote packages: their index, groups, queues and cache, and the loading of a bundle on
// demand. It lasts through soft restarts. Set it up, initialise it, then ask it for bundles:
//   manager->RemoteURLRoot = "https://host/res";
//   manager->InitFromHttpConfig([](bool ready) { ... });
// Main thread only, but for the two MainThread...Invoke. Packages and groups last until the next
// initialisation, which first ends all that is under way.
#pragma once

#include <atomic>
#include <functional>
#include <limits>
#include <map>
#include <set>

#include "base/main_queue.h"
#include "platform/assets/object_archive.h"
#include "platform/scene/component.h"
#include "platform/scene/routine.h"
#include "update/remotepackages/download/speed_meter.h"
#include "update/remotepackages/download_queue.h"
#include "update/remotepackages/package_cache.h"
#include "update/remotepackages/package_download.h"

namespace RemotePackage {

class BatchDownloadPackageListener;
class PackageGroup;

class PackageManager : public platform::Component, public PackageCache {
 public:
  template <class... A>
  using Action = platform::Delegate<void(A...)>;
  using Bundle = platform::Shared<platform::ObjectArchive>;
  using Policy = platform::Shared<DownloadPolicy>;  // null: the default
  using Index = std::shared_ptr<const RemoteResConfig>;
  using Batch = std::shared_ptr<BatchDownloadPackageListener>;

  static constexpr std::string_view ABS_DIR_NAME = "abs";

  static platform::Ref<PackageManager> Instance();  // made by the first call
  void DestroySelf();
  PackageManager();
  ~PackageManager() override;

  // ---- settings, beside those of the cache ----

  std::string RemoteURLRoot;
  std::string ABDirectorName{ABS_DIR_NAME};
  int RetryTimes = 3;
  float AsyncDownloadTimeout = 30;  // seconds without a byte
  bool UseWWWRequest = false, InterruptRecovery = true;
  float LoadABTimeoutTime = std::numeric_limits<float>::max();

  int Speed() const { return QueueManager ? QueueManager->Speed() : speed_; }
  void SetSpeed(int bytesPerSecond);

  platform::Delegate<bool(std::string packagePath)> CheckDownloadedImpl;  // for packages without a flag
  Action<std::string, Action<bool>> CheckDownloadedAsyncImpl;
  Action<std::string, Action<Bundle>> OnLoadImpl;  // replaces the manager's own opening of bundles
  // Gets path, error code, message and a retry. The load waits until it is retried or cancelled; without this
  // hook its callbacks get null.
  Action<std::string, int, std::string, Action<>> OnLoadAssetBundleFailed;
  Action<const PackageInfo*> OnLoadNotReadyAsset;  // a load waits for this package's download
  Action<> LoadABTimeout;  // called once, when loads have waited for LoadABTimeoutTime seconds on end
  Action<std::int64_t> OnSpeedChanged;  // the bytes of the last second

  // ---- initialisation ----

  void InitFromHttpConfig(Action<bool> callback, Policy policy = {},
                          std::string configName = std::string(CONFIG_NAME));
  void InitFromConfig(Index config, Policy policy = {});
  void Release();
  void StopAll();  // waiting loads get null
  void ClearCache();

  // Gets a file of this version from the server. `rwCache`: a cached one is used, a fetched one is cached.
  void RequestVersionConfig(std::string configName, Action<std::string> onSuccess,
                            Action<std::string> onFailed, bool rwCache);
  void RequestVersionConfigAb(std::string configName, Action<Bundle> onSuccess, Action<std::string> onFailed,
                              bool rwCache);
  std::string GetVersionRequestUrl(std::string_view path) const;
  std::string GetPackageRequestUrl(std::string_view path) const;  // all versions share the packages

  // ---- packages and groups; null when not found ----

  const RemoteResConfig* Config() const { return config.get(); }
  const PackageInfo* GetPackageByPath(std::string_view path) const;  // by the path of one of its bundles
  void AddGroup(std::shared_ptr<PackageGroup> group);
  PackageGroup* GetGroup(std::string_view groupName) const;
  PackageGroup* GetGroupByPath(std::string_view groupPath) const;  // "top/child"

  bool IsDownloaded(const PackageInfo* package) const;
  void IsDownloadedAsync(const PackageInfo* package, Action<bool> checkCallback) const;
  bool IsABDownloaed(std::string_view abPath) const;

  platform::Shared<DownloadQueueManager> QueueManager;  // null before the initialisation
  std::string GetDebugInfo() const;

  // ---- bundles on demand: bundle_loads.cpp ----

  // False when no package has the bundle. Else `callback` gets it, or null, once. Its callers share a load.
  bool TryLoadAssetBundle(const std::string& path, Action<Bundle> callback);
  void TryCancleLoadAssetBundle(const std::string& path);  // its callbacks get null

  Batch LoadingAssetBundlesListener;  // counts every download that a load waits for
  Batch BeginSampleLoadAbs(const std::string& name);  // counts downloads that begin from now on
  void EndSampleLoadAbs(const std::string& name);

  // ---- frames and threads ----

  void AddTick(std::shared_ptr<ITick> tick);
  void RemoveTick(const ITick& tick);
  void MainThreadInvoke(std::function<void()> action);  // at once when on the main thread
  void MainThreadDelayInvoke(std::function<void()> action);
  void MainThreadGuard() const;  // throws on any other thread

  void OnCreate() override;
  void OnFrame() override;
  void OnDestroy() override;

 private:
  friend class PackageDownloadHandler;
  struct BundleLoad;
  using Load = std::shared_ptr<BundleLoad>;

  void Initialize(Index index, Policy policy);
  void AddGroupFromConfig(Index index);
  void EndSession();
  void Fetch(std::string url, Action<std::string> onBytes, Action<std::string> onFailed);
  void RunCheck(std::function<void()> check);  // on a worker
  void AwaitChecks();

  void StartLoadDownload(const Load& load);
  void OnLoadDownloaded(const Load& load);
  void OnLoadFailed(const Load& load, int errorCode, const std::string& message);
  void OpenBundle(const Load& load);
  platform::Routine OpenFromCache(Load load);
  void TryAgain(const Load& load);
  void OpenFromServer(const Load& load);
  void Answer(const Load& load, Bundle bundle);
  bool IsWaiting(const Load& load) const;
  void CountAsWaiting(BundleLoad& load, bool waits);
  void CancelLoads();
  void CheckLoadTimeout();

  Index config;
  std::map<std::string, std::shared_ptr<PackageGroup>, std::less<>> groupMap;
  int speed_ = std::numeric_limits<int>::max();
  SpeedMeter received_;
  double lastFrame_ = 0;  // by the machine's clock
  std::vector<std::shared_ptr<ITick>> ticks;
  platform::MainQueue mainthreadCallback;
  std::atomic<bool> posted_ = false;
  std::vector<platform::Shared<platform::Request<void>>> checks_;  // running, using the index and the cache

  std::map<std::string, Load, std::less<>> loadAbCallbacks;  // by the bundle's path
  std::set<std::string, std::less<>> opened_;  // cached bundles already verified in this start
  std::set<int> fetchedAnew_;  // ids of packages that were fetched again in this start
  std::map<std::string, Batch> loadSampleDic;
  int waitLoadCount = 0;
  std::optional<double> firstTriggerLoadTime;  // when loads began to wait; reset after LoadABTimeout
};

}  // namespace RemotePackage
