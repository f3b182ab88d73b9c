/*
 * Carries frames between the device and the tool, over TCP or a websocket. Connect and Listener
 * store the address and the data centre first and then open the connection; frames that arrive
 * wait in arrivals_ until Update pumps them to the data centre. When connecting or listening
 * fails, NetRemoteConnect is told to close the client or server. Ip and Port are static, so a new
 * connection overwrites those of the last.
 */
#include "devtools/remote/link/transports.h"

#include <fmt/format.h>

#include "base/log.h"
#include "devtools/remote/link/net_remote_connect.h"
#include "devtools/remote/link/remote_net_helper.h"

namespace RemoteNetDebug {

using platform::Delegate;

void NetClient::Keep(std::string_view ip, int port, std::shared_ptr<IDataCenter> center,
                     Delegate<void()> callBack) {
  Ip = ip;
  Port = port;
  dataCenter = std::move(center);
  connectCallBack = std::move(callBack);
}

// ---- the device, by TCP ----

void TcpNetClient::Connect(std::string_view ip, int port, std::shared_ptr<IDataCenter> center,
                           Delegate<void()> callBack, Action) {
  // StartTcpClient reads Ip and Port, so they must be stored before it. The link starts after the
  // connect callback has run; if connecting throws, it is not started at all.
  Keep(ip, port, std::move(center), std::move(callBack));
  StartTcpClient();
  link_.Start();
}

void TcpNetClient::StartTcpClient() {
  receiving = true;
  try {
    FramedLink::Socket socket = platform::TcpSocket::ConnectTo(Ip, Port, 3);
    socket->SetReceiveBufferSize(RemoteNetHelper::SocketSize);
    link_.Attach(std::move(socket));
    if (connectCallBack) connectCallBack();
  } catch (...) {
    // Also reached when the callback throws. The client is closed before the exception goes on to
    // the caller of Connect.
    receiving = false;
    NetRemoteConnect::CloseClient(true);
    throw;
  }
  receiving = false;
}

void TcpNetClient::Send(CMD cmd, std::string_view bytes) {
  try {
    link_.Send(cmd, bytes);
  } catch (const std::exception&) {
    NetRemoteConnect::CloseClient(true);
    platform::LogInfo("客户端连接已经断开");
  }
}

void TcpNetClient::Update() { arrivals_.Pump(dataCenter.get()); }

void TcpNetClient::Close() {
  link_.Close();
  arrivals_.Clear();
}

// ---- the device, by websocket ----

void WebSocketNetClient::Connect(std::string_view ip, int port, std::shared_ptr<IDataCenter> center,
                                 Delegate<void()> callBack, Action action) {
  Keep(ip, port, std::move(center), std::move(callBack));
  action_ = std::move(action);
  client = std::make_unique<platform::WebSocket>(fmt::format("ws://{}:{}", ip, port));
}

void WebSocketNetClient::Send(CMD cmd, std::string_view bytes) {
  NetBuffer frame;
  frame.AddBytes(cmd, bytes);
  if (client) client->Send(frame.GetBytes());
}

void WebSocketNetClient::Update() {
  while (const auto event = client ? client->NextEvent() : std::nullopt) OnEvent(*event);
  // Pumped after the events, so that a frame which OnReceive has just queued is delivered in the
  // same call.
  arrivals_.Pump(dataCenter.get());
}

void WebSocketNetClient::OnEvent(const platform::WebSocket::Event& event) {
  using enum platform::WebSocket::Event::Kind;
  switch (event.kind) {
    case Opened:
      platform::LogInfo("Connection Open!");
      // Runs before action_, so that its messages precede those that action_ may send.
      if (connectCallBack) connectCallBack();
      if (action_) action_(true);
      break;
    case Failed:
      NetRemoteConnect::CloseClient(true);
      if (action_) action_(false);
      return platform::LogError("Connection Error! " + event.data);
    case Closed:
      return platform::LogInfo("Connection closed!");
    case Binary:
      return OnReceive(event.data);
    case Text:
      break;
  }
}

void WebSocketNetClient::OnReceive(std::string_view receive) {
  NetBuffer message;
  message.AddBytes(receive);
  const auto length = message.FrameLength();
  if (!length) return;
  receiveLength = *length;
  if (*length < 1) return Close();
  // The buffer is local: an incomplete frame is lost with it, not joined to the next message.
  if (auto frame = message.TakeFrame()) arrivals_.Push({std::move(*frame)});
}

void WebSocketNetClient::Close() {
  if (client) client->Close();
}

// ---- the desktop tool ----

void TCPNetServer::Listener(std::string_view ip, int port, std::shared_ptr<IDataCenter> center) {
  Ip = ip;
  Port = port;
  dataCenter = std::move(center);
  isPrint = false;
  try {
    StartListener();
  } catch (const platform::SocketError& error) {
    platform::LogError(error.what());
    NetRemoteConnect::CloseServer();
  }
}

void TCPNetServer::StartListener() {
  const auto listener = std::make_shared<platform::TcpListener>(platform::ResolveHost(Ip, Port).at(0));
  Port = listener->Port();
  // The lambda shares ownership of the listener, which would otherwise die with this method.
  // Dividing by 1000.0 keeps fractions of a second: 20 would give 0.02, not 0.
  link_.Start([listener] { return listener->Accept(NetHelper::ThreadSleepTime / 1000.0); });
}

void TCPNetServer::Update() {
  // isPrint limits the log to one line for each Listener call, though Update runs again and again.
  if (!isPrint && link_.HadPeer()) {
    isPrint = true;
    platform::LogInfo("Client connection!");
  }
  arrivals_.Pump(dataCenter.get());
}

void TCPNetServer::Close() {
  link_.Close();
  arrivals_.Clear();
  isPrint = false;
}

}  // namespace RemoteNetDebug
