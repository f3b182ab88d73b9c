/*
 * Fetches the address over HTTP, by one of two ways that depend on the saver. For a DiskFileSaver
 * the platform's file transfer writes, resumes and checks the file itself, and the main thread
 * polls its length in CountReceived. For any other saver the pieces pass through Write, which
 * saves and counts them on the background thread. OnDownloading makes a new Attempt each time and
 * queues it in the connection limit shared by all these downloads; what Run returns goes to the
 * completion.
 */
#include "update/remotepackages/download/http_file_downloader.h"

#include <fmt/core.h>

#include <algorithm>
#include <cmath>
#include <exception>
#include <utility>

#include "platform/device/connection_limit.h"
#include "platform/device/transfer.h"

using platform::FileResult, platform::HttpAnswer;

namespace {

platform::ConnectionLimit& Connections() {
  static auto& connections = *new platform::ConnectionLimit(20);  // outlives every thread
  return connections;
}

}  // namespace

// One request, on its background thread. The attempt's completion keeps the download alive meanwhile.
class HttpFileDownloader::Attempt {
 public:
  // The fraction of the timeout is cut off: 30.9 becomes 30 seconds.
  Attempt(HttpFileDownloader& download, std::int64_t startRange)
      : download_(download),
        startRange_(startRange),
        request_{.url = download.Url,
                 .patience = std::trunc(download.AsyncDownloadTimeout),
                 .keepAlive = false,
                 .webOnly = true} {}

  platform::FileTransfer file;
  platform::HttpTransfer web;

  // Called from another thread than Run. It stops both transfers, so it needn't know which one is
  // in use. The stop of `web` matters for files too, because its token went to Connections() with
  // the job.
  void Stop() {
    web.stop.request_stop();
    file.Stop();
  }

  Outcome Run() {
    const DiskFileSaver* saver = download_.File();
    return saver ? IntoFile(*saver) : IntoSaver();
  }

 private:
  // Waits for the speed limit. The cap of BUFFER_LENGTH also keeps the cast to int in range: with
  // 3,000,000 bytes left it asks for 1,048,576.
  int Grant(std::int64_t left) const {  // all granted bytes count, so it takes no more than `left`
    return download_.NowLoadLeng(int(std::min<std::int64_t>(left, BUFFER_LENGTH)));
  }

  // ---- into a file ----

  Outcome IntoFile(const DiskFileSaver& saver) {
    return Judge(platform::FetchFile({.request = request_,
                                      .path = saver.FinalFilePath,
                                      .draft = saver.TempFilePath,
                                      .resume = download_.InterruptRecovery(),
                                      .length = download_.ExpectTotalLength,
                                      .crc32 = download_.ExpectCrc,
                                      .pace = [this](std::int64_t left) { return Grant(left); }},
                                     file));
  }

  // Turns the end of a file transfer into an outcome. A status below 500, such as 404, means that
  // the server doesn't have the expected file. A 503 passes that test by and becomes an ordinary
  // network failure, unless the transfer also ended early.
  Outcome Judge(const FileResult& result) const {
    using End = FileResult::End;
    if (result.end == End::Whole) return {};
    if (result.end == End::Stopped) return {DownloadResultState::Canceled};
    if (result.end == End::Disk) return WriteFailure(result.why);
    if (result.end == End::Damaged)
      return download_.OtherFile(DownloadErrorCode::CRCFaield, "crc validate failed");
    if (result.end == End::Wrong) return download_.OtherLength(file.Total());
    if (result.end == End::Status && result.status < 500)
      return download_.OtherFile(DownloadErrorCode::NetError, result.why);
    if (result.failure != platform::HttpFailure::EndedEarly)
      return Failure(DownloadErrorCode::NetError, result.why);
    Outcome outcome = EndedEarly(file.Length(), file.Total());
    outcome.clearDownloadCache = !download_.ExpectCrc;  // only a check value shows whether the pieces fit
    return outcome;
  }

  // ---- into any other saver ----

  Outcome IntoSaver() {
    request_.from = startRange_;
    // An empty optional means go on, so the callback returns true. Otherwise the reason stays in
    // `ended_` and false ends the transfer.
    request_.begin = [this](const HttpAnswer& answer) { return !(ended_ = Refuse(answer)); };
    request_.take = [this](std::string_view piece) { return !(ended_ = Write(piece)); };
    const HttpAnswer answer = platform::FetchHttp(request_, web);
    // Comes before the checks of the answer, which can't tell why we broke off. An abort without a
    // reason in `ended_` is therefore a cancel.
    if (ended_) return *ended_;
    if (answer.failure == platform::HttpFailure::Aborted) return {DownloadResultState::Canceled};
    if (answer.status == 416) return RangeRefused(startRange_);
    if (answer.failure == platform::HttpFailure::EndedEarly && answer.status < 300)
      return EndedEarly(download_.DownloadedLength(), download_.TotalLength());
    return answer.Error().empty() ? Outcome() : Failure(DownloadErrorCode::NetError, answer.Error());
  }

