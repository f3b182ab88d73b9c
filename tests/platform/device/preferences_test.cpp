/*
 * Saves preferences into a temporary folder and reloads them, to show that only saved values last,
 * that unreadable files are kept aside and that a failed save is reported. Preferences and folders
 * are shared by the whole process, so the test puts the old folders back and reloads at its end.
 */
#include "platform/device/preferences.h"

#include <gtest/gtest.h>

#include "base/files.h"
#include "base/temporary_folder.h"
#include "support/caught_log.h"

namespace platform {
namespace {

TEST(Preferences, LastOnceSaved) {
  const Folders folders = GetFolders();
  const TemporaryFolder folder;
  GetFolders().persistent = folder.Path();
  Preferences::Reload();
  Preferences::SetInt("volume", -7);
  Preferences::SetFloat("scale", 0.1f);
  Preferences::SetFloat("whole", 2);
  Preferences::SetString("name", "\u4e2d \"x\"\n");
  Preferences::Save();
  // Neither this change nor the deletion is saved, so Reload must bring back -7 and the name.
  Preferences::SetInt("volume", 8);
  Preferences::DeleteKey("name");
  Preferences::Reload();

  EXPECT_EQ(Preferences::GetInt("volume"), -7);
  EXPECT_EQ(Preferences::GetFloat("scale"), 0.1f);
  EXPECT_EQ(Preferences::GetFloat("whole"), 2);
  EXPECT_EQ(Preferences::GetString("name"), "\u4e2d \"x\"\n");
  EXPECT_EQ(Preferences::GetInt("none", 3), 3);
  // The key exists but holds a string, so the fallback is returned.
  EXPECT_EQ(Preferences::GetInt("name", 3), 3);
  EXPECT_FALSE(Preferences::HasKey("none"));

  CaughtLog log;
  const std::string file = GetFolders().persistent + "/preferences.json";
  for (const char* kept : {"1", "2"}) {  // what couldn't be read stays beside the new one
    // The closing brace is missing, so the file can't be parsed.
    ReplaceFile(file, std::string("{\"volume\": ") + kept);
    Preferences::Reload();
    EXPECT_FALSE(Preferences::HasKey("volume"));
    EXPECT_EQ(log.Count(LogKind::Warning), 1);
    // The second Save must not set aside the good file that the first one wrote; otherwise the
    // first round would already leave an ".unread2".
    EXPECT_TRUE(Preferences::Save() && Preferences::Save());
    log.entries.clear();
    EXPECT_EQ(ReadFile(file + ".unread" + kept), std::string("{\"volume\": ") + kept);
    EXPECT_FALSE(ReadFile(file + ".unread3"));
  }

  GetFolders().persistent = "/dev/null";  // as on a full disk
  EXPECT_FALSE(Preferences::Save());
  GetFolders() = folders;
  Preferences::Reload();
}

}  // namespace
}  // namespace platform
