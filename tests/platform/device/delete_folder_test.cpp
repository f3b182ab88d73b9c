#include "platform/device/delete_folder.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <future>

#include "base/files.h"
#include "base/temporary_folder.h"
#include "platform/device/background.h"
#include "platform/device/disk.h"
#include "support/not_root.h"

namespace platform {
namespace {

namespace fs = std::filesystem;

TEST(DeletedFolder, LeavesItsPlaceAlsoWhereItHoldsWhatCannotBeDeleted) {
  const TemporaryFolder home;
  const NotRoot user({home.Path()});
  const std::string folder = home / "bundles", locked = "/ui/town", other = home / "bundles.older";
  ReplaceFile(other, "");
  for (const int left : {1, 2}) {
    ReplaceFile(folder + "/camp", "");
    ReplaceFile(folder + locked, "");
    DeleteIfReadOnly(folder);
    EXPECT_TRUE(fs::exists(folder + locked));
    fs::permissions(folder + "/ui", fs::perms::owner_write, fs::perm_options::remove);
    DeleteIfReadOnly(folder + "/");
    AwaitDeletions();
    const std::string old = folder + ".deleted-by-game" + std::to_string(left);
    EXPECT_TRUE(!fs::exists(folder) && fs::exists(old + locked) && !fs::exists(old + "/camp"));
  }
  for (const char* old : {".deleted-by-game1/ui", ".deleted-by-game2/ui"})
    fs::permissions(folder + old, fs::perms::owner_write, fs::perm_options::add);
  DeleteFolder(folder);
  AwaitDeletions();
  EXPECT_TRUE(fs::remove(other));
  EXPECT_TRUE(fs::is_empty(home.Path()));
}

TEST(DeletedFolder, GivesItsNameBackBeforeItsFilesAreDeleted) {
  const TemporaryFolder home;
  const std::string folder = home / "bundles";
  std::promise<void> end;
  const std::shared_future<void> ended = end.get_future().share();
  for (int workers = 0; workers < 32; ++workers) AddBackgroundWork([ended] { ended.wait(); });
  for (const char* old : {"1", "2"}) {
    ReplaceFile(folder + "/camp", "");
    DeleteFolder(folder);
    EXPECT_TRUE(!fs::exists(folder) && fs::exists(folder + ".deleted-by-game" + old + "/camp"));
  }
  ReplaceFile(folder + "/camp", "new");
  EXPECT_THROW(OutFile("/dev/full", OutFile::Mode::Append).Write("a"), std::system_error);
  EXPECT_FALSE(fs::exists(folder + ".deleted-by-game1"));  // it may have been what filled the disk
  end.set_value();
  AwaitDeletions();
  EXPECT_EQ(ReadFile(folder + "/camp"), "new");
  EXPECT_EQ(std::distance(fs::directory_iterator(home.Path()), {}), 1);
}

TEST(DeletedFolder, IsDeletedByTheNextStartWhenTheProgramHasEnded) {
  const TemporaryFolder home;
  for (const char* file : {"bundles.deleted-by-game1/ui/town", "bundles.old/ui/town", "letters.old2/first"})
    ReplaceFile(home / file, "");
  DeleteLeftovers(home.Path());
  DeleteFolder(home / "bundles");
  AwaitDeletions();
  EXPECT_EQ(std::distance(fs::directory_iterator(home.Path()), {}), 2);  // what people call ".old" is theirs
}

}  // namespace
}  // namespace platform
