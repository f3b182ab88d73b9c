// The way into the remote debugger. A device is the client and connects to the desktop tool, which listens;
// there is at most one of each. The launcher pumps it once a frame. Main thread only.
//   if (NetRemoteConnect::HasClient()) NetRemoteConnect::ClientSend(CMD::ConsoleLog, line);
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "base/delegate.h"
#include "devtools/remote/link/frame.h"

namespace RemoteNetDebug {

class RunTimeNetClientData;
class RunTimeNetServerData;

class NetRemoteConnect {
 public:
  // The data centres: null until the first start, or Initialize.
  static RunTimeNetClientData* RemoteClientDataCenter();
  static RunTimeNetServerData* RemoteServerDataCenter();
  static void Initialize();
  static void Clear();  // the device gets a fresh one

  // Hands what has arrived to the data centres. What one of them throws leaves here, and costs that frame
  // only.
  static void Update();

  // ---- the device ----

  // Nothing happens while there is a client. Waits for the connection, at most 3 s, and throws
  // platform::SocketError without one. The first frame holds what the monitors have kept. `action` is for
  // transports that connect later: this one never calls it.
  static void StartClient(std::string_view ip, int port, platform::Delegate<void(bool)> action = {});
  static void CloseClient(bool isCompel = false);  // isCompel: by a transport that has failed
  static bool HasClient();  // also after the tool has gone, until it is closed
  static bool ClientIsReceiving();
  static int GetReceiveLen();  // of the latest frame
  static int GetReceivedLen();  // bytes that were waiting behind it
  static void GetCacheDatas();

  // A record is any described class. Sending never waits; without a transport the record is dropped.
  template <class Record>
  static void ClientSend(CMD cmd, const Record& data) {
    ClientSend(cmd, {&platform::TypeOf<Record>(), const_cast<Record*>(&data)});
  }
  static void ClientSend(CMD cmd, platform::Argument data = {});  // none: the bare command
  static void ClientSendPayload(CMD cmd, std::string_view payload);  // a record that is already written

  // ---- the desktop tool ----

  // Accepts one device, ever. When it can't listen it logs why and closes itself.
  static void StartServer(std::string_view ip, int port, bool isTcp = true);
  static void CloseServer();  // and with it the client
  static bool HasServer();
  static int ServerPort();  // the one it listens on, also when started with port 0; else 0
  static bool ServerIsConnected();  // a device has come and not yet gone

  template <class Record>
  static void ServerSend(CMD cmd, const Record& data) {
    ServerSend(cmd, {&platform::TypeOf<Record>(), const_cast<Record*>(&data)});
  }
  static void ServerSend(CMD cmd, platform::Argument data = {});  // none: nothing is sent
  static void BindUpdateHandle(CMD cmd, platform::Delegate<void()> action);  // called after each such frame
  static void RemoveUpdateHandle(CMD cmd);

  // ---- the search for hosts from 192.168.0.1 to 192.168.9.255 ----

  static void PingLocalIPList();
  static void StopPing();
  static bool Finding();  // until StopPing
  static std::vector<std::string> LocalIPList();  // who has answered, in all searches; any thread
  static void MyPingCompleted(const std::string& address);  // one has answered; any thread
  // Called on the search's thread after each answer: set it before the search starts.
  static inline std::function<void()> OnPingCompleted;
};

}  // namespace RemoteNetDebug
