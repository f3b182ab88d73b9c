#include <gtest/gtest.h>

#include <cstdlib>

#include "platform/device/device.h"
#include "platform/scene/scene.h"
#include "platform/scene/time.h"
#include "update/remotepackages/batch_listener.h"
#include "update/remotepackages/package_site.h"

using namespace RemotePackage;
using Texts = std::vector<std::string>;

namespace {

struct Loads : testing::Test, PackageSite {
  Loads() {
    Publish("1", {{"a"}, {"b"}, {"pair.bytes", {"x", "y"}}});
    Initialise();
    Requests();
  }
  ~Loads() override { platform::Device().webPlayer = false; }
  void AwaitAnswers(std::size_t count) {
    RunUntil([&] { return answers.size() >= count; });
  }
};

TEST_F(Loads, AManagerThatHasNotBegunCanBeStopped) {
  const auto object = platform::SceneObject::Create("inactive");
  object->SetActive(false);
  object->Add<PackageManager>()->StopAll();
}

TEST_F(Loads, ThoseWhoAskMeanwhileShareOneDownload) {
  Bundle first, second;
  manager->TryLoadAssetBundle("x", [&](Bundle bundle) {
    first = bundle;
    throw std::runtime_error("does not stop the second");
  });
  manager->TryLoadAssetBundle("x", [&](Bundle bundle) { second = first ? bundle : nullptr; });
  Ask("pair.bytes");
  Ask("y");
  RunUntil([&] { return second && answers.size() == 2; });
  EXPECT_EQ(first, second);
  EXPECT_EQ(answers, (Texts{"unknown", "y"}));
  EXPECT_EQ(Requests(), "abs/pair.bytes ");
}

TEST_F(Loads, FailuresAreTriedFourTimesAndThenWaitForTheHook) {
  for (const auto& [path, fault, code] : {std::tuple{"a", Fault::Alter, 90}, {"b", Fault::Error, 10}}) {
    PackageManager::Action<> retry;
    int told = 0;
    manager->OnLoadAssetBundleFailed = [&](std::string, int errorCode, std::string,
                                           PackageManager::Action<> again) {
      told = errorCode;
      retry = again;
    };
    answers.clear();
    Misbehave(path, fault, 4);
    Ask(path);
    RunUntil([&] { return told != 0; });
    EXPECT_EQ(told, code);
    EXPECT_EQ(server.TakeRequests().size(), 4u);
    EXPECT_FALSE(manager->IsABDownloaed(path));
    retry();
    AwaitAnswers(1);
    EXPECT_EQ(answers, Texts{path});
    Requests();
  }
}

TEST_F(Loads, ALimitedDownloadGoesOnWhileGameTimeStands) {
  platform::Time::SetScale(0);
  manager->SetSpeed(15000);
  Initialise();
  EXPECT_EQ(manager->Speed(), 15000);
  EXPECT_EQ(Load("a"), "a");
}

TEST_F(Loads, WithoutTheHookAFailureAnswersNone) {
  Misbehave("a", Fault::Error);
  EXPECT_EQ(Load("a"), "none");
  EXPECT_NE(log.Text().find("请求加载资源失败:10\n"), std::string::npos);

  const auto index = std::make_shared<RemoteResConfig>();
  index->AddRemotePackage({.Path = "../outside"});
  manager->InitFromConfig(index);
  EXPECT_EQ(Load("../outside"), "none");
}

TEST_F(Loads, TheTimeOutComesOnceAndACancelEndsTheWaiting) {
  int timeOuts = 0;
  manager->LoadABTimeoutTime = 1;
  manager->LoadABTimeout = [&] { ++timeOuts; };
  server.Misbehave([](const auto& asked) { return asked.count == 1 ? Fault::Stall : Fault::None; });
  Ask("a");
  app.Run(15, 0.1);
  Ask("b");
  app.Run(15, 0.1);
  EXPECT_EQ(timeOuts, 1);

  RunUntil([&] { return HasBegun("a") && HasBegun("b"); });
  Requests();
  for (const char* path : {"a", "b"}) manager->TryCancleLoadAssetBundle(path);
  EXPECT_EQ(answers, (Texts{"none", "none"}));
  const BatchDownloadPackageListener& batch = *manager->LoadingAssetBundlesListener;
  EXPECT_EQ(std::pair(batch.TotalCount(), batch.TotalDonwloadLength()), std::pair(0, std::int64_t(0)));
  EXPECT_EQ(manager->QueueManager->Policy->LoadQueue->State(), DownloadQueue::QueueState::Idle);
  EXPECT_EQ(Load("a"), "a");
  EXPECT_EQ(Requests(), "abs/a+ ");

  platform::ReplaceFile(Cached("a"), "damaged");
  log.entries.clear();
  Ask("a");
  manager->TryCancleLoadAssetBundle("a");
  RunUntil([this] { return !log.entries.empty(); });
  app.Run(15, 0.1);
  timeOuts = 0;
  Ask("x");  // stalls: the clock has started anew
  app.Run(15, 0.1);
  EXPECT_EQ(timeOuts, 1);
}

TEST_F(Loads, WhatIsStoppedIsAnsweredAndCanBeAskedForAgainAtOnce) {
  server.Misbehave([](const auto& asked) { return asked.count == 1 ? Fault::Stall : Fault::None; });
  manager->TryLoadAssetBundle("a", [this](Bundle bundle) {
    answers.push_back(TextOf(bundle));
    Ask("a");
  });
  RunUntil([this] { return HasBegun("a"); });
  manager->StopAll();
  AwaitAnswers(2);
  EXPECT_EQ(answers, (Texts{"none", "a"}));

  Ask("b");
  NewManager();
  EXPECT_EQ(answers.size(), 2u) << "the end of the game gives no answers";
}

TEST_F(Loads, ASampleCountsEachPackageOnceAndCompletesAfterItsEnd) {
  for (const bool endFirst : {true, false}) {
    manager->ClearCache();
    answers.clear();
    const auto sample = manager->BeginSampleLoadAbs("screen");
    std::vector<float> progress;
    int completed = 0;
    sample->ProgressChanged = [&] { progress.push_back(sample->Progress()); };
    sample->OnCompleted = [&] { ++completed; };
    for (const char* path : {"a", "x", "y"}) Ask(path);
    if (endFirst) manager->EndSampleLoadAbs("screen");
    AwaitAnswers(3);
    EXPECT_EQ(completed, endFirst);
    manager->EndSampleLoadAbs("screen");
    Load("b");
    EXPECT_EQ(completed, 1);
    EXPECT_EQ(sample->TotalCount(), 2);
    EXPECT_TRUE(std::ranges::is_sorted(progress));
    EXPECT_EQ(progress.back(), 1);
  }
}

TEST_F(Loads, ASecondInitialisationEndsTransfersAndRetryDelays) {
  server.Misbehave([](const auto& asked) { return asked.name == "abs/a" ? Fault::Stall : Fault::Error; });
  Ask("a");
  RunUntil([&] { return HasBegun("a"); });
  Ask("b");
  RunUntil([&] { return manager->GetDebugInfo().find("state:Completed") != std::string::npos; });
  Initialise();
  EXPECT_EQ(answers, (Texts{"none", "none"}));
  server.Misbehave({});
  Requests();
  app.Run(30, 0.1);
  EXPECT_EQ(Load("a"), "a");
  EXPECT_EQ(Requests(), "abs/a+ ");
}

TEST_F(Loads, TheOtherRoadsBringTheSameBundle) {
  manager->UseWWWRequest = true;
  EXPECT_EQ(Load("x"), "x");

  manager->AwaitSaves();
  std::filesystem::remove_all(manager->CacheDir);
  platform::Device().webPlayer = true;
  NewManager();
  Initialise();
  EXPECT_EQ(Load("a"), "a");
  manager->CheckDownloadedImpl = [](std::string) { return true; };
  EXPECT_EQ(Load("b"), "b");
  manager->OnLoadImpl = [](std::string path, PackageManager::Action<Bundle> answer) {
    answer(path == "a" ? platform::ObjectArchive::FromBytes(BundleBytes("the host's")) : nullptr);
  };
  EXPECT_EQ(Load("a"), "the host's");
  EXPECT_EQ(Load("b"), "b");
  EXPECT_EQ(Requests(), "abs/pair.bytes 1/ABConfig.bytes abs/a abs/b abs/b ");
  EXPECT_FALSE(std::filesystem::exists(manager->CacheDir));
}

// COMMANDS=5000 in the environment runs longer.
TEST_F(Loads, ChanceCommandsOnABadServerEndWithEveryLoadAnsweredAndEveryFlaggedFileRight) {
  std::vector<Package> packages;
  Texts paths;
  for (int i = 0; i < 12; ++i) {
    Package package{fmt::format("p{}", i), {}, i % 2 ? "g" : i % 4 ? "g/child" : "h"};
    if (i % 3 == 0) package.bundles = {package.path + "x", package.path + "y"};
    for (const auto& path : i % 3 ? Texts{package.path} : package.bundles) paths.push_back(path);
    packages.push_back(package);
  }
  Publish("2", packages);
  manager->AsyncDownloadTimeout = 1;
  while (!Initialise("2")) continue;
  server.Misbehave([chance = std::mt19937(1)](const auto& asked) mutable {
    constexpr Fault kFaults[] = {Fault::Stall, Fault::Cut,   Fault::Cut,
                                 Fault::Alter, Fault::Error, Fault::IgnoreRange};
    return asked.name.starts_with("abs/") && chance() % 2 ? kFaults[chance() % 6] : Fault::None;
  });

  std::mt19937 chance(2);
  int unanswered = 0;
  std::function<void()> act = [&] {
    const std::string& path = paths[chance() % paths.size()];
    PackageGroup* group = manager->GetGroupByPath(std::array{"g", "g/child", "h"}[chance() % 3]);
    const auto take = [&, path](Bundle bundle) {
      --unanswered;
      EXPECT_TRUE(!bundle || TextOf(bundle) == path);
      if (chance() % 4 == 0) act();
    };
    const unsigned command = chance() % 100;
    if (!group) return;
    if (command < 30) return void(unanswered += manager->TryLoadAssetBundle(path, take));
    if (command < 50) return manager->TryCancleLoadAssetBundle(path);
    if (command < 65) return group->Start();
    if (command < 73) return group->Pause();
    if (command < 83) return group->Resume();
    if (command < 90) return group->Stop();
    if (command < 96)
      return group->SetExpectQueue(chance() % 2 ? manager->QueueManager->Policy->SilentQueue : nullptr);
    if (command < 98) manager->ClearCache();
  };
  const auto expectFlaggedFilesRight = [&] {
    for (const std::string& path : paths) {
      EXPECT_TRUE(!manager->IsABDownloaed(path) || platform::ReadFile(Cached(path)) == BundleBytes(path))
          << path;
    }
  };
  const char* wanted = std::getenv("COMMANDS");
  for (int left = wanted ? std::atoi(wanted) : 400; left > 0; --left) {
    act();
    if (chance() % 2) Step();
    if (chance() % 4 == 0) std::this_thread::sleep_for(std::chrono::milliseconds(20));
    if (left % 20 == 0) expectFlaggedFilesRight();
    if (left % 150 == 0)
      while (!Initialise("2")) continue;
  }
  RunUntil([&] { return unanswered == 0; });
  expectFlaggedFilesRight();

  act = [] {};
  server.Misbehave({});
  for (const char* name : {"g", "g/child", "h"}) manager->GetGroupByPath(name)->Stop();
  for (const char* name : {"g", "h"}) manager->GetGroup(name)->Start();
  RunUntil(
      [&] { return std::ranges::all_of(paths, [&](auto& path) { return manager->IsABDownloaed(path); }); });
  expectFlaggedFilesRight();
  for (const platform::LogEntry& entry : log.entries) {  // ClearCache takes files from under their transfers
    EXPECT_TRUE(entry.kind != platform::LogKind::Exception ||
                entry.message.find(phone.Path()) != std::string::npos)
        << entry.message;
  }
}

}  // namespace
