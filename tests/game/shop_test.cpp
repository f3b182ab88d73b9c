// The demo's entrance and shop, with a finger: login, real name, server, products, payment, and their
// failures.
#include <gtest/gtest.h>

#include "sdk/client/accountsdk/web_api.h"
#include "sdk/client/cache.h"
#include "sdk/client/config.h"
#include "standins/sdk_common.h"
#include "support/played_game.h"
#include "support/sdk_panels.h"

using namespace platform;
using namespace SdkPanels;

namespace {

constexpr char kCard[] = "11010119900101123X", kEntranceTitle[] = "Entrance(Clone)/@_qirtext_Title";

class Shop : public testing::Test, protected PlayedGame {
 protected:
  Shop() { LuaEnv::reported = 0; }
  void ChooseOnPage(std::string_view title, int row) {
    RunUntil([&] { return Shown("Menu(Clone)/@_qirtext_Title") == title || Shown(kEntranceTitle) == title; });
    Step(5, .1);
    Tap(Find("@_trans_Rows")->Child(row));
  }
  void BeginLogin() {
    ComeByTheEntrance();
    Launch().isOpenDebugger = true;
    RunUntilStarted();
    Destroy(SceneObject::Find("FGCmd(Clone)"));  // the missing native half would open its console
    ChooseOnPage("登录", 0);
  }
  void LogInByTheSecondTap() {  // only one of the two gets an answer
    outside->sdk.service.SetRules({.demandsRealName = false});
    outside->sdk.java.atLogin = JavaSide::Answer::StillThinks;
    BeginLogin();
    Step(2);
    outside->sdk.java.atLogin = JavaSide::Answer::Agrees;
    ChooseOnPage("登录", 0);
    ChooseOnPage("选择服务器", 0);
    AwaitTown();
  }
  void GiveName() {
    finger.Type("Panel/NameInput", "Zed");
    finger.Type("Panel/CardInput", kCard);
    finger.Tap("Panel/SubmitBtn");
  }
  void AwaitTown() {
    RunUntil([] { return Find("@_qirbtn_Shop") && !Find("Entrance(Clone)"); });
  }
  void GoOnToPayment() {
    GiveName();
    ChooseOnPage("选择服务器", 0);
    AwaitTown();
    finger.Tap("@_qirbtn_Shop");
    RunUntil([] { return Shown("Menu(Clone)/@_qirtext_Title") == "商店"; });
    const auto late = outside->http.Pause();
    ChooseOnPage("商店", 1);
    ChooseOnPage("商店", 2);  // buys nothing: the first is not paid yet
  }
  void AwaitGold(std::string_view amount) {
    RunUntil([&] { return Shown("@_qirtext_Gold") == amount; });
  }
  void ExpectBoughtInSecret(std::vector<std::string> secrets) {
    RunUntil([] { return Shown("Menu(Clone)/@_qirtext_Note") == "已购买：33,000 金币"; });
    const VandSpace::VandSDKCache& cache = VandSpace::VandSDKCache::Get();
    secrets.insert(secrets.end(), {kCard, "Zed", cache.vand_token, SdkCommon::ChannelToken(cache.channel_uid),
                                   SdkCommon::Md5(cache.vand_uid + "4"), SdkCommon::Md5("order-1")});
    EXPECT_TRUE(Logged("request request param:"));
    for (const std::string& secret : secrets) EXPECT_FALSE(Logged(secret)) << secret;
    EXPECT_EQ(log.Count(LogKind::Exception), 0) << log.Text();
  }
};

TEST_F(Shop, ThroughTheChannelOfTheJavaSide) {
  BeginLogin();
  GoOnToPayment();
  ExpectBoughtInSecret({});
  EXPECT_EQ(outside->sdk.service.PaidOrders(), std::vector<std::string>{"gold2"});
  AwaitGold("161,400");

  Restart();
  AwaitTown();
  AwaitGold("161,400");
  finger.Tap("@_qirbtn_Profile");
  RunUntil([] { return Shown("Menu(Clone)/@_qirtext_Note") == "铁马冰河"; });  // his last server
  ChooseOnPage("账号", 0);
  RunUntil([] { return Shown(kEntranceTitle) == "登录"; });

  // The next start of the program finds his name verified, and his gold.
  game.reset();
  outside.emplace();
  Boot();
  ChooseOnPage("登录", 0);
  ChooseOnPage("选择服务器", 0);
  AwaitTown();
  AwaitGold("161,400");
  const std::string kept = ReadFile(phone.saved / "sdk_server/accounts.json").value();
  EXPECT_TRUE(kept.find("Zed") == kept.npos && kept.find(kCard) == kept.npos) << kept;
}

TEST_F(Shop, ClosesWithItsTownWhenTheChannelChangesOrEndsTheLogin) {
  LogInByTheSecondTap();
  const auto logInUnasked = [&](const std::string& uid) {
    log.entries.clear();
    JavaSide::Report(171, R"({"uid":")" + uid + R"(","token":")" + SdkCommon::ChannelToken(uid) + R"("})");
    RunUntilLogged("未被防沉迷系统阻挡");
    Step(2);
    return !game->IsRunning();
  };
  EXPECT_TRUE(logInUnasked("2")) << "which comes as the other tap's answer";
  RunUntilStarted();  // until then the loading screen takes the taps
  ChooseOnPage("选择服务器", 0);
  AwaitTown();
  EXPECT_FALSE(logInUnasked("2")) << "the channel has only repeated his login";
  EXPECT_TRUE(logInUnasked("1"));
  RunUntilStarted();
  AwaitTown();
  JavaSide::Report(161, "");
  RunUntil([] { return Shown(kEntranceTitle) == "登录"; });
}

TEST_F(Shop, EscapeWorksAlsoWhenTheChannelHasNotAnsweredALoginOrAPayment) {
  const auto escapeAsksToQuit = [this] {
    finger.Strike(Key::Back);
    Step(10, .1);
    return Finger::Reads("要退出游戏吗？");
  };
  LogInByTheSecondTap();
  EXPECT_TRUE(escapeAsksToQuit());
  EXPECT_FALSE(escapeAsksToQuit()) << "it closes the question";
  outside->sdk.java.atPayment = JavaSide::Answer::StillThinks;
  finger.Tap("@_qirbtn_Shop");
  finger.Strike(Key::Return);  // clicks the button again, below the window
  ChooseOnPage("商店", 1);
  finger.Tap("@_qirbtn_Close");
  EXPECT_TRUE(escapeAsksToQuit());
}

TEST_F(Shop, SellsOnAfterAPaymentThatTheChannelHasNotAnswered) {
  LogInByTheSecondTap();
  outside->sdk.java.atPayment = JavaSide::Answer::StillThinks;
  finger.Tap("@_qirbtn_Shop");
  ChooseOnPage("商店", 2);
  const auto isPayment = [](const std::string& call) { return call.starts_with("pay("); };
  RunUntil([&] { return std::ranges::any_of(outside->sdk.java.calls, isPayment); });
  finger.Tap("@_qirbtn_Close");

  finger.Tap("@_qirbtn_Shop");  // this order fails, too, which the game hears after the next one's answer
  RunUntil([] { return Shown("Menu(Clone)/@_qirtext_Title") == "商店"; });
  outside->sdk.service.Stop();
  ChooseOnPage("商店", 1);
  RunUntilLogged("Pay failed");
  outside->sdk.service.Start();
  finger.Tap("@_qirbtn_Close");

  outside->sdk.java.atPayment = JavaSide::Answer::Fails;
  finger.Tap("@_qirbtn_Shop");
  ChooseOnPage("商店", 0);
  RunUntil([] { return bool(Find("@_qirbtn_Retry")); });
  outside->sdk.java.atPayment = JavaSide::Answer::Agrees;
  Step(5, .1);
  finger.Tap("@_qirbtn_Retry");
  ChooseOnPage("商店", 0);
  RunUntil([] { return Shown("Menu(Clone)/@_qirtext_Note") == "已购买：6,000 金币"; });
  ChooseOnPage("商店", 2);  // buys nothing: it may be the second half of a double click
  Step(10, .1);
  ChooseOnPage("商店", 1);
  RunUntil([] { return Shown("Menu(Clone)/@_qirtext_Note") == "已购买：33,000 金币"; });
  EXPECT_EQ(outside->sdk.service.PaidOrders(), (std::vector<std::string>{"gold1", "gold2"}));
  EXPECT_FALSE(Find("@_qirbtn_Retry")) << "it would buy again what is paid";
}

TEST_F(Shop, ALateFailureIsToldAndItsRetryBuysNothingThatMayBePaid) {
  LogInByTheSecondTap();
  outside->sdk.java.atPayment = JavaSide::Answer::StillThinks;
  std::string payment;  // the latest
  const auto orderBy = [&](const auto& tap) {
    outside->sdk.java.calls.clear();
    tap();
    RunUntil([&] {
      payment = outside->sdk.java.calls.empty() ? "" : outside->sdk.java.calls.back();
      return payment.starts_with("pay(");
    });
  };
  const auto order = [&](int row) { orderBy([&] { ChooseOnPage("商店", row); }); };
  const auto openAnew = [&] {
    finger.Tap("@_qirbtn_Close");
    finger.Tap("@_qirbtn_Shop");
  };
  const auto failTheOldest = [&] {
    JavaSide::Report(122, "PAY_FAIL");
    RunUntil([] { return bool(Find("@_qirbtn_Retry")); });
    Step(5, .1);
  };
  finger.Tap("@_qirbtn_Shop");
  order(0);
  openAnew();
  failTheOldest();
  orderBy([&] { finger.Tap("@_qirbtn_Retry"); });

  openAnew();
  order(1);
  failTheOldest();
  JavaSide::Report(121, "PAY_SUC");
  Step(15, .1);
  finger.Tap("@_qirbtn_Retry");
  order(2);
  EXPECT_NE(payment.find("gold3"), payment.npos) << payment;
}

TEST_F(Shop, EachStepThatFailsOffersARetry) {
  const auto expectAlert = [&](std::string_view what) {
    RunUntil([&] { return Shown("Alert(Clone)/@_qirtext_What") == what; });
  };
  const auto retry = [&] {
    Step(5, .1);
    finger.Tap("@_qirbtn_Retry");
  };
  const auto withoutSdkServer = [&](const auto& step, std::string_view what) {
    outside->sdk.service.Stop();
    step();
    expectAlert(what);
    outside->sdk.service.Start();
    retry();
  };
  outside->sdk.service.SetRules({.demandsRealName = false});
  ComeByTheEntrance();
  Boot();
  withoutSdkServer([&] { ChooseOnPage("登录", 0); }, "登录失败");
  RunUntil([] { return Shown(kEntranceTitle) == "选择服务器"; });
  Tap(Find("@_trans_Rows")->Child(0));
  EXPECT_EQ(Shown(kEntranceTitle), "选择服务器") << "the login was tapped twice";

  outside->server.reset();
  Lua("require('Demo.Waits').patience = 0.1");
  withoutSdkServer([&] { ChooseOnPage("选择服务器", 0); }, "无法进入服务器");
  RunUntil([] { return Shown("Alert(Clone)/@_qirtext_Why") == "服务器没有响应。"; });
  outside->server.emplace().SetAnswers(R"({"login": {"msg": [1, "Bo", [["gold", 5], ["food", 3]]]},
                                           "chat": {"msg": "said", "fault": "cut"}})");
  outside->sdk.service.SetGameServer("127.0.0.1", outside->server->Port());  // the game server has moved
  Lua("require('Demo.Waits').patience = 30");
  retry();
  AwaitTown();

