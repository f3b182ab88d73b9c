/*
 * Brings one file over HTTP into a draft and moves it to its path once length and check values
 * hold. A FileFetch lives for one FetchFile call: Run opens the draft, receives until nothing is
 * missing, checks, and keeps the file. FetchHttp hands the answer to Begin and its bytes to Take;
 * when one of them fails, its reason in `result_` goes before the answer's own errors. Other
 * threads share only the FileTransfer: they read its atomic lengths and may call Stop, which meets
 * Change at the mutex `files_`.
 */
#include "platform/device/transfer.h"

#include <fmt/core.h>

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <stdexcept>
#include <string_view>
#include <thread>
#include <utility>

#include "base/any_case.h"
#include "base/deflate.h"
#include "base/md5.h"
#include "platform/device/disk.h"

namespace platform {

using End = FileResult::End;

// So that a server in trouble, which drops everybody after a few bytes, isn't asked thousands of times.
constexpr std::chrono::milliseconds kBetweenConnections(100);

constexpr std::int64_t kFlushed = 8 << 20;  // bytes between flushes, which run while the rest still comes

void FileTransfer::Stop() {
  // The order matters: Change tests for the stop while it holds `files_`. So once the lock is had
  // here, a change under way has ended, and a later one finds the request and does nothing.
  stop_.request_stop();
  const std::lock_guard finished(files_);
}

// A step that fails sets `result_` and returns false.
class FileFetch {
 public:
  // A listed length is also the limit `most_`. Both arguments are kept by reference and must
  // outlive the object.
  FileFetch(const FileOrder& order, FileTransfer& transfer)
      : order_(order),
        transfer_(transfer),
        draft_(order.draft.empty() ? order.path + ".part" : order.draft),
        most_(order.length.value_or(order.most)) {}

  FileResult Run() {
    transfer_.length_ = 0;
    transfer_.total_ = order_.length.value_or(-1);
    // Only a stale draft earns a second round, and never a third. What Keep returns needs no test,
    // since its failure is in `result_`.
    if (Open() && (Arrive() || (stale_ && TryOnceMore()))) {
      if (order_.arrived) order_.arrived();
      Keep();
    }
    return std::move(result_);
  }

 private:
  bool Open() {
    return Change([&] {
             OpenDraft();
             // More than allowed can't be the beginning of this file: with a listed length of
             // 1000, a draft of 1200 bytes is emptied, while one of 1000 stays.
             if (file_->Length() > most_) file_->Empty();
             resumed_ = file_->Length() > 0;
           }) &&
           (!resumed_ || SumWhatIsThere());
  }

  // A draft of another user, as after the game once ran as root, can't be written to, but it can be deleted.
  void OpenDraft() {
    const auto mode = order_.resume ? OutFile::Mode::Append : OutFile::Mode::Anew;
    try {
      file_.emplace(draft_, mode);
    } catch (const std::system_error& error) {
      if (error.code() != std::errc::permission_denied || !std::filesystem::remove(draft_)) throw;
      file_.emplace(draft_, mode);
    }
  }

  bool Arrive() { return ReceiveAll() && Check(); }

  bool TryOnceMore() {
    isLastTry_ = true;
    return BeginAnew() && Arrive();
  }

  bool BeginAnew() {
    result_ = {};
    stale_ = resumed_ = false;
    // The sums cover the file from its first byte, so they start over with it; the digest itself
    // isn't wanted here.
    md5_.Finish();
    crc_ = 0;
    return Change([&] { file_->Empty(); });
  }

  // A lost connection is no failure while each new one brings more of the file than was ever there.
  bool ReceiveAll() {
    std::int64_t farthest = transfer_.length_;
    while (!Receive()) {
      // Say 1000 bytes were there: a connection lost at 1500 is replaced, but if the next one
      // brings nothing, 1500 isn't beyond 1500 and the loop gives up. Without a check value
      // nothing could show that the pieces fit together, so the first loss ends it.
      if (result_.end != End::Network || !HasCheckValue() || transfer_.length_ <= farthest) return false;
      farthest = transfer_.length_;
      resumed_ = true;
      result_ = {};
      std::this_thread::sleep_for(kBetweenConnections);
    }
    return true;
  }

  // ---- the answer ----

