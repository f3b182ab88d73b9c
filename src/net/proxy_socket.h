// The sockets under a connection to the game server. Only PoolRead waits for the network. Main thread; but
// the factory's socket thread, if there is one, receives.
#pragma once

#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>

#include "base/delegate.h"
#include "platform/device/socket.h"

// What a connection needs of its socket. An application may bring its own: see Connect::SOCKET_CREATOR.
class MyIProxySocket : public platform::SharedObject {
 public:
  virtual std::string Address() const = 0;  // of the other side, with port
  virtual int ReceiveBufferSize() const = 0;
  virtual void SetReceiveBufferSize(int bytes) = 0;
  virtual bool Connected() const = 0;
  virtual int Available() const = 0;  // bytes that can be read without waiting
  virtual void BeginConnect(platform::Delegate<void()> onSucceed, platform::Delegate<void()> onFail) = 0;
  virtual void Send(std::string_view data, int offset, int len) = 0;  // always all of `data`
  virtual int Receive(std::span<char> bytes) = 0;
  virtual int Receive(std::span<char> bytes, int offset, int len) = 0;
  virtual void Close() = 0;
  // Waits up to `time` microseconds until there is something to read, or the other side has closed.
  virtual bool PoolRead(int time) const = 0;

  // Sends what the network hasn't taken yet. The connection calls it in each Update.
  virtual void Flush() {}
};

using MyProxySocketCreator = platform::Delegate<platform::Shared<MyIProxySocket>(std::string host, int port)>;

class ProxyTcpSocket : public MyIProxySocket {
 public:
  explicit ProxyTcpSocket(std::unique_ptr<platform::TcpSocket> connected);
  ProxyTcpSocket(const std::string& host, int port);  // not yet connected; goes to the host's first address

  std::string Address() const override { return mEndPoint.Text(); }
  int ReceiveBufferSize() const override { return mSocket->ReceiveBufferSize(); }
  void SetReceiveBufferSize(int bytes) override { mSocket->SetReceiveBufferSize(bytes); }
  bool Connected() const override { return mSocket && mSocket->Connected(); }
  int Available() const override { return mSocket->Available(); }
  void BeginConnect(platform::Delegate<void()> onSucceed, platform::Delegate<void()> onFail) override;
  void Send(std::string_view data, int offset, int len) override;
  int Receive(std::span<char> bytes) override { return int(mSocket->Receive(bytes)); }
  int Receive(std::span<char> bytes, int offset, int len) override {
    return Receive(bytes.subspan(std::size_t(offset), std::size_t(len)));
  }
  void Close() override {
    if (mSocket) mSocket->Disconnect();
  }
  bool PoolRead(int time) const override { return mSocket->WaitReadable(time / 1e6); }
  void Flush() override;

 private:
  bool Connecting();  // false once connected; throws SocketError on failure

  std::shared_future<std::vector<platform::EndPoint>> found_;  // the host's addresses
  platform::EndPoint mEndPoint;
  std::unique_ptr<platform::TcpSocket> mSocket;  // null until the host is found
  std::string unsent_;
};

// Connects to a server: its first IPv4 and its first IPv6 address race.
class SocketConnecter : public platform::SharedObject {
 public:
  using FinishEvent = std::function<void(std::unique_ptr<platform::TcpSocket>)>;

  // Calls `finishEvent` in a later frame: with the socket that connected first, with null when none could or
  // the host is unknown, and not at all after Clear.
  void ConnectTcpSocketAsync(const std::string& address, int port, FinishEvent finishEvent);
  void ConnectTcpSocketAsync(const std::vector<platform::EndPoint>& addresses, FinishEvent finishEvent);
  void Clear();
  void Close() { Clear(); }

  platform::Delegate<void(std::string)> messageEvent;  // for developers: gets reports on the race

 private:
  struct Attempt {
    platform::EndPoint to;
    double begins;  // start, in SteadySeconds
    std::unique_ptr<platform::TcpSocket> socket;  // null until it starts
  };
  bool Race();  // true when it is over
  bool Advance(Attempt& attempt);  // false when it has failed
  void SafetyCloseSocket(const Attempt& attempt) const;
  void AddMessage(std::string_view msg, std::string_view param, std::string_view more = {}) const;

  int _connectNumber = 0;  // counts races, so that steps of an old one end
  std::vector<Attempt> attempts_;
  FinishEvent finishEvent_;
};