  Lua("require('Demo.Waits').patience = 0.1");
  Part<InputField>("@_input_Say").onSubmit("hello");
  expectAlert("消息未能发出");
  Lua("require('Demo.Waits').patience = 30");
  retry();
  RunUntil([] { return Shown("@_extendText_News") == "hello"; });

  withoutSdkServer([&] { finger.Tap("@_qirbtn_Shop"); }, "无法获取商品");
  RunUntil([] { return Shown("Menu(Clone)/@_qirtext_Title") == "商店"; });
  withoutSdkServer([&] { ChooseOnPage("商店", 0); }, "购买未完成");
  RunUntil([] { return Shown("Menu(Clone)/@_qirtext_Note") == "已购买：6,000 金币"; });
  EXPECT_EQ(LuaEnv::reported, 0) << log.Text();
}

TEST_F(Shop, ThroughTheStandAloneChannel) {
  outside->sdk.java.RemoveNativeHalf();
  VandSpace::SdkSettings::Get().MoveTo(outside->http.Url());
  QNSDKSpace::QNUtils::saveUser("13800000000", "demo123");
  BeginLogin();
  finger.Tap("QN_Login_LoginBt");
  GoOnToPayment();
  finger.Tap("PayPanel/PayBt");
  ExpectBoughtInSecret({"demo123", SdkCommon::Md5("demo123")});
  RunUntil([&] { return outside->sdk.service.PaidOrders() == std::vector<std::string>{"gold2"}; });
}

}  // namespace
