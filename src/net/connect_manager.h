// The one manager of the server link. The application calls Update once a frame, which runs queued actions,
// receives, delivers, and now and then pings, by which the game clock follows the server. Main thread, except
// where stated.
#pragma once

#include "core/event.h"
#include "net/connect_factory.h"

// Events of ConnectManager::NetEvent, with their arguments.
enum class eQNNetEvent {
  ConnectedDis,  // sending failed: the system's error number
  ConnectStart,  // a connection begins to open: the connection
  ConnectSuccessPre,  // its socket is connected: the connection
  ConnectSuccessComplete,  // a connection is ready, and its callback has run
  Reconnect,  // the waiting requests were sent again
  SendMsg,  // a message was sent without a handler: the message
  AccessMsg,  // a request was sent: the message
  ReceiveMsg,
  ReceiveGlobalMsg,
  ReceiveMsgError
};

class ConnectManager : public platform::SharedObject {
 public:
  static ConnectManager& manager();  // made at the first call

  void init();  // makes the factory
  void release();  // closes all connections
  void DestroySelf();  // also drops the manager; the next use makes a new one, without listeners or factory

  // `time` is the real time since the start, in seconds.
  void Update(float time);
  void MainThreadInvoke(platform::MainQueue::Action action) {  // run in the next Update; from any thread
    mainThreadInvoke.Post(std::move(action));
  }

  // Sends a request to that server; without `handle`, `messageHandle` gets the answer.
  void sendMessage(std::string_view address, int port, const ErlKVMessage& message, ReceiveFun handle,
                   ReceiveLuaFunc receiveLuaFun, std::vector<platform::Any> argus = {});
  int getConnectStatus(std::string_view address, int port) const;  // 0: ready, 1: none, 2: connecting
  platform::Ref<Connect> getInstance(std::string_view address, int port, CallBackHandle handle = {}) const;
  std::int64_t ping(std::string_view address, int port) const;  // in ms; -1: none answered, 0: no connection
  void CloseAllConnects();

  platform::Shared<TolvekCore::QNEvent> NetEvent = platform::Make<TolvekCore::QNEvent>();
  float RealtimeSinceStartup = 0;  // the `time` of the last Update
  platform::Shared<ErlConnectFactory> factory;  // null until init
  ReceiveFun messageHandle;

 private:
  platform::Ref<ErlConnect> Find(std::string_view address, int port) const;

  static platform::Shared<ConnectManager> _manager;
  platform::MainQueue mainThreadInvoke{&LogFatalError};
};
