// Which listeners get an answer or a push, and in which form.
#include <gtest/gtest.h>

#include <list>

#include "base/scoped_value.h"
#include "net/connect_manager.h"
#include "net/game_net_base.h"
#include "net/net_monitor.h"
#include "support/caught_game_log.h"
#include "support/played_socket.h"

namespace {

using platform::Any;
using platform::Ref;
using platform::Shared;

struct Army : platform::SharedObject, TolvekCore::IErlMessage {
  int size = 0;
  ErlKVMessage ToErlKVMessage() const override { return ErlKVMessage(); }
  ErlArray ToErlArray() const override { return ErlArray::Of(ErlInt(size)); }
  void Deserialize(const ErlType& erlType) override { size = erlType[0].ValueInt(); }
};

std::string ToText(const Any& content) {
  if (const auto* message = content.As<const ErlKVMessage>()) return message->toJsonString();
  if (const auto* tuple = content.As<const ErlArray>()) return tuple->getValueString();
  if (const auto* list = content.As<const std::vector<Any>>()) return ToText(list->at(2));
  if (const auto* army = content.As<Army>()) return "army of " + std::to_string(army->size);
  return content.ToString();
}

TolvekCore::ByteBuffer Reply(const char* state, int id, const char* cmd, const char* key,
                             const ErlType& value) {
  ErlKVMessage message(state);
  message.addValue("id", ErlInt(id));
  message.addValue("cmd", ErlString(cmd));
  message.addValue(key, value);
  TolvekCore::ByteBuffer data;
  message.bytesWrite(data);
  return data;
}

class Delivery : public testing::Test {
 protected:
  ~Delivery() override {
    DataAccess::getInstance().DestroySelf();
    ConnectManager::manager().DestroySelf();
  }

  // Sends the reply {5} and returns what each of `listeners` gets; then forgets all of them.
  std::string Deliver(std::string_view listeners, const char* state, int id) {
    DataAccess& requests = DataAccess::getInstance();
    std::string got;
    const auto listens = [&](std::string_view who) { return listeners.find(who) != listeners.npos; };
    const auto tell = [&](const char* who, const Any& content, int state) {
      got += who + (" " + ToText(content)) + " " + std::to_string(state) + ";";
    };
    const auto listener = [&](const char* who) {
      return SendSocketFun(
          [=](std::string_view, const Any& content, int state) { tell(who, content, state); });
    };
    if (listens("record"))
      requests.AddCSMessage("army", [] { return Shared<platform::SharedObject>(new Army); });
    if (listens("own")) requests.AddCSNotifyMessage("army", listener("own"));
    if (listens("all")) requests.defaultHandle = listener("all");
    if (listens("notified")) requests.luaNotifyHandler = listener("notified");

    ErlKVMessage request("army");
    request.setId(7);
    ReceiveFun program;
    ReceiveLuaFunc script;
    if (listens("program"))
      program = [=](Ref<Connect>, const Any& obj, int state) { tell("program", obj, state); };
    if (listens("script"))
      script = [=](std::string_view, std::string_view text, int state) { tell("script", text, state); };
    requests.access(nullptr, request, program, script);

    const char* key = state == std::string("r_ok") ? "msg" : "r_err";
    TolvekCore::ByteBuffer data = Reply(state, id, "army", key, ErlArray::Of(ErlInt(5)));
    const auto connect = platform::Make<Connect>();
    EXPECT_TRUE(requests.receive(*connect, data, 0));
    connect->Update();
    requests.DestroySelf();
    return got;
  }

  // Opens a connection on which pushes with armies of these sizes wait for the next Update.
  void Receive(std::initializer_list<int> sizes) {
    std::string& stream = streams_.emplace_back();
    for (const int size : sizes) {
      const auto push = Reply("r_ok", -1, "army", "msg", ErlArray::Of(ErlInt(size)));
      stream += PlayedServer().Frame(ErlConnect::kKv, push.Unread());
    }
    const auto socket = platform::Make<PlayedSocket>();
    ConnectManager::manager().factory->connectArray.push_back(
        PlayedSocket::Open(socket, Shared<PortHandler>(&DataAccess::getInstance())));
    socket->incoming = stream;
  }

