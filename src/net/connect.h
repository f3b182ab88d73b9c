// Connections to the game server. ConnectFactory makes, updates and closes them; each is opened once.
//   received bytes -> frames -> port handler -> queued deliveries
// Main thread; but receive() may run on the factory's socket thread.
#pragma once

#include <atomic>
#include <cstdint>
#include <mutex>
#include <string>

#include "base/main_queue.h"
#include "core/byte_buffer.h"
#include "net/proxy_socket.h"

class Connect;

// Handles the bodies of received frames.
class PortHandler : public platform::SharedObject {
 public:
  // Returns whether it handled the body. `data` stands at its first byte, and is valid only during the call.
  virtual bool receive(Connect& connect, TolvekCore::ByteBuffer& data, std::int64_t receiveId) = 0;
};

using CallBackHandle = platform::Delegate<void()>;

void LogFatalError();  // logs the exception being handled

// The general connection: a frame is a length, as ByteKit writes it, and a body. The game uses ErlConnect.
class Connect : public platform::SharedObject {
 public:
  static constexpr int TIMEOUT = 180000;
  static constexpr int MAX_DATA_LENGTH = 129024;  // of a frame that `send` accepts, in bytes

  Connect();

  static MyProxySocketCreator SOCKET_CREATOR;  // makes the sockets, when set

  int open(const std::string& address, int port);  // throws when already open
  void init(const std::string& address, int port);
  bool isSameConnect(std::string_view address, int port) const {
    return _localAddress == address && _localPort == port;
  }
  bool Active() const { return _active && socket && socket->Connected(); }

  void send(TolvekCore::ByteBuffer& data);  // frames and sends a body
  void send(std::string_view bytes, int offset, int len);  // sends a finished frame: always all of `bytes`

  // Runs the action in the next Update. Any thread may call it.
  virtual void MainThreadInvoke(platform::MainQueue::Action action) {
    mainThreadInvoke.Post(std::move(action));
  }
  virtual void suceess();  // called when the socket has connected
  // Returns the body's frame, valid until the next call.
  virtual TolvekCore::ByteBuffer& createDataByHead(TolvekCore::ByteBuffer& body);
  virtual void receive();  // reads what has arrived into `received_`
  virtual void receive(TolvekCore::ByteBuffer& data);  // passes a body to the port handler
  // Passes the received frames to the port handler, in order. From within a handler it does nothing: later
  // frames wait until the handler returns.
  void HandleFrames();
  virtual void Dispose();  // closes for good: never open it again
  virtual void Update();  // handles what was received, then runs the queued actions

  const std::string& LocalAddress() const { return _localAddress; }
  int LocalPort() const { return _localPort; }
  std::int64_t StartTime() const { return _startTime; }  // when it connected, in 100 ns since 1601

  // Milliseconds of CurrentTimeMillis. Before the first Update, ActiveTime is StartTime.
  std::int64_t ActiveTime = 0;
  std::int64_t PingTime = 0;
  std::int64_t ping = -1;  // how long the last ping took; -1 before the first answer
  int TimeOut = TIMEOUT;
  platform::Shared<PortHandler> portHandler;
  CallBackHandle CallBack;  // called when the connection is ready
  platform::Shared<MyIProxySocket> socket;  // null before it is connected and after the end

 protected:
  std::string TypeName() const;  // for errors
  virtual void TakeFrames();  // handles all complete frames

  std::recursive_mutex locker;  // guards `socket` and `received_`, which the socket thread may use
  std::string received_;  // bytes not yet handled
  TolvekCore::ByteBuffer frame_;  // the last one from createDataByHead

 private:
  friend void Describe(platform::Describer<Connect>);
  void SetSocket(platform::Shared<MyIProxySocket> to);
  void Lost(const platform::SocketError& error);

  std::string _localAddress;
  int _localPort = 0;
  std::atomic<bool> _active = false;
  bool handling_ = false;  // true within HandleFrames
  std::int64_t _startTime = 0;
  platform::Shared<SocketConnecter> sc;  // makes `socket`, unless SOCKET_CREATOR does
  platform::MainQueue mainThreadInvoke;
};
