// The entry to the remote debugger. A device is the client and connects to the desktop tool, which listens;
// there is at most one of each. The launcher calls Update once a frame. Main thread only.
//   NetRemoteConnect::ClientSend(CMD::ConsoleLog, line);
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
  // What handles received frames on each side: null until the first start, or Initialize.
  static RunTimeNetClientData* RemoteClientDataCenter();
  static RunTimeNetServerData* RemoteServerDataCenter();
  static void Initialize();
  static void Clear();  // makes a new data centre for the device

  // Hands received frames to the data centres. An exception of theirs leaves Update, and only that frame is
  // lost.
  static void Update();

  // ---- the device ----

  // Does nothing while there is a client. Waits at most 3 s for the connection; throws platform::SocketError
  // if it fails. The first frame holds what the monitors have kept. `action` is never called: it is for
  // transports that connect later.
  static void StartClient(std::string_view ip, int port, platform::Delegate<void(bool)> action = {});
  static void CloseClient(bool isCompel = false);  // isCompel: called by a transport that has failed
  static bool HasClient();  // stays true when the tool has gone, until CloseClient
  static bool ClientIsReceiving();
  static int GetReceiveLen();  // of the latest frame
  static int GetReceivedLen();  // bytes that had arrived after that frame
  static void GetCacheDatas();

  // `data` may be of any described class. Sending never waits; without a connection the record is dropped.
  template <class Record>
  static void ClientSend(CMD cmd, const Record& data) {
    ClientSend(cmd, {&platform::TypeOf<Record>(), const_cast<Record*>(&data)});
  }
  static void ClientSend(CMD cmd, platform::Argument data = {});  // without `data`: the command alone
  static void ClientSendPayload(CMD cmd, std::string_view payload);  // a record that is already written

  // ---- the desktop tool ----

  // Accepts one device, and never a second. If it can't listen, it logs why and closes itself.
  static void StartServer(std::string_view ip, int port, bool isTcp = true);
  static void CloseServer();  // also closes the client
  static bool HasServer();
  static int ServerPort();  // the actual one, also when started with port 0; 0 without a server
  static bool ServerIsConnected();

  template <class Record>
  static void ServerSend(CMD cmd, const Record& data) {
    ServerSend(cmd, {&platform::TypeOf<Record>(), const_cast<Record*>(&data)});
  }
  static void ServerSend(CMD cmd, platform::Argument data = {});  // without `data` nothing is sent
  static void BindUpdateHandle(CMD cmd, platform::Delegate<void()> action);  // called after each `cmd` frame
  static void RemoveUpdateHandle(CMD cmd);

  // ---- the search for hosts from 192.168.0.1 to 192.168.9.255 ----

  static void PingLocalIPList();
  static void StopPing();
  static bool Finding();  // true until StopPing, even once the search is over
  static std::vector<std::string> LocalIPList();  // all that ever answered; any thread
  static void MyPingCompleted(const std::string& address);  // adds an address that answered; any thread
  // Called on the search's thread after each answer: set it before the search starts.
  static inline std::function<void()> OnPingCompleted;
};

}  // namespace RemoteNetDebug
