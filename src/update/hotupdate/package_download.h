// One large file, an application package or an expansion file, downloaded from where its local copy ends.
// Up to four requests, by http or https only. Its owner calls Step once a frame, on the main thread.
#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "platform/device/http.h"
#include "update/hotupdate/asset_download.h"

namespace Engine::Bundle::Update {

class PackageDownload {
 public:
  PackageDownload(std::string localFilePath, std::string url, std::int64_t totalLength);
  ~PackageDownload() { Stop(); }
  PackageDownload(const PackageDownload&) = delete;
  PackageDownload& operator=(const PackageDownload&) = delete;

  bool Step();  // whether it goes on
  std::string error;  // afterwards: why it has failed; empty when the file is whole

  bool startDownloadApp = false;  // bytes have begun to come
  std::int64_t appDownloadedLength = 0;
  const std::int64_t appTotalLength;
  float downSpeed = 0;  // bytes in the last second

  // Ends with the headers: its Total() is then the file's length, if its status is 200.
  static platform::Shared<platform::HttpCall> AskLength(const std::string& url);

 private:
  void Request();
  void CountBytes();
  std::string ErrorOfAttempt();
  void Stop();

  const std::string path_, url_;
  int retriesLeft_ = 3;
  std::shared_ptr<AssetDownload> receiver_;
  platform::Shared<platform::HttpCall> call_;  // none between attempts
  float sampleTime_ = 0;
  std::int64_t sampleBytes_ = 0;
};

}  // namespace Engine::Bundle::Update
