// Carries the connection to the game server over a websocket, for a developer who installs it:
//   Connect::SOCKET_CREATOR = [](std::string host, int port) { return Make<MyProxyWebSocket>(host, port); };
// Each sending is one binary message; what arrives is read as one stream. Main thread only.
#pragma once

#include <memory>
#include <string>

#include "net/proxy_socket.h"
#include "platform/device/web_socket.h"

class MyProxyWebSocket : public MyIProxySocket {
 public:
  MyProxyWebSocket(const std::string& host, int port);

  std::string Address() const override { return address_; }
  int ReceiveBufferSize() const override { return receiveBufferSize_; }
  void SetReceiveBufferSize(int bytes) override { receiveBufferSize_ = bytes; }  // stored, but not used
  bool Connected() const override;
  int Available() const override;
  void BeginConnect(platform::Delegate<void()> onSucceed, platform::Delegate<void()> onFail) override;
  void Send(std::string_view data, int offset, int len) override;  // throws SocketError unless connected
  int Receive(std::span<char> bytes) override;
  int Receive(std::span<char> bytes, int offset, int len) override {
    return Receive(bytes.subspan(std::size_t(offset), std::size_t(len)));
  }
  void Close() override;  // what was sent still leaves, also when this object is dropped at once
  bool PoolRead(int /*time*/) const override { return false; }

 private:
  void AwaitOutcome(platform::Delegate<void()> onSucceed, platform::Delegate<void()> onFail);

  std::string address_;
  int receiveBufferSize_ = 0;
  std::shared_ptr<platform::WebSocket> socket_;
  mutable std::string received_;
};
