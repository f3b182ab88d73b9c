// Fetches one file from a server to the path where it counts as good. What comes is written into a draft
// beside that path, where a later attempt goes on. Once all is there, length and check value are compared,
// the draft is flushed, and only then moved to the path. So whoever finds the file may trust it, whatever was
// lost meanwhile: the connection, the program or the power.
//   FileTransfer transfer;
//   const FileResult result = FetchFile(
//       {.request = {.url = address, .patience = 30}, .path = "maps/north", .length = 4711, .md5 = listed},
//       transfer);
#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <limits>
#include <memory>
#include <mutex>
#include <optional>
#include <stop_token>
#include <string>
#include <system_error>

#include "platform/device/http.h"

namespace platform {

struct FileOrder {
  HttpRequest request;  // address, patience, headers; its range and callbacks are the transfer's own
  std::string path;  // replaced in one step; its folders are made
  std::string draft;  // on the same volume; empty: the path with ".part"
  bool resume = true;  // false: begins with an empty draft

  std::optional<std::int64_t> length;  // bytes, where known beforehand
  std::int64_t most = std::numeric_limits<std::int64_t>::max();  // bytes allowed where `length` is unknown
  std::optional<std::string> md5;  // upper or lower case
  std::optional<std::uint32_t> crc32;

  // Limits the speed: may wait, and returns how many bytes may come before the next call, at least 1. `left`
  // is what is still to come, as far as that is known. Must not wait once the transfer is stopped.
  std::function<std::int64_t(std::int64_t left)> pace;

  // Called when all is there and right, and only has to be flushed and moved: the connection is free for the
  // next file.
  std::function<void()> arrived;
};

struct FileResult {
  enum class End {
    Whole,  // the file is in its place
    Stopped,  // by Stop, or since the program ends
    Network,  // no answer, or not all of it
    Status,  // the server has answered with an error
    Disk,  // the system has refused to write
    Wrong,  // another length than listed or allowed, or empty without being listed so
    Damaged  // the check value differs
  };
  End end = End::Whole;
  std::string why;  // for people; empty when whole
  int status = 0;  // the last answer's; 0 when none came
  HttpFailure failure = HttpFailure::None;  // set with End::Network
  std::error_code disk;
};

// How far a file is, and the way to end it; for any thread. One object serves one FetchFile at a time.
class FileTransfer {
 public:
  std::int64_t Length() const { return length_; }  // of the draft, with what an earlier attempt has left
  std::int64_t Total() const { return total_; }  // of the whole file; -1: not known yet

  // Once Stop returns, the files are never touched again, however late FetchFile notices: another transfer
  // may take them over at once.
  void Stop();
  bool IsStopped() const { return stop_.stop_requested(); }

 private:
  friend class FileFetch;
  std::atomic<std::int64_t> length_ = 0, total_ = -1;
  std::stop_source stop_;
  std::mutex files_;  // held while the files change
};

// Waits until the file is there or the attempt has failed: for background threads. Callers retry, but for two
// cases. With a check value, a lost connection is replaced as long as more of the file is there than ever
// before. And when an old draft can't be resumed, or proves wrong, the file is fetched anew at once.
FileResult FetchFile(const FileOrder& order, FileTransfer& transfer);

// FetchFile for the main thread, which polls or awaits it. Without a holder it stops.
class FileCall : public SharedObject {
 public:
  explicit FileCall(FileOrder order);
  ~FileCall() override { Stop(); }

  bool IsDone() const { return result_->IsDone(); }
  const FileResult& Result() const { return result_->Result(); }  // waits for it
  std::int64_t Length() const { return transfer_->Length(); }
  std::int64_t Total() const { return transfer_->Total(); }
  void Stop() { transfer_->Stop(); }

 private:
  std::shared_ptr<FileTransfer> transfer_;
  Shared<Request<FileResult>> result_;
};

}  // namespace platform
