#include "update/remotepackages/download/download_handler.h"

#include <fmt/core.h>

#include <algorithm>
#include <chrono>
#include <stdexcept>
#include <thread>
#include <utility>

#include "base/scoped_value.h"
#include "core/guard.h"
#include "platform/device/background.h"
#include "update/remotepackages/download/debug_info_collector.h"
#include "update/remotepackages/download/download_manager.h"

using platform::Guarded;

namespace {

constexpr int CALL_TIMES_FOR_EVERY_CYCLE = 25, EVERY_CYCLE_TICK = 1000;
constexpr std::chrono::milliseconds timeForEveryCycle(EVERY_CYCLE_TICK / CALL_TIMES_FOR_EVERY_CYCLE);

// A limiter and its parent each refuse a new member once. Sleeping after that would delay every download, and
// starve it when game time runs so fast that it counts as new at each poll.
constexpr int kAsksInARow = 3;

// What a command does. While another one is being handled, all but Nothing and UndoPause only record it.
enum class Reaction {
  Nothing,
  Record,
  RecordIfBusy,  // otherwise nothing
  Begin,
  CancelToStop,
  CancelToPause,
  StopAtOnce,
  ResumeAtOnce,  // recorded as Resume, whichever command it was
  UndoPause
};
using enum Reaction;

constexpr Reaction kReactions[][4] = {
    // For Start, Stop, Pause and Resume, in each state
    {Begin, RecordIfBusy, Record, Nothing},  // None
    {Nothing, CancelToStop, CancelToPause, Nothing},  // Downloading
    {Record, RecordIfBusy, Record, UndoPause},  // CancelDownloading
    {ResumeAtOnce, StopAtOnce, Nothing, ResumeAtOnce},  // Paused
    {Begin, Nothing, Nothing, Nothing},  // Stoped
    {Begin, RecordIfBusy, Nothing, Nothing},  // Completed
};

constexpr const char* kStateNames[] = {"None",   "Downloading", "CancelDownloading",
                                       "Paused", "Stoped",      "Completed"};
constexpr const char* kCommandNames[] = {"None", "Start", "Stop", "Pause", "Resume"};

}  // namespace

struct DownloadHandler::Buffer {
  using Pool = RemotePackage::SimpleObjectPool<Buffer>;
  static Pool& bufferPool() {
    static Pool& pool = *new Pool(1);  // outlives every thread
    return pool;
  }
  const std::unique_ptr<char[]> bytes{new char[BUFFER_LENGTH]};  // takes no memory until it is written
};

DownloadHandler::DownloadHandler(std::string url, std::shared_ptr<DownloadFileSaver> saver)
    : Url(std::move(url)), saver(saver ? std::move(saver) : std::make_shared<MemorySaver>()) {
  Guard::NotEmptyOrNull(Url, "url");
}

DownloadHandler::~DownloadHandler() { LeaveLimiter(); }

// Commands

void DownloadHandler::Command(NextOperate command) {
  const auto self = shared_from_this();  // the manager or a receiver may let go of it
  const Reaction reaction = kReactions[int(state.load())][int(command) - 1];
  if (reaction == Reaction::Nothing) return;
  if (reaction == Reaction::UndoPause) {
    if (nextOperate != NextOperate::Pause) return;
    nextOperate = NextOperate::Resume;
    receivers.OnResume(*this);
  } else if (reaction == Reaction::Record || isStateHanding) {
    nextOperate = reaction == Reaction::ResumeAtOnce ? NextOperate::Resume : command;
  } else if (reaction == Reaction::Begin) {
    Begin();
  } else if (reaction == Reaction::StopAtOnce) {
    StopAtOnce();
  } else if (reaction == Reaction::ResumeAtOnce) {
    ResumeAtOnce();
  } else if (reaction == Reaction::CancelToStop) {
    Cancel(NextOperate::Stop);
  } else if (reaction == Reaction::CancelToPause && nextOperate != NextOperate::Pause) {
    Cancel(NextOperate::Pause);
  }
}

void DownloadHandler::Begin() {
  {
    const platform::ScopedValue handling(isStateHanding, true);
    nextOperate = NextOperate::None;
    forceStop = false;
    DownloadManager::Start(shared_from_this());
    receivers.OnStart(*this);
  }
  AttemptUnlessCommanded(NextOperate::Start);
}

