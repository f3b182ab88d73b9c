// The scripts' HTTP in the whole game: its launcher runs the requests, its SDK records them.
#include "application/utility/http_requests.h"

#include <gtest/gtest.h>

#include "platform/canvas/buttons.h"
#include "sdk/bridge/net_monitor.h"
#include "standins/http_server.h"
#include "support/played_game.h"

namespace {

class Http : public testing::Test, ISDKNetMonitorImpl {
 protected:
  Http() {
    server.Route("/echo", [](const HttpServer::Request& request) {
      return HttpServer::Reply{.body = request.method + " token=" + std::string(request.Parameter("token")) +
                                       " " + std::string(request.Header("authorization")) +
                                       std::string(request.Header("late")) + request.body};
    });
    server.Route("/bytes", [](auto&) { return HttpServer::Reply{.body = std::string("a\0\xFF", 3)}; });
    played.Boot();
    SDKNetMonitor::impl = this;
  }
  ~Http() override { SDKNetMonitor::impl = nullptr; }

  void Ask(const std::string& call, const std::string& expected) {
    played.log.entries.clear();
    traffic.clear();
    played.Lua("u, at = CS.GameUtility, '" + server.Url() +
               "' function take(...) got = {...} print('answered') end");
    played.Lua("got = nil u." + call + " assert(not got)");
    played.RunUntilLogged("answered");
    EXPECT_NO_THROW(played.Lua("assert(" + expected + ", tostring(got[1]) .. tostring(got[2]))")) << call;
  }
  void AddSendRecord(std::string_view, std::string_view json) override { traffic += ">" + std::string(json); }
  void AddRevRecord(std::string_view, std::string_view json) override { traffic += "<" + std::string(json); }

  PlayedGame played;
  HttpServer server;
  std::string traffic;
};

TEST_F(Http, AnswersAndFailuresReachTheScriptAndSecretsNobodyElse) {
  Ask("HttpRequest(at .. '/echo?token=hush', take)", "got[1] and got[2] == 'GET token=hush '");
  EXPECT_EQ(traffic, R"(>{"Url":")" + server.Url() + R"(/echo?token=***","PostData":"","HeaderJson":""})" +
                         R"(<{"Target":"GET token=*** ","ErrorMsg":""})");
  EXPECT_TRUE(played.log.entries.back().message.starts_with("请求Url耗时: "));
  EXPECT_FALSE(played.Logged("hush"));

  Ask(R"(HttpPostRequest(at .. '/echo', '体', '{"authorization": "A", "n": 1, "late": "L"}', take))",
      "got[2] == 'POST token= A体'");
  EXPECT_TRUE(played.Logged("COHttpPostRequest is error : "));
  Ask(R"(HttpPostRequest(at .. '/echo', nil, '{"authorization": "hush', take))", "got[2] == 'POST token= '");
  EXPECT_FALSE(played.Logged("hush") || traffic.find("hush") != traffic.npos);

  Ask("HttpBytesRequest(at .. '/bytes', take)", R"(got[1] == '' and got[2] == 'a\0\xFF')");
  Ask("HttpBytesRequest(at .. '/none', take)", "got[1] == 'HTTP 404' and got[2] == nil");
  EXPECT_EQ(traffic, "");
  Ask("HttpPostRequest(at .. '/none', '', nil, take)", "got[1] == false and got[2] == 'HTTP 404'");
  EXPECT_TRUE(played.Logged("COHttpRequest Error ==> HTTP 404"));
  const std::string stopped = HttpServer().Url();
  Ask("COHttpRequest('" + stopped + "', take)", "got[1] == false and #got[2] > 0");

  played.Lua(
      "assert(u.EscapeURL('a b+甲') == 'a+b%2B%E7%94%B2' and u.UnEscapeURL('a+b%2B%E7%94%B2') == 'a b+甲')");
}

TEST_F(Http, DroppedRequestsAndThoseOfBeforeARestartStayUnanswered) {
  int answers = 0;
  const auto count = [&](bool, std::string_view) { ++answers; };
  {
    const auto slow = server.Pause();
    GameUtility::HttpRequest(server.Url("/echo"), count);
    played.Restart();
  }
  Launcher::Instance()->IsDropSend = true;
  GameUtility::HttpRequest(server.Url("/echo"), count);
  GameUtility::HttpPostRequest(server.Url("/echo"), "", "", count);
  Launcher::Instance()->IsDropSend = false;
  Ask("HttpRequest(at .. '/echo', take)", "got[1]");
  played.Step(10);
  EXPECT_EQ(answers, 0);
}

TEST_F(Http, AScriptStopsWhatItHasStarted) {
  {
    const auto slow = server.Pause();
    played.Lua("at = '" + server.Url("/echo") + R"('
      local function late() print("too late") end
      local u, start = CS.GameUtility, CS.AppStartUp.Instance
      local running = {u.COHttpRequest(at, late), u.COBytesHttpRequest(at, late), u.delayFrame(2, late),
                       start:COInitAppInfo()}
      assert(#running == 4)
      for _, one in ipairs(running) do
        start:StopRoutine(one)
        assert(one == none)
      end)");
  }
  played.Step(20);
  EXPECT_FALSE(played.Logged("too late"));
  played.Lua("assert(CS.AppStartUp.Instance:CoResetApp(false))");
  played.RunUntilStarted();
}

TEST_F(Http, ATextIsAskedForAgainAfterEitherButton) {
  std::string text;
  Launcher::Instance()->StartRoutine(
      GameUtility::LoadTxt(server.Url("/version"), [&](std::string_view arrived) { text = arrived; }));
  for (const int button : {0, 1}) {
    played.log.entries.clear();
    played.RunUntilLogged(server.Url("/version") + " error : HTTP 404");
    if (button == 1) server.Route("/version", [](auto&) { return HttpServer::Reply{.body = "1.2"}; });
    played.Step(3);
    EXPECT_EQ(text, "");
    played.Tap(platform::SceneObject::Find("LoadingAlert(Clone)")
                   ->GetInChildren<platform::Button>()
                   .at(button)
                   ->object);
  }
  played.RunUntil([&] { return text == "1.2"; });
}

}  // namespace
