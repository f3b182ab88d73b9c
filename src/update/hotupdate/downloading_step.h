// The third step: fetches the bundles that the check has listed, several at once, and moves each to the
// waiting folder once its MD5 is right. The first bundle that fails for good stops all the others.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <unordered_set>
#include <vector>

#include "platform/device/http.h"
#include "update/hotupdate/asset_download.h"
#include "update/hotupdate/check_step.h"

namespace Engine::Bundle::Update::Steps {

class DownloadingStep : public UpdateStep {
 public:
  ~DownloadingStep() override { StopDownloading(); }

  int TotalBundleCount = 0;
  std::uint64_t TotalBytes = 0;
  int DownloadedBundleCount() const { return int(downloaded.size()); }
  std::uint64_t DownloadedBytes() const;  // of verified bundles, and what is under way

  BundleUpdateState UpdateState() const override { return BundleUpdateState::Downloading; }
  void Execute() override;

  static std::string GetFileMD5(const std::string& filePath);

 private:
  using Item = UpdateCheckStep::UpdateItemInfo;  // the check's list doesn't change once this step has begun
  struct DonwloadingInfo {
    int RetryTimes = 0;
    const Item* Info;
    platform::Shared<platform::HttpCall> WebRequest;
    std::string Url, LocalPath;
    std::shared_ptr<AssetDownload> receiver;
  };

  void DispatchDownloadTask();
  bool Request(DonwloadingInfo info);  // false, here and below: the step has failed
  void FileDownloadCompleted(DonwloadingInfo info, const platform::HttpAnswer& answer);
  void TransferFailed(DonwloadingInfo info, const std::string& error);
  template <class F>
  bool WithDisk(const DonwloadingInfo& info, F work);
  void StopDownloading();

  const UpdateCheckStep* checkStep = nullptr;
  std::vector<const Item*> waitList;  // taken from its end
  std::map<std::string, DonwloadingInfo> downloadingMap;  // by MD5
  std::unordered_set<const Item*> downloaded;  // outlasts a failure
  std::uint64_t downloadedBytes = 0;
};

}  // namespace Engine::Bundle::Update::Steps
