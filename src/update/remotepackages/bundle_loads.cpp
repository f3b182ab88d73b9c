// How the package manager loads bundles on demand. All who ask for one bundle share one BundleLoad; what
// arrives for a load that has been answered already is dropped.
#include <fmt/core.h>

#include <utility>

#include "base/log.h"
#include "platform/scene/time.h"
#include "update/remotepackages/batch_listener.h"
#include "update/remotepackages/download/download_error_code.h"
#include "update/remotepackages/format/package_index.h"
#include "update/remotepackages/package_manager.h"

namespace RemotePackage {

using namespace platform;
using ProxyPool = SimpleObjectPool<PackageDownloadHandlerProxy>;

struct PackageManager::BundleLoad : IPackageDownloadReceiver, std::enable_shared_from_this<BundleLoad> {
  Ref<PackageManager> manager;
  std::string path;
  const PackageInfo* package = nullptr;
  Action<Bundle> callbacks;
  std::shared_ptr<PackageDownloadHandlerProxy> proxy;  // set while it downloads, or waits for a retry
  std::vector<Batch> batches;  // that count this download
  bool waits = false;  // counted in waitLoadCount
  bool hasFailed = false;  // opening has failed once

  // Both continue after all other receivers of the download.
  void OnSuccess(PackageDownloadHandler&) override {
    manager->MainThreadDelayInvoke([load = shared_from_this()] { load->manager->OnLoadDownloaded(load); });
  }
  void OnFailed(PackageDownloadHandler&, int errorCode, const std::string& message) override {
    manager->MainThreadDelayInvoke(
        [=, load = shared_from_this()] { load->manager->OnLoadFailed(load, errorCode, message); });
  }
};

bool PackageManager::TryLoadAssetBundle(const std::string& path, Action<Bundle> callback) {
  const PackageInfo* package = GetPackageByPath(path);
  if (!package) {
    DoubtVersionFiles();  // an index that lacks the bundle may be damaged
    return false;
  }
  if (const auto waiting = loadAbCallbacks.find(path); waiting != loadAbCallbacks.end()) {
    waiting->second->callbacks += callback;
    return true;
  }
  const Load load = loadAbCallbacks[path] = std::make_shared<BundleLoad>();
  load->manager = this;
  load->path = path;
  load->package = package;
  load->callbacks = std::move(callback);

  if (!SaveToLocalDisk && OnLoadImpl) {
    OnLoadImpl(path, [load](Bundle bundle) {
      if (!load->manager || !load->manager->IsWaiting(load)) return;
      bundle ? load->manager->Answer(load, bundle) : load->manager->StartLoadDownload(load);
    });
  } else {
    IsDownloaded(package) ? OpenBundle(load) : StartLoadDownload(load);
  }
  return true;
}

void PackageManager::TryCancleLoadAssetBundle(const std::string& path) {
  if (const auto waiting = loadAbCallbacks.find(path); waiting != loadAbCallbacks.end())
    Answer(Load(waiting->second), nullptr);
}

void PackageManager::CancelLoads() {
  for (const auto& [path, load] : std::map(loadAbCallbacks)) Answer(load, nullptr);
}

bool PackageManager::IsWaiting(const Load& load) const {
  const auto listed = loadAbCallbacks.find(load->path);
  return listed != loadAbCallbacks.end() && listed->second == load;
}

void PackageManager::Answer(const Load& load, Bundle bundle) {
  if (!IsWaiting(load)) return;
  loadAbCallbacks.erase(load->path);
  CountAsWaiting(*load, false);
  if (const auto proxy = std::exchange(load->proxy, nullptr)) {
    proxy->RemoveReceiver(load.get());
    proxy->Stop();
    for (const Batch& batch : load->batches) batch->Remove(*proxy);
  }
  for (const Action<Bundle>& callback : std::exchange(load->callbacks, {}).Entries())
    if (callback) Guarded([&] { callback(bundle); });
}

// ---- downloading ----

void PackageManager::StartLoadDownload(const Load& load) {
  CountAsWaiting(*load, true);
  const auto proxy = load->proxy = ProxyPool::Global().Spwan();
  proxy->Package = load->package;
  proxy->SetExpectQueue(QueueManager->Policy->LoadQueue);
  proxy->isLoadRequest = true;
  proxy->AddReceiver(load.get());
  load->batches = {LoadingAssetBundlesListener};
  for (const auto& [name, sample] : loadSampleDic) load->batches.push_back(sample);
  for (const Batch& batch : load->batches) batch->Add(*proxy);
  proxy->Start();
  if (OnLoadNotReadyAsset && IsWaiting(load)) OnLoadNotReadyAsset(load->package);
}

void PackageManager::OnLoadDownloaded(const Load& load) {
  if (!IsWaiting(load)) return;
  CountAsWaiting(*load, false);
  const Bundle received = std::exchange(load->proxy->assetBundle, nullptr);
  ProxyPool::Global().Recycle(std::exchange(load->proxy, nullptr));
  received ? Answer(load, received) : OpenBundle(load);
}

void PackageManager::OnLoadFailed(const Load& load, int errorCode, const std::string& message) {
  if (!IsWaiting(load)) return;
  CountAsWaiting(*load, false);
  if (!OnLoadAssetBundleFailed) {
    LogError(fmt::format("请求加载资源失败:{0}\n{1}", errorCode, message));
    return Answer(load, nullptr);
  }
  OnLoadAssetBundleFailed(load->path, errorCode, message, [load] {
    if (!load->manager || !load->manager->IsWaiting(load) || !load->proxy) return;
    load->manager->CountAsWaiting(*load, true);
    load->manager->MainThreadDelayInvoke([load] {
      if (const auto proxy = load->proxy) proxy->Start();
    });
  });
}

// ---- opening ----

void PackageManager::OpenBundle(const Load& load) {
  if (OnLoadImpl) {
    loadAbCallbacks.erase(load->path);
    OnLoadImpl(load->path, std::exchange(load->callbacks, {}));
  } else if (SaveToLocalDisk) {
    StartRoutine(OpenFromCache(load), Ends::Destroyed);
  } else {
    OpenFromServer(load);
  }
}

Routine PackageManager::OpenFromCache(Load load) {
  Bundle bundle;
  try {
    const std::uint32_t sum = opened_.contains(load->path) ? 0 : SumOf(*load->package, load->path);
    const Shared<OpenRequest> opening = ObjectArchive::OpenAsync(PathToDiskPath(load->path), sum);
    co_await NextFrame();
    co_await opening;
    bundle = opening->Result();
    opened_.insert(load->path);
  } catch (const std::exception& error) {
    LogError(error.what());
  }
  if (!bundle && !load->hasFailed) co_return TryAgain(load);
  if (!bundle) DoubtVersionFiles();  // the index may be wrong: the next start fetches it again
  Answer(load, bundle);
}

// A bundle that can't be opened is probably damaged, so its package is fetched again: but only once per
// start, since the release itself may be wrong.
void PackageManager::TryAgain(const Load& load) {
  load->hasFailed = true;
  if (fetchedAnew_.insert(load->package->Id).second) DropFlag(*load->package);
  if (!IsWaiting(load)) return;
  IsDownloaded(load->package) ? OpenBundle(load) : StartLoadDownload(load);
}

void PackageManager::OpenFromServer(const Load& load) {
  const auto open = [this, load](std::string bytes) {
    Bundle bundle;
    try {
      bundle = ObjectArchive::FromBytes(std::move(bytes));
    } catch (const std::exception& error) {
      LogError(error.what());
    }
    Answer(load, bundle);
  };
  const auto failed = [this, load](std::string error) {
    if (!OnLoadAssetBundleFailed || !IsWaiting(load)) return Answer(load, nullptr);
    OnLoadAssetBundleFailed(load->path, DownloadErrorCode::NetError, error, [load] {
      if (load->manager && load->manager->IsWaiting(load)) load->manager->OpenFromServer(load);
    });
  };
  Fetch(GetPackageRequestUrl(load->path), open, failed);
}

// ---- waiting loads ----

void PackageManager::CountAsWaiting(BundleLoad& load, bool waits) {
  if (std::exchange(load.waits, waits) == waits) return;
  if (waits && waitLoadCount++ == 0) firstTriggerLoadTime = Time::Real();
  if (!waits && --waitLoadCount == 0) firstTriggerLoadTime.reset();
}

void PackageManager::CheckLoadTimeout() {
  if (!firstTriggerLoadTime || Time::Real() - *firstTriggerLoadTime < LoadABTimeoutTime) return;
  firstTriggerLoadTime.reset();
  if (LoadABTimeout) LoadABTimeout();
}

PackageManager::Batch PackageManager::BeginSampleLoadAbs(const std::string& name) {
  Batch& sample = loadSampleDic[name];
  if (!sample) {
    sample = std::make_shared<BatchDownloadPackageListener>(name);
    sample->autoCompleted = true;
    sample->Start();
  }
  return sample;
}

void PackageManager::EndSampleLoadAbs(const std::string& name) {
  if (const auto sample = loadSampleDic.extract(name)) sample.mapped()->Stop();
}

}  // namespace RemotePackage
