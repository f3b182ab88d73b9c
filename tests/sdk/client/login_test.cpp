// From the channel's login to the game's, with the real-name form between them.
#include "platform/canvas/event_system.h"
#include "platform/input/input.h"
#include "sdk/client/android_channel.h"
#include "sdk/client/sdk_impl.h"
#include "sdk/client/ui/real_name.h"
#include "support/sdk_client.h"

using namespace platform;
using namespace VandSpace;
using namespace SdkPanels;

namespace {

constexpr char kCard[] = "11010119900101123X";

class Login : public SdkClient {
 protected:
  void OpenForm() {
    Start(true);
    VandSDK::LoginChannel();
    ASSERT_TRUE(RunUntil([] { return bool(Find("Panel/SubmitBtn")); }));
    app.Run(1);
    sdk.service.TakeRequests();
  }
  void Submit(std::string_view name, std::string_view card = kCard) {
    Enter("Panel/NameInput", name);
    Enter("Panel/CardInput", card);
    Press("Panel/SubmitBtn");
  }
  static bool MaySubmit() { return Part<Button>("Panel/SubmitBtn").interactable; }
  bool AwaitToast(std::string_view text) {
    return RunUntil([&] { return Shown("Tips/Text") == text; });
  }
};

TEST_F(Login, TheServersReplyDecides) {
  Start();
  const std::string account = R"({"game_id":"g","vand_uid":"v","channel_uid":"c",)",
                    token = R"("vand_token":"t",)";
  const std::pair<std::string, std::string> cases[] = {
      {R"("extension":{"a":1},"info":{}})", ""},
      {R"("info":{"realname_switch":"1","crc":"x","fangchenmi_flag":2,"fangchenmi_switch":0}})", ""},
      {R"("info":{"fangchenmi_switch":1,"fangchenmi_block":"1"}})",
       "112 You cannot log in at this time of day.;"},
      {R"("info":{"realname_switch":1}})", "112 Login failed;"},
      {R"("no info":1})", "112 Login failed;"},
  };
  for (const auto& [rest, failure] : cases) {
    ServeData(urls.Login_Channel_Url, account + token + rest);
    VandSDK::LoginChannel();
    VandSDK::LoginChannel();
    EXPECT_EQ(Await(2), "112 Login failed;" + (failure.empty() ? "111 " + account + rest + ";" : failure));
  }
  EXPECT_EQ(fmt::format("{} {} {} {}", cache.gid, cache.vand_token, cache.crc, cache.fangchenmi_flag),
            "g t x 2");
  EXPECT_EQ(TakeCalls(), "login()\nsetLoginExtension({\"a\":1})\nlogin()\nlogin()\nlogin()\nlogin()");
}

TEST_F(Login, EveryFailureOnTheWayIsAnswered) {
  Start(true);
  sdk.java.atLogin = JavaSide::Answer::Cancels;
  VandSDK::LoginChannel();
  EXPECT_EQ(Await(), "112 Login failed;");
  ReportResult(111, "no JSON");
  EXPECT_EQ(Heard(), "112 Login failed;");
  ReportResult(171, R"({"uid":"1","token":"s3cret","sessionToken":"s3cret"})");
  EXPECT_EQ(Await(), "112 the channel does not know this login;");
  EXPECT_TRUE(Logged("param:key:uid   value:1") && !Logged("s3cret")) << log.Text();
  sdk.service.Stop();
  ReportResult(111, "{}");
  EXPECT_NE(Await().find("404"), std::string::npos);
}

TEST_F(Login, ARealNameIsSignedSentAndKeptOutOfTheLog) {
  OpenForm();
  SceneObject::Create("Event system")->Add<EventSystem>();
  for (const char* field : {"Panel/NameInput", "Panel/CardInput", "Panel/NameInput"}) {
    Input::Feed({.kind = InputEvent::KeyDown, .key = Key::Tab});
    Input::Feed({.kind = InputEvent::KeyUp, .key = Key::Tab});
    for (int frame = 0; frame < 3; ++frame) Input::NewFrame(), app.Run(1);
    const std::string before = Part<InputField>(field).text;
    Input::Feed({.kind = InputEvent::Text, .text = "x"});
    Input::NewFrame(), app.Run(1);
    EXPECT_EQ(Part<InputField>(field).text, before + "x") << field;
    EXPECT_TRUE(InputField::IsGuarded(Part<InputField>(field))) << "from developers' tools";
  }
  Submit("Ann", "11010119900101123x");
  EXPECT_EQ(Shown("Tips/Text"), "The ID number must have 18 digits. The last may be a capital X.");
  Submit("");
  EXPECT_TRUE(AwaitToast("Identity check failed: a name is needed"));
  EXPECT_EQ(sdk.service.TakeRequests().size(), 1u);
  EXPECT_EQ(Heard(), "");

  Submit("张 Zed+&=");
  EXPECT_TRUE(Await().starts_with("111 "));
  EXPECT_EQ(sdk.service.TakeRequests().at(0).Parameter("name"), "张 Zed+&=");
  EXPECT_FALSE(Find("Panel/SubmitBtn"));
  for (const std::string& secret : {std::string(kCard), std::string("Zed"), cache.vand_token, cache.crc})
    EXPECT_FALSE(Logged(secret)) << secret;
}

TEST_F(Login, APendingCheckIsAskedAfterUntilItPasses) {
  sdk.service.SetRules({.pendingChecks = 2});
  OpenForm();
  Submit("Ann");
  ASSERT_TRUE(RunUntil([] { return !MaySubmit(); }));
  RunFor(14.5);
  std::size_t asked = 0;
  RunUntil([&] { return (asked += sdk.service.TakeRequests().size()) >= 2; });
  EXPECT_EQ(Heard(), "");
  RunFor(1);
  EXPECT_TRUE(Await().starts_with("111 "));
}

TEST_F(Login, HoweverTheLastAnswerSaysNoTheFormMayBeSubmittedAgain) {
  sdk.service.SetRules({.pendingChecks = 1000});
  OpenForm();
  const std::pair<const char*, int> answers[] = {{R"({"status":1,"data":{"flag":0}})", 200},
                                                 {R"({"status":"2","msg":"no"})", 200},
                                                 {"<", 200},
                                                 {"", 500}};
  for (const auto& [body, status] : answers) {
    Serve(urls.Query_Real_Name_Status_URL, body, status);
    log.entries.clear();
    Submit("Ann");
    ASSERT_TRUE(RunUntil([] { return !MaySubmit(); }));
    RunFor(29);
    EXPECT_FALSE(MaySubmit());
    {
      const auto late = server.Pause();
      RunFor(5);
    }
    EXPECT_TRUE(RunUntil(MaySubmit)) << body;
    EXPECT_TRUE(Logged("实名认证失败，继续等待用户实名成功"));
  }
  EXPECT_EQ(Heard(), "");
}

TEST_F(Login, TheChannelsNewestWordCounts) {
  OpenForm();
  sdk.java.atLogin = JavaSide::Answer::StillThinks;
  VandSDK::LoginChannel();  // never answered by the channel
  app.Run(2);
  ReportResult(Ticket(), 171, LoginOf("2"));
  EXPECT_FALSE(Find("Panel/SubmitBtn")) << "the first login's";
  ReportResult(Ticket(), 171, LoginOf("3"));
  ASSERT_TRUE(RunUntil([] { return bool(Find("Panel/SubmitBtn")); }));
  EXPECT_EQ(Heard() + cache.vand_uid, "v3");
  ReportResult(Ticket(), 161, "");
  EXPECT_EQ(Heard(), "112 Login failed;161 ;") << "the first login's request hears how the last one ends";
  EXPECT_FALSE(Find("Panel/SubmitBtn"));

  sdk.service.SetRules({.demandsRealName = false});
  for (int i = 0; i < 2; ++i) ReportResult(111, LoginOf("1"));
  EXPECT_TRUE(Await().starts_with("111 ")) << "told twice, it is still the same login";
}

TEST_F(Login, WhoeverAskedHearsOfTheNewestLoginUntilTheGameLogsOut) {
  Start();
  sdk.service.SetRules({.demandsRealName = false});
  for (const bool logsOut : {false, true}) {
    std::string codes;
    game->then = [&](int code) {
      codes += fmt::format("{} ", code);
      if (logsOut && code == 111) ReportResult(Ticket(), 161, "");
      throw std::runtime_error("oops");
    };
    {
      const auto late = server.Pause();
      for (int i = 0; i < 2; ++i) VandSDK::LoginChannel(), app.Run(2);
    }
    Await(logsOut ? 3 : 2);
    EXPECT_EQ(codes, logsOut ? "111 161 112 " : "111 111 ");
  }
}

TEST_F(Login, ALogOutIsToldAlsoIfItsLoginsEndRestartsTheScripts) {
  Start();
  VandSDK::LoginChannel();
  ASSERT_TRUE(RunUntil([] { return bool(Find("Panel/SubmitBtn")); }));
  game->then = [](int code) {
    if (code == 112) Ticket::ForgetAtRestart();
  };
  VandSDK::Logout();
  RunUntil([&] { return std::ranges::count(game->heard, ';') == 2; });
  EXPECT_TRUE(Heard().starts_with("112 Login failed;161 "));
}

TEST_F(Login, AChannelThatLogsOutAtTheServersReplyLeavesNoForm) {
  struct Channel : VandSDKAndroid {
    void SetLoginExtension(std::string_view) override { ReportResult(Ticket(), 161, ""); }
  };
  Start();
  VandSDKImpl::GetInstance().SetVandSDK(std::make_shared<Channel>());
  ServeData(urls.Login_Channel_Url, R"({"game_id":"","vand_uid":"v","channel_uid":"c","vand_token":"t",)"
                                    R"("extension":"","info":{"realname_switch":1,"crc":"",)"
                                    R"("fangchenmi_flag":0,"real_name_url":"","real_name_status_url":""}})");
  ReportResult(111, LoginOf("1"));
  EXPECT_EQ(Await(2), "112 Login failed;161 ;");
  EXPECT_FALSE(Find("Panel/SubmitBtn"));
}

TEST_F(Login, AFormThatIsGoneEndsItsLogin) {
  OpenForm();
  Submit("Ann");
  VandRealName::Instance()->remove();
  EXPECT_EQ(Await(), "112 Login failed;");
  RunUntil([] { return !SceneObject::Find("VandLoadingView(Clone)"); });
  EXPECT_EQ(Heard(), "");
  EXPECT_EQ(log.Count(LogKind::Exception), 0);
}

}  // namespace
