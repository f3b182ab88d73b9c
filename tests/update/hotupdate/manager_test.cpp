#include "update/hotupdate/manager.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <future>
#include <thread>

#include "assets/bundle/downloads_check.h"
#include "assets/bundle/downloads_plan.h"
#include "assets/bundle/paths.h"
#include "base/clock.h"
#include "core/text.h"
#include "platform/assets/object_archive.h"
#include "platform/device/delete_folder.h"
#include "platform/scene/app.h"
#include "platform/scene/scene.h"
#include "standins/file_server.h"
#include "support/bundle_set.h"
#include "support/caught_log.h"
#include "support/update_site.h"
#include "update/hotupdate/downloading_step.h"
#include "update/hotupdate/md5_map.h"

namespace Engine::Bundle::Update {
namespace {

using namespace platform;
namespace fs = std::filesystem;
using Fault = FileServer::Fault;
using Asked = FileServer::Asked;
using TolvekCore::ToText;

std::string OnServer(std::string_view content) { return "bundles/" + Md5Of(content) + ".bundle"; }

PackedBundle Split(std::string name, std::string content, int text, int voice) {
  return {.name = name, .archive = content, .languageTextPackage = text, .languageMusicPackage = voice};
}

const GameVersion kShipped{"1.0", {{"a", "a0"}, {"b", "b0"}, {"c", "c0"}}};
const GameVersion kNext{"1.1", {{"a", "a0"}, {"b", "b1"}, {"ui/new", "n1"}}};
const GameVersion kThird{"1.2", {{"a", "a2"}, {"b", "b0"}, {"d", "d2"}}};

class HotUpdate : public testing::Test {
 protected:
  HotUpdate() { kShipped.Ship(); }

  BundleUpdateManager& Create(std::string versions = {}) {
    manager = Make<BundleUpdateManager>(server.Url() + "//", versions);
    manager->Token = "key";
    manager->StateChanged = [this](BundleUpdateState state) { states += ToText(state) + " "; };
    manager->OnFailed = [this](BundleUpdateFailedState failure, std::string_view error) {
      outcome += ToText(failure) + ":" + std::string(error);
    };
    return *manager;
  }
  void Start() {
    states = outcome = "";
    manager->ExecuteUpdate([this] { outcome += "done"; });
  }
  // Both return "done", or the failure with its text.
  std::string Update(std::string versions = {}) {
    Create(versions);
    return Finish();
  }
  std::string Finish() {
    Start();
    return Await();
  }
  std::string Retry() {
    outcome = "";
    for (int taps = 0; taps < 2; ++taps) manager->RetryOrContinue();
    return Await();
  }
  std::string Await() {
    RunUntil([&] { return !outcome.empty(); });
    return outcome;
  }
  void RunUntil(const std::function<bool()>& holds) {
    for (const double end = SteadySeconds() + 30; !holds(); std::this_thread::yield()) {
      if (SteadySeconds() > end) throw std::runtime_error("waited in vain after\n" + log.Text());
      app.Step(0);
      PumpHttp();
    }
  }

  void Spoil(std::string name, Fault fault, int times = 1000) {
    server.Misbehave(
        [=](const Asked& asked) mutable { return asked.name == name && times-- > 0 ? fault : Fault::None; });
  }
  std::string Requests() {  // since the last call, sorted; a bundle by its content
    std::vector<std::string> names;
    for (const Asked& asked : server.TakeRequests())
      names.push_back(asked.name.starts_with("bundles/") ? ReadFile(site / asked.name).value() : asked.name);
    std::ranges::sort(names);
    return fmt::to_string(fmt::join(names, " "));
  }
  // What the game would load: its version, and the content of each bundle; "!" where the MD5 is another.
  static std::string Played() {
    std::string played = BundlePathUtils::GetVersionText(false);
    const Md5Map bundles(ObjectArchive::Open(BundlePathUtils::GetDatabasePath(false)));
    for (int i = 0; i < bundles.Count(); ++i) {
      const auto content = ReadFile(BundlePathUtils::GetBundleFilePath(bundles.Bundle(i).Name(), false));
      played += " " + content.value_or("-") + (content && Md5Of(*content) != bundles.Md5(i) ? "!" : "");
    }
    return played;
  }
  std::string Saved(std::string_view name) const { return GetFolders().persistent + "/" + std::string(name); }

