#include "desktop/session.h"

#include <filesystem>
#include <random>

#include "application/game_system_config.h"
#include "application/launcher.h"
#include "base/files.h"
#include "base/log.h"
#include "devtools/window/opener.h"
#include "game/script/go_help.h"
#include "platform/device/device.h"
#include "platform/device/preferences.h"
#include "sdk/client/config.h"

namespace fs = std::filesystem;

namespace {

// Keeps other accounts of this machine out of the player's files, which may hold a password; but not out of a
// folder that everybody uses, like /tmp.
void PrepareFolders() {
  platform::Folders& folders = platform::GetFolders();
  folders.data = folders.packaged + "/data";
  std::error_code error;
  fs::create_directories(folders.persistent, error);
  const fs::perms now = fs::status(folders.persistent, error).permissions();
  if ((now & fs::perms::sticky_bit) != fs::perms::none) return;
  fs::permissions(folders.persistent, fs::perms::group_all | fs::perms::others_all, fs::perm_options::remove,
                  error);
  if (error) platform::LogWarning("others may read " + folders.persistent + ": " + error.message());
}

// This phone's own player: others use the same SDK server.
std::string PlayerOfThisPhone() {
  constexpr const char* kPlayer = "ChannelPlayer";
  if (!platform::Preferences::HasKey(kPlayer)) {
    platform::Preferences::SetString(kPlayer, std::to_string(std::random_device()()));
    platform::Preferences::Save();
  }
  return platform::Preferences::GetString(kPlayer);
}

void PointSdk(JavaSide& java, const Options& options) {
  if (!options.sdkServer.empty()) {
    java.domain = options.sdkServer;
    java.uid = PlayerOfThisPhone();
  }
  if (options.standAlone) java.RemoveNativeHalf();
  if (options.frames > 0 || !options.Shown().empty()) java.intentExtras["guest"] = "1";  // no entrance screen
  VandSpace::SdkSettings::Get().MoveTo(java.domain);

  // The package's settings name the analytics server; without the native half, the game's do.
  const std::string analytics = java.domain + "/analytics";
  java.sdkParams["Dordor_ServerUrl"] = analytics;
  GameSystemConfig::LoadGamesystemconfig();
  if (!GameSystemConfig::Config) return;
  for (const auto& publish : GameSystemConfig::Config->sdkQnPublishConfig) publish->DorDorURL = analytics;
}

}  // namespace

Session::Session(const Options& options)
    : outside(options.host, options.port),
      archive(outside, *TolvekCore::ConfigManager2::Impl),
      updates(outside.http, "/update/", BesideProgram("update_server")),
      site(outside.http, "/site/", BesideProgram("remote") / options.remote) {
  PrepareFolders();
  PointSdk(outside.sdk.java, options);
  Launcher& launcher = *Launcher::Instance();
  if (options.debug) launcher.isOpenDebugger = true;
  // The missing native half is logged as an error, and the first error would open the window over the game.
  if (options.debug && options.standAlone)
    platform::Preferences::SetInt(PointCloudGestureSample::kShowKey, 1);
  if (options.update) {
    launcher.OpenHot = true;
    launcher.AssetServer = options.updateServer.empty() ? updates.Url() : options.updateServer;
  }
  if (!options.remote.empty()) {
    platform::Device().absoluteUrl = site.Url();
    launcher.DownloadBackgroud = true;
  }
  if (!options.debugger.empty()) {
    GoHelp::OpenDebugger(true);
    GoHelp::ConnectServer(options.debugger, {});
  }
}

void Session::Frame(double seconds) {
  game.Step(seconds);
  outside.Update();
}
