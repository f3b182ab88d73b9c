// A named set of packages that is downloaded in the background, a few at a time and the highest priority
// first. Child groups start, pause and stop with it; if none of its own packages is missing, they only start
// with it. Main thread only; make it with Create. "CurrentGroup" and "Current" mean the group's own packages;
// other figures include all groups below.
#pragma once

#include <cstdint>
#include <deque>
#include <set>
#include <string>
#include <unordered_set>
#include <vector>

#include "base/delegate.h"
#include "update/remotepackages/download/speed_meter.h"
#include "update/remotepackages/package_download.h"

namespace RemotePackage {

struct PackageGroupInfo;

class PackageGroup : public IPackageDownloadReceiver,
                     public ITick,
                     public std::enable_shared_from_this<PackageGroup> {
 public:
  // After a failed package. None: it is tried again after the others, for ever. Else the group stops.
  enum class DownloadFileErrorHandMethod : int { None, Confirm, StopAll };
  using ErrorDelegate =
      platform::Delegate<void(int errorCode, std::string errorMessage, std::string abPath, std::string url)>;
  using ProgressCallback = platform::Delegate<void(int downloadedCount, int totalCount,
                                                   std::int64_t downloadedLength, std::int64_t totalLength)>;
  using CheckCallback = platform::Delegate<void(bool)>;

  static std::shared_ptr<PackageGroup> Create(const PackageGroupInfo& record);  // with its children
  static std::shared_ptr<PackageGroup> Create(std::string name);

  const std::string Name;
  int ConcurrentCount = 3;
  DownloadFileErrorHandMethod ErrorHandMethod = DownloadFileErrorHandMethod::None;
  bool StartClearDownloadedList = false;

  platform::Delegate<void()> ProgressChanged;  // at most once a frame
  platform::Delegate<void(std::int64_t bytes)> OnSpeedChanged;  // about once a second
  platform::Delegate<void()> OnCompleted;  // early, before the children start, if no own package is missing
  ErrorDelegate OnError;  // also for the packages of the groups below

  // Adding a package or a child's name twice throws std::invalid_argument.
  void AddDownloadFile(const PackageInfo* package);
  void AddDownloadFile(const std::string& path);  // of a bundle
  template <class List>
  void AddDownloadFiles(const List& packagesOrPaths) {
    for (const auto& file : packagesOrPaths) AddDownloadFile(file);
  }
  void AddGroup(std::shared_ptr<PackageGroup> group);
  PackageGroup* GetGroup(std::string_view groupName) const;  // null when there is none
  PackageGroup* GetGroupByPath(std::string_view groupPath) const;  // "child/grandchild"

  DownloadState State() const { return downloadState; }  // a completed group is Stoped
  virtual void Start();
  virtual void Stop();
  virtual void Pause();
  virtual void Resume();
  platform::Ref<DownloadQueue> ExpectQueue() const { return expectQueue; }
  void SetExpectQueue(platform::Ref<DownloadQueue> queue);

  int CurrentGroupTotalCount() const { return int(downloadInfoMap.size()); }
  int CurrentGroupDownloadedCount() const;
  std::int64_t CurrentGroupTotalLength() const { return totalLength; }
  std::int64_t CurrentGroupDownloadedLength() const;
  double CurrentGroupProgress() const { return double(CurrentGroupDownloadedLength()) / double(totalLength); }
  int TotalCount() const;
  int DownloadedCount() const;
  std::int64_t TotalLength() const;
  std::int64_t DownloadedLength() const;
  float Progress() const { return float(DownloadedLength()) / float(TotalLength()); }
  bool IsCurrentComplete() const;
  bool IsComplete() const;

  // The figures above, once the manager's CheckDownloadedAsyncImpl has answered.
  void GetCurrentProgressAsync(ProgressCallback progressCallback) const;
  void GetProgressAsync(ProgressCallback progressCallback) const;
  void IsCurrentCompleteAsync(CheckCallback checkCallback) const;
  void IsCompleteAsync(CheckCallback checkCallback) const;

  void OnFailed(PackageDownloadHandler& handler, int errorCode, const std::string& message) override;
  void OnSuccess(PackageDownloadHandler& handler) override;
  void OnProgressChanged(PackageDownloadHandler& handler) override;
  void OnReceiveData(PackageDownloadHandler& handler, std::uint64_t length) override;
  void Tick() override;

 private:
  using Proxy = std::shared_ptr<PackageDownloadHandlerProxy>;
  explicit PackageGroup(std::string name);

  bool IsUnderWay() const { return downloadState >= DownloadState::Completed; }
  bool HasNothingToDo() const { return waitDownloadList.empty() && downloadingMap.empty(); }
  void TakeAnswer(const PackageInfo* package, bool downloaded);
  void ContinueStart();
  void StartNext();
  Proxy TakeProxy(const PackageInfo* package);
  void Complete();
  void Command(void (PackageDownloadHandlerProxy::*ofProxies)(), void (PackageGroup::*ofChildren)());
  void OnClildOnFailed(const PackageDownloadHandler& handler, int errorCode, const std::string& message);
  void OnChildProgressChanged() { downloadProgressChanged = true; }
  void OnChildReceiveData(std::uint64_t length) { speed_.Add(std::int64_t(length)); }

  std::vector<const PackageInfo*> downloadInfoMap;  // its own, in the order added
  std::unordered_set<std::string> paths_;  // of downloadInfoMap
  std::int64_t totalLength = 0;
  std::deque<const PackageInfo*> waitDownloadList;  // the last is next
  std::vector<Proxy> downloadingMap;
  std::set<const PackageInfo*> currentGroupLoadedMap;
  int downloadedCount = 0;
  DownloadState downloadState = DownloadState::None;
  int version = 0;  // counts the runs
  int unanswered_ = 0;  // packages not yet known to be there or missing
  std::vector<std::shared_ptr<PackageGroup>> children;
  std::weak_ptr<PackageGroup> parent;
  platform::Ref<DownloadQueue> expectQueue;
  bool downloadProgressChanged = false;
  SpeedMeter speed_;
  platform::Ref<PackageManager> packageManager;
};

}  // namespace RemotePackage
