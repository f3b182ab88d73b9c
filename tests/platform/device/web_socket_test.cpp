/*
 * Drives a WebSocket by polling its events, once against an echo server and once against peers
 * that don't speak the protocol. Failures arrive as events, too, and a closing event ends each
 * connection that was closed here.
 */
#include "platform/device/web_socket.h"

#include <gtest/gtest.h>

#include <thread>

#include "base/clock.h"
#include "platform/device/socket.h"
#include "support/python_server.h"

using namespace platform;
using Event = WebSocket::Event;

// NextEvent doesn't wait, so this asks each millisecond, and throws after 30 seconds so that a
// missing event can't hang the test.
static Event Next(WebSocket& socket) {
  for (const double end = SteadySeconds() + 30; SteadySeconds() < end;) {
    if (auto event = socket.NextEvent()) return *event;
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  throw std::runtime_error("nothing happened");
}

TEST(WebSocket, GivesWholeMessagesInOrderAndClosesLast) {
  const WebSocketEcho echo;
  WebSocket socket("ws://127.0.0.1:" + std::to_string(echo.Port()));
  EXPECT_EQ(Next(socket).kind, Event::Opened);
  // The server speaks first, with a text that must be taken out before the echoes.
  EXPECT_EQ(Next(socket).kind, Event::Text);
  // A large message, an empty one and one with a zero byte must each come back whole, as one
  // binary event.
  const std::string messages[] = {std::string(900'000, 'x'), "", std::string("a\0b", 3)};
  for (const std::string& message : messages) EXPECT_TRUE(socket.Send(message));
  for (const std::string& message : messages) {
    const Event event = Next(socket);
    EXPECT_TRUE(event.kind == Event::Binary && event.data == message) << event.data.size();
  }
  socket.Close();
  EXPECT_FALSE(socket.Send("late"));
  EXPECT_EQ(Next(socket).kind, Event::Closed);
  EXPECT_EQ(socket.ReadyState(), WebSocket::State::Closed);
}

TEST(WebSocket, FailsOrGivesUpWithoutAPeerThatSpeaksIt) {
  WebSocket bad("http://127.0.0.1");
  EXPECT_EQ(Next(bad).kind, Event::Failed);

  TcpListener silent(ResolveHost("127.0.0.1", 0).at(0));
  WebSocket waiting("ws://127.0.0.1:" + std::to_string(silent.Port()));
  // The TCP connection stands, but the handshake is never answered, so the socket isn't open: Send
  // refuses, and Close still has to give its event.
  const auto accepted = silent.Accept(30);
  EXPECT_FALSE(waiting.Send("too early"));
  waiting.Close();
  EXPECT_EQ(Next(waiting).kind, Event::Closed);
}
