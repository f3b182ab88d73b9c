// The usual back end: each attempt is a GET that holds a background thread for its whole length and writes
// under the speed limit. A file on the disk is resumed, checked and put in its place by
// platform/device/transfer.h. At most 20 are connected at once; the others wait without a thread. Only http
// and https are spoken.
#pragma once

#include <memory>

#include "update/remotepackages/download/download_handler.h"

class HttpFileDownloader : public DownloadHandler {
 public:
  using DownloadHandler::DownloadHandler;

  bool IsUseBuffer() const override { return true; }
  bool SupportInterruptRecovery() const override { return true; }
  bool FinishesFile() const override { return File(); }

 private:
  class Attempt;
  const DiskFileSaver* File() const;  // null when the bytes go elsewhere
  void OnDownloading(std::int64_t startRange, DownloadResult onCompleted) override;
  void OnCancelDownloading() override;
  void CountReceived() override;
  void ResetRetryTimes() override;

  std::shared_ptr<Attempt> attempt_;
  std::int64_t farthest_ = 0;  // most bytes since the start; failures are forgiven only when it grows
};
