// The phases and failures of an update, and the base of its steps. Execute leads, at once or later, to
// exactly one of SetCompleted, SetFailed and InterruptComplete. After a failure, a retry calls it again.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "base/delegate.h"

namespace platform {
class HttpCall;
struct HttpAnswer;
struct HttpRequest;
}  // namespace platform

namespace Engine::Bundle {

enum class BundleUpdateState : int {
  None,
  DownloadConfigration,
  VersionCheck,
  Downloading,
  CombineDiffs,
  UpdateCompleted
};

namespace Update {

class BundleUpdateManager;

enum class BundleUpdateFailedState : int {  // text: the error string that comes with it; elsewhere empty
  DownloadConfigrationFailed,  // text: the address
  ParseConfigrationFailed,
  VersionsFormatFailed,  // text: the entry's version
  NotFoundUpldatePlatform,
  DownloadDBFailed,  // text: the address
  ParseDBFailed,
  DownloadBundleFailed,  // text: the transfer's error, a line feed, the MD5
  BundleValidateFailed,  // text: the MD5
  DiskFull,  // text while downloading: "exception", a line feed, the MD5
  CombineFailed,  // text while downloading: "exception", a line feed, the MD5
  Unknown  // text without a local database: the entry's version
};

BundleUpdateFailedState FailureOfFile(const std::exception& error);  // DiskFull or CombineFailed

namespace Steps {

class UpdateStep : public platform::Object {
 public:
  // Owns this step. Callbacks that may come late check a Ref to the manager first.
  BundleUpdateManager* manager = nullptr;

  virtual BundleUpdateState UpdateState() const = 0;
  virtual void Execute() = 0;

 protected:
  using Failure = BundleUpdateFailedState;

  void SetCompleted();
  void SetFailed(Failure errorState, std::string_view error = {});
  void InterruptComplete();  // ends the whole update

  // By http or https only. `answered` is not called once the manager has gone; what it throws fails the step.
  platform::Shared<platform::HttpCall> Send(platform::HttpRequest request,
                                            platform::Delegate<void(const platform::HttpAnswer&)> answered);
  // Makes one attempt, which ends after ten seconds without a byte, or ten minutes. A failure is logged and
  // gives no data; `status` is then 0 unless the server has answered.
  void GetRemoteDataAsync(
      const std::string& url,
      platform::Delegate<void(std::optional<std::string_view> data, int status)> finishEvent);
  // Runs `work`, which changes the downloaded set, by DownloadsPlan::AddWork. What it throws fails the step;
  // otherwise `then` is called, unless the manager has gone.
  void ChangeDownloads(std::function<void()> work, platform::Delegate<void()> then);
  // Calls `then`, as ChangeDownloads does, in the first later frame in which `holds` is true.
  void When(std::function<bool()> holds, platform::Delegate<void()> then);
  static bool IsGone(int status);  // the server has answered, and has no such file
  static constexpr double kShortTimeout = 10, kLongTimeout = 600;
};

}  // namespace Steps
}  // namespace Update
}  // namespace Engine::Bundle
