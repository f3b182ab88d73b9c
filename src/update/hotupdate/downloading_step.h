// The third step of a hot update: fetches the listed bundles, several at once, and moves each to
// "downloadedtemp/" once it is verified. The first that fails for good stops all the others. Partial files
// stay: a retry or the next start resumes them.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <unordered_set>
#include <vector>

#include "platform/device/transfer.h"
#include "update/hotupdate/check_step.h"

namespace Engine::Bundle::Update::Steps {

class DownloadingStep : public UpdateStep {
 public:
  ~DownloadingStep() override { StopDownloading(); }

  int TotalBundleCount = 0;
  std::uint64_t TotalBytes = 0;
  int DownloadedBundleCount() const { return int(downloaded.size()); }
  std::uint64_t DownloadedBytes() const;  // of verified bundles and partial files

  BundleUpdateState UpdateState() const override { return BundleUpdateState::Downloading; }
  void Execute() override;

  static std::string GetFileMD5(const std::string& filePath);

 private:
  using Item = UpdateCheckStep::UpdateItemInfo;  // owned by the check step, until it runs again
  struct DonwloadingInfo {
    const Item* Info;
    std::string Url, LocalPath;
    int RetryTimes = 0;  // failed attempts since the last progress
    std::int64_t Farthest = 0;  // the most bytes that have come
    platform::Shared<platform::FileCall> WebRequest;
  };

  void Begin();
  void LookForAnotherRelease();
  void DispatchDownloadTask();
  void Request(DonwloadingInfo info);
  void FileDownloadCompleted(DonwloadingInfo info);
  void Fail(Failure failure, const std::string& error, const std::string& logged);
  void StopDownloading();

  const UpdateCheckStep* checkStep = nullptr;
  std::vector<const Item*> waitList;  // taken from its end
  std::map<std::string, DonwloadingInfo> downloadingMap;  // by MD5
  std::unordered_set<const Item*> downloaded;  // kept for a retry
  std::uint64_t downloadedBytes = 0;
  int refusals_ = 0;  // since the last check: runs that failed because the server lacks a file
};

}  // namespace Engine::Bundle::Update::Steps
