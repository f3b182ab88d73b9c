// A phone with its debugger switch on, and a desktop with a folder of its own, in one process. Either end of
// the link is the real one, or a plain socket in the test's hands.
#pragma once

#include <gtest/gtest.h>

#include <functional>
#include <thread>

#include "application/launcher.h"
#include "base/codec.h"
#include "devtools/remote/capture/monitors.h"
#include "devtools/remote/link/net_remote_connect.h"
#include "devtools/remote/link/server_data.h"
#include "platform/device/socket.h"
#include "platform/scene/app.h"
#include "support/caught_log.h"
#include "support/new_phone.h"

namespace RemoteNetDebug {

class Linked : public testing::Test {
 protected:
  using Link = NetRemoteConnect;

  Linked() {
    platform::GetFolders().data = desktop.Path();
    Launcher::atFrame = Link::Update;
    Launcher::Instance()->isOpenDebugger = true;
    Link::Initialize();
    Tool() = {};
  }
  ~Linked() override {
    Link::CloseClient();
    Link::CloseServer();
    app.reset();
    ReleaseMonitors();
    Tool() = {};
  }

  static RunTimeNetServerData& Tool() { return *Link::RemoteServerDataCenter(); }

  void Until(const std::function<bool()>& holds) {
    for (const double end = platform::SteadySeconds() + 30; !holds();) {
      if (platform::SteadySeconds() > end) throw std::runtime_error("waited in vain after\n" + log.Text());
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
      app->Step(.02);
    }
  }

  void ConnectBoth() {
    Link::StartServer("127.0.0.1", 0);
    Link::StartClient("127.0.0.1", Link::ServerPort());
    Until(Link::ServerIsConnected);
  }
  // Sends a request, and returns when the device has served it and the tool has had all that came of it.
  template <class Request>
  void Ask(CMD cmd, const Request& request) {
    Link::ServerSend(cmd, request);
    Tool().localDirectorData.reset();
    Link::ServerSend(CMD::LocalFileList, CSCapture());
    Until([] { return Tool().localDirectorData.has_value(); });
  }

  static std::string Frame(CMD cmd, std::string_view payload = {}) {
    NetBuffer buffer;
    buffer.AddBytes(cmd, payload);
    return buffer.GetBytes();
  }
  bool Logged(std::string_view part) const { return log.Text().find(part) != part.npos; }

  NewPhone phone;
  TemporaryFolder desktop;
  CaughtLog log;
  std::optional<platform::App> app{std::in_place};
};

}  // namespace RemoteNetDebug