  CaughtLog log;
  EmptyFolders folders;
  App app;
  TemporaryFolder site;
  HttpServer http;
  FileServer server{http, "/cdn/", site.Path()};
  Shared<BundleUpdateManager> manager;
  std::string states, outcome;
};

TEST_F(HotUpdate, FetchesWhatDiffersAndThenOnlyTheVersionsText) {
  kNext.Publish(site.Path());
  Create();
  Start();
  EXPECT_EQ(states, "DownloadConfigration ");
  manager->ExecuteUpdate([] { FAIL(); });
  manager->RetryOrContinue();
  EXPECT_EQ(Await(), "done");
  EXPECT_EQ(states, "DownloadConfigration VersionCheck Downloading CombineDiffs UpdateCompleted ");
  EXPECT_EQ(Requests(), "1.1/database.bundle 1.1/version.txt b1 n1 versions.txt");
  EXPECT_EQ(Played(), "1.1 a0 b1 n1");
  EXPECT_EQ(ReadFile(Saved("version.txt")), "1.1");
  EXPECT_EQ(Steps::DownloadingStep::GetFileMD5(Saved("bundles/ui/new.bundle")), Md5Of("n1"));
  EXPECT_EQ(BundlePathUtils::GetSplitBundleInfo(), "vers:1.1, language:-1, cv:-1");
  EXPECT_EQ(manager->DownloadedBytes(), 4u);
  EXPECT_EQ(manager->DownloadedBundleCount(), 2);
  EXPECT_FALSE(SceneObject::Find("Timer") || fs::exists(Saved("downloadedtemp")) ||
               fs::exists(Saved("downloadingtemp")));

  EXPECT_EQ(Update(), "done");
  EXPECT_EQ(states, "DownloadConfigration VersionCheck UpdateCompleted ");
  EXPECT_EQ(Requests(), "versions.txt");

  kThird.Publish(site.Path());  // b is the packaged one again, ui/new goes
  EXPECT_EQ(Update(), "done");
  EXPECT_EQ(Requests(), "1.2/database.bundle 1.2/version.txt a2 d2 versions.txt");
  EXPECT_EQ(Played(), "1.2 a2 b0 d2");
  EXPECT_FALSE(fs::exists(Saved("bundles/ui/new.bundle")));
}

TEST_F(HotUpdate, AReleaseWithThePlayedBundlesBringsItsDatabaseAndLabel) {
  GameVersion release{"1.1\nspring", kShipped.bundles};
  release.bundles[0].inTimeUnload = true;
  release.Publish(site.Path());
  BundlePathUtils::SetSplitBundleInfo(Version::Parse("1.1"), -1, -1);  // but the phone plays 1.0
  for (int i = 0; i < 3000; ++i) GameVersion::Write(Saved("earlier"), {{std::to_string(i), ""}});
  Create().StateChanged = [&](BundleUpdateState state) {
    if (state == BundleUpdateState::CombineDiffs) DeleteFolder(Saved("earlier"));
  };
  EXPECT_EQ(Finish(), "done");
  EXPECT_FALSE(fs::exists(Saved("earlier.deleted-by-game1")));  // it might have left no room
  EXPECT_EQ(Requests(), "1.1/database.bundle 1.1/version.txt versions.txt");
  EXPECT_EQ(Played(), "1.1\nspring a0 b0 c0");
  EXPECT_EQ(ReadFile(Saved("database.bundle")), ReadFile(site / "1.1/database.bundle"));

  EXPECT_EQ(Update(), "done");
  EXPECT_EQ(Requests(), "versions.txt");
}

TEST_F(HotUpdate, TheVersionsTextDecides) {
  GameVersion{"0.9", {{"a", "old"}}}.Publish(site.Path());
  GameVersion{"1.0.0", kNext.bundles}.Publish(site.Path());
  kShipped.Publish(site.Path());
  const auto entry = [](std::string members) {
    return R"({"Platforms": [{"Token": "key", )" + members + "}]}";
  };
  const struct {
    std::string versions, outcome, played;
  } cases[] = {
      {"<html>", "ParseConfigrationFailed:", "1.0 a0 b0 c0"},
      {"{}", "NotFoundUpldatePlatform:", "1.0 a0 b0 c0"},
      {R"({"Platforms": null})", "NotFoundUpldatePlatform:", "1.0 a0 b0 c0"},
      {entry(R"("Version": "one")"), "VersionsFormatFailed:one", "1.0 a0 b0 c0"},
      {entry(R"("Version": "1.0.0", "Enable": false)"), "done", "1.0 a0 b0 c0"},
      {R"({"Enable": false, "Platforms": [{"Token": "key"}]})", "done", "1.0 a0 b0 c0"},
      {entry(R"("Version": "0.9")"), "done", "1.0 a0 b0 c0"},
      {entry(R"("Version": "0.9", "Backable": true)"), "done", "0.9 old"},
      {R"({"Platforms": [{"Tokens": ["x", "key"], "Version": "1.0.0"}, {"Token": "key"}]})", "done",
       "1.0.0 a0 b1 n1"},
  };
  for (const auto& [versions, expected, played] : cases) {
    BundlePathUtils::ClearExternalVersion();
    EXPECT_EQ(Update(versions), expected) << versions;
    EXPECT_EQ(Played(), played) << versions;
  }
  EXPECT_EQ(Requests().find("versions.txt"), std::string::npos);
  EXPECT_THROW(manager = Make<BundleUpdateManager>(""), std::invalid_argument);
}

TEST_F(HotUpdate, ResourceBases) {
  const struct {
    const char *path, *backup;
    int failures;
    const char* base;
  } cases[] = {{" ", "", 1, "http://s"},
               {" a/b/ ", "c", 2, "http://s/a/b"},
               {"a", "https://t//", 3, "https://t"},
               {"HTTP://t", "", 0, "http://s/HTTP://t"}};
  for (const auto& [path, backup, failures, base] : cases)
    EXPECT_EQ(
        (PlatformUpdateConfig{.RelativePath = path, .BackupPath = backup}.ResourceBase("http://s", failures)),
        base);
}

TEST_F(HotUpdate, TwoFailedFetchesCountOnceAndTheRetryUsesTheBackup) {
  kNext.Publish(site / "spare");
  const std::string failure =
      Update(R"({"Platforms": [{"Token": "key", "Version": "1.1", "BackupPath": "spare"}]})");
  EXPECT_TRUE(failure.starts_with("DownloadDBFailed:" + server.Url("1.1/"))) << failure;
  RunUntil([&] { return log.Count(LogKind::Error) == 2; });
  EXPECT_EQ(outcome, failure);
  EXPECT_EQ(Retry(), "done");
  EXPECT_EQ(Played(), "1.1 a0 b1 n1");
}

TEST_F(HotUpdate, EachFaultFailsAfterItsAttemptsAndTheRetryKeepsWhatIsVerified) {
  kNext.Publish(site.Path());
  const std::string bundle = OnServer("b1"), md5 = Md5Of("b1");
  const struct {
    std::string name;
    Fault fault;
    int attempts;
    std::string begins, ends, again;
  } cases[] = {
      {"versions.txt", Fault::Error, 3, "DownloadConfigrationFailed:", server.Url("versions.txt"),
       "1.1/database.bundle 1.1/version.txt b1 n1 versions.txt"},
      {bundle, Fault::Error, 3, "DownloadBundleFailed:HTTP 503", "\n" + md5, "b1"},
      {bundle, Fault::Cut, 4, "DownloadBundleFailed:", "\n" + md5, "b1"},  // tries with progress don't count
      {bundle, Fault::Alter, 1, "BundleValidateFailed:", md5, "b1"},
  };
  for (const auto& [name, fault, attempts, begins, ends, again] : cases) {
    BundlePathUtils::ClearExternalVersion();
    Spoil(name, fault, attempts);
    Create().Concurrent = 1;
    const std::string failure = Finish();
    EXPECT_TRUE(failure.starts_with(begins) && failure.ends_with(ends)) << failure;
    EXPECT_EQ(std::ranges::count(server.TakeRequests(), name, &Asked::name), attempts);
    EXPECT_EQ(Played(), "1.0 a0 b0 c0");
    EXPECT_EQ(Retry(), "done");
    EXPECT_EQ(Requests(), again);
  }
}

TEST_F(HotUpdate, ASilentServerFailsTheAttempt) {
  kNext.Publish(site.Path());
  Spoil(OnServer("b1"), Fault::Stall);
  Create().BundlePatience = .05;
  EXPECT_TRUE(Finish().starts_with("DownloadBundleFailed:Request timeout\n"));
}

TEST_F(HotUpdate, ABundleGoesOnWhereTheLineHasBrokenOffAlsoAtTheNextStart) {
  const std::string large(1 << 20, 'x');
  GameVersion{"1.1", {{"a", large}}}.Publish(site.Path());
  const std::string name = OnServer(large);
  server.Misbehave([&](const Asked& asked) {
    if (asked.name != name) return Fault::None;
    if (asked.count < 10) return asked.count % 2 ? Fault::Cut : Fault::Error;
    return asked.count == 10 ? Fault::Stall : Fault::None;
  });
  Create();
  Start();
  const auto lost = std::uint64_t(large.size() - (large.size() >> 6));
  RunUntil([&] { return manager->DownloadedBytes() == lost; });
  manager = nullptr;
  server.TakeRequests();
  EXPECT_EQ(Update(), "done");
  EXPECT_EQ(server.TakeRequests().back().from, std::int64_t(lost));
  EXPECT_EQ(Played(), "1.1 " + large);
}

TEST_F(HotUpdate, ARetryAfterARefusalFollowsTheOperatorToAnotherRelease) {
  const auto publishBroken = [&] {
    kNext.Publish(site.Path());
    fs::remove(site / OnServer("b1"));
    fs::remove(site / OnServer("n1"));
  };
  const std::string refused = "DownloadBundleFailed:HTTP 404\n";
  publishBroken();
  Create().Concurrent = 1;
  ASSERT_TRUE(Finish().starts_with(refused));
  server.TakeRequests();
  kNext.Publish(site.Path());
  EXPECT_EQ(Retry(), "done");
  EXPECT_EQ(Requests(), "b1 n1 versions.txt");

  BundlePathUtils::ClearExternalVersion();
  publishBroken();
  ASSERT_TRUE(Update().starts_with(refused));
  kThird.Publish(site.Path());
  states = "";
  EXPECT_EQ(Retry(), "done");
  EXPECT_EQ(states, "VersionCheck Downloading CombineDiffs UpdateCompleted ");
  EXPECT_EQ(Played(), "1.2 a2 b0 d2");

  BundlePathUtils::ClearExternalVersion();
  publishBroken();
  ASSERT_TRUE(Update().starts_with(refused));
  GameVersion{"1.1", kThird.bundles}.Publish(site.Path());  // replaces the broken release
  EXPECT_TRUE(Retry().starts_with(refused));
  EXPECT_EQ(Retry(), "done");
  EXPECT_EQ(Played(), "1.1 a2 b0 d2");

  BundlePathUtils::ClearExternalVersion();
  kNext.Publish(site.Path());
  ReplaceFile(site / OnServer("b1"), "<html>");  // so some servers answer for a missing file, with status 200
  ASSERT_EQ(Update(), "BundleValidateFailed:" + Md5Of("b1"));
  ReplaceFile(site / "versions.txt", R"({"Enable": false, "Platforms": [{"Token": "key"}]})");
  EXPECT_EQ(Retry(), "done");
  EXPECT_EQ(Played(), "1.0 a0 b0 c0");
}

TEST_F(HotUpdate, ALateAnswerToTheLastQuestionSkipsNoCheck) {
  kNext.Publish(site.Path());
  fs::remove(site / OnServer("b1"));
  BundleUpdateManager::Action first;
  Create().OnUpdateConfirm = [&](Version, Version, std::uint64_t, int, auto confirm) {
    if (!first) first = confirm;
    confirm();
  };
  manager->StateChanged = [&](BundleUpdateState state) {
    if (state == BundleUpdateState::VersionCheck && first) first();
  };
  ASSERT_TRUE(Finish().starts_with("DownloadBundleFailed:"));
  kThird.Publish(site.Path());
  EXPECT_EQ(Retry(), "done");
  EXPECT_EQ(Played(), "1.2 a2 b0 d2");
}

TEST_F(HotUpdate, FiveAtOnceAndStoppedRequestsLeaveTheirSuccessorsAlone) {
  GameVersion many{"1.1"};
  for (char c = 'a'; c < 'm'; ++c) many.bundles.push_back({std::string(1, c), std::string(200, c)});
  many.Publish(site.Path());
  server.Misbehave(
      [](const Asked& asked) { return asked.name.starts_with("bundles/") ? Fault::Stall : Fault::None; });
  Create();
  Start();
  RunUntil([&] { return manager->DownloadedBytes() == 5 * 100; });
  EXPECT_EQ(server.TakeRequests().size(), 3u + 5);

  // The retry asks for the same five before the stopped ones have ended.
  server.Misbehave({});
  manager->MaxRetryTime = 1;
  manager->SetFailed(BundleUpdateFailedState::Unknown, "");
  EXPECT_EQ(Retry(), "done");
  EXPECT_EQ(server.TakeRequests().size(), 12u);
  EXPECT_EQ(Played().find_first_of("!-"), std::string::npos);
}

TEST_F(HotUpdate, AFullDiskWhileReceiving) {
  kNext.Publish(site.Path());
  const std::string file = Saved("downloadingtemp/" + Md5Of("b1") + ".bundle");
  Create().Concurrent = 1;
  manager->OnUpdateConfirm = [&](Version, Version, std::uint64_t, int, auto confirm) {
    fs::create_directories(Saved("downloadingtemp"));
    fs::create_symlink("/dev/full", file);
    confirm();
  };
  EXPECT_EQ(Finish(), "DiskFull:exception\n" + Md5Of("b1"));
  fs::remove(file);
  Requests();
  EXPECT_EQ(Retry(), "done");
  EXPECT_EQ(Requests(), "b1");
}

TEST_F(HotUpdate, TheDiskRefusesTheRecordThatNothingDiffers) {
  kShipped.Publish(site.Path());
  fs::create_directories(Saved("splitbundleinfo.txt"));
  EXPECT_EQ(Update(), "CombineFailed:");
  fs::remove(Saved("splitbundleinfo.txt"));
  EXPECT_EQ(Retry(), "done");
  EXPECT_EQ(BundlePathUtils::GetSplitBundleInfo(), "vers:1.0, language:-1, cv:-1");
}

TEST_F(HotUpdate, KeepsWhatAnEarlierRunHasLeftIfItIsAsListed) {
  kNext.Publish(site.Path());
  const std::string damaged = Saved("downloadedtemp/" + Md5Of("b1") + ".bundle"),
                    abandoned = Saved("downloadedtemp/" + Md5Of("z") + ".bundle"),
                    unfinished = Saved("downloadingtemp/" + Md5Of("y") + ".bundle");
  ReplaceFile(Saved("downloadedtemp/" + Md5Of("n1") + ".bundle"), "n1");
  for (const std::string& path : {damaged, abandoned, unfinished}) ReplaceFile(path, "zz");
  BundleUpdateManager::Action confirm;
  Create().OnUpdateConfirm = [&](Version local, Version remote, std::uint64_t length, int count,
                                 auto callback) {
    outcome = fmt::format("{} {} {} {}", local.ToString(), remote.ToString(), length, count);
    confirm = callback;
  };
  EXPECT_EQ(Finish(), "1.0 1.1 2 2");
  for (const std::string& path : {damaged, abandoned, unfinished}) EXPECT_FALSE(fs::exists(path)) << path;
  Requests();
  confirm();
  confirm();
  EXPECT_EQ(Retry(), "done");
  EXPECT_EQ(Requests(), "b1");
  EXPECT_EQ(Played(), "1.1 a0 b1 n1");
}

TEST_F(HotUpdate, WhatACompletionThrowsFailsTheStep) {
  kNext.Publish(site.Path());
  Create().OnUpdateConfirm = [](Version, Version, std::uint64_t, int, auto) {
    throw std::runtime_error("no");
  };
  EXPECT_EQ(Finish(), "Unknown:");
  manager->OnUpdateConfirm = nullptr;
  EXPECT_EQ(Retry(), "done");
}

TEST_F(HotUpdate, TheOwnerMayLetTheManagerGoAtAnyTime) {
  Create("no JSON");
  Start();
  manager = nullptr;  // with its first step queued
  app.Run(2);
  EXPECT_EQ(outcome, "");

  kNext.Publish(site.Path());
  Spoil(OnServer("b1"), Fault::Alter);
  Create().OnFailed = [this](BundleUpdateFailedState, std::string_view) { manager = nullptr; };
  Start();
  RunUntil([] { return !SceneObject::Find("Timer"); });
  EXPECT_EQ(Played(), "1.0 a0 b0 c0");
}

TEST_F(HotUpdate, ComesBackFromBelowThePackagedVersion) {
  GameVersion{"0.9", {{"a", "old"}}}.Publish(site.Path());
  for (const bool isSeparate : {true, false}) {
    for (const auto& [version, played] : {std::pair{kShipped, "1.0 a0 b0 c0"}, {kNext, "1.1 a0 b1 n1"}}) {
      BundlePathUtils::ClearExternalVersion();
      Create(R"({"Platforms": [{"Token": "key", "Version": "0.9", "Backable": true}]})");
      ASSERT_EQ(Finish(), "done");
      ASSERT_EQ(Played(), "0.9 old");
      version.Publish(site.Path());
      Create().IsRemoveSeparatePackage() = isSeparate;
      EXPECT_EQ(Finish(), "done");
      EXPECT_EQ(Played(), played) << isSeparate;
    }
  }
}

TEST_F(HotUpdate, AWithdrawnVersionIsPlayedOn) {
  kNext.Publish(site.Path());
  ASSERT_EQ(Update(), "done");
  kShipped.Publish(site.Path());
  fs::remove_all(site / "1.1");
  Requests();
  EXPECT_EQ(Update(), "done");
  EXPECT_EQ(Requests(), "versions.txt");

  for (int start = 0; start < 2; ++start) {  // asks each time for what another language may need
    Create().LanguageTextPackage() = 10;
    EXPECT_EQ(Finish(), "done");
    EXPECT_TRUE(Requests().starts_with("1.1/"));
    EXPECT_EQ(Played(), "1.1 a0 b1 n1");
  }

  for (const auto& [versionText, outcome] : {std::pair{"<html>", "done"}, {"1.1", "ParseDBFailed:"}}) {
    ReplaceFile(site / "1.1/database.bundle", "<html>");
    ReplaceFile(site / "1.1/version.txt", versionText);
    Create().LanguageTextPackage() = 10;
    EXPECT_EQ(Finish(), outcome);
    EXPECT_EQ(Played(), "1.1 a0 b1 n1");
  }
}

TEST_F(HotUpdate, ADownloadedDatabaseThatCannotBeReadGivesWayToThePackagedOne) {
  kNext.Publish(site.Path());
  ReplaceFile(Saved("database.bundle"), "no archive");
  ReplaceFile(Saved("version.txt"), "1.0.5");
  EXPECT_EQ(Update(), "done");
  EXPECT_EQ(Played(), "1.1 a0 b1 n1");
}

TEST_F(HotUpdate, ARenamedBundleIsFetchedAgain) {
  GameVersion{"1.1", {{"a", "a0"}, {"renamed", "b0"}}}.Publish(site.Path());
  EXPECT_EQ(Update(), "done");
  EXPECT_EQ(Played(), "1.1 a0 b0");
}

TEST_F(HotUpdate, APackagedBundleThatWasDroppedComesBack) {
  GameVersion{"1.1", {{"a", "a0"}, {"b", "b0"}}}.Publish(site.Path());
  EXPECT_EQ(Update(), "done");
  EXPECT_EQ(Played(), "1.1 a0 b0");
  GameVersion{"1.2", kShipped.bundles}.Publish(site.Path());
  EXPECT_EQ(Update(), "done");
  EXPECT_EQ(Played(), "1.2 a0 b0 c0");
}

TEST_F(HotUpdate, SplitBundlesFollowThePlayersLanguage) {
  const auto publish = [&](std::string number, std::string english) {
    GameVersion{number, {Split("en", english, 10, 10), Split("cn", "cn", 40, 40), Split("ja", "ja", 22, -1)}}
        .Publish(site.Path());
  };
  const auto play = [&](int language) {
    Create().LanguageTextPackage() = language;
    manager->LanguageMusicPackage() = language;
    EXPECT_EQ(Finish(), "done");
    return Played();
  };
  publish("1.1", "en1");
  EXPECT_EQ(play(10), "1.1 en1 - ja");
  EXPECT_EQ(play(40), "1.1 en1 cn ja");
  publish("1.2", "en2");
  EXPECT_EQ(play(40), "1.2 - cn ja");
  EXPECT_EQ(play(10), "1.2 en2 cn ja");
}

TEST_F(HotUpdate, AnotherLanguageIsFetchedWhereThePackagesCopyIsTooOld) {
  GameVersion{"1.0", {Split("en", "en0", 10, 10), Split("cn", "cn0", 40, 40)}}.Ship();
  GameVersion{"1.1", {Split("en", "en1", 10, 10), Split("cn", "cn1", 40, 40)}}.Publish(site.Path());
  for (const auto& [language, played] : {std::pair(10, "1.1 en1 cn0!"), {40, "1.1 en1 cn1"}}) {
    Create().IsRemoveSeparatePackage() = false;
    manager->LanguageTextPackage() = manager->LanguageMusicPackage() = language;
    EXPECT_EQ(Finish(), "done");
    EXPECT_EQ(Played(), played);
  }
}

TEST_F(HotUpdate, ChangedBundlesUnderTheNumberThatIsPlayedBringTheirDatabase) {
  const auto release = [](std::string name, std::string bytes) {
    return GameVersion{"1.0", {{name, bytes}, Split("en", "en", 10, 10), Split("cn", "cn", 40, 40)}};
  };
  const auto play = [&](int language) {
    Create().LanguageTextPackage() = language;
    manager->LanguageMusicPackage() = language;
    EXPECT_EQ(Finish(), "done");
    return Played();
  };
  release("b", "b1").Publish(site.Path());  // 1.0 was shipped with other bundles
  EXPECT_EQ(play(10), "1.0 b1 en -");
  release("c", "c0").Publish(site.Path());  // c0 is the packaged bundle
  EXPECT_EQ(play(40), "1.0 c0 en cn");

  // Where only a language is missing, the database stays.
  fs::remove(Saved("bundles/en.bundle"));
  const auto installed = fs::last_write_time(Saved("database.bundle"));
  EXPECT_EQ(play(10), "1.0 c0 en cn");
  EXPECT_EQ(fs::last_write_time(Saved("database.bundle")), installed);
}

TEST_F(HotUpdate, ASplitBundleThatHasGoneComesBack) {
  GameVersion{"1.1", {{"a", "a0"}, Split("en", "en", 10, 10), Split("cn", "cn", 40, 40)}}.Publish(
      site.Path());
  for (const bool isSeparate : {true, false}) {
    fs::remove(Saved("bundles/en.bundle"));
    DownloadsCheck::Forget();
    DownloadsCheck::SuspectAll();  // as after a start that failed without the bundle
    Create().IsRemoveSeparatePackage() = isSeparate;
    manager->LanguageTextPackage() = manager->LanguageMusicPackage() = 10;
    EXPECT_EQ(Finish(), "done");
    EXPECT_EQ(Played(), "1.1 a0 en -");
  }
  DownloadsCheck::Forget();
}

TEST_F(HotUpdate, SoDoesOneThatThePackageListsButCameWithout) {
  const GameVersion version{"1.0", {{"a", "a0"}, Split("ja", "ja", 22, -1)}};
  version.Ship();
  fs::remove(GetFolders().packaged + "/bundles/ja.bundle");
  version.Publish(site.Path());
  for (int start = 0; start < 2; ++start) {
    DownloadsCheck::SuspectAll();
    EXPECT_EQ(Update(), "done");
    EXPECT_EQ(Played(), "1.0 a0 ja");
    fs::remove(Saved("bundles/ja.bundle"));
  }
  DownloadsCheck::Forget();
}

TEST_F(HotUpdate, ASplitBundleThatWasLeftOutIsFetchedWhenEverybodyNeedsIt) {
  GameVersion{"1.1", {{"a", "a1"}, Split("en", "en", 10, 10)}}.Publish(site.Path());
  EXPECT_EQ(Update(), "done");
  EXPECT_EQ(Played(), "1.1 a1 -");
  GameVersion{"1.2", {{"a", "a2"}, {"en", "en"}}}.Publish(site.Path());
  EXPECT_EQ(Update(), "done");
  EXPECT_EQ(Played(), "1.2 a2 en");
}

TEST_F(HotUpdate, ABrokenReleaseIsRefusedUntilItIsMended) {
  kNext.Publish(site.Path());
  const auto database = [](std::string name, std::vector<std::string> md5s, std::vector<int> preloads = {}) {
    const auto table = Make<BundleUpdateDatabase>();
    table->Size.resize(md5s.size());
    table->MD5 = md5s;
    const auto bundles = MakeDatabase({{name, "x"}, {"y", "y"}});
    bundles->preloads = preloads;
    return PackArchive(
        {{"database.data", SaveDataAsset(*bundles)}, {"UpdateDatabase.data", SaveDataAsset(*table)}});
  };
  const std::string x = Md5Of("x"), y = Md5Of("y");
  const std::pair<const char*, std::vector<std::string>> broken[] = {
      {"1.1/database.bundle",
       {"no archive", PackArchive({}), database("../version", {x, y}), database("x", {x, x}),
        database("x", {x, y, Md5Of("z")}), database("x", {"../../" + x.substr(6)}),
        database("x", {std::string(32, 'A')}), database("x", {x, y}, {2})}},
      {"1.1/version.txt", {"99.0", "", "<html>"}}};
  for (const auto& [file, contents] : broken) {
    const std::string sound = ReadFile(site / file).value();
    for (const std::string& bytes : contents) {
      ReplaceFile(site / file, bytes);
      EXPECT_EQ(Update(), "ParseDBFailed:") << file << bytes.size();
      EXPECT_EQ(Played(), "1.0 a0 b0 c0");
    }
    ReplaceFile(site / file, sound);
  }
  EXPECT_EQ(Retry(), "done");
  EXPECT_EQ(Played(), "1.1 a0 b1 n1");

  kThird.Publish(site.Path());
  ReplaceFile(site / "1.2/database.bundle", "no archive");
  ASSERT_EQ(Update(), "ParseDBFailed:");
  GameVersion{"1.3", kThird.bundles}.Publish(site.Path());  // replaces the broken release
  EXPECT_EQ(Retry(), "done");
  EXPECT_EQ(Played(), "1.3 a2 b0 d2");
  EXPECT_THROW((GameVersion{"2.0", {{"a", "same"}, {"b", "same"}}}.Publish(site.Path())), std::runtime_error);
}

// A folder in the place of a bundle stops the installation after its first move.
class Interrupted : public HotUpdate {
 protected:
  void SetUp() override {
    kNext.Publish(site.Path());
    fs::create_directories(obstacle);
    ASSERT_EQ(Update(), "CombineFailed:");
    ASSERT_EQ(Played(), "1.0 a0 b1! c0");
  }
  const std::string obstacle = Saved("bundles/ui/new.bundle");
};

TEST_F(Interrupted, ARetryGoesOn) {
  fs::remove(obstacle);
  EXPECT_EQ(Retry(), "done");
  EXPECT_EQ(Played(), "1.1 a0 b1 n1");
}

TEST_F(Interrupted, TheNextStartGoesOn) {
  fs::remove(obstacle);
  DownloadsPlan::Recover();
  EXPECT_EQ(Played(), "1.1 a0 b1 n1");
  EXPECT_EQ(BundlePathUtils::GetSplitBundleInfo(), "vers:1.1, language:-1, cv:-1");
}

TEST_F(Interrupted, AStartThatCannotGoOnClearsTheDownloads) {
  DownloadsPlan::Recover();
  EXPECT_EQ(Played(), "1.0 a0 b0 c0");
  EXPECT_EQ(Update(), "done");
  EXPECT_EQ(Played(), "1.1 a0 b1 n1");
}

TEST_F(HotUpdate, AnotherPackagedGameOfTheSameNumberHasNoUseForTheDownloads) {
  kNext.Publish(site.Path());
  ASSERT_EQ(Update(), "done");
  EXPECT_FALSE(DownloadsPlan::Recover());
  GameVersion{"1.0", {{"a", "another"}}}.Ship();  // 1.1 has relied on the old one
  EXPECT_TRUE(DownloadsPlan::Recover());
  EXPECT_EQ(Played(), "1.0 another");
}

// As when the player quits during an installation, which goes on to its end, and starts again at once.
TEST_F(HotUpdate, TwoProgramsMayCarryOutOnePlan) {
  DownloadsPlan plan;
  for (int i = 0; i < 500; ++i) {
    const std::string name = std::to_string(i);
    plan.moves.push_back({"downloadedtemp/" + name, "bundles/" + name});
    GameVersion::Write(GetFolders().persistent, {{plan.moves.back().from, name}});
  }
  plan.Write();
  const auto carryOut = [] { return Guarded(DownloadsPlan::CarryOut); };
  auto other = std::async(std::launch::async, carryOut);
  EXPECT_TRUE(carryOut());
  EXPECT_TRUE(other.get());
  for (const auto& [from, to] : plan.moves) EXPECT_TRUE(fs::exists(Saved(to)));
}

TEST_F(Interrupted, AClearingReplacesThePlanAndOutlivesTheProgram) {
  fs::remove(obstacle);
  DownloadsPlan::WriteClearing();
  DownloadsPlan::Recover();
  EXPECT_EQ(Played(), "1.0 a0 b0 c0");
}

}  // namespace
}  // namespace Engine::Bundle::Update
