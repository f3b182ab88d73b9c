// The demo as a build that ships no bundle, played from the package server that the build has made of it.
#include "game/yb_custom_setting.h"

#include <gtest/gtest.h>

#include "assets/bundle/game_loader.h"
#include "standins/file_server.h"
#include "standins/finger.h"
#include "support/played_game.h"
#include "update/remotepackages/package_group.h"
#include "update/remotepackages/package_manager.h"

using Engine::Bundle::AssetBundleLoaderEx;
using platform::SceneObject;
using RemotePackage::DownloadState, RemotePackage::PackageManager;
using Fault = FileServer::Fault;

namespace {

struct RemoteGame : testing::Test, PlayedGame {
  RemoteGame() {
    platform::GetFolders().packaged = folder + "/game";
    platform::Device().absoluteUrl = site.Url();
    Launch().DownloadBackgroud = true;
  }

  void Refuse(std::string part) {
    site.Misbehave([part](const auto& asked) {
      return asked.name.find(part) != part.npos ? Fault::Error : Fault::None;
    });
  }
  int Requests(std::string_view part) {
    const auto matches = [&](const auto& asked) { return asked.name.find(part) != part.npos; };
    return int(std::ranges::count_if(site.TakeRequests(), matches));
  }
  static RemotePackage::PackageGroup& Group(std::string_view path) {
    return *PackageManager::Instance()->GetGroupByPath(path);
  }

  const std::string folder = std::filesystem::read_symlink("/proc/self/exe").replace_filename("remote/1.0.0");
  FileServer site{outside->http, "/site/", folder};
};

TEST_F(RemoteGame, StartsFromAnEmptyCacheAndAgainWithOnlyTheDatabase) {
  RunUntilStarted();
  RunUntil([] { return Group("Later").IsComplete(); });
  site.TakeRequests();
  Restart();
  const auto requests = site.TakeRequests();
  ASSERT_EQ(requests.size(), 1u);
  EXPECT_EQ(requests[0].name, "res/1.0.0/database.bundle");
  EXPECT_EQ(log.Count(platform::LogKind::Error) + log.Count(platform::LogKind::Exception), 0) << log.Text();

  // A downloaded bundle opens at once, also from a packed package, and after the loader has closed it.
  for (int time = 0; time < 2; ++time) {
    AssetBundleLoaderEx::Archive archive;
    AssetBundleLoaderEx::LoadImp("ui.bundle", [&](bool, auto fetched) { archive = fetched; });
    ASSERT_TRUE(archive && archive->IsOpen());
    archive->Unload(false);
  }
}

TEST_F(RemoteGame, WithoutItsIndexOrItsScriptsItOffersToTryAgain) {
  const auto dialog = [] { return SceneObject::Find("LoadingAlert(Clone)"); };
  PackageManager::Instance()->RetryTimes = 0;
  Refuse("ABConfig");
  RunUntil([&] { return bool(dialog()); });
  EXPECT_TRUE(Logged("远程配置初始化失败"));

  Refuse("luascripts");
  Tap(dialog()->Child("Op/Btn_Cancel"));
  RunUntilLogged("远程资源加载失败");
  RunUntil([&] { return bool(dialog()); });
  EXPECT_EQ(Requests("luascripts"), 4);

  site.Misbehave({});
  Tap(dialog()->Child("Op/Btn_Cancel"));
  RunUntilStarted();
}

TEST_F(RemoteGame, NeitherTownNorBattleOpensWithoutItsBundles) {
  PackageManager::Instance()->RetryTimes = 0;
  Refuse("terrain");
  RunUntil([] { return bool(SceneObject::Find("LoadingAlert(Clone)")); });
  EXPECT_FALSE(Logged("The gates of the demo kingdom are open."));

  Refuse("battle");
  Tap(Finger::Find("Op/Btn_Cancel"));
  RunUntilStarted();
  Tap(Finger::Find("@_qirbtn_March"));
  RunUntil([] { return bool(Finger::Find("@_qirbtn_Retry")); });

  site.Misbehave({});
  Step(5, .1);
  Tap(Finger::Find("@_qirbtn_Retry"));
  RunUntil([] { return bool(Finger::Find("@_trans_Controls")); });
  EXPECT_EQ(log.Count(platform::LogKind::Exception), 0) << log.Text();
}

TEST_F(RemoteGame, AnErrorOffersNoRestartWhileAPackageComes) {
  site.Misbehave([](const auto& asked) {
    return asked.name.find("terrain") != asked.name.npos ? Fault::Stall : Fault::None;
  });
  RunUntil([this] { return Requests("terrain") > 0; });
  Lua("CS.Main.Instance:AddTime(function() error('harmless') end, 0)");
  Step(15 * 60);
  EXPECT_TRUE(Logged("harmless") && !game->HasGivenUp());
  RunUntil([this] { return game->HasGivenUp(); });  // the server stays silent
}

TEST_F(RemoteGame, BackgroundGroupsTakeTurnsAndScriptsFollowTheLoads) {
  Refuse("battle");
  RunUntilStarted();
  PackageManager::Instance()->StopAll();
  PackageManager::Instance()->ClearCache();
  site.Misbehave({});
  Lua("Yb = CS.YbCustomSetting; Yb.BackDownload('Battle')");
  PackageManager::Instance()->StopAll();
  Group("Download_Lua").Start();  // in the foreground
  Lua("Yb.BackDownload('Battle'); Yb.BackDownload('Download_Lua')");
  EXPECT_EQ(Group("Battle").State(), DownloadState::Paused);
  Lua("Yb.BackDownload('Battle')");
  EXPECT_EQ(Group("Battle").State(), DownloadState::Downloading);
  EXPECT_EQ(Group("Download_Lua").State(), DownloadState::Paused);

  Lua(R"(local last
         local finish = Yb.Listen(nil, function(part) last = part end, function() print("heard " .. last) end)
         Yb.GroupDownload("Battle", finish))");
  RunUntilLogged("heard 1");
  RunUntil([] { return Group("Download_Lua").IsComplete(); });

  std::vector<AssetBundleLoaderEx::Archive> answers;
  Lua("assert(not Yb.HQMapDic) Yb.HQMapDic = {} Yb.HQMapDic['alternate.bundle'] = 'battle.bundle'");
  site.Misbehave([](const auto&) { return Fault::Delay; });
  AssetBundleLoaderEx::LoadImp("alternate.bundle", [&](bool, auto archive) { answers.push_back(archive); });
  RunUntil([&] { return answers.size() == 2; });
  EXPECT_TRUE(answers[0]->Contains("Battle/screen"));
  EXPECT_FALSE(answers[1]->Contains("Battle/screen"));
  Lua("Yb.Dispose() assert(not next(Yb.HQMapDic))");
}

}  // namespace
