#include <gtest/gtest.h>

#include "update/remotepackages/batch_listener.h"
#include "update/remotepackages/package_site.h"

using namespace RemotePackage;
using QueueState = DownloadQueue::QueueState;

namespace {

struct Groups : testing::Test, PackageSite {
  Groups() {
    Publish("1", {{"one", {}, "g", 1},
                  {"five", {}, "g", 5},
                  {"three", {}, "g", 3},
                  {"top", {}, "tree"},
                  {"leaf", {}, "tree/branch/twig"},
                  {"twig", {}, "tree/branch"},
                  {"urgent"}});
    Initialise();
    Requests();
    group = manager->GetGroup("g");
    group->ConcurrentCount = 1;
    group->OnCompleted = [this] { ++completed; };
  }
  void AwaitCompletion() {
    RunUntil([this] { return completed > 0; });
  }
  DownloadPolicy& Policy() { return *manager->QueueManager->Policy; }

  PackageGroup* group;
  int completed = 0;
};

TEST_F(Groups, TheHighestPriorityGoesFirstAndAFailedPackageLast) {
  manager->RetryTimes = 0;
  Misbehave("five", Fault::Error, 1);
  std::string errors;
  group->OnError = [&](int code, std::string, std::string path, std::string url) {
    errors += fmt::format("{} {} {}", code, path, url);
  };
  group->Start();
  AwaitCompletion();
  EXPECT_EQ(Requests(), "abs/five abs/three abs/one abs/five ");
  EXPECT_EQ(errors, "10 five " + server.Url("abs/five"));
  EXPECT_EQ(group->State(), DownloadState::Stoped);
  EXPECT_EQ(group->Progress(), 1);

  group->Start();
  EXPECT_EQ(completed, 2);
}

TEST_F(Groups, ALoadPausesTheGroupWhichGoesOnFromItsBytes) {
  Misbehave("five", Fault::Stall, 1);
  group->Start();
  RunUntil([&] { return group->DownloadedLength() > 0; });
  EXPECT_NEAR(group->CurrentGroupProgress(), 1 / 6.0, 0.01);
  Misbehave("urgent", Fault::Stall, 1);
  Ask("urgent");
  RunUntil([&] {
    return manager->LoadingAssetBundlesListener->DownloadedLength() > 0 &&
           manager->GetDebugInfo().find("state:Paused,next") != std::string::npos;
  });
  const unsigned id = Policy().LoadQueue->ID;
  EXPECT_EQ(manager->GetDebugInfo(), fmt::format(R"(
QueueManager:speed:2147483647,QueueCount:3
  DefaultDownloadPolicy
  {}
    DownloadQueue:state:Downloading,parallel:3,speed:2147483647,total:0,downloading:1
      urgent
        IsPuased:False,isStopping:False,proxys:1,hasLoadRequest:True
        state:Downloading,nextOperate:None,downloadingTimes:0,retryDelay:0
  {}
    DownloadQueue:state:Paused,parallel:3,speed:2147483647,total:0,downloading:1
      five
        IsPuased:True,isStopping:False,proxys:1,hasLoadRequest:False
        state:Paused,nextOperate:None,downloadingTimes:0,retryDelay:0
  {}
    DownloadQueue:state:Paused,parallel:3,speed:2147483647,total:0,downloading:0)",
                                                 id, id + 1, id + 2));
  manager->TryCancleLoadAssetBundle("urgent");
  AwaitCompletion();
  EXPECT_EQ(Requests(), "abs/five abs/urgent abs/five+ abs/three abs/one ");
}

TEST_F(Groups, ALoadTakesOverThePackageOfAPausedGroup) {
  Misbehave("five", Fault::Stall, 1);
  group->Start();
  RunUntil([&] { return HasBegun("five"); });
  group->Pause();
  EXPECT_EQ(Load("five"), "five");
  app.Run(5);
  EXPECT_EQ(group->DownloadedCount(), 1);
  EXPECT_EQ(Requests(), "abs/five abs/five+ ");
  group->Resume();
  AwaitCompletion();
}

