// Records that the developer tools capture: lines of the log, messages of the game server, requests and
// answers of the SDK. Monitors keep them, panels show them, and remote/link sends them. base/codec.h writes
// and reads each by the field list in the source, which is in wire order. Whoever makes a record leaves the
// secrets out.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/delegate.h"
#include "base/log.h"
#include "devtools/remote/link/remote_net_helper.h"
#include "net/terms/messages.h"

// The kinds of platform::LogKind, with the 32 bits that records store.
enum class LogType : std::int32_t { Error, Assert, Warning, Log, Exception };
inline LogType ToLogType(platform::LogKind kind) { return LogType(kind); }

struct LogInfo {
  RemoteNetDebug::Ticks Time = 0;
  LogType Type = LogType::Error;
  std::string Message, StackTrack;

  std::string ToString() const;  // for people: it looks like JSON, but only line feeds are escaped
};

struct SDKNetMonitorData {
  std::string CMD;  // the command's name; of a web request, its address
  std::string JsonData;
  bool IsUpMessage = false;
  int cmd = 0;
  RemoteNetDebug::Ticks Time = 0;
  std::string StackTrace;
  mutable std::string head_;  // GetHead's result, once found

  const std::string& GetHead() const;  // the string "head" in JsonData; empty without one
  // The string "body" of a JsonData that has a "head", else all of JsonData. Throws if JsonData is no JSON,
  // or its "body" no string.
  std::string GetContent() const;
};

namespace RuntimeNet {

// A message to the server in wire form: as an ErlKVMessage it would take kilobytes, and a monitor keeps all.
struct KeptMessage {
  KeptMessage() = default;
  KeptMessage(const ErlKVMessage& message);  // throws if the message can't be written

  ErlKVMessage Read() const;
  std::string toJsonString() const { return Read().toJsonString(); }

  std::string bytes;
};

struct NetMessageRecord {
  bool IsUpMessage = false;
  RemoteNetDebug::Ticks Time = 0;
  RemoteNetDebug::Ticks ReceiveDelay = 0;  // of an answer: time since its request
  std::int64_t Size = 0;
  std::string Cmd, State, EntityKey;
  std::string ExtraData;  // what was received, as a Lua expression
  std::string StackTrace;
  RemoteNetDebug::Ticks AnalysisTime = 0, InvokeTime = 0, CostTotalTime = 0;
  std::optional<KeptMessage> KVMessage;  // what was sent
};

// A lighter list of messages, for tools to fill.
struct MonitorData {
  RemoteNetDebug::Ticks dateTime = 0;
  std::string Cmd, Content;
  float ReceiveDelay = 0;
};

struct RuntimeNetMonitorData {
  std::vector<MonitorData> OrigionList;
  platform::Delegate<void()> UpdateHandle;  // called after each change

  void PushMessage(MonitorData data);
  void ClearList();
};

}  // namespace RuntimeNet

namespace RemoteNetDebug {

// Lua source without the "return " in front.
std::string_view WithoutReturn(std::string_view source);

// Masks the secrets in any text that goes into a record: Lua tuples, JSON, queries. For any thread.
std::string WithoutSecrets(std::string_view text);

}  // namespace RemoteNetDebug
