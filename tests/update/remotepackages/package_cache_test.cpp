#include <gtest/gtest.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <future>
#include <mutex>

#include "base/bytes.h"
#include "platform/device/disk.h"
#include "support/not_root.h"
#include "update/remotepackages/folder_plan.h"
#include "update/remotepackages/package_site.h"

using namespace RemotePackage;
using platform::ReadFile, platform::ReplaceFile;

namespace {

struct Flushes {
  std::mutex mutex;
  std::vector<std::string> paths;  // in order
  std::shared_future<void> slowDisk;  // what is unpacked waits for it

  std::optional<std::ptrdiff_t> IndexOf(const std::string& path) {  // also of its draft "PATH.1-2.new"
    const std::lock_guard lock(mutex);
    const auto found = std::ranges::find_if(
        paths, [&](const auto& flushed) { return flushed == path || flushed.starts_with(path + "."); });
    return found == paths.end() ? std::nullopt : std::optional(found - paths.begin());
  }
} flushes;

}  // namespace

extern "C" int fsync(int file) {  // stands before the system's own
  const std::string path = std::filesystem::read_symlink("/proc/self/fd/" + std::to_string(file));
  std::unique_lock lock(flushes.mutex);
  flushes.paths.push_back(path);
  const std::shared_future<void> slowDisk = flushes.slowDisk;
  lock.unlock();
  if (slowDisk.valid() && path.find("_temp/") != path.npos) slowDisk.wait_for(std::chrono::seconds(20));
  return int(::syscall(SYS_fsync, file));
}

