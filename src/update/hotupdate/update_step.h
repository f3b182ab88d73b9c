// The phases and failures of an update, and the base of its steps. A step's Execute ends, at once or from a
// later completion, with exactly one of SetCompleted, SetFailed and InterruptComplete. After a failure it is
// executed again from its beginning.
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

enum class BundleUpdateFailedState : int {  // with the text that comes along; else that is empty
  DownloadConfigrationFailed,  // the address
  ParseConfigrationFailed,
  VersionsFormatFailed,  // the entry's version
  NotFoundUpldatePlatform,
  DownloadDBFailed,  // the address
  ParseDBFailed,
  DownloadBundleFailed,  // the transfer's error, a line feed, the MD5
  BundleValidateFailed,  // the MD5
  DiskFull,  // while downloading: "exception", a line feed, the MD5
  CombineFailed,  // likewise
  Unknown  // without a local database: the entry's version
};

BundleUpdateFailedState FailureOfFile(const std::exception& error);  // DiskFull or CombineFailed

namespace Steps {

class UpdateStep : public platform::Object {
 public:
  // Owns the step, which outlasts it by a frame: late callers ask a Ref to this.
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
  // One attempt, which ends after ten seconds without a byte: a database may take long over a slow line. A
  // failure is logged and gives none; `status` is then 0 unless the server has answered.
  void GetRemoteDataAsync(
      const std::string& url,
      platform::Delegate<void(std::optional<std::string_view> data, int status)> finishEvent);
  // Runs `work`, which changes the downloaded set, by DownloadsPlan::AddWork. What it throws fails the step;
  // otherwise `then` is called, as Send does.
  void ChangeDownloads(std::function<void()> work, platform::Delegate<void()> then);
  // Once that holds, in a later frame; otherwise as Send.
  void When(std::function<bool()> holds, platform::Delegate<void()> then);
  static bool IsGone(int status);  // the server has answered, and has no such file
  static constexpr double kShortTimeout = 10, kLongTimeout = 600;
};

}  // namespace Steps
}  // namespace Update
}  // namespace Engine::Bundle
