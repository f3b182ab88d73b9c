/*
 * Sends the game's requests to one server and brings the answers back in the form the caller asked
 * for. SendSocket and LuaSendSocket number a message, wrap the caller's handler in an adapter and
 * pass both to ConnectManager; Access and Send pass the message on as it is. TrySendNetData and
 * TryRecvNetData drive the waiting requests and the incoming data. The address and the state flags
 * are static, so all handlers share them.
 */
#include "net/game_net_base.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/hotfix.h"
#include "base/methods.h"
#include "core/log.h"
#include "net/connect_manager.h"
#include "net/net_monitor.h"

using platform::Any;
using platform::Ref;

std::string GameNetBase::Ip;
int GameNetBase::Port = 0;
bool GameNetBase::isCounectEd = false, GameNetBase::isLogin = false, GameNetBase::isReCounecting = false,
     GameNetBase::isUidOk = false;
// These stop only TrySendNetData and TryRecvNetData; SendSocket, LuaSendSocket, Access and Send
// don't look at them.
bool GameNetBase::isDropSend = false, GameNetBase::isDropRecv = false;
float GameNetBase::recvNetDelay = 0, GameNetBase::currRecvNetDelay = 0;
std::unordered_map<const platform::Type*, platform::Shared<GameNetBase>> GameNetBase::mNetHandlerDic;

// Makes one handler for each type, on first use. The reference into the map stays valid if making
// it adds other handlers, as unordered_map doesn't move its elements. A type that is no
// GameNetBase throws std::bad_cast and leaves an empty entry, so the next call tries again.
platform::Shared<GameNetBase> GameNetBase::getNet(const platform::Type& type) {
  platform::Shared<GameNetBase>& net = mNetHandlerDic[&type];
  if (!net) net = platform::Shared<GameNetBase>(&dynamic_cast<GameNetBase&>(*type.Make()));
  return net;
}

void GameNetBase::Dispose() {
  HOTFIX();
  mNetHandlerDic.clear();
}

// The caller's message therefore gets the number too, although SendSocket and LuaSendSocket take
// it as const.
void GameNetBase::Number(ErlKVMessage msg) {  // by value: copies share one message
  msg.setId(ConnectCount::getInstance().number());
  msg.addValue("", ErlInt(msg.id()));
}

namespace {

// Turns either form of answer into a command, a content and a state for the caller. A reply of any
// other kind is dropped without a call.
void Answer(const SendSocketFun& receive, const Any& reply, int state) {
  using State = NetDef::ReceiveFunState;
  if (const auto* message = reply.As<const ErlKVMessage>()) {
    constexpr const char* kKeys[] = {"msg", "err", "errFix"};
    // Checked first because state is the index into kKeys below; SystemError, 3, would lie past
    // its end.
    if (state < int(State::Ok) || state > int(State::ErrorFix))
      return receive(message->Cmd(), "SystemError", state);
    if (!receive) throw std::invalid_argument("SendSocketFun is null");
    const ErlType content = message->getValue(kKeys[state]);
    // State 1 reads "err" and passes it on only if it is a tuple, else an empty Any. State 0
    // passes on whatever "msg" holds.
    const bool given = state == int(State::Ok) || content.As<ErlArray>();
    receive(message->Cmd(), given ? content.ToAny() : Any(), state);
  } else if (const auto* record = reply.As<const std::vector<Any>>()) {  // {command, key, record}
    // A missing record becomes the text "SystemError", but the state stays as it came.
    receive(record->at(0).Get<std::string_view>(), record->at(2) ? record->at(2) : Any("SystemError"), state);
  }
}

}  // namespace

void GameNetBase::SendSocket(const ErlKVMessage& msg, const SendSocketFun& receive) {
  HOTFIX(msg, receive);
  Number(msg);
  // Holds a copy of receive, since the answer comes after this function has returned.
  const auto adapter = [receive](Ref<Connect>, const Any& reply, int state) {
    Answer(receive, reply, state);
  };
  ConnectManager::manager().sendMessage(Ip, Port, msg, adapter, {});
  ConnectManager::manager().NetEvent->DispatchEvent(eQNNetEvent::AccessMsg, {msg});
}

