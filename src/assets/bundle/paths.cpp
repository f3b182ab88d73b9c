/*
 * Builds each path afresh from the folders the device reports and looks at the disk on each call,
 * so a finished or deleted download shows in the next answer. The version functions cut a text
 * down to its first line that holds something, then parse it. ClearExternalVersionIfAppUpgrade
 * compares the packaged version with a flag in the preferences to decide whether the downloads may
 * stay. The split bundle functions keep one line of text among the downloads that says what they
 * are complete for.
 */
#include "assets/bundle/paths.h"

#include <fmt/format.h>

#include <filesystem>

#include "assets/bundle/database.h"
#include "assets/bundle/downloads_plan.h"
#include "base/files.h"
#include "base/hotfix.h"
#include "base/log.h"
#include "base/methods.h"
#include "core/string_utils.h"
#include "platform/assets/object_archive.h"
#include "platform/device/delete_folder.h"
#include "platform/device/device.h"
#include "platform/device/disk.h"
#include "platform/device/preferences.h"

namespace Engine::Bundle {

using namespace platform;

namespace {

std::string External(std::string_view name) { return GetFolders().persistent + "/" + std::string(name); }
std::string Packaged(std::string_view name) { return GetFolders().packaged + "/" + std::string(name); }

using platform::IsFile;

std::string WithoutBom(std::string_view text) { return std::string(Ambrel::StringHelper::TrimBom(text)); }

// The result is a view into the argument, so the text must outlive it. Leading line breaks are
// skipped: "\r\n1.5\r\nabc" gives "1.5". For a text of nothing but line breaks the search finds no
// position, and the min turns that into the whole length, which leaves an empty view.
std::string_view FirstLine(std::string_view text) {  // that is not empty
  text.remove_prefix(std::min(text.find_first_not_of("\r\n"), text.size()));
  return text.substr(0, text.find_first_of("\r\n"));
}

}  // namespace

std::string BundlePathUtils::ExternalBundleDirectory() { return External(kBundles) + "/"; }
std::string BundlePathUtils::ExternalDatabasePath() { return External(BundleDatabase::DatabasePath); }

std::string BundlePathUtils::GetDatabasePath(bool forceStreamingAssetsDirectory) {
  HOTFIX(forceStreamingAssetsDirectory);
  if (!forceStreamingAssetsDirectory && IsFile(ExternalDatabasePath())) return ExternalDatabasePath();
  // The packaged path is returned without a look at the disk; a missing file shows only when it is
  // opened.
  return Packaged(BundleDatabase::DatabasePath);
}

std::string BundlePathUtils::GetBundleFilePath(std::string_view relativePath,
                                               bool forceStreamingAssetsDirectory) {
  HOTFIX(relativePath, forceStreamingAssetsDirectory);
  // The extension is added before the confinement test, so the test sees the very name that will
  // be opened.
  const std::string file = std::string(relativePath).append(BundleDatabase::Ext);
  const std::optional<std::string> external = ConfinedPath(External(kBundles), file);
  if (!external) throw std::invalid_argument("a bundle's name leads out of its folder: " + file);
  if (!forceStreamingAssetsDirectory && IsFile(*external)) return *external;
  // Dereferenced without a test of its own: it relies on the same name having just passed the
  // confinement test against the download folder.
  return *ConfinedPath(Packaged(kBundles), file);
}

// For a path in the Android package, true is no proof that the file is there, so opening it may
// still fail.
bool BundlePathUtils::Exit(const std::string& assetPath) {
  HOTFIX(assetPath);
  // Files inside the application's package can't be looked up, so they count as there.
  if (Device().operatingSystem.starts_with("Android") && assetPath.starts_with(GetFolders().packaged))
    return true;
  return IsFile(assetPath);
}

std::string BundlePathUtils::GetVersionText(bool forceStreamingAssetsDirectory) {
  HOTFIX(forceStreamingAssetsDirectory);
  if (!forceStreamingAssetsDirectory) {
    // Any downloaded text that can be read is the answer, even an empty one. The packaged text is
    // used only when ReadFile gives no value.
    if (const auto text = ReadFile(External(BundleDatabase::VersionPath))) return WithoutBom(*text);
  }
  // The packaged text comes from the built-in resources rather than from a file path, hence the
  // name without its extension.
  if (const auto text =
          AssetAs<TextAsset>(BuiltInResources().Load(BundleDatabase::VersionPathWithoutExtension)))
    return WithoutBom(text->bytes);
  LogError("无法找到版本文件version");
  return "";
}

Version BundlePathUtils::VersionIn(std::string_view versionText) {
  const std::string_view line = FirstLine(Ambrel::StringHelper::TrimBom(versionText));
  return line.empty() ? Version() : Version::Parse(line);
}

void BundlePathUtils::GetVersions(Out<Version> builtInVersion, Out<Version> externalVersion) {
  HOTFIX(builtInVersion, externalVersion);
  // Must come first, because the packaged version is the fallback below. Unlike the downloaded
  // text, a damaged packaged text throws here.
  builtInVersion = VersionIn(GetVersionText(true));
  const std::string downloaded = WithoutBom(ReadFile(External(BundleDatabase::VersionPath)).value_or(""));
  // TryParse gives no value for a bad text. With 1.5 packaged and "abc" downloaded, both versions
  // come out as 1.5.
  externalVersion = Version::TryParse(FirstLine(downloaded)).value_or(builtInVersion.value);
}

Version BundlePathUtils::GetVersion() {
  HOTFIX();
  Version builtIn, external;
  GetVersions(builtIn, external);
  return std::max(builtIn, external);
}

void BundlePathUtils::ClearExternalVersion() {
  HOTFIX();
  DownloadsPlan::ClearNow();
}

bool BundlePathUtils::ClearExternalVersionIfAppUpgrade() {
  HOTFIX();
  constexpr std::string_view kFlag = "ExternalVersionFlag";
  Version builtIn, external;
  GetVersions(builtIn, external);
  // Application 2.0 with packaged version 1.5 gives "2.0-1.5"; a change in either half makes the
  // stored flag differ.
  const std::string expected = Device().appVersion + "-" + builtIn.ToString();
  if (Preferences::GetString(kFlag) == expected) return false;
  ClearExternalVersion();
  // The flag is set only after the deletion. If the deletion throws, the old flag stays and the
  // next call tries again.
  Preferences::SetString(kFlag, expected);
  if (!Preferences::Save()) {  // the next start would delete what is about to be downloaded
    AwaitDeletions();  // they make room on a full disk
    Preferences::Save();
  }
  return true;
}

std::string BundlePathUtils::FormatSplitBundleInfo(Version version, int languageTextPackage,
                                                   int languageMusicPackage) {
  HOTFIX(version, languageTextPackage, languageMusicPackage);
  // Version 1.5 with packages 2 and 1 gives "vers:1.5, language:2, cv:1".
  return fmt::format("vers:{}, language:{}, cv:{}", version.ToString(), languageTextPackage,
                     languageMusicPackage);
}

std::string BundlePathUtils::GetSplitBundleInfo() {
  HOTFIX();
  // A missing file and one emptied by ClearSplitBundleInfo both read as "", so callers can't tell
  // them apart.
  return WithoutBom(ReadFile(External(kSplitBundleInfo)).value_or(""));
}

void BundlePathUtils::SetSplitBundleInfo(Version version, int languageTextPackage, int languageMusicPackage) {
  HOTFIX(version, languageTextPackage, languageMusicPackage);
  ReplaceFile(External(kSplitBundleInfo),
              FormatSplitBundleInfo(version, languageTextPackage, languageMusicPackage));
}

void BundlePathUtils::ClearSplitBundleInfo() {
  HOTFIX();
  ReplaceFile(External(kSplitBundleInfo), "");
}

// The text can't equal one from FormatSplitBundleInfo, which begins with "vers:", and it isn't
// empty either, so it differs from a cleared state.
void BundlePathUtils::DoubtSplitBundleInfo() { ReplaceFile(External(kSplitBundleInfo), "incomplete"); }

DESCRIBE(BundlePathUtils) {
  METHODS(GetDatabasePath, GetBundleFilePath, Exit, GetVersionText, GetVersions, GetVersion,
          ClearExternalVersion, ClearExternalVersionIfAppUpgrade, FormatSplitBundleInfo, GetSplitBundleInfo,
          SetSplitBundleInfo, ClearSplitBundleInfo);
}

}  // namespace Engine::Bundle
