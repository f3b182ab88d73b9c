#include "devtools/remote/dormant/proxy_web_socket.h"

#include <fmt/core.h>

#include <cerrno>
#include <chrono>
#include <thread>
#include <utility>

#include "base/clock.h"
#include "net/connect_manager.h"
#include "platform/device/background.h"

using platform::Delegate, platform::WebSocket;

MyProxyWebSocket::MyProxyWebSocket(const std::string& host, int port)
    : address_(host.find(':') == host.npos ? fmt::format("{}:{}", host, port)
                                           : fmt::format("[{}]:{}", host, port)) {}

bool MyProxyWebSocket::Connected() const {
  return socket_ && socket_->ReadyState() == WebSocket::State::Open;
}

void MyProxyWebSocket::BeginConnect(Delegate<void()> onSucceed, Delegate<void()> onFail) {
  received_.clear();
  socket_ = std::make_shared<WebSocket>("ws://" + address_ + "/");
  AwaitOutcome(std::move(onSucceed), std::move(onFail));
}

void MyProxyWebSocket::AwaitOutcome(Delegate<void()> onSucceed, Delegate<void()> onFail) {
  ConnectManager::manager().MainThreadInvoke(
      [self = platform::Ref<MyProxyWebSocket>(this), onSucceed, onFail] {
        if (!self || !self->socket_) return;  // closed meanwhile
        if (self->socket_->ReadyState() == WebSocket::State::Connecting)
          return self->AwaitOutcome(onSucceed, onFail);
        if (const Delegate<void()>& tell = self->Connected() ? onSucceed : onFail) tell();
      });
}

void MyProxyWebSocket::Send(std::string_view data, int, int) {
  if (!socket_ || !socket_->Send(data)) throw platform::SocketError("send", ENOTCONN);
}

int MyProxyWebSocket::Available() const {
  while (const auto event = socket_ ? socket_->NextEvent() : std::nullopt)
    if (event->kind == WebSocket::Event::Binary) received_ += event->data;
  return int(received_.size());
}

int MyProxyWebSocket::Receive(std::span<char> bytes) {
  if (Available() == 0) return 0;
  const std::size_t count = received_.copy(bytes.data(), bytes.size());
  received_.erase(0, count);
  return int(count);
}

void MyProxyWebSocket::Close() {
  constexpr double kLongestFarewell = 10;  // seconds
  const std::shared_ptr<WebSocket> socket = std::exchange(socket_, nullptr);
  if (!socket) return;
  socket->Close();
  platform::AddWaitingWork([socket, end = platform::SteadySeconds() + kLongestFarewell] {
    while (socket->ReadyState() != WebSocket::State::Closed && platform::SteadySeconds() < end &&
           !platform::BackgroundEnds().stop_requested()) {
      std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
  });
}
