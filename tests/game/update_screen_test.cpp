#include "update/hotupdate/launcher_step.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <future>

#include "application/global_cache.h"
#include "assets/bundle/downloads_plan.h"
#include "platform/canvas/buttons.h"
#include "platform/canvas/label.h"
#include "platform/device/browser.h"
#include "sdk/bridge/sdk_manager.h"
#include "standins/file_server.h"
#include "support/played_game.h"

namespace {

using namespace platform;
using Fault = FileServer::Fault;
using Asked = FileServer::Asked;
using Failure = BuitinBundleUpdater::Failure;

Ref<SceneObject> Dialog() { return SceneObject::Find("LoadingAlert(Clone)"); }

class UpdateScreen : public testing::Test, public PlayedGame {
 protected:
  ~UpdateScreen() override { otherBrowser = nullptr; }

  std::string AwaitDialog() {  // title|message|buttons
    RunUntil([] { return bool(Dialog()); });
    std::vector<std::string> texts;
    for (const char* path : {"Lbl_Title", "Lbl_Content", "Op/Btn_Cancel/Text", "Op/Btn_Sure/Text"})
      if (const Ref<SceneObject> label = Dialog()->Child(path); label->IsActive())
        texts.push_back(label->Get<Label>()->text);
    return fmt::to_string(fmt::join(texts, "|"));
  }
  void Press(int button) {
    Dialog()->Child(button == 0 ? "Op/Btn_Cancel" : "Op/Btn_Sure")->Get<Button>()->onClick();
    Step(1);
  }
  void ListenToEvents() {
    for (const eSDKEvent event :
         {eSDKEvent::DorDorEvent, eSDKEvent::GoogleObbFix, eSDKEvent::DunviUpdateBrforeEvent}) {
      SDKManager::Inst()->AddEvent(event, [this, event](TolvekCore::EventArgs args) {
        const bool isReport = event == eSDKEvent::DunviUpdateBrforeEvent;
        events += args[isReport ? 2 : 0].ToString() + ":" + (args.end() - 1)->ToString() + " ";
      });
    }
  }
  JavaSide& Java() { return outside->sdk.java; }

  std::string events;
};

// ---- the demo, from 1.0.0 to 1.0.1 ----

class DemoUpdate : public UpdateScreen {
 protected:
  Launcher& LaunchWithUpdate() {
    game.reset();
    log.entries.clear();
    Launcher& launcher = Launch();
    launcher.OpenHot = true;
    launcher.AssetServer = server.Url();
    return launcher;
  }

