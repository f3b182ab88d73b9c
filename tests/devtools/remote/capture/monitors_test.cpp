#include "devtools/remote/capture/monitors.h"

#include <gtest/gtest.h>

#include <thread>

#include "application/utility/app_information.h"
#include "base/codec.h"
#include "devtools/remote/capture/log_forwarding.h"
#include "net/net_monitor.h"
#include "platform/scene/app.h"
#include "platform/scene/scene.h"
#include "sdk/bridge/net_monitor.h"
#include "sdk/bridge/protocol.h"
#include "support/caught_log.h"
#include "support/secret_keys.h"

using namespace RemoteNetDebug;
using RuntimeNet::NetMessageRecord, RuntimeNet::RuntimeNetMonitor, TolvekCore::net::NetMonitor;

namespace {

struct Monitors : testing::Test {
  Monitors() {
    ReleaseMonitors();
    for (int twice = 0; twice < 2; ++twice) StartMonitors();
  }
  ~Monitors() override { ReleaseMonitors(); }

  void Receive(int id, std::string_view cmd, std::string_view source, const ErlArray* tuple = nullptr,
               std::string_view key = "msg") {
    NetMonitor::BeforeHandleMessage(++frame, 60, ToDateTime(receivedAt));
    NetMonitor::BeforeParseMessage(frame, cmd, "r_ok");
    NetMonitor::AfterParseMessage(frame, id, key, source, tuple);
    NetMonitor::AfterHandleMessage(frame, false);
    for (int handler = 0; handler < 2; ++handler) {
      NetMonitor::BeforeInvokeMessage(frame);
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
      NetMonitor::AfterInvokeMessage(frame);
      NetMonitor::ReceiveHandleCompleted(frame);
    }
  }
  static const NetMessageRecord& Message(std::size_t index) {
    return *RuntimeNetMonitor::GetOrigionList().at(index);
  }

