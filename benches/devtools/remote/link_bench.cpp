// The link under a flood of log lines, and the answer to a request for a large scene.
#include <thread>

#include "benches/bench.h"
#include "devtools/remote/inspector/scene_inspector.h"
#include "devtools/remote/link/net_remote_connect.h"
#include "devtools/remote/link/server_data.h"
#include "platform/scene/app.h"

namespace RemoteNetDebug {
namespace {

using Link = NetRemoteConnect;

// From ClientSend until the tool has a record. Records leave in batches; here the last wait hardly counts.
FIGURE("debugger.record", "ns") {
  constexpr std::size_t kLines = 500'000;
  platform::SetConsoleLog(false);
  Link::StartServer("127.0.0.1", 0);
  Link::StartClient("127.0.0.1", Link::ServerPort());
  RunTimeNetServerData& tool = *Link::RemoteServerDataCenter();
  std::size_t arrived = 0;
  const auto pump = [&] {
    Link::Update();
    arrived += tool.logInfoList.size();
    tool.ClearAllList();
  };
  const LogInfo line{LocalNow(), LogType::Log, std::string(100, 'x')};
  const Ticks start = StopwatchTicks();
  for (std::size_t sent = 0; sent < kLines; ++sent) {
    Link::ClientSend(CMD::ConsoleLog, line);
    if (sent % 1000 == 0) pump();
  }
  while (arrived < kLines) {
    std::this_thread::yield();
    pump();
  }
  const Ticks took = StopwatchTicks() - start;
  Link::CloseServer();
  platform::SetConsoleLog(true);
  return 100.0 * double(took) / kLines;
}

// The payload that the device sends, for each of 50,000 objects.
FIGURE("debugger.scene_list", "ns") {
  using platform::SceneObject;
  const platform::App app;
  for (int army = 0; army < 500; ++army) {
    const auto root = SceneObject::Create("Army" + std::to_string(army));
    for (int squad = 0; squad < 9; ++squad) {
      const auto parent = SceneObject::Create("Squad", root);
      for (int soldier = 0; soldier < 10; ++soldier) SceneObject::Create("Soldier(Clone)", parent);
    }
  }
  return Nanoseconds([] { Keep(AmbrelGameObjectHelper::WriteAmbrelSceneList()); }, 50'000);
}

}  // namespace
}  // namespace RemoteNetDebug
