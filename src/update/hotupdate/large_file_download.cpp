#include "update/hotupdate/large_file_download.h"

#include <fmt/core.h>
#include <strings.h>

#include <algorithm>
#include <utility>

#include "base/log.h"
#include "platform/device/device.h"
#include "platform/device/disk.h"
#include "platform/scene/time.h"

namespace Engine::Bundle::Update {

using namespace platform;

namespace {

constexpr double kPatience = 10;  // seconds without a byte

HttpRequest RequestFor(const std::string& url) {
  return {.url = url, .http10 = strncasecmp(url.c_str(), "https://", 8) == 0, .webOnly = true};
}

}  // namespace

Shared<HttpCall> LargeFileDownload::AskLength(const std::string& url) {
  HttpRequest request = RequestFor(url);
  request.timeout = kPatience;
  request.begin = [](const HttpAnswer&) { return false; };
  return SendHttp(std::move(request));
}

LargeFileDownload::LargeFileDownload(std::string localFilePath, std::string url, std::int64_t totalLength)
    : appTotalLength(totalLength),
      path_(std::move(localFilePath)),
      url_(std::move(url)),
      sampledAt_(Time::Real()) {
  LogInfo("开始下载" + path_);
  appDownloadedLength = FileLength(path_).value_or(0);
}

bool LargeFileDownload::Step() {
  if (Requests().quit) {
    error = "Application is quit";
    call_ = nullptr;
    return false;
  }
  if (!call_) Request();
  const bool ended = call_->IsDone();
  CountBytes();
  if (!ended) return true;
  const FileResult result = std::exchange(call_, nullptr)->Result();
  error = Explain(result);
  isReplaced = result.end == FileResult::End::Wrong;
  return !error.empty() && !isReplaced && --retriesLeft_ >= 0;
}

void LargeFileDownload::Request() {
  FileOrder order{.request = RequestFor(url_), .path = path_, .draft = path_, .length = appTotalLength};
  order.request.patience = kPatience;
  call_ = Make<FileCall>(std::move(order));
}

void LargeFileDownload::CountBytes() {
  if (const std::int64_t length = call_->Length(); length > 0) {  // 0: the local copy has yet to be looked at
    const std::int64_t before = std::exchange(appDownloadedLength, length);
    startDownloadApp |= appDownloadedLength != before;
    sampleBytes_ += std::max<std::int64_t>(appDownloadedLength - before, 0);
  }
  const double now = Time::Real();
  if (now - sampledAt_ < 1) return;
  downSpeed = float(std::exchange(sampleBytes_, 0));
  sampledAt_ = now;
}

std::string LargeFileDownload::Explain(const FileResult& result) const {
  if (result.end != FileResult::End::Network || result.failure != HttpFailure::EndedEarly) return result.why;
  return fmt::format("下载obb失败, 可能是自己没网或远程突然没信息了readLength:{0}, {1}/{2}", 0,
                     appTotalLength, appDownloadedLength);
}

}  // namespace Engine::Bundle::Update
