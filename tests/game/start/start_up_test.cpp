#include <gtest/gtest.h>

#include <cmath>

#include "application/app_start_debug.h"
#include "application/application.h"
#include "application/global_cache.h"
#include "assets/asseter.h"
#include "assets/bundle/game_loader.h"
#include "game/main_object.h"
#include "net/connect_manager.h"
#include "net/game_net_base.h"
#include "platform/assets/object_archive.h"
#include "platform/canvas/label.h"
#include "presentation/graphics/graphics_manager.h"
#include "sdk/client/config.h"
#include "support/played_game.h"

using Engine::Bundle::AssetBundleLoaderEx;
using platform::LogKind, platform::Ref, platform::SceneObject;
using TolvekAmbrel::App::QNApplication;

namespace {

constexpr std::string_view kBrokenScripts = R"(
  package.preload.GameMain = function()
    GameMain = {Start = function() CS.Main.Instance:AddTime(late or print, 7) error("broken") end}
    function Update() end
    LateUpdate, FixedUpdate = Update, Update
  end)";

struct Start : testing::Test, PlayedGame {
  bool scriptsAreBroken = false;  // read in each start, just before the scripts are loaded
  const platform::LogListener breaker{[this](const platform::LogEntry& entry) {
    if (scriptsAreBroken && entry.message == "初始化StartAppStep") Lua(kBrokenScripts);
  }};
  const decltype(AppStartUp::CreateUpdateStep) createUpdateStep = AppStartUp::CreateUpdateStep;
  ~Start() override {
    Main::InitResource = SetUpRemotePackages;
    AppStartUp::CreateUpdateStep = createUpdateStep;
    AssetBundleLoaderEx::LoadImp = nullptr;
    GameNetBase::recvNetDelay = 0;
  }

  static Ref<SceneObject> Dialog() { return SceneObject::Find("LoadingAlert(Clone)"); }
  static std::string TextOf(Ref<SceneObject> object) { return object->Get<platform::Label>()->text; }
  std::string AwaitDialog() {
    RunUntil([] { return bool(Dialog()); });
    EXPECT_EQ(log.Count(LogKind::Exception), 0);
    return TextOf(Dialog()->Child("Lbl_Content"));
  }
  void Retry() { Tap(Dialog()->Child("Op/Btn_Cancel")); }

  void ExpectInOrder(std::initializer_list<std::string_view> parts) {
    const std::string text = log.Text();
    std::size_t at = 0;
    for (const std::string_view part : parts) {
      at = text.find(part, at);
      ASSERT_NE(at, text.npos) << part << " is not in its place in\n" << text;
    }
  }
  void ExpectNoErrors() {
    EXPECT_EQ(log.Count(LogKind::Error) + log.Count(LogKind::Exception), 0) << log.Text();
  }
};

struct Update : LaodingStep {
  platform::Routine Execute() override {
    platform::LogInfo("updating");
    platform::ReplaceFile(platform::GetFolders().persistent + "/version.txt", "1.0.7\r\n4711");
    co_await platform::NextFrame();
  }
};

}  // namespace

TEST_F(Start, FromTheLauncherToTheTown) {
  Boot();
  ExpectInOrder({"AppStartUp.Init", "当前语言为: Cn", "SDKManager 初始化总耗时", "sdk 初始化总耗时",
                 "sdk获取扩展参数", "朵尔的APPID = demo", "QNBiSdk : -1995", "QNPelloriSdkBI : Splash",
                 "初始化StartAppStep", "StartLoadingRes", "初始化Asseter耗时", "Download_BattleConfig",
                 "Download_Lua", "The gates of the demo kingdom are open.", "FinishLoadingRes",
                 "启动流程完毕"});
  EXPECT_FALSE(AppStartUp::Instance()->loadingRoot);
  EXPECT_TRUE(SceneObject::Find("QirUIArea/UICanvas/UIRoot/TopLayer"));
  EXPECT_TRUE(platform::Requests().neverSleep);
  EXPECT_EQ(GlobalCacheData::Get(eCacheDefine::SDKInit, false).ToString(), R"({"data":{}})");
  EXPECT_EQ(Launcher::Instance()->appInfo->SvnVersoin, "0");  // the version text has no second line
  EXPECT_TRUE(Logged("Version 1.0.0, with hot fixes"));
  RunUntilLogged("Ann (");  // the game server's answer
  ExpectNoErrors();

  Lua(R"(CS.GameUtility.QNDorDorBiStep("step", '{"token":"hush"}') CS.GameUtility.SendDmp("a", "b")
         CS.Launcher.Instance.OnEscHandle = function() print("back") end)");
  ExpectInOrder({R"(发送朵尔：step{"token":"***"})", R"(发送fenu 打点：a={"eventName":"a","payload":"b"})"});
  for (const auto kind : {platform::InputEvent::KeyDown, platform::InputEvent::KeyUp}) {
    EXPECT_FALSE(Logged("back"));
    platform::Input::Feed({.kind = kind, .key = platform::Key::Back});
    Step(1);
  }
  EXPECT_TRUE(Logged("back"));
}

