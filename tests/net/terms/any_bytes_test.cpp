/*
 * Tries every kept corpus file against the byte checks, without needing a fuzzer.
 */
#include "net/terms/fuzz/any_bytes.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "base/files.h"

TEST(AnyBytes, AreHandled) {
  int files = 0;
  for (const auto& file : std::filesystem::directory_iterator("tests/net/terms/fuzz/corpus")) {
    EXPECT_NO_THROW(any_bytes::Try(*platform::ReadFile(file.path().string()))) << file.path();
    ++files;
  }
  // Without this an empty directory would pass with nothing checked.
  EXPECT_GT(files, 0);
  // Try opens the scripts when it first needs them and leaves them open.
  platform::CloseScripts();
}
