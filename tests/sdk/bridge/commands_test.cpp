// Commands from the run time through adapters and client to the stand-ins, and their answers back.
#include "sdk/bridge/commands.h"

#include <fmt/core.h>
#include <gtest/gtest.h>

#include "application/launcher.h"
#include "base/error_of.h"
#include "base/json.h"
#include "platform/script/scripts.h"
#include "sdk/bridge/adapters.h"
#include "sdk/bridge/net_monitor.h"
#include "sdk/bridge/proxy.h"
#include "sdk/bridge/records/account.h"
#include "sdk/bridge/records/device.h"
#include "sdk/bridge/records/publisher_social.h"
#include "sdk/bridge/records/services.h"
#include "sdk/bridge/run_time.h"
#include "sdk/bridge/sdk_manager.h"
#include "support/caught_log.h"
#include "support/sdk_world.h"

using namespace platform;
using SDK::SDKProxy;

namespace {

class Bridge : public testing::Test, public SdkWorld {
 protected:
  Bridge() { SdkRunTime::Initialize(Make<TolvekSdk>()); }

  SdkSendFun Hear(std::string who = "") {
    return [this, who](int cmd, const Any& content, std::string_view state) {
      heard += fmt::format("{}{} {} {};", who, cmd, state, content ? content.ToString() : "none");
    };
  }
  std::string Heard() { return std::exchange(heard, {}); }
  std::string Ask(int cmd, std::string json = "{}") {
    SdkRunTime::Request(cmd, json, Hear());
    RunUntil([&] { return !heard.empty(); });
    return Heard();
  }
  void StartSdk() {
    SDKManager::Inst()->Init();
    ASSERT_EQ(Ask(9900), "9900 Init_Suc Ready;");
    TakeCalls();
  }