  FileServer server{outside->http, "/update/",
                    std::filesystem::path(GetFolders().packaged).replace_filename("update_server")};
};

TEST_F(DemoUpdate, SurvivesAFaultAndIsPlayedFromThenOn) {
  server.Misbehave(
      [](const Asked& asked) { return asked.name.starts_with("bundles/") ? Fault::Alter : Fault::None; });
  LaunchWithUpdate();
  ListenToEvents();
  EXPECT_TRUE(AwaitDialog().ends_with("|退出|重试"));
  server.Misbehave({});
  Press(1);
  RunUntilStarted();
  EXPECT_TRUE(events.ends_with("login_type2:1 201:1 login_type3:1 login_type3:0 202:2 202:1 ")) << events;
  EXPECT_TRUE(Logged("came with the update to 1.0.1") && SceneObject::Find("Festival(Clone)"));
  EXPECT_EQ(Launcher::Instance()->appInfo->ResVersoin, "1.0.1");

  server.TakeRequests();
  Preferences::Reload();  // as after a crash
  LaunchWithUpdate();
  RunUntilStarted();
  EXPECT_EQ(server.TakeRequests().size(), 1u);
  EXPECT_TRUE(Logged("came with the update to 1.0.1"));

  Engine::Bundle::DownloadsPlan::WriteClearing();  // and the program dies
  LaunchWithUpdate().OpenHot = false;
  RunUntilStarted();
  EXPECT_EQ(Launcher::Instance()->appInfo->ResVersoin, "1.0.0");
}

TEST_F(DemoUpdate, WhatTheStorageHasDamagedComesAnew) {
  LaunchWithUpdate();
  RunUntilStarted();
  const struct {
    const char* file;
    void (*damage)(std::string& bytes);
    bool isFoundByTheScripts;
  } cases[] = {{"database.bundle", [](std::string& bytes) { bytes.resize(bytes.size() / 2); }, false},
               {"version.txt", [](std::string& bytes) { bytes[0] = '9'; }, false},
               {"bundles/luascripts.bundle", [](std::string& bytes) { bytes.back() ^= 1; }, true}};
  for (const auto& [file, damage, isFoundByTheScripts] : cases) {
    const std::string path = phone.saved / file, whole = ReadFile(path).value();
    std::string bytes = whole;
    damage(bytes);
    ReplaceFile(path, bytes);
    LaunchWithUpdate();
    if (isFoundByTheScripts) {
      AwaitDialog();
      Press(0);
    }
    RunUntilStarted();
    EXPECT_EQ(Launcher::Instance()->appInfo->ResVersoin, "1.0.1") << file;
    EXPECT_EQ(ReadFile(path), whole) << file;
  }
}

TEST_F(DemoUpdate, WhatTheLastStartHasLeftUndoneIsWaitedForOnTheLoadingScreen) {
  std::promise<void> slowDisk;
  Engine::Bundle::DownloadsPlan::AddWork([ready = slowDisk.get_future().share()] { ready.wait(); });
  LaunchWithUpdate().ShowSplash = true;
  const Ref<SceneObject> canvas = AppStartUp::Instance()->loadingRoot->Child("Canvas");
  const auto isShown = [&](const char* path) {
    return canvas->Child(path) && canvas->Child(path)->IsActive();
  };
  RunUntil([&] { return isShown("loading/Loading(Clone)"); });
  EXPECT_FALSE(Logged("SDKManager"));
  slowDisk.set_value();
  RunUntil([&] { return isShown("KavrinCG"); });
}

TEST_F(DemoUpdate, FramesGoOnWhileItIsInstalledAndARestartWaitsForThat) {
  std::promise<void> slowDisk;
  server.Misbehave([ready = slowDisk.get_future().share()](const Asked& asked) {
    if (asked.name.starts_with("bundles/")) Engine::Bundle::DownloadsPlan::AddWork([ready] { ready.wait(); });
    return Fault::None;
  });
  LaunchWithUpdate();
  const auto tips = [] { return LauncherLoading::GetOrCreateLoading()->Tips(); };
  RunUntil([&] { return tips() == LauncherLoading::LauncherText("VS_7"); });
  Step(5);
  AppStartUp::Instance()->ResetApp(false);
  Step(20);
  EXPECT_FALSE(ReadFile(phone.saved / "version.txt") || game->IsRunning());
  slowDisk.set_value();
  RunUntilStarted();
  EXPECT_TRUE(Logged("came with the update to 1.0.1"));
}

// ---- the step alone, on a screen that shows the keys of its texts ----

class UpdaterAlone : public UpdateScreen {
 protected:
  UpdaterAlone() {
    Java().failInit = true;  // the start stops before its own steps
    Launch();
    AwaitDialog();
    DestroyNow(Dialog());
    LauncherLoading::AssetUpdateSetpConfig = {{"res_download_tips", "{0} of {1}"},
                                              {"error_bundle_validate", "bad {0}"}};
    ListenToEvents();
    updater->launcherLoading = LauncherLoading::GetOrCreateLoading();
    updater->Initialize();
  }

  void Run(Routine routine) {
    Component::StopRoutine(running);
    DestroyNow(Dialog());
    running = Launcher::Instance()->StartRoutine(std::move(routine));
  }
  void AwaitEnd() {
    RunUntil([&] { return !running; });
  }
  void CheckApp(std::string latest, std::string url) {
    Run(updater->UpdateAppCheck({.version = latest, .app_url = url}));
  }
  void AwaitInstaller() {
    RunUntilLogged("The installer is handed " + apk);
    EXPECT_TRUE(ReadFile(apk) == package);
    log.entries.clear();
  }
  void SpoilAfterTheQuery(std::vector<Fault> faults) {
    faults.insert(faults.begin(), Fault::None);
    server.Misbehave([faults, next = 0u](const Asked&) mutable {
      return next < faults.size() ? faults[next++] : Fault::None;
    });
  }
  std::vector<std::int64_t> AskedFrom() {
    std::vector<std::int64_t> places;
    for (const Asked& asked : server.TakeRequests()) places.push_back(asked.from);
    return places;
  }
  void SetUp() override { ReplaceFile(site / "app", package); }

