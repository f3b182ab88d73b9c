#include "platform/device/delete_folder.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "base/files.h"
#include "base/temporary_folder.h"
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
    const std::string old = folder + ".old" + std::to_string(left);
    EXPECT_TRUE(!fs::exists(folder) && fs::exists(old + locked) && !fs::exists(old + "/camp"));
  }
  for (const char* old : {".old1/ui", ".old2/ui"})
    fs::permissions(folder + old, fs::perms::owner_write, fs::perm_options::add);
  DeleteFolder(folder);
  EXPECT_TRUE(fs::remove(other));
  EXPECT_TRUE(fs::is_empty(home.Path()));
}

}  // namespace
}  // namespace platform