void DownloadHandler::Cancel(NextOperate then) {
  const platform::ScopedValue handling(isStateHanding, true);
  nextOperate = then;
  HandleDownloadingCancel();
  if (then == NextOperate::Pause) receivers.OnPause(*this);
}

void DownloadHandler::HandleDownloadingCancel() {
  state = DownloadState::CancelDownloading;
  OnCancelDownloading();
}

void DownloadHandler::StopAtOnce() {
  {
    const platform::ScopedValue handling(isStateHanding, true);
    LeaveManager();
    receivers.OnStop(*this);
  }
  if (std::exchange(nextOperate, NextOperate::None) == NextOperate::Start && !forceStop) Begin();
}

void DownloadHandler::ResumeAtOnce() {
  {
    const platform::ScopedValue handling(isStateHanding, true);
    nextOperate = NextOperate::None;
    DownloadManager::Resume(Id);
    receivers.OnResume(*this);
  }
  AttemptUnlessCommanded(NextOperate::Resume);
}

void DownloadHandler::AttemptUnlessCommanded(NextOperate handled) {
  if (forceStop) return;  // stopped by a receiver
  if (nextOperate != NextOperate::None && nextOperate != handled) return CarryOutRecorded();
  nextOperate = NextOperate::None;
  BeginAttempt();
}

void DownloadHandler::CarryOutRecorded() {
  const NextOperate command = std::exchange(nextOperate, NextOperate::None);
  if (command == NextOperate::Stop) {
    LeaveManager();
    receivers.OnStop(*this);
  } else if (command == NextOperate::Pause) {
    state = DownloadState::Paused;
    DownloadManager::Pause(Id);
  } else if (command != NextOperate::None) {
    {
      // A cancel through the manager has taken this download out of the downloading set.
      const platform::ScopedValue handling(isStateHanding, true);
      DownloadManager::Resume(Id);
      DownloadManager::Start(shared_from_this());
    }
    nextOperate = NextOperate::None;
    BeginAttempt();
  }
}

void DownloadHandler::LeaveManager() {
  ResetRetryTimes();
  state = DownloadState::Stoped;
  DownloadManager::Stop(Id);
}

void DownloadHandler::Abandon() {
  const auto self = shared_from_this();
  forceStop = true;
  receivers.ClearReceivers();
  if (state == DownloadState::Downloading) HandleDownloadingCancel();
  if (state != DownloadState::CancelDownloading) LeaveManager();
  DownloadManager::Remove(Id);
  nextOperate = NextOperate::None;
  Guarded([&] { CloseSaver({DownloadResultState::Canceled}); });
}

// Attempts

void DownloadHandler::Tick(float deltaTime) {
  if (state == DownloadState::Downloading) {
    ReportReceived();
  } else if (state == DownloadState::Completed && retryDelay > 0) {
    retryDelay -= deltaTime;
    if (retryDelay <= 0) BeginAttempt();
  }
}

void DownloadHandler::BeginAttempt() {
  IsDone = false;
  state = DownloadState::Downloading;
  ErrorCode = 0;
  ErrorMessage.clear();
  receiveDataCache = 0;
  retryDelay = 0;
  ++downloadingTimes;  // before the hook, or one that always throws would be called for ever
  JoinLimiter();
  if (!Guarded([&] { OnBeforeDownloading(); })) {
    LeaveLimiter();
    return Apply(Failure(DownloadErrorCode::InnerError, "OnBeforeDownloading异常"));
  }

  std::optional<Outcome> outcome;
  const bool began = Guarded([&] {
    saverOpen_ = true;
    const std::int64_t cacheLength = FinishesFile() ? 0 : saver->Initialize(interruptRecovery);
    outcome = JudgeCache(cacheLength);
    if (!outcome) return OnDownloading(cacheLength, Completion());
    CloseSaver(*outcome);
    OnAfterDownloading();
  });
  if (!began) {
    outcome = Failure(DownloadErrorCode::InnerError, "OnDownloading异常", true);
    saverOpen_ = true;  // even if closing it was what failed
    Guarded([&] { CloseSaver(*outcome); });
  }
  if (!outcome) return;
  LeaveLimiter();
  Apply(*outcome);
}

