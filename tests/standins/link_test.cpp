// The whole link: the client's own classes against the server, over real sockets.
#include <gtest/gtest.h>

#include "base/clock.h"
#include "core/time_kit.h"
#include "net/connect_manager.h"
#include "net/game_net_base.h"
#include "standins/game_server.h"
#include "support/caught_game_log.h"

namespace {

using platform::Any;
using platform::Ref;

class Link : public testing::Test {
 protected:
  Link() {
    ConnectFactory::isSocketParseThread = false;
    ConnectManager::manager().init();
  }
  ~Link() override {
    DataAccess::getInstance().DestroySelf();
    ConnectManager::manager().DestroySelf();
  }

  template <class F>
  bool PumpUntil(F&& done) {
    const double end = platform::SteadySeconds() + 5;
    while (!done() && platform::SteadySeconds() < end) Pump();
    return done();
  }
  void Pump() {
    server.Update();
    ConnectManager::manager().Update(float(platform::SteadySeconds()));
  }
  platform::Shared<Connect> Connected() {
    const auto connect = ConnectManager::manager().factory->newConnect("127.0.0.1", server.Port(), {});
    EXPECT_TRUE(PumpUntil([] { return GameNetBase::GetNetState() == 0; }));
    return connect;
  }
  // Sends `cmd` and returns what the callback gets, as text.
  std::string Ask(const char* cmd) {
    std::string answer;
    GameNetBase::LuaSendSocket(ErlKVMessage(cmd), [&](std::string_view, const Any& text, int state) {
      answer = std::to_string(state) + text.ToString();
    });
    PumpUntil([&] { return !answer.empty(); });
    return answer;
  }

  CaughtGameLog log;
  GameServer server;
};

TEST_F(Link, AnswersReachTheirOwnCallers) {
  server.SetAnswers(
      R"({"login": {"msg": [1001, "Ann"]}, "tired": {"err": ["no food"]}, "broken": {"state": "r_bad"},
                        "large": {"msg": "xxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxx", "packed": true},
                        "torn": {"msg": 7, "fault": "torn"}, "slow": {"msg": 1, "delay": 0.05}, "quick": {"msg": 2}})");
  Connected();
  EXPECT_EQ(Ask("login"), R"(0return {1001,"Ann"})");
  EXPECT_EQ(Ask("tired"), R"(1return {"no food"})");
  EXPECT_EQ(Ask("broken"), "3");
  EXPECT_EQ(Ask("large"), R"(0return "xxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxx")");
  EXPECT_EQ(Ask("torn"), "0return 7");

  std::string order;
  for (const char* cmd : {"slow", "quick"}) {
    GameNetBase::SendSocket(ErlKVMessage(cmd), [&](std::string_view name, const Any& content, int state) {
      EXPECT_EQ(state, 0);
      order += std::string(name) + std::to_string(content.As<const ErlType>()->ValueInt());
    });
  }
  EXPECT_TRUE(PumpUntil([&] { return order.size() == 11; }));
  EXPECT_EQ(order, "quick2slow1");
}

TEST_F(Link, RequestsOutliveACutConnection) {
  server.SetAnswers(R"({"march": {"msg": 1, "fault": "cut"}, "look": {"msg": 2}, "chat": {"msg": 3}})");
  auto connect = Connected();
  int lost = 0;
  DataAccess::getInstance().connectErrorHandler = [&](int error) {
    EXPECT_NE(error, 0);
    ++lost;
  };
  std::string answers;
  const auto ask = [&](const char* cmd, const char* name) {
    GameNetBase::SendSocket(ErlKVMessage(cmd),
                            [&, name](std::string_view, const Any&, int) { answers += name; });
  };
  ask("march", "march ");
  ASSERT_TRUE(PumpUntil([&] { return connect->socket->PoolRead(0); }));  // half an answer
  for (int i = 0; i < 20; ++i) Pump();
  ask("look", "older look ");
  ask("chat", "chat ");
  ask("look", "newer look ");
  DataAccess::getInstance().AddFilterReconnect("chat");
  // Only sending tells that the server has gone.
  ASSERT_TRUE(PumpUntil([&] {
    ConnectManager::manager().factory->ping();
    return lost > 0;
  }));
  EXPECT_EQ(answers, "");
  EXPECT_EQ(GameNetBase::GetNetState(), 2);

  ConnectManager::manager().CloseAllConnects();
  EXPECT_EQ(GameNetBase::GetNetState(), 1);
  connect = Connected();
  DataAccess::getInstance().reconnect(Ref<Connect>(connect.Get()).As<ErlConnect>());
  EXPECT_TRUE(PumpUntil([&] { return answers.size() >= 17; }));
  EXPECT_EQ(answers, "march newer look ");
  EXPECT_EQ(lost, 1);
}

