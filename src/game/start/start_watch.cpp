#include "game/start/start_watch.h"

#include <algorithm>
#include <utility>

#include "application/loading/launcher_loading.h"
#include "application/script/lumo_manager.h"
#include "assets/asseter.h"
#include "assets/bundle/downloads_check.h"
#include "assets/bundle/game_loader.h"
#include "game/main_object.h"
#include "platform/device/device.h"
#include "platform/scene/time.h"
#include "update/remotepackages/batch_listener.h"
#include "update/remotepackages/package_manager.h"

using Engine::Ambrel::Asseter;
using Engine::Bundle::DownloadsCheck;

// False in a build that fetches bundles, which asks the player itself.
static bool HasBrokenBundle() {
  if (Engine::Bundle::AssetBundleLoaderEx::LoadImp) return false;
  const auto* loader = dynamic_cast<const Engine::Bundle::AssetBundleLoader*>(Asseter::Loader().Get());
  return loader && std::ranges::any_of(loader->loadedBundleMap,
                                       [](const auto& open) { return open.second->loadeFailed; });
}

static bool IsFirstScreenReady() { return Main::Exists() && Main::Instance()->LuaLoginSceneLoadindCompleted; }

StartWatch::~StartWatch() { platform::Destroy(offer_); }

void StartWatch::ScriptsBegin() {
  scriptsRun_ = true;
  thrown_ = false;
  reportedBefore_ = LuaEnv::reported;
}

bool StartWatch::HaveScriptsFailed() const {
  return scriptsRun_ && (thrown_ || LuaEnv::reported > reportedBefore_ || DownloadsCheck::HasFoundDamage() ||
                         HasBrokenBundle());
}

// Whether a package arrives that a load waits for, or a group that scripts ask for.
bool StartWatch::IsPackageComing() {
  constexpr float kSilence = 20;  // seconds without a byte: the package is lost
  if (!Engine::Bundle::AssetBundleLoaderEx::LoadImp) return false;
  const auto loads = RemotePackage::PackageManager::Instance()->LoadingAssetBundlesListener;
  sinceBytes_ += platform::Time::UnscaledDelta();
  if (const std::int64_t now = loads->DownloadedLength(); std::exchange(received_, now) != now)
    sinceBytes_ = 0;
  return loads->DownloadedCount() < loads->TotalCount() && sinceBytes_ < kSilence;
}

void StartWatch::Look(bool isGoingOn) {
  constexpr float kGrace = 5;  // seconds for scripts to get ready in spite of an error
  if (isGoingOn && !HaveScriptsFailed()) return;
  if (isGoingOn && IsFirstScreenReady()) {
    hasGivenUp_ = false;
    return platform::Destroy(offer_);
  }
  if (!std::exchange(hasCheckedFiles_, true)) DownloadsCheck::SuspectAll();  // damage may show in any way
  if (hasGivenUp_) return;
  // Another dialog lets the start go on when it is answered.
  const bool othersAsk = GlobalDialog::newest && GlobalDialog::newest->IsActive();
  if (!IsPackageComing()) sinceFailure_ += platform::Time::UnscaledDelta();
  if (othersAsk) sinceFailure_ = 0;
  if (!othersAsk && (!isGoingOn || sinceFailure_ >= kGrace)) Offer();
}

void StartWatch::Offer() {
  constexpr auto text = LauncherLoading::LauncherText;
  hasGivenUp_ = true;
  try {
    LauncherLoading::GetOrCreateLoading()->SetActiveLoading(true);  // the UI may be what has failed
    GlobalDialog::ShowDialog(text("SDK_Init_Title"), text("SDK_Init_Error"), text("btn_restart_up"), restart_,
                             text("SDK_Init_Btn2"), platform::RequestQuit, true);
    offer_ = GlobalDialog::newest;
  } catch (const std::exception& error) {  // not even the launcher's own screen is left
    platform::LogError(error.what());
    platform::RequestQuit();
  }
}
