#include "net/connect_factory.h"

#include <algorithm>
#include <charconv>
#include <chrono>
#include <limits>

#include "base/hotfix.h"
#include "base/log.h"
#include "base/methods.h"
#include "core/time_kit.h"
#include "net/connect_manager.h"
#include "net/game_net_base.h"

using platform::Ref;
using platform::Shared;
using TolvekCore::TimeKit;

bool ConnectFactory::isSocketParseThread = true;

void ConnectFactory::Initialize() {
  if (!isSocketParseThread) return;
  thread = std::jthread([this](std::stop_token ends) {
    while (!ends.stop_requested()) {
      platform::Guarded([this] { receive(); }, "socket thread");
      std::this_thread::sleep_for(std::chrono::milliseconds(16));
    }
  });
}

void ConnectFactory::Release() {
  thread = {};
  for (const Shared<Connect>& connect : std::exchange(connectArray, {})) connect->Dispose();
}

Shared<Connect> ConnectFactory::openConnect(const std::string& address, int port) {
  auto connect = platform::Make<Connect>();
  connect->open(address, port);
  return connect;
}

Shared<Connect> ConnectFactory::newConnect(const std::string& address, int port, CallBackHandle callBack) {
  HOTFIX(this, address, port, callBack);
  const Shared<Connect> connect = openConnect(address, port);
  connect->CallBack = std::move(callBack);
  std::lock_guard lock(lock_);
  connectArray.push_back(connect);
  return connect;
}

Ref<Connect> ConnectFactory::checkInstance(std::string_view address, int port) const {
  HOTFIX(this, address, port);
  const auto found =
      std::find_if(connectArray.rbegin(), connectArray.rend(),
                   [&](const Shared<Connect>& connect) { return connect->isSameConnect(address, port); });
  return found == connectArray.rend() ? nullptr : found->Get();
}

void ConnectFactory::removeConnect(Ref<Connect> connect) {
  HOTFIX(this, connect);
  std::lock_guard lock(lock_);
  std::erase_if(connectArray, [&](const Shared<Connect>& one) { return one.Get() == connect.Get(); });
}

void ConnectFactory::closeConnect(std::string_view address, int port) {
  HOTFIX(this, address, port);
  ForEach([&](Connect& connect) {
    if (connect.Active() && !connect.isSameConnect(address, port)) return;
    removeConnect(&connect);
    connect.Dispose();
  });
}

void ConnectFactory::closeAllConnects() {
  HOTFIX(this);
  GameNetBase::isUidOk = false;
  ForEach([this](Connect& connect) {
    removeConnect(&connect);
    connect.Dispose();
  });
}

void ConnectFactory::run() {
  HOTFIX(this);
  if (!isSocketParseThread) receive();
  ForEach([](Connect& connect) { connect.Update(); });
  if (++pingtime; pingDelay > 0 && pingtime % pingDelay == 0) ping();
  if (pingtime == std::numeric_limits<std::int32_t>::max()) pingtime = 0;
}

void ConnectFactory::receive() {
  HOTFIX(this);
  if (!GameNetBase::isDropRecv && GameNetBase::recvNetDelay <= 0) receiveImmediately();
}

void ConnectFactory::receiveImmediately() {
  HOTFIX(this);
  std::lock_guard lock(lock_);
  for (auto connect = connectArray.rbegin(); connect != connectArray.rend(); ++connect) (*connect)->receive();
}

void ConnectFactory::ReceiveAndParse() {
  receiveImmediately();
  ForEach([](Connect& connect) { connect.HandleFrames(); });
}

void ConnectFactory::ping() {
  HOTFIX(this);
  const std::int64_t now = TimeKit::CurrentTimeMillis();
  ForEach([&](Connect& connect) {
    if (!connect.Active()) return;
    if (connect.PingTime != 0) {
      connect.ping = now - connect.PingTime;  // the wait so far: no answer yet
      return;
    }
    connect.PingTime = now;
    TolvekCore::ByteBuffer body(std::string("\0\1\1", 3));
    connect.send(body);
  });
}

Shared<Connect> ErlConnectFactory::openConnect(const std::string& address, int port) {
  auto connect = platform::Make<ErlConnect>();
  connect->open(address, port);
  connect->portHandler = Shared<PortHandler>(&DataAccess::getInstance());
  return connect;
}

void ErlConnectFactory::ping() {
  HOTFIX(this);
  const std::int64_t now = TimeKit::CurrentTimeMillis();
  ForEach([&](Connect& connect) {
    if (!connect.Active()) {
      if (const auto& tell = DataAccess::getInstance().sendHeartBeatHandler) tell();
      return;
    }
    connect.PingTime = now;
    ErlKVMessage echo("echo");
    echo.setId(ConnectCount::getInstance().number());
    echo.addValue("", ErlInt(echo.id()));
    ConnectManager::manager().MainThreadInvoke(
        [self = Ref<ErlConnectFactory>(this), to = Ref<Connect>(&connect).As<ErlConnect>(), echo] {
          DataAccess& requests = DataAccess::getInstance();
          requests.access(to, echo, {self.Get(), &ErlConnectFactory::pingHandle}, {});
          if (requests.sendHeartBeatHandler) requests.sendHeartBeatHandler();
          ConnectManager::manager().NetEvent->DispatchEvent(eQNNetEvent::AccessMsg, {echo});
        });
  });
}

void ErlConnectFactory::PingAfterPause() {
  firstAfterPause_ = ConnectCount::getInstance().seeNumber();
  ping();
}

void ErlConnectFactory::pingHandle(Ref<Connect> erlConnect, const platform::Any& erlMessage, int state) {
  const auto* message = erlMessage.As<const ErlKVMessage>();
  const bool isOld = message && message->id() < firstAfterPause_;
  if (!isOld) erlConnect->ping = TimeKit::CurrentTimeMillis() - erlConnect->PingTime;
  if (state != int(NetDef::ReceiveFunState::Ok) || !message) return;
  const ErlType time = message->getValue("time");
  if (!time.isTag(ErlInt::TAG) || time.ValueLong() < 1) return;
  if (const auto& tell = DataAccess::getInstance().receiveHeartBeatHandler) tell(time.ValueLong());
  if (!isOld) TimeKit::UpdateServerTimeNow(time.ValueLong());
}

platform::Ref<Connect> ConnectFactory::getConnect(const std::string& address, int port,
                                                  CallBackHandle callBack) const {
  HOTFIX(this, address, port, callBack);
  return checkInstance(address, port);
}

DESCRIBE(ConnectFactory, platform::SharedObject) {
  d.type.construct = nullptr;  // scripts can't construct one
  LOCALS(connectArray, pingDelay);
  READ_ONLY(connectArray);
  METHODS(newConnect, getConnect, checkInstance, removeConnect, closeConnect, closeAllConnects, ping, run,
          receive, receiveImmediately);
  STATICS(isSocketParseThread);
}
DESCRIBE(ErlConnectFactory, ConnectFactory) {
  d.type.construct = nullptr;  // scripts can't construct one
}
