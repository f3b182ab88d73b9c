// Captures of the log, of the game server's messages and of the SDK's traffic. Each gives its records,
// without secrets, to one receiver: its monitor, once that is initialised. They also go to the desktop tool
// while one is connected. Main thread only.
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
  static void SetOnAddNewRecordData(Receiver receiver);  // also calls StartUp

  static void StartUp();
  static bool IsRunning();  // whether the log is being captured
  static void Shutdown();  // keeps the receiver
  static void AddLog(std::string_view logMessage, std::string_view stackTrace, LogType logType);
};

class ConsoleMonitor : public RemoteNetDebug::RecordMonitor<LogInfo> {
 public:
  static constexpr std::size_t kMostRecords = 300;

  static void Initialization();
  static const List& GetRecordList() { return GetOrigionList(); }
  // While `removehandle` returns false, the list grows beyond its limit.
  static void SetUpdateHandle(ConsoleDataListener::Receiver handle, platform::Delegate<bool()> removehandle);
  static void OnAddRecored(const RemoteNetDebug::Captured<LogInfo>& record) { Keep(record, kMostRecords); }
};

namespace RuntimeNet {

// Reports a sent message at once, a received one when its first handler has returned; without a handler,
// never.
class RuntimeNetMonitorDataListener {
 public:
  using Receiver = RemoteNetDebug::RecordReceiver<NetMessageRecord>;
  static const Receiver& OnAddRecored();
  static void SetOnAddRecored(Receiver receiver);  // also calls Startup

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
  static void SetOnAddNewRecordData(Receiver receiver);  // also calls StartUp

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

// For tests, which play many games in one process: ends all captures and monitors. The game keeps its own.
void ReleaseMonitors();

}  // namespace RemoteNetDebug
