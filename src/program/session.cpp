/*
 * Sets up a session from the options and advances it frame by frame. The constructor gives the
 * update and package servers the http of outside, then points the SDK and the launcher to the
 * chosen addresses, so all of this is settled before the first Frame.
 */
#include "program/session.h"

#include "app/script/go_help.h"
#include "platform/device/device.h"
#include "sdk/client/config.h"
#include "shell/launcher.h"

namespace {

void PointSdk(JavaSide& java, const Options& options) {
  if (!options.sdkServer.empty()) java.domain = options.sdkServer;
  if (options.standAlone) java.RemoveNativeHalf();
  if (options.frames > 0 || !options.Shown().empty()) java.intentExtras["guest"] = "1";  // no entrance
  // Comes last, to pass on the domain that --sdk-server may just have replaced.
  VandSpace::SdkSettings::Get().MoveTo(java.domain);
}

}  // namespace

Session::Session(const Options& options)
    : outside(options.host, options.port),
      archive(outside, *TolvekCore::ConfigManager2::Impl),
      updates(outside.http, "/update/", BesideProgram("update_server")),
      site(outside.http, "/site/", BesideProgram("remote") / options.remote) {
  PointSdk(outside.sdk.java, options);
  Launcher& launcher = *Launcher::Instance();
  if (options.debug) launcher.isOpenDebugger = true;
  if (options.update) {
    launcher.OpenHot = true;
    // The session's own update server is used unless --update-server names another.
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