void GameNetBase::LuaSendSocket(const ErlKVMessage& msg, const SendSocketFun& receive) {
  HOTFIX(msg, receive);
  Number(msg);
  const auto adapter = [receive](std::string_view cmd, std::string_view text, int state) {
    // Unlike in SendSocket, a request without a handler is fine here: its answer is ignored.
    if (receive) receive(cmd, text, state);
  };
  ConnectManager::manager().sendMessage(Ip, Port, msg, {}, adapter);
  ConnectManager::manager().NetEvent->DispatchEvent(eQNNetEvent::AccessMsg, {msg});
  TolvekCore::net::NetMonitor::SendMessage(msg);
}

int GameNetBase::GetNetState() {
  HOTFIX();
  return ConnectManager::manager().getConnectStatus(Ip, Port);
}
std::int64_t GameNetBase::GetPing() {
  HOTFIX();
  return ConnectManager::manager().ping(Ip, Port);
}

// Gives the position of msg_state in kStates, which must keep the order of ReceiveFunState:
// "errFix" gives 2, as ErrorFix does. For the command "echo" an unknown state counts as Ok; for
// others it throws.
int GameNetBase::GetMessageState(std::string_view cmd, std::string_view msg_state) {
  HOTFIX(cmd, msg_state);
  constexpr std::string_view kStates[] = {"msg", "err", "errFix", "r_err"};
  const auto known = std::ranges::find(kStates, msg_state);
  if (known != std::end(kStates)) return int(known - kStates);
  if (cmd == "echo") return int(NetDef::ReceiveFunState::Ok);
  throw std::runtime_error(fmt::format("{0}未知的消息状态{1}", cmd, msg_state));
}

void GameNetBase::TrySendNetData() {
  HOTFIX();
  const auto& factory = ConnectManager::manager().factory;
  if (isDropSend || !factory || factory->connectArray.empty()) return;
  // Sends the waiting requests over the first connection only.
  DataAccess::getInstance().reaccessAll(Ref<Connect>(factory->connectArray[0].Get()).As<ErlConnect>());
}

void GameNetBase::TryRecvNetData() {
  HOTFIX();
  const auto factory = ConnectManager::manager().factory;
  if (!isDropRecv && factory) factory->ReceiveAndParse();
}

// Takes no new number, so msg goes out with the id it already has. Without a handler the answer
// goes to Receive and from there to Read.
void GameNetBase::Access(const ErlKVMessage& msg, ReceiveFun receive, ReceiveLuaFunc receiveLuaFun) {
  HOTFIX(this, msg, receive, receiveLuaFun);
  if (!receive) receive = {this, &GameNetBase::Receive};
  ConnectManager::manager().sendMessage(Ip, Port, msg, receive, receiveLuaFun);
  ConnectManager::manager().NetEvent->DispatchEvent(eQNNetEvent::AccessMsg, {msg, this});
}

// Leaves both handlers empty, so an answer would reach nobody, and raises SendMsg instead of
// AccessMsg.
void GameNetBase::Send(const ErlKVMessage& msg) {
  HOTFIX(this, msg);
  ConnectManager::manager().sendMessage(Ip, Port, msg, {}, {});
  ConnectManager::manager().NetEvent->DispatchEvent(eQNNetEvent::SendMsg, {msg});
}

void GameNetBase::Receive(Ref<Connect>, const Any& obj, int) {
  try {
    // The state is not passed on, so Read has to tell an error from the message itself. It gets
    // null when the answer is a record.
    Read(obj.As<const ErlKVMessage>());
  } catch (const std::exception& error) {
    TolvekCore::Log::LogFatal(error);
  }
}

DESCRIBE(GameNetBase, platform::SharedObject) {
  CONSTRUCTORS(());
  METHODS(SendSocket, LuaSendSocket, GetNetState, GetPing, GetMessageState, TrySendNetData, TryRecvNetData,
          Dispose, Access, Send);
  STATICS(Ip, Port, isCounectEd, isLogin, isReCounecting, isUidOk, isDropSend, isDropRecv, recvNetDelay,
          currRecvNetDelay);
}
