#include "platform/device/delete_folder.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>

#include "base/files.h"
#include "base/temporary_folder.h"

namespace platform {
namespace {

namespace fs = std::filesystem;

// Root may delete everything, so the test runs as somebody else.
struct NotRoot {
  explicit NotRoot(const std::string& home) {
    constexpr uid_t kNobody = 65534;
    if (isRoot && (::chown(home.c_str(), kNobody, -1) != 0 || ::seteuid(kNobody) != 0))
      throw std::runtime_error("root can't become another user");
  }
  ~NotRoot() {
    if (isRoot && ::seteuid(0) != 0) std::abort();
  }
  const bool isRoot = ::geteuid() == 0;
};

TEST(DeletedFolder, LeavesItsPlaceAlsoWhereItHoldsWhatCannotBeDeleted) {
  const TemporaryFolder home;
  const NotRoot user(home.Path());
  const std::string folder = home / "bundles", locked = "/ui/town";
  for (const int left : {1, 2}) {
    ReplaceFile(folder + "/camp", "");
    ReplaceFile(folder + locked, "");
    fs::permissions(folder + "/ui", fs::perms::owner_write, fs::perm_options::remove);
    EXPECT_TRUE(IsReadOnlyFolder(folder + "/ui") && !IsReadOnlyFolder(folder));
    DeleteFolder(folder + "/");
    const std::string old = folder + ".old" + std::to_string(left);
    EXPECT_TRUE(!fs::exists(folder) && fs::exists(old + locked) && !fs::exists(old + "/camp"));
  }
  for (const char* old : {".old1/ui", ".old2/ui"})
    fs::permissions(folder + old, fs::perms::owner_write, fs::perm_options::add);
  DeleteFolder(folder);
  EXPECT_TRUE(fs::is_empty(home.Path()));
}

}  // namespace
}  // namespace platform
