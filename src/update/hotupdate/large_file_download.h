// Downloads one large file, an application package or an expansion file, and resumes from its local copy. Up
// to four requests, by http or https only. The owner calls Step once a frame, on the main thread.
#pragma once

#include <cstdint>
#include <string>

#include "platform/device/transfer.h"

namespace Engine::Bundle::Update {

class LargeFileDownload {
 public:
  // The file grows in place, where later launches resume it: whoever uses it must verify it first.
  LargeFileDownload(std::string localFilePath, std::string url, std::int64_t totalLength);

  bool Step();  // false when the download has ended
  std::string error;  // afterwards: why it has failed; empty when the file is whole
  bool isReplaced = false;  // the server's file has another length by now

  bool startDownloadApp = false;  // bytes have begun to come
  std::int64_t appDownloadedLength = 0;
  const std::int64_t appTotalLength;
  float downSpeed = 0;  // bytes in the last second

  // The call ends after the headers: then Total() is the file's length, if the status is 200.
  static platform::Shared<platform::HttpCall> AskLength(const std::string& url);

 private:
  void Request();
  void CountBytes();
  std::string Explain(const platform::FileResult& result) const;

  const std::string path_, url_;
  int retriesLeft_ = 3;
  platform::Shared<platform::FileCall> call_;  // null between attempts
  double sampledAt_;
  std::int64_t sampleBytes_ = 0;
};

}  // namespace Engine::Bundle::Update
