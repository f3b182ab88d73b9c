// The SDK server's operations: what is sent, and what the game makes of each kind of reply.
#include "base/json_tree.h"
#include "sdk/client/net/network.h"
#include "support/sdk_client.h"

using namespace VandSpace;

namespace {

using ServerApi = SdkClient;
using Case = std::pair<std::string, std::string>;

constexpr char kNoList[] = "The server list could not be loaded.;";

TEST_F(ServerApi, WithoutALoginNothingIsSent) {
  Start();
  VandSDK::GetServerList(true);
  VandSDK::LoginServer("1");
  VandSDK::GetProductList("en");
  VandSDK::DeleteAccount();
  EXPECT_EQ(Heard(), fmt::format("1202 {0};1402 {0};1502 {0};2602 {0};", "Please log in first."));
  EXPECT_THROW(VandSDK::GetGameNotices(platform::Text()), std::invalid_argument);
  EXPECT_TRUE(sdk.service.TakeRequests().empty());
}

TEST_F(ServerApi, AnotherHostGetsNeitherTheAccountNorAForm) {
  HttpServer other;
  other.Route("/", [](const HttpServer::Request& request) {
    return HttpServer::Reply{
        .body = fmt::format("{}|{}", request.Header("x-v-token"), request.Header("x-v-version"))};
  });
  server.Route("/moved", [&](const HttpServer::Request&) {
    return HttpServer::Reply{.status = 307, .headers = {{"Location", other.Url("/?vand_token=s3cret")}}};
  });
  cache.vand_token = "s3cret";
  const auto note = [&](std::string_view text) { game->heard.append(text) += ";"; };
  VandNetwork::Instance()->DoGet(server.Url("/moved"), note, {}, false, false);
  EXPECT_EQ(Await(), "|1.0.0;");
  VandNetwork::Instance()->DoPost(server.Url("/moved"), {{"price", 6}}, {}, note, false, false);
  EXPECT_EQ(Await(), "Network error: redirected to another host;");
  EXPECT_TRUE(RunUntil([&] { return Logged(other.Url("/?vand_token=***")); }));
  EXPECT_FALSE(Logged("s3cret")) << log.Text();
}

TEST_F(ServerApi, TheServerListComesAsObjectsOrFails) {
  StartAndLogIn();
  const std::string noRoles = R"(,"rnd_num":7,"role_info_list":{},"recent_login_server_list":{}};)";
  const Case cases[] = {
      {R"({"server_list":[[1,"A\"]"],[2, {"x":[]}],[3],[]],"rnd_num":7,"server_header":["id",5]})",
       R"(1201 {"server_list":[{"id":1,"5":"A\"]"},{"id":2,"5":{"x":[]}},{"id":3},{}])" + noRoles},
      {R"({"server_list":[{"id":1}],"rnd_num":7})", R"(1201 {"server_list":[{"id":1}])" + noRoles},
      {R"({"server_header":["id"],"server_list":[[1,2]],"rnd_num":7})", std::string("1202 ") + kNoList},
      {R"({"server_list":[]})", std::string("1202 ") + kNoList},
      {R"({"server_header":["id"],"server_list":[[oops]],"rnd_num":7})", "1202 数据解析错误;"},
      {R"({"server_list":[)", "1202 数据解析错误;"},
  };
  for (const auto& [data, heard] : cases) {
    ServeData(urls.Get_Server_List_Url, data);
    VandSDK::GetServerList(false);
    EXPECT_EQ(AwaitTurn(), heard);
  }
  Serve(urls.Get_Server_List_Url, R"({"data":{},"msg":"closed","status":"2"})");
  VandSDK::GetServerList(false);
  EXPECT_EQ(Await(), "1202 closed;");
}

TEST_F(ServerApi, EachServerListGetsTheRolesThatItAskedFor) {
  StartAndLogIn();
  ServeData(urls.Get_Server_List_Url, R"({"server_list":[],"rnd_num":7})");
  ServeData(urls.Get_User_Info_Url, R"({"role_info_list":[1],"first_server_id":3})");
  const auto result = [](std::string_view roles) {
    return fmt::format(
        R"(1201 {{"server_list":[],"rnd_num":7,"role_info_list":{},"recent_login_server_list":{{}}}};)",
        roles);
  };
  {
    const auto slow = server.Pause();
    VandSDK::GetServerList(true);
    VandSDK::GetServerList(false);
    RunFor(6.2);
  }
  const std::string both = Await(2);
  EXPECT_TRUE(both == result("{}") + result("[1]") || both == result("[1]") + result("{}")) << both;
  EXPECT_EQ(cache.first_server_id, "3");
  Serve(urls.Get_User_Info_Url, "", 500);
  VandSDK::GetServerList(true);
  EXPECT_EQ(Await(), result("{}"));
}

TEST_F(ServerApi, RecentServersThatAreGoneAreLeftOut) {
  StartAndLogIn();
  const auto recent = [&](std::string_view ids) {
    ServeData(urls.Get_Lately_Login_Url,
              fmt::format(R"({{"first_server_id":"1","recent_login_server_list":{},"role_info_list":{}}})",
                          ids, R"([{"server_id":"9"},{"server_id":3}])"));
    VandSDK::GetRecentServerAndRole();
    return AwaitTurn();
  };
  EXPECT_EQ(recent("[]"), R"(2301 {"server_list":[],"role_info_list":[],"recent_login_server_list":[]};)");
  const std::string heard = recent(R"(["1","9","3"])");
  EXPECT_TRUE(
      heard.ends_with(R"(}],"role_info_list":[{"server_id":3}],"recent_login_server_list":["1","3"]};)"))
      << heard;
  EXPECT_EQ(sdk.service.TakeRequests().at(0).Parameter("server_id"), "3,9,1");
  EXPECT_EQ(cache.GetGameServerId("3"), "103");
  EXPECT_TRUE(recent("[1]").starts_with("2302 Your recent"));
  EXPECT_TRUE(Logged("获取最近登录区服信息失败 message:"));
}

