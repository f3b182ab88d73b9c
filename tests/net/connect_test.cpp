#include "net/connect_manager.h"

#include <gtest/gtest.h>

#include "base/clock.h"
#include "net/game_net_base.h"

namespace {

using platform::Ref;
using platform::TcpListener;
using TolvekCore::ByteBuffer;

platform::EndPoint Loopback(const char* host) { return platform::ResolveHost(host, 0).at(0); }

std::unique_ptr<TcpListener> ListenAt(const char* host, int port) {
  platform::EndPoint at = Loopback(host);
  at.port = port;
  return std::make_unique<TcpListener>(at);
}

template <class F>
bool PumpUntil(F&& done) {
  const double end = platform::SteadySeconds() + 5;
  while (!done() && platform::SteadySeconds() < end) ConnectManager::manager().Update(0);
  return done();
}

TEST(SocketConnecter, FirstToConnectWins) {
  const struct {
    bool v4, v6;
    const char* winner;
  } cases[] = {{true, false, "127.0.0.1"}, {false, true, "::1"}, {true, true, "::1"}, {false, false, "none"}};
  for (const auto& c : cases) {
    const auto v4 = ListenAt("127.0.0.1", 0), v6 = ListenAt("::1", v4->Port());
    const int closed = [] { return ListenAt("127.0.0.1", 0)->Port(); }();
    std::vector<platform::EndPoint> addresses{Loopback("::1"), Loopback("127.0.0.1"), Loopback("127.0.0.1")};
    addresses[0].port = c.v6 ? v4->Port() : closed;
    addresses[1].port = c.v4 ? v4->Port() : closed;

    const auto connecter = platform::Make<SocketConnecter>();
    std::string messages, winner;
    connecter->messageEvent = [&](std::string message) { messages += message + "\n"; };
    connecter->ConnectTcpSocketAsync(addresses, [&](std::unique_ptr<platform::TcpSocket> socket) {
      winner = socket ? socket->Remote().Address() : "none";
    });
    EXPECT_TRUE(PumpUntil([&] { return !winner.empty(); }));
    EXPECT_EQ(winner, c.winner) << messages;
  }
}

TEST(ProxyTcpSocket, AnUnknownNameFailsLikeAnAddressThatNobodyAnswers) {
  const auto listener = ListenAt("127.0.0.1", 0);
  const int closed = [] { return ListenAt("127.0.0.1", 0)->Port(); }();
  const std::tuple<const char*, int, const char*> cases[] = {{"127.0.0.1", listener->Port(), "connected"},
                                                             {"127.0.0.1", closed, "failed"},
                                                             {"no..name", 1, "failed"}};
  for (const auto& [host, port, expected] : cases) {
    const auto socket = platform::Make<ProxyTcpSocket>(host, port);
    std::string outcome;
    socket->BeginConnect([&] { outcome = "connected"; }, [&] { outcome = "failed"; });
    EXPECT_TRUE(PumpUntil([&] { return !outcome.empty(); }));
    EXPECT_EQ(outcome, expected) << host;
  }
}

// The framing of the base class, which no connection of the game uses.
TEST(Connect, BodiesBehindALengthPrefix) {
  const auto listener = ListenAt("127.0.0.1", 0);
  auto connect = platform::Make<Connect>();
  connect->open("127.0.0.1", listener->Port());
  std::unique_ptr<platform::TcpSocket> server;
  ASSERT_TRUE(PumpUntil([&] {
    if (!server) server = listener->Accept(0);
    return server && connect->Active();
  }));

  struct Listener : PortHandler {
    std::string got;
    bool receive(Connect&, ByteBuffer& data, std::int64_t) override {
      got += std::string(data.Unread()) + ";";
      return true;
    }
  };
  const auto port = platform::Make<Listener>();
  std::string& got = port->got;
  connect->portHandler = port;
  for (const std::string& text : {std::string("hello"), std::string(300, 'x'), std::string(20000, 'y')}) {
    ByteBuffer body;
    body.writeBytes(text);
    connect->send(body);  // the server sends it back unchanged
    std::string frame;
    const std::size_t size = connect->createDataByHead(body).Unread().size();
    while (frame.size() < size && server->WaitReadable(5)) {
      char piece[4096];
      frame.append(piece, server->Receive(piece));
    }
    server->SendAll(frame);
    got.clear();
    PumpUntil([&] {
      connect->receive();
      connect->Update();
      return !got.empty();
    });
    EXPECT_EQ(got, text + ";");
  }
  server->SendAll("\x05");  // no valid length begins with 5
  PumpUntil([&] {
    connect->receive();
    connect->Update();
    return !connect->Active();
  });
  EXPECT_FALSE(connect->socket);
}

TEST(ErlConnect, KeyStreams) {
  ErlConnect::ChallengeCode ours = ErlConnect::getPK(-5), theirs = ErlConnect::getPK(-5);
  const std::string text(100, 'x');
  ByteBuffer first(text), second(text);
  ErlConnect::encryptionCode(first, ours);
  ErlConnect::encryptionCode(second, ours);
  EXPECT_FALSE(first.equals(second));  // each frame has a key of its own
  EXPECT_EQ(ErlConnect::encryptionCode(first, theirs).toArray(), text);
  EXPECT_EQ(ErlConnect::encryptionCode(second, theirs).toArray(), text);
}

TEST(ConnectCount, WrapsToOne) {
  ConnectCount count;
  EXPECT_EQ(count.seeNumber(), 2);
  EXPECT_EQ(count.number(), 2);
  EXPECT_EQ(count.number(), 3);
  ConnectCount late(0x7FFFFFFE);
  EXPECT_EQ(late.number(), 0x7FFFFFFF);
  EXPECT_EQ(late.seeNumber(), 1);
  EXPECT_EQ(late.number(), 1);
}

}  // namespace
