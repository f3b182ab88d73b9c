#include "update/remotepackages/download/savers.h"

#include <gtest/gtest.h>

#include "base/files.h"
#include "base/temporary_folder.h"

using platform::ReadFile;

namespace {

TEST(DiskFileSaver, TouchesTheFinalFileOnlyWhenAllIsThere) {
  const TemporaryFolder folder;
  DiskFileSaver saver(folder / "a/b/c.bundle");
  EXPECT_EQ(saver.Initialize(true), 0);
  saver.Write("half");
  saver.Release();
  saver.Write("nobody takes this");
  EXPECT_EQ(ReadFile(folder / "a/b/c.bundle.cache"), "half");

  platform::ReplaceFile(saver.FinalFilePath, "older");
  EXPECT_EQ(saver.Initialize(true), 4);
  saver.Write(" and half");
  saver.DownloadCompleted(true);
  EXPECT_EQ(ReadFile(saver.FinalFilePath), "half and half");

  platform::ReplaceFile(saver.TempFilePath, "stale");
  EXPECT_EQ(saver.Initialize(false), 0);
  saver.Write("bad");
  saver.DownloadCompleted(false);
  EXPECT_FALSE(ReadFile(saver.TempFilePath));
  EXPECT_EQ(ReadFile(saver.FinalFilePath), "half and half");
  EXPECT_THROW(DiskFileSaver(""), std::invalid_argument);
}

TEST(MemorySaver, KeepsItsBytesUntilTheyAreDiscarded) {
  MemorySaver saver;
  saver.Initialize(false);
  saver.Write("城");
  saver.Release();
  EXPECT_EQ(saver.Initialize(true), 3);
  saver.Write("\xff");
  saver.DownloadCompleted(true);
  saver.Release();
  EXPECT_EQ(saver.Bytes(), "城\xff");
  EXPECT_EQ(saver.Text(), "城\uFFFD");
  EXPECT_EQ(saver.Initialize(false), 0);
  saver.Write("bad");
  saver.DownloadCompleted(false);
  EXPECT_EQ(saver.Bytes(), "");
}

}  // namespace
