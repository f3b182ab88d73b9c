#include "net/fuzz/any_frames.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "base/files.h"

TEST(AnyFrames, AreHandled) {
  int files = 0;
  for (const auto& file : std::filesystem::directory_iterator("tests/net/fuzz/corpus")) {
    EXPECT_NO_THROW(any_frames::Try(*platform::ReadFile(file.path().string()))) << file.path();
    ++files;
  }
  EXPECT_GT(files, 0);
}
