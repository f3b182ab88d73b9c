// The folder in which downloaded packages stay, from one start and one version to the next:
//   version.txt  ABConfig.bytes  downloaded_flags.bytes  downloaded_version_names.bytes
//   PATH         a single bundle; empty for a package that was unpacked
//   PATH.sums    check values of that package's bundles, or of a version's file
//   PATH.cache   a download under way
// A flag says that a package was once complete. Whoever opens one of its bundles compares the check value,
// and has a damaged package fetched again.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <set>
#include <stop_token>
#include <string>
#include <string_view>
#include <vector>

#include "base/delegate.h"
#include "platform/device/ordered_work.h"

namespace RemotePackage {

class IPackagePacker;
struct PackageInfo;
class RemoteResConfig;

struct PackageError {
  int errorCode;  // a DownloadErrorCode
  std::string message;
};

// All that finishing a package needs. Workers get a copy.
struct CacheFolder {
  std::string CacheDir;
  bool CRCValidate = true;
  std::shared_ptr<IPackagePacker> PackagePacker;  // without one, packages of several bundles fail
  std::stop_source stop;  // ends an unpacking after the bundle at hand, and leaves what a kill would leave

  // Throws std::invalid_argument for a path that is absolute or has a ".." step.
  std::string PathToDiskPath(std::string_view path) const;

  // Checks a downloaded package, and unpacks it if it is packed. Returns nothing on success.
  std::optional<PackageError> HandleSeparatPackage(const PackageInfo& package) const;

  // The CRC-32 that a package's bundle must have; 0 when it is unknown, or CRCValidate is off.
  std::uint32_t SumOf(const PackageInfo& package, std::string_view bundle) const;
};

// Records which packages are there. Main thread only; without SaveToLocalDisk it touches no file.
class PackageCache : public CacheFolder {
 public:
  static constexpr std::string_view CONFIG_NAME = "ABConfig.bytes";

  std::string Version;  // of the index
  bool SaveToLocalDisk = true;
  bool VersionChangeClearAll = false;
  platform::Delegate<void()> OnVersionChanged;

  std::string LocalVersion() const;  // the version that the folder belongs to
  void OnDownloadSuccess(const PackageInfo& package);  // sets its flag, on the disk soon
  void AwaitSaves() { flagSaves_.Finish(); }

 protected:
  // Finishes an interrupted change of the folder, then reads flags and names as far as they are readable.
  void OpenCache();
  bool IsFlagged(const PackageInfo& package) const;
  void DropFlag(const PackageInfo& package);  // the package will be fetched anew

  // Changes to `index`, whose ids the flags then use. Unchanged packages stay downloaded.
  void AdoptIndex(const RemoteResConfig& index, const std::string& name);
  void ClearFolder();

  // Files of this version, such as the index. ReadVersionFile returns nothing for a damaged file, or after
  // DoubtVersionFiles; ReadUnbelievedFile returns the file anyway, for when the server gives none.
  std::optional<std::string> ReadVersionFile(std::string_view name) const;
  std::optional<std::string> ReadUnbelievedFile(std::string_view name) const;
  void WriteVersionFile(const std::string& name, std::string_view bytes);
  void DoubtVersionFiles();

 private:
  struct Common {  // what two indexes have in common
    std::set<int> flags;  // by the ids of the newer one
    std::set<std::string> files;
  };
  Common CommonOf(const RemoteResConfig& before, const RemoteResConfig& after) const;
  std::shared_ptr<const RemoteResConfig> ReadIndex() const;  // the cached index; null when it can't be read
  void HandleVersionChanged(const RemoteResConfig& newResConfig);  // raises OnVersionChanged
  // Changes index, flags, names and version as one. With `kept`, deletes all other files; returns how many.
  int ChangeTo(const std::string& index, std::set<int> flags, std::vector<std::string> names,
               std::optional<std::set<std::string>> kept);
  void SaveDownloadedFlags();
  void SaveDownloadedVersionFileNames() const;

  std::set<int> downloadedFlag;  // by the packages' ids
  platform::OrderedWork flagSaves_;  // awaited before files are deleted, which a late save would vouch for
  std::vector<std::string> downloadedVersionFileNames;
};

}  // namespace RemotePackage
