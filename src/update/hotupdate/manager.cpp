/*
 * Runs a fixed list of steps one after another, and each step reports back through
 * ExecuteNextStep, SetFailed, ReturnToCheck or InterruptComplete. Steps and the finish are queued
 * on a component of a separate scene object, so they start from its frame callback and not inside
 * the caller. An exception in a step becomes a failure, after which the same step waits for
 * RetryOrContinue. Listeners may drop the last reference to the manager, so entry points that call
 * them hold one of their own until they return.
 */
#include "update/hotupdate/manager.h"

#include <utility>

#include "assets/bundle/paths.h"
#include "base/files.h"
#include "base/log.h"
#include "base/trim.h"
#include "core/guard.h"
#include "platform/device/delete_folder.h"
#include "platform/scene/routine.h"
#include "platform/scene/scene.h"
#include "update/hotupdate/check_step.h"
#include "update/hotupdate/combine_step.h"
#include "update/hotupdate/configuration.h"
#include "update/hotupdate/downloading_step.h"

namespace Engine::Bundle::Update {

using namespace platform;
using namespace Steps;

void BundleUpdateManager::DelayCallBehaviour::Call(Action action) {
  if (action) actions.push_back(std::move(action));
}

void BundleUpdateManager::DelayCallBehaviour::OnFrame() {
  // An action may destroy this component, so the weak reference is tested before the members are
  // touched again. Each action leaves the queue before it runs, which lets it append others; those
  // run in this same loop.
  for (const Ref<DelayCallBehaviour> self = this; self && !actions.empty();) {
    const Action action = std::move(actions.front());
    actions.pop_front();
    if (action) Guarded(action, "hot update");
    if (!self) return;
  }
  if (!owner) platform::Destroy(object);
}

template <class T>
T* BundleUpdateManager::AddStep() {
  steps.push_back(std::make_unique<T>());
  // Set only after construction, so a step's constructor cannot use its manager.
  steps.back()->manager = this;
  return static_cast<T*>(steps.back().get());
}

BundleUpdateManager::BundleUpdateManager()
    : downloadingTempDirectory(GetFolders().persistent + "/" + std::string(kDownloading)),
      downloadedTempDirectory(GetFolders().persistent + "/" + std::string(kDownloaded)),
      bundlesDirectory(BundlePathUtils::ExternalBundleDirectory()) {
  // The order here is the order of execution, and ReturnToCheck relies on the check standing
  // before the steps that call it.
  AddStep<DownloadConfigrationStep>();
  updateCheckStep = AddStep<UpdateCheckStep>();
  downloadingStep = AddStep<DownloadingStep>();
  AddStep<CombineDiffsStep>();
}

BundleUpdateManager::BundleUpdateManager(std::string_view remoteUpdateUrl, std::string updateConfigration)
    : BundleUpdateManager() {
  if (remoteUpdateUrl.empty()) throw Guard::ArgumentNullException("remoteUpdateUrl");
  RemoteUpdateUrl = TrimEnd(remoteUpdateUrl, '/');
  GetStep<DownloadConfigrationStep>()->text = std::move(updateConfigration);
}

BundleUpdateManager::~BundleUpdateManager() = default;

int& BundleUpdateManager::LanguageTextPackage() { return updateCheckStep->LanguageTextPackage; }
int& BundleUpdateManager::LanguageMusicPackage() { return updateCheckStep->LanguageMusicPackage; }
bool& BundleUpdateManager::IsRemoveSeparatePackage() { return updateCheckStep->IsRemoveSeparatePackage; }

int BundleUpdateManager::TotalBundleCount() const { return downloadingStep->TotalBundleCount; }
int BundleUpdateManager::DownloadedBundleCount() const { return downloadingStep->DownloadedBundleCount(); }
std::uint64_t BundleUpdateManager::TotalBytes() const { return downloadingStep->TotalBytes; }
std::uint64_t BundleUpdateManager::DownloadedBytes() const { return downloadingStep->DownloadedBytes(); }

void BundleUpdateManager::ExecuteUpdate(Action completed) {
  // The index is never unset again, so a second call is ignored even after the update has
  // finished.
  if (stepIndex) return;
  const Shared<BundleUpdateManager> kept(this);
  onCompleted = std::move(completed);
  const Ref<SceneObject> timer = SceneObject::Create("Timer");
  // The queue must survive a change of scene, or the update would stop halfway.
  timer->KeepAcrossLoads();
  delayCall = timer->Add<DelayCallBehaviour>();
  delayCall->owner = this;
  stepIndex = 0;
  ExecuteCurrentStep();
}

void BundleUpdateManager::RetryOrContinue() {
  // The flag is cleared before the step runs, so pressing retry twice starts it once, and a new
  // failure can set it again.
  if (std::exchange(isFailed, false)) ExecuteCurrentStep();
}

void BundleUpdateManager::SetUpdateState(BundleUpdateState value) {
  // The new value is stored before the listener hears of it, and setting the same state again is
  // silent.
  if (std::exchange(updateState, value) != value && StateChanged) StateChanged(value);
}

void BundleUpdateManager::ExecuteCurrentStep() {
  UpdateStep* step = steps[*stepIndex].get();
  SetUpdateState(step->UpdateState());
  // The queued action holds the manager weakly. The bare step pointer is used only while the
  // manager, which owns the steps, is alive.
  delayCall->Call([self = Ref<BundleUpdateManager>(this), step] {
    if (self) self->RunForStep([&] { step->Execute(); });
  });
}

void BundleUpdateManager::RunForStep(const std::function<void()>& work) {
  const Shared<BundleUpdateManager> kept(this);
  // Exceptions carry no failure kind of their own, so they are reported as Unknown with an empty
  // text.
  if (!Guarded(work, "hot update")) SetFailed(BundleUpdateFailedState::Unknown, "");
}

static Routine Await(std::function<bool()> holds, Ref<BundleUpdateManager> manager,
                     BundleUpdateManager::Action then) {
  co_await NextFrame();  // never at once: the caller has yet to finish
  co_await Until(std::move(holds));
  if (manager) manager->RunForStep([&] { then(); });
}

void BundleUpdateManager::When(std::function<bool()> holds, Action then) {
  delayCall->StartRoutine(Await(std::move(holds), this, std::move(then)));
}

void BundleUpdateManager::ExecuteNextStep() {
  // With four steps, index 3 is the last: 3 + 1 equals 4, and the update completes instead of
  // advancing.
  if (*stepIndex + 1 == steps.size()) return InterruptComplete();
  ++*stepIndex;
  ExecuteCurrentStep();
}

void BundleUpdateManager::ReturnToCheck() {
  while (steps[*stepIndex].get() != updateCheckStep) --*stepIndex;
  // Check is called directly instead of queueing Execute, so this runs within the calling step's
  // own turn. The current step must be the check or a later one, since the index only counts down.
  SetUpdateState(updateCheckStep->UpdateState());
  updateCheckStep->Check();
}

void BundleUpdateManager::SetFailed(BundleUpdateFailedState errorState, std::string_view error) {
  isFailed = true;
  if (OnFailed) OnFailed(errorState, error);
}

void BundleUpdateManager::InterruptComplete() {
  const Shared<BundleUpdateManager> kept(this);
  SetUpdateState(BundleUpdateState::UpdateCompleted);
  // Completion is reported at once, but the cleanup waits for the queue, so the step that called
  // this can return first.
  delayCall->Call({this, &BundleUpdateManager::Finish});
}

void BundleUpdateManager::Finish() {
  platform::Destroy(delayCall->object);
  for (const std::string& folder : {downloadingTempDirectory, downloadedTempDirectory})
    Guarded([&] { DeleteFolder(folder); });  // leftovers cost room, but must not keep the game from starting
  // Comes last because the callback may release the manager. Moving it to a local first keeps it
  // alive during the call and prevents a second one.
  if (const Action completed = std::exchange(onCompleted, nullptr)) completed();
}

}  // namespace Engine::Bundle::Update
