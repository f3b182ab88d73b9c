/*
 * Saves, copies and reads back small files in a temporary folder. Each file contains its own path,
 * so a copy shows where it came from.
 */
#include "core/dormant/qir_io.h"

#include <gtest/gtest.h>

#include "base/temporary_folder.h"

namespace {

TEST(QirIO, CopiesOfFolders) {
  const TemporaryFolder temporary;
  const std::string& folder = temporary.Path();
  // The last name needs folders that do not exist yet, which saving creates.
  for (const char* name : {"/a/1", "/a/2", "/a/3", "/a/deep/er/4"})
    QirIO::SaveStringToFile(folder + name, name);
  QirIO::SaveStringToFile(folder + "/a/copy/1", "old");
  const auto notThree = [](const std::string& source, const std::string&) { return !source.ends_with('3'); };
  // The target lies inside the source and is written with backslashes. The list leaves out file 2,
  // the condition file 3, and the old copy of 1 is overwritten.
  QirIO::CopyDirectory(folder + "/a", folder + "\\a\\copy", {folder + "/a/2"},
                       QirIO::CopyCondition(notThree));
  EXPECT_EQ(QirIO::ReadStringFormFile(folder + "/a/copy/1"), "/a/1");
  EXPECT_FALSE(QirIO::ReadStringFormFile(folder + "/a/copy/2"));
  EXPECT_FALSE(QirIO::ReadBytesFormFile(folder + "/a/copy/3"));
  EXPECT_EQ(QirIO::ReadStringFormFile(folder + "/a/copy/deep/er/4"), "/a/deep/er/4");
  // Here the target lies several levels below the source, so the copy must not descend into what
  // it is creating.
  QirIO::CopyDirectory(folder + "/a/deep", folder + "/a/deep/er/still/deeper");
  EXPECT_EQ(QirIO::ReadStringFormFile(folder + "/a/deep/er/still/deeper/er/4"), "/a/deep/er/4");
  QirIO::SaveBytesToFile(folder + "/new", "bytes");
  EXPECT_EQ(QirIO::ReadBytesFormFile(folder + "/new"), "bytes");
}

}  // namespace