TEST_F(Start, TheFilmAndTheCrestComeBeforeTheLoadingScreen) {
  Launch().ShowSplash = true;
  const Ref<SceneObject> canvas = AppStartUp::Instance()->loadingRoot->Child("Canvas");
  const auto shown = [&](const char* path) { return canvas->Child(path) && canvas->Child(path)->IsActive(); };
  RunUntil([&] { return shown("KavrinCG"); });
  EXPECT_FALSE(shown("Splash") || shown("loading/Loading(Clone)"));
  while (shown("KavrinCG")) Step(1, .5);
  Step(85);
  EXPECT_TRUE(shown("Splash/splash2") && !shown("Splash/splash") && !shown("loading/Loading(Clone)"));
  Step(8);
  EXPECT_TRUE(!shown("Splash") && shown("loading/Loading(Clone)"));
  ExpectNoErrors();
}

TEST_F(Start, AFailingSdkShowsTheDialogAlsoBeforeTheSplash) {
  outside->sdk.java.failInit = true;
  Launch().ShowSplash = true;
  EXPECT_EQ(AwaitDialog(), LauncherLoading::LauncherText("SDK_Init_Error"));
  Retry();
  AwaitDialog();
  EXPECT_FALSE(Logged("sdk 初始化总耗时"));
  outside->sdk.java.failInit = false;
  Launcher::Instance()->ShowSplash = false;
  Retry();
  RunUntilStarted();
}

TEST_F(Start, ExtraDataThatDoesNotComeShowsTheDialog) {
  SdkService& service = outside->sdk.service;
  service.Stop();
  Launch();
  AwaitDialog();
  service.SetExtraData(R"({"other":1})");
  service.Start();
  Retry();
  EXPECT_EQ(AwaitDialog(), LauncherLoading::LauncherText("SDK_Init_JsonError"));
  service.SetExtraData(R"({"HotResCfg":"{\"token\":\"hush\"}"})");
  Retry();
  RunUntilStarted();
  EXPECT_EQ(GlobalCacheData::Get(eCacheDefine::SDKInit, false).ToString(), R"({"token":"hush"})");
  EXPECT_FALSE(Logged("hush"));
}

TEST_F(Start, FetchesThatFailShowTheDialog) {
  int asked = 0;
  Main::InitResource = [&](Ref<platform::Component>, platform::Delegate<void(bool)> answer) {
    answer(++asked > 1);
  };
  AssetBundleLoaderEx::LoadImp = [&](std::string_view name, AssetBundleLoaderEx::Fetched done) {
    if (++asked == 3) return done(false, {});
    if (asked == 4)  // no database
      return done(true, platform::Make<platform::ObjectArchive>(platform::AssetFiles{}));
    const char* folder = name == AssetBundleLoaderEx::Database ? "/" : "/bundles/";
    done(true, platform::ObjectArchive::Open(platform::GetFolders().packaged + folder + std::string(name)));
  };
  Launch();
  for (const int expected : {1, 3, 4}) {
    EXPECT_EQ(AwaitDialog(), LauncherLoading::LauncherText("Res_Load_Error"));
    EXPECT_EQ(asked, expected);
    Retry();
  }
  RunUntilStarted();
}

TEST_F(Start, ScriptsThatFailOfferARestartThatAsksForAnUpdateFirst) {
  int updates = 0;
  AppStartUp::CreateUpdateStep = [&](HotUpdateSettings) {
    scriptsAreBroken = ++updates == 1;
    return platform::Make<Update>();
  };
  Launch();
  scriptsAreBroken = true;
  RunUntilLogged("broken");
  Step(290);
  EXPECT_FALSE(Dialog() || game->HasGivenUp());
  Step(20);
  EXPECT_TRUE(Dialog() && game->HasGivenUp());

  Launcher::Instance()->hotType = Launcher::eHotTypeEnum::BuitinHot;
  Retry();
  AwaitDialog();  // the server has no better version yet
  Retry();
  RunUntilStarted();
  EXPECT_EQ(updates, 2);

  scriptsAreBroken = true;
  AppStartUp::Instance()->ResetApp(false);
  AwaitDialog();
  Retry();
  RunUntilStarted();
  EXPECT_EQ(updates, 3);
  EXPECT_FALSE(Dialog());
}

