// Connections to the game server. The factory makes, pumps and closes them; a connection is opened once.
//   received bytes -> frames -> port handler -> queued deliveries
// Bytes are received by whoever calls receive(): the pump, or the factory's socket thread. Everything else,
// from frames on, happens on the main thread within Update().
#pragma once

#include <atomic>
#include <cstdint>
#include <mutex>
#include <string>

#include "base/main_queue.h"
#include "core/byte_buffer.h"
#include "net/proxy_socket.h"

class Connect;

// Receives complete bodies. True when it was handled.
class PortHandler : public platform::SharedObject {
 public:
  // `data` stands at the body's first byte and is the handler's only during the call.
  virtual bool receive(Connect& connect, TolvekCore::ByteBuffer& data, std::int64_t receiveId) = 0;
};

using CallBackHandle = platform::Delegate<void()>;

void LogFatalError();  // the exception being handled

// The general connection: a body follows its length, as ByteKit writes it. The game's own are ErlConnect.
class Connect : public platform::SharedObject {
 public:
  static constexpr int TIMEOUT = 180000;
  static constexpr int MAX_DATA_LENGTH = 129024;  // of a frame that `send` accepts

  Connect();

  static MyProxySocketCreator SOCKET_CREATOR;  // makes the sockets, when set

  int open(const std::string& address, int port);  // throws when already open
  void init(const std::string& address, int port);
  bool isSameConnect(std::string_view address, int port) const {
    return _localAddress == address && _localPort == port;
  }
  bool Active() const { return _active && socket && socket->Connected(); }

  void send(TolvekCore::ByteBuffer& data);  // a body
  void send(std::string_view bytes, int offset, int len);  // a frame, the whole of `bytes`

  // Runs the action in the next Update. From any thread.
  virtual void MainThreadInvoke(platform::MainQueue::Action action) {
    mainThreadInvoke.Post(std::move(action));
  }
  virtual void suceess();  // the socket has connected
  // The body's frame, good until the next.
  virtual TolvekCore::ByteBuffer& createDataByHead(TolvekCore::ByteBuffer& body);
  virtual void receive();  // takes in what has arrived
  virtual void receive(TolvekCore::ByteBuffer& data);  // a body
  // Hands what has come in, frame by frame, to the port handler. Main thread. Called by a handler it does
  // nothing: the frames behind that one follow it, in order.
  void HandleFrames();
  virtual void Dispose();  // the end: a closed connection isn't opened again
  virtual void Update();  // handles what was received, then runs the queued actions

  const std::string& LocalAddress() const { return _localAddress; }
  int LocalPort() const { return _localPort; }
  std::int64_t StartTime() const { return _startTime; }  // in 100 ns since 1601

  // Milliseconds of CurrentTimeMillis, but for ActiveTime before the first Update, which is StartTime.
  std::int64_t ActiveTime = 0;
  std::int64_t PingTime = 0;
  std::int64_t ping = -1;  // how long the last ping took; -1 before the first answer
  int TimeOut = TIMEOUT;
  platform::Shared<PortHandler> portHandler;
  CallBackHandle CallBack;  // when the connection is ready
  platform::Shared<MyIProxySocket> socket;  // null before it is connected and after the end

 protected:
  std::string TypeName() const;  // also the connection's text form
  virtual void TakeFrames();  // all that are complete

  std::recursive_mutex locker;  // of the socket and what it received, which the socket thread may use
  std::string received_;  // not yet handled
  TolvekCore::ByteBuffer frame_;  // the last one made

 private:
  friend void Describe(platform::Describer<Connect>);
  void SetSocket(platform::Shared<MyIProxySocket> to);
  void Lost(const platform::SocketError& error);

  std::string _localAddress;
  int _localPort = 0;
  std::atomic<bool> _active = false;
  bool handling_ = false;  // frames
  std::int64_t _startTime = 0;
  platform::Shared<SocketConnecter> sc;  // while connecting
  platform::MainQueue mainThreadInvoke;
};
