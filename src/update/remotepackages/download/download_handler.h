// Downloads one address into one saver. This base class has the four commands, attempts and retries,
// resuming, the speed limit and the receivers; a back end, which derives from it, only opens the transfer and
// feeds the bytes.
//   auto download = std::make_shared<HttpFileDownloader>(url, std::make_shared<DiskFileSaver>(path));
//   download->AddReceiver(&listener);
//   download->Start();
// Always owned by a shared_ptr: once started, it keeps itself alive until it has stopped. Main thread only,
// unless stated otherwise.
#pragma once

#include <any>
#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "update/remotepackages/download/download_error_code.h"
#include "update/remotepackages/download/download_events.h"
#include "update/remotepackages/download/savers.h"
#include "update/remotepackages/download/speed_limiter.h"

namespace RemotePackage {
class DebugInfoCollector;
}
class DownloadHandler;

using IDownloadHandlerReceiver = RemotePackage::DownloadEvents<DownloadHandler>;

class DownloadHandler : public ISpeedRestricted, public std::enable_shared_from_this<DownloadHandler> {
 public:
  enum class DownloadState {
    None,
    Downloading,
    CancelDownloading,  // until the back end reports the end of the attempt
    Paused,
    Stoped,  // also after success and the final failure
    Completed  // between attempts
  };
  enum class NextOperate { None, Start, Stop, Pause, Resume };
  enum class DownloadResultState { Success, Failed, Canceled };
  struct Outcome {
    DownloadResultState resultState = DownloadResultState::Success;
    int errorCode = 0;
    std::string errorMessage;
    bool clearDownloadCache = false;  // the saved bytes are of no use, also for resuming
    bool otherFile = false;  // the server's file is not the expected one, or missing
  };
  // Called once for each attempt, on any thread. Keeps the download alive until then.
  using DownloadResult = std::function<void(Outcome)>;

  static constexpr int BUFFER_LENGTH = 1 << 20;

  // Throws for an empty address. Without a saver it has a MemorySaver.
  explicit DownloadHandler(std::string url, std::shared_ptr<DownloadFileSaver> saver = {});
  ~DownloadHandler() override;

  const std::string Url;
  int Id = 0;  // given by the DownloadManager
  int RetryTimes = 5;  // after the first attempt
  float RetryDelay = 1;  // seconds; at least 0.1
  float AsyncDownloadTimeout = 30;  // whole seconds without a byte
  std::optional<std::int64_t> ExpectTotalLength;
  std::optional<std::uint32_t> ExpectCrc;  // only for back ends with FinishesFile
  std::any UserData;

  // The final result
  bool IsDone = false, IsSuccessed = false;
  bool IsOtherFile = false;  // failed because the server's file is not the expected one
  int ErrorCode = 0;
  std::string ErrorMessage;
  bool IsError() const { return ErrorCode > 0; }

  // A command that comes while another is being handled is carried out later. Stop and Pause are ignored in a
  // retry delay, and Stop while an attempt is being cancelled.
  void Start() { Command(NextOperate::Start); }
  void Stop() { Command(NextOperate::Stop); }
  void Pause() { Command(NextOperate::Pause); }
  void Resume() { Command(NextOperate::Resume); }

  // Stops the download in any state, without an event. On return the saver is closed and the receivers are
  // gone: another download may take over the file at once.
  void Abandon();

  // For any thread
  DownloadState State() const { return state; }
  std::int64_t DownloadedLength() const { return downloadedLength; }
  std::int64_t TotalLength() const { return totalLength_; }  // 0 when unknown
  virtual float Progress() const;

  // Whether to resume from the bytes that the saver holds. Stays off where the back end can't.
  bool InterruptRecovery() const { return interruptRecovery; }
  void SetInterruptRecovery(bool on) { interruptRecovery = on && SupportInterruptRecovery(); }

  // Receivers are borrowed: see EventRelay.
  void AddReceiver(IDownloadHandlerReceiver* receiver) { receivers.AddReceiver(receiver); }
  void TryAddReceiver(IDownloadHandlerReceiver* receiver) { receivers.TryAddReceiver(receiver); }
  void RemoveReceiver(IDownloadHandlerReceiver* receiver) { receivers.RemoveReceiver(receiver); }
  bool ContainsReceiver(IDownloadHandlerReceiver* receiver) const {
    return receivers.ContainsReceiver(receiver);
  }

  int Speed() const override;
  int BufferLength() const override { return IsUseBuffer() ? BUFFER_LENGTH : kUnlimited; }
  std::shared_ptr<SpeedLimiter> SpeedLimit() const override;  // its own, or the manager's
  void SetSpeedLimit(std::shared_ptr<SpeedLimiter> limiter) override;  // also changes a running attempt