 private:
  std::list<std::string> streams_;
};

TEST_F(Delivery, GoesToWhoeverWaits) {
  const struct {
    std::string_view listeners, answer, failure;
  } answers[] = {
      {"program", "program {\"msg:[5]} 0;", "program {\"r_err:[5]} 3;"},
      {"script", "script return {5} 0;", "script  3;"},
      {"program script", "program {\"msg:[5]} 0;", "program {\"r_err:[5]} 3;"},
      {"record program", "program army of 5 0;", "program army of 0 3;"},
      {"record script", "script return {5} 0;", "script  3;"},
      {"record", "", ""},
  };
  for (const auto& c : answers) {
    EXPECT_EQ(Deliver(c.listeners, "r_ok", 7), c.answer) << c.listeners;
    EXPECT_EQ(Deliver(c.listeners, "r_bad", 7), c.failure) << c.listeners;
  }
  const struct {
    std::string_view listeners, push, failure;
  } pushes[] = {
      {"own all notified", "own {5} 0;all {5} 0;", "own {5} 3;"},
      {"all notified", "notified return {5} 0;", ""},
      {"record own", "own army of 5 0;", "own army of 0 3;"},
      {"record all notified", "all army of 5 0;", ""},
      {"record notified", "notified return {5} 0;", ""},
  };
  for (const auto& c : pushes) {
    EXPECT_EQ(Deliver(c.listeners, "r_ok", -1), c.push) << c.listeners;
    EXPECT_EQ(Deliver(c.listeners, "r_bad", -1), c.failure) << c.listeners;
  }
}

TEST_F(Delivery, NamesTheCommandOfWhatDoesNotFit) {
  DataAccess& requests = DataAccess::getInstance();
  requests.AddCSMessage("army", [] { return Shared<platform::SharedObject>(new Army); });
  requests.AddCSNotifyMessage("army", [](std::string_view, const Any&, int) { FAIL(); });
  const auto connect = platform::Make<Connect>();
  CaughtGameLog log;
  TolvekCore::ByteBuffer data = Reply("r_ok", -1, "army", "msg", ErlArray::Of());
  EXPECT_ANY_THROW(requests.receive(*connect, data, 0)) << "an army has a size";
  connect->Update();
  EXPECT_EQ(log.text, "Fatal:协议解析异常:army\n");
}

struct Monitor : TolvekCore::net::INetMonitorImpl {
  std::string told;
  void Tell(std::int64_t receiveId, const std::string& what) {
    told += std::to_string(receiveId) + " " + what + "\n";
  }
  void BeforeHandleMessage(std::int64_t id, std::int64_t dataSize, const platform::DateTime&) override {
    Tell(id, "received " + std::to_string(dataSize));
  }
  void BeforeParseMessage(std::int64_t id, std::string_view cmd, std::string_view state) override {
    Tell(id, std::string(cmd) + " " + std::string(state));
  }
  void AfterParseMessage(std::int64_t receiveId, int id, std::string_view entityKey,
                         std::string_view extraData, const ErlArray* erlArray) override {
    Tell(receiveId, std::to_string(id) + " " + std::string(entityKey) + " " + std::string(extraData) +
                        (erlArray ? erlArray->getValueString() : ""));
  }
  void BeforeInvokeMessage(std::int64_t id) override { Tell(id, "begins"); }
  void AfterInvokeMessage(std::int64_t id) override { Tell(id, "ends"); }
  void AfterHandleMessage(std::int64_t id, bool) override { Tell(id, "handled"); }
  void ReceiveHandleCompleted(std::int64_t id) override { Tell(id, "completed"); }
  void SendMessage(const ErlKVMessage&) override {}
};

TEST_F(Delivery, IsMonitoredWithoutSecrets) {
  DataAccess& requests = DataAccess::getInstance();
  std::string got;
  requests.luaNotifyHandler = [&](std::string_view, const Any& text, int) { got = text.ToString(); };
  requests.AddCSNotifyMessage("own", [](std::string_view, const Any&, int) {});
  const auto connect = platform::Make<ErlConnect>();
  connect->portHandler = Shared<PortHandler>(&requests);

  Monitor monitor;
  TolvekCore::net::NetMonitor::Impl = &monitor;
  const ErlArray msg = ErlArray::Of(ErlArray::Of(ErlAtom("token"), ErlString("abc")), ErlInt(5));
  for (const char* cmd : {"session", "own"}) {
    TolvekCore::ByteBuffer data = Reply("r_ok", -1, cmd, "msg", msg);
    connect->parseMessage(ErlConnect::kKv, data, cmd[0] == 'o', {});
  }
  connect->Update();
  TolvekCore::net::NetMonitor::Impl = nullptr;
  EXPECT_EQ(got, R"(return {{"token","abc"},5})");
  EXPECT_EQ(monitor.told,
            "0 received 60\n0 session r_ok\n0 0 msg return {{\"token\",\"***\"},5}\n0 handled\n"
            "1 received 56\n1 own r_ok\n1 -1 msg {{token,***},5}\n1 handled\n"
            "0 begins\n0 ends\n0 completed\n1 begins\n1 ends\n1 completed\n");
}

// The game runs without the socket thread.
class Deliveries : public Delivery {
 protected:
  Deliveries() { ConnectManager::manager().init(); }

 private:
  const platform::ScopedValue<bool> threaded_{ConnectFactory::isSocketParseThread, false};
};

// The record of a push receives further messages while its own is still being read.
TEST_F(Deliveries, KeepTheirOrderWhenARecordReceives) {
  DataAccess& requests = DataAccess::getInstance();
  requests.AddCSMessage("army", [] {
    GameNetBase::TryRecvNetData();
    return Shared<platform::SharedObject>(new Army);
  });
  std::string got;
  requests.AddCSNotifyMessage(
      "army", [&](std::string_view, const Any& army, int) { got += ToText(army).substr(8) + " "; });

  Receive({1, 2, 3});
  Receive({11, 12, 13});
  ConnectManager::manager().Update(0);
  EXPECT_EQ(got, "11 12 13 1 2 3 ") << "the newest connection comes first";
}

TEST_F(Deliveries, ArriveAlsoWhenAHandlerClosesTheConnection) {
  std::string got;
  DataAccess::getInstance().luaNotifyHandler = [&](std::string_view, const Any& text, int) {
    got += text.ToString() + " ";
    ConnectManager::manager().CloseAllConnects();
  };
  Receive({1, 2});
  ConnectManager::manager().Update(0);
  EXPECT_EQ(got, "return {1} return {2} ");
}

TEST_F(Delivery, MayEndTheSession) {
  DataAccess& requests = DataAccess::getInstance();
  int calls = 0;
  requests.luaNotifyHandler = [&](std::string_view, const Any&, int) {
    ++calls;
    DataAccess::getInstance().DestroySelf();
  };
  const auto connect = platform::Make<Connect>();
  for (int i = 0; i < 2; ++i) {
    TolvekCore::ByteBuffer data = Reply("r_ok", -1, "kicked", "msg", ErlInt(1));
    requests.receive(*connect, data, i);
  }
  connect->Update();
  EXPECT_EQ(calls, 1);
}

}  // namespace