TEST_F(Start, TheOfferGoesWhenTheScreenComesAfterAll) {
  Launch();
  scriptsAreBroken = true;
  Lua("late = CS.GameUtility.SetLuaLoginSceneLoadindCompleted");
  AwaitDialog();
  RunUntilStarted();
  EXPECT_FALSE(Dialog());
}

TEST_F(Start, ScriptsThatFailWithoutALoadingScreenLeaveNoBlackOne) {
  Launch();
  scriptsAreBroken = true;
  Lua("late = CS.GameUtility.SetLuaLoginSceneLoadindCompleted");
  RunUntilLogged("broken");
  Lua("CS.AppStartUp.Instance:RemoveLoading()");
  AwaitDialog();
  RunUntilStarted();  // the loading screen comes after all
  EXPECT_FALSE(Dialog() || AppStartUp::Instance()->loadingRoot);
}

TEST_F(Start, ADialogOfBeforeARestartDoesNotHoldTheOfferBack) {
  Launch();
  scriptsAreBroken = true;
  RunUntilLogged("broken");
  Lua("CS.GlobalDialog.OfferRetry('Res_Load_Error', print) CS.AppStartUp.Instance:ResetApp(false)");
  RunUntil([&] { return game->HasGivenUp(); });
}

TEST_F(Start, AStartThatThrowsOffersAnotherAtOnce) {
  AppStartUp::CreateUpdateStep = [](HotUpdateSettings) -> platform::Shared<LaodingStep> {
    throw std::runtime_error("no way on");
  };
  Launch().OpenHot = true;
  RunUntilLogged("no way on");
  Step(2);
  ASSERT_TRUE(Dialog());
  AppStartUp::CreateUpdateStep = [](HotUpdateSettings) { return platform::Make<Update>(); };
  Retry();
  RunUntilStarted();
}

TEST_F(Start, ANotchThatJavaCannotTellOfStopsNobody) {
  outside->sdk.java.failing = {"callPluginFunc"};
  Boot();
  game.reset();
  outside->sdk.java.RemoveNativeHalf();
  outside->sdk.java.failing = {"com.vand.defaultnotch.Notch"};
  VandSpace::SdkSettings::Get().MoveTo(outside->sdk.java.domain);
  Boot();
}

TEST_F(Start, TheDialogCanQuit) {
  outside->sdk.java.failInit = true;
  Launch();
  AwaitDialog();
  Tap(Dialog()->Child("Op/Btn_Sure"));
  EXPECT_TRUE(platform::Requests().quit);
}

TEST_F(Start, MissingSettingsAreLoggedAndItGoesOn) {
  Launch();
  platform::AssetAs<GameSystemConfig>(platform::BuiltInResources().Load("Launcher/GameSystemConfig"))
      ->qnMultiConfig.push_back(nullptr);
  Launcher::Instance()->LocalizationCountry = eLocalizationCountryEnum::JR;
  Launcher::Instance()->publishType = Launcher::PublishTypeEnum::PUBLISH_B2;
  RunUntilStarted();
  ExpectInOrder({"捕获到异常", "is null ? => True", "朵尔的APPID = , "});
  platform::BuiltInResources().Unload(true);
}

TEST_F(Start, TheUpdateRunsFirstAndAtARestartOnlyWhenAsked) {
  int updates = 0;
  AppStartUp::CreateUpdateStep = [&](HotUpdateSettings settings) {
    EXPECT_EQ(settings.AssetServer, "updates");
    ++updates;
    return platform::Make<Update>();
  };
  Launcher& launcher = Launch();
  launcher.OpenHot = true;
  launcher.AssetServer = "updates";
  RunUntilStarted();
  ExpectInOrder({"updating", "BuitinBundleUpdater 执行时间：", "初始化StartAppStep"});
  EXPECT_EQ(launcher.appInfo->ResVersoin + " " + launcher.appInfo->SvnVersoin, "1.0.7 4711");
  Restart(false);
  EXPECT_EQ(updates, 1);
  Restart(true);
  EXPECT_EQ(updates, 2);
}

