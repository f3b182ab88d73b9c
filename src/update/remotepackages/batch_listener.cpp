#include "update/remotepackages/batch_listener.h"

#include <algorithm>
#include <utility>

#include "base/log.h"
#include "platform/scene/time.h"
#include "update/remotepackages/format/package_index.h"
#include "update/remotepackages/package_manager.h"

namespace RemotePackage {

void BatchDownloadPackageListener::Start() {
  isStoped = false;
  if (ticker_) ticker_->RemoveTick(*this);
  ticker_ = PackageManager::Instance();
  ticker_->AddTick(shared_from_this());
}

void BatchDownloadPackageListener::Stop() {
  isStoped = true;
  CompleteIfDue();
}

void BatchDownloadPackageListener::Add(PackageDownloadHandlerProxy& proxy) {
  const PackageInfo& package = *proxy.Package;
  if (!proxyDict.try_emplace(package.Path, Member{package.Size, proxy.shared_from_this()}).second) return;
  progresschanged = true;
  totalDonwloadLength += package.Size;
  proxy.AddReceiver(this);
}

void BatchDownloadPackageListener::Remove(const PackageDownloadHandlerProxy& proxy) {
  const auto member = proxyDict.find(proxy.Package->Path);
  if (member == proxyDict.end() || member->second.proxy.get() != &proxy) return;
  member->second.proxy->RemoveReceiver(this);
  totalDonwloadLength -= member->second.size;
  proxyDict.erase(member);
  progresschanged = true;
  CompleteIfDue();
}

void BatchDownloadPackageListener::Clear() {
  for (const auto& [path, member] : std::exchange(proxyDict, {}))
    if (member.proxy) member.proxy->RemoveReceiver(this);
  totalDonwloadLength = 0;
  speed_.Clear();
  progresschanged = false;
}

int BatchDownloadPackageListener::DownloadedCount() const {
  return int(std::ranges::count_if(proxyDict, [](const auto& member) { return !member.second.proxy; }));
}

std::int64_t BatchDownloadPackageListener::DownloadedLength() const {
  std::int64_t length = 0;
  for (const auto& [path, member] : proxyDict)
    length += member.proxy ? member.proxy->DownloadedLength() : member.size;
  return length;
}

void BatchDownloadPackageListener::OnSuccess(PackageDownloadHandler& handler) {
  const auto member = proxyDict.find(handler.Package()->Path);
  if (member == proxyDict.end() || !member->second.proxy) return;
  std::exchange(member->second.proxy, nullptr)->RemoveReceiver(this);
  progresschanged = true;
  CompleteIfDue();
}

void BatchDownloadPackageListener::OnReceiveData(PackageDownloadHandler&, std::uint64_t length) {
  progresschanged = true;
  speed_.Add(std::int64_t(length));
}

void BatchDownloadPackageListener::CompleteIfDue() {
  if (!ticker_ || !autoCompleted || !isStoped || DownloadedCount() < TotalCount()) return;
  const auto self = shared_from_this();
  std::exchange(ticker_, nullptr)->RemoveTick(*this);
  if (ProgressChanged) platform::Guarded(ProgressChanged);
  if (OnCompleted) platform::Guarded(OnCompleted);
}

void BatchDownloadPackageListener::Tick() {
  if (std::exchange(progresschanged, false) && ProgressChanged) ProgressChanged();
  const auto bytes = speed_.Tick(platform::Time::Real());
  if (bytes && OnSpeedChanged) OnSpeedChanged(*bytes);
}

}  // namespace RemotePackage
