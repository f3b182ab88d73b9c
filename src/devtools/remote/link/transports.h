// Transports of the frames: the device's clients and the tool's server. NetRemoteConnect makes a new one for
// every connection, and keeps it alive during each call, which may close it. Main thread only.
#pragma once

#include <memory>
#include <string>

#include "base/delegate.h"
#include "devtools/remote/link/framed_link.h"
#include "platform/device/web_socket.h"

namespace RemoteNetDebug {

class NetClient : public ReceiveProgress {
 public:
  using Action = platform::Delegate<void(bool connected)>;
  static inline std::string Ip;  // of the latest Connect
  static inline int Port = 0;

  virtual ~NetClient() = default;
  // Calls `callBack` as soon as it is connected: what that sends leaves first.
  virtual void Connect(std::string_view ip, int port, std::shared_ptr<IDataCenter> dataCenter,
                       platform::Delegate<void()> callBack, Action action) = 0;
  virtual void Send(CMD cmd, std::string_view bytes) = 0;  // dropped unless connected
  virtual void Update() = 0;  // hands what has arrived to the data centre
  virtual void Close() = 0;

 protected:
  void Keep(std::string_view ip, int port, std::shared_ptr<IDataCenter> center,
            platform::Delegate<void()> callBack);

  std::shared_ptr<IDataCenter> dataCenter;
  platform::Delegate<void()> connectCallBack;
  FrameQueue arrivals_;
};

class TcpNetClient : public NetClient {
 public:
  // Waits, at most 3 s; throws platform::SocketError. Never calls `action`.
  void Connect(std::string_view ip, int port, std::shared_ptr<IDataCenter> dataCenter,
               platform::Delegate<void()> callBack, Action action) override;
  void Send(CMD cmd, std::string_view bytes) override;
  void Update() override;
  void Close() override;

 private:
  void StartTcpClient();

  FramedLink link_{arrivals_, *this};
};

// Each binary message holds one frame. Connect doesn't wait; Update passes the result to `action`.
class WebSocketNetClient : public NetClient {
 public:
  void Connect(std::string_view ip, int port, std::shared_ptr<IDataCenter> dataCenter,
               platform::Delegate<void()> callBack, Action action) override;
  void Send(CMD cmd, std::string_view bytes) override;
  void Update() override;
  void Close() override;
  void OnReceive(std::string_view receive);  // queues the first frame, if it is whole; drops the rest

 private:
  void OnEvent(const platform::WebSocket::Event& event);

  std::unique_ptr<platform::WebSocket> client;
  Action action_;
};

class NetServer {
 public:
  static inline std::string Ip;  // of the latest Listener
  static inline int Port = 0;  // the actual port, also when started with 0

  virtual ~NetServer() = default;
  virtual void Listener(std::string_view ip, int port, std::shared_ptr<IDataCenter> dataCenter) = 0;
  virtual void Send(CMD cmd, std::string_view bytes) = 0;
  virtual void Update() = 0;
  virtual void Close() = 0;
  virtual bool IsConnected() const = 0;
};

// Accepts one client, and never a second.
class TCPNetServer : public NetServer {
 public:
  void Listener(std::string_view ip, int port, std::shared_ptr<IDataCenter> dataCenter) override;
  void Send(CMD cmd, std::string_view bytes) override { link_.Send(cmd, bytes); }
  void Update() override;
  void Close() override;
  bool IsConnected() const override { return link_.Connected(); }

 private:
  void StartListener();

  std::shared_ptr<IDataCenter> dataCenter;
  bool isPrint = false;  // the client's arrival was logged
  FrameQueue arrivals_;
  ReceiveProgress progress_;
  FramedLink link_{arrivals_, progress_};
};

}  // namespace RemoteNetDebug
