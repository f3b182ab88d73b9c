#include "devtools/remote/capture/monitors.h"

#include <unordered_map>

#include "core/text.h"
#include "devtools/remote/link/net_remote_connect.h"
#include "net/net_monitor.h"
#include "sdk/bridge/net_monitor.h"
#include "sdk/bridge/protocol.h"

using namespace RemoteNetDebug;
using RuntimeNet::NetMessageRecord, RuntimeNet::RuntimeNetMonitor, RuntimeNet::RuntimeNetMonitorDataListener;

// ---- the log ----

static struct {
  ConsoleDataListener::Receiver onAddNewRecordData;
  std::optional<platform::LogListener> hook;
} console;

const ConsoleDataListener::Receiver& ConsoleDataListener::OnAddNewRecordData() {
  return console.onAddNewRecordData;
}

void ConsoleDataListener::SetOnAddNewRecordData(Receiver receiver) {
  StartUp();
  console.onAddNewRecordData = std::move(receiver);
}

void ConsoleDataListener::StartUp() {
  if (console.hook) return;
  console.hook.emplace(
      [](const platform::LogEntry& entry) { AddLog(entry.message, entry.stack, ToLogType(entry.kind)); });
}

bool ConsoleDataListener::IsRunning() { return console.hook.has_value(); }

void ConsoleDataListener::Shutdown() { console.hook.reset(); }

void ConsoleDataListener::AddLog(std::string_view logMessage, std::string_view stackTrace, LogType logType) {
  const Captured<LogInfo> record =
      std::make_shared<LogInfo>(LogInfo{LocalNow(), logType == LogType::Assert ? LogType::Error : logType,
                                        WithoutSecrets(logMessage), WithoutSecrets(stackTrace)});
  if (console.onAddNewRecordData) console.onAddNewRecordData(record);
  NetRemoteConnect::ClientSend(CMD::ConsoleLog, *record);
}

void ConsoleMonitor::Initialization() {
  if (Create()) ConsoleDataListener::SetOnAddNewRecordData(OnAddRecored);
}

void ConsoleMonitor::SetUpdateHandle(ConsoleDataListener::Receiver handle,
                                     platform::Delegate<bool()> removehandle) {
  if (!monitorData) return;
  monitorData->updateHandle = std::move(handle);
  monitorData->canRemoveLast = std::move(removehandle);
}

// ---- the game server ----

namespace {

bool IsSecretKey(const ErlType& term) {
  const bool named = term && (term.isTag(ErlString::TAG) || term.isTag(ErlAtom::TAG));
  return named && Secrets::IsSecret(term.getValueString());
}

ErlType MaskedCopy(const ErlType& term, int depthLeft = 64) {
  if (!term) return term;
  if (term.isTag(ErlString::TAG)) return ErlString(WithoutSecrets(term.ValueString()));
  if (!term.As<ErlArray>() && !term.As<ErlList>()) return term;
  if (depthLeft == 0) return ErlString(Secrets::kShown);
  const auto fill = [&](auto copy) {
    for (int i = 0; i < term.Length(); ++i) {
      const bool secret = i == 1 && IsSecretKey(term[0]);
      copy.Add(secret ? ErlString(Secrets::kShown) : MaskedCopy(term[i], depthLeft - 1));
    }
    return ErlType(copy);
  };
  return term.As<ErlArray>() ? fill(ErlArray()) : fill(ErlList());
}

ErlKVMessage MaskedCopy(const ErlKVMessage& message) {
  ErlKVMessage copy(message.Cmd());
  for (const auto& [key, value] : message.Pairs())
    copy.addValue(key, Secrets::IsSecret(key) ? ErlString(Secrets::kShown) : MaskedCopy(value));
  return copy;
}

std::string PayloadText(std::string_view entityKey, std::string_view extraData, const ErlArray* erlArray) {
  if (Secrets::IsSecret(entityKey)) return '"' + std::string(Secrets::kShown) + '"';
  if (!erlArray) return WithoutSecrets(WithoutReturn(extraData));
  std::string text;
  erlArray->ToLuaTable(text);
  return WithoutSecrets(text);
}

class MessageCapture : public TolvekCore::net::INetMonitorImpl {
 public:
  RuntimeNetMonitorDataListener::Receiver onAddRecored;

  void BeforeHandleMessage(std::int64_t receiveId, std::int64_t dataSize,
                           const platform::DateTime& receiveTime) override {
    if (!onAddRecored) return;
    RecordInfo info;
    info.Record.Size = dataSize;
    info.Record.Time = ToTicks(receiveTime);
    waitCompletMap.try_emplace(receiveId, std::move(info));
  }

  void BeforeParseMessage(std::int64_t receiveId, std::string_view cmd, std::string_view state) override {
    RecordInfo* info = FindPending(receiveId);
    if (!info) return;
    info->Record.Cmd = cmd;
    info->Record.State = state;
    info->TemParseTime = StopwatchTicks();
  }

  void AfterParseMessage(std::int64_t receiveId, int id, std::string_view entityKey,
                         std::string_view extraData, const ErlArray* erlArray) override {
    RecordInfo* info = FindPending(receiveId);
    if (!info) return;
    NetMessageRecord& record = info->Record;
    record.AnalysisTime = StopwatchTicks() - info->TemParseTime;
    record.EntityKey = entityKey;
    platform::Guarded([&] { record.ExtraData = PayloadText(entityKey, extraData, erlArray); }, record.Cmd);
    if (const auto sent = messageSendMap.extract(id)) record.ReceiveDelay = record.Time - sent.mapped();
  }

