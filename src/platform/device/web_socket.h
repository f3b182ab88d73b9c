// A websocket client. It connects and talks on a thread of its own; the owner polls NextEvent for what has
// happened. Nothing waits, and every call may come from any thread.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace platform {

class WebSocket {
 public:
  enum class State : std::uint8_t { Connecting, Open, Closing, Closed };
  struct Event {
    enum Kind : std::uint8_t { Opened, Binary, Text, Failed, Closed } kind;  // Failed or Closed is the last
    std::string data;  // a whole message, or why it failed
  };

  explicit WebSocket(std::string_view url);  // "ws://host:port/path" or "wss://..."; a bad one is Failed
  ~WebSocket();  // drops the connection at once
  WebSocket(const WebSocket&) = delete;
  WebSocket& operator=(const WebSocket&) = delete;

  State ReadyState() const;
  std::optional<Event> NextEvent();

  bool Send(std::string_view bytes);  // one binary message; false, and dropped, unless it is open
  void Close();  // starts the closing handshake, after what was sent

 private:
  struct Service;
  std::unique_ptr<Service> service_;
};

}  // namespace platform
