// The server link as scripts and game code see it: which server, whether it is there, and how to ask it
// something. A message's answer reaches its own callback, whatever the order. Main thread.
#pragma once

#include <unordered_map>

#include "net/data_access.h"

class GameNetBase : public platform::SharedObject {
 public:
  // The current server: that of the connection opened last.
  static std::string Ip;
  static int Port;

  static bool isCounectEd, isLogin, isReCounecting, isUidOk;  // kept by scripts

  // For developers: requests wait instead of being sent, nothing is received, or only every so many seconds.
  static bool isDropSend, isDropRecv;
  static float recvNetDelay, currRecvNetDelay;

  // The one object of a class derived from this.
  static platform::Shared<GameNetBase> getNet(const platform::Type& type);
  template <class T>
  static platform::Shared<T> getNet() {
    return platform::Shared<T>(&dynamic_cast<T&>(*getNet(platform::TypeOf<T>())));
  }
  static void Dispose();  // forgets them

  // Both give the message its number. The answer is a term or record, or else Lua source for a script.
  static void SendSocket(const ErlKVMessage& msg, const SendSocketFun& receive);
  static void LuaSendSocket(const ErlKVMessage& msg, const SendSocketFun& receive);

  static int GetNetState();  // 0: ready, 1: no connection, 2: on the way
  static std::int64_t GetPing();  // milliseconds; -1 before the first, 0: no connection
  static int GetMessageState(std::string_view cmd, std::string_view msg_state);  // a NetDef::ReceiveFunState

  static void TrySendNetData();  // sends waiting requests again
  static void TryRecvNetData();  // takes in what has arrived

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
