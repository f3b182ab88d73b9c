// Sums up a batch of package downloads for a progress display. Main thread only; keep it in a shared_ptr.
#pragma once

#include <cstdint>
#include <map>
#include <string>

#include "base/delegate.h"
#include "update/remotepackages/download/speed_meter.h"
#include "update/remotepackages/package_download.h"

namespace RemotePackage {

class BatchDownloadPackageListener : public IPackageDownloadReceiver,
                                     public ITick,
                                     public std::enable_shared_from_this<BatchDownloadPackageListener> {
 public:
  explicit BatchDownloadPackageListener(std::string name) : Name(std::move(name)) {}

  const std::string Name;
  bool autoCompleted = false;  // it completes once it is stopped and all its packages are there

  platform::Delegate<void(std::int64_t bytes)> OnSpeedChanged;  // about once a second
  platform::Delegate<void()> ProgressChanged;  // at most once a frame
  platform::Delegate<void()> OnCompleted;

  void Start();  // the package manager ticks it, and keeps it, until it completes
  void Stop();  // allows it to complete; counting goes on
  void Add(PackageDownloadHandlerProxy& proxy);  // a package counts once
  void Remove(const PackageDownloadHandlerProxy& proxy);  // after a cancel: it is no longer waited for
  void Clear();

  int TotalCount() const { return int(proxyDict.size()); }
  int DownloadedCount() const;
  std::int64_t TotalDonwloadLength() const { return totalDonwloadLength; }
  std::int64_t DownloadedLength() const;  // finished packages count in full
  float Progress() const { return float(DownloadedLength()) / float(totalDonwloadLength); }  // empty: NaN

  void OnSuccess(PackageDownloadHandler& handler) override;
  void OnReceiveData(PackageDownloadHandler& handler, std::uint64_t length) override;
  void Tick() override;

 private:
  struct Member {
    int size;
    std::shared_ptr<PackageDownloadHandlerProxy> proxy;  // null once the package is there
  };
  void CompleteIfDue();

  std::map<std::string, Member, std::less<>> proxyDict;  // by the package's path
  std::int64_t totalDonwloadLength = 0;
  SpeedMeter speed_;
  bool progresschanged = false, isStoped = false;
  platform::Ref<PackageManager> ticker_;  // set from Start until it completes
};

}  // namespace RemotePackage
