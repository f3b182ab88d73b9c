// What the developer tools capture: a line of the log, a message of the game server, a request or answer of
// the SDK. Monitors keep them, panels show them, the link carries them. Each is written and read by its field
// list (base/codec.h), which the source gives in wire order. Whoever makes one has left the secrets out.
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

// The kinds of the log, as wide as records store them.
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
  mutable std::string head_;  // once GetHead has found one

  const std::string& GetHead() const;  // the text "head" of the payload; else empty
  // The text "body" of a payload that has a "head", else the payload. Throws for what is no JSON, or lacks
  // it.
  std::string GetContent() const;
};

namespace RuntimeNet {

// A message as it goes to the server. The message itself would take kilobytes, and a monitor keeps them all.
struct KeptMessage {
  KeptMessage() = default;
  KeptMessage(const ErlKVMessage& message);  // throws for one that can't be sent

  ErlKVMessage Read() const;
  std::string toJsonString() const { return Read().toJsonString(); }

  std::string bytes;
};

struct NetMessageRecord {
  bool IsUpMessage = false;
  RemoteNetDebug::Ticks Time = 0;
  RemoteNetDebug::Ticks ReceiveDelay = 0;  // of an answer, since its request
  std::int64_t Size = 0;
  std::string Cmd, State, EntityKey;
  std::string ExtraData;  // what was received, as a Lua expression
  std::string StackTrace;
  RemoteNetDebug::Ticks AnalysisTime = 0, InvokeTime = 0, CostTotalTime = 0;
  std::optional<KeptMessage> KVMessage;  // what was sent
};

// A lighter model of messages, for tools to fill.
struct MonitorData {
  RemoteNetDebug::Ticks dateTime = 0;
  std::string Cmd, Content;
  float ReceiveDelay = 0;
};

struct RuntimeNetMonitorData {
  std::vector<MonitorData> OrigionList;
  platform::Delegate<void()> UpdateHandle;  // told after each change

  void PushMessage(MonitorData data);
  void ClearList();
};

}  // namespace RuntimeNet

namespace RemoteNetDebug {

// Lua source without the "return " in front.
std::string_view WithoutReturn(std::string_view source);

// Any text on its way into a record: Lua tuples, JSON and queries lose their secrets. For any thread.
std::string WithoutSecrets(std::string_view text);

}  // namespace RemoteNetDebug
