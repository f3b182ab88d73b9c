/*
 * Connects TCP sockets over the loopback within one process and checks when calls wait, return
 * nothing or throw. The main test follows one connection from connecting to closing and runs for
 * IPv4 and IPv6; the others cover failures and a disconnect from another thread.
 */
#include "platform/device/socket.h"

#include <gtest/gtest.h>

#include <cerrno>
#include <thread>

namespace platform {
namespace {

// Port 0 lets the system choose a free port, which the listener then tells through Port().
EndPoint Loopback(AddressFamily family, int port = 0) {
  return ResolveHost(family == AddressFamily::InterNetwork ? "127.0.0.1" : "::1", port).at(0);
}

// Receive may return only a part of what was sent, so this repeats it until count bytes are there.
// It returns fewer if nothing comes for 5 seconds.
std::string ReceiveAll(TcpSocket& socket, std::size_t count) {
  std::string all(count, '\0');
  std::size_t got = 0;
  while (got < count && socket.WaitReadable(5)) got += socket.Receive(std::span(all).subspan(got));
  return all.substr(0, got);
}

class Sockets : public testing::TestWithParam<AddressFamily> {};
INSTANTIATE_TEST_SUITE_P(, Sockets,
                         testing::Values(AddressFamily::InterNetwork, AddressFamily::InterNetworkV6));

TEST_P(Sockets, ConnectSendReceiveAndClose) {
  TcpListener listener(Loopback(GetParam()));
  TcpSocket client(GetParam());
  EXPECT_FALSE(client.Connected());
  // This only starts the connection; the client counts as connected once WaitWritable has seen it
  // finished.
  client.BeginConnect(Loopback(GetParam(), listener.Port()));
  auto server = listener.Accept(5);
  ASSERT_TRUE(server);
  ASSERT_TRUE(client.WaitWritable(5));
  EXPECT_FALSE(client.Connecting());
  EXPECT_TRUE(client.Connected());
  const std::string port = std::to_string(listener.Port());
  EXPECT_EQ(client.Remote().Text(),
            (GetParam() == AddressFamily::InterNetwork ? "127.0.0.1:" : "[::1]:") + port);

  char none[1];
  EXPECT_EQ(client.Receive(none), 0u);  // nothing yet, and it doesn't wait
  server->SendAll("hello");
  ASSERT_TRUE(client.WaitReadable(5));
  EXPECT_EQ(client.Available(), 5);
  EXPECT_EQ(ReceiveAll(client, 5), "hello");

  // What doesn't fit isn't taken, and nothing waits or is lost.
  const std::string large(8 << 20, 'x');
  std::size_t sent = 0;
  while (const std::size_t taken = client.Send(std::string_view(large).substr(sent))) sent += taken;
  // Send returned 0 before all 8 MB were taken, because the buffers are full while nobody reads.
  EXPECT_LT(sent, large.size());
  // SendAll waits for room, and room appears only while the other end reads, so the two need
  // separate threads; on one thread this would wait for ever.
  std::thread rest([&] { client.SendAll(std::string_view(large).substr(sent)); });
  EXPECT_EQ(ReceiveAll(*server, large.size()), large);
  rest.join();

  // The last bytes of a closed connection are still read; then it fails.
  server->SendAll("bye");
  server.reset();
  EXPECT_EQ(ReceiveAll(client, 3), "bye");
  // The other end has closed, but the client learns it only by receiving: until then it is
  // readable and counts as connected. The Receive that finds the end throws instead of returning
  // 0, as 0 means "nothing yet".
  EXPECT_TRUE(client.Connected());
  EXPECT_TRUE(client.WaitReadable(5));
  EXPECT_THROW(client.Receive(none), SocketError);
  EXPECT_FALSE(client.Connected());
}

TEST(Socket, FailuresCarryTheSystemsNumber) {
  // The listener is gone as soon as its port is known, so nobody listens there and the connection
  // is refused.
  const int closed = [] { return TcpListener(Loopback(AddressFamily::InterNetwork)).Port(); }();
  try {
    TcpSocket::ConnectTo("127.0.0.1", closed, 5);
    FAIL();
  } catch (const SocketError& error) {
    EXPECT_EQ(error.code, ECONNREFUSED);
  }
  EXPECT_THROW(ResolveHost("no..name", 80), SocketError);
  TcpListener listener(Loopback(AddressFamily::InterNetwork));
  EXPECT_THROW(TcpListener(Loopback(AddressFamily::InterNetwork, listener.Port())), SocketError);
  // Without a waiting client, Accept gives an empty result when its time is up and doesn't throw.
  EXPECT_FALSE(listener.Accept(0));
}

TEST(Socket, DisconnectWakesWhoeverWaits) {
  TcpListener listener(Loopback(AddressFamily::InterNetwork));
  const auto client = TcpSocket::ConnectTo("127.0.0.1", listener.Port(), 5);
  const auto server = listener.Accept(5);
  std::thread reader([&] {
    char byte[1];
    // The reader may begin to wait before or after the Disconnect; either way it must be told
    // "readable" and then get the error from Receive, not sleep for 60 seconds.
    EXPECT_TRUE(client->WaitReadable(60));
    EXPECT_THROW(client->Receive(byte), SocketError);
  });
  client->Disconnect();
  reader.join();
}

}  // namespace
}  // namespace platform
