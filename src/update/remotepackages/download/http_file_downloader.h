// The usual back end: each attempt is a GET that holds a background thread for its whole length, writes under
// the speed limit, and resumes with a range. At most 20 are connected at once; the others wait without a
// thread. Only http and https are spoken.
#pragma once

#include <memory>

#include "update/remotepackages/download/download_handler.h"

class HttpFileDownloader : public DownloadHandler {
 public:
  using DownloadHandler::DownloadHandler;

  bool IsUseBuffer() const override { return true; }
  bool SupportInterruptRecovery() const override { return true; }

 private:
  class Attempt;
  void OnDownloading(std::int64_t startRange, DownloadResult onCompleted) override;
  void OnCancelDownloading() override;

  std::shared_ptr<Attempt> attempt_;
};