  void BeforeInvokeMessage(std::int64_t receiveId) override {
    if (RecordInfo* info = FindPending(receiveId)) info->TemInvokeTime = StopwatchTicks();
  }
  void AfterInvokeMessage(std::int64_t receiveId) override {
    if (RecordInfo* info = FindPending(receiveId))
      info->Record.InvokeTime = StopwatchTicks() - info->TemInvokeTime;
  }
  void AfterHandleMessage(std::int64_t, bool) override {}

  void ReceiveHandleCompleted(std::int64_t receiveId) override {
    auto pending = waitCompletMap.extract(receiveId);
    if (!pending) return;
    NetMessageRecord& record = pending.mapped().Record;
    record.CostTotalTime = record.AnalysisTime + record.InvokeTime;
    Report(std::move(record));
  }

  void SendMessage(const ErlKVMessage& message) override {
    if (!onAddRecored) return;
    // Whole milliseconds, like the times of answers: no answer may seem to come before its request.
    const Ticks now = LocalNow() / kTicksPerMillisecond * kTicksPerMillisecond;
    if (message.id() != 0) messageSendMap.try_emplace(message.id(), now);
    NetMessageRecord record;
    record.IsUpMessage = true;
    record.Time = now;
    record.Cmd = message.Cmd();
    record.State = "r_ok";
    platform::Guarded([&] { record.KVMessage = MaskedCopy(message); }, record.Cmd);
    Report(std::move(record));
  }

 private:
  struct RecordInfo {
    NetMessageRecord Record;
    Ticks TemParseTime = 0, TemInvokeTime = 0;  // when these stages began
  };

  RecordInfo* FindPending(std::int64_t receiveId) {
    const auto found = waitCompletMap.find(receiveId);
    return found == waitCompletMap.end() ? nullptr : &found->second;
  }
  void Report(NetMessageRecord&& record) {  // a panel's fault must not cost the game its message
    if (!onAddRecored) return;
    platform::Guarded([&] { onAddRecored(std::make_shared<NetMessageRecord>(std::move(record))); });
  }

  std::unordered_map<int, Ticks> messageSendMap;  // requests that wait for their answer
  std::unordered_map<std::int64_t, RecordInfo> waitCompletMap;
} messages;

}  // namespace

const RuntimeNetMonitorDataListener::Receiver& RuntimeNetMonitorDataListener::OnAddRecored() {
  return messages.onAddRecored;
}

void RuntimeNetMonitorDataListener::SetOnAddRecored(Receiver receiver) {
  Startup();
  messages.onAddRecored = std::move(receiver);
}

void RuntimeNetMonitorDataListener::Startup() { TolvekCore::net::NetMonitor::Impl = &messages; }

void RuntimeNetMonitor::Initialization() {
  if (Create()) RuntimeNetMonitorDataListener::SetOnAddRecored(OnAddRecored);
}

void RuntimeNetMonitor::OnAddRecored(const Captured<NetMessageRecord>& record) {
  if (record->Cmd == "echo") return;
  Send(*record);
  Keep(record);
}

void RuntimeNetMonitor::Send(const NetMessageRecord& record) {
  NetRemoteConnect::ClientSend(CMD::NetLog, record);
}

// ---- the SDK ----

namespace {

// The SDK's bridge has already left the secrets out of both arguments.
class SdkCapture : public ISDKNetMonitorImpl {
 public:
  SDKNetMonitorDataListener::Receiver onAddNewRecordData;

  void AddSendRecord(std::string_view cmd, std::string_view jsonData) override { Add(cmd, jsonData, true); }
  void AddRevRecord(std::string_view cmd, std::string_view jsonData) override { Add(cmd, jsonData, false); }

 private:
  void Add(std::string_view cmd, std::string_view jsonData, bool sent) {
    const auto record = std::make_shared<SDKNetMonitorData>();
    const std::optional<int> number = TolvekCore::ParseNumber<int>(cmd);
    record->cmd = number.value_or(0);
    record->CMD = number ? SDKNetMonitorDataListener::GetEnumNameByKey(*number) : cmd;
    record->JsonData = jsonData;
    record->IsUpMessage = sent;
    record->Time = LocalNow();
    if (onAddNewRecordData) platform::Guarded([&] { onAddNewRecordData(record); });
    NetRemoteConnect::ClientSend(CMD::SDKLog, *record);
  }
} sdk;

}  // namespace

const SDKNetMonitorDataListener::Receiver& SDKNetMonitorDataListener::OnAddNewRecordData() {
  return sdk.onAddNewRecordData;
}

void SDKNetMonitorDataListener::SetOnAddNewRecordData(Receiver receiver) {
  StartUp();
  sdk.onAddNewRecordData = std::move(receiver);
}

void SDKNetMonitorDataListener::StartUp() { SDKNetMonitor::impl = &sdk; }

std::string_view SDKNetMonitorDataListener::GetEnumNameByKey(int key) {
  return platform::NameOf(SDKProtocol(key));
}

void RuntimeSDKMonitor::Initialization() {
  if (Create()) SDKNetMonitorDataListener::SetOnAddNewRecordData(OnAddRecored);
}

// ---- all three ----

void RemoteNetDebug::StartMonitors() {
  for (void (*const start)() : {RuntimeNetMonitor::Initialization, RuntimeSDKMonitor::Initialization,
                                ConsoleMonitor::Initialization}) {
    platform::Guarded(start);
  }
}

void RemoteNetDebug::ReleaseMonitors() {
  ConsoleDataListener::Shutdown();
  TolvekCore::net::NetMonitor::Impl = nullptr;
  SDKNetMonitor::impl = nullptr;
  console.onAddNewRecordData = nullptr;
  messages = {};
  sdk = {};
  ConsoleMonitor::monitorData.reset();
  RuntimeNetMonitor::monitorData.reset();
  RuntimeSDKMonitor::monitorData.reset();
}