TEST_F(Groups, AQueueStartsInTheOrderFiledAndSilentGivesWay) {
  Policy().NormalQueue->ParallelCount = 1;
  std::vector<std::shared_ptr<PackageDownloadHandlerProxy>> proxies;
  for (const char* path : {"three", "one", "urgent", "five"}) {
    proxies.push_back(std::make_shared<PackageDownloadHandlerProxy>(manager->GetPackageByPath(path)));
    if (proxies.size() == 3) proxies.back()->SetExpectQueue(Policy().SilentQueue);
    proxies.back()->Start();
  }
  EXPECT_EQ(Policy().NormalQueue->State(), QueueState::Downloading);
  EXPECT_EQ(Policy().SilentQueue->State(), QueueState::Paused);
  RunUntil([&] {
    return std::ranges::all_of(proxies, [&](auto& proxy) { return manager->IsDownloaded(proxy->Package); });
  });
  std::string order;
  for (const auto& asked : server.TakeRequests()) order += asked.name == "abs/urgent" ? "" : asked.name + " ";
  EXPECT_EQ(order, "abs/three abs/one abs/five ");

  const auto late = std::make_shared<PackageDownloadHandlerProxy>(manager->GetPackageByPath("one"));
  late->SetExpectQueue(Policy().LoadQueue);
  late->Start();
  EXPECT_EQ(late->Progress(), 1);
  EXPECT_EQ(Policy().LoadQueue->State(), QueueState::Idle);
}

TEST_F(Groups, AFailureReachesEveryAncestorAndStopsThoseThatAskForIt) {
  manager->RetryTimes = 0;
  Misbehave("leaf", Fault::Error);
  std::string told;
  for (const std::string path : {"tree", "tree/branch", "tree/branch/twig"})
    manager->GetGroupByPath(path)->OnError = [&told, path](int, auto, auto, auto) { told += path + " "; };
  EXPECT_FALSE(manager->GetGroupByPath("tree/twig"));
  PackageGroup& tree = *manager->GetGroup("tree");
  tree.ErrorHandMethod = PackageGroup::DownloadFileErrorHandMethod::StopAll;
  tree.Start();
  RunUntil([&] { return !told.empty(); });
  EXPECT_EQ(told, "tree/branch/twig tree/branch tree ");
  EXPECT_EQ(tree.GetGroupByPath("branch/twig")->State(), DownloadState::Stoped);

  server.Misbehave({});
  for (const char* path : {"tree", "tree/branch", "tree/branch/twig"}) manager->GetGroupByPath(path)->Start();
  RunUntil([&] { return tree.IsComplete(); });
  EXPECT_EQ(tree.DownloadedCount(), 3);
}

TEST_F(Groups, LateAnswersAreSummedButThoseOfAnEndedRunIgnored) {
  std::vector<PackageManager::Action<bool>> asked;
  Load("top");
  manager->CheckDownloadedAsyncImpl = [&](std::string, PackageManager::Action<bool> answer) {
    asked.push_back(answer);
  };
  std::string sums;
  manager->GetGroup("tree")->GetProgressAsync([&](int there, int all, std::int64_t, std::int64_t length) {
    sums += fmt::format("{}/{} {}", there, all, length);
  });
  asked.at(0)(true);
  EXPECT_EQ(sums, "");
  asked.at(1)(false);
  EXPECT_EQ(sums, fmt::format("2/3 {}", manager->GetGroup("tree")->TotalLength()));

  asked.clear();
  group->Start();
  group->Stop();
  group->Start();
  for (std::size_t i = 0; i < 5; ++i) asked.at(i)(true);
  EXPECT_EQ(completed, 0);
  asked.at(5)(true);
  EXPECT_EQ(completed, 1);
}

}  // namespace