  CaughtLog log;
  SdkAdapters adapters;
  std::string heard;
};

TEST_F(Bridge, AnswersGoToTheOldestCallbackThenThePushHandlerThenTheScripts) {
  SdkRunTime::luaNotifyHandle = Hear("notify ");
  SdkRunTime::BindPushMethod(10006, [&](int, const Any&) { heard += "other;"; });
  SdkRunTime::BindPushMethod(10601,
                             [&](int, const Any& content) { heard += "push " + content.ToString() + ";"; });
  SdkRunTime::BindPushMethod(10601, [&](int, const Any&) { heard += "second;"; });
  SdkRunTime::Request(10601, "{}", Hear("a "));
  SdkRunTime::Request(10601, "{}", Hear("b "));
  SdkRunTime::CallPushMethod("share_success", "0");
  SdkRunTime::RequestCallBack("share_failed", "1");
  SdkRunTime::RequestCallBack("share_success", "2");
  SdkRunTime::RequestCallBack("share_success", "3");
  SdkRunTime::RemovePushMethod(10601);
  SdkRunTime::RequestCallBack("share_success", {});
  SdkRunTime::RequestCallBack("PUSH_TOKEN", "t");
  EXPECT_EQ(Heard(),
            "push 0;a 10601 share_failed 1;b 10601 share_success 2;push 3;notify 10601 share_success none;"
            "notify -1 PUSH_TOKEN t;");

  SdkRunTime::Request(10601, "{}", Hear());
  SdkRunTime::Release();
  SdkRunTime::RequestCallBack("share_success", "4");
  EXPECT_EQ(Heard(), "");
  EXPECT_EQ(ErrorOf([] { SdkRunTime::Initialize(Make<TolvekSdk>()); }), "重复初始化");
}

TEST_F(Bridge, ARequestThatThrowsTakesOnlyItsOwnCallbackAway) {
  StartSdk();
  SdkRunTime::Request(9901, "", Hear("first "));
  for (const char* bad : {"{", "[1]", "7"})
    EXPECT_THROW(SdkRunTime::Request(9901, bad, Hear("bad ")), JsonError);
  SdkRunTime::Request(9901, "[]", Hear("last "));
  app.Run(1);
  EXPECT_TRUE(heard.starts_with("first ") && heard.find("last ") != heard.npos) << heard;
  EXPECT_EQ(heard.find("bad"), heard.npos);

  // A callback makes a further request, and throws: that request is still answered.
  Heard();
  const auto again = [&](int, const Any&, std::string_view) {
    SdkRunTime::Request(9903, "{}", Hear());
    throw std::runtime_error("late");
  };
  EXPECT_EQ(ErrorOf([&] { SdkRunTime::Request(9904, "{}", again); }), "late");
  app.Run(1);
  EXPECT_EQ(Heard(), R"(9903 BATTERY_INFO_SUC {"level":100,"scale":100,"isCharging":1};)");
}

TEST_F(Bridge, APaymentCommandThatCannotBeServedLeavesNobodyWaiting) {
  StartSdk();
  EXPECT_EQ(Ask(10201, R"({"vandLangCode":"EN"})"),
            "10201 Get_Product_List_Fail 传入的VandLangCode没有被定义或者不存在：EN;");
  EXPECT_EQ(Ask(10201, R"({"vandLangCode":"en"})"), "10201 Get_Product_List_Fail Please log in first.;");
  EXPECT_ANY_THROW(Ask(10203, R"({"json":"{\"Id\":\"gold1\"}"})"));
  app.Run(2);
  EXPECT_EQ(Heard(), "");
}

// The earlier request's callback must not get the later one's answer.
TEST_F(Bridge, ARequestThatJavaCannotServeIsAnsweredBehindThoseBeforeIt) {
  StartSdk();
  Device().battery = Battery{.level = .42f, .status = BatteryStatus::Discharging};
  const struct {
    int cmd;
    const char *json, *method, *answer;
  } cases[] = {
      {9903, "{}", "callPluginFunc", R"(9903 BATTERY_INFO_SUC {"level":42,"scale":100,"isCharging":0};)"},
      {10003, "{}", "logout", "10003 Logout_Fail Logout failed;"},
      {10402, "{}", "submitExtraData", "10402 Report_Game_Role_Info_Fail ;"},
      {10504, R"({"functionName":"isBind"})", "extendFunc", "10504 Extend_Fuc_Fail ;"},
      {10504, R"({"functionName":"exit"})", "exit", "10504 Extend_Fuc_Fail ;"},
  };
  for (const auto& c : cases) {
    sdk.java.failing = {};
    SdkRunTime::Request(c.cmd, c.cmd == 10504 ? R"({"functionName":"isBind"})" : c.json, Hear("first "));
    sdk.java.failing = {c.method};
    SdkRunTime::Request(c.cmd, c.json, Hear("second "));
    EXPECT_EQ(Heard(), "") << c.method;
    app.Run(1);
    const std::string heard = Heard();
    EXPECT_TRUE(heard.starts_with("first ") && heard.ends_with(std::string(";second ") + c.answer)) << heard;
  }
}

TEST_F(Bridge, AfterARestartNobodyHearsAnAnswerToWhatWasAskedBefore) {
  StartSdk();
  sdk.service.SetRules({.demandsRealName = false});
  Ask(10001);
  server.Route("/api/p1001/notice_list/o_system/android", [](const HttpServer::Request& request) {
    const std::string language(request.Parameter("lang_code"));
    return HttpServer::Reply{.body = fmt::format(R"({{"status":1,"msg":"","data":{{"l":"{}"}}}})", language),
                             .delay = language == "en" ? .3 : 0};
  });
  SdkRunTime::luaNotifyHandle = Hear("old scripts ");
  sdk.java.atLogin = JavaSide::Answer::StillThinks;
  SdkRunTime::Request(10001, "{}", Hear("old "));
  SdkRunTime::Request(10004, R"({"languageCode":"en"})", Hear("old "));
  app.Run(2);

  SdkRunTime::Release();
  SdkRunTime::luaNotifyHandle = Hear("unasked ");
  SdkRunTime::Request(10001, "{}", Hear("new "));
  SdkRunTime::Request(10004, R"({"languageCode":"de"})", Hear("new "));
  RunFor(3.1);
  RunUntil([&] { return !heard.empty(); });
  EXPECT_EQ(Heard(), R"(new 10004 Get_Game_Notices_Suc {"l":"de"};)");
  JavaSide::Report(112, "no");
  JavaSide::Report(112, "neither");
  app.Run(1);
  EXPECT_EQ(Heard(), "new 10001 Login_Fail no;unasked 10001 Login_Fail neither;")
      << "the old login's window may have closed without a result";
}

TEST_F(Bridge, AFunctionWithoutACallbackTakesNobodysAnswer) {
  StartSdk();
  SdkRunTime::luaNotifyHandle = Hear("unasked ");
  SdkRunTime::Request(10504, R"({"functionName":"logEvent"})");  // the channel says nothing to it
  SdkRunTime::Request(10504, R"({"functionName":"isBind"})", Hear());
  SdkRunTime::Request(10504, R"({"functionName":"exit"})");
  app.Run(2);
  EXPECT_EQ(Heard(), "unasked 10504 Extend_Fuc_Suc [];10504 Extend_Fuc_Suc isBind;");
  EXPECT_TRUE(TakeCalls().ends_with("isSupportExit()\nexit()"));
}

TEST_F(Bridge, TheStartUpRoadRunsAndRetriesAfterFailures) {
  SDKManager::Inst()->Init();
  SdkRunTime::luaNotifyHandle = Hear("unasked ");
  sdk.java.failInit = true;
  EXPECT_EQ(Ask(9900), "9900 Init_Fail Could not start;");
  sdk.java.failInit = false;
  EXPECT_EQ(Ask(9900, R"({"IsOpenDebug":1,"other":2})"), "9900 Init_Suc Ready;");

  sdk.service.Stop();
  EXPECT_TRUE(Ask(10011).starts_with("10011 Get_Init_Extra_Data_Fail "));
  sdk.service.Start();
  sdk.service.SetExtraData(R"({"HotResCfg": "x"})");
  int asked = 0;
  SdkRunTime::Request(10011, "{}", [&](int, const Any& content, std::string_view) {
    ++asked;
    EXPECT_EQ(content.ToString(), R"({"HotResCfg":"x"})");
  });
  RunFor(2.9);
  EXPECT_EQ(log.Text().find("GetInitExtraData"), log.Text().rfind("GetInitExtraData")) << "it waits its turn";
  RunFor(.2);
  EXPECT_TRUE(RunUntil([&] { return asked == 1; }));

  SdkRunTime::Request(11001, R"({"appId":"a","serverUrl":"u"})");
  SdkRunTime::Request(11006, R"({"type":"-1995"})");
  SdkRunTime::Request(11008, R"({"eventName":"Splash"})");
  Device().cutouts.left = 88;
  EXPECT_EQ(Ask(9909), R"(9909 OPEN_NOTCH_SUC {"content":"opened"};)");
  EXPECT_EQ(Ask(9901), R"(9901 NOTCH_SUC {"hasNotchScreen":"true","notchWight":88,"notchLocation":"left"};)");
  app.Run(5);
  EXPECT_EQ(Heard(), "");
  EXPECT_EQ(log.Count(LogKind::Error) + log.Count(LogKind::Exception), 0) << log.Text();
}

TEST_F(Bridge, QueriesAreAnsweredAtOnceOrByTheActivity) {
  StartSdk();
  Device().operatingSystem = "os 9";
  Device().memoryMegabytes = 4096;
  for (const int cmd : {9902, 9904, 9905, 9906, 11004}) SdkRunTime::Request(cmd, "{}", Hear());
  sdk.java.failing = {"callPluginFuncWithReturn"};
  SdkRunTime::Request(9904, "{}", Hear());
  EXPECT_EQ(Heard(), R"(9902 Memory_SUC {"freeMemory":"4294967296","maxMemory":"4294967296"};)"
                     "9904 NETWORK_SUC WIFI;9905 CARRIER_SUC LOOPBACK;9906 OS_SUC os 9;"
                     "11004 dordorDataGetDistinctId_Suc d-1;9904 NETWORK_SUC none;");
  sdk.java.failing = {};
  EXPECT_TRUE(Ask(7).starts_with(R"(7 get_app_info_pxo2 {"phoneName":"Phone")"));
  EXPECT_TRUE(Ask(9907).ends_with(
      R"("channel_id":"1001","carrier_type":"loopback","network_type":"wifi","app_versionCode":"1"};)"));
  sdk.java.failing = {"callPluginFunc"};  // start-up waits for the two answers below
  EXPECT_EQ(Ask(9901), R"(9901 NOTCH_SUC {"hasNotchScreen":"false","notchWight":0,"notchLocation":""};)");
  EXPECT_EQ(Ask(9909), R"(9909 OPEN_NOTCH_SUC {"content":""};)");
  sdk.java.failing = {"getAppInfo"};
  EXPECT_THROW(SdkRunTime::Request(14, "{}"), JavaError);
}

TEST_F(Bridge, CommandsBecomeCallsOfJava) {
  StartSdk();
  const std::string push = "callPluginFunc(com.vand.mixsdk.plugin.VandQNPush, ";
  const std::string crash = "callPluginFunc(com.vand.mixsdk.vortle.VortleManager, ";
  const struct {
    int cmd;
    std::string json, calls, atOnce;
  } cases[] = {
      {9, "{}", "removeView()"},
      {10504, R"({"functionName":"share","content":"c","type":"t","title":"no"})",
       R"(extendFunc(share, {"content":"c","type":"t","channel":""}))"},
      {10504, R"({"functionName":"pqinviteUsersRate","title":"t","des":"d","submit":"s"})",
       R"(extendFunc(pqinviteUsersRate, {"title":"t","des":"d","submit":"s"}))"},
      {10504, R"({"functionName":"isBind","content":"no"})", "extendFunc(isBind, {})"},
      {10402,
       R"({"ReportType":3,"RoleId":"id","RoleName":"name","RoleLevel":"12","ServerId":"s","ServerName":"town",)"
       R"("VipLevel":"5","Power":"900","MoneyNum":1800.0,"CreateRoleTime":"0","Extra":"x"})",
       R"(submitExtraData({"dataType":3,"roleId":"id","roleName":"name","roleLevel":"12","serverId":"s",)"
       R"("serverName":"town","moneyNum":1800,"vip":"5","power":"900","createRoleTime":"0","professionId":"",)"
       R"("profession":"","gender":"","partyId":"","partyName":"","partyRoleId":"","partyRoleName":"",)"
       R"("friends":""}))"},
      {10504, R"({"functionName":"pqnewUserEvent"})", "extendFunc(pqnewUserEvent, {})",
       "10504 Extend_Fuc_Suc [];"},
      {10504, R"({"functionName":"exit"})", "isSupportExit()\nexit()", "10504 Extend_Fuc_Suc [];"},
      {10801, R"({"content":"c","delay":60,"jobId":"j"})", push + "addNotify, [c, 60, j])"},
      {10802, "{}", push + "cleanAllNotify, [])"},
      {10803, R"({"serverIp":"h","serverPort":"1","userid":"u"})", push + "UDPPush, [h, 1, u])"},
      {10805, R"({"jobID":"j"})", push + "removeNotify, [j])"},
      {11008, R"({"eventName":"Splash"})", R"(extendFunc(logEvent, {"event":"Splash"}))"},
      {11901, R"({"userId":"u"})",
       crash + "vortleSetDeviceId, [d-1])\n" + crash + "vortleSetDeviceModel, [Phone])\n" + crash +
           "vortleSetUid, [u])"},
      {11903, R"({"key":"k","value":"v"})", crash + R"(vortleSetUserData, [{"k":"v"}]))"},
      {11904, "{}", crash + "vortleSetUserSceneTag, [1.2.3])"},
      {11505, R"({"eventName":"nobody serves it"})", ""},
      {10, "not even read", ""},
  };
  Launcher::Instance()->appInfo->ResVersoin = "1.2.3";
  Ask(9904);  // the tools' first use probes the native side
  TakeCalls();
  for (const auto& c : cases) {
    SdkRunTime::Request(c.cmd, c.json, Hear());
    EXPECT_EQ(TakeCalls(), c.calls) << c.json;
    EXPECT_EQ(Heard(), c.atOnce) << c.json;
    SdkRunTime::Release();
    app.Run(1);  // Java's late answers reach nobody
  }
}

TEST_F(Bridge, AnEventGoesOutEvenWhenItsPropertiesAreUnreadable) {
  StartSdk();
  SdkRunTime::Request(11001, "{}");
  for (const char* properties : {R"({"gold":5})", "", "plain", "[1]", "{oops"})
    SdkRunTime::Request(11005, ToJson(CSDorDorDataTrack{.eventName = "buy", .propertiesJson = properties}));
  SdkRunTime::Request(11007, "{}");
  std::string lines;
  RunUntil([&] {
    for (const std::string& line : sdk.service.TakeEvents()) lines += line;
    return !lines.empty();
  });
  int events = 0;
  for (std::size_t at = 0; (at = lines.find(R"("event":"buy")", at)) != lines.npos; ++at) ++events;
  EXPECT_EQ(events, 5);
  EXPECT_NE(lines.find(R"("properties":{"gold":5,)"), lines.npos);
  EXPECT_EQ(log.Count(LogKind::Error), 2);
}

TEST_F(Bridge, ResultsWithoutACommandReachTheScriptsByName) {
  StartSdk();
  SdkRunTime::luaNotifyHandle = Hear();
  JavaSide::Report(600, "abc");
  JavaSide::Report(4242, "lost");
  app.Run(1);
  EXPECT_EQ(Heard(), "-1 PUSH_TOKEN abc;");
  EXPECT_NE(log.Text().find("ToolSDK|VandSDKCode 不存在 code = 4242"), std::string::npos);
}

struct Translator : SDK::SDKAdapter, IQNTranslate, IQNDmpBIBase {
  Translator(std::string& diary, int heaviness) : diary(diary) { weight = heaviness; }
  void Init() override { diary += fmt::format("init {};", weight); }
  void Update() override { diary += fmt::format("update {};", weight); }
  void CSQNTranslate(int, const ::CSQNTranslate& data) override {
    diary += fmt::format("{} {};", weight, data.word);
  }
  void SCQNTranslate(int, const ::SCQNTranslate* data) override { diary += data ? data->translate : "null"; }
  void CSQNSendDmp(int, const ::CSQNSendDmp&) override { diary += "second interface;"; }
  std::string& diary;
};

TEST_F(Bridge, AdaptersRunByWeightAndTheLastOneBoundServes) {
  SDKProxy::Register(Make<Translator>(heard, 200));
  SDKProxy::Register(Make<Translator>(heard, 50));
  const Ref<SDKManager> manager = SDKManager::Inst();
  app.Run(1);
  EXPECT_EQ(SDKProxy::Command(9), R"({"ret":"false"})");
  manager->Init();
  app.Run(1);
  EXPECT_TRUE(SDKBrige::SendFuncMessage(11401, R"({"word":"w"})"));
  EXPECT_TRUE(SDKBrige::SendFuncMessage(11505, "{}"));
  EXPECT_TRUE(SDKBrige::ReceiveFuncMessage(11401, SCQNTranslate{.translate = "t;"}));
  EXPECT_TRUE(SDKBrige::ReceiveFuncMessage(11401, "no record"));
  EXPECT_FALSE(SDKBrige::ReceiveFuncMessage(9900, {}));
  EXPECT_EQ(Heard(), "init 50;init 200;update 50;update 200;50 w;t;null");
  EXPECT_EQ(manager->object->Path(), "Boot/AndroidSDKManager");
  EXPECT_EQ(SDKProxy::GetSDKAdapterByType(typeid(Translator))->weight, 200);
  EXPECT_TRUE(SDKProxy::GetSDKAdapterByName("SDK.QNCommon"));

  SDKProxy::BindCommand("removeView", [](std::string_view name, const auto& parameters) {
    return fmt::format("{} {}", name, parameters.size());
  });
  SDKProxy::BindCommand("removeView", [](std::string_view, const auto&) { return std::string("second"); });
  EXPECT_EQ(SDKProxy::Command(9, std::array{JavaValue(1)}), "removeView 1");
  EXPECT_EQ(SDKProxy::Command(4), R"({"ret":"false"})");
  EXPECT_EQ(SDKProxy::Command(14), R"({"ret":"true"})");
  EXPECT_EQ(TakeCalls(), "getAppInfo()");

  SDKProxy::OnSDKProxyApplicationPauseEvent += [&](bool paused) { heard += paused ? "paused" : "back"; };
  app.Pause(true);
  EXPECT_EQ(Heard(), "paused");
}

TEST_F(Bridge, AnAdapterCopiesAPackagedFileOrNothing) {
  using SDK::SDKAdapter;
  const Ref<Running> missing =
      SDKManager::Inst()->StartRoutine(SDKAdapter::CopyFileFromAssets("no", folder / "a"));
  const Ref<Running> copy =
      SDKManager::Inst()->StartRoutine(SDKAdapter::CopyFileFromAssets("settings/sdk.json", folder / "new/b"));
  ASSERT_TRUE(RunUntil([&] { return !missing && !copy; }));
  EXPECT_FALSE(SDKAdapter::SafeReadAllText(folder / "a"));
  EXPECT_EQ(SDKAdapter::SafeReadAllText(folder / "new/b").value(), ReadFile("demo/settings/sdk.json"));
  EXPECT_FALSE(SDKAdapter::SafeWriteAllText(folder / "new/b/below a file", "x"));
}

struct Monitor : ISDKNetMonitorImpl {
  void AddSendRecord(std::string_view cmd, std::string_view json) override {
    seen += fmt::format("> {} {}\n", cmd, json);
  }
  void AddRevRecord(std::string_view cmd, std::string_view json) override {
    seen += fmt::format("< {} {}\n", cmd, json);
  }
  std::string seen;
};

TEST_F(Bridge, LogsAndMonitorsSeeEverythingOnceButNoSecret) {
  Monitor monitor;
  std::string file;
  SDKNetMonitor::impl = &monitor;
  SDKNetMonitor::WriteSDKInFile = [&](int cmd, std::string_view text, bool sent) {
    file += fmt::format("{} {} {};", cmd, sent, text.find("s3cret") != text.npos);
  };
  SdkRunTime::Request(10601, R"({"Token":"s3cret"})", Hear());
  EXPECT_TRUE(SDKManager::Inst()->OnGetMessage("share_success", R"({"game_login_url":"s3cret"})"));
  SdkRunTime::RequestCallBack("share_failed", {});
  SDKNetMonitor::AddHttpSendRecord("h?token=s3cret", "pwd=s3cret&a=1", R"({"x-v-token":"s3cret"})");
  SDKNetMonitor::AddHttpRevRecord(R"({"vand_token":"s3cret"})", "");
  SDKNetMonitor::impl = nullptr;
  SDKNetMonitor::WriteSDKInFile = nullptr;

  EXPECT_EQ(Heard(), R"(10601 share_success {"game_login_url":"s3cret"};)");
  EXPECT_EQ(
      monitor.seen,
      "> 10601 {\"Token\":\"***\"}\n< 10601 {\"game_login_url\":\"***\"}\n< 10601 \n"
      R"(> h?token=*** {"Url":"h?token=***","PostData":"pwd=***&a=1","HeaderJson":"{"x-v-token":"***"}"})"
      "\n"
      R"(< {"vand_token":"***"} {"Target":"{"vand_token":"***"}","ErrorMsg":""})"
      "\n");
  EXPECT_EQ(file, "10601 true false;10601 false false;10601 false false;-1 false false;-1 false false;");
  EXPECT_EQ(log.Text(), "接收到SDK字符串 Code share_success:{\"game_login_url\":\"***\"} \n");

  SdkRunTime::Request(10601, "{}",
                      [](int, const Any&, std::string_view) { throw std::runtime_error("oops"); });
  EXPECT_FALSE(SDKManager::Inst()->OnGetMessage("share_success", ""));
  EXPECT_EQ(log.entries.back().message, "SDKReceiveError:oops");
}

TEST_F(Bridge, EventsWalkTheLivingList) {
  const Ref<SDKManager> events = SDKManager::Inst();
  constexpr auto kStep = eSDKEvent::DorDorEvent;
  const auto note = [&](char name) { return SDKEventCallBack([this, name](auto) { heard += name; }); };
  const SDKEventCallBack a = note('a'), b = note('b'), late = note('l');
  SDKEventCallBack leaves = [&](TolvekCore::EventArgs args) {
    heard += args[0].ToString();
    events->RemoveEvent(kStep, leaves);  // which makes the dispatch skip the next one
    events->AddEvent(kStep, late);
  };
  events->AddEvent(kStep, note('o'), true);
  for (const SDKEventCallBack& listener : {leaves, a, b}) events->AddEvent(kStep, listener);
  events->AddEvent(kStep, b, false, true);
  events->DispatchEvent(kStep, {"!"});
  EXPECT_EQ(Heard(), "b!lo");
  events->DispatchEvent(kStep);
  EXPECT_EQ(Heard(), "bal");
  EXPECT_TRUE(events->ContainedOnceEvent(kStep));

  events->AddEvent(kStep, [&](auto) { events->Dispose(); }, false, true);
  events->DispatchEvent(kStep);
  EXPECT_FALSE(events->ContainedEvent(kStep) || events->ContainedOnceEvent(kStep));
}

TEST_F(Bridge, ScriptsSendListenAndAreForgottenAtARestart) {
  StartSdk();
  OpenScripts();
  RunScript(R"(
    local sdk = CS.SdkRunTime
    seen = ''
    local function note(...) seen = seen .. table.concat({...}, ' ') .. ';' end
    sdk.luaNotifyHandle = note
    sdk.Request(9904, '[]', note)
    sdk.Request(9905, nil, nil)
    sdk.BindPushMethod(10503, note)
    sdk.Sdk:CallPushMethod('show_game', 5)
    sdk.RemovePushMethod(10503)
    sdk.RequestCallBack('show_game', 'x')
    CS.SDKManager.luaReciveSDKMsg = note
    CS.SDKManager.Inst:AddEvent('eSDKEvent.GoogleObbFix', function(args) note(args[0]) end, true, false)
    CS.SDKManager.Inst:DispatchEvent('eSDKEvent.GoogleObbFix', {1})
    assert(seen == '9904 WIFI NETWORK_SUC;9905 LOOPBACK CARRIER_SUC;10503 5;10503 x show_game;1;', seen)
    assert(not pcall(function() sdk.Sdk = nil end) and CS.SDKProtocol.P_QNBuy == 10203))");
  SDKManager::Inst()->OnDestroy();
  EXPECT_FALSE(SDKManager::luaReciveSDKMsg);
  SdkRunTime::Request(9903, "{}", Hear("before "));
  SdkRunTime::Release();
  SdkRunTime::Request(9903, "{}", Hear("after "));
  app.Run(1);
  EXPECT_TRUE(Heard().starts_with("after "));
  CloseScripts();
}

TEST(Records, WriteEveryFieldInOrderAndReadWhatTheyKnow) {
  EXPECT_EQ(ToJson(CSQNNetWork()), R"({"time":""})");
  EXPECT_EQ(ToJson(CSQNOpenNotch()), "{}");
  EXPECT_EQ(ToJson(FromJson<SCQNLoginEx>(
                R"({"game_id":null,"info":{"fangchenmi_flag":4,"new":[1]},"vand_uid":"7"})")),
            R"({"vand_uid":"7","channel_uid":"","info":{"fangchenmi_switch":0,"fangchenmi_flag":4,"crc":"",)"
            R"("fangchenmi_block":0,"realname_switch":0},"game_id":""})");
  const auto notices = FromJson<SCNimbraPloxaNoticeLoadNoticeData>(
      R"({"noticeInfoList":[{"picUrlList":[{},{"screenDir":2}]}]})");
  EXPECT_EQ(notices.noticeInfoList.at(0).picUrlList.at(1).screenDir, 2);
}

}  // namespace