TEST_F(Start, TheButtonChangesTheLanguageAndRestarts) {
  Boot();
  const Ref<platform::Object> kept[] = {Launcher::Instance(), AppStartUp::Instance(),
                                        LumoManager::Instance()->GetLuaEnv()};
  const Ref<platform::Object> renewed[] = {Main::Instance(), QNApplication::Instance(),
                                           SceneObject::Find("QirUIArea"), &ConnectManager::manager()};
  Lua("left = 'over'; assert(lumo.hotfix(CS.LumoManager, 'StopLuaEnv', error))");
  log.entries.clear();
  Tap(SceneObject::Find("@_qirbtn_Language"));
  EXPECT_FALSE(game->IsRunning());
  AppStartUp::Instance()->ResetApp(false);  // ignored during a restart
  RunUntilLogged("Download_Lua");
  EXPECT_EQ(LauncherLoading::launcherLoading->Tips().substr(0, 7), "Loading");
  RunUntilStarted();
  Step(30);

  for (const auto& object : kept) EXPECT_TRUE(object);
  for (const auto& object : renewed) EXPECT_FALSE(object);
  Lua("assert(left == nil)");
  EXPECT_EQ(TextOf(SceneObject::Find("@_qirbtn_Draft")->Child("Text")), "Draft");
  EXPECT_EQ(Main::AssetReplace("UI/#L/a"), "UI/En/a");
  EXPECT_EQ(std::ranges::count(log.entries, "初始化StartAppStep", &platform::LogEntry::message), 1);
  EXPECT_FALSE(Logged("sdk 初始化总耗时") || Logged("-1995"));
  ExpectNoErrors();

  game.reset();
  platform::Preferences::Reload();
  EXPECT_EQ(LocalizationUtility::GetPrefsLanguage(), int(eLanguageEnum::En));
}

TEST_F(Start, ARestartWhileTheLoadingScreenStands) {
  Launch();
  RunUntilLogged("Download_Lua");
  Restart();
  EXPECT_FALSE(AppStartUp::Instance()->loadingRoot);
  ExpectNoErrors();
}

TEST_F(Start, TheStartEndsAlsoWhenScriptsDestroyTheLoadingScreen) {
  Launch();
  RunUntil([&] { return game->ScriptsAreReady(); });
  EXPECT_FALSE(game->IsRunning());
  Lua("CS.LauncherLoading.DestroyLoading()");
  RunUntilStarted();
  EXPECT_FALSE(AppStartUp::Instance()->loadingRoot);  // its camera would cover the game
  ExpectNoErrors();
}

TEST_F(Start, ScriptsMayLeaveTextsOut) {
  Boot();
  Lua(R"(assert(not CS.GameUtility.CompareVersion(nil, "1.0") and CS.GameUtility.CompareVersion("1.0", nil))
         assert(CS.LocalizationUtility.AssetPathReplace("Localization/Common/#L", nil, "En") == "Localization/Common/En")
         CS.GlobalDialog.ShowDialog("Title", nil, "OK", print, nil, nil, true))");
  EXPECT_EQ(AwaitDialog(), "");
}

TEST_F(Start, TheMainCameraFollowsTheMapsAndFadesHaveTheirLayerAlsoAfterARestart) {
  Boot();
  for (int start = 0; start < 2; ++start) {
    RunUntil(TolvekAmbrel::Graphics::GraphicsManager::IsInit);
    Step(2);
    Lua(R"(local Graphics = CS.TolvekAmbrel.Graphics
           local manager = Graphics.GraphicsManager.Instance
           assert(manager.MainCamera.orthographic and manager.MainCamera:Object():Position().z == -10)
           assert(manager.MainCamera:Object():ChildCount() == 1 and manager.PostEffectController)
           assert(Graphics.LightManager.DirectionalLight and manager:Object():Parent() == CS.Main.Instance:Object())
           manager.Effect:FadeOut(CS.platform.Color(0, 0, 0, 1), 9, false, nil)
           assert(CS.platform.SceneObject.Find("QirUIArea/UICanvas/UIRoot/TopLayer/GMEffectFadeUI"))
           manager.Effect:CameraShake(9, 1, 10))");
    if (start == 0) Restart();
  }
}

