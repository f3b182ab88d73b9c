// The server link as scripts and game code see it: which server, whether it is connected, and how to send
// requests. Each answer reaches its own request's callback, whatever the order. Main thread.
#pragma once

#include <unordered_map>

#include "net/data_access.h"

class GameNetBase : public platform::SharedObject {
 public:
  // The current server: that of the connection opened last.
  static std::string Ip;
  static int Port;

  static bool isCounectEd, isLogin, isReCounecting, isUidOk;  // set to true by scripts

  // For developers: isDropSend holds requests back, isDropRecv receives nothing, recvNetDelay is in seconds.
  static bool isDropSend, isDropRecv;
  static float recvNetDelay, currRecvNetDelay;

  // The one object of that class, which is derived from this one. Made at the first call.
  static platform::Shared<GameNetBase> getNet(const platform::Type& type);
  template <class T>
  static platform::Shared<T> getNet() {
    return platform::Shared<T>(&dynamic_cast<T&>(*getNet(platform::TypeOf<T>())));
  }
  static void Dispose();  // forgets the objects of getNet

  // Both number and send the message. `receive` gets a term or record; from LuaSendSocket, Lua source.
  static void SendSocket(const ErlKVMessage& msg, const SendSocketFun& receive);
  static void LuaSendSocket(const ErlKVMessage& msg, const SendSocketFun& receive);

  static int GetNetState();  // 0: ready, 1: no connection, 2: connecting
  static std::int64_t GetPing();  // milliseconds; -1: no answer yet, 0: no connection
  static int GetMessageState(std::string_view cmd, std::string_view msg_state);  // a NetDef::ReceiveFunState

  static void TrySendNetData();  // sends waiting requests again
  static void TryRecvNetData();  // receives what has arrived, even within recvNetDelay

  // For derived classes, which number their messages themselves. Without `receive`, this object's Receive
  // gets the answer.
  virtual void Access(const ErlKVMessage& msg, ReceiveFun receive, ReceiveLuaFunc receiveLuaFun);
  virtual void Send(const ErlKVMessage& msg);
  virtual void Receive(platform::Ref<Connect> c, const platform::Any& obj, int state);
  virtual void Read(const ErlKVMessage* /*msg*/) {}

 private:
  static void Number(ErlKVMessage msg);

  static std::unordered_map<const platform::Type*, platform::Shared<GameNetBase>> mNetHandlerDic;
};