  bool Receive() {
    const std::int64_t from = transfer_.length_;
    // The draft is complete already, as when an earlier attempt ended just before the move; there
    // is no range left to ask for.
    if (from > 0 && from == order_.length) return true;
    HttpRequest request = order_.request;
    request.webOnly = true;
    request.from = from;
    request.begin = [&](const HttpAnswer& answer) { return Begin(answer, from); };
    request.take = [&](std::string_view piece) { return Take(piece); };
    HttpTransfer http;
    // A copied stop_source shares its state, so FileTransfer::Stop reaches the request too.
    http.stop = transfer_.stop_;
    http_ = &http;
    const HttpAnswer answer = FetchHttp(request, http);
    result_.status = answer.status;
    if (result_.end != End::Whole) return false;
    if (answer.failure == HttpFailure::Aborted) return Fail(End::Stopped, answer.networkError);
    if (answer.status == 416 && from > 0) return RangeRefused(answer.Error());
    if (answer.status >= 300) return Fail(End::Status, fmt::format("HTTP {}", answer.status));
    if (!answer.networkError.empty()) return Lost(answer.failure, answer.networkError);
    // Without a declared length the end of the connection looks like the end of the file.
    if (order_.length && transfer_.length_ < *order_.length)
      return Lost(HttpFailure::EndedEarly,
                  fmt::format("{} of {} bytes have come", transfer_.length_.load(), *order_.length));
    return HasRightLength(transfer_.length_) || Refuse(End::Wrong, WrongLength(transfer_.length_));
  }

  bool Begin(const HttpAnswer& answer, std::int64_t from) {
    const bool continues = answer.status == 206;
    // The dash belongs to the comparison: with `from` at 50, an answer beginning at 500 must not
    // pass, or its bytes would be appended in the wrong place.
    if (continues && !answer.Header("Content-Range").starts_with(fmt::format("bytes {}-", from)))
      return RangeRefused("another range than asked for");
    if (http_->total >= 0) {
      // A 206 counts only the rest: 300 bytes in the draft and 700 announced make 1000. Any other
      // answer starts at the first byte, so the draft is emptied below before it is taken.
      transfer_.total_ = http_->total + (continues ? from : 0);
      // This may be the sign-in page of a public network: nothing of it is taken, and the draft stays.
      if (!HasRightLength(transfer_.total_)) return Fail(End::Wrong, WrongLength(transfer_.total_));
    }
    return continues || from == 0 || BeginAnew();
  }

  bool HasRightLength(std::int64_t length) const {
    return order_.length ? length == *order_.length : length > 0 && length <= order_.most;
  }
  std::string WrongLength(std::int64_t length) const {
    return fmt::format("its length is {}, where {} is {}", length, most_,
                       order_.length ? "listed" : "the limit");
  }

  bool Take(std::string_view piece) {
    while (!piece.empty()) {
      // A grant outlasts the piece: with 1000 granted and pieces of 600, the second piece is split
      // after 400 bytes and `pace` is asked again for the other 200.
      if (granted_ <= 0) granted_ = Grant(std::ssize(piece));
      const std::string_view part = piece.substr(0, std::size_t(granted_));
      // Tested before the write, so that the draft doesn't outgrow the limit.
      if (const std::int64_t length = transfer_.length_ + std::ssize(part); length > most_)
        return Refuse(End::Wrong, WrongLength(length));
      if (!Change([&] { file_->Write(part); })) return false;
      if ((unflushed_ += std::ssize(part)) >= kFlushed) {
        file_->BeginFlush();
        unflushed_ = 0;
      }
      Sum(part);
      granted_ -= std::ssize(part);
      piece.remove_prefix(part.size());
    }
    return true;
  }

  std::int64_t Grant(std::int64_t here) const {
    if (!order_.pace) return here;
    // While the total is -1 the difference is negative, and the bytes at hand stand in for it. At
    // least 1 is granted, or the loop in Take would not advance.
    return std::max<std::int64_t>(order_.pace(std::max(transfer_.total_ - transfer_.length_, here)), 1);
  }

  // ---- the check values ----

  void Sum(std::string_view bytes) {
    if (order_.md5) md5_.Add(bytes);
    if (order_.crc32) crc_ = Crc32(bytes, crc_);
  }

  bool HasCheckValue() const { return order_.md5 || order_.crc32; }

