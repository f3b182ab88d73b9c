// The folder in which downloaded packages stay, from one start and one version to the next:
//   version.txt  ABConfig.bytes  downloaded_flags.bytes  downloaded_version_names.bytes
//   PATH         a bundle; or, empty, the mark of a package that was unpacked
//   PATH.cache   a download under way
// Only a flag says that a package is whole. A kill at any moment may lose flags, but leaves no wrong one.
#pragma once

#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "base/delegate.h"

namespace RemotePackage {

class IPackagePacker;
struct PackageInfo;
class RemoteResConfig;

struct PackageError {
  int errorCode;  // a DownloadErrorCode
  std::string message;
};

// All that finishing a package needs, as a plain value: a worker gets a copy.
struct CacheFolder {
  std::string CacheDir;
  bool CRCValidate = true;
  std::shared_ptr<IPackagePacker> PackagePacker;  // without one, packages of several bundles fail

  // Throws std::invalid_argument for a path that is absolute or has a ".." step.
  std::string PathToDiskPath(std::string_view path) const;

  // Checks a downloaded file and unpacks it. None when all is well.
  std::optional<PackageError> HandleSeparatPackage(const PackageInfo& package) const;
};

// The bookkeeping. Main thread only; without SaveToLocalDisk it touches no file.
class PackageCache : public CacheFolder {
 public:
  static constexpr std::string_view CONFIG_NAME = "ABConfig.bytes";

  std::string Version;  // of the index
  bool SaveToLocalDisk = true;
  bool VersionChangeClearAll = false;
  platform::Delegate<void()> OnVersionChanged;

  std::string LocalVersion() const;  // the version that the folder belongs to
  void OnDownloadSuccess(const PackageInfo& package);  // flags it

 protected:
  bool OpenCache();  // reads flags and names, where unreadable counts as empty; true when the version differs
  bool IsFlagged(const PackageInfo& package) const;
  void HandleVersionChanged(const RemoteResConfig& newResConfig);  // keeps what has the same path and CRC
  void ClearFolder();

  std::optional<std::string> ReadVersionFile(std::string_view name) const;
  void WriteVersionFile(const std::string& name, std::string_view bytes);

 private:
  void LoadDownloadedFlags();
  void SaveDownloadedFlags() const;
  void LoadDownloadedVersionFileNames();
  void SaveDownloadedVersionFileNames() const;
  std::shared_ptr<const RemoteResConfig> ReadOldIndex() const;

  std::set<int> downloadedFlag;  // by the packages' ids
  std::vector<std::string> downloadedVersionFileNames;
};

}  // namespace RemotePackage
