/*
 * Fetches one large file over several attempts, each continuing from the local length. Step drives
 * it: it opens a request when none is running, counts what has arrived, and on an attempt's end
 * decides between success, another attempt and giving up. The callbacks of a request write to the
 * receiver, whose length is the measure of progress and of completion.
 */
#include "update/hotupdate/package_download.h"

#include <fmt/core.h>
#include <strings.h>

#include <algorithm>
#include <utility>

#include "base/log.h"
#include "platform/device/device.h"
#include "platform/scene/app.h"

namespace Engine::Bundle::Update {

using namespace platform;

namespace {

constexpr double kPatience = 10;  // seconds; the whole may take any time

HttpRequest RequestFor(const std::string& url) {
  return {.url = url, .http10 = strncasecmp(url.c_str(), "https://", 8) == 0, .webOnly = true};
}

}  // namespace

Shared<HttpCall> PackageDownload::AskLength(const std::string& url) {
  HttpRequest request = RequestFor(url);
  request.timeout = kPatience;
  // Refusing the body ends the call once the headers are in.
  request.begin = [](const HttpAnswer&) { return false; };
  return SendHttp(std::move(request));
}

PackageDownload::PackageDownload(std::string localFilePath, std::string url, std::int64_t totalLength)
    : appTotalLength(totalLength), path_(std::move(localFilePath)), url_(std::move(url)) {
  LogInfo("开始下载" + path_);
  appDownloadedLength = FileLength(path_).value_or(0);
}

bool PackageDownload::Step() {
  if (Requests().quit) {
    error = "Application is quit";
    Stop();
    return false;
  }
  try {
    if (!call_) {
      // A local file that is already long enough succeeds without a request.
      if (appDownloadedLength >= appTotalLength) return error.clear(), false;
      Request();
    }
    // Read before the count, so once the end is seen the final length is what ErrorOfAttempt
    // compares.
    const bool ended = call_->IsDone();
    CountBytes();
    if (!ended) return true;
    error = ErrorOfAttempt();
  } catch (const std::exception& refusal) {  // the disk's
    error = refusal.what();
  }
  Stop();
  // Starting from 3, failures leave 2, 1, 0 and then -1, so the fourth one ends the download.
  return !error.empty() && --retriesLeft_ >= 0;
}

void PackageDownload::Request() {
  receiver_ = std::make_shared<AssetDownload>(path_, AssetDownload::Mode::Resumed);
  HttpRequest request = RequestFor(url_);
  request.from = receiver_->Length();
  request.patience = kPatience;
  request.begin = [receiver = receiver_, from = request.from](const HttpAnswer& answer) {
    if (answer.status == 200) return receiver->StartAnew();  // the server has ignored the range
    // After 1000 local bytes the range must start with "bytes 1000-"; data from another offset
    // would corrupt the file. Other statuses are refused, so an error page is never appended.
    return answer.status == 206 && answer.Header("Content-Range").starts_with(fmt::format("bytes {}-", from));
  };
  request.take = [receiver = receiver_](std::string_view data) { return receiver->ReceiveData(data); };
  call_ = SendHttp(std::move(request));
}

void PackageDownload::CountBytes() {
  const std::int64_t before = std::exchange(appDownloadedLength, receiver_->Length());
  startDownloadApp |= appDownloadedLength != before;
  // Starting anew makes the length drop, which must not count as negative speed.
  sampleBytes_ += std::max<std::int64_t>(appDownloadedLength - before, 0);
  sampleTime_ += Time::Delta();
  if (sampleTime_ < 1) return;
  downSpeed = float(std::exchange(sampleBytes_, 0));
  sampleTime_ = 0;
}

std::string PackageDownload::ErrorOfAttempt() {
  receiver_->CompleteContent();
  // Length decides: a complete file succeeds whatever the call reports, and a short one fails even
  // if the call reports no error.
  if (appDownloadedLength >= appTotalLength) return "";
  const HttpAnswer& answer = call_->Answer();
  if (!answer.Error().empty() && answer.failure != HttpFailure::EndedEarly) return answer.Error();
  return fmt::format("下载obb失败, 可能是自己没网或远程突然没信息了readLength:{0}, {1}/{2}", 0,
                     appTotalLength, appDownloadedLength);
}

void PackageDownload::Stop() {
  if (receiver_) receiver_->Close();
  // Without a call, the next Step opens a new request.
  call_ = nullptr;
}

}  // namespace Engine::Bundle::Update