  bool SumWhatIsThere() {
    if (!HasCheckValue()) return true;
    std::ifstream file(draft_, std::ios::binary);
    std::string piece(64 << 10, '\0');
    std::int64_t read = 0;
    // The last read comes up short and fails, but gcount still tells what it got, so the tail is
    // summed too.
    while (file.read(piece.data(), std::ssize(piece)).gcount() > 0) {
      if (transfer_.IsStopped() || BackgroundEnds().stop_requested()) return Fail(End::Stopped, "stopped");
      Sum({piece.data(), std::size_t(file.gcount())});
      read += file.gcount();
    }
    return read == transfer_.length_ || BeginAnew();
  }

  bool Check() {
    if (order_.md5) {
      const std::string md5 = md5_.Finish();
      if (!EqualsInAnyCase(md5, *order_.md5))
        return Refuse(End::Damaged, fmt::format("its MD5 is {}, not {}", md5, *order_.md5));
    }
    if (order_.crc32 && crc_ != *order_.crc32)
      return Refuse(End::Damaged, fmt::format("its CRC is {:08x}, not {:08x}", crc_, *order_.crc32));
    return true;
  }

  // ---- the files ----

  bool Keep() {
    // This flush runs without the lock, so Stop needn't wait for it; a stop meanwhile keeps the
    // draft from being moved. The bytes must be on disk before the new name is, and the folder
    // comes last because it records that name.
    return OnDisk([&] { file_->Flush(); }) && Change([&] {
             file_.reset();
             MoveReplacing(draft_, order_.path);
           }) &&
           OnDisk([&] {
             const std::string folder = std::filesystem::path(order_.path).parent_path();
             FlushToDisk(folder.empty() ? "." : folder);
           });
  }

  // Everything that changes the files goes through here.
  template <class F>
  bool Change(F change) {
    const std::lock_guard lock(transfer_.files_);
    if (transfer_.IsStopped()) return Fail(End::Stopped, "stopped");
    const bool done = OnDisk(change);
    // Also after a failure, since a part may have been written. Keep and Refuse leave `file_`
    // empty.
    if (file_) transfer_.length_ = file_->Length();
    return done;
  }

  template <class F>
  bool OnDisk(F work) {
    try {
      work();
      return true;
    } catch (const std::system_error& error) {
      result_.disk = error.code();
      return Fail(End::Disk, error.what());
    }
  }

  // ---- the end ----

  bool Fail(End end, std::string why) {
    result_.end = end;
    result_.why = std::move(why);
    return false;
  }
  bool Lost(HttpFailure failure, std::string why) {
    result_.failure = failure;
    return Fail(End::Network, std::move(why));
  }
  bool Stale(End end, std::string why) {
    stale_ = true;
    return Fail(end, std::move(why));
  }
  bool RangeRefused(std::string why) {
    // On the last try the draft holds only bytes of this same fetch, so it isn't blamed and stays
    // for a later attempt.
    return isLastTry_ ? Lost(HttpFailure::Other, std::move(why)) : Stale(End::Wrong, std::move(why));
  }
  bool Refuse(End end, std::string why) {
    if (resumed_ && !isLastTry_) return Stale(end, std::move(why));  // perhaps only the old part is wrong
    // The draft goes, or the next attempt would resume the same wrong bytes. If that fails or a
    // stop came first, that reason stands instead of `end`.
    return Change([&] {
             file_.reset();
             std::filesystem::remove(draft_);
           }) &&
           Fail(end, std::move(why));
  }

  const FileOrder& order_;
  FileTransfer& transfer_;
  const std::string draft_;
  const std::int64_t most_;
  // Points to a local of Receive, so it is good only during FetchHttp, when Begin reads it.
  const HttpTransfer* http_ = nullptr;
  std::optional<OutFile> file_;  // the draft
  bool resumed_ = false;  // the draft has bytes of an earlier connection
  bool stale_ = false;  // the draft can't be completed
  bool isLastTry_ = false;
  std::int64_t unflushed_ = 0;
  std::int64_t granted_ = 0;  // bytes that `pace` still allows
  Md5Sum md5_;
  std::uint32_t crc_ = 0;
  FileResult result_;
};

FileResult FetchFile(const FileOrder& order, FileTransfer& transfer) {
  return FileFetch(order, transfer).Run();
}

// The closure owns the order and shares the transfer, so both last until the work ends, even when
// the FileCall is gone before.
FileCall::FileCall(FileOrder order)
    : transfer_(std::make_shared<FileTransfer>()),
      result_(RunInBackground(
          [order = std::move(order), transfer = transfer_] { return FetchFile(order, *transfer); },
          AddWaitingWork)) {}

}  // namespace platform
