// VandNetwork's file transfers: downloads, whole or in chunks, uploads, and the game's own files.
#include <fmt/core.h>

#include <filesystem>
#include <fstream>
#include <memory>
#include <optional>

#include "base/files.h"
#include "base/log.h"
#include "core/text.h"
#include "platform/device/http.h"
#include "platform/scene/time.h"
#include "sdk/client/log.h"
#include "sdk/client/net/network.h"
#include "sdk/client/net/reachability.h"

using namespace platform;
namespace fs = std::filesystem;

namespace VandSpace {
namespace {

using OnProgress = VandNetwork::OnProgress;
using Breakpoint = VandNetwork::Breakpoint;

constexpr std::int64_t kMostBytes = 64 << 20;  // for resumable downloads of unknown length

// Sends the request. After a failure, which `onError` gets, returns null.
Shared<HttpCall> Begin(HttpRequest request, const fs::path& forFile, const TextCallback& onError) {
  try {
    if (forFile.has_parent_path()) fs::create_directories(forFile.parent_path());
    return SendToWeb(std::move(request));
  } catch (const std::exception& error) {
    TellException(onError, error);
    return {};
  }
}

void TellProgress(const OnProgress& onProgress, std::int64_t size, std::int64_t total) {
  if (onProgress) Guarded([&] { onProgress(size, total < 0 ? 0 : total); });
}

Routine WatchDownload(Shared<HttpCall> call, std::string path, OnProgress onProgress, TextCallback onSuc,
                      TextCallback onError) {
  co_await NextFrame();
  while (!call->IsDone() && VandUtils::IsNetValide()) {
    if (call->Received() > 0) TellProgress(onProgress, call->Received(), call->Total());
    co_await NextFrame();
  }
  const std::string error = call->IsDone() ? call->Answer().Error() : "";
  if (error.empty() && VandUtils::IsNetValide() && Guarded([&] { ReplaceFile(path, call->Answer().body); }))
    co_return Tell(onSuc, path);
  Log::i("file download failed:" + error);
  Tell(onError, error);
}

// Writes a request's bytes to the file. Belongs to the transfer's thread until the call is done.
class Chunk {
 public:
  Chunk(std::string path, std::int64_t offset, std::int64_t most)
      : path_(std::move(path)), most_(most), offset_(offset) {}

  bool Begin(const HttpAnswer& answer) {
    if (!answer.Error().empty()) return true;
    partial_ = answer.status == 206;
    if (partial_ && !answer.Header("Content-Range").starts_with(fmt::format("bytes {}-", offset_)))
      return false;
    if (!partial_) offset_ = 0;
    file_.open(path_, std::ios::binary | (partial_ ? std::ios::app : std::ios::trunc));
    return bool(file_);
  }
  bool Take(std::string_view piece) {
    taken_ += std::ssize(piece);
    if (!partial_ && taken_ > most_) throw std::runtime_error("the file is too long");
    return file_.write(piece.data(), std::ssize(piece)) && !IsFull();
  }

  std::int64_t Size() const { return offset_ + taken_; }  // of the file; for any thread
  // Only a range may end after one chunk: without ranges, the next request would begin at 0 again.
  bool IsFull() const { return partial_ && taken_ >= VandNetwork::loadedBytes; }
  bool HasGrown() const { return taken_ > 0; }
  bool Close() {  // whether all is written
    if (file_.is_open()) file_.close();
    return bool(file_);
  }

