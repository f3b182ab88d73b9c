#include "application/application.h"

#include <thread>

#include "application/fixture.h"
#include "application/launcher.h"
#include "application/ovo_switch.h"
#include "base/methods.h"
#include "core/time_kit.h"
#include "net/connect_manager.h"
#include "platform/scene/time.h"

using platform::Make, platform::SceneObject;
using TolvekAmbrel::App::GlobalEvents, TolvekAmbrel::App::OvoSwitch, TolvekAmbrel::App::QNApplication;
using TolvekCore::Log;

namespace SwitchTest {

struct Lamp : OvoSwitch {
  std::string told;
  void OnAwake() override { told += "awake "; }
  void Initialization() override { told += "start "; }
  void OnUpdate() override { told += "update "; }
  void ImportData(std::string_view data) override { told += data; }
  void OnRemoved() override { told += "removed"; }
};
DESCRIBE(Lamp, OvoSwitch) {}

struct Manager : platform::SharedObject {};
struct SpecialManager : Manager {};

void EndApplication() {  // closes its connections too, as a soft restart does
  QNApplication::Instance()->DestroySelf();
  ConnectManager::manager().DestroySelf();
}

}  // namespace SwitchTest
using namespace SwitchTest;

TEST_F(ApplicationTest, ASwitchMakesTheApplicationAndHasFramesOnlyWhileItLives) {
  const auto lamp = SceneObject::Create("lamp")->Add<Lamp>();
  EXPECT_TRUE(QNApplication::IsInited);
  EXPECT_TRUE(ConnectManager::manager().factory);
  app->Run(1);
  EndApplication();
  EXPECT_FALSE(ConnectManager::manager().factory);
  app->Run(3);
  EXPECT_EQ(lamp->told, "awake start update ");

  SceneObject::Create("other")->Add<Lamp>();
  app->Run(1);
  lamp->SetOtherParma("Lamp", "short ");
  lamp->RemoveCall("Lamp");
  lamp->SetOtherParma("SwitchTest.Lamp", "full ");
  lamp->RemoveCall("SwitchTest.Lamp");
  EXPECT_EQ(lamp->told, "awake start update update full removed");
}

TEST_F(ApplicationTest, WaitingForACondition) {
  const auto lamp = SceneObject::Create("lamp")->Add<Lamp>();
  bool ready = false;
  int calls = 0;
  const auto wait = [&] { OvoSwitch::WaitConditionWhenDo(*lamp, [&] { return ready; }, [&] { ++calls; }); };
  wait();
  app->Run(2);
  EXPECT_EQ(calls, 0);
  ready = true;
  wait();
  EXPECT_EQ(calls, 1);
  app->Run(3);
  EXPECT_EQ(calls, 2);
}

TEST_F(ApplicationTest, QueuedActionsRunAfterTheLinkAndOutliveOneThatThrows) {
  QNApplication& application = *QNApplication::Instance();
  std::string told;
  std::thread([&] {
    application.MainThreadInvoke([&] { told += "first "; });
    application.MainThreadInvoke([] { throw std::runtime_error("broken"); });
    application.MainThreadInvoke([&] { told += "third"; });
  }).join();
  ConnectManager::manager().MainThreadInvoke([&] { told += "link "; });
  app->Run(2);
  EXPECT_EQ(told, "link first third");
  EXPECT_TRUE(Logged("broken"));
}

TEST_F(ApplicationTest, TheServersClockGoesOnFromOneApplicationToTheNext) {
  using TolvekCore::TimeKit;
  QNApplication::Instance();
  app->Step(7200);
  TimeKit::UpdateServerTimeNow(5000000);
  EndApplication();
  app->Step(3);
  QNApplication::Instance();
  EXPECT_EQ(TimeKit::GetNowUnixTime(), 5000003);  // already before the first frame
}

TEST_F(ApplicationTest, ManagersAreFoundByTheirExactClass) {
  QNApplication& application = *QNApplication::Instance();
  application.AddManager(*Make<SpecialManager>());
  app->Run(1);
  const auto first = application.GetManager<SpecialManager>();
  EXPECT_TRUE(first);
  EXPECT_FALSE(application.GetManager<Manager>());
  EXPECT_THROW(application.AddManager(*Make<SpecialManager>()), std::invalid_argument);
  EXPECT_EQ(application.GetManager<SpecialManager>(), first);
}

TEST_F(ApplicationTest, TheLoggerFiltersInfosAndWarnings) {
  Lua(R"(local app = CS.TolvekAmbrel.App.QNApplication.Instance
         app:SetLogLevel("All")
         assert(not pcall(app.SetLogLevel, app, "off"))
         app:SetLogFilter("gold")
         app:Init()
         app.TimeScale = 0.5)");
  EXPECT_EQ(platform::Time::Scale(), .5f);
  log.entries.clear();
  for (const char* word : {"gold", "wood"}) {
    Log::Debug(word);
    Log::Info(word);
    Log::Warning(word);
    Log::Error(word);
  }
  for (const char* kept : {"Debug:wood", "Error:wood", "Info:gold", "Waining:gold"})
    EXPECT_TRUE(Logged(kept));
  EXPECT_EQ(log.entries.size(), 6u);
  Log::Level = Log::LogLevel::Off;
}

TEST_F(ApplicationTest, TheBusMirrorsItsListeners) {
  GlobalEvents& bus = *QNApplication::Instance()->GlobalEvent;
  const auto event = GlobalEvents::ApplicationEvents::ApplicationInitFinish;
  const TolvekCore::EventCallBack listener = [](TolvekCore::EventArgs) {};
  bus.AddEvent(event, listener);
  bus.AddEvent(event, listener, true);
  EXPECT_EQ(bus.MonitorDic.at(0).listeners.Size(), 2);
  bus.RemoveEvent(event, listener);
  EXPECT_EQ(bus.MonitorDic.at(0).listeners.Size(), 1);
  bus.RemoveAllEvent(event);
  EXPECT_TRUE(bus.MonitorDic.empty());
}

TEST_F(ApplicationTest, TheLauncherKnowsItsDeviceAndTellsScriptsOfFocus) {
  GameSystemConfig::LoadGamesystemconfig();
  GameSystemConfig::Config->sdkQnPublishConfig.push_back(Make<SdkQnPublishConfig>());  // ignored: same type
  Lua(R"(local launcher = CS.Launcher.Instance
         assert(launcher.TargetPlatform == 1 and launcher.CurrentSDKType == CS.Launcher.eSDKType.Tolvek)
         assert(launcher.appInfo.DeviceId == "0123" and launcher.appInfo.IMEI == nil)
         launcher:GetPublishConfig()
         assert(launcher.sdkQnPublishConfig.DorDorAppID == "demo")
         launcher.publishType = CS.Launcher.PublishTypeEnum.PUBLISH_B2
         launcher:GetPublishConfig()
         assert(launcher.sdkQnPublishConfig == nil)
         launcher.onApplicationFocusHandle = function(focused) print("focus", focused) end)");
  app->Focus(false);
  EXPECT_TRUE(Logged("focus\tfalse"));
  EXPECT_TRUE(Logged("目标平台Android"));
}
