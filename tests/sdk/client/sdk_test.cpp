// The client against the stand-ins: how it starts, where results go, and what Java and the server are told.
#include "sdk/client/sdk.h"

#include <fmt/core.h>
#include <gtest/gtest.h>

#include <future>

#include "platform/scene/messages.h"
#include "sdk/client/android_channel.h"
#include "sdk/client/cache.h"
#include "sdk/client/log.h"
#include "sdk/client/net/addresses.h"
#include "sdk/client/net/envelope.h"
#include "sdk/client/net/network.h"
#include "sdk/client/role_and_payment.h"
#include "sdk/client/tools/tool_sdk.h"
#include "sdk/client/ui/notices.h"
#include "support/sdk_client.h"

using namespace platform;
using namespace VandSpace;

namespace {

using Client = SdkClient;

TEST_F(Client, TheChannelsStartLeadsToAddressesAndOneAnswer) {
  sdk.java.domain = "http://h//";
  urls.SY_Login_Url = "kept";
  Start();
  app.Run(3);
  EXPECT_EQ(Heard(), "");
  EXPECT_EQ(urls.Login_Channel_Url, "http://h/api/p1001/login_three/o_system/android");
  EXPECT_EQ(urls.Unbind_Char_Url, "http://h/roles/role/unbind_role");
  EXPECT_EQ(urls.SY_Login_Url, "kept");

  Device().reachability = Reachability::CarrierNetwork;
  RunFor(10);
  EXPECT_EQ(Heard(), R"(5001 {"netType":1};)");
}

TEST_F(Client, AnInitAddressIsAskedForTheOthers) {
  std::string paths;
  for (const char* key : {"dynamic_update", "login_three", "notice_list", "server_list", "server",
                          "login_server", "goods_list", "create_order", "payback", "get_user_role_info",
                          "report_user_role_info", "report_user_login", "get_lately_login"}) {
    paths += fmt::format(R"(,"{0}_url":"/{0}")", key);
  }
  const auto reply = [&](std::string_view rest) {
    return R"({"status":1,"msg":"","data":{"urls":[{"a":"/no host"},{"host":"http://h")" + paths + "}]," +
           std::string(rest) + "}}";
  };
  const std::pair<std::string, std::string> cases[] = {
      {R"({"status":2,"msg":"closed","data":null})", "102 closed;"},
      {"<html>", "102 数据解析错误;"},
      {reply(R"("channel_id":7)"), "102 Could not start;"},
      {reply(R"("channel_id":7,"extra":1,"server_url":"twice")"), "102 Could not start;"},
      {reply(R"("channel_id":7,"extra":{"a":1},"sy_login_url":null)"), "101 Ready;"},
  };
  for (const auto& [body, outcome] : cases) {
    std::promise<void> seen;  // holds the answer back until the spinner was seen
    server.Route("/init", [body, spinner = seen.get_future().share()](const auto&) {
      spinner.wait();
      return HttpServer::Reply{.body = body};
    });
    VandSDK::Init(false, server.Url("/init"));
    JavaSide::Report(101, "");
    app.Step(0);
    EXPECT_TRUE(VandLoading::Instance()->object->IsActive());
    seen.set_value();
    EXPECT_EQ(Await(), outcome) << body;
    EXPECT_FALSE(VandLoading::Instance()->object->IsActive());
  }
  EXPECT_EQ(urls.Login_Game_Server_Url + urls.Unbind_Char_Url + urls.SY_Login_Url, "http://h/login_server");
  EXPECT_EQ(cache.channel_id + cache.GameExtraData, R"(7{"a":1})");
}

TEST_F(Client, ResultsTakeTheirRoutes) {
  Start();
  cache.vand_uid = cache.channel_uid = cache.gid = "1";
  game->then = [&](int code) { EXPECT_EQ(cache.IsChannelLogin(), code != 161); };
  const std::string list =
      R"({"server_list":[{"server_id":"1","game_server_id":"a"},{"server_id":"2","game_server_id":"b"}]})";
  EXPECT_EQ(cache.GetGameServerId("2"), "");
  EXPECT_TRUE(Logged("解析game_server_id时出错"));
  ReportResult(113, "{}");
  ReportResult(1503, "goods");
  ReportResult(142, "EXIT_CANCEL");
  EXPECT_FALSE(Requests().quit);
  ReportResult(141, "");
  EXPECT_TRUE(Requests().quit);
  ReportResult(2301, list);
  EXPECT_EQ(cache.GetGameServerId("2") + cache.GetGameServerId("3"), "b");
  app.Run(1);
  sdk.java.failing = {"isSupportLogout", "notifyNative"};
  VandSDK::Logout();
  EXPECT_EQ(Heard(), "111 {};142 Staying in the game;2301 " + list + ";1501 goods;161 Logged out;");
  EXPECT_EQ(cache.gid, "1");
}

TEST_F(Client, ListenersAreShieldedFromEachOther) {
  const auto second = std::make_shared<HearingGame>(), refused = std::make_shared<HearingGame>();
  VandSDK::SetListener(second);
  VandSDK::SetListener(second);
  game->then = [&](int code) {
    if (code != 1) return;
    ReportResult(2, "inner");
    VandSDK::SetListener(refused);
    throw std::runtime_error("oops");
  };
  ReportResult(1, R"({"vand_token":"s3cret"})");
  ReportResult(3, "");
  EXPECT_EQ(second->heard, R"(2 inner;1 {"vand_token":"s3cret"};3 ;)");
  EXPECT_EQ(refused->heard, "");
  EXPECT_TRUE(Logged("请勿在回调中再次添加监听！") && Logged("oops") && !Logged("s3cret")) << log.Text();
}

TEST_F(Client, NativeMessagesAreReadOrDropped) {
  Start();
  for (const char* message :
       {R"({"code":"151","msg":"a"})", R"({"code":1.5,"msg":""})", R"({"code":151})", "[",
        R"({"code":152,"msg":{"b":1}})",
        "{\"code\":121,\r\n\"msg\":\"a\nb\x1f \\\"\xC3\xFF\xED\xA0\xBD 价\\ud83d \\ud83d\\ude00\"}"}) {
    SendMessage("(vandsdk_callback)", "OnAndroidResult", message);
  }
  std::thread([] { SendMessage("(vandsdk_callback)", "OnLogout", ""); }).join();
  SendMessage("(vandsdk_callback)", "OnNothing", "");
  EXPECT_EQ(Heard(), "");
  app.Run(1);
  EXPECT_EQ(Heard(), "151 a;152 {\"b\":1};121 a\nb\x1f \"\uFFFD\uFFFD\uFFFD 价\uFFFD 😀;");
  EXPECT_EQ(log.Count(LogKind::Exception), 3);
  EXPECT_TRUE(Logged("in Ambrel OnLogout\n") && Logged("nobody takes the message OnNothing"));
}

TEST_F(Client, WhatJavaCannotBeAskedIsAnsweredAllTheSame) {
  Start();
  sdk.java.failing = {"login", "submitExtraData", "dealProductList", "logout", "extendFunc",
                      "exit",  "switchLogin"};
  VandSDK::LoginChannel();
  app.Run(1);
  VandSDK::ReportRoleInfo({.ReportType = VandRoleInfo::ENTER_GAME});
  ReportResult(Ticket(VandSDKCode::Get_Product_List_Suc), VandSDKCode::Get_Product_List_To_Native, "[]");
  VandSDK::Logout();
  for (const char* name : {"isBind", "pqnewUserEvent", "exit"}) VandSDK::RequestExtendFunc(name, {});
  EXPECT_EQ(Heard(), "112 Login failed;1602 ;1502 ;162 Logout failed;152 ;152 ;152 ;");
  EXPECT_FALSE(VandSDK::ExtendFunc("logEvent", {}) || VandSDK::Exit() || VandSDK::SwitchLogin());
  app.Run(2);
  EXPECT_EQ(Heard(), "") << "nobody waits for these";
}

TEST_F(Client, JavaGetsAPaymentInItsOwnForm) {
  const VandPayInfo payment{
      .CpOrderId = "unsent", .Price = 648, .Id = "gems", .RoleInfo = VandRoleInfo{.RoleId = "r"}};
  VandSDKAndroid().Pay(payment, {{"id", "gems"}});
  EXPECT_EQ(
      TakeCalls(),
      R"(pay({"id":"gems","productId":null,"productName":null,"productDesc":null,"price":648,"buyNum":0,)"
      R"("coinNum":0,"serverId":null,"serverName":null,"roleId":"r","roleName":null,"roleLevel":null,)"
      R"("vip":"0","orderId":null,"cpExtra":null,"extension":null,"productInfo":"{\"id\":\"gems\"}"}))");
  EXPECT_NE(payment.ToString().find("Ratio: 0\nExtension: null\nRoleInfo: RoleId: r\nRoleLevel: null\n"),
            std::string::npos);
}

