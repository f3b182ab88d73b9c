// Checks that must hold whatever frames arrive: a fault costs only its own frame, and no request gets two
// answers. The fuzzer looks for frames that break this; inputs that reach far into the code are kept in
// corpus/ and tried by the tests.
#pragma once

#include "net/connect_manager.h"
#include "support/played_socket.h"

namespace any_frames {

using platform::Any;
using platform::Ref;
using TolvekCore::ByteBuffer;

inline void Require(bool holds, const char* what) {
  if (!holds) throw std::logic_error(what);
}

inline void Ask(int id, int& answers) {
  ErlKVMessage request("a");
  request.setId(id);
  if (id % 2) {
    DataAccess::getInstance().access(nullptr, request, {},
                                     [&](std::string_view, std::string_view, int) { ++answers; });
  } else {
    DataAccess::getInstance().access(nullptr, request, [&](Ref<Connect>, const Any&, int) { ++answers; }, {});
  }
}

inline std::uint8_t TakeByte(std::string_view& input) {
  const std::uint8_t byte = input.empty() ? 0 : std::uint8_t(input[0]);
  input.remove_prefix(!input.empty());
  return byte;
}

// Makes frames from `input`, which holds flags, size and body of each; adds an empty one and a valid push.
inline std::string ToStream(std::string_view input) {
  PlayedServer server;
  std::string stream;
  while (!input.empty()) {
    const int flags = TakeByte(input);
    const std::size_t size = TakeByte(input);
    const std::string_view body = input.substr(0, size);
    input.remove_prefix(body.size());
    stream += server.Frame(flags, body);
  }
  ErlKVMessage last("r_ok");
  last.addValue("id", ErlInt(-1));
  last.addValue("cmd", ErlString("last"));
  last.addValue("msg", ErlInt(1));
  ByteBuffer body;
  last.bytesWrite(body);
  return stream.append(2, '\0') + server.Frame(ErlConnect::kScrambled | ErlConnect::kKv, body.Unread());
}

inline void Try(std::string_view input) {
  const std::size_t piece = TakeByte(input) + 1;  // bytes that arrive at once
  const std::string stream = ToStream(input);

  DataAccess& requests = DataAccess::getInstance();
  int answers[8] = {};
  for (int id = 1; id < 8; ++id) Ask(id, answers[id]);
  bool cameThrough = false;
  requests.luaNotifyHandler = [&](std::string_view cmd, const Any& text, int) {
    cameThrough = cmd == "last" && text.ToString() == "return 1";
  };
  const auto socket = platform::Make<PlayedSocket>();
  const auto connect = PlayedSocket::Open(socket, platform::Shared<PortHandler>(&requests));
  for (std::size_t at = 0; at < stream.size(); at += piece) {
    socket->incoming = std::string_view(stream).substr(at, piece);
    connect->receive();
    connect->Update();
  }
  requests.DestroySelf();
  ConnectManager::manager().DestroySelf();
  Require(cameThrough, "a frame costs those that follow");
  for (const int count : answers) Require(count <= 1, "two answers to one request");
}

}  // namespace any_frames