  virtual bool IsUseBuffer() const { return false; }  // reads under the speed limit
  virtual bool SupportInterruptRecovery() const = 0;
  // Whether the back end resumes, checks and moves the saver's file by itself.
  virtual bool FinishesFile() const { return false; }
  virtual void Reset() { Id = 0; }
  virtual void Tick(float deltaTime);
  virtual void WriteDebugInfo(RemotePackage::DebugInfoCollector& debugInfoCollector) const;

 protected:
  virtual void OnBeforeDownloading() {}
  virtual void OnDownloading(std::int64_t startRange, DownloadResult onCompleted) = 0;
  virtual void OnAfterDownloading() {}
  virtual void OnCancelDownloading() = 0;
  virtual void CountReceived() {}  // each frame: calls ReceiveData if the transfer doesn't
  virtual void ResetRetryTimes() { downloadingTimes = discardedTimes_ = 0; }  // main thread
  void HandleDownloadingCancel();
  const DownloadFileSaver& Saver() const { return *saver; }

  // Called by the thread of the transfer
  int NowLoadLeng(int most = kUnlimited);  // waits for the limiter's grant; 1 after a cancel
  std::span<char> GetLoadBuffer(bool isRead);  // as long as the grant; empty unless `isRead`
  void WriteReceiveData(std::string_view bytes);  // throws what the saver does
  void ReceiveData(std::int64_t receiveLength);
  void SetDownloadedLength(std::int64_t length);  // and notifies receivers
  void SetTotalLength(std::int64_t length) { totalLength_ = length; }
  void ForgiveFailures();  // called when new bytes are kept
  void NotifyProgressChanged() { receivers.OnProgressChanged(*this); }

  static Outcome Failure(int errorCode, std::string message, bool clearDownloadCache = false);
  static Outcome RangeRefused(std::int64_t startRange);
  static Outcome WriteFailure(std::string_view why);
  static Outcome OtherFile(int errorCode, std::string message);
  Outcome OtherLength(std::int64_t total) const;  // for an unexpected total, or 0

 private:
  friend class DownloadManager;
  struct Buffer;

  void Command(NextOperate command);
  void Begin();
  void Cancel(NextOperate then);
  void StopAtOnce();
  void ResumeAtOnce();
  void AttemptUnlessCommanded(NextOperate handled);
  void CarryOutRecorded();
  void LeaveManager();

  void BeginAttempt();
  std::optional<Outcome> JudgeCache(std::int64_t cacheLength) const;
  DownloadResult Completion();
  static void Complete(std::shared_ptr<DownloadHandler> self, Outcome outcome);
  void CloseSaver(const Outcome& outcome);
  void EndAttempt(const Outcome& outcome);
  void Apply(const Outcome& outcome);
  void ReportReceived();
  void JoinLimiter();
  void LeaveLimiter();

  std::atomic<DownloadState> state = DownloadState::None;
  NextOperate nextOperate = NextOperate::None;
  bool isStateHanding = false;
  RemotePackage::EventRelay<DownloadHandler> receivers;
  std::atomic<std::int64_t> downloadedLength = 0, totalLength_ = 0;
  std::atomic<std::int64_t> receiveDataCache = 0;  // not yet reported by OnReceiveData
  float retryDelay = 0;  // seconds left
  std::atomic<int> downloadingTimes = 0;  // attempts that count against RetryTimes
  std::atomic<int> discardedTimes_ = 0;  // attempts that ForgiveFailures leaves in the count
  std::atomic<bool> interruptRecovery = false;
  std::atomic<bool> forceStop = false;  // the attempt's end reports nothing

  std::mutex saverLocker_;
  const std::shared_ptr<DownloadFileSaver> saver;
  bool saverOpen_ = false;

  mutable std::mutex limitLocker_;  // locked before the limiter's own
  std::shared_ptr<SpeedLimiter> speedLimit;
  std::shared_ptr<SpeedLimiter> joined_;  // the limiter of a running attempt
  std::shared_ptr<Buffer> buffer;
};

// A receiver made of callbacks, each optional.
class DownloadHandlerReceiverListener : public IDownloadHandlerReceiver {
 public:
  std::function<void(DownloadHandler&)> onStart, onStop, onPause, onResume, onSuccess, onProgressChanged;
  std::function<void(DownloadHandler&, int, const std::string&)> onFailed;

  void OnStart(DownloadHandler& handler) override { Call(onStart, handler); }
  void OnStop(DownloadHandler& handler) override { Call(onStop, handler); }
  void OnPause(DownloadHandler& handler) override { Call(onPause, handler); }
  void OnResume(DownloadHandler& handler) override { Call(onResume, handler); }
  void OnFailed(DownloadHandler& handler, int errorCode, const std::string& message) override {
    Call(onFailed, handler, errorCode, message);
  }
  void OnSuccess(DownloadHandler& handler) override { Call(onSuccess, handler); }
  void OnProgressChanged(DownloadHandler& handler) override { Call(onProgressChanged, handler); }

 private:
  static void Call(auto callback, auto&... arguments) {  // a copy: the callback may replace itself
    if (callback) callback(arguments...);
  }
};
