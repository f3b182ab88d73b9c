/*
 * Checks how the game chooses between packaged and downloaded files, which version it reports, and
 * when an application upgrade throws the downloads away. Each test starts with empty folders and
 * creates the files it needs, since the choice follows from what exists on disk. The remembered
 * application version and the split bundle info live in the preferences, so these are reloaded
 * before each test.
 */
#include "assets/bundle/paths.h"

#include <gtest/gtest.h>

#include "platform/device/device.h"
#include "platform/device/preferences.h"
#include "platform/script/scripts.h"
#include "support/bundle_set.h"
#include "support/caught_log.h"

namespace Engine::Bundle {
namespace {

using namespace platform;
using Paths = BundlePathUtils;

// Members are initialised in order of declaration: `folders` comes first so that the two paths are
// read after it is set up, and `device` is copied before a test can change the facts that the
// destructor puts back.
class BundlePaths : public testing::Test {
 protected:
  BundlePaths() { Preferences::Reload(); }
  ~BundlePaths() override { Device() = device; }

  EmptyFolders folders;
  const DeviceFacts device = Device();
  const std::string packaged = GetFolders().packaged, downloads = GetFolders().persistent;
};

TEST_F(BundlePaths, EachDownloadedFileWins) {
  EXPECT_EQ(Paths::GetDatabasePath(false), packaged + "/database.bundle");
  // Empty files are enough, because existence alone decides.
  ReplaceFile(downloads + "/database.bundle", "");
  ReplaceFile(downloads + "/bundles/ui/town.bundle", "");
  EXPECT_EQ(Paths::GetDatabasePath(false), downloads + "/database.bundle");
  EXPECT_EQ(Paths::GetDatabasePath(true), packaged + "/database.bundle");
  EXPECT_EQ(Paths::GetBundleFilePath("ui/town", false), downloads + "/bundles/ui/town.bundle");
  EXPECT_EQ(Paths::GetBundleFilePath("ui/town", true), packaged + "/bundles/ui/town.bundle");
  EXPECT_EQ(Paths::GetBundleFilePath("ui/camp", false), packaged + "/bundles/ui/camp.bundle");
  // Names that are absolute, climb out of the bundle folder or use backslashes.
  // "ui/../../database" enters one folder and leaves two, so it would end beside the bundles.
  for (const char* name : {"../database", "/etc/town", "ui/../../database", "..\\database"})
    EXPECT_THROW(Paths::GetBundleFilePath(name, false), std::invalid_argument) << name;

  EXPECT_FALSE(Paths::Exit(packaged + "/database.bundle"));
  // On Android a packaged path counts as existing without a look at the disk: the same absent file
  // gave false just before. Downloads are still looked up.
  Device().operatingSystem = "Android 14";
  EXPECT_TRUE(Paths::Exit(packaged + "/database.bundle"));
  EXPECT_FALSE(Paths::Exit(downloads + "/version.txt"));
}

TEST_F(BundlePaths, Versions) {
  ReplaceFile(packaged + "/resources/version.txt", "1.2.3\r\n");
  const struct {
    // The first line that is not blank counts, and a byte order mark is skipped. Text that is no
    // version falls back to the built-in 1.2.3. Parts compare as numbers, so 1.10 is greater than
    // 1.2.3 because 10 > 2, while 1.2 is less.
    const char *text, *external, *greater;
  } cases[] = {{"\r\n\n1.10\nnotes", "1.10", "1.10"},
               {"\xEF\xBB\xBF"
                "1.2.4",
                "1.2.4", "1.2.4"},
               {"1.2", "1.2", "1.2.3"},
               {"", "1.2.3", "1.2.3"},
               {"<html>", "1.2.3", "1.2.3"}};
  for (const auto& [text, external, greater] : cases) {
    ReplaceFile(downloads + "/version.txt", text);
    Version builtIn, downloaded;
    Paths::GetVersions(builtIn, downloaded);
    EXPECT_EQ(builtIn.ToString() + " " + downloaded.ToString(), std::string("1.2.3 ") + external);
    EXPECT_EQ(Paths::GetVersion().ToString(), greater);
  }
  // The raw text comes back even where it could not be read as a version.
  EXPECT_EQ(Paths::GetVersionText(false), "<html>");
}

TEST_F(BundlePaths, WithoutAVersionText) {
  const CaughtLog log;
  EXPECT_EQ(Paths::GetVersion().ToString(), "0.0");
  EXPECT_EQ(log.Text(), "无法找到版本文件version\n");
}

TEST_F(BundlePaths, ANewApplicationDeletesTheDownloadsOnce) {
  ReplaceFile(packaged + "/resources/version.txt", "1.2.3");
  Device().appVersion = "2.0";
  // No version has been remembered yet, which counts as an upgrade.
  EXPECT_TRUE(Paths::ClearExternalVersionIfAppUpgrade());

  const char* const files[] = {"/version.txt", "/database.bundle", "/bundles/ui/town.bundle"};
  for (const char* file : files) ReplaceFile(downloads + file, "1.3");
  OpenScripts();
  // Lua receives both versions as return values, where C++ passes two references to be filled.
  RunScript(R"(local paths = CS.Engine.Bundle.BundlePathUtils
               local _, downloaded = paths.GetVersions()
               paths.SetSplitBundleInfo(downloaded, 3, -1))");
  CloseScripts();
  Preferences::Reload();  // drops what was not saved, like a crash
  // The application version was saved by the first call itself, so it survives the reload and the
  // downloads stay.
  EXPECT_FALSE(Paths::ClearExternalVersionIfAppUpgrade());
  EXPECT_EQ(Paths::GetSplitBundleInfo(), "vers:1.3, language:3, cv:-1");

  Device().appVersion = "2.1";
  EXPECT_TRUE(Paths::ClearExternalVersionIfAppUpgrade());
  for (const char* file : files) EXPECT_FALSE(Paths::Exit(downloads + file)) << file;
  EXPECT_EQ(Paths::GetSplitBundleInfo(), "");
  // The flag joins the application's version and the packaged one.
  EXPECT_EQ(Preferences::GetString("ExternalVersionFlag"), "2.1-1.2.3");
}

}  // namespace
}  // namespace Engine::Bundle
