#include "net/data_access.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/hotfix.h"
#include "base/methods.h"
#include "core/log.h"
#include "net/connect_manager.h"
#include "net/game_net_base.h"
#include "net/net_monitor.h"
#include "net/terms/message_parser.h"

using platform::Any;
using platform::Ref;
using platform::Shared;
using TolvekCore::ByteBuffer;
using TolvekCore::Log;
using TolvekCore::net::NetMonitor;

struct DataAccess::Delivery {
  Ref<Connect> connect;
  std::int64_t receiveId = 0;
  std::string state, cmd;
  int id = 0;
  std::shared_ptr<ErlEntry> entry;  // the request; null for a push
  std::string entityKey;  // says what the content means: see GameNetBase::GetMessageState
  bool toScript = false;
  std::string text;  // Lua source
  Any content;  // for handlers of the program

  bool IsNotify() const { return id == -1; }
  bool IsError() const { return state != "r_ok"; }
  int State() const { return GameNetBase::GetMessageState(cmd, entityKey); }
};

namespace {

std::string LogText(const ErlKVMessage& message) { return "\n\n" + message.toJsonString() + "\n"; }

template <class F>
void Invoke(std::int64_t receiveId, F&& handler) {
  NetMonitor::BeforeInvokeMessage(receiveId);
  handler();
  NetMonitor::AfterInvokeMessage(receiveId);
  NetMonitor::ReceiveHandleCompleted(receiveId);
}

// The server should send strings instead of lists.
void WarnOfLists(std::string_view cmd) {
  if (ErlList::UsedErlList.exchange(false)) Log::LogFatal("请去掉cmd中的ErlList:", cmd);
}

}  // namespace

ConnectCount& ConnectCount::getInstance() {
  static ConnectCount count;
  return count;
}

// ---- sending ----

Shared<DataAccess> DataAccess::_dataAccess;

DataAccess& DataAccess::getInstance() {
  HOTFIX();
  if (!_dataAccess) _dataAccess = platform::Make<DataAccess>();
  return *_dataAccess;
}

DataAccess::DataAccess() {
  ConnectManager::manager().NetEvent->AddEvent(eQNNetEvent::ConnectedDis, {this, &DataAccess::ConnectError},
                                               true);
}

void DataAccess::DestroySelf() {
  HOTFIX(this);
  clear();
  ConnectManager::manager().NetEvent->RemoveEvent(eQNNetEvent::ConnectedDis,
                                                  {this, &DataAccess::ConnectError});
  csMessages.clear();
  _removeReConnectFinishEvent = nullptr;
  _dataAccess = nullptr;
}

void DataAccess::ConnectError(TolvekCore::EventArgs args) {
  if (connectErrorHandler) connectErrorHandler(args[0].Get<int>());
}

void DataAccess::access(Ref<ErlConnect> connect, const ErlKVMessage& message, ReceiveFun receiveFun,
                        ReceiveLuaFunc receiveLuaFun, std::vector<Any> argus) {
  ByteBuffer data;
  message.bytesWrite(data);
  if (data.length() > ErlConnect::MAX_BODY_LENGTH - 4)
    throw std::length_error("message too long to send: " + std::string(message.Cmd()));
  const auto entry =
      std::make_shared<ErlEntry>(connect, message.id(), std::move(receiveFun), std::move(receiveLuaFun),
                                 std::move(argus), std::move(data), std::string(message.Cmd()));
  _list.push_back(entry);
  SendIfReady(connect, *entry);
}

void DataAccess::SendIfReady(Ref<ErlConnect> connect, ErlEntry& entry) {
  if (connect && connect->Active() && !GameNetBase::isDropSend) connect->sendErl(entry.data, 1, 1, 0, 1);
}

std::shared_ptr<ErlEntry> DataAccess::FindEntry(int port, bool remove) {
  const auto found = std::ranges::find(_list, port, &ErlEntry::id);
  if (found == _list.end()) return nullptr;
  std::shared_ptr<ErlEntry> entry = *found;
  if (remove) _list.erase(found);
  return entry;
}

void DataAccess::removeReConnect() {
  std::set<std::string_view> newer;
  std::vector<std::shared_ptr<ErlEntry>> kept;
  for (auto entry = _list.rbegin(); entry != _list.rend(); ++entry)
    if (!filterReconnect.contains((*entry)->key) && newer.insert((*entry)->key).second)
      kept.push_back(*entry);
  _list.assign(kept.rbegin(), kept.rend());
  if (_removeReConnectFinishEvent) _removeReConnectFinishEvent();
}

