// What the game pays for a panel of messages that is selected in a closed window.
#include "benches/bench.h"
#include "benches/prepared_rounds.h"
#include "devtools/remote/capture/monitors.h"
#include "devtools/window/traffic/traffic_views.h"
#include "net/net_monitor.h"

using namespace RuntimeNet;

FIGURE("debugger.undrawn_panel", "times") {  // one more message with 100,000 kept, against one of the first
  RuntimeNetMonitor::Initialization();
  RuntimeNetMonitorView panel;
  panel.OnEnter();
  const ErlKVMessage message("march");
  const auto add = [&] { TolvekCore::net::NetMonitor::SendMessage(message); };
  LeaveUsedMemory(300);
  const double first = NanosecondsAfter([] {}, 300, add);
  while (RuntimeNetMonitor::GetOrigionList().size() < 100'000) add();
  const double many = NanosecondsAfter([] {}, 300, add);
  RemoteNetDebug::ReleaseMonitors();
  return many / first;
}