  const Shared<BuitinBundleUpdater> updater = Make<BuitinBundleUpdater>();
  Ref<Running> running;
  TemporaryFolder site;
  FileServer server{outside->http, "/cdn/", site.Path()};
  const std::string package =
      JavaSide::MakePackage("game.client", std::string(1600 - 141, 'x'));  // 1600 bytes in all
  const std::string apk = phone.saved / "update_app.apk", address = phone.saved / "update_app.ini";
  const std::string failed = "app_update_title|app_download_failed|btn_retry|btn_quit";
};

TEST_F(UpdaterAlone, FailuresAndSizesAsDialogs) {
  const std::pair<Failure, std::string> failures[] = {{Failure::DownloadDBFailed, "error_download_db|why"},
                                                      {Failure::BundleValidateFailed, "title|bad why"},
                                                      {Failure::DiskFull, "title|error_disk_full"},
                                                      {Failure::Unknown, "title|error_unknownUnknown"}};
  for (const auto& [failure, shown] : failures) {
    updater->OnFailed(failure, "why");
    EXPECT_EQ(AwaitDialog(), shown + "|btn_quit|btn_retry");
    Press(1);
  }

  const std::tuple<Reachability, std::uint64_t, std::string> sizes[] = {
      {Reachability::CarrierNetwork, (20 << 20) - 1, ""},
      {Reachability::CarrierNetwork, 20 << 20, "7 of 20MB"},
      {Reachability::LocalNetwork, (100 << 20) - 1, ""},
      {Reachability::LocalNetwork, 5ull << 30, "7 of 5120MB"}};
  for (const auto& [network, bytes, question] : sizes) {
    Device().reachability = network;
    bool confirmed = false;
    updater->OnUpdateConfirm({}, {}, bytes, 7, [&] { confirmed = true; });
    EXPECT_EQ(confirmed, question.empty()) << bytes;
    if (confirmed) continue;
    EXPECT_EQ(AwaitDialog(), "res_version_title|" + question + "|btn_update");
    Press(0);
    EXPECT_TRUE(confirmed);
  }
}

TEST_F(UpdaterAlone, HookModeFallsBackToTheConfiguredAddress) {
  updater->HookMode = true;
  updater->AssetServer = server.Url("hook");
  GlobalCacheData::Set(eCacheDefine::SDKInit, "");
  ReplaceFile(phone.saved / "fix_obb.obb", "left over");
  Run(updater->Execute());
  EXPECT_EQ(AwaitDialog(), "title|error_download_version_failed|btn_quit|btn_retry");
  ReplaceFile(site / "hook", "{}");
  Press(1);
  EXPECT_EQ(AwaitDialog(), "title|get_version_error|btn_quit|btn_retry");
  ReplaceFile(site / "hook", R"({"data": {"res_version": {"Platforms": [{"Enable": false}]}}})");
  Press(1);
  AwaitEnd();
  EXPECT_EQ(events, "1:1 login_type2:1 201:1 202:1 ");
  EXPECT_FALSE(ReadFile(phone.saved / "fix_obb.obb"));

  server.TakeRequests();
  GlobalCacheData::Set(eCacheDefine::SDKInit, R"({"data": {}})");
  Run(updater->Execute());
  EXPECT_EQ(AwaitDialog(), "title|get_version_error|btn_quit|btn_retry");
  EXPECT_TRUE(server.TakeRequests().empty());
  Press(1);  // the retry asks the server instead of the SDK
  AwaitEnd();
  EXPECT_EQ(server.TakeRequests().size(), 1u);

  ReplaceFile(site / "hook", "{}");
  Run(updater->Execute());
  AwaitDialog();
  Press(0);
  EXPECT_TRUE(Requests().quit && running);
}

TEST_F(UpdaterAlone, TheOfferedVersionAlone) {
  std::string text, version;
  updater->AssetServer = server.Url("versions");
  ReplaceFile(site / "versions", R"({"Platforms": [{"Token": "key", "Version": "3.1"}]})");
  Run(updater->GetVersionText([&](std::string_view fetched) { text = fetched; }));
  AwaitEnd();
  Run(updater->GetVersions(text, [&](std::string_view offered) { version = offered; }));
  EXPECT_EQ(AwaitDialog(), "title|get_version_error|btn_quit|btn_retry");
  updater->Token = "key";
  Press(1);
  AwaitEnd();
  EXPECT_EQ(version, "3.1");
}

TEST_F(UpdaterAlone, WhatAnOutdatedPackageLeadsTo) {
  Launcher::Instance()->packageType = Launcher::PackageTypeEnum::Google;
  const struct {
    const char *local, *latest, *url, *dialog;
  } cases[] = {{"1.2.0", "1.2", "", ""},
               {"1.2.0", "1.2.0", "", ""},
               {"1.2", "", "", ""},
               {"1.2", "new", "", "app_failed_parse_remote_version|btn_quit"},
               {"old", "1.2", "", "app_failed_parse_local_version|btn_quit"},
               {"1.2", "1.2.0", "", "app_update_version_expire|btn_quit"},
               {"1.2", "1.3", "market://details?id=game", "app_update_version_message_jump|app_update_btn"}};
  for (const auto& [local, latest, url, dialog] : cases) {
    Device().appVersion = local;
    CheckApp(latest, url);
    EXPECT_EQ(running ? AwaitDialog().substr(17) : "", dialog) << local << " " << latest;
  }
  std::string opened;
  otherBrowser = [&](const std::string& url) { opened = url; };
  Press(0);
  EXPECT_EQ(opened, "market://details?id=game");
  for (const char* url : {"file:///etc/hostname", "intent://game", "market:"}) OpenInBrowser(url);
  EXPECT_EQ(opened, "market://details?id=game");
  AwaitDialog();  // a new one
}

TEST_F(UpdaterAlone, APackageResumesAndReachesTheInstaller) {
  ReplaceFile(apk, "of another address");
  ReplaceFile(address, "http://elsewhere");
  SpoilAfterTheQuery({Fault::Cut, Fault::Error, Fault::Cut, Fault::Cut, Fault::IgnoreRange});
  CheckApp("2.0", server.Url("app"));
  EXPECT_EQ(AwaitDialog(), failed);
  EXPECT_TRUE(Logged("readLength:0, 1600/1400"));
  EXPECT_EQ(AskedFrom(), (std::vector<std::int64_t>{0, 0, 800, 800, 1200}));
  EXPECT_EQ(ReadFile(address), server.Url("app"));
  Press(0);
  AwaitInstaller();
  EXPECT_EQ(AskedFrom(), std::vector<std::int64_t>{1400});

  CheckApp("2.0", server.Url("app"));  // the next launch only asks for the length
  AwaitInstaller();
  EXPECT_EQ(AskedFrom().size(), 1u);
}

TEST_F(UpdaterAlone, APackageThatIsReplacedMeanwhileIsFetchedWithItsNewLength) {
  ReplaceFile(site / "app", package + "old");
  server.Misbehave([&, next = 0](const Asked&) mutable {
    if (next++ == 1) ReplaceFile(site / "app", package);
    return Fault::None;
  });
  CheckApp("2.0", server.Url("app"));
  EXPECT_EQ(AwaitDialog(), failed);
  Press(0);
  AwaitInstaller();
}

TEST_F(UpdaterAlone, ALargePackageWaitsForConsentToWhatIsLeft) {
  LauncherLoading::AssetUpdateSetpConfig["app_update_version_message"] = "{0} needs {1}";
  Device().reachability = Reachability::CarrierNetwork;
  ReplaceFile(apk, "");
  std::filesystem::resize_file(apk, 5 << 20);
  std::filesystem::resize_file(site / "app", 25 << 20);
  CheckApp("2.0", server.Url("app"));
  EXPECT_EQ(AwaitDialog(), "app_update_title|2.0 needs 20MB|app_update_btn");
  EXPECT_EQ(AskedFrom().size(), 1u);
  Press(0);
  EXPECT_EQ(AwaitDialog(), failed);  // the file is no package
  EXPECT_EQ(AskedFrom(), std::vector<std::int64_t>{5 << 20});
}

TEST_F(UpdaterAlone, WhatIsNotOurPackageNeverReachesTheInstaller) {
  std::string altered = package;
  altered[800] ^= 1;
  for (const std::string& bytes : {std::string(), altered, JavaSide::MakePackage("other.game", "x"),
                                   JavaSide::MakePackage("game.client", "x", std::string(64, '7'))}) {
    ReplaceFile(site / "app", bytes);
    CheckApp("2.0", server.Url("app"));
    EXPECT_EQ(AwaitDialog(), failed);
    EXPECT_FALSE(ReadFile(apk));
  }
  ReplaceFile(site / "app", package);
  CheckApp("2.0", "file://" + site / "app");
  EXPECT_EQ(AwaitDialog(), failed);
  EXPECT_FALSE(Logged("The installer"));
}

TEST_F(UpdaterAlone, AMissingExpansionFileIsFetchedAndTheApplicationRestarts) {
  const std::string name = "main.1.game.client.obb";
  ReplaceFile(site / name, "expansion");
  Launcher::Instance()->packageType = Launcher::PackageTypeEnum::Google;
  Run(updater->UpdateObbFixCheck({.android_res_url = server.Url()}));
  EXPECT_EQ(AwaitDialog(), "obb_fix_title|obb_install_fail|btn_quit");  // no storage is mounted

  Java().externalStorage = phone.saved / "card";
  const std::string installed = Java().externalStorage + "/Android/obb/game.client/" + name;
  ReplaceFile(installed, "damaged");
  Run(updater->UpdateObbFixCheck({.android_res_url = server.Url()}));
  EXPECT_EQ(AwaitDialog(), "title|obb_install_succeed|btn_restart_up");
  EXPECT_EQ(ReadFile(installed), "expansion");
  EXPECT_EQ(events, "0:0 0:0 ");
  Press(0);
  EXPECT_TRUE(Requests().quit);
}

}  // namespace
