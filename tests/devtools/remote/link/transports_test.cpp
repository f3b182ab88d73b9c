#include "devtools/remote/link/transports.h"

#include "linked.h"
#include "support/hex.h"
#include "support/python_server.h"

namespace RemoteNetDebug {
namespace {

using platform::TcpSocket;
using platform::ToBytes;

class Transports : public Linked {
 protected:
  std::unique_ptr<TcpSocket> PlayDevice() {
    Link::StartServer("127.0.0.1", 0);
    return TcpSocket::ConnectTo("127.0.0.1", Link::ServerPort(), 30);
  }
  static std::string Line(std::string text) {
    return Frame(CMD::ConsoleLog, ToBytes(LogInfo{.Message = text}));
  }

  platform::TcpListener tool{platform::ResolveHost("127.0.0.1", 0).at(0)};
};

TEST_F(Transports, TheDeviceGreetsFirstAndOutlivesItsTool) {
  bool told = false;
  Link::StartClient("127.0.0.1", tool.Port(), [&](bool) { told = true; });
  Link::StartClient("nowhere.invalid", 1);
  Link::ClientSend(CMD::Capture);
  auto socket = tool.Accept(30);
  std::string bytes(22, '?');
  Until([&] { return socket->Available() >= 22; });
  socket->Receive(bytes);
  EXPECT_EQ(Hex(bytes), "0D 00 00 00 07 00 00 00 00 00 00 00 00 00 00 00 00 01 00 00 00 0E");

  socket->SendAll(FromHex("00 00 00 04 03"));  // begins a frame of 64 MB
  Until(Link::ClientIsReceiving);
  EXPECT_EQ(Link::GetReceiveLen(), 64 << 20);
  socket.reset();
  Until([] { return !Link::ClientIsReceiving(); });
  Link::ClientSend(CMD::Capture);
  EXPECT_TRUE(Link::HasClient());
  EXPECT_FALSE(told);
}

TEST_F(Transports, ALengthBeyondReasonOrAToolThatTakesNothingEndsTheLink) {
  const double before = FramedLink::patience.exchange(.2);
  for (const bool claims : {true, false}) {
    Link::StartClient("127.0.0.1", tool.Port());
    const auto socket = tool.Accept(30);
    const std::string record(1 << 20, 'x');
    if (claims) socket->SendAll(FromHex("01 00 00 04 03"));
    for (int sent = 0; !claims && sent < 90; ++sent) Link::ClientSendPayload(CMD::ConsoleLog, record);
    if (!claims) std::this_thread::sleep_for(std::chrono::seconds(1));
    std::vector<char> taken(1 << 20);
    EXPECT_THROW(
        {
          while (socket->WaitReadable(5)) socket->Receive(taken);
          ADD_FAILURE() << (claims ? "the claim" : "the flood") << " is borne";
        },
        platform::SocketError);
    Link::CloseClient();
  }
  FramedLink::patience = before;
}

TEST_F(Transports, FailedStartsLeaveNothing) {
  const int unused = platform::TcpListener(platform::ResolveHost("127.0.0.1", 0).at(0)).Port();
  EXPECT_THROW(Link::StartClient("127.0.0.1", unused), platform::SocketError);
  EXPECT_FALSE(Link::HasClient());
  Link::StartServer("127.0.0.1", 0, false);
  EXPECT_FALSE(Link::HasServer());

  Link::StartClient("127.0.0.1", tool.Port());
  Link::StartServer("127.0.0.1", tool.Port());
  EXPECT_TRUE(Logged("cannot listen"));
  EXPECT_FALSE(Link::HasServer() || Link::HasClient());
}

TEST_F(Transports, FramesArriveWholeAndInOrderHoweverTheyAreCut) {
  const auto device = PlayDevice();
  for (const char byte : Line("slow")) {
    EXPECT_TRUE(Tool().logInfoList.empty());
    device->SendAll({&byte, 1});
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
    Link::Update();
  }
  std::string flood = Line(std::string(300'000, 'x'));
  for (int i = 0; i < 5000; ++i) flood += Line(std::to_string(i));  // 200 s at one frame per poll
  device->SendAll(flood);
  Until([] { return Tool().logInfoList.size() == 5002; });
  EXPECT_EQ(Tool().logInfoList[0].Message, "slow");
  EXPECT_EQ(Tool().logInfoList[1].Message.size(), 300'000u);
  EXPECT_EQ(Tool().logInfoList.back().Message, "4999");
  EXPECT_TRUE(Logged("Client connection!"));
}

TEST_F(Transports, ABadRecordCostsItsFrameAndABadLengthTheConnection) {
  const auto device = PlayDevice();
  Until(Link::ServerIsConnected);
  device->SendAll(Frame(CMD::ConsoleLog, "short") + Frame(CMD(200), "?") + Line("good") +
                  FromHex("00 00 00 00") + Line("late"));
  Until([] { return !Link::ServerIsConnected() && !Tool().logInfoList.empty(); });
  app->Step(.02);
  EXPECT_EQ(Tool().logInfoList.size(), 1u);
  EXPECT_EQ(log.Count(platform::LogKind::Exception), 1);
  EXPECT_TRUE(Link::HasServer());
}

TEST_F(Transports, ACallbackMayCloseTheServerThatCallsIt) {
  const auto device = PlayDevice();
  Link::BindUpdateHandle(CMD::ConsoleLog, [words = std::string(100, 'w')] {
    Link::RemoveUpdateHandle(CMD::ConsoleLog);
    Link::CloseServer();
    platform::LogInfo(words);
  });
  device->SendAll(Line("a") + Line("b"));
  Until([] { return !Link::HasServer(); });
  EXPECT_EQ(Tool().logInfoList.size(), 1u);
}

struct Frames : IDataCenter {
  std::string seen;
  void OnGetData(CMD cmd, std::string_view bytes) override {
    seen += std::to_string(int(cmd)) + ":" + std::string(bytes) + " ";
  }
};

TEST_F(Transports, AWebsocketCarriesOneFrameInAMessage) {
  const WebSocketEcho echo;
  const auto frames = std::make_shared<Frames>();
  WebSocketNetClient client;
  std::string told;
  const auto pumpUntil = [&](auto holds) { Until([&] { return client.Update(), holds(); }); };
  client.Send(CMD::RunLuaCode, "too early");
  client.Connect(
      "127.0.0.1", echo.Port(), frames, [&] { client.Send(CMD::RunLuaCode, "first"); },
      [&](bool open) { told += open ? "open" : "failed"; });
  pumpUntil([&] { return !frames->seen.empty(); });
  for (const char* hex : {"02 00 00", "09 00 00 00 05 61", "02 00 00 00 05 61 01 00 00 00 06"})
    client.OnReceive(FromHex(hex));
  client.Close();
  pumpUntil([&] { return Logged("Connection closed!"); });
  EXPECT_EQ(frames->seen, "3:first 5:a ");

  const int unused = platform::TcpListener(platform::ResolveHost("127.0.0.1", 0).at(0)).Port();
  client.Connect("127.0.0.1", unused, frames, {}, [&](bool open) { told += open ? "open" : " failed"; });
  pumpUntil([&] { return Logged("Connection Error! "); });
  EXPECT_EQ(told, "open failed");
}

}  // namespace
}  // namespace RemoteNetDebug
