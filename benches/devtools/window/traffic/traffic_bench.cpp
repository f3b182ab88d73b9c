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
  const auto with = [&](std::size_t kept) {
    const auto fill = [&] {
      RuntimeNetMonitor::ClearList();
      while (RuntimeNetMonitor::GetOrigionList().size() < kept) add();
    };
    return NanosecondsAfter(fill, 1000, add);
  };
  const double many = with(100'000), first = with(0);
  RemoteNetDebug::ReleaseMonitors();
  return many / first;
}
