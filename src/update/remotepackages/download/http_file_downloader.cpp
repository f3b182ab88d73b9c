#include "update/remotepackages/download/http_file_downloader.h"

#include <fmt/core.h>

#include <algorithm>
#include <cmath>
#include <exception>
#include <utility>

#include "platform/device/connection_limit.h"
#include "platform/device/http.h"

namespace {

platform::ConnectionLimit& Connections() {
  static auto& connections = *new platform::ConnectionLimit(20);  // outlives every thread
  return connections;
}

}  // namespace

// One request, on its background thread. The attempt's completion keeps the download alive meanwhile.
class HttpFileDownloader::Attempt {
 public:
  Attempt(HttpFileDownloader& download, std::int64_t startRange)
      : download_(download),
        startRange_(startRange),
        expected_(download.ExpectTotalLength),
        patience_(std::trunc(download.AsyncDownloadTimeout)) {}

  platform::HttpTransfer transfer;

  Outcome Run() {
    download_.SetDownloadedLength(startRange_);
    try {
      return Judge(platform::FetchHttp(Request(), transfer));
    } catch (const std::exception& error) {
      return Unexpected(error);
    }
  }

 private:
  platform::HttpRequest Request() {
    return {.url = download_.Url,
            .from = startRange_,
            .patience = patience_,
            .keepAlive = false,
            .webOnly = true,
            .take = [this](std::string_view piece) { return GoOnUnless([&] { return Take(piece); }); },
            .begin = [this](const auto& answer) { return GoOnUnless([&] { return Begin(answer); }); }};
  }

  // No exception may pass through the HTTP client.
  bool GoOnUnless(const auto& ends) {
    try {
      ended_ = ends();
    } catch (const std::exception& error) {
      ended_ = Unexpected(error);
    }
    return !ended_;
  }

  std::optional<Outcome> Begin(const platform::HttpAnswer& answer) {
    if (IsCancelled()) return Outcome{DownloadResultState::Canceled};
    if (startRange_ > 0 && answer.status != 206) return RangeRefused(startRange_);
    if (transfer.total == 0) return NetFailure("网络返回数据长度为0:" + download_.Url);
    const std::int64_t total = startRange_ + transfer.total;
    download_.SetTotalLength(total);
    if (!expected_ || *expected_ == total) return std::nullopt;
    return NetFailure(
        fmt::format("请求数据长度跟实际长度不相符:[{},{}]\n{}", *expected_, total, download_.Url));
  }

  // Written from where the client has read it, in as many parts as the grants cut it into.
  std::optional<Outcome> Take(std::string_view piece) {
    while (!piece.empty()) {
      if (granted_ == 0) granted_ = std::size_t(download_.NowLoadLeng(Wanted(piece)));
      if (IsCancelled()) return Outcome{DownloadResultState::Canceled};
      const std::string_view part = piece.substr(0, granted_);
      try {
        download_.WriteReceiveData(part);
      } catch (const std::exception& error) {
        return WriteFailure(error);
      }
      download_.ReceiveData(std::ssize(part));
      granted_ -= part.size();
      piece.remove_prefix(part.size());
    }
    return std::nullopt;
  }

  // A grant counts in full, used or not: asking for more than the body has left would let only four small
  // files through in each second of a 4 MiB limit.
  int Wanted(std::string_view piece) const {
    const std::int64_t left = download_.TotalLength() - download_.DownloadedLength();
    return int(std::min<std::int64_t>(std::max<std::int64_t>(left, std::ssize(piece)), BUFFER_LENGTH));
  }

  Outcome Judge(const platform::HttpAnswer& answer) const {
    if (ended_) return *ended_;
    if (answer.failure == platform::HttpFailure::Aborted) return {DownloadResultState::Canceled};
    if (answer.status == 416) return RangeRefused(startRange_);
    const bool cut = answer.failure == platform::HttpFailure::EndedEarly && answer.status < 300;
    if (!cut && !answer.Error().empty()) return NetFailure(answer.Error());
    if (!cut && download_.DownloadedLength() == download_.TotalLength()) return {};
    return Failure(DownloadErrorCode::DownReadError,
                   fmt::format("文件流读取异常，长度不匹配:{}\n{}/{}\nrange:{},contentLength:{}",
                               download_.Url, download_.DownloadedLength(), download_.TotalLength(),
                               startRange_, transfer.total.load()),
                   true);
  }

  bool IsCancelled() const { return transfer.stop.stop_requested() || programEnds_.stop_requested(); }
  static Outcome NetFailure(std::string why) { return Failure(DownloadErrorCode::NetError, std::move(why)); }
  Outcome Unexpected(const std::exception& error) const {
    return NetFailure(fmt::format("网络异常:{}\n{}", download_.Url, error.what()));
  }

  HttpFileDownloader& download_;
  const std::int64_t startRange_;
  const std::optional<std::int64_t> expected_;
  const double patience_;
  const std::stop_token programEnds_ = platform::BackgroundEnds();
  std::size_t granted_ = 0;  // what is left of the last grant
  std::optional<Outcome> ended_;  // why we ended the transfer ourselves
};

void HttpFileDownloader::OnDownloading(std::int64_t startRange, DownloadResult onCompleted) {
  attempt_ = std::make_shared<Attempt>(*this, startRange);
  Connections().Add(
      [attempt = attempt_, onCompleted = std::move(onCompleted)] { onCompleted(attempt->Run()); },
      attempt_->transfer.stop.get_token());
}

void HttpFileDownloader::OnCancelDownloading() {
  if (attempt_) attempt_->transfer.stop.request_stop();
  Connections().Admit();
}
