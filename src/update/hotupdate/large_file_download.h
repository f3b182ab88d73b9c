// One large file, an application package or an expansion file, downloaded from where its local copy ends.
// Up to four requests, by http or https only. Its owner calls Step once a frame, on the main thread.
#pragma once

#include <cstdint>
#include <string>

#include "platform/device/transfer.h"

namespace Engine::Bundle::Update {

class LargeFileDownload {
 public:
  // Whoever uses the file looks into it first: so it may grow in its own place, which later launches resume.
  LargeFileDownload(std::string localFilePath, std::string url, std::int64_t totalLength);

  bool Step();  // whether it goes on
  std::string error;  // afterwards: why it has failed; empty when the file is whole
  bool isReplaced = false;  // it has failed since the server's file has another length by now

  bool startDownloadApp = false;  // bytes have begun to come
  std::int64_t appDownloadedLength = 0;
  const std::int64_t appTotalLength;
  float downSpeed = 0;  // bytes in the last second

  // Ends with the headers: its Total() is then the file's length, if its status is 200.
  static platform::Shared<platform::HttpCall> AskLength(const std::string& url);

 private:
  void Request();
  void CountBytes();
  std::string Explain(const platform::FileResult& result) const;

  const std::string path_, url_;
  int retriesLeft_ = 3;
  platform::Shared<platform::FileCall> call_;  // none between attempts
  double sampledAt_;
  std::int64_t sampleBytes_ = 0;
};

}  // namespace Engine::Bundle::Update
