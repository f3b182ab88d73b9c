/*
 * Turns captured records into text for people and into bytes for the link. The DESCRIBE blocks at
 * the end fix which fields are written and read, and in which order; NetMessageRecord adds its
 * optional message by hand. The functions above them pick out what panels show, and WithoutReturn
 * and WithoutSecrets prepare text before it goes into a record.
 */
#include "devtools/remote/capture/developer_records.h"

#include <fmt/core.h>

#include "base/json.h"
#include "base/json_tree.h"
#include "base/secrets.h"

using RemoteNetDebug::DateTexts;
using RuntimeNet::NetMessageRecord;

std::string LogInfo::ToString() const {
  std::string oneLine;
  for (const char& c : Message) oneLine += c == '\n' ? std::string_view("\\n") : std::string_view(&c, 1);
  const std::string_view name = platform::NameOf(Type);
  // A Type without a name, such as a number outside the enum, is shown as that number: 7 gives
  // "7".
  return fmt::format(
      "{}\n"
      R"({{"Type":"{}","Message":"{}","logTrace":"{}","Time":"{}"}})",
      DateTexts::Full(Time), name.empty() ? std::to_string(int(Type)) : std::string(name), oneLine,
      StackTrack, DateTexts::General(Time));
}

const std::string& SDKNetMonitorData::GetHead() const {
  // Panels call this for every row in every frame, and most payloads have no head.
  if (!head_.empty() || JsonData.find("\"head\"") == JsonData.npos) return head_;
  // head_ is filled once, so JsonData must not change after a head was found, or the old head is
  // still returned.
  try {
    head_ = platform::ParseJsonTree(JsonData).at("head").get<std::string>();
  } catch (const std::exception&) {  // no JSON, or its head is no string
  }
  return head_;
}

std::string SDKNetMonitorData::GetContent() const {
  // Empty text is no JSON and would throw below. {"a":1} comes back whole, {"head":"x","body":"y"}
  // gives y, and a head without any body throws.
  if (JsonData.empty()) return {};
  const platform::JsonTree payload = platform::ParseJsonTree(JsonData);
  if (!payload.contains("head")) return JsonData;
  const auto body = payload.find("body");
  if (body == payload.end() || !body->is_string()) throw platform::JsonError("the body is no text");
  return body->get<std::string>();
}

RuntimeNet::KeptMessage::KeptMessage(const ErlKVMessage& message) {
  TolvekCore::ByteBuffer written;
  message.bytesWrite(written);
  bytes = written.toArray();
}

ErlKVMessage RuntimeNet::KeptMessage::Read() const {
  TolvekCore::ByteBuffer written(bytes);
  ErlKVMessage message;
  message.bytesRead(written);
  return message;
}

void RuntimeNet::RuntimeNetMonitorData::PushMessage(MonitorData data) {
  OrigionList.push_back(std::move(data));
  if (UpdateHandle) UpdateHandle();
}

void RuntimeNet::RuntimeNetMonitorData::ClearList() {
  OrigionList.clear();
  if (UpdateHandle) UpdateHandle();
}

// Takes off one prefix at most: "return {1}" gives "{1}", while "returned" stays as it is. The
// result points into `source`, which must outlive it.
std::string_view RemoteNetDebug::WithoutReturn(std::string_view source) {
  constexpr std::string_view kReturn = "return ";
  return source.starts_with(kReturn) ? source.substr(kReturn.size()) : source;
}

std::string RemoteNetDebug::WithoutSecrets(std::string_view text) {
  // Text without keys holds no secrets.
  if (text.find('"') == text.npos && text.find('=') == text.npos) return std::string(text);
  return Secrets::Mask(Secrets::LeaveOut(text));
}

DESCRIBE_ENUM(LogType, Error, Assert, Warning, Log, Exception)
DESCRIBE(LogInfo) { FIELDS(Time, Type, Message, StackTrack); }
DESCRIBE(SDKNetMonitorData) {
  FIELDS(CMD, JsonData, IsUpMessage, cmd, Time, StackTrace);
  // Not among the fields on the wire; on the other side GetHead finds it again from JsonData.
  HIDDEN(head_);
}
DESCRIBE(RuntimeNet::MonitorData) { FIELDS(dateTime, Cmd, Content, ReceiveDelay); }
DESCRIBE(NetMessageRecord) {
  FIELDS(IsUpMessage, ReceiveDelay, Time, Size, Cmd, State, EntityKey, AnalysisTime, CostTotalTime,
         InvokeTime, ExtraData, StackTrace);
  HIDDEN(KVMessage);  // written after the fields and a presence byte
  d.type.write = [](std::string& out, const void* record) {
    platform::WriteFields(out, platform::TypeOf<NetMessageRecord>(), record);
    const auto& message = static_cast<const NetMessageRecord*>(record)->KVMessage;
    // A message of 10 bytes adds the byte 1, the length 10 and then the 10 bytes; a record without
    // one ends with the byte 0. The reader below must keep to the same order.
    out += char(message.has_value());
    if (!message) return;
    platform::Put(out, std::int32_t(message->bytes.size()));
    out += message->bytes;
  };
  d.type.read = [](platform::Reader& in, void* record) {
    platform::ReadFields(in, platform::TypeOf<NetMessageRecord>(), record);
    auto& message = static_cast<NetMessageRecord*>(record)->KVMessage;
    // A record that is read into twice would otherwise keep its earlier message when the presence
    // byte is 0.
    message.reset();
    if (!in.Get<std::uint8_t>()) return;
    message.emplace().bytes = in.Take(in.Get<std::uint32_t>());
    message->Read();  // fails here, not in a panel, if the bytes are no message
  };
}
