// The table of requests. A request is written, kept under its number and sent. Its answer finds it by that
// number and goes to a handler of the program, as a message or record, or to a script, as Lua source. What
// the server sends unasked, a push, finds its handlers by command. Main thread.
#pragma once

#include <map>
#include <memory>
#include <set>

#include "core/event.h"
#include "net/erl_connect.h"
#include "net/terms/messages.h"

struct NetDef {
  enum class ReceiveFunState { Ok, Error, ErrorFix, SystemError };
};

// `obj` is the message or, for a command with a record, the list {command, key, record}.
using ReceiveFun = platform::Delegate<void(platform::Ref<Connect> c, const platform::Any& obj, int state)>;
using ReceiveLuaFunc = platform::Delegate<void(std::string_view cmd, std::string_view msg, int state)>;
using SendHeartBeat = platform::Delegate<void()>;
using ReceiveHeartBeat = platform::Delegate<void(std::int64_t serverTime)>;

// Numbers requests: 2, 3, ... 2147483647, 1, 2, ...
class ConnectCount {
 public:
  static ConnectCount& getInstance();
  explicit ConnectCount(int last = 1) : _number(last) {}
  int number() { return _number = seeNumber(); }  // takes the next number
  int seeNumber() const { return _number == 0x7FFFFFFF ? 1 : _number + 1; }  // the next, without taking it

 private:
  int _number;
};

// A request without an answer yet.
struct ErlEntry {
  platform::Ref<ErlConnect> connect;
  int id;  // the request's number; 0: none
  ReceiveFun receiveFun;
  ReceiveLuaFunc receiveLuaFun;
  std::vector<platform::Any> argus;  // the caller's own; not read here
  TolvekCore::ByteBuffer data;  // the written message, to be sent again
  std::string key;  // the command
};

class DataAccess : public PortHandler {
 public:
  // Makes a record, an object that is an IErlMessage.
  using RecordFactory = platform::Delegate<platform::Shared<platform::SharedObject>()>;

  static DataAccess& getInstance();
  DataAccess();
  void DestroySelf();  // the next use makes a new, empty one

  // Sends a request; when that can't be done now, `reconnect` or `reaccessAll` will. Throws when it is too
  // long.
  void access(platform::Ref<ErlConnect> connect, const ErlKVMessage& message, ReceiveFun receiveFun,
              ReceiveLuaFunc receiveLuaFun, std::vector<platform::Any> argus = {});
  // False for an answer whose request is no longer in the table.
  bool receive(Connect& connect, TolvekCore::ByteBuffer& data, std::int64_t receiveId) override;

  std::shared_ptr<ErlEntry> FindEntry(int port, bool remove);  // the oldest request with this number, or null
  bool HasEntry(int port) { return bool(FindEntry(port, false)); }
  void clear();

  void AddCSMessage(const std::string& cmd, RecordFactory callback);
  void AddCSNotifyMessage(const std::string& cmd, SendSocketFun func);
  void AddFilterReconnect(const std::string& cmd);
  platform::Shared<platform::SharedObject> GetErlMessage(std::string_view cmd) const;  // new, or null

  // Both send the newest waiting request of each command again. Older ones, and commands given to
  // AddFilterReconnect, are forgotten with their handlers.
  void reconnect(platform::Ref<ErlConnect> c);  // also logs each request, and raises a Reconnect event
  void reaccessAll(platform::Ref<ErlConnect> c);

  // Pushes that are no errors: `defaultHandle` gets those whose command has a handler or record of the
  // program, `luaNotifyHandler` the others, as Lua source.
  SendSocketFun defaultHandle;
  SendSocketFun luaNotifyHandler;
  SendHeartBeat sendHeartBeatHandler;
  ReceiveHeartBeat receiveHeartBeatHandler;
  platform::Delegate<void(int)> connectErrorHandler;  // gets the error number of the first failure to send
  platform::Delegate<void()> _removeReConnectFinishEvent;  // called before requests are sent again

  // Log single messages, at debug level. Developers add a call while they look for a fault; the game makes
  // none.
  static void PritAccessMes(const ErlEntry& entry, const ErlKVMessage& message);
  static void PritReceiveMes(const ErlEntry& entry, const ErlKVMessage& message,
                             NetDef::ReceiveFunState state);
  static void PritNoticMes(const SendSocketFun& receiveFun, const ErlKVMessage& message);

 private:
  struct Delivery;  // one answer or push on its way to whoever gets it

  void SendIfReady(platform::Ref<ErlConnect> connect, ErlEntry& entry);
  void removeReConnect();
  void ConnectError(TolvekCore::EventArgs args);

  bool IsForScript(const Delivery& delivery) const;
  // Both read the rest of the message, and return whether somebody wants it.
  bool ProcessKVMessage(TolvekCore::ByteBuffer& data, Delivery& delivery);
  bool ProcessLuaMessage(TolvekCore::ByteBuffer& data, Delivery& delivery);
  void DeliverToProgram(const Delivery& delivery);
  void DeliverToScript(const Delivery& delivery);

  static platform::Shared<DataAccess> _dataAccess;
  std::vector<std::shared_ptr<ErlEntry>> _list;  // in the order of sending
  std::map<std::string, RecordFactory, std::less<>> csMessages;
  std::map<std::string, SendSocketFun, std::less<>> CSNotifyList;
  std::set<std::string, std::less<>> filterReconnect;
  std::string builder;  // reused memory for Lua source
};
