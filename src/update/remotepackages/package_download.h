// One package's download, shared by all who want it. Each of them holds a proxy with its own wish and queue;
// the one handler owns the transfer, has the finished file checked, and notifies every proxy's receivers.
//   auto proxy = std::make_shared<PackageDownloadHandlerProxy>(package);
//   proxy->AddReceiver(&listener);
//   proxy->Start();
// Commands and all events, progress too, are on the main thread.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/object.h"
#include "update/remotepackages/download/download_events.h"
#include "update/remotepackages/download/simple_object_pool.h"

class DownloadHandler;
class SpeedLimiter;
namespace platform {
class ObjectArchive;
}

namespace RemotePackage {

class DebugInfoCollector;
class DownloadQueue;
class PackageDownloadHandler;
class PackageManager;
struct PackageError;
struct PackageInfo;

// A proxy's wish for its package. Of several wishes, the greatest wins.
enum class DownloadState : int { None = 0, Stoped = 1, Completed = 2, Paused = 5, Downloading = 10 };

using IPackageDownloadReceiver = DownloadEvents<PackageDownloadHandler>;

class ITick {  // called by the package manager in each frame
 public:
  virtual ~ITick() = default;
  virtual void Tick() = 0;
};

class PackageDownloadHandlerProxy : public EventRelay<PackageDownloadHandler>,
                                    public ISimpleObjectPoolItem,
                                    public std::enable_shared_from_this<PackageDownloadHandlerProxy> {
 public:
  PackageDownloadHandlerProxy();
  explicit PackageDownloadHandlerProxy(const PackageInfo* package);  // throws for null
  ~PackageDownloadHandlerProxy() override;

  const PackageInfo* Package = nullptr;
  bool isLoadRequest = false;
  platform::Shared<platform::ObjectArchive> assetBundle;  // only on the web player, which saves no file

  DownloadState State() const { return state_; }  // the proxy's wish; success and failure don't change it
  virtual void Start();  // also again after a failure
  virtual void Stop();  // no event follows
  virtual void Pause();
  virtual void Resume();
  platform::Ref<DownloadQueue> ExpectQueue() const { return expectQueue; }
  void SetExpectQueue(platform::Ref<DownloadQueue> queue);  // null: the NormalQueue

  float Progress() const { return progress_; }
  std::int64_t TotalDonwloadLength() const;
  std::int64_t DownloadedLength() const { return std::int64_t(progress_ * float(TotalDonwloadLength())); }

  void OnFailed(PackageDownloadHandler& handler, int errorCode, const std::string& message) override;
  void OnSuccess(PackageDownloadHandler& handler) override;
  void OnProgressChanged(PackageDownloadHandler& handler) override;
  void OnSpwaned() override {}
  void OnRecycled() override;

 private:
  friend class DownloadQueueManager;
  platform::Ref<DownloadQueue> expectQueue;
  DownloadState state_ = DownloadState::None;
  float progress_ = 0;
  bool downloadFailed = false;
};

// Made and commanded by the queues.
class PackageDownloadHandler : private DownloadEvents<DownloadHandler>,
                               public ISimpleObjectPoolItem,
                               public std::enable_shared_from_this<PackageDownloadHandler> {
 public:
  using Proxy = PackageDownloadHandlerProxy;

  explicit PackageDownloadHandler(PackageManager& abManager);
  ~PackageDownloadHandler() override { EndDownload(); }

  const PackageInfo* Package() const { return package; }
  void SetPackage(const PackageInfo* value);
  int Id() const;
  const std::string& Url() const { return url_; }
  float Progress() const { return progress_; }
  std::int64_t DownloadedLength() const { return downloadedLength_; }

  void AddProxy(Proxy& proxy);  // does nothing for a known one
  void RemoveProxy(Proxy& proxy);
  const std::vector<std::shared_ptr<Proxy>>& Proxys() const { return proxys; }
  int ProxyCount() const { return int(proxys.size()); }
  DownloadState ExpectState() const;  // the strongest wish; Stoped without proxies

  platform::Ref<DownloadQueue> currentDownloadQueue;
  void SetSpeedLimit(std::shared_ptr<SpeedLimiter> limiter);

  bool IsStopping() const { return isStopping; }  // the transfer is over, but receivers don't know yet
  void Start();  // these four do nothing while IsStopping
  void Stop();
  void Pause();
  void Resume();
  void EndDownload();  // in whatever state; on return its file is closed

  void WriteDebugInfo(DebugInfoCollector& debugInfoCollector) const;
  void OnSpwaned() override { retryTimes = 4; }
  void OnRecycled() override;

 private:
  using Download = DownloadHandler;
  using Result = std::optional<PackageError>;  // none: the package is there

  void OnStart(Download&) override;
  void OnPause(Download&) override;
  void OnResume(Download&) override;
  void OnProgressChanged(Download&) override;
  void OnReceiveData(Download&, std::uint64_t length) override;
  void OnSuccess(Download&) override;
  void OnStop(Download&) override;

  std::shared_ptr<Download> CreateDownload() const;
  void CompleteWithoutDownload();
  void CopyProgress();
  void Check(bool sum);
  void OnChecked(Result result);
  bool MayBeTheIndexs(const PackageError& error) const;
  void HandleEndInvoke(Result result);
  Result Flag() const;
  void Conclude(const Result& result);
  template <class F>
  void Tell(F tell);

  const platform::Ref<PackageManager> packageManager;
  const PackageInfo* package = nullptr;
  std::string url_;
  std::vector<std::shared_ptr<Proxy>> proxys;  // in the order they came
  std::shared_ptr<Download> downloadHandler;  // made at the first start
  std::shared_ptr<SpeedLimiter> speedLimt;
  int retryTimes = 0;  // failed checks left before it gives up
  bool IsPuased = false, isStopping = false;
  float progress_ = 0;
  std::int64_t downloadedLength_ = 0;
};

}  // namespace RemotePackage
