// The demo's scripts go through the SDK with a finger: login, real name, server, products, payment.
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

constexpr char kCard[] = "11010119900101123X";

class Shop : public testing::Test, protected PlayedGame {
 protected:
  void TapOnceShown(std::string_view path) {
    RunUntil([&] { return bool(Find(path)); });
    Step(2);
    Tap(Find(path));
  }
  void ChooseOnPage(std::string_view title, int row) {
    RunUntil([&] { return Shown("Shop(Clone)/@_qirtext_Title") == title; });
    Step(2);
    Tap(Find("@_trans_Rows")->Child(row));
  }
  void BeginLogin() {
    Launch().isOpenDebugger = true;
    RunUntilStarted();
    TapOnceShown("@_qirbtn_Shop");
    ChooseOnPage("登录", 0);
  }
  void GoOnToPayment() {
    RunUntil([] { return bool(Find("Panel/SubmitBtn")); });
    Enter("Panel/NameInput", "Zed");
    Enter("Panel/CardInput", kCard);
    TapOnceShown("Panel/SubmitBtn");
    ChooseOnPage("选择服务器", 0);
    ChooseOnPage("商店", 1);
  }
  void ExpectBoughtInSecret(std::vector<std::string> secrets) {
    RunUntil([] { return Shown("Shop(Clone)/@_qirtext_Note") == "已购买：33,000 金币"; });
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
  ChooseOnPage("商店", 3);
  RunUntil([] { return Shown("Shop(Clone)/@_qirtext_Title") == "登录"; });
}

TEST_F(Shop, ThroughTheStandAloneChannel) {
  outside->sdk.java.RemoveNativeHalf();
  VandSpace::SdkSettings::Get().MoveTo(outside->http.Url());
  QNSDKSpace::QNUtils::saveUser("13800000000", "demo123");
  BeginLogin();
  TapOnceShown("QN_Login_LoginBt");
  GoOnToPayment();
  TapOnceShown("PayPanel/PayBt");
  ExpectBoughtInSecret({"demo123", SdkCommon::Md5("demo123")});
  RunUntil([&] { return outside->sdk.service.PaidOrders() == std::vector<std::string>{"gold2"}; });
}

}  // namespace
