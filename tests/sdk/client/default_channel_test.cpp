// Without the native half: the stand-alone channel, its dialogs, and the older account SDK behind it.
#include "sdk/client/default_channel.h"

#include "base/json_tree.h"
#include "sdk/client/accountsdk/account_sdk.h"
#include "sdk/client/accountsdk/charge.h"
#include "sdk/client/accountsdk/web_api.h"
#include "sdk/client/config.h"
#include "sdk/client/ui/dialogs.h"
#include "standins/sdk_common.h"
#include "support/sdk_client.h"

using namespace platform;
using namespace VandSpace;
using namespace QNSDKSpace;
using namespace SdkPanels;

namespace {

class StandAlone : public SdkClient {
 protected:
  StandAlone() {
    SdkSettings::Get().MoveTo(server.Url());
    sdk.java.RemoveNativeHalf();
    sdk.service.SetRules({.demandsRealName = false});
  }
  void OpenLogin(bool debug = false) {
    Start(debug);
    VandSDK::LoginChannel();
    app.Run(2);
  }
  std::string Tip() {  // waits for the next tip, and until it has gone
    RunUntil([] { return bool(Find("QN_Tips_Content")); });
    const std::string tip = Shown("QN_Tips_Content");
    app.Run(101);
    return tip;
  }
  std::string TryLogin(std::string_view phone, std::string_view pwd) {
    Enter("QN_Login_AccountItem/Input", phone);
    Enter("QN_Login_PwdItem/Input", pwd);
    Press("QN_Login_LoginBt");
    return Tip();
  }
  void OpenShop(bool debug) {
    OpenLogin(debug);
    TryLogin("13800000000", "demo123");
    Await();
    VandSDK::LoginServer("1");
    Await();
    VandSDK::GetProductList("zh-CN");
    ASSERT_TRUE(Await().starts_with("1501 "));
  }
  void Pay(const char* id, std::string_view button) {
    VandSDK::Pay({.Id = id, .RoleInfo = VandRoleInfo{.RoleName = "Ann"}});
    ASSERT_TRUE(RunUntil([&] { return bool(Find(button)); }));
    app.Run(1);
  }
  void ExpectPaid(const char* id) {
    RunUntil([&] { return !sdk.service.PaidOrders().empty(); });
    EXPECT_EQ(sdk.service.PaidOrders(), std::vector<std::string>{id});
  }
};

TEST_F(SdkClient, ATestChannelRunsStandAloneAndMayBeStartedAgain) {
  SdkSettings::Get().MoveTo(server.Url());
  sdk.java.channelId = "no number";
  EXPECT_THROW(VandSDK::Init(false), std::invalid_argument);
  sdk.java.channelId = "99";
  VandConfig::Get().channelId = "21";
  sdk.service.Stop();
  VandSDK::Init(false);
  EXPECT_EQ(Shown("Tips/Text"), "未找到VandSDK的native代码，执行默认渠道逻辑！！");
  EXPECT_EQ(Await(), "102 Could not start;");
  sdk.service.Start();
  Start();
  EXPECT_EQ(urls.Init_Url, server.Url("/api/p21/init/o_system/android"));
  EXPECT_EQ(cache.channel_id, "21");
}

TEST_F(StandAlone, APlayerRegistersAndLogsIn) {
  OpenLogin(true);
  EXPECT_EQ(TryLogin("13900001234", "s3cret"), "账号或密码错误");
  Press("QN_Login_RegistBt");
  EXPECT_FALSE(Find("QN_Login_LoginBt") || Find("QN_Regist_ProtocolRoot"));
  Press("QN_Regist_PhoneItem/CaptchaBT");
  EXPECT_EQ(Tip(), "手机号码非法");
  Enter("QN_Regist_PhoneItem/Input", "13900001234");
  Enter("QN_Regist_PwdItem/Input", "s3cret");
  Enter("QN_Regist_CaptchaItem/Input", "1234");
  Press("QN_Regist_PhoneItem/CaptchaBT");
  EXPECT_EQ(Tip(), "验证码发送成功");
  Press("QN_Regist_RegistBt");
  EXPECT_EQ(Tip(), "请勾选同意用户协议");
  Part<Toggle>("QN_Regist_ProtocolCheck").SetIsOn(true);
  Press("QN_Regist_RegistBt");
  EXPECT_EQ(Tip(), "注册成功");

  Press("QN_Login_LoginBt");  // the form is filled with the saved login
  EXPECT_EQ(Tip(), "登录成功");
  EXPECT_TRUE(Await().starts_with("111 "));
  EXPECT_FALSE(Find("QN_Login_LoginBt"));
  Preferences::Reload();
  EXPECT_EQ(QNUtils::getUser(), "13900001234,s3cret");
  for (const std::string& secret :
       {std::string("s3cret"), SdkCommon::Md5("s3cret"), QNUser::Get().token, std::string("13900001234")})
    EXPECT_FALSE(Logged(secret)) << secret;
}

TEST_F(StandAlone, APasswordIsResetEvenIfTheFormClosesMeanwhile) {
  Preferences::SetString("UserInfo", "damaged");
  OpenLogin();
  Press("QN_Login_ResetBt");
  const struct {
    const char *input, *text, *complaint;
  } steps[] = {{"QN_Reset_PhoneItem/Input", "13800000000", "手机号码非法"},
               {"QN_Reset_CaptchaItem/Input", "0000", "验证码格式有误"},
               {"QN_Reset_PwdItem/Input", "another", "密码不符合要求，请使用6-12位数字或字母"}};
  for (const auto& step : steps) {
    Press("QN_Reset_ResetBt");
    EXPECT_EQ(Tip(), step.complaint);
    Enter(step.input, step.text);
  }
  Press("QN_Reset_PhoneItem/CaptchaBT");
  Tip();
  Press("QN_Reset_ResetBt");
  Press("QN_Reset_CloseBt");
  EXPECT_EQ(Tip(), "重置密码成功");
  EXPECT_EQ(TryLogin("13800000000", "demo123"), "账号或密码错误");

  const std::pair<const char*, const char*> replies[] = {{"<html>", "网络请求出错！"},
                                                         {"{}", "服务器返回格式不正确"},
                                                         {R"({"s":"1","d":{}})", "服务器返回格式不正确"}};
  for (const auto& [reply, tip] : replies) {
    Serve("/index.php/QvAccount/login", reply);
    EXPECT_EQ(TryLogin("13800000000", "another"), tip);
  }
  Press("QN_Cancel");
  EXPECT_EQ(Heard(), "112 登录取消;");
  EXPECT_EQ(log.Count(LogKind::Exception), 0);
}

TEST_F(StandAlone, APaymentIsAskedAboutAfterItsScreenHasGone) {
  OpenShop(false);
  Pay("gold1", "Cancel");
  Press("Cancel");
  EXPECT_EQ(Heard(), "122 Payment cancelled;");
  Pay("gold3", "Confirm");
  EXPECT_FALSE(SceneObject::Find("DefaultChannel(Clone)"));
  EXPECT_EQ(Shown("VandSecondConfirmView(Clone)/Tips"), "确定花费64.8元购买一车金币？");
  Press("Confirm");
  EXPECT_EQ(Heard(), "121 Payment complete;");
  EXPECT_FALSE(Find("Confirm"));
  ExpectPaid("gold3");
}

TEST_F(StandAlone, APaymentThatIsStillOpenIsCancelledByTheNext) {
  OpenShop(false);
  for (const char* button : {"Confirm", "PayPanel/PayBt"}) {
    Pay("gold1", button);
    Pay("gold3", button);
    EXPECT_EQ(Await(), "122 Payment cancelled;");
    app.Run(1);
    Press(button);
    EXPECT_EQ(Heard(), "121 Payment complete;");
    VandSDK::IsDebug = true;  // a screen takes the place of the dialog
  }
  RunUntil([&] { return sdk.service.PaidOrders().size() >= 2; });
  EXPECT_EQ(sdk.service.PaidOrders(), (std::vector<std::string>{"gold3", "gold3"}));
}

TEST_F(StandAlone, APaymentThatIsStillOpenIsCancelledWithItsAccount) {
  for (const bool debug : {false, true}) {
    const char* button = debug ? "PayPanel/PayBt" : "Confirm";
    OpenShop(debug);
    Pay("gold1", button);
    ReportResult(161, "");
    if (!debug) Press(button);  // sooner than it can close
    EXPECT_EQ(Await(2), "161 ;122 Payment cancelled;");
    EXPECT_FALSE(Find(button));
    RunFor(3.1);
  }
  EXPECT_EQ(sdk.service.PaidOrders().size(), 0u);
}

TEST_F(StandAlone, TheLoginPanelServesTheLastWhoAsked) {
  OpenLogin();
  VandSDK::LoginChannel();
  EXPECT_EQ(Await(), "112 Login failed;");
  TryLogin("13800000000", "demo123");
  EXPECT_TRUE(Await().starts_with("111 "));
}

TEST_F(StandAlone, ACancelledLoginStaysCancelled) {
  for (const bool late : {false, true}) {  // cancels before the server's answer, then after it
    late ? VandSDK::LoginChannel() : OpenLogin();
    app.Run(2);
    Enter("QN_Login_AccountItem/Input", "13800000000");
    Enter("QN_Login_PwdItem/Input", "demo123");
    Press("QN_Login_LoginBt");
    if (late) ASSERT_TRUE(RunUntil([] { return bool(Find("QN_Tips_Content")); }));
    Press("QN_Cancel");
    EXPECT_EQ(Heard(), "112 登录取消;");
    RunUntil([] { return !Find("QNLoading(Clone)"); });
    app.Run(110);
    EXPECT_EQ(Heard(), "") << late;
  }
}

TEST_F(StandAlone, WithTheDebugSwitchItsScreenShowsEverything) {
  OpenShop(true);
  Pay("gold1", "PayPanel/PayBt");
  const std::string text = Shown("PayPanel/TextPanel/Text");
  EXPECT_NE(text.find("OrderId=order-1\nPrice=600\n"), text.npos) << text;
  EXPECT_NE(text.find("\n\n角色信息如下：\nRoleId=\nRoleLevel=\nRoleName=Ann\n"), text.npos) << text;
  Press("PayPanel/PayBt");
  EXPECT_EQ(Heard(), "121 Payment complete;");
  ExpectPaid("gold1");

  DefaultSDKImp::Instance()->ShowReport({});
  app.Run(1);
  Press("ReportPanel/Button");
  VandSDK::ExtendFunc("f", {{"a", 1}});
  EXPECT_EQ(Heard(), R"(1601 提交游戏数据成功！;151 调用扩展方法【f】成功，参数列表：{"a":1};)");
}

TEST_F(StandAlone, LeavingTakesAClickAndADialogIsGoneBeforeItsCallback) {
  Start();
  const auto answer = [&](std::string_view button) {
    app.Run(1);
    Press(fmt::format("DialogPanel/{}Btn", button));
    return Heard();
  };
  VandSDK::Logout();
  EXPECT_EQ(answer("Right"), "162 Staying in the game;");
  VandSDK::Logout();
  VandSDK::ShowExitDialog();  // replaces the log-out dialog
  EXPECT_EQ(answer("Left"), "162 Logout failed;142 Staying in the game;");
  VandSDK::Logout();
  EXPECT_EQ(Shown("DialogPanel/Title"), "Leave");
  game->then = [](int code) {
    if (code == 161) VandSDK::ShowExitDialog();
  };
  EXPECT_EQ(answer("Left"), "161 登出成功！;");
  EXPECT_EQ(answer("Left"), "142 Staying in the game;");

  const Ref<VandDialog> dialog = VandDialog::Instance();
  EXPECT_FALSE(Find("DialogPanel"));
  dialog->SetAll("TIPS_TITLE", "plain", "RETRY");
  dialog->SetCallback({}, {}, VandSDK::ShowExitDialog);
  dialog->Show();
  EXPECT_FALSE(Find("DialogPanel/LeftBtn") || Find("DialogPanel/RightBtn"));
  answer("Middle");
  EXPECT_FALSE(Requests().quit);
  EXPECT_EQ(answer("Right"), "");
  EXPECT_TRUE(Requests().quit);
}

// The older account SDK, called directly.
class AccountSdk : public StandAlone {
 protected:
  AccountSdk() {
    const auto note = [this](const char* what) {
      return [=, this](std::string_view text) { game->heard += fmt::format("{} {};", what, text); };
    };
    account.init("7", "",
                 {.onGetBalanceSuc = note("balance"),
                  .onGetBalanceFail = note("no balance"),
                  .onChargeSuc = note("charged"),
                  .onChargeFail = note("not charged")});
  }
  std::string Charge(std::string_view button) {
    account.charge({.Price = 29, .ProductName = "a b"});
    Press(button);
    return Await();
  }
  QNSDKInterface& account = QNSDKInterface::Instance();
};

TEST_F(AccountSdk, EveryAnswerOnTheBalanceCallsBack) {
  QNUser::Get().uid = "u";
  account.getBalance();
  EXPECT_EQ(Await(), "balance 1280;");
  const std::pair<const char*, const char*> cases[] = {{R"({"s":0,"m":"why"})", "why"},
                                                       {R"({"s":0})", ""},
                                                       {"<", "网络请求出错!"},
                                                       {"{}", "服务器返回格式不正确"}};
  for (const auto& [reply, text] : cases) {
    Serve("/index.php/QvAccount/getmoney", reply);
    account.getBalance();
    EXPECT_EQ(Await(), fmt::format("no balance {};", text));
  }
}

TEST_F(AccountSdk, AChargeGoesToJavaAndAlwaysComesBack) {
  account.charge({});
  EXPECT_EQ(Heard(), "not charged 用户未登录，充值失败;");
  QNUser::Get() = {"p", "u", "t"};
  EXPECT_EQ(Charge("QN_PAY_ALI"), "charged charge-1;");
  const std::string order = SdkCommon::Md5("charge-1");
  EXPECT_EQ(TakeCalls(), R"(aliPay({"orderId":"charge-1","extras":"","aliOrderInfo":")" + order + "\"})");
  EXPECT_TRUE(Logged(R"("amount":"29")") && !Logged(order)) << log.Text();