namespace {

struct Cache : testing::Test, PackageSite {
  Cache() { Publish("1", {{"ui/a.bundle"}, {"b.bundle"}, {"pair.bytes", {"p/x.bundle", "y.bundle"}}}); }
  void LoadAll() {
    for (const char* path : {"ui/a.bundle", "b.bundle", "p/x.bundle", "y.bundle"})
      ASSERT_NE(Load(path), "none");
    manager->AwaitSaves();
  }
  std::optional<PackageError> Finish(const PackageInfo& package, std::string_view bytes) {
    ReplaceFile(Cached(package.Path), bytes);
    return manager->HandleSeparatPackage(package);
  }
  static std::string Packed(std::initializer_list<const char*> names) {
    std::string bytes;
    platform::Put(bytes, std::uint16_t(names.size()));
    for (const char* name : names) {
      platform::PutString(bytes, name);
      platform::Put(bytes, std::int32_t(1));
      bytes += '!';
    }
    return bytes;
  }
};

TEST_F(Cache, ASecondStartAsksForNothing) {
  ReplaceFile(Cached("stray/file"), "of no version");
  ASSERT_TRUE(Initialise());
  LoadAll();
  EXPECT_EQ(Requests(), "1/ABConfig.bytes abs/ui/a.bundle abs/b.bundle abs/pair.bytes ");
  EXPECT_EQ(CachedFiles(), "b.bundle p p/x.bundle pair.bytes pair.bytes.sums ui ui/a.bundle y.bundle ");
  EXPECT_EQ(ReadFile(Cached("pair.bytes")), "");
  EXPECT_EQ(ReadFile(Cached("downloaded_flags.bytes")), std::string("\3\0\0\0\0\0\0\0\1\0\0\0\2\0\0\0", 16));

  NewManager();
  ASSERT_TRUE(Initialise());
  LoadAll();
  EXPECT_EQ(Requests(), "");
}

TEST_F(Cache, BundlesAreOnTheDiskBeforeTheirPackageCountsAsUnpacked) {
  Initialise();
  Load("y.bundle");
  const auto sums = flushes.IndexOf(Cached("pair.bytes.sums"));
  for (const char* name : {"pair_temp/p/x.bundle", "pair_temp/y.bundle", "p"}) {
    const auto earlier = flushes.IndexOf(Cached(name));
    EXPECT_TRUE(earlier && sums && *earlier < *sums) << name;
  }

  platform::FlushFoldersOf({Cached("p/x.bundle")}, Cached(""));
  EXPECT_FALSE(flushes.IndexOf(phone.Path()));  // the folders above may be closed to us
}

TEST_F(Cache, AStopAwaitsOneBundleOfAPackageAndLeavesWhatAKillWould) {
  Initialise();
  std::promise<void> stopped;
  const std::stop_callback onStop(manager->stop.get_token(), [&] { stopped.set_value(); });
  flushes.slowDisk = stopped.get_future().share();
  Ask("y.bundle");
  RunUntil([&] { return flushes.IndexOf(Cached("pair_temp/p/x.bundle")).has_value(); });
  manager->StopAll();
  EXPECT_EQ(CachedFiles(), "p p/x.bundle pair.bytes pair_temp pair_temp/p pair_temp/y.bundle ");
  EXPECT_EQ(Load("y.bundle"), "y.bundle");
  EXPECT_EQ(CachedFiles(), "p p/x.bundle pair.bytes pair.bytes.sums y.bundle ");
}

TEST_F(Cache, ANewVersionKeepsWhatIsUnchangedUnderItsNewId) {
  Initialise();
  LoadAll();
  Publish("2", {{"pair.bytes", {"p/x.bundle", "y.bundle"}},
                {"new.bundle"},
                {.path = "ui/a.bundle", .edition = "2"},
                {"b.bundle"}});
  std::string seen;
  manager->OnVersionChanged = [&] { seen = manager->LocalVersion(); };
  Requests();
  ASSERT_TRUE(Initialise("2"));
  EXPECT_EQ(seen, "2");
  EXPECT_EQ(CachedFiles(), "b.bundle p p/x.bundle pair.bytes pair.bytes.sums y.bundle ");
  EXPECT_FALSE(manager->IsABDownloaed("new.bundle"));
  LoadAll();
  EXPECT_EQ(Load("ui/a.bundle"), "ui/a.bundle2");
  EXPECT_EQ(Requests(), "2/ABConfig.bytes abs/ui/a.bundle ");
}

TEST_F(Cache, AChangeOfVersionThatWasCutOffIsEndedByTheNextStart) {
  Initialise();
  LoadAll();
  const TemporaryFolder before;
  const auto copy = [](const std::string& from, const std::string& to) {
    std::filesystem::remove_all(to);
    std::filesystem::copy(from, to, std::filesystem::copy_options::recursive);
  };
  copy(manager->CacheDir, before / "cache");
  Publish("2", {{"new.bundle"}, {"b.bundle"}, {"ui/a.bundle"}, {"pair.bytes", {"p/x.bundle", "y.bundle"}}});
  Initialise("2");
  FolderPlan plan;
  for (const char* name : {"version.txt", "ABConfig.bytes", "ABConfig.bytes.sums", "downloaded_flags.bytes"})
    plan.files[name] = ReadFile(Cached(name)).value();

  NewManager();
  copy(before / "cache", manager->CacheDir);
  plan.Write(manager->CacheDir);
  Requests();
  Initialise("2");
  LoadAll();
  EXPECT_EQ(Requests(), "");
}

TEST_F(Cache, NothingSurvivesWithoutTheOldIndexOrWhenTheOwnerSaysSo) {
  for (const bool clearAll : {false, true}) {
    Initialise();
    Load("b.bundle");
    Publish("2", {{"b.bundle"}});
    manager->VersionChangeClearAll = clearAll;
    if (!clearAll) ReplaceFile(Cached("ABConfig.bytes"), "cut");
    Initialise("2");
    EXPECT_EQ(CachedFiles(), "");
    EXPECT_FALSE(manager->IsABDownloaed("b.bundle"));
  }
  EXPECT_EQ(log.Count(platform::LogKind::Warning), 1);
}

TEST_F(Cache, WhateverHasSufferedIsFetchedAnewAndNothingElse) {
  const struct {
    const char *file, *requests;
  } cases[] = {
      {"ui/a.bundle", "abs/ui/a.bundle "},          {"y.bundle", "abs/pair.bytes "},
      {"pair.bytes.sums", "abs/pair.bytes "},       {"ABConfig.bytes", "1/ABConfig.bytes "},
      {"ABConfig.bytes.sums", "1/ABConfig.bytes "}, {"version.txt", "1/ABConfig.bytes "},
      {"downloaded_version_names.bytes", ""},
  };
  Initialise();
  LoadAll();
  for (const auto& [file, requests] : cases) {
    const std::string whole = ReadFile(Cached(file)).value();
    std::string altered = whole;
    altered.back() ^= 1;
    for (const std::string& bytes : {altered, std::string(), std::string("gone")}) {
      SCOPED_TRACE(fmt::format("{}: {} of {} bytes", file, bytes.size(), whole.size()));
      ReplaceFile(Cached(file), bytes);
      if (bytes == "gone") std::filesystem::remove(Cached(file));
      NewManager();
      Requests();
      ASSERT_TRUE(Initialise());
      LoadAll();
      const bool isUnchecked = bytes != altered && std::string_view(file) == "pair.bytes.sums";
      EXPECT_EQ(Requests(), isUnchecked ? "" : requests);
      EXPECT_EQ(ReadFile(Cached("ui/a.bundle")), BundleBytes("ui/a.bundle"));
    }
  }
}

TEST_F(Cache, CutFlagsCountAsFarAsTheyGo) {
  Initialise();
  LoadAll();
  ReplaceFile(Cached("downloaded_flags.bytes"), std::string("\2\0\0\0\1\0\0\0\xFF", 9));
  NewManager();
  Initialise();
  EXPECT_TRUE(manager->IsABDownloaed("b.bundle"));
  EXPECT_FALSE(manager->IsABDownloaed("ui/a.bundle"));
}

TEST_F(Cache, APackageThatIsAsListedAndDoesNotOpenIsFetchedAnewOnceAStart) {
  ReplaceFile(served / "abs/b.bundle", "no bundle");
  RemoteResConfig index;
  index.AddRemotePackage(
      {.Path = "b.bundle", .Size = 9, .Crc = PackageUtils::StreamCrc(served / "abs/b.bundle")});
  ReplaceFile(served / "1/ABConfig.bytes", index.ToBytes());
  for (const char* requests :
       {"1/ABConfig.bytes abs/b.bundle abs/b.bundle ", "1/ABConfig.bytes abs/b.bundle "}) {
    NewManager();
    Initialise();
    for (int i = 0; i < 3; ++i) EXPECT_EQ(Load("b.bundle"), "none");
    EXPECT_EQ(Requests(), requests);
  }
}

TEST_F(Cache, AnIndexThatContradictsTheServerIsAskedForAnewAtTheNextStart) {
  const std::string right = ReadFile(served / "1/ABConfig.bytes").value();
  const struct {
    const char *what, *asked;
    void (*spoil)(PackageInfo& package);
  } cases[] = {
      {"check value", "b.bundle", [](PackageInfo& package) { ++package.Crc; }},
      {"length", "b.bundle", [](PackageInfo& package) { ++package.Size; }},
      {"path", "b.bundlex", [](PackageInfo& package) { package.Path += "x"; }},
      {"absent", "b.bundle", [](PackageInfo& package) { package.Path = "another"; }},
  };
  for (const auto& [what, asked, spoil] : cases) {
    SCOPED_TRACE(what);
    RemoteResConfig wrong;
    const auto index = RemoteResConfig::From(right);
    for (PackageInfo package : index->PackageList()) {
      if (package.Path == "b.bundle") spoil(package);
      wrong.AddRemotePackage(package);
    }
    ReplaceFile(served / "1/ABConfig.bytes", wrong.ToBytes());
    manager->ClearCache();
    NewManager();
    Initialise();
    ASSERT_EQ(Load("ui/a.bundle"), "ui/a.bundle");
    EXPECT_NE(Load(asked), "b.bundle");

    for (const bool answers : {false, true}) {
      std::filesystem::remove(served / "1/ABConfig.bytes");
      if (answers) ReplaceFile(served / "1/ABConfig.bytes", right);
      NewManager();
      Requests();
      ASSERT_TRUE(Initialise());
      EXPECT_EQ(Load("ui/a.bundle"), "ui/a.bundle");
      EXPECT_EQ(Requests(), "1/ABConfig.bytes ");
    }
    EXPECT_EQ(Load("b.bundle"), "b.bundle");
    NewManager();
    Requests();
    Initialise();
    EXPECT_EQ(Requests(), "");
  }
}

TEST_F(Cache, AnIndexThatIsMissingDamagedOrSilentAnswersFalse) {
  ReplaceFile(served / "damaged/ABConfig.bytes", "\1\2\3");
  EXPECT_FALSE(Initialise("missing"));
  EXPECT_FALSE(Initialise("damaged"));
  manager->AsyncDownloadTimeout = 0.05f;
  server.Misbehave([](const auto&) { return Fault::Stall; });
  EXPECT_FALSE(Initialise("1"));
  EXPECT_EQ(log.Count(platform::LogKind::Error), 3);
  EXPECT_EQ(manager->LocalVersion(), "");
}

TEST_F(Cache, AfterClearCacheNothingCountsAsDownloaded) {
  Initialise();
  LoadAll();
  manager->ClearCache();
  EXPECT_FALSE(manager->IsABDownloaed("y.bundle"));
  EXPECT_EQ(Load("y.bundle"), "y.bundle");
}

TEST_F(Cache, FoldersOfAnotherUserGiveWay) {
  namespace fs = std::filesystem;
  ReplaceFile(Cached("ui/of/root"), "");
  fs::permissions(Cached("ui"), fs::perms::owner_write, fs::perm_options::remove);
  const platform::NotRoot user({served.Path(), phone.Path()});
  Initialise();
  LoadAll();
}

TEST_F(Cache, NoFlagIsSavedLateNorLost) {
  for (int i = 0; i < 5; ++i) {
    Initialise();
    Load("b.bundle");
    NewManager();
    Initialise();
    EXPECT_TRUE(manager->IsABDownloaed("b.bundle"));
    Load("ui/a.bundle");
    manager->ClearCache();
    NewManager();
    EXPECT_FALSE(std::filesystem::exists(manager->CacheDir));
  }
}

TEST_F(Cache, FinishingFailsWithItsCodeAndLeavesNothingHalfDone) {
  const PackageInfo packed{.Path = "plain", .Packed = true};
  EXPECT_EQ(manager->HandleSeparatPackage(packed)->errorCode, 80);
  EXPECT_EQ(manager->HandleSeparatPackage({.Path = "a/../plain"})->errorCode, 80);
  EXPECT_EQ(Finish(packed, "other bytes")->errorCode, 90);
  EXPECT_EQ(CachedFiles(), "");

  manager->CRCValidate = false;
  ReplaceFile(phone / "outside", "mine");
  EXPECT_EQ(Finish(packed, Packed({"good", "../outside"}))->errorCode, 81);
  EXPECT_EQ(CachedFiles(), "");
  EXPECT_EQ(ReadFile(phone / "outside"), "mine");

  EXPECT_FALSE(Finish(packed, Packed({"good"})));  // its name lacks ".bytes" to make the folder's of
  EXPECT_EQ(CachedFiles(), "good plain plain.sums ");
  manager->PackagePacker = nullptr;
  EXPECT_EQ(Finish(packed, "kept")->errorCode, 120);
  EXPECT_EQ(ReadFile(Cached("plain")), "kept");
}

}  // namespace
