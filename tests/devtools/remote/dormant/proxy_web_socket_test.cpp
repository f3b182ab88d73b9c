#include "devtools/remote/dormant/proxy_web_socket.h"

#include <gtest/gtest.h>

#include <thread>

#include "base/clock.h"
#include "net/connect_manager.h"
#include "support/python_server.h"

using platform::Make, platform::Shared;

namespace {

// A server that greets each connection with "hello", then sends, in two messages, how many bytes all earlier
// connections have sent.
constexpr const char* kCounter = R"(
import asyncio, websockets
total = 0
async def count(socket):
    global total
    async with turn:
        try:
            for message in ("hello", b"had ", b"%d." % total): await socket.send(message)
        except websockets.ConnectionClosed: pass
        try:
            async for message in socket: total += len(message)
        except websockets.ConnectionClosed: pass
async def main():
    global turn
    turn = asyncio.Lock()
    server = await websockets.serve(count, "127.0.0.1", 0)
    print(server.sockets[0].getsockname()[1])
    await asyncio.Future()
asyncio.run(main()))";

void PumpUntil(const std::function<bool()>& holds) {
  for (const double end = platform::SteadySeconds() + 30; !holds();) {
    if (platform::SteadySeconds() > end) throw std::runtime_error("waited in vain");
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
    ConnectManager::manager().Update(0);
  }
}

bool Connects(MyProxyWebSocket& socket) {
  std::optional<bool> outcome;
  socket.BeginConnect([&] { outcome = true; }, [&] { outcome = false; });
  PumpUntil([&] { return outcome.has_value(); });
  return *outcome;
}

std::string Greeting(MyProxyWebSocket& socket) {
  std::string text;
  PumpUntil([&] {
    char piece[4] = "";
    text.append(piece + 1, std::size_t(socket.Receive(piece, 1, 3)));
    return text.ends_with('.');
  });
  return text;
}

TEST(ProxyWebSocket, IsAStreamWhoseLastBytesLeaveAfterItsOwnerLetsGo) {
  const PythonServer server(kCounter);
  Shared<MyProxyWebSocket> socket = Make<MyProxyWebSocket>("127.0.0.1", server.Port());
  ASSERT_TRUE(Connects(*socket));
  EXPECT_EQ(Greeting(*socket), "had 0.");
  for (int i = 0; i < 200; ++i) socket->Send(std::string(100, 'x'), 0, 100);
  socket->Close();
  EXPECT_THROW(socket->Send("x", 0, 1), platform::SocketError);

  socket = Make<MyProxyWebSocket>("127.0.0.1", server.Port());
  ASSERT_TRUE(Connects(*socket));
  EXPECT_EQ(Greeting(*socket), "had 20000.");
}

TEST(ProxyWebSocket, TellsOfAFailureInWhichItMayBeDropped) {
  const int closedPort = platform::TcpListener({.address = {127, 0, 0, 1}}).Port();
  Shared<MyProxyWebSocket> socket = Make<MyProxyWebSocket>("127.0.0.1", closedPort);
  socket->BeginConnect([] { ADD_FAILURE() << "connected"; }, [&] { socket = nullptr; });
  PumpUntil([&] { return !socket; });
}

}  // namespace
