// Checks that must hold whatever bytes arrive. The fuzzer looks for bytes that break them; inputs that once
// did, or that lead far into the decoders, are kept in corpus/ and tried by the tests.
#pragma once

#include "base/secrets.h"
#include "net/terms/message_parser.h"
#include "net/terms/messages.h"
#include "platform/script/scripts.h"

namespace any_bytes {

using TolvekCore::ByteBuffer;

inline void Require(bool holds, const char* what) {
  if (!holds) throw std::logic_error(what);
}

// What was read can be shown and written, and reads back the same.
inline void ReadMessage(std::string bytes) {
  ByteBuffer data(std::move(bytes));
  ErlKVMessage message;
  try {
    message.bytesRead(data);
  } catch (const std::exception&) {  // too short for a state
    return;
  }
  message.toJsonString();
  for (const ErlKVMessage::Pair& pair : message.Pairs()) {
    if (!pair.value || pair.value.As<ErlByteArray>()) continue;  // bytes can't be an element
    std::string lua;
    pair.value.ToLuaTable(lua);
    ByteBuffer once, twice;
    pair.value.normalWrite(once);
    TolvekCore::ByteKit::natureAnalyse(once).normalWrite(twice);
    once.setOffset(0);
    Require(once.toArray() == twice.toArray(), "a term changes when it is written and read");
  }
}

// The reply becomes a Lua expression that uses no globals, with its secrets and without.
inline void ConvertReply(std::string bytes) {
  ByteBuffer data(std::move(bytes));
  std::string key, builder, text;
  try {
    std::string cmd;
    int id = 0;
    ErlKVMessage::ReadMessageHeader(data, key, id, cmd);
  } catch (const std::exception&) {
    data.setOffset(0);
  }
  try {
    text = TolvekCore::erlnet::ErlMessageParser::ToLuaTable(data, key, builder);
  } catch (const std::exception&) {
    return;
  }
  if (!platform::ScriptsAreOpen()) platform::OpenScripts();
  try {
    platform::RunScript("local _ENV <const> = nil; " + text);
    platform::RunScript(Secrets::LeaveOut(text));
  } catch (const std::exception& error) {
    const std::string_view why = error.what();  // Lua has only 255 registers for an expression
    Require(why.find("too many registers") != why.npos, error.what());
  }
}

inline void Try(std::string_view input) {
  if (input.empty()) return;
  const std::string bytes(input.substr(1));
  input[0] & 1 ? ConvertReply(bytes) : ReadMessage(bytes);
}

}  // namespace any_bytes
