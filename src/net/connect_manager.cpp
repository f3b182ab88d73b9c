#include "net/connect_manager.h"

#include "base/hotfix.h"
#include "base/methods.h"
#include "core/time_kit.h"
#include "net/game_net_base.h"
#include "net/terms/erl_helper.h"

using platform::Ref;
using platform::Shared;

Shared<ConnectManager> ConnectManager::_manager;

ConnectManager& ConnectManager::manager() {
  HOTFIX();
  if (!_manager) _manager = platform::Make<ConnectManager>();
  return *_manager;
}

// Fills the slots of lower folders, which ask the link for the time and for waiting requests.
static void AnswerLowerFolders() {
  using TolvekCore::ErlHelper;
  TolvekCore::TimeKit::Realtime = [] { return ConnectManager::manager().RealtimeSinceStartup; };
  ErlKVMessage::RequestedCmd = [](int id) {
    const auto entry = DataAccess::getInstance().FindEntry(id, false);
    return entry ? entry->key : std::string();
  };
  ErlHelper::NextSerial = [] { return ConnectCount::getInstance().seeNumber(); };
  ErlHelper::IsPending = [](int serial) { return DataAccess::getInstance().HasEntry(serial); };
  ErlHelper::Send = &GameNetBase::LuaSendSocket;
}

void ConnectManager::init() {
  HOTFIX(this);
  if (factory) return;
  AnswerLowerFolders();
  factory = platform::Make<ErlConnectFactory>();
  factory->Initialize();
}

void ConnectManager::release() {
  HOTFIX(this);
  if (factory) factory->Release();
}

void ConnectManager::DestroySelf() {
  HOTFIX(this);
  mainThreadInvoke.Clear();
  CloseAllConnects();
  factory = nullptr;
  GameNetBase::isCounectEd = false;
  _manager = nullptr;
}

void ConnectManager::Update(float time) {
  constexpr float kPause = 2;  // seconds
  const Shared<ConnectManager> self(this);  // an action may drop the manager
  const bool wasPaused = RealtimeSinceStartup > 0 && time - RealtimeSinceStartup > kPause;
  mainThreadInvoke.Run();
  RealtimeSinceStartup = time;
  const Shared<ErlConnectFactory> running = factory;
  if (running && wasPaused) running->PingAfterPause();
  if (running) running->run();
}

void ConnectManager::sendMessage(std::string_view address, int port, const ErlKVMessage& message,
                                 ReceiveFun handle, ReceiveLuaFunc receiveLuaFun,
                                 std::vector<platform::Any> argus) {
  DataAccess::getInstance().access(Find(address, port), message, handle ? std::move(handle) : messageHandle,
                                   std::move(receiveLuaFun), std::move(argus));
}

Ref<ErlConnect> ConnectManager::Find(std::string_view address, int port) const {
  return getInstance(address, port).As<ErlConnect>();
}

Ref<Connect> ConnectManager::getInstance(std::string_view address, int port, CallBackHandle callBack) const {
  HOTFIX(this, address, port, callBack);
  return factory ? factory->checkInstance(address, port) : nullptr;
}

int ConnectManager::getConnectStatus(std::string_view address, int port) const {
  HOTFIX(this, address, port);
  const Ref<ErlConnect> connect = Find(address, port);
  if (!connect) return 1;
  return connect->isActive() ? 0 : 2;
}

std::int64_t ConnectManager::ping(std::string_view address, int port) const {
  HOTFIX(this, address, port);
  const Ref<ErlConnect> connect = Find(address, port);
  return connect ? connect->ping : 0;
}

void ConnectManager::CloseAllConnects() {
  HOTFIX(this);
  if (factory) factory->closeAllConnects();
}

DESCRIBE_ENUM(eQNNetEvent, ConnectedDis, ConnectStart, ConnectSuccessPre, ConnectSuccessComplete, Reconnect,
              SendMsg, AccessMsg, ReceiveMsg, ReceiveGlobalMsg, ReceiveMsgError)
DESCRIBE(ConnectManager, platform::SharedObject) {
  d.type.construct = nullptr;  // scripts can't construct one
  LOCALS(NetEvent, RealtimeSinceStartup, factory, messageHandle);
  READ_ONLY(factory);
  METHODS(manager, init, release, DestroySelf, getConnectStatus, getInstance, ping, CloseAllConnects);
}
