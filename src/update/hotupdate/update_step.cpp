#include "update/hotupdate/update_step.h"

#include "assets/bundle/downloads_plan.h"
#include "base/log.h"
#include "platform/device/background.h"
#include "platform/device/disk.h"
#include "platform/device/http.h"
#include "update/hotupdate/manager.h"

namespace Engine::Bundle {

DESCRIBE_ENUM(BundleUpdateState, None, DownloadConfigration, VersionCheck, Downloading, CombineDiffs,
              UpdateCompleted)

namespace Update {

using namespace platform;

DESCRIBE_ENUM(BundleUpdateFailedState, DownloadConfigrationFailed, ParseConfigrationFailed,
              VersionsFormatFailed, NotFoundUpldatePlatform, DownloadDBFailed, ParseDBFailed,
              DownloadBundleFailed, BundleValidateFailed, DiskFull, CombineFailed, Unknown)

BundleUpdateFailedState FailureOfFile(const std::exception& error) {
  return IsDiskFull(error) ? BundleUpdateFailedState::DiskFull : BundleUpdateFailedState::CombineFailed;
}

namespace Steps {

void UpdateStep::SetCompleted() { manager->ExecuteNextStep(); }
void UpdateStep::SetFailed(Failure errorState, std::string_view error) {
  manager->SetFailed(errorState, error);
}
void UpdateStep::InterruptComplete() { manager->InterruptComplete(); }

Shared<HttpCall> UpdateStep::Send(HttpRequest request, Delegate<void(const HttpAnswer&)> answered) {
  request.webOnly = true;
  return SendHttp(std::move(request), [owner = Ref<BundleUpdateManager>(manager), answered](HttpCall& call) {
    if (owner) owner->RunForStep([&] { answered(call.Answer()); });
  });
}

void UpdateStep::GetRemoteDataAsync(const std::string& url,
                                    Delegate<void(std::optional<std::string_view>, int)> finishEvent) {
  Send({.url = url, .timeout = kLongTimeout, .patience = kShortTimeout},
       [url, finishEvent](const HttpAnswer& answer) {
         const std::string error = answer.Error();
         if (error.empty()) return finishEvent(answer.body, answer.status);
         LogError("热更新数据下载失败:" + error + "\n" + url);
         finishEvent(std::nullopt, answer.status);
       });
}

bool UpdateStep::IsGone(int status) {
  return status == 403 || status == 404 || status == 410;  // some file stores answer 403 for a missing file
}

void UpdateStep::When(std::function<bool()> holds, Delegate<void()> then) {
  manager->When(std::move(holds), std::move(then));
}

void UpdateStep::ChangeDownloads(std::function<void()> work, Delegate<void()> then) {
  const auto working = RunInBackground(std::move(work), DownloadsPlan::AddWork);
  When([working] { return working->IsDone(); },
       [this, working, then] {
         try {
           working->Result();
         } catch (const std::exception& error) {
           LogError(error.what());
           return SetFailed(FailureOfFile(error));
         }
         then();
       });
}

}  // namespace Steps
}  // namespace Update
}  // namespace Engine::Bundle
