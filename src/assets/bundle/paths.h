// The paths of bundles, their database and the version texts, packaged with the game and downloaded; a
// downloaded file wins over the packaged one. Nothing is remembered between calls. Failed writes and
// deletions throw.
//   in both places:       database.bundle  version.txt  bundles/NAME.bundle
//   among the downloads:  splitbundleinfo.txt  installed.md5
#pragma once

#include <string>
#include <string_view>

#include "base/type.h"
#include "platform/device/version.h"

namespace Engine::Bundle {

class BundlePathUtils {
 public:
  using Version = platform::Version;

  static constexpr std::string_view kBundles = "bundles", kSplitBundleInfo = "splitbundleinfo.txt";

  static std::string ExternalBundleDirectory();  // with a slash at its end
  static std::string ExternalDatabasePath();

  static std::string GetDatabasePath(bool forceStreamingAssetsDirectory);
  // Throws std::invalid_argument for a name that leads out of the folder.
  static std::string GetBundleFilePath(std::string_view relativePath, bool forceStreamingAssetsDirectory);
  static bool Exit(const std::string& assetPath);  // whether the file exists

  static std::string GetVersionText(bool forceStreamingAssetsDirectory);
  static Version VersionIn(std::string_view versionText);  // 0.0 when it is empty; throws when it is damaged
  // A downloaded version that is absent, empty or damaged counts as the packaged one.
  static void GetVersions(platform::Out<Version> builtInVersion, platform::Out<Version> externalVersion);
  static Version GetVersion();  // the greater of the two

  static void ClearExternalVersion();  // deletes the downloads, by a DownloadsPlan
  // Deletes the downloads, and returns true, when they were made for another application or packaged version.
  static bool ClearExternalVersionIfAppUpgrade();

  // Says for which version and which language packages the downloads are complete.
  static std::string FormatSplitBundleInfo(Version version, int languageTextPackage,
                                           int languageMusicPackage);
  static std::string GetSplitBundleInfo();  // empty when there is none
  static void SetSplitBundleInfo(Version version, int languageTextPackage, int languageMusicPackage);
  static void ClearSplitBundleInfo();
  static void DoubtSplitBundleInfo();  // the next update looks for missing split bundles
};

}  // namespace Engine::Bundle
