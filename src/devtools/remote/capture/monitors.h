// Three captures, each with its monitor: of the log, of the game server's messages, of the SDK's traffic. A
// capture makes records without secrets for one receiver, which is its monitor once that is initialised, and
// what is captured goes to the desktop tool while one is connected. Main thread only.
//   ConsoleMonitor::Initialization();
//   for (const auto& line : ConsoleMonitor::GetRecordList()) Show(line->Message);
#pragma once

#include <string>
#include <string_view>

#include "devtools/remote/capture/developer_records.h"
#include "devtools/remote/capture/record_monitor.h"

class ConsoleDataListener {
 public:
  using Receiver = RemoteNetDebug::RecordReceiver<LogInfo>;
  static const Receiver& OnAddNewRecordData();
  static void SetOnAddNewRecordData(Receiver receiver);  // starts up

  static void StartUp();
  static bool IsRunning();  // then whatever is logged is captured
  static void Shutdown();  // the receiver stays
  static void AddLog(std::string_view logMessage, std::string_view stackTrace, LogType logType);
};

class ConsoleMonitor : public RemoteNetDebug::RecordMonitor<LogInfo> {
 public:
  static constexpr std::size_t kMostRecords = 300;

  static void Initialization();
  static const List& GetRecordList() { return GetOrigionList(); }
  // While `removehandle` says no, the list grows beyond its limit.
  static void SetUpdateHandle(ConsoleDataListener::Receiver handle, platform::Delegate<bool()> removehandle);
  static void OnAddRecored(const RemoteNetDebug::Captured<LogInfo>& record) { Keep(record, kMostRecords); }
};

namespace RuntimeNet {

// A sent message is reported at once, a received one when its first handler has returned.
class RuntimeNetMonitorDataListener {
 public:
  using Receiver = RemoteNetDebug::RecordReceiver<NetMessageRecord>;
  static const Receiver& OnAddRecored();
  static void SetOnAddRecored(Receiver receiver);  // starts up

  static void Startup();
};

class RuntimeNetMonitor : public RemoteNetDebug::RecordMonitor<NetMessageRecord> {
 public:
  static void Initialization();
  static void OnAddRecored(const RemoteNetDebug::Captured<NetMessageRecord>& record);  // drops "echo"
  static void Send(const NetMessageRecord& record);
};

}  // namespace RuntimeNet

class SDKNetMonitorDataListener {
 public:
  using Receiver = RemoteNetDebug::RecordReceiver<SDKNetMonitorData>;
  static const Receiver& OnAddNewRecordData();
  static void SetOnAddNewRecordData(Receiver receiver);  // starts up

  static void StartUp();
  static std::string_view GetEnumNameByKey(int key);  // empty for a number without a name
};

class RuntimeSDKMonitor : public RemoteNetDebug::RecordMonitor<SDKNetMonitorData> {
 public:
  static void Initialization();
  static const List& RecordList() { return GetOrigionList(); }
  static void OnAddRecored(const RemoteNetDebug::Captured<SDKNetMonitorData>& record) { Keep(record); }
};

namespace RemoteNetDebug {

void StartMonitors();  // all three, unless they run

// Leaves no monitor and no capture, as before the first Initialization. The game never does: its monitors
// last as long as the process. For tests, which play many games in one.
void ReleaseMonitors();

}  // namespace RemoteNetDebug