 private:
  const std::string path_;
  const std::int64_t most_;  // limit for an answer that is no range
  std::atomic<std::int64_t> offset_, taken_ = 0;
  bool partial_ = false;
  std::ofstream file_;
};

void Finish(const Breakpoint& download) {
  Log::i("下载成功" + download.savePath);
  Tell(download.onSuc, download.savePath);
}

void EndChunk(const Breakpoint& download, Chunk& chunk, std::string error, std::int64_t total) {
  if (chunk.IsFull()) error.clear();  // we have ended the transfer ourselves
  const bool more = chunk.IsFull() || chunk.Size() < total;
  if (error.empty() && more && !chunk.HasGrown()) error = "the server sent nothing";
  if (!chunk.Close()) error = "cannot write " + download.savePath;
  if (!error.empty()) {
    Log::e("下载失败" + error);
    Tell(download.onError, error);
  } else if (!more) {
    Finish(download);
  } else if (download.onContinue) {
    download.onContinue(download);
  }
}

Routine FetchChunk(Breakpoint download, std::int64_t offset, std::int64_t total) {
  constexpr double kBetweenReports = 0.1;
  const auto chunk = std::make_shared<Chunk>(download.savePath, offset, total > 0 ? total : kMostBytes);
  const Shared<HttpCall> call =
      SendToWeb({.url = download.loadPath,
                 .headers = {{"Range", fmt::format("bytes={}-", offset)}},
                 .patience = VandNetwork::timeout,
                 .take = [chunk](std::string_view piece) { return chunk->Take(piece); },
                 .begin = [chunk](const HttpAnswer& answer) { return chunk->Begin(answer); }});
  while (!call->IsDone()) {
    TellProgress(download.onProgress, chunk->Size(), total);
    const double due = Time::Real() + kBetweenReports;
    co_await NextFrame();
    co_await Until([&] { return call->IsDone() || Time::Real() >= due; });
  }
  EndChunk(download, *chunk, call->Answer().Error(), total);
}

Routine Resume(Shared<HttpCall> head, Breakpoint download) {
  co_await NextFrame();
  co_await head;
  if (const std::string error = head->Answer().Error(); !error.empty()) {
    Log::e("获取不到资源文件");
    co_return Tell(download.onError, error);
  }
  const auto total = TolvekCore::ParseNumber<std::int64_t>(head->Answer().Header("Content-Length"));
  std::error_code absent;
  const auto size = std::int64_t(fs::file_size(download.savePath, absent));
  if (!absent && total && size >= *total) co_return Finish(download);
  if (total == 0) {
    if (!std::ofstream(download.savePath))
      co_return Tell(download.onError, "cannot write " + download.savePath);
    co_return Finish(download);
  }
  co_await FetchChunk(download, absent ? 0 : size, total.value_or(0));
}

}  // namespace

void VandNetwork::DoDownload(std::string url, std::string path, OnProgress onProgress, OnSuc onSuc,
                             OnError onError) {
  Log::i(url);
  // In memory until it is whole: another download may be on its way to `path`, or its folder be cleared.
  if (const Shared<HttpCall> call = Begin({.url = std::move(url), .patience = timeout}, {}, onError))
    StartRoutine(WatchDownload(call, path, onProgress, onSuc, onError));
}

void VandNetwork::DownloadBreakpoint(Breakpoint download) {
  const Shared<HttpCall> head = Begin({.url = download.loadPath, .method = "HEAD", .patience = timeout},
                                      download.savePath, download.onError);
  if (head) StartRoutine(Resume(head, std::move(download)));
}

void VandNetwork::UploadFile(std::string url, const std::string& filepath, OnSuc onSuc, OnError onError) {
  std::optional<std::string> bytes = ReadFile(filepath);
  if (!bytes) return Tell(onError, "file not exists");
  HttpRequest request{.url = std::move(url),
                      .method = "POST",
                      .headers = {{"Content-Type", "application/octet-stream"}},
                      .body = std::move(*bytes)};
  const auto onBody = [onSuc](std::string_view body) {
    Log::i(body);
    Tell(onSuc, body);
  };
  if (const Shared<HttpCall> call = Begin(std::move(request), {}, onError))
    StartRoutine(AwaitAnswer(call, onBody, onError));
}

void VandNetwork::DoGetLocalFileContent(std::string filePath, OnSuc onSuc) {
  StartRoutine(ReadOwnFile(filePath, [filePath, onSuc](std::string_view text) {
    const std::string encoded = EscapeForm(text);
    Log::i("get " + filePath + " content:" + encoded);
    Tell(onSuc, encoded);
  }));
}

}  // namespace VandSpace