TEST_F(Link, PushesFindTheirHandlers) {
  Connected();
  std::string got;
  DataAccess& requests = DataAccess::getInstance();
  requests.luaNotifyHandler = [&](std::string_view cmd, const Any& text, int) {
    got += "script " + std::string(cmd) + text.ToString() + ";";
  };
  requests.defaultHandle = [&](std::string_view cmd, const Any&, int) {
    got += "all " + std::string(cmd) + ";";
  };
  requests.AddCSNotifyMessage("mail", [&](std::string_view, const Any& content, int state) {
    got += "mail " + std::string(content.As<const ErlType>()->ValueString().View()) + std::to_string(state) +
           ";";
    throw std::runtime_error("of one handler");
  });
  server.Push("mail", ErlString("hello"));
  server.Push("news", ErlInt(5));
  PumpUntil([&] { return got.find("news") != got.npos; });
  EXPECT_EQ(got, "mail hello0;script newsreturn 5;");
  EXPECT_NE(log.text.find("of one handler"), log.text.npos);
}

TEST_F(Link, ReceivingOnDemandAlsoParses) {
  Connected();
  log.text.clear();
  server.falseShare = 1;  // so that parsing logs an error
  server.Push("news", ErlInt(5));
  for (const double end = platform::SteadySeconds() + 5;
       log.text.empty() && platform::SteadySeconds() < end;) {
    server.Update();
    GameNetBase::TryRecvNetData();
  }
  EXPECT_NE(log.text, "");
}

TEST_F(Link, EachFalseFrameIsLogged) {
  server.SetAnswers(
      R"({"a": {"msg": "aaaaaaaaaaaaaaaaaaaaaaaaaaaaaa"}, "b": {"msg": "bbbbbbbbbbbbbbbbbbbbbbbbbbb", "packed": true}})");
  Connected();
  server.falseShare = 0.05;
  int sent = 0, whole = 0;
  for (int round = 0; round < 200; ++round) {
    for (const char* cmd : {"a", "b"}) {
      GameNetBase::LuaSendSocket(ErlKVMessage(cmd), [&, cmd](std::string_view, const Any& text, int state) {
        whole += state == 0 &&
                 text.ToString() == "return \"" + std::string(cmd[0] == 'a' ? 30 : 27, cmd[0]) + "\"";
      });
      ++sent;
    }
    Pump();
  }
  for (int i = 0; i < 200; ++i) Pump();
  int logged = 0;
  for (const char* what : {"crc is err", "damaged zlib stream"})
    for (std::size_t at = 0; (at = log.text.find(what, at)) != log.text.npos; ++at) ++logged;
  EXPECT_GT(server.falseFrames, 10);
  EXPECT_EQ(logged, server.falseFrames);
  EXPECT_GE(whole, sent - server.falseFrames);
}

TEST_F(Link, AThreadMayReceive) {
  ConnectManager::manager().DestroySelf();
  ConnectFactory::isSocketParseThread = true;
  ConnectManager::manager().init();
  server.SetAnswers(R"({"login": {"msg": 1}, "torn": {"msg": 2, "fault": "torn"}})");
  Connected();
  EXPECT_EQ(Ask("login"), "0return 1");
  EXPECT_EQ(Ask("torn"), "0return 2");
}