// RESTARTS=100 in the environment restarts more often.
TEST_F(Start, RestartsLeaveNothingBehind) {
  const auto restartAndCount = [&] {
    log.entries.clear();
    Restart();
    RunUntilLogged("Ann (");
    RunUntil([] { return SceneObject::Find("Dot")->ChildCount() > 0; });  // the town's last load
    SceneObject::Find("Eye")->SetPosition(
        {0, 500, 0});  // which armies are in view at home is a matter of luck
    Step(4, 1);  // lets the SDK's timers end
    Engine::Ambrel::Asseter::ForceAssetRecyleCheck();  // closes idle bundles now
    platform::CollectScriptGarbage();
    platform::CollectScriptGarbage();  // frees what finalisers have released
    Step(1);
    const auto objects = std::ranges::count_if(platform::Slots::table, &platform::Slots::Slot::object);
    return std::pair(objects, platform::ScriptMemory());
  };
  Boot();
  const auto countsOf = [&](int restarts) {
    std::vector<decltype(restartAndCount())> counts;
    while (restarts-- > 0) counts.push_back(restartAndCount());
    return counts;
  };
  const auto early = countsOf(6);
  countsOf(std::getenv("RESTARTS") ? std::atoi(std::getenv("RESTARTS")) : 2);
  const auto late = countsOf(6);
  EXPECT_EQ(late.back().first, early.back().first);

  // By chance, script memory has one of two sizes, so some late size must equal an early one, give or take
  // two call records of 64 bytes. Whatever is lost in each restart adds up to more.
  double nearest = 1e9;
  for (const auto& before : early)
    for (const auto& after : late)
      nearest = std::min(nearest, std::abs(double(after.second) - double(before.second)));
  EXPECT_LE(nearest, 128);
  ExpectNoErrors();
}

TEST_F(Start, TimersRunOnceNewestFirstWhateverOneThrows) {
  Boot();
  log.entries.clear();
  Lua(R"(local main = CS.Main.Instance
         main:AddTime(function() print("oldest") end, 1)
         main:AddTime(function() error("broken", 0) end, 1)
         main:AddTime(function() print("newest") main:AddTime(function() print("next") end, 0) end, 1))");
  Step(1, .9);
  Step(3, 0);
  EXPECT_FALSE(Logged("newest"));
  Step(1, .2);
  ExpectInOrder({"newest", "broken", "oldest"});
  Step(2, 0);  // its deadline has come, but not passed
  EXPECT_FALSE(Logged("next"));
  Step(2);
  EXPECT_TRUE(Logged("next"));
  EXPECT_EQ(log.Count(LogKind::Exception), 1);
}

TEST_F(Start, LowMemoryCollectsWhatScriptsHaveDropped) {
  Boot();
  Lua("collectgarbage('stop') setmetatable({}, {__gc = function() print('collected') end})");
  platform::Requests().lowMemory();
  EXPECT_TRUE(Logged("collected"));
  Main::Instance()->DestroySelf();
  EXPECT_FALSE(platform::Requests().lowMemory);
}

TEST_F(Start, ScriptsReachTheLinkAndADelayHoldsItsAnswersBack) {
  Boot();
  RunUntilLogged("Ann (");
  Lua(R"(local U = CS.GameUtility
         U.CloseSocket()
         assert(U.IsSocketState() == 0)
         U.NewSocketConnect(CS.GameNetBase.Ip, CS.GameNetBase.Port, function() print("connected") end)
         assert(U.IsSocketState() == 1))");
  RunUntilLogged("connected");
  GameNetBase::recvNetDelay = .5f;
  GameNetBase::currRecvNetDelay = 0;
  outside->server->Push("news", ErlString("late"));
  Step(1, 0);
  Connect& link = *ConnectManager::manager().factory->connectArray.at(0);
  ASSERT_TRUE(link.socket->PoolRead(20'000'000));
  Step(29);
  Lua("assert(CS.GameUtility.IsSocketState() == -1)");  // the message is still unread
  Step(3);
  EXPECT_TRUE(Logged("news: late"));
}

TEST_F(Start, TheProcessIsStartedAnewByAnAlarm) {
  JavaSide& java = outside->sdk.java;
  java.intentExtras["mode"] = "test";
  EXPECT_EQ(AppStartDebug::GetAppParam("mode"), "test");
  java.failing = {"getIntent"};
  EXPECT_FALSE(AppStartDebug::GetAppParam("mode"));
  java.calls.clear();
  AppStartDebug::StartApp("other", {{"mode", "quiet"}});
  AppStartDebug::ReStartApp();
  std::string calls;
  for (const std::string& call : java.calls) calls += call.substr(0, call.find('(')) + " ";
  EXPECT_EQ(calls,
            "getPackageManager getLaunchIntentForPackage putExtra startActivity "
            "getPackageName currentTimeMillis getPackageManager getLaunchIntentForPackage getActivity "
            "getSystemService myPid set finish killProcess ");
}