void DataAccess::reconnect(Ref<ErlConnect> c) {
  HOTFIX(this, c);
  removeReConnect();
  for (const auto& entry : std::vector(_list)) {
    Log::Info("发生重连的协议名:", entry->key);
    SendIfReady(c, *entry);
  }
  Log::Info("重连通知，有需要主动取数据的关注下");
  ConnectManager::manager().NetEvent->DispatchEvent(eQNNetEvent::Reconnect);
}

void DataAccess::reaccessAll(Ref<ErlConnect> c) {
  HOTFIX(this, c);
  removeReConnect();
  for (const auto& entry : std::vector(_list)) SendIfReady(c, *entry);
}

Shared<platform::SharedObject> DataAccess::GetErlMessage(std::string_view cmd) const {
  const auto found = csMessages.find(cmd);
  // A copy, since the call may destroy this object.
  const RecordFactory factory = found == csMessages.end() ? RecordFactory() : found->second;
  return factory ? factory() : nullptr;
}

// ---- receiving ----

bool DataAccess::receive(Connect& connect, ByteBuffer& data, std::int64_t receiveId) {
  Delivery delivery;
  delivery.connect = &connect;
  delivery.receiveId = receiveId;
  ErlKVMessage::ReadMessageHeader(data, delivery.state, delivery.id, delivery.cmd);
  delivery.entityKey = delivery.IsError() ? "r_err" : "msg";
  delivery.entry = delivery.id > 0 ? FindEntry(delivery.id, true) : nullptr;
  if (delivery.id > 0 && !delivery.entry) return false;

  bool isWanted = false;
  try {
    isWanted = IsForScript(delivery) ? ProcessLuaMessage(data, delivery) : ProcessKVMessage(data, delivery);
  } catch (const std::exception&) {
    Log::LogFatal("协议解析异常:", delivery.cmd);  // the connection logs the reason
    throw;
  }
  if (!isWanted) return true;
  // All that has come in is read before any of it is delivered: handlers may close the connection.
  connect.MainThreadInvoke([self = Ref<DataAccess>(this), delivery = std::move(delivery)] {
    const Shared<DataAccess> requests(self.Get());  // a handler may end the session
    if (!requests) return;
    delivery.toScript ? requests->DeliverToScript(delivery) : requests->DeliverToProgram(delivery);
  });
  return true;
}

// Scripts get replies that they alone wait for, and pushes that the program doesn't handle.
bool DataAccess::IsForScript(const Delivery& delivery) const {
  if (delivery.entry) return delivery.entry->receiveLuaFun && !delivery.entry->receiveFun;
  return delivery.IsNotify() && !CSNotifyList.contains(delivery.cmd) &&
         !(defaultHandle && csMessages.contains(delivery.cmd));
}

bool DataAccess::ProcessKVMessage(ByteBuffer& data, Delivery& delivery) {
  const Shared<platform::SharedObject> record = GetErlMessage(delivery.cmd);
  const bool isWanted = delivery.IsNotify() || (delivery.entry && delivery.entry->receiveFun);
  if (!isWanted && !record) return false;

  NetMonitor::BeforeParseMessage(delivery.receiveId, delivery.cmd, delivery.state);
  ErlKVMessage message;
  message.bytesRead(data, delivery.state, delivery.id, delivery.cmd);
  ErlType value = message.getValue(delivery.entityKey);
  NetMonitor::AfterParseMessage(delivery.receiveId, delivery.id, delivery.entityKey, "",
                                value.As<ErlArray>());
  WarnOfLists(delivery.cmd);

  if (delivery.IsError()) {
    Log::LogFatal("系统错误:", LogText(message));
  } else if (value && record) {
    dynamic_cast<TolvekCore::IErlMessage&>(*record).Deserialize(value);
  } else if (!value && !message.Pairs().empty()) {
    delivery.entityKey = message.Pairs()[0].key;
    value = message.Pairs()[0].value;
  }

  if (delivery.IsNotify()) {
    delivery.content = record ? Any(record) : value.ToAny();
  } else {
    delivery.content =
        record ? Any(std::vector<Any>{delivery.cmd, delivery.entityKey, record}) : Any(message);
  }
  return isWanted;
}

