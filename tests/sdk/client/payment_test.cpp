// Products, orders and role reports, through the Java side's channel.
#include "base/json_tree.h"
#include "sdk/client/net/network.h"
#include "support/sdk_client.h"

using namespace VandSpace;

namespace {

constexpr char kRole[] = R"({"ReportType":"2","RoleId":"r","RoleName":"Ann","RoleLevel":3,"ServerId":"4",)"
                         R"("ServerName":" ","VipLevel":"1","Power":"9","MoneyNum":5,"CreateRoleTime":"0"})";

class Payment : public SdkClient {
 protected:
  void OpenShop() {
    StartAndLogIn();
    VandSDK::LoginServer("4");
    Await();
    VandSDK::GetProductList(VandLangEnum::en);
    ASSERT_TRUE(Await().starts_with(R"(1501 {"product_list":[{"id":"gold1")"));
    TakeCalls();
  }
  static void Pay(const char* id) { VandSDK::Pay({.Id = id, .RoleInfo = VandRoleInfo()}); }
  bool AwaitPaid(int times) {  // payments at the channel
    return RunUntil([&] {
      return std::ranges::count_if(sdk.java.calls, [](auto& call) { return call.starts_with("pay("); }) ==
             times;
    });
  }
  HttpServer::Request Asked(std::string_view path) {
    HttpServer::Request found;
    RunUntil([&] {
      for (const auto& request : sdk.service.TakeRequests())
        if (request.path.find(path) != path.npos) found = request;
      return !found.path.empty();
    });
    return found;
  }
};

TEST_F(Payment, AnOrderIsMadeOfTheProductAndHandedToTheChannel) {
  OpenShop();
  VandSDK::Pay(
      JsonOf({{"Id", "gold2"}, {"CoinNum", "7"}, {"CpExtra", ""}, {"CpOrderId", "cp"}, {"RoleInfo", kRole}}));
  EXPECT_EQ(Await(), "121 Payment complete;");
  EXPECT_TRUE(Logged("Extra不存在！请注意！"));
  const std::string form = Asked("create_order").body;
  EXPECT_EQ(
      form.substr(0, form.find("&vand_token")),
      "server_id=4&vand_uid=v1&channel_uid=1&id=gold2&product_name=Chest+of+gold&product_desc=33%2C000+gold&"
      "price=3000&currency=CNY&cp_orderid=cp&role_id=r&role_name=Ann&"
      "sdk_extension=%7B%22vand_phone_device%22%3A%22d-1%22%7D");
  EXPECT_NE(TakeCalls().find(R"("price":3000,"buyNum":1,"coinNum":7,"serverId":"4")"), std::string::npos);
  EXPECT_THROW(VandSDK::Pay(JsonOf({{"Id", "gold2"}, {"CoinNum", "many"}, {"RoleInfo", kRole}})),
               std::invalid_argument);
}

TEST_F(Payment, PaymentsReachTheChannelInTheirOrderHoweverLateTheirOrdersAre) {
  OpenShop();
  server.Route("/api/p1001/create_order/o_system/android", [count = 0](const auto& request) mutable {
    const std::string body = fmt::format(
        R"({{"status":1,"msg":"","data":{{"order_id":"{}","extension":{{}}}}}})", request.Parameter("id"));
    return HttpServer::Reply{.body = body, .delay = count++ ? 0 : .2};
  });
  for (const char* id : {"gold1", "gold3"}) Pay(id), app.Run(2);
  cache.Product_List = "[]";  // a new list changes nothing for who has chosen from the former
  EXPECT_EQ(Await(2), "121 Payment complete;121 Payment complete;");
  const std::string calls = TakeCalls();
  const std::size_t first = calls.find(R"(pay({"id":"gold1","productId":"game.gold1")"),
                    second = calls.find(R"(pay({"id":"gold3","productId":"game.gold3")");
  EXPECT_TRUE(first < second && second != calls.npos) << calls;
  EXPECT_NE(calls.find(R"("orderId":"gold3")", second), calls.npos);
}

TEST_F(Payment, ASlowListDoesNotReplaceANewerOne) {
  OpenShop();
  ServeData(urls.Create_Order_Url, R"({"order_id":1,"extension":{}})");
  for (const bool restarts : {false, true}) {
    RunFor(3.1);
    server.Route("/api/p1001/goods_list/o_system/android", [](const HttpServer::Request& request) {
      const bool slow = request.Parameter("lang_code") == "en";
      const std::string gold =
          fmt::format(R"({{"id":"gold1","price":{},"product_id":"","name":"","desc":"","currency":""}})",
                      slow ? 600 : 9900);
      return HttpServer::Reply{.body = R"({"status":1,"msg":"","data":{"product_list":[)" + gold + "]}}",
                               .delay = slow ? .3 : 0};
    });
    VandSDK::GetProductList("en");
    if (restarts) Ticket::ForgetAtRestart();
    VandSDK::GetProductList("de");
    RunFor(3.1);
    std::string shown = Await(restarts ? 1 : 2);
    const double end = platform::SteadySeconds() + .4;  // a forgotten reply comes unheard
    RunUntil([end] { return platform::SteadySeconds() > end; });
    shown += Heard();
    EXPECT_GT(shown.rfind(R"("price":9900)") + 1, shown.rfind(R"("price":600)") + 1) << shown;
    TakeCalls();
    Pay("gold1");
    EXPECT_EQ(Await(), "121 Payment complete;");
    EXPECT_NE(TakeCalls().find(R"("price":9900)"), std::string::npos) << restarts;
  }
}

TEST_F(Payment, NothingIsDoneForAnAccountThatTheGameHasNotHeardOf) {
  OpenShop();
  const auto act = [&] {
    RunFor(3.1);
    sdk.service.TakeRequests();
    VandSDK::ReportRoleInfo(kRole);
    VandSDK::LoginServer("4");
    VandSDK::DeleteAccount();
    VandSDK::UnbindCharacter("4", "r", "/");
    Pay("gold1");
    return Await(5);
  };
  Ticket::ForgetAtRestart();
  ReportResult(Ticket(), 171, R"({"uid":"1"})");
  EXPECT_EQ(Await(), "112 the channel does not know this login;");
  VandSDK::ReportRoleInfo(kRole);
  Await();
  EXPECT_EQ(Asked("report/role_info").Parameter("vand_uid"), "v1") << "which is still the game's account";

  for (const bool blocks : {false, true}) {  // a form opens, then play is forbidden
    sdk.service.SetRules({.demandsRealName = !blocks, .blocksPlay = blocks});
    ReportResult(Ticket(), 171, LoginOf(blocks ? "3" : "2"));
    ASSERT_TRUE(RunUntil([&] { return cache.vand_uid == (blocks ? "v3" : "v2"); }));
    Heard();
    EXPECT_EQ(act(), fmt::format("1402 {0};2602 {0};2402 {0};1601 ;122 {0};", "Please log in first."));
    EXPECT_TRUE(sdk.service.TakeRequests().empty());
  }
}

TEST_F(Payment, WhatWaitsItsTurnIsNotDoneForTheNextAccount) {
  OpenShop();
  VandSDK::LoginServer("4");
  for (const char* role : {"r", "s"}) VandSDK::UnbindCharacter("4", role, "/");
  Await();
  ReportResult(Ticket(), 171, LoginOf("2"));
  EXPECT_TRUE(Await().starts_with("111 "));
  RunFor(3.1);
  EXPECT_EQ(Await(2), fmt::format("1402 {0};2402 {0};", "Please log in first."));
}

TEST_F(Payment, NobodyIsAskedToPayForAnOrderWithoutAnId) {
  OpenShop();
  const std::pair<const char*, const char*> cases[] = {{"12345", R"("orderId":"12345")"},
                                                       {"18446744073709551615", "18446744073709551615"},
                                                       {R"("a-1")", R"("orderId":"a-1")"},
                                                       {"18446744073709551616", ""},
                                                       {"1.5", ""},
                                                       {"null", ""},
                                                       {R"(" ")", ""}};
  for (const auto& [id, sent] : cases) {
    ServeData(urls.Create_Order_Url, fmt::format(R"({{"order_id":{},"extension":{{}}}})", id));
    Pay("gold1");
    EXPECT_EQ(Await(), *sent ? "121 Payment complete;" : "122 The order could not be placed.;") << id;
    const std::string calls = TakeCalls();
    EXPECT_TRUE(*sent ? calls.find(sent) != calls.npos : calls.find("pay(") == calls.npos) << calls;
  }
}

TEST_F(Payment, UntilTheChannelHasThemPaymentsEndWithTheirAccount) {
  OpenShop();
  sdk.java.atPayment = JavaSide::Answer::StillThinks;
  Pay("gold1");
  ASSERT_TRUE(AwaitPaid(1));
  const struct {
    int code;
    std::string text, heard;
    bool goOn = false;
  } cases[] = {
      {171, LoginOf("1"), "111 ", true},
      {171, LoginOf("2"), "111 "},
      {111, LoginOf("1"), "111 "},
      {171, R"({"uid":"2"})", "112 the channel does not know this login;"},
      {111, LoginOf("1"), "111 "},  // both payments began while nobody was logged in
      {161, "", "161 ;"},
  };
  int asked = 1, paid = 1;
  for (const auto& [code, text, heard, goOn] : cases) {
    cache.Product_List = R"([{"id":"gold1","price":600,"product_id":"","name":"","desc":"","currency":""}])";
    {
      const auto late = server.Pause();
      for (int i = 0; i < 2; ++i) Pay("gold1"), app.Run(2);  // the second waits for the first one's order
      ReportResult(Ticket(), code, text);
    }
    EXPECT_TRUE(Await().starts_with(heard)) << text;
    asked += 2;
    paid += goOn ? 2 : 0;
    EXPECT_TRUE(AwaitPaid(paid)) << text;
  }
  for (int i = 0; i < paid; ++i) JavaSide::Report(121, "");
  const std::string results = Await(asked);
  EXPECT_TRUE(results.starts_with("121 ;121 ;121 ;122 Payment cancelled;122 ")) << results;
  EXPECT_EQ(std::ranges::count(results, ';'), asked);
  EXPECT_TRUE(AwaitPaid(paid));
}

TEST_F(Payment, AnOrderWhoseRequestIsLostHoldsUpNone) {
  OpenShop();
  {
    const auto late = server.Pause();
    Pay("gold1");
    app.Run(3);
    platform::DestroyNow(VandNetwork::Instance()->object);
  }
  Pay("gold2");
  EXPECT_EQ(Await(2), "122 Payment cancelled;121 Payment complete;");
}

TEST_F(Payment, WhatTheClientAnswersWaitsForThePlayer) {
  OpenShop();
  sdk.java.atPayment = JavaSide::Answer::StillThinks;
  Pay("gold1");
  ASSERT_TRUE(AwaitPaid(1));
  Pay("silver");
  app.Run(2);
  Pay("gold2");
  Pay("gold3");  // in the same frame: replaces gold2
  sdk.java.failing = {"pay"};
  ASSERT_TRUE(AwaitPaid(2));
  EXPECT_EQ(Heard(), "");
  JavaSide::Report(121, "PAY_SUC");
  EXPECT_EQ(Await(),
            "121 Payment complete;122 There is no such product.;122 Payment cancelled;122 Payment failed;");
}

TEST_F(Payment, RefusalsAreNamed) {
  OpenShop();
  const std::pair<const char*, const char*> cases[] = {
      {R"({"status":1000,"msg":"","data":null})", "The identity check is not complete."},
      {R"({"status":1101,"msg":"","data":null})", "This exceeds the limit for players under 16."},
      {R"({"status":0,"msg":"no","data":null})", "The order could not be placed."},
      {R"({"status":1,"msg":"","data":[]})", "The order could not be placed."},
  };
  for (const auto& [reply, text] : cases) {
    Serve(urls.Create_Order_Url, reply);
    Pay("gold1");
    EXPECT_EQ(Await(), fmt::format("122 {};", text));
  }
  VandSDK::Pay({.Id = "gold1"});
  EXPECT_EQ(Await(), "122 The order could not be placed.;");
  Pay("silver");
  EXPECT_EQ(Await(), "122 There is no such product.;");
  VandSDK::Logout();
  Await();
  Pay("gold1");
  EXPECT_EQ(Await(), "122 There is no such product.;");
  EXPECT_EQ(TakeCalls().find("pay("), std::string::npos);
}

TEST_F(Payment, OnlyChangesOfARoleAlsoGoToTheServer) {
  OpenShop();
  VandSDK::GetServerList(false);
  Await();
  VandSDK::ReportRoleInfo({.RoleId = "entered", .ReportType = VandRoleInfo::ENTER_GAME});
  VandSDK::ReportRoleInfo(kRole);
  EXPECT_EQ(Await(2), "1601 ;1601 ;");
  const std::string form = Asked("report/role_info").body;
  EXPECT_EQ(
      form.substr(0, form.find("&time")),
      "channel_id=1001&vand_uid=v1&first_server_id=4&role_id=r&role_name=Ann&role_level=3&game_server_id=104&"
      "server_id=4&server_name=+");
  VandSDK::UnbindCharacter("4", "entered", "/");
  EXPECT_EQ(AwaitTurn(), "2402 The character could not be unlinked.;");
  VandSDK::UnbindCharacter("4", "r", "/");
  EXPECT_EQ(Await(), "2401 Character unlinked;");
}

}  // namespace
