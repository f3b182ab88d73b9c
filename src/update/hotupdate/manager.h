// Brings the downloaded bundles to the version that the update server offers, in four steps:
//   fetch the versions text -> find what differs -> download -> install
// It serves one update. A step that fails is reported and waits for RetryOrContinue; verified bundles are
// never fetched again. When the server has refused a download, the retry may begin again with the second
// step. Main thread only; needs frames and PumpHttp. Callbacks may release the manager, which ends the update
// where it stands.
#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/delegate.h"
#include "platform/device/version.h"
#include "platform/scene/component.h"
#include "update/hotupdate/update_step.h"

namespace Engine::Bundle::Update {

namespace Steps {
class DownloadingStep;
class UpdateCheckStep;
}  // namespace Steps

class BundleUpdateManager : public platform::SharedObject {
 public:
  using Action = platform::Delegate<void()>;
  // `length`: bytes still to download. The update waits until `confirmCallback` is called.
  using UpdateConfirm =
      platform::Delegate<void(platform::Version localVersion, platform::Version remoteVersion,
                              std::uint64_t length, int bundleCount, Action confirmCallback)>;

  // In each frame, runs the waiting actions and those that they add.
  class DelayCallBehaviour : public platform::Component {
   public:
    platform::Ref<BundleUpdateManager> owner;  // the scene object ends with it
    void Call(Action action);
    void OnFrame() override;

   private:
    std::deque<Action> actions;
  };

  BundleUpdateManager();
  // Throws for an empty address. `updateConfigration`: the versions text; empty: it is fetched.
  explicit BundleUpdateManager(std::string_view remoteUpdateUrl, std::string updateConfigration = {});
  ~BundleUpdateManager() override;

  // Below the persistent folder: bundles being received, those verified, and those installed.
  static constexpr std::string_view kDownloading = "downloadingtemp/", kDownloaded = "downloadedtemp/";
  const std::string downloadingTempDirectory, downloadedTempDirectory, bundlesDirectory;

  std::string RemoteUpdateUrl;  // without a slash at its end
  std::string Token;  // the build's key in the versions text
  std::uint32_t Concurrent = 5;
  std::int8_t MaxRetryTime = 3;  // attempts in all
  double BundlePatience = 30;  // seconds without a byte that fail an attempt

  // Each may be empty.
  platform::Delegate<void(BundleUpdateFailedState errorState, std::string_view error)> OnFailed;
  UpdateConfirm OnUpdateConfirm;
  platform::Delegate<void(BundleUpdateState)> StateChanged;

  // Settings of the check; see UpdateCheckStep.
  int& LanguageTextPackage();
  int& LanguageMusicPackage();
  bool& IsRemoveSeparatePackage();

  void ExecuteUpdate(Action onCompleted);  // only the first call counts
  void RetryOrContinue();  // runs a failed step again; else does nothing

  BundleUpdateState UpdateState() const { return updateState; }
  void SetUpdateState(BundleUpdateState value);
  int TotalBundleCount() const;
  int DownloadedBundleCount() const;
  std::uint64_t TotalBytes() const;
  std::uint64_t DownloadedBytes() const;

  template <class T>
  T* GetStep() const {  // null when there is none
    for (const auto& step : steps)
      if (T* found = dynamic_cast<T*>(step.get())) return found;
    return nullptr;
  }

  // Called by the steps.
  void ExecuteNextStep();
  void SetFailed(BundleUpdateFailedState errorState, std::string_view error);
  void InterruptComplete();
  void ReturnToCheck();  // when the check's findings no longer hold
  void RunForStep(const std::function<void()>& work);  // what it throws fails the step
  void When(std::function<bool()> holds, Action then);  // runs `then` once that holds, in a later frame

 private:
  template <class T>
  T* AddStep();
  void ExecuteCurrentStep();
  void Finish();

  std::vector<std::unique_ptr<Steps::UpdateStep>> steps;
  std::optional<std::size_t> stepIndex;  // unset before ExecuteUpdate
  bool isFailed = false;
  Steps::UpdateCheckStep* updateCheckStep;
  Steps::DownloadingStep* downloadingStep;
  BundleUpdateState updateState = BundleUpdateState::None;
  platform::Ref<DelayCallBehaviour> delayCall;
  Action onCompleted;
};

}  // namespace Engine::Bundle::Update
