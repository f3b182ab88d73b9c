#include <gtest/gtest.h>

#include "base/bytes.h"
#include "update/remotepackages/package_site.h"

using namespace RemotePackage;
using platform::ReadFile, platform::ReplaceFile;

namespace {

struct Cache : testing::Test, PackageSite {
  Cache() { Publish("1", {{"ui/a.bundle"}, {"b.bundle"}, {"pair.bytes", {"p/x.bundle", "y.bundle"}}}); }
  void LoadAll() {
    for (const char* path : {"ui/a.bundle", "b.bundle", "p/x.bundle", "y.bundle"})
      ASSERT_NE(Load(path), "none");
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
  EXPECT_EQ(CachedFiles(), "b.bundle p p/x.bundle pair.bytes ui ui/a.bundle y.bundle ");
  EXPECT_EQ(ReadFile(Cached("pair.bytes")), "");
  EXPECT_EQ(ReadFile(Cached("downloaded_flags.bytes")), std::string("\3\0\0\0\0\0\0\0\1\0\0\0\2\0\0\0", 16));

  NewManager();
  ASSERT_TRUE(Initialise());
  LoadAll();
  EXPECT_EQ(Requests(), "");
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
  EXPECT_EQ(CachedFiles(), "b.bundle p p/x.bundle pair.bytes y.bundle ");
  EXPECT_FALSE(manager->IsABDownloaed("new.bundle"));
  LoadAll();
  EXPECT_EQ(Load("ui/a.bundle"), "ui/a.bundle2");
  EXPECT_EQ(Requests(), "2/ABConfig.bytes abs/ui/a.bundle ");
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

TEST_F(Cache, CutBookkeepingCountsAsEmptyAndTheIndexIsFetchedAgain) {
  Initialise();
  LoadAll();
  for (const char* name : {"downloaded_flags.bytes", "downloaded_version_names.bytes", "ABConfig.bytes"})
    ReplaceFile(Cached(name), std::string("\2\0\0\0\1\0\0\0\xFF", 9).substr(0, name[11] == 'f' ? 9 : 5));
  NewManager();
  Requests();
  ASSERT_TRUE(Initialise());
  EXPECT_EQ(Requests(), "1/ABConfig.bytes ");
  EXPECT_FALSE(manager->IsABDownloaed("b.bundle"));
  EXPECT_EQ(ReadFile(Cached("downloaded_version_names.bytes")), std::string("\1\0\0\0\16ABConfig.bytes", 19));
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

  EXPECT_FALSE(Finish(packed, Packed({"good"})));  // its name has no ".bytes" to make the folder's of
  EXPECT_EQ(CachedFiles(), "good plain ");
  manager->PackagePacker = nullptr;
  EXPECT_EQ(Finish(packed, "kept")->errorCode, 120);
  EXPECT_EQ(ReadFile(Cached("plain")), "kept");
}

}  // namespace
