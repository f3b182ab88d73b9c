#include "update/remotepackages/folder_plan.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "base/files.h"
#include "base/temporary_folder.h"
#include "platform/device/delete_folder.h"
#include "support/caught_log.h"

using namespace RemotePackage;
using platform::ReadFile, platform::ReplaceFile;

namespace {

std::string Contents(const std::string& folder) {
  std::map<std::string, std::string> files;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
    files[entry.path().lexically_relative(folder)] = ReadFile(entry.path()).value_or("/");
  std::string text;
  for (const auto& [name, bytes] : files) text += name + ":" + bytes + " ";
  return text;
}

TEST(FolderPlan, LeadsToTheSameEndWhereverItWasCutOff) {
  const FolderPlan plan{.files = {{"index", "new"}, {"version", "2"}},
                        .kept = std::set<std::string>{"a/kept"}};
  for (int done = 0; done <= 3; ++done) {
    const TemporaryFolder home;
    const std::string folder = home / "f/";
    for (const char* name : {"a/kept", "a/old", "b/old", "index", "version"}) ReplaceFile(folder + name, "1");
    plan.Write(folder);
    EXPECT_EQ(ReadFile(folder + "version"), "1");
    std::filesystem::create_directory(home / "f.deleted");
    if (done > 0) std::filesystem::rename(folder + "a/old", home / "f.deleted/0");
    if (done > 1) std::filesystem::remove_all(folder + "b");
    if (done > 2) ReplaceFile(folder + "index", "new");
    EXPECT_EQ(FolderPlan::CarryOut(folder), std::max(2 - done, 0));
    EXPECT_EQ(FolderPlan::CarryOut(folder), 0);
    platform::AwaitDeletions();
    EXPECT_EQ(Contents(home.Path()), "f:/ f/a:/ f/a/kept:1 f/index:new f/version:2 ");
  }
}

TEST(FolderPlan, ADamagedOneIsDropped) {
  const CaughtLog log;
  const TemporaryFolder folder;
  FolderPlan{.files = {{"index", "new"}}}.Write(folder.Path());
  std::string bytes = ReadFile(folder / "change.plan").value();
  bytes[bytes.size() / 2] ^= 1;
  ReplaceFile(folder / "change.plan", bytes);
  for (int i = 0; i < 2; ++i) FolderPlan::CarryOut(folder.Path());
  EXPECT_EQ(Contents(folder.Path()), "");
}

}  // namespace