bool DataAccess::ProcessLuaMessage(ByteBuffer& data, Delivery& delivery) {
  NetMonitor::BeforeParseMessage(delivery.receiveId, delivery.cmd, delivery.state);
  if (!delivery.IsError())
    delivery.text = TolvekCore::erlnet::ErlMessageParser::ToLuaTable(data, delivery.entityKey, builder);
  NetMonitor::AfterParseMessage(delivery.receiveId, delivery.entry ? delivery.entry->id : 0,
                                delivery.entityKey, delivery.text, nullptr);
  WarnOfLists(delivery.cmd);
  delivery.toScript = true;
  return !delivery.IsNotify() || (luaNotifyHandler && !delivery.IsError());
}

// ---- delivering, on the main thread ----

void DataAccess::DeliverToProgram(const Delivery& delivery) {
  if (!delivery.IsNotify()) {
    return Invoke(delivery.receiveId,
                  [&] { delivery.entry->receiveFun(delivery.connect, delivery.content, delivery.State()); });
  }
  const auto call = [&](const SendSocketFun& handler) {
    Invoke(delivery.receiveId, [&] { handler(delivery.cmd, delivery.content, delivery.State()); });
  };
  if (const auto own = CSNotifyList.find(delivery.cmd); own != CSNotifyList.end())
    call(SendSocketFun(own->second));
  if (defaultHandle && !delivery.IsError()) call(defaultHandle);
}

void DataAccess::DeliverToScript(const Delivery& delivery) {
  Invoke(delivery.receiveId, [&] {
    try {
      if (delivery.IsNotify())
        luaNotifyHandler(delivery.cmd, delivery.text, delivery.State());
      else
        delivery.entry->receiveLuaFun(delivery.cmd, delivery.text, delivery.State());
    } catch (const std::exception& error) {
      Log::Error(error);
    }
  });
}

// ---- for developers ----

namespace {

bool Traces() { return Log::Level.load() >= Log::LogLevel::Debug; }

template <class D>
std::string TargetName(const D& handler) {
  const platform::Object* target = handler.Target();
  const platform::Type* type = target ? platform::FindType(*target) : nullptr;
  return type ? std::string(type->FullName()) : "";
}

}  // namespace

void DataAccess::PritAccessMes(const ErlEntry& entry, const ErlKVMessage& message) {
  if (!Traces()) return;
  const std::string name = entry.receiveFun ? TargetName(entry.receiveFun) : TargetName(entry.receiveLuaFun);
  if (name == "ErlConnectFactory") return;
  Log::Debug(fmt::format("<color=#00BFFF> {} </color> >>发送 >> {}  Cmd:{}    {}", name, message.id(),
                         message.Cmd(), LogText(message)));
}

void DataAccess::PritReceiveMes(const ErlEntry& entry, const ErlKVMessage& message,
                                NetDef::ReceiveFunState state) {
  if (!Traces()) return;
  const std::string name = TargetName(entry.receiveFun);
  if (name == "ErlConnectFactory") return;
  Log::Debug(fmt::format("<color=#19FF2EFF> {} </color> >>接收 >> {}  Cmd:{}  [state: {}]   {}", name,
                         message.id(), message.Cmd(), platform::NameOf(state), LogText(message)));
}

void DataAccess::PritNoticMes(const SendSocketFun&, const ErlKVMessage& message) {
  if (!Traces()) return;
  Log::Debug(fmt::format("<color=#C7FF6FFF> 广播 >> Cmd:{}{} </color>", message.Cmd(), LogText(message)));
}

void DataAccess::clear() {
  HOTFIX(this);
  _list.clear();
}

void DataAccess::AddCSMessage(const std::string& cmd, RecordFactory callback) {
  HOTFIX(this, cmd, callback);
  csMessages[cmd] = std::move(callback);
}

void DataAccess::AddCSNotifyMessage(const std::string& cmd, SendSocketFun func) {
  HOTFIX(this, cmd, func);
  CSNotifyList[cmd] = std::move(func);
}

void DataAccess::AddFilterReconnect(const std::string& cmd) {
  HOTFIX(this, cmd);
  filterReconnect.insert(cmd);
}

DESCRIBE_ENUM(NetDef::ReceiveFunState, Ok, Error, ErrorFix, SystemError)
DESCRIBE(DataAccess, PortHandler) {
  d.type.construct = nullptr;  // scripts can't construct one
  LOCALS(defaultHandle, luaNotifyHandler, sendHeartBeatHandler, receiveHeartBeatHandler, connectErrorHandler,
         _removeReConnectFinishEvent);
  METHODS(getInstance, DestroySelf, HasEntry, clear, AddCSMessage, AddCSNotifyMessage, AddFilterReconnect,
          reconnect, reaccessAll);
}
