#include "update/hotupdate/downloading_step.h"

#include <filesystem>
#include <system_error>
#include <utility>

#include "base/log.h"
#include "update/hotupdate/manager.h"

namespace Engine::Bundle::Update::Steps {

using namespace platform;

std::string DownloadingStep::GetFileMD5(const std::string& filePath) {
  return TolvekCore::Misc::Md5Sum().AddFile(filePath).Finish();
}

std::uint64_t DownloadingStep::DownloadedBytes() const {
  std::uint64_t bytes = downloadedBytes;
  for (const auto& [md5, info] : downloadingMap) bytes += std::uint64_t(info.receiver->Length());
  return bytes;
}

void DownloadingStep::Execute() {
  StopDownloading();  // an unexpected error may have left transfers behind
  checkStep = manager->GetStep<UpdateCheckStep>();
  TotalBytes = downloadedBytes = 0;
  for (const Item& item : checkStep->UpdateBundles) {
    TotalBytes += item.Size;
    if (item.Downloaded) downloaded.insert(&item);
    if (downloaded.contains(&item)) {
      downloadedBytes += item.Size;
    } else {
      waitList.push_back(&item);
    }
  }
  TotalBundleCount = int(waitList.size() + downloaded.size());
  DispatchDownloadTask();
}

void DownloadingStep::DispatchDownloadTask() {
  if (waitList.empty() && downloadingMap.empty()) return SetCompleted();
  while (!waitList.empty() && downloadingMap.size() < manager->Concurrent) {
    const Item* item = waitList.back();
    waitList.pop_back();
    if (!Request({.Info = item,
                  .Url = checkStep->ResUpdateUrl + "/bundles/" + item->FileName(),
                  .LocalPath = manager->downloadingTempDirectory + item->FileName()}))
      return;
  }
}

template <class F>
bool DownloadingStep::WithDisk(const DonwloadingInfo& info, F work) {
  try {
    work();
    return true;
  } catch (const std::exception& error) {
    StopDownloading();
    LogError(error.what());
    if (dynamic_cast<const std::system_error*>(&error)) {
      SetFailed(FailureOfFile(error), "exception\n" + info.Info->Md5);
    } else {
      SetFailed(Failure::DownloadBundleFailed);
    }
    return false;
  }
}

bool DownloadingStep::Request(DonwloadingInfo info) {
  if (!WithDisk(info, [&] { info.receiver = std::make_shared<AssetDownload>(info.LocalPath); })) return false;
  const std::string& md5 = info.Info->Md5;
  const std::shared_ptr<AssetDownload> receiver = info.receiver;
  const auto completed = [this, md5, receiver](const HttpAnswer& answer) {
    // A stopped request ends late, perhaps when another has taken its place.
    const auto found = downloadingMap.find(md5);
    if (found == downloadingMap.end() || found->second.receiver != receiver) return;
    FileDownloadCompleted(std::move(downloadingMap.extract(found).mapped()), answer);
  };
  info.WebRequest = Send({.url = info.Url,
                          .patience = manager->BundlePatience,
                          .take = [receiver](std::string_view data) { return receiver->ReceiveData(data); }},
                         completed);
  downloadingMap.emplace(md5, std::move(info));
  return true;
}

void DownloadingStep::FileDownloadCompleted(DonwloadingInfo info, const HttpAnswer& answer) {
  const Item& item = *info.Info;
  if (!WithDisk(info, [&] { info.receiver->CompleteContent(); })) return;
  if (!answer.Error().empty() || !FileLength(info.LocalPath))
    return TransferFailed(std::move(info), answer.Error());

  if (info.receiver->Md5() != item.Md5) {
    if (!WithDisk(info, [&] { std::filesystem::remove(info.LocalPath); })) return;
    StopDownloading();
    SetFailed(Failure::BundleValidateFailed, item.Md5);
    return LogError("资源包验证失败:" + info.Url);
  }
  const std::string waiting = manager->downloadedTempDirectory + item.FileName();
  if (!WithDisk(info, [&] { MoveReplacing(info.LocalPath, waiting); })) return;
  downloadedBytes += item.Size;
  downloaded.insert(&item);
  DispatchDownloadTask();
}

void DownloadingStep::TransferFailed(DonwloadingInfo info, const std::string& error) {
  if (++info.RetryTimes < manager->MaxRetryTime) {
    Request(std::move(info));
    return;
  }
  StopDownloading();
  LogError("热更新资源下载失败:" + error + "\n远程缺少:" + info.Url + "\n资源:" + info.Info->BundleName);
  SetFailed(Failure::DownloadBundleFailed, error + "\n" + info.Info->Md5);
}

// The next run finds out anew what is missing.
void DownloadingStep::StopDownloading() {
  for (const auto& [md5, info] : std::exchange(downloadingMap, {})) {
    info.receiver->Close();
    info.WebRequest->Abort();
  }
  waitList.clear();
}

}  // namespace Engine::Bundle::Update::Steps