// The outcome when the saver already holds all expected bytes, or more; else nothing.
std::optional<DownloadHandler::Outcome> DownloadHandler::JudgeCache(std::int64_t cacheLength) const {
  if (cacheLength <= 0 || !ExpectTotalLength || cacheLength < *ExpectTotalLength) return std::nullopt;
  if (cacheLength == *ExpectTotalLength) return Outcome();
  return Failure(DownloadErrorCode::LocalDataException,
                 fmt::format("本地数据长度超过了最大长度了:{}>{}", cacheLength, *ExpectTotalLength), true);
}

// All copies of the callback share one pointer to the download, which the call passes on. So the download is
// destroyed on the main thread, however long a worker keeps its copy.
DownloadHandler::DownloadResult DownloadHandler::Completion() {
  return [hold = std::make_shared<std::shared_ptr<DownloadHandler>>(shared_from_this())](Outcome outcome) {
    if (*hold) Complete(std::move(*hold), std::move(outcome));
  };
}

void DownloadHandler::Complete(std::shared_ptr<DownloadHandler> self, Outcome outcome) {
  if (self->forceStop) outcome = {DownloadResultState::Canceled};
  self->LeaveLimiter();
  if (!Guarded([&] { self->CloseSaver(outcome); }))
    outcome = Failure(DownloadErrorCode::InnerError, "saver release exception", true);
  DownloadManager::MainThreadInvoke(
      [self = std::move(self), outcome = std::move(outcome)] { self->EndAttempt(outcome); });
}

void DownloadHandler::CloseSaver(const Outcome& outcome) {
  std::lock_guard lock(saverLocker_);
  if (!std::exchange(saverOpen_, false)) return;
  try {
    const bool success = outcome.resultState == DownloadResultState::Success;
    const bool isFinished = success && FinishesFile();
    if (!isFinished && (success || outcome.clearDownloadCache || !interruptRecovery))
      saver->DownloadCompleted(success);
  } catch (...) {
    saver->Release();
    throw;
  }
  saver->Release();
}

void DownloadHandler::EndAttempt(const Outcome& outcome) {
  if (!forceStop) ReportReceived();
  if (forceStop) {  // perhaps set by a receiver just now
    LeaveManager();
    if (std::exchange(nextOperate, NextOperate::None) == NextOperate::Start) Begin();
    return;
  }
  state = DownloadState::Completed;
  if (!Guarded([&] { OnAfterDownloading(); }) && nextOperate == NextOperate::None)
    return Apply(Failure(DownloadErrorCode::InnerError, "OnAfterDownloading异常", true));
  nextOperate == NextOperate::None ? Apply(outcome) : CarryOutRecorded();
}

void DownloadHandler::Apply(const Outcome& outcome) {
  state = DownloadState::Completed;
  if (outcome.resultState == DownloadResultState::Canceled) return;
  const bool failed = outcome.resultState == DownloadResultState::Failed;
  if (failed && outcome.clearDownloadCache)
    downloadingTimes = std::max<int>(downloadingTimes, ++discardedTimes_);
  const bool isFinal = outcome.errorCode == DownloadErrorCode::WriteDiskDataException ||
                       outcome.errorCode == DownloadErrorCode::CRCFaield;
  if (failed && !isFinal && downloadingTimes <= RetryTimes) {
    retryDelay = std::max(.1f, RetryDelay);
    return;
  }

  IsDone = true;
  IsSuccessed = !failed;
  IsOtherFile = outcome.otherFile;
  ErrorCode = failed ? outcome.errorCode : 0;
  ErrorMessage = failed ? outcome.errorMessage : "";
  LeaveManager();
  failed ? receivers.OnFailed(*this, outcome.errorCode, outcome.errorMessage) : receivers.OnSuccess(*this);
  receivers.OnStop(*this);
}

DownloadHandler::Outcome DownloadHandler::Failure(int errorCode, std::string message,
                                                  bool clearDownloadCache) {
  return {DownloadResultState::Failed, errorCode, std::move(message), clearDownloadCache};
}

DownloadHandler::Outcome DownloadHandler::RangeRefused(std::int64_t startRange) {
  return Failure(DownloadErrorCode::NetError, fmt::format("请求断点续传位置错误:{}", startRange), true);
}

DownloadHandler::Outcome DownloadHandler::WriteFailure(std::string_view why) {
  return Failure(DownloadErrorCode::WriteDiskDataException, fmt::format("写入本地数据异常:{}", why));
}

DownloadHandler::Outcome DownloadHandler::OtherFile(int errorCode, std::string message) {
  Outcome outcome = Failure(errorCode, std::move(message));
  outcome.otherFile = true;
  return outcome;
}

