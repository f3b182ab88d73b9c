// Analytics from the SDK's wrapper to their server: what is reported, and that it arrives.
#include "sdk/client/tools/analytics.h"

#include <filesystem>

#include "base/json_tree.h"
#include "platform/analytics/analytics_client.h"
#include "platform/canvas/label.h"
#include "sdk/client/sdk_impl.h"
#include "sdk/client/tools/tool_sdk.h"
#include "sdk/client/ui/notices.h"
#include "support/sdk_client.h"

using namespace platform;
using namespace VandSpace;

namespace {

class Analytics : public SdkClient {
 protected:
  void SetUp() override {
    Start();
    tools = &ToolSDK::GetInstance();
  }
  static AnalyticsClient& Sender() {
    return *SceneObject::Find("AnalyticsClient(Clone)")->Get<AnalyticsClient>();
  }
  static bool AllIsSent() {
    const std::string file = AnalyticsClient::File();
    return !std::filesystem::exists(file) && !std::filesystem::exists(file + ".1");
  }
  std::vector<Dictionary> Events() {  // that the server got since the last call
    tools->DordorDataFlush();
    EXPECT_TRUE(RunUntil(AllIsSent));
    std::vector<Dictionary> events;
    for (const std::string& line : sdk.service.TakeEvents()) events.push_back(ParseJson(line));
    return events;
  }
  std::string Names() {
    std::string names;
    for (const Dictionary& event : Events()) names += TextOf(event["event"]) + ";";
    return names;
  }
  void Track(const std::string& name, Dictionary properties = nullptr) {
    tools->DordorData_track(name, properties);
  }
  void BeRefused(const std::string& name) {
    Serve("/analytics", "", 503);
    Track(name);
    tools->DordorDataFlush();
    EXPECT_TRUE(RunUntil([&] { return Logged("the events stay here"); }));
  }

  ToolSDK* tools = nullptr;
};

TEST_F(Analytics, PreferThePackagesSettingsAndTrackTheAppByThemselves) {
  const auto packaged = std::exchange(sdk.java.sdkParams, {});
  tools->SetDordorConfig("given", " ", false, false);
  EXPECT_EQ(VandTips::Instance()->object->GetInChildren<Label>().at(0)->text,
            "朵尔SDK的 appId 或 serverUrl 无效！");
  tools->GameStepInfo("1", nullptr);
  EXPECT_TRUE(Events().empty());

  tools->SetDordorConfig("given", server.Url("/analytics"), false, false);
  sdk.java.sdkParams = packaged;
  tools->SetDordorConfig("given", "u", false, false);
  const Ref<SceneObject> scene = OpenScene("town");
  app.Run(1);
  CloseScene(scene);
  app.Run(1);
  Guarded([] { throw std::runtime_error("oops"); });
  Sender().OnPause(true);
  std::string told;
  for (const Dictionary& event : Events())
    told += TextOf(event["app_id"]) + " " + TextOf(event["event"]) + ";";
  EXPECT_EQ(
      told,
      "given app_install;given app_start;demo scene_loaded;demo scene_unloaded;demo app_crash;demo app_end;");
}

TEST_F(Analytics, CheckNamesFillInPropertiesAndReportSteps) {
  tools->SetDordorConfig("", "", false, true);
  Events();
  Track("1st");
  Track(std::string(51, 'a'));
  Track("good", {{"bad-key", 1}});
  EXPECT_TRUE(Events().empty());
  EXPECT_TRUE(Logged("bad-key 无效"));

  cache.cps = "mark";
  tools->DordorDataSetID("me");
  tools->DordorData_SuperProperties({{"level", 3}});
  Track(std::string(50, 'a'), {{"client_time", "mine"}, {"empty", ""}, {"zero", 0}});
  const Dictionary event = Events().at(0);
  EXPECT_EQ(event["account_id"], "me");
  EXPECT_EQ(
      JsonOf(event["properties"]),
      R"({"level":3,"client_time":"mine","zero":0,"cps":"mark","phone_device":"d-1","game_name":"Game",)"
      R"("platformId":"1001","channel_id":"1001","versionName":"1.0.0","osType":"Android"})");

  for (const int code : {1001, 1102, 1102, 1902, 1101, 1001, 1102}) ReportResult(code, "");
  std::string steps;
  for (const Dictionary& step : Events()) steps += TextOf(step["properties"]["step"]);
  EXPECT_EQ(steps, "-40101-40300-40301-40101-40300");
}

TEST_F(Analytics, StayInTheirFileUntilTheServerHasTakenThem) {
  tools->SetDordorConfig("", "", true, false);
  Events();
  BeRefused("refused");
  Track("later");
  DestroyNow(SceneObject::Find("AnalyticsClient(Clone)"));  // the program ends
  sdk.service.Start();
  tools->SetDordorConfig("", "", true, false);
  EXPECT_EQ(Names(), "refused;later;app_start;");

  // Events tracked while a batch is on its way leave together after it.
  int requests = 0;
  server.Route("/analytics", [&](const HttpServer::Request&) {
    ++requests;
    return HttpServer::Reply{.delay = .2};
  });
  for (const char* name : {"a", "b", "c"}) {
    Track(name);
    tools->DordorDataFlush();
    app.Step(0);
  }
  EXPECT_TRUE(RunUntil(AllIsSent));
  EXPECT_EQ(requests, 2);
}

TEST_F(Analytics, KeepTheLatestWhenNobodyAnswersForLong) {
  tools->SetDordorConfig("", "", true, false);
  Events();
  BeRefused("first");
  for (int i = 0; i < 4000; ++i) Track(fmt::format("e{}", i));
  sdk.service.Start();
  Sender().Start();
  const std::vector<Dictionary> kept = Events();
  EXPECT_EQ(kept.back()["event"], "e3999");
  EXPECT_EQ(kept.front()["event"], fmt::format("e{}", 4000 - kept.size()));  // without a gap
  EXPECT_GT(kept.size(), 1000u);
  EXPECT_LT(kept.size(), 3500u);
}

}  // namespace
