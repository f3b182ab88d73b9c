#include "update/hotupdate/downloading_step.h"

#include <algorithm>
#include <system_error>
#include <utility>

#include "base/log.h"
#include "base/md5.h"
#include "update/hotupdate/manager.h"

namespace Engine::Bundle::Update::Steps {

using namespace platform;

std::string DownloadingStep::GetFileMD5(const std::string& filePath) {
  return Md5Sum().AddFile(filePath).Finish();
}

std::uint64_t DownloadingStep::DownloadedBytes() const {
  std::uint64_t bytes = downloadedBytes;
  // A retry begins at length 0 until it has found the partial file; the bar must not go back for that.
  for (const auto& [md5, info] : downloadingMap)
    bytes += std::uint64_t(std::max(info.WebRequest->Length(), info.Farthest));
  return bytes;
}

void DownloadingStep::Execute() {
  StopDownloading();  // an unexpected error may have left transfers behind
  checkStep = manager->GetStep<UpdateCheckStep>();
  refusals_ > 0 ? LookForAnotherRelease() : Begin();
}

// After a refusal another release may be offered, which needs a new check. So does a second refusal of the
// same release: it may have been replaced under its version.
void DownloadingStep::LookForAnotherRelease() {
  manager->GetStep<DownloadConfigrationStep>()->Renew([this] {
    if (refusals_ == 1 && checkStep->IsStillOffered()) return Begin();
    refusals_ = 0;
    downloaded.clear();
    TotalBundleCount = 0;
    TotalBytes = downloadedBytes = 0;
    manager->ReturnToCheck();
  });
}

void DownloadingStep::Begin() {
  TotalBytes = downloadedBytes = 0;
  for (const Item& item : checkStep->UpdateBundles) {
    TotalBytes += item.Size;
    if (item.Downloaded) downloaded.insert(&item);
    if (downloaded.contains(&item))
      downloadedBytes += item.Size;
    else
      waitList.push_back(&item);
  }
  TotalBundleCount = int(waitList.size() + downloaded.size());
  DispatchDownloadTask();
}

void DownloadingStep::DispatchDownloadTask() {
  if (waitList.empty() && downloadingMap.empty()) return SetCompleted();
  while (!waitList.empty() && downloadingMap.size() < manager->Concurrent) {
    const Item* item = waitList.back();
    waitList.pop_back();
    Request({.Info = item,
             .Url = checkStep->ResUpdateUrl + "/bundles/" + item->FileName(),
             .LocalPath = manager->downloadingTempDirectory + item->FileName()});
  }
}

void DownloadingStep::Request(DonwloadingInfo info) {
  const Item& item = *info.Info;
  const auto call = info.WebRequest =
      Make<FileCall>(FileOrder{.request = {.url = info.Url, .patience = manager->BundlePatience},
                               .path = manager->downloadedTempDirectory + item.FileName(),
                               .draft = info.LocalPath,
                               .length = item.Size,
                               .md5 = item.Md5});
  downloadingMap.insert_or_assign(item.Md5, std::move(info));
  When([call] { return call->IsDone(); },
       [this, call, md5 = item.Md5] {
         // A stopped transfer ends late, perhaps when a newer one has its place in the map.
         const auto found = downloadingMap.find(md5);
         if (found == downloadingMap.end() || found->second.WebRequest != call) return;
         FileDownloadCompleted(std::move(downloadingMap.extract(found).mapped()));
       });
}

void DownloadingStep::FileDownloadCompleted(DonwloadingInfo info) {
  using End = FileResult::End;
  const Item& item = *info.Info;
  const FileResult& result = info.WebRequest->Result();
  switch (result.end) {
    case End::Whole:
      downloadedBytes += item.Size;
      downloaded.insert(&item);
      return DispatchDownloadTask();
    case End::Wrong:
      ++refusals_;  // some servers answer a missing file with a page and status 200
      [[fallthrough]];
    case End::Damaged:
      return Fail(Failure::BundleValidateFailed, item.Md5, "资源包验证失败:" + info.Url + "\n" + result.why);
    case End::Disk:
      return Fail(FailureOfFile(std::system_error(result.disk)), "exception\n" + item.Md5, result.why);
    default:
      if (const std::int64_t length = info.WebRequest->Length(); length > info.Farthest) {
        info.Farthest = length;
        info.RetryTimes = 0;
      }
      if (++info.RetryTimes < manager->MaxRetryTime) return Request(std::move(info));
      refusals_ += result.end == End::Status && IsGone(result.status);
      return Fail(
          Failure::DownloadBundleFailed, result.why + "\n" + item.Md5,
          "热更新资源下载失败:" + result.why + "\n远程缺少:" + info.Url + "\n资源:" + item.BundleName);
  }
}

void DownloadingStep::Fail(Failure failure, const std::string& error, const std::string& logged) {
  StopDownloading();
  LogError(logged);
  SetFailed(failure, error);
}

// Also empties the wait list, which Begin fills again.
void DownloadingStep::StopDownloading() {
  for (const auto& [md5, info] : std::exchange(downloadingMap, {})) info.WebRequest->Stop();
  waitList.clear();
}

}  // namespace Engine::Bundle::Update::Steps