  CaughtLog log;
  SecretKeys secrets{"token"};
  int frame = 0;
  Ticks receivedAt = LocalNow();
};

TEST_F(Monitors, KeepTheNewestLinesUnlessThePanelObjects) {
  const auto& lines = ConsoleMonitor::GetRecordList();
  platform::WriteLog(platform::LogKind::Assert, "h?token=abc", "stack");
  ASSERT_EQ(lines.size(), 1u);
  EXPECT_EQ(lines[0]->Type, LogType::Error);
  EXPECT_EQ(lines[0]->Message + lines[0]->StackTrack, "h?token=***stack");

  bool mayDrop = false;
  std::string told;
  ConsoleMonitor::SetUpdateHandle([&](const Captured<LogInfo>& line) { told = line->Message; },
                                  [&] { return mayDrop; });
  for (int i = 1; i <= 304; ++i) platform::LogInfo(std::to_string(i));
  EXPECT_EQ(lines.size(), 305u);
  mayDrop = true;
  platform::LogInfo("last");
  EXPECT_EQ(lines.size(), 300u);
  EXPECT_EQ(lines.front()->Message + told, "6last");

  ConsoleDataListener::Shutdown();
  ConsoleMonitor::Initialization();
  platform::LogInfo("unheard");
  EXPECT_EQ(lines.back()->Message, "last");
}

TEST_F(Monitors, TimeAnAnswerFromItsRequest) {
  int updates = 0;
  RuntimeNetMonitor::SetUpdateHandle([&] { ++updates; });
  ErlKVMessage request("login");
  request.setId(5);
  NetMonitor::SendMessage(request);
  NetMonitor::SendMessage(ErlKVMessage("echo"));
  receivedAt = Message(0).Time + 1200 * kTicksPerMillisecond;
  Receive(0, "pushed", "returned");
  Receive(5, "login", "return {1}");
  Receive(5, "login", "return {1}");
  Receive(0, "echo", "");
  NetMonitor::ReceiveHandleCompleted(99);

  ASSERT_EQ(updates, 4);
  EXPECT_TRUE(Message(0).IsUpMessage);
  EXPECT_EQ(Message(0).State, "r_ok");
  EXPECT_EQ(Message(1).ExtraData, "returned");
  const NetMessageRecord& answer = Message(2);
  EXPECT_EQ(answer.ReceiveDelay, 1200 * kTicksPerMillisecond);
  EXPECT_EQ(Message(1).ReceiveDelay + Message(3).ReceiveDelay, 0);
  EXPECT_EQ(answer.Cmd + answer.EntityKey + answer.ExtraData + std::to_string(answer.Size), "loginmsg{1}60");
  EXPECT_GE(answer.InvokeTime, kTicksPerMillisecond);
  EXPECT_EQ(answer.CostTotalTime, answer.AnalysisTime + answer.InvokeTime);
}

TEST_F(Monitors, KeepMessagesOfTheirOwnWithoutSecrets) {
  ErlArray tuple = ErlArray::Of(ErlArray::Of(ErlAtom("token"), ErlString("s3cret")), ErlInt(5));
  ErlKVMessage request("login");
  request.addValue("token", ErlString("s3cret"));
  request.addValue("json", ErlString(R"({"token":"s3cret"})"));
  request.addValue("more", tuple);
  NetMonitor::SendMessage(request);
  Receive(0, "own", "", &tuple);
  Receive(0, "renew", R"(return "s3cret")", nullptr, "token");
  EXPECT_EQ(request.getValue("token").ValueString(), "s3cret");
  tuple.Add(ErlInt(6));
  request.Recycle();

  for (std::size_t i = 0; i < 3; ++i)
    EXPECT_EQ(platform::ToBytes(Message(i)).find("s3cret"), std::string::npos) << i;
  const ErlKVMessage kept = Message(0).KVMessage.value().Read();
  EXPECT_EQ(kept.Cmd(), "login");
  EXPECT_EQ(kept.getValue("more").getValueString(), "{{token,***},5}");
  EXPECT_EQ(Message(1).ExtraData, R"({{"token","***"},5})");
}

TEST_F(Monitors, NameTheSdksCommands) {
  SDKNetMonitor::AddSendRecord(int(SDKProtocol::P_QNGetPhoneInfo), R"({"body":"{\"token\":\"abc\"}"})");
  SDKNetMonitor::AddRevRecord(987654, "{}");
  SDKNetMonitor::AddHttpSendRecord("http://h/?token=abc", "", "");
  const auto& records = RuntimeSDKMonitor::RecordList();
  ASSERT_EQ(records.size(), 3u);
  const auto summary = [&](std::size_t i) {
    return std::tuple(records[i]->CMD, records[i]->cmd, records[i]->IsUpMessage);
  };
  EXPECT_EQ(summary(0), std::tuple("P_QNGetPhoneInfo", int(SDKProtocol::P_QNGetPhoneInfo), true));
  EXPECT_EQ(summary(1), std::tuple("", 987654, false));
  EXPECT_EQ(summary(2), std::tuple("http://h/?token=***", 0, true));
  EXPECT_EQ(records[0]->JsonData, R"({"body":"{\"token\":\"***\"}"})");
}

TEST_F(Monitors, DoNothingBeforeTheyAreInitialised) {
  ReleaseMonitors();
  ConsoleMonitor::SetUpdateHandle([](const Captured<LogInfo>&) { ADD_FAILURE(); }, {});
  RuntimeNetMonitor::ClearList();
  platform::LogError("unheard");
  EXPECT_TRUE(ConsoleMonitor::IsNotInitialization() && ConsoleMonitor::GetRecordList().empty());
  ConsoleMonitor::Initialization();
  platform::LogError("heard");
  EXPECT_EQ(ConsoleMonitor::GetRecordList().size(), 1u);
}

TEST_F(Monitors, TheLogIsForwardedToOneViewerAfterAnother) {
  platform::App app;
  RemoteDebug::Port = 0;
  for (int twice = 0; twice < 2; ++twice) RemoteDebug::Start();
  const auto forwarder = platform::SceneObject::Find("RemoteDebug")->Get<RemoteDebug>();
  const double end = platform::SteadySeconds() + 60;
  const auto runUntil = [&](auto holds) {
    for (; !holds() && platform::SteadySeconds() < end;
         std::this_thread::sleep_for(std::chrono::milliseconds(1))) {
      app.Run(1);
    }
  };
  for (const std::string name : {"first", "second"}) {
    platform::LogInfo("before it came");
    auto viewer = platform::TcpSocket::ConnectTo("127.0.0.1", forwarder->ListeningPort(), 30);
    runUntil([] { return GameUtility::EditorPlusIsActive(); });  // a frame after it has connected
    std::jthread([&] { platform::LogWarning(name + "?token=abc"); }).join();

    NetBuffer received;
    const auto takeLine = [&] {
      std::optional<ProtoData> frame;
      runUntil([&] {
        char piece[256];
        received.AddBytes({piece, viewer->Receive(piece)});
        return (frame = received.TakeFrame()).has_value();
      });
      const auto line = platform::FromBytes<LogInfo>(frame.value().Bytes);
      return std::to_string(int(line.Type)) + " " + line.Message;
    };
    EXPECT_EQ(takeLine(), "2 " + name + "?token=***");
    GameUtility::DebugPlusLog(3, "tile", R"({"token":"abc"})");
    EXPECT_EQ(takeLine(),
              "3 Editor: tile\n"
              R"({"token":"***"})");
    viewer.reset();
    runUntil([&] { return !forwarder->HasViewer(); });
    app.Run(1);
    EXPECT_FALSE(GameUtility::EditorPlusIsActive());
  }
  // The forwarder listens on 127.0.0.1 alone, or this other loopback address would answer, too.
  EXPECT_THROW(platform::TcpSocket::ConnectTo("127.0.0.2", forwarder->ListeningPort(), 5),
               platform::SocketError);
  platform::PumpLog();
}

}  // namespace