  // Checks the answer before any byte is saved. A resumed request needs a 206: a 200 would send
  // the file from its beginning, to be added behind the bytes already held. The length in the
  // answer covers only the rest, so a start at 400 with 600 to come makes a total of 1000. Without
  // an expected length only an empty body is refused.
  std::optional<Outcome> Refuse(const HttpAnswer& answer) const {
    if (startRange_ > 0 && answer.status != 206) return RangeRefused(startRange_);
    const std::int64_t total = startRange_ + web.total;
    if (web.total == 0 || total != download_.ExpectTotalLength.value_or(total))
      return download_.OtherLength(total);
    download_.SetTotalLength(total);
    return std::nullopt;
  }

  // Saves a piece in parts as large as the limiter grants. With grants of 2000, 2000 and 1000, a
  // piece of 5000 bytes takes three rounds.
  std::optional<Outcome> Write(std::string_view piece) const {
    try {
      while (!piece.empty()) {
        const std::string_view part = piece.substr(0, std::size_t(Grant(std::ssize(piece))));
        // Checked after the wait, because a cancel ends it with a grant of 1, and that byte must
        // not be written.
        if (web.stop.stop_requested()) return Outcome{DownloadResultState::Canceled};
        // Written before it is counted, so bytes that the saver refused don't show up as progress.
        download_.WriteReceiveData(part);
        download_.ReceiveData(std::ssize(part));
        piece.remove_prefix(part.size());
      }
      return std::nullopt;
    } catch (const std::exception& error) {
      // A failing saver becomes an outcome here, so its exception doesn't pass through the
      // transfer that called us.
      return WriteFailure(error.what());
    }
  }

  // Asks for the saved bytes to be cleared; Judge takes that back when there is a check value.
  // `total` is that of the whole file, so the start is subtracted to get the length of this
  // answer.
  Outcome EndedEarly(std::int64_t length, std::int64_t total) const {
    return Failure(DownloadErrorCode::DownReadError,
                   fmt::format("文件流读取异常，长度不匹配:{}\n{}/{}\nrange:{},contentLength:{}",
                               download_.Url, length, total, startRange_, total - startRange_),
                   true);
  }

  HttpFileDownloader& download_;
  const std::int64_t startRange_;
  platform::HttpRequest request_;
  std::optional<Outcome> ended_;  // why we ended the transfer ourselves
};

const DiskFileSaver* HttpFileDownloader::File() const { return dynamic_cast<const DiskFileSaver*>(&Saver()); }

void HttpFileDownloader::OnDownloading(std::int64_t startRange, DownloadResult onCompleted) {
  // The file transfer resumes from its draft, so the draft's length is the true start, or 0
  // without a draft.
  if (File() && InterruptRecovery()) startRange = platform::FileLength(File()->TempFilePath).value_or(0);
  // Set before the job is queued: it may begin at once on its thread and add to this length.
  SetDownloadedLength(startRange);
  farthest_ = std::max(farthest_, startRange);
  attempt_ = std::make_shared<Attempt>(*this, startRange);
  // The job shares ownership of the attempt, which therefore outlives a replacement of `attempt_`.
  Connections().Add(
      [attempt = attempt_, onCompleted = std::move(onCompleted)] { onCompleted(attempt->Run()); },
      attempt_->web.stop.get_token());
}

void HttpFileDownloader::OnCancelDownloading() {
  if (attempt_) attempt_->Stop();
  Connections().Admit();
}

void HttpFileDownloader::ResetRetryTimes() {
  DownloadHandler::ResetRetryTimes();
  // Otherwise a fresh start would have to pass the old mark before its bytes counted as new.
  farthest_ = 0;
}

// A transfer into a file doesn't report its progress, so this polls it.
void HttpFileDownloader::CountReceived() {
  // The length is 0 until the transfer has something to report; the start set by OnDownloading
  // then stands.
  const std::int64_t length = attempt_ ? attempt_->file.Length() : 0, more = length - DownloadedLength();
  if (length == 0 || more == 0) return;
  // A negative total becomes 0, which stands for unknown.
  SetTotalLength(std::max<std::int64_t>(attempt_->file.Total(), 0));
  if (more < 0) return SetDownloadedLength(length);  // the transfer had to begin anew
  // Only bytes beyond the farthest point of earlier attempts forgive failures. If one broke off at
  // 800 and the next begins at 0, the first 800 bytes are no gain, so a transfer that keeps
  // breaking at the same place still uses up its retries.
  if (length > farthest_) ForgiveFailures();
  farthest_ = std::max(farthest_, length);
  ReceiveData(more);
}
