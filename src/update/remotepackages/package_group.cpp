#include "update/remotepackages/package_group.h"

#include <algorithm>
#include <utility>

#include "base/log.h"
#include "platform/device/device.h"
#include "platform/scene/time.h"
#include "update/remotepackages/format/package_index.h"
#include "update/remotepackages/package_manager.h"

namespace RemotePackage {

namespace {

// Adds up answers that come at any time, and calls `done` with the sums after the last.
struct ProgressSum {
  std::size_t unanswered;
  PackageGroup::ProgressCallback done;
  int downloadedCount = 0, totalCount = 0;
  std::int64_t downloadedLength = 0, totalLength = 0;

  void operator()(int downloaded, int total, std::int64_t downloadedBytes, std::int64_t totalBytes) {
    downloadedCount += downloaded;
    totalCount += total;
    downloadedLength += downloadedBytes;
    totalLength += totalBytes;
    if (--unanswered == 0 && done) done(downloadedCount, totalCount, downloadedLength, totalLength);
  }
};

PackageGroup::ProgressCallback WhetherAll(PackageGroup::CheckCallback answer) {
  return [answer](int downloaded, int total, std::int64_t, std::int64_t) { answer(downloaded == total); };
}

template <class T, class Groups>
T Sum(T own, const Groups& children, T (PackageGroup::*figure)() const) {
  for (const auto& child : children) own += (*child.*figure)();
  return own;
}

}  // namespace

// ---- members ----

PackageGroup::PackageGroup(std::string name)
    : Name(std::move(name)), packageManager(PackageManager::Instance()) {}

std::shared_ptr<PackageGroup> PackageGroup::Create(std::string name) {
  return std::shared_ptr<PackageGroup>(new PackageGroup(std::move(name)));
}

std::shared_ptr<PackageGroup> PackageGroup::Create(const PackageGroupInfo& record) {
  auto group = Create(record.Name);
  group->AddDownloadFiles(record.AbList);
  for (const auto& child : record.Children) group->AddGroup(Create(child));
  return group;
}

void PackageGroup::AddDownloadFile(const PackageInfo* package) {
  if (!paths_.emplace(package->Path).second)
    throw std::invalid_argument("the group " + Name + " already has the package " + package->Path);
  downloadInfoMap.push_back(package);
  totalLength += package->Size;
}

void PackageGroup::AddDownloadFile(const std::string& path) {
  const PackageInfo* package = packageManager->GetPackageByPath(path);
  package ? AddDownloadFile(package) : platform::LogError("未找到package信息:" + path);
}

void PackageGroup::AddGroup(std::shared_ptr<PackageGroup> group) {
  if (GetGroup(group->Name))
    throw std::invalid_argument("the group " + Name + " already has the child " + group->Name);
  group->parent = weak_from_this();
  children.push_back(std::move(group));
}

PackageGroup* PackageGroup::GetGroup(std::string_view groupName) const {
  const auto found = std::ranges::find(children, groupName, &PackageGroup::Name);
  return found == children.end() ? nullptr : found->get();
}

PackageGroup* PackageGroup::GetGroupByPath(std::string_view groupPath) const {
  const std::size_t slash = groupPath.find('/');
  PackageGroup* child = GetGroup(groupPath.substr(0, slash));
  return child && slash != groupPath.npos ? child->GetGroupByPath(groupPath.substr(slash + 1)) : child;
}

// ---- commands ----

void PackageGroup::Start() {
  if (IsUnderWay()) return;
  const auto self = shared_from_this();
  downloadState = DownloadState::Downloading;
  waitDownloadList.clear();
  for (const Proxy& proxy : std::exchange(downloadingMap, {})) proxy->RemoveReceiver(this);
  downloadedCount = 0;
  if (StartClearDownloadedList) currentGroupLoadedMap.clear();
  const int run = ++version;
  unanswered_ = CurrentGroupTotalCount();
  if (unanswered_ == 0) return ContinueStart();

  for (const PackageInfo* package : std::vector(downloadInfoMap)) {
    const auto take = [self, run, package](bool downloaded) {
      if (self->version == run && self->IsUnderWay()) self->TakeAnswer(package, downloaded);
    };
    if (platform::Device().webPlayer)
      take(currentGroupLoadedMap.contains(package));
    else
      packageManager->IsDownloadedAsync(package, take);
  }
}

void PackageGroup::TakeAnswer(const PackageInfo* package, bool downloaded) {
  if (downloaded) {
    ++downloadedCount;
    currentGroupLoadedMap.insert(package);
  } else {
    currentGroupLoadedMap.erase(package);  // the cache may have been cleared since the last run
    waitDownloadList.push_back(package);
  }
  if (--unanswered_ == 0) ContinueStart();
}

void PackageGroup::ContinueStart() {
  packageManager->AddTick(shared_from_this());
  speed_.Clear();
  std::ranges::sort(waitDownloadList, {}, &PackageInfo::Priority);
  if (HasNothingToDo()) Complete();
  for (const auto& child : std::vector(children)) {
    child->Start();
    if (downloadState == DownloadState::Paused) child->Pause();  // paused before all answers had come
  }
}

void PackageGroup::Command(void (PackageDownloadHandlerProxy::*ofProxies)(),
                           void (PackageGroup::*ofChildren)()) {
  const DownloadState ordered = downloadState;  // listeners may give another command
  for (const Proxy& proxy : std::vector(downloadingMap))
    if (downloadState == ordered && std::ranges::count(downloadingMap, proxy)) (*proxy.*ofProxies)();
  for (const auto& child : std::vector(children))
    if (downloadState == ordered) (*child.*ofChildren)();
}

void PackageGroup::Stop() {
  if (!IsUnderWay()) return;
  const auto self = shared_from_this();
  downloadState = DownloadState::Stoped;
  packageManager->RemoveTick(*this);
  Command(&PackageDownloadHandlerProxy::Stop, &PackageGroup::Stop);
}

void PackageGroup::Pause() {
  if (downloadState != DownloadState::Downloading) return;
  downloadState = DownloadState::Paused;
  Command(&PackageDownloadHandlerProxy::Pause, &PackageGroup::Pause);
}

void PackageGroup::Resume() {
  if (downloadState != DownloadState::Paused) return;
  downloadState = DownloadState::Downloading;
  Command(&PackageDownloadHandlerProxy::Resume, &PackageGroup::Resume);
}

void PackageGroup::SetExpectQueue(platform::Ref<DownloadQueue> queue) {
  if (std::exchange(expectQueue, queue) == queue) return;
  for (const Proxy& proxy : std::vector(downloadingMap)) proxy->SetExpectQueue(queue);
}

// ---- running ----

void PackageGroup::Tick() {
  if (std::exchange(downloadProgressChanged, false) && ProgressChanged) ProgressChanged();
  if (downloadState == DownloadState::Downloading) {
    if (waitDownloadList.empty()) {
      if (IsComplete()) Complete();
    } else if (std::ssize(downloadingMap) < ConcurrentCount) {
      StartNext();
    }
  }
  const auto bytes = speed_.Tick(platform::Time::Real());
  if (bytes && OnSpeedChanged) OnSpeedChanged(*bytes);
}

void PackageGroup::StartNext() {
  const Proxy proxy = SimpleObjectPool<PackageDownloadHandlerProxy>::Global().Spwan();
  proxy->Package = waitDownloadList.back();
  waitDownloadList.pop_back();
  proxy->SetExpectQueue(expectQueue);
  proxy->AddReceiver(this);
  downloadingMap.push_back(proxy);
  proxy->Start();
}

PackageGroup::Proxy PackageGroup::TakeProxy(const PackageInfo* package) {
  const auto found = std::ranges::find(downloadingMap, package, &PackageDownloadHandlerProxy::Package);
  if (found == downloadingMap.end()) return nullptr;
  const Proxy proxy = *found;
  downloadingMap.erase(found);
  return proxy;
}

void PackageGroup::Complete() {
  downloadProgressChanged = true;
  Stop();
  if (OnSpeedChanged) platform::Guarded([&] { OnSpeedChanged(0); });
  if (OnCompleted) platform::Guarded(OnCompleted);
}

void PackageGroup::OnSuccess(PackageDownloadHandler& handler) {
  const Proxy proxy = TakeProxy(handler.Package());
  if (!proxy) return;
  SimpleObjectPool<PackageDownloadHandlerProxy>::Global().Recycle(proxy);
  ++downloadedCount;
  currentGroupLoadedMap.insert(handler.Package());
  OnProgressChanged(handler);
}

void PackageGroup::OnFailed(PackageDownloadHandler& handler, int errorCode, const std::string& message) {
  if (ErrorHandMethod == DownloadFileErrorHandMethod::None) {
    if (const Proxy proxy = TakeProxy(handler.Package())) {
      waitDownloadList.push_front(proxy->Package);
      proxy->Stop();
    }
  }
  OnClildOnFailed(handler, errorCode, message);
}

void PackageGroup::OnClildOnFailed(const PackageDownloadHandler& handler, int errorCode,
                                   const std::string& message) {
  if (ErrorHandMethod != DownloadFileErrorHandMethod::None) Stop();
  packageManager->MainThreadDelayInvoke(
      [self = shared_from_this(), errorCode, message, path = handler.Package()->Path, url = handler.Url()] {
        if (self->OnError) self->OnError(errorCode, message, path, url);
      });
  if (const auto above = parent.lock()) above->OnClildOnFailed(handler, errorCode, message);
}

void PackageGroup::OnProgressChanged(PackageDownloadHandler&) {
  OnChildProgressChanged();
  if (const auto above = parent.lock()) above->OnChildProgressChanged();
}

void PackageGroup::OnReceiveData(PackageDownloadHandler&, std::uint64_t length) {
  OnChildReceiveData(length);
  if (const auto above = parent.lock()) above->OnChildReceiveData(length);
}

// ---- counts and lengths ----

int PackageGroup::CurrentGroupDownloadedCount() const {
  if (IsUnderWay()) return downloadedCount;
  const auto isThere = [&](const PackageInfo* package) { return packageManager->IsDownloaded(package); };
  return int(std::ranges::count_if(downloadInfoMap, isThere));
}

std::int64_t PackageGroup::CurrentGroupDownloadedLength() const {
  std::int64_t length = 0;
  if (!IsUnderWay()) {
    for (const PackageInfo* package : downloadInfoMap)
      if (packageManager->IsDownloaded(package)) length += package->Size;
    return length;
  }
  if (downloadedCount == CurrentGroupTotalCount()) return totalLength;
  for (const PackageInfo* package : currentGroupLoadedMap) length += package->Size;
  for (const Proxy& proxy : downloadingMap) length += proxy->DownloadedLength();
  return length;
}

int PackageGroup::TotalCount() const {
  return Sum(CurrentGroupTotalCount(), children, &PackageGroup::TotalCount);
}

int PackageGroup::DownloadedCount() const {
  return Sum(CurrentGroupDownloadedCount(), children, &PackageGroup::DownloadedCount);
}

std::int64_t PackageGroup::TotalLength() const {
  return Sum(totalLength, children, &PackageGroup::TotalLength);
}

std::int64_t PackageGroup::DownloadedLength() const {
  return Sum(CurrentGroupDownloadedLength(), children, &PackageGroup::DownloadedLength);
}

bool PackageGroup::IsCurrentComplete() const {
  if (downloadState == DownloadState::None) return CurrentGroupDownloadedCount() == CurrentGroupTotalCount();
  return unanswered_ == 0 && HasNothingToDo();
}

bool PackageGroup::IsComplete() const {
  return std::ranges::all_of(children, &PackageGroup::IsComplete) && IsCurrentComplete();
}

void PackageGroup::GetCurrentProgressAsync(ProgressCallback progressCallback) const {
  if (!progressCallback) return;
  if (downloadInfoMap.empty()) return progressCallback(0, 0, 0, 0);
  const ProgressCallback add = ProgressSum{downloadInfoMap.size(), std::move(progressCallback)};
  for (const PackageInfo* package : std::vector(downloadInfoMap)) {
    packageManager->IsDownloadedAsync(
        package, [add, size = package->Size](bool there) { add(there, 1, there ? size : 0, size); });
  }
}

void PackageGroup::GetProgressAsync(ProgressCallback progressCallback) const {
  if (!progressCallback) return;
  const ProgressCallback add = ProgressSum{1 + children.size(), std::move(progressCallback)};
  GetCurrentProgressAsync(add);
  for (const auto& child : std::vector(children)) child->GetProgressAsync(add);
}

void PackageGroup::IsCurrentCompleteAsync(CheckCallback checkCallback) const {
  if (downloadState != DownloadState::None) return checkCallback(IsCurrentComplete());
  GetCurrentProgressAsync(WhetherAll(checkCallback));
}

void PackageGroup::IsCompleteAsync(CheckCallback checkCallback) const {
  if (downloadState == DownloadState::None) return GetProgressAsync(WhetherAll(checkCallback));
  if (children.empty()) return checkCallback(IsCurrentComplete());
  const CheckCallback andOwn = [self = shared_from_this(), checkCallback](bool allChildren) {
    checkCallback(allChildren && self->IsCurrentComplete());
  };
  const ProgressCallback add = ProgressSum{children.size(), WhetherAll(andOwn)};
  for (const auto& child : std::vector(children))
    child->IsCompleteAsync([add](bool complete) { add(complete, 1, 0, 0); });
}

}  // namespace RemotePackage
