/*
 * Checks that MD5Utils gives the same digest for a text and for a file holding its UTF-8 bytes.
 */
#include "core/md5_utils.h"

#include <gtest/gtest.h>

#include <fstream>

#include "base/temporary_folder.h"

namespace TolvekCore {
namespace {

TEST(MD5Utils, OfTextBytesAndFiles) {
  using Misc::MD5Utils;
  EXPECT_EQ(MD5Utils::GetMD5(""), "d41d8cd98f00b204e9800998ecf8427e");
  EXPECT_EQ(MD5Utils::GetMD5("中文"), "a7bac2239fcdcb3a067903d8077c4a07");
  const TemporaryFolder folder;
  // Each temporary stream closes at the end of its statement, so the bytes are written before
  // hashing.
  for (const char* name : {"md5.txt", ".md5"}) std::ofstream(folder / name) << "中文";
  using File = std::filesystem::directory_entry;
  EXPECT_EQ(MD5Utils::GetMD5(File(folder / "md5.txt")), "a7bac2239fcdcb3a067903d8077c4a07");
  // A file named just ".md5" yields no digest.
  EXPECT_FALSE(MD5Utils::GetMD5(File(folder / ".md5")));
  EXPECT_THROW(MD5Utils::GetMD5(File(folder / "no such file")), std::runtime_error);
}

}  // namespace
}  // namespace TolvekCore
