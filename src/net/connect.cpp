#include "net/connect.h"

#include <algorithm>

#include "base/clock.h"
#include "base/methods.h"
#include "base/scoped_value.h"
#include "core/log.h"
#include "core/time_kit.h"
#include "net/connect_manager.h"
#include "net/game_net_base.h"

using TolvekCore::ByteBuffer;
using TolvekCore::Log;

MyProxySocketCreator Connect::SOCKET_CREATOR;

void LogFatalError() {
  try {
    throw;
  } catch (const std::exception& error) {
    Log::LogFatal(error);
  }
}

Connect::Connect() : mainThreadInvoke(&LogFatalError) {}

std::string Connect::TypeName() const { return std::string(platform::TypeOf(*this).Name()); }

void Connect::init(const std::string& address, int port) {
  _localAddress = address;
  _localPort = port;
}

int Connect::open(const std::string& address, int port) {
  ConnectManager::manager().NetEvent->DispatchEvent(eQNNetEvent::ConnectStart, {this});
  init(address, port);
  if (Active()) throw std::runtime_error(TypeName() + ", open, connect is active");
  GameNetBase::Ip = address;
  GameNetBase::Port = port;

  sc = nullptr;  // ends an earlier attempt to connect
  if (SOCKET_CREATOR) {
    SetSocket(SOCKET_CREATOR(address, port));
    socket->BeginConnect({this, &Connect::suceess}, [self = platform::Ref<Connect>(this)] {
      if (self) self->SetSocket(nullptr);
    });
    return 0;
  }
  sc = platform::Make<SocketConnecter>();
  sc->ConnectTcpSocketAsync(address, port, [this](std::unique_ptr<platform::TcpSocket> connected) {
    if (!connected) return;  // no event: whoever called `open` watches the time
    SetSocket(platform::Make<ProxyTcpSocket>(std::move(connected)));
    suceess();
  });
  return 0;
}

void Connect::SetSocket(platform::Shared<MyIProxySocket> to) {
  std::lock_guard lock(locker);
  socket = std::move(to);
}

void Connect::suceess() {
  if (!socket || !socket->Connected()) return;
  socket->SetReceiveBufferSize(20480);
  constexpr std::int64_t kFrom1601To1970 = 11644473600000;
  _startTime = ActiveTime = (platform::UnixMilliseconds() + kFrom1601To1970) * 10000;
  _active = true;
  ConnectManager::manager().NetEvent->DispatchEvent(eQNNetEvent::ConnectSuccessPre, {this});
}

void Connect::send(ByteBuffer& data) {
  if (!_active) return;
  const std::string_view frame = createDataByHead(data).Unread();
  send(frame, 0, int(frame.size()));
}

void Connect::send(std::string_view bytes, int offset, int len) {
  if (len > MAX_DATA_LENGTH)
    throw std::runtime_error(TypeName() + ", send, data overflow:" + std::to_string(len) + ", " + TypeName());
  try {
    socket->Send(bytes, offset, len);
  } catch (const platform::SocketError& error) {
    Lost(error);
  } catch (const std::exception& error) {
    platform::LogError(TypeName() + " send Socket error " + error.what());
  }
}

void Connect::Lost(const platform::SocketError& error) {
  ConnectManager::manager().NetEvent->DispatchEvent(eQNNetEvent::ConnectedDis, {error.code});
}

void Connect::receive() {
  std::lock_guard lock(locker);
  if (!Active()) return;
  char piece[16384];
  try {
    for (int left = socket->Available(); left > 0;) {
      const int read = socket->Receive(piece, 0, std::min(left, int(sizeof piece)));
      if (read <= 0) break;
      received_.append(piece, std::size_t(read));
      left -= read;
    }
  } catch (const std::exception& error) {  // other connections still receive
    Log::LogFatal(error);
  }
}

void Connect::Update() {
  if (Active()) {
    ActiveTime = TolvekCore::TimeKit::CurrentTimeMillis();
    try {
      socket->Flush();
    } catch (const platform::SocketError& error) {
      MainThreadInvoke([this, error] { Lost(error); });
    }
  }
  HandleFrames();
  mainThreadInvoke.Run();
}

void Connect::Dispose() {
  std::lock_guard lock(locker);
  CallBack = nullptr;
  _active = false;
  portHandler = nullptr;
  sc = nullptr;
  if (socket) {
    try {
      socket->Close();
    } catch (const std::exception&) {  // the socket is dropped all the same
    }
  }
  Log::Debug("关闭socket连接");
  socket = nullptr;
  received_.clear();
}

// The general framing, which ErlConnect overrides.

ByteBuffer& Connect::createDataByHead(ByteBuffer& body) {
  frame_.clear();
  TolvekCore::ByteKit::writeLength(frame_, body.length());
  frame_.writeBytes(body.Unread());
  return frame_;
}

void Connect::HandleFrames() {
  if (handling_) return;
  const platform::ScopedValue handling(handling_, true);
  TakeFrames();
}

void Connect::TakeFrames() {
  for (;;) {
    ByteBuffer body;
    {
      std::lock_guard lock(locker);
      if (received_.empty()) return;
      const int first = std::uint8_t(received_[0]);
      if (first < 0x20) {  // no valid length: the rest can't be read
        Log::LogFatal(TypeName(), ", readLength, invalid number:", first, ", ", TypeName());
        return Dispose();
      }
      const std::size_t prefix = std::size_t(TolvekCore::ByteKit::getReadLength(first));
      if (received_.size() < prefix) return;
      const std::size_t end = prefix + std::size_t(TolvekCore::ByteKit::readLength(received_, 0));
      if (received_.size() < end) return;
      body = ByteBuffer(received_.substr(prefix, end - prefix));
      received_.erase(0, end);
    }
    receive(body);
  }
}

void Connect::receive(ByteBuffer& data) {
  const platform::Shared<PortHandler> handler = portHandler;
  if (!handler) return;
  ActiveTime = TolvekCore::TimeKit::CurrentTimeMillis();
  try {
    handler->receive(*this, data, 0);
  } catch (const std::exception& error) {
    Log::LogFatal(TypeName() + ", receive error, " + TypeName(), error.what());
  }
}

DESCRIBE(PortHandler, platform::SharedObject) {}
DESCRIBE(Connect, platform::SharedObject) {
  d.type.construct = nullptr;  // scripts can't construct one
  LOCALS(ActiveTime, PingTime, ping, TimeOut, CallBack);
  METHODS(open, init, isSameConnect, Dispose);
  PROPERTY(Active, Active);
  PROPERTY(LocalAddress, LocalAddress);
  PROPERTY(LocalPort, LocalPort);
  PROPERTY(StartTime, StartTime);
}