TEST_F(Link, ClockFollowsTheServer) {
  const auto connect = Connected();
  EXPECT_EQ(GameNetBase::GetPing(), -1);
  std::int64_t told = 0;
  DataAccess::getInstance().receiveHeartBeatHandler = [&](std::int64_t time) { told = time; };
  TolvekCore::TimeKit::UpdateServerTimeNow(0);
  for (int pump = 0; pump < 600 && !told; ++pump) Pump();
  PumpUntil([&] { return told; });
  EXPECT_GE(GameNetBase::GetPing(), 0);
  EXPECT_NEAR(double(TolvekCore::TimeKit::GetNowUnixTime()), double(platform::UnixMilliseconds() / 1000), 1);
}

TEST_F(Link, WhatLayUnreadDuringAPauseDoesNotSetTheClock) {
  const auto connect = Connected();
  int heard = 0, asked = 0;
  DataAccess::getInstance().receiveHeartBeatHandler = [&](std::int64_t) { ++heard; };
  server.onRequest = [&](const ErlKVMessage&) { ++asked; };
  TolvekCore::TimeKit::UpdateServerTimeNow(0);
  ConnectManager& manager = ConnectManager::manager();
  manager.factory->ping();
  manager.Update(manager.RealtimeSinceStartup);
  const double deadline = platform::SteadySeconds() + 20;
  while (!asked && platform::SteadySeconds() < deadline) server.Update();
  const float later = manager.RealtimeSinceStartup + 12;
  while (!heard && platform::SteadySeconds() < deadline) manager.Update(later);
  EXPECT_EQ(TolvekCore::TimeKit::serverTime, 0);
  EXPECT_TRUE(PumpUntil([&] { return heard == 2; }));  // a new ping went out at once
  EXPECT_EQ(asked, 2);
  EXPECT_NEAR(double(TolvekCore::TimeKit::serverTime), double(platform::UnixMilliseconds() / 1000), 1);
}

TEST_F(Link, OversizedRequestsHarmNothing) {
  server.SetAnswers(R"({"login": {"msg": 1}})");
  const auto connect = Connected();
  ErlKVMessage large("large");
  for (int i = 0; i < 9; ++i) large.addValue("part" + std::to_string(i), ErlString(std::string(8000, 'x')));
  EXPECT_ANY_THROW(GameNetBase::SendSocket(large, {}));
  TolvekCore::ByteBuffer body(std::string(65531, 'x'));
  EXPECT_ANY_THROW(Ref<Connect>(connect.Get()).As<ErlConnect>()->sendErl(body, 1, 1, 0, 1));
  EXPECT_EQ(Ask("login"), "0return 1");
}

TEST_F(Link, FailedAndClosedConnectsStayQuiet) {
  ConnectFactory& factory = *ConnectManager::manager().factory;
  int events = 0;
  ConnectManager::manager().NetEvent->AddEvent(eQNNetEvent::ConnectSuccessPre,
                                               [&](TolvekCore::EventArgs) { ++events; });
  factory.newConnect("127.0.0.1", server.Port(), {});
  factory.closeAllConnects();
  factory.newConnect("127.0.0.1", server.Port(), {});
  factory.closeConnect("another", 1);  // also closes what isn't active
  const int closed = [] {
    return platform::TcpListener(platform::ResolveHost("127.0.0.1", 0).at(0)).Port();
  }();
  factory.newConnect("127.0.0.1", closed, {});
  factory.newConnect("no..name", 1, {});  // unknown: like one that nobody answers
  for (int i = 0; i < 100; ++i) Pump();
  EXPECT_EQ(events, 0);
  EXPECT_EQ(GameNetBase::GetNetState(), 2);
  Connected();
  EXPECT_EQ(events, 1);
}

}  // namespace