TEST_F(Client, ExtensionFunctionsTakeJson) {
  EXPECT_FALSE(VandSDK::ExtendFuncWithJson(R"({"funcName":"early"})"));
  Start();
  EXPECT_TRUE(VandSDK::ExtendFuncWithJson(R"({"funcName":"f","data":"{\"a\":1,\"b\":\"x\"}"})"));
  EXPECT_FALSE(VandSDK::ExtendFuncWithJson("{oops"));
  EXPECT_EQ(TakeCalls(), R"(extendFunc(f, {"a":"1","b":"x"}))");
  EXPECT_TRUE(Logged("调用 ExtendFuc 解析参数出错！"));
}

TEST_F(Client, RequestsCarryTheAccountButTheLogDoesNot) {
  EXPECT_EQ(VandNetwork::AddCommonParam("h"), "h?v_c_version=0.1.12&version=1.0.0");
  cache.vand_uid = "a b";
  cache.vand_token = "s3cret";
  EXPECT_EQ(VandNetwork::AddCommonParam("h?my_version=1&vand_uid=own"),
            "h?my_version=1&vand_uid=own&vand_token=s3cret&v_c_version=0.1.12&version=1.0.0");

  Start(true);
  server.Route("/echo", [](const HttpServer::Request& request) {
    return HttpServer::Reply{.body = fmt::format(R"({{"vand_token":"{}"}} {}|{})",
                                                 request.Parameter("vand_token"), request.Header("x-v-uid"),
                                                 request.Header("x-v-channel-uid"))};
  });
  const auto get = [&](std::string url) {
    VandNetwork::Instance()->DoGet(
        url, [&](std::string_view body) { game->heard.append(body) += ";"; },
        [&](auto) { game->heard = "error;"; }, false, true);
    return Await();
  };
  EXPECT_EQ(get(server.Url("/echo?vand_uid=1")), R"({"vand_token":"s3cret"} a+b|;)");
  EXPECT_EQ(get(server.Url("/missing?vand_uid=1")), "error;");
  ReplaceFile(folder / "private", "text");
  EXPECT_EQ(get("file://" + folder / "private" + "?vand_uid=1"), "error;");
  EXPECT_TRUE(Logged("vand_token=***") && !Logged("s3cret")) << log.Text();
}

TEST_F(Client, AnEnvelopeIsReadOrIsAFailure) {
  const std::string deep = std::string(100000, '[') + std::string(100000, ']');
  const std::pair<std::string, std::string> cases[] = {
      {R"({"status":"1","msg":5,"data":{"b":1,"a":2}})", R"(1 5 {"b":1,"a":2})"},
      {R"({"status":1,"msg":"","data":[1]})", "1  null"},
      {R"({"status":1,"msg":""})", "0 数据解析错误 {}"},
      {R"({"status":"ok","msg":"","data":{}})", "0 数据解析错误 {}"},
      {R"({"status":1,"msg":null,"data":{}})", "0 数据解析错误 {}"},
      {R"({"status":1,"msg":"","data":{"a":)" + deep + "}}", "0 数据解析错误 {}"},
  };
  for (const auto& [reply, read] : cases) {
    const VandNetworkBean bean = VandNetworkBean::Parse(reply);
    EXPECT_EQ(fmt::format("{} {} {}", bean.Status, bean.Msg, JsonOf(bean.Data)), read);
  }
}

TEST_F(Client, TheLogLetsOnlyErrorsPassUntilItIsSwitchedOn) {
  Log::f("fatal", Log::ConsoleAndFile);
  Log::e("error", Log::File);
  Log::e(std::runtime_error("bare"), Log::ConsoleAndFile);
  EXPECT_EQ(log.Text(), "bare\n");
  const std::filesystem::directory_iterator files(folder / "Log");
  EXPECT_EQ(ReadFile(files->path()).value().substr(21), " error\r\n");
  Log::EnableLog(true);
  Log::w("warning");
  Log::EnableLog(false);
  const std::string& line = log.entries.back().message;
  EXPECT_TRUE(line.starts_with("VandSDKLog:<color=yellow>[2") && line.ends_with("] warning\r\n</color>"))
      << line;
}

TEST_F(Client, ToolsSpeakJavasFormsAndNeverThrow) {
  ToolSDK& tools = ToolSDK::GetInstance();
  TakeCalls();
  tools.StartRecord("h", VoiceQuality(7), 20);
  tools.RequestPermissions({.positiveMsg = "", .negativeMsg = "n", .settingsMsg = "s"});
  EXPECT_EQ(
      TakeCalls(),
      "callPluginFunc(com.vand.mixsdk.plugin.VandQNAudio, startRecordVideo, [h, 3, 20])\n"
      R"(requestPermissions({"mustPermissions":[],"otherPermissions":null,)"
      R"("reasonMsg":"我们需要这些权限才能正常执行","positiveMsg":"","negativeMsg":"n","settingsMsg":"s"}))");
  sdk.java.failing = {"getPackageInfo", "checkPermission", "callPluginFunc"};
  EXPECT_EQ(tools.GetVersionCode(), 0);
  EXPECT_FALSE(tools.CheckPermission("CAMERA"));
  tools.LaunchSettings();
  EXPECT_EQ(log.Count(LogKind::Error), 3);
}

}  // namespace
