// Damaged downloads are cleared; faults that a release was published with are not.
#include "assets/bundle/downloads_check.h"

#include <filesystem>

#include "assets/bundle/downloads_plan.h"
#include "base/files.h"
#include "small_game.h"

namespace Engine::Bundle {
namespace {

// Plays a player who has downloaded a newer release over the packaged game. The packaged files are
// written first, then the bundles are changed and written again as the release, so the two
// databases describe different contents.
class Downloads : public SmallGame {
 protected:
  Downloads() {
    WriteBundles(GetFolders().packaged, bundles);
    for (const char* name : {"texts", "town"}) Packed(name).archive = PackArchive({{"motto.txt", "newer"}});
    Packed("camp").archive = "no archive";  // published in this state
    // Listed in the release's database but left out of the copying below, so it stands for a
    // bundle that was not downloaded.
    bundles.push_back(BundleOf({.name = "french", .languageTextPackage = 14}, {{"fr.txt", "never came"}}));
    TemporaryFolder release;
    WriteBundles(release.Path(), bundles);
    for (const char* name : {"texts", "town", "camp"})
      ReplaceFile(Downloaded(name), *ReadFile(release / "bundles/" + name + ".bundle"));
    ReplaceFile(GetFolders().persistent + "/database.bundle", *ReadFile(release / "database.bundle"));
    // The state of the check is static and would otherwise leak from one test into the next.
    DownloadsCheck::Forget();
  }
  ~Downloads() override { DownloadsCheck::Forget(); }

  static std::string Downloaded(const std::string& name) {
    return GetFolders().persistent + "/bundles/" + name + ".bundle";
  }
  // Whether the next start drops the downloads for the packaged game.
  static bool IsCleared() {
    while (DownloadsCheck::IsRunning()) std::this_thread::yield();
    // The check has to finish first, since its findings decide what the plan does. A missing
    // downloaded database is the sign that the downloads were dropped.
    DownloadsPlan::CarryOut();
    return !ReadFile(GetFolders().persistent + "/database.bundle");
  }
};

TEST_F(Downloads, AReleasesOwnFaultStays) {
  Install();
  TextOf("camp");
  TextOf("fr");
  DownloadsCheck::SuspectAll();
  EXPECT_FALSE(IsCleared() || DownloadsCheck::HasFoundDamage());
}

TEST_F(Downloads, ADamagedBundleIsFoundByTheLoadThatNeedsIt) {
  std::string bytes = *ReadFile(Downloaded("texts"));
  // Flips one bit and keeps the size, so the contents must be compared to notice it.
  bytes.back() ^= 1;
  ReplaceFile(Downloaded("texts"), bytes);
  Install();
  TextOf("motto");
  EXPECT_TRUE(IsCleared());
}

TEST_F(Downloads, SoIsOneThatHasGone) {
  std::filesystem::remove(Downloaded("town"));
  Install();
  DownloadsCheck::SuspectAll();
  EXPECT_TRUE(IsCleared());
}

TEST_F(Downloads, BundlesThatDoNotFitThePackagedDatabaseAreFoundToo) {
  // The packaged database now applies to bundles that came with the newer release.
  std::filesystem::remove(GetFolders().persistent + "/database.bundle");
  Install();
  DownloadsCheck::SuspectAll();
  EXPECT_TRUE(IsCleared() && DownloadsCheck::HasFoundDamage());
}

TEST_F(Downloads, ARefusedDatabaseGivesWay) {
  std::filesystem::resize_file(GetFolders().persistent + "/database.bundle", 100);
  EXPECT_THROW(Install(), ArchiveError);
  EXPECT_TRUE(IsCleared());
}

}  // namespace
}  // namespace Engine::Bundle
