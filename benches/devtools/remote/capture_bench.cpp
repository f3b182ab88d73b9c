/*
 * Times the capture of log lines and sent messages. Two figures give plain costs, of one line
 * written to the log file and of escaping text, while the third is a ratio. That one sends
 * messages through the monitor until 100,000 are kept and divides the late cost by the early one,
 * so a result near 1 means that the cost does not grow with the list.
 */
#include "benches/bench.h"
#include "benches/prepared_rounds.h"
#include "devtools/remote/capture/log_files.h"
#include "devtools/remote/capture/monitors.h"
#include "net/net_monitor.h"
#include "platform/scene/app.h"
#include "support/caught_log.h"
#include "support/new_phone.h"

using namespace RemoteNetDebug;

FIGURE("debugger.log_line", "ns") {
  const NewPhone phone;
  const CaughtLog quiet;
  platform::App app;
  const auto files = RuntimeSaveToLocal::Instance();
  const std::string line(100, 'x');
  return NanosecondsAfter([&] { files->Flush(); }, 5000,
                          [&] { files->WriteConsoleInFile(line, LogType::Error, ""); });
}

FIGURE("debugger.log_escape", "MB/s") {
  std::string text, escaped;
  // The sample is appended until the text holds at least 65,536 bytes.
  while (text.size() < 64 << 10) {
    text +=
        "Demo/Town.lua:36: attempt to index a nil value (field 'hero') 英雄不存在\nstack traceback:\n"
        "\tDemo/Town.lua:36: in function 'Demo.Town.Open'\n\t[string \"chunk\"]:1: in main chunk\n";
  }
  const auto escape = [&] {
    escaped.clear();
    AppendEscaped(escaped, text);
    Keep(escaped);
  };
  // Nanoseconds for each byte become megabytes a second: 2 ns a byte gives 500.
  return 1000 / Nanoseconds(escape, double(text.size()));
}

// What a sent message costs with 100,000 kept, over what the first ones cost.
FIGURE("debugger.undrawn", "times") {
  using RuntimeNet::RuntimeNetMonitor;
  RuntimeNetMonitor::Initialization();
  ErlKVMessage message("march");
  message.addValue("to", ErlArray::Of(ErlInt(750), ErlInt(750)));
  const auto send = [&] { TolvekCore::net::NetMonitor::SendMessage(message); };
  LeaveUsedMemory(300);
  const double first = NanosecondsAfter([] {}, 300, send);
  while (RuntimeNetMonitor::GetOrigionList().size() < 100'000) send();
  const double many = NanosecondsAfter([] {}, 300, send);
  // Both times are taken by now, so the release costs neither.
  ReleaseMonitors();
  return many / first;
}