TEST_F(ServerApi, AtMostFiveServersAreAskedForTheirState) {
  Start();
  VandSDK::GetServer("1", {"a", "b", "c", "d", "e"});
  EXPECT_TRUE(AwaitTurn().starts_with(R"(2001 {"server_list":[{"server_id":"1")"));
  EXPECT_EQ(sdk.service.TakeRequests().at(0).Parameter("server_id"), "1,a,b,c,d");
  EXPECT_TRUE(Logged("查询服务器数量过多"));
  ServeData(urls.Get_Server_Status_Url, "{}");
  VandSDK::GetServer("1");
  EXPECT_EQ(Await(), std::string("2002 ") + kNoList);
}

TEST_F(ServerApi, CharacterCountsAreKeptUnderTheIdsTheyAnswer) {
  StartAndLogIn();
  std::vector<std::string> first{"a", "", "b"}, second{"b", "a"};
  const std::string forFirst = R"(2501 {"a":{"num":0},"b":{"num":0}};)",
                    forSecond = R"(2501 {"b":{"num":0},"a":{"num":0}};)";
  VandSDK::GetServerCharNum(first);
  VandSDK::GetServerCharNum(second);
  Await(2);  // the answer that came last is cached
  EXPECT_EQ(first.size(), 2u);
  VandSDK::GetServerCharNum(first);
  EXPECT_EQ(Await(), forFirst);
  VandSDK::GetServerCharNum(second);
  EXPECT_EQ(Await(), forSecond);
  VandSDK::GetServerCharNum(second);
  EXPECT_EQ(Heard(), forSecond);
  VandSDK::GetServerCharNum(first);
  EXPECT_EQ(Heard(), "");
  EXPECT_EQ(Await(), forFirst);

  ServeData(urls.Get_Char_Num_Of_Server_Url, R"({"c":"5"})");
  ReportResult(171, LoginOf("2"));
  Await();
  VandSDK::GetServerCharNum(first);
  EXPECT_EQ(Await(), R"(2501 {"c":5};)") << "another account's were kept";
}

TEST_F(ServerApi, AGameServerLoginGivesOneAddressAndIsReported) {
  StartAndLogIn();
  VandSDK::LoginServer("2");
  EXPECT_EQ(AwaitTurn(), "1402 that server is closed;");
  const auto refused = sdk.service.TakeRequests();
  ASSERT_EQ(refused.size(), 1u);
  EXPECT_TRUE(refused[0].Parameter("bi_params").starts_with(R"({"channel_id":"1001","phone_device":"d-1")"));

  const Case cases[] = {
      {R"("h","game_login_params":{"a":1,"b c":"x y&"})", R"(1401 {"game_login_url":"h?a=1&b+c=x+y%26"};)"},
      {R"("h?k=1","game_login_params":{"a":1})", R"(1401 {"game_login_url":"h?k=1&a=1"};)"},
      {R"("h?","game_login_params":{"a":1})", R"(1401 {"game_login_url":"h?a=1"};)"},
      {R"("h","game_login_params":{})", R"(1401 {"game_login_url":"h"};)"},
      {R"("h","game_login_params":"a=1")", "1402 Login failed;"},
  };
  for (const auto& [rest, heard] : cases) {
    ServeData(urls.Login_Game_Server_Url, R"({"game_login_url":)" + rest + "}");
    VandSDK::LoginServer("1");
    EXPECT_EQ(AwaitTurn(), heard);
    std::vector<HttpServer::Request> asked;
    RunUntil([&] { return !asked.empty() || !(asked = sdk.service.TakeRequests()).empty(); });
    EXPECT_EQ(asked.at(0).path, "/roles/report/login");
  }
}

TEST_F(ServerApi, NoticesProductsAndDeletion) {
  StartAndLogIn();
  VandSDK::GetGameNotices(VandLangEnum::zh_CN);
  EXPECT_TRUE(Await().starts_with(R"(1301 {"notice_list":[{"title":"第三赛季开启")"));
  cache.server_id = "1";
  VandSDK::GetProductList(VandLangEnum::en, VandCurrencyEnum::EUR);
  AwaitTurn();
  EXPECT_EQ(sdk.service.TakeRequests().back().Parameter("currency"), "EUR");
  ServeData(urls.Get_Product_List_Url, "{}");
  VandSDK::GetProductList("en");
  EXPECT_EQ(Await(), "1502 数据解析错误;");
  Serve(urls.Get_Maintenance_Notice_Url, R"({"data":{},"msg":"closed","status":"2"})");
  VandSDK::GetGameNotices(VandLangEnum::zh_CN);
  EXPECT_EQ(Await(), "1302 closed;");

  VandSDK::DeleteAccount();
  EXPECT_EQ(Await(), "2601 Account deleted;");
  cache.vand_token = "forged";
  VandSDK::DeleteAccount();
  EXPECT_EQ(Await(), "2602 The account could not be deleted.;");
}

}  // namespace