DownloadHandler::Outcome DownloadHandler::OtherLength(std::int64_t total) const {
  if (total == 0) return OtherFile(DownloadErrorCode::NetError, "网络返回数据长度为0:" + Url);
  return OtherFile(DownloadErrorCode::NetError, fmt::format("请求数据长度跟实际长度不相符:[{},{}]\n{}",
                                                            ExpectTotalLength.value_or(0), total, Url));
}

// Bytes

void DownloadHandler::ForgiveFailures() {
  if (interruptRecovery) downloadingTimes = discardedTimes_.load();
}

void DownloadHandler::WriteReceiveData(std::string_view bytes) {
  ForgiveFailures();
  std::lock_guard lock(saverLocker_);
  if (saverOpen_) saver->Write(bytes);
}

void DownloadHandler::ReceiveData(std::int64_t receiveLength) {
  downloadedLength += receiveLength;
  NotifyProgressChanged();
  receiveDataCache += receiveLength;
  DownloadManager::OnReceiveData(receiveLength);
}

void DownloadHandler::SetDownloadedLength(std::int64_t length) {
  downloadedLength = length;
  NotifyProgressChanged();
}

void DownloadHandler::ReportReceived() {
  CountReceived();
  if (const std::int64_t length = receiveDataCache.exchange(0); length > 0)
    receivers.OnReceiveData(*this, std::uint64_t(length));
}

float DownloadHandler::Progress() const {
  const std::int64_t total = totalLength_;
  return total == 0 ? 0 : float(downloadedLength) / float(total);
}

// The speed limit

int DownloadHandler::Speed() const { return SpeedLimit()->Speed(); }

std::shared_ptr<SpeedLimiter> DownloadHandler::SpeedLimit() const {
  std::lock_guard lock(limitLocker_);
  return speedLimit ? speedLimit : DownloadManager::SpeedLimit();
}

void DownloadHandler::SetSpeedLimit(std::shared_ptr<SpeedLimiter> limiter) {
  std::lock_guard lock(limitLocker_);
  speedLimit = std::move(limiter);
  const std::shared_ptr<SpeedLimiter>& wanted = speedLimit ? speedLimit : DownloadManager::SpeedLimit();
  if (!joined_ || joined_ == wanted) return;
  std::exchange(joined_, wanted)->RemveSpeedRestricted(this);
  joined_->AddSpeedRestricted(this);
}

void DownloadHandler::JoinLimiter() {
  const std::shared_ptr<SpeedLimiter> limiter = SpeedLimit();
  std::lock_guard lock(limitLocker_);
  joined_ = limiter;
  joined_->AddSpeedRestricted(this);
}

void DownloadHandler::LeaveLimiter() {
  std::lock_guard lock(limitLocker_);
  if (joined_) std::exchange(joined_, nullptr)->RemveSpeedRestricted(this);
  if (buffer) Buffer::bufferPool().Recycle(std::move(buffer));
}

int DownloadHandler::NowLoadLeng(int most) {
  if (!IsUseBuffer()) return kUnlimited;
  for (;; std::this_thread::sleep_for(timeForEveryCycle)) {
    std::lock_guard lock(limitLocker_);
    if (!joined_) return BUFFER_LENGTH;
    for (int asked = 0; asked < kAsksInARow; ++asked)
      if (const int grant = joined_->GetQuota(this, most); grant > 0) return grant;
    if (state == DownloadState::CancelDownloading || platform::BackgroundEnds().stop_requested()) return 1;
  }
}

std::span<char> DownloadHandler::GetLoadBuffer(bool isRead) {
  if (!IsUseBuffer()) {
    throw std::logic_error("当前下载器 " + platform::ReadableName(typeid(*this)) +
                           " 的[IsUseBuffer]标记为不使用缓冲区的false，但是还在获取缓冲区相关信息");
  }
  if (!buffer) buffer = Buffer::bufferPool().Spwan();
  return {buffer->bytes.get(), std::size_t(isRead ? NowLoadLeng() : 0)};
}

void DownloadHandler::WriteDebugInfo(RemotePackage::DebugInfoCollector& debugInfoCollector) const {
  debugInfoCollector.Write(fmt::format("state:{},nextOperate:{},downloadingTimes:{},retryDelay:{}",
                                       kStateNames[int(state.load())], kCommandNames[int(nextOperate)],
                                       downloadingTimes.load(), retryDelay));
}
