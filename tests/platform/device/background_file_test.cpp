#include "platform/device/background_file.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "base/files.h"
#include "base/temporary_folder.h"

namespace platform {
namespace {

TEST(BackgroundFile, HoldsWhatWasSavedLastAndNothingComesAfterTheWait) {
  const TemporaryFolder folder;
  const std::string path = folder / "sub/file";
  const BackgroundFile file;
  for (int round = 0; round < 20; ++round) {
    for (int save = 0; save <= round; ++save) file.Save(path, std::to_string(save));
    file.Await();
    EXPECT_EQ(ReadFile(path), std::to_string(round));
    std::filesystem::remove_all(folder / "sub");
  }
  file.Await();
  EXPECT_FALSE(std::filesystem::exists(folder / "sub"));
}

}  // namespace
}  // namespace platform