  sdk.java.atPayment = JavaSide::Answer::Cancels;
  EXPECT_EQ(Charge("QN_PAY_YB"), "not charged 支付失败，用户取消支付;");
  EXPECT_TRUE(
      TakeCalls().starts_with(R"(ybPay({"orderId":"charge-2","extras":"","appId":"demo","partnerId":"1",)"));
  sdk.java.failing = {"ybPay"};
  EXPECT_EQ(Charge("QN_PAY_YB"), "not charged 支付失败，创建订单错误;");
  EXPECT_EQ(Charge("QN_Close_Btn"), "not charged 支付失败，用户取消订单;");
  Serve("/index.php/pay/createOrder", R"({"status":1,"data":{"cp_order":"charge-1","amount":"30"}})");
  EXPECT_EQ(Charge("QN_PAY_ALI"), "not charged 支付失败，创建订单错误;") << "the price is the back end's";
  ServeData("/index.php/pay/genOrder", R"("paid in Java")");
  for (const char* order : {"null", R"("")", "{}"}) {
    ServeData("/index.php/pay/createOrder", fmt::format(R"({{"cp_order":{},"amount":"29"}})", order));
    EXPECT_EQ(Charge("QN_PAY_ALI"), "not charged 支付失败，创建订单错误;") << order;
  }
  for (const char* path : {"/index.php/pay/genOrder", "/index.php/pay/createOrder"}) {
    for (const char* reply : {R"({"status":0})", "{}", "<"}) {
      Serve(path, reply);
      EXPECT_EQ(Charge("QN_PAY_ALI"), "not charged 支付失败，创建订单错误;") << path << reply;
    }
  }
  EXPECT_FALSE(Find("QNLoading(Clone)"));

  account.charge({});
  Enter("QN_PAY_Money/QN_Moeny_Input", "0.295");
  Press("QN_PAY_ALI");
  EXPECT_EQ(Tip(), "请输入正确的价格，小数精确2位！！！");
}

TEST_F(AccountSdk, ASecondTipReplacesTheFirstButASecondQuestionBindsTwice) {
  std::string calls;
  QNTips::GetInstance()->showTips("a", [&] { calls += "a"; });
  app.Run(50);
  QNTips::GetInstance()->showTips("b", [&] { calls += "b"; });
  app.Run(100);
  EXPECT_EQ(calls, "");
  app.Run(1);
  for (const char* word : {"c", "d"})
    QNPaySecondConfirm::GetInstance()->SetTips("", {}, [&, word] { calls += word; });
  Press("Confirm");
  EXPECT_EQ(calls, "bdd");
  EXPECT_FALSE(Find("Confirm") || Find("QN_Tips_Content"));
}

}  // namespace
